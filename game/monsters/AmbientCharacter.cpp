/*
 * Sets up a scenery character and its optional controller. Load chooses the controller by the role
 * of this machine and keeps its id, and InitialUpdate attaches it or, if there is none, starts a
 * looping idle animation. Attacks are then passed on to a controller that can fight. Until it is
 * attached, the controller belongs to this object, whose destructor destroys it.
 */
#include "game/monsters/AmbientCharacter.h"

#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/character/AnimationSet.h"
#include "game/monsters/ControllerStooge.h"
#include "game/monsters/PetSummary.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

REGISTER_CLASS(AmbientCharacter, Character)

AmbientCharacter::~AmbientCharacter() { ObjectManager::DestroyObject(m_pendingController); }

void AmbientCharacter::Load(const LoadTable& record) {
    constexpr char kClientController[] = "records/controllers/player/charactercontrollerstub.dbr";
    constexpr char kEditorController[] = "records/controllers/editor/editorcontroller.dbr";
    constexpr unsigned kMaxSkills = 15;

    Character::Load(record);
    SkillManager& skills = GetSkillManager();
    const ControllerBaseCharacter* controller = nullptr;
    // The role goes before the record: a network client or the editor gets its fixed controller
    // whatever "controllerType" says.
    if (gEngine->IsNetworkClient()) {
        controller = ObjectManager::CreateObjectFromFile<ControllerBaseCharacter>(kClientController);
    } else if (gEngine->IsEditor()) {
        controller = ObjectManager::CreateObjectFromFile<ControllerBaseCharacter>(kEditorController);
    } else {
        // Any other value creates no controller, which InitialUpdate accepts.
        if (record.GetString("controllerType") == "Stooge") {
            controller = ObjectManager::CreateObject<ControllerStooge>("ControllerStooge");
        }
        // Only reached outside network clients and the editor, so their skill managers don't
        // become the controlling one.
        skills.SetAsControllingManager();
    }
    m_pendingController = controller ? controller->GetObjectId() : 0;

    skills.LoadSkills(record, kMaxSkills, false);
    const std::string& skill = record.GetString("skill1");
    // The lookup needs the skills loaded above. An empty name keeps the id at 0.
    if (!skill.empty()) m_skillId1 = skills.FindSkillId(skill.c_str());
}

void AmbientCharacter::InitialUpdate() {
    Character::InitialUpdate();
    // Clearing the field hands the controller over: the destructor would otherwise destroy one
    // that is already attached.
    const unsigned id = std::exchange(m_pendingController, 0);
    auto* controller = ObjectManager::GetObject<ControllerBaseCharacter>(id);
    if (!controller) {  // then nothing else moves it, while it idles on the clients
        if (CanPlayAnimation(AnimationSet_Type::AttackIdle))
            PlayClip(AnimationSet_Type::AttackIdle, /*speed=*/1, /*loop=*/true);
        return;
    }
    // The link has two sides: the character stores the controller's id, and the controller is
    // given the character's.
    SetControllerId(id);
    controller->AttachParent(GetObjectId());
}

void AmbientCharacter::UnderAttack(unsigned attackerId) {
    auto* controller = GetControllerAs<ControllerCombat>();
    // Without a combat controller, the attack gets no reaction here.
    if (controller) controller->UnderAttack(attackerId);
}

void AmbientCharacter::CreateUISummaryText(GameTextClass style, std::vector<GameTextLine>& lines) const {
    PetSummary summary(*this, style, false, lines);
    const auto getTotal = [this](CharAttributeType type) { return static_cast<double>(GetTotalCharAttribute(type)); };
    summary.AddLine(style, "SkillPetDescriptionHealth", getTotal(CharAttributeType::Life));
    summary.AddLine(style, "SkillPetDescriptionMana", getTotal(CharAttributeType::Mana));
    summary.AddTitle(style);
    // The damage range stands in for skills: it is added only if AddSkills returns false.
    if (summary.AddSkills(false)) return;
    float min = 0, max = 0;
    GetDamageRange(min, max);
    summary.AddDamage(min, max);
}

}  // namespace GAME
