/*
 * Turns character actions into packets numbered 102 to 121, with one list of fields per packet
 * serving three jobs: writing, reading and describing. ActionPacket does this by running the
 * derived class's Fields with a different visitor for each job, so sender and receiver cannot
 * disagree on the order. Layouts that several actions share are templates over the packet number.
 * The final classes either bind such a layout to a number or declare members and a field list of
 * their own.
 */
#pragma once

#include <cstdint>
#include <vector>

#include "engine/network/PacketFields.h"
#include "engine/objects/Name.h"

// Character actions, as the other machines replay them. Every packet begins with the character's id.

namespace GAME {

// Packet is the class that supplies Fields, which need not be the final one: IdleActionPacket
// derives from IdlePacket<102>, and that layout is what it passes here as Packet.
template <class Packet, uint32_t kType>
class ActionPacket : public CharacterActionPacket {
public:
    ActionPacket() : CharacterActionPacket(PACKET_TYPE{kType}) {}

    // The visitor is a temporary, but Fields takes its visitor by non-const reference. Walk's
    // by-value parameter gives it a name, so that it can be passed on.
    void Serialize(NetPacketOutBuffer& buffer) override { Walk(FieldWriter(buffer)); }
    void Deserialize(NetPacketInBuffer& buffer) override { Walk(FieldReader(buffer)); }
    std::string GetPacketDescription(bool oneLine) override {
        // The text gathers in this local, not in the visitor, so it is still there once Walk has
        // finished and its visitor is gone.
        NetPacketDescriber describer(this, oneLine);
        Walk(FieldDescriber(describer));
        return describer.GetDescription();
    }

    // Declared once here, but not sent from here: a derived Fields has to visit it, and in first
    // place, or the actor is lost or misread.
    SmartObjectId m_character{this};

private:
    // Fields is a template and so cannot be virtual; the cast finds it at compile time instead. It
    // is valid because Packet derives from this very instantiation.
    void Walk(auto visitor) { static_cast<Packet&>(*this).Fields(visitor); }
};

// --- Shared layouts --------------------------------------------------------------------------------------------------

template <uint32_t kType>
class IdlePacket : public ActionPacket<IdlePacket<kType>, kType> {
public:
    // The base depends on kType, so its members are not found by plain name. Hence `this->` in the
    // templated layouts, while the packets below that are not templates do without it.
    void Fields(auto& v) {
        v("Entity ID: ", this->m_character);
        v(nullptr, m_position);
    }

    WorldVec3 m_position;  // of the character
};

template <uint32_t kType>
class ItemPacket : public ActionPacket<ItemPacket<kType>, kType> {
public:
    void Fields(auto& v) {
        v("Entity ID: ", this->m_character);
        v("Item ID: ", m_itemId);
        v(nullptr, m_position);
    }

    unsigned m_itemId = 0;
    WorldVec3 m_position;  // of the character
};

// Used by chatting, looking at something and engaging an NPC (116, 117 and 119), so a field added
// here changes all three packets.
template <uint32_t kType>
class TargetPacket : public ActionPacket<TargetPacket<kType>, kType> {
public:
    void Fields(auto& v) {
        v("Entity ID: ", this->m_character);
        v("Target ID: ", m_targetId);
    }

    unsigned m_targetId = 0;
};

// Has no data beyond the character: the packet number alone tells a stun from a knockdown or a
// trap.
template <uint32_t kType>
class SufferPacket : public ActionPacket<SufferPacket<kType>, kType> {
public:
    void Fields(auto& v) { v("Parent ID: ", this->m_character); }
};

// --- The packets -----------------------------------------------------------------------------------------------------

class IdleActionPacket final : public IdlePacket<102> {};
class LongIdleActionPacket final : public IdlePacket<103> {};

class MoveToPacket final : public ActionPacket<MoveToPacket, 104> {
public:
    void Fields(auto& v) {
        v("Entity ID: ", m_character);
        v("Target ID: ", m_targetId);
        v("Start Location: ", m_start);
        v("World Location: ", m_destination);
        v("Skill Number: ", m_skillReference);
        v("Speed: ", m_speed);
        v("Anim Type: ", m_animation);
    }

    unsigned m_targetId = 0;
    WorldVec3 m_start, m_destination;
    unsigned m_skillReference = 0;
    float m_speed = 0;
    uint8_t m_animation = 0;
};

class WalkPacket final : public ActionPacket<WalkPacket, 105> {
public:
    // The same first four fields as MoveToPacket, but without skill, speed or animation. The two
    // lists are separate, so a change to one does not carry over.
    void Fields(auto& v) {
        v("Entity ID: ", m_character);
        v("Target ID: ", m_targetId);
        v("Start Location: ", m_start);
        v("World Location: ", m_destination);
    }

    unsigned m_targetId = 0;
    WorldVec3 m_start, m_destination;
};

class PickUpItemPacket final : public ItemPacket<106> {};
class UseItemPacket final : public ItemPacket<107> {};

class AttackPacket final : public ActionPacket<AttackPacket, 108> {
public:
    void Fields(auto& v) {
        v("Attacker ID: ", m_character);
        v("Defender ID: ", m_targetId);
        v("Location: ", m_target);
        v("Skill Number: ", m_skillReference);
        v("Seed: ", m_seed);
        // Two places travel in this packet: m_target is what the attack is aimed at, and this one,
        // visited last, is where the attacker stands.
        v(nullptr, m_position);
    }

    unsigned m_targetId = 0;
    WorldVec3 m_target;
    unsigned m_skillReference = 0;
    unsigned m_seed = 0;
    WorldVec3 m_position;  // of the attacker
};

class TakeStunPacket final : public SufferPacket<109> {};
class TakeKnockdownPacket final : public SufferPacket<110> {};
class TakeHitPacket final : public SufferPacket<111> {};
class TakeSleepPacket final : public SufferPacket<112> {};
class ImmobilizePacket final : public SufferPacket<113> {};
class TakeTrapPacket final : public SufferPacket<114> {};

class DiePacket final : public ActionPacket<DiePacket, 115> {
public:
    void Fields(auto& v) {
        v("Entity ID: ", m_character);
        v("Death Handler Id: ", m_handlerIds);
        v("Overkill: ", m_overkilled);
    }

    // Can hold any number of ids, none included, so this packet has no fixed length.
    std::vector<unsigned> m_handlerIds;
    bool m_overkilled = false;
};

class ChatActionPacket final : public TargetPacket<116> {};
class LookAtActionPacket final : public TargetPacket<117> {};

class PlayAnimationActionPacket final : public ActionPacket<PlayAnimationActionPacket, 118> {
public:
    void Fields(auto& v) {
        v("Entity ID: ", m_character);
        v("Animation Type: ", m_animation);
        v(nullptr, m_name);
        v("Speed Modifier: ", m_speed);
        v("Loop: ", m_loop);
        v("Iteration: ", m_iteration);
    }

    int m_animation = 0;
    Name m_name;
    float m_speed = 0;
    bool m_loop = false;
    unsigned m_iteration = 0;
};

class EngageNpcPacket final : public TargetPacket<119> {};

class SpawnActionPacket final : public ActionPacket<SpawnActionPacket, 120> {
public:
    // Sends the same data as SufferPacket, but labels the id differently in the description.
    void Fields(auto& v) { v("Entity ID: ", m_character); }
};

class RespawnPacket final : public ActionPacket<RespawnPacket, 121> {
public:
    void Fields(auto& v) {
        v("Entity ID: ", m_character);
        v("RespawnCoords: ", m_coords);
    }

    // Full WorldCoords, where the other actions here that carry a place use WorldVec3; the two
    // types are not interchangeable in the field list.
    WorldCoords m_coords;
};

}  // namespace GAME
