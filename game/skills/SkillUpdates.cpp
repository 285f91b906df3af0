/*
 * Keeps a skill's level state and its on/off state in step between machines, and packs the data
 * from which its buffs are made. The sending methods pass a state to the manager's services and do
 * nothing if there are none. The receiving methods store a state and then run the steps that
 * depend on it: the active list, the resources, the exclusive skill. Those steps read the members,
 * so the assignment has to come first.
 */
#include "engine/core/Engine.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/items/equipment/Weapon.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/manager/SkillServicesBase.h"

namespace GAME {

void Skill::SendStateUpdate() {
    if (SkillServicesBase* services = GetManager().GetSkillServices()) services->SendSkillStateUpdate(this, m_state);
}

void Skill::SendActiveStateUpdate() {
    if (SkillServicesBase* services = GetManager().GetSkillServices())
        services->SendSkillActiveUpdate(this, m_activeState);
}

// Sends the flags it is given; m_activeState is neither read nor changed.
void Skill::SendActivity(bool active, bool transition) const {
    if (SkillServicesBase* services = GetManager().GetSkillServices())
        services->SendSkillActiveUpdate(this, {.active = active, .transition = transition});
}

void Skill::SwitchOffAtOnce(Character* character) {
    if (character && m_activeState.active) ReceiveActiveUpdate(*character, {}, /*silent=*/false);
}

SkillBuffTransfer Skill::MakeBuff(const Character& caster, const std::string& buffName, int timeToLive,
                                  bool aura) const {
    SkillBuffTransfer buff{.buffName = buffName,
                           .level = GetCurrentLevel(),
                           .devotionLevel = GetDevotionLevel(),
                           .timeToLive = timeToLive,
                           .casterId = caster.GetObjectId(),
                           .parentSkillName = GetObjectName(),
                           .aura = aura,
                           .seed = gGameEngine->GetRandomGen().GenerateSeed()};
    // The buff has room for three modifiers, so only learned ones take a place.
    for (unsigned i = 0, place = 0; i < m_modifiers.size() && place < std::size(buff.modifiers); ++i) {
        SkillNameAndLevel modifier;
        // `place` moves on only past a learned modifier: with levels 0, 2, 0 and 1, the second
        // modifier takes place 0 and the fourth takes place 1.
        GetModifierInfo(i, modifier.name, modifier.level);
        if (modifier.level > 0) buff.modifiers[place++] = modifier;
    }
    return buff;
}

// Having services isn't enough: the server also has them for a client's player once that player has an auto-cast skill.
bool Skill::IsControllingSkill() const {
    const Character* parent = GetManager().GetParent();
    if (!parent || !GetManager().GetSkillServices()) return false;
    const ConnectionManager& connections = *gEngine->GetNetworkConnectionManager();
    return connections.IsControlledHere(parent->GetObjectId());
}

void Skill::ReceiveStateUpdate(const SkillState& state, bool force) {
    // The controlling machine holds the state that counts, so an update from elsewhere is dropped
    // there unless it is forced.
    if (IsControllingSkill() && !force) return;
    // Has to be worked out before the assignment below, after which the two levels would be equal.
    const bool isLevelNew = state.level != m_state.level;
    m_state = state;
    NoteChange();
    UpdateReasonForLevel();
    // A temporary skill stays off the active list whatever its level.
    if (state.level < 1 || m_isTemporary)
        GetManager().RemoveFromActiveList(this);
    else
        GetManager().AddToActiveList(this);
    // The rest is for a changed level: an update from 3 to 3 that brings other fields stops here,
    // one from 3 to 4 goes on.
    if (!isLevelNew) return;
    PreLoadResources();
    SkillLevelChange();
}

void Skill::ReceiveActiveUpdate(Character&, const SkillActiveState& state, bool) {
    SkillActiveState taken = state;
    // The transition flag of the message is ignored and the local one survives.
    taken.transition = m_activeState.transition;
    SetActiveState(taken);
}

void Skill::SetActiveState(const SkillActiveState& state) {
    m_activeState = state;
    NoteChange();
    HandleExclusiveSkill();
}

void Skill::HandleExclusiveSkill() {
    // Switching off doesn't clear the manager's exclusive skill; this method acts on active skills
    // alone.
    if (m_activeState.active && GetSkillProfile().IsExclusiveSkill()) GetManager().SetExclusiveSkill(GetObjectId());
}

void Skill::Cancel(Character&) { StopWeaponTrails(); }

void Skill::StopWeaponTrails() const {
    for (const unsigned id : {GetManager().GetRightHandWeapon(), GetManager().GetLeftHandWeapon()}) {
        // An empty hand, or an id that belongs to something other than a weapon, gives null and is
        // passed over.
        if (Weapon* weapon = ObjectManager::GetObject<Weapon>(id)) weapon->DisableWeaponTrail();
    }
}

unsigned Skill::CalculateMemoryUsage() const { return sizeof(Skill) + CalculateAllocatedMemory(); }

// An estimate: the id lists count by the elements in use, the strings by their capacity.
unsigned Skill::CalculateAllocatedMemory() const {
    size_t bytes = Object::CalculateAllocatedMemory();
    for (const auto* links : {&m_modifiers, &m_secondarySkills, &m_baseSkills})
        bytes += links->size() * sizeof(unsigned);
    for (const std::string* text :
         {&m_buffSkillName, &m_extras.Get().autoCastController, &m_extras.Get().templateAutoCast})
        bytes += text->capacity();
    return static_cast<unsigned>(bytes);
}

}  // namespace GAME
