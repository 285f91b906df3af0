#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "game/quests/HookPacks.h"
#include "game/quests/QuestMapMarker.h"
#include "game/world/FixedItem.h"
#include "game/world/SocialTargets.h"
#include "game/world/StateLook.h"

namespace GAME {

class Conversation;
enum class MonsterClassification : int;

// A chest. It opens once and then drops what its record names. It can lock itself while monsters of some rank live
// near it.
class FixedItemContainer : public FixedItem {
    GAME_CLASS(FixedItemContainer)
public:
    void Load(const LoadTable&) override;
    bool PreLoad(bool wait) override;
    void AppendDetailMapData(std::vector<MinimapGameNugget>&) override;
    void InitialUpdate() override;
    void UpdateSelf(int elapsedMs) override;
    bool IsOfInterest() const override { return !IsOpen(); }
    void RequestToUse(unsigned characterId) override;
    void SetFixedItemState(FixedItem_State, unsigned userId, bool instant, bool flag) override;

private:
    bool IsOpen() const { return GetFixedItemState() == FixedItem_State::Open; }
    void Open();
    bool IsGuarded() const { return m_lockedRadius > 0.0001f; }
    bool CheckRadiusClear() const;
    void UpdateLockedEffect();
    void FadeLights();

    AnimationSingle m_idleAnimation;
    StateLook m_openLook;
    bool m_pathableWhenOpen = false;
    bool m_countsAsOneShot = false;

    float m_lockedRadius = 0;                                     // metres; 0: monsters don't matter
    std::optional<MonsterClassification> m_lockedClassification;  // the lowest rank that locks it; empty: none does
    int m_radiusCheckCountdown = 0;                               // ms

    std::string m_lockedEffectName;
    SpecialFX m_lockedEffect;
    bool m_showsLockedEffect = false;
    int m_lightFadeCountdown = 8000;  // ms after the opening
    unsigned m_openedBy = 0;
    ChestHookPack m_hooks;
    QuestMapMarker m_questMarker;
};

// A chest with a conversation. It serves one player at a time, and the conversation opens it.
class FixedItemBlastContainer : public FixedItemContainer {
    GAME_CLASS(FixedItemBlastContainer)
public:
    FixedItemBlastContainer();
    ~FixedItemBlastContainer() override;

    void Load(const LoadTable&) override;
    void UpdateSelf(int elapsedMs) override;
    void RequestToUse(unsigned characterId) override;

    virtual void Converse(unsigned playerId);
    virtual unsigned GetSocialTarget() const { return m_socialTargets.GetFirst(); }
    virtual void AddSocialTarget(unsigned playerId);
    virtual void DeleteSocialTarget(unsigned playerId);
    virtual void UpdateSocialTargetList();
    virtual bool IsChatting() const { return !m_socialTargets.IsEmpty(); }

    bool IsChattingWithPlayer(unsigned playerId) const;

    // For the host's conversation window.
    void RequestToOpen(unsigned playerId);
    void OnConversationEnd(unsigned playerId) { DeleteSocialTarget(playerId); }
    bool IsAvailableForConversations() const;
    bool HasConversation() const { return m_conversation != nullptr; }

private:
    std::unique_ptr<Conversation> m_conversation;  // null: none
    int m_conversationCooldown = 0;                // ms
    SocialTargets m_socialTargets;
};

}  // namespace GAME
