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

    void SetFrustum(const WorldFrustum& view);  // what will be seen first comes first
    void Update(int elapsedMs);
    bool GetIsDone() const { return m_waiting.empty(); }  // without regions: at once

private:
    std::vector<unsigned> m_waiting;  // region ids, the next one last: the world may go before the loader
};

}  // namespace GAME
