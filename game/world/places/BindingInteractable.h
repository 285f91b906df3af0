#pragma once

#include <vector>

#include "game/world/FixedActor.h"

namespace GAME {

class Character;
class Player;

// A place that the local player discovers by coming near it. The player stores the place's unique id, in a list that
// the subclass chooses.
class BindingInteractable : public FixedActor {
    GAME_CLASS(BindingInteractable)
public:
    static constexpr float kDefaultBindRadius = 5.0f;

    void Load(const LoadTable&) override;
    bool ShouldSaveState() const override { return true; }
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    void UpdateSelf(int elapsedMs) override;

    virtual bool BindToCharacter(Character*) { return false; }  // true: the character was bound
    virtual bool IsBindingEnabled() const { return false; }     // whether it looks for characters now

    // A registered character isn't offered the binding again.
    bool IsCharacterRegistered(unsigned id) const;
    void RegisterCharacter(unsigned id) { m_registeredCharacters.push_back(id); }

protected:
    static Player* AsLocalPlayer(Character*);  // null for any other character
    // From now on, bound characters are registered and saved with the level.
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

// A respawn point: the player returns to the one passed last.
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
