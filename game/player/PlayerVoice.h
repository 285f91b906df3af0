#pragma once

#include <array>

#include "game/foundation/InterfaceSound.h"

namespace GAME {

class LoadTable;
class SoundPak;

// In the order of their records' keys.
enum class PlayerSound : int {
    InventoryFull,
    PickUp,
    LockedChest,
    LockedShrine,
    LockedDoor,
    LockedQuestObject,
    NotEnoughMana,
    InvalidEquipment,
    SkillCooldown,
    ItemCooldown,
};
constexpr int kNumPlayerSounds = 10;

// The player's spoken warnings: that something is locked, or why something can't be done. A warning isn't repeated
// within a short time.
class PlayerVoice {
public:
    void Load(const LoadTable&);
    void PreLoad();
    void Update(int elapsedMs);

    void Play(PlayerSound sound) { m_sounds[static_cast<int>(sound)].Play(); }
    void PlayLocked(PlayerSound);
    void Warn(PlayerSound, unsigned id);  // `id`: the skill or item concerned

private:
    SoundPak* Get(PlayerSound sound) const { return m_sounds[static_cast<int>(sound)].Get(); }

    std::array<InterfaceSound, kNumPlayerSounds> m_sounds;
    std::array<int, kNumPlayerSounds> m_lockedMs{};         // until it may be heard again
    std::array<unsigned, kNumPlayerSounds> m_lastWarned{};  // the id of the last warning of each kind
    int m_repeatMs = 0;                                     // until the same warning may come again
    int m_pauseMs = 0;                                      // until any warning may come
};

}  // namespace GAME
