#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/geometry/Geometry.h"

namespace GAME {

class GraphicsAnim;
class GraphicsMesh;
class GraphicsMeshInstance;
class GraphicsTexture;

// Loads and shares textures, animations and meshes, and updates the mesh instances of actors. Owned by Engine. The loot
// worker may load too; assets stay until the engine shuts down.
class GraphicsEngine {
public:
    GraphicsEngine();
    ~GraphicsEngine();

    // Null for an empty name or a missing record. Unloading takes null, too.
    GraphicsTexture* LoadTexture(const std::string& name);
    void UnloadTexture(GraphicsTexture*);
    GraphicsAnim* LoadAnimation(const std::string& name);
    void UnloadAnimation(GraphicsAnim*) {}
    GraphicsMesh* LoadMesh(const std::string& name);

    bool IsUIScalingEnabled() const { return m_uiScale > 0; }  // false until a scale is set
    Rect GetUIScaledRect(const Rect&) const;                   // width and height times the scale
    void SetUIScale(float scale) { m_uiScale = scale; }

    void Update(int elapsedMs);  // called every frame: advances actors' animations, fades and mesh effects

    // Counts frames, so that an animation started in this frame can wait for the next.
    void BeginFrame() { ++m_frame; }
    unsigned GetFrame() const { return m_frame; }

private:
    friend class GraphicsMeshInstance;

    template <class Asset>
    using AssetMap = std::unordered_map<std::string, std::unique_ptr<Asset>>;
    template <class Asset>
    Asset* LoadAsset(AssetMap<Asset>&, const std::string& name);

    void AddRunning(GraphicsMeshInstance&);
    void RemoveRunning(GraphicsMeshInstance&);

    std::mutex m_lock;  // guards the three maps
    AssetMap<GraphicsTexture> m_textures;
    AssetMap<GraphicsAnim> m_anims;
    AssetMap<GraphicsMesh> m_meshes;

    float m_uiScale = 0;
    unsigned m_frame = 0;
    std::vector<GraphicsMeshInstance*> m_running;  // removal leaves a hole
};

}  // namespace GAME
