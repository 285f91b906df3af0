/*
 * Reads what consumable items share, namely bitmaps, bonus and use delay, and registers their
 * class family. Most kinds differ by class alone; the scroll extends loading with its cooldown
 * flag.
 */
#include "game/items/OneShot.h"

#include "engine/core/Engine.h"
#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/graphics/GraphicsEngine.h"

namespace GAME {

REGISTER_CLASS(OneShot, Item)
REGISTER_CLASS(OneShot_Potion, OneShot)
REGISTER_CLASS(OneShot_PotionHealth, OneShot_Potion)
REGISTER_CLASS(OneShot_PotionMana, OneShot_Potion)
REGISTER_CLASS(OneShot_Scroll, OneShot_Potion)
REGISTER_CLASS(OneShot_Sack, OneShot)
REGISTER_CLASS(OneShot_Gold, OneShot)
REGISTER_CLASS(OneShot_Food, OneShot)
REGISTER_CLASS(OneShot_InstantReward, OneShot)

void OneShot::Load(const LoadTable& record) {
    Item::Load(record);
    m_bitmap = record.GetString("bitmap");
    m_buttonUpBitmap = record.GetString("bitmapButtonUp");
    m_buttonDownBitmap = record.GetString("bitmapButtonDown");
    m_bonus.Load(record);
    // The record holds seconds and the field milliseconds, so 1.5 becomes 1500.
    m_useDelayMs = ToInt(record.GetFloat("useDelayTime") * 1000);
}

// Resolved from the stored name at each call; the item keeps no texture pointer.
GraphicsTexture* OneShot::GetBitmap() const { return gEngine->GetGraphicsEngine()->LoadTexture(m_bitmap); }

void OneShot_Scroll::Load(const LoadTable& record) {
    // The shared fields come first, through the same path as for other consumables.
    OneShot::Load(record);
    m_usesSharedCooldown = record.GetBool("usesSharedCooldown", true);
}

}  // namespace GAME
