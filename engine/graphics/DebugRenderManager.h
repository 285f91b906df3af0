#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/geometry/WorldPosition.h"

namespace GAME {

// Debug shapes, kept for one frame and collected only while enabled.
class DebugRenderManager {
public:
    struct Shape {
        enum class Kind { Sphere, Ray, Box, Circle, Line, Text };
        Kind kind;
        WorldCoords place;  // centre, start or frame
        Vec3 extents;       // half sizes, or the vector from start to end
        float radius = 0;
        Color color;
        std::string text;
    };

    void SetEnabled(bool enabled) { m_isEnabled = enabled; }
    bool IsEnabled() const { return m_isEnabled; }

    void RenderSphere(const WorldVec3&, float radius, const Color&);
    void RenderRay(const WorldRay&, float length, const Color&);
    void RenderBox(Region*, const ABBox&, const Color&);
    void RenderBox(const WorldCoords& frame, const Vec3& extents, const Color&);
    void RenderCircleXZ(Region*, const Vec3& centre, float radius, const Color&);
    void RenderLine(Region*, const Vec3& from, const Vec3& to, const Color&);
    void RenderText(const WorldVec3&, const std::string&, const Color&);
    void SetLocalRegion(Region* region) { m_localRegion = region; }
    Region* GetLocalRegion() const { return m_localRegion; }

    const std::vector<Shape>& GetShapes() const { return m_shapes; }
    void Clear() { m_shapes.clear(); }  // called by the engine, when a frame begins

private:
    bool m_isEnabled = false;
    Region* m_localRegion = nullptr;
    std::vector<Shape> m_shapes;
};

// Which helper objects the editor can show and hide, by category. Used only while the engine runs as the editor.
class EditorFilter {
public:
    enum Category {
        kSkillLocation = 1,
        kSoundObject = 2,
        kProxy = 3,
        kPatrolPoint = 5,
        kWanderPoint = 6,
        kBossTeleportPoint = 7
    };

    static EditorFilter* Get();
    void AddFilterObject(unsigned id, int category);
    void RemoveFilterObject(unsigned id);  // ignores an unknown id
    const std::map<unsigned, int>& GetObjects() const { return m_categories; }

private:
    std::map<unsigned, int> m_categories;
};

}  // namespace GAME
