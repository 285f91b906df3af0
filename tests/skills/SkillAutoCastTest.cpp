/*
 * Checks skills that cast themselves when something happens. A controller record names the event
 * to wait for and the kind of target; it is registered with the skill services for one answering
 * skill, and on behalf of an owner if there is one. The tests then report events such as a hit or
 * a cast to the services, let a frame pass and read from the TestStrike skill whom it struck.
 * Besides the triggers, they cover when such a link begins, is replaced and ends: with the owner's
 * level, its active state or a new choice for a pet.
 */
#include "game/character/CharacterBio.h"
#include "game/combat/CombatTypes.h"
#include "game/core/GameEngine.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/monsters/Monster.h"
#include "tests/skills/SkillManagerFixture.h"

namespace GAME {

// Tells the test when a cast asks where on its wearer it begins.
class TestCharm : public ItemEquipment {
    GAME_CLASS(TestCharm)

public:
    std::string GetAttachPoint() const override {
        // The callback runs in the middle of a cast, which lets a test change the controllers at
        // just that moment. It may be left unset.
        if (onAsked) onAsked();
        return "Charm";
    }

    std::function<void()> onAsked;
};
REGISTER_CLASS(TestCharm, ItemEquipment)

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Style = ParametersCombatStyle;

class SkillAutoCastTest : public SkillManagerFixture {
protected:
    // Has the answer wait for something, on behalf of a skill or an item.
    void Watch(LoadTable controller, unsigned ownerId = 0) {
        // A new name for each call, so one controller's record doesn't overwrite another's.
        const std::string name = "controller" + std::to_string(++m_numControllers);
        m_world.Record(name, std::move(controller));
        m_services.AddAutoCastController(m_answer.GetObjectId(), name, ownerId, false);
    }
    // Lets one frame pass and empties the list. Each call therefore tells only what happened since
    // the last one, and calling it twice covers two frames.
    std::vector<unsigned> TakeStruck() {
        m_world.Frame();
        return std::exchange(m_answer.struck, {});
    }
    Skill& LearnActive(const std::string& name) {
        Skill& skill = Learn(name, {{"Class", "Skill"}, {"skillMaxLevel", 1}});
        SetActive(skill, true);
        return skill;
    }
    void SetActive(const Skill& skill, bool active) {
        m_skills.SkillActiveStateUpdateCommand(GetReference(skill), {.active = active});
    }
    // Takes the difference off as a loss of life and lets a frame pass, so a controller may
    // already have answered when this returns.
    void SetLife(float life) {
        m_fighter.SubtractLife(m_fighter.GetCurrentLife() - life, {}, true, false);
        m_world.Frame();
    }

    // Members are set up in the order of their declaration: the answer is learned first, then two
    // frames pass, and only then are the services fetched. The comma in the next initializer keeps
    // these last two steps in order.
    TestStrike& m_answer = Learn<TestStrike>("answer", {{"Class", "TestStrike"}, {"skillMaxLevel", 1}});
    SkillServicesBase& m_services = (m_world.Frames(2), *m_skills.GetSkillServices());

private:
    int m_numControllers = 0;
};

TEST_F(SkillAutoCastTest, EachTriggerWaitsForItsEvent) {
    using Event = std::function<void(SkillServicesBase&)>;
    // A factor of 1 is an ordinary hit, and a greater one, such as 1.5, is critical.
    const auto hit = [](Style style, float factor = 1, bool blocked = false) -> Event {
        return [=](SkillServicesBase& services) { services.HitByEnemy(7, style, factor, blocked); };
    };
    const auto attack = [](float factor) -> Event {
        return [=](SkillServicesBase& services) { services.AttackingEnemy(0, 7, 8, 9, factor); };
    };
    const Event castBuff = [](SkillServicesBase& services) { services.CastingBuff(7); };
    const Event castDebuff = [](SkillServicesBase& services) { services.CastingDebuf(7); };
    const struct {
        const char* trigger;
        Event event;
        bool fires;
    } cases[] = {
        {"HitByEnemy", hit(Style::Direct), true},
        {"HitByEnemy", hit(Style::Retaliation), false},
        {"HitByEnemy", hit(Style::Reflection), false},
        {"HitByMelee", hit(Style::Melee), true},
        {"HitByMelee", hit(Style::Ranged), false},
        {"HitByProjectile", hit(Style::Ranged), true},
        {"HitByProjectile", hit(Style::Melee), false},
        {"HitByCrit", hit(Style::Melee, 1.5f), true},
        {"HitByCrit", hit(Style::Melee), false},
        {"HitByCrit", hit(Style::Reflection, 2), false},
        {"Block", hit(Style::Melee, 1, true), true},
        {"Block", hit(Style::Melee), false},
        {"AttackEnemy", attack(1), true},
        {"AttackEnemyCrit", attack(1), false},
        {"AttackEnemyCrit", attack(1.5f), true},
        {"AttackEnemy", hit(Style::Melee), false},
        {"CastBuff", castBuff, true},
        {"CastBuff", castDebuff, false},
        {"CastDebuf", castDebuff, true},
        {"OnDance", castDebuff, false},
    };
    for (const auto& c : cases) {
        // A new controller for the same skill takes the place of the one before. Otherwise the
        // melee hit in the "AttackEnemy" case would still be answered through "HitByEnemy".
        Watch({{"triggerType", c.trigger}, {"targetType", "Self"}});
        m_world.Frame();
        c.event(m_services);
        // The same event twice within a frame leads to one cast only, and none is left over for
        // the next frame.
        c.event(m_services);
        EXPECT_EQ(TakeStruck().size(), c.fires ? 1 : 0) << c.trigger;
        EXPECT_THAT(TakeStruck(), IsEmpty()) << c.trigger;
    }
}

TEST_F(SkillAutoCastTest, ADyingEnemyAndAFreshItemAreEventsToo) {
    Character& enemy = SpawnFighter();
    Watch({{"triggerType", "OnKill"}, {"targetType", "Self"}});
    // The first argument is the skill that killed, with 0 for none. The enemy is looked up, and as
    // long as it lives the report has no effect.
    m_services.EnemyDeath(0, enemy.GetObjectId());
    EXPECT_THAT(TakeStruck(), IsEmpty()) << "it lives";
    Kill(enemy);
    m_services.EnemyDeath(m_answer.GetObjectId(), enemy.GetObjectId());
    EXPECT_THAT(TakeStruck(), IsEmpty()) << "a skill doesn't answer itself";
    m_services.EnemyDeath(0, enemy.GetObjectId());
    EXPECT_THAT(TakeStruck(), ElementsAre(m_fighter.GetObjectId()));

    Watch({{"triggerType", "OnEquip"}, {"targetType", "Self"}});
    // No event is reported here: registering the controller is enough. The two calls cover two
    // frames, of which only one may bring a cast.
    EXPECT_EQ(TakeStruck().size() + TakeStruck().size(), 1) << "once";
}

TEST_F(SkillAutoCastTest, LittleLifeCallsForHelp) {
    const LoadTable controller = {{"triggerType", "LowHealth"}, {"targetType", "Self"}};
    SetLife(20);
    // Without an owner, the state alone counts: life is already low, so the skill is cast in both
    // frames.
    Watch(controller);
    EXPECT_EQ(TakeStruck().size() + TakeStruck().size(), 2) << "in every frame";

    // What belongs to a skill needs a time with enough life while the skill is on.
    Skill& stance = LearnActive("stance");
    // Life is still at 20. The count of 0 shows that the new controller waits for better times
    // first, and that the ownerless one, which cast in every frame, is gone.
    Watch(controller, stance.GetObjectId());
    EXPECT_EQ(TakeStruck().size() + TakeStruck().size(), 0);
    // The two frames at 60 let the controller see enough life while the stance is on. Only after
    // that does the drop to 20 count.
    m_fighter.GetBio().SetCurrentLife(60);
    m_world.Frames(2);
    SetLife(20);
    // SetLife has already run a frame, so there may be more than one cast by now.
    EXPECT_GT(TakeStruck().size(), 0);
    SetActive(stance, false);
    TakeStruck();
    // Switching the stance off makes the controller forget that there was enough life. Switched on
    // again at 20, it has to wait anew.
    SetActive(stance, true);
    EXPECT_EQ(TakeStruck().size() + TakeStruck().size(), 0) << "it came on too late";
}

TEST_F(SkillAutoCastTest, ASkillAnswersForItsOwnerOnly) {
    Skill& stance = LearnActive("stance");
    const Skill& other = Learn("other", {{"Class", "Skill"}, {"skillMaxLevel", 1}});
    // While the owner is off, only its own attacks are answered. That is checked first, before the
    // stance is switched on.
    SetActive(stance, false);
    Watch({{"triggerType", "AttackEnemy"}, {"targetType", "EnemyLocation"}}, stance.GetObjectId());
    const unsigned enemyId = SpawnFighter().GetObjectId();
    const auto attackWith = [&](unsigned skillId) {
        m_services.AttackingEnemy(skillId, enemyId, 0, 0, 1);
        return TakeStruck().size();
    };
    EXPECT_EQ(attackWith(other.GetObjectId()), 0);
    EXPECT_EQ(attackWith(stance.GetObjectId()), 1);
    SetActive(stance, true);
    EXPECT_EQ(attackWith(other.GetObjectId()), 1) << "while the owner is on, everything counts";
    // The answering skill never sets itself off, even with the owner on; otherwise each cast could
    // lead to the next.
    EXPECT_EQ(attackWith(m_answer.GetObjectId()), 0);
}

TEST_F(SkillAutoCastTest, ItGoesOnWithTheNearestEnemy) {
    const LoadTable beast = {{"Class", "Monster"}, {"characterLife", 50}, {"myFaction", "beasts"}};
    m_world.Record("beast", beast);
    m_world.Record("hunter",
                   {{"Class", "Monster"}, {"characterLife", 50}, {"myFaction", "survivors"}, {"factionBeasts", -100}});
    auto& hunter = m_world.Spawn<Monster>("hunter");
    // The enemies stand at 5, -4 and 8. Seen from the middle, the one at -4 would be nearest, but
    // from the first one it is 9 away and the neighbour only 3. Both are within the radius of 10,
    // so the choice shows that the distance is measured from the enemy that was attacked.
    auto& first = m_world.Spawn<Monster>("beast", TestWorld::kMiddle + Vec3{5, 0, 0});
    m_world.Spawn<Monster>("beast", TestWorld::kMiddle + Vec3{-4, 0, 0});
    auto& neighbour = m_world.Spawn<Monster>("beast", TestWorld::kMiddle + Vec3{8, 0, 0});
    SkillManager& skills = hunter.GetSkillManager();
    skills.SetAsControllingManager();
    skills.ParentIsMonster();
    unsigned masteryId = 0, parentId = 0;
    skills.CreateAndLoadSkill("answer", 1, Skill_Operation::None, masteryId, parentId);
    m_world.Frames(2);

    auto& answer = *ObjectManager::GetObject<TestStrike>(skills.FindSkillId("answer"));
    m_world.Record("rage", {{"triggerType", "AttackEnemy"}, {"targetType", "Enemy"}, {"autoTargetRadius", 10}});
    skills.GetSkillServices()->AddAutoCastController(answer.GetObjectId(), "rage", 0, false);
    // More damage than its 50 life, so the enemy is dead when the attack on it is reported, and
    // the cast has to find another.
    first.SubtractLife(1000, {}, true, false);
    skills.GetSkillServices()->AttackingEnemy(0, first.GetObjectId(), 0, 0, 1);
    m_world.Frame();
    EXPECT_THAT(answer.struck, ElementsAre(neighbour.GetObjectId()));
    EXPECT_EQ(answer.lastEvent, Name("FXCentered"));
}

TEST_F(SkillAutoCastTest, ABarrelIsNobodysAlly) {
    Watch({{"triggerType", "HitByEnemy"}, {"targetType", "Ally"}, {"autoTargetRadius", 10}});
    m_world.Record("barrel", {{"Class", "Destructible"}});
    const Vec3 place = m_fighter.GetCoords().GetRegionPosition();
    // One barrel is nearer than the ally and one is farther away. Neither taking the nearest
    // object nor taking the last one found would give the right answer.
    m_world.Spawn<Entity>("barrel", place + Vec3{2, 0, 0});
    const Character& ally = SpawnFighter(place + Vec3{5, 0, 0});
    m_world.Spawn<Entity>("barrel", place + Vec3{7, 0, 0});
    m_world.Frame();
    m_services.HitByEnemy(7, Style::Melee, 1, false);
    EXPECT_THAT(TakeStruck(), ElementsAre(ally.GetObjectId()));
}

TEST_F(SkillAutoCastTest, APetCastsWhatItsOwnerChooses) {
    m_world.Record("first", {{"triggerType", "CastBuff"}, {"targetType", "Self"}});
    m_world.Record("second", {{"triggerType", "CastDebuf"}, {"targetType", "Self"}});
    const Skill& bite = Learn("bite", {{"Class", "TestStrike"}, {"skillMaxLevel", 5}});
    m_world.Record("wolf", {{"Class", "Monster"}, {"characterLife", 50}});
    auto& wolf = m_world.Spawn<Monster>("wolf");
    m_world.Frames(2);
    SkillManager& skills = wolf.GetSkillManager();
    const auto choose = [&](unsigned reference, const char* controller) {
        m_fighter.AttachPetAutocast(wolf.GetObjectId(), 3, reference, controller);
    };
    // The wolf gets a bite of its own at level 3, the second argument, although its record has no
    // such skill. It is found by the name of the fighter's skill.
    choose(GetReference(bite), "first");
    auto* wolfsBite = ObjectManager::GetObject<TestStrike>(skills.FindSkillId("bite"));
    ASSERT_TRUE(wolfsBite);
    EXPECT_EQ(wolfsBite->GetSkillLevel(), 3);
    // Reports a buff and never a debuff, so the bite answers only while "first" is the chosen
    // controller.
    const auto countCasts = [&] {
        skills.GetSkillServices()->CastingBuff(0);
        m_world.Frame();
        return std::exchange(wolfsBite->struck, {}).size();
    };
    EXPECT_EQ(countCasts(), 1);
    // Choosing again replaces the controller of the same skill instead of adding a second one, so
    // a buff no longer has any effect.
    choose(GetReference(bite), "second");
    EXPECT_EQ(countCasts(), 0) << "it waits for something else now";
    choose(GetReference(bite), "first");
    EXPECT_EQ(countCasts(), 1);
    // With reference 0 no skill is chosen any more, and the bite stops answering.
    choose(0, "");
    EXPECT_EQ(countCasts(), 0);
}

TEST_F(SkillAutoCastTest, ItsRecordSaysHowOften) {
    Watch({{"triggerType", "CastBuff"}, {"targetType", "Self"}, {"chanceToRun", 30}});
    size_t numCasts = 0;
    for (int i = 0; i < 1000; ++i) {
        m_services.CastingBuff(0);
        numCasts += TakeStruck().size();
    }
    // With a chance of 30 % the standard deviation for 1000 tries is about 14.5, so a tolerance of
    // 60 leaves room for roughly four of them.
    EXPECT_NEAR(static_cast<double>(numCasts), 307, 60);
}

TEST_F(SkillAutoCastTest, WhatItHasSwitchedOnStaysOn) {
    m_world.Record("when hit", {{"triggerType", "HitByEnemy"}, {"targetType", "Self"}});
    for (const char* kind : {"Skill_BuffSelfToggled", "Skill_BuffAttackRadiusToggled", "Skill_OnHitBuffSelf"}) {
        const Skill& aura = Learn(kind, {{"Class", kind}, {"skillMaxLevel", 1}});
        m_world.Frames(2);
        m_services.AddAutoCastController(aura.GetObjectId(), "when hit", 0, false);
        // A plain toggle would be off again after the second hit. Checking after each of the four
        // rounds would reveal that.
        for (int i = 0; i < 4; ++i) {
            m_services.HitByEnemy(7, Style::Melee, 1, false);
            m_world.Frames(2);
            EXPECT_TRUE(aura.GetActiveState().active) << kind;
        }
        // The same skill used by the fighter himself does act as a switch, so the one before must
        // have known that it was cast automatically.
        m_fighter.ActivateSkill(GetReference(aura), Name::noName, m_fighter.GetObjectId(), m_fighter.GetCoords());
        m_world.Frame();
        EXPECT_FALSE(aura.GetActiveState().active) << kind << " is switched off by its user";
    }
}

TEST_F(SkillAutoCastTest, AControllerMayGoWhileItCasts) {
    m_world.Record("charm", {{"Class", "TestCharm"}});
    auto& charm = m_world.Make<TestCharm>("charm");
    // The controller is removed while its own cast is asking for the attach point. The first cast
    // must still be finished, and the second hit then finds nobody waiting.
    charm.onAsked = [&] { m_services.RemoveAutoCastController(m_answer.GetObjectId()); };
    Watch({{"triggerType", "HitByEnemy"}, {"targetType", "Enemy"}}, charm.GetObjectId());
    for (int i = 0; i < 2; ++i) {
        // The fighter's own id serves as the enemy, since the target "Enemy" needs an object that
        // exists.
        m_services.HitByEnemy(m_fighter.GetObjectId(), Style::Melee, 1, false);
        EXPECT_EQ(TakeStruck().size(), i == 0 ? 1 : 0);
    }
    EXPECT_EQ(m_answer.lastEvent, Name("Charm"));
    EXPECT_FALSE(m_services.IsAlreadyRegistered(charm.GetObjectId(), m_answer.GetObjectId()));
}

// The parent skills differ; the answer comes for each of them.
TEST_F(SkillAutoCastTest, AModifierActsForAllSkillsThatItChanges) {
    m_world.Record("rage", {{"triggerType", "AttackEnemy"}, {"targetType", "Self"}});
    m_world.Record("spark", {{"Class", "TestStrike"}, {"skillMaxLevel", 1}});
    for (const char* name : {"first", "second"}) m_world.Record(name, {{"Class", "Skill"}, {"skillMaxLevel", 1}});
    m_world.Record("modifier", {{"Class", "Skill_Modifier"}, {"skillMaxLevel", 1}});
    unsigned masteryId = 0, parentId = 0;
    // The order matters: "modifier" is created right after each of the skills that it changes, and
    // both ids are handed on from call to call.
    for (const char* name : {"first", "modifier", "second", "modifier"})
        m_skills.CreateAndLoadSkill(name, 1, Skill_Operation::None, masteryId, parentId);
    Get("modifier").SetAutocastSkill(&m_answer, "rage", false);
    m_skills.RegisterAutoCastSkill(&Get("modifier"), &m_answer, "rage", false);
    m_world.Frames(2);
    for (const char* name : {"first", "second"}) {
        // The attack names the changed skill and not the modifier, so the services have to find
        // their way from one to the other. This must work for both parents, not just for the last.
        m_services.AttackingEnemy(Get(name).GetObjectId(), 0, 0, 0, 1);
        EXPECT_EQ(TakeStruck().size(), 1) << name;
    }
}

TEST_F(SkillAutoCastTest, ADevotionSkillAnswersOnlyTheSkillToWhichItWasBoundLast) {
    m_world.Record("rage", {{"triggerType", "AttackEnemy"}, {"targetType", "Self"}});
    m_answer.SetSkillOperation(Skill_Operation::Effect);
    for (const char* name : {"first", "second"}) {
        Skill& skill = Learn(name, {{"Class", "Skill"}, {"skillMaxLevel", 1}});
        skill.SetAutocastSkill(&m_answer, "rage", /*quiet=*/false);
        // The new parent is set after each link, so in the second round the answer moves from
        // "first" to "second" and "first" loses its link.
        m_answer.SetDevotionParent(skill.GetObjectId());
    }
    EXPECT_FALSE(Get("first").HasAutocastSkill());
    // Taking the level from the former parent must not remove the controller that now belongs to
    // "second".
    Get("first").DecrementSkillLevel();
    m_services.AttackingEnemy(Get("second").GetObjectId(), 0, 0, 0, 1);
    EXPECT_EQ(TakeStruck().size(), 1);
}

TEST_F(SkillAutoCastTest, WhatOnlyCastsItselfHasANumberOfItsOwn) {
    m_world.Record("rage", {{"triggerType", "CastBuff"}, {"targetType", "Self"}});
    m_world.Record("spark", {{"Class", "TestStrike"}, {"skillMaxLevel", 1}});
    Skill& owner =
        Learn("owner",
              {{"Class", "Skill"}, {"skillMaxLevel", 3}, {"autoCastSkill", "spark"}, {"autoCastController", "rage"}});
    // The cast relies on the record above, which makes "spark" a TestStrike.
    auto& spark = static_cast<TestStrike&>(*owner.GetAutoCastSkill());
    EXPECT_EQ(GetReference(spark), 8192);
    m_world.Frames(2);
    m_services.CastingBuff(0);
    m_world.Frame();
    EXPECT_EQ(spark.struck.size(), 1);
    // With its level gone, the owner takes the skill that came with it along: "spark" loses its
    // number and leaves the active list.
    owner.DecrementSkillLevel();
    EXPECT_EQ(GetReference(spark), kNoSkillReference);
    EXPECT_FALSE(m_skills.IsOnActiveList(&spark));
}

TEST_F(SkillAutoCastTest, OnAClientALinkComesBackWithItsSkillButNotWhatARecordCasts) {
    // Set before anything is linked, so that all the links below are made on a client.
    gGameEngine->SetAsNetworkClient();
    m_world.Record("rage", {{"triggerType", "CastBuff"}, {"targetType", "Self"}});
    m_world.Record("spark", {{"Class", "TestStrike"}, {"skillMaxLevel", 1}});
    Skill& linked = Learn("linked", {{"Class", "Skill"}, {"skillMaxLevel", 1}});
    linked.SetAutocastSkill(&m_answer, "rage", false);
    linked.DecrementSkillLevel();
    EXPECT_FALSE(m_services.IsAlreadyRegistered(linked.GetObjectId(), m_answer.GetObjectId()));
    // SetAutocastSkill isn't called again. The skill remembers its link while it has no level and
    // registers it anew once it gets one.
    linked.IncrementSkillLevel(1);
    m_world.Frames(2);
    m_services.CastingBuff(0);
    EXPECT_EQ(TakeStruck().size(), 1);

    const Skill& owner =
        Learn("owner",
              {{"Class", "Skill"}, {"skillMaxLevel", 1}, {"autoCastSkill", "spark"}, {"autoCastController", "rage"}});
    // The skill named in the owner's record does exist here, but on a client no controller is
    // registered for it.
    EXPECT_FALSE(m_services.IsAlreadyRegistered(owner.GetObjectId(), owner.GetAutoCastSkill()->GetObjectId()));
}

}  // namespace
}  // namespace GAME
