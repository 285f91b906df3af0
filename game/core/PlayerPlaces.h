#pragma once

#include <algorithm>
#include <vector>

#include "engine/objects/ObjectManager.h"
#include "game/core/GameTypes.h"

namespace GAME {

// A list of world positions, at most one per player. The object at such a position checks whether it is still listed,
// and removes itself if not. Owned by the game engine.
template <class Place, unsigned Place::*kId>
class PlayerPlaces {
public:
    bool Put(const Place& place) {  // replaces the owner's previous entry; false if already listed
        if (Find(place.*kId)) return false;
        RemoveOf(place.owner);
        m_places.push_back(place);
        return true;
    }
    void Remove(unsigned id) {
        std::erase_if(m_places, [id](const Place& place) { return place.*kId == id; });
    }
    void RemoveOf(unsigned playerId) {
        std::erase_if(m_places, [playerId](const Place& place) { return place.owner == playerId; });
    }
    void RemoveOfHost(int host) {
        std::erase_if(m_places, [host](const Place& place) { return GetHostOfObject(place.owner) == host; });
    }

    const Place* Find(unsigned id) const {
        const auto found = std::ranges::find(m_places, id, kId);
        return found == m_places.end() ? nullptr : &*found;
    }
    const Place* FindOf(unsigned playerId) const {
        const auto found = std::ranges::find(m_places, playerId, &Place::owner);
        return found == m_places.end() ? nullptr : &*found;
    }
    std::vector<Place> GetAll() const { return m_places; }  // a copy: announcing one may change the list

private:
    std::vector<Place> m_places;
};

using Gravestones = PlayerPlaces<Gravestone, &Gravestone::id>;
using Riftgates = PlayerPlaces<TeleportInfo, &TeleportInfo::portalId>;

}  // namespace GAME
