#pragma once

#include <string>

#include "game/inventory/EquipmentTypes.h"
#include "game/quests/ConversationStep.h"
#include "host/Script.h"
#include "host/hero/Sight.h"

namespace GAME::sample {

class Interface;
class Narrator;
class Window;

// A position in the world file.
struct Spot {
    unsigned regionId;
    float x, z;  // metres from the region's corner
};

enum class Tactics { WeaponAlone, Everything };

// Plays in place of a human: looks at the screen, and clicks and presses keys until the main player has done what a
// scene asks for. Objects are named by their records. Each script ends when its task is done, however long that takes.
class Hero {
public:
    Hero(Interface& ui, Narrator& story) : m_ui(ui), m_story(story) {}

    // --- In the world ------------------------------------------------------------------------------------------------
    Script WalkTo(Spot);
    Script Advance(Spot);  // as WalkTo, but stops when a foe is in sight
    Script ClickOn(const char* record, Condition isDone);
    template <class Thing>
    Script ClickOn(const char* record, bool (Thing::*isDone)() const) {
        return ClickOn(record, [=] {
            const Thing* thing = Find<Thing>(record);
            return thing && (thing->*isDone)();
        });
    }
    Script Visit(const char* record, const Window&);  // until the window is open
    Script TalkTo(const char* record);                // until the first speech is said
    Script Answer(ConversationStepType);
    Script Agree();  // answers the next question with yes

    Script Fight(Tactics);  // until no foe is in sight, or the hero is dead
    Script Conquer(Spot);   // advances and fights until the hero stands there, also after a death
    Script PickUpLoot();

    // --- In the windows ----------------------------------------------------------------------------------------------
    Script PutOnBar(const char* skill);  // into the first free slot
    Script Buy(const char* item);
    Script Wear(const char* item, EquipmentCtrlLocation);
    Script Use(const char* item);
    Script UseOnWorn(const char* item, EquipmentCtrlLocation);
    Script Sell(const char* item);
    Script Stash(const char* item);
    Script Offer(const char* item);  // in a trade

private:
    Script Walk(Spot, Condition stopsEarly);
    void Strike(const Monster& foe, Tactics);
    void DrinkIfHurt();
    Script Drag(const char* item, std::function<bool()> drop);

    Interface& m_ui;
    Narrator& m_story;
};

}  // namespace GAME::sample
