#pragma once

#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "game/attributes/character/CharAttribute.h"
#include "game/character/Character.h"
#include "game/combat/CombatManager.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/player/PlayStats.h"
#include "game/skills/activated/SkillActivated.h"
#include "game/skills/buffs/SkillBuff.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/manager/SkillServicesBase.h"
#include "tests/TestWorld.h"

namespace GAME {

// A hunter and his friends in a field of beasts. This machine decides about all of them, and every blow lands.
class BuffFixture : public testing::Test {
protected:
    using Entries = std::vector<LoadTable::Entry>;
    static constexpr Vec3 kField{300, 0, 300};

    explicit BuffFixture(const TestWorld::Settings& settings = {}) : m_world(settings) {
        m_world.Record("rules",
                       {{"probabilityToHitEquation", "100"}, {"normalPTHEquation", "1"}, {"pthThreshold1", 1000}});
        for (const char* name : {"hunter", "beast"}) {
            const bool isHunter = std::string(name) == "hunter";
            m_world.Record(name, {{"Class", "Monster"},
                                  {"characterLife", 1000},
                                  {"characterMana", 100},
                                  {"combatManagerRecord", "rules"},
                                  {"raceNames", isHunter ? "Human" : "Beast"},
                                  {"myFaction", isHunter ? "survivors" : "beasts"},
                                  {isHunter ? "factionBeasts" : "factionSurvivors", -100},
                                  {"actorRadius", 0.5}});
        }
        m_hunter = &Place("hunter", 0, 0);
    }

    Character& Place(const std::string& record, float right, float ahead) {
        Character& character = m_world.Spawn<Character>(record, kField + Vec3{right, 0, ahead});
        character.GetSkillManager().SetAsControllingManager();
        m_world.Frame();
        return character;
    }
    Character& PlaceBeast(float right, float ahead) { return Place("beast", right, ahead); }

    template <class T>
    std::string MakeRecord(Entries entries) {
        const std::string name = "skill" + std::to_string(++m_numRecords);
        entries.emplace_back("Class", T::GetStaticClassInfo()->GetName());
        entries.emplace_back("skillMaxLevel", 10);
        m_world.Record(name, LoadTable(entries));
        return name;
    }

    template <class T>
    T& Learn(Character& owner, Entries entries) {
        const std::string name = MakeRecord<T>(std::move(entries));
        unsigned masteryId = 0, parentId = 0;
        owner.GetSkillManager().CreateAndLoadSkill(name.c_str(), 1, Skill_Operation::None, masteryId, parentId);
        m_world.Frame();
        return *ObjectManager::GetObject<T>(owner.GetSkillManager().FindSkillId(name.c_str()));
    }

    // As at the hit of its gesture.
    void Cast(Character& caster, SkillActivated& skill, unsigned targetId = 0) {
        skill.ClearHitIteration();
        skill.IncHitIteration();
        skill.ActivateNow(caster, Name::noName, targetId, caster.GetCoords());
        skill.EndHit();
        m_world.Frame();
    }

    template <class T = SkillBuff>
    T& PutOn(Character& bearer, Entries entries, int ms = 0, const Character* caster = nullptr, bool aura = false) {
        const std::string name = TryToPutOn<T>(bearer, std::move(entries), ms, caster, aura);
        return *ObjectManager::GetObject<T>(bearer.GetSkillManager().FindSkillId(name.c_str()));
    }
    // For buffs that may be refused. Returns the name.
    template <class T>
    std::string TryToPutOn(Character& bearer, Entries entries, int ms, const Character* caster, bool aura = false) {
        const std::string name = MakeRecord<T>(std::move(entries));
        bearer.GetSkillManager().GetSkillServices()->CreateUpdateSkillBuff(
            {.buffName = name,
             .level = 1,
             .timeToLive = ms,
             .casterId = caster ? caster->GetObjectId() : 0,
             .aura = aura,
             .seed = 5},
            {}, {});
        m_world.Frame();
        return name;
    }

    // What a hit of that amount costs.
    static float Hurt(Character& character, float damage, CombatAttributeType type) {
        const float before = character.GetCurrentLife();
        character.ApplyDamage(damage, {}, type, {});
        return before - character.GetCurrentLife();
    }
    static float GetStrength(const Character& character) {
        return character.GetTotalCharAttribute(CharAttributeType::Strength);
    }
    static float GetLoss(const Character& character) { return character.GetLifeLimit() - character.GetCurrentLife(); }
    static float GetHold(const Character& character, CombatAttributeType type) {
        return character.GetCombatManager().GetDurationDamageMgr().GetFixedDamage(type);
    }
    static size_t CountBuffs(const Character& character) { return character.GetSkillManager().GetBuffSkill().size(); }
    void Wait(int ms) { m_world.Frames(ms / TestWorld::kFrameMs); }

    TestWorld m_world;
    Character* m_hunter;

private:
    int m_numRecords = 0;
};

}  // namespace GAME
