#include "game/gui/widgets/RewardLook.h"

#include "framework/content/ConfigurationsModule.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/gui/Window.h"
#include "game/gui/models/RaritiesGui.h"

namespace QV::Gui {
using Server::RewardType;

static HeroLook heroOf(const HeroesRow& row, int skin) {
  HeroLook look;
  look.skin = skin > 0 ? row.Id + "." + std::to_string(skin) : row.Id;
  look.weapon = row.StartWeapon;
  look.color = RaritiesGui::GetUiColor(row.Rarity);
  return look;
}

std::optional<RewardLook> RewardLook::of(const Server::RewardDataRaw& reward, ConfigurationsModule& tables,
                                         const LocalizationModule& texts) {
  RewardLook look;
  const HeroesRow* hero = tables.Need<Heroes>("Heroes").GetRow(reward.param);
  if (reward.type == RewardType::HeroSkin && hero) {
    int skin = std::max(reward.amount, 0);
    look.title = texts.Localize(skin ? "ID_HeroSkin" : "ID_HeroUnlocked");
    look.name = texts.Localize(skin ? "ID_HeroSkin" + hero->Id + std::to_string(skin) : "ID_BOT_" + hero->Id);
    look.hero = heroOf(*hero, skin);
    look.rarity = hero->Rarity;
    return look;
  }
  look.amount = reward.amount;
  if (reward.type == RewardType::Currency) {
    look.title = texts.Localize("ID_Currency" + reward.param);
    look.sprite = reward.param;
  } else if (reward.type == RewardType::HeroCard && hero) {
    look.title = texts.Localize("ID_HeroCards");
    look.name = texts.Localize("ID_BOT_" + hero->Id);
    look.mesh = hero->Id, look.rarity = hero->Rarity;
  } else if (reward.type == RewardType::Lootbox) {
    look.title = texts.Localize("ID_Crate");
    look.mesh = reward.param, look.rarity = reward.param == "crate-gold" ? 3 : reward.param == "crate-steel" ? 1 : 0;
  } else if (reward.type == RewardType::ModeSlot) {
    look.title = texts.Localize("ID_NewModes");
    look.sprite = "sword-cross", look.amount = 0, look.rarity = 2;
  } else {
    return std::nullopt;
  }
  return look;
}

}  // namespace QV::Gui
