/*
 * Prepares a test world in which characters can act. The constructor records the clips and a mind
 * before a test can name them. Spawn then writes a new record for a character and creates it from
 * that, and GiveMind couples a controller to it and runs a frame. GetClip tells afterwards what
 * the character plays.
 */
#pragma once

#include <gmock/gmock.h>

#include <algorithm>
#include <string>
#include <vector>

#include "engine/graphics/GraphicsAnim.h"
#include "game/character/Character.h"
#include "game/character/actions/CharacterActionHandler.h"
#include "game/character/controller/ControllerCombat.h"
#include "game/player/PlayStats.h"
#include "tests/TestWorld.h"

namespace GAME {

// A game with characters that have a mind, and clips of a second for whoever wants them.
class ActingFixture : public testing::Test {
protected:
    ActingFixture() {
        for (const char* type : {"AttackIdle", "IdleTransition", "LongIdle", "Fidget", "Run", "Chat", "Stun", "Die",
                                 "Special", "Spawn", "Respawn"}) {
            m_world.Record(GetClipFile(type), {{"length", 30}});
        }
        // The event at frame 15 of 30 falls half a second into the clip.
        m_world.Record(GetClipFile("Pickup"),
                       {{"length", 30}, {"callbackNames", {"Pickup"}}, {"callbackFrames", {15}}});
        m_world.Record("mind", {{"Class", "ControllerCombat"}});
    }

    // Of a record of its own, with a clip for each of the given types.
    template <class T = Character>
    T& Spawn(std::vector<LoadTable::Entry> record = {}, const std::vector<std::string>& clips = {},
             const Vec3& position = TestWorld::kMiddle) {
        // The counter keeps a second character from overwriting the record of the first.
        const std::string name = "character" + std::to_string(++m_numRecords);
        record.emplace_back("Class", T::GetStaticClassInfo()->GetName());
        // A life that the caller gives wins over the default of 100.
        if (std::ranges::find(record, "characterLife", &LoadTable::Entry::key) == record.end())
            record.emplace_back("characterLife", 100);
        // With Run among the clips, unarmedRunAnimation1 becomes Run.anm, so a type should be one
        // that the constructor has recorded.
        for (const std::string& type : clips) record.emplace_back("unarmed" + type + "Animation1", GetClipFile(type));
        m_world.Record(name, LoadTable(record));
        return m_world.Spawn<T>(name, position);
    }

    // Attached, and past its first update.
    template <class Mind = ControllerCombat>
    Mind& GiveMind(Character& character, const std::string& record = "mind") {
        Mind& mind = m_world.Make<Mind>(record);
        mind.AttachParent(character.GetObjectId());
        // The link is set on both sides before the frame, so that the update finds the two
        // coupled.
        character.SetControllerId(mind.GetObjectId());
        m_world.Frame();
        return mind;
    }

    static std::string GetClipFile(const std::string& type) { return type + ".anm"; }
    // The type of the clip that plays.
    static std::string GetClip(const Character& character) {
        const GraphicsAnim* clip = character.GetCurrentAnimation();
        return clip ? clip->GetName().substr(0, clip->GetName().find('.')) : "";
    }
    static void Kill(Character& character) {
        // Ten times the default life; a character with more than 1000 would need a bigger blow.
        character.SubtractLife(1000, {PlayStatsDamageType::kCombatAttribute}, false, false);
    }

    TestWorld m_world;

private:
    int m_numRecords = 0;
};

}  // namespace GAME
