#pragma once

#include <string>

namespace GAME {

// Stands in whatever makes other things as it loads: records may name each other in a circle.
class NestedSpawning {
public:
    explicit NestedSpawning(const std::string& record);
    ~NestedSpawning() { --s_depth; }
    NestedSpawning(const NestedSpawning&) = delete;
    NestedSpawning& operator=(const NestedSpawning&) = delete;

    bool IsEndless() const { return s_depth > kDeepest; }

private:
    static constexpr int kDeepest = 8;
    static int s_depth;
};

}  // namespace GAME
