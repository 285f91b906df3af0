/*
 * Summons pets through several kinds of skills and checks how many there are, where they stand,
 * who leads them and when they go. A cast makes monsters from the spawnObjects record and enters
 * them in a pen of the caster, and the tests read that pen to judge the outcome. Two numbers rule
 * a cast: petLimit for how many may be out and petBurstSpawn for how many come at once. Entries of
 * released pets can still be in the pen, so counts go through GetPets(), which leaves them out.
 */
#include "game/items/Item.h"
#include "game/items/equipment/ItemSkillAugment.h"
#include "game/monsters/ControllerMonster.h"
#include "game/monsters/Monster.h"
#include "game/player/PetPen.h"
#include "game/skills/SkillTargets.h"
#include "game/skills/secondaries/SkillSecondary_PetSpawn.h"
#include "game/skills/summoning/Skill_SpawnPet.h"
#include "tests/skills/buffs/BuffFixture.h"

namespace GAME {
namespace {

class PetSkills : public BuffFixture {
protected:
    // Written before a test begins, so that the records of the summoning skills can name it.
    PetSkills() { m_world.Record("wolf", {{"Class", "Monster"}, {"characterLife", 50}, {"actorRadius", 0.5}}); }

    static Entries Wolves(int limit, int burst) {
        return {{"spawnObjects", "wolf"}, {"petLimit", limit}, {"petBurstSpawn", burst}, {"skillManaCost", 10}};
    }
    // Lists pets in the order of the pen, which a test uses to tell the oldest. Ids that no longer
    // lead to a monster are skipped as well as released ones, so the result can be shorter than
    // the pen.
    static std::vector<const Monster*> GetPets(const PetPen& pen) {
        std::vector<const Monster*> pets;
        for (const PetPen::Entry& entry : pen.GetPets()) {
            const auto* pet = ObjectManager::GetObject<Monster>(entry.petId);
            if (pet && !entry.released) pets.push_back(pet);
        }
        return pets;
    }
    // Reads the hunter's ordinary pen; companions of quests are in another and need the overload
    // above.
    std::vector<const Monster*> GetPets() const { return GetPets(m_hunter->GetPetPen()); }
};

TEST_F(PetSkills, ACastFillsTheFreePlacesAndThenReplacesTheOldest) {
    auto& skill = Learn<Skill_SpawnPet>(*m_hunter, Wolves(3, 2));
    std::vector<const Monster*> oldest;
    // With a limit of 3 and two per cast, the first cast makes a and b. The second has one free
    // place and adds c. The third finds the pen full and makes d in place of a, so b, c and d are
    // left.
    for (const size_t expected : {2u, 3u, 3u}) {
        Cast(*m_hunter, skill);
        EXPECT_EQ(GetPets().size(), expected);
        if (expected == 2) oldest = GetPets();
    }
    // Three casts at 10 each, however many pets a cast made.
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 70, 1);
    // The second pet of the first cast is now the oldest. Had the full pen given up two pets for
    // the last cast, this one would be gone too.
    EXPECT_EQ(GetPets().front(), oldest[1]);
    for (const Monster* pet : GetPets()) {
        EXPECT_EQ(pet->GetLeader(), m_hunter->GetObjectId());
        EXPECT_TRUE(pet->IsInWorld());
        EXPECT_LT((pet->GetCoords() - m_hunter->GetCoords()).Length(), 16);
        EXPECT_GT((pet->GetCoords() - m_hunter->GetCoords()).Length(), 1);
    }
    skill.StopSkill(*m_hunter);
    EXPECT_EQ(GetPets().size(), 0u);
}

// Around their master, or where he aims.
TEST_F(PetSkills, TotemsOfSeveralCastsStandSideBySide) {
    // A totem can't move, so the distances show where it was put and not how it made room later.
    m_world.Record("totem", {{"Class", "Monster"}, {"characterLife", 50}, {"actorRadius", 0.5}, {"movementSpeed", 0}});
    const Entries record = {{"spawnObjects", "totem"}, {"petLimit", 4}, {"petBurstSpawn", 1}};
    Skill_SpawnPet& around = Learn<Skill_SpawnPet>(*m_hunter, record);
    Skill_TargetedSpawnPet& aimed = Learn<Skill_TargetedSpawnPet>(*m_hunter, record);
    for (SkillActivated* skill : {static_cast<SkillActivated*>(&around), static_cast<SkillActivated*>(&aimed)}) {
        for (int i = 0; i < 4; ++i) Cast(*m_hunter, *skill);
        ASSERT_EQ(GetPets().size(), 4u);
        for (const Monster* totem : GetPets()) {
            // With a radius of 0.5 two totems touch when their centres are 1 apart; 0.9 leaves a
            // little for rounding.
            for (const Monster* other : GetPets())
                EXPECT_TRUE(totem == other || (totem->GetCoords() - other->GetCoords()).Length() > 0.9f);
        }
        // Empties the pen, so that the next skill's totems are counted and measured by themselves.
        skill->StopSkill(*m_hunter);
    }
}

TEST_F(PetSkills, ACastKeepsALimitThatHasDroppedSinceTheLast) {
    // petLimit has a value per level: 1 at the first and 3 at the second. The burst of 3 fills the
    // higher limit in one cast.
    auto& skill = Learn<Skill_SpawnPet>(
        *m_hunter, {{"spawnObjects", "wolf"}, {"petLimit", {1, 3}}, {"petBurstSpawn", 3}, {"skillUltimateLevel", 10}});
    skill.IncrementAugmentedSkillLevel(1);  // as by an item
    Cast(*m_hunter, skill);
    EXPECT_EQ(GetPets().size(), 3u);
    // The limit is back at 1 while three pets are out. The next cast must release all three for
    // its new one, not just the oldest.
    skill.DecrementAugmentedSkillLevel(1);
    Cast(*m_hunter, skill);
    EXPECT_EQ(GetPets().size(), 1u);
}

TEST_F(PetSkills, PetsLeaveWithTheSkillThatHasSummonedThem) {
    Skill_SpawnPet& around = Learn<Skill_SpawnPet>(*m_hunter, Wolves(1, 1));
    Skill_TargetedSpawnPet& ahead = Learn<Skill_TargetedSpawnPet>(*m_hunter, Wolves(1, 1));
    for (SkillActivated* skill : {static_cast<SkillActivated*>(&around), static_cast<SkillActivated*>(&ahead)}) {
        Cast(*m_hunter, *skill);
        EXPECT_EQ(GetPets().size(), 1u) << skill->GetRTTIClassInfo()->GetName();
        // Takes away the skill's one level. The pets must be gone within the call, as no frame
        // runs before they are counted.
        skill->DecrementSkillLevel();
        EXPECT_EQ(GetPets().size(), 0u) << skill->GetRTTIClassInfo()->GetName();
    }
}

// Which has one level to learn, and grows beyond it by itself.
TEST_F(PetSkills, PetsCastADevotionSkillAtItsPresentLevel) {
    m_world.Record("rage", {{"triggerType", "AttackEnemy"}, {"targetType", "Enemy"}});
    auto& summoning = Learn<Skill_SpawnPet>(*m_hunter, Wolves(2, 1));
    auto& comet = Learn<SkillActivated>(*m_hunter, {{"skillMaxLevel", 1}, {"skillExperienceLevels", {100, 200, 300}}});
    comet.SetSkillOperation(Skill_Operation::Effect);
    comet.SetDevotionLevel(1);
    summoning.SetAutocastSkill(&comet, "rage", /*quiet=*/false);
    // The two skills are tied in both directions: the summoning skill knows which one its pets
    // cast, and that one knows its parent.
    comet.SetDevotionParent(summoning.GetObjectId());
    for (const unsigned level : {2u, 3u}) {
        Cast(*m_hunter, summoning);
        // The experience comes after the cast, so the pet is already out when the level rises. In
        // the second round this holds for an older pet and a new one, and both must follow.
        m_hunter->GetSkillManager().AddExperience(200);
        m_world.Frame();
        EXPECT_EQ(comet.GetCurrentLevel(), level);
        for (const Monster* pet : GetPets()) {
            // A pet has a skill object of its own with its own id and level, so it is looked up by
            // name and not by the hunter's id.
            const unsigned cometId = pet->GetSkillManager().FindSkillId(comet.GetObjectName().c_str());
            const auto* cometOfPet = ObjectManager::GetObject<Skill>(cometId);
            ASSERT_TRUE(cometOfPet);
            EXPECT_EQ(cometOfPet->GetCurrentLevel(), level);
        }
    }
    EXPECT_EQ(GetPets().size(), 2u);
}

// An item that was put on since has changed the number of the summoning skill.
TEST_F(PetSkills, PetsOfAnItemsSkillCastTheDevotionSkillThatIsBoundToIt) {
    m_world.Record("rage", {{"triggerType", "AttackEnemy"}, {"targetType", "Enemy"}});
    m_world.Record("ring", {{"Class", "Item"}});
    SkillManager& skills = m_hunter->GetSkillManager();
    const unsigned otherRingId = m_world.Make<Item>("ring").GetObjectId();
    // Puts on a ring that grants one skill, and returns that skill as the manager knows it. The
    // result is null when the skill isn't a SkillActivated, as with the plain Skill of the second
    // ring, where it goes unused.
    const auto putOn = [&](unsigned ringId, const std::string& skill) {
        skills.AddItemSkills(ringId,
                             {{.skillName = skill, .level = 1, .skillId = m_world.Make<Skill>(skill).GetObjectId()}},
                             /*ownerless=*/false);
        m_world.Frame();
        return ObjectManager::GetObject<SkillActivated>(skills.FindItemSkillId(skill.c_str()));
    };
    SkillActivated& summoning =
        *putOn(m_world.Make<Item>("ring").GetObjectId(), MakeRecord<Skill_SpawnPet>(Wolves(1, 1)));
    // The pet has to be out before the second ring goes on, so that its link to the summoning
    // skill is older than the change.
    Cast(*m_hunter, summoning);
    putOn(otherRingId, MakeRecord<Skill>({}));
    Learn<Skill>(*m_hunter, {});  // the first skill can't be bound
    auto& comet = Learn<SkillActivated>(*m_hunter, {});
    summoning.SetAutocastSkill(&comet, "rage", /*quiet=*/false);
    m_world.Frame();
    // Stops the test when there is no pet, since the next line reads the first one.
    ASSERT_EQ(GetPets().size(), 1u);
    EXPECT_NE(GetPets()[0]->GetSkillManager().FindSkillId(comet.GetObjectName().c_str()), 0u);
}

TEST_F(PetSkills, WithoutALimitOneIsMadeAndNoneReleased) {
    // A limit of 0 means that there is no limit. The burst of 3 doesn't count then: each cast adds
    // one pet and releases none.
    auto& skill = Learn<Skill_SpawnPet>(*m_hunter, Wolves(0, 3));
    for (const size_t expected : {1u, 2u}) {
        Cast(*m_hunter, skill);
        EXPECT_EQ(GetPets().size(), expected);
    }
}

TEST_F(PetSkills, APetThatIsReleasedBeforeItsFirstUpdateDies) {
    m_world.Record("instincts", {{"Class", "ControllerMonster"}});
    m_world.Record("cub", {{"Class", "Pet"}, {"characterLife", 50}, {"actorRadius", 0.5}, {"controller", "instincts"}});
    auto& skill = Learn<Skill_SpawnPet>(*m_hunter, {{"spawnObjects", "cub"}, {"petLimit", 1}});
    // No frame runs between the two calls. The limit is 1, so the second cub pushes out the first
    // before that has been updated even once.
    for (const float x : {500.0f, 505.0f}) skill.SpawnPet(*m_hunter, WorldCoords(m_world.At(x, 500)));
    // A copy, because the ids are needed after the frames have run, when the pen may have dropped
    // the released cub. Right now it still holds both.
    const std::vector<PetPen::Entry> cubs = m_hunter->GetPetPen().GetPets();
    ASSERT_EQ(cubs.size(), 2u);
    m_world.Frames(50);
    EXPECT_EQ(ObjectManager::GetObject<Monster>(cubs[0].petId)->GetLifeState(), LifeState::Dead);
    EXPECT_EQ(ObjectManager::GetObject<Monster>(cubs[1].petId)->GetLifeState(), LifeState::Alive);
}

TEST_F(PetSkills, AMonsterDoesNotCastWithoutRoom) {
    // The burst of 5 is cut down to the limit of 2. Unlike the hunter's other skills this one
    // doesn't replace anybody, so the second cast changes nothing.
    auto& skill = Learn<Skill_SpawnPetMonster>(*m_hunter, Wolves(2, 5));
    EXPECT_EQ(skill.GetReason(), Skill_UseQuery::Available);
    for (int i = 0; i < 2; ++i) {
        Cast(*m_hunter, skill);
        EXPECT_EQ(GetPets().size(), 2u);
        EXPECT_NE(skill.GetReason(), Skill_UseQuery::Available);
    }
}

TEST_F(PetSkills, AMissingKindIsLoggedAndPaid) {
    Cast(*m_hunter, Learn<Skill_SpawnPet>(*m_hunter, {{"spawnObjects", "unicorn"}, {"skillManaCost", 10}}));
    EXPECT_TRUE(m_world.HasLogged("Failed to spawn pet object (unicorn)"));
    // The cost of 10 is taken even though no pet came of the cast.
    EXPECT_NEAR(m_hunter->GetCurrentMana(), 90, 1);
}

TEST_F(PetSkills, CompanionsOfQuestsHaveTheirOwnPen) {
    auto& skill = Learn<Skill_SpawnQuestPet>(*m_hunter, Wolves(1, 1));
    const WorldVec3 place = m_world.At(kField.x + 5, kField.z);
    skill.ActivateNow(*m_hunter, Name::noName, 0, place);
    // A reference to the pen itself, so it also shows what the later cast does to it.
    const PetPen& pen = m_hunter->GetQuestPetPen();
    ASSERT_EQ(GetPets(pen).size(), 1u);
    EXPECT_TRUE(m_hunter->GetPetPen().IsEmpty());
    // The companion must stand at the very place that was given, not somewhere around it.
    EXPECT_LT((GetPets(pen)[0]->GetCoords() - place).Length(), 0.1f);
    Cast(*m_hunter, Learn<Skill_SpawnQuestPet>(*m_hunter, {}));
    EXPECT_EQ(GetPets(pen).size(), 0u) << "a skill without a kind dismisses them";
}

TEST_F(PetSkills, APetForNoPlaceIsNotMade) {
    auto& skill = Learn<Skill_SpawnQuestPet>(*m_hunter, Wolves(1, 1));
    const unsigned before = ObjectManager::GetNumObjects();
    // The place is empty and belongs to no region, so there is nowhere to put the pet.
    skill.ActivateNow(*m_hunter, Name::noName, 0, {});
    m_world.Frame();
    EXPECT_TRUE(m_hunter->GetQuestPetPen().IsEmpty());
    EXPECT_LE(ObjectManager::GetNumObjects(), before + 1) << "only the one that is looked at for its size stays";
}

TEST_F(PetSkills, PetsAppearAroundTheTarget) {
    const Character& beast = PlaceBeast(0, 8);
    auto& skill = Learn<Skill_TargetedSpawnPet>(*m_hunter, Wolves(3, 2));
    skill.ActivateNow(*m_hunter, Name::noName, beast.GetObjectId(), beast.GetCoords());
    m_world.Frames(2);
    ASSERT_EQ(GetPets().size(), 2u);
    // The beast is 8 from the hunter. Pets within 7 of it have been placed around the target and
    // not simply next to their master.
    for (const Monster* pet : GetPets()) EXPECT_LT((pet->GetCoords() - beast.GetCoords()).Length(), 7);
    // One of the three places is still free, but this skill has to wait until the pets that are
    // out have gone.
    EXPECT_NE(skill.GetReason(), Skill_UseQuery::Available) << "until they are gone";
}

TEST_F(PetSkills, APrimarySkillSurroundsItsCasterWithPets) {
    auto& skill = Learn<SkillSecondary_PetSpawn>(*m_hunter, {{"spawnObjects", "wolf"}, {"petLimit", 3}});
    skill.PrimaryActivateNow(*m_hunter, 0, {}, m_hunter->GetCoords());
    m_world.Frames(2);
    // Counted by name among those around the hunter, so the check doesn't depend on the pen in
    // which this skill enters its pets.
    int count = 0;
    for (unsigned id : FindAround(*m_hunter, 16, true))
        count += ObjectManager::GetObject(id)->GetObjectName() == "wolf";
    EXPECT_EQ(count, 3);
}

TEST_F(PetSkills, AMonsterWithAFullPenChoosesAnotherSkill) {
    m_world.Record("mind", {{"Class", "ControllerMonster"}});
    m_world.Record("bite", {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}});
    const Character& beast = PlaceBeast(0, 80);
    for (const std::string& call :
         {MakeRecord<Skill_SpawnPetMonster>(Wolves(1, 1)), MakeRecord<Skill_TargetedSpawnPet>(Wolves(1, 1))}) {
        // The call is part of the name, which gives each of the two skills a summoner of its own.
        // A special attack chance of 100 makes the choice certain as long as the summoning skill
        // can be used.
        m_world.Record("summoner of " + call, {{"Class", "Monster"},
                                               {"characterLife", 100},
                                               {"characterMana", 100},
                                               {"controller", "mind"},
                                               {"skillName1", "bite"},
                                               {"skillLevel1", "1"},
                                               {"skillName2", call},
                                               {"skillLevel2", "1"},
                                               {"attackSkillName", "bite"},
                                               {"specialAttackSkillName", call},
                                               {"specialAttackChance", 100}});
        auto& summoner = static_cast<Monster&>(Place("summoner of " + call, 50, 0));
        // Runs a few frames before it asks, so that the monster has taken in what has changed. No
        // choice, an id of 0, comes out as an empty name.
        const auto choose = [&] {
            m_world.Frames(3);
            const unsigned skillId = summoner.GetMonsterController()->ChooseBestSkill(beast.GetObjectId(), false);
            return skillId != 0 ? ObjectManager::GetObject(skillId)->GetObjectName() : "";
        };
        EXPECT_EQ(choose(), call);
        // The single place in the pen is taken now, so the summoning skill must drop out and leave
        // the bite.
        Cast(summoner, *ObjectManager::GetObject<SkillActivated>(summoner.GetSkillManager().FindSkillId(call.c_str())));
        EXPECT_EQ(choose(), "bite");
        // at() throws when the pen is empty, so a cast that made no pet can't go unnoticed. The
        // owner id comes from the entry itself, as pets are released by the owner under which they
        // were entered.
        summoner.GetPetPen().ReleaseFirstPetOfOwner(summoner.GetPetPen().GetPets().at(0).ownerId,
                                                    PetPen_ReleaseType::Die);
        EXPECT_EQ(choose(), call) << "there is room again";
    }
}

}  // namespace
}  // namespace GAME
