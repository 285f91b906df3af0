/*
 * Builds a monster from its record and keeps its sounds, look, icon and controllers in step with
 * its life. Loading sets up the profile, the loot settings, the skills and up to three
 * controllers; the first update then attaches the current controller and starts what needs an
 * object id or a place in the world. Each frame after that serves the sounds, the leader and the
 * boss music of a living monster. Settings that a controller needs, such as the skill switch and
 * the treasure, are also remembered here, so that another controller can receive them when it
 * takes over.
 */
#include "game/monsters/Monster.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/Footprint.h"
#include "engine/core/GameInfo.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/WorldCamera.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/SoundManager.h"
#include "engine/sound/SoundPak.h"
#include "engine/world/World.h"
#include "game/character/CharacterBio.h"
#include "game/character/CharacterProfile.h"
#include "game/character/DeathHandlers.h"
#include "game/core/GameEngine.h"
#include "game/foundation/Chance.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/items/RandomizerWeightModifiers.h"
#include "game/monsters/CharacterReplicaInfo.h"
#include "game/monsters/ControllerMonster.h"
#include "game/player/Player.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

REGISTER_CLASS(Monster, Character)
REGISTER_CLASS(Guard, Monster)
REGISTER_CLASS(Turret, Monster)

namespace {

// The stub serves clients and monsters whose controller was taken away. The default is used when a
// record names no controller.
constexpr char kStubController[] = "records/controllers/player/charactercontrollerstub.dbr";
constexpr char kEditorController[] = "records/controllers/editor/editorcontroller.dbr";
constexpr char kDefaultController[] = "records/controllers/enemy/controller_enemydefault.dbr";

// Built on first use and shared from then on, so that attaching an icon doesn't make the name
// anew.
const Name& GetHead() {
    static const Name head("HeadFXUP");
    return head;
}

}  // namespace

// The difficulty level is read once, at construction, and is 0 where no game engine exists.
Monster::Monster() : m_difficultyRampLevel(gGameEngine ? static_cast<int>(gGameEngine->GetDifficultyRamp()) : 0) {
    m_balanceHandler.Register();
    m_rampHandler.Register();
}

// Releases the descriptors that `PreLoadBossMusic` has loaded.
Monster::~Monster() {
    for (const unsigned banner : m_banners) ObjectManager::DestroyObject(banner);
    for (SoundDescriptor& music : m_music) gEngine->GetSoundManager()->Unload(music);
}

void Monster::OnDestroy() {
    Character::OnDestroy();
    SetLeader({});
    // Goes through all slots, not just the controller in use. One that `Lobotomize` has handed
    // over was replaced by 0 there and so survives.
    for (const unsigned controller : m_controllers) ObjectManager::DestroyObject(controller);
}

// --- Loading ---------------------------------------------------------------------------------------------------------

void Monster::Load(const LoadTable& record) {
    // Comes first, because the icon, the loot settings and much of what follows read the profile
    // through this pointer.
    m_traits = &MonsterProfile::Get(record);
    ObjectManager::CacheEx(m_traits->icon);
    PrepareLoot();
    // Loading the character also equips it, and items whose skills cast by themselves need the controlling manager.
    if (!gEngine->IsNetworkClient() && !gEngine->IsEditor()) GetSkillManager().SetAsControllingManager();
    Character::Load(record);
    // Remembered once the character has loaded, so that the pack it started with stays known if it
    // changes later.
    m_originalFactionPack = GetFactionPack();
    const std::string& bones = GetProfile().bones;
    if (!bones.empty()) GetDeathHandlers().Add(std::make_unique<SpawnMyBonesDeathHandler>(bones));

    LoadVoice(record);
    LoadControllers(record);
    // All controllers receive the skills now, so that `UseController` can switch later without
    // loading them.
    for (const unsigned id : m_controllers) {
        InitSkillsInController(record, ObjectManager::GetObject<ControllerMonster>(id),
                               GetSkillManager().GetDefaultSkillId(DefaultSkill::WeaponAttack));
    }
    m_ambientMs = PickAmbientTime();
    LoadConfusionEffect();
    // Must come after the controllers, since `SetLifetime` only passes the value on and does
    // nothing without one.
    if (m_traits->lifetime != 0) SetLifetime(m_traits->lifetime);
    // Only the name is kept here. `InitialUpdate` gives it to the controller, unless the monster
    // is dead.
    m_treasureProxyName = m_traits->treasureProxy;
    m_questMapMarker.Load(record);
    // The profile's value is a minimum: with 10 there, a difficulty of 10 grants the health and 9
    // leaves it at 0.
    const bool gainsHealth =
        gEngine->GetGameInfo()->GetGamePlusChallengeDifficulty() >= m_traits->healthGainOnKillDifficulty;
    m_healthGainOnKill = gainsHealth ? m_traits->healthGainOnKill : 0;
}

// The equipment is rolled while the character loads, so the loot settings must be made first.
void Monster::PrepareLoot() {
    if (GetClassification() >= MonsterClassification::Hero) SetNotableLoot(true);
    if (!gGameEngine) return;
    RandomizerWeightModifiers weights;
    gGameEngine->GetMonsterLootWeightModifiers(GetClassification(), weights);
    SetLootWeightModifiers(weights);
}

void Monster::LoadVoice(const LoadTable& record) {
    // The position in this list is the index into `m_sounds`, so the keys must follow the order of
    // `Sound`. The assertion checks their number, not their order.
    constexpr const char* kKeys[] = {"ambientSound", "alertSound",      "rallySound",     "rampageSound",
                                     "emoteSound",   "fleeSound",       "petAttackSound", "petAcknowledgeSound",
                                     "aliveSound",   "waitingAnimSound"};
    static_assert(std::size(kKeys) == static_cast<size_t>(Sound::Count));
    for (size_t i = 0; i < m_sounds.size(); ++i) LoadSoundPak(record, m_sounds[i], kKeys[i]);
}

void Monster::LoadSkills(const LoadTable& record) {
    constexpr unsigned kMaxSkills = 17;
    SkillManager& skills = GetSkillManager();
    // The manager is told what it belongs to before it loads anything. The default skills loaded
    // last include the weapon attack that `Load` hands to the controllers.
    skills.ParentIsMonster();
    skills.LoadSkills(record, kMaxSkills, false);
    skills.LoadDefaultSkills();
}

void Monster::LoadConfusionEffect() {
    if (!gGameEngine) return;
    // The size class picks the entry in the list of effects. If the result is empty, the monster
    // simply has no confusion effect.
    const auto size = static_cast<unsigned>(GetSizeClass());
    const std::string effect = gGameEngine->GetDatabase().GetString("confusionDamageFxPak", size, "");
    if (!effect.empty()) m_confusionEffect.LoadFromDatabase(effect);
}

// A client's monsters are driven by the server.
void Monster::LoadControllers(const LoadTable& record) {
    const bool isClient = gEngine->IsNetworkClient(), isEditor = gEngine->IsEditor();
    const std::string name = isClient   ? kStubController
                             : isEditor ? kEditorController
                                        : record.GetString("controller", kDefaultController);
    m_controllers[0] = CreateController(name);
    // An id of 0 means that creation failed, and the character's controller id is then left alone.
    if (m_controllers[0] != 0) SetControllerId(m_controllers[0]);
    SetIsControllingCharacter(!isClient);
    // Switching between controllers is for the machine that drives the monster, so a client or the
    // editor creates no further ones.
    if (isClient || isEditor) return;
    m_controllers[1] = CreateController(record.GetString("controllerAggressive"));
    m_controllers[2] = CreateController(record.GetString("controllerDefensive"));
}

// Returns 0 if no controller results, which `UseController` treats as an empty slot.
unsigned Monster::CreateController(const std::string& record) {
    const auto* controller = ObjectManager::CreateObjectFromFile<ControllerBaseCharacter>(record);
    return controller ? controller->GetObjectId() : 0;
}

void Guard::Load(const LoadTable& record) {
    Monster::Load(record);
    // Set after the monster has loaded, so that loading can't overwrite it.
    SetInvincible(true);
}

bool Monster::PreLoad(bool wait) {
    // While the character isn't ready, nothing below is started and the caller learns that loading
    // isn't finished.
    if (!Character::PreLoad(wait)) return false;
    for (const Sound sound : {Sound::Ambient, Sound::Alert, Sound::Rally, Sound::Rampage, Sound::Emote}) {
        m_sounds[static_cast<int>(sound)].PreLoad();
    }
    // The list is empty until the music has been loaded, so repeated calls don't load it twice.
    if (m_music.empty() && !m_traits->music.empty()) PreLoadBossMusic();
    m_confusionEffect.PreLoad();
    return true;
}

void Monster::PreLoadBossMusic() {
    constexpr RecordKey kKeys[] = {"IntroMusic", "LoopMusic", "BossDeathMusic", "PlayerDeathMusic"};
    const LoadTable& record = ObjectManager::GetLoadTable(m_traits->music);
    // Sized before the loop, because the sound manager fills each descriptor in place. The index
    // of a descriptor follows the order of the keys.
    m_music.resize(std::size(kKeys));
    for (size_t i = 0; i < m_music.size(); ++i) {
        gEngine->GetSoundManager()->Load(record.GetString(kKeys[i]), m_music[i]);
        m_music[i].PreLoad(0);
    }
}

void Monster::InitialUpdate() {
    // The controller learns of its monster before the character's own first update, in case that
    // calls on it.
    if (auto* controller = GetControllerAs<Controller>()) {
        controller->AttachParent(GetObjectId());
    }
    Character::InitialUpdate();
    // Peers identify these sounds by their index in this order.
    for (const Sound sound : {Sound::Alert, Sound::Rally, Sound::Rampage, Sound::Flee, Sound::WaitingAnim, Sound::Emote,
                              Sound::PetAcknowledge}) {
        RegisterNetSound(GetSound(sound));
    }
    m_confusionEffect.SetParent(GetObjectId());
    m_confusionEffect.InitializeFxPak();
    SelectAlternativeMeshAndTextures();
    // A monster that is restored dying or dead gets neither the sound nor the icon of a living
    // one.
    if (GetLifeState() != LifeState::Dying && GetLifeState() != LifeState::Dead) {
        StartAliveSound();
        AttachIcon();
    }
    // A dead monster has already placed its treasure. A second proxy could reserve a unique boss that should appear
    // elsewhere.
    if (ControllerMonster* controller = GetLifeState() == LifeState::Dead ? nullptr : GetMonsterController())
        controller->SetTreasureProxy(m_treasureProxyName, false);
    // The level is stored before the bio hears of the change, so that it isn't balanced by an
    // outdated one.
    if (gGameEngine) m_gameBalanceLevel = gGameEngine->GetBalanceDifficulty();
    GetBio().BalanceHasChanged();
    GetBio().ClearRestorationHold(*this);
}

// The look is chosen by the object id, so that it is the same on every machine.
void Monster::SelectAlternativeMeshAndTextures() {
    const MonsterProfile& looks = *m_traits;
    // The first list that isn't empty sets the number of looks, with meshes before textures. With
    // 4 meshes and 2 base textures, object id 10 gives look 10 % 4 = 2: the third mesh is used,
    // and the base texture stays as it is because 2 is beyond that list.
    const size_t numLooks = !looks.meshes.empty()         ? looks.meshes.size()
                            : !looks.baseTextures.empty() ? looks.baseTextures.size()
                                                          : looks.bumpTextures.size();
    if (numLooks == 0) return;
    const size_t look = GetObjectId() % numLooks;
    if (look < looks.meshes.size()) SetMesh(looks.meshes[look]);
    if (look < looks.baseTextures.size()) SetBaseTexture(looks.baseTextures[look]);
    if (look < looks.bumpTextures.size()) SetBumpTexture(looks.bumpTextures[look]);
}

void Monster::AttachIcon() {
    auto* icon = ObjectManager::CreateObjectFromFile<Entity>(m_traits->icon);
    if (!icon) return;
    // The old icon goes only when a new one exists, so a failed creation doesn't leave the monster
    // without it.
    ObjectManager::DestroyObject(m_icon);
    m_icon = icon->GetObjectId();
    Attach(icon, Coords::Identity(), GetHead(), /*keepScale=*/false, /*upright=*/false);
}

// The icon turns to face the camera.
void Monster::BillboardPunctuation() {
    auto* icon = ObjectManager::GetObject<Entity>(m_icon);
    // The turn is computed from two places in the world, so both the monster and the camera need a
    // region.
    if (!icon || !GetRegion() || !gGameEngine || !gGameEngine->GetCamera()->GetRegion()) return;
    icon->SetAttachOffset(GetTurnToFace(GetCoords(), gGameEngine->GetCamera()->GetCoords()));
}

void Monster::EnableSpawnAnimation() {
    Character::EnableSpawnAnimation();
    if (ControllerMonster* controller = GetMonsterController()) controller->SetPlayStartupAnim(true);
}

unsigned Monster::CalculateMemoryUsage() const { return Character::CalculateMemoryUsage() + sizeof(Monster); }
unsigned Monster::CalculateAllocatedMemory() const {
    // Counted by capacity, as that is what the strings occupy even when their text is shorter.
    return Character::CalculateAllocatedMemory() + m_confusionEffect.CalculateAllocatedMemory() +
           static_cast<unsigned>(m_treasureProxyName.capacity() + m_proxyParentName.capacity());
}

// --- The frame -------------------------------------------------------------------------------------------------------

void Monster::UpdateSelf(int elapsedMs) {
    Character::UpdateSelf(elapsedMs);
    // A monster that was given no spawn point is at home where it first updates.
    if (!GetSpawnPoint().GetRegion()) SetSpawnPoint(GetCoords());
    // Asked after the character's update, which may have killed or destroyed the monster.
    if (IsDestroyed() || !IsAlive()) return;
    // Repeated each frame: it does nothing while the sound plays, and starts it if the monster
    // wasn't in the world before or the sound has stopped.
    if (m_isAliveSoundOn) StartAliveSound();
    if (m_ambientMs > 0) UpdateAmbientSound(elapsedMs);
    if (GetLeader() != 0) UpdateLeader(elapsedMs);
    if (!m_traits->music.empty()) UpdateMusic();
}

void Monster::AddTurnToFootprint(Footprint& footprint) const {
    footprint.AddMembers(m_traits, m_isAliveSoundOn);
    Character::AddTurnToFootprint(footprint);
}

void Monster::UpdateMusic() {
    Player* player = gGameEngine->GetMainPlayer();
    // Both sides are squares, which saves the root. For a radius of 20 the limit is 400, so a
    // player 12 and 9 away along two axes, at 225, hears the music. The monster registers again in
    // each frame that the player is near.
    if (player && World::GetDistanceSquared(GetCoords(), player->GetCoords()) < m_traits->musicRadiusSquared) {
        player->RegisterMonsterMusic(GetObjectId(), m_traits->music);
    }
}

void Monster::UpdateAmbientSound(int elapsedMs) {
    // Counts down to the next sound. The timer is drawn anew even if the monster has no ambient
    // sound to play.
    m_ambientMs -= static_cast<float>(elapsedMs);
    if (m_ambientMs > 0) return;
    PlayAmbientSound(false);
    m_ambientMs = PickAmbientTime();
}

float Monster::PickAmbientTime() const {
    // With limits of 4000 and 10000, a share of 0.5 gives 7000 ms. A result of 0 turns ambient
    // sounds off, since `UpdateSelf` counts only while the time is above 0.
    return m_traits->minAmbientMs + RandomShare() * (m_traits->maxAmbientMs - m_traits->minAmbientMs);
}

void Monster::PlayAmbientSound(bool) {
    if (SoundPak* sound = GetSound(Sound::Ambient)) sound->Play(GetCoords());
}

void Monster::StartAliveSound() {
    SoundPak* sound = GetSound(Sound::Alive);
    // The flag says that the sound is wanted, not that it plays. It is set before the check for
    // the world, so that `UpdateSelf` tries again later.
    m_isAliveSoundOn = sound != nullptr;
    if (!sound || !IsInWorld() || sound->IsPlaying()) return;
    sound->Play(GetCoords(), true);
    sound->Track(GetObjectId());
}

void Monster::StopAliveSound() {
    constexpr int kFadeMs = 1000;
    // Must be cleared, or the next update would start the sound again. The sound then stays where
    // it is and fades out over a second.
    m_isAliveSoundOn = false;
    SoundPak* sound = GetSound(Sound::Alive);
    if (!sound) return;
    sound->StopTracking();
    sound->FadeLastPlayedSound(kFadeMs);
}

// --- Controllers -----------------------------------------------------------------------------------------------------

ControllerMonster* Monster::GetMonsterController() const { return GetControllerAs<ControllerMonster>(); }

// The previous controller is kept for reuse. A dying monster keeps its controller, which holds its loot.
void Monster::UseController(ControllerType type) {
    const auto index = static_cast<unsigned>(type);
    if (!IsAlive() || index >= m_controllers.size() || m_controllers[index] == 0) return;
    // Without this check the controller would take over from itself.
    if (m_controllers[index] == GetControllerId()) return;
    // Fetched before the id changes, because the lookup goes through the current id.
    ControllerMonster* last = GetMonsterController();
    SetControllerId(m_controllers[index]);
    ControllerMonster* next = GetMonsterController();
    if (!next) return;
    next->AttachParent(GetObjectId());
    // `EnableSkills` reaches only the controller in use, so the new one has to catch up on the
    // remembered setting.
    next->EnableSkills(m_skillsEnabled);
    if (last) next->TakeOver(*last);
    next->SetTreasureProxy(m_treasureProxyName, false);
}

// The monster is left with a stub controller, or with none if it had no monster controller to hand over.
ControllerMonster* Monster::Lobotomize() {
    ControllerMonster* mind = GetMonsterController();
    if (!mind) {
        ObjectManager::DestroyObject(GetControllerId());
        // The slot is emptied while the old id can still be read, so this must precede the reset
        // to 0.
        std::ranges::replace(m_controllers, GetControllerId(), 0u);
        SetControllerId(0);
        return nullptr;
    }
    SetControllerId(CreateController(kStubController));
    // Taking the id out of the slots hands the controller to the caller: `OnDestroy` will no
    // longer destroy it with this monster.
    std::ranges::replace(m_controllers, mind->GetObjectId(), 0u);
    return mind;
}

// Receives a controller that served another monster, such as one given up by `Lobotomize`. It
// takes the first slot, and the controller that was there is destroyed.
void Monster::InheritController(ControllerMonster& controller) {
    ObjectManager::DestroyObject(std::exchange(m_controllers[0], controller.GetObjectId()));
    SetControllerId(controller.GetObjectId());
    // The old monster must be forgotten before this one is attached.
    controller.ForgetDeadMonster();
    // The treasure comes along with the controller. Its name is noted so that `UseController` can
    // pass it on at a later switch.
    if (const Proxy* treasure = controller.GetTreasureProxy()) m_treasureProxyName = treasure->GetObjectName();
    controller.AttachParent(GetObjectId());
    controller.SetLifetime(m_traits->lifetime);
    // The controller still has the skills of its former monster, so they are loaded again from
    // this monster's record, with its own weapon attack.
    InitSkillsInController(ObjectManager::GetLoadTable(GetObjectName()), &controller,
                           GetSkillManager().GetDefaultSkillId(DefaultSkill::WeaponAttack));
    controller.SkillsWereReplaced();
    // Comes last, so that the idle state begins with the new monster, lifetime and skills in
    // place.
    controller.GoToIdleState();
}

void Monster::TransferAnger(Monster& other) {
    ControllerMonster *own = GetMonsterController(), *others = other.GetMonsterController();
    // Both monsters need a monster controller; otherwise the anger stays as it is.
    if (own && others) own->TransferAnger(*others);
}

void Monster::ClearAnger() {
    if (ControllerMonster* controller = GetMonsterController()) controller->ClearAnger();
}

bool Monster::RequestConversation(const Monster& other) {
    ControllerMonster* controller = GetMonsterController();
    // False can mean that the controller declined or that there is none. Only the second case is
    // logged.
    if (controller) return controller->RequestConversation(other.GetObjectId());
    gEngine->Log(kLogInvalid, "%s does not have a controller.", GetObjectName().c_str());
    return false;
}

void Monster::CombatExertInfluenceConfusion(int ms) {
    if (ControllerMonster* controller = GetMonsterController()) controller->Confuse(ms);
}

void Monster::SetLifetime(int ms) {
    // The lifetime is kept by the controller alone, so the call has no effect on a monster without
    // one.
    if (ControllerMonster* controller = GetMonsterController()) controller->SetLifetime(ms);
}

void Monster::EnableSkills(bool enable) {
    // Remembered here too, for a controller that takes over later.
    m_skillsEnabled = enable;
    if (ControllerMonster* controller = GetMonsterController()) controller->EnableSkills(enable);
}

void Monster::SetTreasureProxy(const std::string& record, bool replace) {
    // The name is stored even without a controller, so that `InitialUpdate` or `UseController` can
    // deliver it.
    m_treasureProxyName = record;
    if (ControllerMonster* controller = GetMonsterController()) controller->SetTreasureProxy(record, replace);
}

}  // namespace GAME
