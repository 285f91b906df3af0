#pragma once

#include "engine/data/Resource.h"

namespace GAME {

class LoadTable;

// A texture, of which the game needs only the size. Shared; owned by GraphicsEngine.
class GraphicsTexture : public Resource {
public:
    GraphicsTexture(const std::string& fileName, const LoadTable& record);

    unsigned GetWidth() const { return m_width; }  // pixels
    unsigned GetHeight() const { return m_height; }

private:
    unsigned m_width, m_height;
};

}  // namespace GAME
