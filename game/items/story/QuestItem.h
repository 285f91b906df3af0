#pragma once

#include <string>

#include "game/items/ItemTrail.h"
#include "game/items/PicturedItem.h"

namespace GAME {

// An item that a quest asks for. It stays with the character that found it, and is hidden if its task was complete when
// it entered the world.
class QuestItem : public PicturedItem {
    GAME_CLASS(QuestItem)
public:
    void Load(const LoadTable&) override;
    void InitialUpdate() override;
    void UpdateSelf(int elapsedMs) override;
    void OnDestroy() override;
    Item_Type GetItemType() const override { return Item_Type::QuestItem; }
    bool CanBePlacedInTransferStash() const override { return false; }
    void GetUIDisplayText(const Character*, std::vector<GameTextLine>&) override;

private:
    bool GetQuestVisibility() const;

    ItemTrail m_trail;
    std::string m_questName;  // empty: never hidden
    unsigned m_taskUid = 0;
    bool m_showsQuestItemTag = false;
};

}  // namespace GAME
