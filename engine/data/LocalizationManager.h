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

// An argument for a placeholder in a text: a number, a wide string that is used as is, or a narrow string, which is a
// tag and is localized first. Valid only during the call it is passed to.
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
// may use it. Everything is returned by value. An unknown tag gives itself, an empty tag the empty text.
class LocalizationManager {
public:
    static LocalizationManager& Instance();

    // Arguments fill %d, %i, %u, %f, %.1f, %+d, %s in order, each formatted according to its own type; %% is a percent
    // sign. Placeholders without an argument stay empty; surplus arguments are dropped.
    template <class... Args>
    std::wstring Localize(std::string_view tag, const Args&... args) const {
        return Format(tag, std::initializer_list<TextArgument>{args...});
    }
    template <class... Args>
    std::wstring LocalizeStripColorTags(std::string_view tag, const Args&... args) const {
        return LocalizerFormatStrip(Localize(tag, args...));
    }
    std::wstring LocalizeWithoutParams(std::string_view tag) const;     // leaves placeholders as they are
    std::wstring LocalizerFormatStrip(const std::wstring& text) const;  // without colour codes; ^n and ^N stay

    // Picks one form from a text that has both, such as "[ms]Warlock[fs]Witch". Other texts are returned unchanged.
    std::wstring GenderizeText(bool male, const std::wstring& text, bool = false) const;
    const std::vector<std::wstring>& GetSentenceSeperators() const;  // what ends a sentence

    const std::string& GetCommunityLocalizationFile() const { return m_communityFile; }  // "" unless a host sets one
    void SetCommunityLocalizationFile(const std::string& path);                          // also reads the file
    // For text authors: logs each tag without a text once, at kLogInvalid. Off by default.
    void SetLogMissingTexts(bool on) { m_logsMissingTexts = on; }
    Language GetLanguage() const { return m_language; }

    std::wstring ToWChar(const std::string& utf8) const;
    std::string ToChar(const std::wstring& text, size_t maxBytes = SIZE_MAX) const;  // never cuts inside a character

    void Load(const FileSystem& files, Language language);           // called by the engine: replaces all texts
    void SetText(const std::string& tag, const std::wstring& text);  // for tests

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
    // Takes the texts from the community localization file if it has them, otherwise from the reader.
    bool Load(BinaryReader& reader, const std::string& ownerName);
    // Reads the text block at the end of the owner's file, in this language or else the first one present. False if the
    // block is damaged.
    bool Read(BinaryReader& reader, Language language);
    // Takes the texts from the community file that the localization manager has read. False if it has none for this
    // owner.
    bool Read(const std::string& communityFile, const std::string& ownerName);

    const std::wstring& GetText(int number) const;  // empty for -1 and past the end

private:
    std::vector<std::wstring> m_texts;
};

}  // namespace GAME
