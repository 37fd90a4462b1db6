#pragma once
// What a touch on a reward opens.

#include "framework/events/EventAggregator.h"
#include "game/flow/events/RewardEvents.h"

namespace QV::Gui {

// A tap on a crate tells what may be in it, a tap on a thing shows it from all sides. Other rewards have no details.
inline bool hasDetails(const Server::RewardDataRaw& reward) {
  using enum Server::RewardType;
  constexpr Server::RewardType MORE[] = {Lootbox, HeroSkin, Trail, DropPod, HeroWeapon};
  return std::ranges::find(MORE, reward.type) != std::end(MORE);
}
inline void openDetails(Corvane::Core::EventAggregator& events, const Server::RewardDataRaw& reward,
                        const Events::OpenCrateContent& ofCrate) {
  if (reward.type == Server::RewardType::Lootbox) events.Publish(ofCrate);
  else events.Publish(Events::OpenPreview{reward});
}

}  // namespace QV::Gui
