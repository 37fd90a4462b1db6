/*
 * Turns a raw reward into a RewardLook with its texts, colour, picture or mesh, rarity and
 * importance. RewardLook::of() makes an empty look and a Painter that refers to it; paint() sets
 * defaults and then picks, by the reward's type, the function that fills in the rest. Each type
 * reads `param` and `amount` in its own way, so the amount may be a count, the number of a skin or
 * the id of a title. If the function returns false, the half-filled look is dropped and the reward
 * is logged. amountText() later writes the amount from what was filled in.
 */
#include "game/gui/widgets/RewardLook.h"

#include "engine/core/Log.h"
#include "framework/content/tables/CosmeticTables.h"
#include "framework/content/tables/HeroTables.h"
#include "framework/gui/WindowKit.h"
#include "game/crates/CratesGui.h"
#include "game/gui/models/RaritiesGui.h"
#include "game/gui/widgets/CurrenciesGui.h"
#include "game/heroes/GearTexts.h"
#include "game/heroes/HeroRewards.h"
#include "game/heroes/HeroTexts.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/roster/BoosterCatalogue.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/looks/PlayerIconPreset.h"

namespace QV::Gui {
namespace {
using namespace DataPresets;
using Meta::LegendsManager, Meta::PlayerLegend, Meta::Rarity;
using Server::RewardDataRaw, Server::RewardType;

// Fills `look` with what a reward looks like. There is a function for each kind of reward; all return false if the
// thing that the reward names doesn't exist.
struct Painter {
  const RewardDataRaw& reward;
  const LegendsManager& heroes;
  RewardLook& look;

  template <class... Values> std::string text(const std::string& id, const Values&... values) const {
    return heroes.localization().LocalizeFormat(id, values...);
  }
  // Overwrites colour and kind along with the rarity, so code that reads or replaces look.color or
  // look.kind has to come after it.
  void setRarity(Rarity rarity) {
    look.rarity = int(rarity);
    look.color = preset<RarityPreset>(rarity).uiColor;
    look.kind = text(preset<RarityPreset>(rarity).nameLocalization);
  }
  void setConverted(const char* currency) {
    // Without a positive amount, `converted` stays empty and amountText() adds nothing.
    const int amount = reward.GetScrappetCurrency(currency);
    if (amount > 0) look.converted = {currency, amount};
  }
  // The row whose column has this value.
  template <class Table, class Row> const Row* rowOf(const char* sheet, int id, int32_t Row::*column) const {
    for (const Row& row : heroes.tables().need<Table>(sheet).rows)
      if (row.*column == id) return &row;
    return nullptr;
  }

  bool heroOrSkin() {
    const PlayerLegend* hero = heroes.GetPlayerLegend(reward.param);
    if (!hero) return false;
    // The reward's amount is the number of a skin here, and 0 or less means the hero himself.
    // look.amount is cleared below, so that skin 2 isn't shown as "×2".
    const int skin = std::max(reward.amount, 0);
    const std::string mesh = hero->GetSkinNameForVariant(skin);
    look.title = text(skin ? "ID_Skin" : "ID_HeroUnlock");
    look.name = skin ? text("ID_HeroSkin" + hero->definitionName() + std::to_string(skin)) : hero->name();
    // A skin's rarity is a plain number, so it is limited to 0 to 3 before it becomes a Rarity: 5
    // would count as 3.
    setRarity(skin ? Rarity(std::clamp(hero->GetSkinRarity(skin), 0, 3)) : hero->rarity());
    look.mesh = mesh;
    look.sign = skin ? preset<CustomizationCategoryPreset>("Skins").iconSprite : "";
    look.hero = HeroLook::of(*hero, hero->startWeapon());
    look.hero->skin = mesh;
    look.hero->color = look.color;
    look.isOwned = skin && hero->IsSkinOwned(skin);
    look.amount = 0;
    setConverted("Shards");
    return true;
  }

  bool heroCards() {
    look.title = text("ID_HeroCards");
    look.ground = "Card";
    setConverted("Bucks");
    // If a part is converted, the count is what keptCards() returns, not the whole amount, since
    // amountText() adds the Bucks to it.
    if (look.converted) look.amount = Meta::keptCards(reward);
    if (const PlayerLegend* hero = heroes.GetPlayerLegend(reward.param)) {
      setRarity(hero->rarity());
      look.name = hero->name();
      look.mesh = hero->skinName();
      return true;
    }
    // No hero has this name, so it may be that of a rarity. If it is neither, the look is that of
    // common cards, named by the general title.
    const auto rarity = named<Rarity>(reward.param);
    setRarity(rarity.value_or(Rarity::Common));
    look.name = rarity ? text("ID_XHeroCards", look.kind) : look.title;
    look.isUnknown = true;
    look.mesh = preset<RarityPreset>(Rarity(look.rarity)).randomCardSilhouetteHero;
    return true;
  }

  // `reward.param` is a certain booster in JSON, or a word for any booster of a kind, such as "Rare" or "Zoe-Epic".
  bool booster() {
    look.title = text("ID_Booster");
    look.ground = "Card";
    setConverted("Atoms");
    if (reward.param.starts_with('{')) {
      Meta::BoosterInReward card;
      readJsonText(reward.param, card);
      const BoosterCatalogue catalogue(heroes.tables());
      const BoosterBase* booster = catalogue.find(card.id);
      const PlayerLegend* hero = heroes.GetPlayerLegend(card.h);
      if (!booster || !hero) return false;
      const Meta::HeroText words = boosterText(heroes, *booster, 1);
      setRarity(Rarity(std::clamp(booster->rarity, 0, 3)));
      look.name = words.name;
      look.sprite = words.icon;
      look.title = text("ID_XHerosBooster", hero->name());
      // A tap on a RewardBoxGui shows this as a tooltip, unless the caller handles the tap.
      // Boosters that are only known by kind leave it empty.
      look.effect = words.description;
      return true;
    }
    const size_t dash = reward.param.find('-');
    // "Zoe-Epic" has its dash at 3, so "Zoe" is looked up as a hero and "Epic" is read as the
    // rarity. Without a dash, or if there is no such hero, the whole param is read as a rarity,
    // and what isn't one counts as Common.
    const PlayerLegend* hero =
        dash == reward.param.npos ? nullptr : heroes.GetPlayerLegend(reward.param.substr(0, dash));
    setRarity(named<Rarity>(hero ? reward.param.substr(dash + 1) : reward.param).value_or(Rarity::Common));
    look.name = hero ? text("ID_XHerosBooster", hero->name()) : text("ID_XBooster", look.kind);
    look.sprite = "help";
    return true;
  }

  bool currency() {
    const auto currency = Meta::Wallet::IsCurrencyString(reward.param);
    if (!currency || int(*currency) >= int(Server::Currency::EnumerateLimit)) return false;
    const CurrencyPreset& about = CurrenciesGui::GetPreset(*currency);
    look.title = look.name = text(about.localizationId);
    look.isMoney = true;
    look.color = about.guiColor;
    look.sprite = about.iconSpriteSmall;
    // A big reward gets the mesh of a hoard, except for ScavengeHuntTokens, which keep their usual
    // mesh.
    const bool isMuch = reward.IsExtraParameter(RewardDataRaw::ADD_DETAILS_GUI_REWARD_BIG) &&
                        *currency != Server::Currency::ScavengeHuntTokens;
    look.mesh = isMuch ? "hoard-" + std::string(Meta::Wallet::nameOf(*currency)) : about.mesh;
    if (reward.isRange()) look.range = CurrenciesGui::GetRealCurrencyValueText(reward, heroes.localization());
    return true;
  }

  bool crate() {
    look.title = text(CratesGui::IsCapsule(reward.param) ? "ID_Capsule" : "ID_Crate");
    look.name = CratesGui::GetName(reward.param, true, heroes.localization());
    look.color = CratesGui::GetGuiColor(reward.param);
    look.rarity = CratesGui::GetVisualRarity(reward.param);
    look.mesh = CratesGui::GetMesh(reward.param);
    // A single crate has no number, three show "×3".
    look.amount = reward.amount > 1 ? reward.amount : 0;
    return true;
  }

  template <class Table> bool cosmetic(const char* sheet, const char* title, const char* name, const char* category) {
    const auto* row = heroes.tables().need<Table>(sheet).GetRow(reward.param);
    if (!row) return false;
    look.title = text(title);
    look.name = text(name + reward.param);
    look.sign = preset<CustomizationCategoryPreset>(category).iconSprite;
    setRarity(Rarity(std::clamp(row->Rarity, 0, 3)));
    look.amount = 0;
    setConverted("Shards");
    return true;
  }
  bool trail() {
    if (!cosmetic<Trails>("Trails", "ID_Trail", "ID_Trail_", "Trails")) return false;
    look.sprite = "trail-" + reward.param;
    // Has to follow cosmetic(), which sets the sign of the category.
    look.sign = "";
    return true;
  }
  bool pod() {
    look.mesh = reward.param;
    const auto& pods = heroes.tables().need<DropPads>().rows;
    // If there is no look for this pod, it borrows the mesh of the pod with Code 0, so the table
    // must have such a row. Name and rarity still come from reward.param.
    if (!heroes.hasLook(look.mesh)) look.mesh = std::ranges::find(pods, 0, &DropPadsRow::Code)->Id;
    return cosmetic<DropPads>("DropPads", "ID_DropPod", "ID_DropPod_", "DropPods");
  }

  bool weapon() {
    const auto [heroId, weaponId] = WeaponCatalogue::GetWeaponAndHeroFromReward(reward.param);
    const PlayerLegend* hero = heroes.GetPlayerLegend(heroId);
    const WeaponConcreteTier* weapon = heroes.weapons().GetWeaponTierByName(weaponId);
    if (!hero || !weapon) return false;
    look.title = text("ID_HeroWeapon");
    look.name = text("ID_Weapon_" + weapon->skinName);
    look.kind =
        text("ID_HeroXsWeaponY", hero->name(), text("ID_WeaponType_" + std::string(nameOf(weapon->type.weaponType))));
    // Set directly and not by setRarity(), so look.kind keeps the text above and the colour stays
    // the one from paint().
    look.rarity = 3;
    look.mesh = weapon->skinName;
    look.isPair = weapon->type.weaponType == WeaponType::Punch;
    look.amount = 0;
    return true;
  }

  bool xpDoubler() {
    look.title = look.name = text("ID_XpDoublers");
    look.sprite = look.mesh = "xp-doubler";
    return true;
  }

  bool playerTitle() {
    // The amount is the id of the title here, so it is cleared below and not shown as a count.
    const auto* row = rowOf<Titles>("Titles", reward.amount, &TitlesRow::TitleID);
    if (!row) return false;
    setRarity(Rarity(std::clamp(row->Rarity, 0, 3)));
    look.title = text("ID_Title");
    look.word = text("ID_PlayerTitle" + std::to_string(reward.amount));
    look.tint = look.color;
    look.amount = 0;
    return true;
  }
  bool playerIcon() {
    const auto* row = rowOf<Icons>("Icons", reward.amount, &IconsRow::IconID);
    if (!row) return false;
    setRarity(Rarity(std::clamp(row->Rarity, 0, 3)));
    look.title = text("ID_PlayerIcon");
    look.ground = "Icon";
    look.isFramed = PlayerIconPreset::isSpecial(row->IconID);
    look.amount = 0;
    const int picture = PlayerIconPreset::pictureOf(row->IconID);
    // If several heroes have this picture, the last one counts. If none has it, the mesh comes
    // from the picture's own preset.
    for (const PlayerLegend* hero : heroes.availableLegends)
      if (hero->playerIconId() == picture) look.mesh = hero->definitionName();
    if (look.mesh.empty()) look.mesh = preset<PlayerIconPreset>(std::to_string(picture)).mesh;
    return true;
  }

  bool blueprints() {
    // If param names no slot, the reward is shown as blueprints in general, with the sprite
    // "help".
    const auto slot = named<WeaponAttachmentSlot>(reward.param);
    look.title = look.name =
        slot ? text("ID_GearXBlueprints", text(preset<GearTypePreset>(*slot).locId)) : text("ID_Blueprints");
    look.ground = "Blueprint";
    look.sprite = slot ? preset<GearTypePreset>(*slot).iconName : "help";
    return true;
  }

  // `param` is the JSON of one piece, "#2" for any piece of quality 2, or "Scope#2" for any scope of quality 2.
  bool gear() {
    AttachmentRaw piece;
    std::optional<WeaponAttachmentSlot> slot;
    if (reward.param.starts_with('{')) {
      readJsonText(reward.param, piece);
      // An empty id is allowed: the piece is then described by its quality alone.
      if (!piece.id.empty() && !heroes.tables().need<waDefinition>().GetRow(piece.id)) return false;
    } else {
      // min() turns npos into the end of the text, so "Scope" without a mark gives the slot and
      // quality 0. "Scope#2" is cut at 5 into "Scope" and 2.
      const size_t mark = std::min(reward.param.find('#'), reward.param.size());
      slot = named<WeaponAttachmentSlot>(reward.param.substr(0, mark));
      piece.quality = mark < reward.param.size() ? std::atoi(reward.param.c_str() + mark + 1) : 0;
    }
    const int quality = std::clamp(piece.quality, 0, 10);
    const GearQualityPreset& about = preset<GearQualityPreset>(std::to_string(quality));
    look.title = text("ID_Gear");
    look.kind = text(about.locId);
    look.name = !piece.id.empty() ? text("ID_GearItem_" + piece.id)
                : slot            ? text("ID_GearXQualityTypeY", look.kind, text(preset<GearTypePreset>(*slot).locId))
                                  : text("ID_XGear", look.kind);
    look.color = about.color;
    // Eleven qualities share four rarities: 0 and 1 give 0, 2 and 3 give 1, 4 and 5 give 2, and
    // from 6 on it is 3.
    look.rarity = std::min(quality / 2, 3);
    look.ground = "Gear";
    look.sprite = !piece.id.empty() ? Meta::gearIcon(piece) : slot ? preset<GearTypePreset>(*slot).iconName : "help";
    return true;
  }

  bool paint() {
    // These defaults have to be set before the switch, as some functions keep them: xpDoubler()
    // shows the reward's amount as a count, in the colour of Rare.
    look.amount = reward.amount;
    look.color = preset<RarityPreset>(Rarity::Rare).uiColor;
    switch (reward.type) {
      case RewardType::HeroSkin: return heroOrSkin();
      case RewardType::BoosterCard: return booster();
      case RewardType::Currency: return currency();
      case RewardType::HeroCard: return heroCards();
      case RewardType::Lootbox: return crate();
      case RewardType::Trail: return trail();
      case RewardType::DropPod: return pod();
      case RewardType::HeroWeapon: return weapon();
      case RewardType::XpDoubler: return xpDoubler();
      case RewardType::PlayerTitle: return playerTitle();
      case RewardType::PlayerIco: return playerIcon();
      case RewardType::Blueprint: return blueprints();
      case RewardType::WeaponAttachment: return gear();
      case RewardType::ModeSlot:
        return simple(reward.param == "GroupEvents" ? "ID_Events" : "ID_NewModes", "new-modes", 2);
      // simple() leaves the mesh alone, and RewardGui prefers a mesh to a sprite.
      case RewardType::ClanFeature: look.mesh = "treasure-ClanCredits"; return simple("ID_Clans", "shield", 2);
      case RewardType::SkipRewardedAd: return simple("ID_RemoveAds", "no-ads", 3);
      case RewardType::VisualLegendaryPassRewards:
        simple("ID_AllRewards", "gift", 3);
        // Has to follow simple(), which writes the same text into title and name.
        look.title = text("ID_Pass");
        return true;
      case RewardType::VisualBatteryRefill:
        // simple() clears the amount, so the number goes into the range, which amountText() shows
        // instead.
        look.range = text("ID_PlusXXp", reward.amount);
        return simple("ID_XpBatteryRefill", "battery-charging", 1);
      default: return false;
    }
  }
  bool simple(const char* title, const char* sprite, int rarity) {
    look.title = look.name = text(title);
    look.sprite = sprite;
    look.amount = 0;
    look.rarity = rarity;
    look.color = RaritiesGui::GetUiColor(rarity);
    return true;
  }
};
}  // namespace

// Titles and icons, by which others know the player, come first; then heroes and money, then what makes heroes
// stronger.
static int importanceOf(const RewardDataRaw& reward, int rarity) {
  static constexpr std::string_view CURRENCIES[] = {"ScavengeHuntTokens", "Shards", "Atoms", "Bucks", "Gold"};
  switch (reward.type) {
    case RewardType::PlayerTitle: return 1000001;
    case RewardType::PlayerIco: return 1000000;
    case RewardType::HeroSkin: return 10000 + rarity;
    case RewardType::Currency:
      // Later entries weigh more: Shards give 1001, Gold gives 1004. A currency that isn't listed
      // ends up at 5, which % 5 turns into 0, level with ScavengeHuntTokens at 1000.
      return 1000 + int(std::find(std::begin(CURRENCIES), std::end(CURRENCIES), reward.param) - CURRENCIES) % 5;
    // Hero cards get odd numbers and boosters even ones, so that rarity counts before kind: a
    // booster of rarity 1 has 102, between hero cards of rarity 0 with 101 and of rarity 1 with
    // 103.
    case RewardType::HeroCard: return 101 + 2 * rarity;
    case RewardType::BoosterCard: return 100 + 2 * rarity;
    case RewardType::Trail: return 15 + rarity;
    case RewardType::DropPod: return 10 + rarity;
    case RewardType::Blueprint: return 5;
    case RewardType::WeaponAttachment: return 4;
    default: return 2;
  }
}

std::optional<RewardLook> RewardLook::of(const RewardDataRaw& reward, const LegendsManager& heroes) {
  RewardLook look;
  if (Painter{reward, heroes, look}.paint()) {
    const bool isCounted = reward.type != RewardType::BoosterCard && reward.type != RewardType::WeaponAttachment;
    // A single booster or piece of gear needs no number, while two show "×2". Hero cards keep
    // their "×1".
    if (!isCounted && look.amount == 1) look.amount = 0;
    look.importance = importanceOf(reward, look.rarity);
    return look;
  }
  logInfo("#REWARD# isn't shown: " + reward.ToString());
  return std::nullopt;
}

std::string RewardLook::amountText() const {
  // Money goes without the "×", and 0 or less gives no text at all.
  const std::string own = amount > 0 ? (isMoney ? "" : "×") + NumberFormatting::Format(amount) : "";
  // With an amount of 3 and 20 Bucks the text is "×3 +20 <icon=Bucks>", without an amount it is
  // "+20 <icon=Bucks>". A range isn't shown if something was converted.
  if (converted)
    return own + (own.empty() ? "+" : " +") + NumberFormatting::Format(converted->amount) +
           " <icon=" + converted->currency + ">";
  return !range.empty() ? range : own;
}

}  // namespace QV::Gui
