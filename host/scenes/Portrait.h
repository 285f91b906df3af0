#pragma once

#include <map>
#include <string>

namespace GAME {
class Player;
}

namespace GAME::sample {

// All that a save has to keep of the main player, in words, so that it outlasts the engine.
class Portrait {
public:
    explicit Portrait(const Player&);

    bool IsSameAs(const Portrait& earlier) const;  // each difference is logged as a failure

private:
    std::map<std::string, std::string> m_features;  // by what they are
};

}  // namespace GAME::sample
