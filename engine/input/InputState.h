#pragma once

#include <array>
#include <cstddef>

#include "engine/geometry/Geometry.h"

namespace GAME {

enum class WidgetCursorType { Default = 1, ItemOnItem = 7 };

// Keys and cursor: written by the host before the frame, read by the game. Without a host no key is down.
class InputState {
public:
    enum class Key { Control, Shift, Alt };

    void SetKey(Key key, bool down) { m_keys[static_cast<size_t>(key)] = down; }
    bool IsKeyDown(Key key) const { return m_keys[static_cast<size_t>(key)]; }
    bool IsControlKeyDown() const { return IsKeyDown(Key::Control); }  // weapon tooltips show details
    void SetCursorPosition(const Vec2& position) { m_cursor = position; }
    const Vec2& GetCursorPosition() const { return m_cursor; }

private:
    std::array<bool, 3> m_keys{};
    Vec2 m_cursor;
};

}  // namespace GAME
