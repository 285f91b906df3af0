#pragma once

#include "game/skills/secondaries/SkillSecondary.h"

// Secondary skills that send bolts of lightning from where their primary skill struck. Whom they reach is chosen where
// the caster is decided about; every machine throws the bolts, and what they bring lands when they arrive.

namespace GAME {

// Bolts that jump from one character to the next. There is one chain at a time: its bolts stay until the last has
// arrived and then go one by one.
class LightningChain : public SkillSecondary {
public:
    void OnDestroy() override;
    void Update(Character&, int elapsedMs) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const std::vector<unsigned>& targets,
                     const WorldVec3&) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;

protected:
    struct ChainLink {
        unsigned boltId = 0;  // 0 until it is thrown
        unsigned targetId = 0;
        bool done = false;
        WorldVec3 targetPoint, sourcePoint;
    };

    virtual bool IsForFriends() const = 0;
    virtual void OnArrival(Character& caster, const ChainLink&) = 0;

    unsigned GetSeed() const { return m_seed; }

private:
    void GrowChain(Character&);
    void DecayChain();
    bool ThrowBolt(ChainLink&, const WorldVec3& from) const;

    std::vector<ChainLink> m_links;
    bool m_isDecaying = false;
    WorldVec3 m_origin;
    unsigned m_seed = 0;  // every blow of a chain rolls the same
};

// What attacks with sparks tells their number and chance in its text.
template <class Base>
class SparkAttack : public Base {
public:
    void CreateUISpecializedText2(GameTextClass, std::vector<GameTextLine>&) const override;
    void CreateUINextSpecializedText2(std::vector<GameTextLine>&, int level, GameTextClass) const override;

protected:
    void Strike(Character& caster, unsigned targetId, const WorldVec3& targetPoint, const WorldVec3& sourcePoint,
                unsigned seed);
};

// Each bolt attacks an enemy.
class SkillSecondary_ChainLightning : public SparkAttack<LightningChain> {
    GAME_CLASS(SkillSecondary_ChainLightning)

public:
    SkillSecondary_ChainLightning() { m_classLabel = "^bSecondary Skill Chain Lightning"; }

protected:
    bool IsForFriends() const override { return false; }
    void OnArrival(Character&, const ChainLink&) override;
};

// Each bolt brings a friend some life and mana.
class SkillSecondary_ChainBonus : public LightningChain {
    GAME_CLASS(SkillSecondary_ChainBonus)

public:
    SkillSecondary_ChainBonus() { m_classLabel = "^bSecondary Skill Chain Bonus"; }

protected:
    bool IsForFriends() const override { return true; }
    void OnArrival(Character&, const ChainLink&) override;
};

// Bolts to several enemies at once.
class SkillSecondary_ForkLightning : public SparkAttack<SkillSecondary> {
    GAME_CLASS(SkillSecondary_ForkLightning)

public:
    SkillSecondary_ForkLightning() { m_classLabel = "^bSecondary Skill Fork Lightning"; }

    void Update(Character&, int elapsedMs) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const std::vector<unsigned>& targets,
                     const WorldVec3&) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo&) override;

private:
    struct ForkBranch {
        unsigned boltId = 0;
        unsigned targetId = 0;
        WorldVec3 targetPoint, sourcePoint;
        unsigned seed = 0;  // the same for all forks of one strike
    };

    void MonitorFork(Character&);

    std::vector<ForkBranch> m_forks;
};

}  // namespace GAME
