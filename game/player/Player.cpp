/*
 * Sets up the player's character from its record, runs its frame, and decides when it is saved.
 * Load starts with a stub controller; SetIsControllingCharacter swaps in the real one where the
 * character is controlled, and InitialUpdate then keeps or removes the player's light. UpdateSelf
 * drives the rest each frame: hot slots, saving, pick-ups, light and, for the main player, map,
 * tutorial and boss music. Much of the state lives in m_parts, which the saving and music
 * functions share between frames.
 */
#include "game/player/Player.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/core/Options.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/data/Text.h"
#include "engine/effects/Light.h"
#include "engine/effects/WeatherManager.h"
#include "engine/graphics/DebugRenderManager.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/map/FOWManager.h"
#include "engine/network/ConnectionManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/AmbianceManager.h"
#include "engine/sound/Jukebox.h"
#include "engine/world/World.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/character/CharacterBio.h"
#include "game/character/CharacterTypes.h"
#include "game/character/ExperienceLevelControl.h"
#include "game/character/GarmentManager.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/factions/FactionPack.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/foundation/RecordNumbers.h"
#include "game/foundation/RecordWords.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/consumables/OneShot.h"
#include "game/network/PartyManager.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/PlayerParts.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

REGISTER_CLASS(Player, Character)

namespace {

constexpr char kPlayerController[] = "records/controllers/player/playercontroller.dbr";
// Stands in while the character isn't controlled here, and from Load until that is decided.
constexpr char kStubController[] = "records/controllers/player/charactercontrollerstub.dbr";

}  // namespace

// The parts receive a reference to a player that is still under construction. They are created
// before the body runs, so that the handlers can be registered there.
Player::Player() : m_parts(std::make_unique<PlayerParts>(*this)) {
    SetPathMass(3);
    GetBio().SetBearer(CharacterBio::Bearer::Hero);
    SetCharLevel(1);
    GetFactionPack().SetFaction(FactionType::Player);
    m_parts->questCompleted.Register();
    m_parts->questUpdated.Register();
    m_parts->creatureDeath.Register();
    m_parts->gameBalanceLevel.Register();
}

// Defined here because the unique_ptr needs the complete PlayerParts type to delete it.
Player::~Player() = default;

// --- Loading ---------------------------------------------------------------------------------------------------------

void Player::Load(const LoadTable& record) {
    Character::Load(record);
    m_parts->voice.Load(record);
    SetCurrentMoney(ReadUnsigned(record, "defaultGold"));
    GetSkillManager().LoadDefaultSkills();
    LoadSkillTrees(record);
    SetAnimation(EquipManager_HandState::Unarmed);
    m_parts->hotSlots.SetToDefaults();
    LoadLight(record);
    record.GetStringArray("playerTextures", m_textures);
    m_maxMoveToRatio = record.GetFloat("maxMoveToRatio");
    UseController(kStubController);
    LoadTeleport(record);
}

// Reads the masteries from the keys "skillTree1" to "skillTree10", then the devotions, and last
// the skills that stay out of the skill window.
void Player::LoadSkillTrees(const LoadTable& record) {
    constexpr unsigned kMostSkills = 500;
    constexpr int kNumMasteries = 10;
    SkillManager& skills = GetSkillManager();
    const auto load = [&](const std::string& key, bool isDevotion = false) {
        skills.LoadSkills(record.GetString(key), kMostSkills, isDevotion);
    };
    for (int i = 1; i <= kNumMasteries; ++i) load("skillTree" + std::to_string(i));
    load("devotionTree", true);

    // Skills from quests and potions aren't shown in the skill window.
    skills.SetHideSkillsFromUI(true);
    // These settings stay on the manager and apply to the trees loaded after them, so the order of
    // the calls matters. Hiding and static are switched off again at the end.
    skills.SetAsStaticSkills(true);
    load("questTree");
    skills.SetAsItemSkills(true);
    load("potionTree");
    load("potionTree2");
    skills.SetHideSkillsFromUI(false);
    skills.SetAsStaticSkills(false);
}

// Creates the light but doesn't attach it; InitialUpdate does that once it is known whether the
// character is controlled here. Without a name or an object, the player simply has no light.
void Player::LoadLight(const LoadTable& record) {
    const std::string name = record.GetString("playerLight");
    const Light* light = name.empty() ? nullptr : ObjectManager::CreateObjectFromFile<Light>(name);
    if (!light) return;
    m_lightId = light->GetObjectId();
    // Kept as the unchanged base, from which UpdateLight computes the radius anew each frame.
    // Scaling the light's current radius instead would let the bonus grow with every frame.
    m_lightRadius = light->GetLightRadius();
    GetMeshInstance()->SetLight(m_lightId);
}

void Player::LoadTeleport(const LoadTable& record) {
    // Turns a channel from 0 to 255 into a share from 0 to 1. The cast comes before the division,
    // so 51 gives 0.2 and not the 0 of an integer division.
    const auto getShare = [&record](const char* key) { return static_cast<float>(record.GetInt(key)) / 255; };
    m_teleportColor = {getShare("teleportColor.r"), getShare("teleportColor.g"), getShare("teleportColor.b"), 1};
    m_teleportEffect = record.GetString("teleportEffect");
    if (!m_teleportEffect.empty()) ObjectManager::CacheEx(m_teleportEffect);
}

// Returns false as long as the base class does, and doesn't touch the voice until then.
bool Player::PreLoad(bool wait) {
    if (!Character::PreLoad(wait)) return false;
    m_parts->voice.PreLoad();
    return true;
}

// Completes the setup after loading. Only a character controlled here keeps its light; for others
// it is detached and destroyed.
void Player::InitialUpdate() {
    Character::InitialUpdate();
    Light* light = ObjectManager::GetObject<Light>(m_lightId);
    if (IsControllingCharacter()) {
        if (light) Attach(light, {}, Name::Create("Light"), /*keepScale=*/false, /*upright=*/false);
    } else {
        // A player without a host belongs to no connection, so it is only shown in the interface
        // and is set alive whatever state it had.
        const bool isFigure = GetConnections().GetHostOfPlayer(GetObjectId()) < 0;  // of the interface
        if (isFigure) SetLifeState(LifeState::Alive);
        RemoveLight();
    }
    ResetPlayerTexture();
    DropWhatFoundNoPlace();
    // Comes last, so that what loading and dropping items changed becomes the baseline and doesn't
    // by itself ask for a save.
    NoteSavedProgress();
}

// Destroys what the player refers to by id or holds in its parts: the light, the stash, the items
// that found no place and the two figures.
void Player::OnDestroy() {
    Character::OnDestroy();
    ObjectManager::DestroyObject(m_lightId);
    m_parts->stash.DestroyAllItems();
    CleanLoreCodex({});
    for (const unsigned itemId : m_parts->unplacedItems) ObjectManager::DestroyObject(itemId);
    // The list holds pointers because an initializer list copies its elements, and resetting
    // copies would leave the figures as they were.
    for (PlayerFigure* figure : {&m_parts->paperDoll, &m_parts->displayPlayer}) *figure = {};
}

// On a network server the player outlives the move into an unloaded level; everywhere else it may
// be deleted.
bool Player::DeleteOnEnteringUnloadedLevel() const { return !gEngine->IsNetworkServer(); }

// --- The controller --------------------------------------------------------------------------------------------------

void Player::SetIsControllingCharacter(bool controlling) {
    Character::SetIsControllingCharacter(controlling);
    UseController(controlling ? kPlayerController : kStubController);
    if (controlling) GetSkillManager().SetAsControllingManager();
}

void Player::SetMainPlayer(bool isMain) {
    // Passing false has an effect only if this is the main player; otherwise it would clear the
    // role of another one. The id 0 stands for no main player.
    if (isMain || IsMainPlayer()) gGameEngine->GetPlayerManagerClient()->SetMainPlayer(isMain ? GetObjectId() : 0);
}

// The controller holds the bags and the hot slots, so an existing controller of the same record is kept.
void Player::UseController(const char* record) {
    const Object* present = ObjectManager::GetObject(GetControllerId());
    // Records are compared without regard to case, so a different spelling of the same path
    // doesn't replace the controller.
    if (present && PathStringEqualsNoCase(present->GetObjectName(), record)) return;
    ObjectManager::DestroyObject(GetControllerId());
    // Cleared before the new controller is created, so that a failed creation leaves no id of a
    // destroyed object behind.
    SetControllerId(0);
    auto* controller = ObjectManager::CreateObjectFromFile<ControllerBaseCharacter>(record);
    if (!controller) return;
    SetControllerId(controller->GetObjectId());
    controller->AttachParent(GetObjectId());
}

void Player::ClearTarget() {
    if (auto* controller = GetControllerAs<ControllerPlayer>()) controller->ClearTarget();
}

// Without a suitable controller the answer is false, and SetAlternateConfig changes nothing,
// because the choice is stored in the controller.
bool Player::GetAlternateConfig() const {
    const auto* controller = GetControllerAs<ControllerCharacter>();
    return controller && controller->GetAlternateEquipment();
}

void Player::SetAlternateConfig(bool alternate) {
    if (auto* controller = GetControllerAs<ControllerCharacter>()) controller->SetAlternateEquipment(alternate);
}

PlayerHotSlotCtrl& Player::GetPlayerHotSlotCtrl() { return m_parts->hotSlots; }
const PlayerHotSlotCtrl& Player::GetPlayerHotSlotCtrl() const { return m_parts->hotSlots; }
ConversationStore& Player::GetConversationStore() { return m_parts->conversations; }
const ConversationStore& Player::GetConversationStore() const { return m_parts->conversations; }

// --- The frame -------------------------------------------------------------------------------------------------------

void Player::UpdateSelf(int elapsedMs) {
    Character::UpdateSelf(elapsedMs);
    // The base update can end with the player destroyed, and nothing below may run then.
    if (IsDestroyed()) return;
    m_parts->hotSlots.Update(elapsedMs);
    GetBio().SetAcceleratedLifeRegen(!IsUnderAttack());
    UpdateSaving(elapsedMs);
    if (IsControllingCharacter()) m_parts->voice.Update(elapsedMs);
    // The paper doll is a Player too and gets its time from here, through this same function.
    if (Player* doll = GetPaperDoll()) doll->UpdateSelf(elapsedMs);
    PickUpNearby(elapsedMs);
    if (m_debugSphereRadius != 0)
        gEngine->GetDebugRenderManager()->RenderSphere(GetCoords(), m_debugSphereRadius, {1, 0.3f, 0.3f, 1});
    if (IsMainPlayer()) UpdateMainPlayer();
    if (gGameEngine->GetFactionManager()->GetDebug()) ShowFactions();
    UpdateLight();
}

// The path lies in the player's own save folder, so each player has a separate map file.
static std::string GetMapFile(const Player& player) { return gGameEngine->GetFullSaveFolder(&player) + "map.fow"; }

void Player::UpdateMainPlayer() {
    FOWManager& map = *gEngine->GetWorld()->GetFOWManager();
    // Takes over the map when it belongs to somebody else, for example after the main player has
    // changed. This must happen before visibility is added, or the cells would go to the wrong
    // player's map.
    if (map.GetOwner() != GetObjectId()) map.Begin(GetObjectId(), GetMapFile(*this), gGameEngine->GetCloudStorage());
    gEngine->GetWorld()->AddFOWVisibility(GetCoords());
    if (map.IsDirty()) map.WriteInBackground(GetMapFile(*this));
    BossMusicStateUpdate();

    TutorialProgress& tutorial = gGameEngine->GetTutorialProgress();
    tutorial.unspentSkillPoints = GetSkillManager().GetNumRegularSkillPoints();
    tutorial.unspentMasteryPoints = GetSkillManager().GetNumMasteryPoints();
    // Only ever set here, never cleared, so putting the slots back to their defaults doesn't undo
    // it.
    if (!m_parts->hotSlots.IsInDefaultState()) tutorial.hotSlotsChanged = true;

    gEngine->SetRegionOfNote(GetRegion());
    if (IsInWorld()) {
        gEngine->GetWeatherManager()->Update(GetCoords());
        gEngine->GetDebugRenderManager()->SetLocalRegion(GetRegion());
    }
    GetFactionPack().SetParent(GetObjectId());
}

// Searches for items to pick up after a pause of at least 50 ms. With frames of 16 ms the timer
// goes 50, 34, 18, 2, -14, and the next frame searches, so it is every fifth frame.
void Player::PickUpNearby(int elapsedMs) {
    constexpr int kPauseMs = 50;
    constexpr float kRadius = 5;
    if (m_pickUpMs > 0) {
        m_pickUpMs -= elapsedMs;
        return;
    }
    // Restarted before the checks, so a dead player or one outside the world also waits for the
    // next try.
    m_pickUpMs = kPauseMs;
    auto* controller = GetControllerAs<ControllerBaseCharacter>();
    if (!controller || !IsInWorld() || !IsAlive()) return;
    std::vector<OneShot*> nearby;
    // The sphere only gathers candidates; the item's own radius decides below. The comparison
    // there is strict, so a radius of 0 never picks anything up.
    GetEntitiesInSphere(nearby, GetRegion(), {GetCoords().GetRegionPosition(), kRadius});
    for (const OneShot* item : nearby) {
        if (item->CanAutoPickup() && World::GetDistance(GetCoords(), item->GetCoords()) < item->GetAutoPickupRadius())
            controller->PickupItem(item->GetObjectId());
    }
}

// Adds the lines anew on each frame in which faction debugging is on. The value is cut to a whole
// number, so 1499.9 shows as 1499, while the level is taken from the exact value.
void Player::ShowFactions() const {
    const FactionPack& pack = GetFactionPack();
    gEngine->AddStatisticText("My Faction: " + FactionPack::GetFactionTag(pack.GetFaction()));
    for (int i = 0; i < kNumFactions; ++i) {
        const auto faction = static_cast<FactionType>(i);
        const float value = pack.GetValue(faction);
        gEngine->AddStatisticText(
            "Faction: " + ToUtf8(LocalizationManager::Instance().Localize(FactionPack::GetFactionTag(faction))) +
            " - Level " + std::to_string(gGameEngine->FactionValueToLevel(value)) + " [" +
            std::to_string(static_cast<int>(value)) + "]");
    }
}

// --- Saving ----------------------------------------------------------------------------------------------------------

void Player::ForceSave() {
    // Doesn't save at once: with 1 ms left on the timer, the next UpdateSaving with any time
    // elapsed reaches zero and calls AutoSave.
    RequestSave();
    m_autoSaveMs = 1;
}

// What changes without anybody asking for a save: gold can come without an item, a stack can shrink without leaving the
// bag, kills and deaths change the experience, and whatever is learned or unlearned the points. The changed items may
// belong to somebody else, which costs at most one save a minute.
static std::array<unsigned, 6> GetProgress(const Player& player) {
    return {player.GetCurrentMoney(), Item::GetChangeCount(),     player.GetExperiencePoints(),
            player.GetSkillPoints(),  player.GetModifierPoints(), player.GetDevotionPoints()};
}

void Player::NoteSavedProgress() { m_parts->savedProgress = GetProgress(*this); }

// Compares the progress each frame, so a loss counts as a change as much as a gain. The timer runs
// only while a save is requested.
void Player::UpdateSaving(int elapsedMs) {
    if (m_parts->savedProgress != GetProgress(*this)) RequestSave();
    if (!m_isSaveRequested) return;
    m_autoSaveMs -= elapsedMs;
    if (m_autoSaveMs <= 0) AutoSave();
}

// While saving is disabled, the request is kept for the next auto-save.
void Player::AutoSave() {
    // In the editor, and for characters that aren't the controlled main player, nothing is
    // written. Their request is just dropped and the progress noted, so the same change doesn't
    // ask again.
    const bool isSavedHere = !gEngine->IsEditor() && IsControllingCharacter() && IsMainPlayer();
    // Set before the early return, so that with saving disabled the next try comes after a full
    // interval and not in every frame.
    m_autoSaveMs = kAutoSaveMs;
    if (isSavedHere && !gGameEngine->IsSaveEnabled()) return;
    m_isSaveRequested = false;
    if (isSavedHere) gGameEngine->AutoSave();
    // Takes the new baseline after the save, so that what was just saved isn't taken for a change
    // in the next frame.
    NoteSavedProgress();
}

void Player::SaveFOW() {
    FOWManager* map = gEngine->GetWorld()->GetFOWManager();
    // The map may still belong to another player until UpdateMainPlayer has taken it over; writing
    // it then would put that map into this player's file.
    const bool isOwn = IsMainPlayer() && map->GetOwner() == GetObjectId();
    if (isOwn && map->HasNewCells()) map->Write(GetMapFile(*this), gGameEngine->GetCloudStorage());
}

QuestStateFile& Player::GetQuestStateFile() { return m_parts->questStates; }
bool Player::SaveQuestStatesToFile(const std::string& path) { return m_parts->questStates.SaveToFile(path.c_str()); }
bool Player::LoadQuestStatesFromFile(const std::string& path) {
    return m_parts->questStates.LoadFromFile(path.c_str());
}

// --- Identity --------------------------------------------------------------------------------------------------------

std::string Player::GetPlayerNameInChar() const {
    constexpr size_t kMostBytes = 1024;
    return LocalizationManager::Instance().ToChar(m_name, kMostBytes);
}

// Looks up the class by the first two masteries; further ones are ignored. With a single mastery
// it is passed twice, and with none the tag is empty.
std::string Player::GetClassTag() const {
    std::vector<unsigned> masteries;
    GetSkillManager().GetSkillMasteries(masteries);
    if (masteries.empty()) return {};
    return gGameEngine->GetClassTag(masteries.front(), masteries.size() > 1 ? masteries[1] : masteries.front());
}

std::wstring Player::GetClassNameA() const {
    const std::string tag = GetClassTag();
    if (tag.empty()) return {};
    // The form picks the wording inside the localized text; any gender other than Male takes the
    // "[fs]" form.
    const std::wstring form = GetGender() == Character_Gender::Male ? L"[ms]" : L"[fs]";
    return LocalizationManager::Instance().Localize("GenderFormat", form, tag);
}

// Both parameters are ignored.
std::wstring Player::GetGameDescription(bool, bool) const {
    return m_name + L" - " + GetClassNameA() + L" (" + std::to_wstring(GetCharLevel()) + L")";
}

// Without a mastery there is no class name, and the separator is left out with it.
std::wstring Player::GetRolloverDescription() const {
    const std::wstring className = GetClassNameA();
    return className.empty() ? m_name : m_name + L" ~ " + className;
}

std::wstring Player::GetMenuDescription() const {
    const LocalizationManager& texts = LocalizationManager::Instance();
    return texts.Localize("MenuName") + m_name + L"^n" + texts.Localize("MenuLevel", GetCharLevel());
}

int Player::GetPartyId() const { return gGameEngine->GetPartyManager()->GetParty(GetObjectId()); }

void Player::SetPlayerCharacterClass(const std::string& name) {
    // None is the result for a name that isn't in the list.
    m_characterClass = ReadWord(name, {"Warrior", "Archer", "Sorceress"}, PlayerCharacterClassType::None);
}

void Player::DumpExperienceLevels() const { GetExperienceControl().DumpExperienceLevels(); }

// --- Look and light --------------------------------------------------------------------------------------------------

void Player::SetPlayerTexture(const std::string& name, bool markForSave) {
    if (!name.empty()) {
        m_texture = name;
        // A dressed player keeps the look of the garment; the new texture is only remembered in
        // m_texture.
        if (!GetGarmentManager().IsDressed()) SetBaseTexture(name);
        if (markForSave) RequestSave();
    }
    if (Player* doll = GetPaperDoll()) doll->SetPlayerTexture(name, false);
}

void Player::PickNewTexture(unsigned index) {
    // An index past the end takes the last texture: with three textures, 7 gives index 2. The
    // check for an empty list comes first because size() - 1 would wrap around to a huge number.
    if (!m_textures.empty()) m_texture = m_textures[std::min<size_t>(index, m_textures.size() - 1)];
    ResetPlayerTexture();
}

// Attached objects use the player's own light, as the player does.
void Player::Attach(Entity* child, const Coords& offset, const Name& attachPoint, bool keepScale, bool upright) {
    Character::Attach(child, offset, attachPoint, keepScale, upright);
    if (Actor* actor = DynamicCast<Actor>(child)) actor->GetMeshInstance()->SetLight(m_lightId);
}

// Undoes what Attach did: the id 0 takes the player's light away from the object again.
void Player::Detach(Entity* child) {
    Character::Detach(child);
    if (Actor* actor = DynamicCast<Actor>(child)) actor->GetMeshInstance()->SetLight(0);
}

void Player::RemoveLight() {
    if (Light* light = ObjectManager::GetObject<Light>(m_lightId)) Detach(light);
    ObjectManager::DestroyObject(m_lightId);
    // Cleared so that objects attached later get 0 and not the id of a destroyed light.
    m_lightId = 0;
}

void Player::UpdateLight() {
    constexpr int kHighestQuality = 3, kShadows = 4;
    Light* light = ObjectManager::GetObject<Light>(m_lightId);
    if (!light) return;
    const bool castsShadows = gEngine->GetOptions()->GetQuality(Options::ShadowQuality) == kHighestQuality;
    light->SetShadowPriority(castsShadows ? kShadows : 0);
    // The attribute is a percentage on top of the base radius: a base of 10 with 25 gives 12.5.
    light->SetLightRadius(m_lightRadius * (1 + GetTotalCharAttribute(CharAttributeType::LightRadius) / 100));
}

// --- Boss music ------------------------------------------------------------------------------------------------------

void Player::RegisterMonsterMusic(unsigned bossId, const std::string& music) {
    m_parts->bossMusic = music;
    if (music == m_parts->lastBossMusic) return;
    gEngine->GetJukebox()->SetTrackedBoss(bossId);
    gEngine->GetJukebox()->SetTrackedPlayer(GetObjectId());
}

// Bosses register their music every frame. It goes on until the last of them is dead or far away.
void Player::BossMusicStateUpdate() {
    // A dead player leaves the music as it is, neither started nor stopped.
    if (!IsMainPlayer() || !IsAlive()) return;
    Jukebox& jukebox = *gEngine->GetJukebox();
    const auto* boss = ObjectManager::GetObject<Character>(jukebox.GetTrackedBoss());
    const bool isInZone = boss && boss->IsAlive() && gEngine->GetAmbianceManager()->TargetIsInBossMusicZone();
    const std::string& music = m_parts->bossMusic;
    // Music that is already playing goes on outside the zone as long as a boss registers it. It
    // stops once none has registered and the tracked boss is dead, gone or out of the zone; while
    // that boss is still in the zone, a frame without registration doesn't interrupt it.
    if (!music.empty() && (isInZone || jukebox.IsPlayingBossMusic())) {
        jukebox.PlayBossMusic(music);
    } else if (!isInZone && jukebox.IsPlayingBossMusic()) {
        jukebox.StopBossMusic();
    }
    // Moves this frame's music to the last frame's and empties it, so bosses must register again.
    // As `music` refers to the emptied string, it must not be used after this line.
    m_parts->lastBossMusic = std::exchange(m_parts->bossMusic, {});
}

}  // namespace GAME
