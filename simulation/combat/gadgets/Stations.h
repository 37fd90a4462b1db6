/*
 * Declares four gadgets that share one pattern: UseGadget sets the thing up, BotCanGadget decides
 * whether a bot should do so now, and BotCheckGadgetAwareness tells how a bot responds to one that
 * stands there. The poles draw bots near, while the turret may scare them.
 */
#pragma once
// Gadgets that a hero sets up: poles that heal heroes or make them invisible, a wall against bullets, a turret.

#include "simulation/combat/gadgets/GadgetHelpers.h"

struct HealingPoleConfig final : GadgetConfigBase {
  HealingPoleConfig() : GadgetConfigBase(GadgetType::HealingPole) {}
  InterestItem UseGadget(Frame& f, Hero& hero, int8_t quality) const override;
  bool BotCanGadget(Frame& f, const BotView& bot) const override;
  bool BotCheckGadgetAwareness(Frame& f, EntityRef gadget, PlayerBot& bot, const LiveData& botLive) const override;
};

struct InvisibilityPoleConfig final : GadgetConfigBase {
  InvisibilityPoleConfig() : GadgetConfigBase(GadgetType::InvisibilityPole) {}
  InterestItem UseGadget(Frame& f, Hero& hero, int8_t quality) const override;
  bool BotCanGadget(Frame& f, const BotView& bot) const override;
  bool BotCheckGadgetAwareness(Frame& f, EntityRef gadget, PlayerBot& bot, const LiveData& botLive) const override;
};

// Has no awareness check of its own, so bots treat a shield in the way the base class lays down.
struct BulletShieldConfig final : GadgetConfigBase {
  BulletShieldConfig() : GadgetConfigBase(GadgetType::BulletShield) {}
  InterestItem UseGadget(Frame& f, Hero& hero, int8_t quality) const override;
  bool BotCanGadget(Frame& f, const BotView& bot) const override;
};

struct TurretConfig final : GadgetConfigBase {
  TurretConfig() : GadgetConfigBase(GadgetType::Turret) {}
  InterestItem UseGadget(Frame& f, Hero& hero, int8_t quality) const override;
  // A target near is enough; unlike the bullet shield, it doesn't matter whether the bot is
  // shooting.
  bool BotCanGadget(Frame&, const BotView& bot) const override { return bot.isTargetableNear; }
  bool BotCheckGadgetAwareness(Frame& f, EntityRef gadget, PlayerBot& bot, const LiveData& botLive) const override {
    return GadgetHelpers::isScared(f, gadget, bot, botLive);
  }
};
