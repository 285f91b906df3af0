#pragma once

#include <string>
#include <vector>

#include "engine/effects/UnattendedEntity.h"
#include "engine/graphics/GraphicsCanvas.h"

namespace GAME {

// A straight beam from one place to another.
class LineEffect2 : public UnattendedEntity, public GraphicsRenderable {
    GAME_CLASS(LineEffect2)

public:
    void Load(const LoadTable&) override;
    void UpdateBoundingBox() override;

    void SetStart(const WorldVec3& start);
    void SetEnd(const WorldVec3& end);
    void Generate() { Generate(0, 1); }  // rebuilds the points
    const WorldVec3& GetStart() const { return m_start; }
    const WorldVec3& GetEnd() const { return m_end; }
    Vec3 GetDirection() const { return m_direction; }  // unit vector; keeps its last value while both ends coincide
    float GetLength() const;                           // 0 while either end has no region

protected:
    virtual void Generate(float startFraction, float endFraction);

    std::vector<Vec3> m_points;  // relative to the start
    float m_segmentLength = 1, m_endAlpha = 0, m_textureStretch = 1, m_textureOffset = 0;
    Color m_color{1, 1, 1, 1};
    std::string m_texture, m_shader;

private:
    void UpdateDirection();

    WorldVec3 m_start, m_end;
    Vec3 m_direction{0, 0, 1};
};

}  // namespace GAME
