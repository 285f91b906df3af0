// The layout of the commands' packets, which peers count on. What the commands do is in CommandsTest.cpp.
#include <gmock/gmock.h>

#include <memory>

#include "game/combat/CombatTypes.h"
#include "game/factions/FactionPack.h"
#include "game/items/Item.h"
#include "game/network/commands/CharacterCommands.h"
#include "game/network/commands/CraftingCommands.h"
#include "game/network/commands/FixedItemCommands.h"
#include "game/network/commands/ItemCommands.h"
#include "game/network/commands/PetCommands.h"
#include "game/network/commands/SkillCommands.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

// Builds a body by hand, without the buffers under test.
class Body {
public:
    // Keeps the lowest eight bits and drops the rest, which lets Words pass a shifted word without
    // masking it.
    Body& Byte(unsigned value) {
        m_bytes.push_back(static_cast<unsigned char>(value));
        return *this;
    }
    // Puts the lowest byte first whatever the machine's own order is: 300 becomes 2C 01 00 00.
    Body& Words(std::initializer_list<unsigned> words) {
        for (const unsigned word : words) Byte(word).Byte(word >> 8).Byte(word >> 16).Byte(word >> 24);
        return *this;
    }
    // A text is one byte of length and then its characters, with no zero at the end. "go" takes
    // three bytes, and an empty text a single 0.
    Body& Texts(std::initializer_list<std::string_view> texts) {
        for (const std::string_view text : texts) {
            Byte(static_cast<unsigned>(text.size()));
            m_bytes.insert(m_bytes.end(), text.begin(), text.end());
        }
        return *this;
    }
    // A point that lies nowhere still takes its full 16 bytes: a first word of all ones and three
    // zero coordinates.
    Body& NoPoint() { return Words({~0u, 0, 0, 0}); }
    // As NoPoint, but with the three axes between the first word and the origin: 13 words, or 52
    // bytes. The axes are those of an unturned frame, and kOne holds the bits of the float 1.
    Body& NoCoords() {
        constexpr unsigned kOne = 0x3F800000;
        return Words({~0u, kOne, 0, 0, 0, kOne, 0, 0, 0, kOne, 0, 0, 0});
    }
    const std::vector<unsigned char>& Get() const { return m_bytes; }

private:
    std::vector<unsigned char> m_bytes;
};

// Shortens the many bodies that start with words; the result can be extended by further calls.
Body Words(std::initializer_list<unsigned> words) { return Body().Words(words); }

// Checks both directions of one command. The packet it makes must match the body built by hand,
// byte for byte; then those bytes are read back at each possible length, and only the exact length
// may count as a whole packet. That one must also name the command's actor and describe itself
// with the given text. The command is taken by value, so a caller can pass a temporary or use one
// command twice.
template <class Command>
void ExpectPacket(Command command, unsigned type, const Body& body, const std::string& description) {
    SCOPED_TRACE(type);
    const std::unique_ptr<NetPacket> sent(command.GetNetPacket());
    EXPECT_EQ(sent->GetHeader()->type, type);
    // The size is known only from this call, so it comes before the bytes are copied.
    const unsigned size = sent->PrepareOutBuffer();
    std::vector<unsigned char> bytes(sent->GetOutBuffer(), sent->GetOutBuffer() + size);
    EXPECT_EQ(bytes, body.Get());

    // One byte too many lets the loop also try a packet that is too long, without reading past the
    // end of the vector. A body of 8 bytes is tried with lengths 0 to 9.
    bytes.push_back(0);
    for (unsigned length = 0; length <= size + 1; ++length) {
        // A fresh packet for each length, so that a failure noted for a shorter one does not carry
        // over.
        typename Command::Packet received;
        received.CopyInbound(bytes.data(), static_cast<int>(length));
        // Both halves are needed: a packet that is too short fails while it is read, and one that
        // is too long reads well but leaves bytes over.
        const bool isWhole = !received.GetHeader()->failed && received.GetHeader()->unread == 0;
        ASSERT_EQ(isWhole, length == size) << length << " of " << size << " bytes";
        if (!isWhole) continue;
        EXPECT_EQ(received.GetRegisteredId(0), command.GetActorId());
        EXPECT_EQ(received.GetPacketDescription(true), description);
    }
}

TEST(CommandPackets, OfItems) {
    TestWorld world;
    // Enumerators travel as whole words, here 5 for Head, while the flag of UseItemConfigCmd
    // further down takes a single byte.
    ExpectPacket(AttachItemConfigCmd(1, 2, EquipLocations::Head), 123, Words({1, 2, 5}),
                 "Parent ID: 1; Item ID: 2; Equip Location: 5");
    ExpectPacket(DetachItemConfigCmd(1, 2), 124, Words({1, 2}), "Parent ID: 1; Item ID: 2");
    ExpectPacket(UseItemConfigCmd(1, 3, ItemSource::TransferStash, true), 126, Words({1, 3, 2}).Byte(1),
                 "Parent ID: 1; Item ID: 3; Source: 2; Destory: true");
    // The item's record comes last: its id, two bytes of flags, the parts that are set and the
    // stack size. The gem has a name but no seed, so its first flag byte is 0x01. The axe below,
    // with name and seed, has 0x11, and the item that is gone has 0 there and neither part.
    ExpectPacket(UseItemOnConfigCmd(9, 8, {.itemId = 8, .baseName = "gem"}, 7, ItemSource::PrivateStash, 6), 127,
                 Words({9, 8, 7, 1, 6, 8}).Byte(0x01).Byte(0x10).Texts({"gem"}).Words({1}),
                 "Parent ID: 9; Item ID: 8; Target ID: 7; Source: 1; Var1: 6");
    ExpectPacket(CharPickUpConfigCmd(1, 2), 128, Words({1, 2}), "Parent ID: 1; Item ID: 2");
    ExpectPacket(RemoveInventoryItemConfigCmd(1, 2), 150, Words({1, 2}), "Parent ID: 1; Item ID: 2");

    // The item is read when the packet is made; of one that is gone only the id travels.
    world.Record("axe", {{"Class", "Item"}});
    // Made before item 900 exists, and used for both calls below: first with the item alive, then
    // with it destroyed.
    const AddInventoryItemConfigCmd add(1, 900);
    const std::string rest =
        "; Modifier: ; Relic: ; Relic Bonus: ; Relic Seed: 0; Enchantment: ; Enchantment Level: 0; "
        "Enchantment Seed: 0; Var1: 0";
    Item::CreateItem({.itemId = 900, .baseName = "axe", .seed = 7, .stackSize = 3});
    ExpectPacket(add, 151, Words({1, 900}).Byte(0x11).Byte(0x10).Texts({"axe"}).Words({7, 3}),
                 "Parent ID: 1; Item ID: 900; Item Name: axe; Prefix: ; PostFix: ; Seed: 7" + rest);
    ObjectManager::DestroyObject(900u);
    ExpectPacket(add, 151, Words({1, 900}).Byte(0).Byte(0x10).Words({1}),
                 "Parent ID: 1; Item ID: 900; Item Name: ; Prefix: ; PostFix: ; Seed: 0" + rest);
}

TEST(CommandPackets, OfCharacters) {
    TestWorld world;
    // For commands that carry nothing but their actor: the body is four bytes, so the type alone
    // tells these packets apart.
    const auto expectParentAlone = [](auto command, unsigned type) {
        ExpectPacket(command, type, Words({1}), "Parent ID: 1");
    };
    expectParentAlone(IncrementBaseStrengthConfigCmd(1), 131);
    expectParentAlone(DecrementBaseStrengthConfigCmd(1), 132);
    expectParentAlone(IncrementBaseDexterityConfigCmd(1), 133);
    expectParentAlone(DecrementBaseDexterityConfigCmd(1), 134);
    expectParentAlone(IncrementBaseIntelligenceConfigCmd(1), 135);
    expectParentAlone(DecrementBaseIntelligenceConfigCmd(1), 136);
    // A negative amount travels as its two's complement, so -1 is four bytes of FF and has to come
    // back as -1.
    ExpectPacket(IncrementBaseLifeConfigCmd(1, -1), 137, Words({1, ~0u}), "Parent ID: 1; Increment Amount: -1");
    expectParentAlone(DecrementBaseLifeConfigCmd(1), 138);
    ExpectPacket(IncrementBaseManaConfigCmd(1), 139, Words({1, 0}), "Parent ID: 1; Increment Amount: 0");
    expectParentAlone(DecrementBaseManaConfigCmd(1), 140);
    expectParentAlone(ReleaseTrapConfigCmd(1), 141);
    expectParentAlone(ReleaseStunConfigCmd(1), 142);
    expectParentAlone(ReleaseKnockdownConfigCmd(1), 143);
    expectParentAlone(ReleaseSleepConfigCmd(1), 144);
    expectParentAlone(ReleaseImmobilizeConfigCmd(1), 145);

    ExpectPacket(PlaySoundConfigCmd(1, 2), 166, Words({1, 2}), "Parent ID: 1; Sound Index: 2");
    ExpectPacket(ShowCharacterConfigCmd(1, true), 169, Words({1}).Byte(1), "Parent ID: 1; Visible: true");
    ExpectPacket(StartStopDamageEffectConfigCmd(1, true, CombatAttributeType::Fire), 170, Words({1}).Byte(1).Words({6}),
                 "Parent ID: 1; Start: true; Type: 6");
    ExpectPacket(QuestMoveCompletedConfigCmd("go", 1), 172, Words({1}).Texts({"go"}), "Parent ID: 1; Id Tag: go");
    // Here the text stands before the id, the other way round from the command above. The actor
    // must still be found as the first registered id, wherever it lies in the body.
    ExpectPacket(QuestAnimationCompletedConfigCmd("bow", 1), 173, Body().Texts({"bow"}).Words({1}),
                 "Id Tag: bow; Parent ID: 1");
    ExpectPacket(SetCausesAngerConfigCmd(1, true), 174, Words({1}).Byte(1), "Parent ID: 1; CausesAnger: true");
    ExpectPacket(SetInvincibleConfigCmd(1, true), 175, Words({1}).Byte(1), "Parent ID: 1; Invincible: true");
    // The description leaves the faction out, so the comparison of the bytes alone guards the 5.
    ExpectPacket(SetFactionConfigCmd(1, FactionType::Beasts), 176, Words({1, 5}), "Parent ID: 1");
}

TEST(CommandPackets, OfSkillsAndPets) {
    TestWorld world;
    // The order in the packet is not that of the arguments. The numbers come first, with the seed
    // 10 as the eighth word, then the four names, and only then the time to live 8 and the caster
    // 9. Distinct values make a swap of two fields visible.
    ExpectPacket(
        CreateRemoveSkillBuffConfigCmd(1, 2, "buff", 3, 4, "a", 5, "b", 6, "c", 7, 8, 9, true, "aura", 10, true), 129,
        Words({1, 2, 3, 4, 5, 6, 7, 10}).Texts({"buff", "a", "b", "c"}).Words({8, 9}).Byte(1).Texts({"aura"}),
        "Parent ID: 1; Skill ID: 2; Level: 3; Devotion Level: 4; Mod Level 1: 5; Mod Level 2: 6; "
        "Mod Level 3: 7; Seed: 10; Skill Name: buff; Mod Name 1: a; Mod Name 2: b; Mod Name 3: c; "
        "Time To Live: 8; Caster ID: 9; Aura: true; Parent Skill Name: aura");
    // The projectile's id 6 moves ahead of the two weapons. The hit iteration is a whole word
    // here, so 300 survives; in the packets of hits it has just one byte.
    ExpectPacket(CreateProjectileConfigCmd(1, 2, 3, 4, {}, 5, {}, 6, 7, 300), 146,
                 Words({1, 2, 6, 3, 4}).NoCoords().Words({5}).NoPoint().Words({7, 300}),
                 "Parent ID: 1; Skill Number: 2; Projectile ID: 6; RH Weapon ID: 3; LH Weapon ID: 4; Origin: no place; "
                 "Target ID: 5; Point: no place; Seed: 7; Hit Iteration:300");
    // Each list is preceded by its count: the 1 before the second set of coordinates, and the 2
    // before the ids 6 and 7. The seed 8 ends the packet and is missing from the description.
    ExpectPacket(SpawnObjectConfigCmd(1, 2, 3, 4, {}, 5, {WorldCoords()}, {6, 7}, 8), 147,
                 Words({1, 2}).NoCoords().Words({5, 3, 4, 1}).NoCoords().Words({2, 6, 7, 8}),
                 "Parent ID: 1; Skill Number: 2; Origin: no place; Target Id: 5; RH Weapon ID: 3; LH Weapon ID: 4; "
                 "Spawn Coords:; Coords 0: no place; Spawn IDs:; Id 0: 6; Id 1: 7");
    // The enabled flag takes a whole word here, unlike the flags of one byte elsewhere. The
    // devotion values 4 and 5 travel but are not described.
    ExpectPacket(
        SkillStateUpdateConfigCmd(1, 2, {.level = 3, .enabled = true, .devotionLevel = 4, .devotionExperience = 5}),
        148, Words({1, 2, 3, 1, 4, 5}), "Parent ID: 1; Skill Number: 2; Level: 3; Enabled: true");
    // Two flags share the last word: active is its lowest byte and transition the one above, so
    // transition alone gives 0x100.
    ExpectPacket(SkillActiveStateUpdateConfigCmd(1, 2, {.subLevel = 3, .transition = true}), 149,
                 Words({1, 2, 3, 0x100}),
                 "Parent ID: 1; Skill Number: 2; Sub Level: 3; Active: false; Transition: true");
    ExpectPacket(ActivateSkillConfigCmd(1, 2, 3, {}, "End"), 171, Words({1, 2, 3}).NoPoint().Texts({"End"}),
                 "Parent ID: 1; Skill Index: 2; Target ID: 3; Target Point: no place; Callback Point: End");
    ExpectPacket(PoolOfHitConfigCmd(1, 2, 3), 185, Words({1, 2, 3}), "Parent ID: 1; Skill Number: 2; Pool Number: 3");
    ExpectPacket(AttachPetAutocastConfigCmd(1, 2, 3, 4, "when"), 179, Words({1, 2, 3, 4}).Texts({"when"}),
                 "Parent ID: 1; Pet ID: 2; Skill Level: 3; Autocast Skill Index: 4; Controller Name: when");
    ExpectPacket(ReleasePetConfigCmd(1, 2), 125, Words({1, 2}), "Parent ID: 1; Pet ID: 2");
    ExpectPacket(RequestAllyAttackConfigCmd(1, 2, 3), 167, Words({1, 2, 3}),
                 "Parent ID: 1; Requester ID: 2; Target ID: 3");
    ExpectPacket(RequestAllyMoveConfigCmd(1, 2, {}), 168, Words({1, 2}).NoPoint(),
                 "Parent ID: 1; Requester ID: 2; Target point: no place");
}

TEST(CommandPackets, OfHitsLeaveOutWhatTheirFlagsTell) {
    TestWorld world;
    // The part that all three packets share, with the seed 5 ahead of the weapons 3 and 4. What
    // follows the coordinates depends on the flags.
    const auto head = [](unsigned flags) { return Body().Byte(flags).Words({1, 2, 5, 3, 4}).NoCoords(); };
    const std::string text =
        "Parent ID: 1; Skill Number: 2; Seed: 5; RH Weapon ID: 3; LH Weapon ID: 4; Use weapon flag: ";
    // The suppressed critical effects and the pool reference 8 are set on purpose: neither leaves
    // a trace in the bytes or in the text. With no target and iteration 0, nothing follows the
    // head.
    AttackInfo attack{.weapon1 = 3, .weapon2 = 4, .seed = 5, .suppressCritEffects = true, .poolReference = 8};
    ExpectPacket(SkillTargetResultConfigCmd(1, 2, {}, attack, 0), 130, head(0),
                 text +
                     "false; Origin Coords: no place; Hit Iteration: 0; FumbleOrMissed: false; Chain Attack: false; "
                     "Target IDs:");
    attack.melee = attack.fumbled = true;
    // A single target needs no count: after the byte for iteration 1 comes just its id.
    ExpectPacket(SkillTargetResultConfigCmd(1, 2, {6}, attack, 1), 130, head(0x17).Byte(1).Words({6}),
                 text +
                     "true; Origin Coords: no place; Hit Iteration: 1; FumbleOrMissed: true; Chain Attack: false; "
                     "Target IDs:; Target 0: 6");
    attack.fumbled = false;
    attack.followUp = true;
    // With two targets a count precedes the ids. The iteration is one byte read back as signed, so
    // 200 shows as 200 - 256 = -56.
    ExpectPacket(SkillTargetResultConfigCmd(1, 2, {6, 7}, attack, 200), 130, head(0x2B).Byte(200).Words({2, 6, 7}),
                 text +
                     "true; Origin Coords: no place; Hit Iteration: -56; FumbleOrMissed: false; Chain Attack: true; "
                     "Target IDs:; Target 0: 6; Target 1: 7");
}

TEST(CommandPackets, OfCraftsmenAndThingsInTheWorld) {
    TestWorld world;
    CreateArtifactConfigInfo craft{2, 3, "item", "pre", "suf", "bonus", "mod", 4, {"base", 5}, {}, 6, true};
    // The body grows along with the command: the fixed start here, six reagents in the loop, and
    // the cost and the last flag in the call below.
    Body body = Words({1, 2, 3}).Texts({"item", "pre", "suf", "bonus", "mod"}).Words({4}).Texts({"base"}).Words({5});
    std::string reagents;
    for (unsigned i = 1; i <= 6; ++i) {
        const std::string digit = std::to_string(i);
        // Reagent 3 is named "r3" and has the quantity 13, which the text builds as "1" followed
        // by the digit. Different values show whether each pair keeps its place.
        craft.reagents[i - 1] = {"r" + digit, 10 + i};
        body.Texts({"r" + digit}).Words({10 + i});
        reagents += "Reagent" + digit + " Name:  r" + digit + "; Reagent" + digit + " Quantity:  1" + digit + "; ";
    }
    ExpectPacket(CreateArtifactConfigCmd(1, craft), 152, body.Words({6}).Byte(1),
                 "Parent ID:       1; Item ID:         2; ItemQuantity:    3; Item Name:       item; "
                 "Prefix Name:     pre; Suffix Name:     suf; Bonus Name:      bonus; Modifier Name:   mod; "
                 "Seed:            4; ReagentBase Name:  base; ReagentBase Quantity:  5; " +
                     reagents + "Cost:            6; Complte Relic:  true");
    // Both flags are whole words here and are printed as numbers, not as true and false.
    ExpectPacket(
        EnchanterRecoveryConfigCmd(9, 2, 3, true, false), 153, Words({9, 2, 3, 1, 0}),
        "Parent ID:       9; Item ID:         2; Recovered ID:    3; Recover Relic:   1; Remove Enchantment:0");
    ExpectPacket(EnchanterDismantleConfigCmd(1, 2, 3, 4, 5), 154, Words({1, 2, 3, 4, 5}),
                 "Parent ID:       1; Item ID:         2; Quantity:\t\t   3; Bonus Item ID:   4; Dismantle Cost:  5");
    ExpectPacket(EnchanterTinkerConfigCmd(1, 2, "table", 3), 155, Words({1, 2}).Texts({"table"}).Words({3}),
                 "Parent ID:       1; Item ID:         2; Bonus Table Name:table; Tinker Cost:     3");

    ExpectPacket(CleanseShrineConfigCmd(1, {2, {"a", "b", "c"}}), 70, Words({1, 2}).Texts({"a", "b", "c"}),
                 "Parent ID:       1; Shrine ID:       2; Item 1 Name:     a; Item 2 Name:     b; Item 3 Name:     c");
    ExpectPacket(StaticShrineStateChangeConfigCmd(1, StaticShrine_State{5}), 178, Words({1, 5}),
                 "Parent ID: 1; State:     5");
    ExpectPacket(FixedItemStateChangeConfigCmd(1, FixedItem_State::Open, 0, true), 156, Words({1, 3, 0}).Byte(1),
                 "Parent ID: 1; State:     3; Target ID: 0; Do Sound:  true");
    // The primary target stands apart and is not counted: the list holds two ids although three
    // things are hit.
    ExpectPacket(FixedItemTargetConfigCmd(1, 2, {3, 4}), 157, Words({1, 2, 2, 3, 4}),
                 "Parent ID: 1; Primary Target ID: 2; Secondary Target IDs:;   Target 0: 3;   Target 1: 4");
    // An empty list still sends its count of 0, where a hit without targets sends nothing.
    ExpectPacket(FixedItemSkillTargetConfigCmd(1, 2, {}), 158, Words({1, 2, 0}),
                 "Parent ID: 1; Primary Target ID: 2; Skill Target IDs:");
}

}  // namespace
}  // namespace GAME
