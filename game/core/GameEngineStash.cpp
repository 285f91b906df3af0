/*
 * Looks after what a player's characters share, the transfer stash and the learned formulas, and
 * after saving it together with the character. Calls on stash and formulas are passed to m_parts,
 * and AutoSave writes both in one batch with the game's own save. SaveTransferStash writes only
 * the shared part, unless the last batch failed. A separate set remembers which epic and legendary
 * items have dropped, and its methods hold workerLock. The rest chooses save paths and moves quest
 * states to and from files.
 */
#include <set>

#include "engine/core/Engine.h"
#include "engine/core/Singleton.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/LoadTable.h"
#include "engine/data/SaveManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/core/GameEngineParts.h"
#include "game/core/GameUIInterface.h"
#include "game/core/saves/SaveDelay.h"
#include "game/core/saves/SavePaths.h"
#include "game/player/Player.h"
#include "game/quests/Quest2Repository.h"

namespace GAME {

namespace {

constexpr unsigned kFormulaPage = 42;  // a tutorial page

}  // namespace

// --- The transfer stash ----------------------------------------------------------------------------------------------

const std::vector<std::unique_ptr<InventorySack>>& GameEngine::GetTransferSacks() const {
    return m_parts->transferStash.GetSacks();
}

InventorySack* GameEngine::GetCurrentTransferSack() const { return m_parts->transferStash.GetCurrentSack(); }
unsigned GameEngine::GetCurrentTransferSackIndex() const { return m_parts->transferStash.GetCurrentSackIndex(); }
void GameEngine::SetCurrentTransferSackIndex(unsigned index) { m_parts->transferStash.SetCurrentSackIndex(index); }

// Puts the item at a given position. Here the sack index comes first and the item id last, the
// reverse of the overload below.
bool GameEngine::AddItemToTransfer(unsigned sackIndex, const Vec2& position, unsigned itemId, bool silent) {
    return m_parts->transferStash.AddItem(sackIndex, position, itemId, silent);
}

// Names no position, so finding a place is left to the stash. The id and the index are both
// unsigned, so the compiler does not notice when a call swaps them.
bool GameEngine::AddItemToTransfer(unsigned itemId, unsigned sackIndex, bool silent) {
    return m_parts->transferStash.AddItem(itemId, sackIndex, silent);
}

bool GameEngine::RemoveItemFromTransfer(unsigned itemId) { return m_parts->transferStash.RemoveItem(itemId); }

int GameEngine::TakeItemFromTransfer(unsigned itemId, int count, bool byStack, bool byRelicLevel, bool destroyTaken) {
    return m_parts->transferStash.TakeItem(itemId, count, byStack, byRelicLevel, destroyTaken);
}

// Chooses by record name, where the overload above starts from one item's id.
int GameEngine::TakeItemFromTransfer(const std::string& record, int count, bool byStack, bool byRelicLevel,
                                     bool destroyTaken) {
    return m_parts->transferStash.TakeItem(record, count, byStack, byRelicLevel, destroyTaken);
}

int GameEngine::GetTransferItemCount(const std::string& baseName, const std::vector<std::string>& prefixNames,
                                     const std::vector<std::string>& suffixNames, std::vector<unsigned>& foundIds,
                                     bool onlyComplete, bool ignoreAffixes) const {
    return m_parts->transferStash.GetItemCount(baseName, prefixNames, suffixNames, foundIds, onlyComplete,
                                               ignoreAffixes);
}

void GameEngine::GetCompatibleTransfer(unsigned itemId, std::vector<unsigned>& out) const {
    m_parts->transferStash.GetCompatible(itemId, out);
}

void GameEngine::WritePlayerTransfer(CheckedWriter& writer) const { m_parts->transferStash.Write(writer); }
// Has to read exactly what WritePlayerTransfer wrote, in the same order. The stash's verdict is
// passed on, so the caller must look at it.
bool GameEngine::ReadPlayerTransfer(CheckedReader& reader) { return m_parts->transferStash.Read(reader); }

// --- Learned formulas ------------------------------------------------------------------------------------------------

bool GameEngine::AddItemToFormulas(unsigned formulaItemId, unsigned value) {
    // A formula that is not added ends the call here, with no save and no tutorial page.
    if (!m_parts->formulas.Add(formulaItemId, value)) return false;
    if (Player* player = GetMainPlayer()) player->ForceSave();  // its bags lose the formula in the same save
    UnlockTutorialPage(kFormulaPage, true);
    return true;
}

// Returns the number that Find gives, not a bool, despite the name.
unsigned GameEngine::IsItemInFormulas(const std::string& record) const { return m_parts->formulas.Find(record); }
// The list is a copy, so changing it does not change the learned formulas.
std::vector<unsigned> GameEngine::GetFormulas() const { return m_parts->formulas.GetIds(); }

// --- Rare items that have dropped ------------------------------------------------------------------------------------

bool GameEngine::HasDroppedEpicOrLegendaryItem(const std::string& record) const {
    // The set is shared between threads, so each of these four methods holds the lock for its
    // whole body. Asking here and then registering are two separate locks; another thread can
    // register the same record in between.
    const CriticalSectionLock lock(m_parts->workerLock);
    return m_parts->droppedRareItems.contains(record);
}

void GameEngine::RegisterEpicOrLegendaryItem(const std::string& record) {
    const CriticalSectionLock lock(m_parts->workerLock);
    m_parts->droppedRareItems.insert(record);
}

void GameEngine::ClearDroppedEpicsAndLegendaries() {
    const CriticalSectionLock lock(m_parts->workerLock);
    m_parts->droppedRareItems.clear();
}

void GameEngine::LogDroppedEpicsAndLegendaries() const {
    const CriticalSectionLock lock(m_parts->workerLock);
    // The copy sorts the records by name, so the log has a steady order whatever container holds
    // them.
    const std::set<std::string> records(m_parts->droppedRareItems.begin(), m_parts->droppedRareItems.end());
    // The cast matches %u, because a size_t passed through variable arguments is not converted to
    // fit the format.
    gEngine->Log(kLogInfo, "%u epics and legendaries dropped this session", static_cast<unsigned>(records.size()));
    for (const std::string& record : records) gEngine->Log(kLogInfo, "%s", record.c_str());
}

// --- Saving ----------------------------------------------------------------------------------------------------------

// After a failed auto-save the character's file is out of date, and what all characters share must not get ahead of it.
void GameEngine::SaveTransferStash() {
    // The last two conditions repeat the guard of AutoSave. Without them, a call that AutoSave
    // turns down at once would leave the stash unsaved; with them, it is saved directly below.
    if (m_game->lastAutoSave.HasFailed() && IsSaveEnabled() && m_ui) return AutoSave();
    m_parts->transferStash.Save();
    m_parts->formulas.Save();
}

// All files are saved together, or an item just moved between a bag and the stash could end up in both or in neither,
// and a formula just learned could still lie in the bags.
void GameEngine::AutoSave() {
    if (!IsSaveEnabled() || !m_ui) return;
    // While the delay is on, only the player is told to save. No batch is opened, and lastAutoSave
    // keeps its earlier result.
    if (SaveDelay::IsOn()) {  // a host may save when it hears of progress
        if (Player* player = GetMainPlayer()) player->ForceSave();
        return;
    }
    // Runs before the batch opens, so whatever it changes is in place when the files are written.
    Singleton<Quest2Repository>::Get()->Settle();
    {
        const SaveBatch batch(*gEngine->GetSaveManager());
        // Taken before anything is written, so this is not yet the outcome but a handle on it. It
        // must be asked only after the block, where the batch has ended.
        m_game->lastAutoSave = batch.GetResult();
        m_ui->SaveGame();  // first, because the item on the host's cursor may return to the transfer stash
        m_parts->transferStash.Save();
        m_parts->formulas.Save();
    }
    // Stands outside the block on purpose, since the batch ends at the closing brace. The failure
    // is also remembered: the next SaveTransferStash then tries a full AutoSave instead of writing
    // the shared files alone.
    if (m_game->lastAutoSave.HasFailed())
        gEngine->Log(kLogFailure, "The game is not saved; stash and character stay as they were.");
}

std::string GameEngine::GetSharedSavePath(const std::string& name) const {
    const Player* player = GetMainPlayer();
    // With no main player the path is the one for characters that are not hardcore.
    return GetSharedSaveFile(name, player && player->IsHardcore());
}

std::string GameEngine::GetFullSaveFolder(const Player* player) const {
    // An empty string means that there is no folder, so callers must test for it before adding a
    // file name.
    if (!player) return "";
    const std::string mainWorld = GetDatabase().GetString("mainWorld");
    // A world counts as custom only if the record names a main world and the current one differs
    // from it in more than upper and lower case. With "mainWorld" empty, no world is custom and
    // the current world is not even asked for its name.
    const bool isCustomWorld = !mainWorld.empty() && !PathStringEqualsNoCase(mainWorld, gEngine->GetWorld()->GetName());
    return GetPlayerSaveFolder(*player, isCustomWorld);
}

// Nothing is returned, so the log is the only place that tells a missing player, a success and a
// failed write apart. LoadQuestStatesFromFile reports in the same way.
void GameEngine::SaveQuestStatesToFile(const std::string& path) {
    Player* player = GetMainPlayer();
    if (!player)
        gEngine->Log(kLogInfo, "Unable to save quest states to file, no active player!");
    else if (player->SaveQuestStatesToFile(path))
        gEngine->Log(kLogInfo, "Saved quest states to '%s'", path.c_str());
    else
        gEngine->Log(kLogFailure, "Unable to write quest states to '%s'!", path.c_str());
}

void GameEngine::LoadQuestStatesFromFile(const std::string& path) {
    Player* player = GetMainPlayer();
    if (!player)
        gEngine->Log(kLogInfo, "Unable to load quest states from file, no active player!");
    else if (player->LoadQuestStatesFromFile(path))
        gEngine->Log(kLogInfo, "Loaded quest states from '%s'", path.c_str());
    else
        gEngine->Log(kLogFailure, "Unable to read quest states from '%s'!", path.c_str());
}

}  // namespace GAME
