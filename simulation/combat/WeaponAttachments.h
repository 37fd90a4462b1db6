#pragma once
// How the gear (attachments) on a hero's weapon improves his values in a match.

#include <vector>

#include "simulation/model/RuntimePlayer.h"
#include "tools/names/Enum.h"

// The sums of what all attachments give. The uint8_t fields wrap around: a sum of 256 becomes 0.
struct StatBonuses {
  // `hp`, `kevlar` and `weapon`: per mille of the hero's own hit points, armour and damage.
  int32_t hp = 1000;
  int32_t kevlar = 1000;
  uint16_t weapon = 1000;
  // The next six become the fields of the same names in Weapon.
  uint8_t speedUp = 0;
  uint8_t fireRate = 0;
  uint8_t reload = 0;
  uint8_t magazine = 0;
  uint8_t range = 0;
  uint8_t accuracy = 0;
  std::array<uint8_t, 6> gadgetBoost{};  // percent for grenades, spiderlings, turrets, traps, stations, healing
  // `gadgetDropChance` and `betterGadgetChance`: percent for each GadgetType.
  std::array<uint8_t, GADGET_TYPES> gadgetDropChance{};
  uint8_t gadgetDropSum = 0;
  std::array<uint8_t, GADGET_TYPES> betterGadgetChance{};
  uint8_t abilityDamage = 100;  // percent
  uint8_t abilityhp = 100;

  void Add(int stat, uint16_t promile);
  void SumWith(const StatBonuses& other);
  void Upgrade(const StatBonuses& other);  // keeps the higher one of each pair of values
  std::string ToString() const;
};

ENUM(SkillType, uint8_t, SkillNotImplemented, SkillHp, SkillDmg, SkillSpeed, SkillFireRate, SkillReload, SkillMagazine,
     SkillRange, SkillAccuracy, SkillAbilityDamage, SkillABilityHp, SkillGrenadeBoost, SkillSpiderlingBoost,
     SkillTurretBoost, SkillTrapsBoost, SkillStationsBoost, SkillGrenadeSpawn, SkillSpiderlingSpawn, SkillTurretSpawn,
     SkillTrapsSpawn, SkillStationsSpawn, SkillHealingSpawn, SkillQualityGrenade, SkillQualitySpiderling,
     SkillQualityTurret, SkillQualityTraps, SkillQualityStations, SkillQualityHealing)

struct Skill {
  SkillType type{};
  std::vector<int32_t> bonuses;  // by PlayerAbility
  FIELDS(type, bonuses)

  void ApplyForHero(PlayerAbility playerAbility, StatBonuses& bonuses) const;
};

struct WeaponAttachmentBaseStats {
  enum Stat : int32_t { HP_STAT, KEVLAR_STAT, DMG_STAT };

  int32_t statType = HP_STAT;
  std::vector<std::vector<uint16_t>> bonusPromile;  // by level and quality
  FIELDS(statType, bonusPromile)
};

struct WeaponAttachmentDefinition {
  int32_t base1Index = -1;  // into stats; -1: none
  int32_t base2Index = -1;
  std::vector<int32_t> skillIndex;  // into skills, one for each quality; -1: none
  FIELDS(base1Index, base2Index, skillIndex)
};

class WeaponAttachments final : public AttachmentRules {
 public:
  // Highest level of an attachment: by its quality, and by the level of the hero (minus 1).
  std::vector<uint16_t> qualityLimit;
  std::vector<int32_t> levelLimit;
  std::vector<WeaponAttachmentBaseStats> stats;
  std::vector<Skill> skills;
  std::vector<WeaponAttachmentDefinition> attachmentDefinitions;  // by id; the first is the empty slot
  FIELDS(qualityLimit, levelLimit, stats, skills, attachmentDefinitions)

  StatBonuses GetBonuses(const RuntimePlayer& player) const;
  int GetStatLevel(int slotLevel, int heroLevel, int quality) const;
  void Apply(RuntimePlayer& player) const override;
};
