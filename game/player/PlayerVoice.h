#pragma once

#include <array>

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

// What a player tells whoever plays it: that something is locked, or why something can't be done. It says nothing twice
// in a short time.
class PlayerVoice {
public:
    PlayerVoice() = default;
    ~PlayerVoice();
    PlayerVoice(const PlayerVoice&) = delete;
    PlayerVoice& operator=(const PlayerVoice&) = delete;

    void Load(const LoadTable&);
    void PreLoad();
    void Update(int elapsedMs);

    void Play(PlayerSound);
    void PlayLocked(PlayerSound);
    void Warn(PlayerSound, unsigned id);  // of the skill or the item that it is about

private:
    SoundPak* Get(PlayerSound sound) const { return m_sounds[static_cast<int>(sound)]; }

    std::array<SoundPak*, kNumPlayerSounds> m_sounds{};     // null where the record names none
    std::array<int, kNumPlayerSounds> m_lockedMs{};         // until it may be heard again
    std::array<unsigned, kNumPlayerSounds> m_lastWarned{};  // ids
    int m_repeatMs = 0;                                     // until the same warning may come again
    int m_pauseMs = 0;                                      // until any may
};

}  // namespace GAME
