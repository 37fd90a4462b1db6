#include "servers/gameserver/Neighbours.h"

#include <fstream>
#include <numeric>
#include <unordered_map>

#include "framework/content/tables/ClanTables.h"
#include "framework/content/tables/CosmeticTables.h"
#include "framework/content/tables/GearTables.h"
#include "framework/content/tables/ModeTables.h"
#include "framework/content/tables/ProgressTables.h"
#include "servers/gameserver/ClanRequests.h"
#include "servers/gameserver/ClanWars.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/Dice.h"
#include "servers/gameserver/Leaderboards.h"

static constexpr int ALONE = 200;  // neighbours without a clan, who may join clans of players
static constexpr int RANKS = 14;   // ranks of a season, with that of the champions

static const json& clans() { return liveContent("Clans")["clans"]; }

static int population() {
  static const int ALL = std::accumulate(clans().begin(), clans().end(), ALONE,
                                         [](int sum, const json& clan) { return sum + clan["members"].get<int>(); });
  return ALL;
}

// The id of a neighbour, a simulated player. It looks like a real player's id, because players see it in profiles.
static std::string idOf(int number) {
  Dice dice{number, 'P'};
  std::string id(12, '0');
  for (char& digit : id) digit = "0123456789abcdef"[dice.below(16)];
  return id;
}
static int numberOf(const std::string& id) {  // -1: no neighbour has this id
  static const std::unordered_map<std::string, int> ALL = [] {
    std::unordered_map<std::string, int> all;
    for (int number = 0; number < population(); number++) all.emplace(idOf(number), number);
    return all;
  }();
  const auto found = ALL.find(id);
  return found == ALL.end() ? -1 : found->second;
}

bool isNeighbour(const std::string& playerId) { return numberOf(playerId) >= 0; }

std::string presentIdOf(const std::string& playerId) {
  static const std::string FORMER = "neighbour-";
  return playerId.starts_with(FORMER) ? idOf(std::atoi(playerId.c_str() + FORMER.size())) : playerId;
}

// The clan in which a neighbour settles; the neighbours with the highest numbers have none.
static const json* homeOf(int number) {
  for (const json& clan : clans())
    if ((number -= clan["members"].get<int>()) < 0) return &clan;
  return nullptr;
}

// ---- How good he is, and when he plays

// How good a neighbour is, from 0 to below 1. Members of clans are numbered from the best clan to the weakest, so a low
// number means a good player. Neighbours without a clan are of any strength.
static double strengthOf(int number) {
  const int members = population() - ALONE;
  if (number >= members) return double(number - members) / ALONE;
  double strength = 1 - (number + 0.5) / members + (Dice{number, 'S'}.share() - 0.5) / 4;
  if (strength < 0) return -strength;
  return strength < 1 ? strength : 1.999999 - strength;
}
static int rankOf(int number) { return int(strengthOf(number) * RANKS); }

std::vector<std::string> neighboursOfRank(int64_t rank) {
  std::vector<std::string> ids;
  for (int number = 0; number < population(); number++)
    if (rankOf(number) == rank) ids.push_back(idOf(number));
  return ids;
}

// How many battles he fights in that hour. Most are in his evening, which is at a different hour for each neighbour.
static int battlesIn(int number, int64_t hour) {
  constexpr int EVENING = 5;  // hours
  const int64_t hourOfEvening = (hour + Dice{number, 'E'}.below(24)) % 24;
  Dice dice{number, 'B', hour};
  return dice.share() < (hourOfEvening < EVENING ? 0.75 : 0.08) ? 1 + int(dice.below(3)) : 0;
}

int64_t clanPointsOf(const std::string& neighbour, int64_t from, int64_t until) {
  static const json BY_RANK = json::parse(textConstant("TrophyRoadCPForBattle"));
  const int number = numberOf(neighbour);
  int64_t battles = 0;
  for (int64_t hour = from / HOUR; hour < until / HOUR; hour++) battles += battlesIn(number, hour);
  return battles * BY_RANK.at(size_t(rankOf(number))).get<int64_t>();
}

// Shows when he was last seen, and whether he is in a battle.
static void showPresence(json& player, int number, int64_t lastDeed, int64_t now) {
  int64_t hour = now / HOUR;
  for (int hours = 0; hours < 48 && battlesIn(number, hour) == 0; hours++) hour--;
  const int64_t end = (hour + 1) * HOUR - Dice{number, hour}.below(HOUR / 2);
  player["server"]["seen"] = std::max(std::min(now - Dice{number, now / 60}.below(60), end), std::min(lastDeed, now));
  if (hour == now / HOUR && Dice{number, now / 180}.below(2) == 0)
    player["server"].update({{"battle", now / 180 * 180}, {"fight", json::object()}});
}

// ---- His record

static std::string nameOf(int number) {
  constexpr size_t LONGEST = 12;
  static const std::vector<std::string> WORDS = [] {
    std::ifstream file("content/Definitions/BotNames.txt");
    std::vector<std::string> words(std::istream_iterator<std::string>(file), {});
    std::erase_if(words, [](const std::string& word) { return word.size() > LONGEST; });
    return words;
  }();
  const json& forms = liveContent("Clans")["names"];
  const std::string& word = WORDS.at(size_t(number) * 37 % WORDS.size());
  Dice dice{number, 'N'};
  std::string name;
  for (char letter : forms[size_t(dice.below(int64_t(forms.size())))].get<std::string>())
    if (letter == '%') name += word;
    else name += letter == '#' ? char('0' + dice.below(10)) : letter;
  return name.size() <= LONGEST ? name : word;
}

// Many members of a clan have the clan's flag.
static int64_t flagOf(int number) {
  const json* home = homeOf(number);
  Dice dice{number, 'F'};
  if (home && dice.below(2) == 0) return (*home)["flag"];
  const auto& all = designTables().need<Flags>().rows;
  return all[size_t(dice.below(int64_t(all.size())))].ID;
}

// A picture or title for a neighbour; he seldom has a rare one.
template <class Table, class Row> static int64_t someOf(int32_t Row::*id, Dice& dice) {
  std::vector<int64_t> ids;
  for (const Row& row : designTables().need<Table>().rows)
    if (!row.Hidden) ids.insert(ids.end(), size_t(row.Chance), row.*id);
  return ids.at(size_t(dice.below(int64_t(ids.size()))));
}

static int64_t trophiesOf(int number, int64_t now) {
  const json& limits = liveContent("Season")["ranks"]["base"];
  auto limit = [&](int rank) {
    double last = limits.back()["l"];
    return size_t(rank) < limits.size() ? limits[size_t(rank)]["l"].get<double>()
                                        : last * (size_t(rank) == limits.size() ? 1.25 : 2.2);
  };
  const int rank = rankOf(number);
  const double place = 0.84 * Dice{number, 'T', now / SEASON}.share(),
               risen = 0.15 * double(now % SEASON / HOUR * HOUR) / SEASON;  // trophies rise during the season
  return int64_t(limit(rank) + (limit(rank + 1) - limit(rank)) * (place + risen));
}

int64_t trophiesOfNeighbour(const std::string& playerId, int64_t now) { return trophiesOf(numberOf(playerId), now); }

static json wornBy(const std::string& hero, size_t slot, double strength, Dice& dice) {
  std::vector<std::string> fitting;
  for (const waDefinitionRow& row : designTables().need<waDefinition>().rows)
    if (size_t(row.Slot) == slot) fitting.push_back(row.Key);
  return {{hero, {{"id", fitting.at(size_t(dice.below(int64_t(fitting.size()))))}, {"quality", int(strength * 7)}}}};
}

// The better he is, the more heroes he has, and the higher their levels are. The first hero in the list is the one whom
// he has selected.
static void giveHeroes(json& player, int number, int64_t trophies, int64_t battles) {
  const double strength = strengthOf(number);
  std::vector<const HeroesRow*> all;
  for (const HeroesRow& row : heroTable().rows)
    if (row.Used) all.push_back(&row);
  Dice dice{number, 'H'};
  for (size_t i = all.size(); i > 1; i--) std::swap(all[i - 1], all[size_t(dice.below(int64_t(i)))]);
  all.resize(3 + size_t(strength * double(all.size() - 3)));

  json &heroes = player["heroes"], &ofHeroes = player["trophies"]["trophies"];
  heroes = {{"heroes", json::object()}, {"selected", all[0]->Id}};
  for (const HeroesRow* row : all) {
    const bool isLast = row == all.back();
    const int64_t share = isLast ? trophies : trophies * 2 / 5, fought = isLast ? battles : battles * 2 / 5;
    trophies -= share;
    battles -= fought;
    json& hero = heroes["heroes"][row->Id] = newHero(*row, 1 + int(strength * double(6 + dice.below(5))));
    const std::string skin = std::to_string(dice.below(3));
    if (strength > 0.3 && designTables().need<Skins>().GetRow(row->Id + "." + skin)) {
      hero["skns"][skin]["unlck"] = true;
      hero["selected"] = std::stoi(skin);
    }
    hero["weapons"]["bat"] = {{row->StartWeapon, {{"bt", fought}, {"bs", fought / 4}}}};
    ofHeroes[row->Id] = {{"tr", share}, {"at", share * 2}};
  }
  for (size_t slot = 0; slot < player["attachments"]["slots"].size(); slot++)
    player["attachments"]["slots"][slot].update(
        {{"level", 1 + int(strength * 15)}, {"equipped", wornBy(all[0]->Id, slot, strength, dice)}});
}

static void giveStatistics(json& player, int number, int64_t battles) {
  Dice dice{number, 'W'};
  const double won = 0.35 + 0.3 * strengthOf(number);
  json& all = player["battleAnalytics"];
  int64_t left = battles;
  for (const char* mode : {"Deathmatch", "HeadHunter", "Plunder", "Teambattle"}) {
    const int64_t played = left / 2;
    left -= played;
    all["gameModeAnalyticsMap"][mode] = {{"played", played},
                                         {"wins", int64_t(double(played) * won)},
                                         {"resultSum", played * 3},
                                         {"sp", played / 4},
                                         {"sw", int64_t(double(played / 4) * won)}};
  }
  for (auto [period, part] : {std::pair("bda", 1), std::pair("bds", 4)})
    for (auto [what, each] : {std::pair("a", 5), std::pair("g", 3), std::pair("d", 9), std::pair("kn", 4),
                              std::pair("kh", 3), std::pair("c", 20)})
      all[period][what] = battles / part * each + dice.below(each);
  all["gt"] = {{"ba", battles * 170}, {"ma", battles * 90}, {"bs", battles * 42}, {"ms", battles * 22}};
  const int64_t streak = 2 + int64_t(strengthOf(number) * 12);
  all["ws"] = {{"c", dice.below(4)}, {"b", streak + dice.below(5)}, {"s", streak}};
}

json neighbourRecord(Database& database, const std::string& playerId, int64_t now) {
  const int number = numberOf(playerId);
  const double strength = strengthOf(number);
  const int64_t trophies = trophiesOf(number, now), battles = 30 + trophies / 3 + int64_t(strength * 2000);
  json player = newPlayer(playerId, now);
  Dice dice{number, 'I'};
  const auto levels = double(designTables().need<PlayerLevels>().rows.size());
  player["player"].update(
      {{"playerName", nameOf(number)}, {"level", 2 + int(strength * (levels - 2))}, {"flg", flagOf(number)}});
  player["icons"]["s"] = someOf<Icons>(&IconsRow::IconID, dice);
  player["titles"]["s"] = someOf<Titles>(&TitlesRow::TitleID, dice);
  const int rank = rankOf(number);
  player["trophies"].update({{"rank", rank}, {"rankAll", rank}, {"bestRank", rank}, {"overall", trophies * 2}});
  giveHeroes(player, number, trophies, battles);
  giveStatistics(player, number, battles);

  const auto rows = database.rows(
      "SELECT clan, rank, IFNULL(time, 0) FROM neighbours LEFT JOIN neighbourTimes ON what = id WHERE id = ?",
      {playerId});
  showPresence(player, number, rows.empty() ? 0 : std::stoll(rows[0][2]), now);
  const std::string clan = rows.empty() ? "" : rows[0][0];
  player["allianceId"] = clan;
  player["alliancePlayerData"] = {{"isUnlockded", true}, {"rank", rows.empty() ? 0 : std::stoi(rows[0][1])}};
  return player;
}

void keepNeighbour(Database& database, const std::string& playerId, const json& record) {
  database.run(
      "UPDATE neighbours SET clan = ?, rank = ? WHERE id = ?",
      {textAt(record, "/allianceId"), std::to_string(numberAt(record["alliancePlayerData"], "rank")), playerId});
}

// ---- Their clans

// The division of the clan that has this place among all clans. The best clans are in the first division, as many as it
// holds.
static int divisionOf(int64_t place) {
  const auto& divisions = designTables().need<ClanWarSettings>().rows;
  for (const ClanWarSettingsRow& division : divisions)
    if (division.Size < 0 || (place -= division.Size) < 0) return division.Level;
  return divisions.back().Level;
}

static int clanRankOf(int64_t place) {
  constexpr int LEADER = 3, DEPUTIES = 2, OFFICERS = 2;
  return place == 0 ? LEADER : place <= DEPUTIES ? 2 : place <= DEPUTIES + OFFICERS ? 1 : 0;
}

// Gives neighbours of an older file their present ids: a player's friends, clan and chats go on with the same people.
static void renameNeighbours(Database& database) {
  const auto all = database.rows("SELECT id FROM neighbours WHERE id LIKE 'neighbour-%'");
  if (all.empty()) return;
  database.run("CREATE TEMP TABLE renamed (former TEXT PRIMARY KEY, present TEXT)");
  for (const Database::Row& row : all) database.run("INSERT INTO renamed VALUES (?, ?)", {row[0], presentIdOf(row[0])});
  const std::string present = "(SELECT present FROM renamed WHERE former = ",
                    isKnown = " IN (SELECT former FROM renamed)";
  constexpr const char* PLACES[][2] = {
      {"neighbours", "id"},     {"neighbourDeeds", "neighbour"}, {"neighbourTimes", "what"},
      {"friends", "player"},    {"friends", "friend"},           {"friendAsks", "player"},
      {"friendAsks", "sender"}, {"joinRequests", "sender"},      {"messages", "player"}};
  for (const auto& [table, column] : PLACES) {
    const std::string id = column;
    database.run(
        ("UPDATE " + std::string(table) + " SET " + id + " = " + present + id + ") WHERE " + id + isKnown).c_str());
  }
  for (const std::string place : {"'$.a'", "'$.d.u2id'"}) {  // the line's author, and the player whom it is about
    const std::string id = "CASE WHEN json_valid(text) THEN json_extract(text, " + place + ") END";
    database.run(
        ("UPDATE chat SET text = json_set(text, " + place + ", " + present + id + ")) WHERE " + id + isKnown).c_str());
  }
  database.run("DROP TABLE renamed");
}

void settleNeighbours(Database& database) {
  if (!database.value("SELECT id FROM neighbours LIMIT 1").empty()) return renameNeighbours(database);
  int number = 0;
  auto settle = [&](const std::string& clan, int rank) {
    database.run("INSERT INTO neighbours VALUES (?, ?, ?)", {idOf(number++), clan, std::to_string(rank)});
  };
  for (size_t place = 0; place < clans().size(); place++) {
    json clan = clans()[place];
    const int members = clan["members"];
    clan.erase("members");
    clan.update({{"id", "neighbours-" + std::to_string(place)},
                 {"memberCount", members},
                 {"division", divisionOf(int64_t(place))},
                 {"recruitMessageChanges", 1},
                 {"clanPoints", 0}});
    levelClan(clan);
    database.run("INSERT INTO clans VALUES (?, ?)", {clan["id"], clan.dump()});
    for (int member = 0; member < members; member++) settle(clan["id"], clanRankOf(member));
  }
  while (number < population()) settle("", 0);
}

// Neighbours don't play for the next war before the last one has been ended, so that each war counts only the battles
// of its own day.
void letNeighboursPlay(Database& database, int64_t now) {
  const std::string war = database.value("SELECT MAX(day) FROM wars");
  if (!war.empty()) now = std::min<int64_t>(now, (std::stoll(war) + 1) * DAY);
  const std::string former = database.value("SELECT time FROM neighbourTimes WHERE what = 'battles'");
  const int64_t from = former.empty() ? now / DAY * DAY : std::max<int64_t>(std::stoll(former), now - 30 * DAY);
  if (now / HOUR <= from / HOUR) return;
  const int64_t warBegan = (now - 1) / DAY * DAY;
  struct Gained {
    int64_t experience = 0, points = 0;
  };
  std::map<std::string, Gained> byClan;
  for (auto& row : database.rows("SELECT id, clan FROM neighbours WHERE clan != ''")) {
    byClan[row[1]].experience += clanPointsOf(row[0], from, now);
    if (!warRests()) byClan[row[1]].points += clanPointsOf(row[0], std::max(from, warBegan), now);
  }
  for (const auto& [id, gained] : byClan) {
    json clan = json::parse(database.value("SELECT record FROM clans WHERE id = ?", {id}), nullptr, false);
    if (!clan.is_object()) continue;
    renewWar(clan, now - 1);
    add(clan["xp"], gained.experience);
    add(clan["clanPoints"], gained.points);
    levelClan(clan);
    database.run("UPDATE clans SET record = ? WHERE id = ?", {clan.dump(), id});
  }
  database.run("INSERT OR REPLACE INTO neighbourTimes VALUES ('battles', ?)", {std::to_string(now / HOUR * HOUR)});
}
