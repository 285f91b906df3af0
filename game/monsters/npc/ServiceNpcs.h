#pragma once

#include <string>
#include <vector>

#include "engine/map/MinimapGameNugget.h"
#include "game/monsters/npc/Npc.h"
#include "game/world/SocialTargets.h"

namespace GAME {

// An NPC with a window in the host's interface. It serves any number of players at once, so it is never busy, and it is
// always on the map. Records name one of the kinds below.
class ServiceNpc : public Npc {
public:
    void AppendDetailMapData(std::vector<MinimapGameNugget>& out) override;
    bool IsOfInterest() const override { return true; }
    void OnPlayerInteract(unsigned playerId, bool, bool) override;
    void AddSocialTarget(unsigned) override {}

protected:
    explicit ServiceNpc(MinimapGameNugget::Kind mapKind) : m_mapKind(mapKind) {}

private:
    virtual bool DisplayWindow() { return false; }  // for the local player; returns whether it is shown

    MinimapGameNugget::Kind m_mapKind;
};

enum class MarketMerchantType : int { Generic = 0, Mage = 1, Melee = 2, Faction = 3 };

// Buys and sells. It has a market client exactly while it is in a loaded level; the host opens the market when it hears
// `GameEvent_Merchant`.
class NpcMerchant : public ServiceNpc {
    GAME_CLASS(NpcMerchant)
public:
    NpcMerchant() : ServiceNpc(MinimapGameNugget::kMerchant) {}
    void Load(const LoadTable&) override;
    void OnDestroy() override;
    void OnAddToLevel(Level*) override;
    void OnRemoveFromLevel(Level*) override;
    void CharacterIsDying() override;
    void OnPlayerInteract(unsigned playerId, bool, bool) override { Converse(playerId); }
    void Converse(unsigned playerId) override;

    // While somebody trades, the stock doesn't change and the merchant stays. He isn't busy for others.
    void AddSocialTarget(unsigned playerId) override { m_customers.Add(playerId); }
    void DeleteSocialTarget(unsigned playerId) override;
    void UpdateSocialTargetList() override { HasCustomers(); }
    unsigned GetVisitor() const override { return m_customers.GetFirst(); }
    bool HasCustomers();  // forgets those who have left

    const std::string& GetMarketName() const { return m_marketName; }  // the market record of the present difficulty
    MarketMerchantType GetMerchantType() const { return m_merchantType; }

private:
    std::string m_marketName;
    MarketMerchantType m_merchantType = MarketMerchantType::Generic;
    SocialTargets m_customers;
};

// Makes items from formulas.
class NpcCrafter : public ServiceNpc {
    GAME_CLASS(NpcCrafter)
public:
    NpcCrafter() : ServiceNpc(MinimapGameNugget::kCrafter) {}
    void Load(const LoadTable&) override;

    const std::string& GetEnhancementTableName() const { return m_enhancementTableName; }
    const std::vector<std::string>& GetEnhancementTags() const { return m_enhancementTags; }
    const std::string& GetCrafterBitmapName() const { return m_crafterBitmapName; }
    const std::vector<std::string>& GetRecipes() const { return m_recipes; }  // formula records that everybody may use

private:
    bool DisplayWindow() override;

    std::string m_enhancementTableName, m_crafterBitmapName;
    std::vector<std::string> m_enhancementTags, m_recipes;
};

// Recovers, dismantles and tinkers with items.
class NpcEnchanter : public ServiceNpc {
    GAME_CLASS(NpcEnchanter)
public:
    NpcEnchanter() : ServiceNpc(MinimapGameNugget::kEnchanter) {}

private:
    bool DisplayWindow() override;
};

// Shows the stashes.
class NpcCaravan : public ServiceNpc {
    GAME_CLASS(NpcCaravan)
public:
    NpcCaravan() : ServiceNpc(MinimapGameNugget::kCaravan) {}
    void Load(const LoadTable&) override;
    void UpdatePunctuation() override {}  // it keeps its own icon

private:
    bool DisplayWindow() override;
};

// Refunds skill points.
class NpcSkillReallocator : public ServiceNpc {
    GAME_CLASS(NpcSkillReallocator)
public:
    NpcSkillReallocator() : ServiceNpc(MinimapGameNugget::kSkillReallocator) {}

private:
    bool DisplayWindow() override;
};

}  // namespace GAME
