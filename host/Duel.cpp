/*
 * Stages a duel between the player and the closest foe and writes it to a stream as timed lines.
 * The constructor arms the characters that aren't monsters and keeps each fighter by object id and
 * name. Update then drives everything by counting frames: Begin picks the opponents, and the
 * tellers compare what characters and controllers report now with what the Fighter remembers, so
 * that only changes are told. A death stores the loser's and winner's ids, which switches Update
 * from looking for a death to End. End waits out the rest, hands over the experience and sets
 * m_isOver, after which Update does nothing more.
 */
#include "host/Duel.h"

#include <algorithm>
#include <cmath>
#include <cstdarg>
#include <cstdio>
#include <numbers>
#include <ostream>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/data/LoadTable.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/Region.h"
#include "engine/world/World.h"
#include "game/character/AnimationSet.h"
#include "game/character/Character.h"
#include "game/combat/CharAttribute.h"
#include "game/combat/CombatTypes.h"
#include "game/core/GameEngine.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/items/Bonus.h"
#include "game/items/Weapon.h"
#include "game/monsters/Monster.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/quests/FactionManager.h"
#include "game/skills/Skill.h"
#include "game/skills/SkillManager.h"
#include "game/skills/SkillServicesBase.h"
#include "host/DuelController.h"
#include "host/GameTexts.h"

namespace GAME {

static float ToSeconds(int ms) { return static_cast<float>(ms) * 0.001f; }

// The angle is 0 along +z and grows towards +x, so a forward vector of (1, 0, 0) gives pi/2, about
// 1.57. The result lies between -pi and pi, which is why TellOfTurn has to take care of the jump
// between those ends.
static float GetFacing(const Character& character) {
    const Vec3& forward = character.GetCoords().GetForward();
    return std::atan2(forward.x, forward.z);
}

// A running total, not the gain of a moment. LookForDeath notes it and End subtracts that note,
// which leaves the life recovered during the rest.
static float GetRecoveredLife(const Character& character) {
    return character.GetPlayStats().GetLifeGained(PlayStatsLifeType::Regeneration);
}

// --- Before the fight ------------------------------------------------------------------------------------------------

DuelController* Duel::Arm(Character& character) {
    // Both early returns come before the character is changed, so one without a usable controller
    // stays as it was, and the constructor leaves it out of the fight.
    constexpr unsigned kMaxSkills = 10;
    const LoadTable& record = ObjectManager::GetLoadTable(character.GetObjectName());
    const std::string controllerName = record.GetString("controller");
    if (controllerName.empty()) return nullptr;
    auto* controller = ObjectManager::CreateObjectFromFile<DuelController>(controllerName);
    if (!controller) return nullptr;
    character.SetIsControllingCharacter(true);
    // The old controller has to go while the character still holds its id; SetControllerId
    // replaces that id.
    ObjectManager::DestroyObject(character.GetControllerId());  // players come with one
    character.SetControllerId(controller->GetObjectId());
    controller->AttachParent(character.GetObjectId());

    SkillManager& skills = character.GetSkillManager();
    skills.SetAsControllingManager();
    skills.LoadSkills(record, kMaxSkills, false);
    if (skills.GetDefaultSkillId(DefaultSkill::WeaponAttack) == 0) skills.LoadDefaultSkills();  // players have them
    // This lookup needs the skills loaded above. An id of 0 means that the record names no skill
    // that the character has, and then nothing is set to answer by itself.
    const unsigned answer = skills.FindSkillId(record.GetString("answerSkill").c_str());
    if (answer != 0)
        skills.GetSkillServices()->AddAutoCastController(answer, record.GetString("answerController"), 0, true);

    const std::string shieldName = record.GetString("shield");
    const auto* shield =
        shieldName.empty() ? nullptr : ObjectManager::CreateObjectFromFile<WeaponArmor_Shield>(shieldName);
    if (shield) character.AttachItemAction(shield->GetObjectId(), EquipLocations::LeftHand);
    return controller;
}

Duel::Duel(std::ostream& story, const std::vector<Entity*>& entities) : m_story(story) {
    for (Entity* entity : entities) {
        auto* character = DynamicCast<Character>(entity);
        const bool hasMind = DynamicCast<Monster>(character) != nullptr;
        // Monsters are taken as they are. Other characters take part only if Arm finds them a
        // controller, and entities that aren't characters are skipped.
        if (!character || (!hasMind && !Arm(*character))) continue;
        m_fighters.push_back({.id = character->GetObjectId(),
                              .name = ToUtf8(character->GetGameDescription(true, false)),
                              .facing = GetFacing(*character)});
    }
}

// The pointer leads into the fighter's own string. It stays valid because m_fighters neither grows
// nor shrinks after the constructor.
const char* Duel::GetName(unsigned characterId) const {
    const auto fighter = std::ranges::find(m_fighters, characterId, &Fighter::id);
    return fighter == m_fighters.end() ? "somebody" : fighter->name.c_str();
}

// Describes all fighters first, then makes the first player among them the challenger. Without a
// player or a foe the ids stay 0 and no attack is requested, so the duel has no opponents to
// watch.
void Duel::Begin() {
    std::vector<Character*> characters;
    for (const Fighter& fighter : m_fighters) {
        characters.push_back(ObjectManager::GetObject<Character>(fighter.id));
        m_story << DescribeCharacter(*characters.back());
        LogSkillTexts(*characters.back());
    }
    LogItemTexts();

    const auto challenger =
        std::ranges::find_if(characters, [](const Character* character) { return DynamicCast<Player>(character); });
    if (challenger == characters.end()) return;
    m_challengerId = (*challenger)->GetObjectId();
    auto& controller = *ObjectManager::GetObject<DuelController>((*challenger)->GetControllerId());
    // The lambda holds a copy of the pointer, not the iterator: erase_if moves elements while it
    // works, so `challenger` could point at another character halfway through, and mustn't be used
    // afterwards.
    std::erase_if(characters, [self = *challenger](const Character* other) {
        return !gGameEngine->GetFactionManager()->IsFoe(self, other, false);
    });
    if (const Character* foe = controller.FindClosest(characters)) {
        m_foeId = foe->GetObjectId();
        controller.RequestAttack(0, m_foeId);
    }
}

// --- The fight -------------------------------------------------------------------------------------------------------

void Duel::Update() {
    constexpr int kFirstFrame = 1;
    if (++m_numFrames == kFirstFrame || m_isOver) return;
    if (m_numFrames == kFirstFrame + 1) Begin();
    TellOfBlows();
    for (Fighter& fighter : m_fighters) {
        TellOfWay(fighter);
        TellOfBuffs(fighter);
    }
    // A loser id of 0 means that nobody has died yet. The frame that finds the death doesn't call
    // End; the next one does.
    m_loserId == 0 ? LookForDeath() : End();
}

// What comes back by itself follows the blow that it answers.
void Duel::TellOfBlows() {
    std::vector<std::pair<Fighter*, Blow>> blows;
    for (Fighter& fighter : m_fighters) {
        const auto* character = ObjectManager::GetObject<Character>(fighter.id);
        auto* controller = character ? ObjectManager::GetObject<DuelController>(character->GetControllerId()) : nullptr;
        if (!controller) continue;
        for (const Blow& blow : controller->TakeBlows()) blows.emplace_back(&fighter, blow);
    }
    // Blows are gathered fighter by fighter, so an answer by the first fighter would stand before
    // the strike of the second that caused it. Moving blows with a skill to the front mends that,
    // and the stable form keeps the order within both groups.
    std::ranges::stable_partition(blows, [](const auto& blow) { return blow.second.skillId != 0; });
    for (const auto& [fighter, blow] : blows) TellOfBlow(*fighter, blow);
}

void Duel::TellOfBlow(Fighter& fighter, const Blow& blow) {
    const char* const name = fighter.name.c_str();
    const char* const target = GetName(blow.targetId);
    const auto* character = ObjectManager::GetObject<Character>(fighter.id);
    const auto* skill = ObjectManager::GetObject<Skill>(blow.skillId);
    // Without a skill object there is no mana, cooldown or turn to tell, so the short line is
    // enough.
    if (!skill) {
        const bool isReflected = blow.style == ParametersCombatStyle::Reflection;
        return Tell(isReflected ? "%s throws back at %s: %.1f damage" : "%s strikes back at %s: %.1f damage", name,
                    target, blow.damage);
    }
    TellOfTurn(fighter, *character, target);
    const float manaUsed = character->GetPlayStats().GetManaUsed();
    // The cost is the difference to the total at the last told strike: if 30 was told and the
    // total is now 42, this strike shows 12. Mana spent on other things in between is counted in.
    const float cost = manaUsed - std::exchange(fighter.manaTold, manaUsed);
    // Only one outcome is shown, and the first that fits wins: a critical strike that was blocked
    // reads "(blocked)".
    const char* outcome = !blow.hit ? " (missed)" : blow.blocked ? " (blocked)" : blow.critical ? " (critical)" : "";
    Tell("%s uses %s on %s: %.1f damage%s, %.0f mana used, %.0f left, ready again in %.1f s", name,
         GetSkillName(*skill).c_str(), target, blow.damage, outcome, cost, character->GetCurrentMana(),
         ToSeconds(std::max(skill->GetCooldownRemaining(), 0)));
}

void Duel::TellOfTurn(Fighter& fighter, const Character& character, const char* target) const {
    constexpr float kHalfTurn = std::numbers::pi_v<float>;
    constexpr long kLeastTurn = 10;
    const float turn = GetFacing(character) - std::exchange(fighter.facing, GetFacing(character));
    // The remainder brings the difference to the shorter way round. From 170 to -170 degrees the
    // plain difference is -340, which becomes 20. The facing is stored even if the turn is below
    // 10 degrees and goes untold.
    const long degrees = std::lround(std::abs(std::remainder(turn, 2 * kHalfTurn)) * 180 / kHalfTurn);
    if (degrees >= kLeastTurn) Tell("%s has turned by %ld degrees to face %s", fighter.name.c_str(), degrees, target);
}

// Adds up the distance between frames from the moment a fighter starts to move until it stops, so
// a detour makes the way longer than the straight distance told beside it. The step of the frame
// in which it stops still counts. Ways of a metre or less aren't told.
void Duel::TellOfWay(Fighter& fighter) {
    constexpr float kLeastWay = 1;
    const auto* character = ObjectManager::GetObject<Character>(fighter.id);
    if (!character) return;
    const WorldCoords& place = character->GetCoords();
    const bool wasOnItsWay = std::exchange(fighter.isOnItsWay, character->IsMoving());
    if (fighter.isOnItsWay && !wasOnItsWay) {
        fighter.setOutPlace = place;
        fighter.setOutTime = gEngine->GetGameTime();
        fighter.way = 0;
    } else if (wasOnItsWay) {
        fighter.way += World::GetDistance(fighter.lastPlace, place);
        if (!fighter.isOnItsWay && fighter.way > kLeastWay) {
            Tell("%s has walked %.1f m in %.1f s to get %.1f m away, into the %s", fighter.name.c_str(), fighter.way,
                 ToSeconds(gEngine->GetGameTime() - fighter.setOutTime), World::GetDistance(fighter.setOutPlace, place),
                 place.GetRegion()->GetName().c_str());
        }
    }
    // This must come last, since the sum above measures from the place of the frame before. It
    // runs for standing fighters too, so the place is known when one sets out.
    fighter.lastPlace = place;
}

// Goes through the character's own skills and tells only those whose active state differs from the
// remembered list, which is then brought up to date. A buff that starts and ends between two
// frames leaves no trace.
void Duel::TellOfBuffs(Fighter& fighter) {
    const auto* character = ObjectManager::GetObject<Character>(fighter.id);
    if (!character) return;
    for (const Skill* skill : character->GetSkillManager().GetSkillList()) {
        const auto known = std::ranges::find(fighter.buffs, skill->GetObjectId());
        const bool isActive = skill->GetActiveState().active, wasActive = known != fighter.buffs.end();
        if (isActive == wasActive) continue;
        if (isActive)
            fighter.buffs.push_back(skill->GetObjectId());
        else
            fighter.buffs.erase(known);
        Tell(isActive ? "%s comes to %s, who has %.1f life" : "%s leaves %s with %.1f life",
             GetSkillName(*skill).c_str(), fighter.name.c_str(), character->GetCurrentLife());
    }
}

void Duel::LookForDeath() {
    // Tries both opponents as the loser. The challenger is tried first, so if both are dead in the
    // same frame, the challenger has lost.
    for (const auto& [loserId, winnerId] : {std::pair(m_challengerId, m_foeId), std::pair(m_foeId, m_challengerId)}) {
        const auto* loser = ObjectManager::GetObject<Character>(loserId);
        const auto* winner = ObjectManager::GetObject<Character>(winnerId);
        if (!loser || loser->IsAlive() || !winner) continue;
        m_loserId = loserId;
        m_winnerId = winnerId;
        m_deathTime = gEngine->GetGameTime();
        m_lifeAtDeath = winner->GetCurrentLife();
        m_recoveredAtDeath = GetRecoveredLife(*winner);
        // The prize and the other values are taken now, because the loser's object may be gone
        // when End runs.
        m_prize = loser->GetExperiencePoints();
        return Tell("%s dies", GetName(loserId));
    }
}

// --- After the fight -------------------------------------------------------------------------------------------------

void Duel::End() {
    constexpr int kRestMs = 4000;
    if (gEngine->GetGameTime() - m_deathTime < kRestMs) return;
    // Set before the winner is looked up, so the duel ends even if the winner no longer exists.
    // With a death at 12000 ms this is reached in the first frame at or after 16000 ms.
    m_isOver = true;
    auto* winner = ObjectManager::GetObject<Character>(m_winnerId);
    if (!winner) return;
    const bool leavesBody = ObjectManager::GetObject<Character>(m_loserId) != nullptr;
    Tell(leavesBody ? "%s lies on the ground" : "Nothing is left of %s", GetName(m_loserId));
    const char* const name = GetName(m_winnerId);
    Tell("%s has recovered %.1f life in %.1f s", name, GetRecoveredLife(*winner) - m_recoveredAtDeath,
         ToSeconds(kRestMs));
    const unsigned levelBefore = winner->GetCharLevel();
    winner->ReceiveExperience(m_prize, ExperienceSource::Other, false);
    if (winner->GetCharLevel() != levelBefore) Tell("%s reaches level %u", name, winner->GetCharLevel());
}

void Duel::PrintSummary() const {
    char text[200];
    if (m_loserId == 0) {
        std::snprintf(text, sizeof text, "duel        nobody has won\n");
    } else {
        std::snprintf(text, sizeof text, "duel        %s has won with %.1f life, %s died after %.1f s\n",
                      GetName(m_winnerId), m_lifeAtDeath, GetName(m_loserId), ToSeconds(m_deathTime));
    }
    m_story << text;
}

// Text beyond 399 characters is cut off, and TellLine adds the time and the line break, so formats
// carry neither.
void Duel::Tell(const char* format, ...) const {
    char text[400];
    va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    TellLine(m_story, text);
}

}  // namespace GAME
