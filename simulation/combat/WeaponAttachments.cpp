/*
 * Turns the attachments a player carries into one set of bonuses. GetBonuses starts from neutral
 * values, goes through the slots, caps each attachment's level with GetStatLevel, adds its base
 * values through StatBonuses::Add and lets its skills add theirs through Skill::ApplyForHero.
 * Apply runs this and stores just the gadget values in the player; hit points, armour, damage and
 * the weapon's values have to be taken from the result of GetBonuses. An index from the player's
 * entry or from a definition that lies outside its table is skipped or clamped.
 */
#include "simulation/combat/WeaponAttachments.h"

#include <numeric>

#include "simulation/model/Log.h"

// Bonuses add up and don't multiply: 15 and then 20 per mille turn 1000 into 1035. An unknown
// `stat` changes nothing.
void StatBonuses::Add(int stat, uint16_t promile) {
  switch (stat) {
    case WeaponAttachmentBaseStats::HP_STAT: hp += promile; break;
    case WeaponAttachmentBaseStats::KEVLAR_STAT: kevlar += promile; break;
    case WeaponAttachmentBaseStats::DMG_STAT: weapon += promile; break;
  }
}

// Both sides already contain the hero's own 1000, so one of the two is taken off: 1015 and 1020
// give 1035. Default bonuses as `other` therefore change nothing.
void StatBonuses::SumWith(const StatBonuses& other) {
  hp += other.hp - 1000;
  kevlar += other.kevlar - 1000;
  weapon += other.weapon - 1000;
  for (auto field : {&StatBonuses::speedUp, &StatBonuses::fireRate, &StatBonuses::reload, &StatBonuses::magazine,
                     &StatBonuses::range, &StatBonuses::accuracy, &StatBonuses::gadgetDropSum})
    this->*field += other.*field;
  for (size_t i = 0; i < gadgetBoost.size(); i++) gadgetBoost[i] += other.gadgetBoost[i];
  for (size_t i = 0; i < gadgetDropChance.size(); i++) gadgetDropChance[i] += other.gadgetDropChance[i];
  for (size_t i = 0; i < betterGadgetChance.size(); i++) betterGadgetChance[i] += other.betterGadgetChance[i];
  // These start at 100 instead of 1000: 110 and 105 give 115.
  abilityDamage += other.abilityDamage - 100;
  abilityhp += other.abilityhp - 100;
}

void StatBonuses::Upgrade(const StatBonuses& other) {
  hp = std::max(hp, other.hp);
  kevlar = std::max(kevlar, other.kevlar);
  weapon = std::max(weapon, other.weapon);
  for (auto field : {&StatBonuses::speedUp, &StatBonuses::fireRate, &StatBonuses::reload, &StatBonuses::magazine,
                     &StatBonuses::range, &StatBonuses::accuracy, &StatBonuses::abilityDamage, &StatBonuses::abilityhp})
    this->*field = std::max(this->*field, other.*field);
  for (size_t i = 0; i < gadgetBoost.size(); i++) gadgetBoost[i] = std::max(gadgetBoost[i], other.gadgetBoost[i]);
  for (size_t i = 0; i < gadgetDropChance.size(); i++) {
    gadgetDropChance[i] = std::max(gadgetDropChance[i], other.gadgetDropChance[i]);
    betterGadgetChance[i] = std::max(betterGadgetChance[i], other.betterGadgetChance[i]);
  }
  // The sum has to be counted anew, because the maxima can come from both sides: chances of 5, 0
  // and 0, 3 become 5, 3 with a sum of 8, though neither side had more than 5.
  gadgetDropSum = uint8_t(std::accumulate(gadgetDropChance.begin(), gadgetDropChance.end(), 0));
}

std::string StatBonuses::ToString() const {
  return formatted("hp {0}, kev {1}, dmg {2}", {textOf(hp), textOf(kevlar), textOf(int32_t(weapon))});
}

void Skill::ApplyForHero(PlayerAbility playerAbility, StatBonuses& stats) const {
  // A skill whose list ends before this ability gives the hero nothing.
  if (size_t(playerAbility) >= bonuses.size()) return;
  int bonus = bonuses[size_t(playerAbility)];

  using enum GadgetType;
  // Chance and sum change together, so that gadgetDropSum stays the total of the chances. With
  // `both`, a bonus of 5 adds 2 to each gadget and 4 to the sum.
  auto dropOften = [&](GadgetType gadget, int chance) {
    stats.gadgetDropChance[size_t(gadget)] += chance;
    stats.gadgetDropSum += chance;
  };
  auto dropBetter = [&](GadgetType gadget, int chance) { stats.betterGadgetChance[size_t(gadget)] += chance; };
  auto both = [&](auto&& change, GadgetType first, GadgetType second) {  // half for each, rounded down
    change(first, bonus / 2);
    change(second, bonus / 2);
  };

  using enum SkillType;
  switch (type) {
    case SkillNotImplemented: break;
    // The bonus is in percent but the field in per mille: a bonus of 3 adds 30.
    case SkillHp: stats.hp += bonus * 10; break;
    case SkillDmg: stats.weapon += bonus * 10; break;
    case SkillSpeed: stats.speedUp += bonus; break;
    case SkillFireRate: stats.fireRate += bonus; break;
    case SkillReload: stats.reload += bonus; break;
    case SkillMagazine: stats.magazine += bonus; break;
    case SkillRange: stats.range += bonus; break;
    case SkillAccuracy: stats.accuracy += bonus; break;
    case SkillAbilityDamage: stats.abilityDamage += bonus; break;
    case SkillABilityHp: stats.abilityhp += bonus; break;
    case SkillGrenadeBoost:
    case SkillSpiderlingBoost:
    case SkillTurretBoost:
    case SkillTrapsBoost:
    // The five boost types stand in SkillType in the order of the first five entries of
    // gadgetBoost, so the distance from the first is the index: SkillTurretBoost gives 2. Another
    // order in either place would move bonuses to the wrong gadgets. The sixth entry, healing, is
    // raised by no skill here.
    case SkillStationsBoost: stats.gadgetBoost[size_t(type) - size_t(SkillGrenadeBoost)] += bonus; break;
    case SkillGrenadeSpawn: dropOften(Grenade, bonus); break;
    case SkillSpiderlingSpawn: dropOften(Spiderling, bonus); break;
    case SkillTurretSpawn: dropOften(Turret, bonus); break;
    case SkillTrapsSpawn: both(dropOften, ElectricTrap, Mine); break;
    case SkillStationsSpawn: both(dropOften, HealingPole, InvisibilityPole); break;
    case SkillHealingSpawn: both(dropOften, Medkit, Kevlar); break;
    case SkillQualityGrenade: dropBetter(Grenade, bonus); break;
    case SkillQualitySpiderling: dropBetter(Spiderling, bonus); break;
    case SkillQualityTurret: dropBetter(Turret, bonus); break;
    case SkillQualityTraps: both(dropBetter, ElectricTrap, Mine); break;
    case SkillQualityStations: both(dropBetter, HealingPole, InvisibilityPole); break;
    case SkillQualityHealing: both(dropBetter, Medkit, Kevlar); break;
  }
}

// Levels and qualities come from the player's entry and may be too high for a table: then its last value counts.
template <class T> static T lastUpTo(const std::vector<T>& values, int index) {
  // The empty table must be caught first: its upper limit would be -1, below the lower one, which
  // std::clamp doesn't allow.
  return values.empty() ? T{} : values[size_t(std::clamp(index, 0, int(values.size()) - 1))];
}

int WeaponAttachments::GetStatLevel(int slotLevel, int heroLevel, int quality) const {
  // The lowest limit wins. With quality limits 2, 4, 6 and hero limits 1, 3, 5, slot level 5, hero
  // level 2 and quality 9 give min(5, 6, 3) = 3. An empty limit table holds the level at 0 or
  // below.
  return std::min({slotLevel, int(lastUpTo(qualityLimit, quality)), lastUpTo(levelLimit, heroLevel - 1)});
}

StatBonuses WeaponAttachments::GetBonuses(const RuntimePlayer& player) const {
  StatBonuses bonuses;
  for (const Attachment& attachment : player.attachments.attachments) {
    if (attachment.id >= attachmentDefinitions.size()) continue;
    const WeaponAttachmentDefinition& definition = attachmentDefinitions[attachment.id];
    int level = GetStatLevel(attachment.slotLevel, player.heroLevel, attachment.quality);
    // As size_t, -1 becomes a huge number, so one comparison drops both "none" and indexes past
    // the end. The level then picks the row of bonusPromile and the quality the column.
    for (int32_t base : {definition.base1Index, definition.base2Index})
      if (size_t(base) < stats.size())
        bonuses.Add(stats[size_t(base)].statType,
                    lastUpTo(lastUpTo(stats[size_t(base)].bonusPromile, level), attachment.quality));
    // Quality 1 gives the skills at steps 0 and 1. A quality beyond the list gives the whole list.
    for (size_t step = 0; step <= attachment.quality && step < definition.skillIndex.size(); step++)
      if (size_t skill = size_t(definition.skillIndex[step]); skill < skills.size())
        skills[skill].ApplyForHero(player.playerAbility, bonuses);
  }
  return bonuses;
}

// The values are overwritten, not added, and GetBonuses doesn't read them, so a repeated call
// doesn't pile them up.
void WeaponAttachments::Apply(RuntimePlayer& player) const {
  StatBonuses bonuses = GetBonuses(player);
  player.gadgetAttachmentBonuses = bonuses.gadgetBoost;
  player.gadgetDropChances = bonuses.gadgetDropChance;
  player.gadgetDropSum = bonuses.gadgetDropSum;
  player.betterGadgetChances = bonuses.betterGadgetChance;
}
