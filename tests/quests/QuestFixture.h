/*
 * Builders for the bytes of quest and conversation files, and a fixture that starts a world from
 * such files with its quests loaded. The builders nest: conditions and actions go into Contents,
 * Contents into events and objectives, these into a Task, and tasks into a QuestFile. The fixture
 * turns the results into plain strings for its base, and its helpers then act on the one quest
 * repository.
 */
#pragma once

#include <vector>

#include "engine/core/Singleton.h"
#include "engine/data/CheckedStream.h"
#include "engine/world/World.h"
#include "game/quests/Quest2.h"
#include "game/quests/Quest2Repository.h"
#include "game/quests/Quest2Task.h"
#include "tests/quests/ScriptableFixture.h"

namespace GAME {

// --- Parts of quest and conversation files --------------------------------------------------------------------------

using Parts = std::vector<Bytes>;

inline Bytes Join(const Parts& parts) {
    Bytes file;
    for (const Bytes& part : parts) file.Add(part);
    return file;
}
inline Bytes Counted(const Parts& parts) { return Bytes(static_cast<int>(parts.size()), Join(parts)); }

// What the main player has to carry, and what has to die.
inline Bytes WantsToken(const char* token, uint8_t expected = kYes) { return Bytes(7, kYes, 2, token, expected); }
inline Bytes WantsKills(const char* victim, int count) { return Bytes(10, kYes, 3, 1, victim, count); }

inline Bytes GivesMoney(int amount) { return Bytes(4, kYes, amount); }
inline Bytes GivesToken(const char* token) { return Bytes(9, kYes, token); }
inline Bytes BeginsTask(const char* quest, unsigned uid) { return Bytes(1, kYes, quest, uid); }
inline Bytes CompletesTask(const char* quest, unsigned uid) { return Bytes(3, kYes, quest, uid); }

// All of the conditions must hold.
inline Bytes Contents(const Parts& conditions, const Parts& actions) {
    const int count = static_cast<int>(conditions.size());
    // Without conditions there is a lone 0, and the second number is left out as well. One
    // condition and no actions give 1, 0, the condition, 0.
    return Bytes(conditions.empty() ? Bytes(0) : Bytes(count, 0, Join(conditions)), Counted(actions));
}
// The actions come first in the arguments, but the conditions still come first in the file.
inline Bytes Event(const Parts& actions, const Parts& conditions = {}) {
    return Bytes(0, Contents(conditions, actions));
}
inline Bytes Objective(unsigned uid, const Parts& conditions, const Parts& actions = {}) {
    return Bytes(uid, 0, Contents(conditions, actions));
}

struct TaskParts {
    Parts start = {}, objectives = {}, completion = {};
    uint8_t isBlocker = kNo;
    uint8_t dontPropagate = kNo;
};
// The two last bytes depend on the version: 7 has neither, 8 has isBlocker and 9 has both.
inline Bytes Task(unsigned uid, const TaskParts& parts = {}, int version = 9) {
    Bytes task(uid, 0, Counted(parts.start), Counted(parts.objectives), Counted(parts.completion));
    if (version >= 8) task.Add(parts.isBlocker);
    if (version >= 9) task.Add(parts.dontPropagate);
    return task;
}

// In the one language of the tests. Each letter is a text: "text c" is number 2.
inline Bytes Texts(int count) {
    Parts texts;
    for (int i = 0; i < count; ++i) {
        // Every text has 6 letters, the last one telling its number, and each letter takes two
        // bytes. The count must stay within 26 for that last one to be a letter.
        Bytes text(6);
        for (const char letter : std::string("text ") + static_cast<char>('a' + i)) text.Add(letter, kNo);
        texts.push_back(text);
    }
    const Bytes block = Counted(texts);
    // The size in bytes stands before the block, so the block has to be finished first.
    return Bytes(1, 0, static_cast<int>(block.Get().size()), block);
}

constexpr int kQuestMagicWord = 0x32545351;
constexpr int kOnce = 0, kRepeatedly = 4;

inline Bytes QuestFile(unsigned id, int flags, const Parts& tasks, int version = 9) {
    return Bytes(kQuestMagicWord, version, 0, id, flags, Counted(tasks), Texts(16));
}

// --- The fixture ----------------------------------------------------------------------------------------------------

// A world with quests, spelled as its makers did, and a player to do them.
class QuestTest : public ScriptableTest {
protected:
    using Contents = std::vector<std::pair<std::string, Bytes>>;

    // The base needs the files to set up the world. Load comes last, after the world has been told
    // of each quest file; a name must end in .qst in small letters to count as one.
    explicit QuestTest(const Contents& files) : ScriptableTest({.files = ToBytes(files), .records = {kGameRecord}}) {
        for (const auto& [name, contents] : files)
            if (name.ends_with(".qst")) gEngine->GetWorld()->AddQuestFile(name);
        quests.Load();
    }

    void Tick() { gGameEngine->Update(500); }
    void Begin(const char* quest, unsigned uid) { quests.BeginQuestTask(quest, uid, false); }
    // Neither lookup is checked, so the quest and the uid must exist.
    Quest2Task& GetTask(const char* quest, unsigned uid) { return *quests.GetQuest(quest)->GetTaskByUid(uid); }
    // Only the news of a death is sent, so no creature with that name has to be in the world.
    void Kill(const char* victim, const Player& killer) {
        GameEvent_CreatureDeath event;
        event.objectName = victim;
        event.killerId = killer.GetObjectId();
        EventManager::Send(event);
    }

    // The save of one game, and what another makes of it.
    std::vector<std::byte> Save() {
        CheckedWriter writer;
        quests.WriteProperties(writer);
        return {writer.GetData().begin(), writer.GetData().end()};
    }
    void Restore(const std::vector<std::byte>& save) {
        CheckedReader reader;
        // A failed ASSERT leaves Restore but not the test that called it, which goes on with the
        // quests as they were.
        ASSERT_TRUE(reader.OpenMemory(save.data(), save.size()));
        quests.ReadProperties(reader, 3);
    }

    // Bound after the base is set up and before the constructor's body, which already loads quests
    // through it.
    Quest2Repository& quests = *Singleton<Quest2Repository>::Get();

private:
    inline static const std::pair<std::string, LoadTable> kGameRecord{"records/game/gameengine.dbr", {}};

    static std::vector<std::pair<std::string, std::string>> ToBytes(const Contents& files) {
        std::vector<std::pair<std::string, std::string>> bytes;
        for (const auto& [name, contents] : files) bytes.emplace_back(name, contents.Get());
        return bytes;
    }
};

}  // namespace GAME
