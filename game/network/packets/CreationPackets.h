/*
 * Tells other machines of new items, entities, item teleports and gravestones, and of the removal
 * of the last two. Creating either of those sends a place with its owner, while removing one sends
 * just the object's id, so two small base layouts cover all four packets. The final classes add
 * the packet number and, for some, the NetworkCalls method that goes with it.
 */
#pragma once

#include "game/items/ItemReplicaInfo.h"
#include "game/network/packets/MessagePacket.h"

// Packets that create and remove objects on every machine.

namespace GAME {

// Creates an item for a character, or at the position if no character is given.
class CreateItemPacket final : public MessagePacket<CreateItemPacket, 33> {
public:
    // The item goes over as one ItemReplicaInfo, but Fields sends its members singly. A member
    // added to the struct has to be listed there too.
    auto Arguments() { return std::tie(m_characterId, m_coords, m_item); }

    void Fields(auto& v) {
        v("Character ID: ", m_characterId);
        // Sent even if a character is given, because the layout has no optional part.
        v("Coords: ", m_coords);
        v("Item ID: ", m_item.itemId);
        v("Item Name: ", m_item.baseName);
        v("Prefix: ", m_item.prefixName);
        v("PostFix: ", m_item.suffixName);
        v("Seed: ", m_item.seed);
        v("Modifier: ", m_item.modifierName);
        v("Relic: ", m_item.relicName);
        v("Relic Bonus: ", m_item.relicBonus);
        v("Relic Seed: ", m_item.relicSeed);
        v("Enchantment: ", m_item.enchantmentName);
        v("Enchantment Level: ", m_item.enchantmentLevel);
        v("Enchantment Seed: ", m_item.enchantmentSeed);
        v("Var1: ", m_item.var1);
        v("VisiblePlayerId: ", m_item.visiblePlayerId);
        v("Stack size: ", m_item.stackSize);
    }

    unsigned m_characterId = 0;
    WorldCoords m_coords;
    ItemReplicaInfo m_item;
};

class CreateEntityPacket final : public MessagePacket<CreateEntityPacket, 34, &NetworkCalls::CreateEntity> {
public:
    auto Arguments() { return std::tie(m_coords, m_record, m_objectId); }

    void Fields(auto& v) {
        v("Coords: ", m_coords);
        v("Name: ", m_record);
        v("ObjectId: ", m_objectId);
    }

    WorldCoords m_coords;
    std::string m_record;
    unsigned m_objectId = 0;
};

// A position that belongs to a player.
class PlayerPlacePacket : public NetPacket {
public:
    using NetPacket::NetPacket;
    // The owner and object ids have the same type, so swapping them here would compile unnoticed.
    auto Arguments() { return std::tie(m_coords, m_ownerId, m_objectId); }

    void Fields(auto& v) {
        v("Coords: ", m_coords);
        v("Owner: ", m_ownerId);
        v("ObjectId: ", m_objectId);
    }

    WorldCoords m_coords;
    unsigned m_ownerId = 0, m_objectId = 0;
};

// Place and owner are not repeated on removal: the id is enough to name the object.
class LostPlacePacket : public NetPacket {
public:
    using NetPacket::NetPacket;
    auto Arguments() { return std::tie(m_objectId); }

    void Fields(auto& v) { v("ObjectId: ", m_objectId); }

    unsigned m_objectId = 0;
};

// The null pointer fills the slot for a NetworkCalls method, so that the base layout can be given
// after it.
class CreateItemTeleportPacket final : public MessagePacket<CreateItemTeleportPacket, 48, nullptr, PlayerPlacePacket> {
public:
    // Hides the inherited version, so the three members of the base have to be named again before
    // the tag.
    auto Arguments() { return std::tie(m_coords, m_ownerId, m_objectId, m_sectorTag); }

    void Fields(auto& v) {
        // The base name is required: a plain Fields(v) would call this same function without end.
        // Changes to the shared layout reach the teleport and gravestone packets alike.
        PlayerPlacePacket::Fields(v);
        v("SectorTag: ", m_sectorTag);
    }

    std::string m_sectorTag;  // the name of the area
};

class DestroyItemTeleportPacket final
    : public MessagePacket<DestroyItemTeleportPacket, 49, &NetworkCalls::DestroyFixedItemTeleport, LostPlacePacket> {};
// Uses the shared layout as it is; a gravestone has no area name, unlike a teleport.
class CreateGravestonePacket final
    : public MessagePacket<CreateGravestonePacket, 50, &NetworkCalls::CreateGravestone, PlayerPlacePacket> {};
class DestroyGravestonePacket final
    : public MessagePacket<DestroyGravestonePacket, 51, &NetworkCalls::DestroyGravestone, LostPlacePacket> {};

}  // namespace GAME
