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

protected:
    // Instant: without sound and effect. False: the look has no animation.
    bool PlayAnimationAndFX(bool instant, StateLook&, bool loop);
    // Each shows the state of its name, which the shrine has just taken.
    void GoIdle(bool instant);
    void GoIdleToActive(bool instant) { StartTransition(instant); }
    void GoActive(bool instant);
    void GoActiveToDormant(bool instant) { StartTransition(instant); }
    void GoDormant(bool instant);
    void GoDormantToIdle(bool instant) { StartTransition(instant); }
    void StartIdleEffect();
    void StartActiveEffect();
    void StartActiveFXMesh();
    void PlaceEffectsInWorld();  // where they die out

private:
    // An effect that it wears in some of its states.
    struct Ornament {
        std::string record, attachPoint;
        SpecialFX effect;
    };

    StateLook& GetLook() {
        return m_looks[static_cast<int>(GetFixedItemState()) - static_cast<int>(FixedItem_State::Idle)];
    }
    void StartTransition(bool instant);
    void FinishTransition(bool instant);  // takes the lasting state that follows; nothing in a lasting state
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
