#pragma once

#include <memory>
#include <string>

namespace GAME {

class Character;
class SkillAutoCastTarget;
class SkillAutoCastTrigger;
enum class ParametersCombatStyle : int;

// Casts a skill automatically when something happens to its character or is done by it. Its record gives the trigger,
// the chance and the target. Owned by the character's skill services, which forward the events.
class SkillAutoCastController {
public:
    // The owner is the skill or item that grants the auto-cast; an `ownerId` of 0 counts as an item.
    SkillAutoCastController(Character&, const std::string& record, unsigned ownerId, unsigned skillId);
    ~SkillAutoCastController();
    SkillAutoCastController(const SkillAutoCastController&) = delete;
    SkillAutoCastController& operator=(const SkillAutoCastController&) = delete;

    unsigned GetOwnerId() const { return m_ownerId; }
    unsigned GetSkillId() const { return m_skillId; }

    void Update();  // once a frame
    void HasDied();
    void HitByEnemy(unsigned attackerId, ParametersCombatStyle, float factor, bool blocked);
    void AttackingEnemy(unsigned actingSkillId, unsigned targetId, unsigned weapon1, unsigned weapon2, float factor);
    void CastingBuff(unsigned targetId);
    void CastingDebuf(unsigned targetId);
    void EnemyDeath(unsigned actingSkillId, unsigned enemyId);

    // Reads what a tooltip needs from a controller record: the tag of its condition, the chance in percent and the
    // trigger's parameter.
    static void GetParams(const std::string& record, std::string& conditionTag, int& chance, float& parameter);

private:
    bool IsOwnerActive() const;
    bool IsOwnersDoing(unsigned actingSkillId, bool countsSecondarySkills) const;
    bool MustWait() const;
    bool CanExecute() const;
    void AppraiseAndExecute();

    unsigned m_ownerId;
    unsigned m_skillId;
    bool m_belongsToSkill;
    int m_chanceToRun = 0;  // percent; 0: always
    std::unique_ptr<SkillAutoCastTrigger> m_trigger;
    std::unique_ptr<SkillAutoCastTarget> m_target;
};

}  // namespace GAME
