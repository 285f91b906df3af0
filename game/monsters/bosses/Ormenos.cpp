/*
 * Handles a boss's sickle, his telekinesis and the marker of his arena. Losing the sickle takes it
 * out of his equipment and sets a flag that is saved with him, so that a restore can repeat the
 * removal without the explosion. His attack state holds back the end of an animation while a
 * telekinesis skill is unfinished, and his death sets off the idle projectiles near him. The drop
 * zone is an actor that is hidden outside the editor.
 */
#include "game/monsters/bosses/Ormenos.h"

#include <vector>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "game/combat/CombatManager.h"
#include "game/effects/FxPak.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/inventory/EquipManager.h"
#include "game/network/commands/ItemCommands.h"
#include "game/skills/attacks/Skill_AttackTelekinesis.h"
#include "game/skills/projectiles/ProjectileTelekinesis.h"

namespace GAME {

REGISTER_CLASS(Ormenos, Monster)
REGISTER_CLASS(ControllerOrmenos, ControllerMonster)
REGISTER_CLASS(OrmenosDropZone, Actor)

void Ormenos::Load(const LoadTable& record) {
    Monster::Load(record);
    m_sickleExplosion = record.GetString("sickleExplosion");
}

void Ormenos::SaveState(BinaryWriter& writer) {
    Monster::SaveState(writer);
    writer.WriteBool(m_isSickleGone);
}

// A restore rolls his equipment again from its seed, including the sickle, so a lost sickle is removed again.
void Ormenos::RestoreState(BinaryReader& reader, Restoration pass) {
    Monster::RestoreState(reader, pass);
    // The flag is read in this pass only, after the base class's data, just as SaveState wrote it.
    if (pass != kAfterLoad) return;
    m_isSickleGone = reader.ReadBool();
    if (m_isSickleGone) UnequipAndExplodeSickle(/*explode=*/false);
}

void Ormenos::UnequipAndExplodeSickle(bool explode) {
    const EquipManager& equipment = GetCombatManager().GetEquipManager();
    // The right hand comes first. If both are empty, the left is chosen, nothing is removed, and
    // an explosion would still play there.
    const EquipLocations hand =
        equipment.GetItemId(EquipLocations::RightHand) != 0 ? EquipLocations::RightHand : EquipLocations::LeftHand;
    if (const unsigned sickleId = equipment.GetItemId(hand)) {
        Enqueue(new DetachItemConfigCmd(GetObjectId(), sickleId));
        Enqueue(new RemoveInventoryItemConfigCmd(GetObjectId(), sickleId));
        ForgetLoot(sickleId);
    }
    if (explode) {
        WorldCoords place = GetCoords();
        equipment.GetAttachCoords(hand, place);
        place.ClearRotation();
        FxPak::Play(m_sickleExplosion, place);
    }
    auto* controller = GetControllerAs<ControllerOrmenos>();
    // Breaks off what he is doing, as far as his state allows, since it may depend on the sickle.
    if (controller && controller->MayChangeState()) controller->GoToIdleState();
    m_isSickleGone = true;
}

void Ormenos::CharacterIsDying() {
    constexpr float kReach = 30;  // metres
    Monster::CharacterIsDying();
    if (!GetRegion()) return;
    std::vector<ProjectileTelekinesis*> projectiles;
    GetEntitiesInSphere(projectiles, GetRegion(), {GetCoords().GetRegionPosition(), kReach});
    for (ProjectileTelekinesis* projectile : projectiles) {
        // Projectiles already in use are left to finish by themselves.
        if (projectile->IsIdle()) projectile->Explode(/*withSound=*/false);
    }
}

// --- His controller --------------------------------------------------------------------------------------------------

void ControllerOrmenos::RegisterStates() {
    ControllerMonster::RegisterStates();
    AddState("Attack", new ControllerOrmenosStateAttack(this));
}

void ControllerOrmenosStateAttack::ClipEnded(Monster& monster) {
    const auto* telekinesis = ObjectManager::GetObject<Skill_AttackTelekinesis>(GetCurrentSkillID());
    // Any other skill gives null here and ends as usual. An unfinished telekinesis attack skips
    // the base call, so the state stays as it is.
    if (!telekinesis || telekinesis->IsTelkineFinished()) ControllerMonsterStateAttack::ClipEnded(monster);
}

// --- The drop zone ---------------------------------------------------------------------------------------------------

OrmenosDropZone::OrmenosDropZone() {
    if (!gEngine->IsEditor()) SetVisibility(false);
}

void OrmenosDropZone::Load(const LoadTable& record) {
    Actor::Load(record);
    m_zoneRadius = record.GetFloat("radius", 1);
}

void OrmenosDropZone::InitialUpdate() {
    Actor::InitialUpdate();
    // The scale follows the radius so that the marker shows the size of the zone.
    if (gEngine->IsEditor()) SetScale(GetRadius());
}

void OrmenosDropZone::GetIntersection(const Ray& regionRay, Intersection& out, PhysicsSurface surface) const {
    out = PickInEditor(*this, GetRadius(), regionRay, surface);
}

}  // namespace GAME
