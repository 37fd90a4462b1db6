#include "servers/gameserver/PlayerRecord.h"

#include <filesystem>
#include <fstream>

#include "engine/core/Utf8.h"
#include "framework/content/CurrencyNames.h"
#include "framework/content/tables/ClanTables.h"
#include "framework/content/tables/ConstantTables.h"
#include "game/requests/Rewards.h"
#include "servers/gameserver/Assignments.h"
#include "servers/gameserver/Leaderboards.h"
#include "servers/gameserver/LetterRequests.h"
#include "servers/gameserver/Neighbours.h"

using QV::Server::Currency, QV::Server::RewardDataRaw;

// ---- Content

const Heroes& heroTable() { return designTables().need<Heroes>(); }

// In content/live, a reward names its type; clients and records know the type's number.
static void numberTypes(json& content) {
  if (content.is_object() && content.contains("amount") && content.contains("type") && content["type"].is_string())
    content["type"] = int(RewardDataRaw::RewardTypeFromString(content["type"].get<std::string>()));
  if (content.is_structured())
    for (json& inner : content) numberTypes(inner);
}

const json& liveContent(const char* name) {
  static json ALL = [] {
    json all{{"Texts", json::object()}};
    for (const auto& file : std::filesystem::directory_iterator("content/live")) {
      if (file.path().extension() != ".json") continue;
      std::ifstream text(file.path());
      numberTypes(all[file.path().stem()] = json::parse(text));
    }
    return all;
  }();
  return ALL.at(name);
}

json textsIn(const std::string& language) {
  const json& all = liveContent("Texts");
  json texts = all.value("en", json::object());
  texts.update(all.value(language, json::object()));
  return texts;
}

int64_t generalNumber(const std::string& name) { return rowOf<GeneralNumbers>("GeneralNumbers", name).Value; }
std::string textConstant(const std::string& name) { return rowOf<StringConstants>("StringConstants", name).Value; }

// ---- The record

json newHero(const HeroesRow& row, int level) {
  return {{"l", level},
          {"c", 0},
          {"selected", row.StartSkin},
          {"skns", {{std::to_string(row.StartSkin), {{"unlck", true}}}}},
          {"weapons", {{"slct", row.StartWeapon}, {"own", {row.StartWeapon}}}},
          {"path", json::array()}};
}

// What begins anew each day, week or season is added by renew().
json newPlayer(const std::string& id, int64_t now) {
  json heroes = json::object(), crateSlots(4, {{"t", 0}, {"o", -1}}),
       gearSlots(6, {{"level", 1}, {"blueprints", 0}, {"equipped", json::object()}});
  std::string selected;
  for (const HeroesRow& row : heroTable().rows)
    if (row.Used && row.Unlocked == 1) {
      heroes[row.Id] = newHero(row, 1);
      selected = selected.empty() ? row.Id : selected;
    }
  const json section{{"times", json::object()}, {"shown", json::object()}, {"use", json::object()}},
      none = json::object();
  json currencies = section;
  currencies["evnt"] = nullptr;
  json wallet;
  for (int currency = 0; currency < int(Currency::EnumerateLimit); currency++)
    wallet[std::string(nameOf(static_cast<enum Currency>(currency)))] = 0;
  wallet["Gold"] = wallet["Bucks"] = 500;
  return {{"playerId", id},
          {"player", {{"level", 1}, {"levelXp", 0}, {"playerName", "Player" + id.substr(0, 4)}, {"flg", 0}}},
          {"time", {{"install", now}}},
          {"battleAnalytics",
           {{"gameModeAnalyticsMap", none},
            {"killedBy", none},
            {"gt", {{"ba", 0}, {"ma", 0}, {"bs", 0}, {"ms", 0}}},
            {"ws", {{"c", 0}, {"b", 0}}}}},
          {"heroes", {{"heroes", heroes}, {"selected", selected}}},
          {"customizations", {{"ownedTrails", json::array()}, {"ownedDropPads", json::array()}}},
          {"heroBoosters", {{"own", none}, {"equip", none}, {"unl", false}}},
          {"masteryPathData", {{"data", none}}},
          {"wallet", {{"c", wallet}}},
          {"crates", {{"slots", crateSlots}, {"uo", 0}, {"ads", 0}}},
          {"battleCrate", {{"next", 0}, {"today", 0}, {"buckShow", 0}}},
          {"trophies",
           {{"trophies", none},
            {"rank", 0},
            {"rankAll", 0},
            {"bestRank", 0},
            {"overall", 0},
            {"crateTrophies", 0},
            {"crateClaimed", 0}}},
          {"trophyRoad", {{"cl", json::array()}}},
          {"modeSlots", {{"own", {"Default"}}, {"slct", 2}, {"rvl", none}}},
          {"titles", {{"s", 0}, {"o", {0}}}},
          {"icons", {{"s", 1}, {"o", {1}}}},
          {"attachments", {{"slots", gearSlots}, {"items", none}}},
          {"seasonPass", none},
          {"shop",
           {{"cr", section},
            {"cd", currencies},
            {"op", {{"o", json::array()}, {"h", none}}},
            {"spend", json::array()},
            {"fpr", 0}}},
          {"freeRewards", {{"ads", 0}, {"claimed", 0}}},
          {"calendars", {{"data", none}}},
          {"eventsData", none},
          {"xpPool", {{"xp", generalNumber("XpPoolSize")}, {"time", now}, {"ad", 0}, {"dbl", 0}, {"ust", false}}},
          {"vipData", none},
          {"adsData", none},
          {"assignments", none},
          {"tutorial", {{"tuts", none}}},
          {"alliancePlayerData", {{"isUnlockded", false}, {"rank", 0}}},
          {"clanWar", {{"data", json::array()}}},
          {"server", none}};  // what clients don't see
}

// Whoever has the first skin has the hero. Cards and other skins may come earlier.
bool hasHero(const json& player, const std::string& id) {
  const json& heroes = player.at("heroes").at("heroes");
  return heroes.contains(id) && heroes[id].value("/skns/0/unlck"_json_pointer, false);
}

void requireHero(const Call& call, const std::string& field) {
  const std::string& id = call.form(field);
  if (!hasHero(call.player, id)) throw Refusal{NOT_VALID, call.id + ": the player doesn't have the hero " + id};
}
json& heroOf(Call& call, const std::string& field) {
  requireHero(call, field);
  return call.player["heroes"]["heroes"][call.form(field)];
}

void add(json& place, int64_t amount) { place = (place.is_number() ? place.get<int64_t>() : 0) + amount; }
bool has(const json& list, const json& value) { return std::find(list.begin(), list.end(), value) != list.end(); }
void addOnce(json& list, const json& value) {
  if (!has(list, value)) list.push_back(value);
}

// Only the client knows which characters its fonts can draw: that isn't checked here.
bool isName(const std::string& text, QV::Server::NameLength length) {
  const std::u32string all = engine::characters(text);
  const auto isBlank = [](char32_t c) { return c == ' ' || c == '_'; };
  const auto isGap = [&](char32_t a, char32_t b) { return isBlank(a) && isBlank(b); };
  const auto isTag = [](char32_t c) { return c < ' ' || c == '<' || c == '>'; };
  return int(all.size()) >= length.least && int(all.size()) <= length.most && all.front() != ' ' &&
         std::ranges::none_of(all, isTag) && std::ranges::adjacent_find(all, isGap) == all.end();
}

bool hasVip(const json& player, int64_t now) {
  const json& vip = player.at("vipData");
  return vip.contains("subs") && numberAt(vip["subs"], "expirationDate") > now;
}

int64_t playedBattles(const json& player) {
  int64_t sum = 0;
  for (const auto& [name, mode] : player.at("battleAnalytics").at("gameModeAnalyticsMap").items())
    if (name != "Tutorial") sum += numberAt(mode, "played");
  return sum;
}

void countMenuTime(Call& call) {
  json& times = call.player["battleAnalytics"]["gt"];
  for (const char* period : {"ma", "ms"}) add(times[period], call.counted("menu_time_add", DAY));
}

// The store knows until when each subscription is paid, also after a renewal. Of several, the one that ends last
// counts.
static void renewVip(Call& call) {
  json last;
  // Older records have a single receipt instead of a list. The loop takes it as a list of one.
  for (const json& receipt : call.player["server"]["vipReceipt"]) {
    const json paid = StoreServer::payment(call.database, receipt, call.now);
    if (!paid.empty() && numberAt(paid, "expires") > numberAt(last, "expires")) last = paid;
  }
  if (!last.empty())
    call.player["vipData"]["subs"] = {
        {"expirationDate", last["expires"]}, {"productId", last["product"]}, {"isTrial", last["trial"]}};
}

void fillXpPool(Call& call) {
  renewVip(call);
  json& pool = call.player["xpPool"];
  pool["time"] = std::min(numberAt(pool, "time"), call.now);  // somebody may have set the clock back
  std::string vip = hasVip(call) ? "VIP" : "";
  int64_t size = generalNumber("XpPoolSize" + vip), tick = generalNumber("XpPoolFillTime" + vip),
          ticks = tick > 0 ? (call.now - numberAt(pool, "time")) / tick : 0;
  add(pool["xp"], ticks * generalNumber("XpPoolFillXP" + vip));
  add(pool["time"], ticks * tick);
  if (pool["xp"] >= size) {
    pool["xp"] = size;
    pool["time"] = call.now;
  }
}

void levelClan(json& clan) {
  int64_t members = 0;
  for (const ClanLevelsRow& row : designTables().need<ClanLevels>().rows) {
    if (numberAt(clan, "xp") < row.Xp) break;
    clan["level"] = row.Level;
    if (row.RewardType == "members") members += row.RewardValue;
  }
  clan["maxMembers"] = members;
}

// ---- Prices

void pay(Call& call, const std::string& currency, int64_t amount) {
  json& balance = call.player["wallet"]["c"][currency];
  if (amount < 0 || amount > (balance.is_number() ? balance.get<int64_t>() : 0))
    throw Refusal{NOT_VALID, call.id + ": not enough " + currency};
  add(balance, -amount);
}

int64_t commandedAt(const Call& call) {
  constexpr int64_t CLOCKS_DIFFER = 60;  // seconds
  return numberAt(call.player.at("server"), "heard") - CLOCKS_DIFFER;
}
int64_t paidAt(const Call& call) {
  const json cost = json::parse(call.form("cost"), nullptr, false);
  if (numberAt(cost, "c") != int(Currency::RealMoney)) return 0;
  return numberAt(StoreServer::payment(call.database, call.form("purchaseReceipt"), call.now), "bought");
}
// Only the client knows when the store's sheet was opened. One that lies gains no more than by leaving the sheet open.
// A note that is older than a payment can take is of a sheet that was closed without paying.
int64_t begunAt(const Call& call) {
  constexpr int64_t LONGEST = 4 * DAY;  // a payment may take so long, if somebody else has to approve it
  const json cost = json::parse(call.form("cost"), nullptr, false), &sheets = call.player["server"]["sheets"];
  const int64_t paid = paidAt(call), opened = numberAt(sheets, textAt(cost, "/d").c_str());
  if (paid == 0) return call.now;
  return opened > paid - LONGEST ? std::min(opened, paid) : paid;
}
int64_t shownAt(const Call& call, int64_t told) { return std::min(told, begunAt(call)); }

// The store says what was paid for.
static void payMoney(Call& call, const std::string& product) {
  const std::string& receipt = call.form("purchaseReceipt");
  const json paid = StoreServer::payment(call.database, receipt, call.now);
  if (paid.empty()) throw Refusal{RECEIPT_MISSING, call.id + ": nobody paid for " + product};
  if (paid["product"] != product) throw Refusal{WRONG_PRODUCT, call.id + ": the receipt is of another product"};
  const std::string user = call.database.value("SELECT player FROM usedReceipts WHERE receipt = ?", {receipt});
  if (user == call.playerId && paid["type"] == "subscription") return;  // a renewal
  if (!user.empty()) throw Refusal{RECEIPT_USED, call.id + ": the receipt was used before"};
  call.database.run("INSERT INTO usedReceipts VALUES (?, ?, ?)", {receipt, call.playerId, call.id});
  if (paid["trial"] == true) return;

  json& shop = call.player["shop"];
  if (begunAt(call) < numberAt(shop, "fpr")) {  // fpr: until when a first payment brings a bonus
    shop["fpr"] = -1;
    call.reply["firstPurchaseBonus"] = true;
    sendMessage(call, call.playerId,
                {{"type", 0},
                 {"title", "ID_FirstPurchaseBonus"},
                 {"text", "ID_FirstPurchaseBonusText"},
                 {"expiration", call.now + 30 * DAY},
                 {"rewards", json::parse(textConstant("FirstPurchaseBonus"))}});
  }
  const double price = paid["price"];
  shop["spend"].push_back({{"when", call.now},
                           {"USD", price * liveContent("Store")["dollars"].get<double>()},
                           {"cISO", paid["currency"]},
                           {"cAmnt", price},
                           {"iap", product},
                           {"pack", call.form("purchasePackId")}});
  call.reply["spend"] = shop["spend"];
}

void countAd(Call& call) {
  countDeed(call, "Watch_Ad");
  if (playedBattles(call.player) >= generalNumber("FreeRewardUnlockBattles")) add(call.player["freeRewards"]["ads"], 1);
}

void payCost(Call& call) {
  json cost = json::parse(call.form("cost"), nullptr, false);
  if (cost.is_number_integer()) return pay(call, "Gold", cost);
  if (!cost.is_object()) throw Refusal{NOT_VALID, call.id + ": no price"};
  int64_t currency = numberAt(cost, "c");
  if (currency == int(Currency::RealMoney)) return payMoney(call, textAt(cost, "/d"));
  if (currency == int(Currency::WatchAd)) return countAd(call);
  if (currency == int(Currency::Free)) return;
  if (currency < 0 || currency >= int(Currency::EnumerateLimit))
    throw Refusal{NOT_VALID, call.id + ": an unknown currency"};
  pay(call, std::string(nameOf(static_cast<enum Currency>(currency))), numberAt(cost, "a"));
}

void payPrice(Call& call, const json& price) {
  json cost = json::parse(call.form("cost"), nullptr, false);
  if (numberAt(cost, "c") != numberAt(price, "c") || numberAt(cost, "a") != numberAt(price, "a") ||
      textAt(cost, "/d") != textAt(price, "/d"))
    throw Refusal{TOO_LATE, call.id + ": the price is " + price.dump() + ", not " + call.form("cost")};
  payCost(call);
}

void once(Call& call, const std::vector<const char*>& fields) {
  std::string what = call.id;
  for (const char* field : fields) what += "/" + call.form(field);
  json& done = call.player["server"]["granted"][what];
  if (!done.is_null()) throw Refusal{NOT_VALID, what + " was granted before"};
  done = call.now;
}

static json recordOrNull(Database& database, const std::string& playerId, int64_t now) {
  if (isNeighbour(playerId)) return neighbourRecord(database, playerId, now);
  json player = json::parse(database.value("SELECT record FROM players WHERE id = ?", {playerId}), nullptr, false);
  return player.is_object() ? player : json();
}
json recordOf(Database& database, const std::string& playerId, int64_t now) {
  json player = recordOrNull(database, playerId, now);
  if (player.is_null()) throw Refusal{NOT_VALID, "there is no player " + playerId};
  return player;
}
void keepRecord(Database& database, const std::string& playerId, const json& record) {
  if (isNeighbour(playerId)) return keepNeighbour(database, playerId, record);
  constexpr size_t LARGEST = 4 << 20;  // bytes; even after years of play, a record is a hundred times smaller
  const std::string text = record.dump();
  if (text.size() > LARGEST) throw Refusal{NOT_VALID, "more than a player's record takes"};
  database.run("UPDATE players SET record = ? WHERE id = ?", {text, playerId});
  keepRank(database, playerId, record);
}

std::vector<std::string> membersOf(Database& database, const std::string& clan) {
  std::vector<std::string> ids;
  for (auto& row : database.rows("SELECT id FROM players WHERE json_extract(record, '$.allianceId') = ?1 UNION ALL "
                                 "SELECT id FROM neighbours WHERE clan = ?1",
                                 {clan}))
    ids.push_back(row[0]);
  return ids;
}

// A player counts as in a battle from when he presses Play, but not for ever: if no battle begins, he has found no
// rivals; if it doesn't end, his connection broke.
static bool isInBattle(const json& player, int64_t now) {
  constexpr int64_t LONGEST_SEARCH = 120, LONGEST_BATTLE = 600;  // seconds
  const json& server = player.at("server");
  const bool hasBegun = server.contains("fight") && server["fight"].is_object();
  return now - numberAt(server, "battle") < (hasBegun ? LONGEST_BATTLE : LONGEST_SEARCH);
}

json cardOf(const Call& call, const std::string& playerId) {
  const json player = playerId == call.playerId ? call.player : recordOrNull(call.database, playerId, call.now);
  if (player.is_null()) return player;
  return {{"id", playerId},
          {"name", player["player"]["playerName"]},
          {"lvl", player["player"]["level"]},
          {"flag", player["player"]["flg"]},
          {"ico", player["icons"]["s"]},
          {"title", player["titles"]["s"]},
          {"trophies", trophiesOf(player)},
          {"rank", numberAt(player["trophies"], "rank")},
          {"lac", numberAt(player["server"], "seen")},
          {"bat", isInBattle(player, call.now)}};
}

json chatCardOf(const json& player) {
  const json& vip = player.at("vipData");
  const std::pair<const char*, int64_t> numbers[] = {
      {"level", numberAt(player["player"], "level")},
      {"flag", numberAt(player["player"], "flg")},
      {"ico", numberAt(player["icons"], "s")},
      {"title", numberAt(player["titles"], "s")},
      {"rank", numberAt(player["trophies"], "rank")},
      {"role", numberAt(player["alliancePlayerData"], "rank")},
      {"vip", vip.contains("subs") ? numberAt(vip["subs"], "expirationDate") : 0}};
  json card{{"name", player["player"]["playerName"]}};
  for (auto [name, value] : numbers) card[name] = std::to_string(value);
  return card;
}
