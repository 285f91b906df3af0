/*
 * Supplies a monster whose controller writes down what it is told, together with helpers that
 * spawn it and the people it hates. A spawn turns its entries into a record under a fresh name,
 * creates the object from that and runs one frame. From then on the handlers of the controller's
 * states add lines to a shared log, which a test empties with TakeLog between its steps.
 */
#pragma once

#include <gmock/gmock.h>

#include <string>
#include <utility>
#include <vector>

#include "game/monsters/ControllerMonster.h"
#include "game/monsters/ControllerMonsterState.h"
#include "game/monsters/Monster.h"
#include "game/player/PlayStats.h"
#include "tests/TestWorld.h"

namespace GAME {

// Notes what its states are told instead of doing anything.
class WatchfulMind : public ControllerMonster {
    GAME_CLASS(WatchfulMind)
public:
    // One class stands for all the states and tells them apart by name. The name matters in two
    // places: "Startup" looks for enemies, and "Dying" drops the loot. As OnUpdate does nothing,
    // no state moves on to another by itself.
    class State final : public ControllerMonsterState<WatchfulMind, Monster> {
    public:
        State(WatchfulMind* controller, const std::string& name) : ControllerMonsterState(controller), m_name(name) {}

        void OnBegin() override {
            // Ids of 0 are left out, so a line reads "Panic", "Panic enemy 7" or "Panic ally 5
            // enemy 7", with the ally first.
            std::string text = m_name;
            if (GetCurrentAlly() != 0) text += " ally " + std::to_string(GetCurrentAlly());
            if (GetCurrentEnemy() != 0) text += " enemy " + std::to_string(GetCurrentEnemy());
            Note(text);
            // No other state does this, so without it a beast with this mind would die without
            // loot.
            if (m_name == "Dying") GetController()->DropLoot();
        }
        void OnEnd() override {}
        void OnUpdate(int) override {}
        // The answer is yes at any distance, so a skill isn't held back for being out of range.
        bool CloseEnoughToUseSkill(unsigned, unsigned) override { return true; }
        bool ShouldFindEnemy() override { return m_name == "Startup"; }
        bool ShouldFindClosestEnemy() override { return true; }
        void EnemyFound(unsigned id) override { Note("found " + std::to_string(id)); }
        void ClosestEnemyFound(unsigned id, float) override { Note("close " + std::to_string(id)); }
        void Attacked(unsigned id) override { Note("attacked by " + std::to_string(id)); }
        void AllyAttacked(unsigned id, unsigned) override { Note("asked by " + std::to_string(id)); }

    private:
        void Note(const std::string& text) { GetController()->log.push_back(text); }
        std::string m_name;
    };

    // The states are made here by name, so a test that leads the mind into another one has to add
    // it to this list or to the temporary ones.
    void RegisterStates() override {
        for (const char* name :
             {"Startup", "Dying", "Dead", "Scared", "Panic", "Stunned", "QuestMove", "QuestUseSkill"})
            AddState(name, new State(this, name));
    }
    void RegisterTemporaryStates() override {
        for (const char* name : {"UseSkillOnAlly", "Emote"}) AddTemporaryState(name, new State(this, name));
    }
    // Hands over the lines and leaves the log empty, so each call returns what has happened since
    // the last.
    std::vector<std::string> TakeLog() { return std::exchange(log, {}); }

    std::vector<std::string> log;
};

// A beast that watches, and people whom it hates.
class MonsterFixture : public testing::Test {
protected:
    using Entries = std::vector<LoadTable::Entry>;

    explicit MonsterFixture(const TestWorld::Settings& settings = {}) : m_world(settings) {}

    // Past its first frame. A place is given by the metres between the two.
    Monster& SpawnBeast(const Entries& record = {}, const Entries& mind = {}, float x = 0,
                        const char* mindClass = "WatchfulMind") {
        // The mind gets a record of its own, and the monster's record refers to it by name, so the
        // mind's must be written first.
        Entries entries{{"controller", AddRecord(mindClass, mind)}};
        entries.insert(entries.end(), record.begin(), record.end());
        return Spawn<Monster>("beasts", entries, x);
    }
    template <class T = Character>
    T& SpawnHunter(float x, const Entries& record = {}) {
        return Spawn<T>("survivors", record, x);
    }
    // For beasts spawned with the default mindClass; with another controller there is no
    // WatchfulMind to return.
    WatchfulMind& GetMind(const Monster& monster) { return *monster.GetControllerAs<WatchfulMind>(); }
    // Takes the life away directly, without an attack or an attacker, so a test that needs the
    // victim to know its foe must say so itself.
    static void Hurt(Character& character, float damage) {
        character.SubtractLife(damage, {PlayStatsDamageType::kCombatAttribute}, false, false);
    }
    // The names run "record1", "record2" and so on, so two calls with equal entries still give two
    // records. The entries are taken by value because the class is added to them.
    std::string AddRecord(const std::string& className, Entries entries) {
        const std::string name = "record" + std::to_string(++m_numRecords);
        entries.emplace_back("Class", className);
        m_world.Record(name, LoadTable(entries));
        return name;
    }

    TestWorld m_world;

private:
    template <class T>
    T& Spawn(const std::string& faction, const Entries& record, float x) {
        // Beasts regard survivors with -100, survivors regard one another with 0. How survivors
        // see beasts is not set here.
        Entries entries{
            {"myFaction", faction}, {"characterLife", 100}, {"factionSurvivors", faction == "beasts" ? -100 : 0}};
        entries.insert(entries.end(), record.begin(), record.end());
        T& character = m_world.Spawn<T>(AddRecord(T::GetStaticClassInfo()->GetName(), entries),
                                        TestWorld::kMiddle + Vec3{x, 0, 0});
        // Lets the character have its first frame, so that tests start with one that is already
        // running.
        m_world.Frame();
        return character;
    }

    int m_numRecords = 0;
};

}  // namespace GAME
