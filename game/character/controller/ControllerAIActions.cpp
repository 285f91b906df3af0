// The actions and commands that an AI controller issues, and its choice of characters.
#include <limits>
#include <type_traits>

#include "engine/world/World.h"
#include "game/character/Character.h"
#include "game/character/DeathHandlers.h"
#include "game/character/actions/CharacterActions.h"
#include "game/character/controller/ControllerAI.h"
#include "game/monsters/npc/Npc.h"
#include "game/network/commands/CharacterCommands.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

// --- Actions ---------------------------------------------------------------------------------------------------------

template <class Action, class... Arguments>
void ControllerAI::Act(const Arguments&... arguments) {
    // Without a character nothing is issued and m_awaitsMove keeps its former value. Methods that
    // read the character for their arguments test it themselves, since arguments are evaluated
    // before this check.
    if (!GetCharacter()) return;
    // Decided at compile time from the action's base class. Each action issued here overwrites it,
    // and it is set first so that it already matches the action while HandleAction runs.
    m_awaitsMove = std::is_base_of_v<TravelAction, Action>;
    HandleAction(new Action(GetParentId(), arguments...));
}

void ControllerAI::Idle() { Act<IdleAction>(); }
void ControllerAI::LongIdle() { Act<LongIdleAction>(); }

void ControllerAI::MoveTo(const WorldVec3& place, unsigned targetId, unsigned skillId, AnimationSet_Type animation,
                          float speed) {
    const Character* character = GetCharacter();
    if (!character) return;
    const WorldVec3& start = character->GetCoords();
    // The action carries the manager's reference number instead of the skill's object id. It also
    // takes speed before animation, the reverse of this method's parameters.
    const unsigned reference = character->GetSkillManager().GetSkillReferenceNumber(skillId);
    Act<MoveToAction>(start, place, targetId, reference, speed, animation);
}

void ControllerAI::WalkTo(const WorldVec3& place, unsigned targetId) {
    const Character* character = GetCharacter();
    if (character) Act<WalkAction>(character->GetCoords(), place, targetId);
}

void ControllerAI::PickUp(unsigned itemId) { Act<PickUpAction>(itemId); }
void ControllerAI::Use(unsigned objectId) { Act<UseAction>(objectId); }
void ControllerAI::UseSkill(unsigned targetId, const WorldVec3& place, unsigned skillReference, unsigned seed,
                            const TargetLeadingData& leading) {
    // Unlike MoveTo, this expects the reference number to be looked up already, as
    // ControllerAIStateBase::UseSkill does.
    Act<AttackAction>(targetId, place, skillReference, seed, leading);
}
void ControllerAI::TakeStun() { Act<TakeStunAction>(); }
void ControllerAI::TakeSleep() { Act<TakeSleepAction>(); }
void ControllerAI::TakeKnockdown() { Act<TakeKnockdownAction>(); }
void ControllerAI::TakeHit() { Act<TakeHitAction>(); }
void ControllerAI::Immobilize() { Act<ImmobilizeAction>(); }
void ControllerAI::TakeTrap() { Act<TakeTrapAction>(); }
void ControllerAI::Chat(unsigned partnerId) { Act<ChatAction>(partnerId); }
void ControllerAI::LookAt(unsigned targetId) { Act<LookAtAction>(targetId); }
void ControllerAI::PlayAnimation(AnimationSet_Type type, const Name& name, float speed, bool loop, unsigned iteration) {
    Act<PlayAnimationAction>(type, name, speed, loop, iteration);
}

void ControllerAI::Die(bool overkilled) {
    const Character* character = GetCharacter();
    // The object ids are obtained before the action is built and travel inside it.
    if (character) Act<DieAction>(character->GetDeathHandlers().CreateObjectIds(), overkilled);
}

// --- Commands --------------------------------------------------------------------------------------------------------

// Released here directly, because the command that tells the other machines runs too late if the next state acts at
// once.
template <class Command>
void ControllerAI::Release(void (Character::*release)()) {
    Character* character = GetCharacter();
    // A dead or missing character isn't released, yet the command is still sent, since it needs
    // only the parent id.
    if (character && character->IsAlive()) (character->*release)();
    SendCommand<Command>(GetParentId());
}

void ControllerAI::RemoveImmobilize() { Release<ReleaseImmobilizeConfigCmd>(&Character::ReleaseImmobilize); }
void ControllerAI::RemoveTrap() { Release<ReleaseTrapConfigCmd>(&Character::ReleaseTrap); }
void ControllerAI::RemoveKnockdown() { Release<ReleaseKnockdownConfigCmd>(&Character::ReleaseKnockdown); }
void ControllerAI::SetCausesAnger(bool causes) { SendCommand<SetCausesAngerConfigCmd>(GetParentId(), causes); }
void ControllerAI::SetInvincible(bool invincible) { SendCommand<SetInvincibleConfigCmd>(GetParentId(), invincible); }
void ControllerAI::SetFaction(int faction) {
    SendCommand<SetFactionConfigCmd>(GetParentId(), static_cast<FactionType>(faction));
}

// --- Choosing a character --------------------------------------------------------------------------------------------

namespace {

// The first character with the lowest `rate`, which must be below the limit.
template <class Rate>
Character* FindLeast(const std::vector<Character*>& characters, float limit, Rate rate) {
    Character* chosen = nullptr;
    for (Character* character : characters) {
        const float value = rate(*character);
        // The comparison is strict and the limit drops to each new best, so ties keep the earlier
        // character: rates 9, 4, 4 give the second. A rate equal to the initial limit is never
        // chosen, and an empty list gives null.
        if (value < limit) chosen = character, limit = value;
    }
    return chosen;
}

std::vector<Character*> GetThoseInNeed(const std::vector<Character*>& characters, const std::string& buffName) {
    std::vector<Character*> inNeed;
    for (Character* character : characters) {
        // The order is kept, so later ties are still settled by the caller's order. The list must
        // hold no null pointers.
        if (!DynamicCast<Npc>(character) && !character->IsSkillBuffActive(buffName)) inNeed.push_back(character);
    }
    return inNeed;
}

// Serves both as a limit that every finite rate beats and as a rate that rules a character out,
// since infinity isn't less than itself.
constexpr float kInfinite = std::numeric_limits<float>::infinity();

}  // namespace

Character* ControllerAI::FindClosest(const std::vector<Character*>& characters) const {
    const Character* self = GetCharacter();
    if (!self) return nullptr;
    return FindLeast(characters, kInfinite, [self](const Character& other) {
        // Squared distances sort like real ones and save the square root.
        return World::GetDistanceSquared(self->GetCoords(), other.GetCoords());
    });
}

Character* ControllerAI::FindClosest(const std::vector<Character*>& characters, const std::string& buffName) const {
    return FindClosest(GetThoseInNeed(characters, buffName));
}

Character* ControllerAI::FindStrongest(const std::vector<Character*>& characters, const std::string& buffName) const {
    // Negated life turns the search for the least into one for the greatest: 300 and 500 become
    // -300 and -500, and the second wins. The limit 0 leaves out characters with no life left.
    return FindLeast(GetThoseInNeed(characters, buffName), 0,
                     [](const Character& character) { return -character.GetCurrentLife(); });
}

Character* ControllerAI::FindWeakest(const std::vector<Character*>& characters, const std::string& buffName) const {
    return FindLeast(GetThoseInNeed(characters, buffName), kInfinite, [](const Character& character) {
        const float limit = character.GetLifeLimit();
        // Compares the share of life left, not the amount: 50 of 200 gives 0.25 and beats 40 of 80
        // with 0.5. A life limit of 0 can't be divided by, so it gets the rate that is never
        // chosen.
        return limit > 0 ? character.GetCurrentLife() / limit : kInfinite;
    });
}

bool ControllerAI::IsMoving() const {
    const Character* character = GetCharacter();
    return character && character->IsMoving();
}

}  // namespace GAME
