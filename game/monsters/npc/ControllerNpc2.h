#pragma once

#include <string>
#include <vector>

#include "engine/objects/UniqueId.h"
#include "game/character/controller/ControllerAI.h"

namespace GAME {

// The controller of an ordinary NPC. Its states (`NpcStates.cpp`) idle, wander, watch, chat and carry out quest
// commands; none of them fights.
class ControllerNpc2 : public ControllerAI {
    GAME_CLASS(ControllerNpc2)
public:
    ControllerNpc2();
    void Load(const LoadTable&) override;
    void PostParentAttached() override;
    void DebugRender() override;
    void QuestCommandMove(const std::string& idTag, unsigned targetId, const WorldVec3&, bool allowInterrupts) override;
    void QuestCommandWalk(unsigned targetId, const WorldVec3&, bool allowInterrupts) override;
    void QuestCommandPlayAnimation(const std::string& idTag, AnimationSet_Type, bool looping,
                                   bool allowInterrupts) override;
    void QuestCommandUseSkill(unsigned skillId, unsigned targetId, unsigned otherId, bool allowInterrupts) override;
    void QuestCommandOrient(unsigned targetId, const WorldVec3&, bool allowInterrupts) override;
    void ChatCommandUseSkill(unsigned skillId, unsigned targetId, unsigned otherId, bool) override;
    void MoveStopped() override { BeginStateAgain(); }
    void RegisterStates() override;
    void InitializeStates() override;

    void Unloading();                // ends the current state before the NPC is saved
    bool IsOnQuestOrder() const;     // a move, walk or animation, which is reported when it ends
    void ResumeAfterConversation();  // resumes the walk or animation that the local player's conversation stopped

    int GetIdleTimeMin() const { return m_minIdleMs; }
    int GetIdleTimeMax() const { return m_maxIdleMs; }
    const std::vector<UniqueId>& GetWanderPoints() const { return m_wanderPoints; }
    unsigned GetCurrentWanderPoint() const { return m_currentWanderPoint; }  // an index
    void SetCurrentWanderPoint(unsigned index) { m_currentWanderPoint = index; }
    unsigned GetSocialTarget() const;  // the closest player within the social radius, else the alert radius; 0: none

    void OnDebugRenderClick();
    bool IsDebugRenderClicked() const { return m_debugRenderClicked; }

private:
    void MarkNpcModified() const;
    void GetPlayersInRadius(float radius, std::vector<unsigned>& ids) const;
    unsigned FindClosestPlayer(float radius) const;

    float m_socialRadius = 0, m_alertRadius = 0;  // metres
    int m_minIdleMs = 0, m_maxIdleMs = 0;
    std::vector<UniqueId> m_wanderPoints;
    unsigned m_currentWanderPoint = 0;
    bool m_debugRenderClicked = false;
};

}  // namespace GAME
