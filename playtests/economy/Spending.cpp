// What a simulated player (Saver.h) buys: heroes first, next what makes them better, last crates.
#include "framework/content/BoosterTiers.h"
#include "framework/content/CurrencyNames.h"
#include "framework/content/HeroCards.h"
#include "framework/content/tables/GearTables.h"
#include "framework/content/tables/ModeTables.h"
#include "framework/content/tables/ShopTables.h"
#include "game/requests/Rewards.h"
#include "playtests/economy/Saver.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/LiveEvents.h"
#include "servers/gameserver/PlayerRequests.h"

using QV::Server::Currency;

// Sends the request only if the purse covers the price. The check applies to currencies below
// `EnumerateLimit`; any other goes to the server unchecked. The price travels along as text under
// "cost". False means too poor or refused, which is what ends the `while (buy(...))` loops below.
bool Saver::buy(const std::string& request, const json& price, Form form) {
  const auto currency = Currency(numberAt(price, "c"));
  if (currency < Currency::EnumerateLimit && has(std::string(nameOf(currency))) < numberAt(price, "a")) return false;
  form["cost"] = price.dump();
  return ask(request, form);
}

// The price of one node on a hero's path, for a hero of that level.
static int64_t stepPrice(int64_t level) { return 100 * level; }

void Saver::spend() {
  spendGold();
  // Gear may cost at most as much as one path node of his favourite hero: at level 8 that is 800.
  // It needs at least one hero in the list.
  const int64_t ofHero = stepPrice(numberAt(m_Record["heroes"]["heroes"][heroesByLove()[0]], "l"));
  raiseGear(ofHero);
  // False means that he saves for a hero. Then neither gear nor deals may touch his Bucks, or he
  // would never get the sum together.
  if (raiseHeroes()) {
    // With his whole purse as the limit, only what he can pay still holds gear back.
    raiseGear(has("Bucks"));
    takeDeals(Currency::Bucks);
  }
  spendRest();
}

// ---- Heroes

static int64_t cardsFor(const std::string& hero, int64_t level) {
  // Levels start at 1 and rows at 0, so level 1 reads `rows[0]`. A level of 0 would index far
  // outside the table.
  return cardsFor(designTables().need<HeroLevels>().rows[size_t(level - 1)], heroTable().GetRow(hero)->Rarity);
}

// Opens the hero's path up to that level: its main nodes, or all of them. False: he can't pay for the next one.
bool Saver::openPath(const std::string& hero, int64_t levels, bool isWhole) {
  // The order matters: the index is sent as "node", and a path that isn't wanted whole stops after
  // index 0, the main node.
  static const std::pair<const char*, const char*> NODES[] = {{"mainNode", "m"}, {"leftNode", "l"}, {"rightNode", "r"}};
  // Shared by all players of the process, so each hero's path is built once. A null entry means
  // that it hasn't been built yet.
  static std::map<std::string, json> paths;
  json& path = paths[hero];
  if (path.is_null()) path = heroPath(hero);
  // With `levels` at 0, as for a hero who isn't activated yet, nothing is visited and the answer
  // is true.
  for (size_t level = 1; level <= std::min(size_t(levels), path.size()); level++)
    for (size_t row = 0; row < path[level - 1]["rows"].size(); row++)
      for (size_t node = 0; node < (isWhole ? std::size(NODES) : 1); node++) {
        const json& wanted = path[level - 1]["rows"][row];
        // Looked up anew for each node, since the purchase before may have changed the record. A
        // hero without a path yields null, whose size is 0, so nothing counts as open.
        const json& marks = m_Record["heroes"]["heroes"][hero]["path"];
        // Both sizes are checked before indexing, because a constant json array must not be read
        // beyond its end.
        const bool isOpen =
            marks.size() >= level && marks[level - 1].size() > row && marks[level - 1][row][NODES[node].second] == true;
        if (isOpen || !wanted.contains(NODES[node].first)) continue;
        // Until the record marks this tutorial as done, a node is asked for with an amount of 0.
        // The flag is read for each node, so the ordinary price applies as soon as it is set.
        const bool isGift = m_Record["tutorial"]["tuts"]["HeroUpgradeFirstTime"] != true;
        const json price = isGift ? json{{"c", 127}, {"a", 0}} : wanted[NODES[node].first]["cost"];
        if (!buy("claimheropath", price,
                 {{"heroId", hero},
                  {"level", std::to_string(level)},
                  {"row", std::to_string(row)},
                  {"node", std::to_string(node)}}))
          return false;
      }
  return true;
}

// Raises his heroes' levels. False: he can't pay for the next step of one of them yet, and saves for it.
bool Saver::raiseHeroes() {
  const auto last = int64_t(designTables().need<HeroLevels>().rows.size());
  std::vector<std::string> order = heroesByLove();
  // Heroes whom he has but who are still at level 0 go to the front, so that activating them comes
  // before any further level of the others.
  for (const auto& [id, hero] : m_Record["heroes"]["heroes"].items())
    if (numberAt(hero, "l") == 0 && hasHero(m_Record, id)) order.insert(order.begin(), id);
  for (const std::string& id : order)
    for (int64_t next; (next = numberAt(m_Record["heroes"]["heroes"][id], "l") + 1) <= last;) {
      // Too few cards only end this hero's turn, whereas too little money for a node ends the
      // whole method, so that he saves instead of spending on the next hero.
      if (numberAt(m_Record["heroes"]["heroes"][id], "c") < cardsFor(id, next)) break;
      // The main nodes up to the present level come before the next level: for level 5, those of
      // levels 1 to 4.
      if (!openPath(id, next - 1, false)) return false;
      ask("leveluphero", {{"heroId", id}, {"targetLevel", std::to_string(next)}});
    }
  // Side nodes wait until every hero is as high as his cards allow.
  for (const std::string& id : order)
    if (!openPath(id, numberAt(m_Record["heroes"]["heroes"][id], "l"), true)) return false;
  return true;
}

// ---- Gear

// Upgrades the slots for gear, as long as a step costs no more than `most`.
void Saver::raiseGear(int64_t most) {
  const auto& rows = designTables().need<waSlotLevels>().rows;
  for (size_t i = 0; i < m_Record["attachments"]["slots"].size(); i++) {
    const json& slot = m_Record["attachments"]["slots"][i];
    // The level is also the row of the next step: a slot at level 3 pays by `rows[3]` and asks for
    // level 4. Each call raises a slot by one level at most.
    const auto level = size_t(numberAt(slot, "level"));
    if (level < rows.size() && rows[level].Bucks <= std::min(most, has("Bucks")) &&
        numberAt(slot, "blueprints") >= rows[level].Blueprints)
      ask("upgradeslot", {{"slot", std::to_string(i)}, {"lvl", std::to_string(level + 1)}});
  }
}

void Saver::takeDeals(Currency currency) {
  // A copy, because purchases may change the record while the loop still reads prices.
  const json deals = m_Record["shop"]["daily"]["dd"];
  for (size_t i = 0; i < deals.size(); i++)
    if (deals[i]["c"]["c"] == int(currency) && deals[i]["p"] != 0)
      while (buy("purchaseDeal", deals[i]["c"], {{"slot", std::to_string(i)}})) {
      }
}

// ---- Gold

void Saver::spendGold() {
  // Buys the hero of the week: he is paid for with tokens, and tokens with gold.
  if (hasEvents(m_Record)) {
    const json shop = eventRules("HeroOfTheWeek", m_Now)["shop"];
    // Both references point into the local `shop`, so they stay valid during all purchases below.
    const json &hero = shop[0]["items"][0], &tokens = shop[1]["items"][0];
    const auto wants = [&] { return !hasHero(m_Record, textAt(hero, "/r/param")); };
    // Stops when he has the hero, has enough tokens, or can't buy more, so gold isn't spent on
    // surplus tokens.
    while (wants() && has("HeroTokens") < numberAt(hero["cost"], "a") &&
           buy("purchaseHotwShop", tokens["cost"], {{"group", "1"}, {"slot", "0"}})) {
    }
    if (wants()) buy("purchaseHotwShop", hero["cost"], {{"group", "0"}, {"slot", "0"}});
    // Tokens go to other items only once he has the hero; until then they are kept for him.
    for (size_t i = 1; i < shop[0]["items"].size() && !wants(); i++)
      while (buy("purchaseHotwShop", shop[0]["items"][i]["cost"], {{"group", "0"}, {"slot", std::to_string(i)}})) {
      }
  }
  // Buys weapons for his favourite heroes, then the deals of the day, then crates.
  constexpr size_t FAVOURITES = 3;
  const std::vector<std::string> heroes = heroesByLove();
  for (size_t i = 0; i < std::min(heroes.size(), FAVOURITES); i++) {
    const json weapons = json::parse(heroTable().GetRow(heroes[i])->PremiumWeapons.text);
    // The `::` picks the free function that looks for a key; the member of the same name counts
    // currency.
    for (const auto& [weapon, price] : weapons.items())
      if (!::has(m_Record["heroes"]["heroes"][heroes[i]]["weapons"]["own"], weapon))
        buy("purchaseWeapon", price, {{"heroId", heroes[i]}, {"weaponId", weapon}});
  }
  takeDeals(Currency::Gold);
  // Comes last, as it goes on until his gold no longer pays for a crate.
  while (buy("purchaseCrate", json::parse(rowOf<CrateShop>("CrateShop", "CrateGold").MainCost.text),
             {{"slot", "CrateGold"}, {"count", "1"}})) {
  }
}

// ---- Everything else

void Saver::spendRest() {
  // Buys each item as often as he can, in the order of the slots. `form` is a copy, so "slot" is
  // set without touching the caller's form.
  const auto takeEach = [this](const std::string& request, const json& items, const char* price, Form form) {
    for (size_t i = 0; i < items.size(); i++) {
      form["slot"] = std::to_string(i);
      while (buy(request, items[i][price], form)) {
      }
    }
  };
  ask("mergeAllAttachments");
  // No loop here: one capsule at most per call.
  buy("purchaseCrate", json::parse(rowOf<CrateShop>("CrateShop", "Capsule").MainCost.text),
      {{"slot", "Capsule"}, {"count", "1"}});
  if (hasEvents(m_Record))
    takeEach("purchaseScavenge", eventRules("ScavengerHunt", m_Now)["shop"][0]["items"], "cost", {{"group", "0"}});

  // Asks the clans in the order of their ids and stays with the first that takes him.
  if (textAt(m_Record, "/allianceId").empty())
    for (auto& row : m_Server.database().rows("SELECT id FROM clans ORDER BY id"))
      if (ask("joinalliance", {{"allianceId", row[0]}})) break;
  // Checked anew instead of with an `else`, so that a clan joined just now already sells to him.
  if (!textAt(m_Record, "/allianceId").empty())
    takeEach("purchaseClanShop", json(m_Record["alliancePlayerData"]["shop"]["slots"]), "c", {});

  // A copy, because a conversion may change the very boosters that the loops walk through.
  const json owned = m_Record["heroBoosters"]["own"];
  for (const auto& [hero, boosters] : owned.items())
    for (const auto& [id, tier] : boosters.items()) {
      const auto at = tier.get<int64_t>();
      // Empty if there is no further tier. A booster climbs one tier per call: at tier 2 it asks
      // for 3.
      const auto price = atomsForNextTier(designTables(), rowOf<Boosters>("Boosters", id).Rarity, at);
      if (price && has("Atoms") >= *price)
        ask("convertbooster", {{"hero", hero},
                               {"booster", id},
                               {"targetTier", std::to_string(at + 1)},
                               {"cost", std::to_string(*price)}});
    }
}
