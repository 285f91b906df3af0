/*
 * Checks how classes describe themselves at run time: a chain of three plant classes and one class
 * apart are registered child first, then asked for ancestry, casts, lookup by name and creation by
 * name. Registration is global to the process and outlasts a test, so the test that registers a
 * name twice runs in a child process.
 */
#include <gmock/gmock.h>

#include <cstdlib>
#include <memory>

#include "engine/core/Engine.h"
#include "engine/objects/Object.h"

namespace GAME {

class Plant : public Object {
    GAME_CLASS(Plant)
};
class Tree : public Plant {
    GAME_CLASS(Tree)
};
class Oak : public Tree {
    GAME_CLASS(Oak)
};
class Stone : public Object {
    GAME_CLASS(Stone)
};

// Children may register before their parents, as they do when these lie in a source file that comes later.
REGISTER_CLASS(Oak, Tree)
REGISTER_CLASS(Tree, Plant)
REGISTER_CLASS(Plant, Object)
REGISTER_CLASS(Stone, Object)

TEST(ClassInfoTest, ClassesKnowTheirAncestors) {
    const RTTI_ClassInfo* oak = Oak::GetStaticClassInfo();
    for (const RTTI_ClassInfo* info : {&Oak::classInfo, &Tree::classInfo, &Plant::classInfo, &Object::classInfo}) {
        EXPECT_TRUE(oak->IsA(info)) << info->GetName();
    }
    EXPECT_FALSE(oak->IsA(&Stone::classInfo));
    EXPECT_FALSE(Plant::classInfo.IsA(oak));
    EXPECT_FALSE(oak->IsA(nullptr));
    EXPECT_EQ(oak->GetParent(), &Tree::classInfo);
    EXPECT_THAT(Tree::classInfo.GetChildren(), testing::ElementsAre(oak));

    const Oak object;
    EXPECT_NE(DynamicCast<Plant>(&object), nullptr);
    EXPECT_EQ(DynamicCast<Stone>(&object), nullptr);
    EXPECT_EQ(DynamicCast<Plant>(static_cast<Object*>(nullptr)), nullptr);
}

TEST(ClassInfoTest, ClassesAreFoundByTheirExactName) {
    EXPECT_EQ(RTTI_ClassInfo::Find("Oak"), &Oak::classInfo);
    EXPECT_EQ(RTTI_ClassInfo::Find("oak"), nullptr);
    EXPECT_EQ(RTTI_ClassInfo::CreateObjectByName("Elm"), nullptr);
    const std::unique_ptr<Object> object(RTTI_ClassInfo::CreateObjectByName("Oak"));
    ASSERT_NE(object, nullptr);
    EXPECT_EQ(object->GetRTTIClassInfo(), &Oak::classInfo);
    // Made straight from its class information, without ObjectManager, the object has id 0 and
    // belongs to the caller, hence the unique_ptr.
    EXPECT_EQ(object->GetObjectId(), 0u);
}

// In a process of its own, since a class stays registered.
[[noreturn]] void RegisterSecondOak() {
    static constinit RTTI_ClassInfo secondOak{"Oak", &Stone::classInfo, &Stone::RTTI_new};
    const bool isRefused = !RTTI_ClassInfo::Register(secondOak) && RTTI_ClassInfo::Find("Oak") == &Oak::classInfo;
    { Engine engine({.dataFolder = "", .userFolder = "/dev/null", .workerThread = false}); }
    std::exit(isRefused ? 0 : 1);
}

TEST(ClassInfoTest, FirstClassOfANameStays) {
    EXPECT_EXIT(RegisterSecondOak(), testing::ExitedWithCode(0), "RTTI: class Oak is registered twice.");
}

}  // namespace GAME
