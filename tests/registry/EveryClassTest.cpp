// Walks the class registry, so a new class is covered without a line here. It is a program of its own because the other
// test programs register classes of theirs.
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "engine/core/Engine.h"
#include "engine/world/Entity.h"
#include "engine/world/World.h"
#include "tests/TestWorld.h"

namespace GAME {
namespace {

void CollectClassNames(const RTTI_ClassInfo& classInfo, std::vector<std::string>& names) {
    names.push_back(classInfo.GetName());
    for (const RTTI_ClassInfo* child : classInfo.GetChildren()) CollectClassNames(*child, names);
}

std::vector<std::string> GetAllClassNames() {
    std::vector<std::string> names;
    CollectClassNames(Object::classInfo, names);
    std::ranges::sort(names);
    return names;
}

// The world fails the test for every object that is left when it ends.
class EveryClassTest : public testing::TestWithParam<std::string> {
protected:
    static constexpr const char* kRecord = "itself";

    void LiveAndGo(LoadTable record) {
        m_world.Record(kRecord, std::move(record));
        Object* object = ObjectManager::CreateObjectFromFile(kRecord);
        if (m_world.HasLogged("class " + GetParam() + " is abstract")) return;
        ASSERT_NE(object, nullptr);
        EXPECT_EQ(object->GetRTTIClassInfo()->GetName(), GetParam());
        EXPECT_EQ(m_world.CountObjects(kRecord), 1) << "loading has made the record again";

        const unsigned id = object->GetObjectId();
        if (auto* entity = DynamicCast<Entity>(object)) {
            gEngine->GetWorld()->AddEntity(entity, m_world.At(512, 512), true);
            m_world.Frames(5);
            m_world.Frames(3, 1000);
        }
        ObjectManager::DestroyObject(id);
        m_world.Frame();
    }

    TestWorld m_world;
};

TEST_P(EveryClassTest, LivesAndGoesWithAnEmptyRecord) { LiveAndGo({{"Class", GetParam()}}); }

TEST_P(EveryClassTest, LivesAndGoesWithARecordThatNamesItselfEverywhere) {
    // Like a file, the record comes to an end: a list of numbered keys is read until one is missing.
    constexpr int kMostTexts = 20'000;
    LoadTable record{{"Class", GetParam()}};
    record.SetTextOfMissingKeys([count = 0]() mutable { return ++count <= kMostTexts ? kRecord : ""; });
    LiveAndGo(std::move(record));
}

INSTANTIATE_TEST_SUITE_P(Registry, EveryClassTest, testing::ValuesIn(GetAllClassNames()),
                         [](const auto& info) { return info.param; });

}  // namespace
}  // namespace GAME
