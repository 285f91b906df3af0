#pragma once

#include <array>
#include <string>

namespace GAME {

class CheckedReader;
class CheckedWriter;
class Player;

// The interface settings that the host stores in a character's save. The game only carries them.
struct PlayerSave_UISetting {
    struct Entry {
        std::string first, second;
        bool flag = false;
    };

    void WriteProperties(CheckedWriter&) const;
    void ReadProperties(CheckedReader&);

    bool firstFlag = false;
    unsigned value = 0;
    std::array<Entry, 5> entries{{{.flag = true}}};
    bool lastFlag = false;
};

// Reads and writes a character's save, block by block. Saves are untrusted: reading always terminates, and invalid
// values never reach the player.
class PlayerSave {
public:
    PlayerSave() = delete;

    static void Write(const Player&, CheckedWriter&);
    static bool Read(Player&, CheckedReader&);  // false: damaged, or of another version

private:
    // A block, the file versions that have it, and the version of its contents that is written.
    struct Block {
        uint32_t id;
        uint32_t version;
        void (*write)(const Player&, CheckedWriter&);  // null: only older files have it
        void (*read)(Player&, CheckedReader&, uint32_t version);
        uint32_t firstFileVersion = 0, lastFileVersion = ~0u;
    };
    static const Block kBlocks[];

    static void WriteFlags(const Player&, CheckedWriter&);
    static void ReadFlags(Player&, CheckedReader&, uint32_t version);
    static void WriteProgress(const Player&, CheckedWriter&);
    static void ReadProgress(Player&, CheckedReader&, uint32_t version);
    static void WriteItems(const Player&, CheckedWriter&);
    static void ReadItems(Player&, CheckedReader&, uint32_t version);
    static void WriteStash(const Player&, CheckedWriter&);
    static void ReadStash(Player&, CheckedReader&, uint32_t version);
    template <auto VisitPlaces>
    static void WritePlaces(const Player&, CheckedWriter&);
    template <auto VisitPlaces>
    static void ReadPlaces(Player&, CheckedReader&, uint32_t version);
    static void WriteSkills(const Player&, CheckedWriter&);
    static void ReadSkills(Player&, CheckedReader&, uint32_t version);
    static void WriteLore(const Player&, CheckedWriter&);
    static void ReadLore(Player&, CheckedReader&, uint32_t version);
    static void WriteFactions(const Player&, CheckedWriter&);
    static void ReadFactions(Player&, CheckedReader&, uint32_t version);
    static void WriteInterface(const Player&, CheckedWriter&);
    static void ReadInterface(Player&, CheckedReader&, uint32_t version);
    static void WriteTutorial(const Player&, CheckedWriter&);
    static void ReadTutorial(Player&, CheckedReader&, uint32_t version);
    static void WriteStatistics(const Player&, CheckedWriter&);
    static void ReadStatistics(Player&, CheckedReader&, uint32_t version);

    // Only older files have this block; conversations are now in the player's quest files.
    static void ReadConversations(Player&, CheckedReader&, uint32_t version);
    static void ReadTokens(Player&, CheckedReader&, uint32_t version);
    static void ReadQuests(Player&, CheckedReader&, uint32_t version);
};

}  // namespace GAME
