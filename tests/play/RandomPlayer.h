#pragma once

#include <map>
#include <optional>
#include <set>
#include <sstream>
#include <string>
#include <vector>

#include "engine/events/EventManager.h"
#include "engine/geometry/WorldPosition.h"
#include "game/foundation/GameEvents.h"
#include "host/Machine.h"
#include "host/scenes/Portrait.h"
#include "host/ui/Interface.h"
#include "host/ui/Narrator.h"
#include "tests/play/Chance.h"
#include "tests/play/Company.h"
#include "tests/play/Journal.h"

namespace GAME {
class Character;
class Item;
class Monster;
class Player;
class Skill;
struct GameTextLine;
}  // namespace GAME

namespace GAME::play {

// Plays a whole game as a human would, by chance, and asks now and then whether everything still works. What it can do
// is the table in `Actions.cpp`, and what must hold is the list in `Invariants.cpp`.
class RandomPlayer {
public:
    // Without a company it plays alone.
    RandomPlayer(unsigned seed, const std::string& dataFolder, const std::string& userFolder, Journal&,
                 Company* company, int seat);

    void PlayAlone();
    void PlayTogether();
    void LoadLastSave();

private:
    struct Action {
        const char* name;
        unsigned weight;
        std::string (RandomPlayer::*run)();  // tells what was done; empty: there was nothing to do it with
    };
    static const std::vector<Action> kActions, kWindowActions, kDealings;

    // What must hold. A check may play on for as long as it needs, and tells what is wrong; empty: nothing.
    struct Invariant {
        const char* name;
        std::string (RandomPlayer::*check)();
    };
    static const std::vector<Invariant> kInvariants;       // in peace
    static const std::vector<Invariant> kInvariantsAlone;  // after a fight, while the foes live

    // --- The game ----------------------------------------------------------------------------------------------------
    using Belongings = std::map<std::string, int>;  // by record, with the gold

    class NotingInterface : public sample::Interface {
    public:
        explicit NotingInterface(RandomPlayer& player) : Interface(player.m_story), m_player(player) {}
        void SaveGame() override;

    private:
        RandomPlayer& m_player;
    };
    void StartInterface();
    bool Begin(const std::string& worldFile);
    void NoteSave(const Belongings&);  // what it should hold
    Belongings ReadNote() const;       // empty: there is no save
    void CompareWithLastSave();
    void CheckSaveIsRecent();
    Belongings GetChangesSince(const Belongings&) const;
    Belongings CountBelongings() const;
    static void Count(const Item&, Belongings&);
    void Act();
    void DoOneOf(const std::vector<Action>&);
    void End();
    void Frame(int elapsedMs);
    void Wait(int ms);        // in frames of this machine's speed
    void WaitCalmly(int ms);  // in frames of 50 ms
    template <class Condition>
    bool WaitUntil(int ms, Condition isMet) {
        for (; ms > 0 && !IsLate() && !isMet(); ms -= kCalmFrameMs) Frame(kCalmFrameMs);
        return isMet();
    }

    // With others
    bool IsAuthority() const { return !m_company || m_seat == 0; }
    bool HasPlayer() const;
    bool HasLostServer() const;                                         // it is killed in this round
    bool IsLate() const { return m_company && m_frame >= m_deadline; }  // something else is due
    void PlayUntil(int frame);
    void PlayRound(const Company::Round&);
    void RestTogether();
    static void LetPlayersFight(bool on);
    void ReceiveGuests();
    void Visit();
    void ShowView();
    using Differences = std::map<std::pair<unsigned, std::string>, std::string>;  // the details, by character and kind
    Differences CompareViews(bool inPeace);
    void TradeInPeace();
    void GatherInParty();
    Belongings CountTogether(std::set<int>& seats);
    void ShowHoldings();
    bool IsInOrder();  // false: something has failed, so this game can't tell anything more
    bool CheckAllInPeace();
    void Check(const Invariant&);
    void Fail(const std::string& invariant, const std::string& what, const std::string& details = "");
    void HearLog(int level, std::string_view text);

    // --- What the player does ----------------------------------------------------------------------------------------
    std::string Walk();
    std::string Attack();
    std::string AttackWhereItStands();
    std::string ClickSecondButton();
    std::string Steer();
    std::string FillBar();
    std::string PressKey();
    std::string Break();
    std::string HoldButton();
    std::string Cast();
    std::string UseThing();
    std::string TurnKey();
    std::string WaitForHour();
    std::string Talk();
    std::string TakeOnErrand();
    bool WaitForService();
    std::string VisitServant();
    std::string RestoreShrine();
    std::string OpenRiftgate();
    std::string CommandPet();
    std::string PickUpLoot();
    std::string Drop();
    std::string TakeOntoCursor();
    std::string PutFromCursor();
    std::string Stash();
    std::string SetIntoEquipment();
    std::string Wear();
    std::string SwapWeaponSets();
    std::string Drink();
    std::string Trade();
    void CheckPrice(const std::string& deal, const std::vector<GameTextLine>& shown, unsigned goldBefore);
    std::string Craft();
    std::string AskEnchanter();
    std::string TidyBags();
    std::string ReadTooltip();
    std::string Learn();
    std::string Unlearn();
    std::string BindDevotionSkill();
    std::string Train();
    std::string Teleport();
    std::string MeetFoes();
    std::string FindItem();
    std::string Give(const std::string& record);  // the same
    std::string Die();
    std::string Save();
    std::string CloseWindows();
    void RepeatClick(int elapsedMs);
    unsigned PickOtherPlayer();  // 0: there is none
    std::string InviteToParty();
    std::string LeaveParty();
    std::string TradeWithPlayer();

    // --- What must hold ----------------------------------------------------------------------------------------------
    std::string CheckFoesAttack();
    bool StandStill();  // false: it lies dead for too long
    std::string CheckPlayerIsFree();
    std::string CheckPlayerWalks();
    std::string CheckPlayerCasts();
    std::string CheckSkill(const Skill&);
    std::string CheckPayment(const Skill&, float cost);
    std::string CheckPetsFollow();
    std::string CheckPetsAreAsGoodAsNew();
    std::string CheckTotals();
    std::string CheckEquipmentRests();
    std::string CheckQuestsPayOnce();
    std::string CheckGraveGivesBack();
    std::string CheckWorldComesBack();
    std::string CompareThings(const std::map<std::string, std::string>& before);
    void NoteMortals();
    std::string CheckMortalsDie();
    std::string CheckBuffsEnd();
    bool StrikeBeast();
    std::string CheckBlowIsAsTold();
    std::string CheckItemsCast();
    std::string CheckMonstersGoHome();
    std::string CheckGuardsMakeTheirRounds();
    bool TravelTo(const Vec3& place);  // in the world
    std::string CheckItemsAreInOnePlace();

    void MakePeace();    // kills all foes that can die
    void PlaceBeasts();  // one for each player to practise on
    void TakeBeastsAway();
    static std::vector<Player*> GetPlayers();  // of all machines
    static Monster* Place(const std::string& record, const Entity& near, float distance);
    bool OrderSkill(const Skill&, const Entity* target);  // null: the ground at the player's feet
    std::vector<Skill*> GetSkills() const;                // that the player can cast
    std::string DescribePlayer() const;

    static constexpr int kCalmFrameMs = 50;

    Journal& m_journal;
    Chance m_chance;
    std::set<std::string> m_heardLines;  // the engine logs to its end
    std::ostringstream m_told;
    sample::Machine m_machine;
    sample::Narrator m_story{m_told};
    std::optional<NotingInterface> m_ui;  // a new one for each game
    Company* m_company;
    int m_seat;
    int m_frame = 0, m_roundStart = 0, m_deadline = 0;
    std::optional<Company::Round> m_round;
    bool m_isCalm = false;
    int m_frameMs = 16;
    int m_holdMs = 0;  // for how long the mouse button stays down
    unsigned m_heldTarget = 0;
    WorldVec3 m_heldPlace;
    std::vector<unsigned> m_beasts;
    std::map<unsigned, int> m_deaths;  // when each monster with a lifetime dies at the latest
    std::string m_details;             // of what the running check has found; empty: the player's state
    bool m_hasFailed = false, m_isQuiet = false;
    bool m_hasHourChanged = false;  // since the last look at the world
    Belongings m_saved;
    int m_savedAt = 0;                           // or when nothing had changed since
    std::string m_noteFile;                      // beside the saves, because the process may be killed
    std::optional<sample::Portrait> m_portrait;  // as the last game ended quietly
};

struct DeathCounter {
    std::map<std::string, size_t> counts;  // by record
    EventHandler<DeathCounter, GameEvent_CreatureDeath> handler{this, &DeathCounter::Note};

    DeathCounter() { handler.Register(); }
    void Note(const GameEvent_CreatureDeath& event) { ++counts[event.objectName]; }
};

constexpr char kBeast[] = "play/dummy.dbr";  // to practise on

std::string DescribeState(const Character&);
bool IsHeld(const Character&);  // it can't walk
bool CanWalkTo(const Character& walker, const WorldVec3& place, float longest);

// What a newcomer's machine is told of a door, a chest, a shrine or a barrel. Empty: it is none of these.
std::string DescribeThing(const Entity&);

// A whole character's career. What is left of the game when it returns is a failure, too.
void PlayGame(unsigned seed, const std::string& dataFolder, const std::string& userFolder, Journal&,
              Company* company = nullptr, int seat = 0);

// Whether the character's file holds what it had, however its game ended.
void LoadLastSave(const std::string& dataFolder, const std::string& userFolder, Journal&, int seat);

}  // namespace GAME::play
