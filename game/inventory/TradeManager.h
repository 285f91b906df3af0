#pragma once

namespace GAME {

struct ItemReplicaInfo;
struct Vec2;

// This machine's side of a trade between two players. Owned by the game engine.
class TradeManager {
public:
    virtual ~TradeManager() = default;

    void CreateResources() {}
    void Update() {}

    // What the other player did.
    void HandleInitiateTradeInbound(unsigned /*from*/) {}
    void HandleCancelTradeInbound(unsigned /*from*/) {}  // also when it left the game
    void HandleFinalizeTradeInbound(unsigned /*from*/) {}
    void HandleAddItemInbound(unsigned /*from*/, const Vec2& /*cell*/, const ItemReplicaInfo&) {}
    void HandleRemoveItemInbound(unsigned /*from*/, unsigned /*itemId*/) {}
    void HandleSetGoldAmountInbound(unsigned /*from*/, unsigned /*gold*/) {}
};

}  // namespace GAME
