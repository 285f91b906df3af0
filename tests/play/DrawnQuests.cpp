#include "tests/play/DrawnQuests.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <stdexcept>

namespace GAME::play {
namespace {

// What a task waits for.
constexpr const char* kWishes[] = {
    "HasKilled records/creatures/monsters/moorwolf.dbr >= 1",
    "HasItem records/items/crafting/greypelt.dbr 1",
    "HasMoney >= 200",
    "IsLevel >= 3",
    "HasToken errand",
    "not HasToken errand",
    "OnQuestTask quests/hunt.qst 1",
    "HasFaction survivors >= 100",
    "HasMoney < 100",
    "AnyoneHasToken errand",
    "not ServerHasToken errand",
};

// Nothing that a trade might move at the same time.
constexpr const char* kRewards[] = {
    "GiveExperience 5", "GiveSkillPoint 1",   "GiveAttribPoint 1",    "GiveDevotion 1",
    "GiveToken errand", "RemoveToken errand", "GiveFaction beasts 5",
};

std::string Begin(int errand, int task) {
    return ", \"BeginQuestTask " + GetErrandFile(errand) + ' ' + std::to_string(task) + '"';
}

// Each task begins the next one, either at its own start, so that both are open, or at its end. The last one may end
// the errand, unless that would drop an open task without its reward. Or it leads to a later errand; never back, so
// that no player earns without an end.
std::string DrawErrand(int errand, int id, Chance& chance) {
    const int numTasks = 1 + static_cast<int>(chance.Pick(3));
    const bool isInTurn = chance.Is(60);
    std::string text = "id = " + std::to_string(id) + "\ngroup = \"The Moor\"\nname = \"An Errand\"\nrepeatable = " +
                       (chance.Is(60) ? "true" : "false");
    for (int task = 1; task <= numTasks; ++task) {
        std::string atStart, atEnd;
        if (task < numTasks) {
            (isInTurn ? atEnd : atStart) = Begin(errand, task + 1);
        } else if (isInTurn && chance.Is(40)) {
            atEnd = ", \"CompleteQuest " + GetErrandFile(errand) + '"';
        } else if (errand < kNumErrands && chance.Is(30)) {
            atEnd = Begin(errand + 1, 1);
        }
        text += "\n\n[[task]]\nid = " + std::to_string(task) + "\nname = \"A task\"\ndescription = \"Do it.\"" +
                "\n[[task.start]]\ndo = [\"GiveFaction " + GetBegunStanding(errand) + " 1\"" + atStart +
                "]\n[[task.objective]]\ntext = \"It\"\nwhen = [\"" + chance.From(kWishes) +
                "\"]\ndo = [\"GiveFaction " + GetObjectiveStanding(errand) +
                " 1\"]\n[[task.objective]]\ntext = \"That\"\nwhen = [\"" + chance.From(kWishes) +
                "\"]\n[[task.end]]\ndo = [\"GiveFaction " + GetPaidStanding(errand) + " 1\", \"" +
                chance.From(kRewards) + '"' + atEnd + ']';
    }
    return text + '\n';
}

constexpr int kNumVariants = 30;

std::string GetVariant(const std::string& folder, int errand, int variant) {
    return folder + "/quests/" + std::to_string(variant) + "/errand" + std::to_string(errand);
}

}  // namespace

std::string GetErrandFile(int errand) {
    return errand == 0 ? "quests/hunt.qst" : "quests/errand" + std::to_string(errand) + ".qst";
}
std::string GetBegunStanding(int errand) { return "user" + std::to_string(6 + 2 * errand); }
std::string GetPaidStanding(int errand) { return "user" + std::to_string(5 + 2 * errand); }
std::string GetObjectiveStanding(int errand) { return "user" + std::to_string(12 + errand); }

void WriteErrands(const std::string& folder) {
    for (const char* data : {"data", "tests/play/data"})  // the compiler looks for records
        std::filesystem::copy(data, folder, std::filesystem::copy_options::recursive);
    Chance chance(/*seed=*/1);
    int id = 100;
    for (int errand = 1; errand <= kNumErrands; ++errand) {
        for (int variant = 0; variant < kNumVariants; ++variant) {
            const std::string file = GetVariant(folder, errand, variant);
            std::filesystem::create_directories(std::filesystem::path(file).parent_path());
            std::ofstream(file + ".toml") << DrawErrand(errand, id++, chance);
        }
        std::string longest;  // has all the tasks that the variants name
        while (longest.find("\nid = 3\n") == std::string::npos) longest = DrawErrand(errand, id, chance);
        std::ofstream(folder + "/quests/errand" + std::to_string(errand) + ".toml") << longest;
        ++id;
    }
    if (std::system(("tools/compile-stories " + folder + " >/dev/null").c_str()) != 0)
        throw std::runtime_error("a drawn quest has a mistake");
}

void TakeErrands(const std::string& errands, const std::string& dataFolder, Chance& chance) {
    for (int errand = 1; errand <= kNumErrands; ++errand) {
        const int variant = static_cast<int>(chance.Pick(kNumVariants));
        std::filesystem::copy(GetVariant(errands, errand, variant) + ".qst", dataFolder + '/' + GetErrandFile(errand));
    }
}

}  // namespace GAME::play
