#pragma once

#include <span>
#include <string_view>

#include "engine/scripting/HookPack.h"

namespace GAME {

// A HookPack whose record names each script under a key of its own.
class KeyedHookPack : public HookPack {
public:
    // Loads the hooks from the record named under `hooksKey` in the object's record, or else from the object's record
    // itself.
    void Load(unsigned objectId, const LoadTable& record, std::string_view hooksKey);

protected:
    explicit KeyedHookPack(std::span<const char* const> keys);  // by slot; "" for a slot that no record fills
    bool LoadHooks(unsigned objectId, const LoadTable& record) override;

private:
    std::span<const char* const> m_keys;
};

// The hooks of a trigger volume. Each is called with the id of an entity that is or may be inside.
class AreaTriggerHookPack final : public KeyedHookPack {
public:
    enum Slot : unsigned { kShouldTrigger = 0, kOnEnter = 1, kOnLeave = 2, kOnInside = 3 };
    AreaTriggerHookPack();
};

class ChestHookPack final : public KeyedHookPack {
public:
    enum Slot : unsigned { kOnOpen = 0 };  // arguments: chest, player
    ChestHookPack();
};

class DestructibleHookPack final : public KeyedHookPack {
public:
    enum Slot : unsigned { kOnBroken = 0 };
    DestructibleHookPack();
};

// The hooks of doors, levers and entrances.
class InteractableHookPack final : public KeyedHookPack {
public:
    enum Slot : unsigned { kOnInteract = 1 };
    InteractableHookPack();

    bool ExecuteOnInteract(unsigned objectId, unsigned userId);  // true: the script has handled the interaction
};

// The hooks of spawn proxies.
class ProxyHookPack final : public KeyedHookPack {
public:
    enum Slot : unsigned { kOnSpawn = 0 };  // argument: the placed object
    ProxyHookPack();
};

class ShrineHookPack final : public KeyedHookPack {
public:
    enum Slot : unsigned { kOnRestored = 0 };
    ShrineHookPack();
};

}  // namespace GAME
