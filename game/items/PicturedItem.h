#pragma once

#include <string>
#include <utility>

#include "game/items/Item.h"

namespace GAME {

// Base of the items that have a single bitmap, named in their record.
class PicturedItem : public Item {
public:
    GraphicsTexture* GetBitmap() const override;
    void GetBitmapName(std::string& out) const override { out = m_bitmap; }

protected:
    void SetBitmapName(std::string name) { m_bitmap = std::move(name); }

private:
    std::string m_bitmap;
};

}  // namespace GAME
