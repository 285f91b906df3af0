/*
 * Reads a monster's fixed values from its record once and keeps them in an object that the
 * monsters of that record refer to. The classification is read first, because the icon and the
 * three speed-cap entries are picked by it; the other values come straight from the record. Get
 * goes through the shared record storage, while GetDefault keeps one profile made from an empty
 * table. The speed-cap members refer to the constant tables here, so a profile holds only the
 * names of the caps, and their numbers are looked up when a speed is capped.
 */
#include "game/monsters/MonsterProfile.h"

#include <algorithm>

#include "engine/core/Numbers.h"
#include "engine/objects/ObjectManager.h"
#include "game/core/GameEngine.h"
#include "game/foundation/RecordShare.h"

namespace GAME {

namespace {

// The first row is for monsters, the second for bosses.
constexpr SpeedCapKeys kRunSpeedCaps[] = {{"monsterRunSpeedCapMin", "monsterRunSpeedCapMax"},
                                          {"bossRunSpeedCapMin", "bossRunSpeedCapMax"}};
constexpr SpeedCapKeys kSpellCastSpeedCaps[] = {{"monsterSpellCastSpeedCapMin", "monsterSpellCastSpeedCapMax"},
                                                {"bossSpellCastSpeedCapMin", "bossSpellCastSpeedCapMax"}};
constexpr SpeedCapKeys kAttackSpeedCaps[] = {{"monsterAttackSpeedCapMin", "monsterAttackSpeedCapMax"},
                                             {"bossAttackSpeedCapMin", "bossAttackSpeedCapMax"}};

// Gives the row of the cap tables, 0 or 1. Every classification that compares equal to or above
// Boss takes row 1, so the order of the enumerators matters.
int IsBoss(MonsterClassification classification) { return classification >= MonsterClassification::Boss; }

std::string FindIcon(MonsterClassification classification) {
    // The number of the classification is the index, so the order must follow the enumerators,
    // which have to stay within 0 to 4.
    constexpr RecordKey kIcons[] = {"CommonIcon", "ChampionIcon", "HeroIcon", "BossIcon", "QuestIcon"};
    const LoadTable& icons = ObjectManager::GetLoadTable("records/ui/inworld/enemyicons/enemyicontable.dbr");
    return icons.GetString(kIcons[static_cast<int>(classification)]);
}

unsigned ReadPercent(const LoadTable& record, RecordKey key, int def = 0) {
    return static_cast<unsigned>(record.GetInt(key, def));
}

// Items without a chance of their own always drop.
std::vector<PerPlayerItemDrop> ReadDrops(const LoadTable& record) {
    std::vector<int> chances;
    record.GetIntArray("perPartyMemberDropChance", chances);
    std::vector<PerPlayerItemDrop> drops;
    for (const std::string& name : record.GetStringArray("perPartyMemberDropItemName")) {
        // The size before the push is the index of this name, which pairs it with the chance at
        // the same place.
        const size_t i = drops.size();
        // Three names with the chances 150 and -5 get 100, 0 and 100: the first two are clamped,
        // and the third has no entry.
        drops.push_back({name, i < chances.size() ? std::clamp(chances[i], 0, 100) : 100});
    }
    return drops;
}

float Square(float value) { return value * value; }

MonsterClassification ReadClassification(const LoadTable& record) {
    const std::string word = record.GetString("monsterClassification");
    const MonsterClassification classification = GameEngine::ResolveMonsterClassificationEnum(word);
    // Common is also the result for a word that can't be resolved, so the word itself has to be
    // compared. An empty word passes silently as Common.
    if (classification == MonsterClassification::Common && !word.empty() && word != "Common")
        ReportMistake(record.GetName(), "there is no \"monsterClassification\" \"" + word + "\"");
    return classification;
}

}  // namespace

// Members are initialised in the order of their declaration, whatever the order of this list, so
// the classification must stay declared before the icon and the caps.
MonsterProfile::MonsterProfile(const LoadTable& record)
    : classification(ReadClassification(record)),
      icon(FindIcon(classification)),
      runSpeedCap(kRunSpeedCaps[IsBoss(classification)]),
      spellCastSpeedCap(kSpellCastSpeedCaps[IsBoss(classification)]),
      attackSpeedCap(kAttackSpeedCaps[IsBoss(classification)]),

      alertSoundChance(ReadPercent(record, "alertSoundChance")),
      alertAnimChance(ReadPercent(record, "alertAnimChance")),
      rallySoundChance(ReadPercent(record, "rallySoundChance")),
      rallyAnimChance(ReadPercent(record, "rallyAnimChance")),
      rampageSoundChance(ReadPercent(record, "rampageSoundChance")),
      fleeSoundChance(ReadPercent(record, "fleeSoundChance")),
      fleeAnimChance(ReadPercent(record, "fleeAnimChance")),
      waitingAnimChance(ReadPercent(record, "waitingAnimChance", 50)),
      rampageSoundDelay(SecondsToMs(record.GetFloat("rampageSoundDelay"))),
      waitingAnimDelay(BoundMs(record.GetInt("waitingAnimDelay", 5000))),
      minAmbientMs(record.GetFloat("ambientPeriodMin") * 1000),
      maxAmbientMs(record.GetFloat("ambientPeriodMax") * 1000),
      music(record.GetString("MonsterMusic")),
      musicRadiusSquared(Square(record.GetFloat("MonsterMusicRadius"))),

      showStatusWidget(record.GetBool("showStatusWidgetWhenPet")),
      statusIcon(record.GetString("StatusIcon")),
      statusIconRed(record.GetString("StatusIconRed")),
      deathFromEnemyRange(record.GetFloat("deathFromEnemyRange")),
      deathFromEnemyDelay(record.GetFloat("deathFromEnemyDelay")),
      meshes(record.GetStringArray("monsterMesh")),
      baseTextures(record.GetStringArray("monsterBaseTexture")),
      bumpTextures(record.GetStringArray("monsterBumpTexture")),
      perPlayerDrops(ReadDrops(record)),
      lifetime(BoundMs(record.GetInt("lifeTime"))),
      treasureProxy(record.GetString("treasureProxyName")),
      ambushDissolveTime(BoundMs(record.GetInt("ambushDissolveTime"))),
      ambushDissolveTexture(record.GetString("ambushDissolveTexture", "System/Textures/Cloud.tex")),
      dropsItems(record.GetBool("dropItems", true)),
      givesExperience(record.GetBool("giveXP", true)),
      healthGainOnKill(record.GetInt("healthGainOnKillPct")),
      healthGainOnKillDifficulty(static_cast<unsigned>(record.GetInt("healthGainOnKillDifficulty"))) {}

const MonsterProfile& MonsterProfile::Get(const LoadTable& record) {
    return GetSharedFromRecord<MonsterProfile>(record);
}

const MonsterProfile& MonsterProfile::GetDefault() {
    // Built on the first call and kept until the program ends, so the reference stays valid. With
    // nothing in the table, the reads fall back to their defaults, such as 50 for
    // waitingAnimChance and true for dropsItems.
    static const MonsterProfile profile{LoadTable()};
    return profile;
}

}  // namespace GAME
