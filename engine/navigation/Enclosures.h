#pragma once

#include <cstdint>
#include <vector>

#include "engine/navigation/PathSpot.h"

namespace GAME {

class PathMesh;

// Knows which parts of the free ground are connected, so that "no path" needs no search. Owned by the search.
//
// Two spots are cut off from each other when a ring of overlapping obstacles runs around one of them and not around the
// other: when the straight line between them crosses that ring an odd number of times. So each ring gets a random key,
// and each contact between two obstacles the exclusive-or of the keys of the rings that lead through it. The keys of
// the contacts that a line crosses then cancel out unless a ring separates its ends.
//
// Keys are made for one cluster of obstacles at a time, when a line first meets it, and last until contacts change.
class Enclosures {
public:
    explicit Enclosures(const PathMesh& mesh) : m_mesh(mesh) {}

    bool AreApart(const PathSpot& from, const PathSpot& to);  // two free spots of one floor

private:
    // A cluster is a tree of contacts; each further contact closes one ring.
    struct Member {
        uint64_t version = 0;  // the mesh's contacts version for which `parent` and `keyToParent` are valid
        int parent = 0;
        uint64_t keyToParent = 0;
        uint64_t lastLine = 0;  // the last line that met this obstacle
    };

    void MakeKeys(int root);
    bool IsBranch(int a, int b) const { return m_members[a].parent == b || m_members[b].parent == a; }
    uint64_t GetKey(int a, int b) const;  // of the contact between the two

    const PathMesh& m_mesh;
    std::vector<Member> m_members;  // by obstacle
    std::vector<int> m_cluster;     // parents before their children
    uint64_t m_numLines = 0;
};

}  // namespace GAME
