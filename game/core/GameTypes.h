#pragma once

#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"
#include "engine/objects/UniqueId.h"

// Small structs and enums of the game core that are used in signatures throughout the library.

namespace GAME {

// Aggregate values over all players in the game; formulas refer to them by name.
struct PlayerInfo {
    unsigned averagePlayerLevel = 0;
    unsigned minPlayerLevel = 0;
    unsigned maxPlayerLevel = 0;
    unsigned numberOfPlayers = 0;
    unsigned gameDifficulty = 0;

    void Clear() { *this = PlayerInfo(); }
    bool ResolveEquationVariable(const char* name, float& value) const;  // false for an unknown name
};

enum class LootMode : int { Shared = 0, Instanced = 1 };

// How a teleport looks to other players: as a teleporter's effect, or as a passage to a distant place.
enum class TeleportEffect : int { None = 0, Teleporter = 1, Passage = 2 };

enum class ItemClassification : int {
    Common = 0,
    Magical = 1,
    Rare = 2,
    Epic = 3,
    Legendary = 4,
    Broken = 5,
    Potion = 6,
    Gold = 7,
    Relic = 8,
    Quest = 9,
    Artifact = 10,
    ArtifactFormula = 11,
    Scroll = 12,
    Lore = 13,
    Enchantment = 14,
    FactionBooster = 15,
};
enum class MonsterClassification : int { Common = 0, Champion = 1, Hero = 2, Boss = 3, Quest = 4 };
enum class ChestClassification : int { Common = 0, Champion = 1, Hero = 2, Boss = 3, Quest = 4 };

enum class DialogType : int { Message = 0, YesNo = 1 };

// Identifies the code that opened a dialog and will collect its answer.
enum class InterestedParty : int {
    Travel = 0,
    MarketMessage = 1,
    ItemOnItem = 2,
    TradeInvitation = 3,
    BanQuestion = 4,
    PartyInvitation = 6,
    LastPortal = 7,
    HardcoreGameOver = 8,
    RemoteMessage = 12,
    DestroyItem = 21,
    FactionBooster = 24,
    DevotionReset = 26,
};

struct YesNoResponse {
    bool found = false;
    InterestedParty party = InterestedParty::Travel;
    unsigned char answer = 0;  // 1 yes, 0 no
};

struct PartyRequestResponse {
    unsigned playerId = 0;
    bool accepted = false;
};

// A notice for the host to show on the player's screen.
struct UINotification {
    enum Type : int { kNotice = 0 };
    Type type = kNotice;
    std::wstring text;
};

// What a challenge adds to the numbers of monsters that spawn; one row per step of the difficulty ramp.
struct GameAdjustment {
    struct Row {
        int spawnMin = 0, spawnMax = 0, championMin = 0, championMax = 0;
    };
    const Row& GetRow(unsigned ramp) const { return rows[ramp < rows.size() ? ramp : 0]; }

    std::vector<Row> rows{1};  // never empty
};

struct Gravestone {
    unsigned id = 0;
    unsigned owner = 0;
    WorldCoords coords;
};

// A player's personal riftgate.
struct TeleportInfo {
    unsigned portalId = 0;
    unsigned owner = 0;
    WorldCoords coords;
    std::string areaTag;
};

// Facts that the tutorial's conditions check, set by the code where they occur.
struct TutorialProgress {
    unsigned itemsGiven = 0;
    bool potionPickedUp = false;
    bool potionUsed = false;
    bool scrollUsed = false;
    bool hotSlotsChanged = false;
    unsigned unspentSkillPoints = 0;
    unsigned unspentMasteryPoints = 0;
    unsigned mainPlayerDeaths = 0;
    UniqueId lastLearnedTeleporter;
};

}  // namespace GAME
