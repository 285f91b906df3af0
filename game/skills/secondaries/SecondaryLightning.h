#pragma once

#include "game/skills/secondaries/SkillSecondary.h"

// Secondary skills that send bolts of lightning from where their primary skill struck. The machine that controls the
// caster chooses the targets; every machine throws the bolts, which take effect on arrival.

namespace GAME {

// Bolts that jump from one character to the next. There is one chain at a time: its bolts stay until the last has
// arrived and then disappear one by one.
class LightningChain : public SkillSecondary {
public:
    void EndRunningEffects() override;
    void Update(Character&, int elapsedMs) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const std::vector<unsigned>& targets,
                     const WorldVec3&) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;

    void GrowChain(Character&);
    void DecayChain();
    // Creates a bolt that stays in place once it has arrived. Returns its id, or 0.
    unsigned CreateLightning(const WorldVec3& from, const WorldVec3& to) const;
    virtual void OnLightningComplete(Character& caster, unsigned targetId, const WorldVec3& targetPoint,
                                     const WorldVec3& sourcePoint) = 0;

protected:
    virtual bool IsForFriends() const = 0;

    unsigned GetSeed() const { return m_seed; }

private:
    struct ChainLink {
        unsigned boltId = 0;  // 0 until it is thrown
        unsigned targetId = 0;
        bool done = false;
        WorldVec3 targetPoint, sourcePoint;
    };

    bool StartLink(ChainLink&, const WorldVec3& from) const;  // false: its target is gone, or there is no bolt

    std::vector<ChainLink> m_links;
    bool m_isDecaying = false;
    WorldVec3 m_origin;
    unsigned m_seed = 0;  // the same for every hit of a chain
};

// Adds the number and chance of sparks to the text of a spark attack.
template <class Base>
class SparkAttack : public Base {
public:
    void CreateUISpecializedText2(GameTextClass, std::vector<GameTextLine>&) const override;
    void CreateUINextSpecializedText2(std::vector<GameTextLine>&, int level, GameTextClass) const override;

protected:
    void StrikeWithBolt(Character& caster, unsigned targetId, const WorldVec3& targetPoint,
                        const WorldVec3& sourcePoint, unsigned seed);
};

// Each bolt attacks an enemy.
class SkillSecondary_ChainLightning : public SparkAttack<LightningChain> {
    GAME_CLASS(SkillSecondary_ChainLightning)

public:
    SkillSecondary_ChainLightning() { m_classLabel = "^bSecondary Skill Chain Lightning"; }

    void OnLightningComplete(Character& caster, unsigned targetId, const WorldVec3& targetPoint,
                             const WorldVec3& sourcePoint) override;

protected:
    bool IsForFriends() const override { return false; }
};

// Each bolt brings a friend some life and mana.
class SkillSecondary_ChainBonus : public LightningChain {
    GAME_CLASS(SkillSecondary_ChainBonus)

public:
    SkillSecondary_ChainBonus() { m_classLabel = "^bSecondary Skill Chain Bonus"; }

    // The chain effect is created like any other lightning.
    unsigned CreateChainEffect(const WorldVec3& from, const WorldVec3& to) const { return CreateLightning(from, to); }
    void OnChainEffectComplete(Character& caster, unsigned targetId, const WorldVec3& targetPoint,
                               const WorldVec3& sourcePoint);
    void OnLightningComplete(Character& caster, unsigned targetId, const WorldVec3& targetPoint,
                             const WorldVec3& sourcePoint) override {
        OnChainEffectComplete(caster, targetId, targetPoint, sourcePoint);
    }

protected:
    bool IsForFriends() const override { return true; }
};

// Bolts to several enemies at once.
class SkillSecondary_ForkLightning : public SparkAttack<SkillSecondary> {
    GAME_CLASS(SkillSecondary_ForkLightning)

public:
    SkillSecondary_ForkLightning() { m_classLabel = "^bSecondary Skill Fork Lightning"; }

    void EndRunningEffects() override;
    void Update(Character&, int elapsedMs) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const std::vector<unsigned>& targets,
                     const WorldVec3&) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;

    void CreateLightning();  // for each fork without a bolt; drops the fork if that fails
    void MonitorFork(Character&);
    void OnLightningComplete(Character& caster, unsigned targetId, const WorldVec3& targetPoint,
                             const WorldVec3& sourcePoint);

private:
    struct ForkBranch {
        unsigned boltId = 0;  // 0 until it is thrown
        unsigned targetId = 0;
        WorldVec3 targetPoint, sourcePoint;
    };

    std::vector<ForkBranch> m_forks;
    unsigned m_seed = 0;  // from the last result; the same for every hit
};

}  // namespace GAME
