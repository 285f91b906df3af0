/*
 * Loads the player's sounds and holds back repeats with countdowns in milliseconds, which advance
 * only through Update. PlayLocked has a countdown for each sound, while Warn shares its two among
 * all sounds. A sound that isn't there starts no countdown.
 */
#include "game/player/PlayerVoice.h"

#include "engine/data/LoadTable.h"
#include "engine/sound/SoundPak.h"

namespace GAME {

void PlayerVoice::Load(const LoadTable& record) {
    constexpr const char* kKeys[kNumPlayerSounds] = {
        "inventoryFullSound", "pickUpSoundName",        "lockedChestSound",   "lockedShrineSound",
        "lockedDoorSound",    "lockedQuestObjectSound", "notEnoughManaSound", "invalidEquipmentSound",
        "skillCooldownSound", "itemCooldownSound"};
    for (int i = 0; i < kNumPlayerSounds; ++i) m_sounds[i].SetRecord(record.GetString(kKeys[i]));
}

void PlayerVoice::PreLoad() {
    for (const InterfaceSound& sound : m_sounds) sound.PreLoad();
}

void PlayerVoice::Update(int elapsedMs) {
    const auto countDown = [elapsedMs](int& ms) {
        if (ms > 0) ms -= elapsedMs;
    };
    for (int& ms : m_lockedMs) countDown(ms);
    countDown(m_repeatMs);
    countDown(m_pauseMs);
}

void PlayerVoice::PlayLocked(PlayerSound sound) {
    constexpr int kIntervalMs = 8000;
    int& ms = m_lockedMs[static_cast<int>(sound)];
    if (!Get(sound) || ms > 0) return;
    Get(sound)->Play();
    ms = kIntervalMs;
}

void PlayerVoice::Warn(PlayerSound sound, unsigned id) {
    constexpr int kRepeatMs = 15000, kPauseMs = 9000;
    unsigned& lastId = m_lastWarned[static_cast<int>(sound)];
    // After a warning at 0 s, another id may be heard from 9 s, but the same id with the same
    // sound only from 15 s, or later if another warning has restarted the shared countdown.
    if (!Get(sound) || m_pauseMs > 0 || (m_repeatMs > 0 && id == lastId)) return;
    Get(sound)->Play();
    m_repeatMs = kRepeatMs;
    m_pauseMs = kPauseMs;
    lastId = id;
}

}  // namespace GAME
