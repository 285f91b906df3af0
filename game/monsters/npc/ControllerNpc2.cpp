/*
 * Gives an ordinary NPC its settings, its wander points and its view of the players nearby, which
 * its states draw on. Quest commands pass through here on their way to the base class, so that the
 * NPC is first marked as modified. Other methods let outside code settle the NPC into its idle
 * state before unloading, or restart an activity that a conversation broke off. The search for
 * players works on object ids, with 0 for nobody.
 */
#include "game/monsters/npc/ControllerNpc2.h"

#include <utility>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/npc/Npc.h"
#include "game/player/Player.h"
#include "game/world/Travel.h"

namespace GAME {

REGISTER_CLASS(ControllerNpc2, ControllerAI)

// An NPC wears whatever its loot tables give it.
ControllerNpc2::ControllerNpc2() { GetEquipmentCtrl().SetIgnoreRequirements(true); }

void ControllerNpc2::Load(const LoadTable& record) {
    ControllerAI::Load(record);
    m_socialRadius = record.GetFloat("npcSocialRadius");
    m_alertRadius = record.GetFloat("npcAlertRadius");
    // The record holds seconds and the fields milliseconds: 2.5 becomes 2500.
    m_minIdleMs = SecondsToMs(record.GetFloat("npcIdleTimeMin"));
    m_maxIdleMs = SecondsToMs(record.GetFloat("npcIdleTimeMax"));
}

void ControllerNpc2::PostParentAttached() {
    const auto* npc = DynamicCast<Npc>(GetCharacter());
    if (!npc) return;
    // Wander points are found by way of groups: the NPC is a member of an "Npc Wanderers" group,
    // and a child of that group lists the points. Without such a child the list stays empty.
    for (const LinkedGroup& group : GetGroupsOf(*npc)) {
        if (group.type != "Npc Wanderers") continue;
        for (const int childId : group.children) {
            LinkedGroup child = GetLinkedGroup(childId);
            // The child is a local copy, so its members can be moved out. If several children
            // match, the last one replaces the others.
            if (child.type == "Wander Points") m_wanderPoints = std::move(child.members);
        }
    }
}

// --- States ----------------------------------------------------------------------------------------------------------

void ControllerNpc2::InitializeStates() { SetState("Startup"); }

void ControllerNpc2::Unloading() { GoToIdleState(); }

bool ControllerNpc2::IsOnQuestOrder() const {
    return IsInState("QuestMove") || IsInState("QuestWalk") || IsInState("QuestPlayAnimation");
}

// These states wait for the end of a path, or keep an animation or a stance. The chat action has interrupted that, so
// they begin again.
void ControllerNpc2::ResumeAfterConversation() {
    // QuestOrient is named separately because IsOnQuestOrder covers only orders whose end is
    // reported.
    if (IsInState("Wander") || IsInState("QuestOrient") || IsOnQuestOrder()) BeginStateAgain();
}

// --- Commands --------------------------------------------------------------------------------------------------------

void ControllerNpc2::MarkNpcModified() const {
    if (auto* npc = DynamicCast<Npc>(GetCharacter())) npc->SetModified();
}

void ControllerNpc2::QuestCommandMove(const std::string& idTag, unsigned targetId, const WorldVec3& place,
                                      bool allowInterrupts) {
    // The mark is set first, whatever the base class then does with the command. The other quest
    // commands below follow the same pattern.
    MarkNpcModified();
    ControllerAI::QuestCommandMove(idTag, targetId, place, allowInterrupts);
}

void ControllerNpc2::QuestCommandWalk(unsigned targetId, const WorldVec3& place, bool allowInterrupts) {
    MarkNpcModified();
    ControllerAI::QuestCommandWalk(targetId, place, allowInterrupts);
}

void ControllerNpc2::QuestCommandPlayAnimation(const std::string& idTag, AnimationSet_Type type, bool looping,
                                               bool allowInterrupts) {
    MarkNpcModified();
    ControllerAI::QuestCommandPlayAnimation(idTag, type, looping, allowInterrupts);
}

void ControllerNpc2::QuestCommandUseSkill(unsigned skillId, unsigned targetId, unsigned otherId, bool allowInterrupts) {
    MarkNpcModified();
    ControllerAI::QuestCommandUseSkill(skillId, targetId, otherId, allowInterrupts);
}

void ControllerNpc2::QuestCommandOrient(unsigned targetId, const WorldVec3& place, bool allowInterrupts) {
    MarkNpcModified();
    ControllerAI::QuestCommandOrient(targetId, place, allowInterrupts);
}

// --- Players nearby --------------------------------------------------------------------------------------------------

unsigned ControllerNpc2::GetSocialTarget() const {
    // With radii of 5 and 12, a player 4 m away is found by the first search and one 9 m away only
    // by the second.
    const unsigned near = FindClosestPlayer(m_socialRadius);
    return near != 0 ? near : FindClosestPlayer(m_alertRadius);
}

unsigned ControllerNpc2::FindClosestPlayer(float radius) const {
    std::vector<unsigned> ids;
    GetPlayersInRadius(radius, ids);
    // The empty check also protects the use of GetCharacter: without a character no ids are
    // collected, so the pointer isn't touched.
    return ids.empty() ? 0 : FindClosestActor(GetCharacter()->GetCoords(), ids);
}

void ControllerNpc2::GetPlayersInRadius(float radius, std::vector<unsigned>& ids) const {
    const Character* npc = GetCharacter();
    if (!npc) return;
    std::vector<Player*> players;
    GetEntitiesInSphere(players, npc->GetRegion(), {npc->GetCoords().GetRegionPosition(), radius});
    // Ids are appended and the list isn't cleared, so the caller must pass an empty one to get
    // only these players.
    for (const Player* player : players) ids.push_back(player->GetObjectId());
}

// --- Debugging -------------------------------------------------------------------------------------------------------

void ControllerNpc2::DebugRender() {
    ControllerAI::DebugRender();
    PushDebugRenderText("----------------");
}

void ControllerNpc2::OnDebugRenderClick() {
    // The controller's flag flips even when there is no NPC to pass the click on to.
    m_debugRenderClicked = !m_debugRenderClicked;
    if (auto* npc = DynamicCast<Npc>(GetCharacter())) npc->OnDebugRenderClick();
}

}  // namespace GAME
