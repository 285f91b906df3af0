/*
 * Ties the slots of each kind of hook pack to the record keys that name their scripts. A derived
 * class only passes its key table to KeyedHookPack, whose LoadHooks walks it by slot.
 */
#include "game/quests/HookPacks.h"

#include "engine/data/LoadTable.h"

namespace GAME {

namespace {

// The position of a key is its slot number, so the order in these tables must match the Slot enums
// in the header.
constexpr const char* kAreaTriggerKeys[] = {"shouldTrigger", "onEnter", "onLeave", "onInside"};
constexpr const char* kChestKeys[] = {"onOpen"};
constexpr const char* kDestructibleKeys[] = {"onBroken"};
// The empty key holds slot 0, so that onInteract lands on slot 1, the value of kOnInteract.
constexpr const char* kInteractableKeys[] = {"", "onInteract"};
constexpr const char* kProxyKeys[] = {"onSpawn"};
constexpr const char* kShrineKeys[] = {"onRestored"};

}  // namespace

KeyedHookPack::KeyedHookPack(std::span<const char* const> keys)
    : HookPack(static_cast<unsigned>(keys.size())), m_keys(keys) {}

void KeyedHookPack::Load(unsigned objectId, const LoadTable& record, std::string_view hooksKey) {
    const std::string hooks = record.GetString(hooksKey);
    if (hooks.empty())
        LoadFromTable(objectId, record);
    else
        LoadFromFile(objectId, hooks);
}

bool KeyedHookPack::LoadHooks(unsigned objectId, const LoadTable& record) {
    if (!HookPack::LoadHooks(objectId, record)) return false;
    for (unsigned slot = 0; slot < m_keys.size(); ++slot)
        if (*m_keys[slot]) LoadEventHook(record, slot, m_keys[slot]);
    return true;
}

AreaTriggerHookPack::AreaTriggerHookPack() : KeyedHookPack(kAreaTriggerKeys) {}
ChestHookPack::ChestHookPack() : KeyedHookPack(kChestKeys) {}
DestructibleHookPack::DestructibleHookPack() : KeyedHookPack(kDestructibleKeys) {}
InteractableHookPack::InteractableHookPack() : KeyedHookPack(kInteractableKeys) {}
ProxyHookPack::ProxyHookPack() : KeyedHookPack(kProxyKeys) {}
ShrineHookPack::ShrineHookPack() : KeyedHookPack(kShrineKeys) {}

bool InteractableHookPack::ExecuteOnInteract(unsigned objectId, unsigned userId) {
    return ExecuteTwoObjectHookBool(kOnInteract, objectId, userId);
}

}  // namespace GAME
