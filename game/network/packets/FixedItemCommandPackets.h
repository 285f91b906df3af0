/*
 * Sends changes of state and choices of target for fixed items and static shrines. The state
 * packets pass the enum as a field and then its number as a note for the description. The two
 * target packets take their data and Arguments from one base and differ in number and heading.
 */
#pragma once

#include "game/network/packets/CommandPacket.h"

// The packets of FixedItemCommands.h.

namespace GAME {

enum class FixedItem_State : int;
enum class StaticShrine_State : int;

class StaticShrineStateChangeConfigCmdPacket final : public CommandPacket<StaticShrineStateChangeConfigCmdPacket, 178> {
public:
    auto Arguments() { return std::tie(m_state); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v(nullptr, m_state);
        // The cast makes a temporary, which cannot serve as a field to read into. The line above
        // handles the state itself and has to come first, so that the note shows the value just
        // read.
        v.Note("State:     ", static_cast<unsigned>(m_state));
    }

    StaticShrine_State m_state{};
};

class FixedItemStateChangeConfigCmdPacket final : public CommandPacket<FixedItemStateChangeConfigCmdPacket, 156> {
public:
    auto Arguments() { return std::tie(m_state, m_user, m_playSound); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v(nullptr, m_state);
        v.Note("State:     ", static_cast<unsigned>(m_state));
        v("Target ID: ", m_user);
        v("Do Sound:  ", m_playSound);
    }

    FixedItem_State m_state{};
    // Nullable, unlike the actor: a state can change without anyone using the item.
    SmartObjectIdNullable m_user{this};
    bool m_playSound = false;
};

class FixedItemTargetsCmdPacket : public ConfigCmdPacket {
public:
    using ConfigCmdPacket::ConfigCmdPacket;
    auto Arguments() { return std::tie(m_primaryTarget, m_targets); }

    SmartObjectId m_primaryTarget{this};
    SmartObjectIdList m_targets{this};

protected:
    void FieldsUnder(const char* heading, auto& v) {
        v("Parent ID: ", m_parent);
        v("Primary Target ID: ", m_primaryTarget);
        v(nullptr, m_targets);
        v.Heading(heading);
        // Has to follow the visit of m_targets, or a packet being read would list its targets
        // before they have arrived.
        v.NoteEach("Target ", m_targets.GetIdList(), /*indent=*/1);
    }
};

class FixedItemTargetConfigCmdPacket final
    : public CommandPacket<FixedItemTargetConfigCmdPacket, 157, FixedItemTargetsCmdPacket> {
public:
    // Needed although the base has the data: without it the Fields of ConfigCmdPacket would be
    // found, which sends the actor and no targets.
    void Fields(auto& v) { FieldsUnder("Secondary Target IDs:", v); }
};

class FixedItemSkillTargetConfigCmdPacket final
    : public CommandPacket<FixedItemSkillTargetConfigCmdPacket, 158, FixedItemTargetsCmdPacket> {
public:
    void Fields(auto& v) { FieldsUnder("Skill Target IDs:", v); }
};

}  // namespace GAME
