#pragma once

namespace GAME {

class Entity;
class LoadTable;

// The effect that an item draws behind it while it flies. A member of the item, which passes its own calls on.
class ItemTrail {
public:
    void Load(Entity& item, const LoadTable& record);
    void PreLoad(bool wait) const;
    void Update(const Entity& item);
    void Destroy();

private:
    unsigned m_effectId = 0;  // 0: the item has no trail
    bool m_wasSimulated = false;
};

}  // namespace GAME
