/*
 * Declares the two supplies; each has its own rule for when a bot may use it, and both keep the
 * base class's awareness check.
 */
#pragma once
// Medkit and vest: they help at once.

#include "simulation/combat/GadgetConfig.h"

struct MedkitConfig final : GadgetConfigBase {
  MedkitConfig() : GadgetConfigBase(GadgetType::Medkit) {}
  InterestItem UseGadget(Frame& f, Hero& hero, int8_t quality) const override;
  bool BotCanGadget(Frame& f, const BotView& bot) const override;
};

struct KevlarConfig final : GadgetConfigBase {
  KevlarConfig() : GadgetConfigBase(GadgetType::Kevlar) {}
  InterestItem UseGadget(Frame& f, Hero& hero, int8_t quality) const override;
  bool BotCanGadget(Frame& f, const BotView& bot) const override;
};
