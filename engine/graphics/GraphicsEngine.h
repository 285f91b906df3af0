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

// Loads and shares textures, clips and meshes, and advances what actors wear. One, owned by Engine.
// Loading may be called from the loot worker; assets stay until the engine ends.
class GraphicsEngine {
public:
    GraphicsEngine();
    ~GraphicsEngine();

    // Null for an empty name or a missing record. Unloading takes null, too.
    GraphicsTexture* LoadTexture(const std::string& name);
    void UnloadTexture(GraphicsTexture*);
    GraphicsAnim* LoadAnimation(const std::string& name);
    void UnloadAnimation(GraphicsAnim*);
    GraphicsMesh* LoadMesh(const std::string& name);

    bool IsUIScalingEnabled() const { return m_uiScale > 0; }  // false until a scale is set
    Rect GetUIScaledRect(const Rect&) const;                   // width and height times the scale
    void SetUIScale(float scale) { m_uiScale = scale; }

    void Update(int elapsedMs);  // by the engine's frame: clips, fades and mesh effects of actors

    // Tells clips that were started in this frame, and wait for the next, from those started before it began.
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

    std::mutex m_lock;  // of the three maps
    AssetMap<GraphicsTexture> m_textures;
    AssetMap<GraphicsAnim> m_anims;
    AssetMap<GraphicsMesh> m_meshes;

    float m_uiScale = 0;
    unsigned m_frame = 0;
    std::vector<GraphicsMeshInstance*> m_running;  // with holes where one was taken out
};

}  // namespace GAME
