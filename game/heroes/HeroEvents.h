#pragma once
// Events about the player's heroes, published when the record has changed and the server was sent the command.

#include "game/flow/events/TriggerEvent.h"
#include "game/heroes/PlayerLegend.h"

namespace QV::Events {

struct HeroLevelUp : TriggerEventBase {  // also the hero's activation, which is level 1
  HeroLevelUp(const Meta::PlayerLegend& hero, int cardCost) : hero(&hero), cardCost(cardCost) {}
  const Meta::PlayerLegend* hero;
  int cardCost;
  std::string GetEventHero() const override { return hero->definitionName(); }
};
struct StartHeroPicked {  // by a new player; the server was told
  const Meta::PlayerLegend* hero;
};
struct HeroDataChanged {  // the hero's level or his cards
  std::string heroId;
};
struct HeroCardsGained {
  int count;
  const Meta::PlayerLegend* hero;
};
struct UnlockSkin : TriggerEventBase {
  UnlockSkin(std::string heroId, int skinId, bool isLegend, std::string addDetail)
      : legendDefinitionName(std::move(heroId)), skinId(skinId), isLegend(isLegend), addDetail(std::move(addDetail)) {}
  std::string legendDefinitionName;
  int skinId;
  bool isLegend;          // the hero himself is new, not only the skin
  std::string addDetail;  // of the reward: where it comes from
  bool isValid() const override { return !isLegend || !addDetail.starts_with("Shop"); }
  std::string GetEventHero() const override { return legendDefinitionName; }
};
struct HeroWeaponsChanged {
  const Meta::PlayerLegend* hero;
  bool selected, gainNew;
};
struct HeroPathUpdatedEvent {  // a node was unlocked
  const Meta::PlayerLegend* hero;
  Meta::NodePlace node;
  Server::Cost cost;
  const char* GetPosition() const { return node.index == 1 ? "left" : node.index == 2 ? "right" : "main"; }
};
struct HeroDetailConcreteShown : TriggerEventBase {
  explicit HeroDetailConcreteShown(const Meta::PlayerLegend& hero) : forHero(&hero) {}
  const Meta::PlayerLegend* forHero;
  std::string GetEventHero() const override { return forHero->definitionName(); }
};

struct BoostersUnlocked {
  std::string heroId;
  int slotIndex;
};

}  // namespace QV::Events
