/*
 * Turns touches, elapsed time and loot into actions of the fixed item that the controller is
 * attached to. HasBeenTouchedByActor hands over to the subclass, which can call ChangeState or
 * RunSkill. Both end in commands queued on the parent, at once for a state and from a later Update
 * for a skill. SetParent must come first, since the methods use m_parent without a check.
 */
#include "game/world/FixedItemController.h"

#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/network/commands/FixedItemCommands.h"
#include "game/world/FixedItem.h"
#include "game/world/FixedItemSkill.h"

namespace GAME {

bool FixedItemController::ResolveEquationVariable(const char* name, float& value) const {
    if (IsSameEquationVariable(name, "proxyLevel")) {
        value = static_cast<float>(GetProxyLevel());
        return true;
    }
    PlayerInfo players;
    gGameEngine->GetPlayerInfo(players);
    return players.ResolveEquationVariable(name, value);
}

unsigned FixedItemController::GetProxyLevel() const { return m_parent->GetProxyLevel(); }

void FixedItemController::HasBeenTouchedByActor(unsigned characterId) {
    // Stored first, because TouchedByActor takes no argument and subclasses read the id through
    // GetTouchedBy.
    m_touchedBy = characterId;
    TouchedByActor();
}

void FixedItemController::Update(int elapsedMs) {
    int& countdown = m_parent->GetDueSkill().countdown;
    // Fires only on the step from above zero to zero or below: 30 ms left and 50 elapsed give -20,
    // so the skill fires once and the next update skips it.
    if (countdown > 0 && (countdown -= elapsedMs) <= 0) FireSkill();
    if (m_loot.IsGenerated()) m_loot.SetDue();  // a chest is saved as open before its lid is up
    m_loot.Update(elapsedMs);
}

void FixedItemController::ChangeState(FixedItem_State state, unsigned userId) {
    m_parent->Enqueue(new FixedItemStateChangeConfigCmd(m_parent->GetObjectId(), state, userId, true));
}

void FixedItemController::RunSkill() {
    // A second call before the skill has fired overwrites user and delay, so the wait starts
    // again.
    if (m_parent->GetSkill()) m_parent->GetDueSkill() = {m_touchedBy, m_parent->GetSkillDelay()};
}

void FixedItemController::FireSkill() {
    const unsigned userId = m_parent->GetDueSkill().userId;
    std::vector<unsigned> targets;
    if (const FixedItemSkill* skill = m_parent->GetSkill()) skill->GetTargets(userId, targets);
    m_parent->Enqueue(new FixedItemSkillTargetConfigCmd(m_parent->GetObjectId(), userId, targets));
}

void FixedItemController::LoadDropLoot() {
    m_loot.Load(this, &ObjectManager::GetLoadTable(m_lootRecordName), false);
    const ItemReplicaInfo gift = m_parent->GetDropPerPlayerItem();
    if (gGameEngine->GetPlayerManagerServer() && !gift.baseName.empty()) {
        m_loot.AddItemForEachPlayer(gift);
        m_parent->SetDropPerPartyMemberItem({});  // given only once, even if the level is entered again
    }
    m_loot.GenerateLoot();
}

void FixedItemController::DropLoot() { m_loot.StartSharedDrop(1); }

WorldCoords FixedItemController::GetLootDropCoords() const { return m_parent->GetLootDropCoords(); }
float FixedItemController::GetLootDropRadius() const { return m_parent->GetLootDropRadius(); }
unsigned FixedItemController::GetLootDropGroup() const { return m_parent->GetObjectId(); }

}  // namespace GAME
