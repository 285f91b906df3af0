/*
 * Searches a sphere around a placed object for characters at each update, while the subclass has
 * binding enabled, and offers them to the subclass. The marker and the respawn point accept only
 * the local player, give him their unique id and then end their search by a flag. Registering
 * characters is a separate way to avoid repeated offers, used after KeepRegistrations.
 */
#include "game/world/places/BindingInteractable.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/data/SavedFields.h"
#include "engine/map/MinimapGameNugget.h"
#include "game/foundation/ObjectHelpers.h"
#include "game/player/Player.h"

namespace GAME {

REGISTER_CLASS(BindingInteractable, FixedActor)
REGISTER_CLASS(StaticMarker, BindingInteractable)
REGISTER_CLASS(StaticRespawner, BindingInteractable)

void BindingInteractable::Load(const LoadTable& record) {
    FixedActor::Load(record);
    m_bindRadius = record.GetFloat("bindRadius", kDefaultBindRadius);
}

void BindingInteractable::UpdateSelf(int elapsedMs) {
    FixedActor::UpdateSelf(elapsedMs);
    if (IsBindingEnabled()) BindCharactersInRange();
}

void BindingInteractable::BindCharactersInRange() {
    std::vector<Character*> characters;
    GetEntitiesInSphere(characters, GetRegion(), {GetCoords().GetRegionPosition(), m_bindRadius});
    for (Character* character : characters) {
        const unsigned id = character->GetObjectId();
        // The order matters: a registered character is skipped, BindToCharacter does the binding,
        // and only a success is registered. If registrations aren't kept, a character in range is
        // offered again at each update for as long as binding is enabled.
        if (!IsCharacterRegistered(id) && BindToCharacter(character) && m_keepsRegistrations) RegisterCharacter(id);
    }
}

bool BindingInteractable::IsCharacterRegistered(unsigned id) const {
    return std::ranges::find(m_registeredCharacters, id) != m_registeredCharacters.end();
}

Player* BindingInteractable::AsLocalPlayer(Character* character) {
    Player* player = DynamicCast<Player>(character);
    // Players whom this machine doesn't control are turned down like any other character.
    return player && player->IsControllingCharacter() ? player : nullptr;
}

void BindingInteractable::SaveState(BinaryWriter& writer) {
    FixedActor::SaveState(writer);
    // SaveState and RestoreState test the same flag, so a subclass has to call KeepRegistrations
    // before its state is restored. If it comes later, the saved list isn't read.
    if (m_keepsRegistrations) SaveField(writer, m_registeredCharacters);
}

void BindingInteractable::RestoreState(BinaryReader& reader, Restoration restoration) {
    FixedActor::RestoreState(reader, restoration);
    if (restoration == kAfterLoad && m_keepsRegistrations) LoadField(reader, m_registeredCharacters);
}

// --- Marker ---------------------------------------------------------------------------------------------------------

bool StaticMarker::IsBindingEnabled() const { return !m_isBound && !gEngine->IsEditor(); }

bool StaticMarker::BindToCharacter(Character* character) {
    Player* player = AsLocalPlayer(character);
    if (!player) return false;
    if (HasUniqueID()) player->AddMarkerUID(GetUniqueID());
    // Ends the search, as IsBindingEnabled tests this flag. It is set even if there is no unique
    // id to give.
    m_isBound = true;
    return true;
}

// --- Respawn point --------------------------------------------------------------------------------------------------

bool StaticRespawner::IsBindingEnabled() const { return !m_isBound && !gEngine->IsEditor(); }

bool StaticRespawner::BindToCharacter(Character* character) {
    Player* player = AsLocalPlayer(character);
    if (!player) return false;
    if (HasUniqueID()) player->AddRespawnUID(GetUniqueID());
    // Without the flag, the id would be added again at each update while the player stands in the
    // sphere.
    m_isBound = true;
    return true;
}

void StaticRespawner::AppendDetailMapData(std::vector<MinimapGameNugget>& out) {
    // A respawn point without a description gets no icon.
    std::wstring label = GetGameDescription(/*noColour=*/false, /*highlight=*/false);
    if (!label.empty())
        out.push_back(MinimapGameNugget::At(GetCoords(), MinimapGameNugget::kRespawnPoint, std::move(label)));
}

}  // namespace GAME
