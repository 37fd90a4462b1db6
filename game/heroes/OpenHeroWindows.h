#pragma once
// Events that open the windows about heroes. Any code may publish them:
//
//   m_EventAggregator->Publish(OpenHeroDetails{hero});

#include "game/heroes/PlayerLegend.h"

namespace QV::Events {

struct OpenHeroes {
  Meta::PlayerLegend* hero = nullptr;  // whom to begin with; none: the selected one
};
struct OpenHeroDetails {
  Meta::PlayerLegend* hero;
  int newBoosterSlot = -1;  // the slot in which a booster has just been put
};
struct OpenCustomize {
  Meta::PlayerLegend* hero;
};
struct OpenMasteryPath {
  Meta::PlayerLegend* hero;
};
struct OpenHowToActivate {  // for a hero who lacks cards
  Meta::PlayerLegend* hero;
};
struct ActivateHero {  // for a hero who has the cards: activates and shows him
  Meta::PlayerLegend* hero;
};
struct OpenHeroPath {
  Meta::PlayerLegend* hero;
};
struct OpenLevelUp {
  Meta::PlayerLegend* hero;
  int level;  // the window shows what the hero gains at this level
};
struct OpenNode {
  Meta::PlayerLegend* hero;
  Meta::NodePlace node;
};
struct OpenWeapons {
  Meta::PlayerLegend* hero;
  int tab = 0;  // 0: weapons, 1: gear
};
struct OpenBoosterDeck {
  Meta::PlayerLegend* hero;
  int slot = -1;  // the one to fill; -1: none in particular
};

}  // namespace QV::Events
