#pragma once

#include <string>

#include "game/foundation/Seldom.h"

namespace GAME {

class Character;

// What a character wears over its own skin: a vestment, else clothing, else nothing. Owned by the character; the worn
// items set it.
class GarmentManager {
public:
    // Empty names take the garment off.
    void SetVestment(Character&, const std::string& mesh, const std::string& baseTexture,
                     const std::string& bumpTexture);
    void SetClothing(Character&, const std::string& mesh, const std::string& baseTexture,
                     const std::string& bumpTexture);
    void UpdateGarment(Character&) const;
    bool IsDressed() const { return !GetGarment().mesh.empty(); }

private:
    struct Garment {
        std::string mesh, baseTexture, bumpTexture;
    };
    const Garment& GetGarment() const { return (m_vestment.Get().mesh.empty() ? m_clothing : m_vestment).Get(); }

    Seldom<Garment> m_vestment, m_clothing;
};

}  // namespace GAME
