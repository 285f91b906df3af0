// What the commands do, run here and received from another machine, and which of them a client may send.
#include <functional>
#include <map>
#include <sstream>

#include "engine/objects/Name.h"
#include "game/character/CharacterMovementManager.h"
#include "game/character/controller/ControllerAIStateT.h"
#include "game/combat/CombatTypes.h"
#include "game/factions/FactionPack.h"
#include "game/items/ItemRelic.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/monsters/Monster.h"
#include "game/network/commands/CharacterCommands.h"
#include "game/network/commands/CraftingCommands.h"
#include "game/network/commands/FixedItemCommands.h"
#include "game/network/commands/ItemCommands.h"
#include "game/network/commands/PetCommands.h"
#include "game/network/commands/SkillCommands.h"
#include "game/skills/activated/SkillActivated.h"
#include "game/skills/manager/SkillManager.h"
#include "game/world/FixedItemContainer.h"
#include "tests/network/CommandScene.h"

namespace GAME {
namespace {

// The calls that reached the witnesses below, with their arguments.
std::string gCalls;

// The form for plain values: a blank and the value, with flags as 1 and 0. The overloads below
// serve places and lists.
void Print(std::ostream& out, const auto& value) { out << ' ' << value; }
// A place is reduced to its x, which is enough because Stage::At varies nothing else: At(5) prints
// as "@5".
void Print(std::ostream& out, const WorldVec3& place) { out << " @" << place.GetRegionPosition().x; }
// Needed although coordinates convert to a place, since the generic overload would otherwise be
// the closer match.
void Print(std::ostream& out, const WorldCoords& place) { Print(out, static_cast<const WorldVec3&>(place)); }
// Each element goes through Print again, so lists of ids and lists of places both work: {11, 12}
// becomes "[ 11 12 ]".
template <class T>
void Print(std::ostream& out, const std::vector<T>& list) {
    out << " [";
    for (const T& item : list) Print(out, item);
    out << " ]";
}

// Appends to what is there, so a command that wrongly calls twice shows both calls. The arguments
// are printed from left to right in the order given.
void NoteCall(const char* operation, const auto&... arguments) {
    std::ostringstream out;
    (Print(out, arguments), ...);
    gCalls += operation + out.str();
}

}  // namespace

// Stands in for a real skill and writes down what a command passes to it. Except for state updates
// it does nothing else, so the noted call is the effect that the tests look for. Registration lets
// a record name it as its Class, as "trick" does.
class WitnessSkill : public SkillActivated {
    GAME_CLASS(WitnessSkill)
public:
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo& attack) override {
        // The flags end the note in this order: "1 0 1" is a melee hit that was not fumbled and is
        // a follow-up.
        NoteCall("hit", targets, attack.origin, attack.weapon1, attack.weapon2, attack.seed, attack.melee,
                 attack.fumbled, attack.followUp);
    }
    void CreateProjectile(Character&, const WorldCoords& origin, unsigned targetId, const WorldVec3& point,
                          unsigned rightId, unsigned leftId, unsigned projectileId, unsigned seed) override {
        // The weapons are noted first, ahead of the origin, as in the arguments of the commands.
        // The expected texts in the table rely on this order.
        NoteCall("shoot", rightId, leftId, origin, targetId, point, projectileId, seed);
    }
    void SkillSpawnObject(Character&, const WorldCoords& origin, unsigned targetId,
                          const std::vector<WorldCoords>& places, const std::vector<unsigned>& ids, unsigned rightId,
                          unsigned leftId, unsigned seed) override {
        NoteCall("spawn", rightId, leftId, origin, targetId, places, ids, seed);
    }
    // Unlike the other overrides this one passes the state on, so the skill really takes the level
    // that it is sent.
    void ReceiveStateUpdate(const SkillState& state, bool force) override {
        NoteCall("state", state.level, state.enabled, state.devotionLevel, state.devotionExperience);
        SkillActivated::ReceiveStateUpdate(state, force);
    }
    void ReceiveActiveUpdate(Character&, const SkillActiveState& state, bool) override {
        NoteCall("active", state.subLevel, state.active, state.transition);
    }
    // The hit iteration is not an argument but is read from the skill, so the note also shows what
    // it was set to before this call.
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override {
        NoteCall("activate", event.GetText(), targetId, target, GetHitIteration());
    }
};
REGISTER_CLASS(WitnessSkill, SkillActivated)

class WitnessController : public ControllerAI {
    GAME_CLASS(WitnessController)
public:
    // The only state of the controller. Its updates are empty, so the pet starts nothing by
    // itself, and a noted attack or move has come from a request.
    struct State final : ControllerAIStateT<WitnessController, Character> {
        using ControllerAIStateT::ControllerAIStateT;
        void OnBegin() override {}
        void OnEnd() override {}
        void OnUpdate(int) override {}
        void RequestAttack(unsigned, unsigned targetId) override { NoteCall("attack", targetId); }
        void RequestMove(unsigned, const WorldVec3& place) override { NoteCall("move", place); }
    };
    // The name has to be the one that InitializeStates sets.
    void RegisterStates() override { AddState("Idle", new State(this)); }
    void RegisterTemporaryStates() override {}
    void InitializeStates() override { SetState("Idle"); }
    // The death is noted but not carried out, so the pet is still there to be observed after it
    // has been released.
    void KillMe(bool overkilled) override { NoteCall("die", overkilled); }
};
REGISTER_CLASS(WitnessController, ControllerAI)

class WitnessPet : public Monster {
    GAME_CLASS(WitnessPet)
public:
    // Noted as a number, so Fire appears as 6 in the table.
    void StartDamageEffect(CombatAttributeType type) override { NoteCall("start effect", static_cast<int>(type)); }
    void StopDamageEffect(CombatAttributeType type) override { NoteCall("stop effect", static_cast<int>(type)); }
};
REGISTER_CLASS(WitnessPet, Monster)

class WitnessFixedItem : public FixedItem {
    GAME_CLASS(WitnessFixedItem)
public:
    // The new state is noted but not stored, so the lever stays as it was. Whether the change is
    // instant is no field of the command; the table expects 0 there.
    void SetFixedItemState(FixedItem_State state, unsigned userId, bool instant, bool sound) override {
        NoteCall("become", static_cast<int>(state), userId, instant, sound);
    }
    // This note and the one below differ only in their first word, which tells the two target
    // commands apart.
    void UseOnTarget(unsigned userId, const std::vector<unsigned>& ids) override { NoteCall("bonus", userId, ids); }
    void UseSkillOnTargets(unsigned userId, const std::vector<unsigned>& ids) override {
        NoteCall("skill", userId, ids);
    }
};
REGISTER_CLASS(WitnessFixedItem, FixedItem)

namespace {

// The hero with a skill, a pet and something to use.
struct Stage : CommandScene {
    // Builds on the finished CommandScene, whose constructor has run by now. The records have to
    // come before anything that is made from them, and "orders" and "trick" are named by classes
    // registered above.
    Stage() {
        world.Record("first", {{"Class", "Skill"}});
        world.Record("trick", {{"Class", "WitnessSkill"}, {"skillMaxLevel", 9}, {"skillManaCost", 7}});
        world.Record("blessing", {{"Class", "SkillBuff"}, {"skillMaxLevel", 9}});
        world.Record("orders", {{"Class", "WitnessController"}});
        world.Record("pet", {{"Class", "WitnessPet"}, {"characterLife", 10}, {"controller", "orders"}});
        world.Record("lever", {{"Class", "WitnessFixedItem"}});
        world.Record("shrine", {{"Class", "StaticShrine"}});
        unsigned masteryId = 0, parentId = 0;
        SkillManager& skills = hero.GetSkillManager();
        for (const char* name : {"first", "trick"})  // reference 0 means "none" to a pet
            skills.CreateAndLoadSkill(name, 1, Skill_Operation::Skill, masteryId, parentId);
        // Commands name a skill by this reference number and not by its object id, so it is looked
        // up once and kept.
        skill = skills.GetSkillReferenceNumber(skills.FindSkillId("trick"));
        // Asked for as a Monster, but the record's Class makes it a WitnessPet.
        pet = &world.Spawn<Monster>("pet");
        petId = pet->GetObjectId();
        // Makes the hero the pet's leader. The tests on clients depend on it: a second monster
        // from the same record that never joins counts as a stranger.
        pet->JoinMe(heroId, -1, /*showBanner=*/false, /*suppressRegistration=*/true);
        leverId = world.Spawn<FixedItem>("lever").GetObjectId();
        shrineId = world.Spawn<StaticShrine>("shrine").GetObjectId();
        world.Frames(3);
    }

    // Places differ in x alone, since that is what Print shows of them.
    WorldCoords At(float x) const { return WorldCoords(world.At(x, 0)); }
    // The item lies in the world and belongs to nobody, in contrast to one from Hold or Pack.
    unsigned Lay(const std::string& record) { return world.Spawn<Item>(record).GetObjectId(); }

    // All that a command of the table below changes.
    std::map<std::string, std::string> Observe() {
        // Cuts off fractions, so a change of less than one can go unnoticed.
        const auto number = [](auto value) { return std::to_string(static_cast<int>(value)); };
        const auto base = [&](CharAttributeType type) { return number(hero.GetBaseCharAttribute(type)); };
        return {
            {"strength", base(CharAttributeType{1})},
            {"dexterity", base(CharAttributeType{2})},
            {"intelligence", base(CharAttributeType{3})},
            {"life", base(CharAttributeType{4})},
            {"mana", base(CharAttributeType{5})},
            {"mana spent", number(hero.GetManaLimit() - hero.GetCurrentMana())},
            {"money", number(hero.GetCurrentMoney())},
            {"carried", ListCarried()},
            {"worn", List(hero.GetAttachedItems())},
            {"blessed",
             number(hero.GetSkillManager().FindSkillId("blessing") != 0 || hero.IsSkillBuffActive("blessing"))},
            {"pet dazed",
             number(pet->GetActionState() == ActionState::Stun || pet->GetActionState() == ActionState::Sleep)},
            {"pet held", number(pet->IsImmobilized())},
            {"pet navigates", number(pet->GetMovementManager().IsRegistered())},
            {"pet visible", number(pet->IsVisible())},
            {"pet angers", number(pet->CausesAnger())},
            {"pet invincible", number(pet->IsInvincible())},
            {"hero's faction", number(hero.GetFaction())},
            {"pet's trick", number(pet->GetSkillManager().FindSkillId("trick") != 0)},
            {"shrine", number(ObjectManager::GetObject<StaticShrine>(shrineId)->GetState())},
            {"move done", moves.empty() ? "" : moves.back().idTag},
            {"animation done", animations.empty() ? "" : animations.back().idTag},
            {"unknown sounds", number(world.CountLogged("invalid Net Sound"))},
            {"call", std::exchange(gCalls, {})},
        };
    }

    // Such as "money: 990; worn: ring".
    std::string GetChangesBy(const std::function<void()>& act) {
        // Calls noted during the preparation of a case must go. Otherwise they would stand in the
        // first state, and an action without any call would be reported as a change to an empty
        // "call".
        gCalls.clear();
        const auto before = Observe();
        act();
        std::string changes;
        // Both states have the same names, so at() finds each one. What is reported is the new
        // value alone: money going from 1000 to 990 gives "money: 990".
        for (const auto& [what, value] : Observe()) {
            if (value != before.at(what)) changes += (changes.empty() ? "" : "; ") + what + ": " + value;
        }
        return changes;
    }

    // Whether the server takes it from the client whose player is the hero.
    bool IsTakenFromClient(ActorConfigCommand&& command) {
        // Unlike Receive, which sends to this machine, this hands the bytes over as a message from
        // host 0, so the rules for clients apply.
        const std::unique_ptr<NetPacket> packet(command.GetNetPacket());
        const auto size = static_cast<int>(packet->PrepareOutBuffer());
        // The verdict is read from the log, where a "Dropped" left by an earlier command would
        // count against this one.
        world.ClearLogs();
        GetConnections().HandleMessage(0, packet->GetHeader()->type, packet->GetOutBuffer(), size);
        // True means just that the command was let in. It may still do nothing, for instance
        // because an id in it is 0.
        return !world.HasLogged("Dropped");
    }

    unsigned skill, petId, leverId, shrineId;
    Monster* pet;
    // Refers to a list that the world fills. It is set up before the constructor's body runs, so
    // events from the very start are caught.
    std::vector<GameEvent_QuestMoveCompleted>& moves = world.Capture<GameEvent_QuestMoveCompleted>();
    std::vector<GameEvent_QuestAnimationCompleted>& animations = world.Capture<GameEvent_QuestAnimationCompleted>();
};

// One row of the table: the source text that names it when it fails, a function that prepares a
// stage and makes the command, and the changes expected from it. The command is returned as a raw
// pointer that the caller has to own.
struct CommandCase {
    const char* text;
    ActorConfigCommand* (*make)(Stage&);
    const char* changes;
};

// The command may follow what has to happen before it, behind a comma.
#define DOES(changes, ...)                                                                  \
    CommandCase {                                                                           \
#__VA_ARGS__, [](Stage & s) -> ActorConfigCommand* { return __VA_ARGS__; }, changes \
    }

// Leaves the ring worn and no longer carried, which is why detaching it is expected to change
// both: "carried: ring; worn: ".
unsigned Wear(Stage& s) {
    const unsigned ringId = s.Hold({.baseName = "ring"});
    s.hero.AttachItemAction(ringId, EquipLocations::Finger);
    return ringId;
}

// What stands before a comma, or makes an argument, is done before the first state is taken and is
// no part of the changes. A skill's 7 mana are spent at hit iteration 1 and not at 2. Spawning
// pairs places with ids and drops the surplus: two places and three ids give two objects. Recovery
// costs 0.255 of the ring's 100, cut to 25, which leaves 975. Releasing a stun does not wake a
// sleeper, so that row expects no change.
const CommandCase kCommandCases[] = {
    DOES("carried: ; worn: ring",
         new AttachItemConfigCmd(s.heroId, s.Hold({.baseName = "ring"}), EquipLocations::Finger)),
    DOES("carried: ring; worn: ", new DetachItemConfigCmd(s.heroId, Wear(s))),
    DOES("carried: herb x2",
         new UseItemConfigCmd(s.heroId, s.Pack({.baseName = "herb", .stackSize = 3}), ItemSource::Inventory, false)),
    DOES("carried: ", new UseItemConfigCmd(s.heroId, s.Pack({.baseName = "herb"}), ItemSource::Inventory, true)),
    DOES("worn: ", new UseItemConfigCmd(s.heroId, Wear(s), ItemSource::PrivateStash, true)),
    DOES("carried: ring+claw", new UseItemOnConfigCmd(s.heroId, s.Pack({.baseName = "claw"}), {},
                                                      s.Hold({.baseName = "ring"}), ItemSource::Inventory, 0)),
    DOES("carried: ring+claw", new UseItemOnConfigCmd(s.heroId, 900, {.itemId = 900, .baseName = "claw"},
                                                      s.Hold({.baseName = "ring"}), ItemSource::PrivateStash, 0)),
    DOES("carried: herb", new CharPickUpConfigCmd(s.heroId, s.Lay("herb"))),
    DOES("carried: herb", new AddInventoryItemConfigCmd(s.heroId, s.world.Make<Item>("herb").GetObjectId())),
    DOES("worn: ", new RemoveInventoryItemConfigCmd(s.heroId, Wear(s))),

    DOES("strength: 51", new IncrementBaseStrengthConfigCmd(s.heroId)),
    DOES("strength: 49", new DecrementBaseStrengthConfigCmd(s.heroId)),
    DOES("dexterity: 52", new IncrementBaseDexterityConfigCmd(s.heroId)),
    DOES("dexterity: 48", new DecrementBaseDexterityConfigCmd(s.heroId)),
    DOES("intelligence: 53", new IncrementBaseIntelligenceConfigCmd(s.heroId)),
    DOES("intelligence: 47", new DecrementBaseIntelligenceConfigCmd(s.heroId)),
    DOES("life: 54", new IncrementBaseLifeConfigCmd(s.heroId)),
    DOES("life: 75", new IncrementBaseLifeConfigCmd(s.heroId, 25)),
    DOES("life: 46", new DecrementBaseLifeConfigCmd(s.heroId)),
    DOES("mana: 55", new IncrementBaseManaConfigCmd(s.heroId)),
    DOES("mana: 75", new IncrementBaseManaConfigCmd(s.heroId, 25)),
    DOES("mana: 45", new DecrementBaseManaConfigCmd(s.heroId)),

    DOES("pet held: 0", s.pet->ExecuteTrap(), new ReleaseTrapConfigCmd(s.petId)),
    DOES("pet dazed: 0", s.pet->ExecuteStun(), new ReleaseStunConfigCmd(s.petId)),
    DOES("", s.pet->ExecuteSleep(), new ReleaseStunConfigCmd(s.petId)),
    DOES("pet navigates: 1", s.pet->ExecuteKnockdown(), new ReleaseKnockdownConfigCmd(s.petId)),
    DOES("pet dazed: 0", s.pet->ExecuteSleep(), new ReleaseSleepConfigCmd(s.petId)),
    DOES("pet held: 0", s.pet->ExecuteImmobilize(), new ReleaseImmobilizeConfigCmd(s.petId)),

    DOES("call: hit [ 11 12 ] @5 13 14 15 1 0 1; mana spent: 7",
         new SkillTargetResultConfigCmd(s.heroId, s.skill, {11, 12}, {s.At(5), 13, 14, 15, true, false, false, true},
                                        1)),
    DOES("call: hit [ 11 ] @5 0 0 0 0 1 0",
         new SkillTargetResultConfigCmd(s.heroId, s.skill, {11}, {.origin = s.At(5), .fumbled = true}, 2)),
    DOES("call: shoot 11 12 @5 13 @6 14 15; mana spent: 7",
         new CreateProjectileConfigCmd(s.heroId, s.skill, 11, 12, s.At(5), 13, s.At(6), 14, 15, 1)),
    DOES("call: spawn 11 12 @5 13 [ @6 @7 ] [ 14 15 ] 17",
         new SpawnObjectConfigCmd(s.heroId, s.skill, 11, 12, s.At(5), 13, {s.At(6), s.At(7)}, {14, 15, 16}, 17)),
    DOES("call: spawn 0 0 @5 0 [ @6 ] [ 14 ] 0",
         new SpawnObjectConfigCmd(s.heroId, s.skill, 0, 0, s.At(5), 0, {s.At(6), s.At(7)}, {14}, 0)),
    DOES("call: state 2 1 3 4",
         new SkillStateUpdateConfigCmd(s.heroId, s.skill,
                                       {.level = 2, .enabled = true, .devotionLevel = 3, .devotionExperience = 4})),
    DOES("call: active 2 1 0", new SkillActiveStateUpdateConfigCmd(s.heroId, s.skill, {.subLevel = 2, .active = true})),
    DOES("blessed: 1", new CreateRemoveSkillBuffConfigCmd(s.heroId, {.buffName = "blessing", .level = 1}, true)),
    DOES("blessed: 0", s.hero.CreateRemoveSkillBuff({.buffName = "blessing", .level = 1}),
         new CreateRemoveSkillBuffConfigCmd(s.heroId, {.buffName = "blessing"}, true)),
    DOES("call: activate End 11 @5 1",
         new ActivateSkillConfigCmd(s.heroId, s.skill, 11, s.At(5), Name("End").GetText())),
    DOES("pet's trick: 1", new AttachPetAutocastConfigCmd(s.heroId, s.petId, 2, s.skill, "")),
    DOES("call: die 1", new ReleasePetConfigCmd(s.heroId, s.petId)),
    DOES("call: attack 11", new RequestAllyAttackConfigCmd(s.petId, s.heroId, 11)),
    DOES("call: move @5", new RequestAllyMoveConfigCmd(s.petId, s.heroId, s.At(5))),

    DOES("carried: herb; money: 990",
         new CreateArtifactConfigCmd(s.heroId, {.itemId = 900, .itemName = "herb", .cost = 10})),
    DOES("carried: claw; money: 975",
         new EnchanterRecoveryConfigCmd(s.heroId, s.Hold({.baseName = "ring", .relicName = "claw", .var1 = 1}), 900,
                                        true, false)),
    DOES("carried: ore, salt; money: 990",
         new EnchanterDismantleConfigCmd(s.heroId, s.world.Make<Item>("ore").GetObjectId(), 1,
                                         s.world.Make<Item>("salt").GetObjectId(), 10)),
    DOES("carried: claw; money: 990", s.Pack({.baseName = "aether"}),
         new EnchanterTinkerConfigCmd(s.heroId, s.Hold({.baseName = "claw"}), "", 10)),

    DOES("carried: ore x2", s.Pack({.baseName = "ore", .stackSize = 3}), s.Pack({.baseName = "salt"}),
         new CleanseShrineConfigCmd(s.heroId, {s.shrineId, {"ore", "herb", "salt"}})),
    DOES("", s.Pack({.baseName = "ore"}), new CleanseShrineConfigCmd(s.heroId, {s.leverId, {"ore"}})),
    DOES("shrine: 2", new StaticShrineStateChangeConfigCmd(s.shrineId, StaticShrine_State::Guarded)),
    DOES("call: become 3 11 0 1", new FixedItemStateChangeConfigCmd(s.leverId, FixedItem_State::Open, 11, true)),
    DOES("call: bonus 11 [ 12 13 ]", new FixedItemTargetConfigCmd(s.leverId, 11, {12, 13})),
    DOES("call: skill 11 [ 12 13 ]", new FixedItemSkillTargetConfigCmd(s.leverId, 11, {12, 13})),

    DOES("unknown sounds: 1", new PlaySoundConfigCmd(s.heroId, 99)),
    DOES("pet visible: 0", new ShowCharacterConfigCmd(s.petId, false)),
    DOES("call: start effect 6", new StartStopDamageEffectConfigCmd(s.petId, true, CombatAttributeType::Fire)),
    DOES("call: stop effect 5", new StartStopDamageEffectConfigCmd(s.petId, false, CombatAttributeType::Cold)),
    DOES("pet angers: 0", new SetCausesAngerConfigCmd(s.petId, false)),
    DOES("pet invincible: 1", new SetInvincibleConfigCmd(s.petId, true)),
    DOES("hero's faction: 5", new SetFactionConfigCmd(s.heroId, FactionType::Beasts)),
    DOES("move done: go", new QuestMoveCompletedConfigCmd("go", s.petId)),
    DOES("animation done: bow", new QuestAnimationCompletedConfigCmd("bow", s.petId)),
};

TEST(Commands, DoTheSameHereAndWhereTheirPacketArrives) {
    for (const CommandCase& c : kCommandCases) {
        for (const bool isReceived : {false, true}) {
            // A new stage for each run, since many commands change the hero or the pet and the
            // expected numbers count from fresh values, such as 50 for strength.
            Stage s;
            // Runs the preparation too, so it has to come before GetChangesBy. Declared after the
            // stage, the command is also destroyed before it.
            const std::unique_ptr<ActorConfigCommand> command(c.make(s));
            // Executing uses the command's own fields, while receiving rebuilds them from the
            // packet. A field that is lost or misread on the way makes the second run differ from
            // the first.
            const auto run = [&] { isReceived ? s.Receive(std::move(*command)) : command->Execute(); };
            EXPECT_EQ(s.GetChangesBy(run), c.changes) << c.text << (isReceived ? ", received" : "");
            s.world.ClearLogs();
        }
    }
}

TEST(Commands, WithImpossibleValuesDoNothingOnArrival) {
    // Three kinds of values: enumerators outside their range, such as 14 for a place to wear
    // something; ids of the wrong kind, as the pet where an item is expected; and quantities such
    // as 1001 or the largest unsigned number. Each row is otherwise complete, so the bad value
    // alone has to stop it.
    const CommandCase cases[] = {
        DOES("", new AttachItemConfigCmd(s.heroId, s.Hold({.baseName = "ring"}), EquipLocations{14})),
        DOES("", new UseItemConfigCmd(s.heroId, s.Pack({.baseName = "herb"}), ItemSource{6}, true)),
        DOES("", new UseItemOnConfigCmd(s.heroId, s.Pack({.baseName = "claw"}), {}, s.Hold({.baseName = "ring"}),
                                        ItemSource{-1}, 0)),
        DOES("", new FixedItemStateChangeConfigCmd(s.leverId, FixedItem_State{14}, 0, true)),
        DOES("", new StaticShrineStateChangeConfigCmd(s.shrineId, StaticShrine_State{7})),
        DOES("", new StartStopDamageEffectConfigCmd(s.petId, true, CombatAttributeType{64})),
        DOES("", new SetFactionConfigCmd(s.heroId, FactionType{22})),
        DOES("", new AddInventoryItemConfigCmd(s.heroId, s.petId)),
        DOES("", new RemoveInventoryItemConfigCmd(s.heroId, s.petId)),
        DOES("", new CreateArtifactConfigCmd(s.heroId, {.itemId = 900, .itemQuantity = 1001, .itemName = "herb"})),
        DOES("", new EnchanterDismantleConfigCmd(s.heroId, s.world.Make<Item>("ore").GetObjectId(), ~0u, 0, 10)),
    };
    for (const CommandCase& c : cases) {
        Stage s;
        const std::unique_ptr<ActorConfigCommand> command(c.make(s));
        EXPECT_EQ(s.GetChangesBy([&] { s.Receive(std::move(*command)); }), "") << c.text;
        // Two rows give the pet's id as an item. No change in the bags would not show whether the
        // pet itself had been removed as one.
        EXPECT_NE(ObjectManager::GetObject(s.petId), nullptr) << c.text;
        s.world.ClearLogs();
    }
}

TEST(Commands, FromAPacketMakeNoNewNames) {
    Stage s;
    // The text was never made a Name here, in contrast to the table, where Name("End") registers
    // it before the command is sent.
    const auto activate = [&] { s.Receive(ActivateSkillConfigCmd(s.heroId, s.skill, 11, s.At(5), "Unheard of")); };
    // The unknown text arrives as an empty name, which leaves two blanks in a row. The skill is
    // still activated.
    EXPECT_EQ(s.GetChangesBy(activate), "call: activate  11 @5 1");
    EXPECT_TRUE(Name::Find("Unheard of").IsEmpty());
}

TEST(Commands, ThatRepeatAnAutomaticCastSwitchNothingOff) {
    Stage s;
    s.world.Record("aura", {{"Class", "Skill_BuffSelfToggled"}, {"skillMaxLevel", 1}});
    SkillManager& skills = s.hero.GetSkillManager();
    unsigned masteryId = 0, parentId = 0;
    skills.CreateAndLoadSkill("aura", 1, Skill_Operation::Skill, masteryId, parentId);
    const auto* aura = ObjectManager::GetObject<Skill>(skills.FindSkillId("aura"));
    // The skill gets its reference from the manager, as a sender would name it in the packet.
    const unsigned reference = skills.GetSkillReferenceNumber(aura->GetObjectId());
    // The aura is a toggle, so a second activation by hand would switch it off. Sent as a command
    // the second order has to leave it on, and the check after each pass tells which order failed.
    for (int i = 0; i < 2; ++i) {
        s.Receive(ActivateSkillConfigCmd(s.heroId, reference, s.heroId, s.At(5), "End"));
        s.world.Frames(2);
        EXPECT_TRUE(aura->GetActiveState().active) << "order " << i;
    }
}

TEST(Commands, BringTheItemsThatTheReceiverLacks) {
    Stage s;
    Item::CreateItem({.itemId = 900, .baseName = "ring", .seed = 7, .relicName = "claw", .var1 = 2});
    // The packet has to be made while the item exists, because its record is read at this moment.
    // Only then is the item destroyed, so the receiver has nothing but the packet to build it
    // from.
    const std::unique_ptr<NetPacket> packet(AddInventoryItemConfigCmd(s.heroId, 900).GetNetPacket());
    ObjectManager::DestroyObject(900u);
    GetConnections().SendToHost(packet.get(), 0);
    // Exactly one item, under the sender's id: both machines must mean the same thing by 900 in
    // later commands.
    ASSERT_THAT(s.hero.GetInventory().GetInventoryItems(), testing::ElementsAre(900));
    EXPECT_EQ(s.ListCarried(), "ring+claw");
    // The seed is checked by itself, since the list shows names alone.
    EXPECT_EQ(ObjectManager::GetObject<Item>(900)->GetRecord().seed, 7u);

    // The rest of a stack stays in the stash of the machine that sent the command.
    const ItemReplicaInfo stack{.itemId = 901, .baseName = "claw", .var1 = 3, .stackSize = 4};
    // Item 901 is unknown here and comes with the command. One claw of the stack of four goes into
    // the new ring.
    s.Receive(UseItemOnConfigCmd(s.heroId, 901, stack, s.Hold({.baseName = "ring"}), ItemSource::PrivateStash, 0));
    EXPECT_EQ(s.ListCarried(), "ring+claw, ring+claw");
    // The item made for the use is gone again, so the remaining three are not doubled on this
    // side.
    EXPECT_EQ(ObjectManager::GetObject(901), nullptr);

    // Here the record is empty and 902 exists nowhere, so there is nothing to build the item from.
    // The command logs this and ends.
    s.Receive(UseItemOnConfigCmd(s.heroId, 902, {}, 900, ItemSource::Inventory, 0));
    EXPECT_TRUE(s.world.HasLogged("UseItemOnConfigCmd tried to use unknown item!"));
}

TEST(Commands, AnItemIsPickedUpOnce) {
    Stage s;
    Player& rival = s.world.Spawn<Player>("hero");
    const unsigned herbId = s.Lay("herb");
    // Asked for twice before a frame has passed, so the second request comes while the first may
    // still be waiting. The rival's command joins them, and one of the three may succeed.
    s.GetController().PickupItem(herbId);
    s.GetController().PickupItem(herbId);
    rival.Enqueue(new CharPickUpConfigCmd(rival.GetObjectId(), herbId));
    s.world.Frames(2);
    // A second success would show here as another herb or a larger stack.
    EXPECT_EQ(s.ListCarried(), "herb");
    EXPECT_FALSE(rival.HasItem("herb"));
    EXPECT_FALSE(ObjectManager::GetObject<Item>(herbId)->IsInWorld());
    // The mark stays off once the herb is taken, which is what turns later requests away.
    EXPECT_FALSE(ObjectManager::GetObject<Item>(herbId)->IsPickupOk());
}

TEST(Commands, SomeItemsAreNotPickedUp) {
    Stage s;
    s.world.Record("junk", {{"Class", "OneShot"}, {"bitmap", "small.tex"}, {"itemClassification", "Broken"}});
    s.world.Record("key", {{"Class", "OneShot"}, {"bitmap", "small.tex"}, {"cannotPickUpMultiple", true}});
    // The broken item is refused, and so is the second key, because its record forbids having more
    // than one. Of three items laid out one is carried.
    for (const char* record : {"junk", "key", "key"}) s.GetController().PickupItem(s.Lay(record));
    s.world.Frames(2);
    EXPECT_EQ(s.ListCarried(), "key");

    // The main player waits for the authority's word; of the others this machine hears only what was granted.
    Item& herb = s.world.Spawn<Item>("herb");
    // Stands for an item that somebody has already been granted. The main player's command must
    // leave it lying, while the same command for another player goes through.
    herb.SetPickupOk(false);
    CharPickUpConfigCmd(s.heroId, herb.GetObjectId()).Execute();
    EXPECT_TRUE(herb.IsInWorld());
    Player& other = s.world.Spawn<Player>("hero");
    CharPickUpConfigCmd(other.GetObjectId(), herb.GetObjectId()).Execute();
    EXPECT_TRUE(other.HasItem("herb"));
}

// The client of this test is host 0.
constexpr unsigned kForeignId = 3u << 28 | 900;

// Makes a ring that exists on this machine but belongs to the pet. It is taken out of the hero's
// inventory before the pet gets it, so that no trace of ownership by the hero is left. With isWorn
// it is then attached to the pet as well.
unsigned GiveToPet(Stage& s, bool isWorn) {
    const unsigned ringId = s.Hold({.baseName = "ring"});
    s.hero.GetInventory().RemoveItemFromInventory(ringId);
    s.pet->GetInventory().AddItemToInventory(ringId, /*quiet=*/true);
    if (isWorn) s.pet->AttachItemAction(ringId, EquipLocations::Finger);
    return ringId;
}

TEST(Commands, AClientHandlesOnlyItemsThatAreItsOwn) {
    // Each function puts the given id into one field of a command for the hero and leaves the
    // other ids at 0, so the verdict depends on that field. The commands that name two items
    // appear twice, once for each field.
    const std::function<bool(Stage&, unsigned)> commands[] = {
        [](Stage& s, unsigned id) {
            return s.IsTakenFromClient(AttachItemConfigCmd(s.heroId, id, EquipLocations::Neck));
        },
        [](Stage& s, unsigned id) { return s.IsTakenFromClient(DetachItemConfigCmd(s.heroId, id)); },
        [](Stage& s, unsigned id) { return s.IsTakenFromClient(UseItemConfigCmd(s.heroId, id, {}, true)); },
        [](Stage& s, unsigned id) { return s.IsTakenFromClient(UseItemOnConfigCmd(s.heroId, id, {}, 0, {}, 0)); },
        [](Stage& s, unsigned id) { return s.IsTakenFromClient(UseItemOnConfigCmd(s.heroId, 0, {}, id, {}, 0)); },
        [](Stage& s, unsigned id) { return s.IsTakenFromClient(AddInventoryItemConfigCmd(s.heroId, id)); },
        [](Stage& s, unsigned id) { return s.IsTakenFromClient(RemoveInventoryItemConfigCmd(s.heroId, id)); },
        [](Stage& s, unsigned id) {
            return s.IsTakenFromClient(EnchanterRecoveryConfigCmd(s.heroId, id, 0, false, false));
        },
        [](Stage& s, unsigned id) { return s.IsTakenFromClient(EnchanterDismantleConfigCmd(s.heroId, id, 1, 0, 0)); },
        [](Stage& s, unsigned id) { return s.IsTakenFromClient(EnchanterDismantleConfigCmd(s.heroId, 0, 1, id, 0)); },
        [](Stage& s, unsigned id) { return s.IsTakenFromClient(EnchanterTinkerConfigCmd(s.heroId, id, "", 0)); },
    };
    for (size_t i = 0; i < std::size(commands); ++i) {
        SCOPED_TRACE(i);
        // One stage serves all the checks of a command, because a command that is turned away
        // changes nothing that the next check needs.
        Stage s;
        EXPECT_FALSE(commands[i](s, s.Lay("ring"))) << "it lies in the world";
        EXPECT_FALSE(commands[i](s, GiveToPet(s, /*isWorn=*/false)));
        EXPECT_FALSE(commands[i](s, GiveToPet(s, /*isWorn=*/true)));
        const unsigned socketedId = s.Hold({.baseName = "ring", .relicName = "claw", .var1 = 1});
        // The relic is an object with its own id inside a ring that the hero does hold. Owning the
        // whole does not let a client handle the part by itself.
        EXPECT_FALSE(commands[i](s, ObjectManager::GetObject<ItemEquipment>(socketedId)->GetRelic()->GetObjectId()))
            << "it is a part of the ring";
        // The id carries the number 3 in its upper bits, so it comes from another host than the
        // client. At first the ring is in nobody's inventory.
        Item::CreateItem({.itemId = kForeignId, .baseName = "ring"});
        EXPECT_FALSE(commands[i](s, kForeignId)) << "another machine keeps it, as a merchant's stock";
        // The same id is accepted once the hero has the ring: what counts is who holds an item,
        // not which machine numbered it.
        s.hero.GetInventory().AddItemToInventory(kForeignId, /*quiet=*/true);
        EXPECT_TRUE(commands[i](s, kForeignId));
        s.world.ClearLogs();
    }
}

TEST(Commands, AClientSpeaksForItsPlayerAndCreatesUnderItsOwnIds) {
    Stage s;
    s.world.Record("talkingchest", {{"Class", "FixedItemBlastContainer"}});
    // The stranger comes from the pet's record but never joins the hero, so its lack of a leader
    // is what sets it apart.
    const unsigned heroId = s.heroId, strangerId = s.world.Spawn<Monster>("pet").GetObjectId();
    const unsigned chestId = s.world.Spawn<FixedItemBlastContainer>("talkingchest").GetObjectId();
    using enum FixedItem_State;
    // For the chest a client may announce that it is opening, which the loop below accepts, but
    // not that it is open. For the plain lever even the opening is turned away.
    EXPECT_FALSE(s.IsTakenFromClient(FixedItemStateChangeConfigCmd(chestId, Open, heroId, true)));
    EXPECT_FALSE(s.IsTakenFromClient(FixedItemStateChangeConfigCmd(s.leverId, Opening, heroId, true)));
    // The same commands run twice: with ids that belong to the client, where each has to be taken,
    // and with foreign ones, where each has to be dropped. A rule that is too strict fails in the
    // first pass, one that is too loose in the second.
    for (const bool isOwn : {true, false}) {
        SCOPED_TRACE(isOwn);
        // A fresh id at each call in the first pass, so no command meets an object made by an
        // earlier one. The foreign id can stay the same, since those commands are dropped.
        const auto newId = [&] { return isOwn ? ObjectManager::CreateObjectID() : kForeignId; };
        const unsigned playerId = isOwn ? heroId : strangerId, petId = isOwn ? s.petId : strangerId;
        EXPECT_EQ(s.IsTakenFromClient(SetInvincibleConfigCmd(playerId, true)), isOwn);
        EXPECT_EQ(s.IsTakenFromClient(QuestAnimationCompletedConfigCmd("bow", playerId)), isOwn);
        EXPECT_EQ(s.IsTakenFromClient(FixedItemStateChangeConfigCmd(chestId, FixedItem_State::Opening, playerId, true)),
                  isOwn);
        EXPECT_EQ(s.IsTakenFromClient(ReleasePetConfigCmd(heroId, petId)), isOwn);
        EXPECT_EQ(s.IsTakenFromClient(AttachPetAutocastConfigCmd(heroId, petId, 1, s.skill, "")), isOwn);
        // Here the actor varies and the requester stays the hero; in the move below it is the
        // other way round. Together they show that both have to fit.
        EXPECT_EQ(s.IsTakenFromClient(RequestAllyAttackConfigCmd(petId, heroId, 0)), isOwn);
        EXPECT_EQ(s.IsTakenFromClient(RequestAllyMoveConfigCmd(s.petId, playerId, {})), isOwn);
        // A client may pick up what lies in the world, but not what the pet already carries.
        EXPECT_EQ(s.IsTakenFromClient(CharPickUpConfigCmd(heroId, isOwn ? s.Lay("herb") : GiveToPet(s, false))), isOwn);

        // The new id stands in the item's record here and in the last argument in the next
        // command, as either can name an item to be created.
        EXPECT_EQ(s.IsTakenFromClient(UseItemOnConfigCmd(heroId, 0, {.itemId = newId()}, 0, {}, 0)), isOwn);
        EXPECT_EQ(s.IsTakenFromClient(UseItemOnConfigCmd(heroId, 0, {}, 0, {}, newId())), isOwn);
        EXPECT_EQ(s.IsTakenFromClient(CreateProjectileConfigCmd(heroId, 0, 0, 0, {}, 0, {}, newId(), 0, 0)), isOwn);
        // The foreign id is the second of the list, behind a harmless 900, so looking at the first
        // alone would not be enough.
        EXPECT_EQ(s.IsTakenFromClient(SpawnObjectConfigCmd(heroId, 0, 0, 0, {}, 0, {}, {900, newId()}, 0)), isOwn);
        // No item has this id yet. The command is taken because the id is one that the client may
        // give out.
        EXPECT_EQ(s.IsTakenFromClient(AddInventoryItemConfigCmd(heroId, newId())), isOwn);
        EXPECT_EQ(s.IsTakenFromClient(CreateArtifactConfigCmd(heroId, {.itemId = newId()})), isOwn);
        EXPECT_EQ(s.IsTakenFromClient(EnchanterRecoveryConfigCmd(heroId, 0, newId(), true, false)), isOwn);
    }
    s.world.ClearLogs();
}

}  // namespace
}  // namespace GAME
