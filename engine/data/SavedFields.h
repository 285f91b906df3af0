#pragma once

#include <string>
#include <type_traits>
#include <vector>

#include "engine/objects/UniqueId.h"

namespace GAME {

class WorldVec3;  // is saved by the functions of `LevelState.h`

// A record in a save lists its fields once, in file order, and writing and reading walk that list:
//
//     template <class Info, class Visit>
//     void VisitSaved(Info& info, unsigned version, Visit visit) {
//         visit(info.name, info.seed);
//         if (version >= 2) visit(info.stackSize);
//     }
//     VisitSaved(info, kNewestVersion, SaveTo(writer));
//     VisitSaved(info, version, LoadFrom(reader));

template <class Writer, class Field>
void SaveField(Writer& writer, const Field& field) {
    if constexpr (std::is_same_v<Field, std::string>) {
        writer.WriteString(field);
    } else if constexpr (std::is_same_v<Field, std::wstring>) {
        writer.WriteWString(field);
    } else if constexpr (std::is_same_v<Field, float>) {
        writer.WriteFloat(field);
    } else if constexpr (std::is_same_v<Field, bool>) {
        writer.WriteBool(field);
    } else if constexpr (std::is_same_v<Field, UniqueId>) {
        writer.WriteBytes16(field.words);
    } else if constexpr (std::is_same_v<Field, WorldVec3>) {
        WritePlace(writer, field);
    } else {
        static_assert(std::is_same_v<Field, unsigned> || (std::is_enum_v<Field> && sizeof(Field) == sizeof(uint32_t)));
        writer.WriteUInt32(static_cast<uint32_t>(field));
    }
}
template <class Writer, class Item>
void SaveField(Writer& writer, const std::vector<Item>& items) {
    writer.WriteUInt32(static_cast<uint32_t>(items.size()));
    for (const Item& item : items) SaveField(writer, item);
}

template <class Reader, class Field>
void LoadField(Reader& reader, Field& field) {
    if constexpr (std::is_same_v<Field, std::string>) {
        if constexpr (requires { reader.ReadString(field); })
            reader.ReadString(field);
        else
            field = reader.ReadString();
    } else if constexpr (std::is_same_v<Field, std::wstring>) {
        field = reader.ReadWString();
    } else if constexpr (std::is_same_v<Field, float>) {
        field = reader.ReadFloat();
    } else if constexpr (std::is_same_v<Field, bool>) {
        field = reader.ReadBool();
    } else if constexpr (std::is_same_v<Field, UniqueId>) {
        reader.ReadBytes16(field.words);
    } else if constexpr (std::is_same_v<Field, WorldVec3>) {
        field = ReadPlace(reader);
    } else {
        field = static_cast<Field>(reader.ReadUInt32());
    }
}
// An item has the same size in memory as in the file. A damaged count leaves the list as it is.
template <class Reader, class Item>
void LoadField(Reader& reader, std::vector<Item>& items) {
    const uint32_t count = reader.ReadCount(sizeof(Item));
    if (reader.HasFailed()) return;
    items.resize(count);
    for (Item& item : items) LoadField(reader, item);
}

template <class Writer>
auto SaveTo(Writer& writer) {
    return [&writer](const auto&... fields) { (SaveField(writer, fields), ...); };
}
template <class Reader>
auto LoadFrom(Reader& reader) {
    return [&reader](auto&... fields) { (LoadField(reader, fields), ...); };
}

}  // namespace GAME
