/*
 * Links an item to a task of a quest. Load keeps the quest's path and the task's id, and
 * InitialUpdate looks both up to decide whether the item is shown. The trail follows the item's
 * life: it is loaded, updated and destroyed along with it.
 */
#include "game/items/story/QuestItem.h"

#include "engine/core/Singleton.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Text.h"
#include "game/foundation/GameText.h"
#include "game/quests/Quest2.h"
#include "game/quests/Quest2Repository.h"
#include "game/quests/Quest2Task.h"

namespace GAME {

REGISTER_CLASS(QuestItem, Item)

void QuestItem::Load(const LoadTable& record) {
    PicturedItem::Load(record);
    SetBitmapName(record.GetString("bitmap"));
    m_trail.Load(*this, record);
    m_questName = record.GetString("requiredQuestFile");
    // The path is the key for GetQuest, so it is brought into normal form once, here.
    NormalizePathInPlace(m_questName);
    m_taskUid = static_cast<unsigned>(record.GetInt("requiredTaskUID"));
    m_showsQuestItemTag = record.GetBool("showQuestItemTag");
}

void QuestItem::InitialUpdate() {
    // Set ahead of the base class's first update, which thus already sees the right visibility.
    SetVisibility(GetQuestVisibility());
    PicturedItem::InitialUpdate();
}

void QuestItem::UpdateSelf(int elapsedMs) {
    PicturedItem::UpdateSelf(elapsedMs);
    m_trail.Update(*this);
}

void QuestItem::OnDestroy() {
    // The trail goes before the base class tears down the item that it belongs to.
    m_trail.Destroy();
    PicturedItem::OnDestroy();
}

bool QuestItem::GetQuestVisibility() const {
    const Quest2* quest = Singleton<Quest2Repository>::Get()->GetQuest(m_questName);
    const Quest2Task* task = quest ? quest->GetTaskByUid(m_taskUid) : nullptr;
    // An unknown quest or task leaves the item visible; only a task that is found and complete
    // hides it.
    return !task || !task->IsComplete();
}

void QuestItem::GetUIDisplayText(const Character* character, std::vector<GameTextLine>& lines) {
    Item::GetUIDisplayText(character, lines);
    if (m_showsQuestItemTag) AppendTagParagraph(GameTextClass::ItemDirections, "tagQuestItem", lines);
    if (!AreTextDirectionsSuppressed() && !CannotPickUpMultiple())
        AppendTagParagraph(GameTextClass::ItemDirections, "tagCombineStacks", lines);
}

}  // namespace GAME
