/*
 * Checks GearInMatch against the game's real tables, so a mistake in the content fails here as
 * well as one in the code. Each case loads the tables anew through Gear, and then looks at the
 * config or at the gear written into a RuntimePlayer.
 */
#include "game/gear/match/GearInMatch.h"

#include <doctest/doctest.h>

#include "framework/content/tables/WeaponTables.h"

namespace {
struct Gear {
  // Must stay the first member: the other two are initialized from it and refer to it.
  ConfigurationsModule tables{"content/Configurations"};
  GearInMatch match{tables};
  const waDefinition& pieces = tables.need<waDefinition>();
};
}  // namespace

TEST_CASE("What the simulation knows of gear refers to what is there") {
  Gear gear;
  auto config = gear.match.CreateGameConfig();
  REQUIRE(config->attachmentDefinitions.size() == gear.pieces.rows.size() + 1);
  // Starts at 1 because entry 0 stands for no piece, and its indices are -1.
  for (size_t i = 1; i < config->attachmentDefinitions.size(); i++) {
    const WeaponAttachmentDefinition& piece = config->attachmentDefinitions[i];
    // The cast turns -1 into a huge number, so a piece without a first stat fails.
    REQUIRE(size_t(piece.base1Index) < config->stats.size());
    for (int32_t skill : piece.skillIndex) CHECK(skill < int32_t(config->skills.size()));
  }
  for (const auto& skill : config->skills) CHECK(skill.type != SkillType::SkillNotImplemented);
}

TEST_CASE("Scopes and lasers add to every weapon's firepower, and more with each level and merging") {
  Gear gear;
  auto config = gear.match.CreateGameConfig();
  for (const WeaponsDefinitionRow& weapon : gear.tables.need<WeaponsDefinition>().rows) {
    if (weapon.MaxUpgrades[0] == 0) continue;  // not a hero's weapon
    CAPTURE(weapon.WeaponName);
    for (const WeaponAttachmentBaseStats& stat : config->stats) {
      if (stat.statType != WeaponAttachmentBaseStats::DMG_STAT) continue;
      auto power = [&](size_t level, size_t quality) {
        return weapon.FirePower * stat.bonusPromile[level][quality] / 1000;
      };
      CHECK(power(0, 0) > 0);
      for (size_t quality = 0; quality < GEAR_QUALITIES; quality++) {
        // Levels are compared only up to the quality's limit. The next quality is then compared at
        // that same level, so a merge must pay off before any further upgrade.
        const size_t best = config->qualityLimit[quality];
        for (size_t level = 1; level <= best; level++) CHECK(power(level, quality) > power(level - 1, quality));
        if (quality + 1 < GEAR_QUALITIES) CHECK(power(best, quality + 1) > power(best, quality));
      }
    }
  }
}

TEST_CASE("A player brings the pieces that his hero wears") {
  Gear gear;
  AttachmentsInventoryRaw owned;
  owned.slots.resize(2);
  owned.slots[1].level = 7;
  owned.slots[1].equipped["Akira"] = {gear.pieces.rows[3].Key, 2};
  // Another hero's piece, in a slot where Akira wears nothing: it must not appear in her gear.
  owned.slots[0].equipped["Goro"] = {gear.pieces.rows[0].Key, 1};
  RuntimePlayer player;
  gear.match.FillAttachments(player, owned, "Akira");
  CHECK(player.attachments.attachments[0].id == 0);
  // Row 3 of the table has the number 4.
  CHECK(player.attachments.attachments[1].id == 4);
  CHECK(player.attachments.attachments[1].slotLevel == 7);
  CHECK(AttachmentsInventoryRaw::fromJson(owned.ToJson()).slots[1].equipped.at("Akira").quality == 2);
}

TEST_CASE("Bots get gear around the strength of the match, as good as its level needs") {
  Gear gear;
  const auto& limits = gear.tables.need<waBase>().levelLimits;
  RandomSession random(3);
  for (int i = 0; i < 50; i++) {
    RuntimePlayer bot;
    // The sum of levels is 60, that of qualities 12, and diff is 3. So levels lie around 10 and
    // reach 13 at most, and qualities are drawn from 1 to 3.
    gear.match.FillBotAttachments(bot, {60, 12, 3}, {0, 0}, {-1, 1}, random);
    int sum = 0;
    for (const Attachment& piece : bot.attachments.attachments) {
      sum += piece.slotLevel;
      CHECK(piece.slotLevel <= 13);
      CHECK((piece.id > 0) == (piece.slotLevel > 0));
      CHECK(limits[piece.quality] >= piece.slotLevel);
    }
    // Holds only because the level offsets are 0.
    CHECK(sum == 60);
  }
  RuntimePlayer bare;
  // Without a match's strength all levels are 0, and level 0 brings no piece. Empty offsets count
  // as 0.
  gear.match.FillBotAttachments(bare, {}, {}, {}, random);
  for (const Attachment& piece : bare.attachments.attachments) CHECK(piece.id == 0);
}
