#pragma once

#include <map>
#include <string>

namespace GAME {

// A kind of mark on the ground: blood, scorch, footprint.
class DecalType {
public:
    std::string name;
};

class DecalTypeManager {
public:
    DecalType* Load(const std::string& name);  // null for an empty name; shared until the engine ends
    void Unload(DecalType*) {}

private:
    std::map<std::string, DecalType> m_types;
};

}  // namespace GAME
