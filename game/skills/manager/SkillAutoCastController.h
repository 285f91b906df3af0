#pragma once

#include <memory>
#include <string>

namespace GAME {

class Character;
class SkillAutoCastTarget;
class SkillAutoCastTrigger;
enum class ParametersCombatStyle : int;

// Has a skill cast itself when something happens to its character or is done by it. Its record says when, how likely
// and at whom. Owned by the character's skill services, which tell it what happens.
class SkillAutoCastController {
public:
    // The owner is the skill or the item by which the skill casts itself; 0: an item.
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

    // What a text tells of a record: the tag of its condition, with the chance in percent and the trigger's parameter.
    static void GetParams(const std::string& record, std::string& conditionTag, int& chance, float& parameter);

private:
    bool IsOwnerActive() const;
    bool IsOwnersDoing(unsigned actingSkillId, bool countsSecondarySkills) const;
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
