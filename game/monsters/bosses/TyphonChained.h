#pragma once

#include <string>

#include "engine/geometry/WorldPosition.h"
#include "game/character/CharacterProfile.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/ControllerMonsterState.h"
#include "game/monsters/Monster.h"

// A scene that a quest directs, not a fight: the boss stands chained and invincible, breaks its chains at the quest's
// first order and walks to a portal at its second.

namespace GAME {

// The chains that hold the boss, attached to it.
class TyphonChains : public Actor {
    GAME_CLASS(TyphonChains)
public:
    void Load(const LoadTable&) override;
    void Break();  // they dissolve, and burst at their three ends

private:
    DissolveSettings m_dissolve{.effect = "", .time = 1, .texture = "", .red = 255, .green = 255, .blue = 255};
    std::string m_burstEffect;  // a record
};

// The events of its animations break the chains, unlock the teleporters around it and let it vanish.
class TyphonChained : public Monster {
    GAME_CLASS(TyphonChained)
public:
    ~TyphonChained() override;

    void Load(const LoadTable&) override;
    void InitialUpdate() override;
    void UpdateSelf(int elapsedMs) override;
    bool CompleteReplica(int host, bool isFirst) const override;
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    void AnimationCallback(int channel, const Name& event) override;

    // The scene goes on from here when his level is entered again.
    struct Scene {
        std::string state = "Chained";  // of his controller
        WorldVec3 portal;               // to which he walks
    };
    const Scene& GetScene() const { return m_scene; }  // when his level was left
    TyphonChains* GetChains() const;                   // null: none
    void LoseChains();

private:
    Scene GetPresentScene() const;
    bool IsHeldIn(const Scene&) const;  // by the chains
    void UnlockTeleporters() const;
    bool HasGone() const { return m_isLeaving || !IsVisible(); }

    unsigned m_chainsId = 0;
    Scene m_scene;
    bool m_isLeaving = false;  // he dissolves, and is hidden afterwards
};

// Has the five states of the scene and no others.
class ControllerTyphonChained : public ControllerMonster {
    GAME_CLASS(ControllerTyphonChained)
public:
    void RegisterStates() override;
};

// --- States of the scene ---------------------------------------------------------------------------------------------
// The commands that begin these states store no tags, so the tags of earlier commands are reported.

// These states can't be interrupted: after an emote, a quest's command would be lost or a step repeated.
class TyphonSceneState : public ControllerMonsterState<ControllerTyphonChained, Monster> {
public:
    using ControllerMonsterState::ControllerMonsterState;
    bool MayBePutAside() const override { return false; }
};

class ControllerTyphonChainedStateStartup : public TyphonSceneState {
public:
    using TyphonSceneState::TyphonSceneState;

protected:
    void Begin(Monster&) override;
};

class ControllerTyphonChainedStateChained : public TyphonSceneState {
public:
    using TyphonSceneState::TyphonSceneState;
    void QuestCommandPlayAnimation(const std::string&, AnimationSet_Type, bool) override;

protected:
    void Begin(Monster&) override { Idle(); }
};

class ControllerTyphonChainedStateBreakingTheChains : public TyphonSceneState {
public:
    using TyphonSceneState::TyphonSceneState;

protected:
    void Begin(Monster&) override;
    void ClipEnded(Monster&) override;
};

class ControllerTyphonChainedStateWaitToWalk : public TyphonSceneState {
public:
    using TyphonSceneState::TyphonSceneState;
    void QuestCommandMove(const std::string&, unsigned targetId, const WorldVec3&) override;
    void QuestCommandWalk(unsigned targetId, const WorldVec3&) override;

protected:
    void Begin(Monster&) override { LongIdle(); }
};

class ControllerTyphonChainedStateWalkToPortal : public TyphonSceneState {
public:
    using TyphonSceneState::TyphonSceneState;
    void EndOfPathReached() override;

protected:
    void Begin(Monster&) override { WalkTo(GetPointOfInterest(), 0); }
};

}  // namespace GAME
