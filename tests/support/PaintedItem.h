#pragma once

#include "engine/core/Engine.h"
#include "engine/graphics/GraphicsEngine.h"
#include "game/items/Item.h"

namespace GAME {

// An item with the picture "square.tex": without a picture nothing lies in a bag or a stash.
// It registers itself, so one file of a test program includes this.
class PaintedItem : public Item {
    GAME_CLASS(PaintedItem)
public:
    GraphicsTexture* GetBitmap() const override { return gEngine->GetGraphicsEngine()->LoadTexture("square.tex"); }
};
REGISTER_CLASS(PaintedItem, Item)

}  // namespace GAME
