#pragma once

#include <string>
#include <vector>

#include "engine/objects/Object.h"
#include "game/foundation/InterfaceSound.h"

namespace GAME {

class FixedItem;

// A skill that a fixed item turns on its user some time after the use: a trap in a chest, a blessing from a shrine. The
// authority chooses the targets, then every machine applies the skill to them. Owned by the item.
class FixedItemSkill : public Object {
    GAME_CLASS(FixedItemSkill)
public:
    void Load(const LoadTable&) override;

    virtual void AssignParent(FixedItem* parent) { m_parent = parent; }
    virtual void GetTargets(unsigned /*userId*/, std::vector<unsigned>& /*out*/) const {}
    virtual void ProcessTargetResults(unsigned userId, const std::vector<unsigned>& targets);

    void PreLoad();  // preloads its sounds
    void PlayWarningFx() { Show(m_warning); }
    void PlayActiveFx() { Show(m_activation); }

protected:
    const FixedItem& GetParent() const { return *m_parent; }

private:
    struct Signal {
        InterfaceSound sound;
        std::string fxPakName;
    };
    void Show(Signal&) const;

    const FixedItem* m_parent = nullptr;
    Signal m_warning, m_activation;
};

// Puts a buff on the user, or on all of the user's friends nearby.
class FixedItemSkill_Buff : public FixedItemSkill {
    GAME_CLASS(FixedItemSkill_Buff)
public:
    void Load(const LoadTable&) override;
    void GetTargets(unsigned userId, std::vector<unsigned>& out) const override;
    void ProcessTargetResults(unsigned userId, const std::vector<unsigned>& targets) override;

private:
    std::string m_buffSkillName;
    float m_targetRadius = 0;  // metres, 0: the user alone
    int m_activeDuration = 0;  // ms
};

// Spawns a monster that attacks the user. Its "target" is the id that the monster gets.
class FixedItemSkill_SpawnMonster : public FixedItemSkill {
    GAME_CLASS(FixedItemSkill_SpawnMonster)
public:
    void Load(const LoadTable&) override;
    void GetTargets(unsigned userId, std::vector<unsigned>& out) const override;
    void ProcessTargetResults(unsigned userId, const std::vector<unsigned>& targets) override;

private:
    std::string m_monsterName;
    int m_timeToLive = 0;  // ms, 0: no end
};

}  // namespace GAME
