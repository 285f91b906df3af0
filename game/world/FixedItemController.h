#pragma once

#include <string>

#include "game/foundation/EquationAlgebra.h"
#include "game/items/loot/LootContainer.h"

namespace GAME {

class FixedItem;
class Name;
enum class FixedItem_State : int;

// The logic of a fixed item, which owns it: who may use the item, its state changes, when its skill fires and its loot
// drops. Each kind of item has its own subclass.
class FixedItemController : public EquationAlgebraResolver, public ILootContainer {
public:
    virtual ~FixedItemController() = default;

    // Resolves "proxyLevel" and the variables of PlayerInfo.
    bool ResolveEquationVariable(const char* name, float& value) const override;

    virtual void SetParent(FixedItem* parent) { m_parent = parent; }
    virtual void LoadFromDatabase(const std::string& recordName) { m_lootRecordName = recordName; }
    virtual void SetFixedItemState(FixedItem_State state) { m_itemState = state; }
    virtual void HasBeenTouchedByActor(unsigned characterId);
    virtual void Update(int elapsedMs);
    virtual void AnimationCallback(int /*channel*/, const Name& /*event*/) {}
    virtual void InitialUpdate() {}
    virtual void TouchedByActor() = 0;  // the actor is GetTouchedBy()

    WorldCoords GetLootDropCoords() const override;
    float GetLootDropRadius() const override;
    unsigned GetLootDropGroup() const override;

protected:
    FixedItem& GetParent() const { return *m_parent; }
    FixedItem_State GetItemState() const { return m_itemState; }
    unsigned GetTouchedBy() const { return m_touchedBy; }
    unsigned GetProxyLevel() const;

    void ChangeState(FixedItem_State, unsigned userId);  // on every machine
    void RunSkill();                                     // after its delay
    void LoadDropLoot();
    void DropLoot();  // one item after the other, faster for more players

private:
    void FireSkill();

    std::string m_lootRecordName;
    FixedItem* m_parent = nullptr;
    FixedItem_State m_itemState{};
    unsigned m_touchedBy = 0;
    LootContainer m_loot;
};

}  // namespace GAME
