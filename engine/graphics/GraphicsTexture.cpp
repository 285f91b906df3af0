/*
 * Takes a texture's size from its record, raising negative widths and heights to 0 so the unsigned
 * conversion cannot wrap.
 */
#include "engine/graphics/GraphicsTexture.h"

#include <algorithm>

#include "engine/data/LoadTable.h"

namespace GAME {

GraphicsTexture::GraphicsTexture(const std::string& fileName, const LoadTable& record)
    : Resource(fileName),
      m_width(static_cast<unsigned>(std::max(record.GetInt("width"), 0))),
      m_height(static_cast<unsigned>(std::max(record.GetInt("height"), 0))) {}

}  // namespace GAME
