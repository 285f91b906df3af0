#pragma once

#include <memory>
#include <string>

namespace GAME {

class Character;
enum class ParametersCombatStyle : int;

// The condition that an auto-cast skill waits for. Its controller forwards every event, and asks after each whether the
// trigger has fired.
class SkillAutoCastTrigger {
public:
    // What a trigger is made from. The owner is the skill or item that grants the auto-cast, 0 for none.
    struct Settings {
        const Character& character;
        unsigned ownerId;
        float parameter;
    };
    static std::unique_ptr<SkillAutoCastTrigger> Create(const std::string& type,
                                                        const Settings&);  // null: no such type

    // The text tag that describes a trigger type. A parameter that is invalid for the type is replaced by its default.
    static std::string GetConditionTag(const std::string& type, float& parameter);

    explicit SkillAutoCastTrigger(const Settings& settings)
        : m_character(settings.character), m_relatedId(settings.ownerId) {}
    virtual ~SkillAutoCastTrigger() = default;

    virtual void Reset() { m_isTriggered = false; }
    virtual void HasDied() { Reset(); }
    virtual void AttackingEnemy(unsigned /*targetId*/, unsigned /*weapon1*/, unsigned /*weapon2*/, float /*factor*/) {}
    virtual void HitByEnemy(unsigned /*attackerId*/, ParametersCombatStyle, float /*factor*/, bool /*blocked*/) {}
    virtual void CastingBuff(unsigned /*targetId*/) {}
    virtual void CastingDebuf(unsigned /*targetId*/) {}
    virtual void EnemyDeath(unsigned /*enemyId*/) {}
    virtual void Update() {}

    bool IsTriggered() const { return m_isTriggered; }
    unsigned GetRelatedId() const { return m_relatedId; }

protected:
    const Character& m_character;
    unsigned m_relatedId;  // the owner, or the weapon whose hits count
    bool m_isTriggered = false;
};

}  // namespace GAME
