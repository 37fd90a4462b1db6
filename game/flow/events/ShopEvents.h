#pragma once
// Events that open the windows in which something is sold, and the sections of the shop. Anybody publishes them:
//
//   m_EventAggregator->Publish(OpenShop{Gui::ShopSection::Gold});

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "framework/content/Cost.h"
#include "game/requests/Rewards.h"

namespace QV::Gui {

// In the order of the shop's screen. The shops of events and of the clan use these sections, too. They sell their goods
// in groups: ScavengerDeals is group 0, ScavengerDeals1 is group 1.
enum class ShopSection : uint8_t {
  PurchaseBonus,  // the bonus for the first purchase
  SkipAds,
  LegendaryPass,
  SpecialOffers,
  MegaOffers,
  Vip,
  ToW,
  Frenzy,
  ScavengerHunt,
  HotW,
  ScavengerDeals,
  ScavengerDeals1,
  ScavengerDeals2,
  ScavengerDeals3,
  ScavengerCurrencies,
  ScavengerCurrencies1,
  ScavengerCurrencies2,
  ScavengerCurrencies3,
  HotWDeals,
  HotWDeals1,
  HotWDeals2,
  HotWDeals3,
  HotWCurrencies,
  HotWCurrencies1,
  HotWCurrencies2,
  HotWCurrencies3,
  ClanDeals,
  Calendars,
  XpDoubler,
  PiggyBank,
  DailyDeals,
  Crates,
  Gold,
  Bucks,
  Shards
};
// The section that sells this currency; none: it can only be won.
constexpr std::optional<ShopSection> CurrencyToSection(Server::Currency currency) {
  switch (currency) {
    case Server::Currency::Gold: return ShopSection::Gold;
    case Server::Currency::Bucks: return ShopSection::Bucks;
    case Server::Currency::Shards: return ShopSection::Shards;
    default: return std::nullopt;
  }
}

}  // namespace QV::Gui

namespace QV::Events {

struct OpenShop {                           // the shop's screen
  std::optional<Gui::ShopSection> section;  // which section is seen first; none: the top
};
struct OpenOffer {     // the offer's dialog
  std::string fullId;  // id and variant of the offer's pack
};
struct OpenPassOffer {};  // the offer's dialog, but it sells the season's pass
struct OpenVipOffer {};   // the offer's dialog, but it sells the subscription
struct OpenPiggyBank {};  // the bank's dialog
struct OpenPurchase {     // the dialog in which the player confirms a purchase
  Server::RewardDataRaw reward;
  Server::Cost cost;
  std::function<void()> confirm;  // called when the player agrees
};

struct ShopSectionSeen {  // the player has looked at this section: its badge in the shop's bar disappears
  Gui::ShopSection section;
};

}  // namespace QV::Events
