#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/data/LoadTable.h"
#include "engine/events/EngineEvents.h"
#include "engine/geometry/Geometry.h"
#include "engine/geometry/WorldPosition.h"
#include "engine/objects/ObjectManager.h"
#include "game/foundation/GameEvents.h"

namespace GAME {

class Engine;
class Entity;

// A whole game for one test: engine, game library and a flat region to stand in, with time and chance under
// the test's control. What a test reads it writes itself:
//
//     TestWorld world;
//     world.Record("goblin", {{"Class", "Monster"}, {"characterLife", 50}});
//     Monster& goblin = world.Spawn<Monster>("goblin");
//     world.Frames(10);
//
// It starts in milliseconds and leaves nothing for the next. An object that the game forgot to destroy fails
// the test; those that the world made are destroyed with it. So does a character whose kept totals or speeds are out of
// date after a frame, unless it is marked to make them anew (`tests/support/KeptTotals.h`).
class TestWorld {
public:
    struct Settings {
        unsigned seed = 1;
        bool workerThread = false;
        bool editor = false;
        std::string dataFolder = "";                                  // none: only what the test writes
        std::vector<std::pair<std::string, std::string>> files = {};  // name and contents, instead of a data folder
        // The game's constants, which it reads as it starts, and other records that it needs by then.
        LoadTable gameEngine = {};
        std::vector<std::pair<std::string, LoadTable>> records = {};
        unsigned framesPerComparison = 1;  // of the kept totals, which takes longer than a small game's frame
    };

    TestWorld();
    explicit TestWorld(const Settings& settings);
    ~TestWorld();
    TestWorld(const TestWorld&) = delete;
    TestWorld& operator=(const TestWorld&) = delete;

    static constexpr Vec3 kMiddle{512, 0, 512};

    // Records and texts. A record must be there before anybody asks for it.
    void Record(const std::string& name, LoadTable record);
    void Text(const std::string& tag, const std::wstring& text);
    const std::string& GetUserFolder() const { return m_userFolder; }  // for saves; gone with the world

    // Objects. An unknown record or a wrong class ends the test.
    template <class T>
    T& Make(const std::string& record) {  // not in the world: items, skills
        return Keep(ObjectManager::CreateObjectFromFile<T>(record), record);
    }
    template <class T>
    T& Spawn(const std::string& record, const Vec3& position = kMiddle) {
        T& entity = Make<T>(record);
        PutIntoWorld(entity, position);
        return entity;
    }

    int CountObjects(const std::string& record) const;  // that were made from it and aren't destroyed

    // The place: one loaded region of 1024 by 1024 metres, its floor at height 0.
    Region& GetRegion() const { return *m_region; }
    WorldVec3 At(float x, float z) const { return {m_region, {x, 0, z}}; }

    // Time moves with the frames alone.
    static constexpr int kFrameMs = 20;
    void Frame(int elapsedMs = kFrameMs) { Frames(1, elapsedMs); }
    void Frames(int count, int elapsedMs = kFrameMs);

    // The log, oldest line first. Text of the combat log arrives as its writers formatted it.
    struct LogLine {
        int level;
        std::string text;
    };
    std::vector<LogLine> GetLog() const;
    std::string GetCombatLog() const;
    int CountLogged(std::string_view part) const;  // lines of the log that hold it
    bool HasLogged(std::string_view part) const { return CountLogged(part) > 0; }
    void ClearLogs();

    // All events of a kind from now on.
    template <class Event>
    std::vector<Event>& Capture() {
        auto recorder = std::make_unique<EventRecorder<Event>>();
        EventManager::Register(Event::kNumber, recorder.get());
        std::vector<Event>& events = recorder->events;
        m_recorders.push_back(std::move(recorder));
        return events;
    }

private:
    template <class Event>
    struct EventRecorder final : EventHandlerInterface {
        ~EventRecorder() override { EventManager::UnRegister(Event::kNumber, this); }
        void HandleEvent(const GameEvent& event) override { events.push_back(static_cast<const Event&>(event)); }
        const char* GetOwnerClassName() const override { return "TestWorld"; }
        std::vector<Event> events;
    };
    struct Logs;

    template <class T>
    T& Keep(T* object, const std::string& record) {
        if (!object) FailToMake(record);
        m_objects.push_back(object->GetObjectId());
        return *object;
    }
    [[noreturn]] void FailToMake(const std::string& record) const;
    void PutIntoWorld(Entity& entity, const Vec3& position);

    std::string m_userFolder;
    std::unique_ptr<Logs> m_logs;  // outlives the engine, whose last lines count too
    std::unique_ptr<Engine> m_engine;
    Region* m_region = nullptr;
    std::vector<unsigned> m_objects;
    std::vector<std::unique_ptr<EventHandlerInterface>> m_recorders;
    unsigned m_framesPerComparison;
    bool m_comparesKeptTotals;  // in tests up to the first difference; never in benchmarks
};

}  // namespace GAME
