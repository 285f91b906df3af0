#pragma once

#include <memory>

#include "game/skills/manager/SkillServicesBase.h"

namespace GAME {

class Character;
class SkillAutoCastController;

// The services of a character: its skills' announcements become its commands. Also owns the auto-cast controllers, and
// remembers the buffs that the character has got, so that equal ones aren't sent again.
class SkillServices_Character final : public SkillServicesBase {
public:
    SkillServices_Character();
    ~SkillServices_Character() override;

    void SetParent(Actor*) override;
    void Dead() override;
    void Update(int elapsedMs) override;

    void SendTargetResult(const Skill*, const std::vector<unsigned>& targets, const AttackInfo&) override;
    void SendSkillStateUpdate(const Skill*, const SkillState&) override;
    void SendSkillActiveUpdate(const Skill*, const SkillActiveState&) override;
    void SendCreateProjectile(const Skill*, const WorldCoords& launch, unsigned targetId, const WorldVec3& aimPoint,
                              unsigned seed, unsigned weapon1, unsigned weapon2) override;
    void SendSpawnObject(const Skill*, const WorldCoords&, unsigned targetId, const std::vector<WorldCoords>& places,
                         const std::vector<unsigned>& ids, unsigned seed, unsigned weapon1, unsigned weapon2) override;

    void CreateUpdateSkillBuff(const SkillBuffTransfer&, const std::vector<Weapon_Type>& weapons,
                               EquipmentHandTypes hands) override;
    void RemoveSkillBuff(const std::string& buffName, bool announce) override;

    void AddAutoCastController(unsigned skillId, const std::string& controller, unsigned ownerId, bool keep) override;
    void RemoveAutoCastController(unsigned skillId) override;
    bool IsAlreadyRegistered(unsigned ownerId, unsigned skillId) const override;
    void HitByEnemy(unsigned attackerId, ParametersCombatStyle, float factor, bool blocked) override;
    void AttackingEnemy(unsigned skillId, unsigned targetId, unsigned weapon1, unsigned weapon2, float factor) override;
    void CastingBuff(unsigned targetId) override;
    void CastingDebuf(unsigned targetId) override;
    void EnemyDeath(unsigned skillId, unsigned enemyId) override;

    unsigned CalculateAllocatedMemory() const override;

private:
    template <class Command, class... Arguments>
    void Send(const Skill&, const Arguments&...);
    bool HasLivingParent() const;
    bool CanBear(const std::vector<Weapon_Type>& weapons, EquipmentHandTypes hands) const;

    // Calls `tell` for each controller. Controllers may be added and removed during the calls.
    void ForEachController(auto&& tell);
    void DeleteRemovedControllers();

    Character* m_parent = nullptr;
    std::vector<std::unique_ptr<SkillAutoCastController>> m_controllers;  // null: removed during ForEachController
    std::vector<std::unique_ptr<SkillAutoCastController>> m_removedControllers;  // kept alive until the iteration ends
    int m_numWalks = 0;
};

}  // namespace GAME
