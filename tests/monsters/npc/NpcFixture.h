/*
 * Provides a world with walking, talking NPCs for the tests of their behaviour. The constructor
 * registers the controllers, animations and voice lines and hooks the recording windows up to the
 * game engine. Describe turns a few entries into a full character record, and Spawn and
 * SpawnLocalPlayer place such characters and run a frame, which has to happen before their state
 * can be read. The Get functions show what a character is doing, and the Wait functions advance
 * the world frame by frame.
 */
#pragma once

#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/graphics/GraphicsAnim.h"
#include "engine/sound/SoundManager.h"
#include "engine/world/World.h"
#include "game/core/GameEngine.h"
#include "game/core/GameUIInterface.h"
#include "game/monsters/npc/ControllerNpc2.h"
#include "game/monsters/npc/Npc.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/quests/ConversationStep.h"
#include "tests/TestWorld.h"
#include "tests/quests/QuestFixture.h"

namespace GAME {

// A village: NPCs that idle for a second between their walks, a player at the controls, and a host with windows.
class NpcFixture : public testing::Test {
protected:
    using Entries = std::vector<LoadTable::Entry>;

    // Notes which windows were asked for instead of showing them. With hasRoom off it refuses
    // those that return a result, as a host does that cannot open one.
    struct Windows : GameUIInterface {
        void OpenConversation(unsigned speakerId, unsigned, Conversation*) override {
            speaker = speakerId;
            Show("conversation");
        }
        unsigned GetConversationOwner() const override { return speaker; }
        bool ShowCrafterWindow(unsigned) override { return Show("crafter"); }
        bool ShowEnchanterWindow(unsigned) override { return Show("enchanter"); }
        bool ShowCaravanWindow(unsigned) override { return Show("caravan"); }
        bool ShowSkillReallocationWindow(unsigned) override { return Show("skills"); }
        bool Show(const char* window) {
            if (hasRoom) shown.push_back(window);
            return hasRoom;
        }

        std::vector<std::string> shown;
        // The NPC whose conversation is open. A test closes the conversation by setting this to 0,
        // since the game asks for the owner rather than being told of the end.
        unsigned speaker = 0;
        bool hasRoom = true;
    };

    NpcFixture() : m_world({.files = {{"smalltalk.cnv", MakeSmallTalk().Get()}}}) {
        m_world.Record("records/controllers/npc/ai_npcdefault02.dbr",
                       {{"Class", "ControllerNpc2"}, {"npcIdleTimeMin", 1}, {"npcIdleTimeMax", 0.5}});
        m_world.Record("records/controllers/player/playercontroller.dbr", {{"Class", "ControllerPlayer"}});
        // The tests count on a clip of length 30 lasting about 1000 ms.
        for (const char* animation : kAnimations) m_world.Record(animation + std::string(".anm"), {{"length", 30}});
        m_world.Record("voice", {{"shortGreeting2", "hi"}, {"longGreeting1", "good day"}, {"goodbye1", "bye"}});
        for (const char* line : {"hi", "good day", "bye"}) m_world.Record(line, {{"length", 2}});
        gGameEngine->SetUI(&m_windows);
    }
    // The engine must let go of the windows before they are destroyed with the fixture.
    ~NpcFixture() override { gGameEngine->SetUI(nullptr); }

    // With every animation and the voice. What is given overrides that.
    std::string Describe(const std::string& name, const char* className, const Entries& record = {}) {
        Entries entries{{"Class", className},
                        {"characterLife", 100},
                        {"actorRadius", 0.5},
                        {"movementSpeed", 5},
                        {"dialogPak", "voice"}};
        for (const std::string animation : kAnimations)
            entries.emplace_back("unarmed" + animation + "Animation1", animation + ".anm");
        // The usual entry with the same key is removed first, so a key occurs once and the last
        // value given wins. An empty "unarmedWalkAnimation1", for example, replaces "Walk.anm" and
        // leaves an NPC that cannot walk.
        for (const LoadTable::Entry& entry : record) {
            std::erase_if(entries, [&](const LoadTable::Entry& usual) { return usual.key == entry.key; });
            entries.push_back(entry);
        }
        m_world.Record(name, LoadTable(entries));
        return name;
    }
    // Past its first frame, x metres from the middle.
    template <class T = Npc>
    T& Spawn(const Entries& record = {}, float x = 0) {
        // A new name for each character keeps one record from replacing that of another who is
        // already in the world.
        const std::string name = "Folk/Person" + std::to_string(++m_numRecords);
        T& character = m_world.Spawn<T>(Describe(name, T::GetStaticClassInfo()->GetName(), record), At(x));
        m_world.Frame();
        return character;
    }
    Player& SpawnLocalPlayer(float x = 2) {
        Player& player = Spawn<Player>({}, x);
        // Being controlled and being the main player are set separately. A guest from another
        // machine is a Player that was spawned without this function.
        player.SetIsControllingCharacter(true);
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(player.GetObjectId());
        m_world.Frame();
        return player;
    }
    static void Click(const Player& player, const Npc& npc) {
        unsigned targetId = npc.GetObjectId();
        player.GetControllerAs<ControllerPlayer>()->HandleActionFromMouse(false, true, false, false, npc.GetCoords(),
                                                                          targetId);
    }

    static Vec3 At(float x) { return TestWorld::kMiddle + Vec3{x, 0, 0}; }
    WorldVec3 PlaceAt(float x) const { return {&m_world.GetRegion(), At(x)}; }
    static float GetX(const Entity& entity) { return (entity.GetCoords().GetRegionPosition() - TestWorld::kMiddle).x; }

    static ControllerNpc2& GetController(const Npc& npc) { return *npc.GetControllerAs<ControllerNpc2>(); }
    static std::string GetState(const Npc& npc) {
        // Gives an empty string when there is no controller or it has no state yet, so that
        // comparisons simply fail.
        const auto* controller = npc.GetControllerAs<ControllerAI>();
        return controller && controller->GetExecutingStateName() ? controller->GetExecutingStateName() : "";
    }
    static std::string GetAnimation(const Npc& npc) {
        // The name without its extension, so "Walk.anm" gives "Walk". Empty when nothing plays.
        const GraphicsAnim* animation = npc.GetCurrentAnimation();
        return animation ? animation->GetName().substr(0, animation->GetName().find('.')) : "";
    }
    static std::vector<std::string> GetVoices() {
        std::vector<std::string> lines;
        for (const Voice& voice : gEngine->GetSoundManager()->GetVoices()) lines.push_back(voice.record);
        return lines;
    }

    // Milliseconds until the condition holds, kNever at most.
    static constexpr int kNever = 60000;
    // The condition is tested before the first frame, so one that already holds gives 0, and then
    // once per frame, which lets it gather data as it goes. Time is counted in whole frames, so a
    // wait in vain gives exactly kNever as long as kFrameMs divides it.
    template <class Condition>
    int WaitFor(Condition condition) {
        int ms = 0;
        for (; ms < kNever && !condition(); ms += TestWorld::kFrameMs) m_world.Frame();
        return ms;
    }
    int WaitForState(const Npc& npc, const std::string& state) {
        return WaitFor([&] { return GetState(npc) == state; });
    }
    // Rounds down to whole frames: less than one frame's time runs none.
    void Wait(int ms) { m_world.Frames(ms / TestWorld::kFrameMs); }

    // Declared before the world so that it is destroyed after it, as the world's objects may refer
    // to it until their end.
    Windows m_windows;
    TestWorld m_world;

private:
    // These names serve twice: for the records of the clips and for the entries that refer to
    // them. GetAnimation returns them too. An animation that is not listed here, such as Kick, is
    // one that these characters lack.
    static constexpr const char* kAnimations[] = {"AttackIdle", "LongIdle", "Run",   "Walk",     "Chat",
                                                  "Spawn",      "Emote",    "Rally", "BuffOther"};

    // A root with one speech below it.
    static Bytes MakeSmallTalk() {
        constexpr int kMagicWord = 0x20564E43, kVersion = 6;
        // The speech comes first because its bytes are placed inside those of the root.
        const Bytes speech(0, static_cast<int>(ConversationStepType::Speech), 0, "", Contents({}, {}));
        const Bytes root(1, static_cast<int>(ConversationStepType::Root), 0, "", Contents({}, {}), speech);
        return Bytes(kMagicWord, kVersion, 0, 1, root, Texts(4));
    }

    int m_numRecords = 0;
};

}  // namespace GAME
