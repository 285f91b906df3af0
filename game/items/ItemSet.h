#pragma once

#include <string>

namespace GAME {

// Items that belong together, and what wearing several of them gives. Shared by all items and characters; the game
// engine makes one for each record and keeps it.
class ItemSet {
public:
    virtual ~ItemSet() = default;
    virtual void LoadFromDatabase(const std::string& record) { m_recordName = record; }

    const std::string& GetRecordName() const { return m_recordName; }
    unsigned GetId() const { return m_id; }  // the skills that the set grants are granted under this id
    void SetId(unsigned id) { m_id = id; }

private:
    std::string m_recordName;
    unsigned m_id = 0;
};

}  // namespace GAME
