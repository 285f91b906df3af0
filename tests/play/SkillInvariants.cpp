// What must hold of skills, and of whom they summon.
#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/events/EventManager.h"
#include "engine/world/World.h"
#include "game/attributes/character/CharAttribute.h"
#include "game/character/CharacterBio.h"
#include "game/combat/CombatAttributeAccumulator.h"
#include "game/combat/CombatManager.h"
#include "game/foundation/GameEvents.h"
#include "game/monsters/Monster.h"
#include "game/player/PetPen.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"
#include "game/skills/Skill.h"
#include "game/skills/attacks/Skill_WeaponPool.h"
#include "game/skills/buffs/SkillBuff.h"
#include "game/skills/buffs/Skill_OnHit.h"
#include "game/skills/manager/SkillManager.h"
#include "host/hero/Input.h"
#include "host/hero/Sight.h"
#include "tests/play/RandomPlayer.h"

namespace GAME::play {

using namespace sample;

// A few of the skills, chosen by chance, at a beast that does nothing. Those for friends the player casts on itself.
std::string RandomPlayer::CheckPlayerCasts() {
    constexpr int kSkills = 4;
    constexpr const char* kNotAlwaysReady[] = {"play/skill_attacktelekinesis.dbr",  // needs something to throw
                                               "play/skill_buffselfshield.dbr"};    // lasts until it is used up
    std::string fault;
    for (int i = 0; i < kSkills && fault.empty(); ++i) {
        const Skill* skill = m_chance.From(GetSkills());
        if (skill && std::ranges::find(kNotAlwaysReady, skill->GetObjectName()) == std::end(kNotAlwaysReady))
            fault = CheckSkill(*skill);
    }
    return fault;
}

std::string RandomPlayer::CheckSkill(const Skill& skill) {
    constexpr int kPatienceMs = 6000;
    const Player& player = GetPlayer();
    const std::string name = skill.GetRTTIClassInfo()->GetName();
    const auto isCasting = [&] { return player.GetActionState() == ActionState::Attack; };
    const auto isReady = [&] {
        return skill.GetReason() == Skill_UseQuery::Available && skill.GetCooldownRemaining() <= 0;
    };
    if (!WaitUntil(kPatienceMs, [&] { return !isCasting() && !IsHeld(player); })) {
        const bool isStruck = GetGameTimeSince(player.GetCombatManager().GetLastAttackTime()) < kPatienceMs;
        return IsHeld(player) && isStruck ? "" : "it stays in " + DescribeState(player);  // a foe's aura may hold it
    }
    if (skill.GetManaCost() > player.GetManaLimit()) return "";
    const auto fillMana = [] { GetPlayer().GetBio().AddMana(GetPlayer().GetManaLimit()); };
    fillMana();
    if (!WaitUntil(kPatienceMs, isReady)) {
        m_details = "mana " + std::to_string(player.GetCurrentMana()) + " of " + std::to_string(player.GetManaLimit()) +
                    ", costs " + std::to_string(skill.GetManaCost());
        return name + " stays unavailable for reason " + std::to_string(static_cast<int>(skill.GetReason()));
    }

    // Whoever is stunned meanwhile may try again. A beast that the player has charmed is no target, and one that runs
    // from an earlier skill may be out of reach.
    bool hasTried = false, isFirstOrder = true;
    for (int attempt = 0; attempt < 3; ++attempt) {
        const std::vector<Monster*> foes = FindFoes();
        const auto beast = std::ranges::find(foes, kBeast, &Monster::GetObjectName);
        const bool hasBeast = beast != foes.end();
        if (!player.IsAlive() || (hasBeast && !CanWalkTo(player, (*beast)->GetCoords(), 15))) return "";
        const bool isRunning = hasBeast && (*beast)->IsMoving();
        for (const bool isForFriends : {false, true}) {
            if (!isForFriends && !hasBeast) continue;
            fillMana();  // a running skill may use it up
            const float cost = skill.GetManaCost();
            OrderSkill(skill, isForFriends ? static_cast<const Entity*>(&player) : *beast);
            // Two orders may both be carried out.
            if (WaitUntil(kPatienceMs / 2, isCasting)) return isFirstOrder ? CheckPayment(skill, cost) : "";
            isFirstOrder = false;
        }
        if (WaitUntil(kPatienceMs / 2, isCasting)) return "";
        hasTried |= hasBeast && !isRunning;
    }
    const bool isKeptAway = player.IsMoving();  // by its pets, who stand around the beast
    return hasTried && !isKeptAway && player.IsAlive() ? name + " doesn't begin" : "";
}

// One use takes its mana and starts its cooldown once, whatever it hits and when. Each skill has a cost of its own, by
// which its payments are known from those of what casts itself. A channeled skill pays as long as it goes on, a buff
// that answers blows pays for each answer, and the cooldown of a pool with charges begins anew with each blow that
// hits.
std::string RandomPlayer::CheckPayment(const Skill& skill, float cost) {
    constexpr int kUseMs = 2500;
    constexpr float kSame = 0.2f, kCheapest = 4;
    const unsigned id = skill.GetObjectId();
    const std::string name = skill.GetRTTIClassInfo()->GetName();
    const bool paysOften = skill.IsChanneled() || dynamic_cast<const Skill_OnHitBuffSelf*>(&skill);
    const bool isCharged = dynamic_cast<const ChargedWeaponPool*>(&skill);
    float mana = GetPlayer().GetCurrentMana(), gain = 0;  // in a frame
    int numPayments = 0, numCooldowns = 0, cooldown = skill.GetCooldownRemaining();
    WaitUntil(kUseMs, [&] {
        const float now = GetPlayer().GetCurrentMana();
        if (std::abs(mana - now + gain - cost) < kSame) ++numPayments;
        if (now >= mana) gain = now - mana;
        mana = now;
        const Skill* used = ObjectManager::GetObject<Skill>(id);
        if (used && used->GetCooldownRemaining() > cooldown) ++numCooldowns;
        cooldown = used ? used->GetCooldownRemaining() : 0;
        return !GetPlayer().IsAlive() || !used;
    });
    if (paysOften) return "";
    if (cost > kCheapest && numPayments > 1) return name + " is paid " + std::to_string(numPayments) + " times";
    if (numCooldowns > 1 && !isCharged) return name + " cools down " + std::to_string(numCooldowns) + " times";
    return "";
}

// Nobody casts any more.
std::string RandomPlayer::CheckBuffsEnd() {
    constexpr int kPatienceMs = 65'000;  // the blessing of a well lasts a minute
    const SkillBuff* late = nullptr;
    WaitUntil(kPatienceMs, [&] {
        const auto& buffs = GetPlayer().GetSkillManager().GetBuffSkill();
        late = nullptr;
        for (const auto& [name, entry] : buffs) {
            if (!entry.buff->IsAura()) late = entry.buff;
        }
        return !late;
    });
    return late ? late->GetObjectName() + " stays on" : "";
}

namespace {

// What the player's blows deal.
struct BlowReader {
    std::vector<float> damages;
    bool hasCritical = false;  // or another number in a style of its own
    EventHandler<BlowReader, GameEvent_FloatingText> handler{this, &BlowReader::Note};

    BlowReader() { handler.Register(); }
    void Note(const GameEvent_FloatingText& event) {
        const float number = std::wcstof(event.text.c_str(), nullptr);
        if (event.styleName == "ownHit") damages.push_back(number);
        hasCritical |= event.styleName != "ownHit" && number > 0;
    }
};

// Of the skill window.
SkillAttackInfo ReadDamage(const Skill& skill) {
    SkillAttackInfo damage;
    std::string name;
    float dps = 0;
    CombatAttributeAccumulator right, left;
    GetPlayer().CalculateSkillDps(skill.GetObjectId(), name, damage, dps, right, left);
    return damage;
}

// Whether one of the player's weapons can have dealt it.
bool IsWeaponBlow(float damage, const SkillAttackInfo& told) {
    constexpr float kRounding = 1;
    return (damage >= told.min1 - kRounding && damage <= told.max1 + kRounding) ||
           (damage >= told.min2 - kRounding && damage <= told.max2 + kRounding);
}

const Skill& GetWeaponAttack() {
    return *ObjectManager::GetObject<Skill>(
        GetPlayer().GetSkillManager().GetDefaultSkillId(DefaultSkill::WeaponAttack));
}

}  // namespace

// False: no beast is in reach, or the player has charmed it.
bool RandomPlayer::StrikeBeast() {
    const std::vector<Monster*> foes = FindFoes();
    const auto beast = std::ranges::find(foes, kBeast, &Monster::GetObjectName);
    if (beast == foes.end() || !GetPlayer().IsAlive() || !CanWalkTo(GetPlayer(), (*beast)->GetCoords(), 15))
        return false;
    if (GetPlayer().GetActionState() != ActionState::Attack) OrderSkill(GetWeaponAttack(), *beast);
    return true;
}

// Auras and automatic casts strike meanwhile, so one blow that is as told is enough.
std::string RandomPlayer::CheckBlowIsAsTold() {
    constexpr int kBlows = 8, kBlowMs = 1500;
    BlowReader blows;
    bool hasStruck = false, wasHeld = false;  // a stun cuts a blow short
    const auto isAsTold = [&] {
        hasStruck |= GetPlayer().GetActionState() == ActionState::Attack;
        wasHeld |= IsHeld(GetPlayer());
        const SkillAttackInfo told = ReadDamage(GetWeaponAttack());
        return std::ranges::any_of(blows.damages, [&](float damage) { return IsWeaponBlow(damage, told); });
    };
    for (int i = 0; i < kBlows; ++i) {
        if (!StrikeBeast() || WaitUntil(kBlowMs, isAsTold)) return "";
    }
    const SkillAttackInfo told = ReadDamage(GetWeaponAttack());
    if (told.max1 <= 0) return "";  // such a blow shows no number
    m_details = "told " + std::to_string(told.min1) + " to " + std::to_string(told.max1) + ", dealt";
    for (const float damage : blows.damages) m_details += ' ' + std::to_string(damage);
    return hasStruck && !wasHeld && !blows.hasCritical && !blows.damages.empty() ? "it deals something else" : "";
}

// The skill of the badge answers each blow as soon as it has cooled down, on a guest's machine as on the host's.
std::string RandomPlayer::CheckItemsCast() {
    constexpr int kFightMs = 6000, kRoundTripMs = 450, kTooEarlyMs = 100, kOrderMs = 1000;
    constexpr float kMostOfFires = 20;  // auras and burning, which nothing answers
    const auto findAnswer = []() -> const Skill* {
        for (const Skill* skill : GetPlayer().GetSkillManager().GetItemSkillList()) {
            const auto* item = ObjectManager::GetObject<Entity>(skill->GetItemSkillItemId());
            if (item && item->GetObjectName() == "play/badge.dbr") return skill;
        }
        return nullptr;
    };
    BlowReader blows;
    int cooldown = 0, readySince = GetGameTime(), unansweredSince = 0, orderedAt = 0;
    std::string fault;
    WaitUntil(kFightMs, [&] {
        const Skill* answer = findAnswer();
        if (!answer || !fault.empty()) return true;
        const int now = GetGameTime(), before = std::exchange(cooldown, answer->GetCooldownRemaining());
        if (cooldown > before) {
            if (before > kTooEarlyMs) fault = "it comes too often";
            unansweredSince = 0;
        }
        if (cooldown > 0 || answer->GetReason() != Skill_UseQuery::Available) readySince = now;
        const SkillAttackInfo told = ReadDamage(GetWeaponAttack());
        const bool isStruck = std::ranges::any_of(std::exchange(blows.damages, {}), [&](float damage) {
            return damage > kMostOfFires && IsWeaponBlow(damage, told);
        });
        if (isStruck && unansweredSince == 0 && now - readySince > kRoundTripMs) unansweredSince = now;
        if (unansweredSince != 0 && now - unansweredSince > kRoundTripMs) fault = "it doesn't come";
        if (now - orderedAt >= kOrderMs && StrikeBeast()) orderedAt = now;
        return false;
    });
    return fault;
}

// --- Pets ------------------------------------------------------------------------------------------------------------

// A pet keeps the devotion skill of its master, but casts it no more when it is bound to another skill.
static std::string DescribeStrength(const Character& character) {
    std::string text = "level " + std::to_string(character.GetCharLevel());
    for (int type = 0; type < kNumCharAttributeTypes; ++type) {
        const float total = character.GetTotalCharAttribute(static_cast<CharAttributeType>(type));
        if (total != 0) text += ", " + std::to_string(type) + ": " + std::to_string(total);
    }
    for (const Skill* skill : character.GetSkillManager().GetSkillList()) {
        if (skill->GetObjectName() == "play/star.dbr") continue;
        text += ", " + skill->GetObjectName() + ' ' + std::to_string(skill->GetCurrentLevel());
    }
    return text;
}

// Whatever has happened since it was summoned, it is like a new one of the same skill, which takes its place.
std::string RandomPlayer::CheckPetsAreAsGoodAsNew() {
    constexpr int kBuffMs = 8000, kCastMs = 5000, kFirstUpdatesMs = 1000;
    const std::vector<Skill*> skills = GetSkills();
    const auto summoner = std::ranges::find(skills, "play/skill_spawnpet.dbr", &Skill::GetObjectName);
    if (summoner == skills.end()) return "";
    const auto findPet = [skillId = (*summoner)->GetObjectId()](unsigned exceptId) -> const Monster* {
        for (const PetPen::Entry& entry : GetPlayer().GetPetPen().GetPets()) {
            const auto* pet = ObjectManager::GetObject<Monster>(entry.petId);
            if (!entry.released && entry.petId != exceptId && entry.ownerId == skillId && pet && pet->IsAlive())
                return pet;
        }
        return nullptr;
    };
    const auto hasNoBuff = [&] {
        const Monster* pet = findPet(0);
        const auto isRunning = [](const Skill* skill) { return skill->GetActiveState().active; };
        return !pet || (pet->GetSkillManager().GetBuffSkill().empty() &&
                        std::ranges::none_of(pet->GetSkillManager().GetSkillList(), isRunning));
    };
    if (!WaitUntil(kBuffMs, hasNoBuff)) return "";
    WaitCalmly(kCalmFrameMs);  // which brings its totals up to date
    const Monster* old = findPet(0);
    const unsigned oldId = old ? old->GetObjectId() : 0;
    const std::string before = old ? DescribeStrength(*old) : "";
    if (old) GetController().ReleasePet(oldId);
    GetPlayer().GetBio().AddMana(GetPlayer().GetManaLimit());
    OrderSkill(**summoner, nullptr);
    if (!WaitUntil(kCastMs, [&] { return findPet(oldId) != nullptr; })) return "";
    WaitCalmly(kFirstUpdatesMs);
    const Monster* fresh = findPet(oldId);
    if (!old || !fresh || DescribeStrength(*fresh) == before) return "";
    m_details = before + " before, " + DescribeStrength(*fresh) + " new";
    return "it has changed";
}

}  // namespace GAME::play
