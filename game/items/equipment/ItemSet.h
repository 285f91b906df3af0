#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/attributes/AttributePak.h"
#include "game/items/equipment/ItemSkillAugment.h"

namespace GAME {

class Character;
class PetBonus;

// Items that belong together, and what wearing several of them gives: the level of its attributes is the number of
// pieces. Shared by all items and characters; the game engine makes one for each record and keeps it.
class ItemSet : public AttributePak {
public:
    ItemSet();
    ~ItemSet() override;

    using AttributePak::LoadFromDatabase;
    virtual void LoadFromDatabase(const std::string& record);

    // Call when the number of worn pieces has changed by one; `pieces` is the new number.
    void SkillAugmentInstall(Character&, int pieces) const;
    void SkillAugmentRemove(Character&, int pieces) const;
    static constexpr int kAnyNumber = -1;
    void PetBonusInstall(Character&, int pieces, int piecesBefore = kAnyNumber) const;
    void PetBonusRemove(Character& character, int pieces) const { PetBonusInstall(character, pieces); }

    // The set's part of an item's tooltip, given the items of the set that the character has.
    using AttributePak::GetUIDisplayText;
    virtual void GetUIDisplayText(const std::vector<std::string>& ownedItems, std::vector<GameTextLine>&) const;
    virtual void CreateMemberDisplayName(const std::string& record, std::wstring& name) const;

    unsigned GetId() const { return m_id; }  // the skills that the set grants are granted under this id
    void SetId(unsigned id) { m_id = id; }

private:
    struct Member {
        std::string record;
        std::wstring displayName;
    };

    void ChangeSkills(Character&, int piecesBefore, int pieces) const;
    bool HasPetBonusAt(unsigned pieces) const;
    bool IsPetBonusNewAt(unsigned pieces) const;
    void AppendBonusText(unsigned pieces, bool isMet, std::vector<GameTextLine>&) const;

    unsigned m_id = 0;
    std::string m_nameTag, m_descriptionTag;
    std::vector<Member> m_members;
    ItemSkillAugment m_skillAugment;
    std::unique_ptr<PetBonus> m_petBonus;
    std::vector<int> m_petBonusLevels;  // by number of pieces: 1 gives the pet bonus, 0 doesn't; empty: always
};

}  // namespace GAME
