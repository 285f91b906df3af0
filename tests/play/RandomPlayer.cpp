/*
 * Plays the game with random actions and checks that its invariants hold. Act picks an action by
 * weight and Wait runs the frames, each of which advances the machine, the story and the interface
 * in that order. A player alone plays a chain of games: End notes the belongings and, after a
 * quiet end, a portrait, and the next Begin compares the loaded character with both. Faults found
 * by checks go through Fail, which sets m_hasFailed and so ends the game early; what the log tells
 * goes straight to the journal.
 */
#include "tests/play/RandomPlayer.h"

#include <algorithm>
#include <fstream>
#include <limits>
#include <regex>

#include "engine/core/Clock.h"
#include "engine/core/Engine.h"
#include "engine/core/Random.h"
#include "engine/core/Singleton.h"
#include "game/core/DialogManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/hotslots/HotSlotOption.h"
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/quests/Quest2Repository.h"
#include "game/skills/Skill.h"
#include "game/skills/buffs/Skill_BuffRadius.h"
#include "game/skills/buffs/SwitchedBuffSelf.h"
#include "game/skills/manager/SkillManager.h"
#include "host/CharacterFile.h"
#include "host/hero/Input.h"
#include "host/ui/Words.h"
#include "tests/play/PlayData.h"

namespace GAME::play {

using namespace sample;

// Loot has its own thread only in the build that watches for data races: such games can't be repeated.
#ifdef __SANITIZE_THREAD__
constexpr bool kHasWorkerThread = true;
#else
constexpr bool kHasWorkerThread = false;
#endif

// The log listener keeps a pointer to this object, which therefore must not be moved or copied.
RandomPlayer::RandomPlayer(unsigned seed, const std::string& dataFolder, const std::string& userFolder,
                           Journal& journal, Company* company, int seat)
    : m_journal(journal),
      m_chance(seed),
      m_machine({.dataFolder = dataFolder,
                 .userFolder = userFolder,
                 .workerThread = kHasWorkerThread,
                 .seed = seed,
                 .logListener = [this](int level, std::string_view text) { HearLog(level, text); }}),
      m_company(company),
      m_seat(seat),
      m_noteFile(userFolder + "/belongings") {
    // Has to wait until the machine is made, as the record comes from its data folder.
    gEngine->GetGameInfo()->SetDifficulty(ObjectManager::GetLoadTable("play/game.dbr").GetInt("difficulty"));
    if (company) LetPlayersFight(true);
}

// --- A character's career --------------------------------------------------------------------------------------------

// Games follow each other, each from the save of the last one. Every other game ends at an awkward moment.
void RandomPlayer::PlayAlone() {
    constexpr int kGames = 4, kSpells = 3;
    for (int game = 0; game < kGames; ++game) {
        if (!Begin(kWorldFile)) return Fail("the character loads", "no player", "");
        for (int spell = 0; spell < kSpells && !m_hasFailed; ++spell) {
            // Pick gives less than its argument, so this makes 20 to 99 actions.
            for (unsigned left = 20 + m_chance.Pick(80); left > 0; --left) Act();
            // True in the last spell of games 0 and 2. IsInOrder is then skipped, and End takes no
            // portrait.
            const bool endsAwkwardly = spell == kSpells - 1 && game % 2 == 0;
            m_isQuiet = !endsAwkwardly && IsInOrder();
            if (!m_isQuiet) break;
        }
        End();
    }
}

void RandomPlayer::StartInterface() {
    m_ui.reset();
    m_ui.emplace(*this);
}

// The note is compared before the belongings can change, then m_saved becomes the new baseline.
// The portrait waits until the effects of worn items have settled.
bool RandomPlayer::Begin(const std::string& worldFile) {
    constexpr const wchar_t* kNames[] = {L"Anna", L"Britta", L"Cordula"};
    if (!m_company) StartInterface();
    if (!m_machine.LoadWorld(worldFile)) return false;
    // The seat is an index here, so it must be 0, 1 or 2.
    const wchar_t* name = kNames[m_seat];
    // A missing or empty note means that there is no save, and a new character is made.
    const bool isSaved = !ReadNote().empty();
    Player* player = isSaved ? LoadCharacter(name) : CreateCharacter(name);
    if (!player) return false;
    m_machine.BeginGame(player, /*spawnPoint=*/m_seat);
    m_journal.NoteAction(isSaved ? "the character is loaded" : "a character is made");
    m_hasFailed = false;
    m_deaths.clear();
    m_holdMs = 0;
    if (isSaved) CompareWithLastSave();
    m_saved = CountBelongings();
    m_savedAt = GetGameTime();
    WaitCalmly(2000);  // a ring that takes the strength which it needs is tried twice
    if (m_portrait) Portrait(GetPlayer()).IsSameAs(*m_portrait);  // which logs each difference
    // Without a new portrait from a quiet end, the next Begin skips that comparison.
    m_portrait.reset();
    return true;
}

void RandomPlayer::LoadLastSave() {
    if (ReadNote().empty()) return;
    if (!Begin(kWorldFile)) return Fail("the character loads", "no player");
    End();
}

void RandomPlayer::NotingInterface::SaveGame() {
    Interface::SaveGame();
    if (m_player.HasPlayer()) m_player.NoteSave(m_player.CountBelongings());
}

// Writes a name and a count on each line. ReadNote splits at white space, so a name must not
// contain any.
void RandomPlayer::NoteSave(const Belongings& belongings) {
    m_saved = belongings;
    m_savedAt = GetGameTime();
    std::ofstream file(m_noteFile);
    for (const auto& [item, count] : belongings) file << item << ' ' << count << '\n';
}

RandomPlayer::Belongings RandomPlayer::ReadNote() const {
    Belongings belongings;
    std::ifstream file(m_noteFile);
    for (std::string item; file >> item;) file >> belongings[item];
    return belongings;
}

// With 3 noted and 1 loaded the change is -2, which is missing; a surplus counts as doubled.
void RandomPlayer::CompareWithLastSave() {
    for (const auto& [item, change] : GetChangesSince(ReadNote()))
        Fail("a save keeps everything", item + (change < 0 ? " is missing" : " is doubled"), std::to_string(change));
}

// A crash costs what has changed in the last minute at most.
void RandomPlayer::CheckSaveIsRecent() {
    constexpr int kMostUnsavedMs = 62'000;
    const Belongings changes = GetChangesSince(m_saved);
    // While nothing is unsaved this time moves along, so the minute starts with the first change.
    if (changes.empty()) m_savedAt = GetGameTime();
    if (GetGameTimeSince(m_savedAt) <= kMostUnsavedMs) return;
    // Starts the time anew, or the same change would be reported in each frame.
    m_savedAt = GetGameTime();
    Fail("changes are saved within a minute", changes.begin()->first, std::to_string(changes.begin()->second));
}

// Gives now minus before. For an item missing from the new count, operator[] adds a 0, so the loss
// shows as a negative number.
RandomPlayer::Belongings RandomPlayer::GetChangesSince(const Belongings& before) const {
    Belongings changes = CountBelongings();
    for (const auto& [item, count] : before) changes[item] -= count;
    std::erase_if(changes, [](const auto& entry) { return entry.second == 0; });
    return changes;
}

void RandomPlayer::End() {
    // Each active buff of an item accounts for one entry that may remain.
    const auto hasNoBuff = [] {  // saves keep none, but items switch their own on again
        const SkillManager& skills = GetPlayer().GetSkillManager();
        const auto isGivingBuff = [](const Skill* skill) {
            return skill->GetActiveState().active && DynamicCast<Skill_BuffRadius>(skill);
        };
        return skills.GetBuffSkill().size() <=
               static_cast<size_t>(std::ranges::count_if(skills.GetItemSkillList(), isGivingBuff));
    };
    const auto isDispelled = [](const Skill* skill) {  // until it is worn anew, as by a load
        return skill->IsItemSkillAuto() && dynamic_cast<const SwitchedBuffSelf*>(skill) &&
               !skill->GetActiveState().active;
    };
    const auto holdsUnwornSkill = [] {  // in whose place a load puts the plain attack onto a mouse button
        const PlayerHotSlotCtrl& bar = GetPlayer().GetPlayerHotSlotCtrl();
        for (unsigned slot = 0; slot < PlayerHotSlotCtrl::kNumSlots; ++slot) {
            const HotSlotOption* option = bar.GetHotSlotOption(slot);
            if (option && option->Validate() == HotSlotOption::ValidationResult::Rebind) return true;
        }
        return false;
    };
    // A portrait makes sense if a load restores the same state, which each of these conditions
    // would spoil. After an awkward end, && skips the wait of up to 10 seconds.
    const bool isAtRest = m_isQuiet && WaitUntil(10'000, hasNoBuff) && !holdsUnwornSkill() &&
                          std::ranges::none_of(GetPlayer().GetSkillManager().GetItemSkillList(), isDispelled);
    if (isAtRest) WaitCalmly(600);                                // what needed the strength of the last buff comes off
    for (int frame = 0; frame < 3; ++frame) Frame(kCalmFrameMs);  // the commands of the last action run
    Singleton<Quest2Repository>::Get()->Update(std::numeric_limits<int>::max());  // as before each save; it may pay
    // Must be counted while the player still exists, although the note is written after EndGame.
    const Belongings belongings = CountBelongings();
    if (isAtRest) m_portrait.emplace(GetPlayer());
    m_journal.NoteAction("the game ends");
    m_ui->CloseWindows();
    m_machine.EndGame();
    NoteSave(belongings);
}

void RandomPlayer::Frame(int elapsedMs) {
    if (m_company) {
        // In a company the argument is replaced, so all callers' frame times count for a lone
        // player alone.
        elapsedMs = m_isCalm ? kCalmFrameMs : m_company->DrawFrameTime();
        ReceiveGuests();
        ++m_frame;
    }
    RepeatClick(elapsedMs);
    m_machine.Frame(elapsedMs);
    m_story.Update();
    m_told.str("");
    m_ui->Update();
    m_journal.NoteFrame(elapsedMs);
    if (HasPlayer()) CheckSaveIsRecent();
}

void RandomPlayer::Wait(int ms) {
    // Now and then the machine gets slower or faster, and any frame may take long.
    constexpr int kFrameTimes[] = {1, 7, 16, 16, 33, 33, 50, 100, 200};
    if (m_chance.Is(5)) m_frameMs = m_chance.From(kFrameTimes);
    while (ms > 0 && !IsLate()) {
        // A single long frame leaves m_frameMs as it is.
        const int frameMs = m_chance.Is(2) ? m_chance.Time(m_frameMs, 500) : m_frameMs;
        Frame(frameMs);
        // The last frame runs in full: a wait of 20 ms in frames of 16 takes 32.
        ms -= frameMs;
    }
}

void RandomPlayer::WaitCalmly(int ms) {
    WaitUntil(ms, [] { return false; });
}

void RandomPlayer::Act() {
    DoOneOf(kActions);
    Wait(m_chance.Time(1, 4000));
    // The player may be gone after the wait, and the checks below need one.
    if (!HasPlayer()) return;
    if (!m_company) NoteMortals();
    const std::string fault = CheckItemsAreInOnePlace();
    if (!fault.empty() && !m_hasFailed) Fail("every item is in one place", fault);
}

// With weights 5, 3 and 2, a roll of 6 passes the first action, leaving 1, and stops at the
// second. The roll is below the total, so the search ends within the list; the weights must not
// add up to 0.
void RandomPlayer::DoOneOf(const std::vector<Action>& actions) {
    unsigned total = 0;
    for (const Action& action : actions) total += action.weight;
    unsigned roll = m_chance.Pick(total);
    const Action* action = actions.data();
    for (; roll >= action->weight; ++action) roll -= action->weight;
    // An empty text means that there is nothing to note.
    if (const std::string done = (this->*action->run)(); !done.empty())
        m_journal.NoteAction(action->name + (' ' + done));
    DialogManager& dialogs = *gGameEngine->GetDialogManager();
    if (dialogs.GetCurrentDialog() && m_chance.Is(50)) dialogs.Answer(m_chance.Is(50));
}

// --- What must hold --------------------------------------------------------------------------------------------------

bool RandomPlayer::IsInOrder() {
    constexpr int kLongestEffectMs = 10'000;
    m_journal.NoteAction("a quiet spell begins");
    // Checked before peace is made; CheckAllInPeace therefore starts with the second invariant.
    Check(kInvariants.front());
    if (m_hasFailed) return false;
    for (const Invariant& invariant : kInvariantsAlone) {
        Check(invariant);
        // These faults reach the journal but don't end the game.
        m_hasFailed = false;
    }
    MakePeace();
    PlaceBeasts();
    // Gives running effects time to end before the checks.
    WaitCalmly(kLongestEffectMs);
    const bool isInOrder = CheckAllInPeace();
    TakeBeastsAway();
    return isInOrder;
}

bool RandomPlayer::CheckAllInPeace() {
    for (size_t i = 1; i < kInvariants.size() && !m_hasFailed; ++i) Check(kInvariants[i]);
    return !m_hasFailed;
}

// A check returns its fault, or an empty text, and may fill m_details. Once time is up, faults are
// dropped, because waits then end early.
void RandomPlayer::Check(const Invariant& invariant) {
    m_details.clear();
    const std::string fault = (this->*invariant.check)();
    if (!fault.empty() && !IsLate()) Fail(invariant.name, fault, m_details.empty() ? DescribePlayer() : m_details);
}

void RandomPlayer::Fail(const std::string& invariant, const std::string& what, const std::string& details) {
    m_hasFailed = true;
    m_journal.Fail(invariant, what, details);
}

// Of a line that ends in: from "this" to "that".
static std::string DescribeDifference(const std::string& line) {
    constexpr size_t kShown = 80;
    // 7 and 6 are the lengths of the markers, so both positions point behind an opening quote. The
    // line must contain both markers.
    const size_t before = line.find(" from \"") + 7, after = line.find("\" to \"") + 6;
    const size_t same = static_cast<size_t>(std::mismatch(line.begin() + static_cast<long>(before), line.end(),
                                                          line.begin() + static_cast<long>(after), line.end())
                                                .first -
                                            line.begin()) -
                        before;
    // Starts 40 characters before the first difference: after 100 equal characters it skips 60,
    // after 30 none.
    const size_t start = same > kShown / 2 ? same - kShown / 2 : 0;
    return line.substr(before + start, kShown) + " -> " + line.substr(after + start, kShown);
}

// Not the game's fault: whoever a monster follows or fears may vanish, and a leader may take it far from home.
static bool IsOfMonstersLife(std::string_view text) {
    constexpr std::string_view kEnds[] = {
        "can't return home.", "is scared of an invalid enemy.", "FollowLeader Error - invalid Object ID.",
        "DefendLeader Error - invalid Object ID.", "Wander Error - invalid Object ID."};
    return std::ranges::any_of(kEnds, [text](std::string_view end) { return text.ends_with(end); });
}

// Lines that differ only in numbers and records have the same cause.
void RandomPlayer::HearLog(int level, std::string_view text) {
    if (level < kLogFailure || level > kLogScript || IsOfMonstersLife(text)) return;
    static const std::regex kRecord(R"([\w/]+\.dbr)"), kNumber(R"(-?\d+(\.\d+)?)");
    // Records are replaced first, since a # inside a path would keep the path from matching.
    // "play/ally.dbr lost 12.5" becomes "RECORD lost #".
    std::string line = std::regex_replace(std::regex_replace(std::string(text), kRecord, "RECORD"), kNumber, "#");
    if (!m_heardLines.insert(line).second) return;
    const size_t end = line.starts_with("The save has changed") ? line.find(" from ") : std::string::npos;
    if (end == std::string::npos) return m_journal.Fail("nothing is logged", line, text);
    // Uses the original text, as `line` has lost the numbers in which the two values may differ.
    m_journal.Fail("a save keeps everything", line.substr(0, end), DescribeDifference(std::string(text)));
}

void LoadLastSave(const std::string& dataFolder, const std::string& userFolder, Journal& journal, int seat) {
    SetMachineTime(0);
    RandomPlayer(/*seed=*/1, dataFolder, userFolder, journal, /*company=*/nullptr, seat).LoadLastSave();
}

void PlayGame(unsigned seed, const std::string& dataFolder, const std::string& userFolder, Journal& journal,
              Company* company, int seat) {
    // Both clocks are set before the player is built, so that games with the same seed start at
    // the same time.
    SetGameTime(0);
    SetMachineTime(0);  // from now on it advances with the frames
    RandomPlayer player(seed, dataFolder, userFolder, journal, company, seat);
    company ? player.PlayTogether() : player.PlayAlone();
    // The next roll shows whether two runs with the same seed have left the dice in the same
    // state.
    journal.NoteAction("ends, and would next roll " + std::to_string(GameRand()));
}

}  // namespace GAME::play
