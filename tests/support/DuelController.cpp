/*
 * Runs a duel as a small state machine. Idle waits for an order or an attack, Approach walks until
 * the chosen skill is in reach, and Fight strikes again at the end of each animation. The foe and
 * the skill travel from state to state in the state data. A dead foe or a failed path leads back
 * to Idle. Arm must have attached the controller to its character before ChooseSkill can find any
 * skill.
 */
#include "tests/support/DuelController.h"

#include "engine/core/Random.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/AnimationEvents.h"
#include "game/character/AnimationSet.h"
#include "game/character/Character.h"
#include "game/character/controller/ControllerAIStateT.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

REGISTER_CLASS(DuelController, ControllerAI)

// --- States ----------------------------------------------------------------------------------------------------------

namespace {

// Also used as it stands for "Dying", where the empty handlers leave the character to finish
// without any action from here.
class DuelState : public ControllerAIStateT<DuelController, Character> {
public:
    using ControllerAIStateT::ControllerAIStateT;
    void OnBegin() override {}
    void OnEnd() override {}
    void OnUpdate(int) override {}

protected:
    void Approach(unsigned foeId) {
        // The skill is chosen before the walk because its reach decides where to stop.
        SetState("Approach", ControllerAIStateData::ForEnemy(foeId, GetController()->ChooseSkill()));
    }
};

class IdleState final : public DuelState {
public:
    using DuelState::DuelState;
    void OnBegin() override { Idle(); }
    void RequestAttack(unsigned, unsigned targetId) override { Approach(targetId); }
    void Attacked(unsigned attackerId) override { Approach(attackerId); }
};

class ApproachState final : public DuelState {
public:
    using DuelState::DuelState;
    void OnBegin() override { GoToFoe(); }
    void OnUpdate(int) override {
        // Returns at once, so that a dead foe can't also lead to "Fight" in the same update.
        if (!IsAlive(GetCurrentEnemy())) return SetState("Idle");
        if (CloseEnoughToUseSkill(GetCurrentEnemy(), GetCurrentSkillID()))
            SetState("Fight", GetController()->GetCurrentStateData());
    }
    // The path led to where the foe stood when it was planned. If the foe has moved on, this sets
    // out again for its present place.
    void EndOfPathReached() override { GoToFoe(); }
    void PathFailed() override { SetState("Idle"); }

private:
    void GoToFoe() {
        Character* self = GetCharacter();
        const auto* foe = ObjectManager::GetObject<Character>(GetCurrentEnemy());
        if (!self || !foe) return;
        const WorldVec3 place = self->GetMoveToPoint(foe->GetObjectId(), GetCurrentSkillID(), foe->GetCoords());
        MoveTo(place, foe->GetObjectId(), GetCurrentSkillID(), AnimationSet_Type::Run, 1);
    }
};

class FightState final : public DuelState {
public:
    using DuelState::DuelState;
    void OnBegin() override { Strike(); }
    void HandleEvent(const Name& event) override {
        // The end of an animation is the only cue for the next blow, so blows don't cut each other
        // short.
        if (event != kAnimationEnd) return;
        const unsigned foeId = GetCurrentEnemy();
        if (!IsAlive(foeId)) return SetState("Idle");
        CloseEnoughToUseSkill(foeId, GetCurrentSkillID()) ? Strike() : Approach(foeId);
    }

private:
    // Chooses anew for each blow, so a skill that is cooling down after the last one gives way to
    // the next that is ready.
    void Strike() {
        const auto* foe = ObjectManager::GetObject<Character>(GetCurrentEnemy());
        if (foe) UseSkill(foe->GetObjectId(), foe->GetCoords(), GetController()->ChooseSkill(), GameRand(), {});
    }
};

class DeadState final : public DuelState {
public:
    using DuelState::DuelState;
    void HandleEvent(const Name& event) override {
        // Leaves this state only if the character lives again by the time an animation ends.
        if (event == kAnimationEnd && IsAlive(GetController()->GetParentId())) SetState("Idle");
    }
};

}  // namespace

// --- The controller --------------------------------------------------------------------------------------------------

void DuelController::Load(const LoadTable& record) {
    ControllerAI::Load(record);
    // The order in the record is the order of preference in ChooseSkill.
    record.GetStringArray("attackSkills", m_skillNames);
}

void DuelController::RegisterStates() {
    // SetState finds the states by these names, so a renamed state needs the same change at each
    // call.
    AddState("Idle", new IdleState(this));
    AddState("Approach", new ApproachState(this));
    AddState("Fight", new FightState(this));
    AddState("Dying", new DuelState(this));
    AddState("Dead", new DeadState(this));
}

// Goes through the names in order and passes over skills that the character lacks or that are
// disabled. With two names of which the first is cooling down, the second is taken; if neither is
// ready, the weapon attack is. Returns 0 without a character.
unsigned DuelController::ChooseSkill() const {
    const Character* character = GetCharacter();
    if (!character) return 0;
    const SkillManager& skills = character->GetSkillManager();
    for (const std::string& name : m_skillNames) {
        const auto* skill = ObjectManager::GetObject<Skill>(skills.FindSkillId(name.c_str()));
        if (!skill || !skill->IsSkillEnabled()) continue;
        // A skill that warmed up during the approach is already paid for and cooling down.
        if (skill->GetWarmUpWasActive() || skill->GetReason() == Skill_UseQuery::Available) return skill->GetObjectId();
    }
    return skills.GetDefaultSkillId(DefaultSkill::WeaponAttack);
}

DuelController* DuelController::Arm(Character& character) {
    constexpr unsigned kMaxSkills = 10;
    const LoadTable& record = ObjectManager::GetLoadTable(character.GetObjectName());
    auto* controller = ObjectManager::CreateObjectFromFile<DuelController>(record.GetString("controller"));
    // Comes before any change to the character, so a failed call leaves it as it was.
    if (!controller) return nullptr;
    character.SetIsControllingCharacter(true);
    character.SetControllerId(controller->GetObjectId());
    controller->AttachParent(character.GetObjectId());

    SkillManager& skills = character.GetSkillManager();
    skills.SetAsControllingManager();
    skills.LoadSkills(record, kMaxSkills, false);
    // Needed for ChooseSkill's fallback, the default weapon attack.
    skills.LoadDefaultSkills();
    return controller;
}

}  // namespace GAME
