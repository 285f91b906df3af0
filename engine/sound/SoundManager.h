#pragma once

#include <limits>
#include <span>
#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

// A sound that is playing. A voice without a position is heard everywhere.
struct Voice {
    unsigned id = 0;
    std::string record;
    WorldVec3 position;
    bool loops = false;
    unsigned trackedId = 0;  // the object that it follows, 0: none
    float timeLeft = 0;      // ms, infinite for a loop
};

// One sound file, held by voice lines, conversation steps and boss music.
class SoundDescriptor {
public:
    void PreLoad(int priority);
    bool IsStream() const { return m_isStream; }
    void SetPosition(const WorldVec3& position) { m_position = position; }
    void SetMode(int mode) { m_mode = mode; }
    int GetMode() const { return m_mode; }

private:
    friend class SoundManager;

    std::string m_record;
    bool m_isStream = false;
    int m_mode = 0;
    WorldVec3 m_position;
    unsigned m_voice = 0;
};

// Tracks which sounds are playing and when they end. No audio is output.
class SoundManager {
public:
    bool Load(const std::string& record, SoundDescriptor&);  // false: no such record, the descriptor stays silent
    void Unload(SoundDescriptor&);                           // stops it; harmless when never loaded
    void Play2D(SoundDescriptor&, bool loops = false);
    void Play3D(SoundDescriptor&, bool loops = false);
    void StopPlaying(SoundDescriptor&);
    bool IsPlaying(const SoundDescriptor&) const;

    // No region until a host sets it: ambient loops stay off.
    const WorldVec3& GetEarsPosition() const { return m_ears; }
    void SetEarsPosition(const WorldVec3& position) { m_ears = position; }
    std::span<const Voice> GetVoices() const { return m_voices; }
    void Update(int elapsedMs);  // called every frame by the engine

    // For SoundPak: voices by id. 0 is no voice; the id of a voice that has ended is ignored.
    unsigned StartVoice(const std::string& record, const WorldVec3& position, bool loops, unsigned trackedId = 0);
    void StopVoice(unsigned id);
    void ReleaseVoice(unsigned id);  // the owner gives the voice up: a loop stops, other sounds play to their end
    void FadeVoice(unsigned id, int fadeMs);
    void LoopVoice(unsigned id);  // from now on, also if it was fading
    void TrackObject(unsigned id, unsigned objectId);
    const Voice* FindVoice(unsigned id) const;

private:
    void Start(SoundDescriptor&, const WorldVec3& position, bool loops);
    Voice* GetVoice(unsigned id);

    WorldVec3 m_ears;
    std::vector<Voice> m_voices;  // by id
    unsigned m_lastVoice = 0;
};

}  // namespace GAME
