// Whoever is chased doesn't stand still: hunters, monsters and pets after somebody who walks.
#include "game/character/AnimationSet.h"
#include "game/player/controller/ControllerPlayer.h"
#include "tests/monsters/FightingFixture.h"

namespace GAME {

// With frames of 66, 17 and 7 milliseconds.
class ChaseTest : public FightingFixture, public testing::WithParamInterface<int> {
protected:
    ChaseTest() {
        m_world.Record("stroke.anm", {{"length", 30}, {"callbackNames", "RightHandHit"}, {"callbackFrames", 15}});
        m_world.Record("heromind", {{"Class", "ControllerPlayer"}});
        m_world.Record("heroskills",
                       {{"skillName1", "bite"}, {"skillLevel1", "1"}, {"skillName2", "summon"}, {"skillLevel2", "1"}});
        m_world.Record("summon", {{"Class", "Skill_SpawnPet"},
                                  {"skillMaxLevel", 1},
                                  {"spawnObjects", "hound"},
                                  {"petLimit", 1},
                                  {"petBurstSpawn", 1}});
        m_world.Record("hound", LoadTable(Join(kFighter, {{"Class", "Pet"},
                                                          {"characterLife", 100},
                                                          {"controller", AddRecord("ControllerMonster", {})},
                                                          {"myFaction", "survivors"},
                                                          {"movementSpeed", 6}})));
    }

    Player& SpawnHero(float x, float speed) {
        Player& hero = SpawnMainPlayer(x, Join(kFighter, {{"unarmedSpellCastAnimation1", "bite.anm"},
                                                          {"unarmedBuffSelfAnimation1", "bite.anm"},
                                                          {"combatManagerRecord", "rules"},
                                                          {"skillTree1", "heroskills"},
                                                          {"factionBeasts", -100},
                                                          {"characterLife", 100000},
                                                          {"movementSpeed", speed}}));
        m_mind = &m_world.Make<ControllerPlayer>("heromind");
        m_mind->AttachParent(hero.GetObjectId());
        hero.SetControllerId(m_mind->GetObjectId());
        m_world.Frame();
        hero.GetSkillManager().SetAsControllingManager();
        m_world.Frames(2);
        return hero;
    }
    void Click(const WorldVec3& place) {
        unsigned nobody = 0;
        m_mind->HandleActionFromMouse(false, /*primary=*/true, false, false, place, nobody);
    }
    // A held button repeats the click in every frame.
    void HoldButtonOn(const Player& hero, const Character& target) {
        unsigned targetId = target.GetObjectId();
        m_mind->SetCombatEnemy(targetId);
        m_mind->SendSkillAction(&hero, false, false, GetSkill(hero, "bite"), target.GetCoords(), targetId);
        m_mind->SetCommandRepeated(true);
    }
    template <class Act>
    void Seconds(float seconds, Act act) {
        for (float ms = 0; ms < 1000 * seconds; ms += static_cast<float>(GetParam())) {
            act();
            m_world.Frame(GetParam());
        }
    }
    void Seconds(float seconds) {
        Seconds(seconds, [] {});
    }
    static unsigned GetSkill(const Character& character, const char* record) {
        return character.GetSkillManager().FindSkillId(record);
    }
    static float GetGap(const Character& a, const Character& b) {
        return World::GetDistance(a.GetCoords(), b.GetCoords());
    }

    ControllerPlayer* m_mind = nullptr;
};
INSTANTIATE_TEST_SUITE_P(FrameTimes, ChaseTest, testing::Values(66, 17, 7));

TEST_P(ChaseTest, AHeroCatchesWhoWalksAway) {
    Player& hero = SpawnHero(0, 5);
    Monster& prey = SpawnPrey(10, {{"movementSpeed", 2}, {"characterLife", 10000}, {"myFaction", "beasts"}});
    prey.MoveTo(m_world.At(900, 600), 0, AnimationSet_Type::Run, 1);
    Seconds(10, [&] { HoldButtonOn(hero, prey); });
    EXPECT_GE(prey.GetPlayStats().GetHitsReceived(), 4u);
}

TEST_P(ChaseTest, AHeroStopsWhereHisFoeMeetsHim) {
    Player& hero = SpawnHero(0, 5);
    Monster& wolf = SpawnPrey(20, {{"movementSpeed", 5}, {"characterLife", 10000}, {"myFaction", "beasts"}});
    HoldButtonOn(hero, wolf);
    wolf.MoveTo(m_world.At(500, 512), 0, AnimationSet_Type::Run, 1);
    Seconds(3);
    EXPECT_GT(wolf.GetPlayStats().GetHitsReceived(), 0u);
    EXPECT_NEAR(GetPlace(hero), 10, 1.5);
}

TEST_P(ChaseTest, AMonsterCatchesAPlayerWhoWalksAway) {
    Player& hero = SpawnHero(0, 3);
    SpawnFighter({{"MaxPursuitDistance", 200}}, -8);
    Click(m_world.At(700, 600));
    Seconds(12);
    EXPECT_GE(hero.GetPlayStats().GetHitsReceived(), 4u);
}

// "Walks" within 6 metres.
TEST_P(ChaseTest, AWalkingMonsterBreaksIntoARun) {
    Player& hero = SpawnHero(0, 3);
    Monster& wolf = SpawnFighter({{"MaxPursuitDistance", 200}}, -5, {{"walkDistance", 6}, {"walkSpeed", 0.3}});
    m_world.Frames(20);
    Click(m_world.At(700, 600));
    Seconds(12);
    EXPECT_GE(hero.GetPlayStats().GetHitsReceived(), 2u) << GetGap(hero, wolf);
}

TEST_P(ChaseTest, APetKeepsUpWithItsMaster) {
    Player& hero = SpawnHero(0, 5);
    unsigned heroId = hero.GetObjectId();
    m_mind->SendSkillAction(&hero, false, false, GetSkill(hero, "summon"), hero.GetCoords(), heroId);
    m_world.Frames(50);
    ASSERT_EQ(FindAll<Monster>().size(), 1u);
    const Monster& hound = *FindAll<Monster>()[0];
    Click(m_world.At(700, 600));
    Seconds(6);
    float farthest = 0;
    Seconds(10, [&] { farthest = std::max(farthest, GetGap(hero, hound)); });
    EXPECT_LT(farthest, 4);
}

}  // namespace GAME
