#pragma once

namespace GAME {

class Entity;
class LoadTable;

// The trail effect behind a flying item. A member of the item, which forwards its calls.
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
