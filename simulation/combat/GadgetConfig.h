#pragma once
// What a gadget does when it is used. Each gadget has its own class, in the folder gadgets/. How strong it is depends
// on the match's configuration and on the hero who uses it.

#include "simulation/combat/HeroConfig.h"

class GadgetConfigBase {
 public:
  const GadgetType gadgetType;

  explicit GadgetConfigBase(GadgetType type) : gadgetType(type) {}
  virtual ~GadgetConfigBase() = default;

  // Returns the pole, bullet shield or turret that the gadget has set up; other gadgets return nothing. A bot may go to
  // its pole or shield next. Each gadget's own version calls this one first: it does what all gadgets share.
  virtual InterestItem UseGadget(Frame& f, Hero& hero, int8_t quality) const;
  virtual bool BotCanGadget(Frame&, const BotView&) const { return false; }
  // A bot notices the gadget lying near it. True when it became aware of a danger.
  virtual bool BotCheckGadgetAwareness(Frame&, EntityRef /*gadget*/, PlayerBot&, const LiveData& /*botLive*/) const {
    return false;
  }
};

class GadgetConfigs : public Asset {
 public:
  static constexpr AssetRef ID{107};

  std::array<std::unique_ptr<GadgetConfigBase>, GADGET_TYPES + 1> allConfigs;  // by GadgetType, the empty slot included
  FIELDS()

  GadgetConfigs();
  const GadgetConfigBase& operator[](GadgetType type) const { return *allConfigs[size_t(type)]; }
};

// A gadget's value at its quality: each quality above 1 adds a tenth.
constexpr int withQuality(int value, int8_t quality) {
  return quality < 2 ? value : value + (quality - 1) * value / 10;
}
