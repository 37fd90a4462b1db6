#pragma once
// Grenade: flies to the enemy that its thrower aims at.

#include "simulation/combat/gadgets/GadgetHelpers.h"

struct GrenadeConfig final : GadgetConfigBase {
  GrenadeConfig() : GadgetConfigBase(GadgetType::Grenade) {}
  InterestItem UseGadget(Frame& f, Hero& hero, int8_t quality) const override;
  bool BotCanGadget(Frame& f, const BotView& bot) const override;
  bool BotCheckGadgetAwareness(Frame& f, EntityRef gadget, PlayerBot& bot, const LiveData& botLive) const override {
    return GadgetHelpers::isScared(f, gadget, bot, botLive);
  }
};
