/*
 * Gives a test a level that is written as text, loaded, left and loaded again. Plan and PlanLine
 * gather lines; the first Enter puts the line of region 10 in front and reads them all, and later
 * visits only load the level once more. All planning therefore comes before the first Enter, and
 * entities have to be looked up again after a Leave. Click and WaitFor drive the player, while
 * Replicate passes a thing through its own network data and hands back the copy.
 */
#pragma once

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "engine/map/MinimapGameNugget.h"
#include "engine/navigation/NavManager.h"
#include "engine/network/NetPacket.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/world/UniqueIdMap.h"
#include "engine/world/WorldFile.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/items/Item.h"
#include "game/player/controller/ControllerPlayer.h"
#include "tests/support/Attachments.h"
#include "tests/world/UseFixture.h"

namespace GAME {

// A level of its own, filled by a world file, that the main player enters, clicks in and leaves. He can kick, for 10.
class VisitFixture : public UseFixture {
protected:
    using Entries = std::vector<LoadTable::Entry>;
    // This is the middle of region 10, which Enter makes 200 by 200 metres.
    static constexpr Vec3 kCentre{100, 0, 100};

    explicit VisitFixture(TestWorld::Settings settings = {})
        : UseFixture(WithPlayerRecords(std::move(settings)), {{"actorHeight", 2},
                                                              {"unarmedAttackIdleAnimation1", "idle.anm"},
                                                              {"unarmedRunAnimation1", "idle.anm"},
                                                              {"unarmedDieAnimation1", "idle.anm"},
                                                              {"unarmedRespawnAnimation1", "idle.anm"},
                                                              {"unarmedPickupAnimation1", "pickup.anm"},
                                                              {"unarmedKickAnimation1", "kick.anm"}}) {
        // The keys {"lootTable", "one cap"} make a thing drop one cap.
        m_world.Record("cap", {{"Class", "Item"}});
        m_world.Record("caps", {{"Class", "LootItemTable_FixedWeight"}, {"lootName1", "cap"}, {"lootWeight1", 1}});
        m_world.Record(
            "one cap",
            {{"numberWeights", {0, 1000000}}, {"loot3Chance", 1}, {"loot3Name1", "caps"}, {"loot3Weight1", 1}});
        m_world.Text("SimpleStringFormat", L"%s");
    }

    // Before the first visit. Places are metres from the centre of the level.
    template <class T>
    UniqueId Plan(Entries record, const Vec3& offset = {}, const std::string& more = "") {
        // An offset of 20,0,0 is written as at=120.000000,0.000000,100.000000. No entity is made
        // here, just a record and a line of text.
        const Vec3 at = kCentre + offset;
        m_worldText += "place region=10 record=" + Write<T>(std::move(record)) + " at=" + std::to_string(at.x) + "," +
                       std::to_string(at.y) + "," + std::to_string(at.z) + " id=" + std::to_string(++m_numPlanned) +
                       " " + more + "\n";
        return {{0, 0, 0, m_numPlanned}};
    }
    void PlanLine(const std::string& line) { m_worldText += line + "\n"; }

    void Enter(const Vec3& offset = {0, 0, 3}) {
        // The level is null only until the text has been read, so this also tells the first visit
        // from later ones. The line of the region goes first because a place line can only name a
        // region above it.
        if (!m_level) {
            ReadWorldText("region id=10 size=200,20,200 offset=2000,0,0\n" + m_worldText, "test.world", GetWorld());
            m_level = GetWorld().GetRegionById(10);
        }
        GetWorld().LoadLevel(m_level);
        MovePlayer(offset);
        m_world.Frame();
    }
    void Leave() {
        // He goes back to the test world's own region first, so that he isn't inside the level
        // when it is unloaded.
        m_player->SetCoords(WorldCoords(m_world.At(512, 512)));
        GetWorld().UnloadLevel(m_level);
        m_world.Frame();
    }
    void Revisit(const Vec3& offset = {0, 0, 3}) {
        Leave();
        Enter(offset);
    }

    template <class T>
    static T* Find(const UniqueId& id) {
        // Look the thing up again after each Leave or Revisit instead of keeping the pointer,
        // which is void by then.
        return DynamicCast<T>(UniqueIdMap::Get()->GetEntity(id));
    }
    template <class T>
    std::vector<T*> FindAll() const {
        std::vector<T*> found;
        // The sphere reaches the middle of each side of the level, but not the corners, which are
        // about 141 metres from the centre.
        GetEntitiesInSphere(found, m_level, {kCentre, 100});
        return found;
    }
    WorldVec3 At(const Vec3& offset) const { return {m_level, kCentre + offset}; }
    void MovePlayer(const Vec3& offset) { m_player->SetCoords(WorldCoords(At(offset))); }
    bool IsBlocked(const Vec3& offset = {}) const { return !NavManager::Get()->IsPointOnPathMesh(At(offset)); }
    void Click(const Entity& target) {
        unsigned targetId = target.GetObjectId();
        // For a target that can't be attacked the enemy is set to 0, so that one from an earlier
        // click doesn't linger.
        GetController().SetCombatEnemy(GameEngine::IsAttackableClass(&target) ? targetId : 0);  // the pointer is on it
        GetController().HandleActionFromMouse(false, true, false, false, target.GetCoords(), targetId);
    }
    // False when it doesn't come true within 20 seconds.
    template <class Condition>
    bool WaitFor(Condition condition) {
        // The condition is tested before each frame, so one that already holds returns without any
        // time passing.
        for (int i = 0; i < 1000; ++i, m_world.Frame())
            if (condition()) return true;
        return false;
    }

    ControllerPlayer& GetController() const { return *m_player->GetControllerAs<ControllerPlayer>(); }
    static World& GetWorld() { return *gEngine->GetWorld(); }
    static std::vector<MinimapGameNugget> GetMapEntries(Entity& entity) {
        std::vector<MinimapGameNugget> entries;
        entity.AppendDetailMapData(entries);
        return entries;
    }
    // As a client that comes now gets it, 20 metres aside and past its first update.
    template <class T>
    T& Replicate(T& original) {
        // The reader below works on this packet's buffer, so the packet has to live until the copy
        // has read its data.
        const std::unique_ptr<NetPacket> packet(original.CreateSpawnNetPacket());
        NetPacketOutBuffer out(packet.get());
        original.WriteReplicationData(out);
        out.Done();
        NetPacketInBuffer in(packet->GetHeader(), packet->GetOutBuffer(), packet->GetOutBufferSize());
        T& copy = m_world.Make<T>(original.GetObjectName());
        copy.ReadReplicationData(in);
        // Together the two checks demand that the copy reads just what the original wrote: neither
        // past the end nor short of it.
        EXPECT_FALSE(in.HasFailed());
        EXPECT_EQ(in.Remaining(), 0u);
        copy.ApplyReplicationData();
        // The place counts from the centre of the level, so a copy lands at 120,0,100 wherever its
        // original stands.
        GetWorld().AddEntity(&copy, At({20, 0, 0}), true);
        m_world.Frame();
        return copy;
    }

    Region* m_level = nullptr;

private:
    static TestWorld::Settings WithPlayerRecords(TestWorld::Settings settings) {
        // The engine's settings are replaced as a whole, so what a caller put there is lost,
        // whereas the records below are added to his own.
        settings.gameEngine = {{"meleeTargetDistance", 2},
                               {"devotionCap", 50},
                               {"UICharWindowInventorySack0DimsX", 128},
                               {"UICharWindowInventorySack0DimsY", 128}};
        // At 30 frames for a second, as in the clips of the base fixture, the kick takes half a
        // second and calls FootHit after a sixth.
        settings.records.push_back({"kick.anm", {{"length", 15}, {"callbackNames", "FootHit"}, {"callbackFrames", 5}}});
        settings.records.push_back(
            {"pickup.anm", {{"length", 15}, {"callbackNames", "Pickup"}, {"callbackFrames", 5}}});
        settings.records.push_back({"records/skills/default/defaultkickattack.dbr",
                                    {{"Class", "Skill_Kick"}, {"skillMaxLevel", 1}, {"offensivePhysicalMin", 10}}});
        settings.records.push_back({"records/controllers/player/playercontroller.dbr",
                                    {{"Class", "ControllerPlayer"}, {"controllerDeathDelay", 1}}});
        return settings;
    }

    std::string m_worldText;
    // It is raised before use, so the first id is 1; a world file doesn't accept 0 as an id.
    uint32_t m_numPlanned = 0;
};

}  // namespace GAME
