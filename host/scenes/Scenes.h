#pragma once

#include "host/Script.h"

namespace GAME::sample {

class Portrait;
class Stage;
struct Endpoint;

// The scenes of the adventure, in order.
Script PlayVillage(Stage&);
Script PlayWay(Stage&);
Script PlayPack(Stage&);
Script PlayBoss(Stage&);
Script PlayHome(Stage&);
Script PlayNextDay(Stage&, const Portrait& lastNight);

// On several machines.
Script AwaitGuest(Stage&, const Endpoint&);
Script CallServer(Stage&, const Endpoint&);
Script PlayTogether(Stage&);
Script SeeGuestsOff(Stage&);

// What several scenes have in common.
Script ReadyTheBar(Stage&);
Script FightThePack(Stage&);
std::string DescribeStanding();  // of the hero with the villagers

}  // namespace GAME::sample
