/*
 * Reads a character's animations from a record, sorts them by weapon style and action, and plays,
 * poses or measures them on an actor. The tables are built per record, with gaps filled from other
 * animations, and shared; an AnimationSet only points at the table for its hand state. Playing
 * picks a clip by name, by weight or by turn, while the questions about speed and duration look at
 * the first clip. Two smaller classes stand apart from the tables: one holds a single animation,
 * the other plays sounds by chance when an event is named.
 */
#include "game/character/AnimationSet.h"

#include <algorithm>
#include <array>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/data/Mistakes.h"
#include "engine/data/Resource.h"
#include "engine/data/Text.h"
#include "engine/graphics/GraphicsAnim.h"
#include "engine/graphics/GraphicsEngine.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Actor.h"
#include "game/character/Character.h"
#include "game/character/CharacterKeys.h"
#include "game/character/actions/CharacterActionHandler.h"
#include "game/foundation/Chance.h"
#include "game/foundation/RecordNumbers.h"
#include "game/foundation/RecordShare.h"
#include "game/inventory/EquipmentTypes.h"

namespace GAME {

namespace {

// Indexed by the number of the type, so the order must be that of AnimationSet_Type. The names are
// also part of the record keys, and renaming one would orphan the animations stored under it.
constexpr const char* kTypeNames[] = {
    "None",
    "AttackIdle",
    "IdleTransition",
    "LongIdle",
    "Fidget",
    "Run",
    "Walk",
    "Pickup",
    "PassItem",
    "Chat",
    "Stun",
    "CriticalHit",
    "Die",
    "BuffSelf",
    "BuffOther",
    "SpellCast",
    "Attack",
    "Special",
    "Spawn",
    "Respawn",
    "BeginMount",
    "Mount",
    "Dismount",
    "EndDismount",
    "AttTurnRight90",
    "AttTurnLeft90",
    "AttTurnRight180",
    "AttTurnLeft180",
    "TurnRight90",
    "TurnLeft90",
    "TurnRight180",
    "TurnLeft180",
    "Alert",
    "Waiting",
    "Rally",
    "Emote",
    "Flee",
    "GetUpFaceDown",
    "GetUpFaceUp",
    "ChannelStart",
    "Channel",
    "TakeHit",
    "Kick",
};
// Catches a missing or extra name, but not two names in the wrong order.
static_assert(std::size(kTypeNames) == kNumAnimationTypes);

// The key prefix of each weapon style.
constexpr const char* kStyleNames[] = {"unarmed",  "sHanded",  "melee2h", "spear",     "staff",
                                       "ranged1h", "ranged2h", "dHanded", "dualRanged"};
constexpr int kNumStyles = static_cast<int>(std::size(kStyleNames));

constexpr int kAttack = static_cast<int>(AnimationSet_Type::Attack);
// Relies on the four attack turns being neighbours in the enumeration.
constexpr bool IsAttackTurn(int type) {
    return type >= static_cast<int>(AnimationSet_Type::AttTurnRight90) &&
           type <= static_cast<int>(AnimationSet_Type::AttTurnLeft180);
}

struct Clip {
    GraphicsAnim* anim;
    Name name;
    float speed;
    int weight;
};
using Clips = std::vector<Clip>;

// An event without which the action has no effect. Any hit will do: "LeftHandHit", "SpecialHit01" and so on.
struct NeededEvent {
    // The word is searched for within the event names; the example serves only the message.
    AnimationSet_Type action;
    std::string_view word, example;
};
constexpr NeededEvent kNeededEvents[] = {
    {AnimationSet_Type::Attack, "Hit", "RightHandHit"},    {AnimationSet_Type::Kick, "Hit", "RightHandHit"},
    {AnimationSet_Type::SpellCast, "Hit", "RightHandHit"}, {AnimationSet_Type::BuffSelf, "Hit", "RightHandHit"},
    {AnimationSet_Type::BuffOther, "Hit", "RightHandHit"}, {AnimationSet_Type::Pickup, "Pickup", "Pickup"},
};

void CheckEvents(const Clips& clips, const NeededEvent& needed) {
    const auto fits = [&](const GraphicsAnim::CallbackPoint& point) {
        return std::string_view(point.name.GetText()).find(needed.word) != std::string_view::npos;
    };
    for (const Clip& clip : clips) {
        // The search respects case. A clip that fails is reported but stays in use.
        if (std::ranges::none_of(clip.anim->GetCallbackPoints(), fits))
            ReportMistake(clip.anim->GetName(),
                          "without an event such as \"" + std::string(needed.example) + "\" the action has no effect");
    }
}

// "creatures/goblin/run.anm" gives "run".
std::string GetStem(const std::string& file) {
    // Without a slash the search gives npos, and adding 1 wraps it to 0, so the whole name is
    // used. Without a dot the count below becomes so large that substr takes the rest.
    const size_t begin = file.find_last_of("/\\") + 1;
    return file.substr(begin, file.find_last_of('.') - begin);
}

Clips LoadClips(const LoadTable& record, const std::string& prefix) {
    Clips clips;
    // Numbers start at 1 and the first one without a file ends the list: with files 1, 2 and 4,
    // the fourth is never read. A file that fails to load is only skipped, so the clips kept are
    // never without an animation.
    for (unsigned number = 1;; ++number) {
        const std::string suffix = std::to_string(number);
        const std::string file = ReadNumbered(record, prefix + "Animation", number);
        if (file.empty()) return clips;
        GraphicsAnim* anim = gEngine->GetGraphicsEngine()->LoadAnimation(file);
        if (!anim) continue;
        clips.push_back({anim, Name::Create(record.GetString(prefix + "AnimationName" + suffix, GetStem(file))),
                         record.GetFloat(prefix + "AnimationSpeed" + suffix, 1),
                         record.GetInt(prefix + "AnimationWeight" + suffix, 1)});
    }
}

}  // namespace

struct AnimationTable {
    std::array<Clips, kNumAnimationTypes> clips;

    const Clips& Get(AnimationSet_Type type) const {
        // The cast turns negative numbers into large ones, so one comparison sends everything out
        // of range to entry 0, "None".
        const unsigned index = static_cast<unsigned>(type);
        return clips[index < clips.size() ? index : 0];
    }
};

namespace {

// All animations of one record, by weapon style.
struct AnimationTables {
    std::array<AnimationTable, kNumStyles> styles;

    explicit AnimationTables(const LoadTable& record) {
        // Style 0, unarmed, must be complete before the others, since they borrow from it.
        for (int style = 0; style < kNumStyles; ++style) {
            for (int type = 0; type < kNumAnimationTypes; ++type) {
                styles[style].clips[type] = LoadClips(record, std::string(kStyleNames[style]) + kTypeNames[type]);
            }
            // Runs before the gaps are filled, so a mistake is reported for the style that owns
            // the clip and not again for each style that borrows it.
            for (const NeededEvent& needed : kNeededEvents) CheckEvents(styles[style].Get(needed.action), needed);
            FillGaps(styles[style]);
        }
    }

    // A missing animation falls back to the unarmed one, except for the attack. A missing attack turn, which players
    // use to attack sideways, falls back to the style's attack, because an attack without an animation fails.
    void FillGaps(AnimationTable& table) const {
        for (int type = 0; type < kNumAnimationTypes; ++type) {
            if (!table.clips[type].empty() || type == kAttack) continue;
            // A staff without a run gets the unarmed run. A staff without a left attack turn gets
            // the staff's attack, even if the unarmed style has such a turn. If the source is
            // empty too, the entry stays empty.
            table.clips[type] = IsAttackTurn(type) ? table.clips[kAttack] : styles[0].clips[type];
        }
    }
};

const AnimationTable& GetTable(const LoadTable& character, EquipManager_HandState handState) {
    const std::string file = character.GetString(CharacterKeys::kAnimationFileName);
    // A character may name a separate animation record; if it doesn't, its own record holds the
    // keys.
    const LoadTable& record = file.empty() ? character : ObjectManager::GetLoadTable(file);
    const unsigned style = static_cast<unsigned>(handState);
    // The result refers into the shared tables and the set keeps its address, so the tables must
    // outlive each set made from them.
    return GetSharedFromRecord<AnimationTables>(record).styles[style < kNumStyles ? style : 0];
}

// Expects at least one clip. With weights 1 and 3 the total is 4: a draw of 0 gives the first
// clip, and 1 to 3 give the second.
const Clip& PickByWeight(const Clips& clips) {
    int total = 0;
    for (const Clip& clip : clips) total += clip.weight;
    // Also keeps the remainder below from dividing by 0 when no clip has a weight.
    if (clips.size() == 1 || total <= 0) return clips.front();

    int draw = GameRand() % total;
    for (const Clip& clip : clips) {
        draw -= clip.weight;
        if (draw < 0) return clip;
    }
    return clips.back();
}

const Clip* FindClip(const Clips& clips, const Name& name) {
    for (const Clip& clip : clips) {
        // An empty name fits any clip, so the first one is returned.
        if (name.IsEmpty() || clip.name == name) return &clip;
    }
    return nullptr;
}

const Clip* PickClip(const Clips& clips, const Name& name, unsigned iteration) {
    // An empty list is handled here as well and gives null, which keeps the remainder below from
    // dividing by 0. With a name, the iteration has no influence.
    if (clips.empty() || !name.IsEmpty()) return FindClip(clips, name);
    // Iteration 0 draws at random, and later ones go through the clips in turn. With three clips,
    // iterations 1, 2 and 3 give the first, second and third, and 4 starts over.
    return iteration == 0 ? &PickByWeight(clips) : &clips[(iteration - 1) % clips.size()];
}

int GetBlendMs(Actor& actor) {
    const Character* character = DynamicCast<Character>(&actor);
    const float blendMs = character ? character->GetActionHandler().GetBlendTime() : 0;
    // Actors that aren't characters, and characters without a blend time of their own, use the
    // default.
    return blendMs > 0 ? BoundMs(blendMs) : kAnimationBlendMs;
}

}  // namespace

AnimationSet::AnimationSet(const LoadTable& character, EquipManager_HandState handState)
    : m_table(&GetTable(character, handState)) {}

bool AnimationSet::PlayAnimation(Actor& actor, AnimationSet_Type type, const Name& name, float speed, bool loop,
                                 unsigned iteration) const {
    const Clip* clip = PickClip(m_table->Get(type), name, iteration);
    // Without a clip the actor is still called, with a null animation and the caller's speed, and
    // its answer is passed on.
    return actor.PlayAnimation(0, clip ? clip->anim : nullptr, loop, clip ? clip->speed * speed : speed,
                               GetBlendMs(actor));
}

bool AnimationSet::IsPlaying(const Actor& actor, AnimationSet_Type type) const {
    const GraphicsAnim* playing = actor.GetCurrentAnimation();
    // Compares the animation itself, not the type it was started for. An attack turn that borrows
    // the style's attack therefore counts as playing whenever that attack does.
    return playing && std::ranges::find(m_table->Get(type), playing, &Clip::anim) != m_table->Get(type).end();
}

bool AnimationSet::IsRepeating(const Actor& actor, AnimationSet_Type type) const {
    // Asks channel 0, the one PlayAnimation uses. The mesh instance is touched only if an
    // animation is playing.
    return IsPlaying(actor, type) && actor.FindMeshInstance()->GetAnimChannel(0)->IsLooping();
}

bool AnimationSet::IsEmpty(AnimationSet_Type type) const { return m_table->Get(type).empty(); }

float AnimationSet::GetAnimSpeed(AnimationSet_Type type) const {
    const Clips& clips = m_table->Get(type);
    // Speeds of 0 or less, and NaN, become 1, so GetDuration can divide by the result.
    return clips.empty() || !(clips.front().speed > 0) ? 1 : clips.front().speed;
}

float AnimationSet::GetDuration(AnimationSet_Type type) const {
    const Clips& clips = m_table->Get(type);
    // Converts milliseconds to seconds at the clip's own speed: 1500 ms at speed 2 last 0.75 s.
    // PlayAnimation may pick another clip than this first one, and the speed passed to it isn't
    // included.
    return clips.empty() ? 0 : clips.front().anim->GetEndTime() * 0.001f / GetAnimSpeed(type);
}

void AnimationSet::PoseAtEnd(Actor& actor, AnimationSet_Type type) const {
    const Clips& clips = m_table->Get(type);
    actor.PoseAtEnd(clips.empty() ? nullptr : clips.front().anim);
}

const GraphicsAnim* AnimationSet::GetClip(AnimationSet_Type type, const Name& name) const {
    const Clip* clip = FindClip(m_table->Get(type), name);
    return clip ? clip->anim : nullptr;
}

// Ignores case. A name that fits no type gives None, the same result as "None" itself.
AnimationSet_Type AnimationSet::GetAnimTextAsType(const std::string& name) {
    for (int type = 0; type < kNumAnimationTypes; ++type) {
        if (PathStringEqualsNoCase(name, kTypeNames[type])) return static_cast<AnimationSet_Type>(type);
    }
    return AnimationSet_Type::None;
}

const char* AnimationSet::GetAnimTypeAsText(AnimationSet_Type type) {
    const unsigned index = static_cast<unsigned>(type);
    return kTypeNames[index < kNumAnimationTypes ? index : 0];
}

// --- AnimationSingle -------------------------------------------------------------------------------------------------

AnimationSingle::~AnimationSingle() {
    if (m_clip) gEngine->GetGraphicsEngine()->UnloadAnimation(m_clip);
}

bool AnimationSingle::Load(const std::string& name, float speed) {
    // The first successful load wins: later calls return true and keep the old clip and speed,
    // whatever name they give. After a failure the next call tries again.
    if (!m_clip && !name.empty()) {
        m_clip = gEngine->GetGraphicsEngine()->LoadAnimation(name);
        m_speed = speed;
    }
    return m_clip != nullptr;
}

void AnimationSingle::PreLoad(bool wait) {
    gEngine->GetResourceLoader()->EnqueueResource(m_clip, /*priority=*/0, wait);
}

bool AnimationSingle::HasEvent(const Name& event) const { return m_clip && m_clip->HasCallbackPoint(event); }

bool AnimationSingle::Play(Actor& actor, const Name&, float speedScale, bool loop, int value) {
    // The name is ignored, and a value other than 0 makes the animation loop even if the caller
    // didn't ask for it.
    return actor.PlayAnimation(0, m_clip, loop || value != 0, m_speed * speedScale, kAnimationBlendMs);
}

void AnimationSingle::PoseAtEnd(Actor& actor) { actor.PoseAtEnd(m_clip); }

// --- AnimationSoundTable ---------------------------------------------------------------------------------------------

void AnimationSoundTable::Add(const Name& event, const std::string& record, float chance) {
    if (record.empty() || !(chance > 0)) return;
    InterfaceSound sound;
    sound.SetRecord(record);
    // An entry is kept only if its record yields a sound, so Play never has to test for one.
    if (sound.Get()) m_sounds.push_back({event, std::move(sound), chance});
}

void AnimationSoundTable::Play(const Name& event, const WorldCoords& place) {
    for (const auto& [itsEvent, sound, chance] : m_sounds) {
        // Each entry for the event draws for itself, so one event can start several sounds or
        // none.
        if (itsEvent != event) continue;
        // A share of 0 gives 0.1 and a share of 1 gives 100, so over that span a chance of 100 is
        // always enough and a chance below 0.1 never is.
        const float draw = RandomShare() * 99.9f + 0.1f;
        if (chance >= draw) sound.Play(place);
    }
}

void AnimationSoundTable::PreLoad() {
    for (const Sound& entry : m_sounds) entry.sound.PreLoad();
}

unsigned AnimationSoundTable::CalculateAllocatedMemory() const {
    // Counts the reserved entries, used or not, but nothing that the sounds hold outside the
    // vector.
    return static_cast<unsigned>(m_sounds.capacity() * sizeof(Sound));
}

}  // namespace GAME
