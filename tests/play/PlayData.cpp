/*
 * Fills a folder with the data for a randomly played game: copies of the sample data and the
 * test's own files, then records made from the texts and tables below. Walking the class tree
 * yields a skill record for each class and a foe that uses it; foes and bosses gather in one list,
 * which is dealt out to the camps at the end. One DataWriter holds the random source for the whole
 * run, so a changed order of calls changes what a seed yields. Records name each other by path, so
 * names in tables, loops and literal texts have to agree.
 */
#include "tests/play/PlayData.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string_view>
#include <vector>

#include "engine/data/Text.h"
#include "game/items/equipment/ItemEquipment.h"
#include "game/skills/activated/SkillActivated.h"
#include "game/skills/buffs/Skill_Modifier.h"
#include "game/skills/buffs/Skill_Passive.h"
#include "game/skills/secondaries/SkillSecondary.h"
#include "tests/play/DrawnKeys.h"
#include "tests/play/DrawnQuests.h"

namespace GAME::play {
namespace {

// What any class of skill reads. All effects end within a few seconds.
constexpr char kSkill[] = R"(
skillMaxLevel = 3
skillTier = 1
skillManaCost = 2
skillCooldownTime = 1.0
distanceProfile = "Moderate"
weaponDamagePct = 100
offensivePhysicalMin = 4
offensivePhysicalMax = 8
skillActiveDuration = 4.0
skillTargetRadius = 6.0
skillTargetNumber = 3
onHitActivationChance = 100
lifeMonitorPercent = 50
damageAbsorption = 20
skillChargeLevel = 3
skillChargeDuration = 4.0
skillProjectileName = "records/skills/projectiles/ember.dbr"
projectileNames = "records/skills/projectiles/ember.dbr"
skillProjectileNumber = 2
numProjectiles = 2
dropHeight = 5.0
sparkGap = 5.0
sparkChance = 101
sparkMaxNumber = 2
beamName = "play/ray.dbr"
duration = 2.0
chaosBeamName = "play/chaos.dbr"
headVelocity = 10.0
puppetName = "play/hand.dbr"
beamVelocity = 10.0
time = 3.0
waveTime = 1.0
waveDistance = 8.0
spawnObjectsNumberOfRings = 1
spawnObjectsSpacingAngle = 120.0
spawnObjectsDistanceInnerCircle = 2.0
spawnObjectsSpacing = 1.0
petLimit = 2
petBurstSpawn = 1
)";

// Base text of foes, bosses and allies. It gives skillLevel2 without skillName2, because the text
// set after it names the skill for that slot.
constexpr char kCreature[] = R"(
description = "tagMoorWolf"
mesh = "models/figure.msh"
animationFileName = "records/creatures/animations.dbr"
actorRadius = 0.4
actorHeight = 1.2
movementSpeed = 4.5
characterLife = 120
characterMana = 100
characterManaRegen = 10
hitThreshold = 100
experiencePoints = 20
skillName1 = "records/skills/monsters/bite.dbr"
skillLevel1 = "1"
attackSkillName = "records/skills/monsters/bite.dbr"
specialAttackChance = 60
specialAttackDelay = 2.0
skillLevel2 = "1"
)";

// Names no controller, so a foe that needs a particular mind gets it from the text that follows.
constexpr char kFoe[] = R"(
myFaction = "beasts"
factionPlayer = -8000
)";
// Kept apart from kFoe so that summoned or bred foes can do without it.
constexpr char kLoot[] = R"(
chanceToEquipMisc1 = 3
chanceToEquipMisc1Item1 = 100
lootMisc1Item1 = "records/loot/wolfloot.dbr"
)";

constexpr char kFriend[] = R"(
controller = "records/controllers/pet.dbr"
myFaction = "player"
factionBeasts = -8000
destroyCorpse = true
)";

// Bosses fight as their own classes do, with each other's skills.
constexpr char kBossMind[] = R"(
ViewDistance = 14.0
MaxPursuitDistance = 30.0
SightAngerRate = 120
InnerSightAngerRate = 240
ForgiveRate = 10
randomEmoteChance = 0
eyeTimeMin = 3.0
eyeTimeMax = 6.0
stageNum = 1
synergyTeamSize = 2
synergyChaosBeam = "play/chaos.dbr"
)";

// The position in kBosses numbers both records: entry 2 becomes play/boss2.dbr, driven by
// play/boss_mind2.dbr.
struct Boss {
    const char *monster, *mind;
};
constexpr Boss kBosses[] = {
    {"Cerberus", "ControllerCerberus"},
    {"Graeae", "ControllerGraeae"},
    {"Hades", "ControllerHades"},
    {"Ormenos", "ControllerOrmenos"},
    {"TyphonChained", "ControllerTyphonChained"},
    {"Monster", "ControllerMonsterSynergy"},
    {"Monster", "ControllerBandari"},
    {"Monster", "ControllerTerracotta"},
};
// Each boss takes five neighbours from this list, so it must hold at least five names, or a boss
// would have one skill twice.
constexpr const char* kBossSkills[] = {
    "Skill_OrmenosChainLaser", "Skill_TyphonSkillTransfer", "Skill_CerberusGeysers", "Skill_CharonGeysers",
    "Skill_AktaiosMirage",     "Skill_AktaiosLightOfRa",    "Skill_SpawnPetMonster", "Skill_AttackSpellTeleportSelf",
};

// Stands and does nothing.
constexpr char kDummy[] = R"(
description = "tagMoorWolf"
mesh = "models/figure.msh"
animationFileName = "records/creatures/animations.dbr"
actorRadius = 0.4
actorHeight = 1.2
characterLife = 1000000
hitThreshold = 100
myFaction = "beasts"
factionPlayer = -8000
controller = "play/calm.dbr"
)";

// Attacks on sight.
constexpr char kFoesMind[] = R"(
ViewDistance = 14.0
MaxPursuitDistance = 30.0
SightAngerRate = 120
InnerSightAngerRate = 240
ForgiveRate = 10
petAngerTransference = 50
minSwingPause = 0.3
maxSwingPause = 0.8
randomEmoteChance = 0
BuffSelfBehavior = "WhenEnemyIsSeen"
)";
// The minds share kFoesMind and differ by the keys drawn for them. Foe i gets mind i % 4, so foe 6
// has play/mind2.dbr.
constexpr size_t kMinds = 4;

// Walks its round and fights nobody.
constexpr char kWatch[] = R"(
controller = "play/watch.dbr"
myFaction = "survivors"
invincible = true
)";

// Which depend on the company.
constexpr char kHeroStats[] = R"(
characterLife = "300 + charLevel * 10 + averagePlayerLevel * 5"
characterLifeRegen = "1"
characterConstitution = "0"
characterMana = "80 + numberOfPlayers * 10"
characterManaRegen = "3"
characterStrength = "20"
characterDexterity = "18"
characterIntelligence = "14"
characterOffensiveAbility = "0"
characterDefensiveAbility = "0"
)";

constexpr char kBrood[] = R"(
skillMaxLevel = 1
spawnObjects = "play/whelp.dbr"
petLimit = 3
petBurstSpawn = 1
petPeriod = 1.0
)";

// Base of the things to open or use. More text is set behind it, and may replace a key from here.
constexpr char kThing[] = R"(
description = "tagChest01"
mesh = "models/block.msh"
usableRange = 1.5
openAnimation = "animations/swing.anm"
openAnimationSpeed = 1.0
dormantToRestoredAnimation = "animations/swing.anm"
lootTable = "records/loot/chestloot.dbr"
)";

// The village has one of each.
constexpr struct {
    // `name` is the file name below play/. A `text` that isn't empty ends with a line break, as
    // the next key needs a line of its own.
    const char *name, *className, *text;
} kVillageThings[] = {
    {"door", "FixedDoor", "interaction = \"Both\"\n"},
    {"portcullis", "FixedItemDoor", ""},
    {"screen", "FixedItemDoorSwapping", "openMesh = \"models/figure.msh\"\n"},
    {"coffer", "FixedItemContainer", ""},
    {"altar", "FixedItemShrine",
     "skillName = \"play/trap_buff.dbr\"\nshrineActiveTime = 2.0\nshrineSampleTime = 0.5\nshrineRadius = 5.0\n"},
};

// Each skill that strikes also holds its targets in one of these ways.
constexpr const char* kControls[] = {
    "offensiveStunMin = 1.5",       "offensiveKnockdownMin = 1.0",
    "offensiveTrapMin = 2.0",       "offensiveFreezeMin = 2.0",
    "offensiveSleepMin = 3.0",      "offensivePetrifyMin = 2.0",
    "offensiveConfusionMin = 2.0",  "offensiveFearMin = 2.0",
    "offensiveConvertMin = 3.0",    "offensiveTauntMin = 20.0",
    "offensiveDisruptionMin = 2.0", "offensiveSlowRunSpeedMin = 50.0\noffensiveSlowRunSpeedDurationMin = 3.0",
};

// What a skill or an item casts by itself, and when. Many at once cost less than any skill that is cast on purpose.
constexpr char kAnswer[] = R"(
skillMaxLevel = 3
skillManaCost = 0.01
skillCooldownTime = 1.0
skillTargetRadius = 5.0
offensiveColdMin = 5
)";
constexpr char kGlow[] = R"(
skillMaxLevel = 3
skillManaCost = 0.01
skillCooldownTime = 1.0
characterDexterity = 5
)";
// The position is the name: the first becomes play/when1.dbr. The band refers to when1, the star
// to when2 and the badge to when5, so a new trigger belongs at the end.
constexpr const char* kTriggers[] = {
    "triggerType = \"HitByEnemy\"\ntargetType = \"Enemy\"\nchanceToRun = 50\n",
    "triggerType = \"AttackEnemy\"\ntargetType = \"Enemy\"\nchanceToRun = 50\n",
    "triggerType = \"CastBuff\"\ntargetType = \"Self\"\nchanceToRun = 50\n",
    "triggerType = \"OnEquip\"\ntargetType = \"Self\"\nchanceToRun = 100\n",
    "triggerType = \"AttackEnemy\"\ntargetType = \"Enemy\"\nchanceToRun = 100\n",
};

constexpr const char* kSampleItems[] = {
    "gear/moorsword",    "gear/roundshield",    "gear/leathercap",         "gear/bonecharm",       "crafting/beastfang",
    "crafting/greypelt", "crafting/emberstone", "crafting/fenwardformula", "potions/healthpotion",
};
// Beside those, one of each class that does something of its own.
constexpr struct {
    // `className` also decides in WriteItems whether keys are drawn for the item. `text` is set
    // last and may replace the common description, price or pictures.
    const char *name, *className, *text;
} kItems[] = {
    {"maul", "WeaponMelee_Mace2h", "offensivePhysicalMin = 20\n"},
    {"bow", "WeaponHunting_Ranged2h",
     "offensivePierceMin = 12\nbasicProjectileName = \"records/skills/projectiles/ember.dbr\"\n"},
    {"pistol", "WeaponHunting_Ranged1h",
     "offensivePierceMin = 8\nbasicProjectileName = \"records/skills/projectiles/ember.dbr\"\n"},
    {"tome", "WeaponArmor_Offhand", "offensiveFireMin = 3\n"},
    {"signet", "ArmorJewelry_Ring",
     "itemSkillName = \"play/skill_attackprojectile.dbr\"\nitemSkillLevelEq = \"1\"\npetBonusName = "
     "\"play/petbonus.dbr\"\n"},
    {"band", "ArmorJewelry_Ring",
     "itemSkillName = \"play/answer.dbr\"\nitemSkillLevelEq = \"1\"\nitemSkillAutoController = "
     "\"play/when1.dbr\"\naugmentAllLevel = 1\n"},
    {"resin", "ItemEnchantment", "sword = true\nmace2h = true\nranged2h = true\nring = true\noffensiveColdMin = 4\n"},
    {"claw", "ItemRelic", "completedRelicLevel = 2\nring = true\nranged2h = true\ncharacterStrength = 5\n"},
    {"mirror", "ItemTransmuter", ""},
    {"scroll", "OneShot_Scroll", "skillName = \"play/skill_attackprojectile.dbr\"\nuseDelayTime = 3.0\n"},
    {"horn", "ItemUsableSkill",
     "skillName = \"play/skill_buffselfduration.dbr\"\nuseDelayTime = 3.0\ninfiniteUse = true\n"},
    {"manapotion", "OneShot_PotionMana", "bonusManaPoints = 30\nuseDelayTime = 2.0\n"},
    {"bread", "OneShot_Food", "bonusLifePoints = 10\n"},
    {"reward", "OneShot_InstantReward", "bonusExperiencePoints = 5\n"},
    {"note", "ItemNote", "codexTitle = \"tagBoneCharm\"\nexperienceBonus = 5\n"},
    {"reset", "ItemDevotionReset", ""},
    {"warrant", "ItemFactionWarrant", "boostedFaction = \"beasts\"\nboostedMultiplier = 1.5\n"},
};

// What the player holds at first, in the right and the left hand.
constexpr struct {
    // These are full record paths, unlike the names in the tables above. `left` is empty beside a
    // weapon for two hands.
    const char *right, *left;
} kArms[] = {
    {"records/items/gear/sheepknife.dbr", "records/items/gear/roundshield.dbr"},
    {"records/items/gear/moorsword.dbr", "records/items/gear/moorsword.dbr"},
    {"play/pistol.dbr", "play/pistol.dbr"},
    {"play/bow.dbr", ""},
    {"play/maul.dbr", ""},
};

// The animations of each weapon style.
constexpr struct {
    // `type` becomes the middle of a key and `clip` a file in animations/: Walk with run gives
    // unarmedWalkAnimation1 the clip animations/run.anm.
    const char *type, *clip;
} kAnimations[] = {
    {"AttackIdle", "idle"}, {"LongIdle", "idle"}, {"Chat", "idle"},   {"Stun", "idle"},      {"Walk", "run"},
    {"Run", "run"},         {"Attack", "strike"}, {"Kick", "strike"}, {"SpellCast", "cast"}, {"BuffSelf", "cast"},
    {"BuffOther", "cast"},  {"Pickup", "pickup"}, {"Die", "fall"},    {"Respawn", "rise"},   {"ChannelStart", "cast"},
    {"Channel", "cast"},    {"Emote", "idle"},
};

// Not for a player's skill tree: bases of other classes, what every character has anyway, and the skills of bosses.
constexpr std::string_view kOthers[] = {
    "SkillActivated",
    "SkillActivatedBuffSelf",
    "SkillActivatedSpell",
    "SkillActivatedWeapon",
    "SkillActivatedWeaponPool",
    "SkillChanneled",
    "SkillActivated_Suicide",
    "Skill_PetAttack",
    "Skill_Kick",
    "Skill_Move",
    "Skill_PlayAttackAnimation",
    "Skill_WPAttack",
    "Skill_WPAttack_BasicAttack",
    "Skill_WPAttack_RadialCrit",
    "Skill_OrmenosChainLaser",
    "Skill_TyphonSkillTransfer",
    "Skill_TurretFireControl",
    "Skill_CerberusGeysers",
    "Skill_CharonGeysers",
    "Skill_AktaiosMirage",
    "Skill_AktaiosLightOfRa",
    "Skill_SpawnPetMonster",
    "Skill_SpawnQuestPet",
    "Skill_DropProjectileTelekinesis",
    "Skill_Mastery",
    "SkillSecondary",
};

// Goes through the class tree depth first. A class in kOthers is left out itself, but its children
// are still visited; otherwise nothing below SkillActivated would be found. Names are appended, so
// several families can share one list.
void CollectClasses(const RTTI_ClassInfo& skillClass, std::vector<std::string>& names) {
    if (std::ranges::find(kOthers, skillClass.GetName()) == std::end(kOthers)) names.push_back(skillClass.GetName());
    for (const RTTI_ClassInfo* child : skillClass.GetChildren()) CollectClasses(*child, names);
}

// Escapes nothing, so the text must not contain a quote itself.
std::string Quote(const std::string& text) { return '"' + text + '"'; }
std::string Number(size_t number) { return std::to_string(number); }
// Skill_AttackProjectile becomes skill_attackprojectile, a name that other records spell out by
// hand.
std::string ToLower(std::string text) {  // as records are named
    std::ranges::transform(text, text.begin(), ToLowerAscii);
    return text;
}

// Write starts a new record and Change adds to a copied one; both let DrawnKeys add keys for the
// given kind. Append goes around that and leaves the content of the file as it is.
class DataWriter {
public:
    DataWriter(const std::string& folder, unsigned seed) : m_folder(folder), m_drawn(seed) {}

    // What stands later in the text counts, and what is drawn before all.
    void Write(const std::string& name, const std::string& className, const std::string& text,
               RecordKind kind = RecordKind::None) {
        RecordText record;
        // Sets, trees and pools have no class and get no such line.
        if (!className.empty()) record.Set("Class = " + Quote(className));
        WriteFile("play/" + name + ".dbr", record.Set(text), kind);
    }
    void Change(const std::string& file, const std::string& text, RecordKind kind = RecordKind::None) {
        // The old text must be read in full before WriteFile opens the same file, since opening it
        // for writing empties it. A missing file gives an empty text.
        std::ostringstream old;
        old << std::ifstream(m_folder / file).rdbuf();
        // Set hands back the record itself, so the temporary can be passed on; it lives until
        // WriteFile returns.
        WriteFile(file, RecordText().Set(old.str()).Set(text), kind);
    }
    // Neither parses the file nor draws keys. The text begins right behind the last character
    // there, so the file must already end with a line break.
    void Append(const std::string& file, const std::string& text) {
        std::ofstream(m_folder / file, std::ios::app) << text;
    }
    // Whoever draws from this reference moves on the same sequence that later records draw from.
    Chance& GetChance() { return m_drawn.GetChance(); }
    const std::string& DescribeDrawn() const { return m_drawn.Describe(); }

private:
    // Write and Change both end here. Keys are drawn when the given text is complete. The file's
    // folder must exist, as ofstream creates none.
    void WriteFile(const std::string& file, RecordText& record, RecordKind kind) {
        m_drawn.AddTo(record, kind);
        std::ofstream(m_folder / file) << record.Get();
    }

    std::filesystem::path m_folder;
    DrawnKeys m_drawn;
};

void WriteItems(DataWriter& data) {
    for (const auto& [name, className, text] : kItems) {
        std::string pictures;
        // With all six keys in each item, the table needn't say which of them a class reads.
        for (const char* key : {"bitmap", "relicBitmap", "shardBitmap", "noteBitmap", "emptyBitmap", "fullBitmap"})
            pictures += key + std::string(" = \"textures/1x1.tex\"\n");
        // Find gives null for an unknown name, which then counts as not worn.
        const RTTI_ClassInfo* itemClass = RTTI_ClassInfo::Find(className);
        const bool isWorn = itemClass && itemClass->IsA(ItemEquipment::GetStaticClassInfo());
        data.Write(name, className, pictures + "description = \"tagBoneCharm\"\nitemCost = 10\n" + text,
                   isWorn ? RecordKind::Item : RecordKind::None);
    }
    // As it isn't in kItems, GetItemRecords doesn't list it. The hero gets it through the medal
    // slot in WriteCharacters.
    data.Write("badge", "ArmorJewelry_Medal",
               "description = \"tagBoneCharm\"\nbitmap = \"textures/1x1.tex\"\n"
               "itemSkillName = \"play/reply.dbr\"\nitemSkillLevelEq = \"1\"\n"
               "itemSkillAutoController = \"play/when5.dbr\"\n");
    // The members are two rows of kItems, so renaming one there means changing it here. Each list
    // has as many values as the set has members.
    data.Write("set", "",
               "setName = \"tagBoneCharm\"\nsetMembers = [\"play/signet.dbr\", \"play/band.dbr\"]\n"
               "characterLife = [0, 50]\noffensiveFireMin = [0, 5]\noffensiveFireMax = [0, 8]\n");
    data.Write("petbonus", "", "characterLife = 20\n");
    data.Write("answer", "Skill_AttackRadius", kAnswer);
    // The later cooldown of 0.4 replaces the 1.0 from kAnswer.
    data.Write("reply", "Skill_AttackRadius", kAnswer + std::string("skillCooldownTime = 0.4\n"));
    data.Write("glow", "Skill_BuffSelfToggled", kGlow);
    for (size_t i = 0; i < std::size(kTriggers); ++i) data.Write("when" + Number(i + 1), "", kTriggers[i]);
}

// Some texts name records that are written later, such as play/camp1.dbr and play/hound.dbr. That
// works because the writers don't look these names up.
void WriteThings(DataWriter& data) {
    data.Write("teleporter", "DynamicTeleporter", kThing + std::string("active = true\n"));
    data.Write("boat", "FixedItemTeleport", kThing + std::string("staticPortal = true\n"));
    data.Write("point", "BandariTeleportPoint", "");
    data.Write("patrolpoint", "PatrolPoint", "shouldRun = true\n");
    data.Write("shrine", "StaticShrine",
               kThing + std::string("normalMonsterSpawn = \"play/camp1.dbr\"\nnormalOffering1 = "
                                    "\"records/items/crafting/beastfang.dbr\"\nnormalXPReward = 50\n"));
    // Each word gives one key, such as closeAnimation, and all get the same clip.
    std::string clips;
    for (const char* change : {"open", "close", "idleToActive", "activeToDormant", "dormantToIdle"})
        clips += change + std::string("Animation = \"animations/swing.anm\"\n");
    for (const auto& [name, className, text] : kVillageThings)
        data.Write(name, className, kThing + clips + text, RecordKind::Thing);
    // The suffix makes three names: Buff gives the class FixedItemSkill_Buff, the record
    // play/trap_buff.dbr and the chest play/chest_buff.dbr that refers to it. The altar uses
    // play/trap_buff.dbr too.
    for (const std::string trap : {"Buff", "SpawnMonster"}) {
        data.Write("trap_" + ToLower(trap), "FixedItemSkill_" + trap,
                   "buffSkillName = \"play/buff.dbr\"\nmonsterName = \"play/hound.dbr\"\ntimeToLive = 10.0\n",
                   RecordKind::Trap);
        data.Write("chest_" + ToLower(trap), "FixedItemContainer",
                   kThing + ("skillName = " + Quote("play/trap_" + ToLower(trap) + ".dbr") + '\n'), RecordKind::Trap);
    }
}

// For each skill of the player a foe that uses it.
void WriteSkills(DataWriter& data, std::vector<std::string>& foes) {
    data.Write("buff", "SkillBuff",
               "skillMaxLevel = 3\nskillManaCost = 5\nskillCooldownTime = 0.5\nskillActiveDuration = 4.0\n"
               "characterStrength = 5\n");
    // Unlike play/buff.dbr it has no strength and no duration. It goes to the classes whose names
    // end with Toggled.
    data.Write("aura", "SkillBuff", "skillMaxLevel = 3\nskillManaCost = 5\nskillCooldownTime = 0.5\n");
    data.Write("lightning", "Lightning", "looping = false\nnumberOfBolts = 1\n");
    data.Write("lightning2", "Lightning2", "looping = false\nnumberOfBolts = 1\n");
    data.Write("ray", "LineEffect2", "looping = false\n");
    data.Write("chaos", "ChaosBeam", "");
    data.Write("hand", "Puppet", "");

    std::vector<std::string> classes, links;
    // A new class below SkillActivated takes part without being listed here, unless kOthers names
    // it.
    CollectClasses(*SkillActivated::GetStaticClassInfo(), classes);
    // Modifiers, secondary and passive skills get no foe of their own. They serve as links, each
    // attached to an active skill.
    for (const RTTI_ClassInfo* family : {Skill_Modifier::GetStaticClassInfo(), SkillSecondary::GetStaticClassInfo(),
                                         Skill_Passive::GetStaticClassInfo()})
        CollectClasses(*family, links);
    data.Write("mastery", "Skill_Mastery", "MasteryEnumeration = \"SkillClass02\"\nskillMaxLevel = 5\n");
    data.Write("bothhands", "Skill_PassiveDualWieldWeapon",
               "skillMaxLevel = 1\ndualWieldOnly = true\ndualRangedOrRanged2hOnly = true\n");
    // `castable` collects the quoted records of the active skills, with commas between them, for
    // the star's skillTemplates.
    std::string tree, castable;
    size_t numInTree = 0;
    // Numbers the entries from 1 in the order of the calls. The first two are the mastery and
    // play/bothhands.dbr, so skill i of the loop gets 3 + 2 * i and its link the next number:
    // skill 4 is entry 11, its link entry 12.
    const auto addToTree = [&](const std::string& record) {
        const std::string number = Number(++numInTree);
        tree += "skillName" + number + " = " + record + "\nskillLevel" + number + " = \"1\"\n";
    };
    addToTree(Quote("play/mastery.dbr"));
    addToTree(Quote("play/bothhands.dbr"));
    for (size_t i = 0; i < classes.size(); ++i) {
        // Items and allies name play/skill_attackprojectile.dbr directly, so they depend on this
        // way of naming.
        const std::string skill = ToLower(classes[i]), record = Quote("play/" + skill + ".dbr");
        // Walls are made of fences, which have no special attack, where other skills summon
        // allies.
        const bool buildsWall = classes[i].starts_with("Skill_Defensive");
        const bool keepsPets = classes[i] == "Skill_SpawnPet";
        const bool isSwitchedOff = classes[i].ends_with("Toggled");  // until then it would change the totals
        const bool isPlainBolt = classes[i] == "Skill_AttackChain" || classes[i] == "Skill_AttackRadiusLightning";
        // What stands behind kSkill replaces its values: the cost of 2 becomes 5 + 0.5 * i, so 5
        // for the first skill and 8.5 for i = 7. The twelve controls are used in turn: skill 14
        // gets the third, as 14 % 12 is 2. They have no line break at the end, so the next text
        // begins with one.
        data.Write(skill, classes[i],
                   kSkill + std::string(kControls[i % std::size(kControls)]) +
                       "\nskillManaCost = " + std::to_string(5 + 0.5 * static_cast<double>(i)) +
                       "\nspawnObjectsTimeToLive = " + (keepsPets ? "0.0" : "15.0") +
                       "\nspawnObjects = " + Quote(buildsWall ? "play/fence.dbr" : "play/ally.dbr") +
                       "\nbuffSkillName = " + Quote(isSwitchedOff ? "play/aura.dbr" : "play/buff.dbr") +
                       "\nlightningName = " + Quote(isPlainBolt ? "play/lightning.dbr" : "play/lightning2.dbr") + '\n',
                   RecordKind::Skill);
        // A modifier or a secondary skill belongs to the skill before it.
        const std::string link = "link" + Number(i), linkRecord = Quote("play/" + link + ".dbr");
        // Links are used in turn and repeat when there are fewer of them than skills. `links` must
        // not be empty, as the remainder would divide by zero.
        data.Write(link, links[i % links.size()],
                   kSkill + std::string("skillManaCost = 0\nspawnObjects = \"play/ally.dbr\"\n"));
        // These two calls must stay in this order, or the link would follow the skill of the round
        // before.
        addToTree(record);
        addToTree(linkRecord);
        castable += (castable.empty() ? "" : ", ") + record;
        // kCreature already has the level for slot 2, so a level is needed for slot 3 alone. The
        // skill is also the special attack.
        const std::string usesIt = "skillName2 = " + record + "\nskillName3 = " + linkRecord +
                                   "\nskillLevel3 = \"1\"\nspecialAttackSkillName = " + record + '\n';
        const std::string mind = "controller = " + Quote("play/mind" + Number(i % kMinds) + ".dbr") + '\n';
        data.Write("foe_" + skill, "Monster", kCreature + std::string(kFoe) + kLoot + usesIt + mind,
                   RecordKind::Monster);
        // The place in this list decides the foe's camp.
        foes.push_back("play/foe_" + skill + ".dbr");
    }
    data.Write("tree", "", tree);
    // Each active skill of the loop is a template here, so this can't be written before the loop
    // is done.
    data.Write("star", "Skill_AttackRadius",
               kAnswer +
                   std::string("skillExperienceLevels = [50, 200, 800]\ntemplateAutoCast = \"play/when2.dbr\"\n") +
                   "skillTemplates = [" + castable + "]\n");
    data.Write("stars", "", "skillName1 = \"play/star.dbr\"\nskillLevel1 = \"1\"\nskillType1 = \"Effect\"\n");
}

// Needs the copied sample data, since it changes the animations, the hero and the spawning levels
// and appends to the game engine's record.
void WriteCharacters(DataWriter& data) {
    const std::string petSkill = "skillName2 = \"play/skill_attackprojectile.dbr\"\n";
    data.Write("ally", "Pet",
               kCreature + (kFriend + petSkill) + "specialAttackSkillName = \"play/skill_attackprojectile.dbr\"\n");
    // On the same side as the ally, but a Monster, and with no skill named for slot 2.
    data.Write("fence", "Monster", kCreature + std::string(kFriend));
    data.Write("calm", "ControllerMonster", "SightAngerRate = 0\nInnerSightAngerRate = 0\nrandomEmoteChance = 0\n");
    data.Write("dummy", "Monster", std::string(kDummy));
    data.Write("hound", "Monster", kCreature + std::string(kFoe));  // without loot: bosses summon it again and again
    data.Write("whelp", "Monster", kCreature + std::string(kFoe));
    data.Write("prize", "Monster", kCreature + std::string(kFriend));
    // The treasure leads here and from here to the prize: with both limits at 1 and a single name,
    // exactly one prize is spawned.
    data.Write("prizepool", "", "spawnMin = 1\nspawnMax = 1\nname1 = \"play/prize.dbr\"\nweight1 = 100\n");
    data.Write("treasure", "Proxy",
               "difficultyLimitsFile = \"records/spawning/levels.dbr\"\npool1 = "
               "\"play/prizepool.dbr\"\nweight1 = 100\n");
    for (size_t i = 0; i < kMinds; ++i)
        data.Write("mind" + Number(i), "ControllerMonster", kFoesMind, RecordKind::Mind);
    data.Write("guard", "Monster", kCreature + std::string(kWatch));
    // Shared by the guard, who is invincible and sides with the survivors, and by the sentry, who
    // is a foe.
    data.Write("watch", "ControllerMonster", kFoesMind + std::string("RoamBehavior = \"Roam\"\n"), RecordKind::Mind);
    data.Write("sentry", "Monster", kCreature + std::string(kFoe) + "controller = \"play/watch.dbr\"\n");
    data.Write("brood", "Skill_MonsterGenerator", std::string(kBrood), RecordKind::None);
    // Stands still by the dummy's calm controller, but the later life of 100 replaces the dummy's
    // 1000000.
    data.Write("nest", "Monster",
               std::string(kDummy) + "characterLife = 100\nskillName1 = \"play/brood.dbr\"\nskillLevel1 = \"1\"\n");

    std::string animations;
    for (const std::string style : {"unarmed", "sHanded", "melee2h", "ranged2h", "ranged1h", "dHanded", "dualRanged"}) {
        // True for dHanded and dualRanged. A new style whose name begins with d would count as
        // well.
        const bool hasTwoWeapons = style.starts_with("d");
        for (const auto& [type, clip] : kAnimations) {
            // The view makes this compare characters; two bare pointers would compare addresses.
            // So dHandedAttackAnimation1 gets strikeboth.anm and sHandedAttackAnimation1 gets
            // strike.anm.
            const bool usesBoth = hasTwoWeapons && type == std::string_view("Attack");
            animations += style + type + "Animation1 = " +
                          Quote("animations/" + std::string(usesBoth ? "strikeboth" : clip) + ".anm") + '\n';
        }
    }
    data.Change("records/creatures/animations.dbr", animations);
    data.Write("herostats", "", kHeroStats);
    // Both hands come from one row, so that the weapons fit each other.
    const auto& [right, left] = data.GetChance().From(kArms);
    // Refers to the tree, the stars and the badge by name. If `left` is empty, Quote still gives a
    // pair of quotes, and the line keeps its form.
    data.Change(
        "records/creatures/hero.dbr",
        "skillTree2 = \"play/tree.dbr\"\ndevotionTree = \"play/stars.dbr\"\ncharacterLife = [350, 450, "
        "550]\nlootRightHandItem1 = " +
            Quote(right) +
            "\nchanceToEquipLeftHand = 100\nchanceToEquipLeftHandItem1 = 100\nlootLeftHandItem1 = " + Quote(left) +
            "\nchanceToEquipMedal = 100\nchanceToEquipMedalItem1 = 100\nlootMedalItem1 = \"play/badge.dbr\"\n",
        RecordKind::Hero);
    data.Change("records/spawning/levels.dbr",
                "minPlayerLevelEquationEpic = \"1\"\nmaxPlayerLevelEquationEpic = \"5\"\n"
                "minPlayerLevelEquationLegendary = \"1\"\nmaxPlayerLevelEquationLegendary = \"5\"\n");
    // Otherwise an attack that begins under a strong slow would hold a player for minutes.
    for (const char* speed : {"playerAttackSpeed", "playerSpellCastSpeed"})
        data.Append("records/game/gameengine.dbr",
                    speed + std::string("CapMin = [40.0, 40.0, 40.0]\n") + speed + "CapMax = [200.0, 200.0, 200.0]\n");
    data.Append("records/game/gameengine.dbr", "hitStyle = \"ownHit\"\n");
    // The constructor of RandomPlayer reads the difficulty from this record.
    data.Write("game", "", "difficulty = 0\n", RecordKind::Game);
}

// Has to run before WriteCamps, which places the foes that are added here.
void WriteBosses(DataWriter& data, std::vector<std::string>& foes) {
    for (size_t i = 0; i < std::size(kBossSkills); ++i)
        data.Write("boss_skill" + Number(i), kBossSkills[i],
                   kSkill + std::string("spawnObjects = \"play/hound.dbr\"\n"));
    for (size_t i = 0; i < std::size(kBosses); ++i) {
        const std::string number = Number(i);
        std::string skills = "controller = " + Quote("play/boss_mind" + number + ".dbr") + '\n';
        // Slot 1 fills skillName2 and specialAttackSkillName, slot 3 fills skillName4 and
        // specialAttack3SkillName. The skill's number is one ahead because kCreature uses
        // skillName1 for the bite.
        for (size_t slot = 1; slot <= 5; ++slot) {
            // The eight skills form a ring: boss 0 gets 1 to 5, boss 6 gets 7, 0, 1, 2 and 3.
            const std::string skill = Quote("play/boss_skill" + Number((i + slot) % std::size(kBossSkills)) + ".dbr");
            skills += "skillName" + Number(slot + 1) + " = " + skill + "\nspecialAttack" +
                      (slot == 1 ? "" : Number(slot)) + "SkillName = " + skill + '\n';
            // The level that belongs to slot 1 is already in kCreature.
            if (slot > 1) skills += "skillLevel" + Number(slot + 1) + " = \"1\"\n";
        }
        data.Write("boss_mind" + number, kBosses[i].mind, kBossMind);
        data.Write("boss" + number, kBosses[i].monster, kCreature + (std::string(kFoe) + kLoot + skills));
        foes.push_back("play/boss" + number + ".dbr");
    }
}

// Six camps share the foes out.
void WriteCamps(DataWriter& data, const std::vector<std::string>& foes) {
    // The eight bosses alone outnumber the camps, so no pool stays empty.
    constexpr size_t kCamps = 6;
    for (size_t camp = 0; camp < kCamps; ++camp) {
        std::string pool = "spawnMin = 2\nspawnMax = 4\n";
        // Camp 2 takes the foes 2, 8, 14 and so on and numbers them from 1. Neighbours in the list
        // thus end up in different camps.
        for (size_t i = camp, entry = 1; i < foes.size(); i += kCamps, ++entry)
            pool += "name" + Number(entry) + " = " + Quote(foes[i]) + "\nweight" + Number(entry) + " = 100\n";
        data.Write("pool" + Number(camp + 1), "", pool, RecordKind::Pool);
        data.Write("camp" + Number(camp + 1), "Proxy",
                   "difficultyLimitsFile = \"records/spawning/levels.dbr\"\nplacementExtents = 6.0\npool1 = " +
                       Quote("play/pool" + Number(camp + 1) + ".dbr") + "\nweight1 = 100\n",
                   RecordKind::Camp);
    }
}

}  // namespace

// The copies must be there before WriteCharacters changes some of them, and the foes must be
// gathered before WriteCamps. The source paths are relative, so the program has to run in the
// folder that holds data and tests. A copy that fails throws.
std::string WriteData(const std::string& folder, const std::string& errands, unsigned seed) {
    using enum std::filesystem::copy_options;
    std::filesystem::copy("data", folder, recursive | overwrite_existing);
    // Comes second, so that the test's files replace sample files of the same name.
    std::filesystem::copy("tests/play/data", folder, recursive | overwrite_existing);
    std::filesystem::create_directories(folder + "/play");
    DataWriter data(folder, seed);
    std::vector<std::string> foes;
    WriteItems(data);
    WriteThings(data);
    WriteSkills(data, foes);
    WriteCharacters(data);
    WriteBosses(data, foes);
    WriteCamps(data, foes);
    // Draws from the same source after all the records, so the errands don't shift what those got
    // from the seed.
    TakeErrands(errands, folder, data.GetChance());
    return data.DescribeDrawn();
}

// Gives the sample items first, then the rows of kItems. The badge and the skills that WriteItems
// also writes are left out.
std::vector<std::string> GetItemRecords() {
    std::vector<std::string> records;
    for (const std::string name : kSampleItems) records.push_back("records/items/" + name + ".dbr");
    for (const auto& item : kItems) records.push_back("play/" + std::string(item.name) + ".dbr");
    return records;
}

}  // namespace GAME::play
