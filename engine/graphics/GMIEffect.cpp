/*
 * Computes the size of a shell over time: it grows towards a target, stays there, and shrinks to 0
 * once BeginFinishing was called. Update reports the end by returning false, after which the owner
 * calls OnFinished to tell the listener.
 */
#include "engine/graphics/GMIEffect.h"

#include <algorithm>

#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/objects/ObjectManager.h"

namespace GAME {

GMIEffect::~GMIEffect() = default;

bool GMIEffectIcey::IsCompatible(const GraphicsMeshInstance* instance) { return instance && instance->GetMesh(); }

GMIEffectIcey::GMIEffectIcey(GraphicsMeshInstance*, GMIEffectListener* listener, unsigned objectId,
                             float expansionTarget, float inflationRate, float deflationQuick,
                             const std::string& texture)
    : m_listener(listener),
      m_objectId(objectId),
      m_expansionTarget(expansionTarget),
      m_inflationRate(inflationRate),
      m_deflateRate(deflationQuick),
      m_texture(texture) {}

// A rate of 0 or less reaches the target at once.
bool GMIEffectIcey::Update(int elapsedMs) {
    // With an inflation rate of 2 and a target of 1, 250 ms give an expansion of 0.5, and 500 ms
    // or more give 1.
    const float seconds = static_cast<float>(elapsedMs) / 1000;
    if (m_finishing)
        m_expansion = m_deflateRate > 0 ? std::max(m_expansion - m_deflateRate * seconds, 0.0f) : 0;
    else
        m_expansion = m_inflationRate > 0 ? std::min(m_expansion + m_inflationRate * seconds, m_expansionTarget)
                                          : m_expansionTarget;
    // A shell at its target keeps returning true, so without BeginFinishing the effect does not
    // end.
    return !m_finishing || m_expansion > 0;
}

void GMIEffectIcey::OnFinished() {
    if (m_listener && ObjectManager::GetObject(m_objectId))
        m_listener->OnGMIEffectFinished(static_cast<int>(m_objectId));
}

}  // namespace GAME
