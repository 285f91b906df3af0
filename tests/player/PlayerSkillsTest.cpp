// What a player makes of its skills: the figures of the character window, and the pets that they summon.
#include "game/combat/CombatAttributeAccumulator.h"
#include "game/core/GameEngine.h"
#include "game/core/rules/PetBonuses.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/player/PetPen.h"
#include "game/player/Player.h"
#include "game/skills/attacks/Skill_AttackSpell.h"
#include "game/skills/attacks/Skill_AttackSpellBeam.h"
#include "game/skills/attacks/Skill_AttackWave.h"
#include "game/skills/attacks/Skill_AttackWeapon.h"
#include "game/skills/attacks/Skill_WeaponPool.h"
#include "game/skills/buffs/Skill_BuffAttackRadius.h"
#include "game/skills/buffs/Skill_BuffSelf.h"
#include "game/skills/buffs/Skill_Modifier.h"
#include "game/skills/buffs/Skill_Passive.h"
#include "game/skills/summoning/Skill_SpawnPet.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

// The tests teach m_player a skill with the inherited Learn, then ask him for its figures or let
// him summon pets. A test may put another player into m_player, and Calculate then asks that one.
class PlayerSkillsTest : public BuffFixture {
protected:
    PlayerSkillsTest() {
        // The 40 cold damage of this basic attack is part of the sums expected from the weapon
        // pools below: 100 + 40 and 200 + 40.
        m_world.Record("records/skills/default/defaultwpbasicattack.dbr",
                       {{"Class", "Skill_WPAttack_BasicAttack"}, {"skillMaxLevel", 1}, {"offensiveColdMin", 40}});
        m_world.Record("player", {{"Class", "Player"}, {"characterLife", 100}, {"myFaction", "survivors"}});
        m_player = static_cast<Player*>(&Place("player", 0, 5));
        m_player->SetMainPlayer(true);
    }

    // Returns the damage per second and fills info with the figures of a hit. The name and the
    // accumulators are dropped; they start empty in each call, so no skill adds to another's
    // result.
    float Calculate(const Skill& skill, SkillAttackInfo& info) const {
        std::string nameTag;
        float dps = 0;
        CombatAttributeAccumulator first, second;
        m_player->CalculateSkillDps(skill.GetObjectId(), nameTag, info, dps, first, second);
        return dps;
    }

    Player* m_player;
};

TEST_F(PlayerSkillsTest, AnAuraThatAttacksShowsItsDamage) {
    SkillAttackInfo info;
    // max1 is 30 as well, although the record gives only a minimum.
    EXPECT_EQ(Calculate(Learn<Skill_BuffAttackRadiusToggled>(*m_player, {{"offensiveFireMin", 30}}), info), 30);
    EXPECT_EQ(info.max1, 30);
}

// The gesture takes one second and a third, and is made half as fast again.
TEST_F(PlayerSkillsTest, ASpellShowsWhatItsGesturesAllow) {
    // 40 frames at 30 a second take 1.33 seconds, and 0.89 with the 50 percent from the passive
    // skill. That allows 1.125 casts a second, and 80 * 1.125 = 90. The beam goes by its interval
    // instead: 300 ms shrink to 200, and five times 80 are 400.
    m_world.Record("cast.anm", {{"length", 40}, {"callbackNames", "Hit"}, {"callbackFrames", 20}});
    m_world.Record("mage",
                   {{"Class", "Player"}, {"characterSpellCastSpeed", 1}, {"unarmedSpellCastAnimation1", "cast.anm"}});
    m_player = static_cast<Player*>(&Place("mage", 0, 9));
    Learn<Skill_Passive>(*m_player, {{"characterSpellCastSpeedModifier", 50}});
    m_world.Frames(2);
    SkillAttackInfo info;
    EXPECT_NEAR(Calculate(Learn<Skill_AttackSpell>(*m_player, {{"offensiveFireMin", 80}}), info), 90, 1);
    EXPECT_NEAR(
        Calculate(Learn<Skill_AttackSpellBeam>(*m_player, {{"offensiveFireMin", 80}, {"timeBetweenAttacks", 300}}),
                  info),
        400, 1);
}

TEST_F(PlayerSkillsTest, ASkillShowsTheDamageOfTheWeaponsWithWhichItsGestureStrikes) {
    m_world.Record("records/controllers/player/playercontroller.dbr", {{"Class", "ControllerPlayer"}});
    m_world.Record("sword", {{"Class", "WeaponMelee_Sword"}, {"offensiveFireMin", 100}});
    // The event that marks the blow has a different name in each clip, yet each must count as a
    // strike of the held weapon.
    for (const char* event : {"RightHandHit", "Hit", "SpecialHit01"}) {
        const std::string clip = event + std::string(".anm"), name = event + std::string("fighter");
        m_world.Record(clip, {{"length", 30}, {"callbackNames", event}, {"callbackFrames", 15}});
        m_world.Record(name,
                       {{"Class", "Player"}, {"sHandedAttackAnimation1", clip}, {"sHandedSpellCastAnimation1", clip}});
        m_player = static_cast<Player*>(&Place(name, 0, 9));
        // Comes before the sword is given, because the controller holds the bags.
        m_player->SetIsControllingCharacter(true);
        m_player->GiveItemToCharacter(Item::CreateItem({.baseName = "sword"}), /*quiet=*/true);
        m_world.Frames(3);
        SkillAttackInfo blow, wave;
        Calculate(Learn<Skill_AttackWeapon>(*m_player, {{"weaponDamagePct", 200}}), blow);
        Calculate(Learn<Skill_AttackWave>(*m_player, {{"weaponDamagePct", 200}}), wave);
        // The sword has 100 and the skills take 200 percent of it, so 100 or less would mean that
        // the weapon or the percentage was left out.
        EXPECT_GT(blow.min1, 100) << event;
        EXPECT_GT(wave.min1, 100) << event;
    }
}

TEST_F(PlayerSkillsTest, BothChargedPoolsShowTheDamageOfThePooledAttack) {
    const struct {
        const Skill& pool;
        float damage;
    } cases[] = {{Learn<Skill_WeaponPool_ChargedLinear>(*m_player, {{"offensiveFireMin", 100}}), 140},
                 {Learn<Skill_WeaponPool_ChargedScaling>(*m_player, {{"offensiveFireMin", 200}}), 240}};
    for (const auto& [pool, damage] : cases) {
        SkillAttackInfo info;
        Calculate(pool, info);
        EXPECT_NEAR(info.min1, damage, 5) << pool.GetObjectName();
    }
}

// Two strikes of 40 lead up to the finale of 100: (40 + 40 + 100) / 3 = 60. So info describes the
// finale alone, the returned value the whole series.
TEST_F(PlayerSkillsTest, AFinaleShowsTheStrikesBeforeItAsWell) {
    SkillAttackInfo info;
    const float dps = Calculate(Learn<Skill_WeaponPool_ChargedFinale>(*m_player, {{"offensiveFireMin", 100}}), info);
    EXPECT_NEAR(info.min1, 100, 5);
    EXPECT_NEAR(dps, 60, 5) << "the mean of two strikes of 40 and the finale";
}

TEST_F(PlayerSkillsTest, PetsGetAtOnceWhatANewlyLearnedModifierGivesThem) {
    gGameEngine->EnableGameEngine();
    m_player->SetIsControllingCharacter(true);
    m_world.Record("tamer", {{"characterLife", 5}});
    auto& aura = Learn<Skill_BuffSelfToggled>(*m_player, {});
    Cast(*m_player, aura);
    // One base is a buff that is already running, the other a passive skill. The modifier must
    // work on both without a new cast.
    for (Skill* base : {static_cast<Skill*>(&aura), static_cast<Skill*>(&Learn<Skill_Passive>(*m_player, {}))}) {
        auto& modifier = Learn<Skill_Modifier>(*m_player, {{"petBonusName", "tamer"}});
        // Takes back the level that Learn gave, so that the count starts at 0 and IncrementSkill
        // below is what brings the bonus.
        modifier.DecrementSkillLevel();
        base->AddModifier(modifier.GetObjectId());
        base->IncrementSkillLevel(1);
        m_world.Frames(3);
        const auto countBonuses = [this] { return gGameEngine->GetPetBonuses().CountOf(m_player->GetObjectId()); };
        EXPECT_EQ(countBonuses(), 0u);
        m_player->GetSkillManager().IncrementSkill(modifier.GetObjectId(), 1);
        m_world.Frames(2);
        EXPECT_EQ(countBonuses(), 1u) << base->GetObjectName();
        // No frame passes before the check: losing the level must withdraw the bonus at once. The
        // second round thus starts with none.
        modifier.DecrementSkillLevel();
        EXPECT_EQ(countBonuses(), 0u) << base->GetObjectName();
    }
}

TEST_F(PlayerSkillsTest, ANewPetGetsTheControllerThatWasChosenForItsSkill) {
    for (const char* record : {"tame", "fierce"}) m_world.Record(record, {{"Class", "ControllerMonster"}});
    m_world.Record(
        "wolf",
        {{"Class", "Monster"}, {"characterLife", 50}, {"controller", "tame"}, {"controllerAggressive", "fierce"}});
    // Casts the skill and returns the record name of the controller that the newest pet, the last
    // in the pen, has got.
    const auto summon = [this](Skill_SpawnPet& skill) {
        Cast(*m_player, skill);
        const auto* pet = ObjectManager::GetObject<Monster>(m_player->GetPetPen().GetPets().back().petId);
        return ObjectManager::GetObject(pet->GetControllerId())->GetObjectName();
    };
    auto& chosen = Learn<Skill_SpawnPet>(*m_player, {{"spawnObjects", "wolf"}});
    auto& other = Learn<Skill_SpawnPet>(*m_player, {{"spawnObjects", "wolf"}});
    // Set before any pet exists, under the id of this one skill. The other skill keeps Default,
    // and its wolf stays tame.
    m_player->SetPetControllerType(chosen.GetObjectId(), Monster::ControllerType::Aggressive);
    EXPECT_EQ(summon(chosen), "fierce");
    EXPECT_EQ(summon(other), "tame");
    EXPECT_EQ(m_player->GetPetControllerType(other.GetObjectId()), Monster::ControllerType::Default);

    // This wolf isn't summoned by a cast; PostPetSpawn is told that it came from the other skill,
    // for which nothing was chosen. The choice made under the wolf's own id has to count.
    const Monster& wolf = m_world.Spawn<Monster>("wolf");
    m_player->SetPetControllerType(wolf.GetObjectId(), Monster::ControllerType::Aggressive);
    m_player->PostPetSpawn(wolf.GetCoords(), wolf.GetObjectId(), other.GetObjectId(), 0);
    m_world.Frame();
    EXPECT_EQ(ObjectManager::GetObject(wolf.GetControllerId())->GetObjectName(), "fierce") << "chosen for itself";
}

}  // namespace
}  // namespace GAME
