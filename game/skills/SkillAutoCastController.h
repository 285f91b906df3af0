#pragma once

#include <string>

namespace GAME {

// Has a skill cast itself when something happens to its character or is done by it. Its record says when, how likely
// and at whom.
class SkillAutoCastController {
public:
    // What a text tells of a record: the tag of its condition, with the chance in percent and the trigger's parameter.
    static void GetParams(const std::string& record, std::string& conditionTag, int& chance, float& parameter);
};

}  // namespace GAME
