/*
 * Runs chests that can be locked by the monsters around them, and chests that hold a conversation
 * before they open. A touch reaches the controller, which generates the loot and changes the state
 * to Open; SetFixedItemState then plays the opening, and its animation events make the controller
 * drop the loot. The conversation kind puts a step in between: a use in Closed asks for the
 * conversation, RequestToOpen moves the chest to Opening, and a use in that state takes the normal
 * path.
 */
#include "game/world/FixedItemContainer.h"

#include <algorithm>
#include <iterator>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/effects/EffectEntity.h"
#include "engine/graphics/AnimationEvents.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/actions/CharacterActions.h"
#include "game/character/controller/ControllerBaseCharacter.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/GameEvents.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/foundation/RecordWords.h"
#include "game/monsters/Monster.h"
#include "game/network/GameEngineNetworkInterface.h"
#include "game/network/commands/FixedItemCommands.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/quests/Conversation.h"
#include "game/world/FixedItemController.h"

namespace GAME {

REGISTER_CLASS(FixedItemContainer, FixedItem)
REGISTER_CLASS(FixedItemBlastContainer, FixedItemContainer)

namespace {

// Generates the loot at the touch that opens the container, and drops it when the lid is up.
class FixedItemContainerController final : public FixedItemController {
public:
    void InitialUpdate() override {
        // A container restored as open starts in the last phase, so touching it doesn't produce
        // loot again.
        if (GetItemState() == FixedItem_State::Open) m_phase = Phase::Open;
    }

    void TouchedByActor() override {
        if (m_phase != Phase::Waiting || GetParent().IsLocked()) return;
        // The phase moves on first, so further touches are turned away by the check above. The
        // loot is generated before the state changes, because that change starts the animation
        // whose events drop it.
        m_phase = Phase::Opening;
        LoadDropLoot();
        ChangeState(FixedItem_State::Open, GetTouchedBy());
        RunSkill();
    }

    void AnimationCallback(int, const Name& event) override {
        static const Name kLootGen("lootGen");
        // The end of some other clip, such as one played while the container is still waiting,
        // must not drop anything.
        if (m_phase != Phase::Opening) return;
        // Not every animation has an event for when the lid is up.
        if (event == kLootGen || event == kAnimationEnd) DropLoot();
        // With a clip that has lootGen, DropLoot is called at that event and again at the end.
        // After this the phase lets no further event through.
        if (event == kAnimationEnd) m_phase = Phase::Open;
    }

private:
    // These phases aren't the item's states: during Phase::Opening the item is already in
    // FixedItem_State::Open and its lid is moving, whereas FixedItem_State::Opening means that it
    // waits for the use that opens it.
    enum class Phase { Waiting, Opening, Open } m_phase = Phase::Waiting;
};

}  // namespace

// --- Chests ---------------------------------------------------------------------------------------------------------

void FixedItemContainer::Load(const LoadTable& record) {
    FixedItem::Load(record);
    m_idleAnimation.Load(record.GetString("idleAnimation"), record.GetFloat("idleAnimationSpeed"));
    m_openLook.Load(record, "open");
    m_pathableWhenOpen = record.GetBool("pathableWhenOpen");
    m_lockedRadius = record.GetFloat("LockedRadius");
    const int rank =
        ReadWord(record.GetString("LockedClassification"), {"Common", "Champion", "Hero", "Boss", "Quest"}, -1);
    // The position in the list becomes the classification, so "Hero" gives 2 and the list must
    // follow the order of the enum. For another word the classification stays empty, and
    // CheckRadiusClear then finds no guards.
    if (rank >= 0) m_lockedClassification = static_cast<MonsterClassification>(rank);
    m_lockedEffectName = record.GetString("LockedEffect");
    m_hooks.Load(GetObjectId(), record, "chestHooks");
    m_questMarker.Load(record);
    m_countsAsOneShot = record.GetBool("countsAsOneShot");
}

bool FixedItemContainer::PreLoad(bool wait) {
    if (!FixedItem::PreLoad(wait)) return false;
    m_idleAnimation.PreLoad(wait);
    m_openLook.PreLoad(wait);
    return true;
}

void FixedItemContainer::InitialUpdate() {
    FixedItem::InitialUpdate();
    Begin(FixedItem_State::Closed, std::make_unique<FixedItemContainerController>());
}

void FixedItemContainer::SetFixedItemState(FixedItem_State state, unsigned userId, bool instant, bool) {
    // The enum is shared with shrines and doors, so states outside Closed to Open are ignored. A
    // repeated state is ignored too, which keeps a second Open command from playing the opening,
    // hook and statistics again.
    if (state < FixedItem_State::Closed || state > FixedItem_State::Open || state == GetFixedItemState()) return;
    // A late Opening must not take back an opening that has already happened.
    if (IsOpen() && state == FixedItem_State::Opening) return;
    // Set before the effects below, so that the hook and event sent by Open() find the container
    // in its new state.
    SetCurrentState(state);

    if (state == FixedItem_State::Open) {
        m_openedBy = userId;
        if (IsGuarded()) SetLock(false);  // a guest's machine may not have noticed yet that the guards are gone
        // A restored or replicated container only takes the final pose; allies, hooks, events and
        // statistics belong to a real opening.
        if (instant)
            m_openLook.PoseAtEnd(*this);
        else
            Open();
        if (m_pathableWhenOpen) RemovePathObstacle();
    } else if (state == FixedItem_State::Closed && instant) {
        m_idleAnimation.PoseAtEnd(*this);
    }
}

// Relies on m_openedBy being set by the caller: allies, the event, the hook and the statistics all
// get the opener from it.
void FixedItemContainer::Open() {
    m_openLook.PlaySound(*this);
    m_openLook.PlayClip(*this);
    m_openLook.ShowEffect(*this);
    NotifyAllies(m_openedBy);
    PlaySkillWarningFx();
    EventManager::Send(
        GameEvent_FixedItemUse{.objectName = GetObjectName(), .userId = m_openedBy, .objectId = GetObjectId()});
    m_hooks.ExecuteTwoObjectHook(ChestHookPack::kOnOpen, GetObjectId(), m_openedBy);
    if (!m_countsAsOneShot) return;
    if (const auto* player = ObjectManager::GetObject<Player>(m_openedBy)) player->GetPlayStats().OpenedOneShotChest();
}

bool FixedItemContainer::CheckRadiusClear() const {
    if (!m_lockedClassification) return true;
    std::vector<Monster*> monsters;
    GetEntitiesInSphere(monsters, GetRegion(), {GetCoords().GetRegionPosition(), m_lockedRadius});
    // A monster counts as a guard if it is alive, at least of the given rank and has no player
    // behind it. With "Champion", rank 1, a living Hero keeps the container locked and a Common
    // monster doesn't.
    return std::ranges::none_of(monsters, [this](const Monster* monster) {
        return monster->IsAlive() && monster->GetMonsterClassification() >= *m_lockedClassification &&
               gGameEngine->GetFactionManager()->GetPlayerBehind(monster->GetObjectId()) == 0;
    });
}

void FixedItemContainer::UpdateSelf(int elapsedMs) {
    constexpr int kRadiusCheckMs = 500;
    FixedItem::UpdateSelf(elapsedMs);
    // Compared in each update because the lock can also change without SetLock, as when it is
    // restored or replicated.
    if (IsLocked() != m_showsLockedEffect) UpdateLockedEffect();

    if (!IsOpen()) {
        // The countdown runs only while the container is guarded, and spares a search of the area
        // in each update. From 500 with updates of 200 ms it goes 300, 100, -100, so the third
        // update searches and starts again at 500.
        if (!IsGuarded() || (m_radiusCheckCountdown -= elapsedMs) > 0) return;
        // Works both ways: the container unlocks when the guards are gone and locks again if one
        // comes back before it is opened.
        SetLock(!CheckRadiusClear());
        m_radiusCheckCountdown = kRadiusCheckMs;
        return;
    }
    // Repeated after the base update, which may just have created pending obstacles, for instance
    // after the container was added to a level already open.
    if (m_pathableWhenOpen) RemovePathObstacle();
    // The first test makes the fade happen once, when the countdown crosses zero. The timer's
    // elapsed time also includes time in which the region wasn't updated.
    if (m_lightFadeCountdown > 0 && (m_lightFadeCountdown -= GetTimerElapsed()) <= 0) FadeLights();
}

void FixedItemContainer::UpdateLockedEffect() {
    m_showsLockedEffect = IsLocked();
    if (m_showsLockedEffect) {
        // Loaded anew for each locking, since the other branch releases the effect.
        m_lockedEffect.LoadFX(m_lockedEffectName, this);
        m_lockedEffect.StartFx();
    } else {
        m_lockedEffect.StopFx();
        m_lockedEffect.ReleaseFx(GetCoords());
    }
}

void FixedItemContainer::FadeLights() {
    for (unsigned i = 0; i < GetNumAttachedEntities(); ++i) {
        // Attached entities of other kinds stay as they are; only effects have emission and light
        // to end.
        auto* effect = DynamicCast<EffectEntity>(GetAttachedEntity(i));
        if (!effect) continue;
        effect->StopEmitting();
        effect->FadeLight();
    }
}

void FixedItemContainer::RequestToUse(unsigned characterId) {
    FixedItem::RequestToUse(characterId);
    auto* player = ObjectManager::GetObject<Player>(characterId);
    // The base class has already passed on the touch, so a container that it has opened no longer
    // counts as locked and the voice line isn't played.
    if (player && IsLocked()) player->PlayLockedChestVox();
}

void FixedItemContainer::AppendDetailMapData(std::vector<MinimapGameNugget>& out) {
    // The quest marker replaces the usual map entry and isn't added to it; without one the base
    // class decides.
    const bool isMarked =
        IsOfInterest() &&
        m_questMarker.AppendDetailMapData(GetCoords(), GetGameDescription(/*noColour=*/false, /*highlight=*/true), out);
    if (!isMarked) FixedItem::AppendDetailMapData(out);
}

// --- Chests with conversations ---------------------------------------------------------------------------------------

FixedItemBlastContainer::FixedItemBlastContainer() = default;
// Defined here, where Conversation is a complete type, as std::unique_ptr needs it to be for
// deleting the object.
FixedItemBlastContainer::~FixedItemBlastContainer() = default;

void FixedItemBlastContainer::Load(const LoadTable& record) {
    FixedItemContainer::Load(record);
    const std::string name = record.GetString("conversation");
    // The editor and a dedicated server have nobody to show a conversation to, so m_conversation
    // stays null there and its users test for that.
    if (!name.empty() && !gEngine->IsEditor() && !gEngine->IsDedicatedServer())
        m_conversation = std::make_unique<Conversation>(this, name);
}

void FixedItemBlastContainer::UpdateSelf(int elapsedMs) {
    FixedItemContainer::UpdateSelf(elapsedMs);
    if (m_conversation && m_conversation->GetLoadState() == Conversation::LoadState::NotBuilt)
        m_conversation->LoadAndBuild();
    // Stopped at 0, because IsAvailableForConversations compares with exactly 0: from 1000 in
    // steps of 300 it goes 700, 400, 100, 0.
    m_conversationCooldown = std::max(m_conversationCooldown - elapsedMs, 0);
    if (IsChatting()) UpdateSocialTargetList();
}

void FixedItemBlastContainer::RequestToUse(unsigned characterId) {
    // In Opening the use goes to the controller. In Closed it asks for the conversation instead,
    // and only for this machine's own player. In Open nothing happens.
    if (GetFixedItemState() == FixedItem_State::Opening) {
        FixedItemContainer::RequestToUse(characterId);
    } else if (GetFixedItemState() == FixedItem_State::Closed && characterId == gGameEngine->GetPlayerId()) {
        gGameEngine->GetNetworkInterface()->EngageContainerRequest(characterId, GetObjectId());
    }
}

bool FixedItemBlastContainer::IsAvailableForConversations() const {
    // The cooldown holds back repeated conversations only where the game isn't a network client; a
    // client goes by what it is told.
    return gEngine->IsNetworkClient() || m_conversationCooldown == 0;
}

void FixedItemBlastContainer::Converse(unsigned playerId) {
    if (!IsAvailableForConversations()) return;
    m_conversationCooldown = 1000;
    GameUIInterface* ui = gGameEngine->GetUI();
    // This container's conversation is already on screen, so it isn't announced or opened a second
    // time.
    if (!gEngine->IsNetworkClient() && ui && ui->GetConversationOwner() == GetObjectId()) return;

    EventManager::Send(GameEvent_Talk{.objectName = GetObjectName(), .playerId = playerId});
    // The event above goes out for whichever player talks, but the window belongs on that player's
    // own machine.
    if (playerId != gGameEngine->GetPlayerId()) return;
    if (ui && m_conversation && m_conversation->HasAvailableSpeech(nullptr))
        ui->OpenConversation(GetObjectId(), playerId, m_conversation.get());
    else
        DeleteSocialTarget(playerId);  // no window opens that would end the conversation
}

// Does nothing for a guest who has walked away: the server would refuse him, and the chest would stay half open on his
// machine.
void FixedItemBlastContainer::RequestToOpen(unsigned playerId) {
    if (!SocialTargets::IsInReach(playerId, *this)) return;
    // Set on this machine first: in Closed, the use at the end would ask for the conversation
    // again instead of opening the container.
    SetFixedItemState(FixedItem_State::Opening, playerId, /*instant=*/true, /*flag=*/false);
    Enqueue(new FixedItemStateChangeConfigCmd(GetObjectId(), FixedItem_State::Opening, playerId, true));
    RunWaitingCommands();  // the server must receive the state before the use
    const auto* player = ObjectManager::GetObject<Player>(playerId);
    auto* mind = player ? player->GetControllerAs<ControllerBaseCharacter>() : nullptr;
    // The opening is an ordinary use action, so it passes through RequestToUse, and the lock is
    // checked as for other containers.
    if (mind) mind->HandleAction(new UseAction(playerId, GetObjectId()));
}

bool FixedItemBlastContainer::IsChattingWithPlayer(unsigned playerId) const {
    return m_socialTargets.Contains(playerId);
}

void FixedItemBlastContainer::AddSocialTarget(unsigned playerId) { m_socialTargets.Add(playerId); }

void FixedItemBlastContainer::DeleteSocialTarget(unsigned playerId) {
    // A client tells the server as well as clearing its own list; elsewhere the local list is
    // enough.
    if (gEngine->IsNetworkClient()) gGameEngine->GetNetworkInterface()->DisengageContainer(playerId, GetObjectId());
    m_socialTargets.Remove(playerId);
}

void FixedItemBlastContainer::UpdateSocialTargetList() {
    // Leaving takes the same path as ending the conversation, so a client also reports it to the
    // server.
    for (const unsigned playerId : m_socialTargets.FindAbsent(*this)) DeleteSocialTarget(playerId);
}

}  // namespace GAME
