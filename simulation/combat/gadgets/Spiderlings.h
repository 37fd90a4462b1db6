/*
 * Declares the spiderling gadget with its rules for bots: they release one when a target is near,
 * and isScared decides how they react to one.
 */
#pragma once
// Spiderling: runs to the nearest enemy and explodes.

#include "simulation/combat/gadgets/GadgetHelpers.h"

struct SpiderlingConfig final : GadgetConfigBase {
  SpiderlingConfig() : GadgetConfigBase(GadgetType::Spiderling) {}
  InterestItem UseGadget(Frame& f, Hero& hero, int8_t quality) const override;
  bool BotCanGadget(Frame&, const BotView& bot) const override { return bot.isTargetableNear; }
  bool BotCheckGadgetAwareness(Frame& f, EntityRef gadget, PlayerBot& bot, const LiveData& botLive) const override {
    return GadgetHelpers::isScared(f, gadget, bot, botLive);
  }
};
