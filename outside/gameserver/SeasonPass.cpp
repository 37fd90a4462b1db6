// The season's pass, free and paid.
#include "outside/gameserver/Days.h"
#include "outside/gameserver/Granting.h"

static const struct { const char *claimed, *reward; } TRACKS[] = {{"cr", "r"}, {"cl", "l"}, {"cp", "p"}};

// Beyond the last tier of the list, each further tier has the same rewards as that one.
static const json& tierOf(const json& tiers, int64_t tier) { return tiers[std::min(size_t(tier), tiers.size()) - 1]; }

static void claimSeasonPass(Call& call) {
  json& pass = call.player["seasonPass"];
  int64_t tier = call.number("tier"), track = call.number("legendary");
  if (track < 0 || track > 2 || track > numberAt(pass, "lp"))
    throw Refusal{NOT_VALID, "the player doesn't have this pass"};
  if (tier < 1 || tier > numberAt(pass, "tier")) throw Refusal{TOO_LATE, "this tier isn't reached"};
  const json tiers = passOf(numberAt(call.player["server"]["turns"], "season")), &node = tierOf(tiers, tier);
  if (!node.contains(TRACKS[track].reward)) throw Refusal{NOT_VALID, "this tier has no such reward"};
  claimOnce(pass[TRACKS[track].claimed], tier);
  grantUnlessOwned(call, node[TRACKS[track].reward]);
}

static void owePass(json& player, json& pass, int64_t season) {
  const json tiers = passOf(season);
  for (size_t track = 0; track < std::size(TRACKS) && int64_t(track) <= numberAt(pass, "lp"); track++)
    for (int64_t tier = 1; tier <= numberAt(pass, "tier"); tier++) {
      json& claimed = pass[TRACKS[track].claimed];
      const json& node = tierOf(tiers, tier);
      if (!node.contains(TRACKS[track].reward) || has(claimed, tier)) continue;
      claimed.push_back(tier);
      owe(player, node[TRACKS[track].reward]);
    }
}
void oweSeason(json& player, int64_t start) {
  owePass(player, player["seasonPass"], start / SEASON);
  oweMastery(player, start);
  const json ofRank = takeRankReward(player);
  for (const json& reward : ofRank) owe(player, reward);
}

// The pass of the season that runs now, also when his device hasn't heard of that season yet.
static json& presentPass(Call& call) {
  if (numberAt(call.player["server"]["turns"], "season") != call.now / SEASON) {
    passSeasonMidnight(call.database, call.playerId, call.player, call.now);
    renew(call.player, call.now);
  }
  return call.player["seasonPass"];
}

// Adds a tier to the pass in the player's record. presentPass() isn't used here: it may begin the next season, while
// the player's window still shows this pass.
static void buyTier(Call& call) {
  json& pass = call.player["seasonPass"];
  if (call.number("gold") != generalNumber("SeasonPassUnlockGold") ||
      size_t(numberAt(pass, "tier")) + 1 >= liveContent("Season")["pass"].size())
    throw Refusal{NOT_VALID, "this tier isn't for sale"};
  pay(call, "Gold", call.number("gold"));
  add(pass["tier"], 1);
  pass["xp"] = 0;
}

// Whether the player paid for the extra tiers of last season's pass because his device still showed that pass. Returns
// true only for the first such payment.
static bool useFormerPass(Call& call, const std::string& product) {
  constexpr int64_t DEVICES_HEAR = 3600;  // seconds until every device has loaded the new season
  const json cost = json::parse(call.form("cost"), nullptr, false);
  if (textAt(cost, "/d") != product || begunAt(call) > call.now / SEASON * SEASON + DEVICES_HEAR) return false;
  return std::exchange(call.player["server"]["formerPass"], 0) == 1;
}

// Owes the player the rewards of a former season's pass, if his window still showed that pass when he paid.
static void oweShownPass(Call& call, int64_t paid, int64_t tiers) {
  const int64_t shown = shownAt(call, numberAt(call.player["time"], "timestamp")) / SEASON;
  json* const season = keptOf(call.player, "season", shown);
  if (!season) return;
  json& pass = (*season)["/seasonPass"];
  pass["lp"] = std::max(numberAt(pass, "lp"), paid);
  add(pass["tier"], tiers);
  owePass(call.player, pass, shown);
}

static void purchasePass(Call& call) {
  json& pass = presentPass(call);
  const json& products = liveContent("Season")["passIaps"];
  bool hadPass = numberAt(pass, "lp") > 0, withBundle = call.form("bundle") == "True";
  if (numberAt(pass, "lp") == 2 || (hadPass && !withBundle)) throw Refusal{TOO_LATE, "the player has this pass"};
  const bool isBundleAlone = hadPass || (withBundle && useFormerPass(call, products["onlyBundleIapId"]));
  payPrice(call, {{"c", 126},
                  {"a", 0},
                  {"d", products[isBundleAlone ? "onlyBundleIapId"
                                 : withBundle  ? "fullIapId"
                                               : "baseIapId"]}});
  pass["lp"] = withBundle ? 2 : 1;
  call.reply["rewards"] = json::array();
  const int64_t bundledTiers = products["bundledTiers"];
  oweShownPass(call, pass["lp"], withBundle ? bundledTiers : 0);
  int64_t tier = numberAt(pass, "tier"), end = tier + bundledTiers, xp = 0;
  while (tier < end) xp += passCost(tier++);
  if (withBundle) grant(call, reward(RewardType::SeasonPassExperience, xp));
}

static const Answers SEASON_PASS_ANSWERS{
    {"claimSeasonPass", claimSeasonPass},
    {"buyseasonpass", buyTier},
    {"purchasePass", purchasePass},
    {"legendaryPassShown", [](Call& call) { call.player["seasonPass"]["lps"] = true; }},
};
