#pragma once
// Electric trap and mine: they lie where the hero stood and wait for enemies.

#include "simulation/combat/gadgets/GadgetHelpers.h"

struct ElectricTrapConfig final : GadgetConfigBase {
  ElectricTrapConfig() : GadgetConfigBase(GadgetType::ElectricTrap) {}
  InterestItem UseGadget(Frame& f, Hero& hero, int8_t quality) const override;
  bool BotCanGadget(Frame&, const BotView&) const override { return true; }
};

struct MineConfig final : GadgetConfigBase {
  MineConfig() : GadgetConfigBase(GadgetType::Mine) {}
  InterestItem UseGadget(Frame& f, Hero& hero, int8_t quality) const override;
  bool BotCanGadget(Frame&, const BotView&) const override { return true; }
};
