#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "engine/objects/Name.h"
#include "game/foundation/InterfaceSound.h"

namespace GAME {

class Actor;
class GraphicsAnim;
class LoadTable;
class WorldCoords;
enum class EquipManager_HandState : int;
struct AnimationTable;

// The kinds of character animation. The names are those used in record keys.
enum class AnimationSet_Type : int {
    None = 0,
    AttackIdle = 1,
    IdleTransition = 2,
    LongIdle = 3,
    Fidget = 4,
    Run = 5,
    Walk = 6,
    Pickup = 7,
    PassItem = 8,
    Chat = 9,
    Stun = 10,
    CriticalHit = 11,
    Die = 12,
    BuffSelf = 13,
    BuffOther = 14,
    SpellCast = 15,
    Attack = 16,
    Special = 17,
    Spawn = 18,
    Respawn = 19,
    BeginMount = 20,
    Mount = 21,
    Dismount = 22,
    EndDismount = 23,
    AttTurnRight90 = 24,
    AttTurnLeft90 = 25,
    AttTurnRight180 = 26,
    AttTurnLeft180 = 27,
    TurnRight90 = 28,
    TurnLeft90 = 29,
    TurnRight180 = 30,
    TurnLeft180 = 31,
    Alert = 32,
    Waiting = 33,
    Rally = 34,
    Emote = 35,
    Flee = 36,
    GetUpFaceDown = 37,
    GetUpFaceUp = 38,
    ChannelStart = 39,
    Channel = 40,
    TakeHit = 41,
    Kick = 42,
};
constexpr int kNumAnimationTypes = 43;

constexpr int kAnimationBlendMs = 250;

// A character's animations for one weapon style, and which type was played last. Owned by the character. Characters of
// one record share the animation data. A type past the last one is treated as the first.
class AnimationSet {
public:
    AnimationSet(const LoadTable& character, EquipManager_HandState);

    // Iteration 0 picks a random animation, n the n-th. Returns false if there is none, or none of that name; the "End"
    // event is then still sent, on the next frame. The caller records the type.
    bool PlayAnimation(Actor&, AnimationSet_Type, const Name& name, float speed, bool loop, unsigned iteration) const;
    bool IsPlaying(const Actor&, AnimationSet_Type) const;    // whether the actor plays one of the type's
    bool IsRepeating(const Actor&, AnimationSet_Type) const;  // in a loop
    void PoseAtEnd(Actor&, AnimationSet_Type) const;          // the last pose of the type's first animation
    AnimationSet_Type GetCurrentType() const { return m_currentType; }
    void SetCurrentType(AnimationSet_Type type) { m_currentType = type; }

    bool IsEmpty(AnimationSet_Type) const;
    float GetAnimSpeed(AnimationSet_Type) const;                        // of the type's first animation; above 0
    float GetDuration(AnimationSet_Type) const;                         // seconds, of the type's first animation
    const GraphicsAnim* GetClip(AnimationSet_Type, const Name&) const;  // an empty name gives the first one

    static AnimationSet_Type GetAnimTextAsType(const std::string& name);  // None for an unknown one
    static const char* GetAnimTypeAsText(AnimationSet_Type);

private:
    const AnimationTable* m_table;
    AnimationSet_Type m_currentType = AnimationSet_Type::None;
};

// The single animation of a fixed item, prop, puppet or projectile, as its record names it.
class AnimationSingle {
public:
    AnimationSingle() = default;
    ~AnimationSingle();
    AnimationSingle(const AnimationSingle&) = delete;
    AnimationSingle& operator=(const AnimationSingle&) = delete;

    bool Load(const std::string& name, float speed);  // keeps one already loaded; true if there is one
    void PreLoad(bool wait);
    bool IsLoaded() const { return m_clip != nullptr; }
    bool HasEvent(const Name&) const;
    bool Play(Actor&, const Name&, float speedScale, bool loop, int value);  // loops if `loop` or `value` is set
    void PoseAtEnd(Actor&);

private:
    GraphicsAnim* m_clip = nullptr;
    float m_speed = 0;
};

// An object's sounds, by the animation event that triggers them. Owned by the object.
class AnimationSoundTable {
public:
    void Add(const Name& event, const std::string& record, float chance);  // percent; an event can have several sounds
    void Play(const Name& event, const WorldCoords&);
    void PreLoad();
    void Clear() { m_sounds.clear(); }
    unsigned CalculateAllocatedMemory() const;

private:
    struct Sound {
        Name event;
        InterfaceSound sound;
        float chance;
    };
    std::vector<Sound> m_sounds;
};

}  // namespace GAME
