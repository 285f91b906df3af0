/*
 * Gives each command packet a `PacketRule` with the functions that check, unpack and run it, and
 * registers the rules. `MayClientSend` is the gate for a client's packet: it checks in whose name
 * it acts, its values and texts, the items and objects it refers to, and last the allowance for
 * what the server would make. `RunReceived` repeats the checks that don't depend on the client,
 * provides missing objects, rebuilds the command and executes it. Both are instantiated with the
 * exact packet type, so overload resolution finds the special check where there is one and the
 * `ConfigCmdPacket` default otherwise.
 */
#include <algorithm>
#include <concepts>

#include "engine/network/NetworkSession.h"
#include "engine/objects/Name.h"
#include "game/combat/CombatTypes.h"
#include "game/factions/FactionPack.h"
#include "game/inventory/Inventory.h"
#include "game/items/Item.h"
#include "game/network/MakingAllowance.h"
#include "game/network/PacketRules.h"
#include "game/network/PacketTable.h"
#include "game/network/commands/CharacterCommands.h"
#include "game/network/commands/CraftingCommands.h"
#include "game/network/commands/FixedItemCommands.h"
#include "game/network/commands/ItemCommands.h"
#include "game/network/commands/PetCommands.h"
#include "game/network/commands/SkillCommands.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/activated/SkillActivated.h"
#include "game/skills/launchers/Skill_AttackProjectileAreaEffect.h"
#include "game/skills/launchers/Skill_AttackProjectileRing.h"
#include "game/skills/summoning/Skill_DefensiveWall.h"
#include "game/skills/summoning/Skill_SpawnPet.h"
#include "game/world/FixedItemContainer.h"

// Commands that arrive from other machines: which values are valid, which commands a client may send, and how each
// packet is turned back into its command. Each check has a default for most packets, and an overload for each
// exception.

namespace GAME {
namespace {

// --- Validation of values --------------------------------------------------------------------------------------------

template <class Enum>
bool IsBetween(Enum value, Enum first, Enum last) {
    // Both ends are included. The test relies on the order in which the enumerators are declared,
    // so a new one placed outside `first` and `last` is refused until the caller's range is
    // widened.
    return value >= first && value <= last;
}

bool IsItemSource(ItemSource source) { return IsBetween(source, ItemSource::Inventory, ItemSource::MadeForTheUse); }

// An id that no object here has is accepted, since the item may still have to be created from its
// record. Only the id of an existing object of another class is refused.
bool IsItemOrNothing(unsigned id) {
    const Object* object = ObjectManager::GetObject(id);
    return !object || DynamicCast<Item>(object);
}

// The limit itself still passes: if it were 100, then 100 would be accepted and 101 refused and
// logged.
bool IsCraftableQuantity(unsigned quantity) {
    constexpr unsigned kMostUnits = kCraftedItemLimit.most;
    if (quantity <= kMostUnits) return true;
    gEngine->GetLog().LogOnce(kLogInvalid,
                              "Refused a command that makes more than " + std::to_string(kMostUnits) + " items.");
    return false;
}

// The default for packets whose fields need no range check. A packet type with an overload of its
// own matches that one better than this reference to the base class.
bool IsValid(const ConfigCmdPacket&) { return true; }
bool IsValid(const AttachItemConfigCmdPacket& p) {
    return IsBetween(p.m_location, EquipLocations::None, EquipLocations::Medal);
}
bool IsValid(const UseItemConfigCmdPacket& p) { return IsItemSource(p.m_source); }
bool IsValid(const UseItemOnConfigCmdPacket& p) { return IsItemSource(p.m_source); }
bool IsValid(const AddInventoryItemConfigCmdPacket& p) { return IsItemOrNothing(p.m_item.itemId); }
bool IsValid(const RemoveInventoryItemConfigCmdPacket& p) { return IsItemOrNothing(p.m_itemId); }
bool IsValid(const CreateArtifactConfigCmdPacket& p) { return IsCraftableQuantity(p.m_info.itemQuantity); }
bool IsValid(const EnchanterDismantleConfigCmdPacket& p) { return IsCraftableQuantity(p.m_quantity); }
bool IsValid(const FixedItemStateChangeConfigCmdPacket& p) {
    // This is the full range that any sender may use; `MayBeAskedFor` narrows it to `Opening` for
    // clients.
    return IsBetween(p.m_state, FixedItem_State::None, FixedItem_State::DoorOpenRequest);
}
bool IsValid(const StaticShrineStateChangeConfigCmdPacket& p) {
    return IsBetween(p.m_state, StaticShrine_State::None, StaticShrine_State::Restored);
}
bool IsValid(const StartStopDamageEffectConfigCmdPacket& p) {
    return IsBetween(p.m_damageType, CombatAttributeType::Unknown, CombatAttributeType::All);
}
bool IsValid(const SetFactionConfigCmdPacket& p) {
    // `Unknown` is tested by itself, so it passes whether or not it lies within the range.
    // Factions are counted from 0: with 10 of them, 9 is the last valid value and 10 is refused.
    return p.m_faction == FactionType::Unknown ||
           IsBetween(p.m_faction, FactionType::Alone, FactionType{kNumFactions - 1});
}

// --- Items -----------------------------------------------------------------------------------------------------------

// The items that a command uses, moves, changes or destroys, and that a machine may lack.
using ItemIds = std::vector<unsigned>;
// With an empty list `HandlesOwnItems` has nothing to object to, so packets without items pass.
ItemIds GetHandledItems(const ConfigCmdPacket&) { return {}; }
ItemIds GetHandledItems(const AttachItemConfigCmdPacket& p) { return {p.m_itemId}; }
// Serves the packets derived from `ItemIdCmdPacket` that have no closer overload.
ItemIds GetHandledItems(const ItemIdCmdPacket& p) { return {p.m_itemId}; }
ItemIds GetHandledItems(const UseItemConfigCmdPacket& p) { return {p.m_itemId}; }
// Both items count: the one that is used and the one that it is used on.
ItemIds GetHandledItems(const UseItemOnConfigCmdPacket& p) { return {p.m_itemId, p.m_targetId}; }
ItemIds GetHandledItems(const AddInventoryItemConfigCmdPacket& p) { return {p.m_item.itemId}; }
ItemIds GetHandledItems(const EnchanterRecoveryConfigCmdPacket& p) { return {p.m_itemId}; }
// The bonus item is listed too, so a packet can't name someone else's item in that field.
ItemIds GetHandledItems(const EnchanterDismantleConfigCmdPacket& p) { return {p.m_itemId, p.m_bonusItemId}; }
ItemIds GetHandledItems(const EnchanterTinkerConfigCmdPacket& p) { return {p.m_itemId}; }

// Looks for a wearer first, then for a carrier. The last carrier's id can outlive the carrying, so
// it counts only while that inventory still holds the item. Null means that nobody has it.
const Character* FindOwner(const Item& item) {
    if (const Character* wearer = item.GetCharacter()) return wearer;
    const auto* carrier = ObjectManager::GetObject<Character>(item.GetLastCarrierId());
    return carrier && carrier->GetInventory().IsItemInInventory(item.GetObjectId()) ? carrier : nullptr;
}

// The host is read from the item's id, so this tells who issued the id, not who has the item now.
bool IsMadeHere(const Item& item) { return GetHostOfObject(item.GetObjectId()) == GetConnections().GetLocalHostID(); }

// A character handles what it carries or wears, but no part of it. What this machine has made and nobody carries lies
// in its stashes, in its trade or on its cursor, where only its own player reaches it.
bool MayHandle(unsigned characterId, unsigned itemId) {
    const auto* item = ObjectManager::GetObject<Item>(itemId);
    // An item that this machine doesn't know can't be judged here. `ProvideObjects` or the command
    // itself has to deal with its absence.
    if (!item) return true;
    // An item lying in the world has to be picked up first, and a socketed part can only be
    // reached through the item that it is in.
    if (item->IsInWorld() || item->GetParentItem() != 0) return false;
    // An owner settles the question, wherever the item was made.
    if (const Character* owner = FindOwner(*item)) return owner->GetObjectId() == characterId;
    // Nobody owns it, so a command for a character that another machine controls is refused, for
    // example one that names an item in the stash here.
    return IsMadeHere(*item) && GetConnections().IsControlledHere(characterId);
}

template <class Packet>
bool HandlesOwnItems(const Packet& packet) {
    // One foreign item is enough to refuse the whole packet, even if the others belong to the
    // actor.
    return std::ranges::all_of(GetHandledItems(packet),
                               [&](unsigned itemId) { return MayHandle(packet.m_parent.GetId(), itemId); });
}
// Any player may pick up an item in the world. One that this machine wasn't shown arrives with the command.
bool HandlesOwnItems(const PickupItemConfigCmdPacket& p) {
    const auto* item = ObjectManager::GetObject<Item>(p.m_item.GetId());
    // An item made here must lie in the world, or it could be taken out of a stash or a trade. One
    // made elsewhere may also be lying nowhere yet, as long as nobody has it and it isn't part of
    // another item.
    return item && (item->IsInWorld() || (!IsMadeHere(*item) && !FindOwner(*item) && item->GetParentItem() == 0));
}

// --- What a client may send ------------------------------------------------------------------------------------------

// The client that sent a command, and the objects that it may refer to.
class CommandSender {
public:
    // Takes the host that the packet came from. The object is passed by value, which is cheap as
    // long as it holds just this number.
    explicit CommandSender(int host) : m_host(host) {}

    bool Is(const SmartObjectId& playerId) const { return IsPlayerOf(playerId.GetId(), m_host); }

    // A pet belongs to the sender if its leader is the sender's player. An unknown pet is refused.
    bool Leads(unsigned petId) const {
        const auto* pet = ObjectManager::GetObject<Character>(petId);
        return pet && IsPlayerOf(pet->GetLeader(), m_host);
    }

    // For a new object; 0 asks for a fresh id.
    bool MayCreate(unsigned id) const { return id == 0 || GetHostOfObject(id) == m_host; }

    // The receiver creates a missing item from its replica info.
    bool MayBring(unsigned itemId, const ItemReplicaInfo& record) const {
        // An item that exists here need not be created, so the id in its record doesn't matter.
        // For a missing one, that id must be 0 or one of the sender's own; otherwise a client
        // could occupy an id of another host.
        return ObjectManager::GetObject<Item>(itemId) || MayCreate(record.itemId);
    }

private:
    int m_host;
};

// A client sends commands for its own player. Three commands for other actors are requests on that player's behalf.
bool IsInOwnName(const ConfigCmdPacket& p, CommandSender sender) { return sender.Is(p.m_parent); }
// The actor is the world object, so the sender is compared with the player who uses it.
bool IsInOwnName(const FixedItemStateChangeConfigCmdPacket& p, CommandSender sender) { return sender.Is(p.m_user); }
// The actor is the ally that gets the order. That it follows the sender's player is checked
// separately in `NamesOwnObjects`.
bool IsInOwnName(const AllyRequestCmdPacket& p, CommandSender sender) { return sender.Is(p.m_requester); }

bool NamesOwnObjects(const ConfigCmdPacket&, CommandSender) { return true; }
bool NamesOwnObjects(const UseItemOnConfigCmdPacket& p, CommandSender sender) {
    // Two ids are at stake: that of the item used, which may have to be created, and the one
    // reserved for a new item.
    return sender.MayBring(p.m_itemId, p.m_item) && sender.MayCreate(p.m_reservedId);
}
bool NamesOwnObjects(const AddInventoryItemConfigCmdPacket& p, CommandSender sender) {
    return sender.MayBring(p.m_item.itemId, p.m_item);
}
bool NamesOwnObjects(const CreateProjectileConfigCmdPacket& p, CommandSender sender) {
    return sender.MayCreate(p.m_projectileId);
}
bool NamesOwnObjects(const SpawnObjectConfigCmdPacket& p, CommandSender sender) {
    // A single id of another host refuses the whole spawn; an empty list passes.
    return std::ranges::all_of(p.m_ids, [sender](unsigned id) { return sender.MayCreate(id); });
}
bool NamesOwnObjects(const ReleasePetConfigCmdPacket& p, CommandSender sender) { return sender.Leads(p.m_petId); }
bool NamesOwnObjects(const AttachPetAutocastConfigCmdPacket& p, CommandSender sender) {
    return sender.Leads(p.m_pet.GetId());
}
bool NamesOwnObjects(const AllyRequestCmdPacket& p, CommandSender sender) { return sender.Leads(p.m_parent.GetId()); }
bool NamesOwnObjects(const CreateArtifactConfigCmdPacket& p, CommandSender sender) {
    return sender.MayCreate(p.m_info.itemId);
}
bool NamesOwnObjects(const EnchanterRecoveryConfigCmdPacket& p, CommandSender sender) {
    return sender.MayCreate(p.m_recoveredId);
}

bool MayBeAskedFor(const ConfigCmdPacket&) { return true; }
// This and the next two commands add items to the actor, so they are refused once `MayCarryMore`
// says no.
bool MayBeAskedFor(const AddInventoryItemConfigCmdPacket& p) { return MayCarryMore(p.m_parent.GetId()); }
bool MayBeAskedFor(const CreateArtifactConfigCmdPacket& p) { return MayCarryMore(p.m_parent.GetId()); }
bool MayBeAskedFor(const EnchanterDismantleConfigCmdPacket& p) { return MayCarryMore(p.m_parent.GetId()); }
bool MayBeAskedFor(const PickupItemConfigCmdPacket& p) { return IsInReach(p.m_parent.GetId(), p.m_item.GetId()); }
// Players only open the chests that have spoken to them. The server decides about all other states.
bool MayBeAskedFor(const FixedItemStateChangeConfigCmdPacket& p) {
    // Three conditions must hold together: the state asked for is `Opening`, the object is a
    // `FixedItemBlastContainer`, and the user is within reach of it.
    const unsigned chestId = p.m_parent.GetId();
    return p.m_state == FixedItem_State::Opening && ObjectManager::GetObject<FixedItemBlastContainer>(chestId) &&
           IsInReach(p.m_user.GetId(), chestId);
}

// What the server makes when it carries out the command, as `MakingAllowance` counts it.
template <class Class>
const Class* FindSkill(const ConfigCmdPacket& p, unsigned reference) {
    // Goes from the reference to the object id through the character's skill manager, and from
    // there to the object. Null if the character is missing or has no such skill of type `Class`,
    // which lets callers use it as a type test.
    const auto* character = ObjectManager::GetObject<Character>(p.m_parent.GetId());
    return character ? ObjectManager::GetObject<Class>(character->GetSkillManager().GetSkillIdFromReference(reference))
                     : nullptr;
}

// A cost of 0 makes `MayClientSend` skip the allowance altogether.
float GetCost(const ConfigCmdPacket&) { return 0; }
float GetCost(const UseItemOnConfigCmdPacket&) { return MakingAllowance::kItem; }
float GetCost(const AddInventoryItemConfigCmdPacket&) { return MakingAllowance::kItem; }
float GetCost(const EnchanterRecoveryConfigCmdPacket&) { return MakingAllowance::kItem; }
// The cost grows with the number of units: an order for 5 costs five times `kItem`. `IsValid` has
// already limited the quantity by the time this is called.
float GetCost(const CreateArtifactConfigCmdPacket& p) {
    return MakingAllowance::kItem * static_cast<float>(p.m_info.itemQuantity);
}
float GetCost(const EnchanterDismantleConfigCmdPacket& p) {
    return MakingAllowance::kItem * static_cast<float>(p.m_quantity);
}
float GetCost(const CreateRemoveSkillBuffConfigCmdPacket&) { return MakingAllowance::kEffect; }
// The price of one projectile, including the fragments it may break into, with a ceiling for a
// whole volley.
float GetCostOfProjectile(const Skill& skill) {
    SkillProfile_ProjectileModifiers modifiers;
    skill.GetSkillProjectileModifierData(modifiers, /*onlyIfEnabled=*/false);
    // The largest possible number is taken, because how many fragments there will be isn't known
    // yet.
    const int numFragments = modifiers.fragmentsLaunchNumberMax;
    const auto* rain = DynamicCast<Skill_AttackProjectileAreaEffect>(&skill);
    // An area effect knows its own count. For other skills it is the profile's number at the
    // current level plus what modifiers add.
    const int numAtOnce = rain ? rain->GetNumProjectiles()
                               : skill.GetSkillProfile().GetNumberOfProjectiles(skill.GetCurrentLevel()) +
                                     skill.GetModifierSum().projectileLaunchNumber;
    // With 3 fragments and 4 projectiles at once, each costs the smaller of 4 * `kProjectile` and
    // `kMostOfVolley` / 4, so the four together never exceed `kMostOfVolley`. Both `max` calls
    // guard against modifiers that push a number below its minimum, above all against a division
    // by 0.
    return std::min(MakingAllowance::kProjectile * static_cast<float>(1 + std::max(numFragments, 0)),
                    MakingAllowance::kMostOfVolley / static_cast<float>(std::max(numAtOnce, 1)));
}
// A skill that the character doesn't have costs nothing.
float GetCost(const CreateProjectileConfigCmdPacket& p) {
    const auto* skill = FindSkill<Skill>(p, p.m_skillReference);
    return skill ? GetCostOfProjectile(*skill) : 0;
}
float GetCost(const SpawnObjectConfigCmdPacket& p) {
    const auto* volley = FindSkill<Skill_AttackProjectileRing>(p, p.m_skillReference);
    const bool isWall = FindSkill<Skill_DefensiveWall>(p, p.m_skillReference);
    // The ring is tested first, then the wall. Everything else is charged as pets, including a
    // reference for which no skill is found: three such ids cost 3 * `kPet`.
    const float costOfEach = volley   ? GetCostOfProjectile(*volley)
                             : isWall ? MakingAllowance::kWallPart
                                      : MakingAllowance::kPet;
    return static_cast<float>(p.m_ids.size()) * costOfEach;
}
// A summoning is a hit like any other, but can also be activated without a gesture.
float GetCostOfSummoning(const ConfigCmdPacket& p, unsigned reference) {
    const auto* summoning = FindSkill<Skill_SpawnPet>(p, reference);
    auto* character = ObjectManager::GetObject<Character>(p.m_parent.GetId());
    // `character` needs no check of its own: `FindSkill` returns null without a character, so it
    // is dereferenced only when it exists.
    return summoning ? MakingAllowance::kPet * static_cast<float>(summoning->GetNumberToSpawn(*character)) : 0;
}
float GetCost(const SkillTargetResultConfigCmdPacket& p) { return GetCostOfSummoning(p, p.m_skillReference); }
float GetCost(const ActivateSkillConfigCmdPacket& p) {
    // The effect is charged for each activation, and pets are added if the skill summons any.
    return MakingAllowance::kEffect + GetCostOfSummoning(p, p.m_skillReference);
}

template <class Packet>
bool MayClientSend(const NetPacket& received, int host) {
    // The cast is valid because a rule pairs the type number of `Packet` with this very
    // instantiation.
    const auto& packet = static_cast<const Packet&>(received);
    const CommandSender sender(host);
    // Whose name the packet acts in comes first, as the later checks take the actor for the
    // sender's own. All of them must pass before a cost is worked out.
    if (!IsInOwnName(packet, sender) || !IsValid(packet) || !HasShortTexts(packet) || !MayBeAskedFor(packet) ||
        !HandlesOwnItems(packet) || !NamesOwnObjects(packet, sender))
        return false;
    const float cost = GetCost(packet);
    // `MayMake` is asked last, so a command that is refused for another reason never reaches it.
    return cost == 0 || MayMake(host, cost);
}

// --- From the packet back to its command -----------------------------------------------------------------------------

template <class Field>
decltype(auto) ToArgument(const Field& field) {
    // Commands take plain ids where packets hold smart ones: a `SmartObjectId` for object 42
    // becomes 42. Other fields are returned by reference, without a copy, because `decltype(auto)`
    // keeps the type of `field`; the packet must therefore outlive the call.
    if constexpr (std::is_base_of_v<SmartObjectId, Field>)
        return field.GetId();
    else if constexpr (std::is_base_of_v<SmartObjectIdList, Field>)
        return field.GetIdList();
    else
        return field;
}

template <class Command>
Command Unpack(typename Command::Packet& packet) {
    // Fields are matched to the constructor by position, after the actor's id. If two fields of
    // the same type were listed in another order in `Arguments()`, this would still compile and
    // swap their values.
    return std::apply([&](const auto&... fields) { return Command(packet.m_parent.GetId(), ToArgument(fields)...); },
                      packet.Arguments());
}

template <>
QuestMoveCompletedConfigCmd Unpack(QuestMoveCompletedConfigCmdPacket& p) {
    // The tag goes first, as this command's constructor wants it; the general version would pass
    // the id first.
    return {p.m_idTag, p.m_parent.GetId()};
}

template <>
QuestAnimationCompletedConfigCmd Unpack(QuestAnimationCompletedConfigCmdPacket& p) {
    return {p.m_idTag, p.m_parent.GetId()};
}

// Names are never freed, so a packet must not create any: an unknown callback point becomes the empty name.
template <>
ActivateSkillConfigCmd Unpack(ActivateSkillConfigCmdPacket& p) {
    // The command's constructor calls `Name::Create` on this text. After the detour through
    // `Name::Find` it gets only a name that exists already or the empty one.
    return {p.m_parent.GetId(), p.m_skillReference, p.m_target.GetId(), p.m_targetPoint,
            Name::Find(p.m_callbackPoint).GetText()};
}

// False when this machine lacks an object that the command needs, and can't make it.
bool ProvideObjects(const ConfigCmdPacket&) { return true; }
bool ProvideObjects(const UseItemOnConfigCmdPacket& p) {  // the target may be in the sender's stash
    // Without the target there is nothing to apply the item to, so the command is dropped.
    return ObjectManager::GetObject<Item>(p.m_targetId) != nullptr;
}
bool ProvideObjects(const AddInventoryItemConfigCmdPacket& p) {
    auto* character = ObjectManager::GetObject<Character>(p.m_parent.GetId());
    const unsigned itemId = p.m_item.itemId;
    // A record without an id can't be added: each machine would create an item with an id of its
    // own.
    if (!character || itemId == 0) return false;
    if (const auto* copy = ObjectManager::GetObject<Item>(itemId)) {
        // A copy is replaced only if this character already carries it and its record differs from
        // the one received. A copy that lies elsewhere, or that matches, is used as it is.
        const bool isOutdated = character->GetInventory().IsItemInInventory(itemId) && copy->GetRecord() != p.m_item;
        if (!isOutdated) return true;
        // The old copy has to go first, because the new one is created under the same id.
        ObjectManager::DestroyObject(itemId);
    }
    if (Item::CreateItem(p.m_item)) return true;
    // Creation failed, perhaps after the old copy was destroyed above, so the inventory must not
    // keep an id without an item.
    character->GetInventory().RemoveItemFromInventory(itemId);
    return false;
}

// False if only this machine decides about the command: it is for the player here, and not one that the server decides
// for everybody.
bool IsForOther(const ConfigCmdPacket& packet, int sender) {
    const ConnectionManager& connections = GetConnections();
    // True if any one of three holds: the command comes from this machine, its actor isn't the
    // player here, or its rule isn't `Decides::Controller`. So another machine's strength
    // increment for the player here is dropped, while a pickup, which is `Decides::Server`, runs.
    return sender == connections.GetLocalHostID() ||
           packet.m_parent.GetId() != connections.GetHostPlayer(connections.GetLocalHostID()) ||
           FindPacketRule(packet.GetHeader()->type)->decides != Decides::Controller;
}

// The server may order an automatic cast once more before it hears from the caster's machine that the skill is on.
bool IsStillWanted(const ConfigCmdPacket&) { return true; }
bool IsStillWanted(const ActivateSkillConfigCmdPacket& p) {
    const auto* character = ObjectManager::GetObject<Character>(p.m_parent.GetId());
    // Only the machine that controls the caster knows the skill's current state for sure; the
    // others follow the command.
    if (!character || !GetConnections().IsControlledHere(character->GetObjectId())) return true;
    const unsigned skillId = character->GetSkillManager().GetSkillIdFromReference(p.m_skillReference);
    const auto* skill = ObjectManager::GetObject<SkillActivated>(skillId);
    // Activating a skill that is already on would switch it off, so the repeated order is dropped.
    // A skill that isn't a `SkillActivated` can't be toggled like this and passes.
    return !skill || !skill->WouldBeSwitchedOff();
}

template <class Command>
void RunReceived(NetPacket& received, int sender) {
    auto& packet = static_cast<typename Command::Packet&>(received);
    // The order matters: `ProvideObjects` may destroy and create items, so it runs only after the
    // packet has proved to be for this machine, valid, and about the actor's own items.
    if (!IsForOther(packet, sender) || !IsValid(packet) || !HandlesOwnItems(packet) || !ProvideObjects(packet)) return;
    if (!IsStillWanted(packet)) return;
    // The command copies its arguments out of the packet, so it no longer depends on it.
    Command command = Unpack<Command>(packet);
    // The session has the last word and sees the finished command, not the packet.
    if (!GetConnections().GetSession()->AllowCommand(command)) return;
    // Runs at once on the local object instead of going through `Character::Enqueue`, which is the
    // way for commands that start here.
    command.Execute();
}

// --- The table -------------------------------------------------------------------------------------------------------

template <class Command, std::same_as<typename Command::Packet> Packet>
PacketRule CommandRule(const char* name, Decides decides = Decides::Controller) {
    // `Packet` must be exactly `Command::Packet`, or the constraint fails to compile; the table
    // therefore can't pair a command with another's packet. The designated initializers have to
    // follow the order of the members in `PacketRule`.
    return {.type = GetTypeOf<Packet>(),
            .name = name,
            .create = MakePacket<Packet>,
            .route = PacketRoute::Command,
            .fromClient = MayClientSend<Packet>,
            .target = nullptr,
            .apply = RunReceived<Command>,
            .decides = decides};
}

// Most packets are named after their command.
#define COMMAND_AS(Command, Packet, ...) CommandRule<Command, Packet>(#Packet __VA_OPT__(, ) __VA_ARGS__)
// Appends `Packet` to the command's name: `COMMAND(DetachItemConfigCmd)` registers
// `DetachItemConfigCmdPacket` under that name, with the default for `decides`.
#define COMMAND(Command, ...) COMMAND_AS(Command, Command##Packet, __VA_ARGS__)

}  // namespace

void RegisterCommandPackets() {
    // A new command needs an entry here, and an overload above for each check whose default is too
    // lenient. An entry without a `Decides` argument leaves the decision to the machine that
    // controls the actor.
    const PacketRule rules[] = {
        // Items
        COMMAND(AttachItemConfigCmd),
        COMMAND(DetachItemConfigCmd),
        COMMAND(UseItemConfigCmd),
        COMMAND(UseItemOnConfigCmd),
        COMMAND_AS(CharPickUpConfigCmd, PickupItemConfigCmdPacket, Decides::Server),
        COMMAND(AddInventoryItemConfigCmd),
        COMMAND(RemoveInventoryItemConfigCmd),

        // Base attributes, and the end of crowd control
        COMMAND_AS(IncrementBaseStrengthConfigCmd, IncBaseStrengthConfigCmdPacket),
        COMMAND_AS(DecrementBaseStrengthConfigCmd, DecBaseStrengthConfigCmdPacket),
        COMMAND_AS(IncrementBaseDexterityConfigCmd, IncBaseDexterityConfigCmdPacket),
        COMMAND_AS(DecrementBaseDexterityConfigCmd, DecBaseDexterityConfigCmdPacket),
        COMMAND_AS(IncrementBaseIntelligenceConfigCmd, IncBaseIntelligenceConfigCmdPacket),
        COMMAND_AS(DecrementBaseIntelligenceConfigCmd, DecBaseIntelligenceConfigCmdPacket),
        COMMAND_AS(IncrementBaseLifeConfigCmd, IncBaseLifeConfigCmdPacket),
        COMMAND_AS(DecrementBaseLifeConfigCmd, DecBaseLifeConfigCmdPacket),
        COMMAND_AS(IncrementBaseManaConfigCmd, IncBaseManaConfigCmdPacket),
        COMMAND_AS(DecrementBaseManaConfigCmd, DecBaseManaConfigCmdPacket),
        COMMAND(ReleaseTrapConfigCmd),
        COMMAND(ReleaseStunConfigCmd),
        COMMAND(ReleaseKnockdownConfigCmd),
        COMMAND(ReleaseSleepConfigCmd),
        COMMAND(ReleaseImmobilizeConfigCmd),

        // Skills and pets
        COMMAND(PoolOfHitConfigCmd),
        COMMAND(SkillTargetResultConfigCmd),
        COMMAND(CreateProjectileConfigCmd),
        COMMAND(SpawnObjectConfigCmd),
        COMMAND(SkillStateUpdateConfigCmd),
        COMMAND(SkillActiveStateUpdateConfigCmd),
        COMMAND(CreateRemoveSkillBuffConfigCmd),
        COMMAND(ActivateSkillConfigCmd, Decides::Both),  // only the server triggers auto-cast skills
        COMMAND(AttachPetAutocastConfigCmd),
        COMMAND(ReleasePetConfigCmd),
        COMMAND(RequestAllyAttackConfigCmd),
        COMMAND(RequestAllyMoveConfigCmd),

        // Craftsmen and enchanters
        COMMAND(CreateArtifactConfigCmd),
        COMMAND(EnchanterRecoveryConfigCmd),
        COMMAND(EnchanterDismantleConfigCmd),
        COMMAND(EnchanterTinkerConfigCmd),

        // World objects
        COMMAND(CleanseShrineConfigCmd),
        COMMAND(StaticShrineStateChangeConfigCmd),
        COMMAND(FixedItemStateChangeConfigCmd),
        COMMAND(FixedItemTargetConfigCmd),
        COMMAND(FixedItemSkillTargetConfigCmd),

        // Appearance, sounds, settings and quests of a character
        COMMAND(PlaySoundConfigCmd),
        COMMAND(ShowCharacterConfigCmd),
        COMMAND(StartStopDamageEffectConfigCmd),
        COMMAND(SetCausesAngerConfigCmd),
        COMMAND(SetInvincibleConfigCmd),
        COMMAND(SetFactionConfigCmd),
        COMMAND(QuestMoveCompletedConfigCmd),
        COMMAND(QuestAnimationCompletedConfigCmd),
    };
    RegisterPackets(rules);
}

}  // namespace GAME
