/*
 * Defines the packets that open, change, cancel and finish a trade. They share the sender and
 * receiver IDs of TradePacket, and those that change the offer add their own data behind them.
 * Each final class gives MessagePacket its number and the NetworkCalls function that belongs to
 * it.
 */
#pragma once

#include "game/items/ItemReplicaInfo.h"
#include "game/network/packets/MessagePacket.h"

// The steps of a trade between two players. The sender is always the sending machine's own player.

namespace GAME {

// Arguments() and Fields() are not virtual: a derived packet hides them with its own. It must then
// list both IDs again in Arguments() and call TradePacket::Fields() itself, or they are lost.
class TradePacket : public NetPacket {
public:
    using NetPacket::NetPacket;
    auto Arguments() { return std::tie(m_senderId, m_receiverId); }

    void Fields(auto& v) {
        v("Sender: ", m_senderId);
        v("Receiver: ", m_receiverId);
    }

    unsigned m_senderId = 0, m_receiverId = 0;
};

// Needs no body, since the two IDs are all it carries.
class TradeInitiatePacket final
    : public MessagePacket<TradeInitiatePacket, 42, &NetworkCalls::TradeInitiate, TradePacket> {};
class TradeCancelPacket final : public MessagePacket<TradeCancelPacket, 43, &NetworkCalls::TradeCancel, TradePacket> {};

class TradeSetGoldPacket final
    : public MessagePacket<TradeSetGoldPacket, 44, &NetworkCalls::TradeSetGoldAmount, TradePacket> {
public:
    auto Arguments() { return std::tie(m_senderId, m_receiverId, m_gold); }

    // The base fields go first, so the IDs lead in these packets too.
    void Fields(auto& v) {
        TradePacket::Fields(v);
        v("goldAmount: ", m_gold);
    }

    unsigned m_gold = 0;
};

class TradeAddItemPacket final
    : public MessagePacket<TradeAddItemPacket, 45, &NetworkCalls::TradeAddItem, TradePacket> {
public:
    auto Arguments() { return std::tie(m_senderId, m_receiverId, m_slot, m_item); }

    void Fields(auto& v) {
        TradePacket::Fields(v);
        v(nullptr, m_slot);
        // The base name goes ahead of the replica data, so a reader has it before the rest of the
        // item.
        v(nullptr, m_item.baseName);
        v.Replica(m_item, false);
    }

    Vec2 m_slot;  // column and row in the sender's offer
    ItemReplicaInfo m_item;
};

class TradeRemoveItemPacket final
    : public MessagePacket<TradeRemoveItemPacket, 46, &NetworkCalls::TradeRemoveItem, TradePacket> {
public:
    auto Arguments() { return std::tie(m_senderId, m_receiverId, m_itemId); }

    void Fields(auto& v) {
        TradePacket::Fields(v);
        v("Item Id: ", m_itemId);
    }

    unsigned m_itemId = 0;
};

class TradeFinalizePacket final
    : public MessagePacket<TradeFinalizePacket, 47, &NetworkCalls::TradeFinalize, TradePacket> {};

}  // namespace GAME
