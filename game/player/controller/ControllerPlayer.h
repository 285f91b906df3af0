#pragma once

#include <deque>
#include <string>

#include "game/character/controller/ControllerAI.h"
#include "game/inventory/PlayerInventoryCtrl.h"
#include "game/player/controller/PlayerOrders.h"

namespace GAME {

class ControllerPlayerState;
class HotSlotOption;
class Player;
class TriggerToken;

// Carries out the user's input. The host calls it with every click, stick direction and used item; the current state
// decides what happens. The `second` flag that the host passes with a request, beside `standStill`, reaches the states,
// none of which reads it.
class ControllerPlayer : public ControllerAI {
    GAME_CLASS(ControllerPlayer)
public:
    ControllerPlayer();
    void Load(const LoadTable&) override;
    void PostParentAttached() override;
    void Update(int elapsedMs) override;
    void RespawnMe() override;
    CharacterActionPermission CheckAction(CharacterAction*) override;
    bool NeedsDeathUpdate() const override { return true; }
    void DeathUpdate(int elapsedMs) override;
    void CharacterIsDying() override;
    void RegisterStates() override;
    void InitializeStates() override;
    void MoveStopped() override { GoToIdleState(); }

    // --- Forwarded to the state --------------------------------------------------------------------------------------
    void BeginStun() override { GetExecutingState()->BeginStun(); }
    void EndStun() override { GetExecutingState()->EndStun(); }
    void BeginKnockdown() override { GetExecutingState()->BeginKnockdown(); }
    void EndKnockdown() override { GetExecutingState()->EndKnockdown(); }
    void BeginTakeHit() override { GetExecutingState()->BeginTakeHit(); }
    void EndTakeHit() override { GetExecutingState()->EndTakeHit(); }
    void BeginSleep() override { GetExecutingState()->BeginSleep(); }
    void EndSleep() override { GetExecutingState()->EndSleep(); }
    void BeginImmobilize() override { GetExecutingState()->BeginImmobilize(); }
    void EndImmobilize() override { GetExecutingState()->EndImmobilize(); }
    void BeginTrap() override { GetExecutingState()->BeginTrap(); }
    void EndTrap() override { GetExecutingState()->EndTrap(); }

    // --- Input: `targetId` is the clicked object, and is set to the target that was chosen ---------------------------
    // Returns true if the click was for the place or the object there, false if it went to a skill or was refused.
    bool HandleActionFromMouse(bool moveOnly, bool primary, bool standStill, bool second, const WorldVec3&,
                               unsigned& targetId, bool* handled = nullptr);
    bool HandleActionFromJoystick(const WorldVec3& place, bool standStill);
    bool SendSkillAction(const Character* player, bool standStill, bool second, unsigned skillId, const WorldVec3&,
                         unsigned& targetId);  // for the hot slots
    virtual bool UseItem(unsigned itemId, ItemSource, bool destroy);
    virtual bool UseItemOn(unsigned itemId, unsigned targetId, ItemSource);
    virtual bool ReleasePet(unsigned petId);
    void SetPet(unsigned petId) { m_petId = petId; }  // the pet that the next pet action is for
    bool HandlePetAction(Character* player, bool, bool, const WorldVec3&, unsigned& targetId);
    void ChatWithNPC(unsigned npcId);

    // --- Targets -----------------------------------------------------------------------------------------------------
    // The targets for skills that are aimed at enemies and at allies.
    void SetCombatEnemy(unsigned id) { m_combatEnemy = id; }
    unsigned GetCombatEnemy() const { return m_combatEnemy; }
    void SetCombatAlly(unsigned id) { m_combatAlly = id; }
    unsigned GetCombatAlly() const { return m_combatAlly; }
    // The target point of a skill whose user has to walk into range first.
    void SetTargetPoint(const WorldVec3& place) { m_targetPoint = place; }
    const WorldVec3& GetTargetPoint() const { return m_targetPoint; }
    void ClearTarget();
    void FaceTarget(unsigned targetId);

    // The last command of the mouse, which a held button repeats.
    void SetCommandRepeated(bool repeated) { m_isCommandRepeated = repeated; }
    bool IsCommandRepeated() const { return m_isCommandRepeated; }
    void SetMouseRepeatData(unsigned targetId, const WorldVec3& place) {
        m_mouseRepeatTarget = targetId;
        m_mouseRepeatPoint = place;
    }
    void GetMouseRepeatData(unsigned& targetId, WorldVec3& place) const {
        targetId = m_mouseRepeatTarget;
        place = m_mouseRepeatPoint;
    }
    void SetControllerDirection(const Vec3& direction) { m_controllerDirection = direction; }  // of the stick
    const Vec3& GetControllerDirection() const { return m_controllerDirection; }

    PlayerOrders& GetOrders() { return m_orders; }

    // Returns and clears the pending hot slot or, without one, returns the mouse button's. Null: none.
    HotSlotOption* GetPrimarySlotOption() const;
    HotSlotOption* GetSecondarySlotOption() const;

    // The next attack waits that long, because a move has cut the last one short.
    void SetAttackDelay(int ms) { m_attackDelayMs = ms; }
    int GetAttackDelay() const { return m_attackDelayMs; }
    void SetAllowWorldEvents(bool allow) { m_allowsWorldEvents = allow; }  // kept for the host
    bool GetAllowWorldEvents() const { return m_allowsWorldEvents; }

    // --- Mailbox: notices that wait to be shown to the player; 0 or empty if there are none --------------------------
    void AddMailboxItem(unsigned itemId) { m_mailboxItems.push_back(itemId); }
    unsigned GetMailboxItem() const { return m_mailboxItems.empty() ? 0 : m_mailboxItems.front(); }
    void PopMailboxItem();
    void AddMailboxNpcChat(unsigned npcId) { m_mailboxNpcChats.push_back(npcId); }
    unsigned GetMailboxNpcChat() const { return m_mailboxNpcChats.empty() ? 0 : m_mailboxNpcChats.front(); }
    void PopMailboxNpcChat();
    void SetUserText(const std::string& text, int time);
    const std::string& GetMailboxUserText() const;
    int GetMailboxUserTextTime() const { return m_userTexts.empty() ? 0 : m_userTexts.front().time; }
    void PopUserText();

    // --- What the player owns ----------------------------------------------------------------------------------------
    void PickupItem(unsigned itemId) override;
    PlayerInventoryCtrl& GetInventoryCtrl() { return m_inventory; }
    const PlayerInventoryCtrl& GetInventoryCtrl() const { return m_inventory; }

    // Each finds room for an item that is already in the player's `Inventory`. Returns false if there is no room.
    bool GiveItemToPlayer(unsigned itemId);
    bool GiveArtifactToPlayer(unsigned itemId);
    bool GiveRecoveredItemToPlayer(unsigned itemId);
    bool GiveDismantledItemToPlayer(unsigned itemId);
    bool GiveDismantledBonusItemToPlayer(unsigned itemId);
    bool GiveTinkeredItemToPlayer(unsigned itemId);

    void BestowToken(const TriggerToken&);
    void RemoveToken(const TriggerToken&);

private:
    struct UserText {
        std::string text;
        int time;
    };

    Player* GetPlayer() const;                      // null when it is gone
    ControllerPlayerState* GetPlayerState() const;  // null before the first state
    void EndGameWhenAnswered() const;

    int m_attackDelayMs = 0;
    PlayerOrders m_orders;
    bool m_isCommandRepeated = false;
    bool m_allowsWorldEvents = true;
    unsigned m_combatEnemy = 0, m_combatAlly = 0;
    WorldVec3 m_targetPoint;
    unsigned m_mouseRepeatTarget = 0;
    WorldVec3 m_mouseRepeatPoint;
    Vec3 m_controllerDirection;
    unsigned m_petId = 0;

    int m_deathDelayMs = 0;      // the minimum time between death and respawn
    int m_deathCountdownMs = 0;  // what is left of that time
    unsigned m_respawnActivity = 0;

    PlayerInventoryCtrl m_inventory;
    std::deque<unsigned> m_mailboxItems, m_mailboxNpcChats;
    std::deque<UserText> m_userTexts;
};

}  // namespace GAME
