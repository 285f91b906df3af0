#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/data/Text.h"

namespace GAME {

class BinaryReader;
class FileSystem;

// What fills a place in a text: a number, a wide text that is used as it stands, or a narrow one, which is a tag and is
// localized first. Lives only as long as the call it is made for.
class TextArgument {
public:
    template <std::integral Number>
    TextArgument(Number value) : m_kind(Kind::Whole), m_whole(static_cast<int64_t>(value)) {}
    template <std::floating_point Number>
    TextArgument(Number value) : m_kind(Kind::Fraction), m_fraction(value) {}
    template <class Text>
    requires std::convertible_to<Text, std::wstring_view> TextArgument(const Text& text)
        : m_kind(Kind::Text), m_text(text) {}
    template <class Text>
    requires std::convertible_to<Text, std::string_view> TextArgument(const Text& tag)
        : m_kind(Kind::Tag), m_tag(tag) {}

private:
    friend class LocalizationManager;
    enum class Kind { Whole, Fraction, Text, Tag };

    Kind m_kind;
    int64_t m_whole = 0;
    double m_fraction = 0;
    std::wstring_view m_text;
    std::string_view m_tag;
};

// The texts of the player's language, by tag. Filled when the engine starts and only read from then on, so every thread
// may ask. Everything is returned by value. An unknown tag gives itself, an empty tag the empty text.
class LocalizationManager {
public:
    static LocalizationManager& Instance();

    // Arguments fill %d, %i, %u, %f, %.1f, %+d, %s in order, each in a way that fits its own type; %% is a percent
    // sign. Too few leave their places empty, too many are dropped.
    template <class... Args>
    std::wstring Localize(std::string_view tag, const Args&... args) const {
        return Format(tag, std::initializer_list<TextArgument>{args...});
    }
    template <class... Args>
    std::wstring LocalizeStripColorTags(std::string_view tag, const Args&... args) const {
        return LocalizerFormatStrip(Localize(tag, args...));
    }
    std::wstring LocalizeWithoutParams(std::string_view tag) const;     // the text as it stands
    std::wstring LocalizerFormatStrip(const std::wstring& text) const;  // without colour codes; ^n and ^N stay

    // One form of a text that holds both: "[ms]Warlock[fs]Witch". Other texts stay as they are.
    std::wstring GenderizeText(bool male, const std::wstring& text, bool = false) const;
    const std::vector<std::wstring>& GetSentenceSeperators() const;  // what ends a sentence

    const std::string& GetCommunityLocalizationFile() const { return m_communityFile; }  // "" unless a host sets one
    void SetCommunityLocalizationFile(const std::string& path);                          // reads it
    // For whoever writes texts: each tag that has none is logged once, as invalid. Off when an engine starts.
    void SetLogMissingTexts(bool on) { m_logsMissingTexts = on; }
    Language GetLanguage() const { return m_language; }

    std::wstring ToWChar(const std::string& utf8) const;
    std::string ToChar(const std::wstring& text, size_t maxBytes = SIZE_MAX) const;  // cut between characters

    void Load(const FileSystem& files, Language language);           // by the engine: replaces all texts
    void SetText(const std::string& tag, const std::wstring& text);  // tests

private:
    friend class PortableLocalization;
    struct TagHash {
        using is_transparent = void;
        size_t operator()(std::string_view tag) const { return std::hash<std::string_view>()(tag); }
    };

    std::wstring Format(std::string_view tag, std::span<const TextArgument> arguments) const;

    std::unordered_map<std::string, std::wstring, TagHash, std::equal_to<>> m_texts;
    std::string m_communityFile;
    std::unordered_map<std::string, std::vector<std::wstring>, PathHash, PathEqual> m_communityTexts;  // by owner
    Language m_language = Language::English;
    bool m_logsMissingTexts = false;
};

// The numbered texts of one quest or conversation, owned by it.
class PortableLocalization {
public:
    // What players have translated, else the block.
    bool Load(BinaryReader& reader, const std::string& ownerName);
    // The block at the end of its file, in this language or else the first one there; false: damaged.
    bool Read(BinaryReader& reader, Language language);
    // From the file that players translate, as the localization manager has read it; false: no texts of that owner.
    bool Read(const std::string& communityFile, const std::string& ownerName);

    const std::wstring& GetText(int number) const;  // empty for -1 and past the end

private:
    std::vector<std::wstring> m_texts;
};

}  // namespace GAME
