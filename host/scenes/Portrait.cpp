/*
 * Writes the main player's state as a map from feature name to text, so that two engines can be
 * compared without sharing an object. The constructor gathers every feature at once through the
 * helpers above it, and IsSameAs compares two such maps. Ids and pointers stay out of the text,
 * because they mean nothing in another engine. Where the order of objects may vary, the parts are
 * sorted; where position has a meaning, they are not.
 */
#include "host/scenes/Portrait.h"

#include <sstream>

#include "engine/core/Engine.h"
#include "engine/core/Singleton.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/core/GameEngine.h"
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/items/Item.h"
#include "game/player/PlayStats.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/quests/Quest2.h"
#include "game/quests/Quest2Repository.h"
#include "game/quests/Quest2Task.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "host/hero/Sight.h"
#include "host/scenes/Scenes.h"
#include "host/ui/Words.h"

namespace GAME::sample {
namespace {

// Puts a space after each value. Floating-point numbers get the stream's usual six significant
// digits, so 12.34567 becomes "12.3457" and smaller differences don't count.
template <class... Values>
std::string Write(const Values&... values) {
    std::ostringstream text;
    ((text << values << ' '), ...);
    return text.str();
}

// Sorted, because ids, and with them the order of objects, differ from one engine to the next.
std::string JoinSorted(std::vector<std::string> parts) {
    std::ranges::sort(parts);
    return Join(parts, "; ");
}

// Describes an item by its records, seed and stack size, not by its id. An id without an item, as
// for an empty slot, gives "nothing".
std::string DescribeItem(unsigned id) {
    const Item* item = ObjectManager::GetObject<Item>(id);
    if (!item) return "nothing";
    const ItemReplicaInfo& make = item->GetRecord();
    return Write(make.baseName, make.prefixName, make.suffixName, make.relicName, make.seed, make.stackSize);
}

// The place is part of the text, so an item that has moved within the sack counts as a change.
std::string DescribeSack(const InventorySack& sack) {
    std::vector<std::string> items;
    for (const auto& [id, place] : sack.GetInventory()) items.push_back(Write(DescribeItem(id), place.x, place.y));
    return JoinSorted(items);
}

// Left unsorted, since the position in the list tells the slot. Empty slots are written as
// "nothing" and so keep the later ones in place.
std::string DescribeEquipment() {
    std::vector<std::string> items;
    for (int slot = 1; slot <= static_cast<int>(EquipmentCtrlLocation::Medal); ++slot)
        items.push_back(DescribeItem(GetController().GetEquipmentCtrl().GetItem(EquipmentCtrlLocation{slot})));
    return Join(items, "; ");
}

// Both levels are written, so a change in either shows. The bound auto-cast skill is given by its
// record, or left empty if there is none.
std::string DescribeSkills(const Player& player) {
    std::vector<std::string> skills;
    for (const Skill* skill : player.GetSkillManager().GetSkillList()) {
        const Skill* bound = skill->GetAutoCastSkill();
        skills.push_back(Write(skill->GetObjectName(), skill->GetSkillLevel(), skill->GetCurrentLevel(),
                               bound ? bound->GetObjectName() : ""));
    }
    return JoinSorted(skills);
}

// Also tells whether each skill is active, so one that ran before the save must run again after
// it.
std::string DescribeItemSkills(const Player& player) {
    std::vector<std::string> skills;
    for (const Skill* skill : player.GetSkillManager().GetItemSkillList())
        skills.push_back(
            Write(skill->GetObjectName(), skill->GetCurrentLevel(), skill->GetActiveState().active ? "runs" : "rests"));
    return JoinSorted(skills);
}

// Two items of the same record stay two entries, so a lost duplicate is noticed.
std::string DescribePrices() {
    std::vector<std::string> prices;
    for (const Item* item : GetBelongings())
        prices.push_back(Write(item->GetObjectName(), item->GetItemCost(/*withStack=*/true)));
    return JoinSorted(prices);
}

// The types are written in their numeric order, so the position alone tells which total has
// changed.
std::string DescribeTotals(const Player& player) {
    std::string totals;
    for (int type = 0; type < kNumCharAttributeTypes; ++type)
        totals += Write(player.GetTotalCharAttribute(static_cast<CharAttributeType>(type)));
    return totals;
}

// Without the skill of an item that isn't worn: a save doesn't keep it.
std::string DescribeBar(const PlayerHotSlotCtrl& bar) {
    std::string text;
    for (unsigned slot = 0; slot < PlayerHotSlotCtrl::kNumSlots; ++slot) {
        std::wstring name;
        const HotSlotOption* option = bar.GetHotSlotOption(slot);
        // Empty, invalid and nameless options are skipped. The slot number is written with each
        // name, so that a skill moved from slot 0 to slot 2 still shows.
        if (option && option->Validate() == HotSlotOption::ValidationResult::Valid) option->GetDisplayName(name, false);
        if (!name.empty()) text += Write(slot, Plain(name));
    }
    return text;
}

// Writes one entry per task, in the order in which the repository and the quest give them. Nothing
// is sorted here, so that order must be the same in both engines.
std::string DescribeQuests() {
    std::vector<Quest2*> quests;
    Singleton<Quest2Repository>::Get()->GetQuests(quests, Quest2Repository::kAll);
    std::string text;
    for (const Quest2* quest : quests) {
        for (const auto& task : quest->GetTasks())
            text += Write(quest->GetFileName(), task->GetUid(), static_cast<int>(task->GetState()));
    }
    return text;
}

}  // namespace

// The player must be the main one: equipment, bag, prices and standing are read through the global
// helpers, not from the parameter. Sack 0 must exist, as it is dereferenced.
Portrait::Portrait(const Player& player) {
    const auto total = [&](CharAttributeType type) { return player.GetTotalCharAttribute(type); };
    const PlayStats& deeds = player.GetPlayStats();
    m_features = {
        {"name", NameOf(player)},
        {"level and experience", Write(player.GetCharLevel(), player.GetExperiencePoints())},
        {"points", Write(player.GetSkillPoints(), player.GetModifierPoints(), player.GetDevotionPoints())},
        {"attributes", Write(total(CharAttributeType::Strength), total(CharAttributeType::Dexterity),
                             total(CharAttributeType::Intelligence), player.GetLifeLimit(), player.GetManaLimit())},
        {"statistics",
         Write(deeds.GetNumberOfMonsterKills(), deeds.GetNumberOfBossKills(), deeds.GetNumberOfDeaths(),
               deeds.GetHitsReceived(), deeds.GetNumberOfItemsCrafted(), deeds.GetNumberOfShrinesRestored())},
        {"gold", Write(player.GetCurrentMoney())},
        {"equipment", DescribeEquipment()},
        {"bag", DescribeSack(*GetController().GetInventoryCtrl().GetSack(0))},
        {"stash", DescribeSack(*gGameEngine->GetCurrentTransferSack())},
        {"formulas", Write(gGameEngine->GetFormulas().size())},
        {"skills", DescribeSkills(player)},
        {"skills of items", DescribeItemSkills(player)},
        {"totals", DescribeTotals(player)},
        {"speeds", Write(player.GetRunSpeed(), player.GetAttackSpeed(), player.GetSpellCastSpeed())},
        {"prices", DescribePrices()},
        {"bar", DescribeBar(player.GetPlayerHotSlotCtrl())},
        {"quests", DescribeQuests()},
        {"standing", DescribeStanding()},
    };
}

// Goes on after a difference, so that one run logs them all.
bool Portrait::IsSameAs(const Portrait& earlier) const {
    for (const auto& [what, now] : m_features) {
        // Both portraits have the same keys, because the constructor fills a fixed list; at()
        // would throw for a missing one.
        const std::string& before = earlier.m_features.at(what);
        if (now != before)
            gEngine->Log(kLogFailure, "The save has changed the hero's %s from \"%s\" to \"%s\".", what.c_str(),
                         before.c_str(), now.c_str());
    }
    return m_features == earlier.m_features;
}

}  // namespace GAME::sample
