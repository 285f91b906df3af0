#pragma once

#include <string>

#include "engine/data/CheckedStream.h"

namespace GAME {

// A named token that quests give and ask for. Names are compared exactly.
class TriggerToken {
public:
    TriggerToken() = default;
    explicit TriggerToken(const std::string& name) : m_name(name) {}

    void SetName(const std::string& name) { m_name = name; }
    const std::string& GetName() const { return m_name; }
    bool operator==(const TriggerToken&) const = default;

    void WriteProperties(CheckedWriter& writer) const { writer.WriteString(m_name); }
    void ReadProperties(CheckedReader& reader) { m_name = reader.ReadString(); }

private:
    std::string m_name;
};

}  // namespace GAME
