/*
 * Works out the texts and numbers that describe a piece of gear for one hero. Nothing is stored:
 * each function computes its result from its arguments. gearGains() rests on the others: it runs
 * gearStats() for the piece and for its next quality, lists the differences, and words new skills
 * with gearSkillText().
 */
#include "game/heroes/GearTexts.h"

#include "framework/presets/ColorPreset.h"
#include "framework/presets/GamePresets.h"
#include "game/gear/match/GearInMatch.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/roster/WeaponCatalogue.h"

namespace QV::Meta {

std::string gearIcon(const AttachmentRaw& piece) { return "gear-" + piece.id; }

std::string gearName(const Corvane::Core::LocalizationModule& texts, const AttachmentRaw& piece) {
  // Presets of quality are found by the number written as text. Only the quality's name is
  // coloured, not the item's.
  const auto& quality = DataPresets::preset<DataPresets::GearQualityPreset>(std::to_string(piece.quality));
  return texts.LocalizeFormat("ID_GearQualityXItemY",
                              Graphic::ColorPreset::ColorText(texts.Localize(quality.locId), quality.color),
                              texts.Localize("ID_GearItem_" + piece.id));
}

// wa-hp-1 and wa-hp-2 are one skill in two strengths, and share a text. All values are percent, except for numbers of
// cartridges. A skill for two gadgets gives each of them half.
std::string gearSkillText(const Corvane::Core::LocalizationModule& texts,
                          const WeaponAttachmentsManager::PieceSkill& skill) {
  // Cuts off the strength after the last hyphen, so wa-hp-2 becomes wa-hp. An id without a hyphen
  // stays whole.
  const std::string kind = skill.id.substr(0, skill.id.rfind('-'));
  const bool isForTwo = kind == "wa-qualitytraps" || kind == "wa-qualitystations" || kind == "wa-qualityhealings";
  return texts.LocalizeFormat("ID_GearSkillXPlusYValue", texts.Localize("ID_GearSkill_" + kind),
                              std::to_string(isForTwo ? skill.value / 2 : skill.value) + (kind == "wa-mag" ? "" : "%"));
}

std::vector<GearStat> gearStats(const PlayerLegend& hero, const WeaponAttachmentsManager& gear,
                                const AttachmentRaw& piece, int usedLevel) {
  const Graphic::ColorPreset& colors = Graphic::ColorPreset::get();
  std::vector<GearStat> stats;
  // Health and armour are thousandths of the hero's base value, multiplied before the whole-number
  // division so that small shares aren't lost: 35 of 1250 gives 43750 / 1000, which is 43.
  for (const auto& [type, promile] : gear.GetBaseStats(piece, usedLevel)) {
    StatBonuses better;
    better.Add(type, uint16_t(promile));
    switch (type) {
      case WeaponAttachmentBaseStats::HP_STAT:
        stats.push_back({"heart", "ID_Health", colors.statHealth, promile * hero.baseHealth() / 1000});
        break;
      case WeaponAttachmentBaseStats::KEVLAR_STAT:
        stats.push_back({"shield", "ID_Armor", colors.statArmor, promile * hero.baseArmorCap() / 1000});
        break;
      // Every other base stat is treated as firepower.
      default:
        // Firepower is asked of the weapon twice, with this one bonus and with none, and the
        // difference is what the piece adds. The hero's other bonuses are left out.
        stats.push_back({"fire", "ID_Firepower", colors.statFirepower,
                         hero.usedWeapon().GetFirePower(better) - hero.usedWeapon().GetFirePower({})});
    }
  }
  return stats;
}

// What `piece` gains when a merge raises its quality by one. The numbers are for the slot's own level, even where
// GetUsedLevel() is lower.
std::vector<GearGain> gearGains(const Corvane::Core::LocalizationModule& texts, const PlayerLegend& hero,
                                const WeaponAttachmentsManager& gear, const AttachmentRaw& piece) {
  const AttachmentRaw next{piece.id, piece.quality + 1};
  const int level = gear.GetSlot(gear.GetAttachmentSlot(piece.id)).level;
  std::vector<GearGain> lines;
  auto gained = [](const std::string& text) {
    return Graphic::ColorPreset::ColorText(text, Graphic::ColorPreset::get().gearUpgrade);
  };
  auto improved = [&](const char* what, int from, int to) {
    // Values that stay the same get no line.
    if (from == to) return;
    lines.push_back({texts.LocalizeFormat("ID_GearStatXYImprovedToZ", texts.Localize(what), std::to_string(from),
                                          gained(std::to_string(to)))});
  };
  improved("ID_MaxLevel", gear.GetLevelLimit(piece.quality), gear.GetLevelLimit(next.quality));
  const std::vector<GearStat> now = gearStats(hero, gear, piece, level), then = gearStats(hero, gear, next, level);
  // The lists are matched by position, so both qualities of a piece must give the same stats in
  // the same order.
  for (size_t i = 0; i < now.size(); i++) improved(now[i].text, now[i].points, then[i].points);
  for (const auto& skill : gear.GetSkillsForGear(piece.id, hero.ability()))
    if (skill.quality == next.quality) {
      const std::string text = texts.Localize("ID_New") + ": " + gearSkillText(texts, skill);
      lines.push_back({gained(text), true});
    }
  return lines;
}

}  // namespace QV::Meta
