/*
 * Checks how armour looks on its wearer, what it costs and demands, and how its tooltip begins.
 * Each test describes an item as a record, has Make turn it into an initialised object and then
 * asks that object for the result. Wearers are characters whose body type comes from their record.
 * Formulas and texts are put into the same world before the items that use them are made.
 */
#include <gmock/gmock.h>

#include "engine/graphics/GraphicsMesh.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "game/character/Character.h"
#include "game/core/GameTypes.h"
#include "game/foundation/GameText.h"
#include "game/items/ItemTypes.h"
#include "game/items/equipment/Armor.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

struct ArmorTest : testing::Test {
    ArmorTest() {
        for (const char* mesh : {"own.msh", "male.msh"}) world.Record(mesh, {});
        // Each body's record bears the name of its profile, so a test can spawn a wearer by body
        // type.
        for (const char* body : {"Male", "Female", "BodyTypeB"})
            world.Record(body, {{"Class", "Character"}, {"characterLife", 10}, {"characterGenderProfile", body}});
    }

    template <class T>
    T& Make(LoadTable record) {
        // The number gives each call a record of its own (armour1, armour2 and so on), so a later
        // item doesn't replace the record of an earlier one.
        const std::string name = "armour" + std::to_string(++m_numRecords);
        world.Record(name, std::move(record));
        T& item = world.Make<T>(name);
        item.InitializeItem();
        return item;
    }
    // Mesh and base texture in one string, such as "male.msh male.tex", so that one comparison
    // covers both.
    static std::string GetLook(Item& item) {
        const GraphicsMeshInstance& looks = *item.GetMeshInstance();
        return looks.GetMesh()->GetFileName() + " " + looks.GetBaseTexture();
    }

    TestWorld world;

private:
    int m_numRecords = 0;
};

TEST_F(ArmorTest, LooksAsTheBodyOfItsWearerNeeds) {
    // There is a female texture but no female mesh. The texture alone changes nothing, so a female
    // wearer sees the item's own look.
    Armor& chest = Make<Armor>({{"Class", "ArmorProtective_Chest"},
                                {"mesh", "own.msh"},
                                {"baseTexture", "own.tex"},
                                {"armorMaleMesh", "male.msh"},
                                {"armorMaleBaseTexture", "male.tex"},
                                {"armorFemaleBaseTexture", "unused.tex"}});
    // The first entry spells out std::pair to fix the element type; the second can then be plain
    // braces.
    for (const auto& [body, look] : {std::pair{"Male", "male.msh male.tex"}, {"Female", "own.msh own.tex"}}) {
        Character& wearer = world.Spawn<Character>(body);
        chest.AttachItem(&wearer, "Chest");
        EXPECT_EQ(GetLook(chest), look) << body;
        EXPECT_EQ(wearer.GetBreastSupport(), 1);
        chest.DetachItem(&wearer);
        // The look belongs to the wearer, not to the item: the same chest goes from one body to
        // the next and must return to its own mesh and texture in between. The breast support is
        // taken back as well.
        EXPECT_EQ(GetLook(chest), "own.msh own.tex");
        EXPECT_EQ(wearer.GetBreastSupport(), 0);
    }
}

TEST_F(ArmorTest, AMedalIsWornUnseenUnlessItsRecordSaysOtherwise) {
    Character& wearer = world.Spawn<Character>("Male");
    for (const bool isVisible : {false, true}) {
        Armor& medal = Make<Armor>({{"Class", "ArmorJewelry_Medal"}, {"medalVisible", isVisible}});
        medal.AttachItem(&wearer, "Medal");
        EXPECT_EQ(medal.IsVisible(), isVisible);
        medal.DetachItem(&wearer);
        // Hiding lasts only while the medal is worn, so one that has been taken off can be seen
        // again in either case.
        EXPECT_TRUE(medal.IsVisible());
    }
}

TEST_F(ArmorTest, EachKindHasItsOwnFormulas) {
    // At item level 5 a head piece costs 5 * 10 = 50 and needs 5 * 2 = 10 strength, while a ring
    // costs 5 * 100 = 500 and needs 5 * 3 = 15 intelligence. Clothing has no requirement formulas
    // of its own and must get 0, not the 1000 of the formula without a kind in front.
    world.Record("records/game/itemcostformulas.dbr", {{"armorCostEquation", "itemLevel * 10"},
                                                       {"jewelryCostEquation", "itemLevel * 100"},
                                                       {"headStrengthEquation", "itemLevel * 2"},
                                                       {"ringIntelligenceEquation", "itemLevel * 3"},
                                                       {"StrengthEquation", "1000"}});
    const struct {
        const char* kind;
        unsigned cost, strength, intelligence;
    } cases[] = {
        {"ArmorProtective_Head", 50, 10, 0}, {"ArmorJewelry_Ring", 500, 0, 15}, {"ArmorMisc_Clothing", 50, 0, 0}};
    for (const auto& c : cases) {
        const Armor& item = Make<Armor>({{"Class", c.kind}, {"itemLevel", 5}});
        EXPECT_EQ(item.GetItemCost(false), c.cost) << c.kind;
        EXPECT_EQ(item.GetStrengthRequirement(), c.strength) << c.kind;
        EXPECT_EQ(item.GetIntelligenceRequirement(), c.intelligence) << c.kind;
    }
}

TEST_F(ArmorTest, ItsTooltipBeginsWithNameAndKind) {
    // The name has five places but only style and name are filled here. The empty ones must leave
    // no extra spaces: "Woollen Cap".
    world.Text("tagItemNameOrder", L"%s %s %s %s %s");
    world.Text("QuadStringFormat", L"%s|%s|%s|%s");
    Armor& cap = Make<Armor>({{"Class", "ArmorProtective_Head"},
                              {"itemNameTag", "Cap"},
                              {"itemStyleTag", "Woollen"},
                              {"itemClassification", "Rare"},
                              {"armorClassification", "Caster"}});
    std::vector<GameTextLine> lines;
    cap.GetUIDisplayText(nullptr, lines);
    // An assertion rather than an expectation, since the lines below index into the list.
    ASSERT_GE(lines.size(), 2u);
    EXPECT_EQ(lines[0].text, L"Woollen Cap");
    EXPECT_EQ(lines[0].style, GameTextClass::ItemNameRare);
    // The first of the four places is empty, hence the leading bar. No texts are recorded for the
    // tags, so they appear as they are.
    EXPECT_EQ(lines[1].text, L"|tagRare|tagArmorClass01|tagHead");
}

}  // namespace
}  // namespace GAME
