#pragma once

#include <string>

namespace GAME {
class Item;
class ItemArtifactFormula;
class Skill;
}  // namespace GAME

// The windows of the interface, as far as they do something: what their buttons ask of the library, and the rules that
// it leaves to them.

namespace GAME::sample {

// A window that an NPC or a world object has opened for the main player.
class Window {
public:
    virtual ~Window() = default;

    virtual void Open(unsigned ownerId);  // first closes it, if it is open for another owner
    virtual void Close();                 // ends the engagement with the owner
    bool IsOpen() const { return GetOwnerId() != 0; }
    unsigned GetOwnerId() const;  // 0: it is closed, or its owner is gone

private:
    unsigned m_ownerId = 0;
};

class MarketWindow : public Window {
public:
    void Open(unsigned merchantId) override;
    void Close() override;

    Item* FindOffer(const std::string& record) const;  // null: it is on no shelf
    bool Buy(const Item& offer) const;
};

class StashWindow : public Window {
public:
    void Close() override;
};

class CrafterWindow : public Window {
public:
    bool Craft(const ItemArtifactFormula&);  // false: reagents or gold are lacking, or an order was made in this frame

private:
    int m_lastOrder = -1;  // game time
};

class ShrineWindow : public Window {
public:
    bool Restore()
        const;  // calls the shrine's guardians, or makes its offerings; false: they are lacking or not wanted
};

// The character window. False: there is no point left, or the skill can't take one.
bool SpendPointOn(Skill&);
bool SpendPointOnStrength();

}  // namespace GAME::sample
