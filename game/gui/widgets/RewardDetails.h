#pragma once
// What a touch on a reward opens.

#include "framework/events/EventAggregator.h"
#include "game/flow/events/RewardEvents.h"

namespace QV::Gui {

// What may be in a crate, or what a thing looks like from all sides. Of anything else there is no more to know.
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
