#pragma once

#include <array>
#include <map>
#include <string>

namespace GAME {

// Counts which items a level's monsters would drop, for the designers' statistics.
class SimulationInformation {
public:
    void CountItem(unsigned itemId);
    // Writes one comma-separated line per combination of record, prefix and suffix, then resets the counts. False if
    // the file can't be written.
    bool Export(const std::string& path);

private:
    struct Count {
        std::string classification;
        unsigned count = 0;
    };
    std::map<std::array<std::string, 3>, Count> m_counts;  // by record, prefix, suffix
};

}  // namespace GAME
