#pragma once

#include <optional>

#include "game/skills/activated/SkillActivatedSpell.h"

namespace GAME {

class PetPen;
enum class PetPen_ReleaseType : int;

// Summons pets of the kind that its level gives. The server makes them; they stay until they die, until newer ones take
// their place, or until the skill is stopped. The caster's pen knows which pets belong to the skill.
class Skill_SpawnPet : public SkillActivatedSpell {
    GAME_CLASS(Skill_SpawnPet)

public:
    Skill_SpawnPet();

    void LoadResources(const LoadTable&) override;
    void PreLoadResources() override;
    void UnInstall(Character*) override;
    void HitAction(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void TargetResult(Character&, const std::vector<unsigned>& targets, const AttackInfo& cast) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void StopSkill(Character&) override;
    bool GetValidTarget(const Character& user, unsigned& targetId, const WorldVec3&, bool useOwnPosition,
                        float radius) const override;

    // --- Virtual operations of its own -------------------------------------------------------------------------------
    virtual PetPen& GetPetPen(Character&) const;
    virtual PetPen_ReleaseType GetPetReleaseType() const;
    virtual bool SpawnQuestPets() const { return false; }
    virtual unsigned SpawnPet(Character& caster, const WorldCoords& place);  // the pet's id, or 0
    // `places` holds the places for the caster and the pets. Removes the caster's, and returns where the caster will
    // stand.
    virtual WorldCoords GetNewCasterCoords(const Character& caster, std::vector<WorldVec3>& places);
    virtual void SetCasterCoords(Character&, const WorldCoords&) {}
    virtual float GetExtentsMultiplier() const { return 1; }
    virtual bool SwapCasterWithPet() const { return false; }  // true: every place must fit both caster and pet
    virtual bool ShouldJoinWithParent() const { return true; }
    virtual const std::string& GetSpawnObject(unsigned level) const;
    virtual void PostPetSpawned(unsigned casterId, const WorldVec3& place, unsigned petId, unsigned skillId);

    // Called on a client when the server has summoned a pet for its player. The first pet of each cast starts the
    // secondary skills, for which only the player's own machine can act.
    void PetHasArrived(Character& caster, unsigned petId);
    int GetNumberToSpawn(Character& caster) const;  // by the next cast

protected:
    int GetRoomForPets(Character&) const;

    int m_leastPets = 1;  // spawned per cast even at the pet limit, replacing older pets

private:
    void Summon(Character&, const Name& event, const WorldVec3& target);
    void SpawnPets(Character&, const Name& event, const WorldVec3& target);

    Name m_hitEvent;                    // the animation event of the last cast with a gesture
    std::optional<Name> m_awaitedCast;  // the animation event of a cast whose pets haven't arrived
};

// The variant for monsters, which don't cast it while they are at their pet limit.
class Skill_SpawnPetMonster : public Skill_SpawnPet {
    GAME_CLASS(Skill_SpawnPetMonster)

public:
    Skill_SpawnPetMonster();

    bool SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown) override;
};

// Summons quest companions, which have their own pen, at the target. Without a pet record it dismisses them all.
class Skill_SpawnQuestPet : public Skill_SpawnPet {
    GAME_CLASS(Skill_SpawnQuestPet)

public:
    Skill_SpawnQuestPet() { m_classLabel = "^bSpawn Quest Pet"; }

    PetPen& GetPetPen(Character&) const override;
    PetPen_ReleaseType GetPetReleaseType() const override;
    bool SpawnQuestPets() const override { return true; }
    unsigned SpawnPet(Character& caster, const WorldCoords& place) override;
};

// Pets around the target. Pet modifiers can replace them by others.
class Skill_TargetedSpawnPet : public SkillActivatedSpell {
    GAME_CLASS(Skill_TargetedSpawnPet)

public:
    Skill_TargetedSpawnPet();

    void PreLoadResources() override;
    void UnInstall(Character*) override;
    bool SetAvailability(Character&, bool ignoreMana, bool ignoreCooldown) override;
    void ActivateNow(Character&, const Name& event, unsigned targetId, const WorldVec3& target) override;
    void SkillSpawnObject(Character&, const WorldCoords&, unsigned targetId, const std::vector<WorldCoords>& places,
                          const std::vector<unsigned>& ids, unsigned weapon1, unsigned weapon2, unsigned seed) override;
    void StopSkill(Character&) override;

    virtual void SpawnPet(Character& caster, const WorldCoords& place, unsigned petId, unsigned seed);
    virtual void PostPetSpawned(unsigned casterId, const WorldVec3& place, unsigned petId, unsigned skillId);

private:
    std::string GetPetRecord() const;
};

}  // namespace GAME
