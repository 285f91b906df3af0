#pragma once

#include "game/network/packets/MessagePacket.h"

namespace GAME {

class MonsterUseControllerPacket final
    : public MessagePacket<MonsterUseControllerPacket, 96, &NetworkCalls::MonsterUseController> {
public:
    auto Arguments() { return std::tie(m_monsterId, m_controllerType); }

    void Fields(auto& v) {
        v("Object Id: ", m_monsterId);
        v("Type: ", m_controllerType);
    }

    unsigned m_monsterId = 0;
    unsigned char m_controllerType = 0;
};

class PostPetSpawnPacket final : public MessagePacket<PostPetSpawnPacket, 97, &NetworkCalls::PostPetSpawn> {
public:
    auto Arguments() { return std::tie(m_ownerId, m_position, m_petId, m_skillId, m_skillIndex); }

    void Fields(auto& v) {
        v("Owner Id: ", m_ownerId);
        v("Pet Location: ", m_position);
        v("Pet Id: ", m_petId);
        v("Skill Id: ", m_skillId);
        v("Skill Index: ", m_skillIndex);
    }

    unsigned m_ownerId = 0;
    WorldVec3 m_position;
    unsigned m_petId = 0;
    unsigned m_skillId = 0;
    unsigned m_skillIndex = 0;  // index in the owner's skills, the same on every machine
};

// Follows the replica of a charmed monster: how long the charm still lasts, and whom the monster follows afterwards.
class CharmPacket final : public MessagePacket<CharmPacket, 183> {
public:
    auto Arguments() { return std::tie(m_monsterId, m_charmMs, m_formerLeaderId); }

    void Fields(auto& v) {
        v("Object Id: ", m_monsterId);
        v("Charm Time: ", m_charmMs);
        v("Former Leader Id: ", m_formerLeaderId);
    }

    unsigned m_monsterId = 0;
    int m_charmMs = 0;
    unsigned m_formerLeaderId = 0;
};

// A client that first sees a boss after he has broken his chains must not show him in them.
class BrokenChainsPacket final : public MessagePacket<BrokenChainsPacket, 184> {
public:
    auto Arguments() { return std::tie(m_bossId); }

    void Fields(auto& v) { v("Object Id: ", m_bossId); }

    unsigned m_bossId = 0;
};

class PetBonusPacket : public NetPacket {
public:
    using NetPacket::NetPacket;
    auto Arguments() { return std::tie(m_ownerId, m_bonus, m_seed, m_jitter, m_level); }

    void Fields(auto& v) {
        v("Owner Id: ", m_ownerId);
        v("Bonus Name: ", m_bonus);
        v("Level: ", m_level);
        v("Seed: ", m_seed);
        v("Jitter: ", m_jitter);
    }

    unsigned m_ownerId = 0;
    std::string m_bonus;  // a record
    unsigned m_level = 0, m_seed = 0;
    float m_jitter = 0;
};

class SetPetBonusPacket final
    : public MessagePacket<SetPetBonusPacket, 100, &NetworkCalls::SetPetBonus, PetBonusPacket> {};
class RemovePetBonusPacket final
    : public MessagePacket<RemovePetBonusPacket, 101, &NetworkCalls::RemovePetBonus, PetBonusPacket> {};

}  // namespace GAME
