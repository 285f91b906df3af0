#pragma once

#include <map>
#include <string>

namespace GAME {
class Player;
}

namespace GAME::sample {

// A text description of everything that a save must keep of the main player, so that it outlasts the engine.
class Portrait {
public:
    explicit Portrait(const Player&);

    bool IsSameAs(const Portrait& earlier) const;  // each difference is logged as a failure

private:
    std::map<std::string, std::string> m_features;  // by feature name
};

}  // namespace GAME::sample
