#pragma once
// When a special offer begins. Each row of OfferPacks lists what may trigger it, and what keeps it away:
//
//   Triggers      {"playedBattles": 3, "rankup": 2}    one of them is enough
//   Restrictions  {"lifetime": 1, "delay": 48}         each of them can forbid it
//
// OfferConditions.cpp lists all words that are allowed there.

#include <functional>

#include "game/flow/events/TriggerEvent.h"
#include "game/shop/offers/OfferRecords.h"

namespace QV::Meta {

class LegendsManager;
class PlayerData;
class ShopManager;

// What just happened, and to whom.
struct OfferOccasion {
  const Events::TriggerEventBase& event;
  double now;  // of the server's clock
  const OffersRaw& offers;
  const std::vector<OfferPackDataRaw>& starting;  // offers for which the server hasn't answered yet
  const PlayerData& player;
  const LegendsManager& heroes;
  const ShopManager& shop;
  bool haveScavengerHunt = false;
};

struct OfferTriggered : Events::TriggerEventBase {  // another offer has just begun
  explicit OfferTriggered(std::string fullId) : fullId(std::move(fullId)) {}
  std::string fullId;
};
// Wraps an event of a lower layer, which can't be derived from TriggerEventBase itself.
template <class Event> struct Heard : Events::TriggerEventBase {
  explicit Heard(const Event& event) : event(event) {}
  const Event& event;
  int GetCurrency() const override {
    if constexpr (requires { event.currency; }) return int(event.currency);
    return FREE;
  }
};

class SpecialOfferTrigger {
 public:
  // Triggers in the text's order. An unknown word, or one whose value doesn't fit, is logged and never fires.
  static std::vector<SpecialOfferTrigger> CreateFromConfigs(const std::string& triggerJson);
  // Sets `triggerData` to what the server needs to know of the trigger: a level, a rank.
  bool IsPassed(const OfferVariantData* variant, const OfferOccasion& at, std::string& triggerData) const;
  const std::string& ToString() const { return m_Text; }

 private:
  std::function<bool(const OfferVariantData*, const OfferOccasion&, std::string&)> m_Check;  // none: it never fires
  std::string m_Text;
};

class SpecialOfferRestriction {
 public:
  static std::vector<SpecialOfferRestriction> CreateFromConfigs(const std::string& restrictionJson);
  bool IsNotAllowed(const OfferVariantData* variant, const OfferOccasion& at, const std::string& packId) const;
  const std::string& ToString() const { return m_Text; }

 private:
  std::function<bool(const OfferVariantData*, const OfferOccasion&, const std::string&)> m_Check;  // none: allows all
  std::string m_Text;
};

}  // namespace QV::Meta
