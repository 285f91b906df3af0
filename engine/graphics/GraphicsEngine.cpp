/*
 * Caches assets by path and advances the mesh instances that are in use. A load looks in the map
 * of its type and builds the asset from its record on the first request. Running instances sit in
 * a list, and each knows its own index there, so the list and the indexes must change together.
 */
#include "engine/graphics/GraphicsEngine.h"

#include "engine/core/Prefetch.h"
#include "engine/data/Text.h"
#include "engine/graphics/GraphicsAnim.h"
#include "engine/graphics/GraphicsMesh.h"
#include "engine/graphics/GraphicsMeshInstance.h"
#include "engine/graphics/GraphicsTexture.h"
#include "engine/objects/ObjectManager.h"

namespace GAME {

GraphicsEngine::GraphicsEngine() = default;
GraphicsEngine::~GraphicsEngine() = default;

// The normalized path is the key, so spellings that normalize alike share one asset. The lock is
// held while the asset is built, so two threads cannot build it twice; as the mutex is not
// recursive, an asset's constructor must not load through this engine. A missing record is not
// remembered and is looked up again next time.
template <class Asset>
Asset* GraphicsEngine::LoadAsset(AssetMap<Asset>& assets, const std::string& name) {
    if (name.empty()) return nullptr;
    std::string key = name;
    NormalizePathInPlace(key);
    std::lock_guard lock(m_lock);
    if (const auto found = assets.find(key); found != assets.end()) return found->second.get();
    const LoadTable* record = ObjectManager::LoadTableFile(name);
    if (!record) return nullptr;
    return assets.emplace(std::move(key), std::make_unique<Asset>(name, *record)).first->second.get();
}

// A texture without a size stays in the cache, but callers get null for it.
GraphicsTexture* GraphicsEngine::LoadTexture(const std::string& name) {
    GraphicsTexture* texture = LoadAsset(m_textures, name);
    return texture && texture->GetWidth() > 0 && texture->GetHeight() > 0 ? texture : nullptr;
}

GraphicsAnim* GraphicsEngine::LoadAnimation(const std::string& name) { return LoadAsset(m_anims, name); }
GraphicsMesh* GraphicsEngine::LoadMesh(const std::string& name) { return LoadAsset(m_meshes, name); }

// Assets are small and shared, so they are never unloaded, and no pointer to one can dangle.
void GraphicsEngine::UnloadTexture(GraphicsTexture*) {}

Rect GraphicsEngine::GetUIScaledRect(const Rect& rect) const {
    const float scale = IsUIScalingEnabled() ? m_uiScale : 1;
    return {rect.x, rect.y, rect.width * scale, rect.height * scale};
}

void GraphicsEngine::Update(int elapsedMs) {
    if (elapsedMs <= 0) return;
    // Instances that start during the update are appended and wait for the next frame.
    const size_t count = m_running.size();
    const auto getRunning = [&](size_t i) { return i < count ? m_running[i] : nullptr; };
    // Prefetching works in two stages: the instance 24 places ahead, then, 12 steps later, its
    // wearer, whose address has to be read from the instance. An entry may become null while
    // earlier ones update, so it is tested right before use.
    for (size_t i = 0; i < count; ++i) {
        if (const GraphicsMeshInstance* later = getRunning(i + 24)) later->PrefetchUpdate();
        if (const GraphicsMeshInstance* later = getRunning(i + 12)) Prefetch(later->m_wearer, sizeof(void*));
        if (m_running[i]) m_running[i]->Update(elapsedMs);
    }

    // Closes the holes and drops finished instances, keeping the order. From A, a hole, a finished
    // B and C, the list becomes A, C, and the index of C changes from 3 to 1.
    size_t kept = 0;
    for (GraphicsMeshInstance* instance : m_running) {
        if (!instance) continue;
        instance->m_runningIndex =
            instance->IsRunning() ? static_cast<unsigned>(kept) : GraphicsMeshInstance::kNotRunning;
        if (instance->IsRunning()) m_running[kept++] = instance;
    }
    m_running.resize(kept);
}

void GraphicsEngine::AddRunning(GraphicsMeshInstance& instance) {
    if (instance.m_runningIndex != GraphicsMeshInstance::kNotRunning) return;
    instance.m_runningIndex = static_cast<unsigned>(m_running.size());
    m_running.push_back(&instance);
}

// Erasing the entry would shift the others, whose indexes would then be wrong, also in the middle
// of Update.
void GraphicsEngine::RemoveRunning(GraphicsMeshInstance& instance) {
    if (instance.m_runningIndex == GraphicsMeshInstance::kNotRunning) return;
    m_running[instance.m_runningIndex] = nullptr;
    instance.m_runningIndex = GraphicsMeshInstance::kNotRunning;
}

}  // namespace GAME
