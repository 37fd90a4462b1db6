/*
 * Turns a weapon into figures for display and sets each one beside the same figure of the weapon
 * in the hero's hands. weaponStats() and battleUpgrades() take the hero's current bonuses once and
 * apply them to both weapons, so the difference comes from the weapons alone. The resulting
 * records go to the two widgets, whose show() asks the record itself for its gain, colour and
 * text.
 */
#include "game/gui/widgets/WeaponStats.h"

#include "framework/presets/ColorPreset.h"
#include "framework/presets/GamePresets.h"
#include "game/gear/match/GearInMatch.h"
#include "game/heroes/roster/WeaponCatalogue.h"

namespace QV::Gui {

COMPONENT(WeaponStatGui)
COMPONENT(BattleUpgradeLineGui)

float WeaponStat::gain() const {
  // Differences under a thousandth count as none, so float noise brings up no arrow: 12.5 against
  // 12.4996 gives 0, against 12 it gives 0.5. Without a weapon to compare with, the gain is 0 too.
  constexpr float SAME = 0.001f;
  const float more = used ? value - *used : 0;
  return std::abs(more) < SAME ? 0 : more;
}
Color WeaponStat::color() const {
  const Graphic::ColorPreset& colors = Graphic::ColorPreset::get();
  return gain() > 0 ? colors.lightGreen : gain() < 0 ? colors.softRed : colors.azure;
}
std::string WeaponStat::written(const LocalizationModule& texts) const {
  // The value is used as it is, so a percentage must arrive as 85 and not as 0.85.
  const std::string number = NumberFormatting::FormatFloat(value, value < 10 ? 2 : 1, {});
  switch (format) {
    case WeaponStatFormat::Percent: return number + "%";
    case WeaponStatFormat::PerSec: return texts.LocalizeFormat("ID_XPerSecondsShort", number);
    case WeaponStatFormat::Meters: return texts.LocalizeFormat("ID_XMetersShort", number);
    default: return number;
  }
}

void WeaponStatGui::show(const WeaponStat& stat) {
  m_What->setText(translated(stat.text));
  // A maximum of 0 leaves the bar empty instead of dividing by zero.
  m_Track->setAmount(stat.most > 0 ? stat.value / stat.most : 0);
  // The colour is picked by the bar's amount, so the amount has to be set first.
  m_Track->object().find("Filled")->get<Image>()->setColor(
      Graphic::ColorPreset::get().weaponGuiStatUBarFg.at(m_Track->amount()));
  m_Value->setText(stat.written(*m_Localization));
  m_Value->setColor(stat.color());
  // At a gain of 0 the lines below still choose the downward arrow, but it stays hidden.
  m_Better->object().setActive(stat.gain() != 0);
  m_Better->setSprite(stat.gain() > 0 ? "arrow-up-bold" : "arrow-down-bold");
  m_Better->setColor(stat.gain() > 0 ? Graphic::ColorPreset::get().lightGreen : Graphic::ColorPreset::get().orange);
}

void BattleUpgradeLineGui::show(const BattleUpgrade& upgrade) {
  m_Icon->setSprite(DataPresets::preset<DataPresets::UpgradePreset>(upgrade.upgrade).iconBasicMain);
  m_MaxValue->setText(translated(
      "ID_MaxX", Graphic::ColorPreset::ColorText(upgrade.most.written(*m_Localization), upgrade.most.color())));
  // The number of tiles is the whole message, so the callback has nothing to fill in.
  m_Indicators->show(upgrade.steps, [](int, Object&) {});
}

// The weapon that the hero holds; nullptr if it is this one.
static const WeaponConcreteTier* heldBesides(const Meta::PlayerLegend& hero, const WeaponConcreteTier& weapon) {
  // Skin names decide, so two tiers of one skin count as the same weapon and aren't compared.
  const WeaponConcreteTier& used = hero.usedWeapon();
  return used.skinName == weapon.skinName ? nullptr : &used;
}

std::vector<WeaponStat> weaponStats(const Meta::PlayerLegend& hero, const WeaponConcreteTier& weapon,
                                    const Meta::LegendsManager& heroes) {
  using enum WeaponFigure;
  using enum WeaponStatFormat;
  // The order of this table is the order of the rows.
  static constexpr struct {
    WeaponFigure figure;
    const char* text;
    WeaponStatFormat format;
  } ALL[] = {
      {FirePower, "ID_Firepower", Flat}, {Damage, "ID_Damage", Flat},           {Accuracy, "ID_Accuracy", Percent},
      {Magazine, "ID_MagSize", Flat},    {RateOfFire, "ID_RateOfFire", PerSec}, {MoveSpeed, "ID_MoveSpeed", Flat},
      {Range, "ID_Range", Meters}};
  const StatBonuses bonuses = hero.currentStatBonuses();
  const WeaponConcreteTier* used = heldBesides(hero, weapon);
  std::vector<WeaponStat> stats;
  for (const auto& [figure, text, format] : ALL)
    stats.push_back({text, format, weapon.Get(figure, bonuses),
                     used ? std::optional(used->Get(figure, bonuses)) : std::nullopt,
                     heroes.maxFromAllWeapons(figure)});
  return stats;
}

std::vector<BattleUpgrade> battleUpgrades(const Meta::PlayerLegend& hero, const WeaponConcreteTier& weapon) {
  using enum WeaponStatFormat;
  const StatBonuses bonuses = hero.currentStatBonuses();
  // The functions refer to the local bonuses, so the table can't be static or outlive this call.
  // Each function is run on both weapons.
  const struct {
    WeaponUpgrade upgrade;
    WeaponStatFormat format;
    std::function<float(const WeaponConcreteTier&)> most;
  } all[] = {{WeaponUpgrade::Damage, Flat, [&](auto& of) { return float(of.GetMaxDamage(bonuses)); }},
             {WeaponUpgrade::Aim, Percent, [&](auto& of) { return float(of.GetMaxAccuracy(bonuses)); }},
             {WeaponUpgrade::Magazine, Flat, [&](auto& of) { return float(of.GetMaxMagazineSize(bonuses)); }},
             {WeaponUpgrade::RateOfFire, PerSec, [&](auto& of) { return of.GetMaxRateOfFire(bonuses); }}};
  const WeaponConcreteTier* used = heldBesides(hero, weapon);
  std::vector<BattleUpgrade> upgrades;
  for (const auto& [upgrade, format, most] : all)
    upgrades.push_back({upgrade,
                        weapon.GetUpgradeCount(upgrade),
                        {"", format, most(weapon), used ? std::optional(most(*used)) : std::nullopt}});
  return upgrades;
}

}  // namespace QV::Gui
