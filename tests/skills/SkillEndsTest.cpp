// Every registered class of skill is cast and then comes to each of its ends. Nothing of it may be left.
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/effects/EffectEntity.h"
#include "engine/effects/LineEffect.h"
#include "game/character/controller/ControllerCombat.h"
#include "game/combat/ParametersCombat.h"
#include "game/items/Item.h"
#include "game/items/equipment/ItemSkillAugment.h"
#include "game/skills/activated/SkillActivatedWeaponPool.h"
#include "game/skills/attacks/Skill_AttackTelekinesis.h"
#include "game/skills/projectiles/ProjectileTelekinesis.h"
#include "game/skills/secondaries/SkillSecondary.h"
#include "game/skills/summoning/Skill_DefensiveWall.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

// Also decides how the caster gets the skill: from an item for ItemTakenOff, by learning for the
// rest. NameSkillEnd uses the values as indices, so the order matters.
enum class SkillEnd { Unlearned, ItemTakenOff, CasterKilled, CasterDestroyed };

// The records of what skills put into the world or on their caster. The bolt has no lifetime of its own, and all
// times in the skill's record are far longer than the test waits.
const std::map<std::string, const char*> kTraceClasses = {
    {"arrow", "ProjectileFireballLike"},
    {"aura", "EffectEntity"},
    {"bolt", "Lightning"},
    {"chaos", "ChaosBeam"},
    {"charge", "EffectEntity"},
    {"glow", "EffectEntity"},
    {"god beam", "SkillGodBeam"},
    {"hand", "Puppet"},
    {"laser", "ChainLaserBeam"},
    {"ray", "LineEffect2"},
    {"rock", "ProjectileTelekinesis"},
    {"trail", "TrailEffect"},
    {"wall", "Monster"},
};

// A caster with one skill, among friends, foes and all that any skill acts on.
class SkillScene {
public:
    // The records come first, because everything placed is made from them. A frame then settles
    // the crowd before the caster gets his skill, and two more let the skill settle before Cast.
    SkillScene(const RTTI_ClassInfo& skillClass, bool isFromItem) {
        WriteRecords(skillClass);
        m_caster = &Place("hunter", 0, 0);
        // The first beast, at 1.2, stands within the melee distance of 2 set for this world, and
        // Cast aims at it. All three are within the skill's target radius of 8, as are the two
        // friends, at about 3.6 and 6.3.
        for (const float ahead : {1.2f, 4.0f, 7.0f}) m_beasts.push_back(Place("beast", 0, ahead).GetObjectId());
        for (const float right : {3.0f, 6.0f}) Place("hunter", right, 2);
        // Something loose that telekinesis can pick up. Its record is a ProjectileTelekinesis, and
        // it counts as a trace only while in use.
        m_world.Spawn<Entity>("rock", kField + Vec3{-4, 0, 0});
        // Only this one class gets a chained figure to act on, so the other scenes are spared it.
        if (skillClass.GetName() == std::string("Skill_OrmenosChainLaser")) Place("chained", -8, 0);
        m_world.Frame();
        isFromItem ? PutItemOn() : Learn();
        m_world.Frames(2);
    }

    // Whatever starts a skill of its kind: the events of an animation, a primary skill, a blow, little life.
    void Cast() {
        // The scene doesn't know which trigger a class listens to, so it pulls them one after
        // another. Triggers meant for one family of skills are guarded by a cast to its class.
        SkillManager& skills = m_caster->GetSkillManager();
        const unsigned targetId = m_beasts.front();
        const WorldVec3 point = ObjectManager::GetObject<Entity>(targetId)->GetCoords();
        // Animation events name a skill by this number and not by its object id.
        const unsigned reference = skills.GetSkillReferenceNumber(m_skill->GetObjectId());
        skills.HandleSkillAnimationCallback("Swipe", reference, targetId, point);
        // Telekinesis gets the first event only, so that the end finds it still holding its
        // object.
        const bool keepsHolding = DynamicCast<Skill_AttackTelekinesis>(m_skill) != nullptr;
        if (!keepsHolding) skills.HandleSkillAnimationCallback("RightHandHit", reference, targetId, point);
        if (auto* pool = DynamicCast<SkillActivatedWeaponPool>(m_skill)) {
            pool->WPPreAttackCallback(*m_caster, {targetId}, {});
            pool->WPPostAttackCallback(*m_caster, {targetId}, {});
        }
        if (auto* secondary = DynamicCast<SkillSecondary>(m_skill)) {
            secondary->PrimaryActivateNow(*m_caster, targetId, {}, point);
            secondary->ActivateNow(*m_caster, Name::noName, targetId, {}, point);
        }
        // The blow is filled from the skill's own damage at level 1, so that the caster is told of
        // a hit that carries something. The record's onHitActivationChance of 100 leaves nothing
        // to luck.
        RandomUniform random(1);
        ParametersCombat blow(random);
        m_skill->CollectLocalOffensiveDamageAttributes(blow.GetDamage(), 1);
        skills.UnderAttack(blow);
        // Of 1000 life 400 are left, below the 50 percent of lifeMonitorPercent, which sets off
        // skills that wait for little life. The caster survives, so his death remains a separate
        // end.
        Hurt(600);
    }

    // Once the caster is destroyed, m_caster must not be used again. Only Frames and FindTraces,
    // which don't touch it, may follow.
    void End(SkillEnd end) {
        switch (end) {
            case SkillEnd::Unlearned:
                // The skill has a single level, so one step down unlearns it.
                m_skill->DecrementSkillLevel();
                break;
            case SkillEnd::ItemTakenOff:
                // Needs a scene built with isFromItem, since otherwise m_itemId is still 0.
                m_caster->GetSkillManager().RemoveItemSkills(m_itemId);
                break;
            case SkillEnd::CasterKilled:
                // More than the 1000 life and the 5000 damageAbsorption of the record together, so
                // no shield can keep him alive.
                Hurt(10000);
                break;
            case SkillEnd::CasterDestroyed:
                ObjectManager::DestroyObject(m_caster);
                break;
        }
    }

    void Frames(int count, int ms) { m_world.Frames(count, ms); }

    // Goes through all objects instead of asking the caster or the skill, so it also works when
    // both are gone. Things are recognized by their record's name, and several of one kind give
    // one entry.
    static std::set<std::string> FindTraces() {
        std::set<std::string> traces;
        for (const unsigned id : ObjectManager::GetObjectIds()) {
            const auto* entity = ObjectManager::GetObject<Entity>(id);
            if (entity && kTraceClasses.contains(entity->GetObjectName()) && IsGoingOn(*entity))
                traces.insert(entity->GetObjectName());
        }
        return traces;
    }

private:
    static constexpr Vec3 kField{300, 0, 300};

    // A corpse, a loose thing that lies and what a skill keeps hidden for its next cast are meant to stay.
    static bool IsGoingOn(const Entity& entity) {
        // What is neither in the world nor attached to something is merely stored.
        if (!entity.IsInWorld() && !entity.GetParent()) return false;
        if (const auto* wall = DynamicCast<Character>(&entity)) return wall->IsAlive();
        if (const auto* thing = DynamicCast<ProjectileTelekinesis>(&entity)) return thing->IsInUse();
        // An effect may outlast its end while its last particles fade, so only one that still
        // emits counts.
        if (const auto* effect = DynamicCast<EffectEntity>(&entity)) return effect->IsEmitting();
        const bool isKept = entity.GetObjectName() == "laser" || entity.GetObjectName() == "god beam";
        // These two beams may stay in the world between casts and count only while some of their
        // length shows. The cast is unchecked and is reached for these two names alone, so another
        // name added above must belong to a LineEffect too.
        return !isKept || static_cast<const LineEffect&>(entity).GetTopPercent() > 0;
    }

    void WriteRecords(const RTTI_ClassInfo& skillClass) {
        m_world.Record("mind", {{"Class", "ControllerCombat"}});
        m_world.Record("chains", {{"Class", "TyphonChains"}});
        m_world.Record("chained", {{"Class", "TyphonChained"}, {"chains", "chains"}, {"characterLife", 50}});
        for (const auto& [name, className] : kTraceClasses) {
            // All traces share one set of values, whether their class reads them or not. Looping
            // keeps an effect from running out by itself, which would hide a skill that forgot to
            // stop it.
            m_world.Record(name, {{"Class", className},
                                  {"looping", true},
                                  {"numberOfBolts", 1},
                                  {"projectileVelocity", 10},
                                  {"projectileDistance", 12},
                                  {"characterLife", 50},
                                  {"controller", "mind"}});
        }
        for (const std::string name : {"hunter", "beast", "pet"}) {
            const bool isBeast = name == "beast";
            // Hunters and pets are on one side and beasts on the other, each side hating the other
            // with -100, so skills find both friends and foes. The amounts that Cast and End pass
            // to Hurt are chosen for this life of 1000.
            m_world.Record(name, {{"Class", "Monster"},
                                  {"characterLife", 1000},
                                  {"characterMana", 100},
                                  {"controller", "mind"},
                                  {"myFaction", isBeast ? "beasts" : "survivors"},
                                  {isBeast ? "factionSurvivors" : "factionBeasts", -100},
                                  {"actorRadius", 0.5}});
        }
        // A wall has to go with its skill and is therefore in the table of traces. A pet isn't in
        // it, so one that stays doesn't fail the test.
        const bool buildsWalls = skillClass.IsA(Skill_DefensiveWall::GetStaticClassInfo());
        for (const std::string name : {"skill", "buff"}) {
            // One record serves all families of skills, each with its own names for a duration, a
            // projectile or an effect. The buff gets the same values, so whatever a skill hands on
            // to it leads to the same traces. A new class that reads other names needs them here,
            // or its cast makes nothing.
            m_world.Record(name, {{"Class", name == "skill" ? skillClass.GetName() : "SkillBuff"},
                                  {"skillMaxLevel", 1},
                                  {"buffSkillName", "buff"},
                                  {"offensiveFireMin", 1},
                                  {"skillActiveDuration", 60},
                                  {"skillActivatedAuraName", "aura"},
                                  {"skillTargetRadius", 8},
                                  {"skillTargetNumber", 2},
                                  {"onHitActivationChance", 100},
                                  {"lifeMonitorPercent", 50},
                                  {"damageAbsorption", 5000},
                                  // Charges
                                  {"skillChargeLevel", 3},
                                  {"skillChargeDuration", 60},
                                  {"skillChargeAura", "charge"},
                                  // Projectiles
                                  {"skillProjectileName", "arrow"},
                                  {"projectileNames", "arrow"},
                                  {"skillProjectileNumber", 2},
                                  {"numProjectiles", 2},
                                  {"dropHeight", 5},
                                  // Bolts
                                  {"lightningName", "bolt"},
                                  {"sparkGap", 5},
                                  {"sparkChance", 101},
                                  {"sparkMaxNumber", 2},
                                  // Beams
                                  {"beamName", "ray"},
                                  {"duration", 60},
                                  {"startEffect", "glow"},
                                  {"chaosBeamName", "chaos"},
                                  {"headVelocity", 0.01},
                                  {"puppetName", "hand"},
                                  {"chainLaserBeam", "laser"},
                                  {"skillGodBeam", "god beam"},
                                  {"beamVelocity", 0.01},
                                  {"sourceEnd", "glow"},
                                  // Lines and waves
                                  {"time", 60},
                                  {"trailEffect", "trail"},
                                  {"effectEntity", "glow"},
                                  {"waveTime", 25},
                                  {"waveDistance", 20},
                                  {"waveEffectName", "trail"},
                                  {"lineEffectName", "glow"},
                                  // Walls and pets
                                  {"spawnObjects", buildsWalls ? "wall" : "pet"},
                                  {"spawnObjectsNumberOfRings", 1},
                                  {"spawnObjectsSpacingAngle", 120},
                                  {"spawnObjectsDistanceInnerCircle", 2},
                                  {"spawnObjectsSpacing", 1},
                                  {"petLimit", 1},
                                  {"petBurstSpawn", 1}});
        }
    }

    Character& Place(const std::string& record, float right, float ahead) {
        return m_world.Spawn<Character>(record, kField + Vec3{right, 0, ahead});
    }
    // Both ids stay 0, as the skill belongs to no mastery and has no parent. The skill is then
    // looked up by name, since m_skill must be the object that the manager holds.
    void Learn() {
        unsigned masteryId = 0, parentId = 0;
        m_caster->GetSkillManager().CreateAndLoadSkill("skill", 1, Skill_Operation::None, masteryId, parentId);
        m_skill = ObjectManager::GetObject<Skill>(m_caster->GetSkillManager().FindSkillId("skill"));
    }
    // Unlike in Learn, the skill is made here first and handed to the manager by its id. The
    // caster wears nothing else, so the front of the list is this skill.
    void PutItemOn() {
        m_world.Record("ring", {{"Class", "Item"}});
        m_itemId = m_world.Make<Item>("ring").GetObjectId();
        const ItemSkillInfo granted{
            .skillName = "skill", .level = 1, .skillId = m_world.Make<Skill>("skill").GetObjectId()};
        m_caster->GetSkillManager().AddItemSkills(m_itemId, {granted}, /*ownerless=*/false);
        m_skill = m_caster->GetSkillManager().GetItemSkillList().front();
    }
    void Hurt(float damage) { m_caster->SubtractLife(damage, {PlayStatsDamageType::kCombatAttribute}, false, false); }

    TestWorld m_world{{.gameEngine = {{"meleeTargetDistance", 2}, {"meleeRange", 2}}}};
    Character* m_caster = nullptr;
    Skill* m_skill = nullptr;
    unsigned m_itemId = 0;
    std::vector<unsigned> m_beasts;
};

// Visits the whole tree below a class. One whose name doesn't start with "Skill" is left out
// itself, but its children are still looked at.
void CollectSkillClasses(const RTTI_ClassInfo& skillClass, std::vector<const RTTI_ClassInfo*>& classes) {
    if (std::string_view(skillClass.GetName()).starts_with("Skill")) classes.push_back(&skillClass);  // no doubles
    for (const RTTI_ClassInfo* child : skillClass.GetChildren()) CollectSkillClasses(*child, classes);
}

class SkillEnds : public testing::TestWithParam<SkillEnd> {};

TEST_P(SkillEnds, NothingOfAnySkillIsLeft) {
    std::vector<const RTTI_ClassInfo*> classes;
    CollectSkillClasses(*Skill::GetStaticClassInfo(), classes);
    std::set<std::string> seen;
    for (const RTTI_ClassInfo* skillClass : classes) {
        // The end comes while the commands of the cast are on their way, right after they have arrived, or later.
        for (const int framesBefore : {0, 1, 3}) {
            // Each class gets a new scene for each delay, so an end never meets the remains of an
            // earlier cast.
            SkillScene scene(*skillClass, GetParam() == SkillEnd::ItemTakenOff);
            scene.Cast();
            scene.Frames(framesBefore, TestWorld::kFrameMs);
            // Has to come before the end, while the traces are still there.
            seen.merge(SkillScene::FindTraces());
            scene.End(GetParam());
            // Ten steps of 500 ms give fading effects and flying arrows 5 seconds to finish. That
            // is still short of the durations in the record, so a skill that merely runs out
            // doesn't pass for one that was ended.
            scene.Frames(10, 500);
            EXPECT_THAT(SkillScene::FindTraces(), testing::IsEmpty())
                << skillClass->GetName() << ", " << framesBefore << " frames after the cast";
        }
    }
    // If casts made nothing, the checks above would pass without proving anything. So each kind of
    // trace must have been seen at least once, and that for each of the ends, as the set is filled
    // anew for each parameter.
    for (const auto& [name, className] : kTraceClasses) EXPECT_TRUE(seen.contains(name)) << "no cast made a " << name;
}

std::string NameSkillEnd(const testing::TestParamInfo<SkillEnd>& info) {
    // Must follow the order of SkillEnd. A new end needs a name here and an entry in the list of
    // values below.
    constexpr const char* kNames[] = {"Unlearned", "ItemTakenOff", "CasterKilled", "CasterDestroyed"};
    return kNames[static_cast<int>(info.param)];
}

INSTANTIATE_TEST_SUITE_P(, SkillEnds,
                         testing::Values(SkillEnd::Unlearned, SkillEnd::ItemTakenOff, SkillEnd::CasterKilled,
                                         SkillEnd::CasterDestroyed),
                         NameSkillEnd);

}  // namespace
}  // namespace GAME
