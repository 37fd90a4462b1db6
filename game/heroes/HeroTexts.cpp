/*
 * Builds the names, descriptions and icon names for abilities, path nodes and boosters. Numbers
 * come from HeroNumbers, from the path's nodes or from the booster table, are turned into text and
 * coloured, and then textOf() puts them into the localized description. For path nodes, the number
 * of upgrades already owned decides whether a value is shown alone or as a change from the present
 * one.
 */
#include "game/heroes/HeroTexts.h"

#include "engine/core/Content.h"
#include "framework/content/tables/ModeTables.h"
#include "framework/presets/ColorPreset.h"
#include "framework/texts/NumberFormatting.h"
#include "game/heroes/HeroNumbers.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/roster/BoosterCatalogue.h"
#include "game/heroes/roster/HeroPath.h"
#include "game/match/builders/SimGameConfig.h"

namespace QV::Meta {
namespace {

using Numbers = std::vector<std::string>;

Numbers written(const std::vector<double>& numbers) {
  Numbers texts;
  for (double number : numbers) texts.push_back(Corvane::Core::NumberFormatting::Format(float(number)));
  return texts;
}
Numbers numbersOf(const LegendBase& hero, const std::string& of, int step) {
  return written(HeroNumbers(hero.all().tables()).get(hero.definitionName(), of, step));
}

// Azure marks what the player has, green what he would get.
std::string colored(const std::string& text, bool isYours) {
  const Graphic::ColorPreset& colors = Graphic::ColorPreset::get();
  return Graphic::ColorPreset::ColorText(text, isYours ? colors.azure : colors.heroGreen);
}
Numbers allColored(Numbers numbers, bool areYours) {
  for (std::string& number : numbers) number = colored(number, areYours);
  return numbers;
}
Numbers changes(const Numbers& now, Numbers next) {
  // Compares the written texts, so a change too small to show in them counts as none. From "5",
  // "10" to "5", "12", the 5 stays plain and only the second becomes an arrow. now needs at least
  // as many entries as next; HeroNumbers gives the same count for every step.
  for (size_t i = 0; i < next.size(); i++)
    if (next[i] != now[i]) next[i] = "<nobr>" + colored(now[i], true) + " → " + colored(next[i], false) + "</nobr>";
  return next;
}

// Relies on the naming of texts: "ID_" and the id for the name, the same with "_Desc" for the
// description. The numbers fill the placeholders in their order.
HeroText textOf(const LocalizationModule& texts, const std::string& id, const Numbers& numbers, std::string icon) {
  const std::vector<TextArgument> arguments(numbers.begin(), numbers.end());
  return {texts.Localize("ID_" + id), formatText(texts.Localize("ID_" + id + "_Desc"), arguments), std::move(icon)};
}

// The numbers in an upgrade's text. A hero's path may offer the same upgrade several times: `at(n)` gives the numbers
// for a player who has taken it n times.
template <class At> Numbers steps(int owned, bool isClaimed, At at) {
  // A claimed node shows the total of all that is owned, not its own share.
  if (isClaimed) return allColored(at(owned), true);
  // With nothing owned there is no old value to compare with, so the first level stands alone.
  // With two owned, the text goes from at(2) to at(3).
  return owned == 0 ? allColored(at(1), false) : changes(at(owned), at(owned + 1));
}

}  // namespace

HeroText abilityText(const LegendBase& hero) {
  const std::string id(nameOf(hero.ability()));
  // The icon of BioticField doesn't follow the naming of the others.
  return textOf(hero.all().localization(), "Ability_" + id, numbersOf(hero, "Ability", 0),
                hero.ability() == PlayerAbility::BioticField ? "ability-BioticFieldHeal" : "ability-" + id);
}

HeroText passiveText(const LegendBase& hero, int step) {
  // A hero's ability and his passive ability have the same number in their enumerations.
  const std::string id(nameOf(PassiveAbility(hero.ability())));
  return textOf(hero.all().localization(), "Passive_" + id, numbersOf(hero, "Passive", step), "passive-" + id);
}

// Tries the kinds of node in turn; whatever is none of them is treated as a weapon tier at the
// end. A place without a node gives empty texts.
HeroText nodeText(const PlayerLegend& hero, NodePlace place) {
  const LocalizationModule& texts = hero.all().localization();
  const HeroUpgradeNode* node = hero.heroPathDefinition().GetNode(place.level, place.row, place.index);
  if (!node) return {};
  const bool isClaimed = hero.IsHeroPathNodeUnlocked(place);
  if (auto* perk = node->as<HeroUpgradePerkActive>()) {
    const std::string id = hero.definitionName() + "." + perk->perk;
    // Perk lists begin with level 1, so level n reads step n - 1: with "[0.5, 0.7, 1]" and one
    // level owned, the next node leads from 0.5 to 0.7. A claimed perk has at least level 1, so
    // level 0 isn't asked for.
    return textOf(texts, "Perk_" + hero.definitionName() + "_" + perk->perk,
                  steps(hero.GetPerkLevel(perk->perk), isClaimed,
                        [&](int level) { return numbersOf(hero, perk->perk, level - 1); }),
                  id);
  }
  if (node->as<HeroUpgradePerkPassive>()) {
    const std::string id(nameOf(PassiveAbility(hero.ability())));
    const int owned = hero.unlockedPassives();
    // Here the level is the step itself, without the - 1 of perks, since step 0 is the passive as
    // it is before any node.
    auto at = [&](int level) { return numbersOf(hero, "Passive", level); };
    // Heroes have the passive ability from the start: even the first node only makes it better.
    return textOf(texts, "Passive_" + id, isClaimed ? allColored(at(owned), true) : changes(at(owned), at(owned + 1)),
                  "passive-" + id);
  }
  if (auto* gadget = node->as<HeroUpgradeGadget>()) {
    const std::string id(nameOf(gadget->upgradeType));
    // The values are sums of percent from the path itself, not from HeroNumbers. With 10 owned and
    // a node of 15, the text shows 10 → 25.
    const int owned = hero.GetOwnedGadgetUpgradeValue(gadget->upgradeType);
    auto at = [](int percent) { return Numbers{std::to_string(percent)}; };
    return textOf(texts, "GadgetUpgrade_" + id,
                  isClaimed    ? allColored(at(owned), true)
                  : owned == 0 ? allColored(at(gadget->value), false)
                               : changes(at(owned), at(owned + gadget->value)),
                  "upgrade-" + id);
  }
  if (auto* slot = node->as<HeroUpgradeBoosterSlot>())
    return {texts.Localize("ID_NewBoosterSlot"),
            texts.LocalizeFormat("ID_UnlocksXSlotForY", boosterStyleText(hero.all(), slot->type), hero.name()),
            "slot-" + std::string(nameOf(slot->type))};
  // The tier counts from 0 in the path, but Roman numerals start at I, hence the + 1.
  const std::string tier = texts.LocalizeFormat(
      "ID_TierXLatin",
      Corvane::Core::NumberFormatting::FormatRoman(hero.heroPathDefinition().weaponTierAt(place.level) + 1));
  return {texts.LocalizeFormat("ID_TierXWeapons", tier),
          isClaimed ? texts.LocalizeFormat("ID_XReached", tier)
                    : texts.LocalizeFormat("ID_AllXsWeaponsUpgradedToY", hero.name(), tier),
          "WeaponTier"};
}

std::string nextStepText(const PlayerLegend& hero) {
  const LocalizationModule& texts = hero.all().localization();
  // A node goes first. Without one, the text shows either that the highest level is reached or how
  // many cards the next level takes.
  if (const auto node = hero.nextHeroPathNode()) {
    const Server::Cost cost = hero.priceOf(*node).cost;
    return nodeText(hero, *node).name + " · " + (cost.isFree() ? texts.Localize("ID_Free") : Wallet::textOf(cost));
  }
  if (hero.isMaxHeroLevel()) return texts.Localize("ID_MaxLevel");
  return texts.LocalizeFormat("ID_LevelX", hero.level() + 1) + " · " + hero.cardsProgressText() + " " +
         texts.Localize("ID_HeroCards");
}

std::string gadgetBaseText(const LegendsManager& heroes, GadgetUpgrades upgrade) {
  using enum GadgetUpgrades;
  // text ends the id of the sentence and what is the id of the thing it speaks of, both without
  // their common beginnings. An upgrade that isn't listed gives an empty string.
  constexpr struct {
    GadgetUpgrades upgrade;
    const char *text, *what;
  } TEXTS[] = {{medkitBoost, "ProvidesYHp", "Gadget_Medkit"},
               {kevlarBoost, "ProvidesYArmor", "Gadget_Kevlar"},
               {turretHpBoost, "HasYHealth", "Gadget_Turret"},
               {turretDamageBoost, "DealsYDamage", "Gadget_Turret"},
               {trapsDamageBoost, "DealsYDamage", "Gadget_ElectricTrap"},
               {mineDamageBoost, "DealsYExplosiveDamage", "Gadget_Mine"},
               {grenadeDamageBoost, "DealsYExplosiveDamage", "Gadget_Grenade"},
               {spiderlingHpBoost, "HasYHealth", "Gadget_Spiderling"},
               {spiderlingDamageBoost, "DealsYExplosiveDamage", "Gadget_Spiderling"},
               {stationsHpBoost, "HasYHealth", "Stations"},
               {healingStationHealBoost, "HealsYPerSec", "Gadget_HealingPole"}};
  for (const auto& [of, text, what] : TEXTS)
    if (of == upgrade)
      return heroes.localization().LocalizeFormat(
          std::string("ID_PerkGadgetBaseX") + text, heroes.localization().Localize(std::string("ID_") + what),
          SimGameConfig(engine::Content::folder("Definitions")).GetBaseValueForgadgetUpgrade(heroes.tables(), upgrade));
  return "";
}

HeroText boosterText(ConfigurationsModule& tables, const Corvane::Core::LocalizationModule& texts,
                     const std::string& fullId, int tier) {
  // Stays empty if the table has no such booster; the text is then formatted without numbers.
  Numbers numbers;
  if (const BoostersRow* row = tables.need<Boosters>().GetRow(fullId)) {
    // Serves only to name the type of the array below.
    const auto* tiers = &row->Tier1;
    const decltype(tiers) all[] = {&row->Tier1, &row->Tier2, &row->Tier3, &row->Tier4, &row->Tier5};
    // Tiers count from 1. Values outside 1 to 5 take the nearest tier: 0 reads Tier1 and 7 reads
    // Tier5.
    for (Fixed value : *all[std::clamp(tier, 1, 5) - 1])
      numbers.push_back(Corvane::Core::NumberFormatting::Format(float(value.raw) / (1 << Fixed::FRACTION_BITS)));
  }
  return textOf(texts, "Booster_" + fullId, allColored(numbers, false), "booster-" + fullId);
}

HeroText boosterText(const LegendsManager& heroes, const BoosterBase& booster, int tier) {
  return boosterText(heroes.tables(), heroes.localization(), booster.fullId, tier);
}

std::string boosterStyleText(const LegendsManager& heroes, BoosterStyleType style) {
  // The style's number is the index, so the order must match BoosterStyleType, and a new style
  // needs an entry here.
  constexpr const char* IDS[] = {"ID_BoosterOffensive", "ID_BoosterDefensive", "ID_BoosterUniversal"};
  return heroes.localization().Localize(IDS[size_t(style)]);
}

}  // namespace QV::Meta
