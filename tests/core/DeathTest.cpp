/*
 * Checks what follows a death: who is credited with the damage, what experience is gained, lost or
 * returned, and what is announced. The fixture brings one player of level 2 into a session and
 * sets short formulas, so that expected numbers can be worked out by hand. Most tests then
 * register damage or set experience directly on the game engine instead of playing out a fight.
 */
#include <gtest/gtest.h>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/graphics/Cue.h"
#include "game/combat/CombatManager.h"
#include "game/core/GameEngine.h"
#include "game/monsters/Monster.h"
#include "game/network/GameSession.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "tests/TestWorld.h"
#include "tests/support/Companion.h"

namespace GAME {

namespace {

class DeathTest : public testing::Test {
protected:
    DeathTest() {
        m_world.Record("player",
                       {{"Class", "Player"}, {"characterLife", 50}, {"charLevel", 2}, {"myFaction", "player"}});
        m_world.Record("wolf", {{"Class", "Monster"}, {"characterLife", 50}});
        m_world.Record("pet", {{"Class", "Companion"}, {"characterLife", 50}});
        m_player = &m_world.Spawn<Player>("player");
        m_player->SetCharLevel(2);
        gGameEngine->GetSession()->EnterGame(*m_player);
        m_world.Frame();
    }

    // Initialized before the constructor body runs, so the formulas are in place when the player
    // spawns.
    TestWorld m_world{{.gameEngine = {{"experienceRewardEquation", "EXPERIENCEPOINTS * monsterLevel / playerLevel"},
                                      {"deathPenaltyEquation", "experiencePoints * 0.1"},
                                      {"deathRedemptionFactor", 0.5}}}};
    Player* m_player = nullptr;
};

TEST_F(DeathTest, DamageIsSummedByWhoIsResponsible) {
    const unsigned player = m_player->GetObjectId();
    Companion& pet = m_world.Spawn<Companion>("pet");
    // Makes the player answer for what the pet does.
    pet.leader = player;
    const unsigned wolf = m_world.Spawn<Monster>("wolf").GetObjectId();
    gGameEngine->RegisterDamage(wolf, player, 10);
    gGameEngine->RegisterDamage(wolf, pet.GetObjectId(), 5);
    // An id that is neither the player nor his pet: its 5 count in the total of 20, but not in the
    // player's 10 + 5 = 15.
    gGameEngine->RegisterDamage(wolf, 12345, 5);
    EXPECT_EQ(gGameEngine->GetTotalDamageDone(wolf), 20);
    EXPECT_EQ(gGameEngine->GetDamageByAttacker(player, wolf), 15);
    EXPECT_EQ(gGameEngine->GetDamageByAttacker(player, player), 0);

    // The death event ends the account of the wolf.
    EventManager::Send(GameEvent_CreatureDeath{.deadId = wolf, .killerId = player});
    EXPECT_EQ(gGameEngine->GetTotalDamageDone(wolf), 0);

    // This one vanishes without a death event, so its sum has to be dropped as time passes.
    const unsigned lost = m_world.Spawn<Monster>("wolf").GetObjectId();
    gGameEngine->RegisterDamage(lost, player, 10);
    ObjectManager::DestroyObject(lost);
    m_world.Frame(1000);
    EXPECT_EQ(gGameEngine->GetTotalDamageDone(lost), 0) << "nobody can ask for it any more";
}

// Responsibility is followed over two steps, from the summoned pet to the pet that leads it and on
// to the player, even when both pets are destroyed before the damage is registered.
TEST_F(DeathTest, WhoHasGoneStillKillsForHisPlayer) {
    m_world.Record("summoned", {{"Class", "Pet"}, {"characterLife", 50}, {"myFaction", "player"}});
    Player& rival = m_world.Spawn<Player>("player");
    // Gives the rival something to lose: a death without a killer would cost 250 * 0.1 = 25, so
    // the zeros below come from the killer being a player's.
    rival.SetExperiencePoints(250);
    Pet &pet = m_world.Spawn<Pet>("summoned"), &summoned = m_world.Spawn<Pet>("summoned");
    m_world.Frame();
    pet.JoinMe(m_player->GetObjectId(), kForGood, /*showBanner=*/false, /*suppressRegistration=*/true);
    summoned.JoinMe(pet.GetObjectId(), kForGood, /*showBanner=*/false, /*suppressRegistration=*/true);
    const unsigned wolf = m_world.Spawn<Monster>("wolf").GetObjectId(), killer = summoned.GetObjectId();
    ObjectManager::DestroyObject(&summoned);
    ObjectManager::DestroyObject(&pet);
    gGameEngine->RegisterDamage(wolf, killer, 10);
    EXPECT_EQ(gGameEngine->GetDamageByAttacker(m_player->GetObjectId(), wolf), 10);
    EXPECT_EQ(gGameEngine->GetPlayerDeathExperiencePenalty(&rival, killer), 0u);

    // Read beforehand, since the pointer can't be used once the player is destroyed.
    const unsigned playerId = m_player->GetObjectId();
    ObjectManager::DestroyObject(m_player);
    EXPECT_EQ(gGameEngine->GetPlayerDeathExperiencePenalty(&rival, playerId), 0u);
}

TEST_F(DeathTest, ThePoisonOfAPetThatHasGoneEarnsItsMasterTheExperience) {
    m_world.Record("viper", {{"Class", "Pet"}, {"characterLife", 50}, {"myFaction", "player"}});
    m_world.Record("prey", {{"Class", "Monster"}, {"characterLife", 50}, {"experiencePoints", 100}});
    Pet& viper = m_world.Spawn<Pet>("viper");
    Monster& prey = m_world.Spawn<Monster>("prey");
    m_world.Frame();
    viper.JoinMe(m_player->GetObjectId(), kForGood, /*showBanner=*/false, /*suppressRegistration=*/true);
    DurationDamageManager& effects = prey.GetCombatManager().GetDurationDamageMgr();
    effects.SetAttacker(viper.GetObjectId());
    effects.AddDamage(CombatAttributeType::Poison, 100, 2, 0, 0, 1);
    effects.EndAttack();
    // Destroyed before any frame passes, so all the damage falls when the attacker no longer
    // exists.
    ObjectManager::DestroyObject(&viper);
    const unsigned before = m_player->GetExperiencePoints();
    m_world.Frames(60);
    // The poison alone must have used up the 50 life; otherwise the death below would prove
    // nothing about it.
    ASSERT_EQ(prey.GetCurrentLife(), 0);
    prey.CharacterIsDying();
    m_world.Frame();
    EXPECT_GT(m_player->GetExperiencePoints(), before);
}

TEST_F(DeathTest, FormulasOfTheRecordSetRewardAndPenalty) {
    // 100 * 6 / 2 = 300, with the player's level of 2 as divisor. The formula writes
    // EXPERIENCEPOINTS in capitals, so names must be found regardless of case.
    EXPECT_EQ(gGameEngine->CalculateExperienceReward(6, m_player->GetObjectId(), 100, m_player->GetCoords()), 300u);
    m_player->SetExperiencePoints(250);
    EXPECT_EQ(gGameEngine->GetPlayerDeathExperiencePenalty(m_player, 0), 25u);
    const Player& rival = m_world.Spawn<Player>("player");
    // The same 250 points cost nothing when another player is the killer.
    EXPECT_EQ(gGameEngine->GetPlayerDeathExperiencePenalty(m_player, rival.GetObjectId()), 0u);
}

TEST_F(DeathTest, AGraveGivesBackOnce) {
    const unsigned player = m_player->GetObjectId();
    m_player->SetExperiencePoints(100);
    // Nothing has been lost yet, so the points stay at 100 and no notification appears.
    gGameEngine->PlayerExperienceRedemption(player, true);
    EXPECT_EQ(m_player->GetExperiencePoints(), 100u);

    gGameEngine->SetLostExperience(player, 500);
    // Replaces the 500 instead of adding to it: half of 60 gives 100 + 30 = 130, where a sum would
    // give 380.
    gGameEngine->SetLostExperience(player, 60);
    // The second round finds the loss already redeemed, so it changes neither the points nor the
    // number of notifications.
    for (int i = 0; i < 2; ++i) gGameEngine->PlayerExperienceRedemption(player, true);
    EXPECT_EQ(m_player->GetExperiencePoints(), 130u);
    EXPECT_EQ(gGameEngine->GetUINotifications().size(), 1u);
    gGameEngine->SetLostExperience(player, 0);  // he died again at the start of his level
    gGameEngine->PlayerExperienceRedemption(player, true);
    EXPECT_EQ(gGameEngine->GetUINotifications().size(), 1u) << "nothing has returned";
}

TEST_F(DeathTest, HeroesAndBossesAreAnnounced) {
    m_world.Text("SimpleStringFormat", L"%s");
    m_world.Text("tagHeroKilled", L"Hero down");
    m_world.Text("tagXPAwarded", L"+%d");
    // A reference to the list that goes on filling, so it has to be taken before the events are
    // sent.
    std::vector<GameEvent_FloatingText>& texts = m_world.Capture<GameEvent_FloatingText>();
    // Without experience there is no announcement; the single floating text counted at the end
    // shows that this call sent none either.
    gGameEngine->HandleExperienceNotification(m_player->GetObjectId(), 1, 0);
    EXPECT_TRUE(gEngine->GetCinematicTexts().empty());
    gGameEngine->HandleExperienceNotification(m_player->GetObjectId(), 1, 40);
    ASSERT_EQ(gEngine->GetCinematicTexts().size(), 1u);
    EXPECT_EQ(gEngine->GetCinematicTexts()[0].title, L"Hero down");
    EXPECT_EQ(gEngine->GetCinematicTexts()[0].text, L"+40");
    ASSERT_EQ(texts.size(), 1u);
    EXPECT_EQ(texts[0].text, L"+40");
}

TEST_F(DeathTest, TheDeadAreNotToldOfExperienceThatTheyDoNotGet) {
    m_world.Record(
        "chief",
        {{"Class", "Monster"}, {"characterLife", 50}, {"experiencePoints", 100}, {"monsterClassification", "Boss"}});
    // The dead pass must come first: experience and texts add up over the passes, and a reward
    // from the living pass would spoil the checks for zero.
    for (const bool isAlive : {false, true}) {
        m_player->SetLifeState(isAlive ? LifeState::Alive : LifeState::Dead);
        Monster& chief = m_world.Spawn<Monster>("chief");
        m_world.Frame();
        gGameEngine->RegisterDamage(chief.GetObjectId(), m_player->GetObjectId(), 50);
        // Set before the death, which has to find both the damage and the last attacker in place.
        chief.SetLastAttackerId(m_player->GetObjectId());
        chief.CharacterIsDying();
        EXPECT_EQ(m_player->GetExperiencePoints() > 0, isAlive);
        EXPECT_EQ(gEngine->GetCinematicTexts().size(), isAlive ? 1u : 0u);
    }
}

}  // namespace
}  // namespace GAME
