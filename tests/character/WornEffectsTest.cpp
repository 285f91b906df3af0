/*
 * Puts timed auras, a switchable effect pack and layered garments on one character and checks what
 * stays visible of each as the world steps on. The fixture records the effect, the meshes and the
 * character anew for each test, and time passes only when a test asks for frames. An effect counts
 * as on while it emits, which is not the same as being there, since it outlives its emission until
 * its last particle has died.
 */
#include <gmock/gmock.h>

#include "engine/core/Engine.h"
#include "engine/effects/EffectEntity.h"
#include "engine/graphics/GraphicsMesh.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "game/character/AuraManager.h"
#include "game/character/CharFxPak.h"
#include "game/character/Character.h"
#include "game/character/GarmentManager.h"
#include "tests/TestWorld.h"

namespace GAME {

class WornEffectsTest : public testing::Test {
protected:
    WornEffectsTest() {
        world.Record("glow", {{"Class", "EffectEntity"}, {"emitTime", 0.1}, {"particleLife", 1}});
        for (const char* mesh : {"skin.msh", "robe.msh", "shirt.msh"}) world.Record(mesh, {});
        world.Record(
            "witch",
            {{"Class", "Character"}, {"characterLife", 10}, {"mesh", "skin.msh"}, {"baseTexture", "skin.tex"}});
        witch = &world.Spawn<Character>("witch");
        world.Frame();
    }

    TestWorld world;
    Character* witch;
};

TEST_F(WornEffectsTest, AnAuraGlowsForItsTimeAndThenFades) {
    AuraManager auras;
    const unsigned id = auras.Add(*witch, "glow", false, 3);
    // The time of 0 is no limit for this one: it must still glow after 3100 ms.
    const unsigned lasting = auras.Add(*witch, "glow", true, 0);
    EXPECT_EQ(auras.Add(*witch, "nothing", true, 0), 0u);
    const auto glows = [](unsigned aura) {
        // Looked up by id each time, because the entity is deleted once it has faded; a missing
        // one counts as dark.
        const EffectEntity* const effect = ObjectManager::GetObject<EffectEntity>(aura);
        return effect && effect->IsEmitting();
    };
    const auto wait = [&](int ms) {
        // Both need the same time, or the aura's limit and the age of its particles would drift
        // apart.
        auras.Update(*witch, ms);
        world.Frame(ms);
    };
    wait(2900);
    EXPECT_TRUE(glows(id));
    // 2900 + 200 = 3100 ms, just past the three seconds of the first aura.
    wait(200);
    EXPECT_FALSE(glows(id));
    EXPECT_TRUE(glows(lasting));
    wait(1100);
    EXPECT_EQ(ObjectManager::GetObject(id), nullptr) << "its last particle is gone";
    auras.Remove(*witch, lasting);
    EXPECT_FALSE(glows(lasting));
}

TEST_F(WornEffectsTest, APackIsSwitchedOnAndOffAsOne) {
    world.Record("burning", {{"particleEffectNames", {"glow", "glow"}}, {"particleAttachPoints", "Head"}});
    const auto numEmitting = [&] {
        int count = 0;
        for (unsigned i = 0; i < witch->GetNumAttachedEntities(); ++i) {
            const EffectEntity* const effect = DynamicCast<EffectEntity>(witch->GetAttachedEntity(i));
            count += effect && effect->IsEmitting();
        }
        return count;
    };
    CharFxPak pak;
    EXPECT_FALSE(pak.LoadFromDatabase("nothing"));
    EXPECT_TRUE(pak.LoadFromDatabase("burning"));
    pak.SetParent(witch->GetObjectId());
    pak.InitializeFxPak();
    EXPECT_EQ(numEmitting(), 0);
    pak.Enable(true);
    // Switching on twice must not double the effects: two are expected, not four.
    pak.Enable(true);
    EXPECT_EQ(numEmitting(), 2);
    pak.Enable(false);
    EXPECT_EQ(numEmitting(), 0);
    pak.UnLoad();
    // 3 * 600 = 1800 ms, enough for particles that live one second to die and for the effects to
    // come off the character.
    world.Frames(3, 600);
    EXPECT_EQ(witch->GetNumAttachedEntities(), 0u);
}

TEST_F(WornEffectsTest, AVestmentHidesTheClothes) {
    GarmentManager& garments = witch->GetGarmentManager();
    const auto look = [&] {
        const GraphicsMeshInstance& instance = *witch->GetMeshInstance();
        return instance.GetMesh()->GetFileName() + " " + instance.GetBaseTexture();
    };
    EXPECT_EQ(look(), "skin.msh skin.tex");
    garments.SetVestment(*witch, "robe.msh", "robe.tex", "");
    // The shirt is set while the robe covers it. It must be kept though it doesn't show, as it
    // appears once the robe is off.
    garments.SetClothing(*witch, "shirt.msh", "shirt.tex", "");
    EXPECT_EQ(look(), "robe.msh robe.tex");
    garments.SetVestment(*witch, "", "", "");
    EXPECT_EQ(look(), "shirt.msh shirt.tex");
    garments.SetClothing(*witch, "", "", "");
    EXPECT_EQ(look(), "skin.msh skin.tex");
}

}  // namespace GAME
