#pragma once
#include "game/gui/widgets/RewardLook.h"

namespace QV::Gui {

// What kind of thing a reward is, in a word or two: "Crate", "Zoe's cards", "Gold"; with details "500 Gold".
std::string RewardToTitle(const Server::RewardDataRaw& reward, bool includeDetails, const Meta::LegendsManager& heroes);

// What stands in large letters below a reward: "500", "×12", or which one it is: "Vanguard".
std::string rewardAmount(const Server::RewardDataRaw& reward, const RewardLook& look,
                         const Corvane::Core::LocalizationModule& texts);

}  // namespace QV::Gui
