/*
 * Loads up to five sounds each for short greetings, long greetings and goodbyes, and plays a
 * random one on request along with a looping talk animation. Load fills the three lists, Update
 * counts down the wait for the next long greeting, and Speak chooses what is heard. m_lastLine
 * points into these lists, so it has to be cleared before they are replaced.
 */
#include "game/monsters/npc/DialogPak.h"

#include <algorithm>
#include <string>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "game/character/AnimationSet.h"
#include "game/character/Character.h"

namespace GAME {

REGISTER_CLASS(DialogPak, Object)

namespace {

// The keys are numbered from 1, and an empty one doesn't end the list.
std::vector<SoundDescriptor> LoadVoiceLines(const LoadTable& record, const std::string& key) {
    constexpr int kMaxLines = 5, kSpeechMode = 3;
    std::vector<SoundDescriptor> lines;
    for (int number = 1; number <= kMaxLines; ++number) {
        const std::string sound = record.GetString(key + std::to_string(number));
        if (sound.empty()) continue;
        SoundDescriptor& line = lines.emplace_back();
        gEngine->GetSoundManager()->Load(sound, line);
        line.SetMode(kSpeechMode);
    }
    return lines;
}

}  // namespace

DialogPak::~DialogPak() { Unload(); }

void DialogPak::Load(const LoadTable& record) {
    Unload();
    m_shortGreetings = LoadVoiceLines(record, "shortGreeting");
    m_longGreetings = LoadVoiceLines(record, "longGreeting");
    m_goodbyes = LoadVoiceLines(record, "goodbye");

    m_longGreetingPeriodMs = SecondsToMs(record.GetFloat("longGreetingPeriod"));
    // A period of 0 becomes 30 seconds instead of allowing a long greeting each time.
    if (m_longGreetingPeriodMs == 0) m_longGreetingPeriodMs = kDefaultPeriodMs;
    m_animation = AnimationSet::GetAnimTextAsType(record.GetString("animation"));
    if (m_animation == AnimationSet_Type::None) m_animation = AnimationSet_Type::Chat;
}

void DialogPak::Unload() {
    // Load replaces the vectors after this, and Speak would otherwise follow a pointer into freed
    // elements.
    m_lastLine = nullptr;
    for (Lines* lines : GetAllLines()) {
        for (SoundDescriptor& line : *lines) gEngine->GetSoundManager()->Unload(line);
    }
}

void DialogPak::PreLoad() {
    for (Lines* lines : GetAllLines()) {
        for (SoundDescriptor& line : *lines) line.PreLoad(/*priority=*/0);
    }
}

void DialogPak::Update(int elapsedMs) { m_longGreetingMs = std::max(0, m_longGreetingMs - elapsedMs); }

void DialogPak::Speak(Character* speaker, Kind kind, const WorldVec3* position) {
    // While the last line still sounds, the whole request is dropped, animation included.
    if (m_lastLine && gEngine->GetSoundManager()->IsPlaying(*m_lastLine)) return;
    if (kind == Kind::Greeting) PlayGreeting(position);
    if (kind == Kind::Goodbye) PlayRandomLine(m_goodbyes, position);
    PlayTalkAnimation(speaker);
}

void DialogPak::PlayGreeting(const WorldVec3* position) {
    // The wait starts at 0, so the first greeting is a long one if there are any. With the default
    // period, greetings at 0, 10 and 31 seconds are long, short and long. The wait restarts even
    // if the list is empty, and a short greeting is then used.
    if (m_longGreetingMs <= 0) {
        m_longGreetingMs = m_longGreetingPeriodMs;
        if (PlayRandomLine(m_longGreetings, position)) return;
    }
    PlayRandomLine(m_shortGreetings, position);
}

bool DialogPak::PlayRandomLine(std::span<SoundDescriptor> lines, const WorldVec3* position) {
    if (lines.empty()) return false;
    // Three lines give an index from 0 to 2; the test above keeps an empty list from asking for 0
    // to -1.
    SoundDescriptor& line = lines[static_cast<size_t>(RandomInRange(0, static_cast<int>(lines.size()) - 1))];
    m_lastLine = &line;
    // A stream is logged and not played, yet the result is still true, so PlayGreeting doesn't
    // fall back to a short greeting.
    if (line.IsStream()) {
        gEngine->Log(kLogInvalid, "DialogPak %s attempted to play sound stream!", GetObjectName().c_str());
    } else if (position) {
        line.SetPosition(*position);
        gEngine->GetSoundManager()->Play3D(line);
    } else {
        gEngine->GetSoundManager()->Play2D(line);
    }
    return true;
}

void DialogPak::PlayTalkAnimation(Character* speaker) const {
    if (speaker && speaker->IsAtLeisure()) speaker->PlayClip(m_animation, /*speed=*/1, /*loop=*/true);
}

}  // namespace GAME
