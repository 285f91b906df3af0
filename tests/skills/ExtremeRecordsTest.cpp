// Counts and times in the records of skills that no designer would write. The sanitizers see the overflows.
#include <algorithm>
#include <limits>

#include "game/player/PetPen.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

// Each test learns skills whose records hold absurd numbers, then checks what is left in the
// world. The two helpers for skills write a fresh record per call, so that one case does not reuse
// the record of another.
class ExtremeRecords : public BuffFixture {
protected:
    static constexpr int kMost = std::numeric_limits<int>::max();

    ExtremeRecords() {
        m_world.Record("bolt",
                       {{"Class", "ProjectileFireballLike"}, {"projectileVelocity", 1}, {"projectileDistance", 50}});
        m_world.Record("stone", {{"Class", "Monster"}, {"characterLife", 50}, {"actorRadius", 0.1}});
    }

    // The common entries go in front of those of the caller. Tests that name another projectile,
    // such as "cloud", rely on their later entry winning over "bolt". The class has to be one that
    // can be created, since the skill found at the end is dereferenced unchecked.
    Skill& LearnOfClass(const char* className, Entries entries) {
        m_name = "extreme" + std::to_string(++m_numSkills);
        entries.insert(
            entries.begin(),
            {{"Class", className}, {"skillMaxLevel", 1}, {"skillProjectileName", "bolt"}, {"spawnObjects", "stone"}});
        m_world.Record(m_name, LoadTable(entries));
        unsigned masteryId = 0, parentId = 0;
        SkillManager& skills = m_hunter->GetSkillManager();
        skills.CreateAndLoadSkill(m_name.c_str(), 1, Skill_Operation::None, masteryId, parentId);
        m_world.Frame();
        return *ObjectManager::GetObject<Skill>(skills.FindSkillId(m_name.c_str()));
    }
    Skill& CastOfClass(const char* className, Entries entries, unsigned targetId = 0) {
        Skill& skill = LearnOfClass(className, std::move(entries));
        // Skills that are not activated, for which the cast gives null, are only learned; they act
        // by themselves, if at all.
        if (auto* activated = DynamicCast<SkillActivated>(&skill)) Cast(*m_hunter, *activated, targetId);
        return skill;
    }
    // Without the pets that skills keep for their texts.
    static int CountInWorld(const std::string& record) {
        return static_cast<int>(std::ranges::count_if(ObjectManager::GetObjectIds(), [&](unsigned id) {
            const auto* entity = ObjectManager::GetObject<Entity>(id);
            return entity && entity->IsInWorld() && entity->GetObjectName() == record;
        }));
    }
    void DestroyAll(const std::string& record) {
        // Every id is looked up again right before use, and the null check skips those whose
        // object is already gone.
        for (const unsigned id : ObjectManager::GetObjectIds()) {
            const Object* object = ObjectManager::GetObject(id);
            if (object && object->GetObjectName() == record) ObjectManager::DestroyObject(id);
        }
    }

    std::string m_name;  // of the last skill's record
    int m_numSkills = 0;
};

TEST_F(ExtremeRecords, CountsAreCutToTheirLimitsWithOneLine) {
    // Bounds for the number of objects made, equal where the number is exact. Where a record has
    // two counts, both are at the maximum, so that their sum or product would overflow an int as
    // well.
    const struct {
        const char* className;
        Entries counts;
        const char* made;
        int least, most;
    } kCases[] = {
        {"Skill_AttackProjectileBurst", {{"projectileLaunchNumber", kMost}}, "bolt", 255, 255},
        {"Skill_AttackProjectileRing", {{"projectileLaunchNumber", kMost}}, "bolt", 255, 255},
        {"Skill_AttackProjectile",
         {{"skillProjectileNumber", kMost}, {"projectileLaunchNumber", kMost}},
         "bolt",
         255,
         255},
        {"Skill_AttackProjectileDrop", {{"numProjectiles", kMost}}, "bolt", 1, 255},
        {"Skill_DropProjectileTelekinesis", {{"numProjectiles", kMost}}, "bolt", 1, 255},
        {"Skill_AttackProjectileMultiHit", {{"numHits", kMost}}, "bolt", 1, 1},
        {"Skill_AttackChain", {{"sparkMaxNumber", kMost}}, "bolt", 0, 0},
        {"Skill_SpawnPet", {{"petBurstSpawn", kMost}, {"petLimit", kMost}}, "stone", 10, 1024},
        {"Skill_DefensiveWall",
         {{"spawnObjectsNumberOfRings", kMost}, {"spawnObjectsSpacingAngle", 3}, {"spawnObjectsDistanceIncrement", 20}},
         "stone",
         100,
         1024},
        {"Skill_DefensiveLine", {{"spawnObjectsCount", kMost}, {"spawnObjectsSpacing", 0.5}}, "stone", 1024, 1024},
    };
    for (const auto& [className, counts, made, least, most] : kCases) {
        // The entries are passed by value, so the move inside the helpers leaves the table as it
        // is.
        CastOfClass(className, counts);
        EXPECT_THAT(CountInWorld(made), testing::AllOf(testing::Ge(least), testing::Le(most))) << className;
        // The record name is new for each case, so lines logged for earlier cases are not counted
        // here.
        EXPECT_EQ(m_world.CountLogged(m_name + " asks for too many"), 1) << className;
        DestroyAll(made);
    }
}

TEST_F(ExtremeRecords, AllLivingDescendantsOfAGeneratorShareOneLimit) {
    // Each rabbit may have only 2 pets, but every pet breeds in turn, so the limit of a single
    // rabbit does not stop the growth. Full generations of 2, 4, 8 and so on up to 512 add up to
    // 1022 descendants; the tenth can add just 2 before the shared 1024 is reached. The first
    // rabbit is not a descendant and counts extra.
    m_world.Record("breed", {{"Class", "Skill_MonsterGenerator"},
                             {"skillMaxLevel", 1},
                             {"spawnObjects", "rabbit"},
                             {"petLimit", 2},
                             {"petBurstSpawn", 2}});
    m_world.Record("rabbit",
                   {{"Class", "Monster"}, {"characterLife", 1}, {"skillName1", "breed"}, {"skillLevel1", "1"}});
    const Character& first = Place("rabbit", 100, 100);
    m_world.Frames(14);
    EXPECT_EQ(CountInWorld("rabbit"), 1 + 1024);
    EXPECT_EQ(m_world.CountLogged("breed asks for too many actors"), 1);

    // This takes away one pet of the first rabbit, which leaves a place both under its own limit
    // of 2 and under the shared one.
    ObjectManager::DestroyObject(first.GetPetPen().GetPets().front().petId);
    m_world.Frames(3);
    EXPECT_EQ(CountInWorld("rabbit"), 1 + 1024) << "who is gone makes room";
}

TEST_F(ExtremeRecords, VeryNegativeTimesRunOutAtOnce) {
    const Skill& rage =
        CastOfClass("Skill_BuffSelfDuration", {{"skillActiveDuration", -1e9}, {"characterStrength", 5}});
    // Still below zero: a conversion that wrapped around could have made a long positive time of
    // it.
    EXPECT_LT(rage.GetActiveDuration(), 0);
    // The buff starts with an ordinary time, which is then replaced by the lowest int. Subtracting
    // even 1 ms from that would overflow.
    PutOn(*m_hunter, {{"characterStrength", 5}}, 1000).SetTimeToLive(std::numeric_limits<int>::min());
    CastOfClass("Skill_AttackLine", {{"time", -1e9}, {"hitPeriod", -1e9}});
    m_world.Frames(3);
    // The two buffs give 5 each, so 5 or 10 here would mean that one or both are still on.
    EXPECT_EQ(GetStrength(*m_hunter), 0);

    // With one pet per burst, three bursts have to fit into the 8 frames. The negative period must
    // not hold them back, nor may it lift the limit of 3.
    LearnOfClass("Skill_MonsterGenerator", {{"petPeriod", -1e9}, {"petLimit", 3}, {"petBurstSpawn", 1}});
    m_world.Frames(8);
    EXPECT_EQ(CountInWorld("stone"), 3);
}

TEST_F(ExtremeRecords, VeryLongTimesLast) {
    m_world.Record("cloud", {{"Class", "ProjectileAreaEffect"}});
    m_world.Record("bomb", {{"Class", "ProjectileGrenade"},
                            {"projectileVelocity", 10},
                            {"projectileMissTTLMin", kMost},
                            {"projectileHitTTLMin", kMost}});
    // 1e30 fits into a float but into no integer type of 64 bits, so a plain conversion to a whole
    // number of milliseconds would be undefined.
    CastOfClass("Skill_AttackProjectileAreaEffect", {{"skillProjectileName", "cloud"}, {"skillActiveDuration", 1e30}});
    CastOfClass("Skill_AttackProjectile", {{"skillProjectileName", "bomb"}}, PlaceBeast(0, 5).GetObjectId());
    // A time that had overflowed into the negative would have run out long before these 5 seconds
    // are over.
    Wait(5000);
    EXPECT_EQ(m_world.CountObjects("cloud"), 1);
    EXPECT_EQ(m_world.CountObjects("bomb"), 1);
}

TEST_F(ExtremeRecords, AProjectileThatNeverEntersTheWorldIsNotLeftOver) {
    for (const char* projectile : {"ProjectileBase", "CerberusGeyserMarker"}) {
        m_world.Record(projectile, {{"Class", projectile}});
        for (const char* skill : {"Skill_AttackProjectile", "Skill_AttackProjectileRing"}) {
            // Taken before the skill is learned. The rise by at least 2 proves that a projectile
            // was really made, without which the count of 0 below would say nothing.
            const unsigned numMade = ObjectManager::GetNumObjectsMade();
            CastOfClass(skill, {{"skillProjectileName", projectile}});
            EXPECT_GE(ObjectManager::GetNumObjectsMade(), numMade + 2) << "the skill and its projectile";
            EXPECT_EQ(m_world.CountObjects(projectile), 0) << skill;
        }
    }
}

TEST_F(ExtremeRecords, TheAutoCastSkillOfABuffReplacesThatOfItsSkill) {
    for (const char* name : {"first", "second"}) m_world.Record(name, {{"Class", "Skill"}});
    m_world.Record("buff", {{"Class", "SkillBuff"}, {"autoCastSkill", "second"}, {"autoCastController", "when"}});
    const Skill& skill = LearnOfClass(
        "Skill_AttackBuff", {{"buffSkillName", "buff"}, {"autoCastSkill", "first"}, {"autoCastController", "when"}});
    ASSERT_NE(skill.GetAutoCastSkill(), nullptr);
    // The sum has to be 1: a 2 would mean that the skill named first stayed behind when the one
    // from the buff took its place.
    EXPECT_EQ(m_world.CountObjects("first") + m_world.CountObjects("second"), 1);
}

TEST_F(ExtremeRecords, AReceivedSpawnListIsCutAndHasNoCodesForIds) {
    for (const char* className : {"SkillSecondary_PetSpawn", "Skill_TargetedSpawnPet", "Skill_MonsterGenerator",
                                  "Skill_OnDeathSpawnActor", "Skill_DefensiveWall"}) {
        Skill& skill = LearnOfClass(className, {});
        // Small numbers in the place of ids must not be taken for a count or an instruction, so
        // this call makes nothing.
        skill.SkillSpawnObject(*m_hunter, m_hunter->GetCoords(), 1, {}, {0, 1, 2, 3}, 0, 0, 1);
        EXPECT_EQ(CountInWorld("stone"), 0) << className;
        std::vector<unsigned> ids(1100);
        // Calls CreateObjectID once per element, which gives 1100 fresh ids, 76 more than the 1024
        // that may be used.
        std::ranges::generate(ids, &ObjectManager::CreateObjectID);
        skill.SkillSpawnObject(*m_hunter, m_hunter->GetCoords(), 1, {}, ids, 0, 0, 1);
        EXPECT_EQ(CountInWorld("stone"), 1024) << className;
        // Clears the stones so that the next class starts again from 0.
        DestroyAll("stone");
    }
}

}  // namespace
}  // namespace GAME
