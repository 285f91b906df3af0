/*
 * Dresses a character in one of two stored layers, of which the vestment hides the clothing. Both
 * setters store their layer and then rebuild the look, so clothing set under a vestment shows only
 * once the vestment is off.
 */
#include "game/character/GarmentManager.h"

#include "game/player/Player.h"

namespace GAME {

void GarmentManager::SetVestment(Character& character, const std::string& mesh, const std::string& baseTexture,
                                 const std::string& bumpTexture) {
    m_vestment.Edit() = {mesh, baseTexture, bumpTexture};
    UpdateGarment(character);
}

void GarmentManager::SetClothing(Character& character, const std::string& mesh, const std::string& baseTexture,
                                 const std::string& bumpTexture) {
    m_clothing.Edit() = {mesh, baseTexture, bumpTexture};
    UpdateGarment(character);
}

void GarmentManager::UpdateGarment(Character& character) const {
    const Garment& garment = GetGarment();
    // The mesh name alone decides. Without it, the layer's textures are ignored too.
    const bool isBare = garment.mesh.empty();
    if (isBare) {
        character.RestoreMesh();
    } else {
        character.SetMesh(garment.mesh);
    }
    character.SetBaseTexture(isBare ? "" : garment.baseTexture);
    character.SetBumpTexture(isBare ? "" : garment.bumpTexture);
    Player* player = DynamicCast<Player>(&character);
    // Follows the texture calls above, so that they can't undo it.
    if (isBare && player) player->ResetPlayerTexture();
}

}  // namespace GAME
