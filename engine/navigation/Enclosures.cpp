#include "engine/navigation/Enclosures.h"

#include <algorithm>
#include <utility>

#include "engine/navigation/PathMesh.h"

namespace GAME {

// The finalizer of SplitMix64. If keys cancel out by chance, the path search itself still finds that there is no path.
static uint64_t GetRingKey(int a, int b) {
    uint64_t key = static_cast<uint64_t>(std::min(a, b)) << 32 | static_cast<uint64_t>(std::max(a, b));
    key = (key ^ key >> 30) * 0xBF58476D1CE4E5B9u;
    key = (key ^ key >> 27) * 0x94D049BB133111EBu;
    return key ^ key >> 31;
}

// A ring that leads through an obstacle crosses the line there when just one of its two contacts lies to the left.
bool Enclosures::AreApart(const PathSpot& from, const PathSpot& to) {
    m_members.resize(m_mesh.GetNumObstacles());
    ++m_numLines;
    uint64_t crossed = 0;
    m_mesh.GetGrid().VisitAlong(from, to, 1, [&](int obstacle) {
        if (std::exchange(m_members[obstacle].lastLine, m_numLines) == m_numLines) return;
        if (m_mesh.GetShape(obstacle).GetFreeShare(from, to) == 1) return;
        if (m_members[obstacle].version != m_mesh.GetContactsVersion()) MakeKeys(obstacle);
        for (const PathMesh::Contact& contact : m_mesh.GetContacts(obstacle)) {
            if (LiesTo(PathSide::Left, from, to, contact.spot)) crossed ^= GetKey(obstacle, contact.other);
        }
    });
    return crossed != 0;
}

void Enclosures::MakeKeys(int root) {
    const uint64_t version = m_mesh.GetContactsVersion();
    const auto join = [&](int obstacle, int parent) {
        m_members[obstacle] = {version, parent, 0, m_members[obstacle].lastLine};
        m_cluster.push_back(obstacle);
    };
    m_cluster.clear();
    join(root, PathMesh::kNothing);
    for (size_t i = 0; i < m_cluster.size(); ++i) {
        const int obstacle = m_cluster[i];
        for (const PathMesh::Contact& contact : m_mesh.GetContacts(obstacle)) {
            if (m_members[contact.other].version != version) join(contact.other, obstacle);
            if (!IsBranch(obstacle, contact.other))
                m_members[obstacle].keyToParent ^= GetRingKey(obstacle, contact.other);
        }
    }
    // A ring runs up the tree from both of its ends until the two halves meet.
    for (size_t i = m_cluster.size() - 1; i > 0; --i) {
        const Member& member = m_members[m_cluster[i]];
        m_members[member.parent].keyToParent ^= member.keyToParent;
    }
}

uint64_t Enclosures::GetKey(int a, int b) const {
    if (!IsBranch(a, b)) return GetRingKey(a, b);
    return m_members[m_members[a].parent == b ? a : b].keyToParent;
}

}  // namespace GAME
