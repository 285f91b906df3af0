/*
 * Writes a running account of the game to a stream. Notices, skills and levels are polled in
 * Update, while deaths and quests arrive through the registered event handlers. Both ways build a
 * sentence with Tell, which hands it to Print to be stamped with the time and wrapped. The
 * remembered second, level, skills and tasks carry over from call to call and keep news from being
 * told twice.
 */
#include "host/ui/Narrator.h"

#include <cctype>
#include <cstdio>
#include <iomanip>

#include "engine/core/Engine.h"
#include "engine/core/Singleton.h"
#include "engine/graphics/Cue.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameText.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/quests/Quest2.h"
#include "game/quests/Quest2Repository.h"
#include "game/quests/Quest2Task.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "host/hero/Sight.h"
#include "host/ui/Words.h"

namespace GAME::sample {

constexpr size_t kPageWidth = 112;  // beside the margin, which shows the time

// The quest must be in the repository, since the result is dereferenced at once.
static const Quest2& GetQuest(unsigned id) { return *Singleton<Quest2Repository>::Get()->GetQuest(id); }

Narrator::Narrator(std::ostream& out) : m_out(out) {
    m_death.Register();
    m_questStarted.Register();
    m_questUpdated.Register();
    m_questRewards.Register();
}

// --- The page --------------------------------------------------------------------------------------------------------

void Narrator::BeginScene(const std::string& title) {
    m_out << "\n== " << title << " ==" << std::endl;
    // No second equals -1, so the first sentence of a scene shows its time even if the clock
    // hasn't moved since the last one.
    m_lastSecond = -1;
}

void Narrator::Print(std::string sentence) {
    // Whole seconds: a game time of 125400 gives 125, which the margin shows as 2:05.
    const int second = gEngine->GetGameTime() / 1000;
    char margin[20] = "";
    if (std::exchange(m_lastSecond, second) != second)
        std::snprintf(margin, sizeof margin, "%d:%02d", second / 60, second % 60);

    // The cast matters for text beyond ASCII: toupper is undefined for the negative values that a
    // plain char can have.
    sentence[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(sentence[0])));
    // Only the first line bears the time. The margin is emptied after it, and setw still indents
    // the lines that follow.
    for (std::string_view rest = sentence; !rest.empty(); margin[0] = 0) {
        // Breaks at the last space at or before index 112, so a line has at most 112 characters.
        // If there is no such space, rfind gives npos, which the outer min cuts down to the
        // length, and the whole rest goes out on one line.
        const size_t end = std::min(rest.size() > kPageWidth ? rest.rfind(' ', kPageWidth) : rest.size(), rest.size());
        m_out << std::setw(5) << margin << "  " << rest.substr(0, end) << std::endl;
        // Drops the space at the break as well. The min keeps the last line, which has no space
        // after it, from removing more than there is.
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
}

void Narrator::ShowTooltip(Item* item) {
    if (!item) return;
    std::vector<GameTextLine> lines;
    item->GetUIDisplayText(gGameEngine->GetMainPlayer(), lines);
    const std::string emptyRow = "  |";
    std::string row = emptyRow;
    for (const GameTextLine& line : lines) {
        const std::string text = Plain(line.text);
        if (text.empty()) continue;
        // The 3 counts the space before the text and the two characters after it. A row of 100
        // takes a text of 9, which makes 112, but a text of 10 starts a new row.
        if (row.size() + text.size() + 3 > kPageWidth) Print(std::exchange(row, emptyRow));
        row += " " + text + " |";
    }
    Print(row);
}

// --- Polling after each frame ----------------------------------------------------------------------------------------

void Narrator::Update() {
    // Comes before the check for a player, so notices are told even while there is none.
    TellNotices();
    const Player* player = gGameEngine->GetMainPlayer();
    if (!player) return;
    for (const Character* character : FindAll<Character>(kSightRange)) TellNewSkills(*character);
    TellNewLevel(*player);
}

void Narrator::TellNotices() {
    for (const UINotification& notice : gGameEngine->GetUINotifications()) Tell("* ", Plain(notice.text));
    // Cleared once told, which also lets OnQuestUpdated tell them early without Update repeating
    // them.
    gGameEngine->ClearUINotifications();

    for (const CinematicText& banner : gEngine->GetCinematicTexts())
        Tell("* ", Plain(banner.title), ": ", Plain(banner.text));
    gEngine->ClearCinematicTexts();
}

void Narrator::TellNewSkills(const Character& character) {
    const SkillManager& skills = character.GetSkillManager();
    for (const Skill* skill : skills.GetSkillList()) {
        const std::string& record = skill->GetObjectName();
        if (skills.IsDefaultSkill(skill->GetObjectId()) || character.GetPlayStats().GetSkillUses(record) == 0) continue;
        // The set holds the skill's record alone. When several characters use the same skill, only
        // the first one noticed is named.
        if (m_toldSkills.insert(record).second)
            Tell(Mention(character), " uses ", NameOf(*skill), ". ", TextOf(skill->GetBaseDescriptionTag()));
    }
}

void Narrator::TellNewLevel(const Player& player) {
    // A level of 0 means that none has been seen yet. Going from 0 to 5 only records the level, 5
    // to 6 is told, and a jump from 5 to 7 makes one sentence.
    const unsigned before = std::exchange(m_level, player.GetCharLevel());
    if (before != 0 && m_level > before)
        Tell("With ", player.GetExperiencePoints(), " experience ", NameOf(player), " reaches level ", m_level, ".");
}

// --- Events ----------------------------------------------------------------------------------------------------------

// A victim that bleeds to death may have outlived its killer.
void Narrator::OnDeath(const GameEvent_CreatureDeath& event) {
    const auto* victim = ObjectManager::GetObject<Character>(event.deadId);
    if (!victim || (DynamicCast<Pet>(victim) && victim->GetCurrentLife() > 0)) return;  // the pet has only expired
    const auto* killer = ObjectManager::GetObject<Character>(event.killerId);
    // A killer that is gone or dead isn't named, and the victim merely falls.
    if (killer && killer->IsAlive()) {
        Tell(Mention(*killer), " kills ", Mention(*victim), ".");
    } else {
        Tell(Mention(*victim), " falls.");
    }
}

void Narrator::OnQuestStarted(const GameEvent_QuestStarted& event) {
    const Quest2& quest = GetQuest(event.questId);
    // Marks the first task as told even when the event asks for no notice, so a later update for
    // it stays silent.
    m_toldTasks.emplace(event.questId, event.taskUid);
    if (event.notify)
        Tell("* New quest, \"", Plain(quest.GetName()),
             "\": ", Plain(quest.GetTaskByUid(event.taskUid)->GetDescription()));
}

void Narrator::OnQuestUpdated(const GameEvent_QuestUpdated& event) {
    // The task is recorded before notify is looked at, so a silent update counts as told too.
    if (!m_toldTasks.emplace(event.questId, event.taskUid).second || !event.notify) return;
    TellNotices();  // first the notice of the objective that caused this
    Tell("* Next: ", Plain(GetQuest(event.questId).GetTaskByUid(event.taskUid)->GetDescription()));
}

void Narrator::OnQuestRewards(const GameEvent_QuestRewards& event) {
    const Quest2& quest = GetQuest(event.questId);
    std::vector<std::string> rewards;
    // The set drops repeated tasks, so that no reward is listed twice: 7, 3, 7 becomes 3, 7.
    for (const unsigned uid : std::set(event.taskUids.begin(), event.taskUids.end())) {
        const Quest2Task& task = *quest.GetTaskByUid(uid);
        for (const auto* events : {&task.GetStartEvents(), &task.GetCompletionEvents()}) {
            for (const auto& event : *events)
                if (event->HasNewReward()) rewards.push_back(Plain(event->GetText()));
        }
    }
    if (!rewards.empty()) Tell("* Reward for \"", Plain(quest.GetName()), "\": ", List(rewards), ".");
}

}  // namespace GAME::sample
