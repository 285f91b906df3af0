/*
 * Joins the parts of a character into one actor: loads them from its record, brings it into the
 * world, updates them and saves and restores its state. The parts live in one CharacterParts block
 * and are used through references. Load fills the profile and the parts; InitialUpdate then
 * settles the life state and replays what SetInitialStateInfo stored. UpdateController runs the
 * controller, while UpdateSelf advances the parts in a fixed order and stops once the character is
 * destroyed. The life state, shared by these steps, decides whether skills, navigation and the
 * controller still run.
 */
#include "game/character/Character.h"

#include <algorithm>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/navigation/NavManager.h"
#include "engine/objects/ObjectManager.h"
#include "engine/sound/SoundPak.h"
#include "game/character/AnimationSet.h"
#include "game/character/CharacterParts.h"
#include "game/character/CharacterProfile.h"
#include "game/character/CharacterTypes.h"
#include "game/character/actions/CharacterActions.h"
#include "game/character/controller/ControllerAI.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"

namespace GAME {

REGISTER_CLASS(Character, Actor)

namespace {

// The time between two comparisons of the icon with the conversation's punctuation.
constexpr int kPunctuationMs = 500;

}  // namespace

// The references are bound to objects inside m_parts. Members are initialized in the order of
// their declaration, so m_parts has to be declared before them. The default profile keeps
// m_profile usable until Load sets the character's own.
Character::Character()
    : m_parts(std::make_unique<CharacterParts>(*this)),
      m_garments(m_parts->garments),
      m_hooks(m_parts->hooks),
      m_inventory(m_parts->inventory),
      m_attackSlots(m_parts->attackSlots),
      m_defenseSlots(m_parts->defenseSlots),
      m_actionHandler(m_parts->actionHandler),
      m_playStats(m_parts->playStats),
      m_combatManager(m_parts->combatManager),
      m_skillManager(m_parts->skillManager),
      m_movement(m_parts->movement),
      m_effects(m_parts->effects),
      m_deathHandlers(m_parts->deathHandlers),
      m_petPen(m_parts->petPen),
      m_questPetPen(m_parts->questPetPen),
      m_profile(&CharacterProfile::GetDefault()),
      m_bio(m_parts->bio),
      m_experience(m_parts->experience),
      m_factionPack(m_parts->factionPack) {
    m_factionPack.SetBearer(*this);
    m_combatManager.AssignParent(this);
    m_skillManager.Initialize(&m_combatManager, this);
    SetShouldServerSpawn(true);
    SetFootprint(&m_parts->footprint);
}

Character::~Character() {
    // The body runs before the members are destroyed, so the pool can still be used here.
    if (m_parts->deathSpawnPool) m_parts->deathSpawnPool->DestroySpawnedObjects();
}

// --- Loading ---------------------------------------------------------------------------------------------------------

void Character::Load(const LoadTable& record) {
    Actor::Load(record);
    // The profile comes before the other parts, since many steps below, and LoadDeathPool, read
    // their settings from it.
    m_profile = &CharacterProfile::Get(record);
    m_invincible = m_profile->invincible;
    m_causesAnger = m_profile->causesAnger;
    m_destroysCorpse = m_profile->destroyCorpse;
    m_inventory.SetOwner(GetObjectId());
    m_inventory.SetGender(GetGender());

    m_factionPack.Load(record);
    m_experience.Load(record);
    m_bio.Load(record, GetCharLevel());
    m_combatManager.Load(record);
    const std::string& combatRecord = m_profile->combatManagerRecord;
    // The character's own record wins. Without one the game's default is used, and without a game
    // engine the empty name is passed on.
    m_combatManager.LoadRecord(combatRecord.empty() && gGameEngine
                                   ? gGameEngine->GetDatabase().GetString("defaultCombatManagerRecord")
                                   : combatRecord);
    m_skillManager.Load(record);
    m_attackSlots.SetNumSlots(m_profile->numAttackSlots);
    m_defenseSlots.SetNumSlots(m_profile->numDefenseSlots);

    LoadSounds();
    m_hooks.Load(GetObjectId(), record);
    // This only creates the conversation. UpdateConversation builds it in a later frame.
    if (!m_profile->conversation.empty())
        m_parts->conversation = std::make_unique<Conversation>(this, m_profile->conversation);
    LoadDeathPool();
    LoadSkills(record);
    // The loot branch uses gGameEngine unchecked, so ShouldLoadLoot may return true only while
    // there is an engine. The animation sets are allocated and loaded here only in the other
    // branch.
    if (ShouldLoadLoot()) {
        PlayerInfo players;
        gGameEngine->GetPlayerInfo(players);
        LoadLootFromSeed(gGameEngine->GetRandomGen().GenerateSeed(),
                         static_cast<unsigned short>(players.averagePlayerLevel));
    } else {
        AllocateAnimSets();
        LoadAnimations();
    }
}

void Character::LoadDeathPool() {
    if (m_profile->deathPool.empty() || !gGameEngine || !gGameEngine->GetPlayerManagerServer()) return;
    // The chance is a percentage: with 30, a roll of 45 leaves the character without a pool and a
    // roll of 12 gives it one. The roll is made once, at loading, not at death.
    if (gGameEngine->GetRandomGen().FGenerate(0, 100) > m_profile->deathPoolChance) return;
    m_parts->deathSpawnPool = std::make_unique<DeathSpawnPool>(*this);
    m_parts->deathSpawnPool->Load(m_profile->deathPool);
    // The handler is passed a reference and doesn't own the pool, which therefore stays in
    // m_parts.
    m_deathHandlers.Add(
        std::make_unique<SpawnActorDeathHandler>(*m_parts->deathSpawnPool, m_profile->deathPoolWaitsForCallback));
}

bool Character::PreLoad(bool wait) {
    // If the base class returns false, nothing below is requested. The results of the parts aren't
    // looked at, so true doesn't mean that they are ready.
    if (!Actor::PreLoad(wait)) return false;
    m_effects.PreLoad(wait);
    m_skillManager.PreLoad(wait);
    m_combatManager.PreLoad(wait);
    const CharacterSounds& sounds = m_parts->sounds;
    for (const InterfaceSound* sound : {&sounds.impact, &sounds.stun, &sounds.criticalHit, &sounds.unarmedHit,
                                        &sounds.swipe, &sounds.running, &sounds.lowHealth}) {
        sound->PreLoad();
    }
    m_parts->animationSounds.PreLoad();
    return true;
}

// --- Entering and leaving the world ----------------------------------------------------------------------------------

void Character::OnAddToWorld() {
    Actor::OnAddToWorld();
    // IsAlive also accepts the Unknown state, so a character can join before InitialUpdate has
    // made it Alive. A dead one stays out of navigation.
    if (IsAlive()) JoinNavigation();
}

void Character::InitialUpdate() {
    Actor::InitialUpdate();
    // Only the two starting states become Alive. A state that was set earlier, such as Dead, is
    // kept for RestoreLifeState below.
    if (m_lifeState == LifeState::Unknown || m_lifeState == LifeState::Initializing) m_lifeState = LifeState::Alive;
    // A spawn point without a region counts as not set, so the place of the first update takes its
    // role. One that was already set is kept.
    if (!m_spawnPoint.GetRegion()) m_spawnPoint = GetCoords();
    m_bio.InitialUpdate(*this);
    RestoreLifeState();
}

void Character::OnDestroy() {
    if (gGameEngine) gGameEngine->GetFactionManager()->CharacterIsLeaving(*this);
    // The running action isn't ended: that would be a death or a respawn while a world is unloaded.
    Actor::OnDestroy();
    m_movement.SetRegistered(false);
    FadeRunningSound();
    m_skillManager.OnDestroy();
    // The controller is an object of its own, known only by its id, so it has to be destroyed
    // explicitly.
    ObjectManager::DestroyObject(m_controllerId);
}

void Character::JoinNavigation() {
    // Callers needn't check anything: outside the world, or with movement disabled, the character
    // is simply not registered.
    if (!IsInWorld() || m_movement.IsDisabled()) return;
    m_movement.SetRegistered(true);
    NavManager::Get()->AddObject(this);
}

void Character::LeaveNavigation() {
    m_movement.SetRegistered(false);
    NavManager::Get()->RemoveObject(this);
}

// --- The frame -------------------------------------------------------------------------------------------------------

void Character::UpdateController(int elapsedMs) {
    auto* controller = GetControllerAs<ControllerBaseCharacter>();
    if (!controller) return;
    const auto needsDeathUpdate = [controller] {
        const auto* combat = DynamicCast<ControllerCombat>(controller);
        return combat && combat->NeedsDeathUpdate();
    };
    // A character that was loaded dead still needs the first update, which prepares its controller for a respawn.
    if (m_lifeState != LifeState::Dead || !controller->WasUpdated() || needsDeathUpdate()) {
        controller->Update(elapsedMs);
    }
    // The life state is read again because the update above can change it. A character that dies
    // there can get its first DeathUpdate in the same frame, unless its controller was destroyed.
    const bool isDead = m_lifeState == LifeState::Dying || m_lifeState == LifeState::Dead;
    if (!isDead || controller->IsDestroyed() || !needsDeathUpdate()) return;
    // The cast needs no check: needsDeathUpdate is true only for a ControllerCombat.
    static_cast<ControllerCombat*>(controller)->DeathUpdate(elapsedMs);
}

// Scripts, skills and damage can destroy the character in any step; its memory stays valid until the end of the frame.
void Character::UpdateSelf(int elapsedMs) {
    Actor::UpdateSelf(elapsedMs);
    m_playStats.Update(elapsedMs);
    CountDown(elapsedMs);
    // Skills stop at Dead, not at Dying, so they still run while the character is dying.
    if (m_lifeState != LifeState::Dead) m_skillManager.Update(elapsedMs);
    if (IsDestroyed()) return;
    m_combatManager.Update(elapsedMs, m_bio);
    if (IsDestroyed()) return;
    UpdateLife(elapsedMs);
    // This comes before the movement update, so a change of speed by a skill is handled before the
    // character's movement advances.
    if (m_skillManager.IsSpeedUpdateNeeded()) ForceSpeedUpdate();
    m_movement.Update(elapsedMs);
    if (IsDestroyed()) return;
    RotateTowardsTarget(elapsedMs);
    // A handler's update can add another one through AddSpecialHandler, which may move the
    // vector's storage. An index and a fresh size() survive that; iterators wouldn't. The new
    // handler is then updated in the same frame.
    for (size_t i = 0; i < m_parts->specialHandlers.size(); ++i) {
        m_parts->specialHandlers[i]->Update(*this, elapsedMs);
        if (IsDestroyed()) return;
    }
    UpdateDeath(elapsedMs);
    if (IsDestroyed()) return;
    m_effects.Update(elapsedMs);
    m_parts->auras.Update(*this, elapsedMs);
    m_petPen.Update(elapsedMs);
    m_questPetPen.Update(elapsedMs);
    if (m_parts->conversation) UpdateConversation(elapsedMs);
    // AwaitsItems is called, and given the elapsed time, only while the bio is held. The hold ends
    // in the first frame in which it returns false.
    if (m_bio.IsHeld() && !m_bio.AwaitsItems(elapsedMs)) m_bio.ClearRestorationHold(*this);
    RenewFootprint();
}

// The prefetch footprint depends on the character's enemy, state and buffs. Rebuilding it every few updates is accurate
// enough.
void Character::RenewFootprint() {
    constexpr unsigned kTurns = 8;
    // Adding the id spreads the rebuilding over the frames, so that characters don't all do it at
    // once. With id 5 it happens at updates 3, 11 and 19; with id 6 at 2, 10 and 18.
    if ((GetNumUpdates() + GetObjectId()) % kTurns != 0) return;
    m_parts->footprint.Clear();
    AddTurnToFootprint(m_parts->footprint);
}

void Character::AddTurnToFootprint(Footprint& footprint) const {
    footprint.AddMembers(m_spawnPoint, m_debugRender);
    footprint.AddMembers(m_parts->bio, m_parts->questPetPen);
    footprint.AddMembers(m_parts->conversation, m_parts->specialHandlers);
    footprint.Add(ObjectManager::GetTableEntry(GetObjectId()), 1);
    footprint.Add(ObjectManager::GetTableEntry(m_controllerId), 1);
    footprint.Add(m_animationSet);
    // The attack target is added only while the character is turning towards it.
    if (m_rotateTowardsTarget) footprint.Add(&m_parts->attackTarget);
    m_playStats.AddToFootprint(footprint);
    m_actionHandler.AddToFootprint(footprint);
    m_combatManager.AddToFootprint(footprint);
    m_skillManager.AddToFootprint(footprint);
    if (const auto* controller = GetControllerAs<ControllerBaseCharacter>()) controller->AddToFootprint(footprint);
}

void Character::AddToFootprintOfFoe(Footprint& footprint) const {
    Actor::AddToFootprint(footprint);
    footprint.AddMembers(m_profile, m_questPet);
    m_factionPack.AddToFootprint(footprint);
}

// Two passes: the first prefetches, for all characters, the memory through which the second finds its addresses.
void Character::PrefetchForAnger(const std::vector<Entity*>& characters) {
    for (const Entity* entity : characters) {
        const auto* character = DynamicCast<Character>(entity);
        if (!character) continue;
        Prefetch(ObjectManager::GetTableEntry(character->GetObjectId()), 1);
        PrefetchMembers(character->m_profile, character->m_questPet);
    }
    for (const Entity* entity : characters) {
        const auto* character = DynamicCast<Character>(entity);
        if (!character) continue;
        character->m_factionPack.PrefetchStandings();
        character->m_bio.PrefetchLife();
        // Only the first two pointers' worth of the object is fetched, not all of it.
        Prefetch(&character->m_experience, 2 * sizeof(void*));
    }
}

void Character::CountDown(int elapsedMs) {
    // The timers stop at 0: with 20 ms left, an update of 33 ms gives 0 and not -13.
    const auto countDown = [elapsedMs](int& ms) { ms = std::max(0, ms - elapsedMs); };
    countDown(m_plagueImmunityMs);
    countDown(m_underAttackMs);
    countDown(m_ragdollMs);
    countDown(m_distressCallPauseMs);
}

void Character::UpdateLife(int elapsedMs) {
    m_bio.Update(*this, elapsedMs);
    // The controller is told only when life becomes low, not while it stays low. With a limit of
    // 400, a fall from 120 to 90 calls LowHealth; a further fall to 80 doesn't. Life has to be
    // back at 100 or more before it can be called again.
    const bool hadLowLife = m_hasLowLife;
    m_hasLowLife = IsAlive() && IsLifeLow(GetCurrentLife());
    if (!m_hasLowLife || hadLowLife) return;
    auto* controller = GetControllerAs<ControllerBaseCharacter>();
    if (controller) controller->LowHealth();
}

bool Character::IsLifeLow(float life) const {
    constexpr float kLowShare = 0.25f;
    // Until the bio reports a change, no life counts as low. The comparison is strict, so exactly
    // a quarter isn't low either.
    return m_bio.IsChanged() && life < kLowShare * GetLifeLimit();
}

void Character::UpdateConversation(int elapsedMs) {
    // UpdateSelf calls this only with a conversation present, so the pointer needs no check here.
    if (m_parts->conversation->GetLoadState() == Conversation::LoadState::NotBuilt) {
        m_parts->conversation->LoadAndBuild();
        // A dedicated server never shows a conversation. It builds it only for the skills that this teaches.
        if (gEngine->IsDedicatedServer()) m_parts->conversation.reset();
        // The conversation may just have been dropped, so nothing below may use it in this frame.
        return;
    }
    m_parts->punctuationMs -= elapsedMs;
    if (m_parts->punctuationMs > 0) return;
    // The timer restarts at the full interval and drops the excess: with frames of 33 ms it runs
    // out after 16 frames, at -28, so the checks are 528 ms apart.
    m_parts->punctuationMs = kPunctuationMs;
    UpdatePunctuation();
}

void Character::UpdatePunctuation() {
    // Without a conversation this compares the stored value with itself, so the present icon stays
    // as it is.
    const auto punctuation = m_parts->conversation ? m_parts->conversation->GetPunctuation() : m_parts->punctuation;
    if (punctuation == m_parts->punctuation) return;
    m_parts->punctuation = punctuation;
    // The old icon goes first in any case. For None nothing replaces it.
    RemovePunctuation();
    if (punctuation == Conversation::Punctuation::None || !gGameEngine) return;
    // The key ends in the enumerator's number, so a value of 2 reads "punctuationIcon2".
    // Renumbering the enumerators would select other icons.
    const std::string key = "punctuationIcon" + std::to_string(static_cast<int>(punctuation));
    AttachPunctuation(gGameEngine->GetDatabase().GetString(key));
}

// --- Level state -----------------------------------------------------------------------------------------------------

void Character::SaveState(BinaryWriter& writer) {
    // The level goes ahead of the base class's data because RestoreState reads it first, in the
    // pass before Load. Both methods must keep this order.
    writer.WriteUInt32(GetCharLevel());
    Actor::SaveState(writer);
}

void Character::RestoreState(BinaryReader& reader, Restoration pass) {
    if (pass == kBeforeLoad) m_experience.SetLevel(reader.ReadUInt32());
    Actor::RestoreState(reader, pass);
}

void Character::SaveQuestAnimation(BinaryWriter& writer, AnimationSet_Type type) {
    // The flag says whether more follows: None is saved as a single false, any other type as true,
    // its number and the loop flag. RestoreQuestAnimation has to read the same sequence.
    writer.WriteBool(type != AnimationSet_Type::None);
    if (type == AnimationSet_Type::None) return;
    writer.WriteUInt32(static_cast<uint32_t>(type));
    writer.WriteBool(true);  // it loops
}

void Character::RestoreQuestAnimation(BinaryReader& reader) {
    if (!reader.ReadBool()) return;
    const uint32_t number = reader.ReadUInt32();
    const bool loops = reader.ReadBool();
    // One check after the last read covers both values, and nothing has been changed yet if either
    // failed.
    if (reader.HasFailed()) return;
    // The number is checked before the cast, so 42 gives Kick, while 43 or more gives None and not
    // a value outside the enum.
    const auto type = number < kNumAnimationTypes ? static_cast<AnimationSet_Type>(number) : AnimationSet_Type::None;
    SetAnimationData(type, Name::noName, /*speed=*/1, loops, /*iteration=*/0);
    auto* controller = GetControllerAs<ControllerAI>();
    if (controller) controller->QuestCommandPlayAnimation("", type, loops, /*allowInterrupts=*/false);
}

void Character::SetInitialStateInfo(int actionState, const WorldVec3& destination, float speed,
                                    AnimationSet_Type animation, unsigned targetId, unsigned skillId) {
    // This only stores the state; RestoreLifeState applies it. The destination is kept twice, as
    // the goal of a move and as part of the attack target.
    m_parts->initialState = {
        static_cast<ActionState>(actionState), destination, speed, animation, {targetId, destination, skillId}};
}

// What the character does until something else happens to it; null: nothing special.
static std::unique_ptr<CharacterAction> MakeLastingAction(ActionState state, unsigned characterId) {
    if (state == ActionState::Fidget) return std::make_unique<LongIdleAction>(characterId);
    if (state == ActionState::Stun) return std::make_unique<TakeStunAction>(characterId);
    if (state == ActionState::Knockdown) return std::make_unique<TakeKnockdownAction>(characterId);
    if (state == ActionState::Sleep) return std::make_unique<TakeSleepAction>(characterId);
    if (state == ActionState::Immobilize) return std::make_unique<ImmobilizeAction>(characterId);
    return nullptr;
}

static bool IsOnItsWay(const InitialState& state) {
    // A destination without a region counts as none, so no move is made for it.
    return (state.action == ActionState::Move || state.action == ActionState::Walk) && state.destination.GetRegion();
}

static std::unique_ptr<CharacterAction> MakeMove(const Character& character, const InitialState& state) {
    const unsigned id = character.GetObjectId(), targetId = state.attack.targetId;
    if (state.action == ActionState::Walk)
        return std::make_unique<WalkAction>(id, character.GetCoords(), state.destination, targetId);
    const unsigned reference = character.GetSkillManager().GetSkillReferenceNumber(state.attack.skillId);
    // With the Walk animation the walk speed is used as a factor: 0.4 and a run speed of 5 give 2.
    // Any other animation moves at the full 5. The stored speed isn't used for a move.
    const float shareOfRunSpeed = state.animation == AnimationSet_Type::Walk ? character.GetWalkSpeed() : 1;
    return std::make_unique<MoveToAction>(id, character.GetCoords(), state.destination, targetId, reference,
                                          shareOfRunSpeed * character.GetRunSpeed(), state.animation);
}

// Handles the dead first, then lets a living character resume an attack, a move or a lasting
// action, in this order of preference. It needs a settled life state, which is why InitialUpdate
// calls it last.
void Character::RestoreLifeState() {
    // A character that was saved or sent while dying is restored as dead: its loot is already in the world.
    const bool wasDying = m_lifeState == LifeState::Dying || m_parts->initialState.action == ActionState::Dying;
    if (wasDying) m_lifeState = LifeState::Dead;
    if (m_lifeState == LifeState::Dead) {
        // Without this, a later call would find the Dying action again and declare the character
        // dead once more.
        m_parts->initialState = {};
        LeaveNavigation();
        m_actionState = ActionState::Dying;
        if (m_animationSet) m_animationSet->PoseAtEnd(*this, AnimationSet_Type::Die);
        if (m_destroysCorpse && !m_isDissolving && IsInWorld()) Dissolve();
        return;
    }
    // The stored state is taken only after this line, so a return here leaves it in place for a
    // later call.
    if (!IsAlive() || !IsInWorld() || m_isControllingCharacter) return;
    // The exchange leaves an empty state behind, so that the stored one is applied only once.
    const InitialState state = std::exchange(m_parts->initialState, {});
    if (state.action == ActionState::Attack) {
        // An attack isn't restored as an action: only its target, its state and its clip are set.
        m_parts->attackTarget = state.attack;
        m_actionState = ActionState::Attack;
        PlayClip(state.animation, state.speed, false);
    } else if (IsOnItsWay(state)) {
        // The move is restored as an action, so that the next action ends it.
        int budget = 1;
        // release() gives up the ownership, so the action must not be used or deleted here
        // afterwards.
        m_actionHandler.Execute(MakeMove(*this, state).release(), budget);
    } else if (auto action = MakeLastingAction(state.action, GetObjectId()); action && !m_actionHandler.IsActive()) {
        // This is reached only while no other action is active, so a restored state doesn't
        // displace a running one.
        m_actionState = state.action;  // so a stun isn't heard again
        int budget = 1;
        m_actionHandler.Execute(action.release(), budget);
    }
}

// --- Properties ------------------------------------------------------------------------------------------------------

bool Character::IsAtLeisure() const {
    return m_actionState == ActionState::Unknown || m_actionState == ActionState::Idle ||
           m_actionState == ActionState::Fidget;
}

std::string Character::GetActionStateAsText() const {
    // The action state's number is the index, so the names must stay in the order of the
    // enumerators.
    constexpr const char* kNames[] = {"Unknown",  "Forced Stop", "Play Animation", "Idle", "Fidget",
                                      "Move",     "Walk",        "Attack",         "Stun", "Knockdown",
                                      "TakeHit",  "Sleep",       "Immobilize",     "Trap", "Pickup",
                                      "Chatting", "Look At",     "Fallen",         "Dying"};
    // As an unsigned number a negative state becomes very large, so the one comparison below
    // catches both ends. With 19 names, 18 gives "Dying" and 19 or more gives "Unknown".
    const auto state = static_cast<unsigned>(m_actionState);
    return std::string("Action State: ") + kNames[state < std::size(kNames) ? state : 0];
}

// Unknown counts as alive, but Initializing doesn't, and neither do Dying and Dead.
bool Character::IsAlive() const { return m_lifeState == LifeState::Unknown || m_lifeState == LifeState::Alive; }
Character_Gender Character::GetGender() const { return m_profile->gender; }
int Character::GetSizeClass() const { return m_profile->sizeClass; }
const std::vector<std::string>& Character::GetRace() const { return m_profile->races; }
const DissolveSettings& Character::GetDissolveSettings() const { return m_profile->dissolve; }
Conversation* Character::GetConversation() const { return m_parts->conversation.get(); }
// Without a game engine there is no main player, so the answer is false.
bool Character::IsMainPlayer() const { return gGameEngine && gGameEngine->GetPlayerId() == GetObjectId(); }
void Character::AddSpecialHandler(std::unique_ptr<SpecialCharHandler> handler) {
    // The character takes over the handler, and UpdateSelf runs the handlers in the order in which
    // they were added.
    m_parts->specialHandlers.push_back(std::move(handler));
}

void Character::SetNotableLoot(bool notable) { m_parts->hasNotableLoot = notable; }
void Character::SetLootWeightModifiers(const RandomizerWeightModifiers& modifiers) {
    m_parts->lootWeightModifiers = modifiers;
}

void Character::DebugRender() {
    Actor::DebugRender();
    // The flag affects only the slots; the base class is called either way.
    if (!m_debugRender) return;
    m_attackSlots.DebugRender();
    m_defenseSlots.DebugRender();
}

}  // namespace GAME
