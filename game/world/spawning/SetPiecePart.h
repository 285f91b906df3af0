#pragma once

#include <string>
#include <vector>

#include "engine/geometry/Geometry.h"
#include "engine/objects/Object.h"

namespace GAME {

// Objects that always stand at the same offset in a set piece, which owns the part.
class SetPiecePart : public Object {
    GAME_CLASS(SetPiecePart)
public:
    void Load(const LoadTable&) override;

    const std::vector<std::string>& GetNames() const { return m_names; }  // record names
    const Vec3& GetPosition() const { return m_position; }                // relative to the set piece
    float GetMinScale() const { return m_minScale; }
    float GetMaxScale() const { return m_maxScale; }
    int GetWeight() const { return m_weight; }
    float GetBuffer() const { return m_buffer; }  // metres kept free around each
    bool BlocksPathing() const { return m_blocksPathing; }

private:
    std::vector<std::string> m_names;
    Vec3 m_position;
    float m_minScale = 1, m_maxScale = 1;
    int m_weight = 0;
    float m_buffer = 0;
    bool m_blocksPathing = true;
};

}  // namespace GAME
