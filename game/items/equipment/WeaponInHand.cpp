// A wielded weapon: its size, trail, effects and sounds, and enchantment by skills.

#include <utility>

#include "engine/data/LoadTable.h"
#include "engine/effects/EffectEntity.h"
#include "engine/effects/TrailEffect.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Region.h"
#include "game/character/Character.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/items/equipment/Weapon.h"
#include "game/items/equipment/WeaponEnchantmentFx.h"

namespace GAME {

// Keeps the extra objects of a wielded weapon, which are a trail, an attack effect and two
// enchantment effects, as object ids that are looked up again when needed. AttachItem creates the
// weapon's own trail and attack effect, and DetachItem takes them away. An enchantment lies on top
// of that state: it can replace the trail, tint and projectile, and it adds its sounds to the
// weapon's own. ClearWeaponEnchantment brings back the weapon's own trail and a neutral tint.
// While no enchantment is active, m_enchantment is null.
static constexpr Color kNoTint{1, 1, 1, 1};

void Weapon::OnDestroy() {
    // ClearWeaponEnchantment isn't used here, because it would create the weapon's own trail anew
    // on an object that is being destroyed.
    if (m_enchantment) {
        ObjectManager::DestroyObject(m_enchantment->steadyEffectId);
        ObjectManager::DestroyObject(m_enchantment->activeEffectId);
        m_enchantment.reset();
    }
    ObjectManager::DestroyObject(m_trailId);
    ObjectManager::DestroyObject(m_attackEffectId);
    ItemEquipment::OnDestroy();
}

void Weapon::AttachItem(Character* wielder, const std::string& attachPoint) {
    // A base scale of 1.5 and a wielder scale of 2 give 3. If the product isn't positive, the
    // weapon keeps its own scale, and a base scale of 0 counts as 1.
    const float ownScale = GetBaseScale() > 0 ? GetBaseScale() : 1;
    const float scale = wielder->GetWeaponScale() * GetBaseScale();
    SetScale(scale > 0 ? scale : ownScale);
    m_attackEffectId =
        AttachEffect(ObjectManager::GetLoadTable(GetObjectName()).GetString("attackEffect"), GetAttackAttachpoint());
    // The effect waits without emitting; PlaySwipeSound resets this same object at a swing.
    if (auto* effect = ObjectManager::GetObject<EffectEntity>(m_attackEffectId)) effect->StopEmitting();
    ItemEquipment::AttachItem(wielder, attachPoint);
    SwitchWeaponTrail(GetOwnTrail());
}

void Weapon::DetachItem(Character* wielder) {
    SetScale(GetBaseScale() > 0 ? GetBaseScale() : 1);
    // Has to come before the trail is removed, because clearing an enchantment attaches the
    // weapon's own trail again.
    ClearWeaponEnchantment(wielder);
    SwitchWeaponTrail("");
    ObjectManager::DestroyObject(std::exchange(m_attackEffectId, 0));
    ItemEquipment::DetachItem(wielder);
}

unsigned Weapon::AttachEffect(const std::string& record, const std::string& attachPoint) {
    EffectEntity* effect = CreateEffectEntityFromFile(record);
    // Callers store the 0 as the id of an effect that doesn't exist, and later lookups test for
    // null.
    if (!effect) return 0;
    Attach(effect, Coords::Identity(), Name::Create(attachPoint), /*keepScale=*/false, /*upright=*/false);
    return effect->GetObjectId();
}

// --- Trail -----------------------------------------------------------------------------------------------------------

std::string Weapon::GetOwnTrail() const {
    return ObjectManager::GetLoadTable(GetObjectName()).GetString("weaponTrail");
}

void Weapon::SwitchWeaponTrail(const std::string& record) {
    // The id is zeroed first, so an empty record or a failed creation leaves no stale id behind.
    // An empty record thus just removes the trail.
    ObjectManager::DestroyObject(std::exchange(m_trailId, 0));
    if (record.empty()) return;
    WeaponTrail* trail = ObjectManager::CreateObjectFromFile<WeaponTrail>(record);
    if (!trail) return;
    m_trailId = trail->GetObjectId();
    trail->SetBoundingBox(GetMeshBoundingBox());
    Attach(trail, Coords::Identity(), "", /*keepScale=*/false, /*upright=*/false);
}

void Weapon::EnableWeaponTrail() {
    if (auto* trail = ObjectManager::GetObject<WeaponTrail>(m_trailId)) trail->Start();
    // Only the active effect follows the trail; the steady one is left running.
    if (!m_enchantment) return;
    if (auto* effect = ObjectManager::GetObject<EffectEntity>(m_enchantment->activeEffectId)) effect->StartEmitting();
}

void Weapon::DisableWeaponTrail() {
    if (auto* trail = ObjectManager::GetObject<WeaponTrail>(m_trailId)) trail->Stop();
    if (!m_enchantment) return;
    if (auto* effect = ObjectManager::GetObject<EffectEntity>(m_enchantment->activeEffectId)) effect->StopEmitting();
}

// --- Sounds and projectiles ------------------------------------------------------------------------------------------

void Weapon::PlaySwipeSound(const WorldVec3& place) const {
    if (auto* effect = ObjectManager::GetObject<EffectEntity>(m_attackEffectId)) effect->Reset();
    if (m_enchantment) m_enchantment->swipeSound.Play(place);
    m_swipeSound.Play(place);
}

void Weapon::PlayHitSound(const WorldVec3& place) const {
    if (m_enchantment) m_enchantment->hitSound.Play(place);
    m_hitSound.Play(place);
}

const std::string& Weapon::GetProjectileName() const {
    // Only ranged weapons get a projectile name from the enchantment, and an empty one falls back
    // to the weapon's own.
    return m_enchantment && !m_enchantment->projectileName.empty() ? m_enchantment->projectileName : m_projectileName;
}

// --- Enchanted by a skill --------------------------------------------------------------------------------------------

void Weapon::SetWeaponEnchantment(Character* wielder, const std::string& recordName) {
    // Runs before any check, so an empty or unknown record simply removes the current enchantment.
    ClearWeaponEnchantment(wielder);
    // The weapon kind supplies the first part of the sound keys: "Sword", for example, would lead
    // to "SwordSwipeSound". A kind without one can't be enchanted.
    const std::string sounds = GetKind().enchantmentSounds;
    const LoadTable* record = recordName.empty() || sounds.empty() ? nullptr : ObjectManager::LoadTableFile(recordName);
    if (!record) return;

    m_enchantment = std::make_unique<WeaponEnchantmentFx>();
    m_enchantment->swipeSound.SetRecord(record->GetString(std::string_view(sounds + "SwipeSound")));
    m_enchantment->hitSound.SetRecord(record->GetString(std::string_view(sounds + "HitSound")));
    if (IsRanged()) m_enchantment->projectileName = record->GetString("projectileName");
    if (record->GetBool("useWeaponTint")) {
        // Records hold colours from 0 to 255, so 51 becomes 0.2.
        const auto read = [record](RecordKey key) { return record->GetFloat(key) / 255; };
        SetTintColor({read("weaponTintRed"), read("weaponTintGreen"), read("weaponTintBlue"), read("weaponTintAlpha")});
    }
    // Without a trail in the record, the weapon's own trail stays.
    if (const std::string trail = record->GetString("weaponTrail"); !trail.empty()) SwitchWeaponTrail(trail);
    m_enchantment->steadyEffectId = AttachEffect(record->GetString("weaponEffect"), "");
    m_enchantment->activeEffectId = AttachEffect(record->GetString("weaponActiveEffect"), "");
    // Silent until EnableWeaponTrail starts it.
    if (auto* effect = ObjectManager::GetObject<EffectEntity>(m_enchantment->activeEffectId)) effect->StopEmitting();
}

void Weapon::ClearWeaponEnchantment(Character* wielder) {
    // The member becomes null at once, while the local pointer keeps the effect ids readable until
    // the end of the method.
    const std::unique_ptr<WeaponEnchantmentFx> enchantment = std::move(m_enchantment);
    if (!enchantment) return;
    SetTintColor(kNoTint);
    SwitchWeaponTrail(GetOwnTrail());
    LetEffectEnd(enchantment->steadyEffectId, wielder);
    LetEffectEnd(enchantment->activeEffectId, wielder);
}

// The effect's remaining particles stay where the weapon was.
void Weapon::LetEffectEnd(unsigned effectId, const Character* wielder) {
    EffectEntity* effect = ObjectManager::GetObject<EffectEntity>(effectId);
    if (!effect) return;
    // The place is read from the weapon, to which the effect was attached without an offset.
    const WorldCoords place = GetCoords();
    Detach(effect);
    effect->StopEmitting();
    // The effect moves into the world only if the wielder's region is updating; otherwise it is
    // destroyed at once. IsInWorld is tested before the region is used.
    if (wielder && wielder->IsInWorld() && wielder->GetRegion()->IsUpdating()) {
        effect->AddToWorld(place);
    } else {
        ObjectManager::DestroyObject(effect);
    }
}

}  // namespace GAME
