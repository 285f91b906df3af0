#include "game/items/Item.h"

#include <algorithm>

#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/Character.h"
#include "game/core/GameEngine.h"

namespace GAME {

REGISTER_CLASS(Item, Actor)

bool ItemHookPack::LoadHooks(unsigned objectId, const LoadTable& record) {
    if (!HookPack::LoadHooks(objectId, record)) return false;
    LoadEventHook(record, kOnPickUp, "onPickUp");
    LoadEventHook(record, kOnDrop, "onDrop");
    return true;
}

Item::Item() {
    m_record.itemId = GetObjectId();
    m_record.baseName = GetObjectName();
}

Item* Item::CreateItem(const ItemReplicaInfo& info) {
    Item* item = ObjectManager::CreateObjectFromFile<Item>(info.baseName, info.itemId);
    if (!item) return nullptr;
    item->SetItemReplicaInfo(info);
    item->InitializeItem();
    return item;
}

void Item::Load(const LoadTable& record) {
    Actor::Load(record);
    m_cannotPickUpMultiple = record.GetBool("cannotPickUpMultiple");
    m_isSoulbound = record.GetBool("soulbound");
    m_maxStackSize = static_cast<unsigned>(std::max(0, record.GetInt("maxStackSize")));
    const std::string hooks = record.GetString("itemHooks");
    if (hooks.empty()) {
        m_hooks.LoadFromTable(GetObjectId(), record);
    } else {
        m_hooks.LoadFromFile(GetObjectId(), hooks);
    }
}

void Item::InitializeItem() {}

void Item::SetItemReplicaInfo(const ItemReplicaInfo& info) {
    m_record = info;
    m_record.itemId = GetObjectId();
    m_record.baseName = GetObjectName();
}

void Item::AttachItem(Character* character, const std::string& attachPoint) {
    SetVisibility(!attachPoint.empty());
    character->Attach(this, Coords::Identity(), Name::Create(attachPoint), false, false);
}

void Item::DetachItem(Character* character) {
    character->Detach(this);
    SetVisibility(true);
}

void Item::OnPickup(Character*) {
    m_record.visiblePlayerId = 0;
    SetVisibility(true);
}

bool Item::IncrementStack(unsigned count, unsigned& overflow) {
    const uint64_t sum = uint64_t{GetStackSize()} + count;
    const uint64_t size = std::min<uint64_t>(sum, GetMaxStackSize());
    overflow = static_cast<unsigned>(sum - size);
    SetStackSize(static_cast<unsigned>(size));
    return true;
}

bool Item::DecrementStack(unsigned count) {
    SetStackSize(GetStackSize() - std::min(count, GetStackSize()));
    return true;
}

bool Item::IsStackFull() const { return GetStackSize() >= GetMaxStackSize(); }

unsigned Item::GetMaxStackSize() const {
    const unsigned most = gGameEngine ? static_cast<unsigned>(std::max(0, gGameEngine->GetItemMaxStackSize())) : 0;
    return m_maxStackSize != 0 && m_maxStackSize < most ? m_maxStackSize : most;
}

}  // namespace GAME
