/*
 * Declares the network packets that carry skill results, hits, projectiles, spawns, states, buffs
 * and activations. Arguments() ties the members that a sender fills, while Fields() passes members
 * to a visitor in the order they have in the packet, and the two orders can differ. The parent ID
 * comes first among the fields but is not an argument. SkillTargetResultConfigCmdPacket handles
 * its buffers itself, because its layout depends on its values.
 */
#pragma once

#include "game/network/packets/CommandPacket.h"
#include "game/skills/SkillTypes.h"

// The packets of SkillCommands.h.

namespace GAME {

// The most frequent packet in a fight, so a leading byte of flags says which parts are left out.
class SkillTargetResultConfigCmdPacket final : public ConfigCmdPacket {
public:
    // The base class here takes the packet number directly; the other packets give theirs to
    // CommandPacket as a template argument.
    SkillTargetResultConfigCmdPacket() : ConfigCmdPacket(PACKET_TYPE{130}) {}
    // The tuple holds references, so assigning values to it writes straight into the members. That
    // is how FillPacket fills a packet, and why the values must come in exactly this order.
    auto Arguments() { return std::tie(m_skillReference, m_targets, m_attack, m_hitIteration); }

    // These two must agree on the flags and on the order of the parts, since nothing in the data
    // names a field.
    unsigned PrepareOutBuffer() override;
    void CopyInbound(unsigned char* data, int size) override;
    std::string GetPacketDescription(bool oneLine) override;

    unsigned m_skillReference = 0;
    SmartObjectIdListNullable m_targets{this};
    AttackInfo m_attack;
    int m_hitIteration = 0;  // sent as one signed byte

private:
    uint8_t GetFlags() const;
    // The body of this template is in the .cpp file, so calls to it belong there as well.
    void FixedFields(auto& v);
};

class PoolOfHitConfigCmdPacket final : public CommandPacket<PoolOfHitConfigCmdPacket, 185> {
public:
    // Both are unsigned, so values passed in the wrong order still compile.
    auto Arguments() { return std::tie(m_skillReference, m_poolReference); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Skill Number: ", m_skillReference);
        v("Pool Number: ", m_poolReference);
    }

    unsigned m_skillReference = 0, m_poolReference = 0;
};

class CreateProjectileConfigCmdPacket final : public CommandPacket<CreateProjectileConfigCmdPacket, 146> {
public:
    // Not the order of Fields(): the projectile ID is seventh here but comes right after the skill
    // number in the packet. Several neighbours are unsigned, so the compiler won't notice two
    // swapped IDs.
    auto Arguments() {
        return std::tie(m_skillReference, m_rightWeaponId, m_leftWeaponId, m_origin, m_target, m_point, m_projectileId,
                        m_seed, m_hitIteration);
    }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Skill Number: ", m_skillReference);
        v("Projectile ID: ", m_projectileId);
        v("RH Weapon ID: ", m_rightWeaponId);
        v("LH Weapon ID: ", m_leftWeaponId);
        v("Origin: ", m_origin);
        v("Target ID: ", m_target);
        v("Point: ", m_point);
        v("Seed: ", m_seed);
        // Passed on as a full int, unlike the single byte in SkillTargetResultConfigCmdPacket.
        v("Hit Iteration:", m_hitIteration);
    }

    unsigned m_skillReference = 0, m_projectileId = 0, m_rightWeaponId = 0, m_leftWeaponId = 0;
    WorldCoords m_origin;
    SmartObjectIdNullable m_target{this};
    WorldVec3 m_point;
    unsigned m_seed = 0;
    int m_hitIteration = 0;
};

class SpawnObjectConfigCmdPacket final : public CommandPacket<SpawnObjectConfigCmdPacket, 147> {
public:
    auto Arguments() {
        return std::tie(m_skillReference, m_rightWeaponId, m_leftWeaponId, m_origin, m_targetId, m_places, m_ids,
                        m_seed);
    }

    // Each list is a field once, without a label. The Heading and NoteEach calls after it only
    // describe its elements, so they add nothing to the layout.
    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Skill Number: ", m_skillReference);
        v("Origin: ", m_origin);
        v("Target Id: ", m_targetId);
        v("RH Weapon ID: ", m_rightWeaponId);
        v("LH Weapon ID: ", m_leftWeaponId);
        v(nullptr, m_places);
        v.Heading("Spawn Coords:");
        v.NoteEach("Coords ", m_places);
        v(nullptr, m_ids);
        v.Heading("Spawn IDs:");
        v.NoteEach("Id ", m_ids);
        v(nullptr, m_seed);
    }

    unsigned m_skillReference = 0;
    WorldCoords m_origin;
    unsigned m_targetId = 0, m_rightWeaponId = 0, m_leftWeaponId = 0;
    std::vector<WorldCoords> m_places;
    std::vector<unsigned> m_ids;
    unsigned m_seed = 0;
};

// The two states are laid out like their structs, but are read field by field, because not every byte is a valid bool.
class SkillStateUpdateConfigCmdPacket final : public CommandPacket<SkillStateUpdateConfigCmdPacket, 148> {
public:
    auto Arguments() { return std::tie(m_skillReference, m_state); }

    // Members are visited one at a time, so that the visitor sees the type of each and can treat a
    // bool differently from a number.
    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Skill Number: ", m_skillReference);
        v("Level: ", m_state.level);
        v("Enabled: ", m_state.enabled);
        // The filler is visited too, because the devotion fields come after it and would otherwise
        // move forward. It is taken by reference so that a reader can store into it.
        for (uint8_t& byte : m_state.filler) v(nullptr, byte);
        v(nullptr, m_state.devotionLevel);
        v(nullptr, m_state.devotionExperience);
    }

    unsigned m_skillReference = 0;
    SkillState m_state;
};

class SkillActiveStateUpdateConfigCmdPacket final : public CommandPacket<SkillActiveStateUpdateConfigCmdPacket, 149> {
public:
    auto Arguments() { return std::tie(m_skillReference, m_state); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Skill Number: ", m_skillReference);
        v("Sub Level: ", m_state.subLevel);
        v("Active: ", m_state.active);
        v("Transition: ", m_state.transition);
        // Here the filler comes last, so it keeps the length of the state rather than the place of
        // a later field.
        for (uint8_t& byte : m_state.filler) v(nullptr, byte);
    }

    unsigned m_skillReference = 0;
    SkillActiveState m_state;
};

class CreateRemoveSkillBuffConfigCmdPacket final : public CommandPacket<CreateRemoveSkillBuffConfigCmdPacket, 129> {
public:
    // The caller passes the whole buff as one value; Fields() then takes it apart.
    auto Arguments() { return std::tie(m_skillId, m_buff); }

    // The three modifier levels come together, and their names only after the seed and the buff
    // name. A loop that visited level and name of each modifier in turn would change the layout.
    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Skill ID: ", m_skillId);
        v("Level: ", m_buff.level);
        v("Devotion Level: ", m_buff.devotionLevel);
        v("Mod Level 1: ", m_buff.modifiers[0].level);
        v("Mod Level 2: ", m_buff.modifiers[1].level);
        v("Mod Level 3: ", m_buff.modifiers[2].level);
        v("Seed: ", m_buff.seed);
        v("Skill Name: ", m_buff.buffName);
        v("Mod Name 1: ", m_buff.modifiers[0].name);
        v("Mod Name 2: ", m_buff.modifiers[1].name);
        v("Mod Name 3: ", m_buff.modifiers[2].name);
        v("Time To Live: ", m_buff.timeToLive);
        v("Caster ID: ", m_buff.casterId);
        v("Aura: ", m_buff.aura);
        v("Parent Skill Name: ", m_buff.parentSkillName);
    }

    unsigned m_skillId = 0;
    SkillBuffTransfer m_buff;
};

class ActivateSkillConfigCmdPacket final : public CommandPacket<ActivateSkillConfigCmdPacket, 171> {
public:
    // Here the arguments follow the order of the fields, without the parent ID.
    auto Arguments() { return std::tie(m_skillReference, m_target, m_targetPoint, m_callbackPoint); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Skill Index: ", m_skillReference);
        v("Target ID: ", m_target);
        v("Target Point: ", m_targetPoint);
        v("Callback Point: ", m_callbackPoint);
    }

    unsigned m_skillReference = 0;
    SmartObjectId m_target{this};
    WorldVec3 m_targetPoint;
    std::string m_callbackPoint;
};

class AttachPetAutocastConfigCmdPacket final : public CommandPacket<AttachPetAutocastConfigCmdPacket, 179> {
public:
    // The level comes before the skill reference, and both are unsigned, so a swap would compile
    // and send the wrong skill.
    auto Arguments() { return std::tie(m_pet, m_skillLevel, m_skillReference, m_controllerName); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Pet ID: ", m_pet);
        v("Skill Level: ", m_skillLevel);
        v("Autocast Skill Index: ", m_skillReference);
        v("Controller Name: ", m_controllerName);
    }

    SmartObjectId m_pet{this};
    unsigned m_skillLevel = 0, m_skillReference = 0;
    std::string m_controllerName;
};

}  // namespace GAME
