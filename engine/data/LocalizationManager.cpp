/*
 * Holds the texts of one language by tag, expands their placeholders, and supplies quests and
 * conversations with numbered texts. Load fills the tag map from TOML files; Format looks up a
 * tag, parses each placeholder with ReadPlace and writes the next argument through the Write
 * helpers. PortableLocalization asks the shared manager for the language and the community file,
 * and prefers the texts from that file to those in the binary block. Load also discards the
 * community file, so SetCommunityLocalizationFile has to be called after it.
 */
#include "engine/data/LocalizationManager.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/FileSystem.h"
#include "engine/data/SaveManager.h"
#include "engine/data/TomlFile.h"

namespace GAME {

namespace {

// Both markers must have the same length, since GenderizeText skips either of them by the size of
// this one.
constexpr std::wstring_view kMaleMarker = L"[ms]";
constexpr std::wstring_view kFemaleMarker = L"[fs]";

const char* GetFolderName(Language language) {
    switch (language) {
        case Language::None:
            return "";
        case Language::English:
            return "english";
    }
    return "";
}

// A placeholder in a text: %d, %5.1f, %+d, %-10s.
struct Place {
    bool showPlus = false;
    bool alignLeft = false;
    bool fillWithZeros = false;
    int width = 0;
    int precision = -1;  // -1: none given
    wchar_t conversion = 0;
};

// Leaves the position at the first character that isn't a digit. Without any digits the result is
// 0, so "%.f" means a precision of 0.
int ReadNumber(std::wstring_view text, size_t& position) {
    constexpr int kLongest = 64;  // texts are data: a width of millions is a mistake
    int number = 0;
    for (; position < text.size() && text[position] >= L'0' && text[position] <= L'9'; ++position) {
        // Clamping at every digit keeps the product from overflowing: it never exceeds 64 * 10 +
        // 9. The remaining digits are still consumed.
        number = std::min(number * 10 + static_cast<int>(text[position] - L'0'), kLongest);
    }
    return number;
}

// Parses what follows a percent sign. False if it is plain text rather than a placeholder, as in "50% of all".
bool ReadPlace(std::wstring_view text, size_t& position, Place& place) {
    // Works on a copy, so the caller's position doesn't move when this fails. Format then writes
    // the percent sign and goes on with the very next character as plain text.
    size_t next = position;
    for (; next < text.size(); ++next) {
        if (text[next] == L'+')
            place.showPlus = true;
        else if (text[next] == L'-')
            place.alignLeft = true;
        else if (text[next] == L'0')
            place.fillWithZeros = true;
        else
            break;
    }
    place.width = ReadNumber(text, next);
    // The increment steps over the point before the digits are read.
    if (next < text.size() && text[next] == L'.') place.precision = ReadNumber(text, ++next);
    if (next == text.size() || std::wstring_view(L"diufs").find(text[next]) == std::wstring_view::npos) return false;
    place.conversion = text[next];
    position = next + 1;
    return true;
}

// Fixed notation. Unless the placeholder gives a precision, only the decimals needed are written, at most two.
std::string WriteFraction(double value, const Place& place) {
    constexpr int kOwnDecimals = 2;
    const bool hasDecimals = place.conversion == L'f';
    // %f without a precision writes six decimals, as printf does. With any other conversion the
    // precision is ignored: two decimals are written and then trimmed, so 1.5 gives "1.500000" for
    // %f but "1.5" for %d.
    const int decimals = !hasDecimals ? kOwnDecimals : place.precision < 0 ? 6 : place.precision;
    // The largest double has 309 digits before the point. With a sign, the point and the 64
    // decimals that ReadNumber allows, that is 375 characters at most.
    char written[512];
    std::string text(written, std::to_chars(written, std::end(written), value, std::chars_format::fixed, decimals).ptr);
    if (!hasDecimals && std::isfinite(value)) {
        // There is always a point here, so trimming stops at it and can't reach the zeros of the
        // whole part: "100.00" becomes "100." and then "100".
        text.erase(text.find_last_not_of('0') + 1);
        if (text.back() == '.') text.pop_back();
    }
    // A small negative value can round to nothing: -0.001 is written as "-0.00", trimmed to "-0",
    // and shown as "0".
    return text == "-0" ? "0" : text;
}

std::wstring Align(std::wstring text, const Place& place, bool isNumber) {
    const size_t width = static_cast<size_t>(place.width);
    if (text.size() >= width) return text;
    const size_t missing = width - text.size();
    // Left alignment wins over zero filling, because zeros after a number would change its value.
    if (place.alignLeft) return text + std::wstring(missing, L' ');
    if (!isNumber || !place.fillWithZeros) return std::wstring(missing, L' ') + text;
    const bool hasSign = text[0] == L'-' || text[0] == L'+';
    // hasSign serves as the insert position, 0 or 1, so the zeros go behind a sign: "-5" at width
    // 4 becomes "-005".
    return text.insert(hasSign, missing, L'0');
}

std::wstring WriteNumber(std::string text, const Place& place) {
    if (place.showPlus && text[0] != '-') text.insert(0, "+");
    // Widening character by character is enough, since the text of a number is plain ASCII.
    return Align(std::wstring(text.begin(), text.end()), place, true);
}

std::wstring WriteWhole(int64_t value, const Place& place) {
    // Only %f gives a whole number decimals; under any other conversion, %s included, it is
    // written as plain digits.
    const bool asFraction = place.conversion == L'f';
    return WriteNumber(asFraction ? WriteFraction(static_cast<double>(value), place) : std::to_string(value), place);
}

std::wstring WriteWords(std::wstring words, const Place& place) {
    // As in printf, a precision limits the length of a string: "%.3s" turns "Sword" into "Swo".
    // This comes before the alignment, so the width applies to the shortened text.
    if (place.conversion == L's' && place.precision >= 0) words.resize(std::min<size_t>(words.size(), place.precision));
    return Align(std::move(words), place, false);
}

}  // namespace

LocalizationManager& LocalizationManager::Instance() {
    static LocalizationManager instance;
    return instance;
}

void LocalizationManager::Load(const FileSystem& files, Language language) {
    m_texts.clear();
    // The empty path clears the community texts too and reads nothing.
    SetCommunityLocalizationFile("");
    m_language = language;
    m_logsMissingTexts = false;
    for (const std::string& name : files.GetFiles(std::string("texts/") + GetFolderName(language), ".toml")) {
        const std::unique_ptr<File> file = files.Open(name);
        // A file that can't be opened or parsed is skipped, and the remaining files still load.
        if (!file) continue;
        const auto texts = ParseToml({static_cast<const char*>(file->GetData()), file->GetSize()}, name);
        if (!texts) continue;
        for (const auto& [key, node] : *texts) {
            const std::string tag(key.str());
            const auto report = [&, line = node.source().begin.line](const char* mistake) {
                gEngine->Log(kLogFailure, "%s:%u: \"%s\" %s.", name.c_str(), line, tag.c_str(), mistake);
            };
            // TOML allows a key only once per table, so a tag that is already known comes from an
            // earlier file. It is reported, and the later text replaces the earlier one.
            if (m_texts.contains(tag)) report("has a text in another file, too");
            if (const auto* text = node.as_string())
                SetText(tag, FromUtf8(text->get()));
            else
                report("is no text");
        }
    }
}

void LocalizationManager::SetText(const std::string& tag, const std::wstring& text) { m_texts[tag] = text; }

std::wstring LocalizationManager::LocalizeWithoutParams(std::string_view tag) const {
    // TagHash and equal_to<> are transparent, so the lookup needs no temporary string for the tag.
    const auto found = m_texts.find(tag);
    if (found != m_texts.end()) return found->second;
    if (m_logsMissingTexts && !tag.empty())
        gEngine->GetLog().LogOnce(kLogInvalid, "The tag \"" + std::string(tag) + "\" has no text.");
    return FromUtf8(tag);
}

std::wstring LocalizationManager::Format(std::string_view tag, std::span<const TextArgument> arguments) const {
    const std::wstring text = LocalizeWithoutParams(tag);
    std::wstring result;
    result.reserve(text.size() + 16 * arguments.size());
    std::wstring gender;  // the last gender marker among the arguments, which chooses the form of those that follow

    const auto write = [&](const TextArgument& argument, const Place& place) {
        using enum TextArgument::Kind;
        // The argument's own type decides how it is read, and the conversion affects only the
        // layout. A text whose placeholder doesn't match its argument therefore can't misread
        // memory as printf would.
        if (argument.m_kind == Whole) return WriteWhole(argument.m_whole, place);
        if (argument.m_kind == Fraction) return WriteNumber(WriteFraction(argument.m_fraction, place), place);
        std::wstring words =
            argument.m_kind == Tag ? LocalizeWithoutParams(argument.m_tag) : std::wstring(argument.m_text);
        // An argument that is nothing but a marker writes nothing and sets the gender for the
        // arguments after it. With "[fs]" followed by "[ms]Warlock[fs]Witch", the second one is
        // written as "Witch". Arguments before the marker keep both forms.
        if (words == kMaleMarker || words == kFemaleMarker) {
            gender = words;
            return std::wstring();
        }
        return WriteWords(gender.empty() ? words : GenderizeText(gender == kMaleMarker, words), place);
    };

    auto argument = arguments.begin();
    // The position moves inside the body by as much as each case consumes. Inserted words go
    // straight to the result and aren't scanned again, so a percent sign in an argument stays as
    // it is.
    for (size_t position = 0; position < text.size();) {
        const wchar_t c = text[position++];
        Place place;
        if (c != L'%') {
            result += c;
        } else if (position < text.size() && text[position] == L'%') {
            result += text[position++];
        } else if (!ReadPlace(text, position, place)) {
            result += c;
        } else if (argument != arguments.end()) {
            // A gender marker uses up a placeholder like any other argument, so the text needs a
            // %s for it ahead of the words it governs.
            result += write(*argument++, place);
        }
    }
    return result;
}

// Map labels have their colour codes in braces: "{^y}".
std::wstring LocalizationManager::LocalizerFormatStrip(const std::wstring& text) const {
    const auto isColour = [&text](size_t i) {
        // A caret at the very end has no letter after it; the zero keeps it from counting as a
        // code.
        const wchar_t code = text[i] == L'^' && i + 1 < text.size() ? text[i + 1] : L'\0';
        const bool isLetter = (code >= L'a' && code <= L'z') || (code >= L'A' && code <= L'Z');
        return isLetter && code != L'n' && code != L'N';
    };
    std::wstring result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        if (isColour(i))
            ++i;
        else if (text[i] == L'{' && i + 3 < text.size() && isColour(i + 1) && text[i + 3] == L'}')
            i += 3;
        else
            result += text[i];
    }
    return result;
}

std::wstring LocalizationManager::GenderizeText(bool male, const std::wstring& text, bool) const {
    const size_t maleStart = text.find(kMaleMarker);
    const size_t femaleStart = text.find(kFemaleMarker);
    // Both markers are needed for a choice; a text with only one keeps it.
    if (maleStart == std::wstring::npos || femaleStart == std::wstring::npos) return text;
    const auto [wanted, other] = male ? std::pair(maleStart, femaleStart) : std::pair(femaleStart, maleStart);
    const size_t start = wanted + kMaleMarker.size();
    // Keeps what stands before the first marker and adds the wanted form, which ends at the other
    // marker or at the end of the text. In "[ms]Warlock[fs]Witch" the markers are at 0 and 11:
    // male takes 7 characters from 4, female everything from 15. The order of the forms doesn't
    // matter.
    return text.substr(0, std::min(wanted, other)) +
           text.substr(start, other > wanted ? other - start : std::wstring::npos);
}

const std::vector<std::wstring>& LocalizationManager::GetSentenceSeperators() const {
    static const std::vector<std::wstring> kSeparators = {L".", L"!", L"?"};
    return kSeparators;
}

std::wstring LocalizationManager::ToWChar(const std::string& utf8) const { return FromUtf8(utf8); }

std::string LocalizationManager::ToChar(const std::wstring& text, size_t maxBytes) const {
    std::string result = ToUtf8(text);
    // Past this line the byte at maxBytes exists. In UTF-8 the bytes inside a character have the
    // form 10xxxxxx, so the cut moves back until it stands before a first byte. A two-byte "é"
    // with a limit of 1 gives an empty string.
    if (result.size() <= maxBytes) return result;
    while (maxBytes > 0 && (result[maxBytes] & 0xC0) == 0x80) --maxBytes;
    result.resize(maxBytes);
    return result;
}

void LocalizationManager::SetCommunityLocalizationFile(const std::string& path) {
    // The path stays set even if the file can't be read or parsed. No owner is found then, and
    // PortableLocalization falls back to the binary block.
    m_communityFile = path;
    m_communityTexts.clear();
    std::vector<std::byte> data;
    if (path.empty()) return;
    if (!SaveManager().DirectRead(path, data, /*ignored=*/false, /*cloud=*/false)) {
        gEngine->Log(kLogFailure, "Unable to read the texts in \"%s\".", path.c_str());
        return;
    }
    const auto owners = ParseToml({reinterpret_cast<const char*>(data.data()), data.size()}, path);
    if (!owners) return;
    for (const auto& [owner, node] : *owners) {
        const toml::array* texts = node.as_array();
        if (!texts) continue;
        std::vector<std::wstring>& target = m_communityTexts[std::string(owner.str())];
        for (const toml::node& text : *texts)
            target.push_back(FromUtf8(text.value_or(std::string_view())));  // keeps the numbering of the texts
    }
}

namespace {

// The texts of one language; false: damaged.
bool ReadTexts(BinaryReader& reader, std::vector<std::wstring>& texts) {
    // Stored as a count of texts, then for each text a count of UTF-16 units and the units
    // themselves. Failure is checked once, after the loop.
    texts.resize(reader.ReadCount(sizeof(uint32_t)));
    for (std::wstring& text : texts) {
        std::u16string stored(reader.ReadCount(sizeof(char16_t)), u'\0');
        for (char16_t& unit : stored) unit = reader.ReadUInt16();
        text = FromUtf16(stored);
    }
    return !reader.HasFailed();
}

}  // namespace

bool PortableLocalization::Load(BinaryReader& reader, const std::string& ownerName) {
    const LocalizationManager& manager = LocalizationManager::Instance();
    const std::string& communityFile = manager.GetCommunityLocalizationFile();
    // When the community file has the owner's texts, the reader isn't touched and stays in front
    // of the block.
    return (!communityFile.empty() && Read(communityFile, ownerName)) || Read(reader, manager.GetLanguage());
}

bool PortableLocalization::Read(BinaryReader& reader, Language language) {
    m_texts.clear();
    std::vector<std::wstring> texts;
    // The block holds a count of languages, then for each a language number, a size in bytes and
    // the texts.
    const uint32_t languages = reader.ReadUInt32();
    bool isFound = false;
    for (uint32_t i = 0; i < languages; ++i) {
        const auto stored = static_cast<Language>(reader.ReadInt32());
        const uint32_t size = reader.ReadUInt32();
        // Checked before the end is computed, so the end always lies within the data.
        if (reader.HasFailed() || size > reader.GetBytesLeft()) return false;
        const size_t end = reader.GetPosition() + size;
        const bool isWanted = stored == language && !isFound;
        // The first language is always read as a fallback, and the wanted one overwrites it. Once
        // that is found, further blocks are only skipped.
        if (i == 0 || isWanted) {
            // Texts that run past their own block are damage. Without this test, the subtraction
            // in the Skip below would wrap around to a huge number.
            if (!ReadTexts(reader, texts) || reader.GetPosition() > end) return false;
            isFound = isWanted;
        }
        // Skips a whole block of another language, or whatever follows the texts in one that was
        // read.
        reader.Skip(end - reader.GetPosition());
    }
    if (reader.HasFailed()) return false;
    // Assigned only after everything was read, so a damaged block leaves this object without texts
    // rather than with some of them.
    m_texts = std::move(texts);
    return true;
}

bool PortableLocalization::Read(const std::string& communityFile, const std::string& ownerName) {
    m_texts.clear();
    const LocalizationManager& manager = LocalizationManager::Instance();
    const auto found = manager.m_communityTexts.find(ownerName);
    // The manager keeps the texts of one file only, so another path can't be served from them.
    if (communityFile != manager.m_communityFile || found == manager.m_communityTexts.end()) return false;
    // A copy, so these texts outlast a later change of the community file.
    m_texts = found->second;
    return true;
}

const std::wstring& PortableLocalization::GetText(int number) const {
    // Static, so that the reference returned for a bad number stays valid. A reference to a real
    // text lasts only until the next Load or Read.
    static const std::wstring kEmpty;
    return number >= 0 && static_cast<size_t>(number) < m_texts.size() ? m_texts[number] : kEmpty;
}

}  // namespace GAME
