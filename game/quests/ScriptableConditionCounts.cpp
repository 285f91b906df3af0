/*
 * Implements the conditions that follow game events: items held, monsters or whole groups killed,
 * and uses of an object. OnActivate registers the event handlers, and a matching event ends in
 * MarkChanged, which tells HasChanged and sets the dirty flag. Kills and uses are tallied from
 * these events, so those that happen while the condition is inactive are lost. Items are counted
 * afresh from the main player at each evaluation, and their events only signal a change.
 */
#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/IOStream.h"
#include "engine/data/LocalizationManager.h"
#include "engine/graphics/Cue.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/player/Player.h"
#include "game/quests/ScriptableConditionKinds.h"

namespace GAME {

namespace {

void ShowProgress(const std::wstring& objective) {
    gEngine->ShowCinematicText(LocalizationManager::Instance().Localize("tagQuestUpdate"), objective,
                               CinematicTextType::QuestObjective, {1, 1, 1, 1});
}

}  // namespace

// --- Items ----------------------------------------------------------------------------------------------------------

void ScriptableCondition_HasItem::Read(BinaryReader& reader) {
    reader.ReadString(m_item);
    m_threshold = reader.ReadInt32();
    // Only version 1 stores this byte. Reading it for another version would shift all data that
    // follows by one byte, so the default of true stays.
    if (GetVersion() == 1) m_onlyComplete = reader.ReadByte() != 0;
}

int ScriptableCondition_HasItem::CountItems() const {
    const Player* player = gGameEngine->GetMainPlayer();
    std::vector<unsigned> ids;
    return player ? player->GetItemCount(m_item, {}, {}, ids, m_onlyComplete, /*ignoreAffixes=*/false,
                                         /*inventoryOnly=*/false)
                  : 0;
}

bool ScriptableCondition_HasItem::Evaluate(Entity*) const {
    // The player is checked here as well because CountItems returns 0 without one, and a
    // comparison such as "< 5" would then hold.
    return gGameEngine->GetMainPlayer() && Compare(CountItems(), m_threshold);
}

std::wstring ScriptableCondition_HasItem::Localize(const std::wstring& objective) const {
    // The shown count is capped at the threshold: with 8 items of 5 needed, the text gets 5 and 5.
    // Evaluate compares the uncapped count.
    return LocalizationManager::Instance().Localize("tagConditionHasItem", objective,
                                                    std::min(m_threshold, CountItems()), m_threshold);
}

void ScriptableCondition_HasItem::OnActivate() {
    m_added.Register();
    m_removed.Register();
}

void ScriptableCondition_HasItem::OnDeactivate() {
    m_added.UnRegister();
    m_removed.UnRegister();
}

void ScriptableCondition_HasItem::OnItem(unsigned ownerId, unsigned itemId) {
    // An owner id of 0 is refused first, so an item without an owner can't match a player id that
    // is also 0.
    if (ownerId == 0 || ownerId != gGameEngine->GetPlayerId()) return;
    const Item* item = ObjectManager::GetObject<Item>(itemId);
    if (item && PathStringEqualsNoCase(item->GetObjectName(), m_item)) MarkChanged();
}

void ScriptableCondition_HasItem::OnChanged(const std::wstring& objective) { ShowProgress(objective); }

// --- Kills ----------------------------------------------------------------------------------------------------------

void ScriptableCondition_HasKilled::Read(BinaryReader& reader) {
    // The failure check ends the loop when the data runs out, however large a damaged count is.
    for (unsigned count = reader.ReadUInt32(); count > 0 && !reader.HasFailed(); --count)
        reader.ReadString(m_names.emplace_back());
    m_needed = reader.ReadInt32();
}

void ScriptableCondition_HasKilled::StreamState(IOStream* stream) {
    stream->Stream("numKilled", m_numKilled);
    // The override has to call the base method, which clears the dirty flag; otherwise the
    // condition would still look unsaved.
    ScriptableCondition::StreamState(stream);
}

void ScriptableCondition_HasKilled::ReadProperties(CheckedReader& reader) {
    m_numKilled = static_cast<int>(reader.ReadUInt32());
    ScriptableCondition::ReadProperties(reader);
}

void ScriptableCondition_HasKilled::WriteProperties(CheckedWriter& writer) const {
    writer.WriteUInt32(static_cast<uint32_t>(m_numKilled));
    ScriptableCondition::WriteProperties(writer);
}

// The count goes on past the needed number. With "=" and 3 needed, the condition holds at the
// third kill and stops holding at the fourth.
bool ScriptableCondition_HasKilled::Evaluate(Entity*) const { return Compare(m_numKilled, m_needed); }

std::wstring ScriptableCondition_HasKilled::Localize(const std::wstring& objective) const {
    return LocalizationManager::Instance().Localize("tagConditionHasKilled", objective, std::min(m_numKilled, m_needed),
                                                    m_needed);
}

void ScriptableCondition_HasKilled::Reset() {
    m_numKilled = 0;
    // The new count has to be saved, but it isn't progress to report, so HasChanged doesn't learn
    // of it.
    MarkDirty();
}

void ScriptableCondition_HasKilled::OnChanged(const std::wstring& objective) { ShowProgress(objective); }

// Counts is virtual, which lets HasKilledProxy share this tally. Its version also records the dead
// monster, so it must be called exactly once for each death.
void ScriptableCondition_HasKilled::OnDeath(const GameEvent_CreatureDeath& event) {
    if (!Counts(event)) return;
    ++m_numKilled;
    MarkChanged();
}

// A kill by any player counts, not just one by the main player. HasKilledProxy replaces this whole
// test, including the check of the killer.
bool ScriptableCondition_HasKilled::Counts(const GameEvent_CreatureDeath& event) {
    return gGameEngine->GetFactionManager()->GetPlayerBehind(event.killerId) != 0 && IsNamed(event.objectName);
}

bool ScriptableCondition_HasKilled::IsNamed(const std::string& record) const { return PathInList(record, m_names); }

// A group counts once, when the last of its monsters dies.
bool ScriptableCondition_HasKilledProxy::Counts(const GameEvent_CreatureDeath& event) {
    const auto* monster = ObjectManager::GetObject<Monster>(event.deadId);
    // The monster object may already be gone when the event arrives; the event then supplies the
    // group.
    const SpawnGroup group = monster ? monster->GetSpawnGroup() : event.group;
    if (group.proxyName.empty() || !IsNamed(group.proxyName)) return false;
    unsigned& numDead = m_killedOfProxy[group.proxyId];
    // For a group of 3, the first two deaths leave 1 and 2 and return false; the third reaches 3
    // and counts. kCounted is tested before the increment because adding 1 to it would wrap to 0
    // and start the tally again.
    if (numDead == kCounted || ++numDead != group.size) return false;
    numDead = kCounted;
    return true;
}

// Keeps the kills in groups that are still incomplete: they go on counting.
void ScriptableCondition_HasKilledProxy::Reset() {
    ScriptableCondition_HasKilled::Reset();
    // Without their entries, finished groups start again from zero, so the same proxy id can count
    // once more after the reset.
    std::erase_if(m_killedOfProxy, [](const auto& group) { return group.second == kCounted; });
}

// --- Uses -----------------------------------------------------------------------------------------------------------

void ScriptableCondition_UsedQuestItem::Read(BinaryReader& reader) {
    reader.ReadString(m_object);
    NormalizePathInPlace(m_object);
    m_needed = reader.ReadInt32();
}

void ScriptableCondition_UsedQuestItem::StreamState(IOStream* stream) {
    stream->Stream("count", m_needed);
    ScriptableCondition::StreamState(stream);
}

// A truncated save must not lower the required count.
void ScriptableCondition_UsedQuestItem::ReadProperties(CheckedReader& reader) {
    const auto needed = static_cast<int>(reader.ReadUInt32());
    if (!reader.HasFailed()) m_needed = needed;
    ScriptableCondition::ReadProperties(reader);
}

void ScriptableCondition_UsedQuestItem::WriteProperties(CheckedWriter& writer) const {
    writer.WriteUInt32(static_cast<uint32_t>(m_needed));
    ScriptableCondition::WriteProperties(writer);
}

bool ScriptableCondition_UsedQuestItem::Evaluate(Entity*) const { return Compare(m_uses, m_needed); }

// A use counts no matter who made it. This class doesn't override OnChanged, so unlike items and
// kills its progress shows no text on the screen.
void ScriptableCondition_UsedQuestItem::OnUse(const GameEvent_FixedItemUse& event) {
    if (!PathStringEqualsNoCase(event.objectName, m_object)) return;
    ++m_uses;
    MarkChanged();
}

std::string ScriptableCondition_UsedQuestItem::GetDescription() const {
    return AddStateDebugText("UsedQuestItem '" + m_object + "', '" + GetComparisonText() + " " +
                             std::to_string(m_needed) + "'");
}

std::wstring ScriptableCondition_UsedQuestItem::GetObjectiveText() const {
    const LocalizationManager& texts = LocalizationManager::Instance();
    // -1, 0 and 1 take the text without a number; 2 and -2 take the one that gets m_needed.
    if (m_needed < -1 || m_needed > 1)
        return texts.Localize("tagQuestObjectiveUsedQuestItemMultiple", m_object, m_needed);
    return texts.Localize("tagQuestObjectiveUsedQuestItemSingle", m_object);
}

}  // namespace GAME
