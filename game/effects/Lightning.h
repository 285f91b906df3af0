#pragma once

#include <string>
#include <vector>

#include "engine/effects/LineEffect.h"

namespace GAME {

// Jagged bolts between two positions, which grow, stay and retract. The caster waits until the lightning has reached
// its target. It removes itself with its last bolt, or stays until destroyed if its record gives no time.
class Lightning : public LineEffect {
    GAME_CLASS(Lightning)

public:
    Lightning();

    void Load(const LoadTable&) override;
    void UpdateSelf(int elapsedMs) override;
    float GetFadeMultiplier(int bolt) override;

    void SetValues(const Color&, float width, float textureStretch, const std::string& texture,
                   const std::string& shader);
    void SetTarget(const WorldVec3& from, const WorldVec3& to);  // creates all bolts of the record
    void Generate(const WorldVec3& from, const WorldVec3& to, bool tendrils, int startAge, const Color&, int lifetimeMs,
                  float = 0);  // adds one bolt
    bool HasReachedTarget() const { return GetTravelPercentage() > 0.9999f; }
    bool IsEndless() const;  // one of its bolts has no lifetime, so it never removes itself
    const WorldVec3& GetTendrilSrc() const { return m_start; }
    WorldVec3 GetTendrilDest() const;  // a point near the end

private:
    struct LightningBolt {
        int lifetime = 0;  // ms, 0: without end
        float fade = 1;
    };

    void RecursiveGenerate(std::vector<Vec3>& bolt, const Vec3& start, const Vec3& end, int depth);
    void GrowAndShrink(const LightningBolt&);
    void ThrowTendril(size_t bolt);

    std::vector<LightningBolt> m_bolts;  // one for each of the lines
    bool m_isFromSky = false;
    bool m_hasTendrils = true;
    int m_numberOfBolts = 0;
    Color m_boltColor;
    int m_timeMin = 0, m_timeMax = 0;  // ms
    int m_lastTendrilPoint = -1;
};

}  // namespace GAME
