/*
 * Puts a reward into words twice: RewardToTitle() tells its kind, rewardAmount() how much or which
 * one. Both draw on RewardLook, but the first works it out itself while the second is handed one,
 * so a caller can pass the look already on screen.
 */
#include "game/gui/widgets/RewardTitle.h"

#include "framework/gui/WindowKit.h"
#include "game/crates/CratesGui.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {
using Server::RewardType;

std::string RewardToTitle(const Server::RewardDataRaw& reward, bool includeDetails,
                          const Meta::LegendsManager& heroes) {
  const auto look = RewardLook::of(reward, heroes);
  if (!look) return "";
  const LocalizationModule& texts = heroes.localization();
  const std::string amount = NumberFormatting::Format(reward.amount);
  switch (reward.type) {
    case RewardType::HeroSkin: return includeDetails && reward.amount > 0 ? texts.Localize("ID_HeroSkin") : look->title;
    // If `param` begins with a brace, it names one certain booster, whose title also tells the hero.
    case RewardType::BoosterCard: return reward.param.starts_with('{') ? look->title : look->name;
    case RewardType::Currency:
      // For 500 of a currency, the details put the formatted amount and the name into one text;
      // without them only the name is left.
      return includeDetails ? texts.LocalizeFormat("ID_XCurrencyY", amount, look->name) : look->name;
    // An unknown hero's name already stands for the whole reward, so it isn't put into the text
    // for a certain hero's cards.
    case RewardType::HeroCard: return look->isUnknown ? look->name : texts.LocalizeFormat("ID_XsHeroCards", look->name);
    case RewardType::XpDoubler: return includeDetails ? texts.LocalizeFormat("ID_XXpDoublers", amount) : look->title;
    case RewardType::PlayerTitle: return includeDetails ? texts.Localize("ID_PlayerTitle") : look->title;
    case RewardType::WeaponAttachment: return look->name;
    default: return look->title;
  }
}

std::string rewardAmount(const Server::RewardDataRaw& reward, const RewardLook& look, const LocalizationModule& texts) {
  const std::string amount = look.amountText();
  if (amount.empty() && reward.type == RewardType::Lootbox) return CratesGui::GetName(reward.param, false, texts);
  const bool isAnyGear = reward.type == RewardType::WeaponAttachment && reward.param.starts_with('#');
  // An amount goes before a name, so "×12" hides which one it is. Gear whose `param` begins with
  // '#' shows its kind instead of a name, as does a reward whose name is empty.
  return !amount.empty() ? amount : !look.name.empty() && !isAnyGear ? look.name : look.kind;
}

}  // namespace QV::Gui
