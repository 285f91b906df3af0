// What the skills of a client's player do on every machine of a game.
#include <numeric>
#include <set>
#include <sstream>

#include "engine/data/LoadTable.h"
#include "engine/graphics/Cue.h"
#include "game/character/actions/CharacterActions.h"
#include "game/inventory/hotslots/HotSlotOptionSkill.h"
#include "game/inventory/hotslots/PlayerHotSlotCtrl.h"
#include "game/monsters/ControllerMonster.h"
#include "game/player/PetPen.h"
#include "game/skills/Skill.h"
#include "game/skills/buffs/SkillBuff.h"
#include "game/skills/buffs/Skill_Modifier.h"
#include "game/skills/manager/SkillManager.h"
#include "game/skills/secondaries/SkillSecondary.h"
#include "tests/machines/Scenes.h"

namespace GAME {
namespace {

using testing::SizeIs;
using Entries = std::vector<LoadTable::Entry>;
using Records = std::vector<std::pair<std::string, LoadTable>>;

// --- Every class -----------------------------------------------------------------------------------------------------

struct Cast {
    std::string skill;   // a class
    std::string opener;  // the class of the skill to which a modifier or a secondary skill belongs
};

// GoogleTest finds this by its name and uses it when a test fails, so that the message shows the
// two classes and not the bytes of the struct.
void PrintTo(const Cast& cast, std::ostream* out) { *out << cast.skill << " " << cast.opener; }

// Walks the tree of registered classes depth first, adding a class before those derived from it.
// Since IsA also holds for indirect bases, a modifier far down the tree is recognised as well. A
// class that is registered later gets its test without a change here.
void CollectCasts(const RTTI_ClassInfo& kind, std::vector<Cast>& casts) {
    const bool isModifier = kind.IsA(&Skill_Modifier::classInfo), isSecondary = kind.IsA(&SkillSecondary::classInfo);
    const std::string name = kind.GetName();
    const bool needsHit = name.find("_PassiveOn") != std::string::npos;  // the dummies strike back
    // Being a modifier or secondary counts before the name does: only a class that is neither, and
    // has "_PassiveOn" in its name, gets the weapon attack as opener. An empty opener means that
    // MakeRecords has to find out how the class is cast.
    casts.push_back({name, isModifier || isSecondary ? "Skill_AttackSpell" : needsHit ? "Skill_AttackWeapon" : ""});
    if (isSecondary) {
        // A secondary skill thus comes five times, once with the spell above and once with each of
        // these four. The same class then appears with different openers, which is why the names
        // of the tests must contain both.
        for (const char* summoning :
             {"Skill_SpawnPet", "Skill_TargetedSpawnPet", "Skill_DefensiveWall", "Skill_BuffRadius"})
            casts.push_back({kind.GetName(), summoning});
    }
    // The descent doesn't stop at a class that GetAllCasts leaves out later, so what derives from
    // a mere base is still collected.
    for (const RTTI_ClassInfo* child : kind.GetChildren()) CollectCasts(*child, casts);
}

// The names are compared whole. Leaving out "SkillActivated" therefore removes that class alone
// and none of those derived from it.
std::vector<Cast> GetAllCasts() {
    // Bases; what needs an animation, a place or a victim of its own; and a draw that decides how many pets come.
    const std::set<std::string> left{"Skill",
                                     "SkillActivated",
                                     "SkillActivatedBuffSelf",
                                     "SkillActivatedSpell",
                                     "SkillActivatedWeapon",
                                     "SkillChanneled",
                                     "SkillOnDeath",
                                     "Skill_AktaiosLightOfRa",
                                     "Skill_AktaiosMirage",
                                     "Skill_AttackTelekinesis",
                                     "Skill_BuffOther",
                                     "Skill_CharonGeysers",
                                     "Skill_Kick",
                                     "Skill_Move",
                                     "Skill_OnDeathSpawnActor",
                                     "Skill_OnHitBuffSelf",
                                     "Skill_OrmenosChainLaser",
                                     "Skill_PassiveDualWieldWeapon",
                                     "Skill_PetAttack",
                                     "Skill_PlayAttackAnimation",
                                     "Skill_TurretFireControl",
                                     "Skill_WPAttack"};
    std::vector<Cast> casts;
    CollectCasts(Skill::classInfo, casts);
    // This has to come after the whole tree has been collected: skipping a class during the walk
    // would lose its descendants too. For a secondary skill listed above, all five casts would go
    // at once.
    std::erase_if(casts, [&](const Cast& cast) { return left.contains(cast.skill); });
    return casts;
}

// A record with which most classes do something.
LoadTable MakeSkill(const std::string& className, int damage, int manaCost) {
    // One table serves all classes, so that a test only has to name the class. Damage and mana
    // cost are parameters because the parts of one cast must not all bring their own: MakeRecords
    // gives the buff no damage and the second skill no cost.
    return {{"Class", className},
            {"skillMaxLevel", 1},
            {"skillManaCost", manaCost},
            {"skillTargetRadius", 8},
            {"skillTargetNumber", 3},
            {"skillActiveDuration", 2},
            {"distanceProfile", "Maximum"},
            {"offensiveFireMin", damage},
            {"characterLife", 40},
            {"skillLifeBonus", 20},
            {"skillChanceWeight", 100},
            {"buffSkillName", "blessing"},
            // Projectiles, waves and sparks
            {"skillProjectileName", "arrow"},
            {"projectileNames", "arrow"},
            {"numHits", 2},
            {"waveTime", 1},
            {"waveDepth", 1},
            {"waveDistance", 10},
            {"sparkMaxNumber", 2},
            {"sparkGap", 8},
            {"sparkChance", 101},
            {"dropHeight", 5},
            {"numProjectiles", 1},
            {"beamName", "ray"},
            {"duration", 1},
            {"travelSpeed", 50},
            // What answers hits
            {"onHitActivationChance", 100},
            {"lifeMonitorPercent", 99},
            // Charges
            {"skillChargeLevel", 3},
            {"skillChargeDuration", 10},
            {"skillChargeTime", 0.1},
            {"skillChargeMultipliers", {100, 200, 300}},
            // Pets and walls
            {"spawnObjects", "hound"},
            {"spawnObjectsTimeToLive", 3},
            {"spawnObjectsSpacingAngle", 90},
            {"spawnObjectsDistanceInnerCircle", 3},
            {"spawnObjectsNumberOfRings", 1},
            {"petLimit", 1},
            {"petBurstSpawn", 1},
            {"petPeriod", 2}};
}

// The guest casts the skill itself, one that it belongs to, or one that gives it as a buff.
Records MakeRecords(const Cast& cast) {
    // With 30 for each hit and 10 of the hero's 100 mana for each cast, a blow or payment that is
    // counted twice shows up in the text of Describe.
    constexpr int kDamage = 30, kCost = 10;
    // The class must be a registered one, for the result of the search is used at once. The names
    // from GetAllCasts come from the registry itself; tests that call this with a literal have to
    // spell it exactly.
    const bool isBuff = RTTI_ClassInfo::Find(cast.skill)->IsA(&SkillBuff::classInfo);
    // Which buffs are harmful is read from the name. They have to reach an enemy, so they need an
    // attack that carries them, whereas other buffs are spread around the caster.
    const bool isDebuff = isBuff && cast.skill.find("Debuf") != std::string::npos;
    // The first rule that fits wins. For {"SkillBuff_Debuf", ""} the opener is empty and the name
    // has "Debuf", so the guest casts a Skill_AttackBuff. For {"Skill_SpawnPet", ""} none of the
    // rules fits and he casts the class itself.
    const std::string first = !cast.opener.empty() ? cast.opener
                              : isDebuff           ? "Skill_AttackBuff"
                              : isBuff             ? "Skill_BuffRadius"
                                                   : cast.skill;
    // Whatever its class, what the guest casts is called "cast", the name by which CastAndDescribe
    // looks for it. The class under test may instead be in "blessing", to which MakeSkill points
    // with buffSkillName, or in "part".
    Records records{{"cast", MakeSkill(first, kDamage, kCost)},
                    {"ray", {{"Class", "LineEffect2"}}},
                    {"bite", {{"Class", "Skill_Passive"}, {"skillMaxLevel", 1}, {"retaliationFireMin", 10}}},
                    {"blessing", MakeSkill(isBuff ? cast.skill : "SkillBuff_Passive", 0, kCost)}};
    // Without an opener the guest has a single skill, and the class under test is either that
    // skill or its buff.
    if (cast.opener.empty()) {
        records.push_back({"guestskills", {{"skillName1", "cast"}, {"skillLevel1", "1"}}});
    } else {
        // The second skill is never cast by name; it acts only through the first. It costs
        // nothing, so the mana that is spent stays that of "cast" and of its blessing.
        records.push_back({"part", MakeSkill(cast.skill, kDamage, 0)});
        records.push_back(
            {"guestskills",
             {{"skillName1", "cast"}, {"skillLevel1", "1"}, {"skillName2", "part"}, {"skillLevel2", "1"}}});
    }
    return records;
}

// The caster, what follows him, and those around him who live.
std::string Describe(const Machine& machine, const Character& caster, bool withLife) {
    // Builds one line for each character and sorts them at the end, so that two machines which
    // list the same characters in a different order still get the same text.
    std::vector<std::string> lines;
    for (const char* record : {"hero", "ally", "dummy", "hound"}) {
        for (const Character* character : machine.FindAll<Character>(record)) {
            // A pet is known by its leader's id. The caster himself is recognised by his address,
            // since other players come from the same record "hero".
            const bool isCaster = character == &caster, isPet = character->GetLeader() == caster.GetObjectId();
            const bool isOtherPlayers = DynamicCast<Player>(character) || character->GetLeader() != 0;
            // In a network game there are further players, who may have followers. They are
            // skipped because the text is compared with that of a game which the caster plays
            // alone. The dead are skipped as well, so a death shows as a line less.
            if (!character->IsAlive() || (isOtherPlayers && !isCaster && !isPet)) continue;
            std::ostringstream line;
            // The cast to int cuts off fractions: 99.2 and 99.7 both read 99. Small differences in
            // rounding between machines don't count, unless they lie on both sides of a whole
            // number.
            line << record << (isPet ? " follows " : " ") << static_cast<int>(character->GetLifeLimit());
            if (withLife) line << " life " << static_cast<int>(character->GetCurrentLife());
            // Mana is written for the caster only, as he is the one who pays.
            if (withLife && isCaster) line << " mana " << static_cast<int>(character->GetCurrentMana());
            for (const auto& [name, entry] : character->GetSkillManager().GetBuffSkill()) line << " with " << name;
            lines.push_back(line.str() + "\n");
        }
    }
    std::ranges::sort(lines);
    return std::accumulate(lines.begin(), lines.end(), std::string());
}

// Runs on each machine with the same waits, 6 seconds in all, and only machine 2 acts in between.
// Whoever changes a wait here changes it for the single player too, so the two texts stay
// comparable. The world must hold a dummy and the caster a skill called "cast".
std::string CastAndDescribe(Machine& machine, Player& caster) {
    machine.Seconds(0.5f);
    // The lone machine of the single-player run is also created as number 2, so the same branch
    // casts there.
    if (machine.Is(2)) {
        const unsigned skillId = caster.GetSkillManager().FindSkillId("cast");
        const std::vector<Monster*> dummies = machine.FindAll<Monster>("dummy");
        const auto getDistance = [&](const Monster* dummy) { return GetDistance(*dummy, caster.GetCoords()); };
        // The first star takes the element from the iterator, the second the monster from its
        // pointer. With no dummy in the world there would be no element to take. The nearest one
        // is chosen by distance, so the choice doesn't depend on the order in which the machine
        // lists them.
        const Monster& target = **std::ranges::min_element(dummies, {}, getDistance);
        unsigned targetId = target.GetObjectId();
        machine.GetController().SetCombatEnemy(targetId);
        machine.GetController().SendSkillAction(&caster, false, false, skillId, target.GetCoords(), targetId);
    }
    // 1.5 seconds after the cast, buffs that last 2 seconds and pets that live for 3 can still be
    // seen. Current life and mana are left out of this first look, because they may still be
    // changing.
    machine.Seconds(1.5f);
    const std::string meanwhile = Describe(machine, caster, /*withLife=*/false);
    // By now 5.5 seconds have passed since the cast, which is longer than the durations in
    // MakeSkill. The second look therefore also finds a buff or pet that has stayed on one machine
    // beyond its time.
    machine.Seconds(4);
    return meanwhile + "and then\n" + Describe(machine, caster, /*withLife=*/true);
}

// The fixture has no state; it only carries the Cast, of which each test gets one.
struct EverySkill : testing::TestWithParam<Cast> {};
// GoogleTest wants names that are unique and consist of letters, digits and underscores. The
// opener is appended to keep the five casts of a secondary skill apart, as in
// SkillSecondary_PetSpawn_of_Skill_BuffRadius.
INSTANTIATE_TEST_SUITE_P(Classes, EverySkill, testing::ValuesIn(GetAllCasts()), [](const auto& info) {
    return info.param.skill + (info.param.opener.empty() ? "" : "_of_" + info.param.opener);
});

// He also wears an item that casts by itself when he is hit: the server watches for that.
TEST_P(EverySkill, DoesForAGuestWhatItDoesInSinglePlayer) {
    // The same game description is used twice, first for a machine that plays alone and then for
    // all machines together, so that the records, places and equipment can't differ between the
    // two.
    NetworkGame game{.numClients = 2,
                     .dedicated = true,
                     .placements = Place("dummy", 1, 23, 12) + Place("dummy", 1, 25, 13) + Place("ally", 1, 18, 12),
                     .records = MakeRecords(GetParam()),
                     .isPlayedTwice = false};
    // Called for the lone machine as well, which is also number 2. Both runs thus have the item,
    // and what it casts belongs to the expected text.
    game.setUpPlayer = [](Machine& machine, Player& player) {
        if (machine.Is(2)) Give(player, "thornband");
    };
    // The expectation isn't written down but played. The braces end the life of the lone machine
    // before RunMachines starts the others.
    std::string expected;
    {
        Machine machine(game, 2);
        machine.EnterWorld(kMarchesWorld);
        expected = CastAndDescribe(machine, machine.GetPlayer());
    }
    // This is the text of a cast without any effect. Without this check a skill that fails
    // everywhere would pass, because nothing equals nothing. Since mana is part of the text, a
    // skill that merely costs something already differs from it.
    EXPECT_THAT(expected, testing::Not(testing::StrEq("ally 1000\ndummy 1000\ndummy 1000\nhero 200\nand then\n"
                                                      "ally 1000 life 1000\ndummy 1000 life 1000\n"
                                                      "dummy 1000 life 1000\nhero 200 life 200 mana 100\n")))
        << "it does nothing";
    // Every machine describes the same caster, whom the others know only as a remote player; hence
    // PlayerOfHost(2) and not GetPlayer(). Each compares with the single-player text itself, so a
    // failure tells which machine is wrong.
    RunMachines(game,
                [&](Machine& machine) { EXPECT_EQ(CastAndDescribe(machine, machine.PlayerOfHost(2)), expected); });
}

// --- Numbers ---------------------------------------------------------------------------------------------------------

// The skills that share numbers from 4096 and from 8192 on, as every machine has to have them.
std::string DescribeNumbers(const Player& player) {
    // Writes the number and name of each skill, followed by a comma. Callers can count the commas
    // to learn how many skills there are.
    const SkillManager& skills = player.GetSkillManager();
    std::string text;
    for (const unsigned first : {4096u, 8192u}) {
        // Each range is read up to the first number without a skill. A gap would hide whatever
        // comes after it, so a caller has to check the count and not only that the machines agree.
        for (unsigned number = first;
             const auto* skill = ObjectManager::GetObject<Skill>(skills.GetSkillIdFromReference(number)); ++number)
            text += std::to_string(number) + " " + skill->GetObjectName() + ", ";
    }
    return text;
}

// A passive skill that brings a second one along: the skill named here exists because its owner
// does, and needs a number of its own.
LoadTable MakeOwnerOf(const char* autoCast) {
    return {{"Class", "Skill_Passive"},
            {"skillMaxLevel", 1},
            {"autoCastSkill", autoCast},
            {"autoCastController", "whenhit"}};
}

// The skills get their numbers at different times: in the set-up, during the game, and through an
// item that is put into another. The machines may hear of these in a different order and must
// still end with the same numbers.
TEST(GuestSkills, EverySkillHasTheSameNumberOnEveryMachine) {
    const auto makeRing = [](const char* skill) {
        return LoadTable{{"Class", "ArmorJewelry_Ring"},
                         {"bitmap", "icon.tex"},
                         {"itemSkillName", skill},
                         {"itemSkillLevelEq", "1"}};
    };
    // All the spells share one table. Only their names matter here, and DescribeNumbers writes
    // those.
    const LoadTable spell{{"Class", "Skill_AttackSpell"}, {"skillMaxLevel", 1}};
    for (const bool isDedicated : {true, false}) {
        // Machine 1 is the server and 2 to 4 are the clients, of whom the last joins when told to.
        NetworkGame game{.numClients = 3, .numLateClients = 1, .dedicated = isDedicated};
        // Both skills of the guest start at level 0, so they have to be learned: "second" in the
        // set-up and "first" in the running game. Each brings the spell that its record names.
        game.records = {
            {"guestskills",
             {{"skillName1", "first"}, {"skillLevel1", "0"}, {"skillName2", "second"}, {"skillLevel2", "0"}}},
            {"first", MakeOwnerOf("spark")},
            {"second", MakeOwnerOf("flame")},
            {"worn", MakeOwnerOf("frost")},
            {"spark", spell},
            {"flame", spell},
            {"frost", spell},
            {"gust", spell},
            {"frostring", makeRing("worn")},
            {"gustring", makeRing("gust")},
            {"claw",
             {{"Class", "ItemRelic"},
              {"shardBitmap", "icon.tex"},
              {"relicBitmap", "icon.tex"},
              {"completedRelicLevel", 1},
              {"ring", true},
              {"itemSkillName", "bolt"},
              {"itemSkillLevelEq", "1"}}}};
        // Only the guest's own machine changes him. What the others know of the rings and of the
        // raised skill has to reach them through the game.
        game.setUpPlayer = [](Machine& machine, Player& player) {
            if (!machine.Is(2)) return;
            Give(player, "frostring");
            Give(player, "gustring");
            player.GetSkillManager().IncrementSkill(player.GetSkillManager().FindSkillId("second"), 1);
        };
        RunMachines(game, [](Machine& machine) {
            if (machine.Is(2)) {
                Player& player = machine.GetPlayer();
                player.GetSkillManager().IncrementSkill(player.GetSkillManager().FindSkillId("first"), 1);
                // The id is kept rather than the item, because frames pass before it is used.
                const unsigned claw = Give(player, "claw").GetObjectId();
                // The list can't be empty, for the rings were put on in the set-up. Its first
                // entry receives the claw, whose record allows rings.
                const std::vector<unsigned> worn = player.GetAttachedItems();
                // The claw isn't used in the frame in which it was given.
                machine.Frames(2);
                machine.GetController().UseItemOn(claw, worn.front(), ItemSource::Inventory);
            }
            // The changes get a second to spread before the fourth machine comes. It has seen none
            // of them happen and must derive the same numbers from what it is told on joining.
            machine.Seconds(1);
            machine.Admit(4);
            machine.Seconds(1);
            const std::string numbers = DescribeNumbers(machine.PlayerOfHost(2));
            // The six are worn and gust from the rings, bolt from the claw, and spark, flame and
            // frost, which first, second and worn bring along. Without this check the machines
            // could agree on a list that is too short.
            EXPECT_EQ(std::ranges::count(numbers, ','), 6) << numbers;
            machine.Agree("numbers", numbers);
        });
    }
}

// A sword with a skill of its own is put away or drawn in the frame in which a new ring is put on, or in one beside it.
TEST(GuestSkills, WhatARingGivesIsThereOnEveryMachineWhateverElseChanges) {
    // The weapon change and the ring each alter what the guest's items give him. A machine that
    // handles the two together must not lose the ring's part because of the other.
    NetworkGame game{.numClients = 2, .dedicated = true};
    // Sword and rings differ only in their class and in the skill that they grant.
    const auto grant = [](const char* className, const char* skill) {
        return LoadTable{
            {"Class", className}, {"bitmap", "icon.tex"}, {"itemSkillName", skill}, {"itemSkillLevelEq", "1"}};
    };
    // The 1000 life of "vigor" is easy to tell from the hero's own 200: with a ring on, the limit
    // is 1200, and without it 200.
    game.records = {{"vigor", {{"Class", "Skill_Passive"}, {"skillMaxLevel", 1}, {"characterLife", 1000}}},
                    {"gust", {{"Class", "Skill_AttackSpell"}, {"skillMaxLevel", 1}}},
                    {"gustsword", grant("WeaponMelee_Sword", "gust")}};
    // Five values of lead, twice each, use up ten rings. A new record each time means that no ring
    // has been seen before on any machine. More rounds below need more rings here.
    for (int i = 0; i < 10; ++i)
        game.records.push_back({"vigorring" + std::to_string(i), grant("ArmorJewelry_Ring", "vigor")});
    game.setUpPlayer = [](Machine& machine, Player& player) {
        if (machine.Is(2)) Give(player, "gustsword");
    };
    RunMachines(game, [](Machine& machine) {
        const Player& player = machine.PlayerOfHost(2);
        machine.Frames(10);
        // Both variables are counted on all machines, although only the guest acts on them. This
        // keeps the message of a failed check the same everywhere.
        bool isAlternate = false;
        int numRings = 0;
        // The number of frames by which the ring precedes the change of weapons. With -2 the
        // weapons change, two frames pass and the ring follows; with 0 both happen in one frame,
        // ring first; with 2 the ring is two frames ahead.
        for (const int lead : {-2, -1, 0, 1, 2}) {
            // Twice, because every change flips the set of weapons: once the sword is put away and
            // once it is drawn again, for each lead.
            for (int i = 0; i < 2; ++i) {
                const auto putOnRing = [&] {
                    const std::string ring = "vigorring" + std::to_string(numRings++);
                    if (machine.Is(2)) Give(machine.GetPlayer(), ring);
                };
                const auto changeWeapons = [&] {
                    isAlternate = !isAlternate;
                    if (machine.Is(2)) machine.GetController().SetAlternateEquipment(isAlternate);
                };
                // Shows that the ring of the previous round is really off. Otherwise the 1200
                // below could be a leftover.
                EXPECT_EQ(player.GetLifeLimit(), 200);
                lead < 0 ? changeWeapons() : putOnRing();
                machine.Frames(std::abs(lead));
                lead < 0 ? putOnRing() : changeWeapons();
                machine.Frames(10);
                EXPECT_EQ(player.GetLifeLimit(), 1200) << lead << isAlternate;
                // Id 0 stands for no item, so placing it empties the finger. PlaceItem is given a
                // variable of its own for this.
                unsigned none = 0;
                if (machine.Is(2))
                    machine.GetController().GetEquipmentCtrl().PlaceItem(EquipmentCtrlLocation::Finger1, none);
                // The removal needs time to reach the other machines before the next round expects
                // 200 again.
                machine.Frames(10);
            }
        }
    });
}

// --- What casts itself -----------------------------------------------------------------------------------------------

// The guest strikes once a second. Each blow may be answered by another skill of his, which burns for 100.
TEST(GuestSkills, WhatCastsItselfWaitsForItsCooldownManaAndWeapon) {
    // What the answer needs, and how many of the eight blows get one. Without needs it is 8. With
    // a cooldown of 2.5 seconds only the blows at 0, 3 and 6 seconds are answered, so 3. With a
    // cost of 40 the mana falls from 100 to 60 and 20, so 2. He wears no sword, so the last is 0.
    const struct {
        Entries needs;
        int answers;
    } cases[] = {{{}, 8}, {{{"skillCooldownTime", 2.5f}}, 3}, {{{"skillManaCost", 40}}, 2}, {{{"Sword", true}}, 0}};
    for (const auto& [needs, answers] : cases) {
        // The needs are copied and then completed, so the table of cases stays unchanged.
        Entries answer = needs;
        // The three values of fire belong to the levels 1 to 3. An answer at level 1 would burn
        // for nothing and one at level 3 for 1000, so the damage also shows at which level it was
        // cast.
        answer.insert(answer.end(),
                      {{"Class", "Skill_AttackSpell"}, {"skillMaxLevel", 3}, {"offensiveFireMin", {0, 100, 1000}}});
        NetworkGame game{.numClients = 2, .dedicated = true, .placements = Place("dummy", 1, 21, 12)};
        game.records = {{"guestskills", {{"skillName1", "blow"}, {"skillLevel1", "1"}}},
                        {"blow",
                         {{"Class", "Skill_AttackSpell"},
                          {"skillMaxLevel", 3},
                          {"distanceProfile", "Maximum"},
                          {"autoCastSkill", "answer"},
                          {"autoCastController", "rage"}}},
                        {"answer", LoadTable(answer)},
                        {"rage", {{"triggerType", "AttackEnemy"}, {"targetType", "Enemy"}}}};
        // The number of answers is copied into the lambda, as each machine needs it for its own
        // check.
        RunMachines(game, [answers](Machine& machine) {
            const Monster& dummy = machine.Find<Monster>("dummy");
            SkillManager& skills = machine.PlayerOfHost(2).GetSkillManager();
            // Raises the blow from level 1 to 2. The answer is never raised itself: its 100 a time
            // comes from following the level of the blow. The half second below lets the others
            // hear of it before the first strike.
            if (machine.Is(2)) skills.IncrementSkill(skills.FindSkillId("blow"), 1);
            machine.Seconds(0.5f);
            for (int i = 0; i < 8; ++i) {
                if (machine.Is(2)) machine.Cast("blow", dummy);
                machine.Seconds(1);
            }
            // The blow has no damage in its record, so the dummy's loss comes from the answers
            // alone. Each machine checks its own dummy.
            EXPECT_EQ(1000 - dummy.GetCurrentLife(), 100 * answers);
        });
    }
}

// In every frame there is cause for it.
TEST(GuestSkills, WhatAnswersEveryFrameIsCastOnceForEachCooldown) {
    // The trigger holds from the moment the life is low and isn't cleared again, so only the
    // cooldown limits the number of casts.
    NetworkGame game{.numClients = 2, .dedicated = true, .placements = Place("dummy", 1, 21, 12)};
    game.records = {{"guestskills", {{"skillName1", "stance"}, {"skillLevel1", "1"}}},
                    {"stance",
                     {{"Class", "Skill_BuffSelfToggled"},
                      {"skillMaxLevel", 1},
                      {"autoCastSkill", "answer"},
                      {"autoCastController", "pain"}}},
                    {"answer",
                     {{"Class", "Skill_AttackRadius"},
                      {"skillMaxLevel", 1},
                      {"skillCooldownTime", 1},
                      {"skillTargetRadius", 8},
                      {"offensiveFireMin", 100}}},
                    {"pain", {{"triggerType", "LowHealth"}, {"triggerParam", 50}, {"targetType", "Self"}}}};
    RunMachines(game, [](Machine& machine) {
        Player& player = machine.PlayerOfHost(2);
        const Monster& dummy = machine.Find<Monster>("dummy");
        if (machine.Is(2)) machine.Cast("stance", player);
        machine.Seconds(1);
        // Taken on every machine directly, not only by the guest's. Of 200 life 50 remain, which
        // sets off "pain" on all of them at about the same time.
        player.SubtractLife(150, {}, /*force=*/true, /*mayGib=*/false);
        // With a cooldown of one second the answer comes at 0, 1, 2, 3 and 4 seconds, five times
        // in all. Stopping at 4.5 keeps half a second of distance from the fifth and from a sixth.
        machine.Seconds(4.5f);
        EXPECT_EQ(1000 - dummy.GetCurrentLife(), 100 * 5);
    });
}

TEST(GuestSkills, ADebuffCallsForWhatAnItemCasts) {
    // Neither "curse" nor "doom" does any damage. Whatever life the dummy loses is therefore the
    // work of "burn", which the ring casts when a debuff is cast.
    NetworkGame game{.numClients = 2, .dedicated = true, .placements = Place("dummy", 1, 21, 12)};
    game.records = {{"guestskills", {{"skillName1", "curse"}, {"skillLevel1", "1"}}},
                    {"curse",
                     {{"Class", "Skill_AttackBuff"},
                      {"skillMaxLevel", 1},
                      {"distanceProfile", "Maximum"},
                      {"buffSkillName", "doom"}}},
                    {"doom", {{"Class", "SkillBuff_Debuf"}, {"skillMaxLevel", 1}, {"skillActiveDuration", 2}}},
                    {"burn", {{"Class", "Skill_AttackSpell"}, {"skillMaxLevel", 1}, {"offensiveFireMin", 100}}},
                    {"malice", {{"triggerType", "CastDebuf"}, {"targetType", "Enemy"}}},
                    {"hexring",
                     {{"Class", "ArmorJewelry_Ring"},
                      {"itemSkillName", "burn"},
                      {"itemSkillLevelEq", "1"},
                      {"itemSkillAutoController", "malice"}}}};
    game.setUpPlayer = [](Machine& machine, Player& player) {
        if (machine.Is(2)) Give(player, "hexring");
    };
    RunMachines(game, [](Machine& machine) {
        const Monster& dummy = machine.Find<Monster>("dummy");
        machine.Seconds(0.5f);
        // The second curse comes after one second, while the first, which lasts 2, is still in
        // force. Renewing a debuff has to set off the ring as well: 100 are gone after the first
        // cast and 200 after the second.
        for (int cast = 1; cast <= 2; ++cast) {
            if (machine.Is(2)) machine.Cast("curse", dummy);
            machine.Seconds(1);
            EXPECT_EQ(1000 - dummy.GetCurrentLife(), 100 * cast);
        }
    });
}

// He shoots with one skill and then with another, before the first arrow arrives. Both draw the same strike. The third
// machine comes when the first arrow is under way.
TEST(GuestSkills, AnArrowKeepsTheSkillThatShotIt) {
    // Either order finds another mistake. If an arrow took the skill in use when it lands, weak
    // before strong would burn twice and leave 800, and strong before weak would leave 1000. Only
    // an arrow that keeps its own skill gives 900 both times.
    for (const bool strongFirst : {false, true}) {
        NetworkGame game{
            .numClients = 3, .numLateClients = 1, .dedicated = true, .placements = Place("dummy", 1, 31, 12)};
        // The hero gets a record of his own here, because he needs animations for a bow. Both
        // skills use the same one, so the strike can't tell which of them was meant.
        game.records = {
            {"hero",
             {{"Class", "Player"},
              {"characterLife", 200},
              {"levelFileName", "levels"},
              {"combatManagerRecord", "combat"},
              {"actorRadius", 0.5},
              {"actorHeight", 2},
              {"myFaction", "player"},
              {"factionBeasts", -8000},
              {"skillTree1", "guestskills"},
              {"ranged2hAttackIdleAnimation1", "plain.anm"},
              {"ranged2hAttackAnimation1", "strike.anm"}}},
            {"guestskills",
             {{"skillName1", "weak"}, {"skillLevel1", "1"}, {"skillName2", "strong"}, {"skillLevel2", "1"}}},
            {"weak", {{"Class", "Skill_WeaponPool_BasicAttack"}, {"skillMaxLevel", 1}}},
            {"strong", {{"Class", "Skill_WeaponPool_BasicAttack"}, {"skillMaxLevel", 1}, {"offensiveFireMin", 100}}},
            {"bow", {{"Class", "WeaponHunting_Ranged2h"}, {"bitmap", "icon.tex"}, {"basicProjectileName", "arrow"}}},
            {"arrow",
             {{"Class", "ProjectileArrowLike"},
              {"actorRadius", 0.1},
              {"actorHeight", 0.1},
              {"projectileVelocity", 5},
              {"projectileDistance", 30}}}};
        game.setUpPlayer = [](Machine& machine, Player& player) {
            if (machine.Is(2)) Give(player, "bow");
        };
        RunMachines(game, [strongFirst](Machine& machine) {
            machine.Seconds(0.5f);
            if (machine.Is(2)) machine.Cast(strongFirst ? "strong" : "weak", machine.Find<Monster>("dummy"));
            // Long enough for the arrow to leave the bow and too short for it to arrive. The
            // velocity of 5 and the place of the dummy have to be kept in line with this wait.
            machine.Seconds(0.4f);
            machine.Admit(4);
            const Monster& dummy = machine.Find<Monster>("dummy");
            // Checks the premise of the test: if the first arrow had already landed, the second
            // cast could no longer confuse it.
            EXPECT_EQ(dummy.GetCurrentLife(), 1000);
            if (machine.Is(2)) machine.Cast(strongFirst ? "weak" : "strong", dummy);
            // Both arrows have landed after this. Exactly one of them burns for 100.
            machine.Seconds(4);
            EXPECT_EQ(dummy.GetCurrentLife(), 900);
        });
    }
}

// --- What grows ------------------------------------------------------------------------------------------------------

TEST(GuestSkills, ChargesCountForTheBlowThatGainsThem) {
    // The damage of 30 is multiplied by 100, 200 and 300 percent, which gives 30, 60 and 90. The
    // first blow already counts as the first charge. Counting a charge only for the next blow
    // would give other sums.
    NetworkGame game{.numClients = 2, .dedicated = true, .placements = Place("dummy", 1, 22, 12)};
    game.records = MakeRecords({"Skill_WeaponPool_ChargedScaling", ""});
    RunMachines(game, [](Machine& machine) {
        for (int i = 0; i < 3; ++i) {
            if (machine.Is(2)) machine.Cast("cast", machine.Find<Monster>("dummy"));
            // A charge lasts for 10 seconds according to MakeSkill, so none is lost between blows
            // that are one second apart.
            machine.Seconds(1);
        }
        EXPECT_EQ(machine.Find<Monster>("dummy").GetCurrentLife(), 1000 - 30 - 60 - 90);
    });
}

// The clients know a beam.
NetworkGame MakeBeamGame(const std::string& placements, Entries gaze) {
    // The table is taken by value and completed here. Callers pass only what is special to their
    // beam and must not repeat a key of the common part.
    NetworkGame game{.numClients = 2, .placements = placements};
    const Entries common = {{"Class", "Skill_AttackSpellBeam"},
                            {"skillMaxLevel", 1},
                            {"beamName", "ray"},
                            {"distanceProfile", "Maximum"},
                            {"travelSpeed", 50}};
    gaze.insert(gaze.end(), common.begin(), common.end());
    game.records = {{"guestskills", {{"skillName1", "gaze"}, {"skillLevel1", "1"}}},
                    {"ray", {{"Class", "LineEffect2"}}},
                    {"gaze", LoadTable(gaze)}};
    return game;
}

TEST(GuestSkills, ABeamEndsForEverybodyWhenItsManaIsSpent) {
    // The duration of 10 is chosen long, so that the beam ends because the mana is gone: 100 are
    // soon spent at 20 a time.
    const NetworkGame game = MakeBeamGame(Place("dummy", 1, 22, 12), {{"skillManaCost", 20}, {"duration", 10}});
    RunMachines(game, [](Machine& machine) {
        if (machine.Is(2)) machine.Cast("gaze", machine.Find<Monster>("dummy"));
        machine.Frames(20);
        // Exactly one, also on the machine of the caster. Drawing the beam both for his own cast
        // and for a message about it would give two.
        EXPECT_EQ(CountObjects("ray"), 1);
        machine.Frames(50);
        EXPECT_EQ(CountObjects("ray"), 0);
        // It isn't enough that the beam has vanished. A caster who stayed in his action on another
        // machine would stand there as if he were still casting.
        EXPECT_EQ(machine.PlayerOfHost(2).GetActionState(), ActionState::Idle);
    });
}

TEST(GuestSkills, ABeamThatIsTurnedLateReachesItsNewFoeOnEveryMachine) {
    const NetworkGame game =
        MakeBeamGame(Place("dummy", 1, 23, 12) + Place("dummy", 1, 17, 12), {{"duration", 1}, {"offensiveFireMin", 1}});
    RunMachines(game, [](Machine& machine) {
        const std::vector<Monster*> dummies = machine.FindAll<Monster>("dummy");
        // Stops this machine's test here if a dummy is lacking, as the indices below would be out
        // of range.
        ASSERT_THAT(dummies, SizeIs(2));
        const Player& caster = machine.PlayerOfHost(2);
        // The first four values turn the beam during the first clip, up to two frames before its
        // end. With 30 and 45 it turns during the clip that follows.
        for (const int turnsAt : {10, 16, 20, 23, 30, 45}) {  // the first clip lasts 25 frames, as do those that follow
            if (machine.Is(2)) machine.Cast("gaze", *dummies[0]);
            machine.Frames(turnsAt);
            if (machine.Is(2)) machine.Cast("gaze", *dummies[1]);
            machine.Frames(30);
            const Vec3 direction = World::GetDirection(caster.GetCoords(), dummies[1]->GetCoords());
            // 0.99 is the cosine of about 8 degrees, so he has to face the new foe almost exactly.
            EXPECT_GT(direction.Dot(caster.GetCoords().GetForward()), 0.99f) << turnsAt;
            // The life is taken after the turn and compared 15 frames later. A beam that only
            // points at the second dummy but still harms the first would fail here.
            const float life = dummies[1]->GetCurrentLife();
            machine.Frames(15);
            EXPECT_LT(dummies[1]->GetCurrentLife(), life) << turnsAt;
            // Gives the beam time to end, so that the machines compare a life which no longer
            // changes and the next round starts from rest.
            machine.Seconds(2);
            for (const Monster* dummy : dummies) machine.Agree("life", dummy->GetCurrentLife());
        }
    });
}

TEST(GuestSkills, EverybodySeesWhoWalksWithHisBeamWhicheverHeHoldsFirst) {
    const NetworkGame game = MakeBeamGame(Place("dummy", 1, 23, 12), {{"duration", 1}, {"canUseWhileMoving", true}});
    RunMachines(game, [](Machine& machine) {
        const Monster& dummy = machine.Find<Monster>("dummy");
        Player& caster = machine.PlayerOfHost(2);
        // Each machine makes the option, but only the guest's puts it into the slot for the
        // secondary button. It must live as long as the slot is used below, hence its place
        // outside the loops.
        HotSlotOptionSkill gaze(caster.GetSkillManager().FindSkillId("gaze"));
        gaze.SetPlayer(&caster);
        if (machine.Is(2)) caster.GetPlayerHotSlotCtrl().SetSecondarySlot(&gaze);

        // Plays one frame of a player's input. The button and the stick each count as held from
        // their own frame on, and "way" is how far ahead the stick points along z.
        const auto hold = [&](int frame, int buttonAt, int stickAt, float way) {
            ControllerPlayer& mind = machine.GetController();
            unsigned targetId = dummy.GetObjectId();
            mind.SetCombatEnemy(targetId);
            // The first frame of the button is a press and all later ones are repetitions. At the
            // end the flag is cleared again, so it doesn't leak into what the controller does
            // next.
            mind.SetCommandRepeated(frame > buttonAt);
            if (frame >= buttonAt)
                mind.HandleActionFromMouse(false, /*primary=*/false, false, false, dummy.GetCoords(), targetId);
            // The goal is set anew from his present position in each frame. It always stays 4
            // ahead, so he never arrives while the stick is held.
            WorldVec3 ahead = caster.GetCoords();
            ahead.Translate({0, 0, way});
            if (frame >= stickAt) mind.HandleActionFromJoystick(ahead, /*standStill=*/false);
            mind.SetCommandRepeated(false);
        };
        for (const bool isStickFirst : {false, true}) {
            // Whichever comes second starts at frame 30: the button at 0 and the stick at 30, or
            // the other way round.
            const int buttonAt = isStickFirst ? 30 : 0, stickAt = 30 - buttonAt;
            for (int frame = 0; frame < 75; ++frame) {
                // The second round leads back the way that the first one went.
                if (machine.Is(2)) hold(frame, buttonAt, stickAt, isStickFirst ? -4.0f : 4.0f);
                machine.Frame();
            }
            // At the end both have been held together for 45 frames. The caster has to walk and
            // have one beam on every machine, not just on his own.
            EXPECT_TRUE(caster.IsMoving()) << isStickFirst;
            EXPECT_EQ(CountObjects("ray"), 1) << isStickFirst;
            // Everything must have ended before the second round, or its beam could be taken for a
            // remnant of the first.
            machine.Seconds(3);
        }
    });
}

TEST(GuestSkills, LightningThatIsCalledRollsTheSameDamageEverywhere) {
    NetworkGame game{.numClients = 2, .dedicated = true, .placements = Place("dummy", 1, 23, 12)};
    game.records = {{"guestskills", {{"skillName1", "storm"}, {"skillLevel1", "1"}}},
                    {"storm",
                     {{"Class", "Skill_BuffAttackRadiusLightning"},
                      {"skillMaxLevel", 1},
                      {"skillActiveDuration", 3},
                      {"skillTargetRadius", 8},
                      {"skillTargetNumber", 3},
                      {"offensiveFireMin", 10},
                      {"offensiveFireMax", 90}}}};
    // Each stroke burns for something between 10 and 90. Machines that rolled for themselves would
    // hardly ever arrive at the same sum.
    RunMachines(game, [](Machine& machine) {
        const Monster& dummy = machine.Find<Monster>("dummy");
        if (machine.Is(2)) machine.Cast("storm", dummy);
        machine.Seconds(4);
        // Makes sure that lightning has struck at all, as untouched dummies would agree too.
        EXPECT_LT(dummy.GetCurrentLife(), 1000);
        machine.Agree("life", dummy.GetCurrentLife());
    });
}

// Lightning falls in every frame, also on those of whom the guest hasn't been told yet.
TEST(GuestSkills, LightningOnWhoHasJustComeStrikesHimEverywhere) {
    NetworkGame game{.placements = Place("dummy", 1, 23, 12)};
    game.records = {{"guestskills", {{"skillName1", "storm"}, {"skillLevel1", "1"}}},
                    {"storm",
                     {{"Class", "Skill_BuffAttackRadiusLightning"},
                      {"skillMaxLevel", 1},
                      {"skillActiveDuration", 3},
                      {"skillTargetInterval", 0.05},
                      {"skillTargetRadius", 8},
                      {"skillTargetNumber", 30},
                      {"lightningName", "flash"},
                      {"offensiveFireMin", 10}}},
                    {"flash", {{"Class", "Lightning2"}, {"numberOfBolts", 1}}}};
    RunMachines(game, [](Machine& machine) {
        // Here the server's own player casts, so the server is always ahead of the guest.
        if (machine.IsServer()) machine.Cast("storm", machine.Find<Monster>("dummy"));
        machine.Seconds(1);
        for (int i = 0; i < 20; ++i) {
            if (machine.IsServer()) {
                // The monsters are created on the server alone, one in each of 20 frames and
                // within reach of the storm. The guest learns of each by message, and lightning
                // may already have struck it by then.
                gEngine->GetWorld()->AddEntity(ObjectManager::CreateObjectFromFile<Monster>("dummy"),
                                               WorldCoords(machine.At(1, 21, 11)), true);
            }
            machine.Frame();
        }
        // The storm lasts 3 seconds from its cast and is over after this wait.
        machine.Seconds(3);
        // The id is part of the label, so each monster is compared with itself, in whatever order
        // a machine lists them.
        for (const Monster* dummy : machine.FindAll<Monster>("dummy"))
            machine.Agree("life of " + std::to_string(dummy->GetObjectId()), dummy->GetCurrentLife());
    });
}

TEST(GuestSkills, ADevotionSkillsNewLevelIsKnownEverywhere) {
    NetworkGame game{.numClients = 2, .dedicated = true};
    game.records = {
        {"guestskills", {{"skillName1", "gift"}, {"skillLevel1", "1"}}},
        {"gift", {{"Class", "Skill_AttackSpell"}, {"skillMaxLevel", 5}, {"skillExperienceLevels", {100, 300, 900}}}}};
    // Runs on all machines without asking for a number: each one needs to know that the gift
    // belongs to "strike".
    game.setUpPlayer = [](Machine&, Player& player) {
        const SkillManager& skills = player.GetSkillManager();
        ObjectManager::GetObject<Skill>(skills.FindSkillId("gift"))->SetDevotionParent(skills.FindSkillId("strike"));
    };
    RunMachines(game, [](Machine& machine) {
        const SkillManager& skills = machine.PlayerOfHost(2).GetSkillManager();
        // Only the guest's machine gets the experience, so the others must be told of the new
        // level.
        if (machine.Is(2)) machine.GetPlayer().ReceiveExperience(400, ExperienceSource::Other, /*exact=*/true);
        machine.Seconds(1);
        const unsigned level = ObjectManager::GetObject<Skill>(skills.FindSkillId("gift"))->GetCurrentLevel();
        // The exact level isn't demanded, only that it has risen from 1. Otherwise machines that
        // had all ignored the experience would agree.
        EXPECT_GT(level, 1u);
        machine.Agree("level", level);
    });
}

TEST(GuestSkills, AGestureWithTwoRingsCostsOnceEverywhere) {
    NetworkGame game{.dedicated = true};
    // The animation calls "RightHandHit" at frames 4 and 9, so the skill is set off twice in one
    // gesture. Paying each time would leave 80 of 100 mana instead of 90.
    game.records = {{"strike.anm",
                     {{"length", 15}, {"callbackNames", {"RightHandHit", "RightHandHit"}}, {"callbackFrames", {4, 9}}}},
                    {"guestskills", {{"skillName1", "rings"}, {"skillLevel1", "1"}}},
                    {"rings", {{"Class", "Skill_AttackRadius"}, {"skillMaxLevel", 1}, {"skillManaCost", 10}}}};
    RunMachines(game, [](Machine& machine) {
        if (machine.Is(2)) {
            Player& player = machine.GetPlayer();
            const SkillManager& skills = player.GetSkillManager();
            // The action names the skill by its reference number and not by the id of the object.
            const unsigned reference = skills.GetSkillReferenceNumber(skills.FindSkillId("rings"));
            machine.GetController().HandleAction(
                new AttackAction(player.GetObjectId(), 0, player.GetCoords(), reference, 1, {}));
        }
        machine.Seconds(2);
        EXPECT_EQ(machine.PlayerOfHost(2).GetCurrentMana(), 90);
    });
}

// Each machine rolls for itself whether a cast is free, but the server decides about what the guest's items cast.
TEST(GuestSkills, TheServerLearnsHowMuchManaAGuestHasLeft) {
    NetworkGame game{.placements = Place("dummy", 1, 21, 12)};
    game.records = {{"guestskills", {{"skillName1", "thrift"}, {"skillLevel1", "1"}}},
                    {"thrift",
                     {{"Class", "Skill_Passive"},
                      {"skillMaxLevel", 1},
                      {"skillManaCostReduction", 100},
                      {"skillManaCostReductionChance", 50}}}};
    // The reduction is complete but comes only half of the time, so each of the eight strikes is
    // either free or paid in full. If every machine trusted its own rolls, the mana would soon
    // differ.
    RunMachines(game, [](Machine& machine) {
        for (int i = 0; i < 8; ++i) {
            if (machine.Is(2)) machine.Cast("strike", machine.Find<Monster>("dummy"));
            machine.Seconds(1);
        }
        machine.Seconds(1);
        machine.Agree("mana", machine.PlayerOfHost(2).GetCurrentMana());
    });
}

// Also when he has gained a level by himself, which the server learns from his heartbeat. A quest may give the ring
// along with the level.
TEST(GuestSkills, WhoHasLostNothingIsFullEverywhereWhenHisLimitsRise) {
    // First the ring alone; then a level and, two seconds later, the ring; then both in the same
    // frame.
    const struct {
        unsigned experience;
        float pause;
    } cases[] = {{0, 2}, {4500, 2}, {4500, 0}};
    for (const auto& [experience, pause] : cases) {
        RunMachines(NetworkGame{}, [=](Machine& machine) {
            machine.Frames(30);  // the next heartbeat leaves before the ring is on
            if (machine.Is(2))
                machine.GetPlayer().ReceiveExperience(experience, ExperienceSource::Other, /*exact=*/true);
            machine.Seconds(pause);
            if (machine.Is(2)) Give(machine.GetPlayer(), "ring");
            machine.Seconds(2);
            const Player& player = machine.PlayerOfHost(2);
            // Shows that the ring has taken effect, for the hero starts with a limit of 200.
            // Without it the next check would hold simply because nothing had changed.
            EXPECT_GT(player.GetLifeLimit(), 240);
            // Raising the limit and leaving the life where it was would make him look wounded on
            // some machines.
            EXPECT_EQ(player.GetCurrentLife(), player.GetLifeLimit());
        });
    }
}

// Those who come later know which are left.
TEST(GuestSkills, NobodyChangesPlacesWithATotem) {
    const NetworkGame game{.placements = Place("totem", 1, 24, 12),
                           .records = {{"roots", {{"Class", "ControllerTotem"}}},
                                       {"totem",
                                        {{"Class", "Monster"},
                                         {"controller", "roots"},
                                         {"characterLife", 1000},
                                         {"myFaction", "beasts"},
                                         {"factionPlayer", -8000}}},
                                       {"cast", MakeSkill("Skill_AttackSpellTeleport", 30, 10)},
                                       {"guestskills", {{"skillName1", "cast"}, {"skillLevel1", "1"}}}}};
    RunMachines(game, [](Machine& machine) {
        const Player& guest = machine.PlayerOfHost(2);
        // A copy of the place where he stood before the cast.
        const WorldVec3 start = guest.GetCoords();
        if (machine.Is(2)) machine.Cast("cast", machine.Find<Monster>("totem"));
        machine.Seconds(2);
        // He must have paid for the skill. Otherwise a cast that was refused would pass as one
        // that left him in his place.
        EXPECT_LT(guest.GetCurrentMana(), guest.GetManaLimit()) << "it strikes";
        EXPECT_LT(GetDistance(guest, start), 1);
    });
}

TEST(GuestSkills, EveryMachineSeizesTheSameRock) {
    const struct { float x, z; } places[] = {{22, 16}, {24, 18}, {18, 15}, {21, 20}};
    // One server and three clients make four machines, and the last seat belongs to the one that
    // comes late.
    constexpr int kLateSeat = 4;
    NetworkGame game{.numClients = 3, .numLateClients = 1, .dedicated = true, .placements = Place("dummy", 1, 26, 12)};
    // Four rocks for three throws, so there is a choice to disagree about each time, even at the
    // last throw. The list is used again below to look for them.
    for (const auto& place : places) game.placements += Place("rock", 1, place.x, place.z);
    game.records = {
        {"strike.anm", {{"length", 25}, {"callbackNames", {"Swipe", "RightHandHit"}}, {"callbackFrames", {4, 20}}}},
        {"guestskills", {{"skillName1", "seizure"}, {"skillLevel1", "1"}}},
        {"seizure", {{"Class", "Skill_AttackTelekinesis"}, {"skillMaxLevel", 1}, {"distanceProfile", "Maximum"}}},
        {"dust", {{"Class", "FxPak"}}},
        {"rock", {{"Class", "ProjectileTelekinesis"}, {"projectileVelocity", 15}, {"explosionEffect", "dust"}}}};
    RunMachines(game, [&](Machine& machine) {
        for (int i = 0; i < 3; ++i) {
            if (machine.Is(2)) machine.Cast("seizure", machine.Find<Monster>("dummy"));
            machine.Seconds(2);
            // After the second throw the late machine joins. It has to learn which rocks are gone,
            // and takes part in the third throw like the others.
            if (i == 1) {
                machine.Admit(kLateSeat);
                machine.Seconds(1);
            }
            // After the first throw the late machine isn't in the game yet and has nothing to
            // compare. After the second it has just been admitted above.
            if (i == 0 && machine.Is(kLateSeat)) continue;
            std::string left;
            for (const auto& place : places) {
                // A rock counts if it is within 1 of where it was put. One that flies or has been
                // thrown is no longer there.
                const auto liesThere = [&](const Actor* rock) {
                    return GetDistance(*rock, machine.At(1, place.x, place.z)) < 1;
                };
                // One word for each place, in the order of the list. If only the second rock were
                // gone, the text would be "rock - rock rock ".
                left += std::ranges::any_of(machine.FindAll<Actor>("rock"), liesThere) ? "rock " : "- ";
            }
            machine.Agree("rocks after throw " + std::to_string(i), left);
        }
    });
}

// --- Summoning -------------------------------------------------------------------------------------------------------

TEST(GuestSkills, ASummoningOutlivesTheMonsterUnderTheMouse) {
    // The guest aims at a dummy that the other machines kill in the same moment. His action
    // reaches them with the id of a monster that is already dead, and the pet must come all the
    // same.
    RunMachines({.dedicated = true, .placements = Place("dummy", 1, 25, 12)}, [](Machine& machine) {
        Monster& dummy = machine.Find<Monster>("dummy");
        // The guest's machine doesn't kill the dummy itself, so for him the target is alive when
        // he casts.
        if (machine.Is(2)) {
            unsigned targetId = dummy.GetObjectId();
            const unsigned skillId = machine.GetPlayer().GetSkillManager().FindSkillId("summon");
            AttackAction* action =
                new AttackAction(machine.GetPlayer().GetObjectId(), targetId, dummy.GetCoords(),
                                 machine.GetPlayer().GetSkillManager().GetSkillReferenceNumber(skillId), 1, {});
            machine.GetController().HandleAction(action);
        } else {
            dummy.SubtractLife(1000, {}, false, false);
        }
        machine.Seconds(2);
        // The cost of 10 is paid exactly once everywhere, and the one hound below belongs to it.
        EXPECT_EQ(machine.PlayerOfHost(2).GetCurrentMana(), 90);
        EXPECT_THAT(machine.FindAll<Monster>("hound"), SizeIs(1));
    });
}

TEST(GuestSkills, APetComesAlthoughTheServerHearsOfItsSummoningLate) {
    for (const bool dedicated : {false, true}) {
        RunMachines({.dedicated = dedicated, .placements = Place("dummy", 1, 22, 12)}, [](Machine& machine) {
            // Eight frames in which the server's clock advances by 1 each and that of the others
            // by 200: 8 against 1600 in all. The guest's commands pile up at the server, which
            // meets them almost at once.
            const auto framesOfSlowServer = [&] {
                for (int i = 0; i < 8; ++i) machine.Frame(machine.IsServer() ? 1 : 200);
            };
            // An attack, then the summoning, then a walk. The server may still be busy with the
            // attack when the summoning arrives, and the walk follows before it has caught up.
            // None of this may swallow the pet.
            if (machine.Is(2)) machine.Click(machine.Find<Monster>("dummy"));
            framesOfSlowServer();
            if (machine.Is(2)) machine.Cast("summon", machine.GetPlayer());
            framesOfSlowServer();
            if (machine.Is(2)) machine.Click(machine.At(1, 30, 20));
            machine.Seconds(3);
            EXPECT_THAT(machine.FindAll<Monster>("hound"), SizeIs(1));
        });
    }
}

// The modifier has one level of its own and two of the ring.
TEST(GuestSkills, EveryMachineKnowsHowFarAPetsSkillIsRaised) {
    NetworkGame game{.numClients = 3, .numLateClients = 1};
    // The cub has "hide" at level 0, so its life depends on the modifier alone. Level 3 of "hide"
    // gives 30, and with the cub's own 100 this makes 130. The ultimate level of 9 leaves room for
    // the ring beyond the maximum of 1.
    game.records = {
        {"guestskills", {{"skillName1", "pack"}, {"skillLevel1", "1"}, {"skillName2", "hardy"}, {"skillLevel2", "1"}}},
        {"pack", {{"Class", "Skill_SpawnPet"}, {"skillMaxLevel", 1}, {"spawnObjects", "cub"}, {"petLimit", 1}}},
        {"hardy",
         {{"Class", "SkillSecondary_PetModifier"},
          {"skillMaxLevel", 1},
          {"skillUltimateLevel", 9},
          {"petSkillName", "hide"}}},
        {"hide", {{"Class", "Skill_Passive"}, {"skillMaxLevel", 9}, {"characterLife", {10, 20, 30}}}},
        {"cub",
         {{"Class", "Pet"},
          {"controller", "idle"},
          {"characterLife", 100},
          {"skillName1", "hide"},
          {"skillLevel1", "0"}}},
        {"teachingring", {{"Class", "ArmorJewelry_Ring"}, {"bitmap", "icon.tex"}, {"augmentAllLevel", 2}}}};
    // Once the master is the player of the server and once a guest, since word of the pet's skill
    // takes a different way.
    for (const int seat : {1, 2}) {
        game.setUpPlayer = [=](Machine& machine, Player& player) {
            if (machine.Is(seat)) Give(player, "teachingring");
        };
        RunMachines(game, [=](Machine& machine) {
            if (machine.Is(seat)) machine.Cast("pack", machine.GetPlayer());
            machine.Seconds(1);
            // The fourth machine has seen neither the ring being put on nor the summoning, and
            // must still find 130.
            machine.Admit(4);
            machine.Seconds(1);
            EXPECT_EQ(machine.Find<Monster>("cub").GetLifeLimit(), 130);
        });
    }
}

TEST(GuestSkills, ASummoningIsHeardOnceOnEveryMachine) {
    NetworkGame game{.numClients = 2};
    game.records = {{"guestskills", {{"skillName1", "pack"}, {"skillLevel1", "1"}}},
                    {"howl", {{"Class", "SoundPak"}}},
                    {"pack",
                     {{"Class", "Skill_SpawnPet"},
                      {"skillMaxLevel", 1},
                      {"spawnObjects", "hound"},
                      {"petLimit", 2},
                      {"petBurstSpawn", 2},
                      {"skillHitSound", "howl"}}}};
    RunMachines(game, [](Machine& machine) {
        // Cues are recorded from before the cast on, so one that is played in the very first frame
        // is counted.
        gEngine->RecordCues(true);
        if (machine.Is(2)) machine.Cast("pack", machine.GetPlayer());
        std::ptrdiff_t numHeard = 0;
        for (int frame = 0; frame < 50; ++frame) {
            machine.Frame();
            // Summed over all frames. A sound that comes once for the cast and again with a
            // message would be found in two different frames and give 2.
            numHeard += std::ranges::count(gEngine->GetCues(), "howl", &Cue::name);
        }
        EXPECT_EQ(numHeard, 1);
        // Two pets come from the one cast, so the sound must belong to the summoning and not to
        // each pet.
        EXPECT_THAT(machine.FindAll<Monster>("hound"), SizeIs(2));
    });
}

TEST(GuestSkills, NoGhostIsLeftOfWhatDiesAtOnce) {
    for (const Cast& cast : {Cast{"Skill_DefensiveWall", ""}, Cast{"SkillSecondary_PetSpawn", "Skill_BuffRadius"}}) {
        NetworkGame game{.numClients = 2, .dedicated = true, .placements = Place("dummy", 1, 23, 12)};
        game.records = MakeRecords(cast);
        RunMachines(game, [](Machine& machine) {
            if (machine.Is(2)) machine.Cast("cast", machine.Find<Monster>("dummy"));
            // The largest number of hounds that this machine has seen at one time.
            size_t most = 0;
            for (int frame = 0; frame < 150; ++frame) {
                machine.Frame();
                const std::vector<Monster*> hounds = machine.FindAll<Monster>("hound");
                most = std::max(most, hounds.size());
                // Only the server kills, and does so in every frame. A hound may thus be dead
                // before the others have finished creating it.
                if (!machine.IsServer()) continue;
                for (Monster* hound : hounds) hound->SubtractLife(1000, {}, false, false);
            }
            // Asked of the server alone: a client may rightly never have seen a pet that died so
            // soon. Without this check a skill that summons nothing would pass.
            if (machine.IsServer()) EXPECT_GT(most, 0u);
            // A body may still lie there, but nothing may live on that the server has killed.
            for (const Monster* hound : machine.FindAll<Monster>("hound")) EXPECT_FALSE(hound->IsAlive());
        });
    }
}

// The master teleports while his pet fights, and his machine gives up the old level at once.
TEST(GuestSkills, APetThatIsOutOfSightIsReleasedOnlyByItsDeath) {
    for (const bool dies : {false, true}) {
        const std::string foe = Place("dummy", 1, 24, 12);
        RunMachines({.numClients = 1, .dedicated = true, .placements = foe}, [dies](Machine& machine) {
            const Player& master = machine.PlayerOfHost(2);
            if (machine.Is(2)) machine.Cast("summon", master);
            machine.Seconds(2);
            // The id is kept and the pet looked up anew in each frame, because the object can
            // disappear from a machine when its level is unloaded.
            const unsigned houndId = machine.Find<Monster>("hound").GetObjectId();
            if (machine.Is(2)) {
                machine.Cast("records/skills/default/defaultpetattack.dbr", machine.Find<Monster>("dummy"));
                gGameEngine->InitiatePlayerTeleport(kIsleX, 0, 30, TeleportEffect{}, false);
            }
            for (int frame = 0; frame < 400; ++frame) {
                machine.Frame();
                // Levels are unloaded only once the master has arrived in region 9, where the
                // teleport leads.
                if (master.GetRegion()->GetId() == 9) UnloadFarLevels(machine);
                auto* hound = ObjectManager::GetObject<Monster>(houndId);
                // The pointer is tested first, as the hound may no longer exist here. Out of sight
                // means that the master is in region 9 and the hound still in region 1.
                const bool isOutOfSight = hound && master.GetRegion()->GetId() == 9 && hound->GetRegion()->GetId() == 1;
                // The server strikes at every tenth frame, and only after the two have been
                // separated, so the death always happens where the master's machine can't see it.
                if (dies && machine.IsServer() && isOutOfSight && frame % 10 == 9)
                    hound->SubtractLife(1000, {}, false, false);
            }
            machine.ClearLogs();  // the pets' attack has no animation, and says so
            const std::vector<PetPen::Entry>& pets = master.GetPetPen().GetPets();
            // The entry stays in the pen in both cases. What its pet's death changes is the mark
            // of release; losing sight of the pet must change neither.
            ASSERT_THAT(pets, SizeIs(1));
            EXPECT_EQ(pets.front().petId, houndId);
            EXPECT_EQ(pets.front().released, dies);
        });
    }
}

TEST(GuestSkills, AReleasedQuestPetIsFreeOnEveryMachine) {
    // The release is ordered once by the server and once by the guest, and has to reach the others
    // either way.
    for (const int releaser : {1, 2}) {
        NetworkGame game{.numClients = 2, .dedicated = true, .placements = Place("dummy", 1, 30, 12)};
        game.records = MakeRecords({"Skill_SpawnQuestPet", ""});
        RunMachines(game, [releaser](Machine& machine) {
            const Player& master = machine.PlayerOfHost(2);
            if (machine.Is(2)) machine.Cast("cast", machine.Find<Monster>("dummy"));
            machine.Seconds(1);
            // Makes sure that the pet is bound to him on every machine first, as a pet without a
            // leader would pass the check after the release.
            EXPECT_EQ(machine.Find<Monster>("hound").GetLeader(), master.GetObjectId());
            if (machine.Is(releaser)) {
                const unsigned skillId = master.GetSkillManager().FindSkillId("cast");
                master.GetQuestPetPen().ReleaseAllPetsOfOwner(skillId, PetPen_ReleaseType::KeepFaction);
            }
            machine.Seconds(1);
            EXPECT_EQ(machine.Find<Monster>("hound").GetLeader(), 0u);
            // The third machine is asked only for the leader, not for the pen of a player who
            // isn't its own.
            if (!machine.Is(3)) EXPECT_TRUE(master.GetQuestPetPen().GetPets().front().released);
            // The master dies after the release. A machine that still counted the pet as his would
            // let it die with him.
            if (machine.Is(2)) machine.GetPlayer().SubtractLife(1000, {}, false, false);
            machine.Seconds(1);
            EXPECT_TRUE(machine.Find<Monster>("hound").IsAlive())
                << "its former master's death is none of its business";
        });
    }
}

// --- What a latecomer sees -------------------------------------------------------------------------------------------

TEST(GuestSkills, WhoIsFirstSeenDuringABlinkIsVisibleAfterIt) {
    NetworkGame game{.numClients = 2, .numLateClients = 1, .dedicated = true, .placements = Place("dummy", 1, 60, 12)};
    game.records = {
        {"guestskills", {{"skillName1", "blink"}, {"skillLevel1", "1"}}},
        {"blink", {{"Class", "Skill_AttackWeaponBlink"}, {"skillMaxLevel", 1}, {"skillAllowsWarmUp", true}}}};
    RunMachines(game, [](Machine& machine) {
        // The dummy stands far off, at 60, so that the blink is still going on when the third
        // machine comes.
        if (machine.Is(2)) machine.Cast("blink", machine.Find<Monster>("dummy"));
        machine.Seconds(1);
        // Checks that the blink has made him invisible where it was seen from the start. The third
        // machine isn't in the game yet.
        if (!machine.Is(3)) EXPECT_FALSE(machine.PlayerOfHost(2).IsVisible());
        machine.Admit(3);
        machine.Seconds(9);
        EXPECT_TRUE(machine.PlayerOfHost(2).IsVisible());
    });
}

TEST(GuestSkills, ACharmEndsForWhoeverFirstSawTheMonsterCharmed) {
    NetworkGame game{.numClients = 2, .numLateClients = 1, .dedicated = true, .placements = Place("dummy", 1, 25, 12)};
    RunMachines(game, [](Machine& machine) {
        // Looks the monster up each time, since the late machine has none before it is admitted.
        const auto getDummy = [&]() -> Monster& { return machine.Find<Monster>("dummy"); };
        // Every machine in the game starts the charm itself, for 3 seconds. The late one is left
        // out and has to learn of it on joining.
        if (!machine.Is(3)) getDummy().JoinMe(GetPlayerIdOfHost(2), 3000, /*showBanner=*/true, false);
        machine.Seconds(1);
        machine.Admit(3);
        machine.Seconds(0.5f);
        EXPECT_EQ(getDummy().GetLeader(), GetPlayerIdOfHost(2));
        getDummy().JoinMe(GetPlayerIdOfHost(2), 9000, /*showBanner=*/true, false);  // ignored during a charm
        // Three more seconds take the first charm well past its end. Had the second one of 9
        // seconds been accepted, the leader would still be there.
        machine.Seconds(3);
        EXPECT_EQ(getDummy().GetLeader(), 0u);
        EXPECT_EQ(getDummy().GetFaction(), ObjectManager::GetObject<Monster>(getDummy().GetObjectId())->GetFaction());
        machine.Agree("faction", static_cast<int>(getDummy().GetFaction()));
    });
}

// His machine must refuse the second charmer as the others do.
TEST(GuestSkills, WhoComesDuringACharmSeesTheSameLeaderToItsEndWhoeverElseTriesToCharm) {
    NetworkGame game{.numClients = 3, .numLateClients = 1, .dedicated = true, .placements = Place("dummy", 1, 25, 12)};
    RunMachines(game, [](Machine& machine) {
        const auto getDummy = [&]() -> Monster& { return machine.Find<Monster>("dummy"); };
        if (!machine.Is(4)) getDummy().JoinMe(GetPlayerIdOfHost(2), 3000, /*showBanner=*/true, false);
        machine.Seconds(1);
        machine.Admit(4);
        machine.Seconds(0.5f);
        // Called on the late machine too. Only if it knows that a charm is going on can it turn
        // down the new one; otherwise it alone would see host 3 as leader.
        getDummy().JoinMe(GetPlayerIdOfHost(3), 9000, /*showBanner=*/true, false);
        EXPECT_EQ(getDummy().GetLeader(), GetPlayerIdOfHost(2));
        // The text shown for the monster must also say that it is charmed, on the late machine as
        // on the others.
        std::wstring race;
        getDummy().GetRaceText(race);
        EXPECT_EQ(race, L"tagMindcontrolledMonster");
        machine.Seconds(3);
        EXPECT_EQ(getDummy().GetLeader(), 0u);
        machine.Agree("faction", static_cast<int>(getDummy().GetFaction()));
    });
}

TEST(GuestSkills, WhoComesBackDuringACharmSeesItToItsEnd) {
    RunMachines({.numClients = 2, .placements = Place("dummy", 1, 25, 12)}, [](Machine& machine) {
        const auto getDummy = [&]() -> Monster& { return machine.Find<Monster>("dummy"); };
        Travel(machine, 3, kIsleX);
        // The third machine is away on the isle and misses the start. The charm of 6 seconds has
        // to be long enough for its way back.
        if (!machine.Is(3)) getDummy().JoinMe(GetPlayerIdOfHost(2), 6000, /*showBanner=*/true, false);
        Travel(machine, 3, kMarchesX);
        getDummy().JoinMe(GetPlayerIdOfHost(3), 9000, /*showBanner=*/true, false);  // ignored during a charm
        EXPECT_EQ(getDummy().GetLeader(), GetPlayerIdOfHost(2));
        EXPECT_TRUE(getDummy().IsCharmed());
        // Together with the journey this exceeds the 6 seconds, but not the 9 of the charm that
        // was turned down.
        machine.Seconds(4);
        EXPECT_EQ(getDummy().GetLeader(), 0u);
        machine.Agree("faction", static_cast<int>(getDummy().GetFaction()));
    });
}

// A charm that one machine alone has rolled, because the two saw the fight differently.
TEST(GuestSkills, ACharmThatTheServerDoesNotKnowEndsToo) {
    RunMachines({.dedicated = true, .placements = Place("dummy", 1, 25, 12)}, [](Machine& machine) {
        Monster& dummy = machine.Find<Monster>("dummy");
        // Nobody else knows of this charm, so no message will end it. The guest's machine has to
        // do so by its own clock.
        if (machine.Is(2)) dummy.JoinMe(gGameEngine->GetPlayerId(), 1000, /*showBanner=*/true, false);
        machine.Seconds(2);
        EXPECT_EQ(dummy.GetLeader(), 0u);
        machine.Agree("faction", static_cast<int>(dummy.GetFaction()));
    });
}

// The guest is ahead of the server by the way of a message.
TEST(GuestSkills, ACharmIsNotEndedByTheEndOfThePreviousOne) {
    RunMachines({.dedicated = true, .placements = Place("dummy", 1, 25, 12)}, [](Machine& machine) {
        Monster& dummy = machine.Find<Monster>("dummy");
        // The server starts 5 frames later, and the others make up for them at the end, so all
        // machines run for the same time. The charm therefore ends on the server while the guest
        // is already in the next one.
        if (machine.IsServer()) machine.Frames(5);
        dummy.JoinMe(GetPlayerIdOfHost(2), 1000, /*showBanner=*/true, false);
        // Just past the first charm's 1 second, so that the second begins before the server's word
        // of the end can have come.
        machine.Seconds(1.02f);
        EXPECT_EQ(dummy.GetLeader(), 0u);
        dummy.JoinMe(GetPlayerIdOfHost(2), 1000, /*showBanner=*/true, false);
        // In the middle of the second charm, after the late word has arrived. Taking it for the
        // end of this charm would already have set the leader to 0.
        machine.Seconds(0.5f);
        EXPECT_EQ(dummy.GetLeader(), GetPlayerIdOfHost(2));
        if (!machine.IsServer()) machine.Frames(5);
    });
}

TEST(GuestSkills, ACharmEndsForEverybodyWhenTheCharmerQuits) {
    RunMachines({.numClients = 2, .placements = Place("dummy", 1, 25, 12)}, [](Machine& machine) {
        Monster& dummy = machine.Find<Monster>("dummy");
        // The side is noted before the charm, since the monster must return to exactly this one.
        const FactionType side = dummy.GetFaction();
        // A minute is far longer than the test, so only the charmer's departure can end the charm.
        dummy.JoinMe(GetPlayerIdOfHost(3), 60000, /*showBanner=*/true, false);
        machine.Seconds(1);
        // The third machine leaves here and skips the checks, which concern those who remain.
        if (machine.Is(3)) return machine.LeaveGame();
        machine.Seconds(2);
        EXPECT_EQ(dummy.GetLeader(), 0u);
        EXPECT_EQ(dummy.GetFaction(), side);
        EXPECT_FALSE(dummy.IsCharmed());
    });
}

// By another guest. The master's machine has seen no charm, and the last one comes during it.
TEST(GuestSkills, ACharmedPetGoesBackToItsMasterOnEveryMachine) {
    NetworkGame game{.numClients = 3, .numLateClients = 1, .dedicated = true, .placements = Place("dummy", 1, 30, 12)};
    game.records = MakeRecords({"Skill_SpawnPet", ""});
    RunMachines(game, [](Machine& machine) {
        if (machine.Is(2)) machine.Cast("cast", machine.Find<Monster>("dummy"));
        machine.Seconds(1);
        const auto getHound = [&]() -> Monster& { return machine.Find<Monster>("hound"); };
        // The server and the charmer know of the charm. The master's machine doesn't, and the
        // fourth isn't there yet.
        if (machine.Is(1) || machine.Is(3)) getHound().JoinMe(GetPlayerIdOfHost(3), 1500, /*showBanner=*/true, false);
        machine.Seconds(0.1f);
        // Admitted 0.1 seconds into a charm of 1.5, so the pet is first seen here with a leader
        // who isn't its master.
        machine.Admit(4);
        machine.Seconds(0.5f);
        if (!machine.Is(2)) EXPECT_EQ(getHound().GetLeader(), GetPlayerIdOfHost(3));
        // With this the 1.5 seconds of the charm are over. The hound lives for only 3 seconds and
        // about 2.5 have passed, so longer waits here would let it die of its age.
        machine.Seconds(0.9f);
        EXPECT_TRUE(getHound().IsAlive());
        // Its leader must be the master again and not 0, as it would be for a wild monster.
        EXPECT_EQ(getHound().GetLeader(), GetPlayerIdOfHost(2));
        machine.Agree("faction", static_cast<int>(getHound().GetFaction()));
    });
}

// As the host program of a server unloads what nobody is in.
TEST(GuestSkills, AStunnedPetFollowsItsMasterThroughAPortal) {
    NetworkGame game{.numClients = 1, .dedicated = true, .placements = Place("dummy", 1, 30, 12)};
    game.records = MakeRecords({"Skill_SpawnPet", ""});
    game.records.push_back({"alert", {{"Class", "ControllerMonster"}, {"TeleportToLeaderDistance", 20}}});
    RunMachines(game, [](Machine& machine) {
        if (machine.Is(2)) machine.Cast("cast", machine.Find<Monster>("dummy"));
        machine.Seconds(0.5f);
        // Stunned on the server alone, just before the master leaves, so that the pet can't walk
        // after him.
        if (machine.IsServer()) machine.Find<Monster>("hound").GetMonsterController()->BeginStun();
        if (machine.Is(2)) gGameEngine->InitiatePlayerTeleport(kIsleX, 0, 30, TeleportEffect{}, false);
        // The frame is run in the head of the loop, so that the continue below doesn't skip it.
        for (int i = 0; i < 50; ++i, machine.Frame()) {
            if (machine.PlayerOfHost(2).GetRegion()->GetId() != 9) continue;
            UnloadFarLevels(machine);
            // The server gives up the level where the pet was left behind. A hound that hadn't
            // been brought along by then would go with it.
            if (machine.IsServer()) gEngine->GetWorld()->UnloadLevel(gEngine->GetWorld()->GetRegionById(1));
        }
        const Monster& hound = machine.Find<Monster>("hound");
        EXPECT_TRUE(hound.IsAlive());
        // Being alive isn't enough: it must stand near its master in the new region.
        EXPECT_LT(GetDistance(hound, machine.PlayerOfHost(2).GetCoords()), 10);
    });
}

}  // namespace
}  // namespace GAME
