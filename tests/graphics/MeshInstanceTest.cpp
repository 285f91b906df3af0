/*
 * Checks the look of an actor: shared assets, fades, an effect laid over its mesh, and the state
 * that is saved or sent to other machines. Fades and effects advance with the world's frames, so
 * those tests step time and then ask the mesh instance or a listener. The state tests share a look
 * with a pose, transparencies and a blend factor. They write it to bytes and read it into a second
 * instance, which needs the same mesh first because the data is checked against its bones.
 */
#include <gmock/gmock.h>

#include <cstring>
#include <limits>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/graphics/GMIEffect.h"
#include "engine/graphics/GraphicsEngine.h"
#include "engine/graphics/GraphicsMesh.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/graphics/GraphicsTexture.h"
#include "engine/network/NetPacket.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/world/Actor.h"
#include "tests/TestWorld.h"

namespace GAME {

TEST(GraphicsEngineTest, AssetsAreSharedByNameAndMissingOnesAreNull) {
    TestWorld world;
    GraphicsEngine& graphics = *gEngine->GetGraphicsEngine();
    world.Record("items/sword.tex", {{"width", 32}, {"height", 96}});
    world.Record("items/broken.tex", {{"width", 0}, {"height", 96}});
    const GraphicsTexture* sword = graphics.LoadTexture("items/sword.tex");
    ASSERT_TRUE(sword);
    EXPECT_EQ(sword->GetHeight(), 96u);
    // Another case and another slash lead to the same object, so the names are brought into one
    // form before the lookup.
    EXPECT_EQ(graphics.LoadTexture("Items\\Sword.tex"), sword);
    // The broken texture has a record, but its width of 0 makes it count as missing. A path that
    // climbs out of the folder finds nothing, even though its end matches a known name.
    for (const char* missing : {"", "items/broken.tex", "items/shield.tex", "../items/sword.tex"})
        EXPECT_FALSE(graphics.LoadTexture(missing)) << missing;
    graphics.UnloadTexture(nullptr);
}

TEST(MeshInstanceTest, FadesAndDissolvesEnd) {
    TestWorld world;
    world.Record("ghost", {{"Class", "Actor"}});
    GraphicsMeshInstance& look = *world.Spawn<Actor>("ghost").GetMeshInstance();

    look.BeginFade(255, 255, 255, 0.5f);
    // The half second is reached exactly with the next frame: 499 + 1 = 500 ms.
    world.Frame(499);
    EXPECT_FALSE(look.GetIsFaded());
    world.Frame(1);
    EXPECT_TRUE(look.GetIsFaded());
    EXPECT_TRUE(look.GetIsDissolved()) << "some begin the one and wait for the other";

    look.BeginUnDissolve(0, 0, 0, 0.1f, "", true);
    world.Frame(200);
    EXPECT_FALSE(look.GetIsDissolved());

    // A duration of zero does not end the dissolve at once. It ends in the next frame, however
    // short, so callers can wait for it in the same way as for a longer one.
    look.BeginDissolve(0, 0, 0, 0, "", true);
    EXPECT_FALSE(look.GetIsFaded());
    world.Frame(1);
    EXPECT_TRUE(look.GetIsFaded());
}

TEST(MeshInstanceTest, AnIcyShellSwellsShrinksAndReportsItsEndOnce) {
    // The listener is declared before the world and so outlives it, because effects in the world
    // hold a pointer to it.
    struct Listener : GMIEffectListener {
        void OnGMIEffectFinished(int objectId) override { finished.push_back(objectId); }
        std::vector<int> finished;
    } listener;
    TestWorld world;
    world.Record("block.msh", {});
    world.Record("block", {{"Class", "Actor"}, {"mesh", "block.msh"}});
    world.Record("bare", {{"Class", "Actor"}});
    EXPECT_FALSE(GMIEffectIcey::IsCompatible(world.Spawn<Actor>("bare").GetMeshInstance()));

    // Lays a shell over the actor's mesh and returns it for the test to steer. Nothing here
    // deletes it, and the pointer is not used after BeginFinishing, as the shell may end in any
    // later frame.
    const auto freeze = [&](Actor& actor) {
        EXPECT_TRUE(GMIEffectIcey::IsCompatible(actor.GetMeshInstance()));
        auto* shell = new GMIEffectIcey(actor.GetMeshInstance(), &listener, actor.GetObjectId(), 1, 10, 2, "");
        actor.GetMeshInstance()->InstallGMIEffect(shell);
        return shell;
    };
    Actor& block = world.Spawn<Actor>("block");
    GMIEffectIcey* shell = freeze(block);
    world.Frames(20);
    EXPECT_FLOAT_EQ(shell->GetExpansion(), 1);
    shell->BeginFinishing();
    // After 400 ms the shell is still shrinking, so its end is not reported yet.
    world.Frame(400);
    EXPECT_THAT(listener.finished, testing::IsEmpty());
    world.Frames(10);
    EXPECT_THAT(listener.finished, testing::ElementsAre(static_cast<int>(block.GetObjectId())));

    Actor& gone = world.Spawn<Actor>("block");
    freeze(gone)->BeginFinishing();
    // The actor goes while its shell is still finishing. The count stays at 1: a destroyed actor
    // reports no end, and the first shell does not report a second time.
    ObjectManager::DestroyObject(&gone);
    world.Frames(10);
    EXPECT_EQ(listener.finished.size(), 1u);
}

class LookStateTest : public testing::Test {
protected:
    // The mesh has two bones but just the second is posed, so bone numbers have to be stored with
    // the pose. Infinity is among the transparencies because it must survive saving unchanged.
    LookStateTest() {
        world.Record("gate.msh", {{"boneNames", {"Left", "Right"}}});
        look.SetMesh("gate.msh");
        SkeletalPose pose;
        pose.SetBoneCoords(1, {.origin = {1, 2, 3}});
        look.SetSkeletalPose(pose);
        look.SetBoneTransparancies({std::numeric_limits<float>::infinity(), 0.5f});
        look.SetGlobalBlendAlphaMultiplier(0.25f);
    }

    TestWorld world;
    GraphicsMeshInstance look;
};

TEST_F(LookStateTest, ComesBackAsItWasSaved) {
    BinaryWriter writer;
    look.SaveState(writer);
    GraphicsMeshInstance copy;
    copy.SetMesh("gate.msh");
    BinaryReader reader(writer.GetData().data(), writer.GetData().size());
    copy.RestoreState(reader);
    EXPECT_FALSE(reader.HasFailed());
    EXPECT_EQ(reader.GetBytesLeft(), 0u);
    EXPECT_EQ(copy.GetSkeletalPose().GetBones(), look.GetSkeletalPose().GetBones());
    EXPECT_EQ(copy.GetBoneTransparancies(), look.GetBoneTransparancies());
    EXPECT_EQ(copy.GetGlobalBlendAlphaMultiplier(), 0.25f);
}

TEST_F(LookStateTest, TravelsToOtherMachines) {
    NetPacket packet(static_cast<PACKET_TYPE>(1));
    NetPacketOutBuffer out(&packet);
    look.WriteReplicationData(out);
    // Done comes before the packet's buffer and size are read, as it closes the writing.
    out.Done();

    // Succeeds when the reader has not failed and no byte is left over, so a reader that takes too
    // little is noticed as well.
    const auto receive = [&](GraphicsMeshInstance& copy) {
        NetPacketInBuffer in(packet.GetHeader(), packet.GetOutBuffer(), static_cast<int>(packet.GetOutBufferSize()));
        copy.ReadReplicationData(in);
        return !in.HasFailed() && in.Remaining() == 0;
    };
    GraphicsMeshInstance copy, other;
    copy.SetMesh("gate.msh");
    EXPECT_TRUE(receive(copy));
    EXPECT_EQ(copy.GetSkeletalPose().GetBones(), look.GetSkeletalPose().GetBones());
    EXPECT_FALSE(receive(other)) << "it has no bones";
}

TEST_F(LookStateTest, DamagedStateChangesNothing) {
    BinaryWriter writer;
    look.SaveState(writer);
    const std::vector<std::byte> whole(writer.GetData().begin(), writer.GetData().end());
    // Byte offsets in the saved state: the number of posed bones, the number of transparencies,
    // the number of the first posed bone, and the first value of its place. They must follow any
    // change to the order in which SaveState writes.
    constexpr size_t kNumPosed = 0, kNumTransparencies = 4, kFirstBone = 12, kFirstFloat = 16;
    struct Case {
        const char* what;
        size_t size, place;
        uint32_t value;
    };
    // Each case damages one thing. The first writes bone 1 over the bone 1 that is already there,
    // so just the missing byte counts. The counts and numbers go barely past the mesh's two bones
    // where they can: 3 transparencies, and bone 2 where 0 and 1 exist.
    const Case cases[] = {
        {"cut short", whole.size() - 1, kFirstBone, 1},
        {"more bones than the mesh has", whole.size(), kNumPosed, 0xFFFFFFFF},
        {"more transparencies than bones", whole.size(), kNumTransparencies, 3},
        {"a bone outside the mesh", whole.size(), kFirstBone, 2},
        {"a place that is not a number", whole.size(), kFirstFloat, 0x7FC00000},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        std::vector<std::byte> data = whole;
        std::memcpy(&data[test.place], &test.value, sizeof test.value);
        GraphicsMeshInstance copy;
        copy.SetMesh("gate.msh");
        BinaryReader reader(data.data(), test.size);
        copy.RestoreState(reader);
        EXPECT_TRUE(reader.HasFailed());
        // A failed read leaves the copy with its defaults, including parts that stood in the data
        // ahead of the damage.
        EXPECT_TRUE(copy.GetSkeletalPose().IsEmpty());
        EXPECT_TRUE(copy.GetBoneTransparancies().empty());
        EXPECT_EQ(copy.GetGlobalBlendAlphaMultiplier(), 1);
    }
}

}  // namespace GAME
