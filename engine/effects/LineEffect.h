#pragma once

#include <string>
#include <vector>

#include "engine/effects/UnattendedEntity.h"

namespace GAME {

// One or more lines between two points. They travel from start to end, and hits land on arrival.
class LineEffect : public UnattendedEntity {
    GAME_CLASS(LineEffect)

public:
    void Load(const LoadTable&) override;
    void UpdateBoundingBox() override;
    void UpdateSelf(int elapsedMs) override;  // age and travel advance here; overrides call it first
    virtual float GetFadeMultiplier(int /*line*/) { return m_defaultFade; }

    float GetTravelPercentage() const { return m_travel; }  // 0 to exactly 1; hits land above 0.9999
    void SetTopBottomPercent(float top, float bottom);      // the visible part; (0, 0): nothing
    float GetTopPercent() const { return m_topPercent; }
    float GetBottomPercent() const { return m_bottomPercent; }
    void SetTexture(const std::string& texture) { m_texture = texture; }
    void DoSetPauseAtTarget() { m_pausesAtTarget = true; }  // the line stops ageing on arrival
    void SetPause(bool paused);                             // false: the line ages again until it ends

    static Color ReadColor(const LoadTable&);  // for all line effects; the record holds integers up to 255

protected:
    // No lines if either end has no region.
    void SetStraightLines(const WorldVec3& from, const WorldVec3& to, int count);

    std::vector<std::vector<Vec3>> m_lines;  // points relative to the start
    Vec3 m_boxMin, m_boxMax;                 // opposite corners, relative to the start
    WorldVec3 m_start, m_end;
    Color m_color{1, 1, 1, 1};
    int m_age = 0;  // ms
    float m_width = 1, m_textureStretch = 1, m_defaultFade = 1, m_travel = 0;
    std::string m_texture, m_shader;

private:
    float m_topPercent = 1, m_bottomPercent = 0;
    int m_travelTime = 0;  // ms
    bool m_pausesAtTarget = false, m_isPaused = false;
};

// A flickering beam of several strands. It lasts until its owner calls Liberate.
class ChaosBeam : public LineEffect {
    GAME_CLASS(ChaosBeam)

public:
    struct Shape {
        int seed = 0;
        float amplitude = 0, speed = 0;
    };

    void SetEndPoints(const WorldVec3& from, const WorldVec3& to);
    void SetNumBeams(int count);
    void SetShape(int seed, float amplitude, float speed) { m_shape = {seed, amplitude, speed}; }
    const Shape& GetShape() const { return m_shape; }
    void Liberate();  // the owner gives it up; it then destroys itself

private:
    static constexpr int kMaxBeams = 64;

    int m_numBeams = 1;
    Shape m_shape;
};

// A strike that ends in bounded time. Damage waits until it is finished or its id no longer resolves.
class Lightning2 : public LineEffect {
    GAME_CLASS(Lightning2)

public:
    void SetEnd(const WorldVec3& end);
    void SetFromSky(bool fromSky);
    bool IsFinished() const { return m_travel >= 1; }

    void OnAddToWorld() override;
    void UpdateSelf(int elapsedMs) override;

private:
    void Strike();

    WorldVec3 m_target;
    bool m_isFromSky = false;
};

}  // namespace GAME
