#pragma once

#include <string>
#include <vector>

namespace GAME {

// The visual effects on a character while a buff, a condition or a beam lasts. A missing record makes a pack that does
// nothing.
class CharFxPak {
public:
    CharFxPak() = default;
    ~CharFxPak() { UnLoad(); }
    CharFxPak(const CharFxPak&) = delete;
    CharFxPak& operator=(const CharFxPak&) = delete;

    bool LoadFromDatabase(const std::string& record);
    void SetParent(unsigned characterId) { m_parentId = characterId; }
    void SetSkillId(unsigned skillId) { m_skillId = skillId; }
    unsigned GetSkillId() const { return m_skillId; }
    void PreLoad();
    void InitializeFxPak();  // puts the effects on the parent, switched off
    void Enable(bool on);
    void UnLoad();
    unsigned CalculateAllocatedMemory() const;

private:
    std::vector<std::string> m_particleNames, m_attachPoints, m_meshNames;
    std::vector<unsigned> m_particleIds, m_meshIds;
    unsigned m_parentId = 0;
    unsigned m_skillId = 0;
    bool m_isOn = false;
};

}  // namespace GAME
