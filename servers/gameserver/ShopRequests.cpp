// What the player buys or is given in the shop, and his crates.
#include <cmath>

#include "framework/content/tables/ClanTables.h"
#include "framework/content/tables/ConstantTables.h"
#include "framework/content/tables/CosmeticTables.h"
#include "framework/content/tables/ShopTables.h"
#include "game/requests/ShopRequests.h"
#include "servers/gameserver/Assignments.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/Granting.h"

// json::parse throws on an empty text, so cells that may be empty, such as OtherCost, are tested
// before they are chosen.
static json priceIn(const JsonText& cell) { return json::parse(cell.text); }
static json crates(int64_t count, const std::string& crate) { return reward(RewardType::Lootbox, count, crate); }

// Slack for moments that the client judges by its own clock. A crate that is ready at 1000 can be
// opened without paying from 998 on.
constexpr int64_t CLOCKS_DIFFER = 2;  // seconds

// ---- Slots of the shop

static bool wasBought(const json& section, const std::string& slot) {
  return numberAt(section["use"], slot.c_str()) > 0;
}

// Refuses a slot that is sold out or pausing, and otherwise counts the purchase. A limit of 0 or
// less means no limit. With a limit of 5, a count of 4 passes and becomes 5, and the next purchase
// is refused. The slot's name comes from the request's form, the same field by which the callers
// find their row.
static void countPurchase(Call& call, json& section, int64_t limit, int64_t pause) {
  const std::string& slot = call.form("slot");
  if (limit > 0 && numberAt(section["use"], slot.c_str()) >= limit) throw Refusal{TOO_LATE, slot + " is sold out"};
  if (numberAt(section["times"], slot.c_str()) > call.now) throw Refusal{TOO_LATE, slot + " can't be bought again yet"};
  add(section["use"][slot], 1);
  // Holds the moment from which the slot is sold again: bought at 1000 with a pause of 600, it is
  // refused up to 1599 and sold at 1600.
  if (pause > 0) section["times"][slot] = call.now + pause;
}

static void purchaseCrate(Call& call) {
  const CrateShopRow& row = rowOf<CrateShop>("CrateShop", call.form("slot"));
  json& section = call.player["shop"]["cr"];
  int64_t count = call.number("count");
  // Has to be settled before countPurchase() raises the count, or a first purchase would cost the
  // price of a later one.
  bool isLater = wasBought(section, row.SlotName) && !row.OtherCost.text.empty();
  // Besides single crates there is just the one bundle size of the row. This keeps other numbers,
  // zero and negative ones included, from reaching the price and the grant, unless the table
  // itself holds them.
  if (count != 1 && count != row.MultipleCount) throw Refusal{NOT_VALID, "crates aren't sold in such numbers"};
  requireUse(call, crates(1, row.Crate));
  // The bundle's price comes first: several crates cost MultipleCost, whether or not the slot was
  // used before. OtherCost is for single crates after the first purchase.
  payPrice(call, priceIn(count > 1 ? row.MultipleCost : isLater ? row.OtherCost : row.MainCost));
  // EveryMinutes holds seconds, in spite of its name: clients read it so.
  countPurchase(call, section, row.Limit, row.EveryMinutes);
  grant(call, crates(count, row.Crate));
  call.reply["shopData"] = section;
}

static void purchaseCurrency(Call& call) {
  const CurrencyShopRow& row = rowOf<CurrencyShop>("CurrencyShop", call.form("slot"));
  json& section = call.player["shop"]["cd"];
  // As with crates, the price must be chosen while the count still tells whether this is the first
  // purchase.
  payPrice(call, priceIn(wasBought(section, row.SlotName) && !row.OtherCost.text.empty() ? row.OtherCost : row.Cost));
  countPurchase(call, section, row.Limit, row.Delay);
  int64_t amount = row.Amount;
  const json event = section["evnt"];  // for a while some packs hold more, until one of them is bought
  if (event.is_object() && has(event["pkg"], row.SlotName)) {
    // What counts is when the purchase began, with the slack for clocks. The product is cut to a
    // whole number: 25 at a multiplier of 1.5 gives 37.
    if (begunAt(call) < numberAt(event, "e") + CLOCKS_DIFFER)
      amount = int64_t(event["mult"].get<float>() * float(amount));
    // Buying a listed pack ends the event, also when it came too late for the larger amount.
    section["evnt"] = nullptr;
  }
  grant(call, reward(RewardType::Currency, amount, row.Currency));
  call.reply["shopData"] = section;
}

// Begins a day on which some packs hold more, until one of them is bought.
void beginMoneyEvent(Call& call) {
  const json& rule = liveContent("Offers")["moneyEvent"];
  json& event = call.player["shop"]["cd"]["evnt"];
  const bool isRunning = event.is_object() && call.now < numberAt(event, "e");
  const int64_t battles = playedBattles(call.player), every = numberAt(rule, "everyBattles");
  // Zero battles are ruled out because 0 is a multiple of every number, and "every" must be
  // positive because the remainder of a division by zero is undefined. With a value of 10, an
  // event can begin after battle 10, 20 and so on, unless one is still running then.
  if (isRunning || battles == 0 || every <= 0 || battles % every != 0) return;
  // The multiplier and the packs are copied into the record, so purchaseCurrency() keeps to the
  // rule as it stood when the event began. An old event that nobody used is overwritten.
  event = {{"e", call.now + 3600 * numberAt(rule, "hours")}, {"mult", rule["multiplier"]}, {"pkg", rule["packs"]}};
  call.reply["startedEvents"] = {{"cure", event}};
}

// Sells a deal of the daily shop or of the clan's shop. The deal is a reference into the player's
// record, so the lowered count shows in the shop that the caller puts in its reply afterwards.
static void takeDeal(Call& call, json& deal) {
  const int64_t left = numberAt(deal, "p");  // -1: as many as he likes
  if (left == 0 || numberAt(deal, "t") > call.now) throw Refusal{TOO_LATE, "this deal is sold out"};
  // Asked before the price is paid, so that nobody pays for what he can't use.
  requireUse(call, deal["r"]);
  payPrice(call, deal["c"]);
  // A limited deal counts down to 0, which the check above refuses. A deal with -1 keeps its value
  // and stays open.
  if (left > 0) add(deal["p"], -1);
  grantSold(call, deal["r"]);
}

static void purchaseDeal(Call& call) {
  json& deals = call.player["shop"]["daily"];
  // at() throws for a slot beyond the list. A negative number becomes a huge index in size_t and
  // ends the same way.
  takeDeal(call, deals["dd"].at(size_t(call.number("slot"))));
  call.reply["deals"] = deals;
}

static void purchaseClanShop(Call& call) {
  json& shop = call.player["alliancePlayerData"]["shop"];
  json& deal = shop["slots"].at(size_t(call.number("slot")));
  std::string clan = call.database.value("SELECT json_extract(record, '$.level') FROM clans WHERE id = ?",
                                         {textAt(call.player, "/allianceId")});
  // The empty text must be tested first, because std::stoi throws on it. A slot with LockLevel 3
  // is refused at clan level 2 and open at 3.
  if (clan.empty() || std::stoi(clan) < rowOf<ClanShop>("ClanShop", deal["s"]).LockLevel)
    throw Refusal{NOT_VALID, "the clan hasn't opened this slot"};
  takeDeal(call, deal);
  call.reply["clanShop"] = shop;
}

// ---- What is free

static void claimFreeTier(Call& call) {
  json& ladder = call.player["freeRewards"]["tr"];
  // "cl" is the index of the next tier as well as the number of those claimed. At 2, just slot 2
  // is accepted, then 3, so the same claim sent twice brings one reward.
  if (call.number("slot") != ladder["cl"]) throw Refusal{NOT_VALID, "the tiers are claimed one after the other"};
  json& tier = ladder["t"].at(ladder["cl"].get<size_t>());
  payPrice(call, tier["c"]);
  add(ladder["cl"], 1);
  grant(call, tier["r"]);
}

static void claimFreeCrate(Call& call) {
  json& claimed = call.player["freeRewards"]["claimed"];
  const int64_t limit = generalNumber("FreeRewardCratePerDay"), ads = generalNumber("FreeRewardAdsToCrate");
  // A negative limit means that there is none.
  if (limit >= 0 && claimed >= limit) throw Refusal{NOT_VALID, "no more free crates today"};
  if (numberAt(call.player["freeRewards"], "ads") < ads) throw Refusal{NOT_VALID, "a crate costs more ads"};
  // Takes off the price instead of setting the count to zero: with 5 ads seen and a price of 3, 2
  // remain for the next crate.
  add(call.player["freeRewards"]["ads"], -ads);
  add(claimed, 1);
  grant(call, crates(1, textConstant("FreeRewardCrate")));
}

// ---- Looks

// Pays as many shards as the skin, trail or pod costs in its table.
template <class Table> static void payShards(Call& call, const char* sheet, const std::string& id) {
  // The client names the price that it showed. If the table holds another, the request is refused
  // and pay() isn't reached.
  if (call.number("cost") != rowOf<Table>(sheet, id).Shards) throw Refusal{NOT_VALID, "not the price of " + id};
  pay(call, "Shards", call.number("cost"));
}

static void buySkin(Call& call) {
  json& skin = heroOf(call)["skns"][call.form("skin")];
  // For a skin that isn't in the record yet, [] above has made a null entry. value() throws on
  // null, hence the test for an object first.
  if (skin.is_object() && skin.value("unlck", false)) throw Refusal{NOT_VALID, "the player has this skin"};
  payShards<Skins>(call, "Skins", call.form("heroId") + "." + call.form("skin"));
  skin["unlck"] = true;
}

static void buyCosmetic(Call& call) {
  // Every type other than "trail" is handled as a pod, both for the list of what is owned and for
  // the price table.
  bool isTrail = call.form("type") == "trail";
  const std::string& id = call.form("cid");
  json& owned = call.player["customizations"][isTrail ? "ownedTrails" : "ownedDropPads"];
  if (has(owned, id)) throw Refusal{NOT_VALID, "the player has " + id};
  isTrail ? payShards<Trails>(call, "Trails", id) : payShards<DropPads>(call, "DropPads", id);
  owned.push_back(id);
}

static void purchaseWeapon(Call& call) {
  json& weapons = heroOf(call)["weapons"];
  const std::string& weapon = call.form("weaponId");
  if (has(weapons["own"], weapon)) throw Refusal{NOT_VALID, "the player has this weapon: " + weapon};
  // The hero's cell maps weapons to prices. at() throws for a weapon that isn't in it, so a weapon
  // without a price can't be bought.
  payPrice(call, priceIn(heroTable().GetRow(call.form("heroId"))->PremiumWeapons).at(weapon));
  weapons["own"].push_back(weapon);
  // The new weapon is also put in the hero's hand at once.
  weapons["slct"] = weapon;
}

// ---- Crate slots

static json& crateSlot(Call& call, const char* field) {
  // The field's name is a parameter because requests differ in it: "crateIndex" for opening and
  // starting, "slot" for ads. The result refers to the record, so changes to it are kept.
  json& slot = call.player["crates"]["slots"].at(size_t(call.number(field)));
  if (textAt(slot, "/c").empty()) throw Refusal{NOT_VALID, "there is no crate"};
  return slot;
}

int64_t minutesOf(const json& slot) {
  const GeneralNumbersRow* row = designTables().need<GeneralNumbers>().GetRow("UnlockTime-" + textAt(slot, "/c"));
  // A crate without a row of its own takes 120 minutes.
  return row ? row->Value : 120;
}

// Crates are unlocked one after the other. Players with VIP may let a second one wait behind the first.
static void startUnlocking(Call& call) {
  json& slot = crateSlot(call, "crateIndex");
  int64_t start = call.now;
  // "o" is the moment at which a crate is ready, so the latest one is when the next crate can
  // begin. With now at 1000 and another crate ready at 1600, this one starts at 1600; if it takes
  // 120 minutes, it is ready at 1600 + 7200 = 8800.
  for (const json& other : call.player["crates"]["slots"]) start = std::max(start, numberAt(other, "o"));
  if (numberAt(slot, "o") > 0) throw Refusal{NOT_VALID, "the crate is being unlocked"};
  if (start > call.now + CLOCKS_DIFFER && (call.form("vipqueue") != "True" || !hasVip(call)))
    // If a clock was wrong, the client may take the other crate for ready: TOO_LATE makes it load its data anew.
    throw Refusal{TOO_LATE, "another crate is being unlocked"};
  slot["o"] = start + 60 * minutesOf(slot);
  call.reply["crateSlot"] = slot;
}

static int64_t unlockPrice(int64_t minutes) {
  auto value = [](const char* name) { return rowOf<DecimalNumbers>("DecimalNumbers", name).Value; };
  // The price comes from the function in the game's own header, so that server and client reckon
  // alike.
  return QV::Server::OpenCrateAction::GenUnlockCost(int(minutes), value("GoldCoefficient"),
                                                    value("GoldExpCoefficient"));
}

// Gold opens a crate before its time. As clocks differ, the client may count a minute less than the server.
static void payForHurry(Call& call, const json& slot) {
  if (!call.has("gold")) throw Refusal{TOO_LATE, "the crate is still locked"};
  // "uo" counts opened crates. Nothing is charged for the first, and it doesn't count as a deed
  // either.
  if (numberAt(call.player["crates"], "uo") == 0) return;  // the first crate is free
  countDeed(call, "Lootbox_Speedup");
  // Rounds up to whole minutes: 61 seconds are (61 + 59) / 60 = 2. A crate that waits behind
  // another has an end further off than its own duration, so the result is capped at that. One
  // that hasn't been started costs its full time.
  int64_t end = numberAt(slot, "o"),
          minutes = end > 0 ? std::min((end - call.now + 59) / 60, minutesOf(slot)) : minutesOf(slot);
  // With 2 minutes left the client may say 1, but less than 1 isn't accepted. The gold must fit
  // the minutes that the client named, not those that were reckoned here.
  if (call.number("time") < std::max<int64_t>(minutes - 1, 1) ||
      call.number("gold") != unlockPrice(call.number("time")))
    throw Refusal{TOO_LATE, "not the price of the time left"};
  pay(call, "Gold", call.number("gold"));
}

static void openCrate(Call& call) {
  json& slot = crateSlot(call, "crateIndex");
  if (numberAt(slot, "o") <= 0 || numberAt(slot, "o") > call.now + CLOCKS_DIFFER) payForHurry(call, slot);
  std::string crate = textAt(slot, "/c");
  // Crate and end are copied because the slot is overwritten below, before the grant.
  int64_t end = numberAt(slot, "o");
  // Example: opened at 1000 instead of 1600, the crate moves one that was due at 8800 by -600 to
  // 8200, which leaves that one its full 7200 seconds.
  if (end > call.now)  // a crate that waits behind this one begins now
    for (json& other : call.player["crates"]["slots"])
      if (numberAt(other, "o") > end) add(other["o"], call.now - end);
  // Without "c" the slot counts as empty for crateSlot(). The number of ads that the crate had
  // used goes as well.
  slot = {{"t", 0}, {"o", -1}};
  add(call.player["crates"]["uo"], 1);
  grant(call, crates(1, crate));
  // All slots are sent, as the waiting crates may have moved too.
  call.reply["slots"] = call.player["crates"]["slots"];
}

// An ad shortens the time. Crates that wait behind this one are ready earlier, too.
static void shortenUnlocking(Call& call) {
  json &slot = crateSlot(call, "slot"), &today = call.player["crates"]["ads"];
  // Two limits apply: "today" counts the player's ads for all his crates, "a" those for this one.
  if (today >= generalNumber("UnlockTimeAdDayLimit") || numberAt(slot, "a") >= generalNumber("UnlockTimeAdCrateLimit"))
    throw Refusal{NOT_VALID, "no more ads for this crate today"};
  add(today, 1);
  add(slot["a"], 1);
  countAd(call);
  int64_t end = numberAt(slot, "o"), seconds = 60 * generalNumber("UnlockTimeReduceAd-" + textAt(slot, "/c"));
  // The comparison includes this crate itself. With 300 seconds, ends of 1600 and 8800 become 1300
  // and 8500, while a crate that is ready earlier keeps its time. The end was copied before, so
  // changing this slot within the loop doesn't upset the comparison. For a crate that hasn't been
  // started the ad counts, but no time changes.
  if (end > 0)
    for (json& other : call.player["crates"]["slots"])
      if (numberAt(other, "o") >= end) add(other["o"], -seconds);
  countDeed(call, "Lootbox_Speedup");
}

static void openBattleCrate(Call& call) {
  const std::string& crate = call.form("crate");
  json& today = call.player["battleCrate"]["today"];
  if (crate != textConstant("BattleCrateCrateId") && crate != textConstant("BattleWinCrateCrateId"))
    throw Refusal{NOT_VALID, "battles don't bring " + crate};
  json& offered = call.player["server"]["battleCrateOffered"];
  // A crate that was offered already may be opened without the count of battles. The offer is used
  // up below.
  if (offered != true && playedBattles(call.player) < numberAt(call.player["battleCrate"], "next"))
    throw Refusal{NOT_VALID, "the next such crate comes after some battles"};
  if (today >= generalNumber("BattleCrateDayLimit")) throw Refusal{NOT_VALID, "no more such crates today"};
  add(today, 1);
  offered = false;
  // The wait is counted from this crate, not from when it became due: opened after 12 battles with
  // a wait of 5, the next one comes at 17.
  call.player["battleCrate"]["next"] = playedBattles(call.player) + generalNumber("BattleCrateMatches");
  countAd(call);
  grant(call, crates(1, crate));
}

// Leads from a request's name to its function; the names must stay exactly as clients send them.
// The short entries just note what the client has shown or when it wants to be reminded.
static const Answers SHOP_ANSWERS{
    {"purchaseCrate", purchaseCrate},
    {"purchaseCurrency", purchaseCurrency},
    {"purchaseDeal", purchaseDeal},
    {"purchaseClanShop", purchaseClanShop},
    {"purchaseWeapon", purchaseWeapon},
    {"buySkin", buySkin},
    {"buyCosmetic", buyCosmetic},
    {"claimfreetier", claimFreeTier},
    {"claimfreecrate", claimFreeCrate},
    {"openCrate", openCrate},
    {"startUnlockingCrate", startUnlocking},
    {"crateshortenunlocking", shortenUnlocking},
    {"openBattleCrate", openBattleCrate},
    {"crateignorereminder", [](Call& call) { call.player["crates"]["noRemind"] = call.number("until"); }},
    {"dailyDealsShown", [](Call& call) { call.player["shop"]["daily"]["shown"] = true; }},
    {"shopCrateShown",
     [](Call& call) { call.player["shop"]["cr"]["shown"][call.form("slotId")] = call.number("show"); }},
    {"shopCurrencyShown",
     [](Call& call) { call.player["shop"]["cd"]["shown"][call.form("slotId")] = call.number("show"); }},
    {"storeSheetShown",
     [](Call& call) { call.player["server"]["sheets"][call.form("product")] = call.number("show"); }},
    {"clanshopshown", [](Call& call) { call.player["alliancePlayerData"]["shop"]["wasShown"] = true; }},
};
