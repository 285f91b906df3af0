// What records give to the defences of characters, in a whole attack.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "game/character/CharacterBio.h"
#include "game/combat/CombatManager.h"
#include "game/combat/ParametersCombat.h"
#include "game/core/GameEngine.h"
#include "game/player/Player.h"
#include "tests/TestWorld.h"

namespace GAME {

using testing::HasSubstr;

// Sends whole attacks through TakeAttack and judges the defences by the life that is lost.
// Characters are made from records by Spawn, and Strike measures a single blow between two of
// them.
class DefendedCharacterTest : public testing::Test {
protected:
    template <class T>
    T& Spawn(const std::string& name, LoadTable record) {
        m_world.Record(name, std::move(record));
        T& character = m_world.Spawn<T>(name);
        m_world.Frame();
        return character;
    }

    // One blow that always hits; the life it takes.
    float Strike(Character& defender, const Character& attacker) {
        RandomUniform generator(1);
        ParametersCombat attack(generator);
        attack.attackerId = attacker.GetObjectId();
        attack.style = ParametersCombatStyle::Melee;
        attack.offensiveAbility = 100;
        attack.GetDamage().AddDamage(
            std::make_unique<CombatAttributeAbsDamage>(CombatAttributeType::Fire, 100.0f, 100.0f, 100.0f));
        const float before = defender.GetCurrentLife();
        // The defender's own rules decide the hit: the attacker of the first test has no combat
        // manager record, and its blows still land.
        defender.TakeAttack(attack);
        return before - defender.GetCurrentLife();
    }

    // The formula of 1 makes each hit certain, and a chance of 100 stays far below the first
    // threshold of 1000, so no band raises the damage and a blow of 100 takes 100 when nothing
    // resists. The balance record reaches players through playerAttributePak.
    TestWorld m_world{{.gameEngine = {{"playerAttributePak", "balance"}},
                       .records = {{"balance", {{"retaliationPhysicalMin", 30}, {"defensiveReflect", 50}}},
                                   {"rules",
                                    {{"probabilityToHitEquation", "100"},
                                     {"normalPTHEquation", "1"},
                                     {"pthThreshold1", 1000},
                                     {"pthDamageModifier1", 1}}}}}};
};

TEST_F(DefendedCharacterTest, ResistsByItsOwnRecordAndTheDifficulty) {
    const Character& attacker = Spawn<Character>("attacker", {{"Class", "Character"}, {"characterLife", 1000}});
    const auto spawn = [&](const std::string& name, std::vector<RecordValue> resistance) -> Character& {
        return Spawn<Character>(name,
                                LoadTable(std::vector<LoadTable::Entry>{{"Class", "Character"},
                                                                        {"characterLife", 1000},
                                                                        {"combatManagerRecord", "rules"},
                                                                        {"defensiveFire", std::move(resistance)}}));
    };
    Character& plain = spawn("plain", {0});
    Character& resistant = spawn("resistant", {50});
    // A list holds one value for each difficulty, here 50 for the first and 0 for the second. The
    // single value of the character above serves for both.
    Character& atFirst = spawn("atFirst", {50, 0});
    EXPECT_FLOAT_EQ(Strike(plain, attacker), 100);
    EXPECT_FLOAT_EQ(Strike(resistant, attacker), 50);
    EXPECT_FLOAT_EQ(Strike(atFirst, attacker), 50);
    // Nobody is spawned again after this, so the resistance must follow the difficulty for
    // characters that already stand in the world.
    gEngine->GetGameInfo()->SetDifficulty(1);
    EXPECT_FLOAT_EQ(Strike(resistant, attacker), 50);
    EXPECT_FLOAT_EQ(Strike(atFirst, attacker), 100);
}

TEST_F(DefendedCharacterTest, ThePlayersBalanceStrikesBack) {
    // This attacker is struck in return, so it has the rules as well.
    Character& attacker = Spawn<Character>(
        "attacker", {{"Class", "Character"}, {"characterLife", 1000}, {"combatManagerRecord", "rules"}});
    Player& player =
        Spawn<Player>("player", {{"Class", "Player"}, {"characterLife", 1000}, {"combatManagerRecord", "rules"}});
    Strike(player, attacker);
    EXPECT_EQ(attacker.GetCurrentLife(), 1000) << "nothing counts before the balance is known";

    gGameEngine->SetGameBalanceLevel(1);
    // The player still loses the whole 100, since reflection takes nothing off the blow. The
    // attacker pays 30 for the retaliation and 50 percent of 100 for the reflection, which leaves
    // 920.
    EXPECT_FLOAT_EQ(Strike(player, attacker), 100);
    EXPECT_THAT(m_world.GetCombatLog(), HasSubstr("combatType = Retaliation Attack"));
    EXPECT_THAT(m_world.GetCombatLog(), HasSubstr("combatType = Reflection Attack"));
    EXPECT_FLOAT_EQ(attacker.GetCurrentLife(), 1000 - 30 - 50);
}

}  // namespace GAME
