/*
 * Builds a small world around one player character and gives tests short ways to order him about
 * and to see what he does. Records are stored by name first, and then the hunter, his controller
 * and the wolf are made from them. Orders go to the controller, either as a skill or as a mouse
 * action, while the answers are read from the hunter's action, his attack target, his place and
 * the controller's state. An order needs world frames to be carried out, so tests alternate
 * between orders and waiting. Distances along x are counted from the middle of the region.
 */
#pragma once

#include <functional>
#include <string>

#include "engine/navigation/NavManager.h"
#include "game/core/GameEngine.h"
#include "game/inventory/hotslots/HotSlotOptionSkill.h"
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/monsters/Monster.h"
#include "game/network/PlayerManagerClient.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/Skill.h"
#include "game/skills/manager/SkillManager.h"
#include "tests/character/ActingFixture.h"

namespace GAME {

// A hunter who knows a plain blow, a charge, a blink, a slow spell and a beam, and a wolf that he sees from afar.
class HunterFixture : public ActingFixture {
protected:
    // The records may name each other in any order, as the tree names nova before it is recorded,
    // but all of them must be there before the hunter is spawned.
    HunterFixture() {
        m_world.Record("playermind", {{"Class", "ControllerPlayer"}});
        m_world.Record(GetClipFile("Attack"),
                       {{"length", 30}, {"callbackNames", {"RightHandHit"}}, {"callbackFrames", {15}}});
        m_world.Record(GetClipFile("SpellCast"),
                       {{"length", 60}, {"callbackNames", {"AllowInterrupt"}}, {"callbackFrames", {55}}});
        m_world.Record("blow", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}});
        m_world.Record("charge",
                       {{"Class", "Skill_AttackWeaponCharge"}, {"skillMaxLevel", 1}, {"skillAllowsWarmUp", true}});
        m_world.Record("blink",
                       {{"Class", "Skill_AttackWeaponBlink"}, {"skillMaxLevel", 1}, {"skillAllowsWarmUp", true}});
        m_world.Record("spell", {{"Class", "Skill_AttackSpell"}, {"skillMaxLevel", 1}});
        m_world.Record("slash", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}});
        m_world.Record("stab",
                       {{"Class", "Skill_WPAttack_BasicAttack"}, {"skillMaxLevel", 1}, {"skillChanceWeight", 100}});
        m_world.Record("pool", {{"Class", "Skill_WeaponPool_BasicAttack"}, {"skillMaxLevel", 1}});
        std::vector<LoadTable::Entry> tree;
        for (const char* skill :
             {"blow", "charge", "blink", "spell", "beam", "nova", "meteor", "slash", "pool", "stab"}) {
            // Each skill adds two entries, so half the size plus one is the next number. After
            // blow the size is 2, and charge becomes skillName2 and skillLevel2.
            const std::string number = std::to_string(tree.size() / 2 + 1);
            tree.emplace_back("skillName" + number, skill);
            tree.emplace_back("skillLevel" + number, "1");
        }
        m_world.Record("tree", LoadTable(tree));
        m_world.Record("nova", {{"Class", "Skill_AttackRadius"}, {"skillMaxLevel", 1}, {"skillTargetRadius", 5}});
        m_world.Record("meteor", {{"Class", "Skill_AttackSpell"}, {"skillMaxLevel", 1}, {"targetingMode", "Point"}});
        m_world.Record("ray", {{"Class", "LineEffect2"}});
        m_world.Record(
            "beam", {{"Class", "Skill_AttackSpellBeam"}, {"skillMaxLevel", 1}, {"beamName", "ray"}, {"duration", 1}});
        m_world.Record(GetClipFile("ChannelStart"),
                       {{"length", 30}, {"callbackNames", {"Hit"}}, {"callbackFrames", {15}}});
        m_world.Record(GetClipFile("Channel"), {{"length", 30}});
        m_world.Record(
            "wolf", {{"Class", "Monster"}, {"characterLife", 1000}, {"myFaction", "beasts"}, {"controller", "mind"}});
        m_hunter =
            &Spawn<Player>({{"skillTree1", "tree"},
                            {"myFaction", "player"},
                            {"factionBeasts", -100},
                            {"ranged2hAttackIdleAnimation1", GetClipFile("AttackIdle")},
                            {"ranged2hRunAnimation1", GetClipFile("Run")},
                            {"ranged2hAttackAnimation1", GetClipFile("Attack")},
                            {"ranged2hSpellCastAnimation1", GetClipFile("SpellCast")}},
                           {"AttackIdle", "Run", "Attack", "SpellCast", "Stun", "ChannelStart", "Channel", "Pickup"});
        gGameEngine->GetPlayerManagerClient()->SetMainPlayer(m_hunter->GetObjectId());
        m_mind = &GiveMind<ControllerPlayer>(*m_hunter, "playermind");
        m_hunter->GetSkillManager().SetAsControllingManager();
        m_wolf = &SpawnWolf(20);
        m_world.Frames(2);
    }

    Monster& SpawnWolf(float x) { return m_world.Spawn<Monster>("wolf", TestWorld::kMiddle + Vec3{x, 0, 0}); }
    // The result is dereferenced unchecked, so the name must be one of those in the tree.
    Skill& GetSkill(const char* name) const {
        return *ObjectManager::GetObject<Skill>(m_hunter->GetSkillManager().FindSkillId(name));
    }
    // Sends the skill straight to the controller, without the hot slots that BindButtons fills.
    // The target is made the combat enemy first, as in Press.
    bool Use(const char* skill, const Character& target) {
        unsigned targetId = target.GetObjectId();
        m_mind->SetCombatEnemy(targetId);
        return m_mind->SendSkillAction(m_hunter, false, false, GetSkill(skill).GetObjectId(), target.GetCoords(),
                                       targetId);
    }
    // The id 0 means that only the place is meant. Unlike Use and Press, this leaves the combat
    // enemy as it was.
    void Click(const WorldVec3& place, bool standStill = false) {
        unsigned nobody = 0;
        m_mind->HandleActionFromMouse(false, true, standStill, false, place, nobody);
    }
    void BindButtons(const char* primary, const char* secondary) {
        HotSlotOptionSkill left(GetSkill(primary).GetObjectId()), right(GetSkill(secondary).GetObjectId());
        for (HotSlotOptionSkill* option : {&left, &right}) option->SetPlayer(m_hunter);
        // Both weapon sets get the same two skills, so a button keeps its skill when the hunter
        // changes weapons.
        for (const unsigned weaponSet : {0, 1}) {
            m_hunter->GetPlayerHotSlotCtrl().SetHotSlot(PlayerHotSlotCtrl::kPrimarySlot + weaponSet, &left);
            m_hunter->GetPlayerHotSlotCtrl().SetHotSlot(PlayerHotSlotCtrl::kSecondarySlot + weaponSet, &right);
        }
    }
    void Press(const Character& target, bool primary) {
        unsigned targetId = target.GetObjectId();
        m_mind->SetCombatEnemy(targetId);
        m_mind->HandleActionFromMouse(false, primary, false, false, target.GetCoords(), targetId);
    }
    bool IsUsing(const char* skill) const {
        // The action's text ends with the skill's reference number in brackets. The opening
        // bracket is compared too, or else 1 would also match 11.
        const unsigned reference = m_hunter->GetSkillManager().GetSkillReferenceNumber(GetSkill(skill).GetObjectId());
        return m_hunter->GetActionHandler().GetActionAsString().ends_with("[" + std::to_string(reference) + "]");
    }
    bool IsStriking(const Character& target) const {
        unsigned targetId = 0, skillId = 0;
        WorldVec3 place;
        m_hunter->GetCurrentAttackTarget(targetId, place, skillId);
        return targetId == target.GetObjectId();
    }
    // Four seconds at most.
    bool WaitsUntilUsing(
        const char* skill, const std::function<void()>& inEachFrame = [] {}) {
        // The callback runs before each frame, and not at all if the skill is in use already. The
        // skill is asked for once more after the loop, so that what the last frame brought about
        // still counts.
        for (int frame = 0; frame < 200 && !IsUsing(skill); ++frame, m_world.Frame()) inEachFrame();
        return IsUsing(skill);
    }
    std::string GetState() const { return m_mind->GetExecutingStateName(); }
    float GetX() const { return m_hunter->GetCoords().GetRegionPosition().x - TestWorld::kMiddle.x; }
    WorldVec3 At(float x) const { return m_world.At(TestWorld::kMiddle.x + x, TestWorld::kMiddle.z); }
    // Whether he walks there when told to.
    bool Walks(float x) {
        // Clicks once and then gives him 500 frames. Only x is compared, and a way that is blocked
        // ends in false.
        Click(At(x));
        for (int i = 0; i < 500 && std::abs(GetX() - x) > 0.5f; ++i) m_world.Frame();
        return std::abs(GetX() - x) <= 0.5f;
    }

    unsigned BuildWall(float x) {  // from one end of the region to the other
        // The box is thin along x and long along z, so it stands across the way between places of
        // smaller and greater x.
        OBBox wall{{}, {0.2f, 1, 600}};
        wall.frame.origin = TestWorld::kMiddle + Vec3{x, 1, 0};
        return NavManager::Get()->AddDynamicObstacle(&m_world.GetRegion(), wall);
    }

    void Wait(int ms) {
        // Whole frames are run, so the wait can be longer than asked for: 100 ms at 66 ms a frame
        // take two frames, 132 ms.
        for (; ms > 0; ms -= m_frameMs) m_world.Frame(m_frameMs);
    }

    // Must be above 0, or Wait would never end. The loops that call Frame without a number don't
    // follow it.
    int m_frameMs = TestWorld::kFrameMs;
    Player* m_hunter;
    ControllerPlayer* m_mind;
    Monster* m_wolf;
};

}  // namespace GAME
