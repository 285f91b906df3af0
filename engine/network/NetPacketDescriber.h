#pragma once

#include <string>

namespace GAME {

class Name;
class NetPacket;
class SmartObjectId;
class SmartObjectIdList;
class WorldCoords;
class WorldVec3;

// Writes what a packet holds for the packet log: one line for each call, the value right behind its label.
class NetPacketDescriber {
public:
    NetPacketDescriber(NetPacket* packet, bool oneLine);  // one line: the lines are joined with "; "

    void Describe(const char* label, bool value, int indent);
    void Describe(const char* label, int value, int indent);
    void Describe(const char* label, unsigned value, int indent);
    void Describe(const char* label, float value, int indent);
    void Describe(const char* label, const char* value, int indent);
    void Describe(const char* label, const std::string& value, int indent);
    void Describe(const char* label, const std::wstring& value, int indent);
    void Describe(const char* label, const Name& value, int indent);
    void Describe(const char* label, const WorldVec3& value, int indent);
    void Describe(const char* label, const WorldCoords& value, int indent);
    void Describe(const char* label, const SmartObjectId& value, int indent);
    void Describe(const char* label, const SmartObjectIdList& value, int indent);
    void Heading(const char* label, int indent);

    std::string GetDescription() const { return m_text; }

private:
    const char* m_separator;
    std::string m_text;
};

}  // namespace GAME
