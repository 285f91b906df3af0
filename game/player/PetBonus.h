#pragma once

#include <string>
#include <vector>

#include "game/attributes/AttributePak.h"

namespace GAME {

class Character;
enum class GameTextClass : int;
struct GameTextLine;

// What a master gives its pets: attributes of a record, for pets of the named types. Items and skills own theirs and
// install it on the master through the game engine.
class PetBonus {
public:
    void Load(const std::string& recordName, unsigned seed, float scale = 0);
    void Install(Character&, unsigned level) const;    // acts only where the character is controlled
    void Uninstall(Character&, unsigned level) const;  // acts only where the character is controlled

    unsigned GetSeed() const { return m_seed; }
    int GetCost() const { return m_cost; }
    float GetMarketAdjustmentPercent() const { return m_marketAdjustmentPercent; }
    const AttributePak& GetAttributes() const { return m_attributes; }
    const std::vector<std::string>& GetPetTypeNames() const { return m_petTypeNames; }  // empty: all pets
    bool IsFor(const std::vector<std::string>& petTypes) const;  // true if a type matches or the bonus is for all pets

    // Moves the other bonus's attributes into this one, if a pet could get both. Returns false, and changes nothing,
    // otherwise.
    bool Merge(PetBonus& other);

    // Unless `append` is set, a blank line comes first.
    void GetUIDisplayText(GameTextClass, std::vector<GameTextLine>&, unsigned level, bool strip, bool append) const;
    void GetUINextDisplayText(std::vector<GameTextLine>&, unsigned level, unsigned nextLevel) const;

private:
    void AppendHeading(GameTextClass, std::vector<GameTextLine>&) const;

    std::string m_recordName;
    AttributePak m_attributes;
    std::vector<std::string> m_petTypeNames;
    unsigned m_seed = 0;
    float m_scale = 0;
    int m_cost = 0;
    float m_marketAdjustmentPercent = 0;
};

}  // namespace GAME
