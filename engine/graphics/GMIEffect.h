#pragma once

#include <string>

namespace GAME {

class GraphicsMeshInstance;

struct GMIEffectListener {
    virtual void OnGMIEffectFinished(int objectId) = 0;

protected:
    ~GMIEffectListener() = default;
};

// Effects on a mesh instance. The instance owns its effect and advances it.
class GMIEffect {
public:
    virtual ~GMIEffect();
    virtual bool Update(int elapsedMs) = 0;  // false: the effect has finished
    virtual void OnFinished() = 0;           // called after the instance has released the effect
};

// A shell that swells over the mesh and later shrinks away.
class GMIEffectIcey : public GMIEffect {
public:
    static bool IsCompatible(const GraphicsMeshInstance*);  // true if the instance has a mesh

    // Rates are per second. The listener is called only while `objectId` still names an object.
    GMIEffectIcey(GraphicsMeshInstance*, GMIEffectListener*, unsigned objectId, float expansionTarget,
                  float inflationRate, float deflationQuick, const std::string& texture);

    void SetUniformScaleFactor(float factor) { m_scaleFactor = factor; }
    void SetDeflateRate(float rate) { m_deflateRate = rate; }
    void BeginFinishing() { m_finishing = true; }
    bool Update(int elapsedMs) override;
    void OnFinished() override;

    float GetExpansion() const { return m_expansion * m_scaleFactor; }
    const std::string& GetTexture() const { return m_texture; }

private:
    GMIEffectListener* m_listener;
    unsigned m_objectId;
    float m_expansionTarget, m_inflationRate, m_deflateRate;
    float m_expansion = 0, m_scaleFactor = 1;
    bool m_finishing = false;
    std::string m_texture;
};

}  // namespace GAME
