/*
 * Carries commands for a single actor, one numbered packet per command. A command that needs
 * nothing but its actor inherits both Fields and Arguments from ConfigCmdPacket and consists of
 * its number alone; the others declare both again, which hides the inherited ones. A new member
 * therefore has to be entered twice: left out of Fields it does not cross the network, left out of
 * Arguments it is not exchanged with the command.
 */
#pragma once

#include "game/network/packets/CommandPacket.h"

// The packets of CharacterCommands.h.

namespace GAME {

// Naming the underlying type lets these enums be stored by value below without their full
// definitions. It has to agree with the type given there, or the declarations conflict.
enum class CombatAttributeType : int;
enum class FactionType : int;

// --- Base attributes -------------------------------------------------------------------------------------------------

class IncrementCmdPacket : public ConfigCmdPacket {
public:
    using ConfigCmdPacket::ConfigCmdPacket;
    // std::tie yields references, so the same tuple serves to fill the members and to read them.
    // The actor is not part of it, although Fields sends it.
    auto Arguments() { return std::tie(m_amount); }

    // Hides the inherited Fields instead of adding to it, so it has to visit m_parent itself.
    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Increment Amount: ", m_amount);
    }

    int m_amount = 0;  // 0: one step of the level record
};

// Strength, dexterity and intelligence change without an amount in either direction, so these
// packets carry just the actor.
class IncBaseStrengthConfigCmdPacket final : public CommandPacket<IncBaseStrengthConfigCmdPacket, 131> {};
class DecBaseStrengthConfigCmdPacket final : public CommandPacket<DecBaseStrengthConfigCmdPacket, 132> {};
class IncBaseDexterityConfigCmdPacket final : public CommandPacket<IncBaseDexterityConfigCmdPacket, 133> {};
class DecBaseDexterityConfigCmdPacket final : public CommandPacket<DecBaseDexterityConfigCmdPacket, 134> {};
class IncBaseIntelligenceConfigCmdPacket final : public CommandPacket<IncBaseIntelligenceConfigCmdPacket, 135> {};
class DecBaseIntelligenceConfigCmdPacket final : public CommandPacket<DecBaseIntelligenceConfigCmdPacket, 136> {};
// The third template argument puts IncrementCmdPacket in place of the plain base and so adds the
// amount. Among the attribute packets this holds for the increases of life and mana; their
// decreases carry none.
class IncBaseLifeConfigCmdPacket final : public CommandPacket<IncBaseLifeConfigCmdPacket, 137, IncrementCmdPacket> {};
class DecBaseLifeConfigCmdPacket final : public CommandPacket<DecBaseLifeConfigCmdPacket, 138> {};
class IncBaseManaConfigCmdPacket final : public CommandPacket<IncBaseManaConfigCmdPacket, 139, IncrementCmdPacket> {};
class DecBaseManaConfigCmdPacket final : public CommandPacket<DecBaseManaConfigCmdPacket, 140> {};

// --- The end of crowd control ----------------------------------------------------------------------------------------

class ReleaseTrapConfigCmdPacket final : public CommandPacket<ReleaseTrapConfigCmdPacket, 141> {};
// The number alone, from 141 to 145, says which effect ends; there is no other data than the
// actor.
class ReleaseStunConfigCmdPacket final : public CommandPacket<ReleaseStunConfigCmdPacket, 142> {};
class ReleaseKnockdownConfigCmdPacket final : public CommandPacket<ReleaseKnockdownConfigCmdPacket, 143> {};
class ReleaseSleepConfigCmdPacket final : public CommandPacket<ReleaseSleepConfigCmdPacket, 144> {};
class ReleaseImmobilizeConfigCmdPacket final : public CommandPacket<ReleaseImmobilizeConfigCmdPacket, 145> {};

// --- Appearance, sounds and settings ---------------------------------------------------------------------------------

class PlaySoundConfigCmdPacket final : public CommandPacket<PlaySoundConfigCmdPacket, 166> {
public:
    auto Arguments() { return std::tie(m_soundIndex); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Sound Index: ", m_soundIndex);
    }

    unsigned m_soundIndex = 0;
};

class ShowCharacterConfigCmdPacket final : public CommandPacket<ShowCharacterConfigCmdPacket, 169> {
public:
    auto Arguments() { return std::tie(m_visible); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Visible: ", m_visible);
    }

    bool m_visible = false;
};

// One packet both starts and stops the effect: m_start makes the difference, and the damage type
// is sent in either case.
class StartStopDamageEffectConfigCmdPacket final : public CommandPacket<StartStopDamageEffectConfigCmdPacket, 170> {
public:
    auto Arguments() { return std::tie(m_start, m_damageType); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Start: ", m_start);
        v("Type: ", m_damageType);
    }

    bool m_start = false;
    // The enumerators are not known here, so the braces supply the starting value, which is 0.
    CombatAttributeType m_damageType{};
};

// Numbers do not follow the order of the file: 172 and 173 are taken by the quest packets further
// down, between 170 above and 174 here.
class SetCausesAngerConfigCmdPacket final : public CommandPacket<SetCausesAngerConfigCmdPacket, 174> {
public:
    auto Arguments() { return std::tie(m_causesAnger); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("CausesAnger: ", m_causesAnger);
    }

    bool m_causesAnger = false;
};

class SetInvincibleConfigCmdPacket final : public CommandPacket<SetInvincibleConfigCmdPacket, 175> {
public:
    auto Arguments() { return std::tie(m_invincible); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Invincible: ", m_invincible);
    }

    bool m_invincible = false;
};

class SetFactionConfigCmdPacket final : public CommandPacket<SetFactionConfigCmdPacket, 176> {
public:
    auto Arguments() { return std::tie(m_faction); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        // Has a null label, unlike the actor above, but holds a place in the field order all the
        // same.
        v(nullptr, m_faction);
    }

    FactionType m_faction{};
};

// --- Completion of a quest's order -----------------------------------------------------------------------------------

class QuestMoveCompletedConfigCmdPacket final : public CommandPacket<QuestMoveCompletedConfigCmdPacket, 172> {
public:
    auto Arguments() { return std::tie(m_idTag); }

    void Fields(auto& v) {
        v("Parent ID: ", m_parent);
        v("Id Tag: ", m_idTag);
    }

    // Text of any length, so the size of the packet varies with the tag.
    std::string m_idTag;
};

// The only command packet whose actor comes last.
class QuestAnimationCompletedConfigCmdPacket final : public CommandPacket<QuestAnimationCompletedConfigCmdPacket, 173> {
public:
    auto Arguments() { return std::tie(m_idTag); }

    void Fields(auto& v) {
        // Moving the actor to the front, as in the other packets, would change the wire format: a
        // machine still using this order would read the two fields wrongly.
        v("Id Tag: ", m_idTag);
        v("Parent ID: ", m_parent);
    }

    std::string m_idTag;
};

}  // namespace GAME
