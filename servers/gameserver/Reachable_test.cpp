// A player can get all that the tables describe.
#include <doctest/doctest.h>

#include "framework/content/tables/CosmeticTables.h"
#include "framework/content/tables/ModeTables.h"
#include "framework/content/tables/ProgressTables.h"
#include "framework/content/tables/ShopTables.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/Granting.h"

using enum RewardType;

// Collects all rewards, wherever they stand: in the pass, a calendar, a letter, a shop.
static void collect(const json& content, std::set<std::pair<RewardType, std::string>>& given) {
  if (content.is_object() && content.contains("type") && content["type"].is_number_integer()) {
    const auto type = RewardType(content["type"].get<int>());
    const std::string what = content.value("param", ""), amount = content.value("amount", json()).dump();
    given.emplace(type, what.empty() ? amount : type == HeroSkin ? what + "." + amount : what);
  }
  if (content.is_structured())
    for (const json& part : content) collect(part, given);
}

TEST_CASE("each title, trail, drop pod, hidden look and kind of booster is given by something") {
  std::set<std::pair<RewardType, std::string>> given;
  for (const char* name : {"Season", "Offers", "Events", "Letters"}) collect(liveContent(name), given);
  for (const TrophyRoadRow& row : designTables().need<TrophyRoad>().rows) collect(json::parse(row.Reward.text), given);
  for (const CapsuleConfigRow& row : designTables().GetConfig<CapsuleConfig>("capsule-style")->rows)
    given.emplace(QV::Server::RewardDataRaw::RewardTypeFromString(row.RewardType), row.RewardId);
  for (const char* crate : {"crate-wood", "crate-steel", "crate-gold"})
    for (const CrateConfigRow& row : designTables().GetConfig<CrateConfig>(crate)->rows)
      given.emplace(QV::Server::RewardDataRaw::RewardTypeFromString(row.RewardType), row.RewardCategory);

  std::string missing;
  const auto expect = [&](RewardType type, const std::string& what) {
    if (!given.contains({type, what})) missing += std::string(nameOf(type)) + " " + what + ", ";
  };
  for (const TitlesRow& row : designTables().need<Titles>().rows)
    if (row.TitleID > 0) expect(PlayerTitle, std::to_string(row.TitleID));  // everybody has the first one
  for (const TrailsRow& row : designTables().need<Trails>().rows)
    if (!row.Owned) expect(Trail, row.Id);
  for (const DropPadsRow& row : designTables().need<DropPads>().rows)
    if (!row.Owned) expect(DropPod, row.Id);
  for (const SkinsRow& row : designTables().need<Skins>().rows)
    if (row.Hidden) expect(HeroSkin, row.skin);  // all other skins are for sale
  for (const char* rarity : {"Common", "Rare", "Epic", "Legendary"}) expect(BoosterCard, rarity);
  CHECK(missing == "");
}

TEST_CASE("each battle effect comes in some battles") {
  std::set<std::string> drawn;
  constexpr size_t ALL_TAKE_PART = 1000;
  for (size_t number = 0; number < liveContent("Season")["seasons"].size(); number++) {
    const json season = seasonOf(int64_t(ALL_TAKE_PART + number) * SEASON);
    for (const auto& [effect, partners] : season["battleModifiers"].items()) {
      drawn.insert(effect);
      drawn.insert(partners.begin(), partners.end());
    }
  }
  std::string missing;
  for (const BattleModifiersRow& row : designTables().need<BattleModifiers>().rows)
    if (!drawn.contains(row.ModifierId)) missing += row.ModifierId + " ";
  CHECK(missing == "");
}
