// A shrine's loading, look and saving. How players restore it is in StaticShrineRestoration.cpp.
#include "game/world/places/StaticShrine.h"

#include <algorithm>
#include <utility>

#include "engine/core/Engine.h"
#include "engine/core/GameInfo.h"
#include "engine/data/BinaryStream.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/graphics/AnimationEvents.h"
#include "engine/map/MinimapGameNugget.h"
#include "engine/network/NetPacketBuffers.h"
#include "engine/objects/ObjectManager.h"
#include "engine/world/World.h"
#include "game/items/ItemRelic.h"
#include "game/world/spawning/Proxy.h"

namespace GAME {

REGISTER_CLASS(StaticShrine, FixedActor)

// --- Loading --------------------------------------------------------------------------------------------------------

void StaticShrine::Load(const LoadTable& record) {
    m_bindRadius = record.GetFloat("bindRadius");
    // Has to come before the next lines, because it sets m_isDisabled.
    LoadForDifficulty(record);
    m_hidesMapIcon = m_isDisabled || record.GetBool("hideMapIcon");
    // A disabled shrine skips even the base class's loading. PreLoad and InitialUpdate turn back
    // on the same flag.
    if (m_isDisabled) return;

    FixedActor::Load(record);
    m_lockedTextTag = record.GetString("lockedTextTag");
    m_devotionPoints = record.GetInt("devotionPoints");
    for (const Offering& offering : m_offerings) ObjectManager::CacheEx(offering.record);
    SetDescriptionVisible(true);
    LoadLooks(record);
    m_questMarker.Load(record);
    m_hooks.Load(GetObjectId(), record, "shrineHooks");
}

// The keys begin with the difficulty: "normalOffering1", "epicMonsterSpawn", "legendaryXPReward".
void StaticShrine::LoadForDifficulty(const LoadTable& record) {
    constexpr const char* kPrefixes[] = {"normal", "epic", "legendary"};
    const auto difficulty = static_cast<size_t>(gEngine->GetGameInfo()->GetDifficulty());
    // A difficulty without a prefix leaves the fields below as they were.
    if (difficulty >= std::size(kPrefixes)) return;
    const std::string prefix = kPrefixes[difficulty];
    // The keys count from 1 and the array from 0: on normal, m_offerings[0] takes
    // "normalOffering1".
    for (size_t i = 0; i < m_offerings.size(); ++i)
        m_offerings[i].record = record.GetString(prefix + "Offering" + std::to_string(i + 1));
    m_monsterSpawn = record.GetString(prefix + "MonsterSpawn");
    m_experienceReward = record.GetInt(prefix + "XPReward");
    m_lootTable = record.GetString(prefix + "LootTable");
    m_isLocked = record.GetBool(prefix + "Locked");
    m_isDisabled = record.GetBool(prefix + "Disabled");
}

void StaticShrine::LoadLooks(const LoadTable& record) {
    // The state's name is the prefix for StateLook, which makes "dormantAnimation" of "dormant".
    // The effect that stays attached and its attachment point don't follow that pattern, so their
    // keys are given in full.
    const auto load = [&](Look& look, const char* state, RecordKey effect, RecordKey attachPoint) {
        look.stateLook.Load(record, state);
        look.effectName = record.GetString(effect);
        look.attachPoint = record.GetString(attachPoint);
    };
    load(m_dormant, "dormant", "dormantLoopingEffect", "dormantLoopingAttachment");
    load(m_transition, "dormantToRestored", "dormantToRestoredEffect", "dormantToRestoredEffectAttachment");
    load(m_restored, "restored", "restoredLoopingEffect", "restoredLoopingAttachment");
    m_proxyActivateSound.SetRecord(record.GetString("proxyActivateSound"));
}

bool StaticShrine::PreLoad(bool wait) {
    // The editor stops here as well, but after the base class has been preloaded, so it gets
    // neither a proxy nor items for the offerings.
    if (m_isDisabled || !FixedActor::PreLoad(wait) || gEngine->IsEditor()) return false;
    // A saved id may now belong to a different proxy.
    const Proxy* saved = GetProxy();
    // With the id at 0, a shrine that has a monster spawn gets a new proxy below.
    if (!saved || !PathStringEqualsNoCase(saved->GetObjectName(), m_monsterSpawn)) m_proxyId = 0;

    // Offerings are loaded only if there is no proxy to create, and only while none of them has an
    // item, so that another PreLoad doesn't create the items twice.
    if (!m_monsterSpawn.empty() && !HasProxy()) {
        CreateProxy();
    } else if (std::ranges::none_of(m_offerings, &Offering::itemId)) {
        LoadOffering1();
        LoadOffering2();
        LoadOffering3();
    }
    for (Look* look : {&m_dormant, &m_transition, &m_restored}) look->stateLook.PreLoad(wait);
    m_proxyActivateSound.PreLoad();
    return true;
}

// The guardians' level limits are those at the shrine's position.
void StaticShrine::CreateProxy() {
    // The proxy's data is loaded separately further down, because the place for its limits has to
    // be set before that.
    auto* proxy = ObjectManager::CreateObjectFromFile<Proxy>(m_monsterSpawn, 0, /*load=*/false);
    if (!proxy) return;
    m_proxyId = proxy->GetObjectId();
    proxy->SetLimitsLocation(GetCoords());
    ObjectManager::LoadObjectData(proxy);
    gEngine->GetWorld()->AddEntity(proxy, GetCoords(), /*preload=*/false);
    proxy->PreLoad(false);
}

void StaticShrine::LoadOffering(Offering& offering) {
    Item* item = ObjectManager::CreateObjectFromFile<Item>(offering.record);
    if (!item) {
        // Without an item, the texts are a blank and itemId isn't set.
        offering.displayName = L" ";
        offering.bitmapName = " ";
        return;
    }
    item->SuppressTextDirections(true);
    item->SetCraftingDisplay(true);
    // A relic is completed before its name and bitmap are read, so that they are those of the
    // complete one.
    if (auto* relic = DynamicCast<ItemRelic>(item)) relic->MakeComplete();
    offering.displayName = item->GetGameDescription(/*noColour=*/true, /*highlight=*/false);
    item->GetBitmapName(offering.bitmapName);
    // The item stays alive behind its id until OnDestroy destroys it.
    offering.itemId = item->GetObjectId();
}

// Gives the names from the record, so it doesn't depend on the items that PreLoad creates.
void StaticShrine::GetItems(std::string& first, std::string& second, std::string& third) const {
    first = m_offerings[0].record;
    second = m_offerings[1].record;
    third = m_offerings[2].record;
}

void StaticShrine::OnDestroy() {
    // Each id is cleared as its item is destroyed, so that it can't be used again.
    for (Offering& offering : m_offerings) ObjectManager::DestroyObject(std::exchange(offering.itemId, 0u));
    // A proxy that stands in the world, or comes back with the level, belongs to the level.
    if (Proxy* proxy = GetProxy(); proxy && !proxy->IsInWorld() && !WasRestored()) ObjectManager::DestroyObject(proxy);
    FixedActor::OnDestroy();
}

// --- States and their looks -----------------------------------------------------------------------------------------

void StaticShrine::InitialUpdate() {
    if (m_isDisabled) return;
    FixedActor::InitialUpdate();
    if (!gEngine->IsEditor()) SetDynamicObstacle(true);
    // A shrine that was preloaded before it had a position couldn't place its proxy then.
    if (Proxy* proxy = GetProxy(); proxy && !proxy->IsInWorld())
        gEngine->GetWorld()->AddEntity(proxy, GetCoords(), /*preload=*/false);

    ApplyPendingState();
    // A saved or replicated state has precedence. Only a shrine without one begins as Restored or
    // Dormant, depending on what the main player has done before.
    if (m_state != StaticShrine_State::None) return;
    const auto first = IsActiveForMainPlayer() ? StaticShrine_State::Restored : StaticShrine_State::Dormant;
    SetShrineState(first, /*instant=*/true);
}

// The states between dormant and restoring have no look of their own: they keep the dormant one.
void StaticShrine::ApplyPendingState() {
    // The pending state is cleared before it is applied, because SetShrineState calls this method
    // again. If it were still there, the two would call each other without end.
    const StaticShrine_State state = std::exchange(m_pendingState, StaticShrine_State::None);
    if (state == StaticShrine_State::None) return;
    // A saved Guarded is applied in two steps: Dormant sets up the clip and the effect, then
    // Guarded follows.
    if (state == StaticShrine_State::Guarded || state == StaticShrine_State::Engaged)
        SetShrineState(StaticShrine_State::Dormant, /*instant=*/true);
    SetShrineState(state, /*instant=*/true);
}

void StaticShrine::SetShrineState(StaticShrine_State state, bool instant) {
    ApplyPendingState();  // a command can come before the first update, and is newer than the saved state
    // Compared only now, because the pending state may just have changed m_state. If Dormant was
    // pending and Dormant is commanded, its look is set up once and not twice.
    if (state == m_state) return;
    // Has to precede the switch: an instant Restoring calls this method again and ends in
    // Restored, which a later assignment would overwrite with Restoring.
    m_state = state;
    switch (state) {
        case StaticShrine_State::Dormant:
            GoDormant(instant);
            StartDormantEffect();
            break;
        case StaticShrine_State::Guarded:
            m_proxyActivateSound.Play(GetCoords());
            break;
        case StaticShrine_State::Restoring:
            GoDormantToRestored(instant);
            StartActiveEffect();
            if (instant) SetShrineState(StaticShrine_State::Restored, instant);  // no "End" event will come
            break;
        case StaticShrine_State::Restored:
            GoRestored(instant);
            StartRestoredEffect();
            break;
        default:
            break;
    }
}

void StaticShrine::AnimationCallback(int channel, const Name& event) {
    FixedActor::AnimationCallback(channel, event);
    // The end of a clip in any other state changes nothing, so a clip that ends late can't restore
    // a dormant shrine.
    if (event == kAnimationEnd && m_state == StaticShrine_State::Restoring)
        SetShrineState(StaticShrine_State::Restored, /*instant=*/false);
}

// Returns false if there was no clip to play. An instant change to a clip that doesn't loop shows
// its last pose, without sound or effect pack, and returns true even without a clip. A loop has no
// last pose, so it is started in either case, and an instant change omits only the sound.
bool StaticShrine::PlayAnimationAndFX(bool instant, Look& look, bool loop) {
    if (instant && !loop) {
        look.stateLook.PoseAtEnd(*this);
        return true;
    }
    if (!look.stateLook.PlayClip(*this, loop)) return false;
    if (instant) return true;
    look.stateLook.PlaySound(*this);
    if (&look == &m_transition) look.stateLook.ShowEffect(*this);  // only the transition has an effect pack
    return true;
}

void StaticShrine::GoRestored(bool instant) {
    PlayAnimationAndFX(instant, m_restored, /*loop=*/true);
    // The hook doesn't depend on the clip or on instant, so it also runs when a shrine comes up as
    // restored after loading.
    m_hooks.ExecuteObjectHook(ShrineHookPack::kOnRestored, GetObjectId());
}

void StaticShrine::StartEffect(Look& look) {
    // The dormant effect has to give way before any other starts, or it would go on beside it. If
    // the dormant look itself is started, its former effect is let go before the new one is
    // loaded.
    PlaceEffectsInWorld();
    look.effect.LoadFX(look.effectName, this, Name::Create(look.attachPoint));
    look.effect.StartFx();
}

// Only the dormant effect is ever detached from the shrine.
void StaticShrine::PlaceEffectsInWorld() {
    // Stopped before it is released, so that the effect left at the shrine's position is already
    // ending.
    m_dormant.effect.StopFx();
    m_dormant.effect.ReleaseFx(GetCoords());
}

// --- Texts and map --------------------------------------------------------------------------------------------------

bool StaticShrine::IsOfInterest() const {
    // A guarded shrine isn't of interest, nor is one that is just being restored.
    return m_state == StaticShrine_State::Dormant || m_state == StaticShrine_State::Engaged ||
           (m_state == StaticShrine_State::Restored && !m_isDisabled);
}

std::wstring StaticShrine::GetGameDescription(bool, bool highlight) const {
    if (m_state == StaticShrine_State::Restored) return Describe("tagShrineRestored", highlight, L"", "");
    // The text goes by the record and not by living guardians, so a shrine with a monster spawn is
    // called desecrated until it is restored. The lock's text is added only while it is locked.
    return Describe(m_monsterSpawn.empty() ? "tagShrineRuined" : "tagShrineDesecrated", highlight, L"^n",
                    m_isLocked ? m_lockedTextTag : "");
}

void StaticShrine::AppendDetailMapData(std::vector<MinimapGameNugget>& out) {
    // Hides only the shrine's own icon; its guardians are still marked below.
    if (!m_hidesMapIcon)
        out.push_back(MinimapGameNugget::At(GetCoords(), MinimapGameNugget::kStaticShrine,
                                            GetGameDescription(/*noColour=*/false, /*highlight=*/false)));
    const Proxy* proxy = GetProxy();
    // Guardians are marked only between the proxy's run and the next state, which is while the
    // shrine is Guarded.
    if (!proxy || proxy->GetState() != Proxy::State::HasRun || m_state != StaticShrine_State::Guarded) return;
    const std::wstring name =
        LocalizationManager::Instance().Localize("SimpleStringFormat", "tagDevotionShrineGuardian");
    for (const unsigned id : GetGuardians()) {
        const auto* guardian = ObjectManager::GetObject<Entity>(id);
        // An id may no longer lead to an entity, and a guardian without a region has no place on
        // the map.
        if (guardian && guardian->GetRegion()) m_questMarker.AppendDetailMapData(guardian->GetCoords(), name, out);
    }
}

// --- Saving and replication -----------------------------------------------------------------------------------------

// The state that the shrine will have once its pending state or command has been applied.
StaticShrine_State StaticShrine::GetLastingState() const {
    const StaticShrine_State state = m_pendingState != StaticShrine_State::None ? m_pendingState : m_state;
    // Once the reward is given, at least Restoring is saved: Engaged (4) becomes Restoring (5),
    // while Restored (6) stays. A reloaded shrine thus doesn't fall back to a state before its
    // reward.
    return m_isRewardGiven ? std::max(state, StaticShrine_State::Restoring) : state;
}

static StaticShrine_State ToShrineState(int number) {
    using enum StaticShrine_State;
    // Any other number gives None. A saved 3, for instance, leaves nothing pending, and
    // InitialUpdate chooses the first state.
    for (const StaticShrine_State state : {Dormant, Guarded, Engaged, Restoring, Restored})
        if (static_cast<int>(state) == number) return state;
    return None;
}

void StaticShrine::SaveState(BinaryWriter& writer) {
    FixedActor::SaveState(writer);
    // A shrine saved before its first update has its state only in m_pendingState, so m_state
    // alone would lose it. RestoreState has to read these three values in the same order.
    writer.WriteInt32(static_cast<int>(GetLastingState()));
    writer.WriteBool(m_isLocked);
    writer.WriteUInt32(m_proxyId);
}

void StaticShrine::RestoreState(BinaryReader& reader, Restoration restoration) {
    FixedActor::RestoreState(reader, restoration);
    if (restoration != kAfterLoad) return;
    // Only noted here. InitialUpdate applies it, or SetShrineState if a command comes earlier.
    m_pendingState = ToShrineState(reader.ReadInt32());
    m_isLocked = reader.ReadBool();
    m_proxyId = reader.ReadUInt32();
}

// One byte with the state and, in its highest bit, the lock; then the unique id.
static constexpr unsigned char kShrineLockBit = 0x80;

void StaticShrine::WriteReplicationData(NetPacketOutBuffer& out) const {
    FixedActor::WriteReplicationData(out);
    // The states go up to 6 and so leave the highest bit free: a dormant shrine (1) that is locked
    // is sent as 0x81, an unlocked one as 0x01.
    const auto data = static_cast<unsigned char>((static_cast<int>(GetLastingState()) & ~kShrineLockBit) |
                                                 (m_isLocked ? kShrineLockBit : 0));
    out.AddByte(&data);
    out.AddBytes16(GetUniqueID().words);
}

void StaticShrine::ReadReplicationData(NetPacketInBuffer& in) {
    FixedActor::ReadReplicationData(in);
    const auto data = in.Take<unsigned char>();
    // Takes the byte apart again, 0x81 into Dormant and locked. The values wait in m_replicated
    // until ApplyReplicationData.
    m_replicated = {ToShrineState(data & ~kShrineLockBit), (data & kShrineLockBit) != 0, in.Take<UniqueId>()};
}

void StaticShrine::ApplyReplicationData() {
    FixedActor::ApplyReplicationData();
    m_isLocked = m_replicated.isLocked;
    // Takes the same way as a saved state, so it is applied at once, without the transition's
    // sound.
    m_pendingState = m_replicated.state;
    // A zero id means that the sender had none, and mustn't replace the shrine's own.
    if (!m_replicated.id.IsZero()) SetUniqueID(m_replicated.id);
}

}  // namespace GAME
