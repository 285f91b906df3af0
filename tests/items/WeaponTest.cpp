/*
 * Checks how a weapon's trail, effects, scale and projectile follow from being held and from the
 * skill record that enchants it, and what a shield's tooltip says about blocking. The fixture
 * writes all shared records into a TestWorld before a test body runs. The enchantment tests then
 * attach a weapon to a spawned character, enchant it by record name, and read the outcome back as
 * an ordered list of attached record names.
 */
#include <gmock/gmock.h>

#include "engine/effects/EffectEntity.h"
#include "engine/effects/TrailEffect.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "game/character/Character.h"
#include "game/foundation/GameText.h"
#include "game/items/equipment/Weapon.h"
#include "tests/TestWorld.h"
#include "tests/support/Attachments.h"

namespace GAME {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct WeaponTest : testing::Test {
    WeaponTest() {
        world.Record("hero", {{"Class", "Character"}, {"characterLife", 10}, {"weaponScale", 2}});
        for (const char* trail : {"plain trail", "fiery trail"}) world.Record(trail, {{"Class", "WeaponTrail"}});
        for (const char* effect : {"flames", "sparks"}) world.Record(effect, {{"Class", "EffectEntity"}});
        world.Record("rifle", {{"Class", "WeaponHunting_Ranged2h"},
                               {"scale", 1.5},
                               {"weaponTrail", "plain trail"},
                               {"basicProjectileName", "bullet"}});
        // Trail and projectile differ from the rifle's own, so a test can tell which of the two
        // records is in force.
        world.Record("fire", {{"weaponTrail", "fiery trail"},
                              {"weaponEffect", "flames"},
                              {"weaponActiveEffect", "sparks"},
                              {"useWeaponTint", true},
                              {"weaponTintRed", 255},
                              {"weaponTintAlpha", 255},
                              {"projectileName", "fire ball"}});
    }

    TestWorld world;
};

TEST_F(WeaponTest, ASkillEnchantsItWhileItIsHeld) {
    Character& hero = world.Spawn<Character>("hero");
    Weapon& rifle = world.Make<Weapon>("rifle");
    rifle.AttachItem(&hero, "R Hand");
    // The hero's weaponScale multiplies the rifle's scale while it is held: 2 * 1.5 = 3.
    EXPECT_EQ(rifle.GetCurrentScale(), 3);
    EXPECT_THAT(GetAttached(rifle), ElementsAre("plain trail"));

    rifle.SetWeaponEnchantment(&hero, "fire");
    // The enchantment's trail replaces the rifle's own instead of joining it. The order counts
    // too, because indices 0 and 2 below pick the trail and the active effect out of this list.
    EXPECT_THAT(GetAttached(rifle), ElementsAre("fiery trail", "flames", "sparks"));
    EXPECT_EQ(rifle.GetProjectileName(), "fire ball");
    const auto* trail = DynamicCast<WeaponTrail>(rifle.GetAttachedEntity(0));
    auto* sparks = DynamicCast<EffectEntity>(rifle.GetAttachedEntity(2));
    EXPECT_FALSE(sparks->IsEmitting());
    rifle.EnableWeaponTrail();
    EXPECT_TRUE(sparks->IsEmitting() && trail->IsRunning());
    rifle.DisableWeaponTrail();
    EXPECT_FALSE(sparks->IsEmitting() || trail->IsRunning());

    rifle.SetWeaponEnchantment(&hero, "");
    EXPECT_THAT(GetAttached(rifle), ElementsAre("plain trail"));
    EXPECT_EQ(rifle.GetProjectileName(), "bullet");
    // The sparks have left the rifle's list but must still exist as an entity, or this pointer
    // would dangle.
    EXPECT_TRUE(sparks->IsInWorld()) << "its particles end where they are";

    // Detaching without lifting the enchantment first has to undo both: the attached entities go,
    // and scale and projectile return to the rifle's own.
    rifle.SetWeaponEnchantment(&hero, "fire");
    rifle.DetachItem(&hero);
    EXPECT_THAT(GetAttached(rifle), IsEmpty());
    EXPECT_EQ(rifle.GetCurrentScale(), 1.5f);
    EXPECT_EQ(rifle.GetProjectileName(), "bullet");
}

TEST_F(WeaponTest, ShieldsCannotBeEnchantedBySkills) {
    world.Record("shield", {{"Class", "WeaponArmor_Shield"}, {"weaponTrail", "plain trail"}});
    Character& hero = world.Spawn<Character>("hero");
    Weapon& shield = world.Make<Weapon>("shield");
    shield.AttachItem(&hero, "L Hand");
    shield.SetWeaponEnchantment(&hero, "fire");
    EXPECT_THAT(GetAttached(shield), ElementsAre("plain trail"));
    shield.DetachItem(&hero);
}

TEST_F(WeaponTest, OnlyAShieldThatBlocksSaysHowWell) {
    world.Text("TripleStringFormat", L"%s%s%s");
    world.Text("tagShieldBlockInfo", L"%.0f%% to block %.0f");
    world.Text("ShieldBlockRecoveryTime", L"again after %.1f");
    // Chance 0 is the counter-example: block amount and recovery time stay the same, yet neither
    // blocking line may appear.
    for (const int chance : {0, 25}) {
        const std::string record = "shield" + std::to_string(chance);
        world.Record(record, {{"Class", "WeaponArmor_Shield"},
                              {"defensiveBlockChance", chance},
                              {"defensiveBlock", 40},
                              {"blockRecoveryTime", 1.5}});
        auto& shield = world.Make<WeaponArmor_Shield>(record);
        // The record holds seconds and the getter returns milliseconds, while the tooltip text
        // below shows 1.5 again.
        EXPECT_EQ(shield.GetShieldRecoveryTime(), 1500u);
        std::vector<GameTextLine> lines;
        shield.GetUIDisplayText(nullptr, lines);
        ASSERT_GE(lines.size(), 2u);
        EXPECT_EQ(lines[1].text, L"tagShield");
        // The size is tested first so that lines[2] and lines[3] are not read when the shield adds
        // no blocking lines.
        const bool tells =
            lines.size() > 3 && lines[2].text == L"25% to block 40" && lines[3].text == L"again after 1.5";
        EXPECT_EQ(tells, chance > 0);
    }
}

}  // namespace
}  // namespace GAME
