#pragma once

#include <string>
#include <vector>

namespace GAME {

class Character;
enum class GameTextClass : int;
struct GameTextLine;

// What a master gives its pets: attributes of a record, for pets of the named types. Items and skills own theirs and
// install it on the master through the game engine.
class PetBonus {
public:
    void Load(const std::string& recordName, unsigned seed, float scale = 0);
    void Install(Character&, unsigned level) const;  // this and the next: where the character is controlled
    void Uninstall(Character&, unsigned level) const;

    const std::string& GetRecordName() const { return m_recordName; }
    unsigned GetSeed() const { return m_seed; }
    float GetScale() const { return m_scale; }
    const std::vector<std::string>& GetPetTypeNames() const { return m_petTypeNames; }  // none: all pets
    bool IsFor(const std::vector<std::string>& petTypes) const;

    void GetUIDisplayText(GameTextClass, std::vector<GameTextLine>&, unsigned level, bool flag, bool append) const;
    void GetUINextDisplayText(std::vector<GameTextLine>&, unsigned level, unsigned nextLevel) const;

private:
    std::string m_recordName;
    unsigned m_seed = 0;
    float m_scale = 0;
    std::vector<std::string> m_petTypeNames;
};

}  // namespace GAME
