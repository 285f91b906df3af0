/*
 * Builds a small game for tests: a world as text, and the records of its rules, creatures and
 * things. A test joins lines from Place into one string and passes it to MakeMarchesGame, which
 * appends it to the world text and gathers the three record lists into the settings. Records refer
 * to each other by plain name, also from one list to another, so renaming one means changing each
 * record that mentions it. The helpers for fighters, beasts and allies fill in what such creatures
 * share. The settings are returned by value, and callers may append files and records of their
 * own.
 */
#include "tests/network/MarchesGame.h"

namespace GAME {
namespace {

using Entries = std::vector<LoadTable::Entry>;
using NamedRecords = std::vector<std::pair<std::string, LoadTable>>;

// Lays four marches in a row along x, each 64 wide: i = 3 gives region 4 at offset 192, so the row
// ends at 256. The isle, region 9, lies at 2000, far from all of them, for tests that need players
// or creatures well apart.
std::string MakeMarchesWorld(const std::string& placements) {
    constexpr int kMostPlayers = 15;
    std::string text = "region id=9 name=isle offset=2000,0,0 size=64,32,64\n";
    for (int i = 0; i < 4; ++i)
        text += "region id=" + std::to_string(i + 1) + " name=march offset=" + std::to_string(64 * i) +
                ",0,0 size=64,32,64\n";
    // All spawn points are in region 1 at x = 20, two apart: the first has z = 10 and the
    // fifteenth z = 38, still inside the region's 64. Raising the number of players much further
    // would lead out of it.
    for (int i = 0; i < kMostPlayers; ++i) text += "spawn region=1 at=20,0," + std::to_string(10 + 2 * i) + "\n";
    text += "sector layer=9 id=1 minLevel=3,3,3 maxLevel=5,5,5\n";
    // Only the first march and the isle are covered by the sector, each over its full 64 by 64;
    // regions 2 to 4 have no such area.
    for (const char* region : {"1", "9"})
        text += std::string("area region=") + region + " layer=9 id=1 at=0,0 size=64,64\n";
    // Appended as it is, so each placement must be a full line with its own newline, as Place
    // makes it.
    return text + placements;
}

// Adds to the given entries what a creature needs to move and fight: animations for empty hands
// and for one-handed weapons, a size, a speed and the combat rules. The additions come after the
// caller's entries, so a key given by both would be in the list twice.
LoadTable MakeFighter(Entries entries) {
    for (const char* hands : {"unarmed", "sHanded"}) {
        const auto add = [&](const char* type, const char* file) {
            // Makes keys such as "unarmedRunAnimation1" and "sHandedAttackAnimation1".
            entries.emplace_back(std::string(hands) + type + "Animation1", file);
        };
        for (const char* type : {"AttackIdle", "Run", "Walk", "Die", "Respawn"}) add(type, "plain.anm");
        // These use the animation with a RightHandHit callback at frame 5. The plain one has no
        // callback, so an attack that used it would have no such moment to strike at.
        for (const char* type : {"Attack", "SpellCast", "BuffSelf", "BuffOther", "ChannelStart", "Channel"})
            add(type, "strike.anm");
        add("Pickup", "pickup.anm");
    }
    entries.insert(entries.end(),
                   {{"combatManagerRecord", "combat"}, {"actorRadius", 0.5}, {"actorHeight", 2}, {"movementSpeed", 5}});
    return LoadTable(entries);
}

// A foe of the hero: the -8000 towards "player" here is matched by the hero's -8000 towards
// "beasts", so both sides are hostile. The skill "bite" is listed as a skill and named again as
// the attack, and the two must stay the same. Extra entries, such as loot, go in front of the
// common ones.
LoadTable MakeBeast(const char* controller, int life, Entries entries = {}) {
    entries.insert(entries.end(), {{"Class", "Monster"},
                                   {"controller", controller},
                                   {"characterLife", life},
                                   {"myFaction", "beasts"},
                                   {"factionPlayer", -8000},
                                   {"experiencePoints", 30},
                                   {"skillName1", "bite"},
                                   {"skillLevel1", "1"},
                                   {"attackSkillName", "bite"}});
    return MakeFighter(entries);
}

// The counterpart of a beast, in the hero's faction and hostile to beasts. The class is a
// parameter, so that a monster, a pet and a hireling can share these values. No experience points
// are set, unlike for a beast.
LoadTable MakeAlly(const char* className, const char* controller, int life) {
    return MakeFighter({{"Class", className},
                        {"controller", controller},
                        {"showStatusWidgetWhenPet", true},
                        {"characterLife", life},
                        {"myFaction", "player"},
                        {"factionBeasts", -8000},
                        {"skillName1", "bite"},
                        {"skillLevel1", "1"},
                        {"attackSkillName", "bite"}});
}

// Keeps the arithmetic simple enough to work out by hand. The hit equation is the constant 100, so
// attributes don't enter into it. Of a beast's 30 experience points the active share is 30 and the
// passive share 30 / 2 = 15, while passive gold is multiplied by 0. The level equation gives 1000
// for a charLevel of 1, so one beast's points come nowhere near it.
NamedRecords MakeRules() {
    // For skills that need nothing but a class and a single level.
    const auto skill = [](const char* className) { return LoadTable{{"Class", className}, {"skillMaxLevel", 1}}; };
    return {
        {"records/game/playerrewardsharing.dbr",
         {{"ActiveExperience", "amountOfExperience"},
          {"PassiveExperience", "amountOfExperience / 2"},
          {"PassiveGold", "amountOfGold * 0"}}},
        {"records/controllers/player/playercontroller.dbr", {{"Class", "ControllerPlayer"}}},
        {"records/controllers/player/charactercontrollerstub.dbr", {{"Class", "ControllerCharacter"}}},
        {"records/skills/default/defaultweaponattack.dbr",
         {{"Class", "Skill_AttackWeapon"}, {"skillMaxLevel", 1}, {"weaponDamagePct", 100}}},
        {"records/skills/default/defaultmoveto.dbr", skill("Skill_Move")},
        {"records/skills/default/defaultwpbasicattack.dbr", skill("Skill_WPAttack_BasicAttack")},
        {"records/skills/default/defaultpetattack.dbr", skill("Skill_PetAttack")},
        {"records/skills/default/defaultkickattack.dbr", skill("Skill_Kick")},
        {"records/level art/riftgates/riftgate_personal.dbr", {{"Class", "FixedItemTeleport"}}},
        {"records/sounds/soundpak/ui/partyinvitemessagepak.dbr", {{"Class", "SoundPak"}}},
        {"combat",
         {{"probabilityToHitEquation", "100"},
          {"normalPTHEquation", "1"},
          {"pthThreshold1", 1000},
          {"physicalDamageDefenseEquationDGP", "physicalDamageDV"},
          {"physcialDamageDefenseEquationDLEP", "physicalDamageDV"}}},
        {"levels", {{"experienceEquation", "charLevel * 1000"}, {"maxLevel", 50}}},
        {"plain.anm", {{"length", 15}}},
        {"strike.anm", {{"length", 15}, {"callbackNames", "RightHandHit"}, {"callbackFrames", 5}}},
        {"pickup.anm", {{"length", 10}, {"callbackNames", "Pickup"}, {"callbackFrames", 5}}},
    };
}

// Several records work only as a chain. "camp" draws from the pool "raiders", whose minimum and
// maximum are both 3, so it yields exactly three, each with a "sword" from the list of things.
// "outpost" uses the same pool but requires a faction. "summon" spawns a "hound", with a limit of
// one, and "bolt" shoots an "arrow". "blessing" applies "bliss", but neither is in the hero's
// skill tree, so a test has to grant it.
NamedRecords MakeCreatures() {
    // Life is chosen to fit the damage. "strike" does 20 to 29, so by these numbers alone it fells
    // the "fiend" with its 10 life at once, while a "wolf" with 50 takes two or three. Creatures
    // with a million life outlast a long fight: even at 9 a bite, that takes more than 111,000
    // bites. Loot chances of 100 make the wolf's pelt and ring certain, so a test can count on
    // them. "outlaw" is spelled out because MakeBeast would put it among the beasts.
    return {
        {"hero", MakeFighter({{"Class", "Player"},
                              {"characterLife", 200},
                              {"characterMana", 100},
                              {"levelFileName", "levels"},
                              {"defaultGold", 500},
                              {"myFaction", "player"},
                              {"factionBeasts", -8000},
                              {"factionOutlaws", -8000},
                              {"skillTree1", "heroskills"},
                              {"skillTree2", "guestskills"}})},
        {"heroskills",
         {{"skillName1", "strike"},
          {"skillLevel1", "1"},
          {"skillName2", "summon"},
          {"skillLevel2", "1"},
          {"skillName3", "bolt"},
          {"skillLevel3", "1"},
          {"skillName4", "wave"},
          {"skillLevel4", "1"}}},
        {"guestskills", {}},  // for tests that bring their own
        {"strike",
         {{"Class", "Skill_AttackWeapon"},
          {"skillMaxLevel", 1},
          {"skillManaCost", 7},
          {"offensivePhysicalMin", 20},
          {"offensivePhysicalMax", 29}}},
        {"bolt",
         {{"Class", "Skill_AttackProjectile"},
          {"skillMaxLevel", 1},
          {"skillManaCost", 5},
          {"distanceProfile", "Maximum"},
          {"skillProjectileName", "arrow"},
          {"offensiveFireMin", 10},
          {"offensiveFireMax", 19}}},
        {"wave",
         {{"Class", "Skill_AttackWave"},
          {"skillMaxLevel", 1},
          {"distanceProfile", "Maximum"},
          {"waveTime", 0.5f},
          {"waveDepth", 1},
          {"waveDistance", 10},
          {"waveStartWidth", 1},
          {"waveEndWidth", 1},
          {"offensiveFireMin", 10}}},
        {"arrow",
         {{"Class", "ProjectileArrowLike"},
          {"actorRadius", 0.1},
          {"actorHeight", 0.1},
          {"projectileVelocity", 20},
          {"projectileDistance", 30}}},
        {"summon",
         {{"Class", "Skill_SpawnPet"},
          {"skillMaxLevel", 1},
          {"skillManaCost", 10},
          {"spawnObjects", "hound"},
          {"petLimit", 1},
          {"petBurstSpawn", 1}}},
        {"blessing", {{"Class", "Skill_BuffOther"}, {"skillMaxLevel", 1}, {"buffSkillName", "bliss"}}},
        {"bliss", {{"Class", "SkillBuff"}, {"skillMaxLevel", 1}, {"characterLife", 30}}},
        {"bite",
         {{"Class", "Skill_AttackWeapon"},
          {"skillMaxLevel", 1},
          {"offensivePhysicalMin", 5},
          {"offensivePhysicalMax", 9}}},

        {"alert", {{"Class", "ControllerMonster"}, {"SightAngerRate", 60}, {"InnerSightAngerRate", 60}}},
        {"idle", {{"Class", "ControllerCombat"}}},  // dies, and does nothing else
        {"dummy", MakeBeast("idle", 1000)},
        {"wolf", MakeBeast("alert", 50,
                           {{"perPartyMemberDropItemName", "pelt"},
                            {"perPartyMemberDropChance", 100},
                            {"chanceToEquipMisc1", 100},
                            {"chanceToEquipMisc1Item1", 1},
                            {"lootMisc1Item1", "ring"}})},
        {"raider",
         MakeBeast(
             "alert", 80,
             {{"chanceToEquipRightHand", 100}, {"chanceToEquipRightHandItem1", 1}, {"lootRightHandItem1", "sword"}})},
        // A foe only of those who are foes of outlaws.
        {"outlaw", MakeFighter({{"Class", "Monster"},
                                {"controller", "alert"},
                                {"characterLife", 1'000'000},
                                {"myFaction", "outlaws"},
                                {"skillName1", "bite"},
                                {"skillLevel1", "1"},
                                {"attackSkillName", "bite"}})},
        {"raiders", {{"spawnMin", 3}, {"spawnMax", 3}, {"name1", "raider"}, {"weight1", 100}}},
        {"camp", {{"Class", "Proxy"}, {"pool1", "raiders"}, {"weight1", 1}, {"placementExtents", 5}}},
        {"outpost",
         {{"Class", "Proxy"},
          {"pool1", "raiders"},
          {"weight1", 1},
          {"placementExtents", 5},
          {"factionRequired", "survivors"}}},
        {"fiend", MakeBeast("idle", 10)},  // the end boss
        {"bear", MakeBeast("alert", 1'000'000)},
        // These two notice only adjacent foes, so that a field of them fights in pairs.
        {"stolid", {{"Class", "ControllerMonster"}, {"SightAngerRate", 0}, {"InnerSightAngerRate", 60}}},
        {"boar", MakeBeast("stolid", 1'000'000)},
        {"guard", MakeAlly("Monster", "stolid", 1'000'000)},
        {"hound", MakeAlly("Pet", "alert", 100)},
        {"records/controllers/npc/ai_npcdefault02.dbr", {{"Class", "ControllerNpc2"}}},
        {"elder", MakeFighter({{"Class", "Npc"}, {"characterLife", 10}, {"conversation", "elder.cnv"}})},
        {"merchant", MakeFighter({{"Class", "NpcMerchant"}, {"characterLife", 10}, {"marketFileName", "market"}})},
        {"market", {{"marketSwordTable", "sword"}, {"marketRefreshTimeMin", 60}}},
        {"hireling", MakeAlly("Hireling", "alert", 100)},
        {"ally", MakeAlly("Monster", "idle", 1000)},
    };
}

// An item needs a picture to lie in a bag, which is why "pelt", "sword" and "ring" name
// "icon.tex"; "torch", "whistle" and "thornband" have none, so a test that wants to store them
// must add one. "claw" has separate pictures for shard and finished relic, and is complete at
// level 1.
NamedRecords MakeThings() {
    // Here too some records form chains. "whistle" points to "hardypets", a bonus of 40 life for
    // pets. "thornband" needs both "thorn", the skill, and "whenhit", which triggers it with a
    // chance of 100; its 1000 fire damage exceeds the life of a wolf (50) or raider (80), but not
    // that of a bear. "barrel" has 5 life, less than the weakest "strike".
    return {
        {"icon.tex", {{"width", 32}, {"height", 32}}},
        {"pelt", {{"Class", "QuestItem"}, {"bitmap", "icon.tex"}}},
        {"gold", {{"Class", "OneShot_Gold"}}},
        {"sword",
         {{"Class", "WeaponMelee_Sword"}, {"bitmap", "icon.tex"}, {"itemCost", 100}, {"offensivePhysicalMin", 3}}},
        {"torch",
         {{"Class", "WeaponMelee_Mace"},
          {"offensivePhysicalMin", 10},
          {"offensivePhysicalMax", 20},
          {"offensiveSlowFireMin", 5},
          {"offensiveSlowFireDurationMin", 2},
          {"offensiveStunMin", 0.5},
          {"offensiveStunChance", 50}}},
        {"ring", {{"Class", "ArmorJewelry_Ring"}, {"bitmap", "icon.tex"}, {"characterLife", 50}}},
        {"claw",
         {{"Class", "ItemRelic"},
          {"shardBitmap", "icon.tex"},
          {"relicBitmap", "icon.tex"},
          {"completedRelicLevel", 1},
          {"ring", true},
          {"characterMana", 20}}},
        {"whistle", {{"Class", "ArmorJewelry_Amulet"}, {"petBonusName", "hardypets"}}},
        {"hardypets", {{"characterLife", 40}}},
        // Retaliates for each hit that its wearer takes.
        {"thornband",
         {{"Class", "ArmorJewelry_Ring"},
          {"itemSkillName", "thorn"},
          {"itemSkillLevelEq", "1"},
          {"itemSkillAutoController", "whenhit"}}},
        {"thorn", {{"Class", "Skill_AttackSpell"}, {"skillMaxLevel", 1}, {"offensiveFireMin", 1000}}},
        {"whenhit", {{"triggerType", "HitByEnemy"}, {"targetType", "Enemy"}, {"chanceToRun", 100}}},

        {"grave", {{"Class", "FixedItemGravestone"}}},
        {"door", {{"Class", "FixedItemDoor"}, {"openAnimation", "plain.anm"}, {"closeAnimation", "plain.anm"}}},
        {"chest", {{"Class", "FixedItemContainer"}, {"perPartyMemberDropItemName", "pelt"}}},
        {"barrel", {{"Class", "Destructible"}, {"targetable", true}, {"maxLife", 5}, {"actorRadius", 0.5}}},
        {"altar", {{"Class", "StaticShrine"}, {"bindRadius", 15}, {"normalXPReward", 25}}},
        {"well",
         {{"Class", "FixedItemShrine"},
          {"oneTimeUse", true},
          {"shrineActiveTime", 1},
          {"shrineSampleTime", 5},
          {"shrineRadius", 10},
          {"bonusLifePoints", 10}}},
    };
}

}  // namespace

std::string Place(const std::string& record, int regionId, int x, int z) {
    // Region 2, x = 30, z = 12 gives 2030012. The id depends on the place alone, so two things on
    // the same spot would share it, even with different records. It stays unique as long as x and
    // z are between 0 and 999, which a region 64 wide never exceeds.
    const int uniqueId = regionId * 1'000'000 + x * 1000 + z;
    return "place region=" + std::to_string(regionId) + " record=" + record + " at=" + std::to_string(x) + ",0," +
           std::to_string(z) + " id=" + std::to_string(uniqueId) + "\n";
}

TestWorld::Settings MakeMarchesGame(const std::string& placements) {
    // The grave and the end boss are named here and defined in the record lists, so the names must
    // match. The reward equation passes a beast's experience points on unchanged. The bag measures
    // 384 by 256, room for 12 by 8 icons of 32.
    TestWorld::Settings settings{.files = {{kMarchesWorld, MakeMarchesWorld(placements)}},
                                 .gameEngine = {{"meleeTargetDistance", 2},
                                                {"maximumRange", 12},
                                                {"experienceRewardEquation", "experiencePoints"},
                                                {"deathPenaltyEquation", "100"},
                                                {"deathRedemptionFactor", 0.5},
                                                {"gravestoneRecord", "grave"},
                                                {"endBossRecord", "fiend"},
                                                {"itemMaxStackSize", 10},
                                                {"UICharWindowInventorySack0DimsX", 384},
                                                {"UICharWindowInventorySack0DimsY", 256}}};
    // No name occurs in two of the lists; a new record should keep it that way. Records that a
    // test adds come after all of these.
    for (const NamedRecords& records : {MakeRules(), MakeCreatures(), MakeThings()})
        settings.records.insert(settings.records.end(), records.begin(), records.end());
    return settings;
}

}  // namespace GAME
