/*
 * Converts the learned and the active state of a skill to and from two forms, named properties and
 * a plain binary sequence, and compares buff transfers. The binary form carries no names, so each
 * RestoreState must read the same types in the same order as its SaveState writes them.
 */
#include "game/skills/SkillTypes.h"

#include <algorithm>

#include "engine/data/BinaryStream.h"
#include "engine/data/IOStream.h"

namespace GAME {

void SkillState::StreamProperties(IOStream* stream) {
    stream->Stream("skillLevel", level);
    stream->Stream("skillEnabled", enabled);
    stream->Stream("skillDevotionLevel", devotionLevel);
    stream->Stream("skillExperiencePoints", devotionExperience);
}

// The filler is left out, so this form is shorter than the raw struct.
void SkillState::SaveState(BinaryWriter& writer) const {
    writer.WriteInt32(level);
    writer.WriteBool(enabled);
    writer.WriteUInt32(devotionLevel);
    writer.WriteUInt32(devotionExperience);
}

void SkillState::RestoreState(BinaryReader& reader) {
    level = reader.ReadInt32();
    enabled = reader.ReadBool();
    devotionLevel = reader.ReadUInt32();
    devotionExperience = reader.ReadUInt32();
}

void SkillActiveState::StreamProperties(IOStream* stream) {
    stream->Stream("skillSubLevel", subLevel);
    stream->Stream("skillActive", active);
    stream->Stream("skillTransition", transition);
}

void SkillActiveState::SaveState(BinaryWriter& writer) const {
    writer.WriteInt32(subLevel);
    writer.WriteBool(active);
    writer.WriteBool(transition);
}

void SkillActiveState::RestoreState(BinaryReader& reader) {
    subLevel = reader.ReadInt32();
    active = reader.ReadBool();
    transition = reader.ReadBool();
}

// The modifiers are compared element by element, because == on two built-in arrays would compare
// their addresses.
bool SkillBuffTransfer::operator==(const SkillBuffTransfer& other) const {
    return buffName == other.buffName && level == other.level && devotionLevel == other.devotionLevel &&
           std::ranges::equal(modifiers, other.modifiers) && timeToLive == other.timeToLive &&
           casterId == other.casterId && parentSkillName == other.parentSkillName && aura == other.aura;
}

}  // namespace GAME
