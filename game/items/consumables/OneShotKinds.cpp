// The kinds of one-shots: the effect and the tooltip of each.

#include <algorithm>

#include "engine/core/Numbers.h"
#include "engine/data/LoadTable.h"
#include "engine/data/LocalizationManager.h"
#include "engine/objects/ObjectManager.h"
#include "game/character/CharacterTypes.h"
#include "game/core/GameEngine.h"
#include "game/foundation/GameEvents.h"
#include "game/foundation/GameText.h"
#include "game/inventory/cursors/CursorHandlerItemUse.h"
#include "game/items/consumables/OneShot.h"
#include "game/player/PlayStats.h"
#include "game/player/Player.h"
#include "game/player/controller/ControllerPlayer.h"

namespace GAME {

REGISTER_CLASS(OneShot_Potion, OneShot)
REGISTER_CLASS(OneShot_PotionHealth, OneShot_Potion)
REGISTER_CLASS(OneShot_PotionMana, OneShot_Potion)
REGISTER_CLASS(OneShot_Scroll, OneShot_Potion)
REGISTER_CLASS(OneShot_Dye, OneShot)
REGISTER_CLASS(OneShot_Gold, OneShot)
REGISTER_CLASS(OneShot_Food, OneShot)
REGISTER_CLASS(OneShot_Sack, OneShot)
REGISTER_CLASS(OneShot_InstantReward, OneShot)

constinit const OneShot::Kind OneShot_Potion::kRestorative{
    .classification = ItemClassification::Potion, .autoPickupRadius = 4, .lifeType = PlayStatsLifeType::Potion};

// The radius left out here is 0, so a plain potion isn't picked up automatically; health and mana
// potions use `kRestorative` with its 4 metres.
OneShot_Potion::OneShot_Potion() : OneShot({.classification = ItemClassification::Potion}) {}
// A scroll passes its own kind through the potion's protected constructor, so it has the scroll
// class and no automatic pickup.
OneShot_Scroll::OneShot_Scroll() : OneShot_Potion({.classification = ItemClassification::Scroll}) {}
OneShot_Dye::OneShot_Dye() : OneShot({.classification = ItemClassification::Gold}) {}
OneShot_Gold::OneShot_Gold() : OneShot({.classification = ItemClassification::Gold, .autoPickupRadius = 4}) {}
// Food has to be within 1 metre, where gold is taken from 4.
OneShot_Food::OneShot_Food() : OneShot({.classification = ItemClassification::Potion, .autoPickupRadius = 1}) {}
OneShot_Sack::OneShot_Sack() : OneShot({.classification = ItemClassification::Gold}) {}
OneShot_InstantReward::OneShot_InstantReward() : OneShot({.classification = ItemClassification::Gold}) {}

// --- Potions ---------------------------------------------------------------------------------------------------------

namespace {

// The caller has found `bonusLifePercent` above 0, so no branch tests it. The case with all three
// numbers must come first, because each of the next two tests would match it as well. With 25
// percent, 100 points and no slow part, the first two tests fail and the third gives the text for
// percent and points.
std::wstring DescribeLifePercent(const Bonus& bonus) {
    const LocalizationManager& texts = LocalizationManager::Instance();
    const float percent = bonus.bonusLifePercent, points = bonus.bonusLifePoints, slow = bonus.bonusLifePercentSlow;
    if (slow > 0 && points > 0) return texts.Localize("tagBonusLifePercentAbsPercent", percent, points, slow);
    if (slow > 0) return texts.Localize("tagBonusLifePercentPercent", percent, slow);
    if (points > 0) return texts.Localize("tagBonusLifePercentAbs", percent, points);
    return texts.Localize("tagBonusLifePercent", percent);
}

std::vector<std::wstring> DescribeBonus(const Bonus& bonus) {
    std::vector<std::wstring> texts;
    const auto add = [&texts](const char* tag, auto... numbers) {
        texts.push_back(LocalizationManager::Instance().Localize(tag, numbers...));
    };
    // Attribute and skill points, experience and gold are tested against 0, so a negative amount
    // gets a line too. Life and mana must be above 0.
    if (bonus.bonusAttributePoints != 0) add("tagBonusAttribPoint", bonus.bonusAttributePoints);
    if (bonus.bonusSkillPoints != 0) add("tagBonusSkillPoint", bonus.bonusSkillPoints);

    // Life takes one line at most. The slow part is described only together with a percentage: 0
    // percent and 50 points give the plain text for points.
    if (bonus.bonusLifePercent > 0) {
        texts.push_back(DescribeLifePercent(bonus));
    } else if (bonus.bonusLifePoints > 0) {
        add("tagBonusLifeAbs", bonus.bonusLifePoints);
    }

    // The pair is tested before its parts, so 20 percent and 50 points share one line and neither
    // number is lost.
    if (bonus.bonusManaPercent > 0 && bonus.bonusManaPoints > 0) {
        add("tagBonusManaPercentAbs", bonus.bonusManaPercent, bonus.bonusManaPoints);
    } else if (bonus.bonusManaPercent > 0) {
        add("tagBonusManaPercent", bonus.bonusManaPercent);
    } else if (bonus.bonusManaPoints > 0) {
        add("tagBonusManaAbs", bonus.bonusManaPoints);
    }

    if (bonus.bonusExperiencePoints != 0) add("tagBonusExperience", bonus.bonusExperiencePoints);
    if (bonus.bonusGoldPoints != 0) add("tagBonusMoney", bonus.bonusGoldPoints);
    return texts;
}

}  // namespace

float OneShot_Potion::GetAutoPickupRadius() const {
    const float radius = OneShot::GetAutoPickupRadius();
    // A radius above 0 proves that there is a main player, since the base returns 0 without one.
    // This makes the pointer usable here, so the radius must be tested first. With full bags, a
    // health potion's 4 becomes 0.
    return radius > 0 && gGameEngine->GetMainPlayer()->IsInventorySpaceAvailable(this) ? radius : 0;
}

// The character isn't looked at, so requirements don't matter here. The scroll's version tests
// them before it calls this one.
std::unique_ptr<CursorHandler> OneShot_Potion::CreateSecondaryCursorHandler(const Character*) {
    return std::make_unique<CursorHandlerItemUse>();
}

void OneShot_Potion::TakeEffect(Character& user) {
    // The use runs on each machine, but the tutorial follows only the player who sits at this one.
    if (user.IsMainPlayer()) gGameEngine->GetTutorialProgress().potionUsed = true;
    // The bonus goes straight to the user, whereas gold and food send theirs to the server to be
    // shared.
    GiveBonus(user);
}

void OneShot_Potion::GetUIDisplayText(const Character* character, std::vector<GameTextLine>& lines) {
    Item::GetUIDisplayText(character, lines);
    // The blank line belongs to the bonus lines, so a potion without a bonus gets neither.
    if (const std::vector<std::wstring> texts = DescribeBonus(m_bonus); !texts.empty()) {
        AppendBlankGameTextLine(lines);
        AppendGameTextLines(texts, GameTextClass::ItemBonuses, lines);
    }
    AppendDirections("tagPotionDirections", lines);
    // The hint about stacks is a direction as well, so it depends on `ShowsDirections` and is left
    // out for an item that can't be held in numbers.
    if (ShowsDirections() && !CannotPickUpMultiple())
        AppendTagLine(GameTextClass::ItemDirections, "tagCombineStacks", lines);
}

// `tag` names the text itself, while `styleKey` names a database entry whose value is the name of
// the style. Pickups by anyone but the main player show no notice.
void OneShot_Potion::ShowPickupNotice(const Character* character, const char* tag, const char* styleKey) {
    if (!character || !character->IsMainPlayer()) return;
    EventManager::Send(
        GameEvent_FloatingText{.objectId = character->GetObjectId(),
                               .position = character->GetCoords(),
                               .styleName = gGameEngine->GetDatabase().GetString(std::string_view(styleKey)),
                               .text = LocalizationManager::Instance().LocalizeWithoutParams(tag),
                               .kind = GameEvent_FloatingText::kPickUp});
}

void OneShot_PotionHealth::OnPickup(Character* character) {
    // Reaches `OneShot::OnPickup`, which starts the pickup effect; the notice only adds to it.
    OneShot_Potion::OnPickup(character);
    ShowPickupNotice(character, "tagHUD_PotionHealth", "healthPotionPickupStyle");
}

void OneShot_PotionMana::OnPickup(Character* character) {
    OneShot_Potion::OnPickup(character);
    ShowPickupNotice(character, "tagHUD_PotionEnergy", "manaPotionPickupStyle");
}

// --- Scrolls ---------------------------------------------------------------------------------------------------------

void OneShot_Scroll::Load(const LoadTable& record) {
    OneShot_Potion::Load(record);
    m_skill.Load(record);
    // A record that doesn't mention this shares the cooldown.
    m_usesSharedCooldown = record.GetBool("usesSharedCooldown", true);
}

std::unique_ptr<CursorHandler> OneShot_Scroll::CreateSecondaryCursorHandler(const Character* character) {
    return AreRequirementsMet(character) ? OneShot_Potion::CreateSecondaryCursorHandler(character) : nullptr;
}

void OneShot_Scroll::TakeEffect(Character& user) {
    // Replaces the potion's step as a whole: it marks the scroll instead of the potion in the
    // tutorial, and `GiveBonus` is never reached.
    if (user.IsMainPlayer()) gGameEngine->GetTutorialProgress().scrollUsed = true;
    m_skill.Cast(user);
}

void OneShot_Scroll::GetUIDisplayText(const Character* character, std::vector<GameTextLine>& lines) {
    // Goes to `Item` directly, past the potion's version, whose bonus lines and directions don't
    // fit a scroll.
    Item::GetUIDisplayText(character, lines);
    m_skill.AppendText(*this, character, "tagScrollDirections", lines);
}

// --- Dyes ------------------------------------------------------------------------------------------------------------

void OneShot_Dye::Load(const LoadTable& record) {
    OneShot::Load(record);
    m_maleTexture = record.GetString("maleTexture");
    m_femaleTexture = record.GetString("femaleTexture");
}

std::unique_ptr<CursorHandler> OneShot_Dye::CreateSecondaryCursorHandler(const Character*) {
    return std::make_unique<CursorHandlerItemUse>();
}

void OneShot_Dye::TakeEffect(Character& user) {
    // Null for a character that isn't a player, which a dye leaves unchanged.
    auto* player = DynamicCast<Player>(&user);
    if (!player) return;
    const Character_Gender gender = player->GetGender();
    // Without this test, any other gender value would get the female texture from the choice
    // below.
    if (gender != Character_Gender::Male && gender != Character_Gender::Female) return;
    const std::string& texture = gender == Character_Gender::Male ? m_maleTexture : m_femaleTexture;
    // A record may name a texture for one gender only; the other then keeps its present look.
    if (!texture.empty()) player->SetPlayerTexture(texture, /*markForSave=*/true);
}

void OneShot_Dye::GetUIDisplayText(const Character* character, std::vector<GameTextLine>& lines) {
    Item::GetUIDisplayText(character, lines);
    AppendDirections("tagDyeDirections", lines);
}

// --- Gold, food, bags and rewards ------------------------------------------------------------------------------------

void OneShot_Gold::InitializeItem() {
    OneShot::InitializeItem();
    // The replica info carries just the amount, so the bonus is rebuilt from it here.
    SetAmount(GetRecord().var1);
}

void OneShot_Gold::SetGoldValue(float value) { SetAmount(ToUnsigned(value)); }

void OneShot_Gold::SetAmount(unsigned amount) {
    constexpr unsigned kMostGold = 2'000'000'000;  // the most that a character can own
    // The record keeps the full amount and only the bonus is capped: for 3,000,000,000, `var1`
    // holds all of it and the bonus is 2,000,000,000. The cap also keeps the cast within a 32-bit
    // `int`, which ends at 2,147,483,647.
    ChangeRecord().var1 = amount;
    m_bonus.bonusGoldPoints = static_cast<int>(std::min(amount, kMostGold));
}

// The pile is noted before the bonus is sent, because in single player the answer comes inside that call.
void OneShot_Gold::TakeEffect(Character& user) {
    auto* controller = user.GetControllerAs<ControllerPlayer>();
    // `SendBonusToServer` makes the same main-player test, so no pile is awaited for which nothing
    // is sent.
    if (controller && user.IsMainPlayer()) {
        // A copy, so the changes to the id and the stack size leave this item's own record alone.
        ItemReplicaInfo pile = GetRecord();
        pile.itemId = 0;
        pile.stackSize = 1;
        controller->GetInventoryCtrl().AwaitGold(pile);
    }
    SendBonusToServer(user);
}

std::wstring OneShot_Gold::GetNameText() const {
    // Shows the capped amount, which is what the player is given, and not `var1`.
    return LocalizationManager::Instance().Localize("tagMoneyFormat", m_bonus.bonusGoldPoints, GetDescriptionTag());
}

std::wstring OneShot_Food::GetNameText() const {
    return LocalizationManager::Instance().LocalizeWithoutParams(GetDescriptionTag());
}

// A new kind that is used on pickup must be added here, or it will be taken for one that is kept
// in the bags.
bool IsUsedAtOnce(const Item* item) {
    return DynamicCast<OneShot_Sack>(item) || DynamicCast<OneShot_Gold>(item) || DynamicCast<OneShot_Food>(item) ||
           DynamicCast<OneShot_InstantReward>(item);
}

}  // namespace GAME
