// The season's pass, free and paid.
#include "servers/gameserver/Days.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/Leaderboards.h"
#include "servers/gameserver/LetterRequests.h"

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

// The store's product that this pass, or its extra tiers, would cost the player now. Empty: he has it already.
static std::string productOf(const json& pass, bool withTiers) {
  const json& products = liveContent("Season")["passIaps"];
  const int64_t bought = numberAt(pass, "lp");
  if (bought == 2 || (bought == 1 && !withTiers)) return "";
  return products[bought == 1 ? "onlyBundleIapId" : withTiers ? "fullIapId" : "baseIapId"];
}

// The player gets the pass that his window showed, also if its season has ended since: then a letter brings the rewards
// of the tiers that he had reached. If he had reached none, he gets the present season's pass instead.
static void purchasePass(Call& call) {
  json& present = presentPass(call);
  const json& products = liveContent("Season")["passIaps"];
  const bool withTiers = call.form("bundle") == "True";
  const int64_t tiers = withTiers ? products["bundledTiers"].get<int64_t>() : 0;
  const std::string paid = textAt(json::parse(call.form("cost"), nullptr, false), "/d");
  int64_t shown = shownAt(call, numberAt(call.player["time"], "timestamp")) / SEASON;
  // Whoever hasn't the present pass can't have paid for its extra tiers, however late the payment comes.
  if (paid == products["onlyBundleIapId"].get<std::string>() && numberAt(present, "lp") == 0)
    shown = std::min(shown, call.now / SEASON - 1);
  json* const season = keptOf(call.player, "season", shown);
  json* const former = season ? &(*season)["/seasonPass"] : nullptr;
  const bool isFormer = former && productOf(*former, withTiers) == paid && numberAt(*former, "tier") + tiers > 0;
  json& pass = isFormer ? *former : present;
  const std::string product = productOf(pass, withTiers);
  if (product.empty()) throw Refusal{TOO_LATE, "the player has this pass"};
  payPrice(call, {{"c", int(Currency::RealMoney)}, {"a", 0}, {"d", product}});
  pass["lp"] = withTiers ? 2 : 1;
  if (!withTiers) pass["lps"] = false;  // the further tiers are a new offer
  call.reply["rewards"] = json::array();
  call.reply["hasEnded"] = isFormer;
  if (isFormer) {
    add(pass["tier"], tiers);
    return owePass(call.player, pass, shown);
  }
  int64_t tier = numberAt(pass, "tier"), end = tier + tiers, xp = 0;
  while (tier < end) xp += passCost(tier++);
  if (withTiers) grant(call, reward(RewardType::SeasonPassExperience, xp));
}

static const Answers SEASON_PASS_ANSWERS{
    {"claimSeasonPass", claimSeasonPass},
    {"buyseasonpass", buyTier},
    {"purchasePass", purchasePass},
    {"legendaryPassShown", [](Call& call) { call.player["seasonPass"]["lps"] = true; }},
};
