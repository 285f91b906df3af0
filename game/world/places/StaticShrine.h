#pragma once

#include <array>
#include <string>
#include <vector>

#include "game/effects/SpecialFX.h"
#include "game/items/loot/LootContainer.h"
#include "game/quests/HookPacks.h"
#include "game/quests/QuestMapMarker.h"
#include "game/world/FixedActor.h"
#include "game/world/SocialTargets.h"
#include "game/world/StateLook.h"

namespace GAME {

class Player;
class Proxy;

// The numbers are used in level state and packets.
enum class StaticShrine_State : int {
    None = 0,  // until its first update
    Dormant = 1,
    Guarded = 2,  // its guardians have been called
    Engaged = 4,  // a player has its window open
    Restoring = 5,
    Restored = 6,
};

// A ruined shrine. A player restores it by offerings or by defeating the guardians that it calls; then everybody near
// gets devotion and experience, and loot drops. The authority decides, and each change of state reaches all machines as
// a command. Each player stores which shrines they have found and restored.
class StaticShrine : public FixedActor, public ILootContainer {
    GAME_CLASS(StaticShrine)
public:
    // An item that the shrine asks for. Without one, name and bitmap are a single space.
    struct Offering {
        std::string record;
        std::wstring displayName;
        std::string bitmapName;
        unsigned itemId = 0;  // a display copy, destroyed with the shrine
    };

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void AppendDetailMapData(std::vector<MinimapGameNugget>&) override;
    void OnDestroy() override;
    void InitialUpdate() override;
    bool ShouldServerSpawn(int) const override { return true; }
    void WriteReplicationData(NetPacketOutBuffer&) const override;
    void ReadReplicationData(NetPacketInBuffer&) override;
    void ApplyReplicationData() override;
    bool ShouldSaveState() const override { return true; }
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    void AnimationCallback(int channel, const Name& event) override;
    void UpdateSelf(int elapsedMs) override;
    std::wstring GetGameDescription(bool noColour, bool highlight) const override;
    bool IsOfInterest() const override;
    void RequestToUse(unsigned playerId) override;
    WorldVec3 GetMoveToPoint(unsigned) const override { return GetPlaceOnFloor(); }
    WorldCoords GetLootDropCoords() const override;
    float GetLootDropRadius() const override;
    unsigned GetLootDropGroup() const override { return GetObjectId(); }

    // State
    StaticShrine_State GetState() const { return m_state; }
    void SetState(StaticShrine_State state) { m_state = state; }  // doesn't change the look
    void SetShrineState(StaticShrine_State, bool instant);  // also changes the look; `instant` skips the transition
    void SetLocked(bool locked) { m_isLocked = locked; }
    bool IsLocked() const { return m_isLocked; }
    bool IsCleansed() const;             // restored, or being restored
    bool IsActiveForMainPlayer() const;  // the main player helped to restore it, in this game or an earlier one
    void BindToLocalPlayer();            // records that the local player helped to restore it

    // Called on the authority
    bool HasProxy() const { return GetProxy() != nullptr; }  // it has guardians to call
    void RunProxy();                                         // spawns the guardians
    bool IsInReachOf(unsigned playerId) const;               // false for a guest who is too far away to restore it
    void CleanseShrine();  // rewards everybody near, once; nothing while it is locked or its guardians are undefeated

    // Offerings and rewards
    void GetItems(std::string& first, std::string& second, std::string& third) const;  // the offerings' records
    const std::wstring& GetOffering1DisplayName() const { return m_offerings[0].displayName; }
    const std::wstring& GetOffering2DisplayName() const { return m_offerings[1].displayName; }
    const std::wstring& GetOffering3DisplayName() const { return m_offerings[2].displayName; }
    unsigned GetOffering1Id() const { return m_offerings[0].itemId; }
    unsigned GetOffering2Id() const { return m_offerings[1].itemId; }
    unsigned GetOffering3Id() const { return m_offerings[2].itemId; }
    int GetXpReward() const { return m_experienceReward; }
    int GetDevotionPoints() const { return m_devotionPoints; }

    unsigned GetSocialTarget() const { return m_socialTargets.GetFirst(); }
    void AddSocialTarget(unsigned playerId);
    void DeleteSocialTarget(unsigned playerId);  // an engaged shrine turns dormant again
    void OnConversationEnd(unsigned playerId);   // doesn't change the state
    void UpdateSocialTargetList();               // drops players who have left or gone away
    bool IsChatting() const { return !m_socialTargets.IsEmpty(); }
    bool IsChattingWithPlayer(unsigned playerId) const;

private:
    // What it shows in one of its states.
    struct Look {
        StateLook stateLook;
        std::string effectName, attachPoint;
        SpecialFX effect;
    };

    // Loading
    void LoadForDifficulty(const LoadTable&);
    void LoadLooks(const LoadTable&);
    void CreateProxy();
    void LoadOffering1() { LoadOffering(m_offerings[0]); }
    void LoadOffering2() { LoadOffering(m_offerings[1]); }
    void LoadOffering3() { LoadOffering(m_offerings[2]); }
    static void LoadOffering(Offering&);

    // Look
    void ApplyPendingState();
    bool PlayAnimationAndFX(bool instant, Look&, bool loop);  // false: there is no animation
    void GoDormant(bool instant) { PlayAnimationAndFX(instant, m_dormant, /*loop=*/true); }
    void GoDormantToRestored(bool instant) { PlayAnimationAndFX(instant, m_transition, /*loop=*/false); }
    void GoRestored(bool instant);
    void StartDormantEffect() { StartEffect(m_dormant); }
    void StartActiveEffect() { StartEffect(m_transition); }
    void StartRestoredEffect() { StartEffect(m_restored); }
    void StartEffect(Look&);
    void PlaceEffectsInWorld();

    // Guardians and reward
    Proxy* GetProxy() const;
    std::vector<unsigned> GetGuardians() const;
    bool AllKilled();
    void Discover() const;
    bool IsInRange(const Player&) const;  // to be rewarded
    bool AreAllPlayersAway() const;
    std::vector<unsigned> FindPlayersInRange() const;
    void DropLoot();

    StaticShrine_State GetLastingState() const;

    StaticShrine_State m_state = StaticShrine_State::None;
    StaticShrine_State m_pendingState = StaticShrine_State::None;  // saved or replicated; applied by InitialUpdate
    bool m_isLocked = false;
    bool m_isDisabled = false;  // it doesn't exist in this difficulty
    bool m_hidesMapIcon = false;
    bool m_isRewardGiven = false;
    std::string m_lockedTextTag;
    SocialTargets m_socialTargets;

    std::array<Offering, 3> m_offerings;
    std::string m_monsterSpawn;  // the record of its proxy
    unsigned m_proxyId = 0;
    std::vector<unsigned> m_fallenGuardians;  // those seen dead, whose corpses may be unloaded
    bool m_areGuardiansReported = false;      // their defeat has been reported

    float m_bindRadius = 0;  // metres within which players share the reward
    int m_devotionPoints = 1;
    int m_experienceReward = 0;
    std::string m_lootTable;
    LootContainer m_loot;

    Look m_dormant, m_transition, m_restored;
    InterfaceSound m_proxyActivateSound;
    QuestMapMarker m_questMarker;
    ShrineHookPack m_hooks;
    struct {
        StaticShrine_State state{};
        bool isLocked = false;
        UniqueId id;
    } m_replicated;
};

}  // namespace GAME
