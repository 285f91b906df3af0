#pragma once

#include <string>
#include <vector>

#include "game/combat/AttributePak.h"

namespace GAME {

class Character;

// Items that belong together, and what wearing several of them gives: the level of its attributes is the number of
// pieces. Shared by all items and characters; the game engine makes one for each record and keeps it.
class ItemSet : public AttributePak {
public:
    using AttributePak::LoadFromDatabase;
    virtual void LoadFromDatabase(const std::string& record) { AttributePak::LoadFromDatabase(record, 0, false, 0); }

    // When the number of pieces that a character wears has changed; it is the new one.
    void SkillAugmentInstall(Character&, int /*pieces*/) const {}
    void SkillAugmentRemove(Character&, int /*pieces*/) const {}
    void PetBonusInstall(Character&, int /*pieces*/) const {}

    using AttributePak::GetUIDisplayText;
    virtual void GetUIDisplayText(const std::vector<std::string>& /*ownedItems*/, std::vector<GameTextLine>&) const {}

    unsigned GetId() const { return m_id; }  // the skills that the set grants are granted under this id
    void SetId(unsigned id) { m_id = id; }

private:
    unsigned m_id = 0;
};

}  // namespace GAME
