/*
 * Tells another machine to carry out steps of quests and scripts: changing a player's tokens,
 * directing characters, working doors and destructible objects, and reporting progress or events.
 * Where two orders need the same data, a base class holds the values with Arguments() and
 * Fields(), and the final classes add just a number and an operation. The operation receives the
 * values in the order of Arguments(), while Fields() sets the order for a visitor. Objects are
 * referred to by id, and quests, tokens, skills and items by strings.
 */
#pragma once

#include "engine/data/TriggerToken.h"
#include "game/network/packets/MessagePacket.h"
#include "game/network/packets/TokenFields.h"

// Orders of quests and their scripts that take effect on another machine.

namespace GAME {

// --- Tokens ----------------------------------------------------------------------------------------------------------

// Declares all tokens of a player.
class QuestCommandDeclareTokensPacket final
    : public MessagePacket<QuestCommandDeclareTokensPacket, 77, &NetworkCalls::QuestCommandDeclareTokens> {
public:
    auto Arguments() { return std::tie(m_playerId, m_tokens); }

    void Fields(auto& v) {
        v("Player Id: ", m_playerId);
        // Tokens have an inner structure, so a shared helper visits the list; the packets that
        // give or remove a token carry just its name.
        VisitTokens(v, m_tokens);
    }

    unsigned m_playerId = 0;
    std::vector<TriggerToken> m_tokens;
};

// Common data for giving and taking a token. Which of the two is meant lies solely in the derived
// type, with number 89 or 90.
class QuestTokenPacket : public NetPacket {
public:
    using NetPacket::NetPacket;
    auto Arguments() { return std::tie(m_playerId, m_token); }

    void Fields(auto& v) {
        v("Player Id: ", m_playerId);
        v("Token Name: ", m_token);
    }

    unsigned m_playerId = 0;
    std::string m_token;
};

class QuestCommandGiveTokenPacket final
    : public MessagePacket<QuestCommandGiveTokenPacket, 89, &NetworkCalls::QuestCommandGiveToken, QuestTokenPacket> {};
class QuestCommandRemoveTokenPacket final
    : public MessagePacket<QuestCommandRemoveTokenPacket, 90, &NetworkCalls::QuestCommandRemoveToken,
                           QuestTokenPacket> {};

// --- Characters ------------------------------------------------------------------------------------------------------

class QuestCommandMovePacket final : public MessagePacket<QuestCommandMovePacket, 78, &NetworkCalls::QuestCommandMove> {
public:
    // The target's id and its position are both sent, whichever of them the order relies on; an id
    // that isn't set stays 0.
    auto Arguments() { return std::tie(m_idTag, m_characterId, m_targetId, m_target, m_allowInterruptions); }

    void Fields(auto& v) {
        v("Id Tag: ", m_idTag);
        v("Character Id: ", m_characterId);
        v("Target Id: ", m_targetId);
        v("Target Pos: ", m_target);
        v("Allow Interruptions: ", m_allowInterruptions);
    }

    std::string m_idTag;  // the character reports this tag on arrival
    unsigned m_characterId = 0, m_targetId = 0;
    WorldVec3 m_target;
    bool m_allowInterruptions = false;
};

// Like QuestCommandMovePacket but without an id tag, so this order has nothing to report an
// arrival with.
class QuestCommandWalkPacket final : public MessagePacket<QuestCommandWalkPacket, 79, &NetworkCalls::QuestCommandWalk> {
public:
    auto Arguments() { return std::tie(m_characterId, m_targetId, m_target, m_allowInterruptions); }

    void Fields(auto& v) {
        v("Character Id: ", m_characterId);
        v("Target Id: ", m_targetId);
        v("Target Pos: ", m_target);
        v("allow Interruptions: ", m_allowInterruptions);
    }

    unsigned m_characterId = 0, m_targetId = 0;
    WorldVec3 m_target;
    bool m_allowInterruptions = false;
};

class QuestCommandPlayAnimationPacket final
    : public MessagePacket<QuestCommandPlayAnimationPacket, 80, &NetworkCalls::QuestCommandPlayAnimation> {
public:
    // The tag comes first, as in the move order. The two flags at the end have the same type, so
    // their order must be kept with care.
    auto Arguments() { return std::tie(m_idTag, m_characterId, m_animation, m_loop, m_allowInterruptions); }

    void Fields(auto& v) {
        v("Id Tag: ", m_idTag);
        v("Character Id: ", m_characterId);
        v("Animation: ", m_animation);
        v("Looping: ", m_loop);
        v("allow Interruptions: ", m_allowInterruptions);
    }

    std::string m_idTag;
    unsigned m_characterId = 0;
    int m_animation = 0;
    bool m_loop = false, m_allowInterruptions = false;
};

class RemoteSkillPacket : public NetPacket {
public:
    using NetPacket::NetPacket;
    // The skill is the second argument but is visited fourth, after the three ids. Moving it in
    // one list doesn't require moving it in the other.
    auto Arguments() { return std::tie(m_characterId, m_skill, m_targetId, m_locationId, m_allowInterruptions); }

    void Fields(auto& v) {
        v("Character Id: ", m_characterId);
        v("Target Id: ", m_targetId);
        v("Location Id: ", m_locationId);
        v("Skill Name: ", m_skill);
        v("allow Interruptions: ", m_allowInterruptions);
    }

    unsigned m_characterId = 0, m_targetId = 0;
    unsigned m_locationId = 0;  // an object that marks where the skill is aimed
    std::string m_skill;        // a record
    bool m_allowInterruptions = false;
};

// Quests and chat commands send the same values for a skill; separate operations let the receiver
// treat the two sources differently.
class QuestCommandUseSkillPacket final
    : public MessagePacket<QuestCommandUseSkillPacket, 81, &NetworkCalls::QuestCommandUseSkill, RemoteSkillPacket> {};
class ChatCommandUseSkillPacket final
    : public MessagePacket<ChatCommandUseSkillPacket, 122, &NetworkCalls::ChatCommandUseSkill, RemoteSkillPacket> {};

class QuestCommandEnableMonsterSkillsPacket final
    : public MessagePacket<QuestCommandEnableMonsterSkillsPacket, 85, &NetworkCalls::QuestCommandEnableMonsterSkills> {
public:
    auto Arguments() { return std::tie(m_monsterId, m_on); }

    void Fields(auto& v) {
        v("Object Id: ", m_monsterId);
        v("OnOff: ", m_on);
    }

    unsigned m_monsterId = 0;
    // One packet covers both directions: true enables the monster's skills, false disables them.
    bool m_on = false;
};

class QuestCommandTakeItemPacket final
    : public MessagePacket<QuestCommandTakeItemPacket, 95, &NetworkCalls::QuestCommandTakeItem> {
public:
    auto Arguments() { return std::tie(m_characterId, m_item, m_count, m_byStack); }

    void Fields(auto& v) {
        v("Id: ", m_characterId);
        // From here on the values have no labels, but they are still visited and must keep their
        // order.
        v(nullptr, m_item);
        v(nullptr, m_count);
        v(nullptr, m_byStack);
    }

    unsigned m_characterId = 0;
    std::string m_item;  // a record
    int m_count = 0;
    bool m_byStack = false;
};

// --- World objects ---------------------------------------------------------------------------------------------------

class QuestCommandLockDoorPacket final
    : public MessagePacket<QuestCommandLockDoorPacket, 82, &NetworkCalls::QuestCommandLockDoor> {
public:
    // Sends the wanted state and not a toggle, so a repeated order asks for the same result.
    auto Arguments() { return std::tie(m_objectId, m_locked); }

    void Fields(auto& v) {
        v("Object Id: ", m_objectId);
        v("Locked: ", m_locked);
    }

    unsigned m_objectId = 0;
    bool m_locked = false;
};

// Serves two kinds of object that open and close. The id doesn't say which kind it is, so the
// sender has to choose the matching packet, 83 or 84.
class OpenDoorPacket : public NetPacket {
public:
    using NetPacket::NetPacket;
    auto Arguments() { return std::tie(m_objectId, m_open); }

    void Fields(auto& v) {
        v("Object Id: ", m_objectId);
        v("Open: ", m_open);
    }

    unsigned m_objectId = 0;
    bool m_open = false;
};

class QuestCommandOpenDoorPacket final
    : public MessagePacket<QuestCommandOpenDoorPacket, 83, &NetworkCalls::QuestCommandOpenDoor, OpenDoorPacket> {};
class QuestCommandOpenDynGridEntrancePacket final
    : public MessagePacket<QuestCommandOpenDynGridEntrancePacket, 84, &NetworkCalls::QuestCommandOpenDynGridEntrance,
                           OpenDoorPacket> {};

class QuestCommandDestroyDestructiblePacket final
    : public MessagePacket<QuestCommandDestroyDestructiblePacket, 94, &NetworkCalls::QuestCommandDestroyDestructible> {
public:
    // Direction and strength describe the blow as two values, so the receiver needs no further
    // data about its cause.
    auto Arguments() { return std::tie(m_objectId, m_direction, m_strength, m_flag); }

    void Fields(auto& v) {
        v("Id: ", m_objectId);
        v(nullptr, m_direction);
        v(nullptr, m_strength);
        v(nullptr, m_flag);
    }

    unsigned m_objectId = 0;
    // A plain Vec3, since a direction has no place in the world; targets of movement above use
    // WorldVec3.
    Vec3 m_direction;
    float m_strength = 0;
    bool m_flag = false;
};

// --- Progress and events ---------------------------------------------------------------------------------------------

class QuestTaskPacket : public NetPacket {
public:
    using NetPacket::NetPacket;
    auto Arguments() { return std::tie(m_quest, m_taskId); }

    void Fields(auto& v) {
        v("Quest Name: ", m_quest);
        v(nullptr, m_taskId);
    }

    std::string m_quest;  // file name
    unsigned m_taskId = 0;
};

class QuestCommandBeginQuestTaskPacket final
    : public MessagePacket<QuestCommandBeginQuestTaskPacket, 86, &NetworkCalls::QuestCommandBeginQuestTask,
                           QuestTaskPacket> {};
class QuestCommandCompleteQuestTaskPacket final
    : public MessagePacket<QuestCommandCompleteQuestTaskPacket, 87, &NetworkCalls::QuestCommandCompleteQuestTask,
                           QuestTaskPacket> {};

class QuestCommandCompleteQuestPacket final
    : public MessagePacket<QuestCommandCompleteQuestPacket, 88, &NetworkCalls::QuestCommandCompleteQuest> {
public:
    // Completing a whole quest needs no task id, which is why this packet doesn't build on
    // QuestTaskPacket.
    auto Arguments() { return std::tie(m_quest); }

    void Fields(auto& v) { v("Quest Name: ", m_quest); }

    std::string m_quest;
};

class QuestCommandEventPacket final
    : public MessagePacket<QuestCommandEventPacket, 91, &NetworkCalls::QuestCommandEvent> {
public:
    auto Arguments() { return std::tie(m_event); }

    void Fields(auto& v) { v("Quest Event: ", m_event); }

    std::string m_event;
};

// Same single string as QuestCommandEventPacket, but with number 92 and another operation, so the
// choice of packet decides whether an event is global.
class QuestCommandGlobalEventPacket final
    : public MessagePacket<QuestCommandGlobalEventPacket, 92, &NetworkCalls::QuestCommandGlobalEvent> {
public:
    auto Arguments() { return std::tie(m_event); }

    void Fields(auto& v) { v("Quest Global Event: ", m_event); }

    std::string m_event;
};

class QuestCommandUiNotifyPacket final
    : public MessagePacket<QuestCommandUiNotifyPacket, 93, &NetworkCalls::QuestCommandUiNotify> {
public:
    // Only a tag is sent, not a finished text, and no player is named; whoever sends the packet
    // decides which machines it reaches.
    auto Arguments() { return std::tie(m_tag); }

    void Fields(auto& v) { v("Tag: ", m_tag); }

    std::string m_tag;
};

}  // namespace GAME
