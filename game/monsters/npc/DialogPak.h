#pragma once

#include <array>
#include <span>
#include <vector>

#include "engine/objects/Object.h"
#include "engine/sound/SoundManager.h"

namespace GAME {

class Character;
enum class AnimationSet_Type : int;

// The voice lines of an NPC, which owns them: greetings, goodbyes and the animation that goes with them. Long greetings
// are kept rare, and no line cuts off the one before.
class DialogPak : public Object {
    GAME_CLASS(DialogPak)
public:
    enum class Kind : int { Greeting = 0, Goodbye = 1 };

    ~DialogPak() override;
    void Load(const LoadTable&) override;
    void PreLoad();
    void Update(int elapsedMs);

    void Speak(Character*, Kind, const WorldVec3* position);  // without a position it is heard everywhere
    void PlayTalkAnimation(Character*) const;

private:
    using Lines = std::vector<SoundDescriptor>;

    std::array<Lines*, 3> GetAllLines() { return {&m_shortGreetings, &m_longGreetings, &m_goodbyes}; }
    void Unload();
    void PlayGreeting(const WorldVec3* position);
    bool PlayRandomLine(std::span<SoundDescriptor>, const WorldVec3* position);  // false: there are no lines

    static constexpr int kDefaultPeriodMs = 30000;

    Lines m_shortGreetings, m_longGreetings, m_goodbyes;
    int m_longGreetingPeriodMs = kDefaultPeriodMs;
    int m_longGreetingMs = 0;  // until the next long greeting may be said
    AnimationSet_Type m_animation{};
    const SoundDescriptor* m_lastLine = nullptr;  // in one of the three lists
};

}  // namespace GAME
