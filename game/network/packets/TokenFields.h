#pragma once

#include "engine/data/TriggerToken.h"
#include "engine/network/PacketFields.h"

namespace GAME {

// Quest tokens in a packet: only their names are sent.
void VisitTokens(auto& v, std::vector<TriggerToken>& tokens) {
    VisitList(v, tokens, 1, [&v](TriggerToken& token) {
        std::string name = token.GetName();
        v(nullptr, name);
        token.SetName(name);
    });
}

}  // namespace GAME
