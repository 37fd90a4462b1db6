#pragma once
// What is written about abilities, upgrades and boosters, and the sprite that stands for each. Numbers in the texts,
// such as damage, are those that matches use. The texts have markup, so the labels that show them must read it.

#include "framework/texts/LocalizationModule.h"
#include "game/heroes/PlayerLegend.h"

class ConfigurationsModule;
struct BoosterBase;
enum class BoosterStyleType : uint8_t;

namespace QV::Meta {

struct HeroText {
  std::string name, description, icon;
};

HeroText abilityText(const LegendBase& hero);
HeroText passiveText(const LegendBase& hero, int step = 0);  // step: how many of its nodes are unlocked

// The text of a node that isn't unlocked yet tells what it changes: what the player has, an arrow, what he will have.
HeroText nodeText(const PlayerLegend& hero, NodePlace node);

// Names the next upgrade or level that the player can get for a hero he has, and what it costs.
std::string nextStepText(const PlayerLegend& hero);

// The gadget value that `upgrade` improves, as it is without upgrades: "Turret has 900 health".
std::string gadgetBaseText(const LegendsManager& heroes, GadgetUpgrades upgrade);

HeroText boosterText(const LegendsManager& heroes, const BoosterBase& booster, int tier);
HeroText boosterText(ConfigurationsModule& tables, const Corvane::Core::LocalizationModule& texts,
                     const std::string& fullId,
                     int tier);  // also works without a LegendsManager
std::string boosterStyleText(const LegendsManager& heroes, BoosterStyleType style);

}  // namespace QV::Meta
