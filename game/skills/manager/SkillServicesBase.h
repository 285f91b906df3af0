#pragma once

#include <string>
#include <vector>

#include "game/skills/SkillTypes.h"

namespace GAME {

class Actor;
class Skill;
enum class EquipmentHandTypes : int;
enum class ParametersCombatStyle : int;
enum class Weapon_Type : int;

// Where skills announce what they did. Each announcement becomes a command of the character that every machine runs
// once, after the call. Only the manager of a character that is controlled here has services; skills must check for
// null.
class SkillServicesBase {
public:
    virtual ~SkillServicesBase() = default;
    virtual void SetParent(Actor*) = 0;
    virtual void Dead() = 0;
    virtual void Update(int elapsedMs) = 0;
    virtual void SendTargetResult(const Skill*, const std::vector<unsigned>& targets, const AttackInfo&) = 0;
    virtual void SendSkillStateUpdate(const Skill*, const SkillState&) = 0;
    virtual void SendSkillActiveUpdate(const Skill*, const SkillActiveState&) = 0;
    virtual void SendCreateProjectile(const Skill*, const WorldCoords& launch, unsigned targetId,
                                      const WorldVec3& aimPoint, unsigned seed, unsigned weapon1, unsigned weapon2) = 0;
    virtual void SendSpawnObject(const Skill*, const WorldCoords&, unsigned targetId,
                                 const std::vector<WorldCoords>& places, const std::vector<unsigned>& ids,
                                 unsigned seed, unsigned weapon1, unsigned weapon2) = 0;
    virtual void CreateUpdateSkillBuff(const SkillBuffTransfer&, const std::vector<Weapon_Type>& weapons,
                                       EquipmentHandTypes hands) = 0;
    virtual void RemoveSkillBuff(const std::string& buffName, bool announce) = 0;
    virtual void AddAutoCastController(unsigned skillId, const std::string& controller, unsigned ownerId,
                                       bool keep) = 0;
    virtual void RemoveAutoCastController(unsigned skillId) = 0;
    virtual bool IsAlreadyRegistered(unsigned ownerId, unsigned skillId) const = 0;
    virtual void HitByEnemy(unsigned attackerId, ParametersCombatStyle, float factor, bool blocked) = 0;
    virtual void AttackingEnemy(unsigned skillId, unsigned targetId, unsigned weapon1, unsigned weapon2,
                                float factor) = 0;
    virtual void CastingBuff(unsigned targetId) = 0;
    virtual void CastingDebuf(unsigned targetId) = 0;
    virtual void EnemyDeath(unsigned skillId, unsigned enemyId) = 0;
    virtual const std::vector<SkillBuffTransfer>& GetBuffList() const { return m_buffs; }
    virtual unsigned CalculateAllocatedMemory() const = 0;

protected:
    std::vector<SkillBuffTransfer> m_buffs;  // the character's buffs, in order of arrival
};

}  // namespace GAME
