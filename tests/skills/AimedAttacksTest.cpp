// What a player aims at is hit, from his order to the wound, at the frame rates of slow and fast machines.
#include "engine/core/Engine.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/core/GameEngine.h"
#include "game/items/Item.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/attacks/Skill_AttackChain.h"
#include "game/skills/attacks/Skill_AttackRadius.h"
#include "game/skills/attacks/Skill_AttackSpell.h"
#include "game/skills/attacks/Skill_AttackSpellBeam.h"
#include "game/skills/attacks/Skill_AttackSpellChaos.h"
#include "game/skills/attacks/Skill_AttackTelekinesis.h"
#include "game/skills/attacks/Skill_AttackWave.h"
#include "game/skills/attacks/Skill_AttackWeapon.h"
#include "game/skills/attacks/Skill_SimpleActions.h"
#include "game/skills/attacks/Skill_WPAttack.h"
#include "game/skills/attacks/Skill_WeaponPool.h"
#include "game/skills/bosses/AktaiosSkills.h"
#include "game/skills/bosses/Skill_DropProjectileTelekinesis.h"
#include "game/skills/buffs/Skill_BuffSelf.h"
#include "game/skills/buffs/Skill_InstantEffects.h"
#include "game/skills/buffs/Skill_Passive.h"
#include "game/skills/launchers/Skill_AttackProjectile.h"
#include "game/skills/launchers/Skill_AttackProjectileAreaEffect.h"
#include "game/skills/launchers/Skill_AttackProjectileBurst.h"
#include "game/skills/launchers/Skill_AttackProjectileRing.h"
#include "game/skills/launchers/Skill_TurretFireControl.h"
#include "game/skills/secondaries/SecondaryLightning.h"
#include "game/skills/secondaries/SkillSecondary_AttackRadius.h"
#include "game/world/FixedItemDoor.h"
#include "game/world/scenery/Destructible.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

// Frames a second. None of them divides 1000, so their frames are not all equally long in whole
// milliseconds; see the loop in Use.
constexpr int kFrameRates[] = {15, 60, 144};

// The main player under his controller, in a yard of his own. He holds what he casts in his right hand, beside his
// body. Places are metres to his right and ahead of him.
class AimedAttacks : public BuffFixture {
protected:
    // Records all that Enter needs to make a hero by name, so that a test adds just the records of
    // its own weapons, projectiles and foes.
    AimedAttacks()
        : BuffFixture({.gameEngine = {{"meleeTargetDistance", 2}, {"factionLevelValues", {-1000, 0, 1000}}}}) {
        // The box is centred 0.9 above the feet and reaches 0.9 up and down, which gives the 1.8
        // of actorHeight. Each name in attachNames has six numbers in attachCoords, in the same
        // order, and they begin with its place: the right hand is 0.35 to the side, 1 up and 0.3
        // ahead.
        m_world.Record("hero.msh", {{"boxCentre", {0, 0.9f, 0}},
                                    {"boxExtents", {0.3f, 0.9f, 0.2f}},
                                    {"attachNames", {"Target", "R Hand", "HeadEffect"}},
                                    {"attachCoords",
                                     {0, 1.0f, 0, 0, 0, 0,         //
                                      0.35f, 1.0f, 0.3f, 0, 0, 0,  //
                                      0, 1.7f, 0, 0, 0, 0}}});
        m_world.Record("stand.anm", {{"length", 30}});
        // The callback RightHandHit is what lets a skill go off during the gesture. The clip
        // "stand.anm" has none, and a later test relies on that.
        m_world.Record("strike.anm", {{"length", 15}, {"callbackNames", "RightHandHit"}, {"callbackFrames", 2}});
        m_world.Record("records/controllers/player/playercontroller.dbr", {{"Class", "ControllerPlayer"}});
        Entries hero{
            {"Class", "Player"},    {"characterLife", 1000}, {"characterMana", 1000},          {"actorRadius", 0.4f},
            {"actorHeight", 1.8f},  {"mesh", "hero.msh"},    {"combatManagerRecord", "rules"}, {"myFaction", "player"},
            {"factionBeasts", -100}};
        // A key is put together from the state of the hands, the kind of clip and a number, as in
        // unarmedAttackIdleAnimation1. All four states get the same clips, so a hero can change
        // weapons without losing his gestures.
        for (const std::string hands : {"unarmed", "ranged2h", "sHanded", "dHanded"}) {
            for (const char* type : {"AttackIdle", "Run"}) hero.emplace_back(hands + type + "Animation1", "stand.anm");
            for (const char* type :
                 {"Attack", "SpellCast", "BuffSelf", "ChannelStart", "Channel", "AttTurnRight90", "AttTurnLeft90"})
                hero.emplace_back(hands + type + "Animation1", "strike.anm");
        }
        // The digit in front is the number of the special animation and is cut off for the name of
        // the clip: "1lift" gives the record lift.anm under the key unarmedSpecialAnimation1.
        // Lifting calls back with Swipe, holding and throwing with Hit.
        for (const char* clip : {"1lift", "2hold", "3throw"}) {
            m_world.Record(clip + 1 + std::string(".anm"),
                           {{"length", 15}, {"callbackNames", *clip == '1' ? "Swipe" : "Hit"}, {"callbackFrames", 5}});
            hero.emplace_back(std::string("unarmedSpecialAnimation") + *clip, clip + 1 + std::string(".anm"));
        }
        m_world.Record("hero", LoadTable(hero));
        // This must come after "hero" is recorded, as both records are made from the same list.
        // Without the mesh the second hero has no attachment points, and so no hand to shoot from.
        std::erase_if(hero, [](const LoadTable::Entry& entry) { return entry.key == "mesh"; });
        m_world.Record("handless hero", LoadTable(hero));
        m_world.Record("arrow", {{"Class", "ProjectileArrowLike"},
                                 {"actorRadius", 0.1f},
                                 {"actorHeight", 0.1f},
                                 {"projectileVelocity", 20},
                                 {"projectileDistance", 25}});
    }

    // A new yard and a new hero in it, who looks along the z axis. `rise` is that of the ground, in metres a metre.
    void Enter(float rise = 0, bool underground = false, std::vector<OBBox> walls = {}, const char* hero = "hero") {
        // Unloads the former yard, if there is one, then makes the new yard, loads it and puts a
        // new hero in it. The two frames at the end let him settle before the test goes on.
        // Whatever a test teaches or gives the hero has to come after this call, since it goes to
        // the hero of the moment.
        constexpr int kSize = 100;
        // The counter only grows, so no id comes twice. The id also sets the offset: yards 101 and
        // 102 begin at 20200 and 20400, and as each is 100 wide they never overlap.
        const unsigned id = ++m_numYards + 100;
        if (m_yard) gEngine->GetWorld()->UnloadLevel(m_yard);
        // The spacing of the heights is as large as the yard, so four of them, one a corner, make
        // a single even slope along z. With a rise of 0.3 the far edge is 30 high, and the hero,
        // at z = 30, stands 9 high.
        const float top = rise * kSize;
        m_yard = gEngine->GetWorld()->AddRegion({.id = id,
                                                 .name = "yard",
                                                 .offset = {static_cast<int>(id) * 200, 0, 0},
                                                 .size = {kSize, 50, kSize},
                                                 .underground = underground,
                                                 .heightSpacing = kSize,
                                                 .heights = {0, 0, top, top},
                                                 .walls = std::move(walls)});
        gEngine->GetWorld()->LoadLevel(m_yard);
        m_hero = &m_world.Make<Player>(hero);
        PutAt(*m_hero, 0, 0);
        m_hero->SetIsControllingCharacter(true);
        m_hero->SetMainPlayer(true);
        m_world.Frames(2);
    }

    // Counts from the hero's first place, x = 50 and z = 30 in the yard, and takes the height from
    // the ground. On a rise of 0.3, GetPlace(0, 12) is at z = 42 and 3.6 higher than he is. The
    // yard is 100 wide, so places run from 50 on his left to 50 on his right, and from 30 behind
    // him to 70 ahead. It needs a yard, so Enter comes first.
    WorldVec3 GetPlace(float right, float ahead) const {
        WorldVec3 place(m_yard, {50 + right, 0, 30 + ahead});
        place.PutOnFloor();
        return place;
    }
    void PutAt(Entity& entity, float right, float ahead) const {
        gEngine->GetWorld()->AddEntity(&entity, GetPlace(right, ahead), true);
    }
    // Each call lets a frame pass, so the first of three beasts has been in the yard for three
    // frames when the third is ready.
    Character& PutBeast(float right, float ahead) {
        Character& beast = m_world.Make<Character>("beast");
        PutAt(beast, right, ahead);
        beast.GetSkillManager().SetAsControllingManager();
        m_world.Frame();
        return beast;
    }

    // The 10 points of fire are the yardstick of these tests: a loss of 10 is one hit, 30 is
    // three. Tests that want other damage, or none, call Learn themselves.
    template <class T>
    T& Teach(Entries entries) {
        entries.insert(entries.end(), {{"distanceProfile", "Maximum"}, {"offensiveFireMin", 10}});
        return Learn<T>(*m_hero, std::move(entries));
    }

    // From his order to what has come of it.
    void Use(const Skill& skill, unsigned targetId, const WorldVec3& place, int framesPerSecond) {
        // Names the foe and gives the order, then lets two seconds pass, whether or not anything
        // is hit. An order without a target is given with standStill set, so that he acts towards
        // the place from where he is instead of walking there. At a rate of 1 this is only two
        // frames, which some tests use to catch him halfway.
        auto& mind = *m_hero->GetControllerAs<ControllerPlayer>();
        mind.SetCombatEnemy(targetId);
        mind.SendSkillAction(m_hero, /*standStill=*/targetId == 0, /*second=*/false, skill.GetObjectId(), place,
                             targetId);
        // Takes each frame as the difference of two rounded times, so that nothing is lost to
        // rounding. At 15 frames a second they last 66, 67 and 67 ms, and 15 of them make exactly
        // 1000. Frames of 1000 / 15 = 66 ms would make only 990.
        for (int frame = 1; frame <= 2 * framesPerSecond; ++frame)
            m_world.Frame(frame * 1000 / framesPerSecond - (frame - 1) * 1000 / framesPerSecond);
    }
    void Use(const Skill& skill, const Entity& target, int framesPerSecond) {
        // The place is that of the target at the time of the order and does not move along with
        // it.
        Use(skill, target.GetObjectId(), target.GetCoords(), framesPerSecond);
    }

    // Enter replaces both of these. Skills and beasts that a test got before the call belong to
    // the former yard.
    Region* m_yard = nullptr;
    Player* m_hero = nullptr;

private:
    unsigned m_numYards = 0;
};

TEST_F(AimedAttacks, WavesAndFansHitTheFoeWhoWasClickedWhereverTheHeroLooked) {
    for (const int rate : kFrameRates) {
        for (const int castSpeed : {0, 100}) {
            // Enter leaves the hero looking along z, so he has to turn for each of these: half
            // round, a quarter to the right, and 135 degrees to the left. An attack that went off
            // along his first direction would miss.
            for (const Vec3 way : {Vec3{0, 0, -6}, Vec3{6, 0, 0}, Vec3{-4, 0, -4}}) {
                for (const bool isWave : {true, false}) {
                    SCOPED_TRACE(testing::Message() << rate << " frames, speed +" << castSpeed << ", at " << way.x
                                                    << " " << way.z << (isWave ? ", wave" : ", fan"));
                    Enter();
                    // A faster cast shortens the gesture, and with it the time he has to turn
                    // before the hit of the clip.
                    if (castSpeed > 0) PutOn(*m_hero, {{"characterSpellCastSpeedModifier", castSpeed}});
                    const Character& beast = PutBeast(way.x, way.z);
                    // The cast gives both branches the common type Skill&, without which the two
                    // unrelated classes could not stand in one conditional expression.
                    const Skill& skill = isWave ? static_cast<Skill&>(Teach<Skill_AttackWave>({{"waveTime", 0.5f},
                                                                                               {"waveDepth", 1},
                                                                                               {"waveDistance", 10},
                                                                                               {"waveStartWidth", 1},
                                                                                               {"waveEndWidth", 1}}))
                                                : Teach<Skill_AttackProjectileFan>({{"skillProjectileName", "arrow"},
                                                                                    {"projectileLaunchNumber", 2},
                                                                                    {"projectileLaunchRotation", 10}});
                    Use(skill, beast, rate);
                    // At least 10, because both arrows of the fan may find the beast.
                    EXPECT_GE(GetLoss(beast), 10);
                }
            }
        }
    }
}

TEST_F(AimedAttacks, FoesUphillAreHit) {
    m_world.Record("bow", {{"Class", "WeaponHunting_Ranged2h"}, {"basicProjectileName", "arrow"}});
    m_world.Record("low wave", {{"Class", "ProjectileTerrainFollowing"},
                                {"actorRadius", 0.3f},
                                {"actorHeight", 0.6f},
                                {"projectileVelocity", 15},
                                {"projectileDistance", 25}});
    for (const int rate : kFrameRates) {
        SCOPED_TRACE(rate);
        // The beast stands 2.2 x 0.15 = 0.33 higher than the hero. The order names only a point
        // one metre ahead, so the swing must find the beast by itself.
        Enter(0.15f);
        const Character& near = PutBeast(0, 2.2f);
        auto& blow = Teach<Skill_AttackWeapon>({});
        Use(blow, 0, GetPlace(0, 1), rate);
        EXPECT_FLOAT_EQ(GetLoss(near), 10) << "a swing without a target";

        // Without a hand they start at the hero's feet.
        for (const char* hero : {"hero", "handless hero"}) {
            // Twelve metres up this slope the beast stands 3.6 higher. A level shot from a hand
            // one metre up would meet the ground after 1 / 0.3, or some 3.3 metres, so each
            // projectile has to be aimed uphill or follow the ground.
            Enter(0.3f, false, {}, hero);
            const Character& far = PutBeast(0, 12);
            auto& shot = Teach<Skill_AttackWeapon>({});
            auto& bolt = Teach<Skill_AttackProjectile>({{"skillProjectileName", "arrow"}});
            auto& wave = Teach<Skill_AttackProjectile>({{"skillProjectileName", "low wave"}});
            m_hero->GiveItemToCharacter(Item::CreateItem({.baseName = "bow"}), /*quiet=*/true);
            m_world.Frames(2);
            // Without the bow in his hands the first skill would be a blow instead of a shot, and
            // the test would say nothing about arrows.
            ASSERT_TRUE(m_hero->GetSkillManager().IsRangedWeapon());
            for (const Skill* skill : std::initializer_list<const Skill*>{&shot, &bolt, &wave}) {
                // The three skills hit the same beast one after the other, so each is judged by
                // what it adds: the losses go from 0 to 10, 20 and 30.
                const float before = GetLoss(far);
                Use(*skill, far, rate);
                EXPECT_FLOAT_EQ(GetLoss(far) - before, 10) << hero << " " << skill->GetObjectName();
            }
        }
    }
}

TEST_F(AimedAttacks, AFoeWhoRunsAwayALittleSlowerIsCaughtAndHit) {
    constexpr float kFoesSpeed = 4;  // metres a second; the hero runs 5
    for (const int rate : kFrameRates) {
        Enter();
        // The gap of 3 shrinks by one metre a second, so he needs about three seconds, less what
        // his reach spares him. The limit of ten seconds leaves room, and the beast, which gets at
        // most some 40 metres further, stays in the yard.
        float ahead = 3;
        Character& beast = PutBeast(0, ahead);
        const Skill& blow = Teach<Skill_AttackWeapon>({});
        unsigned targetId = beast.GetObjectId();
        auto& mind = *m_hero->GetControllerAs<ControllerPlayer>();
        mind.SetCombatEnemy(targetId);
        // The order is given once, with the place where the beast is now. To catch it he has to
        // follow the beast itself, as that place is soon empty.
        mind.SendSkillAction(m_hero, /*standStill=*/false, /*second=*/false, blow.GetObjectId(), beast.GetCoords(),
                             targetId);
        // Rounded down, to 66, 16 or 6 ms. The step of the beast is worked out from the same
        // number, 4 x 0.066 = 0.264 metres at 15 frames a second, so its speed is right in the
        // time of the game.
        const int frameMs = 1000 / rate;
        for (int ms = 0; ms < 10000 && GetLoss(beast) == 0; ms += frameMs) {
            beast.SetCoords(WorldCoords(GetPlace(0, ahead += kFoesSpeed * static_cast<float>(frameMs) / 1000)));
            m_world.Frame(frameMs);
        }
        EXPECT_GT(GetLoss(beast), 0) << rate;
    }
}

TEST_F(AimedAttacks, ShotsWithoutATargetFollowTheSlope) {
    m_world.Record("orb", {{"Class", "ProjectileOrbiting"},
                           {"actorRadius", 0.3f},
                           {"actorHeight", 0.3f},
                           {"projectileDistance", 25},
                           {"projectileStartDistance", 6},
                           {"projectileOrbitRate", 180},
                           {"projectileDuration", 1.9f}});
    m_world.Record("turret",
                   {{"Class", "Turret"}, {"characterLife", 50}, {"myFaction", "player"}, {"factionBeasts", -100}});
    for (const float rise : {-0.3f, 0.0f, 0.3f}) {
        SCOPED_TRACE(rise);
        // Each kind of shot gets a yard, a hero and beasts of its own, so that no loss is left
        // over from the kind before.
        Enter(rise);
        const Character& far = PutBeast(0, 12);
        Use(Teach<Skill_AttackProjectileFan>({{"skillProjectileName", "arrow"}}), far, 60);
        EXPECT_FLOAT_EQ(GetLoss(far), 10) << "a fan";

        Enter(rise);
        // Both stand 6 from the caster, which is the orb's projectileStartDistance. On a rise of
        // 0.3 one is 1.8 above him and the other 1.8 below, so the path must tilt with the ground.
        // Piercing lets an orb that has hit one of them go on to the other.
        const Character &before = PutBeast(0, 6), &behind = PutBeast(0, -6);
        Use(Teach<Skill_AttackProjectileOrbiting>({{"skillProjectileName", "orb"}, {"projectilePiercingChance", 100}}),
            before, 60);
        for (const Character* beast : {&before, &behind}) EXPECT_GE(GetLoss(*beast), 10) << "shots around the caster";

        Enter(rise);
        const Character &struck = PutBeast(0, 8), &uphill = PutBeast(0, 12), &downhill = PutBeast(0, 4);
        // From here he shoots across the slope, at a beast that stands as high as he does. The
        // arrow itself flies level, and only its fragments have to climb or fall, 1.2 each way on
        // a rise of 0.3, to reach the beasts 4 metres above and below. Equal limits fix their
        // number at 180.
        PutAt(*m_hero, 4, 8);
        Use(Teach<Skill_AttackProjectile>({{"skillProjectileName", "arrow"},
                                           {"projectileFragmentsName", "arrow"},
                                           {"projectileFragmentsLaunchNumberMin", 180},
                                           {"projectileFragmentsLaunchNumberMax", 180}}),
            struck, 60);
        for (const Character* beast : {&uphill, &downhill}) EXPECT_GE(GetLoss(*beast), 10) << "fragments";

        Enter(rise);
        const Character& near = PutBeast(0, 2);
        Use(Teach<Skill_AttackProjectileBurst>(
                {{"skillProjectileName", "arrow"}, {"projectileLaunchNumber", 3}, {"projectileLaunchRotation", 5}}),
            near, 60);
        // All three shots of the burst must hit, 10 each.
        EXPECT_FLOAT_EQ(GetLoss(near), 30) << "a burst";

        Enter(rise);
        // This beast is straight ahead of the turret, 5 metres off. The commander names no target
        // when it makes the turret fire, so the arrow has only the turret's direction and the
        // slope to go by.
        const Character& inItsWay = PutBeast(4, 5);
        Character &turret = m_world.Make<Character>("turret"), &commander = m_world.Make<Character>("turret");
        PutAt(turret, 4, 0);
        PutAt(commander, 8, 0);
        for (Character* each : {&turret, &commander}) each->GetSkillManager().SetAsControllingManager();
        // The turret holds the shot and the commander the order to fire. Both are learnt with
        // Learn, because Teach gives skills to the hero alone; hence the damage of 10 is spelt
        // out.
        Learn<Skill_AttackProjectile>(turret, {{"skillProjectileName", "arrow"}, {"offensiveFireMin", 10}});
        Cast(commander, Learn<Skill_TurretFireControl>(commander, {{"numToFire", -1}}));
        Wait(1000);
        EXPECT_FLOAT_EQ(GetLoss(inItsWay), 10) << "a turret";
    }
}

// On a hillside those beside the target stand higher or lower.
TEST_F(AimedAttacks, ShotsToEitherSideFollowTheSlope) {
    // So many shots that some go to either side, where the beasts off the line of aim stand.
    constexpr int kMany = 60;
    m_world.Record("fire", {{"Class", "ProjectileAreaEffect"}});
    m_world.Record("bow", {{"Class", "WeaponHunting_Ranged2h"}, {"basicProjectileName", "arrow"}});
    // Each kind is made only when it is called for, after Enter, because Teach gives the skill to
    // the present hero.
    const auto teach = [&](int kind) -> const Skill& {
        switch (kind) {
            case 0:
                return Teach<Skill_AttackProjectile>(
                    {{"skillProjectileName", "arrow"}, {"skillProjectileNumber", kMany}, {"skillProjectileAngle", 60}});
            case 1:
                return Teach<Skill_AttackProjectileBurst>({{"skillProjectileName", "arrow"},
                                                           {"projectileLaunchNumber", kMany},
                                                           {"projectileLaunchRotation", 30}});
            case 2:
                return Teach<Skill_AttackProjectileMultiHit>(
                    {{"skillProjectileName", "arrow"}, {"offset", 4}, {"numHits", 2}});
            case 3:
                return Teach<Skill_AttackProjectileDrop>({{"skillProjectileName", "fire"},
                                                          {"numProjectiles", kMany},
                                                          {"skillTargetRadius", 6},
                                                          {"explosionRadius", 1}});
            default:
                return Teach<Skill_AttackWeaponRangedSpread>(
                    {{"skillProjectileNumber", kMany}, {"driftMin", 1}, {"driftMax", 5}});
        }
    };
    for (int kind = 0; kind < 5; ++kind) {
        Enter(0.5f);
        // The target is straight to the hero's right and as high as he is. The others are 4 metres
        // down and up the slope from it, 2 lower and 2 higher, and he sees them about 24 degrees
        // to either side of it, as 4 / 9 is the tangent of 24 degrees. A shot that kept the height
        // of the target would miss them.
        const Character &target = PutBeast(9, 0), &below = PutBeast(9, -4), &above = PutBeast(9, 4);
        const Skill& skill = teach(kind);
        // Only the last kind shoots with the weapon in his hands; the others bring projectiles of
        // their own.
        if (kind == 4) m_hero->GiveItemToCharacter(Item::CreateItem({.baseName = "bow"}), /*quiet=*/true);
        m_world.Frames(2);
        for (int i = 0; i < 2; ++i) Use(skill, target, 60);
        // A failure prints the kind and then 1 for the beast above or 0 for the one below, so 31
        // is kind 3, above.
        for (const Character* beast : {&below, &above}) EXPECT_GT(GetLoss(*beast), 0) << kind << (beast == &above);
    }
}

TEST_F(AimedAttacks, ASwingWithoutATargetHitsWhoStandsAheadHoweverSmallHeIsAndHoweverSteepTheGround) {
    m_world.Record("rat", {{"Class", "Monster"},
                           {"characterLife", 1000},
                           {"combatManagerRecord", "rules"},
                           {"myFaction", "beasts"},
                           {"actorRadius", 0.2f},
                           {"actorHeight", 0.4f}});
    // On the steepest way down the place 1.3 ahead is 0.52 lower than the hero. A rat there, 0.4
    // tall, ends 0.12 below his feet, and on the way up it starts 0.52 above them. A swing at one
    // fixed height would miss it.
    for (const float rise : {-0.4f, 0.0f, 0.15f, 0.4f}) {
        for (const char* record : {"rat", "beast"}) {
            SCOPED_TRACE(testing::Message() << record << " on a rise of " << rise);
            Enter(rise);
            Character &ahead = m_world.Make<Character>(record), &beside = m_world.Make<Character>(record);
            PutAt(ahead, 0, 1.3f);
            // This one is 1.39 metres from the hero, hardly farther than the 1.3 of the other, but
            // some 69 degrees to the side. So it is the direction that must spare it, not the
            // distance.
            PutAt(beside, 1.3f, 0.5f);
            m_world.Frame();
            Use(Teach<Skill_AttackWeapon>({}), 0, GetPlace(0, 1), 60);
            EXPECT_FLOAT_EQ(GetLoss(ahead), 10);
            EXPECT_FLOAT_EQ(GetLoss(beside), 0);
        }
    }
}

TEST_F(AimedAttacks, AWaveHitsAllTheWayToItsEndHoweverFastItIs) {
    // The yard's z = 38 is 8 metres ahead of the hero. The beasts at 7.2 and 8.8 thus stand 0.8
    // before and behind the middle of the wall.
    const OBBox wall{{.origin = {50, 2, 38}}, {5, 20, 0.2f}};
    const auto makeWave = [&](float seconds) -> const Skill& {
        return Teach<Skill_AttackWave>({{"waveTime", seconds},
                                        {"waveDepth", 1},
                                        {"waveDistance", 20},
                                        {"waveStartWidth", 2},
                                        {"waveEndWidth", 2}});
    };
    // At two frames a second a frame lasts 500 ms, and even the shortest frames here, of 6 ms,
    // outlast a wave of 0.001 seconds. Such a wave runs its whole way within one frame, so it has
    // to strike all that lies between two places of its front, not just what is under it when a
    // frame ends.
    for (const int rate : {2, 15, 60, 144}) {
        for (const float seconds : {0.001f, 0.3f, 1.0f}) {
            SCOPED_TRACE(testing::Message() << rate << " frames, " << seconds << " s");
            for (const float rise : {-0.3f, 0.0f, 0.3f}) {
                Enter(rise);
                const Character &near = PutBeast(0, 4), &middle = PutBeast(0, 10), &far = PutBeast(0, 18.5f);
                // The wave ends at 20. The beast at 18.5 must still be hit and this one, just past
                // the end, must not, even when the last frame is long enough to carry the front
                // much farther.
                const Character& beyond = PutBeast(0, 20.8f);
                Use(makeWave(seconds), near, rate);
                // Exactly 10, since nobody may be hit twice. At 144 frames a second a wave of one
                // second moves 0.14 metres a frame, and with its depth of 1 it lies over the same
                // beast for several frames.
                for (const Character* beast : {&near, &middle, &far}) EXPECT_FLOAT_EQ(GetLoss(*beast), 10) << rise;
                EXPECT_FLOAT_EQ(GetLoss(beyond), 0) << rise;
            }
            Enter(0, /*underground=*/true, {wall});
            const Character &before = PutBeast(0, 7.2f), &behind = PutBeast(0, 8.8f);
            Use(makeWave(seconds), before, rate);
            EXPECT_FLOAT_EQ(GetLoss(before), 10) << "with his back to the wall";
            EXPECT_FLOAT_EQ(GetLoss(behind), 0) << "right behind the wall";
        }
    }
}

TEST_F(AimedAttacks, AWaveBreaksTheBarrelAtWhichItEndsAlsoOnASlope) {
    m_world.Record("barrel.msh", {{"boxCentre", {0, 0.5f, 0}}, {"boxExtents", {0.4f, 0.5f, 0.4f}}});
    // Its life of 5 is less than the 10 of a hit, so a single hit breaks it.
    m_world.Record("barrel", {{"Class", "Destructible"}, {"mesh", "barrel.msh"}, {"targetable", true}, {"maxLife", 5}});
    // At 6 metres the barrel stands 0.6 lower, level or 0.6 higher than the hero.
    for (const float rise : {-0.1f, 0.0f, 0.1f}) {
        Enter(rise);
        auto& barrel = m_world.Make<Destructible>("barrel");
        PutAt(barrel, 0, 6);
        m_world.Frames(2);
        Use(Teach<Skill_AttackWave>({{"waveTime", 1}, {"waveDepth", 1}, {"waveDistance", 12}}), barrel, 60);
        EXPECT_TRUE(barrel.IsBroken()) << rise;
        ObjectManager::DestroyObject(&barrel);
    }
}

TEST_F(AimedAttacks, EachWaveOrRingOfAGestureStrikesWithTheHandThatSentIt) {
    // What a blow without a weapon adds to the damage of the skill.
    constexpr float kBareHand = 1;
    m_world.Record("sword", {{"Class", "WeaponMelee_Sword"}, {"offensivePhysicalMin", 5}});
    for (const bool isWave : {true, false}) {
        Enter();
        m_hero->GiveItemToCharacter(Item::CreateItem({.baseName = "sword"}), /*quiet=*/true);
        const Character& beast = PutBeast(0, 6);
        SkillActivated& skill =
            isWave ? static_cast<SkillActivated&>(
                         Teach<Skill_AttackWave>({{"waveTime", 1}, {"waveDistance", 10}, {"weaponDamagePct", 100}}))
                   : Teach<Skill_AttackRadius>(
                         {{"skillTargetRadius", 8}, {"expansionTime", 0.1f}, {"weaponDamagePct", 100}});
        // Sets the skill off directly, without gesture or controller, and names the hand as the
        // callback of a clip would. The second wave starts 100 ms after the first, which needs
        // about 600 ms for its 6 metres. So both are under way at once, and each has to keep its
        // own hand.
        for (const char* hand : {"RightHandHit", "LeftHandHit"}) {
            skill.ActivateNow(*m_hero, hand, beast.GetObjectId(), beast.GetCoords());
            Wait(100);
        }
        Wait(2000);
        // Each strike brings the skill's 10. The right hand adds 5 for the sword and the left,
        // which is empty, adds 1, so the sum is 26. If the later hand counted for both waves it
        // would be 22, and if the earlier did, 30.
        EXPECT_FLOAT_EQ(GetLoss(beast), 10 + 5 + 10 + kBareHand) << isWave;
    }
}

TEST_F(AimedAttacks, BelowGroundAWaveClimbsASlopeAndEndsAtAWall) {
    // It stands 8 metres ahead, between the two beasts. With a middle height of 2 and 20 to either
    // side it is still tall enough on the slope of 0.15, where the ground beneath it is 5.7 high.
    const OBBox wall{{.origin = {50, 2, 38}}, {5, 20, 0.2f}};
    const struct {
        const char* name;
        float rise;
        std::vector<OBBox> walls;
        bool arrives;
    } cases[] = {
        {"level", 0, {}, true},       {"a trace of a slope", 0.01f, {}, true},
        {"a slope", 0.15f, {}, true}, {"downhill", -0.15f, {}, true},
        {"a wall", 0, {wall}, false}, {"a wall on a slope", 0.15f, {wall}, false},
    };
    // On the slope of 0.15 the far beast stands 2.7 higher than the hero, and on the trace of a
    // slope 0.18. The ground that rises before the wave must not be taken for a wall, while a real
    // wall has to stop it on the same slope.
    for (const auto& [name, rise, walls, arrives] : cases) {
        SCOPED_TRACE(name);
        Enter(rise, /*underground=*/true, walls);
        const Character &before = PutBeast(0, 4), &far = PutBeast(0, 18);
        Use(Teach<Skill_AttackWave>(
                {{"waveTime", 1}, {"waveDepth", 1}, {"waveDistance", 20}, {"waveStartWidth", 2}, {"waveEndWidth", 2}}),
            before, 60);
        // The beast before the wall is always hit, which shows that the wave was sent at all when
        // the far one is spared.
        EXPECT_FLOAT_EQ(GetLoss(before), 10);
        EXPECT_FLOAT_EQ(GetLoss(far), arrives ? 10 : 0);
    }
}

TEST_F(AimedAttacks, WhoLeavesThroughAPortalDuringTheGestureEscapes) {
    m_world.Record("fire", {{"Class", "ProjectileAreaEffect"}});
    const auto teach = [&](int kind) -> const Skill& {
        switch (kind) {
            case 0:
                return Teach<Skill_AttackProjectileAreaEffect>(
                    {{"skillProjectileName", "fire"}, {"projectileExplosionRadius", 2}});
            case 1:
                return Teach<Skill_AttackRadiusLightning>({{"skillTargetRadius", 2}});
            default:
                return Teach<Skill_AttackChain>({{"sparkMaxNumber", 3}, {"sparkGap", 4}, {"sparkChance", 100}});
        }
    };
    for (int kind = 0; kind < 3; ++kind) {
        // The pass in which the target stays shows that the skill would have hit. Without it, a
        // skill that did nothing would pass for an escape.
        for (const bool leaves : {false, true}) {
            Enter();
            Character& target = PutBeast(0, 6);
            const Skill& skill = teach(kind);
            unsigned targetId = target.GetObjectId();
            auto& mind = *m_hero->GetControllerAs<ControllerPlayer>();
            mind.SetCombatEnemy(targetId);
            mind.SendSkillAction(m_hero, /*standStill=*/false, /*second=*/false, skill.GetObjectId(),
                                 target.GetCoords(), targetId);
            // The order is given but the gesture has not come to its hit. What the skill strikes
            // is therefore settled only after the target has gone.
            m_world.Frames(2);
            if (leaves) target.TeleportToLocation(WorldCoords(m_world.At(512, 512)));
            Wait(1000);
            // The comparison works both ways: there must be a loss if the target stayed and none
            // if it left.
            EXPECT_EQ(GetLoss(target) > 0, !leaves) << kind;
            // Everyone who leaves is sent to the same point, so this clears it for the next.
            ObjectManager::DestroyObject(&target);
        }
    }
}

// A beam, both bolts of a chain, and a bolt from the sky.
TEST_F(AimedAttacks, WhoLeavesThroughAPortalEscapesWhatIsUnderWayToHim) {
    m_world.Record("ray", {{"Class", "ChaosBeam"}});
    // Equal limits make each bolt last exactly 0.5, so that the time of its strike does not depend
    // on chance.
    m_world.Record("bolt", {{"Class", "Lightning"}, {"numberOfBolts", 1}, {"timeMin", 0.5f}, {"timeMax", 0.5f}});
    m_world.Record("sky bolt", {{"Class", "Lightning2"}});
    const auto teach = [&](int kind) -> const Skill& {
        if (kind == 0) return Teach<Skill_AttackSpellChaos>({{"chaosBeamName", "ray"}, {"headVelocity", 2}});
        if (kind == 3) return Teach<Skill_AttackRadiusLightning2>({{"lightningName", "sky bolt"}});
        return Teach<Skill_AttackChain>(
            {{"lightningName", "bolt"}, {"sparkMaxNumber", 2}, {"sparkGap", 4}, {"sparkChance", 100}});
    };
    for (int kind = 0; kind < 4; ++kind) {
        for (const bool leaves : {false, true}) {
            Enter();
            // The second is 3 metres from the first, within the sparkGap of 4, so the chain can
            // jump on to it.
            Character &first = PutBeast(0, 6), &second = PutBeast(0, 9);
            unsigned targetId = first.GetObjectId();
            auto& mind = *m_hero->GetControllerAs<ControllerPlayer>();
            mind.SetCombatEnemy(targetId);
            mind.SendSkillAction(m_hero, /*standStill=*/false, /*second=*/false, teach(kind).GetObjectId(),
                                 first.GetCoords(), targetId);
            // By now the gesture has let the skill go, but nothing has struck yet; the check below
            // makes sure of the latter. Someone hurt already could no longer escape.
            Wait(160);
            // Kinds 1 and 2 are the same chain. In kind 1 the clicked beast leaves, during the
            // first bolt, and in kind 2 the one for whom the second bolt is meant.
            Character& target = kind == 2 ? second : first;
            ASSERT_EQ(GetLoss(target), 0) << kind;
            if (leaves) target.TeleportToLocation(WorldCoords(m_world.At(512, 512)));
            Wait(1500);
            EXPECT_EQ(GetLoss(target) > 0, !leaves) << kind;
            for (Character* beast : {&first, &second}) ObjectManager::DestroyObject(beast);
        }
    }
}

// He can be given no other order on the way, and a blink hides him.
TEST_F(AimedAttacks, AChargeEndsWhereItsTargetLeftThroughAPortal) {
    Enter();
    Character& target = PutBeast(0, 12);
    const auto& blink = Learn<Skill_AttackWeaponBlink>(*m_hero, {{"skillAllowsWarmUp", true}});
    // A rate of 1 gives just two frames, so the charge has begun but not ended. That he is hidden,
    // as the next line demands, proves it.
    Use(blink, target, 1);
    ASSERT_FALSE(m_hero->IsVisible());
    // This is another corner of the same yard, some 66 metres from where the target stood. The
    // charge must neither follow it there nor go on for ever: he has to turn up again within 3
    // metres of the old place.
    target.TeleportToLocation(WorldCoords(GetPlace(45, 60)));
    Wait(5000);
    EXPECT_TRUE(m_hero->IsVisible());
    EXPECT_LT(World::GetDistance(m_hero->GetCoords(), GetPlace(0, 12)), 3);
}

TEST_F(AimedAttacks, NobodyStrikesWhomHeBefriendedOnTheWay) {
    for (const bool befriends : {false, true}) {
        Enter();
        Character& target = PutBeast(0, 12);
        // After these two frames he is still on his way to the beast, so the change below comes
        // between the order and the blow.
        Use(Teach<Skill_AttackWeapon>({}), target, 1);
        // His record starts the value for the beasts at -100. With 100 it passes the 0 in
        // factionLevelValues, and the foe of the order is one no more when he arrives.
        if (befriends) m_hero->GetFactionPack().SetValue(target.GetOriginalFaction(), 100);
        Wait(4000);
        EXPECT_EQ(GetLoss(target) > 0, !befriends);
        // Also after the pass in which nobody was struck, so that the next begins without this
        // beast.
        ObjectManager::DestroyObject(&target);
    }
}

TEST_F(AimedAttacks, WhoTeleportsToAPointOnAWallStandsOnTheGroundThere) {
    Enter(0.2f);
    WorldVec3 point = GetPlace(0, 8);
    // Lifts the point 3 metres off the ground, as if a wall had been clicked. He has to come down
    // to the ground beneath it, within 0.1, instead of standing in the air.
    point.TranslateInRegion({0, 3, 0});
    Use(Teach<Skill_AttackSpellTeleportSelf>({{"targetingMode", "Point"}}), 0, point, 60);
    EXPECT_LT(World::GetDistance(m_hero->GetCoords(), GetPlace(0, 8)), 0.1f);
}

TEST_F(AimedAttacks, APlayerChangesPlacesWithWhomHeClicks) {
    Enter();
    Character& beast = PutBeast(0, 8);
    Use(Teach<Skill_Teleport>({}), beast, 60);
    // They began 8 metres apart, so a tolerance of 1 can only be met by both if both have moved.
    EXPECT_LT(World::GetDistance(m_hero->GetCoords(), GetPlace(0, 8)), 1);
    EXPECT_LT(World::GetDistance(beast.GetCoords(), GetPlace(0, 0)), 1);
}

TEST_F(AimedAttacks, NobodyChangesPlacesWithAGateOrAMerchant) {
    m_world.Record("roots", {{"Class", "ControllerTotem"}});
    for (const std::string thing : {"DynamicBarrier", "Turret", "Monster", "NpcMerchant"}) {
        // The monster is the only one with the controller "roots", of the class ControllerTotem.
        // The merchant is the only one on the player's side, so with it the refusal also has to
        // hold for someone who is no foe.
        m_world.Record(thing, {{"Class", thing},
                               {"controller", thing == "Monster" ? "roots" : ""},
                               {"characterLife", 100},
                               {"combatManagerRecord", "rules"},
                               {"myFaction", thing == "NpcMerchant" ? "player" : "beasts"}});
        // Tries both skills that change places, the one that strikes as well and the one that does
        // not.
        for (const bool strikes : {false, true}) {
            Enter();
            Character& other = m_world.Make<Character>(thing);
            PutAt(other, 0, 8);
            m_world.Frame();
            Use(strikes ? static_cast<Skill&>(Teach<Skill_AttackSpellTeleport>({})) : Teach<Skill_Teleport>({}), other,
                60);
            // Both have to stay. Looking at one alone would miss a caster who goes to the target
            // without sending it back.
            EXPECT_LT(World::GetDistance(other.GetCoords(), GetPlace(0, 8)), 1) << thing;
            EXPECT_LT(World::GetDistance(m_hero->GetCoords(), GetPlace(0, 0)), 1) << thing;
        }
    }
}

TEST_F(AimedAttacks, AClosedGateShelters) {
    // The leaf reaches 3 to either side and 0.1 to front and back. The hero cannot shoot past it
    // from where he stands, and it is thin enough to be passed over between two steps of a
    // projectile.
    m_world.Record("leaf.msh", {{"boxExtents", {3, 2, 0.1f}}, {"hitBones", {""}}, {"hitExtents", {3, 2, 0.1f}}});
    // The point from which the bow shoots is 0.8 ahead of the bow itself. With the hand 0.3 ahead
    // of the hero that comes to 1.1, beyond the gate at 0.7. The arrow would thus start behind the
    // leaf, so what lies between the hero and that point has to count as well.
    m_world.Record("bow.msh", {{"attachNames", {"Shoot"}}, {"attachCoords", {0, 0, 0.8f, 0, 0, 0}}});
    m_world.Record("bow", {{"Class", "WeaponHunting_Ranged2h"}, {"mesh", "bow.msh"}, {"basicProjectileName", "arrow"}});
    m_world.Record("ray", {{"Class", "LineEffect2"}});
    for (const char* gateClass : {"FixedDoor", "FixedItemDoor"}) {
        m_world.Record(gateClass, {{"Class", gateClass}, {"mesh", "leaf.msh"}});
        // A gate with a unique id and one without have to shelter alike.
        for (const bool isPlaced : {true, false}) {
            for (const int rate : kFrameRates) {
                SCOPED_TRACE(testing::Message() << gateClass << isPlaced << " " << rate);
                Enter();
                Actor& gate = m_world.Make<Actor>(gateClass);
                // The yard's number goes into the id, so that no two gates of this test share one.
                if (isPlaced) gate.SetUniqueID({1, 2, 3, 4 + m_yard->GetId()});
                PutAt(gate, 0, 0.7f);
                const Character& behind = PutBeast(0, 1.4f);
                m_hero->GiveItemToCharacter(Item::CreateItem({.baseName = "bow"}), /*quiet=*/true);
                auto& shot = Teach<Skill_AttackWeapon>({});
                auto& spell = Teach<Skill_AttackProjectile>({{"skillProjectileName", "arrow"}});
                auto& beam = Teach<Skill_AttackSpellBeam>(
                    {{"beamName", "ray"}, {"emitPointName", "R Hand"}, {"duration", 1}, {"travelSpeed", 50}});
                for (const Skill* skill : std::initializer_list<const Skill*>{&shot, &spell, &beam}) {
                    // The skills follow one another in the same yard and the loss has to stay 0
                    // throughout, so a single leak fails this skill and those after it.
                    Use(*skill, behind, rate);
                    EXPECT_FLOAT_EQ(GetLoss(behind), 0) << skill->GetRTTIClassInfo()->GetName();
                }
                ObjectManager::DestroyObject(&gate);
                // The same skills once more with the gate gone. This shows that it was the gate
                // that sheltered the beast and not the aim or the short distance. The beam may
                // strike more than once, hence at least 10.
                for (const Skill* skill : std::initializer_list<const Skill*>{&shot, &spell, &beam}) {
                    const float before = GetLoss(behind);
                    Use(*skill, behind, rate);
                    EXPECT_GE(GetLoss(behind) - before, 10) << "without it: " << skill->GetRTTIClassInfo()->GetName();
                }
            }
        }
    }
}

TEST_F(AimedAttacks, FireAndLightningThatAreCalledOnABarrelHitItUnlessAWallShieldsIt) {
    m_world.Record("barrel.msh", {{"boxCentre", {0, 0.5f, 0}}, {"boxExtents", {0.4f, 0.5f, 0.4f}}});
    // With 100 points of life it survives the hits, and any loss can be read from its life.
    m_world.Record("barrel",
                   {{"Class", "Destructible"}, {"mesh", "barrel.msh"}, {"targetable", true}, {"maxLife", 100}});
    m_world.Record("fire", {{"Class", "ProjectileAreaEffect"}});
    for (const bool isShielded : {false, true}) {
        std::vector<OBBox> walls;
        // Three metres ahead of the hero and from the ground up to 4 high, halfway to the barrel.
        if (isShielded) walls = {{{.origin = {50, 2, 33}}, {5, 2, 0.1f}}};
        Enter(0, false, walls);
        const Skill* const skills[] = {&Teach<Skill_AttackProjectileAreaEffect>(
                                           {{"skillProjectileName", "fire"}, {"projectileExplosionRadius", 2}}),
                                       &Teach<Skill_AttackRadiusLightning>({{"skillTargetRadius", 2}})};
        for (const Skill* skill : skills) {
            // A new barrel for each skill, as the damage done by the first would otherwise count
            // for the second.
            auto& barrel = m_world.Make<Destructible>("barrel");
            PutAt(barrel, 0, 6);
            m_world.Frames(2);
            Use(*skill, barrel.GetObjectId(), barrel.GetCoords(), 60);
            EXPECT_EQ(barrel.GetLife() < 100, !isShielded) << skill->GetObjectName();
            ObjectManager::DestroyObject(&barrel);
        }
    }
}

TEST_F(AimedAttacks, ABeamFromTheHandHitsWhoStandsAheadWhateverIsBehindTheCaster) {
    m_world.Record("ray", {{"Class", "LineEffect2"}});
    // Its radius is 0.2, but the hand is 0.35 to the side of the hero. A beam straight ahead from
    // the hand would pass it by, so the beam must run from the hand to the target.
    m_world.Record("thin beast", {{"Class", "Monster"},
                                  {"characterLife", 1000},
                                  {"combatManagerRecord", "rules"},
                                  {"myFaction", "beasts"},
                                  {"actorRadius", 0.2f}});
    for (const bool passThrough : {true, false}) {
        for (const int rate : kFrameRates) {
            // The wall is 0.7 metres behind the hero. It lies outside the way from his hand to the
            // beast and must not stop the beam.
            Enter(0, false, {{{.origin = {50, 2, 29.3f}}, {5, 2, 0.1f}}});
            Character& beast = m_world.Make<Character>("thin beast");
            Character& behind = m_world.Make<Character>("thin beast");
            PutAt(beast, 0, 5);
            PutAt(behind, 0, 8);
            m_world.Frame();
            Use(Teach<Skill_AttackSpellBeam>({{"beamName", "ray"},
                                              {"emitPointName", "R Hand"},
                                              {"duration", 1},
                                              {"travelSpeed", 50},
                                              {"passThrough", passThrough}}),
                beast, rate);
            // Five hits or more, so the beam has to go on striking for its whole time and not just
            // when it arrives.
            EXPECT_GE(GetLoss(beast), 50) << rate;
            // Only a beam with passThrough goes on to the one who stands 3 metres farther.
            EXPECT_EQ(GetLoss(behind) > 0, passThrough) << rate;
        }
    }
}

// --- Skills that nothing else casts as a game does -------------------------------------------------------------------

TEST_F(AimedAttacks, AWeaponPoolStrikesAndShootsForThePlayer) {
    m_world.Record("bow", {{"Class", "WeaponHunting_Ranged2h"}, {"basicProjectileName", "arrow"}});
    for (const bool shoots : {false, true}) {
        Enter();
        // Within reach of a blow, or far enough that only an arrow can hurt it without a walk.
        const Character& beast = PutBeast(0, shoots ? 10 : 1.5f);
        // The pool does not strike by itself. It picks among the attacks learnt for it by their
        // weight, and with this one alone the choice is certain. The damage of 5 belongs to this
        // attack and the charge and the mana cost to the pool.
        Learn<Skill_WPAttack_BasicAttack>(*m_hero, {{"skillChanceWeight", 100}, {"offensiveFireMin", 5}});
        auto& pool = Learn<Skill_WeaponPool_ChargedLinear>(
            *m_hero, {{"skillChargeLevel", 3}, {"skillChargeDuration", 10}, {"skillManaCost", 7}});
        if (shoots) m_hero->GiveItemToCharacter(Item::CreateItem({.baseName = "bow"}), /*quiet=*/true);
        m_world.Frames(2);
        for (int i = 1; i <= 2; ++i) {
            Use(pool, beast, 60);
            EXPECT_NEAR(GetLoss(beast), 5 * i, 0.01f) << shoots;
            // Here this number is the charge: one after the first use and two after the second,
            // still below the skillChargeLevel of 3.
            EXPECT_EQ(pool.TrackableRemainingTime(0), i) << shoots;
        }
        // The pool is paid for once a use, 14 in all, and the attack that it picks costs nothing
        // more.
        EXPECT_NEAR(m_hero->GetCurrentMana(), 1000 - 2 * 7, 1) << shoots;
    }
}

TEST_F(AimedAttacks, AShotOfThePoolPiercesSplitsAndExplodesAsThePoolTells) {
    m_world.Record("bow", {{"Class", "WeaponHunting_Ranged2h"}, {"basicProjectileName", "arrow"}});
    // The beast behind is 1.5 metres farther along the flight of the arrow, and the one beside is
    // 2 metres off it. A piercing arrow reaches only the former. An explosion of radius 3 reaches
    // both, and so do 90 fragments.
    const struct {
        const char* what;
        Entries pool;
        bool hurtsBehind, hurtsBeside;
    } cases[] = {
        {"plain", {}, false, false},
        {"pierces", {{"projectilePiercingChance", 100}}, true, false},
        {"explodes", {{"projectileExplosionRadius", 3}}, true, true},
        {"splits",
         {{"projectileFragmentsName", "arrow"},
          {"projectileFragmentsLaunchNumberMin", 90},
          {"projectileFragmentsLaunchNumberMax", 90}},
         true,
         true},
    };
    for (const auto& c : cases) {
        Enter();
        const Character &beast = PutBeast(0, 6), &behind = PutBeast(0, 7.5f), &beside = PutBeast(2, 6);
        Learn<Skill_WPAttack_BasicAttack>(*m_hero, {{"skillChanceWeight", 100}, {"offensiveFireMin", 5}});
        // The properties of the arrow stand in the pool, while the damage stands in the attack
        // above. The shot has to bring the two together.
        auto& pool = Learn<Skill_WeaponPool_BasicAttack>(*m_hero, c.pool);
        m_hero->GiveItemToCharacter(Item::CreateItem({.baseName = "bow"}), /*quiet=*/true);
        m_world.Frames(2);
        Use(pool, beast, 60);
        EXPECT_GT(GetLoss(beast), 0) << c.what;
        EXPECT_EQ(GetLoss(behind) > 0, c.hurtsBehind) << c.what;
        EXPECT_EQ(GetLoss(beside) > 0, c.hurtsBeside) << c.what;
    }
}

// The arrow's explosion reaches whom the arrow has hit already, and starts nothing more.
TEST_F(AimedAttacks, WhatFollowsAnArrowStartsWhereItHit) {
    m_world.Record("bow", {{"Class", "WeaponHunting_Ranged2h"}, {"basicProjectileName", "arrow"}});
    m_world.Record("bolt", {{"Class", "Lightning"}, {"numberOfBolts", 1}, {"timeMin", 0.2f}, {"timeMax", 0.2f}});
    // One list serves all three classes. The damage of 100 is unlike the shot's 10, so each sum
    // tells where it came from. A spark gap of 4 and a radius of 3 both reach the beast 2.7 metres
    // beside the one who is hit, while the shot's explosion, of radius 1, does not.
    const Entries follower{{"offensiveFireMin", 100}, {"sparkMaxNumber", 1},     {"sparkGap", 4},
                           {"sparkChance", 101},      {"lightningName", "bolt"}, {"skillTargetRadius", 3}};
    for (int kind = 0; kind < 3; ++kind) {
        Enter();
        // The third stands 2 metres from the hero and 12 from the one who is hit. It is hurt only
        // if the follower wrongly starts at the caster.
        const Character &hit = PutBeast(0, 12), &besideHim = PutBeast(2.7f, 12), &besideHero = PutBeast(2, 0);
        auto& shot = Teach<Skill_AttackWeapon>({{"explosionRadius", 1}});
        m_hero->GiveItemToCharacter(Item::CreateItem({.baseName = "bow"}), /*quiet=*/true);
        const Skill* const next = kind == 0 ? &Learn<SkillSecondary_ChainLightning>(*m_hero, follower)
                                  : kind == 1
                                      ? static_cast<Skill*>(&Learn<SkillSecondary_ForkLightning>(*m_hero, follower))
                                      : &Learn<SkillSecondary_AttackRadius>(*m_hero, follower);
        shot.AddSecondarySkill(next->GetObjectId());
        m_world.Frames(2);
        Use(shot, hit, 60);
        const std::string name = next->GetRTTIClassInfo()->GetName();
        // The shot counts once, though its explosion reaches him too, and the radius attack, which
        // starts on him, adds its 100. The chain and the fork go on to others and add nothing to
        // him.
        EXPECT_FLOAT_EQ(GetLoss(hit), kind == 2 ? 110 : 10) << name;
        // A second start of the follower, by the explosion, would make this 200.
        EXPECT_FLOAT_EQ(GetLoss(besideHim), 100) << name;
        EXPECT_FLOAT_EQ(GetLoss(besideHero), 0) << name;
    }
}

TEST_F(AimedAttacks, AKickGoesUpToItsFoeWithABowInHandToo) {
    m_world.Record("bow", {{"Class", "WeaponHunting_Ranged2h"}, {"basicProjectileName", "arrow"}});
    Enter();
    const Character& beast = PutBeast(0, 6);
    // With the bow he could shoot from here, but a kick has to bring him close first. At 5 metres
    // a second the 6 metres fit into the two seconds that Use lets pass.
    auto& kick = Learn<Skill_AttackInherent>(*m_hero, {{"offensiveFireMin", 5}});
    m_hero->GiveItemToCharacter(Item::CreateItem({.baseName = "bow"}), /*quiet=*/true);
    m_world.Frames(2);
    Use(kick, beast, 60);
    EXPECT_NEAR(GetLoss(beast), 5, 0.01f);
}

TEST_F(AimedAttacks, ACriticalStrikeOfThePoolReachesThoseAround) {
    m_world.Record("bow", {{"Class", "WeaponHunting_Ranged2h"}, {"basicProjectileName", "arrow"}});
    // A foe with these rules is hit critically each time: the chance comes out at 100, past the
    // second threshold, whose modifier is 1.5, and far from the other four at 1000.
    m_world.Record("weakness", {{"probabilityToHitEquation", "100"},
                                {"normalPTHEquation", "1"},
                                {"pthThreshold1", 1},
                                {"pthDamageModifier1", 1},
                                {"pthThreshold2", 2},
                                {"pthDamageModifier2", 1.5f},
                                {"pthThreshold3", 1000},
                                {"pthThreshold4", 1000},
                                {"pthThreshold5", 1000},
                                {"pthThreshold6", 1000}});
    m_world.Record("weak beast", {{"Class", "Monster"},
                                  {"characterLife", 1000},
                                  {"combatManagerRecord", "weakness"},
                                  {"myFaction", "beasts"},
                                  {"actorRadius", 0.5f}});
    for (const bool shoots : {false, true}) {
        for (const char* record : {"beast", "weak beast"}) {
            Enter();
            Character& beast = m_world.Make<Character>(record);
            PutAt(beast, 0, 1.5f);
            // The first is about 2.1 metres from the struck beast and within the radius of 3; the
            // second is 8 metres away and outside it.
            const Character &beside = PutBeast(2, 2), &far = PutBeast(8, 2);
            Learn<Skill_WPAttack_RadialCrit>(
                *m_hero, {{"skillChanceWeight", 100}, {"skillTargetRadius", 3}, {"offensivePhysicalMin", 20}});
            auto& pool = Learn<Skill_WeaponPool_BasicAttack>(*m_hero, {});
            if (shoots) m_hero->GiveItemToCharacter(Item::CreateItem({.baseName = "bow"}), /*quiet=*/true);
            m_world.Frames(2);
            Use(pool, beast, 60);
            // One side has to be a std::string. Two plain character pointers would be compared by
            // address and not by their text.
            const bool isCritical = record == std::string("weak beast");
            // The attack deals 20, or 20 x 1.5 = 30 when critical. The bounds of 15 and 25 lie
            // below each with some room, and 25 is more than a plain hit brings.
            EXPECT_GE(GetLoss(beast), isCritical ? 25 : 15) << record;
            EXPECT_EQ(GetLoss(beside) > 0, isCritical) << record << shoots;
            EXPECT_EQ(GetLoss(far), 0) << record;
        }
    }
}

// With the button held down.
TEST_F(AimedAttacks, EachChainThatIsPaidForStrikes) {
    constexpr int kLength = 6, kCost = 10;
    m_world.Record("bolt", {{"Class", "Lightning"}, {"numberOfBolts", 1}, {"timeMin", 0.2f}, {"timeMax", 0.2f}});
    Enter();
    std::vector<const Character*> beasts;
    // A row with a metre between neighbours. The ends are 5 metres apart, within the gap of 10, so
    // the chain can jump from any beast to any other. It has as many sparks as there are beasts.
    for (int i = 0; i < kLength; ++i) beasts.push_back(&PutBeast(static_cast<float>(i), 5));
    const auto& chain = Teach<Skill_AttackChain>({{"lightningName", "bolt"},
                                                  {"sparkMaxNumber", kLength},
                                                  {"sparkChance", 100},
                                                  {"sparkGap", 10},
                                                  {"skillManaCost", kCost}});
    m_world.Frames(2);
    auto& mind = *m_hero->GetControllerAs<ControllerPlayer>();
    for (int frame = 0; frame < 400; ++frame) {
        unsigned targetId = beasts[0]->GetObjectId();
        mind.SetCombatEnemy(targetId);
        // Orders come every fifth frame for the first half only. The second half lets the gestures
        // and bolts under way come to their end, so that all that was paid for has struck when it
        // is counted.
        if (frame < 200 && frame % 5 == 0)
            mind.SendSkillAction(m_hero, false, false, chain.GetObjectId(), beasts[0]->GetCoords(), targetId);
        m_world.Frame();
    }
    // The casts are counted by the mana spent. If 970 is left there were three, and each beast
    // must have lost 30. A chain that was cut short by the next cast would leave those at the end
    // of the row with less.
    const float numCasts = (1000 - m_hero->GetCurrentMana()) / kCost;
    // With a single cast no chain could have disturbed another.
    EXPECT_GE(numCasts, 2);
    for (const Character* beast : beasts) EXPECT_NEAR(GetLoss(*beast), 10 * numCasts, 1);
}

TEST_F(AimedAttacks, ALooseRockIsLiftedAndThrownAtWhoWasClicked) {
    m_world.Record(
        "rock",
        {{"Class", "ProjectileTelekinesis"}, {"actorRadius", 0.4f}, {"actorHeight", 0.6f}, {"projectileVelocity", 15}});
    Enter();
    const Character& beast = PutBeast(0, 12);
    Actor& rock = m_world.Make<Actor>("rock");
    // The rock lies to one side of the line between the hero and the beast, so it can reach the
    // beast only if it is lifted and thrown.
    PutAt(rock, 3, 3);
    m_world.Frames(2);
    // The three names are those of the clips that the constructor gives the hero as his unarmed
    // special animations 1 to 3. Their callbacks, Swipe and then Hit, mark the steps of the skill.
    auto& skill = Teach<Skill_AttackTelekinesis>({{"headVelocity", 10},
                                                  {"liftSpeed", 5},
                                                  {"moveOverHeadVelocity", 10},
                                                  {"skillSpecialAnimationName", "lift"},
                                                  {"specialLoopingAnimationName", "hold"},
                                                  {"specialEndingAnimationName", "throw"}});
    m_world.Frames(2);
    Use(skill, beast, 60);
    // Lifting, holding and throwing take longer than the two seconds of Use.
    Wait(8000);
    EXPECT_FLOAT_EQ(GetLoss(beast), 10);
    EXPECT_EQ(m_world.CountObjects("rock"), 0) << "it burst";
    m_world.ClearLogs();  // there is no effect of its explosion
}

TEST_F(AimedAttacks, RocksFallOnThoseBelow) {
    m_world.Record(
        "rock",
        {{"Class", "ProjectileTelekinesis"}, {"actorRadius", 1}, {"actorHeight", 1}, {"explodeOnFirstImpact", true}});
    Enter();
    std::vector<const Character*> crowd;
    // Fifteen beasts in five columns and three rows, 1.5 metres apart, from 3 metres on the left
    // to 3 on the right and from 1.5 to 4.5 ahead.
    for (int i = -2; i <= 2; ++i)
        for (int j = 1; j <= 3; ++j)
            crowd.push_back(&PutBeast(static_cast<float>(i) * 1.5f, static_cast<float>(j) * 1.5f));
    auto& skill = Teach<Skill_DropProjectileTelekinesis>({{"numProjectiles", 6},
                                                          {"skillProjectileName", "rock"},
                                                          {"dropOffset", 3},
                                                          {"dropHeight", 8},
                                                          {"dropHeightDeviation", 2}});
    Use(skill, *crowd[0], 60);
    Wait(1000);
    // The rocks are scattered and can fall between the beasts, so the test asks only that two of
    // the fifteen are hurt.
    EXPECT_GE(std::ranges::count_if(crowd, [](const Character* beast) { return GetLoss(*beast) > 0; }), 2);
    m_world.ClearLogs();
}

TEST_F(AimedAttacks, ADispelEndsABurn) {
    Enter();
    Character& comrade = m_world.Make<Character>("hunter");
    PutAt(comrade, 0, 4);
    comrade.GetSkillManager().SetAsControllingManager();
    Character& beast = PutBeast(0, 8);
    m_world.Frame();
    // The burn lasts 20 seconds, while both passes below take about 8 together. It cannot run out
    // by itself in that time, so if it ends, the dispel has ended it.
    Cast(beast, Learn<Skill_AttackSpell>(beast, {{"offensiveSlowFireMin", 10}, {"offensiveSlowFireDurationMin", 20}}),
         comrade.GetObjectId());
    // The pass without a dispel has to come first, since it needs the burn that the other puts
    // out.
    for (const bool dispels : {false, true}) {
        auto& mind = *m_hero->GetControllerAs<ControllerPlayer>();
        // Use names its target only as the combat enemy. For a skill that is meant for a friend he
        // has to be named as the ally too, and before the order.
        mind.SetCombatAlly(comrade.GetObjectId());
        Use(Teach<Skill_DispelMagic>({{"dispelDamageOverTime", dispels}}), comrade, 60);
        // Taken after the skill has done its work. From here on the loss grows if the comrade
        // still burns and stands still if he does not.
        const float before = GetLoss(comrade);
        EXPECT_GT(before, 0);
        Wait(2000);
        EXPECT_EQ(GetLoss(comrade) == before, dispels);
    }
}

TEST_F(AimedAttacks, OneExclusiveStanceEndsTheOther) {
    Enter();
    const float strength = GetStrength(*m_hero);
    const auto& calm = Learn<Skill_BuffSelfToggled>(*m_hero, {{"exclusiveSkill", true}, {"characterStrength", 10}});
    const auto& wild = Learn<Skill_BuffSelfToggled>(*m_hero, {{"exclusiveSkill", true}, {"characterStrength", 200}});
    const auto& aura = Learn<Skill_BuffSelfToggled>(*m_hero, {{"characterStrength", 3000}});
    // The bonuses are chosen so that each sum tells which are on. Wild replaces calm (3200, not
    // 3210), calm replaces wild, and a second use of calm switches it off. The aura, which is not
    // exclusive, gives its 3000 throughout.
    const std::pair<const Skill*, float> steps[] = {
        {&aura, 3000}, {&calm, 3010}, {&wild, 3200}, {&calm, 3010}, {&calm, 3000}};
    for (const auto& [skill, bonus] : steps) {
        Use(*skill, *m_hero, 60);
        EXPECT_EQ(GetStrength(*m_hero), strength + bonus);
    }
}

TEST_F(AimedAttacks, ASkillPutsAWeaponIntoEachHand) {
    m_world.Record("sword", {{"Class", "WeaponMelee_Sword"}, {"offensivePhysicalMin", 20}});
    Enter();
    const Character& beast = PutBeast(0, 1.5f);
    const auto& blow = Learn<Skill_AttackWeapon>(*m_hero, {{"weaponDamagePct", 100}});
    auto& skill = Learn<Skill_PassiveDualWieldWeapon>(*m_hero, {{"dualWieldOnly", true}});
    m_world.Frames(2);
    // Two swords are given, but without the skill only one would go into a hand.
    for (int i = 0; i < 2; ++i) m_hero->GiveItemToCharacter(Item::CreateItem({.baseName = "sword"}), /*quiet=*/true);
    // Lets three frames pass first, as the hands change only some time after the skill or the
    // items do.
    const auto getHands = [&] {
        m_world.Frames(3);
        return m_hero->GetSkillManager().GetHandState();
    };
    EXPECT_EQ(getHands(), EquipManager_HandState::DualHanded);
    Use(blow, beast, 60);
    EXPECT_GT(GetLoss(beast), 0);
    // Takes away the only level, and with it the right to a second weapon. When the level comes
    // back below, so does the second sword, without being given again.
    skill.DecrementSkillLevel();
    EXPECT_EQ(getHands(), EquipManager_HandState::SingleHanded);
    skill.IncrementSkillLevel(1);
    EXPECT_EQ(getHands(), EquipManager_HandState::DualHanded);
}

// When it is put on, and once more after each death of its wearer.
TEST_F(AimedAttacks, ACharmBlessesAFriend) {
    // The charm finds its target by itself: any ally within 10 metres. The comrade stands 3 metres
    // away.
    m_world.Record("on", {{"triggerType", "OnEquip"}, {"targetType", "Ally"}, {"autoTargetRadius", 10}});
    m_world.Record("bless", {{"Class", "Skill_BuffOther"},
                             {"skillMaxLevel", 1},
                             {"buffSkillName", MakeRecord<SkillBuff>({{"skillActiveDuration", 1}})}});
    m_world.Record("charm",
                   {{"Class", "ArmorJewelry_Amulet"}, {"itemSkillName", "bless"}, {"itemSkillAutoController", "on"}});
    Enter();
    Character& comrade = m_world.Make<Character>("hero");
    PutAt(comrade, 3, 0);
    comrade.GetSkillManager().SetAsControllingManager();
    m_world.Frames(2);
    m_hero->GiveItemToCharacter(Item::CreateItem({.baseName = "charm"}), /*quiet=*/true);
    // In each life the blessing must come within five frames, run out, and not be cast again
    // although the charm is still worn. Being back after a death is what sets it off anew.
    for (int life = 0; life < 2; ++life) {
        m_world.Frames(5);
        EXPECT_EQ(CountBuffs(comrade), 1) << life;
        Wait(3000);
        EXPECT_EQ(CountBuffs(comrade), 0) << life;
        // Twice his life of 1000, so that he surely dies.
        Hurt(*m_hero, 2000, CombatAttributeType::Fire);
        // Both loops have a limit, so that a hero who does not die or does not come back fails the
        // test instead of hanging it.
        for (int i = 0; i < 1000 && m_hero->GetLifeState() != LifeState::Dead; ++i) m_world.Frame();
        ASSERT_EQ(m_hero->GetLifeState(), LifeState::Dead);
        for (int i = 0; i < 2000 && !m_hero->IsAlive(); ++i) m_world.Frame();
        ASSERT_TRUE(m_hero->IsAlive());
    }
}

TEST_F(AimedAttacks, ABeamStrikesWithTheWeaponThatItsCasterHolds) {
    constexpr int kInterval = 400;  // ms
    m_world.Record("ray", {{"Class", "LineEffect2"}});
    m_world.Record("sword", {{"Class", "WeaponMelee_Sword"}, {"offensivePhysicalMin", 5}});
    Enter();
    m_hero->GiveItemToCharacter(Item::CreateItem({.baseName = "sword"}), /*quiet=*/true);
    const Character& beast = PutBeast(0, 5);
    // At 50 frames a second this leaves the beam burning, two of its five seconds gone, when the
    // checks begin.
    Use(Teach<Skill_AttackSpellBeam>({{"beamName", "ray"},
                                      {"duration", 5},
                                      {"timeBetweenAttacks", kInterval},
                                      {"travelSpeed", 50},
                                      {"weaponDamagePct", 100}}),
        beast, 50);
    for (const float weaponDamage : {5, 1}) {  // the sword, then the bare hand
        const float before = GetLoss(beast);
        // A single frame as long as the interval holds exactly one strike. So the loss is the
        // skill's 10 and the weapon's share: 15 with the sword and 11 with the bare hand.
        m_world.Frame(kInterval);
        EXPECT_FLOAT_EQ(GetLoss(beast) - before, 10 + weaponDamage);
        // Takes the sword away while the beam goes on. The next strike must ask for the weapon in
        // the hand at that time and not for the one with which the beam began.
        m_hero->GetControllerAs<ControllerPlayer>()->SendEquipDetachAction(
            m_hero->GetSkillManager().GetRightHandWeapon());
        m_world.Frame();
    }
}

TEST_F(AimedAttacks, ABeamIsHeldInItsOwnPoseUntilItEnds) {
    m_world.Record("ray", {{"Class", "LineEffect2"}});
    Enter();
    // Use covers two seconds and the beam lasts three, so he is still in its pose afterwards. Two
    // seconds later it is over and he has to stand as before.
    Use(Teach<Skill_AttackSpellBeam>({{"beamName", "ray"}, {"duration", 3}}), PutBeast(0, 5), 50);
    EXPECT_EQ(m_hero->GetAnimationSet()->GetCurrentType(), AnimationSet_Type::Channel);
    Wait(2000);
    EXPECT_EQ(m_hero->GetAnimationSet()->GetCurrentType(), AnimationSet_Type::AttackIdle);
}

TEST_F(AimedAttacks, ABeamWhoseButtonIsHeldEndsOnceWhenTheManaIsSpent) {
    m_world.Record("ray", {{"Class", "LineEffect2"}});
    Enter();
    const Character& beast = PutBeast(0, 5);
    const Skill& beam = Teach<Skill_AttackSpellBeam>({{"beamName", "ray"}, {"duration", 1}, {"skillManaCost", 90}});
    auto& mind = *m_hero->GetControllerAs<ControllerPlayer>();
    int numGestures = 0;
    AnimationSet_Type before = AnimationSet_Type::None;
    for (int frame = 0; frame < 200; ++frame) {
        unsigned targetId = beast.GetObjectId();
        mind.SetCombatEnemy(targetId);
        // An order in every frame stands for the held button.
        mind.SendSkillAction(m_hero, false, false, beam.GetObjectId(), beast.GetCoords(), targetId);
        m_world.Frame();
        const AnimationSet_Type clip = m_hero->GetAnimationSet()->GetCurrentType();
        // exchange stores the new clip and gives back the old, so this counts the frames in which
        // ChannelStart begins and not those in which it goes on. The clips None, ChannelStart,
        // ChannelStart, Channel count as one.
        numGestures += std::exchange(before, clip) != clip && clip == AnimationSet_Type::ChannelStart;
    }
    // Less than another payment of 90 is left, so it was the mana that ended the beam.
    EXPECT_LT(m_hero->GetCurrentMana(), 90);
    EXPECT_EQ(numGestures, 1);
}

TEST_F(AimedAttacks, AGestureWithoutAHitHoldsNobodyInTheBeamsPose) {
    m_world.Record("ray", {{"Class", "LineEffect2"}});
    // His ChannelStart is the clip "stand.anm", which has no callback, so the moment at which the
    // beam would begin never comes. He must not be left waiting for it in the pose.
    m_world.Record("clumsy hero", {{"Class", "Player"},
                                   {"characterLife", 1000},
                                   {"unarmedAttackIdleAnimation1", "stand.anm"},
                                   {"unarmedChannelStartAnimation1", "stand.anm"},
                                   {"unarmedChannelAnimation1", "strike.anm"}});
    Enter(0, false, {}, "clumsy hero");
    Use(Teach<Skill_AttackSpellBeam>({{"beamName", "ray"}, {"duration", 3}}), 0, GetPlace(0, 5), 50);
    EXPECT_EQ(m_hero->GetAnimationSet()->GetCurrentType(), AnimationSet_Type::AttackIdle);
}

TEST_F(AimedAttacks, AMirageShakesItsPursuerOff) {
    m_world.Record("copy", {{"Class", "Monster"}, {"characterLife", 50}, {"actorRadius", 0.5f}});
    Enter();
    Character& boss = PutBeast(0, 20);
    auto& mirage = Learn<Skill_AktaiosMirage>(boss, {{"spawnObjects", "copy"}, {"petLimit", 3}, {"petBurstSpawn", 3}});
    // Two frames only: he has set out for the boss, 20 metres away, and is far from reaching it.
    Use(Learn<Skill_AttackWeapon>(*m_hero, {{"offensiveFireMin", 10}}), boss, 1);
    const auto& mind = *m_hero->GetControllerAs<ControllerPlayer>();
    // Unless he is after the boss now, being idle after the mirage would prove nothing.
    ASSERT_STREQ(mind.GetExecutingStateName(), "MoveToUseSkill");
    Cast(boss, mirage);
    EXPECT_STREQ(mind.GetExecutingStateName(), "Idle");
    // The copies must be there as well, so that he is idle because of a mirage that worked.
    EXPECT_GE(m_world.CountObjects("copy"), 3);
}

}  // namespace
}  // namespace GAME
