#pragma once

#include <string>

#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/monsters/states/CombatStates.h"

namespace GAME {

// A boss who fights with telekinesis and a sickle, until his own chain laser makes him lose the sickle for good. When
// he dies, the loose objects that he could throw explode.
class Ormenos : public Monster {
    GAME_CLASS(Ormenos)
public:
    void Load(const LoadTable&) override;
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    void CharacterIsDying() override;

    void UnequipAndExplodeSickle(bool explode);
    bool IsSickleGone() const { return m_isSickleGone; }

private:
    std::string m_sickleExplosion;  // a record
    bool m_isSickleGone = false;
};

class ControllerOrmenos : public ControllerMonster {
    GAME_CLASS(ControllerOrmenos)
public:
    void RegisterStates() override;
};

// A telekinesis attack has several animations, and only the end of the last one ends it.
class ControllerOrmenosStateAttack : public ControllerMonsterStateAttack {
public:
    using ControllerMonsterStateAttack::ControllerMonsterStateAttack;

protected:
    void ClipEnded(Monster&) override;
};

// Marks a round area of his arena. Only the editor shows it, and only there can a ray hit it.
class OrmenosDropZone : public Actor {
    GAME_CLASS(OrmenosDropZone)
public:
    OrmenosDropZone();

    void Load(const LoadTable&) override;
    bool OccludesPathing() const override { return false; }
    void InitialUpdate() override;
    float GetRadius() const override { return m_zoneRadius; }
    void GetIntersection(const Ray& regionRay, Intersection&, PhysicsSurface) const;
    void GetIntersection(const Ray& regionRay, Intersection& out, PhysicsSurface surface, bool) const override {
        GetIntersection(regionRay, out, surface);
    }

private:
    float m_zoneRadius = 1;  // metres
};

}  // namespace GAME
