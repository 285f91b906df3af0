#pragma once

#include <vector>

#include "engine/effects/LineEffect2.h"

namespace GAME {

// A beam that widens along its length and is pointed at both ends. It always shows its broad side.
class FlameBeam : public LineEffect2 {
    GAME_CLASS(FlameBeam)

public:
    using LineEffect2::Generate;
    void RenderPass(const RenderablePass&, const Name& pass, GraphicsCanvas&, const GraphicsSceneRenderer&) override;

protected:
    void Generate(float startFraction, float endFraction) override;

private:
    void AddPoint(float distance, float width);

    std::vector<float> m_widths;  // one for each point
};

}  // namespace GAME
