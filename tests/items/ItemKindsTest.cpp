/*
 * Runs the same checks over a table of item classes to pin down where the kinds differ. Each class
 * name also names its record, so a loop can write the record, make the item and compare it with
 * its row. HeroFixture supplies the world, the hero and a host that counts calls. Further tests
 * drop items whose records name things that don't exist, with and without a player, and follow a
 * trail through its item's flight.
 */
#include <typeinfo>

#include "engine/effects/EffectEntity.h"
#include "game/inventory/cursors/CursorHandlerItemOnItem.h"
#include "tests/items/HeroFixture.h"

namespace GAME {
namespace {

using ItemKindsTest = HeroFixture;

// Compares exact types, so a cursor derived from the expected one doesn't pass. The null check
// comes first because typeid of a dereferenced null pointer throws.
template <class Cursor>
bool IsCursor(const CursorHandler* cursor) {
    return cursor && typeid(*cursor) == typeid(Cursor);
}

struct ItemKindRow {
    const char* name;
    int type, classification;
    bool (*isItsCursor)(const CursorHandler*) = nullptr;  // null: it has none
    // Also tells what a call without a character gives: null if true, a cursor if false. Kinds
    // that have no cursor must therefore keep true.
    bool asksRequirements = true;
};
constexpr ItemKindRow kItemKinds[] = {
    {"OneShot", 17, 9},
    {"OneShot_Potion", 17, 6, IsCursor<CursorHandlerItemUse>, false},
    {"OneShot_PotionHealth", 17, 6, IsCursor<CursorHandlerItemUse>, false},
    {"OneShot_PotionMana", 17, 6, IsCursor<CursorHandlerItemUse>, false},
    {"OneShot_Scroll", 17, 12, IsCursor<CursorHandlerItemUse>},
    {"ItemUsableSkill", 0, 12, IsCursor<CursorHandlerItemUse>},
    {"OneShot_Dye", 17, 7, IsCursor<CursorHandlerItemUse>, false},
    {"OneShot_Gold", 17, 7},
    {"OneShot_Food", 17, 6},
    {"OneShot_Sack", 18, 7},
    {"OneShot_InstantReward", 17, 7},
    {"QuestItem", 19, 9},
    {"ItemNote", 20, 13, IsCursor<CursorHandlerItemUse>},
    {"ItemFactionBooster", 23, 15, IsCursor<CursorHandlerFactionBooster>},
    {"ItemFactionWarrant", 23, 15, IsCursor<CursorHandlerFactionBooster>},
    {"ItemDevotionReset", 24, 6, IsCursor<CursorHandlerDevotionReset>},
    {"ItemArtifact", 11, 10},
    {"ItemTransmuter", 22, 12, IsCursor<CursorHandlerTransmute>, false},
    {"Weapon", 0, 9},
    {"ItemArtifactFormula", 12, 11, IsCursor<CursorHandlerItemUse>},
};

TEST_F(ItemKindsTest, EachKindHasItsTypeClassificationPictureAndCursor) {
    for (const ItemKindRow& kind : kItemKinds) {
        SCOPED_TRACE(kind.name);
        // All records ask for the same classification, so where the rows differ, the kind decides.
        // The required level gives the cursor something to check.
        Record(kind.name, kind.name,
               {{"itemClassification", "Quest"}, {"levelRequirement", 1}, {"emptyBitmap", "cell.tex"}});
        Item& item = Make({.baseName = kind.name});
        EXPECT_EQ(static_cast<int>(item.GetItemType()), kind.type);
        EXPECT_EQ(static_cast<int>(item.GetItemClassification()), kind.classification);
        EXPECT_NE(item.GetBitmap(), nullptr);
        const auto cursor = item.CreateSecondaryCursorHandler(hero);
        EXPECT_TRUE(kind.isItsCursor ? kind.isItsCursor(cursor.get()) : !cursor);
        EXPECT_EQ(item.CreateSecondaryCursorHandler(nullptr) != nullptr, !kind.asksRequirements);
    }
}

TEST_F(ItemKindsTest, AnItemExistsWithoutWhatItsRecordNamesAndWithoutAPlayer) {
    // The round with the hero comes first; after he is destroyed, nothing below may use him.
    for (const bool hasMainPlayer : {true, false}) {
        if (!hasMainPlayer) ObjectManager::DestroyObject(hero);
        for (const ItemKindRow& kind : kItemKinds) {
            SCOPED_TRACE(kind.name);
            Entries entries{{"Class", kind.name}, {"reagentBaseQuantity", 1}};
            for (const char* key : {"bitmap", "useSound", "trailEffect", "pickupEffect", "loopingEffect", "skillName",
                                    "requiredQuestFile", "bonusTableName", "petBonusName", "itemSkillName",
                                    "artifactName", "reagentBaseBaseName", "boostedFaction"})
                entries.emplace_back(key, "nothing");
            world.Record(kind.name, LoadTable(entries));
            Item& item = Drop({.baseName = kind.name, .relicBonus = "nothing"}, 10);
            world.Frame();
            EXPECT_TRUE(item.IsVisible());
            EXPECT_EQ(item.GetBitmap(), nullptr);
            EXPECT_FALSE(GetTooltip(item).empty());
            // Without a character these calls must do no harm and have no effect: the checks after
            // the loops expect no note read and no formula learned.
            item.OnPickup(nullptr);
            item.OnDropped(nullptr);
            item.Use(nullptr);
        }
    }
    EXPECT_EQ(host.notesRead, 0);
    EXPECT_TRUE(gGameEngine->GetFormulas().empty());
}

TEST_F(ItemKindsTest, ATrailEmitsWhileItsItemFliesAndGoesWithIt) {
    // A looping effect doesn't end by itself, so it is the landing that stops it.
    world.Record("sparks", {{"Class", "EffectEntity"}, {"looping", true}});
    for (const char* kind : {"OneShot_Dye", "QuestItem"}) {
        SCOPED_TRACE(kind);
        Record(kind, kind, {{"trailEffect", "sparks"}});
        Item& item = Drop({.baseName = kind, .motion = {0, 3, 0}}, 10);
        const auto* trail = DynamicCast<EffectEntity>(item.GetAttachedEntity(0));
        ASSERT_NE(trail, nullptr);
        // Kept because the pointer is no longer valid once the item has taken the trail with it.
        const unsigned trailId = trail->GetObjectId();
        EXPECT_FALSE(trail->IsEmitting());
        world.Frames(2);
        EXPECT_TRUE(trail->IsEmitting());
        world.Frames(150);
        // The item must have come to rest, or the next check would say nothing about landing.
        ASSERT_FALSE(item.PhysicsIsSimulated());
        EXPECT_FALSE(trail->IsEmitting());
        ObjectManager::DestroyObject(&item);
        EXPECT_EQ(ObjectManager::GetObject(trailId), nullptr);
    }
}

}  // namespace
}  // namespace GAME
