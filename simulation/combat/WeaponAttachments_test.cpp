/*
 * Checks level limits, base values and skills with small tables made by hand, calling
 * GetStatLevel, Apply and GetBonuses.
 */
#include "simulation/combat/WeaponAttachments.h"

#include <doctest/doctest.h>

TEST_CASE(
    "an attachment of quality q gives its base values and its first q + 1 skills, as far as its hero's level goes") {
  WeaponAttachments rules;
  rules.qualityLimit = {2, 4, 6};
  rules.levelLimit = {1, 3, 5};
  // Quality 9 counts as the last entry and allows 6, but hero level 2 allows just 3.
  CHECK(rules.GetStatLevel(5, 2, 9) == 3);

  rules.stats = {{.statType = WeaponAttachmentBaseStats::DMG_STAT, .bonusPromile = {{0, 0}, {10, 15}, {20, 25}}}};
  // Equal entries make the bonus the same for each ability below 21.
  auto skill = [](SkillType type, int bonus) { return Skill{type, std::vector<int32_t>(21, bonus)}; };
  rules.skills = {skill(SkillType::SkillTrapsSpawn, 5), skill(SkillType::SkillTurretBoost, 7),
                  skill(SkillType::SkillHp, 3)};
  rules.attachmentDefinitions = {{}, {.base1Index = 0, .skillIndex = {0, 1, 2}}};

  RuntimePlayer player;
  player.heroLevel = 1;
  player.attachments.attachments[3] = {.slotLevel = 9, .id = 1, .quality = 1};
  player.attachments.attachments[4] = {.slotLevel = 9, .id = 7, .quality = 1};  // there is no attachment 7
  rules.Apply(player);
  StatBonuses bonuses = rules.GetBonuses(player);
  // Hero level 1 cuts slot level 9 down to 1; row 1, quality 1 gives 15.
  CHECK(bonuses.weapon == 1015);
  // SkillHp is the third skill and would need quality 2.
  CHECK(bonuses.hp == 1000);
  CHECK(int(player.gadgetAttachmentBonuses[2]) == 7);
  CHECK(int(player.gadgetDropChances[3]) == 2);  // ElectricTrap and Mine share the 5 percent, each rounded down
  CHECK(int(player.gadgetDropSum) == 4);
}
