#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "game/effects/SpecialFX.h"
#include "game/foundation/EquationAlgebra.h"
#include "game/foundation/InterfaceSound.h"
#include "game/items/loot/LootContainer.h"
#include "game/quests/HookPacks.h"
#include "game/quests/QuestMapMarker.h"
#include "game/world/scenery/Decoration.h"

namespace GAME {

class Character;
class ParametersCombat;
class PhysicsBody;

// A barrel, a fence or a door that attacks break. Its broken mesh flies apart bone by bone; the pieces crush characters
// that they land on, and fade after a time. Static bones stay in place; without any, the whole object is removed in the
// end.
class Destructible : public Decoration, public ILootContainer, public EquationAlgebraResolver {
    GAME_CLASS(Destructible)
public:
    Destructible();
    ~Destructible() override;

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void AppendDetailMapData(std::vector<MinimapGameNugget>&) override;
    void OnDestroy() override;
    bool OccludesPathing() const override { return m_passability != Passability::Always; }
    DynamicOccluderType DynamicPathingOccluder() const override;
    void CollisionCallback(const CollisionData&) override;
    bool CheckLOS(const Ray& regionRay, float distance) const override;
    void GetIntersection(const Ray& regionRay, Intersection&, PhysicsSurface, bool) const override;
    void InitialUpdate() override;
    void WriteReplicationData(NetPacketOutBuffer&) const override;
    void ReadReplicationData(NetPacketInBuffer&) override;
    void ApplyReplicationData() override;
    void UpdateReplicationData() override { ApplyReplicationData(); }
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    bool GetIsPartOfLevel() const override { return OccludesPathing(); }
    void UpdateSelf(int elapsedMs) override;
    void SetParentLevel(unsigned level) override;                   // the level of its loot
    WorldVec3 GetMoveToPoint(unsigned characterId) const override;  // where a character stands to attack it

    // --- Virtual operations ------------------------------------------------------------------------------------------
    virtual bool SetBlocked(bool);  // sets whether it blocks paths; always returns true
    virtual void DestroyTrails();
    virtual bool TakeAttack(ParametersCombat&);  // false: refused

    bool PhysicsSetup(PhysicsSystem2*) override;
    void PhysicsPost(PhysicsSystem2*) override;
    void PhysicsUpdate(PhysicsSystem2*) override;
    bool ResolveEquationVariable(const char* name, float& value) const override;
    WorldCoords GetLootDropCoords() const override;
    float GetLootDropRadius() const override;
    unsigned GetLootDropGroup() const override { return GetObjectId(); }

    // Both do nothing when it is broken already.
    void BreakApart(const Vec3& direction, float force, bool dropLoot);
    void ReplicateBreakApart();  // for a client that missed the breaking: leaves only the static bones

    bool IsBroken() const { return m_isBroken; }
    bool IsTargetable() const { return m_isTargetable && !m_isBroken; }
    float GetLife() const { return m_life; }
    float GetMaxLife() const { return m_maxLife; }
    void SetInvulnerable(bool invulnerable) { m_isInvulnerable = invulnerable; }
    AnimationSet_Type GetAttackAnimation() const { return m_attackAnimation; }  // that players break it with
    void PickStatics(std::vector<Name>& bones);  // appends the fixed statics and some random ones

private:
    enum class Passability { Never = 0, Intact = 1, Broken = 2, Always = 3 };  // when characters can pass
    enum class BreakMode { React = 0, Drop = 1, Explode = 2, Fall = 3 };

    // A bone of the broken mesh while it is simulated.
    struct Piece {
        int bone = -1;
        unsigned trailId = 0;
        unsigned lastTrailReset = 0;         // machine time
        std::optional<int> lastDisturbance;  // game time
        bool hasSplashed = false, hasLanded = false;
    };

    // Loading
    void LoadLife(const LoadTable&);
    void LoadBreaking(const LoadTable&);
    void LoadEffects(const LoadTable&);
    void MakeBrokenMesh();
    float CheckLife(float life) const;

    // Breaking and fading
    bool AcceptsAttacker(unsigned attackerId) const;
    void TurnBroken();
    void ShowBreakEffects();
    void UpdatePassability();
    bool HasVanished() const;
    void UpdateRubble(int elapsedMs);
    void BeginFading();
    void EndFading();
    void Repair();
    void SettleRestoredPieces();

    // Loot
    void RollLoot();  // once
    void DropLoot();

    // Pieces
    void KeepStatics(float transparencyOfPieces);  // picks the static bones and marks them
    bool IsStaticBone(int bone) const;
    void SetTransparencyOfPieces(float);
    void AddPiece(PhysicsSystem2&, int bone, const Vec3& hitBoxSize);
    void Throw(PhysicsBody&, bool isStatic) const;
    float DrawSpeed(float force) const;
    Vec3 DrawFallDirection() const;
    void LeaveTraces(Piece&, const CollisionData&);
    void Crush(Character&, const WorldVec3& contact);

    bool m_isBroken = false;
    float m_life = 1, m_maxLife = 100;
    float m_replicatedLife = 1;
    bool m_isInvulnerable = false;
    bool m_isForPlayersOnly = false;  // the pets of monsters can't harm it
    bool m_isTargetable = false;
    bool m_isDoor = false;  // attacked from the front or from behind
    Passability m_passability = Passability::Never;
    AnimationSet_Type m_attackAnimation = AnimationSet_Type::Attack;
    LootContainer m_loot;

    BreakMode m_breakMode = BreakMode::Drop;
    Vec3 m_breakDirection{1, 0, 0};
    float m_breakForce = 0;
    float m_minSpeed = 0, m_maxSpeed = 0;  // of the pieces, metres a second
    bool m_selfCollides = false;
    std::vector<Name> m_fixedStatics, m_randomStatics;  // bones
    int m_minRandomStatics = 0, m_maxRandomStatics = 0;
    std::string m_brokenMeshName;
    std::unique_ptr<GraphicsMeshInstance> m_spareMesh;  // the mesh not in use: broken while intact, and vice versa
    std::vector<Piece> m_pieces;                        // in the order of the bodies
    bool m_areAllPiecesDynamic = false;

    int m_rubbleLife = 0;   // ms until the pieces fade; 0: they stay
    int m_rubbleFade = 0;   // ms
    int m_rubbleTimer = 0;  // ms left of the rubble's life or of its fade
    bool m_isFading = false;

    EquationAlgebra m_crushDamage;  // empty: it crushes nobody
    float m_minCrushDamage = 0, m_maxCrushDamage = 0;
    float m_crushLevel = 0;  // of the character that was crushed last
    std::vector<unsigned> m_crushedIds;

    InterfaceSound m_breakSound, m_impactSound, m_splashSound, m_intactSound;
    SpecialFX m_intactEffect;
    std::string m_trailEffectName;
    std::vector<std::string> m_breakEffectNames;
    std::vector<Name> m_breakEffectPoints;
    QuestMapMarker m_questMarker;
    DestructibleHookPack m_hooks;
};

}  // namespace GAME
