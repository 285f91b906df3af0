#pragma once

#include <memory>
#include <string>

namespace GAME {

class Character;

// Chooses the target of an auto-cast skill. It remembers its enemy or ally for later casts, until an event names
// another.
class SkillAutoCastTarget {
public:
    static std::unique_ptr<SkillAutoCastTarget> Create(const std::string& type, Character&, unsigned skillId,
                                                       float radius);  // null: no such type

    SkillAutoCastTarget(Character& character, unsigned skillId, float radius)
        : m_character(character), m_skillId(skillId), m_radius(radius) {}
    virtual ~SkillAutoCastTarget() = default;

    bool CanExecute() const;  // at most once per update, and only if the skill is ready
    void Execute();

    unsigned GetSkillId() const { return m_skillId; }
    void AllowNext() { m_isExecuting = false; }
    void SetEnemy(unsigned enemyId) { m_enemyId = enemyId, m_allyId = 0; }
    void SetAlly(unsigned allyId) { m_allyId = allyId, m_enemyId = 0; }
    void SetAttachItem(unsigned itemId) { m_attachItemId = itemId; }

protected:
    virtual void Cast() = 0;

    // Makes every machine activate the skill on the target, if that is in the world, from the caster's `callbackPoint`.
    void ActivateAt(unsigned targetId, const std::string& callbackPoint);
    std::string GetAttackPoint() const;
    bool Searches() const { return m_radius > 0.0001f; }

    Character& m_character;
    unsigned m_skillId;
    float m_radius;  // metres within which it searches for a target
    unsigned m_enemyId = 0, m_allyId = 0;

private:
    unsigned m_attachItemId = 0;  // the item from which attacks start
    bool m_isExecuting = false;
};

}  // namespace GAME
