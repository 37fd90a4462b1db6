#pragma once
#include "framework/texts/NumberFormatting.h"
#include "game/shop/vip/VipManager.h"

namespace QV::Gui {

// What a subscription brings. A number says how much the subscription adds, not the new total.
struct VipBonus {
  const char* textId;  // a text with a place for the number
  std::string number;
  bool isFactor = false;  // true: the number is a factor, not a part that is added
};
inline std::array<VipBonus, 4> vipBonuses(const Meta::VipManager& vip) {
  using Corvane::Core::NumberFormatting;
  const auto more = [](float times) { return "+" + NumberFormatting::FormatPercentRounded(times); };
  return {{{"ID_PlusXMaxBatteryCapacity", more(vip.bonusXpPoolCapacity() - 1)},
           {"ID_XTimeFasterBatteryRefill", NumberFormatting::Format(vip.bonusXpRefillMultiplier()), true},
           {"ID_XDailyTrophyLossProtections", NumberFormatting::Format(vip.bonusDailyTrophyLossProtection())},
           {"ID_PlusXBucksFromBattles", more(vip.bonusBucksFromBattles())}}};
}

}  // namespace QV::Gui
