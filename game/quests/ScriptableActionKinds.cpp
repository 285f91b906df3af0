/*
 * Carries out each kind of action that a quest or conversation can hold. Create finds the type in
 * kKinds and makes the matching object, whose Read then takes the body from the file in a fixed
 * order. Execute applies it to the main player, the game or the speaker, and Localize puts a
 * reward into words for display. Most state belongs to the single action, but the shuffled ranges
 * of random values are shared in a static map, which Read fills, Execute steps through and
 * GetRandomValue looks up.
 */
#include "game/quests/ScriptableActionKinds.h"

#include <algorithm>
#include <cstdlib>

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/core/Singleton.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/CheckedStream.h"
#include "engine/data/LocalizationManager.h"
#include "engine/data/TriggerToken.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/AnimationSet.h"
#include "game/character/ExperienceLevelControl.h"
#include "game/core/GameEngine.h"
#include "game/items/Bonus.h"
#include "game/player/Player.h"
#include "game/quests/Quest2.h"
#include "game/quests/Quest2Repository.h"
#include "game/quests/Quest2Task.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"

namespace GAME {

namespace {

using Type = ScriptableActionType;

// The most that a gift of money can bring the player to: 1,999,999,990 and a gift of 50 make
// 2,000,000,000.
constexpr unsigned kMostMoney = 2'000'000'000;
constexpr unsigned kFactionTutorialPage = 51;

// Gives the constructors of all kinds one signature, so that kKinds can hold them as plain
// function pointers.
template <class Action>
std::unique_ptr<ScriptableAction> Make(Type type) {
    return std::make_unique<Action>(type);
}

struct Kind {
    Type type;
    std::unique_ptr<ScriptableAction> (*make)(Type);
    const char* rewardTag = nullptr;  // text tag for the amount
};

// A type that is missing here counts as unknown and is skipped on reading. Every class derived
// from AmountAction needs a reward tag, since AmountAction::Localize uses it without a test.
constexpr Kind kKinds[] = {
    {Type::BeginQuestTask, Make<ScriptableAction_BeginQuestTask>},
    {Type::CompleteQuest, Make<ScriptableAction_CompleteQuest>},
    {Type::CompleteQuestTask, Make<ScriptableAction_CompleteQuestTask>},
    {Type::GiveMoney, Make<ScriptableAction_GiveMoney>, "tagActionGiveMoney"},
    {Type::GiveFaction, Make<ScriptableAction_GiveFaction>},
    {Type::GiveItem, Make<ScriptableAction_GiveItem>},
    {Type::GiveLevel, Make<ScriptableAction_GiveLevel>, "tagActionGiveLevel"},
    {Type::GiveExperience, Make<ScriptableAction_GiveExperience>, "tagActionGiveExperience"},
    {Type::GiveToken, Make<ScriptableAction_GiveToken>},
    {Type::RemoveToken, Make<ScriptableAction_RemoveToken>},
    {Type::LuaScript, Make<ScriptableAction_LuaScript>},
    {Type::LogMessage, Make<ScriptableAction_LogMessage>},
    {Type::PlaySound, Make<ScriptableAction_PlaySound>},
    {Type::PlayAnimation, Make<ScriptableAction_PlayAnimation>},
    {Type::GiveSkillPoint, Make<ScriptableAction_GiveSkillPoint>, "tagActionGiveSkillPoint"},
    {Type::UiNotify, Make<ScriptableAction_UiNotify>},
    {Type::GiveAttribPoint, Make<ScriptableAction_GiveAttribPoint>, "tagActionGiveAttributePoint"},
    {Type::ScriptEvent, Make<ScriptableAction_ScriptEvent>},
    {Type::GiveRandomItem, Make<ScriptableAction_GiveRandomItem>},
    {Type::GenerateRandomValue, Make<ScriptableAction_GenerateRandomValue>},
    {Type::CastSkill, Make<ScriptableAction_CastSkill>},
    {Type::UnlockFaction, Make<ScriptableAction_UnlockFaction>},
    {Type::SetFaction, Make<ScriptableAction_SetFaction>},
    {Type::GiveDevotion, Make<ScriptableAction_GiveDevotion>, "tagActionGiveDevotionPoints"},
};

// Returns null for a number without an entry, such as 16.
const Kind* FindKind(Type type) {
    const auto kind = std::ranges::find(kKinds, type, &Kind::type);
    return kind != std::end(kKinds) ? kind : nullptr;
}

// Adds in 64 bits, so that the sum can't wrap around before it is clamped. 100 and -150 give 0,
// and 4294967290 and 10 give 4294967295 if that is the limit.
unsigned AddWithin(unsigned value, int amount, unsigned limit) {
    return static_cast<unsigned>(std::clamp<int64_t>(int64_t{value} + amount, 0, limit));
}

// The whole text has to be the asterisk; one inside a longer text stays as it is.
bool StandsForReward(const std::wstring& text) { return text == L"*"; }

// The " = " at the end closes the name, so a search for "Door" doesn't find the token "RandomValue
// Door2 = 7".
std::string GetChoicePrefix(const std::string& name) { return "RandomValue " + name + " = "; }

// The result points into the player's own list of tokens, so use it before that list changes.
const TriggerToken* FindChoice(const Player& player, const std::string& name) {
    const auto isChoice = [prefix = GetChoicePrefix(name)](const TriggerToken& token) {
        return token.GetName().starts_with(prefix);
    };
    const auto found = std::ranges::find_if(player.GetTokens(), isChoice);
    return found != player.GetTokens().end() ? &*found : nullptr;
}

}  // namespace

// The version has no influence: the bodies of all versions are read alike.
std::unique_ptr<ScriptableAction> ScriptableAction::Create(Type type, int) {
    const Kind* kind = FindKind(type);
    return kind ? kind->make(type) : nullptr;
}

// --- Quests ---------------------------------------------------------------------------------------------------------

void QuestTaskAction::Read(BinaryReader& reader) {
    reader.ReadStringChecked(m_quest);
    m_task = reader.ReadUInt32();
}

// Looked up by name on every call, so that no pointer to a quest is kept.
const Quest2* QuestTaskAction::FindQuest() const { return Singleton<Quest2Repository>::Get()->GetQuest(m_quest); }

const Quest2Task* QuestTaskAction::FindTask() const {
    const Quest2* quest = FindQuest();
    return quest ? quest->GetTaskByUid(m_task) : nullptr;
}

// Beginning needs a task that is available, completing one that is in progress. An unknown quest
// or task is never due.
bool QuestTaskAction::IsDue() const {
    const Quest2Task* task = FindTask();
    if (!task) return false;
    return GetType() == Type::BeginQuestTask ? task->GetState() == Quest2TaskState::Available : task->InProgress(false);
}

// Goes through the game engine's quest command, whereas completing a task goes straight to the
// repository.
void ScriptableAction_BeginQuestTask::Execute(Entity*) {
    if (m_task != 0) gGameEngine->QuestCommandBeginQuestTask(m_quest, m_task);
}

// The task itself tells the other machines when it is complete.
void ScriptableAction_CompleteQuestTask::Execute(Entity*) {
    if (m_task != 0) Singleton<Quest2Repository>::Get()->CompleteQuestTask(m_quest, m_task);
}

void ScriptableAction_CompleteQuest::Read(BinaryReader& reader) { reader.ReadStringChecked(m_quest); }

void ScriptableAction_CompleteQuest::Execute(Entity*) { gGameEngine->QuestCommandCompleteQuest(m_quest); }

// --- Amounts --------------------------------------------------------------------------------------------------------

void AmountAction::Read(BinaryReader& reader) { m_amount = reader.ReadInt32(); }

std::wstring AmountAction::Localize(const std::wstring& text) const {
    if (!StandsForReward(text)) return text;
    // The entry exists because Create made this action from the same table. The amount is shown as
    // the file gives it, even if Execute would cut it at a limit.
    return LocalizationManager::Instance().Localize(FindKind(GetType())->rewardTag, m_amount);
}

// Zero needs a case of its own, since adding it would change nothing. A negative amount takes
// money, but no more than there is: 500 with an amount of -800 leaves 0.
void ScriptableAction_GiveMoney::Execute(Entity*) {
    if (Player* player = gGameEngine->GetMainPlayer())
        player->SetCurrentMoney(m_amount == 0 ? 0 : AddWithin(player->GetCurrentMoney(), m_amount, kMostMoney));
}

// Stops at the maximum level, however many levels the file gives.
void ScriptableAction_GiveLevel::Execute(Entity*) {
    Player* player = gGameEngine->GetMainPlayer();
    if (!player) return;
    for (auto left = static_cast<unsigned>(m_amount); left > 0; --left) {
        const unsigned level = player->GetCharLevel();
        const unsigned experience = player->GetExperiencePoints();
        // Each pass gives just what is lacking for the next level: if 1000 points are needed and
        // the player has 700, it gives 300.
        const unsigned needed = player->GetExperienceControl().GetExperienceForLevel(level);
        // Without this test the unsigned difference would wrap around to a huge gift when the
        // player already has enough.
        if (needed > experience) player->ReceiveExperience(needed - experience, ExperienceSource::Other, true);
        // A level that hasn't risen won't rise in the next pass either, so this also ends the loop
        // early for a very large amount.
        if (player->GetCharLevel() == level) return;
    }
}

void ScriptableAction_GiveExperience::Execute(Entity*) {
    Player* player = gGameEngine->GetMainPlayer();
    // The test has to precede the cast, which would turn -1 into 4294967295 points.
    if (player && m_amount > 0)
        player->ReceiveExperience(static_cast<unsigned>(m_amount), ExperienceSource::Other, false);
}

// A negative amount takes unspent points and stops at 0: 3 points with an amount of -5 leave 0.
void ScriptableAction_GiveSkillPoint::Execute(Entity*) {
    if (Player* player = gGameEngine->GetMainPlayer())
        player->SetSkillPoints(AddWithin(player->GetSkillPoints(), m_amount, ~0u));
}

// The player's modifier points are what the reward text calls attribute points.
void ScriptableAction_GiveAttribPoint::Execute(Entity*) {
    if (Player* player = gGameEngine->GetMainPlayer())
        player->SetModifierPoints(AddWithin(player->GetModifierPoints(), m_amount, ~0u));
}

void ScriptableAction_GiveDevotion::Execute(Entity*) {
    Player* player = gGameEngine->GetMainPlayer();
    if (!player) return;
    const unsigned total = player->GetTotalDevotionPoints();
    // A total that is already above the game's cap becomes the cap here, so that the subtraction
    // below gives 0 instead of wrapping around.
    const unsigned cap = std::max(gGameEngine->GetDevotionCap(), total);
    // With a cap of 55 and a total of 53, a gift of 5 shrinks to 2. A negative amount passes
    // unchanged and lowers both counts.
    const int amount = static_cast<int>(std::min<int64_t>(m_amount, cap - total));
    player->SetDevotionPoints(AddWithin(player->GetDevotionPoints(), amount, ~0u));
    player->SetTotalDevotionPoints(AddWithin(total, amount, ~0u));
}

// --- Factions -------------------------------------------------------------------------------------------------------

void FactionAction::Read(BinaryReader& reader) {
    std::string name;
    reader.ReadString(name);
    m_faction = FactionPack::GetFactionFromString(name, reader.GetFileName());
}

void ScriptableAction_GiveFaction::Read(BinaryReader& reader) {
    // The faction's name precedes the amount in the file, so the base class has to read first.
    FactionAction::Read(reader);
    m_amount = reader.ReadInt32();
}

void ScriptableAction_GiveFaction::Execute(Entity*) {
    const FactionType faction = GetFaction();
    if (faction == FactionType::Unknown) return;
    // The tutorial page is unlocked even if there is no main player, but not for an unknown
    // faction.
    gGameEngine->UnlockTutorialPage(kFactionTutorialPage, true);
    Player* player = gGameEngine->GetMainPlayer();
    if (!player) return;
    FactionPack& standings = player->GetFactionPack();
    if (!standings.IsUnlocked(faction)) standings.UnlockFaction(faction);
    // This is the amount from the file, without the boost that GetAmount works in.
    standings.AdjustValue(faction, static_cast<float>(m_amount), false);
}

// For an unknown faction the asterisk stays. The arguments have to keep the order that the format
// text expects, the amount before the faction.
std::wstring ScriptableAction_GiveFaction::Localize(const std::wstring& text) const {
    if (!StandsForReward(text) || GetFaction() == FactionType::Unknown) return text;
    return LocalizationManager::Instance().Localize("FactionFormat", m_amount, GetFactionTag());
}

std::string ScriptableAction_GiveFaction::GetFactionTag() const { return FactionPack::GetFactionTag(GetFaction()); }

// Although const, this also unlocks the tutorial page, so asking for the amount has a lasting
// effect.
int ScriptableAction_GiveFaction::GetAmount() const {
    const FactionType faction = GetFaction();
    const Player* player = gGameEngine->GetMainPlayer();
    if (faction == FactionType::Unknown || !player) return m_amount;
    gGameEngine->UnlockTutorialPage(kFactionTutorialPage, true);
    const FactionPack& standings = player->GetFactionPack();
    const float boost = m_amount < 1 ? standings.GetNegativeBoosted(faction) : standings.GetPositiveBoosted(faction);
    // A boost of 0 stands for none and leaves the amount alone, where multiplying would wipe it
    // out. With a boost of 1.5, 100 becomes 150.
    return boost != 0 ? ToInt(static_cast<float>(m_amount) * boost) : m_amount;
}

void ScriptableAction_UnlockFaction::Execute(Entity*) {
    Player* player = gGameEngine->GetMainPlayer();
    if (player && GetFaction() != FactionType::Unknown) player->GetFactionPack().UnlockFaction(GetFaction());
}

std::wstring ScriptableAction_UnlockFaction::Localize(const std::wstring& text) const {
    if (!StandsForReward(text) || GetFaction() == FactionType::Unknown) return text;
    return LocalizationManager::Instance().Localize("FactionUnlocked", FactionPack::GetFactionTag(GetFaction()));
}

void ScriptableAction_SetFaction::Read(BinaryReader& reader) {
    FactionAction::Read(reader);
    m_value = reader.ReadInt32();
}

// Sets the standing where GiveFaction adjusts it, and leaves the tutorial page alone. A locked
// faction is unlocked first here too.
void ScriptableAction_SetFaction::Execute(Entity*) {
    const FactionType faction = GetFaction();
    Player* player = gGameEngine->GetMainPlayer();
    if (!player || faction == FactionType::Unknown) return;
    FactionPack& standings = player->GetFactionPack();
    if (!standings.IsUnlocked(faction)) standings.UnlockFaction(faction);
    standings.SetValue(faction, static_cast<float>(m_value));
}

// --- Actions with a single name argument -----------------------------------------------------------------------------

void NameAction::Read(BinaryReader& reader) { reader.ReadString(m_name); }

void ScriptableAction_GiveToken::Execute(Entity*) {
    if (Player* player = gGameEngine->GetMainPlayer()) player->BestowToken(TriggerToken(m_name));
}

void ScriptableAction_RemoveToken::Execute(Entity*) {
    if (Player* player = gGameEngine->GetMainPlayer()) player->RemoveToken(TriggerToken(m_name));
}

// The text is passed as an argument and not as the format, so a percent sign in it is logged as it
// stands.
void ScriptableAction_LogMessage::Execute(Entity*) { gEngine->Log(kLogInfo, "%s", m_name.c_str()); }

// Here the name is a text tag, which is translated when the notice is shown.
void ScriptableAction_UiNotify::Execute(Entity*) {
    gGameEngine->AddUINotification(UINotification::kNotice, LocalizationManager::Instance().Localize(m_name), false);
}

void ScriptableAction_ScriptEvent::Execute(Entity*) { gGameEngine->ScriptEvent(m_name); }

// --- What the speaker does ------------------------------------------------------------------------------------------

void ScriptableAction_PlaySound::Read(BinaryReader& reader) {
    // The base class has to read first, because the sound takes its record from m_name. Loading it
    // now spares Execute the wait.
    NameAction::Read(reader);
    m_sound.SetRecord(m_name);
    m_sound.PreLoad();
}

void ScriptableAction_PlaySound::Execute(Entity* speaker) {
    // The sound comes from where the speaker stands, so without a speaker, as in quests, there is
    // none.
    if (speaker) m_sound.Play(speaker->GetCoords());
}

void ScriptableAction_PlayAnimation::Read(BinaryReader& reader) { m_animation = reader.ReadInt32(); }

void ScriptableAction_PlayAnimation::Execute(Entity* speaker) {
    auto* character = DynamicCast<Character>(speaker);
    AnimationSet* animations = character ? character->GetAnimationSet() : nullptr;
    const auto type = static_cast<AnimationSet_Type>(m_animation);
    // The set's current type changes only if the animation did start; otherwise it keeps naming
    // the one before.
    if (animations && animations->PlayAnimation(*character, type, Name::noName, 1, false, 0))
        animations->SetCurrentType(type);
}

void ScriptableAction_CastSkill::Execute(Entity* speaker) {
    auto* character = DynamicCast<Character>(speaker);
    if (!character || !gGameEngine->GetMainPlayer()) return;
    // The speaker may not have learnt the skill yet. If it has, this adds no second one.
    TeachTo(*character);
    // The id is still 0 if the skill couldn't be created, and then there is nothing to cast.
    if (character->GetSkillManager().FindSkillId(m_name.c_str()) == 0) return;
    const unsigned playerId = gGameEngine->GetPlayerId();
    gGameEngine->ChatCommandUseSkill(character->GetObjectId(), m_name, playerId, playerId, false);
}

// May be called repeatedly: the skill is created only while the speaker lacks it. An empty name
// creates nothing.
void ScriptableAction_CastSkill::TeachTo(Character& speaker) const {
    SkillManager& skills = speaker.GetSkillManager();
    if (!m_name.empty() && skills.FindSkillId(m_name.c_str()) == 0) {
        // The call requires these two, but their values aren't used afterwards.
        unsigned mastery = 0, parent = 0;
        skills.CreateAndLoadSkill(m_name.c_str(), 1, Skill_Operation{}, mastery, parent);
    }
    // This also applies to a skill the speaker already had, which is put at level 1 whatever its
    // level was.
    if (auto* skill = ObjectManager::GetObject<Skill>(skills.FindSkillId(m_name.c_str()))) skill->SetSkillLevel(1);
}

// --- Others ---------------------------------------------------------------------------------------------------------

void ScriptableAction_LuaScript::Read(BinaryReader& reader) {
    // The flag size has to match the file, or everything after the flag would be read from the
    // wrong place.
    m_call.Read(reader, "ScriptableAction", ScriptCall::FlagSize::Byte);
}

// An unbound function is passed over without a message, as Read has the owner's kind for reporting
// that. The error is fetched right after the failed run, since a later failure would replace it.
void ScriptableAction_LuaScript::Execute(Entity*) {
    if (m_call.IsBound() && !m_call.Run())
        gEngine->Log(kLogScript, "ScriptableAction_LuaScript failed!\n%s", m_call.GetError().c_str());
}

// Entries outlive the actions that made them and stay until ClearAllRandomValues.
std::unordered_map<std::string, ScriptableAction_GenerateRandomValue::RandomValues>
    ScriptableAction_GenerateRandomValue::randomMap;

// The engine may already be gone when an action is destroyed, hence the test.
ScriptableAction_GenerateRandomValue::~ScriptableAction_GenerateRandomValue() {
    if (gEngine) gEngine->Log(kLogInfo, "%s", m_name.c_str());
}

void ScriptableAction_GenerateRandomValue::Read(BinaryReader& reader) {
    reader.ReadString(m_name);
    const int minimum = reader.ReadInt32();
    const int maximum = reader.ReadInt32();
    // An existing entry keeps both its order and its position. The limits are read in any case, so
    // that the reader ends up behind this action's body.
    if (!randomMap.contains(m_name)) randomMap[m_name].values = ShuffleRange(m_name, minimum, maximum);
}

// The order follows from the name and the game's seed alone, so it is the same on every machine.
std::vector<int> ScriptableAction_GenerateRandomValue::ShuffleRange(const std::string& name, int minimum, int maximum) {
    constexpr int kMostValues = 65536;  // a damaged file may ask for billions
    // The difference is one less than the number of values: 0 to 65535 passes with 65536 values, 0
    // to 65536 is refused. It is taken in 64 bits because two distant ints would overflow.
    if (int64_t{maximum} - minimum >= kMostValues) {
        gEngine->Log(kLogFailure, "ScriptableAction_GenerateRandomValue - '%s' has more than %i values!", name.c_str(),
                     kMostValues);
        // The empty list is still stored under the name, so GetRandomValue knows the name and
        // answers 0.
        return {};
    }
    std::vector<int> values;
    // A 64-bit counter can pass the largest int, where an int would overflow and the loop not end
    // properly. If the minimum is above the maximum, the list stays empty.
    for (int64_t value = minimum; value <= maximum; ++value) values.push_back(static_cast<int>(value));
    RandomUniform random(HashString(name + std::to_string(gGameEngine->GetGeneralPurposeRandomSeed())));
    // Swaps the last of the remaining values with a random one among them, then leaves it in
    // place. Of three values, index 2 is swapped with one of 0 to 2, then index 1 with 0 or 1.
    for (size_t left = values.size(); left > 1; --left) std::swap(values[left - 1], values[random.Next() % left]);
    return values;
}

void ScriptableAction_GenerateRandomValue::Execute(Entity*) {
    const auto found = randomMap.find(m_name);
    // After ClearAllRandomValues the action does nothing until a range of its name is read again.
    if (found == randomMap.end()) return;
    RandomValues& entry = found->second;
    // The index starts at -1, so three values are taken as 0, 1, 2 and then 0 again, in the same
    // order each round. With an empty list it becomes 0, which is why the next line tests for
    // that.
    entry.index = entry.index + 1 < std::ssize(entry.values) ? entry.index + 1 : 0;
    if (!entry.values.empty()) RememberChoice(entry.values[entry.index]);
}

void ScriptableAction_GenerateRandomValue::RememberChoice(int value) const {
    Player* player = gGameEngine->GetMainPlayer();
    if (!player) return;
    // The old choice has to go first: FindChoice returns the first match, so a leftover token
    // could hide the new one.
    if (const TriggerToken* before = FindChoice(*player, m_name)) player->RemoveToken(*before);
    player->BestowToken(TriggerToken(GetChoicePrefix(m_name) + std::to_string(value)));
}

// True means only that the name is known; the value is also 0 if nothing has been chosen or the
// range is empty.
bool ScriptableAction_GenerateRandomValue::GetRandomValue(const std::string& name, int& out) {
    out = 0;
    const auto found = randomMap.find(name);
    if (found == randomMap.end()) return false;
    const RandomValues& entry = found->second;
    // A negative index means that no choice was made since the range was read, so the player's
    // token from an earlier session is used. The index isn't restored from it, and the next
    // Execute begins with the first value.
    if (entry.index >= 0) {
        if (!entry.values.empty()) out = entry.values[entry.index];
    } else if (const Player* player = gGameEngine->GetMainPlayer()) {
        const TriggerToken* saved = FindChoice(*player, name);
        // The number follows the prefix directly: "RandomValue Door = 7" gives 7.
        if (saved) out = std::atoi(saved->GetName().c_str() + GetChoicePrefix(name).size());
    }
    return true;
}

// The tokens of earlier choices stay with the player.
void ScriptableAction_GenerateRandomValue::ClearAllRandomValues() { randomMap.clear(); }

}  // namespace GAME
