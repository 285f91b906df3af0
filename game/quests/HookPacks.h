#pragma once

#include <span>
#include <string_view>

#include "engine/scripting/HookPack.h"

namespace GAME {

// The scripts of one kind of object. Its record names them, each under a key of its own.
class KeyedHookPack : public HookPack {
public:
    // From the record that the object's own one names under the key, or else from the own one itself.
    void Load(unsigned objectId, const LoadTable& record, std::string_view hooksKey);

protected:
    explicit KeyedHookPack(std::span<const char* const> keys);  // by slot; "" for a slot that no record fills
    bool LoadHooks(unsigned objectId, const LoadTable& record) override;

private:
    std::span<const char* const> m_keys;
};

// Of a trigger volume. Each is called with the id of who is or may be inside.
class AreaTriggerHookPack final : public KeyedHookPack {
public:
    enum Slot : unsigned { kShouldTrigger = 0, kOnEnter = 1, kOnLeave = 2, kOnInside = 3 };
    AreaTriggerHookPack();
};

class ChestHookPack final : public KeyedHookPack {
public:
    enum Slot : unsigned { kOnOpen = 0 };  // chest, player
    ChestHookPack();
};

class DestructibleHookPack final : public KeyedHookPack {
public:
    enum Slot : unsigned { kOnBroken = 0 };
    DestructibleHookPack();
};

// Of doors, levers and entrances.
class InteractableHookPack final : public KeyedHookPack {
public:
    enum Slot : unsigned { kOnInteract = 1 };
    InteractableHookPack();

    bool ExecuteOnInteract(unsigned objectId, unsigned userId);  // true: the script has done it all
};

// Of spawn proxies.
class ProxyHookPack final : public KeyedHookPack {
public:
    enum Slot : unsigned { kOnSpawn = 0 };  // what it placed
    ProxyHookPack();
};

class ShrineHookPack final : public KeyedHookPack {
public:
    enum Slot : unsigned { kOnRestored = 0 };
    ShrineHookPack();
};

}  // namespace GAME
