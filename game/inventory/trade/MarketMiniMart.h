#pragma once

#include <string>
#include <vector>

#include "game/inventory/trade/MarketTypes.h"
#include "game/items/ItemReplicaInfo.h"

namespace GAME {

class LoadTable;
class LootBase;
class MarketClient;
class RandomUniform;

// A stock generator: rolls one kind of goods from a market record and hands the offers to its market. Every machine
// rolls the stock for itself, so the number and the order of the draws must be the same on all.
class MarketMiniMart {
public:
    struct MarketMiniMartInfo {
        ItemReplicaInfo info;     // only the names of base, prefix and suffix, and the seed
        unsigned duplicates = 0;  // copies beyond the first
        FactionMarket_Type tier{};
    };

    virtual ~MarketMiniMart() = default;
    virtual void Refresh(const LoadTable& marketRecord, unsigned level, RandomUniform&, FactionMarket_Type);
    virtual void LoadItem(LootBase*, RandomUniform&, unsigned duplicatesAllowed, FactionMarket_Type);
    // False if this offer has already been rolled too often.
    virtual bool AddIfUnique(MarketMiniMartInfo& offer, unsigned duplicatesAllowed, RandomUniform&);
    virtual void UploadItems() { Upload(/*isUnlimited=*/false); }
    virtual unsigned GetNumItemsMin(const LoadTable& marketRecord) const = 0;
    virtual unsigned GetNumItemsMax(const LoadTable& marketRecord) const = 0;
    virtual std::string GetTableName() const = 0;  // the key that names a loot table or lists items; empty: none
    virtual Market_TypeEnum GetMarketType() const = 0;
    virtual unsigned GetDuplicatesAllowed(const LoadTable& /*marketRecord*/) const { return 0; }

    void SetMarket(MarketClient* market) { m_market = market; }

protected:
    void Upload(bool isUnlimited);
    unsigned ReadCount(const LoadTable& marketRecord, const std::string& key) const;

private:
    void OfferListedItems(const LoadTable& marketRecord, RandomUniform&, FactionMarket_Type);

    MarketClient* m_market = nullptr;
    std::vector<MarketMiniMartInfo> m_rolled;  // empty outside Refresh
};

// The data that distinguishes one generator from another.
struct MarketGeneratorRow {
    int type;
    const char* goods = nullptr;  // X of "marketNumXMin", "marketNumXMax" and "marketXTable"; null: no such keys
    const char* listKey = "";     // used in place of the table key when `goods` is null
    const char* duplicatesKey = nullptr;
    bool isUnlimited = false;  // its offers never sell out
};

class MarketRowMiniMart : public MarketMiniMart {
public:
    void UploadItems() override { Upload(m_row.isUnlimited); }
    unsigned GetNumItemsMin(const LoadTable& marketRecord) const override { return ReadNum(marketRecord, "Min"); }
    unsigned GetNumItemsMax(const LoadTable& marketRecord) const override { return ReadNum(marketRecord, "Max"); }
    std::string GetTableName() const override;
    Market_TypeEnum GetMarketType() const override { return static_cast<Market_TypeEnum>(m_row.type); }
    unsigned GetDuplicatesAllowed(const LoadTable& marketRecord) const override;

protected:
    explicit MarketRowMiniMart(const MarketGeneratorRow& row) : m_row(row) {}

private:
    unsigned ReadNum(const LoadTable& marketRecord, const char* ending) const;

    MarketGeneratorRow m_row;
};

#define MARKET_GENERATOR(Class, ...)                  \
    class Class : public MarketRowMiniMart {          \
    public:                                           \
        Class() : MarketRowMiniMart({__VA_ARGS__}) {} \
    }

MARKET_GENERATOR(MarketWeapon, .type = 2, .goods = "Weapon");
MARKET_GENERATOR(MarketWeapon_Axe, .type = 7, .goods = "Axe");
MARKET_GENERATOR(MarketWeapon_Mace, .type = 8, .goods = "Mace");
MARKET_GENERATOR(MarketWeapon_Spear, .type = 9, .goods = "Spear");
MARKET_GENERATOR(MarketWeapon_Staff, .type = 10, .goods = "Staff");
MARKET_GENERATOR(MarketWeapon_Sword, .type = 11, .goods = "Sword");
MARKET_GENERATOR(MarketWeapon_Dagger, .type = 12, .goods = "Dagger");
MARKET_GENERATOR(MarketWeapon_Scepter, .type = 13, .goods = "Scepter");
MARKET_GENERATOR(MarketWeapon_Ranged1h, .type = 26, .goods = "Ranged1h");
MARKET_GENERATOR(MarketWeapon_Ranged2h, .type = 27, .goods = "Ranged2h");
MARKET_GENERATOR(MarketWeapon_Used1, .type = 14);
MARKET_GENERATOR(MarketWeapon_Used2, .type = 15);
MARKET_GENERATOR(MarketArmor, .type = 1, .goods = "Armor");
MARKET_GENERATOR(MarketArmor_Hands, .type = 16, .goods = "Hands");
MARKET_GENERATOR(MarketArmor_Chest, .type = 17, .goods = "Chest");
MARKET_GENERATOR(MarketArmor_Feet, .type = 18, .goods = "Feet");
MARKET_GENERATOR(MarketArmor_Head, .type = 19, .goods = "Head");
MARKET_GENERATOR(MarketArmor_Shield, .type = 20, .goods = "Shield");
MARKET_GENERATOR(MarketArmor_Legs, .type = 28, .goods = "Legs");
MARKET_GENERATOR(MarketArmor_Waist, .type = 29, .goods = "Waist");
MARKET_GENERATOR(MarketArmor_Shoulders, .type = 30, .goods = "Shoulders");
MARKET_GENERATOR(MarketArmor_Used, .type = 21);
MARKET_GENERATOR(MarketMisc_Ring, .type = 22, .goods = "Ring");
MARKET_GENERATOR(MarketMisc_Amulet, .type = 23, .goods = "Amulet");
MARKET_GENERATOR(MarketMisc_Scroll, .type = 24, .goods = "Scroll", .duplicatesKey = "marketNumScrollDuplicates");
MARKET_GENERATOR(MarketMisc_Static, .type = 25, .goods = "Static", .isUnlimited = true);
MARKET_GENERATOR(MarketMisc_Used, .type = 25);
MARKET_GENERATOR(MarketMisc_Medal, .type = 31, .goods = "Medal");
MARKET_GENERATOR(MarketMisc_Potion, .type = 32, .goods = "Potion", .isUnlimited = true);
MARKET_GENERATOR(MarketMisc_List, .type = 0, .listKey = "marketStaticItems");

#undef MARKET_GENERATOR

}  // namespace GAME
