#include "game/core/GameEngine.h"
#include "game/inventory/InventorySack.h"

namespace GAME {

const std::vector<std::unique_ptr<InventorySack>>& GameEngine::GetTransferSacks() const {
    static std::vector<std::unique_ptr<InventorySack>> none;
    return none;
}
InventorySack* GameEngine::GetCurrentTransferSack() const { return nullptr; }
unsigned GameEngine::GetCurrentTransferSackIndex() const { return 0; }
void GameEngine::SetCurrentTransferSackIndex(unsigned) {}
bool GameEngine::AddItemToTransfer(unsigned, const Vec2&, unsigned, bool) { return false; }
bool GameEngine::AddItemToTransfer(unsigned, unsigned, bool) { return false; }
bool GameEngine::RemoveItemFromTransfer(unsigned) { return false; }
int GameEngine::TakeItemFromTransfer(unsigned, int, bool, bool, bool) { return 0; }
int GameEngine::TakeItemFromTransfer(const std::string&, int, bool, bool, bool) { return 0; }
int GameEngine::GetTransferItemCount(const std::string&, const std::vector<std::string>&,
                                     const std::vector<std::string>&, std::vector<unsigned>&, bool, bool) const {
    return 0;
}
void GameEngine::GetCompatibleTransfer(unsigned, std::vector<unsigned>&) const {}
bool GameEngine::AddItemToFormulas(unsigned, unsigned) { return false; }
unsigned GameEngine::IsItemInFormulas(const std::string&) const { return 0; }
std::vector<unsigned> GameEngine::GetFormulas() const { return {}; }
bool GameEngine::HasDroppedEpicOrLegendaryItem(const std::string&) const { return false; }
void GameEngine::RegisterEpicOrLegendaryItem(const std::string&) {}
void GameEngine::ClearDroppedEpicsAndLegendaries() {}
void GameEngine::LogDroppedEpicsAndLegendaries() const {}
void GameEngine::WritePlayerTransfer(CheckedWriter&) const {}
void GameEngine::WriteFormulas(CheckedWriter&) const {}
bool GameEngine::ReadPlayerTransfer(CheckedReader&) { return false; }
bool GameEngine::ReadFormulas(CheckedReader&) { return false; }
void GameEngine::AutoSave() {}
std::string GameEngine::GetSharedSavePath(const std::string&) const { return {}; }
std::string GameEngine::GetFullSaveFolder(const Player*) const { return {}; }
void GameEngine::SaveQuestStatesToFile(const std::string&) {}
void GameEngine::LoadQuestStatesFromFile(const std::string&) {}

}  // namespace GAME
