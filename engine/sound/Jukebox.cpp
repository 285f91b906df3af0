/*
 * Keeps at most one boss track, known by its record and voice, and replaces it when another record
 * is asked for.
 */
#include "engine/sound/Jukebox.h"

#include <utility>

#include "engine/core/Engine.h"
#include "engine/sound/SoundManager.h"

namespace GAME {

void Jukebox::PlayBossMusic(const std::string& record) {
    if (record == m_bossMusic) return;
    // Also runs for an empty record, which therefore ends the music.
    StopBossMusic();
    if (record.empty()) return;
    m_bossMusic = record;
    m_bossVoice = gEngine->GetSoundManager()->StartVoice(record, {}, true);
}

void Jukebox::StopBossMusic() {
    m_bossMusic.clear();
    gEngine->GetSoundManager()->StopVoice(std::exchange(m_bossVoice, 0));
}

}  // namespace GAME
