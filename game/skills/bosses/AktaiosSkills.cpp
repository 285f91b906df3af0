/*
 * Two boss skills that replace steps of their base classes. The light of Ra ignores its target and
 * sends one projectile to each marker near the caster. The mirage adjusts the inherited pet
 * spawning: it can move the caster to one of the places found for the copies, and then sends a
 * spawn message without places or ids. The handler of that message creates nothing and instead
 * makes nearby characters drop their targets or their anger.
 */
#include "game/skills/bosses/AktaiosSkills.h"

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "game/character/AnimationSet.h"
#include "game/core/GameEngine.h"
#include "game/factions/FactionManager.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/manager/SkillManagerBase.h"
#include "game/skills/manager/SkillServicesBase.h"
#include "game/skills/summoning/PetSpawning.h"

namespace GAME {

REGISTER_CLASS(LightOfRaMarker, Actor)
REGISTER_CLASS(Skill_AktaiosLightOfRa, Skill_AttackProjectileAreaEffect)
REGISTER_CLASS(Skill_AktaiosMirage, Skill_SpawnPet)

// --- Light of Ra -----------------------------------------------------------------------------------------------------

LightOfRaMarker::LightOfRaMarker() {
    // The editor keeps the marker visible so that it can be placed.
    if (!gEngine->IsEditor()) SetVisibility(false);
}

void Skill_AktaiosLightOfRa::ActivateNow(Character& caster, const Name&, unsigned, const WorldVec3&) {
    constexpr float kReach = 40;  // metres
    if (!GetManager().GetSkillServices()) return;
    const WorldCoords centre = caster.GetCoords();
    std::vector<LightOfRaMarker*> markers;
    GetEntitiesInSphere(markers, centre.GetRegion(), {centre.GetRegionPosition(), kReach});
    // Launch point and target point are the same and the target id is 0, so each projectile
    // strikes where its marker stands.
    for (const LightOfRaMarker* marker : markers) SendProjectile(marker->GetCoords(), 0, marker->GetCoords());
}

// --- Mirage ----------------------------------------------------------------------------------------------------------

void Skill_AktaiosMirage::Load(const LoadTable& record) {
    Skill_SpawnPet::Load(record);
    m_casterHintEffect = record.GetString("casterHintEffect");
}

bool Skill_AktaiosMirage::SetAvailability(Character& caster, bool ignoreMana, bool ignoreCooldown) {
    if (!Skill_SpawnPet::SetAvailability(caster, ignoreMana, ignoreCooldown)) return false;
    // A refusal by the base class returns earlier and keeps its own reason. This one applies while
    // the pen still counts pets of this skill.
    if (CountPets(GetPetPen(caster), GetObjectId()) == 0) return true;
    m_reason = Skill_UseQuery::NothingToActOn;
    return false;
}

// The draw has one outcome more than there are places; that outcome leaves the caster where it is.
WorldCoords Skill_AktaiosMirage::GetNewCasterCoords(const Character& caster, std::vector<WorldVec3>& places) {
    WorldCoords coords = caster.GetCoords();
    // With a single place the caster stays, which leaves that place for a copy.
    if (places.size() < 2) return coords;
    // With four places the draw runs from 0 to 4: 4 keeps the caster where it is, while 2 moves it
    // to `places[2]` and leaves three places for the copies.
    const auto choice = static_cast<size_t>(gGameEngine->GetRandomGen().IGenerate(0, static_cast<int>(places.size())));
    if (choice == places.size()) return coords;
    // Starting from the caster's own coordinates and replacing only the position keeps its facing.
    coords.Translation(places[choice]);
    coords.TranslateToFloor();
    // The chosen place is removed from the caller's list, or a copy would appear on top of the
    // boss.
    places.erase(places.begin() + static_cast<std::ptrdiff_t>(choice));
    return coords;
}

// Called when the copies are in place. The empty list makes the characters on every machine lose track of the boss.
void Skill_AktaiosMirage::SetCasterCoords(Character& caster, const WorldCoords& coords) {
    caster.TeleportToLocation(coords);
    caster.PlayClip(AnimationSet_Type::Spawn, 1, false);
    if (!m_casterHintEffect.empty()) GetManager().CreateFxPak(m_casterHintEffect, coords, false);
    if (SkillServicesBase* services = GetManager().GetSkillServices())
        services->SendSpawnObject(this, coords, 0, {}, {}, /*seed=*/0, 0, 0);
}

// The copies show the boss's description and aren't registered as its pets.
void Skill_AktaiosMirage::PostPetSpawned(unsigned casterId, const WorldVec3&, unsigned petId, unsigned) {
    auto* copy = ObjectManager::GetObject<Monster>(petId);
    if (copy && ObjectManager::GetObject<Character>(casterId)) copy->SetUIActorDescriptionRedirectId(casterId);
}

// Overrides the handler that would otherwise spawn pets, and ignores the places and ids it is
// given. The search is centred on where the caster stands when the message is handled, not on the
// coordinates that were sent.
void Skill_AktaiosMirage::SkillSpawnObject(Character& caster, const WorldCoords&, unsigned,
                                           const std::vector<WorldCoords>&, const std::vector<unsigned>&, unsigned,
                                           unsigned, unsigned) {
    constexpr float kReach = 50;  // metres
    const WorldCoords centre = caster.GetCoords();
    std::vector<Character*> characters;
    GetEntitiesInSphere(characters, centre.GetRegion(), {centre.GetRegionPosition(), kReach});
    for (const Character* character : characters) {
        if (!character->IsAlive()) continue;
        const unsigned controllerId = character->GetControllerId();
        // Players lose their target whether or not they are foes of the boss. Other characters are
        // affected only if they are its foes and have a monster controller.
        if (DynamicCast<Player>(character)) {
            if (auto* controller = ObjectManager::GetObject<ControllerPlayer>(controllerId)) controller->ClearTarget();
        } else if (gGameEngine->GetFactionManager()->IsFoe(character, &caster, false)) {
            auto* controller = ObjectManager::GetObject<ControllerMonster>(controllerId);
            if (!controller) continue;
            controller->ClearAnger();
            controller->GoToIdleState();
        }
    }
}

}  // namespace GAME
