#pragma once

#include <vector>

namespace GAME {

class Region;
class ResourceLoader;
struct WorldFrustum;

// Loads the levels of some regions, one in each Update, so that a teleport doesn't stop the frame for all of them.
// Deleting it early leaves the rest unloaded.
class RegionLoader {
public:
    RegionLoader(ResourceLoader* resources, const std::vector<Region*>& regions, bool ownPlayer);

    void SetFrustum(const WorldFrustum& view);  // regions in view are loaded first
    void Update(int elapsedMs);
    bool GetIsDone() const { return m_waiting.empty(); }  // true at once if there are no regions

private:
    std::vector<unsigned> m_waiting;  // the next one last; ids, because the world may be unloaded first
};

}  // namespace GAME
