/*
 * Brings players messages, experience, bonuses, faction changes and news of deaths, and tells
 * machines of new difficulty levels and charging teams. Most packets name an operation of the
 * network interface, which receives the values in the order of Arguments(); those without one
 * leave kOperation null, so their receiver needs handling of its own. Fields() shows the same
 * values to a visitor, sometimes in another order and with structures taken apart. A value added
 * to a packet therefore has to be considered in both places.
 */
#pragma once

#include "game/factions/FactionPack.h"
#include "game/foundation/GameEvents.h"
#include "game/network/packets/BonusFields.h"
#include "game/network/packets/MessagePacket.h"

// Rewards, notices and remote orders.

namespace GAME {

// A free-form quest message between two machines; the game itself doesn't interpret it.
class QuestMessagePacket final : public MessagePacket<QuestMessagePacket, 18, &NetworkCalls::HandleQuestMessagePacket> {
public:
    // The operation takes the condition flag and the data before the receiver, while Fields()
    // visits the receiver second and the flag last. Neither order can be derived from the other.
    auto Arguments() { return std::tie(m_senderId, m_isConditionSet, m_data, m_receiverId); }

    void Fields(auto& v) {
        v.Heading("QuestMessage Data", 1);
        v("Sender:   ", m_senderId);
        v("Receiver: ", m_receiverId);
        v("Data: ", m_data);
        v("Is Condition Set:", m_isConditionSet);
    }

    unsigned m_senderId = 0, m_receiverId = 0;
    std::vector<unsigned> m_data;
    bool m_isConditionSet = false;
};

// Sends a tag in place of finished text, with an optional player whose name goes into it.
// RemoteWMessagePacket is the counterpart for text that is already complete.
class RemoteMessagePacket final : public MessagePacket<RemoteMessagePacket, 27, &NetworkCalls::DisplayMessageRemote> {
public:
    auto Arguments() { return std::tie(m_receiverId, m_insertPlayerId, m_asBubble, m_tag); }

    void Fields(auto& v) {
        v("Receiver: ", m_receiverId);
        v("optionalInsert: ", m_insertPlayerId);
        v("AsBubble: ", m_asBubble);
        v("TextTag: ", m_tag);
    }

    unsigned m_receiverId = 0;
    unsigned m_insertPlayerId = 0;  // the player whose name is inserted into the text; 0: none
    bool m_asBubble = false;        // else a dialog
    std::string m_tag;
};

// Carries the wide text itself, so it has neither a tag nor a player to insert.
class RemoteWMessagePacket final
    : public MessagePacket<RemoteWMessagePacket, 28, &NetworkCalls::DisplayWMessageRemote> {
public:
    auto Arguments() { return std::tie(m_receiverId, m_asBubble, m_text); }

    void Fields(auto& v) {
        v("Receiver: ", m_receiverId);
        v("AsBubble: ", m_asBubble);
        v("text: ", m_text);
    }

    unsigned m_receiverId = 0;
    bool m_asBubble = false;
    std::wstring m_text;
};

// Has no player id: it is sent only to the recipient's machine.
class ExperienceNotificationPacket final : public MessagePacket<ExperienceNotificationPacket, 39> {
public:
    auto Arguments() { return std::tie(m_notificationType, m_experience); }

    void Fields(auto& v) {
        v("type: ", m_notificationType);
        v("experience: ", m_experience);
    }

    unsigned m_notificationType = 0, m_experience = 0;
};

class GameWonPacket final : public MessagePacket<GameWonPacket, 62, &NetworkCalls::GameWonMsg> {
public:
    auto Arguments() { return std::tie(m_playerId); }

    void Fields(auto& v) { v("Player Id: ", m_playerId); }

    unsigned m_playerId = 0;
};

class GameBalanceUpdatePacket final
    : public MessagePacket<GameBalanceUpdatePacket, 98, &NetworkCalls::GameBalanceUpdate> {
public:
    auto Arguments() { return std::tie(m_level); }

    void Fields(auto& v) { v("Game Balance Level: ", m_level); }

    int m_level = 0;
};

// Has the same layout as GameBalanceUpdatePacket, a single signed level; the numbers 98 and 99 and
// the operations keep the two apart.
class DifficultyRampUpdatePacket final
    : public MessagePacket<DifficultyRampUpdatePacket, 99, &NetworkCalls::DifficultyRampUpdate> {
public:
    auto Arguments() { return std::tie(m_level); }

    void Fields(auto& v) { v("Difficulty Ramp Level: ", m_level); }

    int m_level = 0;
};

// The bonus itself names the recipient.
class BonusToClientPacket final : public MessagePacket<BonusToClientPacket, 163> {
public:
    auto Arguments() { return std::tie(m_bonus); }

    void Fields(auto& v) {
        // The bonus is visited in pieces, with the experience source between the two shared
        // helpers. BonusToServerPacket uses the same three steps, so a change to the helpers
        // affects both packets.
        VisitBonusPoints(v, m_bonus);
        v("Exp Source: ", m_bonus.experienceSource);
        VisitBonusRest(v, m_bonus);
        // Visited without a label, after the rest of the bonus. The packet has no recipient field
        // of its own.
        v(nullptr, m_bonus.recipientId);
    }

    Bonus m_bonus;
};

// The server finds the recipients.
class BonusToServerPacket final : public MessagePacket<BonusToServerPacket, 164, &NetworkCalls::HandleBonusToServer> {
public:
    auto Arguments() { return std::tie(m_bonus, m_position, m_activePlayerId); }

    void Fields(auto& v) {
        VisitBonusPoints(v, m_bonus);
        v("Exp Source: ", m_bonus.experienceSource);
        VisitBonusRest(v, m_bonus);
        // The position and the active player stand where BonusToClientPacket has the recipient:
        // they are what the server has to go on.
        v(nullptr, m_position);
        v("Active Player: ", m_activePlayerId);
    }

    Bonus m_bonus;
    WorldVec3 m_position;
    unsigned m_activePlayerId = 0;
};

// What a player's own machine has made of that player's standings, for the copies on the others.
class FactionStandingsPacket final : public MessagePacket<FactionStandingsPacket, 180> {
public:
    // The standings travel as one string, so the packet doesn't depend on how many factions there
    // are; the receiver has to parse them in the format of FactionPack.
    auto Arguments() { return std::tie(m_playerId, m_standings); }

    void Fields(auto& v) {
        v("Player Id: ", m_playerId);
        v("Standings: ", m_standings);
    }

    unsigned m_playerId = 0;
    std::string m_standings;  // as `FactionPack::SerializeToString` writes them
};

// What has died or broken, wherever it was.
class CreatureDeathPacket final : public MessagePacket<CreatureDeathPacket, 182> {
public:
    // Passes the spawn group as one argument, whereas Fields() lists its parts.
    auto Arguments() { return std::tie(m_record, m_deadId, m_killerId, m_playerId, m_group); }

    void Fields(auto& v) {
        v("Record: ", m_record);
        v("Dead Id: ", m_deadId);
        v("Killer Id: ", m_killerId);
        v("Player Id: ", m_playerId);
        // The group is taken apart into three values here. A member added to SpawnGroup isn't
        // visited until it gets a line of its own.
        v("Proxy Id: ", m_group.proxyId);
        v("Proxy: ", m_group.proxyName);
        v("Siblings: ", m_group.size);
    }

    std::string m_record;
    unsigned m_deadId = 0, m_killerId = 0;
    unsigned m_playerId = 0;  // for whom the killer fought
    SpawnGroup m_group;
};

// Monsters of a team charge their leader's attack, which the clients see as beams.
class TeamChargePacket final : public MessagePacket<TeamChargePacket, 181> {
public:
    // The beam's record and strands sit between the charge time, in milliseconds, and the members,
    // so the packet that ends a team has the same layout as one that starts a charge.
    auto Arguments() { return std::tie(m_leaderId, m_chargeMs, m_beamRecord, m_numStrands, m_memberIds); }

    void Fields(auto& v) {
        v("Leader Id: ", m_leaderId);
        v("Charge Time: ", m_chargeMs);
        v("Beam: ", m_beamRecord);
        v("Strands: ", m_numStrands);
        v("Member Id: ", m_memberIds);
    }

    unsigned m_leaderId = 0;
    int m_chargeMs = 0;
    std::string m_beamRecord;
    int m_numStrands = 0;
    // With {11, 12}, two monsters charge for the leader.
    std::vector<unsigned> m_memberIds;  // none: the team has ended
};

class FactionToClientPacket final
    : public MessagePacket<FactionToClientPacket, 165, &NetworkCalls::HandleFactionToClient> {
public:
    // The classification is the last argument but is visited before the adjustment, whose many
    // values come at the end in Fields().
    auto Arguments() { return std::tie(m_playerId, m_killedId, m_faction, m_adjustment, m_classification); }

    void Fields(auto& v) {
        v(nullptr, m_playerId);
        v("Killed Id: ", m_killedId);
        v("Original Faction: ", m_faction);
        v("Monster Type: ", m_classification);
        // Five values per rule, taken by reference so that a visitor can also write them. No count
        // of rules is visited, so both ends must have the same number.
        for (FactionKillAdjustment::Rule& rule : m_adjustment.rules) {
            v("KillAdjustment Penalty:", rule.killPenalty);
            v("KillAdjustment Penalty Reduction Start:", rule.penaltyReductionStart);
            v("KillAdjustment Penalty Reduction:", rule.penaltyReduction);
            v("KillAdjustment Faction Gain Reduction Start:", rule.gainReductionStart);
            v("KillAdjustment Faction Gain Reduction:", rule.gainReduction);
        }
        // Goes bonus by bonus: first the faction, then what every rule grants for it. With 2 rules
        // and 3 bonuses, the first loop visits 2 * 5 = 10 values and this one 3 * (1 + 2) = 9.
        for (int i = 0; i < FactionKillAdjustment::kNumBonuses; ++i) {
            v("KillAdjustment Bonus Faction:", m_adjustment.bonusFactions[i]);
            // The amounts are stored by rule but visited by bonus, hence the outer index into
            // killBonus.
            for (FactionKillAdjustment::Rule& rule : m_adjustment.rules) {
                v("KillAdjustment Bonus Amount:", rule.killBonus[i]);
            }
        }
    }

    unsigned m_playerId = 0, m_killedId = 0;
    FactionType m_faction{};
    MonsterClassification m_classification{};
    FactionKillAdjustment m_adjustment;
};

}  // namespace GAME
