/*
 * Sets a skill up from its record and creates the objects that belong to it: sounds, props,
 * preview pets and an auto-cast skill. Sounds, props and pets are made at the first request and
 * remembered by id. The auto-cast skill is created while loading and can later be exchanged
 * through SetAutocastSkill, which moves the manager's registration, the level and the summoned
 * pets along with it. A skill with a buff takes its profile from the buff's record instead of its
 * own.
 */
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/data/Mistakes.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/SoundPak.h"
#include "game/character/Character.h"
#include "game/character/CharacterBio.h"
#include "game/character/CharacterMovementManager.h"
#include "game/core/EntryPoints.h"
#include "game/core/GameEngine.h"
#include "game/foundation/RecordWords.h"
#include "game/network/commands/SkillCommands.h"
#include "game/player/PetBonus.h"
#include "game/player/PetPen.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillProfile.h"
#include "game/skills/manager/SkillAutoCastController.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/manager/SkillServicesBase.h"
#include "game/world/Prop.h"

namespace GAME {
namespace {

// Indexed by the value of SkillSound, so the order must follow that enum.
constexpr const std::string& (SkillProfile::*kSoundNames[])() const = {
    &SkillProfile::GetWarmUpSoundName,   &SkillProfile::GetSwipeSoundName,      &SkillProfile::GetHitSoundName,
    &SkillProfile::GetActivateSoundName, &SkillProfile::GetDeactivateSoundName, &SkillProfile::GetCastSoundName,
    &SkillProfile::GetUnCastSoundName,   &SkillProfile::GetSkillSound1Name,     &SkillProfile::GetSkillSound2Name,
};
// Catches a missing or surplus entry, but not two that are swapped.
static_assert(std::size(kSoundNames) == kNumSkillSounds);

}  // namespace

// --- From the record -------------------------------------------------------------------------------------------------

void Skill::Load(const LoadTable& record) {
    // Has to be set before LoadResources, which loads the profile under this name.
    m_resourceName = Name::Create(GetObjectName());
    LoadResources(record);
}

void Skill::LoadOriginalSkillResource(const LoadTable& record) {
    gGameEngine->LoadSkillResource(Name::Create(GetObjectName()), record, GetObjectId());
}

void Skill::LoadBuffResources(const LoadTable& ownRecord) {
    m_buffSkillName = ownRecord.GetString("buffSkillName");
    m_resourceName = Name::Create(m_buffSkillName);
    const LoadTable& buff = ObjectManager::GetLoadTable(m_buffSkillName);
    // The profile is read from the buff's record, so these two values have no effect in the
    // skill's own. A mana cost of 50 there is reported if the buff's record lacks the key; if the
    // buff has the key, its value counts and nothing is reported.
    for (const std::string key : {"skillManaCost", "skillCooldownTime"}) {
        if (!m_buffSkillName.empty() && ownRecord.GetFloat(key) != 0 && !buff.HasKey(key))
            ReportMistake(ownRecord.GetName(), "\"" + key + "\" only works in \"" + m_buffSkillName + "\"");
    }
    LoadResources(buff);
    // Loads the buff's table under the skill's own name too. The result is not kept, so m_profile
    // stays the one loaded under the buff's name.
    LoadOriginalSkillResource(buff);
}

void Skill::LoadResources(const LoadTable& record) {
    m_profile = gGameEngine->LoadSkillResource(m_resourceName, record, GetObjectId());

    m_rangeProfile =
        ReadWord(record, "distanceProfile", {"Melee", "Short", "Moderate", "Long", "Maximum", "Boss"}, m_rangeProfile);

    const std::string petBonus = record.GetString("petBonusName");
    // Without a name the pointer stays null, which tells InstallPetBonus that this skill has
    // nothing of its own to install.
    if (!petBonus.empty()) {
        m_petBonus = std::make_unique<PetBonus>();
        m_petBonus->Load(petBonus, 0);
    }

    LoadAutoCastSkill(record);
    LoadTemplateClasses(record);
    SetExtra(&Extras::templateAutoCast, record.GetString("templateAutoCast"));
    if (record.HasKey("skillBlackList")) record.GetStringArray("skillBlackList", m_extras.Edit().skillBlackList);
}

void Skill::LoadAutoCastSkill(const LoadTable& record) {
    const std::string skillName = record.GetString("autoCastSkill");
    SetExtra(&Extras::autoCastController, record.GetString("autoCastController"));
    // Both the skill and its controller are needed. The controller is stored first because this
    // test reads it back.
    if (skillName.empty() || m_extras.Get().autoCastController.empty()) return;

    Skill* skill = ObjectManager::CreateObjectFromFile<Skill>(skillName);
    // The new skill is made before the old one is destroyed, so a failure here leaves the earlier
    // auto-cast skill in place.
    if (!skill) return;
    ObjectManager::DestroyObject(m_ownAutoCastSkill);  // the buff's record overrides the skill's own auto-cast skill
    // The second id keeps track of the skill created here after SetAutocastSkill has put another
    // in its place.
    m_autoCastSkill = m_ownAutoCastSkill = skill->GetObjectId();
    skill->SetAsAutoCastOf(m_extras.Get().autoCastController);
}

// Marks the skill as auto-cast and stores the controller's trigger, for the skill's texts.
void Skill::SetAsAutoCastOf(const std::string& controller) {
    SetAsGrantedSkillAuto();
    std::string tag;
    int chance = 0;
    float parameter = 0;
    SkillAutoCastController::GetParams(controller, tag, chance, parameter);
    SetAutoActivationText(LocalizationManager::Instance().Localize(tag, chance, parameter));
    SetChanceOnRun(chance);
}

// Each template is another skill's record; the skill counts as the class that this record names.
void Skill::LoadTemplateClasses(const LoadTable& record) {
    for (const std::string& name : record.GetStringArray("skillTemplates")) {
        const std::string className = ObjectManager::GetLoadTable(name).GetString("Class");
        const RTTI_ClassInfo* classInfo = RTTI_ClassInfo::Find(className);
        // Names of unknown classes, and of classes that are not skills, are passed over silently.
        if (classInfo && classInfo->IsA(&Skill::classInfo)) m_extras.Edit().templateClasses.push_back(classInfo);
    }
}

// --- Objects made on demand ------------------------------------------------------------------------------------------

template <class T>
T* Skill::GetOrMake(OnDemand& object, const std::string& record) const {
    // The mark is set before anything is created, so an empty record or a failed creation is not
    // tried again until Destroy resets it. A destroyed skill creates nothing more.
    if (!object.isMade && !IsDestroyed()) {
        object.isMade = true;
        if (!record.empty()) {
            if (const T* made = ObjectManager::CreateObjectFromFile<T>(record)) object.id = made->GetObjectId();
        }
    }
    return ObjectManager::GetObject<T>(object.id);
}

void Skill::Destroy(OnDemand& object) {
    ObjectManager::DestroyObject(object.id);
    object = {};
}

SoundPak* Skill::GetSound(SkillSound sound) const {
    const int index = static_cast<int>(sound);
    return GetOrMake<SoundPak>(m_sounds[index], (GetSkillProfile().*kSoundNames[index])());
}

Prop* Skill::GetProp(int index) const {
    const SkillProfile& profile = GetSkillProfile();
    return GetOrMake<Prop>(m_props[index], index == 0 ? profile.GetPropName1() : profile.GetPropName2());
}

void Skill::LoadSounds() {
    for (int i = 0; i < kNumSkillSounds; ++i) GetSound(static_cast<SkillSound>(i));
}

void Skill::PreLoad(bool) {
    LoadSounds();
    // Goes by the ids that LoadSounds has just filled in, so it has to come after it.
    for (const OnDemand& made : m_sounds) {
        if (auto* sound = ObjectManager::GetObject<SoundPak>(made.id)) sound->PreLoad();
    }
    for (Prop* prop : {GetProp1(), GetProp2()}) {
        if (prop) prop->PreLoad(true);
    }
}

void Skill::CacheResources() {
    std::vector<std::string> names;
    GetSkillProfile().GetCacheableResources(names);
    for (const std::string& name : names) ObjectManager::CacheEx(name);
}

// --- Preview pets ----------------------------------------------------------------------------------------------------

void Skill::PreLoadPet() {
    // Nothing is loaded here. Once a pet is made, GetPreviewPet no longer looks at the record, so
    // the old pets must go before the next request can make ones that suit the current level.
    Destroy(m_preloadedPet);
    Destroy(m_nextLevelPreloadedPet);
}

// A preview pet never enters the world: it exists only to be described and measured.
Character* Skill::GetPreviewPet(OnDemand& pet, const std::string& record) const {
    // The pets made below have preview managers themselves, so their own summoning skills stop
    // here and can't start a chain of pets.
    if (GetManager().IsPreview()) return nullptr;
    // Has to be read before GetOrMake, which sets the mark; otherwise the setup below would never
    // run.
    const bool isNew = !pet.isMade;
    auto* character = GetOrMake<Character>(pet, record);
    if (character && isNew) {
        character->GetSkillManager().SetAsPreview();
        character->GetBio().InitialUpdate(*character);
        character->GetMovementManager().DisableMovement();
    }
    return character;
}

Character* Skill::GetPreloadedPet() const {
    return GetPreviewPet(m_preloadedPet, GetSkillProfile().GetSpawnObject(GetCurrentLevel()));
}

Character* Skill::GetNextLevelPreloadedPet() const {
    const unsigned level = GetCurrentLevel();
    const std::string& record = GetSkillProfile().GetSpawnObject(level + 1);
    // Null also means that the next level brings no different pet. If levels 1 to 4 share a record
    // and 5 has another, level 3 gives null and level 4 gives the new pet.
    if (record == GetSkillProfile().GetSpawnObject(level)) return nullptr;
    return GetPreviewPet(m_nextLevelPreloadedPet, record);
}

float Skill::GetPetExtents() const {
    constexpr float kRoom = 2;  // metres
    const Character* pet = GetPreloadedPet();
    // A pet with extents of 1.5 needs 3.5; without a pet the room alone is returned.
    return pet ? pet->GetExtents() + kRoom : kRoom;
}

// --- Auto-cast skills ------------------------------------------------------------------------------------------------

Skill* Skill::GetAutoCastSkill() const { return ObjectManager::GetObject<Skill>(m_autoCastSkill); }

void Skill::SetAutocastSkill(Skill* skill, const std::string& controller, bool quiet) {
    // A devotion skill is bound to one skill at a time.
    auto* parentBefore = skill ? ObjectManager::GetObject<Skill>(skill->GetDevotionParent()) : nullptr;
    // The former parent lets go before anything is registered here, or its unregistering would
    // undo the new link. That inner call passes no skill, so it finds no parent and goes no
    // deeper.
    if (parentBefore && parentBefore != this && parentBefore->GetAutoCastSkill() == skill)
        parentBefore->SetAutocastSkill(nullptr, "", quiet);

    // Must run while the old auto-cast skill is still set: on a removal it checks whether there is
    // one to take from the pets.
    SetPetAutocast(skill, controller);
    if (Skill* old = GetAutoCastSkill()) {
        GetManager().UnregisterAutoCastSkill(old);
        // While linked, the skill was given this skill's level. Once released, it is passed level
        // 1, unless it has no level at all.
        if (old->GetSkillLevel() > 0) PassLevelOn(*old, 1);
        // Linking the same skill again passes through here too, and must not cost it its devotion
        // parent.
        if (old != skill && old->GetDevotionParent() == GetObjectId()) old->SetDevotionParent(0);
        if (m_autoCastSkill == m_ownAutoCastSkill) TakeOwnAutoCastSkillOffLists();
    }
    m_autoCastSkill = skill ? skill->GetObjectId() : 0;
    SetExtra(&Extras::autoCastController, controller);
    if (!skill) return;

    skill->SetAsAutoCastOf(controller);
    PassLevelOn(*skill, GetCurrentLevel());
    GetManager().RegisterAutoCastSkill(this, skill, controller, quiet);
    if (!quiet) AddControllerOfLink();
}

// The controller of an auto-cast skill that a player has linked runs on the machine that controls the character.
void Skill::AddControllerOfLink() {
    if (!IsControllingSkill()) return;
    // Reads the new id and controller from the members, so SetAutocastSkill has to store both
    // before it calls this.
    GetManager().GetSkillServices()->AddAutoCastController(m_autoCastSkill, m_extras.Get().autoCastController,
                                                           GetObjectId(), /*keep=*/false);
}

// The manager holds the auto-cast skill by pointer, and that skill is destroyed with this one.
void Skill::TakeOwnAutoCastSkillOffLists() {
    Skill* own = ObjectManager::GetObject<Skill>(m_ownAutoCastSkill);
    if (!own || !own->HasManager()) return;
    own->GetManager().UnregisterAutoCastSkill(own);
    own->GetManager().RemoveFromActiveList(own);
}

// Pets that are already summoned get the new auto-cast skill too.
void Skill::SetPetAutocast(Skill* skill, const std::string& controller) {
    Character* owner = GetManager().GetParent();
    // With no skill given and none set, the pets have nothing to change.
    if (!owner || (!skill && !HasAutocastSkill())) return;

    const SkillManager& manager = owner->GetSkillManager();
    // A removal goes out to the pets as reference 0 and level 0.
    const unsigned reference = skill ? manager.GetSkillReferenceNumber(skill->GetObjectId()) : 0;
    const unsigned level = skill ? skill->GetCurrentLevel() : 0;
    for (const PetPen::Entry& pet : owner->GetPetPen().GetPets()) {
        // The owner recorded for a pet is the skill that summoned it, not the character, so pets
        // of other skills are left alone.
        if (pet.ownerId != GetObjectId()) continue;
        owner->Enqueue(new AttachPetAutocastConfigCmd(owner->GetObjectId(), pet.petId, level, reference, controller));
    }
}

}  // namespace GAME
