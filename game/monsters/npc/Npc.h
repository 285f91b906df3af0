#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/events/EngineEvents.h"
#include "engine/events/EventManager.h"
#include "game/character/Character.h"
#include "game/monsters/npc/DialogPak.h"
#include "game/quests/QuestMapMarker.h"
#include "game/world/SocialTargets.h"

namespace GAME {

class BooleanCallbackFunctor;
class VoidCallbackFunctor;
struct BoatMasterData;
struct NpcDialogData;

// Somebody to talk to, who neither fights nor can be hurt: townspeople, quest givers, boat masters, herd animals. A
// player's `EngageNpcAction` calls `OnPlayerInteract` on every machine; windows open only on that player's machine.
class Npc : public Character {
    GAME_CLASS(Npc)
public:
    Npc();

    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void AppendDetailMapData(std::vector<MinimapGameNugget>& out) override;
    void InitialUpdate() override;
    void WriteReplicationData(NetPacketOutBuffer&) const override;
    void ReadReplicationData(NetPacketInBuffer&) override;
    void ApplyReplicationData() override;
    bool CompleteReplica(int host, bool isFirst) const override;
    void SaveState(BinaryWriter&) override;
    void RestoreState(BinaryReader&, Restoration) override;
    void SetVisibility(Visibility) override;
    void SetVisibility(bool) override;
    void UpdatePunctuation() override;
    bool UseExistingObjectForRestore() const override { return true; }  // a placed NPC's state is restored into it
    void BillboardPunctuation() override;
    void UpdateSelf(int elapsedMs) override;
    bool ShouldLoadLoot() const override;
    float GetMinRotationSpeed() const override;
    float GetMaxRotationSpeed() const override;
    bool IsOfInterest() const override;

    // --- Virtual operations of its own -------------------------------------------------------------------------------
    virtual void LoadController();
    virtual void OnPlayerInteract(unsigned playerId, bool, bool);
    virtual std::wstring GetRolloverDescription() const;  // name and profession
    virtual Character* GetChatTarget() const { return nullptr; }
    virtual void SetChatEnable(bool enable) { m_chatEnable = enable; }
    virtual bool GetChatEnable() const { return m_chatEnable; }
    virtual void Converse(unsigned playerId);
    virtual void SayHello();    // only without a conversation
    virtual void SayGoodbye();  // only without a conversation
    // A client's host program calls DeleteSocialTarget when its player is done.
    virtual unsigned GetSocialTarget() const { return m_socialTargets.GetFirst(); }
    virtual void AddSocialTarget(unsigned playerId);
    virtual void DeleteSocialTarget(unsigned playerId);
    virtual void UpdateSocialTargetList();  // a server lets go of players who have left or gone away
    virtual bool IsChatting() const { return !m_socialTargets.IsEmpty(); }
    virtual unsigned GetVisitor() const { return GetSocialTarget(); }  // the player for whom it interrupts its walks

    void SetController(const std::string& record);  // does nothing in the editor

    // --- Talking -----------------------------------------------------------------------------------------------------
    bool IsChattingWithPlayer(unsigned playerId) const;
    void OnConversationEnd(unsigned playerId);
    bool IsAvailableForConversations() const;
    bool IsStoppedByConversation() const { return m_isStoppedByConversation; }  // by the local player's
    bool HasConversation() const { return GetConversation() != nullptr; }
    // The NPC drops this item at each interaction with that player; an empty name stops that.
    void SetDispenseItem(unsigned playerId, const std::string& itemRecord) { m_dispenseItems[playerId] = itemRecord; }

    // --- Boat masters: the local player remembers who offers which trip ----------------------------------------------
    void SetBoatMaster(bool, const std::string& text, int x, int y, int z);  // world coordinates
    void SetBoatMasterPunctuation();
    void RestoreInteractState();

    // --- Wandering and attraction ------------------------------------------------------------------------------------
    bool IsInHerd() const { return m_isInHerd; }
    bool IsNpcAttractor() const { return m_isAttractor; }
    bool IdleBetweenWaypoints() const { return m_idlesBetweenWaypoints; }
    bool CanBeAttracted() const { return m_canBeAttracted && m_ignoreAttractionMs < 1; }
    void SetIgnoreAttractionTime(int ms) { m_ignoreAttractionMs = ms; }
    int GetAttractionTime() const;  // ms that another NPC watches this one, drawn at each call

    // --- For the host's interface ------------------------------------------------------------------------------------
    const std::string& GetProfessionTag() const { return m_professionTag; }
    const std::string& GetMessageFileName() const { return m_messageFileName; }
    float GetMessageScrollRate() const { return m_messageScrollRate; }
    const std::string& GetMessageDialogTag() const { return m_messageDialogTag; }
    const std::string& GetAIType() const { return m_aiType; }
    bool IncludeInMap() const { return m_includeInMap && IsVisible(); }
    float GetDistanceToPlayer() const;  // metres; 0 without a local player
    float GetDialogFade() const;        // opacity of its dialog text, 0 to 1
    bool IsAlerted() const { return false; }
    void OnDebugRenderClick() { m_debugRenderClicked = !m_debugRenderClicked; }
    bool IsDebugRenderClicked() const { return m_debugRenderClicked; }
    void DestroyFunctor(BooleanCallbackFunctor*);
    void DestroyFunctor(VoidCallbackFunctor*);

    // Whether a script has shown, hidden or commanded it. Kept in the level's state.
    void SetModified() { m_isModified = true; }
    bool IsModified() const { return m_isModified; }

protected:
    bool HasAvailableSpeech() const;
    void TurnToVisitor(unsigned playerId);  // on every machine
    MinimapGameNugget MakeMapEntry(int kind, const std::wstring& label) const;

private:
    void LoadBehavior(const LoadTable&);
    void CreateController(const std::string& record);
    void AttachController();
    void JoinHerd();
    bool IsSheep() const;
    void OnLevelUnloading(const GameEvent_LevelUnloading&);
    void UnloadController();

    void OpenConversation(unsigned playerId);
    bool IsConversationOpen() const;
    void NoticeClosedConversation();
    void DispenseItem(unsigned playerId);
    void OfferBoatTrip() const;
    bool IsBoatMaster() const;
    void GetBoatMaster(BoatMasterData& out) const;
    bool IsPlayerNpcDialog() const;
    void GetPlayerNpcDialog(NpcDialogData& out) const;

    SocialTargets m_socialTargets;
    std::map<unsigned, std::string> m_dispenseItems;  // by player id
    int m_conversationCooldownMs = 0;
    int m_ignoreAttractionMs = 0;
    bool m_isStoppedByConversation = false;
    bool m_chatEnable = true;
    bool m_isModified = false;
    bool m_debugRenderClicked = false;
    std::string m_pendingController;  // a record, from Load to LoadController
    std::optional<LootStruct> m_receivedLoot;
    EventHandler<Npc, GameEvent_LevelUnloading> m_unloadingHandler;
    AnimationSet_Type m_animationToSave{};  // a quest's looping animation, from UnloadController to SaveState

    // From its record.
    DialogPak m_voice;
    QuestMapMarker m_questMapMarker;
    std::string m_professionTag;
    std::string m_messageFileName = "NoFile", m_messageDialogTag, m_aiType;
    float m_messageScrollRate = 1;
    std::string m_herderFor;  // the record name of its animals
    int m_minAttractionMs = 0, m_maxAttractionMs = 0;
    bool m_isAvailableForConversations = true;
    bool m_includeInMap = false;
    bool m_isInHerd = false;
    bool m_isAttractor = false, m_canBeAttracted = true;
    bool m_idlesBetweenWaypoints = false;
};

}  // namespace GAME
