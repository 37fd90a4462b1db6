/*
 * Grants rewards: turns JSON objects with a type, an amount and often a param into changes of a
 * player's record. All of them pass through put(), which first has certain() draw what the reward
 * leaves open, lets scrap() turn a look that is already owned into shards, then writes the record
 * and does the same for the subRewards that arose. grant() adds what put() returns to the reply,
 * so that the client learns what was drawn. Crates, tokens and levels work on the same record and
 * are reached from put(). Helpers that only ask, such as owns() and requireUse(), leave the record
 * as it is.
 */
#include "servers/gameserver/Granting.h"

#include <random>

#include "framework/content/Blueprints.h"
#include "framework/content/BoosterTiers.h"
#include "framework/content/HeroCards.h"
#include "framework/content/ScrappedLooks.h"
#include "framework/content/tables/GearTables.h"
#include "framework/content/tables/ModeTables.h"
#include "framework/content/tables/ProgressTables.h"
#include "framework/content/tables/ShopTables.h"
#include "game/gear/match/GearQualities.h"
#include "game/gear/match/GearRecords.h"
#include "servers/gameserver/Assignments.h"

using enum RewardType;

static RewardType typeOf(const json& reward) { return RewardType(reward.at("type").get<int>()); }

// ---- Chance

static std::mt19937& generator() {
  // One generator for each thread, so a draw needs no lock. It follows that repeatDraws() changes
  // only the draws of the thread that calls it.
  thread_local std::mt19937 random{std::random_device{}()};
  return random;
}
void repeatDraws(unsigned seed) { generator().seed(seed); }
static int dice(int sides) { return int(generator()() % unsigned(sides)); }
template <class T> static const T& oneOf(const std::vector<T>& all) {
  return all.at(size_t(dice(int(std::max(all.size(), size_t(1))))));
}

// Draws an element in proportion to its weight. With the weights 5, 3 and 2, dice(10) might give
// 7: 7 - 5 = 2, then 2 - 3 = -1, so the second is drawn, as for 5 and 6. A weight of 0 is never
// drawn; if all weights are 0 or the list is empty, the draw is refused. The result refers into
// the list, which has to outlive it.
template <class List, class Weight> static const auto& drawn(const List& list, Weight weightOf) {
  int sum = 0;
  for (const auto& one : list) sum += weightOf(one);
  int left = dice(std::max(sum, 1));
  for (const auto& one : list)
    if ((left -= weightOf(one)) < 0) return one;
  throw Refusal{NOT_VALID, "nothing to draw from"};
}

// ---- Rewards that leave something open

static const char* const RARITIES[] = {"Common", "Rare", "Epic", "Legendary"};

int64_t cardsNeeded(const json& player, const std::string& hero) {
  const json& heroes = player.at("heroes").at("heroes");
  const json state = heroes.contains(hero) ? heroes[hero] : json();
  const int32_t rarity = rowOf<Heroes>("Heroes", hero).Rarity, level = int32_t(numberAt(state, "l"));
  // Cards in hand count towards those still needed for the top: with 100 to go and 30 in hand the
  // result is 70, and with 120 in hand 0. A hero missing from the record is reckoned from an empty
  // state.
  return std::max<int64_t>(cardsToTheTop(designTables(), rarity, level) - numberAt(state, "c"), 0);
}
int64_t cardWorth(const std::string& hero) {
  return generalNumber(std::string("HeroCardValue") + RARITIES[rarityOf(rowOf<Heroes>("Heroes", hero))]);
}

// Whom of these heroes most players find first: by the newcomers' calendar, then by the account's levels.
static std::string firstToCome(const std::vector<std::string>& heroes) {
  json rewards = json::array();
  for (const json& day : liveContent("Offers")["welcome"])
    for (const json& one : day["r"]) rewards.push_back(one);
  for (const PlayerLevelsRow& level : designTables().need<PlayerLevels>().rows)
    rewards.push_back(json::parse(level.Reward.text));
  for (const json& one : rewards)
    if (typeOf(one) == HeroSkin && numberAt(one, "amount") == 0 && std::ranges::count(heroes, textAt(one, "/param")))
      return one["param"];
  return oneOf(heroes);
}

// A hero of that rarity, if possible one who still needs cards: by lot one whom the player has found. If he has found
// none of them, the cards wait for the one who comes first.
static std::string someHero(const json& player, const std::string& rarity) {
  std::vector<std::string> all, rising, found;
  bool hasAny = false;
  for (const HeroesRow& row : heroTable().rows) {
    if (!row.Used || RARITIES[rarityOf(row)] != rarity) continue;
    const bool isFound = hasHero(player, row.Id);
    hasAny |= isFound || row.Unlocked > 0;  // these come as soon as he picks his first hero
    all.push_back(row.Id);
    if (cardsNeeded(player, row.Id) == 0) continue;
    rising.push_back(row.Id);
    if (isFound) found.push_back(row.Id);
  }
  // The narrowest list that isn't empty is used. If the found heroes of this rarity need no more
  // cards, the draw goes to one not found yet who does, and to any of them only when nobody needs
  // cards.
  const auto& fitting = !found.empty() ? found : !rising.empty() ? rising : all;
  return hasAny ? oneOf(fitting) : firstToCome(fitting);
}

static bool needsBlueprints(const json& player, WeaponAttachmentSlot slot) {
  const json& state = player.at("attachments").at("slots")[size_t(slot)];
  return numberAt(state, "blueprints") < blueprintsToTheTop(designTables(), int(numberAt(state, "level")));
}
// A slot for gear, if possible one that can still use blueprints.
static std::string someSlot(const json& player) {
  std::vector<std::string> all, rising;
  for (int i = 0; i < memberCount<WeaponAttachmentSlot>(); i++) {
    all.emplace_back(nameOf(WeaponAttachmentSlot(i)));
    if (needsBlueprints(player, WeaponAttachmentSlot(i))) rising.push_back(all.back());
  }
  return oneOf(rising.empty() ? all : rising);
}

static std::string someGear(const std::string& wish) {
  // A wish is a slot, a mark and a quality, and both ends may be missing. "#2" has its mark at 0,
  // so no slot is named and gear for any slot fits, in quality 2. Without a mark the whole text is
  // the slot, and atoi() of the empty rest gives quality 0.
  size_t mark = std::min(wish.find('#'), wish.size());
  auto slot = named<WeaponAttachmentSlot>(std::string_view(wish).substr(0, mark));
  std::vector<std::string> fitting;
  for (const waDefinitionRow& row : designTables().need<waDefinition>().rows)
    if (!slot || row.Slot == int32_t(*slot)) fitting.push_back(row.Key);
  return json{{"id", oneOf(fitting)}, {"quality", std::atoi(wish.c_str() + std::min(mark + 1, wish.size()))}}.dump();
}

// A booster of that rarity: "Rare" is for one of the player's heroes, "Zoe-Rare" for Zoe.
static std::string someBooster(const json& player, const std::string& wish) {
  const size_t dash = wish.find('-');
  const std::string rarity = dash == wish.npos ? wish : wish.substr(dash + 1);
  std::vector<std::string> owned;
  for (const auto& [id, hero] : player.at("heroes").at("heroes").items())
    if (numberAt(hero, "l") > 0) owned.push_back(id);
  // Without a dash the hero is drawn among those with a level above 0. "Zoe-Rare" has its dash at
  // 3, which leaves "Zoe" and "Rare". If the player has no such hero, or no booster fits, oneOf()
  // throws.
  const std::string hero = dash == wish.npos ? oneOf(owned) : wish.substr(0, dash);
  std::vector<std::string> fitting;
  for (const BoostersRow& row : designTables().need<Boosters>().rows) {
    if (std::ranges::count(row.Heroes, hero) && RARITIES[std::clamp(row.Rarity, 0, 3)] == rarity)
      fitting.push_back(row.BoosterId);
  }
  return json{{"h", hero}, {"id", oneOf(fitting)}}.dump();
}

// A picture of that rarity, if possible one that the player lacks.
static int64_t somePicture(const json& player, int64_t rarity) {
  std::vector<IconsRow> all, missing;
  for (const IconsRow& row : designTables().need<Icons>().rows) {
    if (row.Rarity != rarity || row.Chance < 1) continue;
    all.push_back(row);
    if (!has(player.at("icons").at("o"), row.IconID)) missing.push_back(row);
  }
  return drawn(missing.empty() ? all : missing, [](const IconsRow& row) { return row.Chance; }).IconID;
}

// Settles what a reward leaves open, and leaves a settled one unchanged: the draws put in a hero's
// id, a slot's name or a JSON text, which these conditions pass over. That matters because
// unpacked() calls this first and put() calls it once more for the same reward.
json certain(const json& player, json reward) {
  std::string param = reward.value("param", "");
  switch (typeOf(reward)) {
    case HeroCard:
      if (param.empty()) reward["param"] = textAt(player, "/heroes/selected");
      else if (std::find(std::begin(RARITIES), std::end(RARITIES), param) != std::end(RARITIES))
        reward["param"] = someHero(player, param);
      break;
    case BoosterCard:
      if (!param.starts_with('{')) reward["param"] = someBooster(player, param);
      break;
    case Blueprint:
      if (!named<WeaponAttachmentSlot>(param)) reward["param"] = someSlot(player);
      break;
    case WeaponAttachment:
      if (!param.starts_with('{')) reward["param"] = someGear(param);
      break;
    case PlayerIco:
      if (const auto rarity = std::ranges::find(RARITIES, param); rarity != std::end(RARITIES)) {
        // For pictures the amount is the id, not a number of things. The rarity has to go from the
        // param, or the next call would draw another picture.
        reward["amount"] = somePicture(player, rarity - std::begin(RARITIES));
        reward.erase("param");
      }
      break;
    default: break;
  }
  return reward;
}

// ---- Crates

template <class Table> static const Table& tableOf(const std::string& crate) {
  const Table* table = designTables().GetConfig<Table>(crate);
  if (!table) throw Refusal{NOT_VALID, "there is no crate " + crate};
  return *table;
}

// Adds what one row of a crate's table gives: a number of things, split into several rewards.
static void addShares(const CrateConfigRow& row, json& contents) {
  // dice(100) gives 0 to 99, so a TotalChance of 30 lets through the 30 values from 0 to 29.
  if (dice(100) >= row.TotalChance) return;
  int count = drawn(row.CountAndChance.all, [](auto& data) { return data.chance; }).count;
  if (count < 1) return;
  // Splits into parts of at least MinLimit things, but not into more than SplitUpTo. For 10
  // things, MinLimit 3 and SplitUpTo 5, 10 / 3 gives 3 parts; each gets 3, and the remainder of 1
  // goes to the first: 4, 3, 3. Fewer things than MinLimit stay one part. The maximums prevent a
  // division by zero and an empty range for clamp().
  int parts = std::clamp(count / std::max(row.MinLimit, 1), 1, std::max(row.SplitUpTo, 1));
  auto type = QV::Server::RewardDataRaw::RewardTypeFromString(row.RewardType);
  std::string category = row.RewardCategory;
  if (type == WeaponAttachment)
    category = "#" + std::to_string(std::ranges::find(GEAR_QUALITY_NAMES, category) - std::begin(GEAR_QUALITY_NAMES));
  for (int part = 0; part < parts; part++)
    contents.push_back(reward(type, count / parts + (part < count % parts), category));
}

static json lookOf(const CapsuleConfigRow& row) {
  json look = reward(QV::Server::RewardDataRaw::RewardTypeFromString(row.RewardType), 1, row.RewardId);
  if (row.RewardType != "HeroSkin") return look;
  // "Zoe.2" becomes the param "Zoe" and the amount 2. The last dot counts, so the id itself may
  // contain dots.
  const size_t dot = row.RewardId.rfind('.');
  look["param"] = row.RewardId.substr(0, dot);
  look["amount"] = std::atoi(row.RewardId.c_str() + dot + 1);
  return look;
}
json drawnLook(const std::string& capsule) {
  const CapsuleConfigRow& row = drawn(tableOf<CapsuleConfig>(capsule).rows, [](auto& one) { return one.Chance; });
  const int32_t rarity = row.RewardType == "HeroSkin" ? rowOf<Skins>("Skins", row.RewardId).rarity
                         : row.RewardType == "Trail"  ? rowOf<Trails>("Trails", row.RewardId).Rarity
                                                      : rowOf<DropPads>("DropPads", row.RewardId).Rarity;
  return {{"reward", lookOf(row)}, {"rarity", rarity}};
}

// Whether the reward only changes how something looks. A hero's look 0 is the hero himself, and doesn't count.
static bool isLook(const json& reward) {
  const auto type = typeOf(reward);
  return (type == HeroSkin && numberAt(reward, "amount") > 0) || type == Trail || type == DropPod;
}

// A look that the player has already becomes shards, whatever brings it.
static void scrap(const json& player, json& look) {
  const auto type = typeOf(look);
  const std::string id = look.value("param", "");
  if (!isLook(look) || !owns(player, look)) return;
  const int32_t rarity = type == HeroSkin ? rowOf<Skins>("Skins", id + "." + look["amount"].dump()).rarity
                         : type == Trail  ? rowOf<Trails>("Trails", id).Rarity
                                          : rowOf<DropPads>("DropPads", id).Rarity;
  const char* kind = type == HeroSkin ? "HeroSkin" : type == Trail ? "Trail" : "DropPod";
  // The look keeps its type and param, so the client can still show what was drawn; the shards are
  // granted by put() when it goes through the subRewards.
  look["subRewards"] = json::array({reward(Currency, shardsFor(designTables(), kind, rarity), "Shards")});
}

json crateContents(const json& player, const std::string& crate) {
  if (crate.find("capsule") != crate.npos) return json::array({drawnLook(crate)["reward"]});
  if (const FTUECratesRow* fixed = designTables().need<FTUECrates>().GetRow(crate))
    return json::parse(fixed->Content.text);
  json contents = json::array();
  const bool haveBoosters = player.value("/heroBoosters/unl"_json_pointer, false);
  for (const CrateConfigRow& row : tableOf<CrateConfig>(crate).rows)
    if (haveBoosters || row.RewardType != "BoosterCard") addShares(row, contents);
  return contents;
}

// Tokens gather in the first slot without a crate until they make one; the rest goes into the next slot. False: all
// slots have crates.
static bool addTokens(json& crates, int64_t tokens) {
  const int64_t needed = generalNumber("TokensForCrate");
  bool haveCrate = false, isRoom = false;
  for (const json& slot : crates["slots"]) haveCrate |= !textAt(slot, "/c").empty();
  while (tokens > 0) {
    json* place = nullptr;
    // The first slot without a crate is taken, unless a later one has tokens already, so that two
    // slots don't fill side by side. If a crate costs 100 and such a slot holds 40, 150 tokens
    // complete it with 60, and the other 90 start the next free slot. Tokens left when no slot is
    // free are lost.
    for (json& slot : crates["slots"])
      if (textAt(slot, "/c").empty() && (!place || (numberAt(*place, "t") == 0 && numberAt(slot, "t") > 0)))
        place = &slot;
    if (!place) break;
    isRoom = true;
    int64_t taken = std::min(tokens, needed - numberAt(*place, "t"));
    add((*place)["t"], taken);
    tokens -= taken;
    if (numberAt(*place, "t") < needed) break;
    bool isFirst = !haveCrate && numberAt(crates, "uo") == 0;
    std::string crate =
        isFirst ? "crate-first"
                : drawn(liveContent("Battle")["crates"], [](const json& one) { return one[1].get<int>(); })[0];
    *place = {{"t", needed}, {"c", crate}, {"o", -1}, {"a", 0}};
    haveCrate = true;
  }
  return isRoom;
}

// ---- Levels

// Raises the level as long as the gathered experience is enough. A level without a cost is the last one.
template <class CostOf> static void climb(json& place, const char* level, int64_t xp, CostOf costOf) {
  add(place["xp"], xp);
  // Pays for one level after another: with 50 stored, 200 new and costs of 100 and 120 for the
  // next two levels, 250 shrinks to 150 and then to 30, which stay if the third costs more.
  // costOf() gets the current level, and a result of 0 or less stops the climb.
  for (int64_t cost; (cost = costOf(place[level])) > 0 && place["xp"] >= cost; add(place[level], 1))
    add(place["xp"], -cost);
}

int64_t passCost(int64_t tier) {
  const json &season = liveContent("Season"), &tiers = season["pass"];
  // Tiers count from 0. With 10 tiers, tier 9 has `beyond` 0 and its own price, while tier 10 has
  // 1 and costs the last price plus one passLastAdd, tier 11 plus two. The pass therefore has no
  // last tier, unlike a hero's mastery.
  int64_t beyond = tier - int64_t(tiers.size()) + 1;
  return beyond <= 0 ? tiers.at(size_t(tier))["xp"].get<int64_t>()
                     : tiers.back()["xp"].get<int64_t>() + season["passLastAdd"].get<int64_t>() * beyond;
}
void raisePass(json& player, int64_t xp) { climb(player["seasonPass"], "tier", xp, passCost); }
static int64_t masteryCost(int64_t level) {
  const json& costs = liveContent("Season")["mastery"]["lxp"];
  // Levels count from 1, so level 1 reads entry 0. With 3 costs, level 4 gives -1, which ends
  // climb() and is also what masteryState() reports as "toNextLevel".
  return level > int64_t(costs.size()) ? -1 : costs.at(size_t(level - 1)).get<int64_t>();
}

json passState(const json& player) {
  const json& pass = player.at("seasonPass");
  return {{"xp", numberAt(pass, "xp")},
          {"level", numberAt(pass, "tier")},
          {"toNextLevel", passCost(numberAt(pass, "tier"))}};
}

static json& masteryOf(json& player, const std::string& hero) {
  // operator[] creates the entry, and a new one starts at level 1, the lowest that masteryCost()
  // accepts. Even masteryState(), which only reports, may write to the record in this way.
  json& mastery = player["masteryPathData"]["data"][hero];
  if (mastery.is_null()) mastery = {{"level", 1}, {"xp", 0}, {"lvlShown", 0}, {"cl", json::array()}};
  return mastery;
}
json masteryState(json& player, const std::string& hero) {
  json& mastery = masteryOf(player, hero);
  return {{"xp", mastery["xp"]}, {"level", mastery["level"]}, {"toNextLevel", masteryCost(mastery["level"])}};
}

// ---- Into the record

// The atoms that a player gets for a booster that he has already.
static int64_t atomsFor(const std::string& booster) {
  const int32_t rarity = rowOf<Boosters>("Boosters", booster).Rarity;
  for (const BoosterRarityConstantsRow& row : designTables().need<BoosterRarityConstants>().rows)
    if (row.Rarity == rarity) return row.AtomsScrappedCard;
  return 0;
}

void takeBackBoosters(json& player) {
  json& boosters = player["heroBoosters"];
  for (const auto& [hero, owned] : boosters["own"].items())
    for (const BoostersRow& row : designTables().need<Boosters>().rows) {
      const int64_t tier = numberAt(owned, row.BoosterId.c_str());
      if (tier == 0 || std::ranges::count(row.Heroes, hero)) continue;
      int64_t atoms = atomsFor(row.BoosterId);
      // Gives back the steps already paid, too: at tier 3, those from 1 to 2 and from 2 to 3, on
      // top of the atoms for the card itself.
      for (int64_t paid = 1; paid < tier; paid++)
        atoms += atomsForNextTier(designTables(), std::clamp(row.Rarity, 0, 3), paid).value_or(0);
      add(player["wallet"]["c"]["Atoms"], atoms);
      owned.erase(row.BoosterId);
      if (boosters["equip"].contains(hero))
        for (json& slot : boosters["equip"][hero])
          if (slot == row.BoosterId) slot = nullptr;
    }
}

// Cards that the hero can't use any more become money. Returns how many; clients read that in "addDetails".
static int64_t sellSurplus(const json& player, json& cards) {
  const std::string hero = cards["param"];
  // Has to run before the cards are added, since cardsNeeded() subtracts those that the player
  // holds. Of 10 cards for a hero who needs 4, 6 are sold at cardWorth() each, and put() adds the
  // other 4.
  const int64_t surplus = std::max<int64_t>(numberAt(cards, "amount") - cardsNeeded(player, hero), 0);
  if (surplus == 0) return 0;
  cards["addDetails"] = std::to_string(surplus);
  cards["subRewards"] = json::array({::reward(Currency, surplus * cardWorth(hero), "Bucks")});
  return surplus;
}

static void addSkin(json& player, json& reward, const std::string& id, int64_t skin) {
  const HeroesRow& row = rowOf<Heroes>("Heroes", id);
  // Asked before the next line, as operator[] creates an entry for a hero who has none.
  bool isFound = hasHero(player, id);
  json& hero = player["heroes"]["heroes"][id];
  if (skin == 0 && !isFound) {  // a new hero comes with the card that activates him
    json found = newHero(row, 0);
    // What the record already holds about him, such as cards gathered earlier, overrides the
    // values of a new hero. The test is needed because a patch that isn't an object would replace
    // `found` as a whole.
    if (hero.is_object()) found.merge_patch(hero);
    if (numberAt(found, "c") == 0) reward["subRewards"] = json::array({::reward(HeroCard, 1, id)});
    hero = std::move(found);
  }
  hero["skns"][std::to_string(skin)]["unlck"] = true;
}

static void fillPiggyBank(json& bank, json& reward, int64_t points, int64_t now) {
  if (bank.empty()) return;  // no piggy banks are offered
  bool wasFull = numberAt(bank, "pp") >= numberAt(bank, "max");
  add(bank["pp"], points);
  // The time to expire is set when the points cross the maximum: from 90 of 100, 20 more set it.
  // Later points are still added, but don't prolong it.
  if (wasFull || numberAt(bank, "pp") < numberAt(bank, "max")) return;
  bank["expire"] = now + 2 * DAY;
  reward["addDetails"] = "expire:" + bank["expire"].dump();
}

void addGear(json& player, const std::string& id, size_t quality, int64_t count) {
  if (quality >= GEAR_QUALITIES) throw Refusal{NOT_VALID, "there is no such quality"};
  // The index in the list is the quality: the first 5 pieces in quality 2 make [0, 0, 5]. The
  // count may be negative, and nothing here checks the stock, so whoever takes gear away has to do
  // that first.
  json& counts = player["attachments"]["items"][id];
  while (counts.size() <= quality) counts.push_back(0);
  add(counts[quality], count);
}

// What is in `count` crates. Things of the same kind become one reward: all the gold, the cards of one hero.
static json unpacked(const json& player, const std::string& crate, int64_t count) {
  constexpr RewardType COUNTED[] = {HeroCard, Currency, Blueprint, WeaponAttachment};
  json contents = json::array();
  for (int64_t i = 0; i < count; i++)
    for (json& content : crateContents(player, crate)) {
      const bool isCounted = std::ranges::count(COUNTED, typeOf(content)) > 0;
      // Settled before the comparison, so that two rewards for "Rare" become one if the lot falls
      // on the same hero. As the record isn't changed between crates, all draws see the same
      // state.
      if (isCounted) content = certain(player, std::move(content));
      const auto same = std::ranges::find_if(contents, [&](const json& other) {
        return isCounted && typeOf(content) == typeOf(other) && content.value("param", "") == other.value("param", "");
      });
      // Looks stay single, and put() takes them in turn: the second of two equal ones is owned by
      // then, and becomes shards.
      if (same == contents.end()) contents.push_back(std::move(content));
      else add((*same)["amount"], numberAt(content, "amount"));
    }
  return contents;
}

// Puts a reward into the record. Returns what the player has really got, such as the contents of a crate, or the piece
// of gear that was drawn by lot.
static json put(Call& call, json reward) {
  json& player = call.player;
  reward = certain(player, std::move(reward));
  std::string param = reward.value("param", "");
  int64_t amount = numberAt(reward, "amount");
  if (amount < 0) throw Refusal{NOT_VALID, "less than nothing can't be granted"};
  // Must come before the switch, which adds the look: afterwards it would count as owned in any
  // case.
  scrap(player, reward);
  switch (typeOf(reward)) {
    case PlayerExperience: add(player["player"]["levelXp"], amount); break;
    case HeroSkin: addSkin(player, reward, param, amount); break;
    case BoosterCard: {
      json card = json::parse(param);
      json& tier = player["heroBoosters"]["own"][textAt(card, "/h")][textAt(card, "/id")];
      if (tier.is_null()) tier = 1;
      else reward["subRewards"] = json::array({::reward(Currency, atomsFor(textAt(card, "/id")), "Atoms")});
      break;
    }
    case Currency: add(player["wallet"]["c"][param], amount); break;
    case MasteryPathExperience: {
      json& mastery = masteryOf(player, param);
      climb(mastery, "level", amount, masteryCost);
      if (masteryCost(mastery["level"]) < 0) mastery["xp"] = 0;
      break;
    }
    case HeroCard:
      add(player["heroes"]["heroes"][param]["c"], amount - sellSurplus(player, reward));
      countDeed(call, "Gain_Hero_Card_Rarity", amount, std::to_string(rowOf<Heroes>("Heroes", param).Rarity));
      break;
    case Lootbox:
      countDeed(call, "Lootbox_Open", amount);
      // One reward opens at most 100 crates, though the deed counts the whole amount. The contents
      // are only listed here and reach the record at the end of this method.
      for (json& content : unpacked(player, param, std::min<int64_t>(amount, 100)))
        reward["subRewards"].push_back(std::move(content));
      break;
    case CrateToken:
      if (!addTokens(player["crates"], amount)) reward["addDetails"] = "Clamped";
      reward["param"] = player["crates"].dump();
      break;
    case SeasonPassExperience: raisePass(player, amount); break;
    case Trail: addOnce(player["customizations"]["ownedTrails"], param); break;
    case DropPod: addOnce(player["customizations"]["ownedDropPads"], param); break;
    case HeroWeapon: {
      size_t dash = std::min(param.find('-'), param.size());
      json& weapons = player["heroes"]["heroes"][param.substr(0, dash)]["weapons"];
      weapons["slct"] = param.substr(std::min(dash + 1, param.size()));
      addOnce(weapons["own"], weapons["slct"]);
      break;
    }
    case XpDoubler: add(player["xpPool"]["dbl"], amount); break;
    case PiggyPoints: fillPiggyBank(player["shop"]["pb"], reward, amount, call.now); break;
    case ModeSlot:
      addOnce(player["modeSlots"]["own"], param);
      if (param == "GroupEvents" && !player["eventsData"].contains("eut")) player["eventsData"]["eut"] = call.now;
      break;
    case PlayerTitle: addOnce(player["titles"]["o"], amount); break;
    case PlayerIco: addOnce(player["icons"]["o"], amount); break;
    case Blueprint:
      add(player["attachments"]["slots"][size_t(*named<WeaponAttachmentSlot>(param))]["blueprints"], amount);
      break;
    case WeaponAttachment: {
      json piece = json::parse(param);
      addGear(player, piece.at("id"), piece.at("quality"), amount);
      break;
    }
    case SkipRewardedAd: player["adsData"]["rewardedSkip"] = true; break;
    case ClanFeature: player["alliancePlayerData"]["isUnlockded"] = true; break;
    default: throw Refusal{NOT_VALID, "there is no such reward"};
  }
  // Whatever the cases above put into subRewards is granted here by the same method, to any depth,
  // and replaced by what it turned into. A case must therefore list such a reward and not add it
  // to the record itself, or it would count twice.
  if (reward.contains("subRewards"))
    for (json& inner : reward["subRewards"]) inner = put(call, std::move(inner));
  return reward;
}

json reward(RewardType type, int64_t amount, const std::string& param) {
  json result{{"type", int(type)}, {"amount", amount}};
  if (!param.empty()) result["param"] = param;
  return result;
}
json gold(int64_t amount) { return reward(Currency, amount, "Gold"); }

void grant(Call& call, const json& reward) { call.reply["rewards"].push_back(put(call, reward)); }
void grantAll(Call& call, const json& rewards) {
  for (const json& reward : rewards) grant(call, reward);
}
void grantSold(Call& call, json reward) {
  if (typeOf(reward) == RewardType::HeroSkin) reward["addDetails"] = "Shop";
  grantUnlessOwned(call, reward);
}

static bool isUseless(const json& player, const json& reward) {
  const std::string param = reward.value("param", "");
  switch (typeOf(reward)) {
    case HeroCard: {  // cards of one hero, or of any hero of a rarity
      bool isKnown = false;
      for (const HeroesRow& row : heroTable().rows) {
        if (!row.Used || (row.Id != param && RARITIES[rarityOf(row)] != param)) continue;
        if (cardsNeeded(player, row.Id) > 0) return false;
        isKnown = true;
      }
      return isKnown;
    }
    case Blueprint: {
      const auto slot = named<WeaponAttachmentSlot>(param);
      // Without a slot's name the lot will choose one, so the reward counts as useful.
      return slot && !needsBlueprints(player, *slot);
    }
    case Lootbox: {
      // A crate without a CapsuleConfig table always counts as useful; a capsule doesn't, once the
      // player owns all the looks that it can give.
      const auto* capsule = designTables().GetConfig<CapsuleConfig>(param);
      return capsule && std::ranges::all_of(capsule->rows, [&](auto& row) { return owns(player, lookOf(row)); });
    }
    default: return owns(player, reward);
  }
}
void requireUse(const Call& call, const json& reward) {
  if (isUseless(call.player, reward)) throw Refusal{TOO_LATE, call.id + ": the player has this, or enough of it"};
}

bool owns(const json& player, const json& reward) {
  std::string param = reward.value("param", "");
  int64_t amount = numberAt(reward, "amount");
  switch (typeOf(reward)) {
    case HeroSkin: {
      const json& heroes = player.at("heroes").at("heroes");
      return heroes.contains(param) &&
             heroes[param].value(json::json_pointer("/skns/" + std::to_string(amount) + "/unlck"), false);
    }
    case HeroWeapon: {
      const size_t dash = std::min(param.find('-'), param.size());
      const json::json_pointer owned("/heroes/heroes/" + param.substr(0, dash) + "/weapons/own");
      return player.contains(owned) && has(player[owned], param.substr(std::min(dash + 1, param.size())));
    }
    case BoosterCard: {
      if (!param.starts_with('{')) return false;  // the reward is any booster of a rarity, not a certain one
      const json card = json::parse(param);
      return player.contains(json::json_pointer("/heroBoosters/own/" + textAt(card, "/h") + "/" + textAt(card, "/id")));
    }
    case PlayerTitle: return has(player.at("titles").at("o"), amount);
    case PlayerIco: return has(player.at("icons").at("o"), amount);
    case Trail: return has(player.at("customizations").at("ownedTrails"), param);
    case DropPod: return has(player.at("customizations").at("ownedDropPads"), param);
    case ClanFeature: return player.at("alliancePlayerData").value("isUnlockded", false);
    default: return false;
  }
}

void grantUnlessOwned(Call& call, const json& reward) {
  auto type = typeOf(reward);
  const bool isHero = type == HeroSkin && numberAt(reward, "amount") == 0;
  const char* other = isHero                ? "DefaultLevelReward"
                      : type == PlayerTitle ? "OwnedTitleReward"
                      : type == PlayerIco   ? "OwnedIconReward"
                                            : nullptr;
  // Types without a substitute go straight to grant(), since put() deals with repeated looks and
  // boosters on its own. The substitute goes there too and isn't checked for ownership again.
  if (!other || !owns(call.player, reward)) return grant(call, reward);
  json instead = json::parse(textConstant(other));
  if (isHero) instead["addDetails"] = "supstitute";  // misspelt, as clients look for this word
  grant(call, instead);
}

void claimOnce(json& claimed, int64_t what) {
  // Checks and marks in one step, so a claim that is refused leaves the list unchanged, and a
  // second call with the same value throws.
  if (has(claimed, what)) throw Refusal{NOT_VALID, "this reward was claimed before"};
  claimed.push_back(what);
}
