/*
 * Asks the graphics engine for the texture by its stored name at each call.
 */
#include "game/items/PicturedItem.h"

#include "engine/core/Engine.h"
#include "engine/graphics/GraphicsEngine.h"

namespace GAME {

GraphicsTexture* PicturedItem::GetBitmap() const { return gEngine->GetGraphicsEngine()->LoadTexture(m_bitmap); }

}  // namespace GAME
