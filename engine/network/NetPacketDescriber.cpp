/*
 * Builds the log text of a packet from labelled values. Each overload turns its value into text
 * and passes it on, until the one for const char* appends it to m_text; separators and indentation
 * are therefore handled in one place.
 */
#include "engine/network/NetPacketDescriber.h"

#include "engine/core/Format.h"
#include "engine/data/Text.h"
#include "engine/geometry/WorldPosition.h"
#include "engine/network/SmartObjectId.h"
#include "engine/objects/Name.h"
#include "engine/world/Region.h"

namespace GAME {

NetPacketDescriber::NetPacketDescriber(NetPacket*, bool oneLine) : m_separator(oneLine ? "; " : "\n") {}

void NetPacketDescriber::Describe(const char* label, const char* value, int indent) {
    // The separator goes before an entry, so the text never ends with one. Nothing is put between
    // label and value, so the label must bring its own colon or space: at indent 1, "hp: " and "5"
    // give "  hp: 5".
    if (!m_text.empty()) m_text += m_separator;
    m_text.append(2 * static_cast<size_t>(indent), ' ').append(label).append(value);
}

void NetPacketDescriber::Heading(const char* label, int indent) { Describe(label, "", indent); }

void NetPacketDescriber::Describe(const char* label, const std::string& value, int indent) {
    Describe(label, value.c_str(), indent);
}

void NetPacketDescriber::Describe(const char* label, const std::wstring& value, int indent) {
    Describe(label, ToUtf8(value), indent);
}

void NetPacketDescriber::Describe(const char* label, bool value, int indent) {
    Describe(label, value ? "true" : "false", indent);
}

void NetPacketDescriber::Describe(const char* label, int value, int indent) {
    Describe(label, std::to_string(value), indent);
}

void NetPacketDescriber::Describe(const char* label, unsigned value, int indent) {
    Describe(label, std::to_string(value), indent);
}

void NetPacketDescriber::Describe(const char* label, float value, int indent) {
    // %g keeps six significant digits, so 1234567 is logged as 1.23457e+06.
    Describe(label, Format("%g", static_cast<double>(value)), indent);
}

void NetPacketDescriber::Describe(const char* label, const Name& value, int indent) {
    Describe(label, value.GetText(), indent);
}

void NetPacketDescriber::Describe(const char* label, const WorldVec3& value, int indent) {
    const Region* region = value.GetRegion();
    // The coordinates are relative to the region, so they mean little without its id.
    const Vec3& at = value.GetRegionPosition();
    Describe(label,
             region ? Format("region %u (%g, %g, %g)", region->GetId(), static_cast<double>(at.x),
                             static_cast<double>(at.y), static_cast<double>(at.z))
                    : "no place",
             indent);
}

// Only the position: nine axis numbers would clutter the log.
void NetPacketDescriber::Describe(const char* label, const WorldCoords& value, int indent) {
    Describe(label, static_cast<const WorldVec3&>(value), indent);
}

void NetPacketDescriber::Describe(const char* label, const SmartObjectId& value, int indent) {
    Describe(label, value.GetId(), indent);
}

void NetPacketDescriber::Describe(const char* label, const SmartObjectIdList& value, int indent) {
    std::string text;
    // Ids 4 and 9 become "4, 9"; an empty list leaves the label alone.
    for (const unsigned id : value.GetIdList()) text.append(text.empty() ? "" : ", ").append(std::to_string(id));
    Describe(label, text, indent);
}

}  // namespace GAME
