#pragma once

#include <vector>

#include "game/world/FixedActor.h"

namespace GAME {

class Character;
class Player;

// A place that the local player learns by coming near it. What he has learned he keeps himself, by the place's unique
// id; the kinds decide in which of his lists.
class BindingInteractable : public FixedActor {
    GAME_CLASS(BindingInteractable)
public:
    static constexpr float kDefaultBindRadius = 5.0f;

    void Load(const LoadTable&) override;
    bool ShouldSaveState() const override { return true; }
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    void UpdateSelf(int elapsedMs) override;

    virtual bool BindToCharacter(Character*) { return false; }  // true: it has bound him
    virtual bool IsBindingEnabled() const { return false; }     // whether it looks for characters now

    // A registered character isn't offered the binding again.
    bool IsCharacterRegistered(unsigned id) const;
    void RegisterCharacter(unsigned id) { m_registeredCharacters.push_back(id); }

protected:
    static Player* AsLocalPlayer(Character*);  // null for everybody else
    // From now on whoever binds is registered, and saved with the level.
    void KeepRegistrations() { m_keepsRegistrations = true; }

private:
    void BindCharactersInRange();

    std::vector<unsigned> m_registeredCharacters;
    float m_bindRadius = kDefaultBindRadius;  // metres
    bool m_keepsRegistrations = false;
};

// A landmark of the player's map.
class StaticMarker : public BindingInteractable {
    GAME_CLASS(StaticMarker)
public:
    bool BindToCharacter(Character*) override;
    bool IsBindingEnabled() const override;

private:
    bool m_isBound = false;  // not saved
};

// Where the player who passed it last comes back after a death.
class StaticRespawner : public BindingInteractable {
    GAME_CLASS(StaticRespawner)
public:
    void AppendDetailMapData(std::vector<MinimapGameNugget>&) override;
    bool BindToCharacter(Character*) override;
    bool IsBindingEnabled() const override;

private:
    bool m_isBound = false;  // not saved: at each visit of its level it can become the current one again
};

}  // namespace GAME
