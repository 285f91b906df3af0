/*
 * Turns the game's tags, skills and actors into plain text and builds parts of sentences from it.
 * Names run through Plain, which cleans the localized text; Mention then adds an article or an
 * owner to what NameOf gives. Count, List and Join work on strings that are ready and keep no
 * state.
 */
#include "host/ui/Words.h"

#include <sstream>

#include "engine/data/LocalizationManager.h"
#include "game/core/GameTypes.h"
#include "game/items/Item.h"
#include "game/monsters/Monster.h"
#include "game/player/Player.h"
#include "game/skills/Skill.h"

namespace GAME::sample {

std::string Plain(const std::wstring& text) {
    std::istringstream stream(ToUtf8(LocalizationManager::Instance().LocalizerFormatStrip(text)));
    // Reading word by word drops blanks at both ends and turns line breaks into a single blank
    // between words.
    std::vector<std::string> words;
    for (std::string word; stream >> word;) words.push_back(word);
    return Join(words, " ");
}

std::string TextOf(const std::string& tag) { return Plain(LocalizationManager::Instance().Localize(tag)); }

std::string NameOf(const Actor& actor) {
    if (const auto* player = DynamicCast<Player>(&actor)) return Plain(player->GetPlayerName());
    const auto* item = DynamicCast<Item>(&actor);
    const bool hasOwnWords = item && item->GetStackSize() == 1;  // with its affixes; a stack would add its size
    return hasOwnWords ? Plain(item->GetGameDescription(/*noColour=*/true, /*highlight=*/false))
                       : TextOf(actor.GetDescriptionTag());
}

std::string NameOf(const Skill& skill) { return TextOf(skill.GetDisplayNameTag()); }

std::string Mention(const Actor& actor) {
    std::string name = NameOf(actor);
    const auto* monster = DynamicCast<Monster>(&actor);
    const auto* master = monster ? ObjectManager::GetObject<Player>(monster->GetLeader()) : nullptr;
    // Comes before the classification, so that a player's common monster is "Anna's Hound" and not
    // "a Hound".
    if (master) return NameOf(*master) + "'s " + name;
    if (monster && monster->GetClassification() == MonsterClassification::Common) return Count(1, name);
    if (name.starts_with("The ")) name[0] = 't';
    return name;
}

std::string Count(int number, const std::string& noun) {
    if (number == 1) return (noun.find_first_of("AEIOUaeiou") == 0 ? "an " : "a ") + noun;
    // "Moor Wolf" gives "Moor Wolves"; 0 takes the plural too.
    const std::string plural = noun.ends_with("lf") ? noun.substr(0, noun.size() - 1) + "ves" : noun + "s";
    return std::to_string(number) + " " + plural;
}

std::string List(const std::vector<std::string>& parts) {
    if (parts.size() < 2) return parts.empty() ? "nothing" : parts.front();
    // Two parts leave one before the last, hence "this and that" without a comma.
    return Join({parts.begin(), parts.end() - 1}, ", ") + " and " + parts.back();
}

std::string Join(const std::vector<std::string>& parts, const char* separator) {
    std::string text;
    for (const std::string& part : parts) {
        // An empty part brings no separator, wherever it stands.
        if (!part.empty()) text += (text.empty() ? "" : separator) + part;
    }
    return text;
}

}  // namespace GAME::sample
