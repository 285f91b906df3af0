/*
 * Turns the text of a world file into regions, placements, walls, groups, sectors, quest files and
 * spawn points. ReadWorldText cuts the text into lines, Line splits one into a kind and its
 * key=value pairs, and WorldReader picks the method for that kind. What belongs to regions, quest
 * files and spawn points waits in the reader until Fill hands it to the world after the last line,
 * while groups, sector data and entity data go to their managers at once. A faulty line is
 * reported and skipped, and reading goes on. Lines may refer only to regions and parent groups
 * defined above them.
 */
#include "engine/world/WorldFile.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <map>
#include <numbers>
#include <set>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/FileSystem.h"
#include "engine/data/Mistakes.h"
#include "engine/world/InstanceGroups.h"
#include "engine/world/LevelState.h"
#include "engine/world/SectorData.h"
#include "engine/world/World.h"

namespace GAME {

namespace {

// Holds for regions and walls alike. The error text in NeedSize spells the number out, so change
// both together.
constexpr float kMaxRegionSize = 2048;  // metres per side
constexpr int kMaxOffset = 1'000'000;   // beyond it a float no longer tells centimetres apart

// Parse: one value from its text; false when it doesn't hold exactly that.
bool Parse(std::string_view text, std::string& out) {
    // Any text will do, even an empty one.
    out = text;
    return true;
}

// from_chars skips no blanks, so "1, 2, 3" fails as a list even in quotes. Comparing `end` refuses
// leftovers as in "12m", and isfinite refuses "inf" and "nan", which from_chars accepts for a
// float.
template <class Number>
requires std::is_arithmetic_v<Number>
bool Parse(std::string_view text, Number& out) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), out);
    return error == std::errc() && end == text.data() + text.size() && std::isfinite(static_cast<double>(out));
}

// Not a template, so it wins over the one for numbers, which would match bool as well.
bool Parse(std::string_view text, bool& out) {
    out = text == "1";
    return out || text == "0";
}

// Takes both cases of a to f. Being unsigned, `out` lets no minus sign through.
bool ParseHexDigit(char c, unsigned& out) { return std::from_chars(&c, &c + 1, out, 16).ec == std::errc(); }

// Up to 32 hex digits, aligned to the right over four words of eight. "1a" starts at place 30, so
// both digits go into words[3], first 0x1, then 0x1a. With nine digits the first lands in words[2]
// and the other eight in words[3]. Zero is refused, and so is empty text, which leaves the id at
// zero.
bool Parse(std::string_view text, UniqueId& out) {
    if (text.size() > 32) return false;
    out = {};
    size_t place = 32 - text.size();  // the last digit is the lowest
    for (const char c : text) {
        unsigned digit = 0;
        if (!ParseHexDigit(c, digit)) return false;
        uint32_t& word = out.words[place++ / 8];
        word = word << 4 | digit;
    }
    return !out.IsZero();
}

// The id must not be zero: without another digit the search returns npos, which is no valid offset
// into `text`. Ids that came through Parse meet this.
std::string ToText(const UniqueId& id) {  // as a file has it
    char text[33];
    std::snprintf(text, sizeof text, "%08x%08x%08x%08x", id.words[0], id.words[1], id.words[2], id.words[3]);
    return text + std::string_view(text).find_first_not_of('0');
}

// Two hex digits per byte, the high one first: "0aff" becomes 0x0a, 0xff. An odd digit at the end
// is refused after the pairs are decoded; empty text is an empty list. As a non-template it is
// preferred to the list below.
bool Parse(std::string_view text, std::vector<std::byte>& out) {
    out.clear();
    for (size_t i = 0; i + 1 < text.size(); i += 2) {
        unsigned high = 0, low = 0;
        if (!ParseHexDigit(text[i], high) || !ParseHexDigit(text[i + 1], low)) return false;
        out.push_back(static_cast<std::byte>(high << 4 | low));
    }
    return text.size() % 2 == 0;
}

// Each comma is followed by another element, even if its text is empty. So a list of numbers can
// be neither empty nor end with a comma: "1,2," fails at its third element.
template <class T>
bool Parse(std::string_view text, std::vector<T>& out) {
    out.clear();
    for (size_t end = 0; end != std::string_view::npos;) {
        end = text.find(',');
        if (!Parse(text.substr(0, end), out.emplace_back())) return false;
        text.remove_prefix(end == std::string_view::npos ? text.size() : end + 1);
    }
    return true;
}

// Needs exactly N elements. The detour over a list leaves `out` untouched when the text is wrong.
template <class T, size_t N>
bool Parse(std::string_view text, T (&out)[N]) {
    std::vector<T> list;
    if (!Parse(text, list) || list.size() != N) return false;
    std::ranges::copy(list, out);
    return true;
}

bool Parse(std::string_view text, Vec3& out) {
    float values[3];
    if (!Parse(text, values)) return false;
    out = {values[0], values[1], values[2]};
    return true;
}

bool Parse(std::string_view text, Vec2& out) {
    float values[2];
    if (!Parse(text, values)) return false;
    out = {values[0], values[1]};
    return true;
}

bool Parse(std::string_view text, IntVec3& out) {
    int values[3];
    if (!Parse(text, values)) return false;
    out = {values[0], values[1], values[2]};
    return true;
}

// One line of the file. It remembers its first error; call Finish before letting the line take effect.
class Line {
public:
    // For `place record="Big Tree" at=1,0,2` the kind is "place", and the quotes let the value of
    // "record" keep its blank. A quoted value ends at the next quote, so it can't contain one. A
    // word without '=' becomes part of a key, which Finish then refuses. Everything is copied, so
    // `text` needn't outlive the constructor.
    Line(std::string_view text, std::string place) : m_place(std::move(place)) {
        m_kind = TakeUntil(text, " \t");
        while (Strip(text), !text.empty()) {
            const std::string key(TakeUntil(text, "="));
            const bool isQuoted = text.starts_with('"');
            if (isQuoted) text.remove_prefix(1);
            const std::string value(TakeUntil(text, isQuoted ? "\"" : " \t"));
            if (!m_values.emplace(key, value).second) Fail("'" + key + "' stands there twice");
        }
    }

    const std::string& GetKind() const { return m_kind; }
    const std::string& GetPlace() const { return m_place; }  // for the log
    const std::string& GetError() const { return m_error; }
    // Later errors are often mere consequences: a missing "size" yields zeros, which NeedSize then
    // refuses too. Only the cause is worth reporting.
    void Fail(const std::string& reason) {
        if (m_error.empty()) m_error = reason;
    }

    // Reads an optional value; if it is missing, `out` is unchanged.
    template <class T>
    bool Read(const std::string& key, T& out) {
        // True means that the key was there, not that its value was good; a bad one shows up in
        // Finish. Erasing the pair is what lets Finish tell which keys nobody asked for.
        const auto found = m_values.find(key);
        if (found == m_values.end()) return false;
        if (!Parse(found->second, out)) Fail("'" + found->second + "' is no value for '" + key + "'");
        m_values.erase(found);
        return true;
    }
    // After a failure it returns a zero or empty value, so callers can read on without checks as
    // long as they ask Finish before using anything.
    template <class T>
    T Need(const std::string& key) {
        T value{};
        if (!Read(key, value)) Fail("'" + key + "' is missing");
        return value;
    }

    // True when all went well and nothing is left over.
    bool Finish() {
        // Call it after the last Read, or good keys count as unknown. This catches a misspelt
        // optional key, which would otherwise go unnoticed.
        if (!m_values.empty()) Fail("nobody knows '" + m_values.begin()->first + "'");
        return m_error.empty();
    }

private:
    // With nothing but blanks left the search gives npos; the limit then empties the text.
    static void Strip(std::string_view& text) {
        text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
    }
    // Removes the taken part and the delimiter after it: "id=5 x" cut at "=" returns "id" and
    // leaves "5 x". Without a delimiter it takes all that is left.
    static std::string_view TakeUntil(std::string_view& text, std::string_view ends) {
        const size_t length = std::min(text.find_first_of(ends), text.size());
        const std::string_view taken = text.substr(0, length);
        text.remove_prefix(std::min(length + 1, text.size()));
        return taken;
    }

    std::string m_place, m_kind, m_error;
    std::map<std::string, std::string> m_values;  // the values not yet read
};

// Gathers what the lines say; the regions go into the world at the end, when they are complete.
class WorldReader {
public:
    // The method chosen must call Finish itself before it stores anything; ReadWorldText then
    // looks only at the line's error.
    void ReadLine(Line& line) {
        static constexpr Kind kKinds[] = {
            {"region", &WorldReader::ReadRegion}, {"heights", &WorldReader::ReadHeights},
            {"wall", &WorldReader::ReadWall},     {"place", &WorldReader::ReadPlacement},
            {"group", &WorldReader::ReadGroup},   {"sector", &WorldReader::ReadSector},
            {"area", &WorldReader::ReadArea},     {"quest", &WorldReader::ReadQuest},
            {"spawn", &WorldReader::ReadSpawn},
        };
        const Kind* kind = std::ranges::find(kKinds, line.GetKind(), &Kind::name);
        if (kind == std::end(kKinds)) return line.Fail("nobody knows '" + line.GetKind() + "'");
        (this->*kind->read)(line);
    }

    // Call it once, after the last line, since it moves the placements out. Regions come first
    // because spawn points look theirs up in the world. The result tells whether the file defined
    // a region, not whether every line was good.
    bool Fill(World& world) {
        for (auto& [id, content] : m_regions) {
            Region* region = world.AddRegion(content.info);
            if (!region) continue;
            region->GetLevelState().SetPlacements(std::move(content.placements));
            if (!content.sectors.IsEmpty()) region->SetSectorLayers(content.sectors);
        }
        // Checked only now because a group may name an entity that is placed further down. It is
        // just a report: the group has its members already.
        for (const auto& [place, member] : m_members) {
            if (!m_placedIds.contains(member)) ReportMistake(place, "nothing has the id " + ToText(member));
        }
        for (const std::string& file : m_questFiles) world.AddQuestFile(file);
        for (const auto& [id, coords] : m_spawnPoints) world.AddPlayerSpawnPoint({world.GetRegionById(id), coords});
        return !m_regions.empty();
    }

private:
    struct Kind {
        std::string_view name;
        void (WorldReader::*read)(Line&);
    };
    // What the lines have said about one region so far. Pointers to it stay valid while more
    // regions are added, as std::map doesn't move its elements.
    struct RegionContent {
        RegionInfo info;
        std::vector<Placement> placements;
        SectorLayers sectors;
    };

    // A line's region must be defined earlier in the file.
    RegionContent* NeedRegion(Line& line) {
        // Null comes only with a failed line. Callers rely on this: once Finish returns true, they
        // use the pointer without a check.
        const auto id = line.Need<unsigned>("region");
        const auto found = m_regions.find(id);
        if (found != m_regions.end()) return &found->second;
        line.Fail("there is no region " + std::to_string(id) + " above");
        return nullptr;
    }

    static Vec3 NeedSize(Line& line) {
        const auto size = line.Need<Vec3>("size");
        for (const float side : {size.x, size.y, size.z}) {
            if (!(side > 0 && side <= kMaxRegionSize)) line.Fail("a side must be above 0 and at most 2048");
        }
        return size;
    }

    // The limit of 4096 is generous on purpose of the check being coarse: the diagonal of the
    // largest region is about 3547, so no point inside a region is refused. "turn" is in degrees
    // about the y axis, 90 becoming about 1.571 radians.
    static Coords ReadCoords(Line& line) {
        Coords coords;
        coords.origin = line.Need<Vec3>("at");
        if (coords.origin.Length() > 2 * kMaxRegionSize) line.Fail("it lies outside every region");
        float degrees = 0;
        line.Read("turn", degrees);
        coords.Rotate({0, 1, 0}, degrees * std::numbers::pi_v<float> / 180);
        return coords;
    }

    // Region space runs from 0 to the size. Height isn't checked: with size 100,50,100 a position
    // 101,0,5 is reported and 5,80,5 isn't. The line takes effect either way.
    static void ReportIfOutside(const Line& line, const Vec3& at, const Vec3& size) {
        if (at.x < 0 || at.z < 0 || at.x > size.x || at.z > size.z)
            ReportMistake(line.GetPlace(), "it lies outside its region, where nobody can go");
    }

    void ReadRegion(Line& line) {
        RegionInfo info;
        info.id = line.Need<unsigned>("id");
        info.size = NeedSize(line);
        line.Read("name", info.name);
        line.Read("offset", info.offset);
        line.Read("underground", info.underground);
        line.Read("ground", info.ground);
        line.Read("water", info.water);
        for (const int offset : {info.offset.x, info.offset.y, info.offset.z}) {
            if (offset < -kMaxOffset || offset > kMaxOffset) line.Fail("it lies too far away");
        }
        if (info.id == Region::kPrivateId || m_regions.contains(info.id)) line.Fail("the id is taken");
        // A refused region leaves no entry, so the lines that name it fail as well. std::move
        // alone doesn't empty `info`; its id is still there for the index.
        if (line.Finish()) m_regions[info.id].info = std::move(info);
    }

    void ReadHeights(Line& line) {
        RegionContent* region = NeedRegion(line);
        const int spacing = line.Need<int>("spacing");
        auto heights = line.Need<std::vector<float>>("values");
        if (spacing <= 0) {
            line.Fail("the spacing must be above 0");
        } else if (region) {
            // Rows run along x with a height at both ends: 100 metres at a spacing of 10 give 11
            // per row, so 33 values pass as three rows and 30 are refused. The branch above keeps
            // the division from meeting a zero.
            const size_t inARow = ToInt(region->info.size.x) / spacing + 1;
            if (heights.size() % inARow != 0) line.Fail("a row has " + std::to_string(inARow) + " heights");
        }
        if (!line.Finish()) return;
        region->info.heightSpacing = spacing;
        region->info.heights = std::move(heights);
    }

    void ReadWall(Line& line) {
        RegionContent* region = NeedRegion(line);
        // The file gives whole sides, the box takes half of them: 10,4,1 becomes 5,2,0.5.
        const OBBox wall{ReadCoords(line), NeedSize(line) / 2};
        if (line.Finish()) region->info.walls.push_back(wall);
    }

    void ReadPlacement(Line& line) {
        RegionContent* region = NeedRegion(line);
        Placement placement{.record = line.Need<std::string>("record"),
                            .coords = ReadCoords(line),
                            .uniqueId = line.Need<UniqueId>("id")};
        line.Read("data", placement.data);
        // The set belongs to the reader, not to a region, so an id must be unique in the whole
        // file.
        if (m_placedIds.contains(placement.uniqueId)) line.Fail("the id is taken");
        if (!line.Finish()) return;
        ReportIfOutside(line, placement.coords.origin, region->info.size);
        m_placedIds.insert(placement.uniqueId);
        InstanceGroupManager::Get()->SetEntityData(placement.uniqueId, {region->info.id, placement.coords.origin});
        // Last, because the move empties the placement that the lines above still read.
        region->placements.push_back(std::move(placement));
    }

    // A group's `id` serves only for the `in` of its child groups, later in the file.
    void ReadGroup(Line& line) {
        const auto type = line.Need<std::string>("type");
        std::vector<UniqueId> members;
        std::string id, parent;
        line.Read("members", members);
        const bool hasId = line.Read("id", id);
        if (line.Read("in", parent) && !m_groups.contains(parent))
            line.Fail("there is no group '" + parent + "' above");
        if (!line.Finish()) return;
        // An unknown type is only reported; the group is added all the same.
        if (InstanceGroupManager::Get()->IsMisspelt(type))
            ReportMistake(line.GetPlace(), "nobody knows the type '" + type + "'");
        // Must come before AddGroup, which is given the list by move.
        for (const UniqueId& member : members) m_members.emplace_back(line.GetPlace(), member);
        const int group = InstanceGroupManager::Get()->AddGroup(type, std::move(members));
        if (hasId) m_groups[id] = group;
        if (!parent.empty()) InstanceGroupManager::Get()->AddChild(m_groups[parent], group);
    }

    // Sector data belongs to no region: it is stored by layer and id, and optional keys that are
    // missing keep the defaults of SectorData.
    void ReadSector(Line& line) {
        const auto layer = line.Need<unsigned>("layer"), id = line.Need<unsigned>("id");
        SectorData data;
        line.Read("tag", data.tag);
        line.Read("on", data.on);
        line.Read("minLevel", data.minLevel);
        line.Read("maxLevel", data.maxLevel);
        line.Read("levelOffset", data.levelOffset);
        if (line.Finish()) SectorDataManager::Get()->SetSectorData(layer, id, std::move(data));
    }

    // The rectangle is passed as position, then size. An area may precede the sector line with the
    // same layer and id, since nothing is looked up here.
    void ReadArea(Line& line) {
        RegionContent* region = NeedRegion(line);
        const auto layer = line.Need<unsigned>("layer"), id = line.Need<unsigned>("id");
        const auto at = line.Need<Vec2>("at"), size = line.Need<Vec2>("size");
        if (line.Finish()) region->sectors.Add(layer, id, {at.x, at.y, size.x, size.y});
    }

    void ReadQuest(Line& line) {
        auto file = line.Need<std::string>("file");
        if (line.Finish()) m_questFiles.push_back(std::move(file));
    }

    void ReadSpawn(Line& line) {
        const RegionContent* region = NeedRegion(line);
        const Coords coords = ReadCoords(line);
        if (!line.Finish()) return;
        ReportIfOutside(line, coords.origin, region->info.size);
        m_spawnPoints.push_back({region->info.id, coords});
    }

    std::map<unsigned, RegionContent> m_regions;
    std::vector<std::string> m_questFiles;
    // By region id, as the Region objects exist only once Fill has added them.
    std::vector<std::pair<unsigned, Coords>> m_spawnPoints;
    // From the id in the file to the number that AddGroup returned.
    std::map<std::string, int> m_groups;
    std::set<UniqueId> m_placedIds;
    std::vector<std::pair<std::string, UniqueId>> m_members;  // of groups, each with the place of its line
};

}  // namespace

bool ReadWorldFile(const std::string& name, World& world) {
    // Must stay open until ReadWorldText returns, since the text is a view of the file's data.
    const std::unique_ptr<File> file = gEngine->GetFileSystem()->Open(name);
    const bool isRead =
        file && ReadWorldText({static_cast<const char*>(file->GetData()), file->GetSize()}, name, world);
    if (!isRead)
        gEngine->Log(kLogFailure, "The world \"%s\" %s.", name.c_str(), file ? "has no regions" : "doesn't exist");
    return isRead;
}

bool ReadWorldText(std::string_view text, const std::string& name, World& world) {
    WorldReader reader;
    // Blank lines and remarks count too, so that a reported number matches what an editor shows.
    for (int number = 1; !text.empty(); ++number) {
        const size_t end = text.find('\n');
        std::string_view content = text.substr(0, end);
        text.remove_prefix(end == std::string_view::npos ? text.size() : end + 1);
        // Files with Windows line ends would otherwise have the '\r' in their last value.
        if (content.ends_with('\r')) content.remove_suffix(1);
        content.remove_prefix(std::min(content.find_first_not_of(" \t"), content.size()));
        // '#' starts a remark only at the beginning of a line; further on it is ordinary text.
        if (content.empty() || content.starts_with('#')) continue;
        Line line(content, name + ", line " + std::to_string(number));
        if (line.GetError().empty()) reader.ReadLine(line);
        if (!line.GetError().empty()) ReportMistake(line.GetPlace(), line.GetError());
    }
    return reader.Fill(world);
}

}  // namespace GAME
