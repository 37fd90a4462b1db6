#pragma once
#include "framework/texts/NumberFormatting.h"
#include "game/shop/vip/VipManager.h"

namespace QV::Gui {

// An advantage of a subscription. Its number is no total: it compares subscribers with other players.
struct VipBonus {
  const char* textId;  // a text with a place for the number
  std::string number;
  bool isFactor = false;  // true: the number is a factor, such as 2 for "twice as fast", and not one like "+50%"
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
