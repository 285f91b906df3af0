#pragma once

#include <array>
#include <string>
#include <vector>

#include "game/world/FixedItem.h"
#include "game/world/StateLook.h"

namespace GAME {

// A shrine that somebody activates by use. For a while it gives its bonus, in pulses, to all of his friends near it,
// then it rests, and after that it can be used again.
class FixedItemShrine : public FixedItem {
    GAME_CLASS(FixedItemShrine)
public:
    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void AppendDetailMapData(std::vector<MinimapGameNugget>&) override;
    void InitialUpdate() override;
    void AnimationCallback(int channel, const Name& event) override;
    bool IsOfInterest() const override;
    void RequestToUse(unsigned characterId) override;
    void SetFixedItemState(FixedItem_State, unsigned userId, bool instant, bool flag) override;

private:
    // An effect that it wears in some of its states.
    struct Ornament {
        std::string record, attachPoint;
        SpecialFX effect;
    };

    StateLook& GetLook() {
        return m_looks[static_cast<int>(GetFixedItemState()) - static_cast<int>(FixedItem_State::Idle)];
    }
    bool IsInTransition() const;
    void Transform(bool instant);  // by a clip, whose end brings the lasting state that follows
    void Settle(bool instant);     // in that state
    void Stay(bool instant);       // as it looks in it
    void StartIdleEffect();
    void StartActiveEffect();
    void StartActiveFXMesh();
    void PlaceEffectsInWorld();  // where they die out
    void PutOn(Ornament&);

    std::array<StateLook, 6> m_looks;  // by state, from Idle on
    Ornament m_idleLooping, m_dormantToIdle, m_activeOneShot;
    std::string m_activeMeshFx;
    unsigned m_activatorId = 0;
};

// It has no behaviour beyond that of every fixed item.
class FixedItemWell : public FixedItem {
    GAME_CLASS(FixedItemWell)
};

}  // namespace GAME
