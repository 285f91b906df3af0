/*
 * Sets up a small battle in which the results of skills can be computed by hand. The constructor
 * writes the records first and then spawns the hunter, who becomes the owner of the skills under
 * test; beasts come only when a test places them. Positions are given as offsets to the right and
 * ahead of the hunter, and damage is read back as the life that a character lacks.
 */
#pragma once

#include <gmock/gmock.h>

#include "game/combat/CombatManager.h"
#include "tests/skills/SkillFixture.h"

namespace GAME {

// A hunter with beasts around him, whom he looks at along the z axis.
class BattleFixture : public SkillFixture {
protected:
    static constexpr Vec3 kField{300, 0, 300};

    BattleFixture() {
        // Every blow lands, with the damage that it has.
        m_world.Record("rules",
                       {{"probabilityToHitEquation", "100"}, {"normalPTHEquation", "1"}, {"pthThreshold1", 1000}});
        // One hit event per clip. The hunter's attack, spell and buff animations all use this
        // clip, so each kind of skill gets the same event at frame 10.
        m_world.Record("clips/swing.anm",
                       {{"length", 30}, {"callbackNames", {"RightHandHit"}}, {"callbackFrames", {10}}});
        m_world.Record("hunter", {{"Class", "Monster"},
                                  {"characterLife", 100},
                                  {"characterMana", 100},
                                  {"myFaction", "survivors"},
                                  {"factionBeasts", -100},
                                  {"unarmedAttackAnimation1", "clips/swing.anm"},
                                  {"unarmedSpellCastAnimation1", "clips/swing.anm"},
                                  {"unarmedBuffSelfAnimation1", "clips/swing.anm"}});
        m_world.Record("beast", {{"Class", "Monster"},
                                 {"characterLife", 1000},
                                 {"combatManagerRecord", "rules"},
                                 {"raceNames", "Beast"},
                                 {"myFaction", "beasts"},
                                 {"actorRadius", 0.5}});
        // Comes after the records, since spawning reads them by name.
        m_hunter = &Place("hunter", 0, 0);
        m_owner.character = m_hunter;
    }

    // Right is added to x and ahead to z, so (0, 5) becomes (300, 0, 305). The frame that follows
    // lets the world take in the newcomer before a test uses it.
    Character& Place(const std::string& record, float right, float ahead) {
        Character& character = m_world.Spawn<Character>(record, kField + Vec3{right, 0, ahead});
        m_world.Frame();
        return character;
    }
    Character& PlaceBeast(float right, float ahead) { return Place("beast", right, ahead); }
    WorldVec3 At(float right, float ahead) { return m_world.At(kField.x + right, kField.z + ahead); }
    unsigned AddBeast(float right, float ahead) { return PlaceBeast(right, ahead).GetObjectId(); }

    // Learned and ready.
    template <class T>
    T& Learn(LoadTable record) {
        T& skill = SkillFixture::MakeSkill<T>(std::move(record));
        skill.SetSkillLevel(1);
        skill.ReceiveStateUpdate({.level = 1, .enabled = true}, true);
        return skill;
    }

    // A beast with 980 of its 1000 life left gives 20. Regained life lowers the result, so it is
    // not a sum of all damage taken.
    static float GetLoss(const Character& character) { return character.GetLifeLimit() - character.GetCurrentLife(); }

    Character* m_hunter;
};

}  // namespace GAME
