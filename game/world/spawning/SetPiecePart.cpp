/*
 * Reads a part's record, with the member defaults standing in for a scale or path blocking that
 * the record doesn't give.
 */
#include "game/world/spawning/SetPiecePart.h"

#include <algorithm>

#include "engine/data/LoadTable.h"

namespace GAME {

REGISTER_CLASS(SetPiecePart, Object)

void SetPiecePart::Load(const LoadTable& record) {
    Object::Load(record);
    m_minScale = record.GetFloat("minScale", m_minScale);
    m_maxScale = record.GetFloat("maxScale", m_maxScale);
    // A negative weight becomes 0, so it can't reduce a sum of weights.
    m_weight = std::max(record.GetInt("weight"), 0);
    m_position = {record.GetFloat("positionX"), record.GetFloat("positionY"), record.GetFloat("positionZ")};
    m_blocksPathing = record.GetBool("blockPathing", m_blocksPathing);
    m_buffer = record.GetFloat("buffer");
    record.GetStringArray("names", m_names);
}

}  // namespace GAME
