/*
 * Keeps the skill buffs running on the character, from creation to removal, and turns skills and
 * buffs into replicas and back. Each running buff sits in m_buffs under its record name with up to
 * three modifier skills, so there is one buff per name. Every start goes through CreateSkillBuff
 * and every end through TakeDownBuff, and both finish their change to m_buffs with
 * BuffsHaveChanged. The Get...Replica methods describe the present state, and the Set...Replica
 * methods rebuild it by creating what is missing and restoring state by name.
 */
#include <algorithm>
#include <unordered_set>

#include "game/character/Character.h"
#include "game/core/GameEngine.h"
#include "game/inventory/EquipmentTypes.h"
#include "game/skills/buffs/Skill_Modifier.h"
#include "game/skills/manager/SkillManagerWalks.h"
#include "game/skills/manager/SkillServicesBase.h"

namespace GAME {

// --- Applying and removing -------------------------------------------------------------------------------------------

void SkillManager::CreateRemoveSkillBuff(const SkillBuffTransfer& transfer, bool silent) {
    // The old buff goes first in every case. A transfer with level 0 is therefore a plain removal,
    // and one for a dead character also only removes.
    TakeDownBuff(transfer.buffName, silent);
    if (transfer.level == 0 || !m_parent->IsAlive()) return;

    // Builds the replica of a skill that is already switched on, with subLevel equal to the
    // learned level: level 5 gives level 5 and subLevel 5. CreateSkillBuff can then treat a new
    // buff and a restored one alike.
    const auto activate = [](const std::string& name, unsigned level, unsigned devotionLevel) {
        const int learned = static_cast<int>(level);
        return SkillReplica{.recordName = name,
                            .state = {.level = learned, .enabled = true, .devotionLevel = devotionLevel},
                            .activeState = {.subLevel = learned, .active = true, .transition = true}};
    };
    SkillBuffReplica buff{.buff = activate(transfer.buffName, transfer.level, transfer.devotionLevel),
                          .timeToLive = transfer.timeToLive,
                          .casterId = transfer.casterId,
                          .aura = transfer.aura,
                          .parentSkillName = transfer.parentSkillName,
                          .seed = transfer.seed};
    // Modifiers keep their slots and get a devotion level of 0. A slot with an empty name stays in
    // place and is skipped later by CreateSkillBuff.
    std::ranges::transform(transfer.modifiers, buff.modifiers, [&](const SkillNameAndLevel& modifier) {
        return activate(modifier.name, modifier.level, 0);
    });
    CreateSkillBuff(buff, false);
}

// The copy gets a little more time than the original, so that it ends when the message of the end arrives and not
// before.
void SkillManager::RenewCopyOfBuff(const SkillBuffTransfer& renewal) {
    constexpr int kLag = 250;  // ms
    const auto running = m_buffs.find(renewal.buffName);
    if (running == m_buffs.end() || renewal.timeToLive <= 0) return;
    SkillBuff& buff = *running->second.buff;
    // Only the caster's own buff is extended, so a renewal for another caster's buff of the same
    // name changes nothing. A renewal of 5000 ms sets 5250 ms here.
    if (buff.GetCasterId() == renewal.casterId) buff.Renew(renewal.timeToLive + kLag);
}

// Builds a buff and its modifiers from a replica and starts it on the character. With
// fromReplication set, both the end of a replaced buff and the activation of the new one are
// passed on as replicated.
void SkillManager::CreateSkillBuff(const SkillBuffReplica& replica, bool fromReplication) {
    // The manager and the temporary mark are set before any state arrives, and the learned state
    // comes before the active state. GetSkillAttributes relies on the temporary mark to count
    // buffs without asking whether they are enabled.
    const auto restore = [&](Skill& skill, const SkillReplica& from) {
        skill.SetManager(this);
        skill.SetAsTempSkill();
        skill.ReceiveStateUpdate(from.state, true);
        skill.ReceiveActiveUpdate(*m_parent, from.activeState, fromReplication);
    };
    auto* buff = ObjectManager::CreateObjectFromFile<SkillBuff>(replica.buff.recordName);
    if (!buff) return;
    // Done only once the new object exists, so a record that can't be loaded leaves a running buff
    // alone. It must come before the emplace below, which wouldn't replace an entry of the same
    // name.
    TakeDownBuff(replica.buff.recordName, fromReplication);

    if (replica.aura) buff->SetAsAura();
    restore(*buff, replica.buff);
    buff->SetCasterId(replica.casterId);
    buff->SetSeed(replica.seed);
    // The parent skill travels as a name and is looked up among the caster's skills, which gives
    // the object id valid here. If the caster doesn't exist, the parent skill id is left unset.
    if (const auto* caster = ObjectManager::GetObject<Character>(replica.casterId))
        buff->SetParentSkillId(caster->GetSkillManager().FindSkillId(replica.parentSkillName.c_str()));

    BuffEntry entry{.buff = buff};
    for (size_t i = 0; i < std::size(entry.modifiers); ++i) {
        const SkillReplica& from = replica.modifiers[i];
        // An empty name marks an unused slot. That slot, like one whose record can't be created,
        // stays null in the entry, and TakeDownBuff passes over it.
        if (from.recordName.empty()) continue;
        entry.modifiers[i] = ObjectManager::CreateObjectFromFile<Skill_Modifier>(from.recordName);
        if (!entry.modifiers[i]) continue;
        restore(*entry.modifiers[i], from);
        buff->AddModifier(entry.modifiers[i]->GetObjectId());
    }
    // Installing comes last, when the buff has its state, modifiers and lifetime and can already
    // be found in m_buffs. TakeDownBuff holds the matching UnInstall.
    buff->SetTimeToLive(replica.timeToLive);
    m_buffs.emplace(replica.buff.recordName, entry);
    BuffsHaveChanged();
    buff->Install(m_parent);
}

// Ends the buff of that name and destroys it with its modifiers; an unknown name does nothing. The
// entry is copied and erased first, so code that runs while the skills shut down no longer finds
// the buff in m_buffs.
void SkillManager::TakeDownBuff(const std::string& name, bool silent) {
    const auto buff = m_buffs.find(name);
    if (buff == m_buffs.end()) return;
    const BuffEntry entry = buff->second;
    m_buffs.erase(buff);
    for (Skill* skill : {static_cast<Skill*>(entry.buff), entry.modifiers[0], entry.modifiers[1], entry.modifiers[2]}) {
        if (!skill) continue;
        // Default states set the level to 0 and switch the skill off. This must happen before the
        // object is destroyed, while the skill can still undo its effect on the character.
        skill->ReceiveStateUpdate({}, true);
        skill->ReceiveActiveUpdate(*m_parent, {}, silent);
        if (skill == entry.buff) skill->UnInstall(m_parent);
        ObjectManager::DestroyObject(skill);
    }
    BuffsHaveChanged();
}

// Must follow every change to m_buffs. It rebuilds the list of buff ids from scratch, so no id of
// a destroyed buff remains, and raises the change count so that values computed earlier are no
// longer taken as valid.
void SkillManager::BuffsHaveChanged() {
    m_uiTempSkills.clear();
    for (const auto& [name, entry] : m_buffs) m_uiTempSkills.push_back(entry.buff->GetObjectId());
    NoteChange();
}

// Takes the first entry until none is left, as each call erases one and would invalidate an
// iterator held across it. The name is passed as a copy because the key itself is destroyed during
// the call.
void SkillManager::RemoveSkillBuffs() {
    while (!m_buffs.empty()) TakeDownBuff(std::string(m_buffs.begin()->first), false);
    ForgetMissingBuffs();
}

// The callback erases entries of m_buffs, so ForEachBuff has to tolerate buffs vanishing during
// its walk. Buffs that don't ask to be removed on death stay.
void SkillManager::RemoveBuffsOfTheDead() {
    ForEachBuff([this](const SkillBuff& buff) {
        if (buff.ShouldRemoveOnDeath()) TakeDownBuff(buff.GetObjectName(), false);
    });
    ForgetMissingBuffs();
}

// Forgets the buffs that the character doesn't have, including those that were sent but haven't arrived: a dead
// character won't get them, and while they are listed nobody could apply them again.
void SkillManager::ForgetMissingBuffs() {
    if (!m_services) return;
    // Walks a copy, since RemoveSkillBuff may change the list that GetBuffList refers to.
    for (const SkillBuffTransfer& sent : std::vector(m_services->GetBuffList())) {
        if (!IsSkillBuffActive(sent.buffName)) m_services->RemoveSkillBuff(sent.buffName, false);
    }
}

// Besides the buffs in m_buffs, active skills and item skills are asked to end the buffs they hold
// on their own character. DispelSkillDeBuffs needs only the first of these walks.
void SkillManager::DispelSkillBuffs() {
    ForEachBuff([this](SkillBuff& buff) { buff.DispelBuff(*m_parent); });
    ForEachSkillOf(m_activeSkills, [this](Skill& skill) { skill.DispellSelfBuff(*m_parent); });
    ForEachSkillOf(m_itemSkills, [this](Skill& skill) { skill.DispellSelfBuff(*m_parent); });
}

void SkillManager::DispelSkillDeBuffs() {
    ForEachBuff([this](SkillBuff& buff) { buff.DispelDeBuff(*m_parent); });
}

// Buffs recorded under the engine's player id are reassigned to this character's object id; other
// casters are left as they are.
void SkillManager::ResetBuffSkillCasterId() {
    ForEachBuff([this](SkillBuff& buff) {
        if (buff.GetCasterId() == gGameEngine->GetPlayerId()) buff.SetCasterId(m_parent->GetObjectId());
    });
}

// --- Replicas --------------------------------------------------------------------------------------------------------

namespace {

// A null skill gives an empty replica, which keeps the modifier slots of a buff aligned and is
// skipped when the buff is created again.
SkillReplica Describe(const Skill* skill, Skill_Operation operation = Skill_Operation::None) {
    if (!skill) return {};
    return {.recordName = skill->GetObjectName(),
            .state = skill->GetSkillState(),
            .activeState = skill->GetActiveState(),
            .operation = operation};
}

}  // namespace

void SkillManager::GetSkillReplica(std::vector<SkillReplica>& out) const {
    for (const Skill* skill : m_skills) {
        if (skill->GetSkillLevel() > 0 && !skill->IsStaticSkill())
            out.push_back(Describe(skill, skill->GetSkillOperation()));
    }
}

// Keeps the order of m_itemSkills, by which SetItemSkillReplica tells skills of the same name
// apart.
void SkillManager::GetItemSkillReplica(std::vector<SkillReplica>& out) const {
    for (const Skill* skill : m_itemSkills) {
        if (skill->GetSkillLevel() > 0 && !skill->IsStaticSkill()) out.push_back(Describe(skill));
    }
}

void SkillManager::GetSkillBuffReplica(std::vector<SkillBuffReplica>& out) const {
    for (const auto& [name, entry] : m_buffs) {
        const SkillBuff& buff = *entry.buff;
        // Sent by name, the counterpart of the lookup in CreateSkillBuff. The name is empty if the
        // parent skill no longer exists.
        const auto* parentSkill = ObjectManager::GetObject<Skill>(buff.GetParentSkillId());
        out.push_back(
            {.buff = Describe(&buff),
             .modifiers = {Describe(entry.modifiers[0]), Describe(entry.modifiers[1]), Describe(entry.modifiers[2])},
             .timeToLive = buff.TrackableRemainingTime(m_parent->GetObjectId()),
             .casterId = buff.GetCasterId(),
             .aura = buff.IsAura(),
             .parentSkillName = parentSkill ? parentSkill->GetObjectName() : std::string(),
             .seed = buff.GetSeed()});
    }
}

void SkillManager::GetSkillServicesReplica(std::vector<SkillBuffTransfer>& out) const {
    if (!m_services) return;
    const std::vector<SkillBuffTransfer>& buffs = m_services->GetBuffList();
    out.insert(out.end(), buffs.begin(), buffs.end());
}

void SkillManager::RestoreSkill(unsigned skillId, const SkillReplica& replica) {
    auto* skill = ObjectManager::GetObject<Skill>(skillId);
    if (!skill) return;
    skill->ReceiveStateUpdate(replica.state, true);
    // What is off and stays off would only show and sound its end.
    const auto isOff = [](const SkillActiveState& state) { return !state.active && state.subLevel == 0; };
    if (isOff(skill->GetActiveState()) && isOff(replica.activeState)) return;
    skill->ReceiveActiveUpdate(*m_parent, replica.activeState, true);
}

// The replicas name every learned skill. Any other skill that has a level here, such as from the character's record,
// was unlearned.
void SkillManager::SetSkillReplica(const std::vector<SkillReplica>& replicas) {
    unsigned masteryId = 0;
    std::unordered_set<unsigned> learned;
    for (const SkillReplica& replica : replicas) {
        const char* name = replica.recordName.c_str();
        if (FindSkillId(name) == 0) {
            unsigned parentId = 0;
            // The level is raised to at least 0 before the conversion, as -1 would turn into a
            // huge unsigned number. Whatever the call leaves in masteryId reaches the next
            // replica, while parentId starts again at 0.
            CreateAndLoadSkill(name, static_cast<unsigned>(std::max(replica.state.level, 0)), replica.operation,
                               masteryId, parentId);
        }
        RestoreSkill(FindSkillId(name), replica);
        learned.insert(FindSkillId(name));
    }
    for (const Skill* skill : m_skills) {
        // Static skills are exempt because GetSkillReplica never lists them; their absence doesn't
        // mean that they were unlearned.
        if (skill->GetSkillLevel() < 1 || skill->IsStaticSkill() || learned.contains(skill->GetObjectId())) continue;
        SkillReplica takenBack = Describe(skill);
        takenBack.state.level = 0;
        takenBack.activeState = {};
        RestoreSkill(skill->GetObjectId(), takenBack);
    }
}

// Only restores their state: the item skills themselves are created with their items. Several items may give a skill of
// the same name, in the same order on every machine.
void SkillManager::SetItemSkillReplica(const std::vector<SkillReplica>& replicas) {
    // Each match is struck off this copy, so duplicates pair up in order: with skills A, B, A and
    // replicas A, A, the first replica goes to the first A and the second to the last. A replica
    // without a match is ignored.
    std::vector<Skill*> waiting = m_itemSkills;
    for (const SkillReplica& replica : replicas) {
        const auto skill = std::ranges::find(waiting, replica.recordName, &Skill::GetObjectName);
        if (skill == waiting.end()) continue;
        // Read before the erase, which invalidates the iterator.
        const unsigned skillId = (*skill)->GetObjectId();
        waiting.erase(skill);
        RestoreSkill(skillId, replica);
    }
}

// A buff of the same name is replaced, but running buffs that the replicas don't mention are not
// removed.
void SkillManager::SetSkillBuffReplica(const std::vector<SkillBuffReplica>& replicas) {
    for (const SkillBuffReplica& replica : replicas) CreateSkillBuff(replica, true);
}

void SkillManager::SetSkillServicesReplica(const std::vector<SkillBuffTransfer>& buffs) {
    if (!m_services) return;
    for (const SkillBuffTransfer& buff : buffs) m_services->CreateUpdateSkillBuff(buff, {}, EquipmentHandTypes::None);
}

}  // namespace GAME
