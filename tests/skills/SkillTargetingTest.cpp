/*
 * Places hunters, beasts and barrels and asks a skill whom it may attack, help, reach or see. The
 * finders take the target by reference and overwrite it, so both the return value and the id left
 * behind are compared. Who stands where is the real input: each character added changes what the
 * next search finds. The last test needs no field and asks what a skill counts as by its record.
 */
#include "engine/core/Engine.h"
#include "engine/world/World.h"
#include "game/skills/activated/SkillActivatedSpell.h"
#include "tests/skills/BattleFixture.h"

namespace GAME {
namespace {

using testing::ElementsAre;

class SkillTargeting : public BattleFixture {
protected:
    // The base fixture is complete before this runs, so its helper can already be used here.
    Skill& m_skill = MakeSkill();
};

TEST_F(SkillTargeting, FoesAndWhateverBreaksCanBeAttacked) {
    const unsigned beast = AddBeast(0, 5);
    const unsigned friendly = Place("hunter", 5, 0).GetObjectId();
    m_world.Record("barrel", {{"Class", "Destructible"}});
    const unsigned barrel = m_world.Spawn<Entity>("barrel").GetObjectId();
    EXPECT_TRUE(m_skill.ValidateEnemy(*m_hunter, beast));
    EXPECT_TRUE(m_skill.ValidateEnemy(*m_hunter, barrel));
    EXPECT_FALSE(m_skill.ValidateEnemy(*m_hunter, friendly));
    // The skill itself is an existing object with a valid id, yet nothing that can be attacked. An
    // id of 0 finds no object and is refused as well.
    EXPECT_FALSE(m_skill.ValidateEnemy(*m_hunter, m_skill.GetObjectId()));
    EXPECT_FALSE(m_skill.ValidateEnemy(*m_hunter, 0));
}

TEST_F(SkillTargeting, WithoutATargetOneIsSearched) {
    const unsigned beast = AddBeast(0, 5);
    const unsigned friendly = Place("hunter", 5, 0).GetObjectId();
    const WorldVec3 farAway = At(100, 100);
    using Find = bool (Skill::*)(const Character&, unsigned&, const WorldVec3&, bool, float, bool) const;
    // Both finders share one signature, so that a row of the table can choose between them.
    constexpr Find kMelee = &Skill::GetValidMeleeTarget, kRanged = &Skill::GetValidRangedTarget;

    // A required melee target rules out the search: with nobody given it fails, although the beast
    // is within 10 of the hunter. The ranged finder searches in spite of the flag, and around the
    // given place even when its own position is asked for. With a radius above 0 it also succeeds
    // when nobody is there, but a friend given as target makes it fail.
    const struct {
        const char* name;
        Find find;
        unsigned target;
        WorldVec3 place;
        bool useOwnPosition;
        float radius;
        bool isRequired;
        bool succeeds;
        unsigned found;
    } cases[] = {
        {"melee, given", kMelee, beast, farAway, false, 0, true, true, beast},
        {"melee, a friend", kMelee, friendly, farAway, false, 10, false, true, 0},
        {"melee, a friend, required", kMelee, friendly, farAway, false, 10, true, false, 0},
        {"melee, nobody, required", kMelee, 0, m_hunter->GetCoords(), false, 10, true, false, 0},
        {"melee, around itself", kMelee, 0, farAway, true, 10, false, true, beast},
        {"melee, around a place", kMelee, 0, farAway, false, 10, false, true, 0},
        {"ranged, around a place", kRanged, 0, m_hunter->GetCoords(), false, 10, true, true, beast},
        {"ranged, nobody there", kRanged, 0, farAway, true, 10, true, true, 0},
        {"ranged, no search", kRanged, 0, farAway, true, 0, true, false, 0},
        {"ranged, a friend", kRanged, friendly, farAway, true, 10, true, false, 0},
    };
    for (const auto& c : cases) {
        // A copy, because the finder writes its result here: the id found, or 0 when it rejects
        // the one given.
        unsigned target = c.target;
        EXPECT_EQ((m_skill.*c.find)(*m_hunter, target, c.place, c.useOwnPosition, c.radius, c.isRequired), c.succeeds)
            << c.name;
        EXPECT_EQ(target, c.found) << c.name;
    }
}

TEST_F(SkillTargeting, OneHelpsOneselfOnlyWhenNobodyElseIsThere) {
    // Success and id are folded into one number. The 64 bits keep every unsigned id apart from the
    // -1 for failure.
    const auto find = [&](unsigned target, float radius) -> int64_t {
        return m_skill.GetValidFriendTarget(*m_hunter, target, {}, true, radius) ? int64_t{target} : -1;
    };
    const unsigned self = m_hunter->GetObjectId();
    m_world.Record("barrel", {{"Class", "Destructible"}});
    m_world.Spawn<Entity>("barrel", kField + Vec3{2, 0, 0});
    m_world.Frame();
    // The barrel is nearer than anybody, but it is no friend, so the hunter is left. With a radius
    // of 0 there is no search, and then the hunter isn't chosen either.
    EXPECT_EQ(find(0, 10), self);
    EXPECT_EQ(find(0, 0), -1);
    // An enemy named as target is refused outright and not replaced by a search.
    EXPECT_EQ(find(AddBeast(0, 5), 10), -1);
    const unsigned other = Place("hunter", 5, 0).GetObjectId();
    EXPECT_EQ(find(0, 10), other);
    // A hunter who names himself is accepted, even with a friend beside him.
    EXPECT_EQ(find(self, 10), self);
}

TEST_F(SkillTargeting, RangeCountsFromSkinToSkin) {
    Character& beast = PlaceBeast(0, 5);
    beast.SetRadius(1);
    m_hunter->SetRadius(1);
    // The centres are 5 apart and the radii take 1 each, which leaves 3. The limit itself is still
    // in range.
    EXPECT_TRUE(m_skill.IsTargetInRange(*m_hunter, beast.GetObjectId(), 3));
    EXPECT_FALSE(m_skill.IsTargetInRange(*m_hunter, beast.GetObjectId(), 2.99f));
    EXPECT_FALSE(m_skill.IsTargetInRange(*m_hunter, 0, 100));
}

TEST_F(SkillTargeting, WhoStandsBehindAWallIsOutOfSight) {
    // The wall stands at x 50, between the guard at 40 and the hidden beast at 60. The other two,
    // at 45, are on the guard's side.
    Region* yard = gEngine->GetWorld()->AddRegion({.id = 30,
                                                   .offset = {0, 0, 5000},
                                                   .size = {100, 50, 100},
                                                   .walls = {{{.origin = {50, 2, 50}}, {0.5f, 2, 10}}}});
    const auto place = [&](const char* record, float x, float z) -> Character& {
        Character& character = m_world.Make<Character>(record);
        gEngine->GetWorld()->AddEntity(&character, WorldVec3(yard, {x, 0, z}), false);
        return character;
    };
    const Character& guard = place("hunter", 40, 50);
    const unsigned hidden = place("beast", 60, 50).GetObjectId();
    const unsigned seen = place("beast", 45, 55).GetObjectId();
    const unsigned alsoSeen = place("beast", 45, 45).GetObjectId();

    std::vector<unsigned> ids{hidden, seen, alsoSeen};
    m_skill.FilterTargetsInLOS(guard, ids);
    // A hidden target is overwritten by the last one and the list shortened, so the order changes
    // and callers can't rely on it.
    EXPECT_THAT(ids, ElementsAre(alsoSeen, seen)) << "the last one fills the gap";
    EXPECT_FALSE(m_skill.IsTargetInLOS(guard, 0u));
    EXPECT_TRUE(m_skill.IsTargetInLOS(guard.GetCoords(), guard.GetCoords()));
    EXPECT_FALSE(m_skill.IsTargetInLOS(guard.GetCoords(), WorldVec3()));
}

TEST_F(SkillTargeting, TemplatesTellWhatASkillCountsAs) {
    m_world.Record("spell", {{"Class", "SkillActivatedSpell"}});
    // The skill's own class is plain Skill; what it counts as comes from the class of the record
    // "spell" among its templates.
    const Skill& skill =
        MakeSkill({{"Class", "Skill"}, {"skillTemplates", {"spell", "rules"}}, {"skillBlackList", "skills/Fire.dbr"}});
    EXPECT_TRUE(skill.IsSkillA(GetClassInfo<SkillActivatedSpell>()));
    EXPECT_FALSE(skill.IsSkillA(GetClassInfo<SkillActivated>()));
    // Case and slashes don't matter in the black list, but the extension belongs to the name, so
    // the path without it is not found.
    EXPECT_TRUE(skill.IsSkillBlackListed("Skills\\fire.dbr"));
    EXPECT_FALSE(skill.IsSkillBlackListed("skills/fire"));
}

}  // namespace
}  // namespace GAME
