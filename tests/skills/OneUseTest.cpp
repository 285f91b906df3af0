// However often and whenever the hits of one use land, it is paid once.
#include "game/character/actions/CharacterActions.h"
#include "game/items/Item.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/attacks/Skill_AttackWeapon.h"
#include "game/skills/attacks/Skill_WPAttack.h"
#include "game/skills/attacks/Skill_WeaponPool.h"
#include "game/skills/buffs/Skill_Passive.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

// A player with a weapon in each hand, both of which strike or shoot in one use.
class OneUse : public BuffFixture {
protected:
    static constexpr int kCooldown = 5000;  // ms

    // Foes at 1.5 are within the melee distance of 2, those at 12 far beyond it. The clip
    // "swing.anm" names no callbacks, so in these tests the hits come from Hit, at moments that
    // the test chooses.
    OneUse() : BuffFixture({.gameEngine = {{"meleeTargetDistance", 2}}}) {
        m_world.Record("records/controllers/player/playercontroller.dbr", {{"Class", "ControllerPlayer"}});
        m_world.Record("swing.anm", {{"length", 30}});
        m_world.Record("sword", {{"Class", "WeaponMelee_Sword"}});
        m_world.Record("gun", {{"Class", "WeaponHunting_Ranged1h"}, {"basicProjectileName", "bullet"}});
        m_world.Record("bullet", {{"Class", "ProjectileArrowLike"},
                                  {"actorRadius", 0.1f},
                                  {"actorHeight", 0.1f},
                                  {"projectileVelocity", 20},
                                  {"projectileDistance", 25}});
        RecordHero("hero", "swing.anm");
    }

    // The same clip goes to six gestures in five stances, 30 keys in all, so that whichever
    // gesture a skill picks, it plays the clip under test.
    void RecordHero(const std::string& name, const std::string& clip) {
        Entries hero{{"Class", "Player"},     {"characterLife", 1000}, {"characterMana", 1000},
                     {"actorRadius", 0.4f},   {"actorHeight", 1.8f},   {"combatManagerRecord", "rules"},
                     {"myFaction", "player"}, {"factionBeasts", -100}};
        for (const std::string hands : {"unarmed", "dHanded", "dualRanged", "ranged1h", "sHanded"})
            for (const char* gesture : {"Attack", "SpellCast", "BuffSelf", "BuffOther", "ChannelStart", "Channel"})
                hero.emplace_back(hands + gesture + "Animation1", clip);
        m_world.Record(name, LoadTable(hero));
    }

    // Puts a new hero at his own place along x and arms both hands. The passive has to be learned
    // before the weapons arrive, as it is what permits the second one in the left hand. The frames
    // between the steps let each take effect before the next.
    void Enter(const std::string& weapon, float x) {
        m_x = x;
        m_hero = &m_world.Spawn<Player>("hero", kField + Vec3{m_x, 0, 0});
        m_hero->SetIsControllingCharacter(true);
        m_hero->SetMainPlayer(true);
        Learn<Skill_PassiveDualWieldWeapon>(*m_hero, {{"dualWieldOnly", true}, {"dualRangedOnly", true}});
        for (int i = 0; i < 2; ++i) {
            m_world.Frames(3);
            m_hero->GiveItemToCharacter(Item::CreateItem({.baseName = weapon}), /*quiet=*/true);
        }
        m_world.Frames(3);
        // With an empty left hand the second hit of a use would test nothing.
        ASSERT_NE(m_hero->GetSkillManager().GetLeftHandWeapon(), 0u) << weapon;
    }

    // Stands in for the clip by reporting its event directly. Without a target the event carries
    // the id 0 and the hero's own position, which is a blow at nobody.
    void Hit(const Skill& skill, const char* event, const Character* target) {
        m_hero->HandleSkillAnimationCallback(event, skill.GetReferenceNumber(), target ? target->GetObjectId() : 0,
                                             target ? target->GetCoords() : m_hero->GetCoords());
    }

    float m_x = 0;
    Player* m_hero = nullptr;
};

TEST_F(OneUse, IsPaidOnceWhateverHitsWhen) {
    // The defaults describe the usual case: one projectile, and a foe who is there from the first
    // hit. The distances choose between shooting from afar, shooting within melee range and
    // striking around.
    const struct {
        const char *what, *className, *weapon;
        float distance;  // metres
        int shots = 1;
        bool missesFirst = false;
    } cases[] = {
        {"far shots", "Skill_AttackWeapon", "gun", 12},
        {"near shots", "Skill_AttackWeapon", "gun", 1.5f},
        {"three bullets a gun", "Skill_AttackWeapon", "gun", 12, 3},
        {"a spread", "Skill_AttackWeaponRangedSpread", "gun", 12, 3},
        {"shots that strike around", "Skill_AttackWeaponRadius", "gun", 3},
        {"blows that strike around", "Skill_AttackWeaponRadius", "sword", 1.5f},
        {"two blows", "Skill_AttackWeapon", "sword", 1.5f},
        {"two rings", "Skill_AttackRadius", "sword", 2},
        {"two lines", "Skill_AttackLine", "sword", 2},
        {"two fans", "Skill_AttackProjectileFan", "sword", 4},
        {"only the second blow finds somebody", "Skill_AttackWeapon", "sword", 1.5f, 1, true},
    };
    float x = 0;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        // Heroes stand 40 apart, farther than the 25 that a bullet flies, so nothing left over
        // from one case reaches the next.
        Enter(c.weapon, x += 40);
        // The description of the case doubles as the name of its skill record. The cooldown is
        // recorded in seconds, 5 here, while the skill reports it in milliseconds.
        m_world.Record(c.what, {{"Class", c.className},
                                {"skillMaxLevel", 1},
                                {"skillManaCost", 100},
                                {"skillCooldownTime", kCooldown / 1000},
                                {"skillProjectileNumber", c.shots},
                                {"skillTargetRadius", 3},
                                {"attackRadius", 3},
                                {"skillProjectileName", "bullet"},
                                {"offensiveFireMin", 10}});
        unsigned masteryId = 0, parentId = 0;
        SkillManager& skills = m_hero->GetSkillManager();
        // The two ids are passed as variables because the call takes them by reference, and 0
        // stands for neither.
        skills.CreateAndLoadSkill(c.what, 1, Skill_Operation::None, masteryId, parentId);
        const auto& skill = *ObjectManager::GetObject<Skill>(skills.FindSkillId(c.what));
        m_world.Frames(2);
        for (int use = 1; use <= 2; ++use) {
            Character* beast = c.missesFirst ? nullptr : &PlaceBeast(m_x, c.distance);
            // A second foe one metre aside gives the skills that strike around or spread more than
            // one hit to pay for.
            Character* beside = c.missesFirst ? nullptr : &PlaceBeast(m_x + 1, c.distance);
            ASSERT_TRUE(m_hero->StartSkill(skill.GetReferenceNumber(), beast ? beast->GetObjectId() : 0,
                                           m_hero->GetCoords(), 1, {}));
            Hit(skill, "RightHandHit", beast);
            Wait(320);
            // The first hit starts the cooldown if it had somebody to aim at. A bullet at 20 m/s
            // has flown 6.4 of 12 metres by now, so a far shot counts before it arrives. A blow at
            // nobody must leave the cooldown alone.
            EXPECT_EQ(skill.GetCooldownRemaining() > 0, !c.missesFirst);
            // Here the foe appears between the two blows, so the second one is the first that
            // finds somebody and has to start the cooldown and take the mana.
            if (!beast) beast = &PlaceBeast(m_x, c.distance);
            Hit(skill, "LeftHandHit", beast);
            Wait(960);
            EXPECT_GT(GetLoss(*beast), 0);
            // A second payment in the first use would leave 800 instead of 900.
            EXPECT_NEAR(m_hero->GetCurrentMana(), 1000 - 100 * use, 1);
            // The cooldown counts from the first hit that found somebody: 320 + 960 = 1280 ms ago
            // leaves 3720, or 4040 if just the second one did. Had the second hit started it anew,
            // 4040 would show in the other cases too, far outside the tolerance of 60.
            EXPECT_NEAR(skill.GetCooldownRemaining(), kCooldown - (c.missesFirst ? 960 : 1280), 60);
            for (Character* each : {beast, beside}) ObjectManager::DestroyObject(each);
            // The next use cannot start until the cooldown has run out.
            Wait(kCooldown);
        }
    }
}

// Two pools that may draw the same strike, and an arrow of the one that is under way when the other swings.
TEST_F(OneUse, AShotKeepsThePoolThatFiredIt) {
    Enter("gun", 40);
    // The strike that both pools draw brings 10 fire damage of its own, and the second pool adds
    // 100. The damage thus shows which pool a shot belongs to, as the mana does with 30 and 50.
    Learn<Skill_WPAttack_BasicAttack>(*m_hero, {{"skillChanceWeight", 100}, {"offensiveFireMin", 10}});
    const Skill* const pools[] = {
        &Learn<Skill_WeaponPool_BasicAttack>(*m_hero, {{"skillManaCost", 30}}),
        &Learn<Skill_WeaponPool_BasicAttack>(*m_hero, {{"skillManaCost", 50}, {"offensiveFireMin", 100}})};
    m_world.Frames(2);
    // Both orders are tried, so that neither the pool learned last nor the costlier one can pass
    // by chance.
    for (const int first : {0, 1}) {
        Character& beast = PlaceBeast(40, 12);
        const float mana = m_hero->GetCurrentMana();
        const auto start = [&](const Skill& pool) {
            ASSERT_TRUE(m_hero->StartSkill(pool.GetReferenceNumber(), beast.GetObjectId(), beast.GetCoords(), 1, {}));
        };
        start(*pools[first]);
        Hit(*pools[first], "RightHandHit", &beast);
        Wait(200);
        // After 200 ms the bullet has covered about 4 of 12 metres. The foe must still be unhurt,
        // or the other pool would start too late to interfere.
        EXPECT_EQ(GetLoss(beast), 0);
        // This use gets no hit event, so it must cost nothing. It just makes the other pool the
        // current one while the bullet flies.
        start(*pools[1 - first]);
        Wait(800);
        // A shot from the first pool does 10, one from the second 10 + 100. If the bullet took the
        // pool in use on arrival, the two results would be swapped.
        EXPECT_NEAR(GetLoss(beast), first == 0 ? 10 : 110, 1);
        EXPECT_NEAR(mana - m_hero->GetCurrentMana(), first == 0 ? 30 : 50, 1) << "the shot alone is paid, and once";
        ObjectManager::DestroyObject(&beast);
        m_world.Frame();
    }
}

// An arrow of the last use arrives while the next one's run is under way.
TEST_F(OneUse, ARunIsPaidForWhateverArrivesMeanwhile) {
    Enter("gun", 40);
    const Character& beast = PlaceBeast(40, 12);
    auto& skill = Learn<Skill_AttackWeapon>(
        *m_hero, {{"skillManaCost", 100}, {"skillAllowsWarmUp", true}, {"offensiveFireMin", 10}});
    m_world.Frames(2);
    // Fires one shot and ends the action after three frames, long before the bullet has crossed
    // the 12 metres in about 600 ms. The skill is then free for the run, with the shot still in
    // the air.
    const auto shoot = [&] {
        ASSERT_TRUE(m_hero->StartSkill(skill.GetReferenceNumber(), beast.GetObjectId(), beast.GetCoords(), 1, {}));
        Hit(skill, "RightHandHit", &beast);
        m_world.Frames(3);
        m_hero->CancelSkillAction(skill.GetReferenceNumber());
    };
    for (const bool arrivesDuringTheRun : {true, false}) {
        // The foe stays for both rounds, so damage and mana are measured from where the round
        // began.
        const float mana = m_hero->GetCurrentMana(), loss = GetLoss(beast);
        shoot();
        ASSERT_TRUE(skill.WarmUpStart(*m_hero));
        // Waiting 800 ms lets the bullet land within the run. Without the wait, the run ends first
        // and the bullet lands afterwards.
        if (arrivesDuringTheRun) Wait(800);
        skill.WarmUpEnd(*m_hero);
        Wait(800);
        EXPECT_NEAR(GetLoss(beast) - loss, 10, 1);
        shoot();
        Wait(800);
        // The run itself does no damage, so two shots make 20.
        EXPECT_NEAR(GetLoss(beast) - loss, 20, 1);
        // Two shots at 100 each make 200 in both rounds. If the arrival during the run upset the
        // payment, the sum would be 100 too low or too high.
        EXPECT_NEAR(mana - m_hero->GetCurrentMana(), 200, 1);
    }
}

// --- Every class -----------------------------------------------------------------------------------------------------

class EveryUse : public OneUse {
protected:
    static constexpr int kSlowFrameMs = 100;  // saves the test time

    // Unlike the silent clip of OneUse, these two report their hits themselves. They have the same
    // length and the same first hit at frame 4, and differ just in the second hit at frame 15, so
    // a difference in cost can come from nothing else.
    EveryUse() {
        m_world.Record("one hit", {{"length", 15}, {"callbackNames", "RightHandHit"}, {"callbackFrames", 4}});
        m_world.Record(
            "two hits",
            {{"length", 15}, {"callbackNames", {"RightHandHit", "RightHandHit"}}, {"callbackFrames", {4, 15}}});
        for (const std::string clip : {"one hit", "two hits"}) RecordHero("hero with " + clip, clip);
        m_world.Record("ray", {{"Class", "LineEffect2"}});
        m_world.Record("hound", {{"Class", "Monster"}, {"characterLife", 100}, {"myFaction", "player"}});
        // Two of each marker stand to the left and right of the foe, for the skill classes that
        // look for them.
        for (const char* marker : {"CharonGeyserMarker", "CerberusGeyserMarker", "LightOfRaMarker"}) {
            m_world.Record(marker, {{"Class", marker}});
            for (const float right : {-1, 1}) m_world.Spawn<Actor>(marker, kField + Vec3{right, 0, 3});
        }
    }

    // With the keys that some class needs to do anything.
    void RecordSkill(const std::string& name, const std::string& className) {
        // One record serves whichever class is named. It sets no cooldown, so that the second use
        // can follow at once, and a cost of 10, which the hero's 1000 mana covers with ease.
        m_world.Record(name, {{"Class", className},
                              {"skillMaxLevel", 1},
                              {"skillManaCost", 10},
                              {"skillActiveDuration", 0.3f},
                              {"skillTargetRadius", 8},
                              {"distanceProfile", "Maximum"},
                              {"buffSkillName", "blessing"},
                              {"skillProjectileName", "bullet"},
                              {"projectileNames", "bullet"},
                              {"skillProjectileNumber", 2},
                              {"projectileLaunchNumber", 2},
                              {"projectileLaunchRotation", 90},
                              {"numProjectiles", 2},
                              {"numGeysersToFire", -1},
                              {"beamName", "ray"},
                              {"duration", 0.2f},
                              {"skillChargeLevel", 3},
                              {"skillChargeDuration", 10},
                              {"skillChargeTime", 0.5f},
                              {"spawnObjects", "hound"},
                              {"spawnObjectsSpacingAngle", 90},
                              {"spawnObjectsDistanceInnerCircle", 3},
                              {"spawnObjectsNumberOfRings", 1},
                              {"petLimit", 4},
                              {"petBurstSpawn", 1}});
    }

    // Of two uses with a gesture that has that clip. What is still on after a use is switched off.
    std::vector<float> GetCosts(const std::string& record, const std::string& clip) {
        // A new hero starts with full mana and with none of the skills of the class before, which
        // keeps the runs comparable.
        Player& hero = m_world.Spawn<Player>("hero with " + clip, kField);
        hero.SetIsControllingCharacter(true);
        hero.SetMainPlayer(true);
        const Character& beast = PlaceBeast(0, 1.5f);
        // Gives the weapon pools a strike to draw; a pool without one would have nothing to do.
        Learn<Skill_WPAttack_BasicAttack>(hero, {{"skillChanceWeight", 100}});
        unsigned masteryId = 0, parentId = 0;
        SkillManager& skills = hero.GetSkillManager();
        skills.CreateAndLoadSkill(record.c_str(), 1, Skill_Operation::None, masteryId, parentId);
        auto& skill = *ObjectManager::GetObject<SkillActivated>(skills.FindSkillId(record.c_str()));
        m_world.Frames(2);

        // A skill meant for friends is aimed at the hero himself, since the foe would be no valid
        // target.
        const Character& target = skill.GetTargetType() == SkillTargetType::Friend ? hero : beast;
        std::vector<float> costs;
        for (int use = 0; use < 2; ++use) {
            const float mana = hero.GetCurrentMana();
            // The use goes through the controller like a player's command, so the hero plays his
            // gesture and the clip delivers the hits. Hit is not used here.
            hero.GetControllerAs<ControllerPlayer>()->HandleAction(new AttackAction(
                hero.GetObjectId(), target.GetObjectId(), target.GetCoords(), skill.GetReferenceNumber(), 1, {}));
            m_world.Frames(8, kSlowFrameMs);
            // Taken after 800 ms and before StopSkill, so that whatever switching off does to the
            // mana is left out. The next use reads its own starting value.
            costs.push_back(mana - hero.GetCurrentMana());
            skill.StopSkill(hero);
            m_world.Frames(1, kSlowFrameMs);
        }
        // What he has summoned would crowd round the next one, and push him out of reach.
        std::vector<Entity*> around;
        gEngine->GetWorld()->GetEntitiesInSphere(around, hero.GetRegion(), {kField, 50});
        for (Entity* entity : around) {
            // Removes the hero, the foe and the summoned hounds, and leaves other entities in the
            // sphere, which the next class may need.
            if (entity == &hero || DynamicCast<Monster>(entity)) ObjectManager::DestroyObject(entity);
        }
        m_world.Frame();
        return costs;
    }

    // Walks the tree of registered classes depth first, each parent before its children and the
    // starting class included. A skill class added below SkillActivated is thus tested without a
    // change here.
    static void CollectClasses(const RTTI_ClassInfo& kind, std::vector<std::string>& names) {
        names.emplace_back(kind.GetName());
        for (const RTTI_ClassInfo* child : kind.GetChildren()) CollectClasses(*child, names);
    }
};

TEST_F(EveryUse, CostsTheSameHoweverOftenItsGestureHits) {
    std::vector<std::string> classNames;
    CollectClasses(SkillActivated::classInfo, classNames);
    // Must exist before the loop, because the records made there name it as their buffSkillName.
    RecordSkill("blessing", "SkillBuff_Passive");
    int numPaid = 0;
    for (const std::string& className : classNames) {
        RecordSkill("skill of " + className, className);
        const std::vector<float> costs = GetCosts("skill of " + className, "one hit");
        EXPECT_EQ(costs[0], costs[1]) << className;
        // Compares the costs of both uses at once. With the line above, four uses by two heroes
        // have to cost the same.
        EXPECT_EQ(GetCosts("skill of " + className, "two hits"), costs) << className;
        numPaid += costs[0] > 0;
    }
    // A class that does nothing costs 0 each time and would pass the comparisons. This bound makes
    // sure that enough of them were really used and paid for.
    EXPECT_GT(numPaid, 60) << "of " << classNames.size();
}

}  // namespace
}  // namespace GAME
