/*
 * Carries trade with a merchant in both directions: a client asks for the stock (55) and orders a
 * sale or a purchase (56, 57), and the server answers with the state of one slot, a refusal, a
 * confirmation or a description of the stock (58 to 61). The operation named among the template
 * arguments receives the values in the order of Arguments(), so that order and the operation's
 * parameters have to change together. A slot index has a meaning only for a given level and seed,
 * which is why an order repeats both.
 */
#pragma once

#include "game/network/packets/MessagePacket.h"

// Merchants' stock, between the server, which keeps it, and the clients, which show it. Every machine rolls the same
// items from the market's name, level and seed, so the packets refer only to slots.

namespace GAME {

class MarketC2SUpdateRequestPacket final
    : public MessagePacket<MarketC2SUpdateRequestPacket, 55, &NetworkCalls::C2S_MarketUpdateRequest> {
public:
    auto Arguments() { return std::tie(m_marketId); }

    void Fields(auto& v) { v("Market Id: ", m_marketId); }

    unsigned m_marketId = 0;
};

// Identifies the stock that the client was showing when the player chose.
class MarketOrderPacket : public NetPacket {
public:
    using NetPacket::NetPacket;
    // Level and seed let the receiver compare stocks before it trusts the index: if the client
    // still shows the roll of seed 77 and the server has moved on to seed 78, slot 4 can be a
    // different item on the two sides.
    auto Arguments() { return std::tie(m_marketId, m_level, m_seed, m_itemIndex, m_buyerId); }

    void Fields(auto& v) {
        v("Market Id: ", m_marketId);
        v("Level: ", m_level);
        v("Seed: ", m_seed);
        v("Item Index: ", m_itemIndex);
        v("Buyer Id: ", m_buyerId);
    }

    unsigned m_marketId = 0, m_level = 0, m_seed = 0, m_itemIndex = 0, m_buyerId = 0;
};

// Selling and buying send the same five values; only the number and the operation tell them apart,
// so a change to MarketOrderPacket changes both.
class MarketC2SSellBackPacket final
    : public MessagePacket<MarketC2SSellBackPacket, 56, &NetworkCalls::C2S_MarketSellBack, MarketOrderPacket> {};
class MarketC2SPurchaseRequestPacket final
    : public MessagePacket<MarketC2SPurchaseRequestPacket, 57, &NetworkCalls::C2S_MarketPurchaseRequest,
                           MarketOrderPacket> {};

class MarketS2CStatusUpdatePacket final
    : public MessagePacket<MarketS2CStatusUpdatePacket, 58, &NetworkCalls::S2C_MarketItemStatusUpdate> {
public:
    auto Arguments() { return std::tie(m_marketId, m_itemIndex, m_status); }

    void Fields(auto& v) {
        v("Market Id: ", m_marketId);
        v("Item Index: ", m_itemIndex);
        v("Status: ", m_status);
    }

    unsigned m_marketId = 0, m_itemIndex = 0;
    MarketItemStatus m_status{};
};

class MarketS2CPurchaseDeniedPacket final
    : public MessagePacket<MarketS2CPurchaseDeniedPacket, 59, &NetworkCalls::S2C_MarketPurchaseDenied> {
public:
    // Unlike the status update, a refusal also names the buyer, so the receiver can tell whose
    // order failed; the status gives the state of the slot.
    auto Arguments() { return std::tie(m_marketId, m_itemIndex, m_buyerId, m_status); }

    void Fields(auto& v) {
        v("Market Id: ", m_marketId);
        v("Item Index: ", m_itemIndex);
        v("Buyer Id: ", m_buyerId);
        v("Status: ", m_status);
    }

    unsigned m_marketId = 0, m_itemIndex = 0, m_buyerId = 0;
    MarketItemStatus m_status{};
};

class MarketS2CPurchaseConfirmationPacket final
    : public MessagePacket<MarketS2CPurchaseConfirmationPacket, 60, &NetworkCalls::S2C_MarketPurchaseConfirmation> {
public:
    // Needs no status, since the packet's type is itself the answer.
    auto Arguments() { return std::tie(m_marketId, m_itemIndex, m_buyerId); }

    void Fields(auto& v) {
        v("Market Id: ", m_marketId);
        v("Item Index: ", m_itemIndex);
        v("Buyer Id: ", m_buyerId);
    }

    unsigned m_marketId = 0, m_itemIndex = 0, m_buyerId = 0;
};

class MarketS2CUpdatePacket final : public MessagePacket<MarketS2CUpdatePacket, 61, &NetworkCalls::S2C_MarketUpdate> {
public:
    // The name comes second here although it is declared after the numbers: the operation's
    // parameters set this order, not the members.
    auto Arguments() { return std::tie(m_marketId, m_name, m_level, m_seed, m_soldItems); }

    void Fields(auto& v) {
        v("Market Id: ", m_marketId);
        v("Market Name: ", m_name);
        v("Level: ", m_level);
        v("Seed: ", m_seed);
        // The size is a temporary made for this call, so a visitor can't read anything back into
        // it. The slots themselves are in the list that follows.
        v.Note("Sold Item Index Size", static_cast<unsigned>(m_soldItems.size()));
        v("  Item Index: ", m_soldItems);
    }

    unsigned m_marketId = 0, m_level = 0, m_seed = 0;
    std::string m_name;                 // the merchant's market record
    // With {2, 5}, slots 2 and 5 are gone and the others can be had; an empty list means that the
    // whole stock is available.
    std::vector<unsigned> m_soldItems;  // slots that aren't available
};

}  // namespace GAME
