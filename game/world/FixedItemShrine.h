#pragma once

#include <array>
#include <string>
#include <vector>

#include "game/world/FixedItem.h"
#include "game/world/StateLook.h"

namespace GAME {

// A shrine that a character activates by using it. For a while it gives its bonus, in pulses, to the user's friends
// nearby; then it is dormant, and after that it can be used again.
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
    // `instant`: without sound and effect. False if the look has no animation.
    bool PlayAnimationAndFX(bool instant, StateLook&, bool loop);
    // Each of these shows the state that the shrine has just entered.
    void GoIdle(bool instant);
    void GoIdleToActive(bool instant) { StartTransition(instant); }
    void GoActive(bool instant);
    void GoActiveToDormant(bool instant) { StartTransition(instant); }
    void GoDormant(bool instant);
    void GoDormantToIdle(bool instant) { StartTransition(instant); }
    void StartIdleEffect();
    void StartActiveEffect();
    void StartActiveFXMesh();
    void PlaceEffectsInWorld();  // detaches the effects, which then die out

private:
    // An effect that is attached in some states.
    struct Ornament {
        std::string record, attachPoint;
        SpecialFX effect;
    };

    StateLook& GetLook() {
        return m_looks[static_cast<int>(GetFixedItemState()) - static_cast<int>(FixedItem_State::Idle)];
    }
    void StartTransition(bool instant);
    void FinishTransition(bool instant);  // enters the stable state that follows; does nothing in a stable state
    void PutOn(Ornament&);

    std::array<StateLook, 6> m_looks;  // by state, from Idle on
    Ornament m_idleLooping, m_dormantToIdle, m_activeOneShot;
    std::string m_activeMeshFx;
    unsigned m_activatorId = 0;
};

// A well, with no behaviour beyond that of every fixed item.
class FixedItemWell : public FixedItem {
    GAME_CLASS(FixedItemWell)
};

}  // namespace GAME
