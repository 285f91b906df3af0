/*
 * Checks the camera's view, the painted terrain patches and the canvas that collects triangles.
 * The camera test compares points in the world with the view's bounds, while the other two write
 * data and read it back.
 */
#include <gtest/gtest.h>

#include "engine/data/BinaryStream.h"
#include "engine/graphics/GraphicsCanvas.h"
#include "engine/graphics/TerrainPatch.h"
#include "engine/graphics/WorldCamera.h"
#include "tests/TestWorld.h"

namespace GAME {

TEST(WorldCameraTest, SeesItsTargetAndNotWhatLiesBehindIt) {
    TestWorld world;
    WorldCamera camera;
    EXPECT_FALSE(camera.GetRegion());
    camera.SetTarget(world.At(100, 100));
    camera.SetCameraPitch(0.5f);
    // The yaw must not change the distance to the target. A point 5 behind the camera is out of
    // view, and so is one 101 ahead, which lies beyond the far end.
    for (const float yaw : {0.0f, 1.5f, 3.0f}) {
        SCOPED_TRACE(yaw);
        camera.SetCameraYaw(yaw);
        const WorldCoords coords = camera.GetCoords();
        EXPECT_NEAR((world.At(100, 100) - coords).Length(), camera.GetCameraDistance(), 0.001);
        EXPECT_GT(coords.GetRegionPosition().y, 0);
        const Frustum view = camera.GetFrustum().GetRegionFrustum();
        EXPECT_TRUE(Contains(view, {100, 0, 100}));
        EXPECT_FALSE(Contains(view, coords.GetRegionPosition() - coords.GetForward() * 5));
        EXPECT_FALSE(Contains(view, coords.GetRegionPosition() + coords.GetForward() * 101));
    }
}

TEST(TerrainPatchTest, KeepsWhatWasPaintedAndRefusesDamagedData) {
    TerrainPatch painted;
    EXPECT_FALSE(painted.HasData());
    painted.SetOpacity(3, 5, 1);
    // Columns count from zero, so this one is the first outside the patch.
    painted.SetOpacity(painted.GetWidth(), 0, 1);
    BinaryWriter writer;
    painted.Write(writer);

    TerrainPatchRT patch;
    BinaryReader reader(writer.GetData().data(), writer.GetData().size());
    patch.Read(reader);
    EXPECT_EQ(patch.GetOpacity(3, 5), 1);
    // The same place with its numbers swapped shows that rows and columns are not mixed up.
    EXPECT_EQ(patch.GetOpacity(5, 3), 0);
    EXPECT_EQ(patch.GetWidth(), painted.GetWidth());

    TerrainPatchRT damaged;
    BinaryReader cut(writer.GetData().data(), writer.GetData().size() - 1);
    damaged.Read(cut);
    EXPECT_TRUE(cut.HasFailed());
    EXPECT_FALSE(damaged.HasData());
}

TEST(GraphicsCanvasTest, KeepsWhatWasWrittenIntoItsBuffers) {
    GraphicsCanvas plain;
    EXPECT_FALSE(plain.LockVertices(4, 24));
    EXPECT_FALSE(plain.LockIndices(6));

    GraphicsCanvas canvas(true);
    // A vertex of 24 bytes holds 6 floats, so this is the first float of the second vertex.
    static_cast<float*>(canvas.LockVertices(4, 24))[6] = 2.5f;
    canvas.LockIndices(6)[5] = 3;
    canvas.RenderTriangles("beam", {}, 4, 2);
    // Locking again after drawing must not disturb the triangles already handed in, which need
    // their own copy of the data.
    canvas.LockVertices(1, 24);
    ASSERT_EQ(canvas.GetTriangles().size(), 1u);
    EXPECT_EQ(reinterpret_cast<const float*>(canvas.GetTriangles()[0].vertexData.data())[6], 2.5f);
    EXPECT_EQ(canvas.GetTriangles()[0].indices[5], 3);
}

}  // namespace GAME
