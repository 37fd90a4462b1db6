#pragma once
#include "game/gui/models/HeroImage.h"
#include "game/requests/Rewards.h"

class ConfigurationsModule;
namespace Corvane::Core {
class LocalizationModule;
}

namespace QV::Gui {

// How a reward is shown: a hero, else a thing, else a picture.
struct RewardLook {
  std::string occasion;  // for which it was given; may be none
  std::string title;     // what kind of thing it is
  std::string name;      // which one
  std::optional<HeroLook> hero;
  std::string mesh, sprite;
  int amount = 0;  // 0: it is one
  int rarity = 0;

  // None for what isn't seen as a thing, such as points of the season pass.
  static std::optional<RewardLook> of(const Server::RewardDataRaw& reward, ConfigurationsModule& tables,
                                      const Corvane::Core::LocalizationModule& texts);
};

}  // namespace QV::Gui
