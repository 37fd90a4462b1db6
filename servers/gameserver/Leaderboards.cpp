#include "servers/gameserver/Leaderboards.h"

#include "game/requests/ChampionPlaces.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/Neighbours.h"

int64_t trophiesOf(const json& player) {
  int64_t sum = 0;
  for (const json& hero : player.at("trophies").at("trophies")) sum += numberAt(hero, "tr");
  return sum;
}

static const json& championRewards() { return liveContent("Season")["ranks"]["champ"]; }
static int placesOfChampions() { return championRewards().back()["l"]; }
static int64_t championRank() { return int64_t(liveContent("Season")["ranks"]["base"].size()); }

// Notes the player's rank in a table of its own, by which players are found without reading all records.
void keepRank(Database& database, const std::string& playerId, const json& player) {
  database.run("INSERT OR REPLACE INTO ranks VALUES (?, ?, ?, ?)",
               {std::to_string(numberAt(player["server"].value("turns", json()), "season")), playerId,
                std::to_string(numberAt(player["trophies"], "rank")), std::to_string(trophiesOf(player))});
}

static void setRank(json& trophies, int64_t rank) {
  if (rank > numberAt(trophies, "rank")) trophies["showRankUp"] = true;
  trophies["rank"] = rank;
  for (const char* best : {"bestRank", "rankAll"}) trophies[best] = std::max(rank, numberAt(trophies, best));
}

// A champion stays one until midnight, however many trophies he loses.
void rankAnew(json& player) {
  json& trophies = player["trophies"];
  const int64_t sum = trophiesOf(player);
  if (trophies["rank"] != championRank()) setRank(trophies, rankWith(sum));
  trophies["maxTrophyAll"] = std::max(sum, numberAt(trophies, "maxTrophyAll"));
}

// ---- Who has a rank

namespace {
struct Ranked {
  std::string playerId;
  int64_t trophies;
};
}  // namespace
using Board = std::vector<Ranked>;  // the best first

static Board boardOf(Database& database, int64_t rank, int64_t time) {
  constexpr const char* PLAYERS =
      "SELECT player, trophies FROM ranks JOIN players ON id = player WHERE season = ? AND rank = ?";
  Board board;
  for (const auto& row : database.rows(PLAYERS, {std::to_string(time / SEASON), std::to_string(rank)}))
    board.push_back({row[0], std::stoll(row[1])});
  for (const std::string& id : neighboursOfRank(rank)) board.push_back({id, trophiesOfNeighbour(id, time)});
  std::ranges::stable_sort(board, std::greater(), &Ranked::trophies);
  return board;
}

static json rowOf(const std::string& playerId, const json& player) {
  const json& heroes = player["heroes"]["heroes"];
  std::string best = textAt(player, "/heroes/selected");
  int64_t most = 0;
  for (const auto& [hero, trophies] : player["trophies"]["trophies"].items())
    if (numberAt(trophies, "tr") > most && heroes.contains(hero)) {
      best = hero;
      most = numberAt(trophies, "tr");
    }
  return {{"id", playerId},
          {"lvl", player["player"]["level"]},
          {"name", player["player"]["playerName"]},
          {"vip", player["vipData"].contains("subs") ? numberAt(player["vipData"]["subs"], "expirationDate") : 0},
          {"hid", best},
          {"sid", heroes.contains(best) ? numberAt(heroes[best], "selected") : 0},
          {"s", trophiesOf(player)},
          {"ic", player["icons"]["s"]},
          {"tit", player["titles"]["s"]},
          {"flg", player["player"]["flg"]}};
}

// The rows of a board, the best first. They are made once for all who look at the board within some seconds.
static json rowsOf(Database& database, int64_t rank, size_t most, int64_t now) {
  constexpr int64_t KEPT = 10;  // seconds; a day is a multiple of it, so no board is kept beyond the season's midnight
  const std::string key = std::to_string(rank), turn = std::to_string(now / KEPT);
  const std::string kept = database.value("SELECT rows FROM boards WHERE rank = ? AND turn = ?", {key, turn});
  if (!kept.empty()) return json::parse(kept);
  Board board = boardOf(database, rank, now);
  board.resize(std::min(board.size(), most));
  json rows = json::array();
  for (const Ranked& one : board) rows.push_back(rowOf(one.playerId, recordOf(database, one.playerId, now)));
  database.run("INSERT OR REPLACE INTO boards VALUES (?, ?, ?)", {key, turn, rows.dump()});
  return rows;
}

// The caller's own row shows his record as it is now, while the other rows may be some seconds old.
static void tellLeaderboard(Call& call) {
  constexpr size_t LONGEST = 100;
  const int64_t rank = call.number("rank");
  if (rank < 0 || rank > championRank()) throw Refusal{NOT_VALID, "there is no such rank"};
  const size_t most = rank == championRank() ? size_t(placesOfChampions()) : LONGEST;
  json items = json::array();
  for (json& row : rowsOf(call.database, rank, most + 1, call.now))
    if (row["id"] != call.playerId) items.push_back(std::move(row));
  if (call.player["trophies"]["rank"] == rank) {
    json own = rowOf(call.playerId, call.player);
    const auto isBehind = [&own](const json& row) { return row["s"] <= own["s"]; };
    items.insert(std::ranges::find_if(items, isBehind), std::move(own));
  }
  if (items.size() > most) items.erase(items.begin() + long(most), items.end());
  call.reply["leaderboard"]["items"] = std::move(items);
}

// ---- The season's midnights

static std::vector<int64_t> trophiesOf(const Board& board) {
  std::vector<int64_t> all;
  for (const Ranked& ranked : board) all.push_back(ranked.trophies);
  return all;
}
static int placeOf(const Board& board, const std::string& playerId) {  // from 0
  return int(std::ranges::find(board, playerId, &Ranked::playerId) - board.begin());
}

// Decides by the standings at the latest midnight whether the player becomes a champion, or stays one. If his season is
// over, the midnight at its end counts.
void passSeasonMidnight(Database& database, const std::string& playerId, json& player, int64_t now) {
  json &trophies = player["trophies"], &turns = player["server"]["turns"];
  if (!turns.contains("season")) return;  // he is new
  const int64_t season = turns["season"], midnight = std::min(now / DAY * DAY, (season + 1) * SEASON);
  if (numberAt(turns, "champions") == midnight || season * SEASON >= midnight) return;
  turns["champions"] = midnight;
  const int64_t rank = numberAt(trophies, "rank"), champion = championRank();
  if (rank >= champion - 1) {
    const int places = placesOfChampions();
    const Board champions = boardOf(database, champion, midnight - 1),
                challengers = boardOf(database, champion - 1, midnight - 1);
    const int rising = QV::Server::risingChallengers(trophiesOf(challengers), trophiesOf(champions), places);
    if (rank < champion && placeOf(challengers, playerId) < rising) setRank(trophies, champion);
    if (rank == champion && placeOf(champions, playerId) >= places - rising) setRank(trophies, champion - 1);
  }
  if (midnight < (season + 1) * SEASON) return;
  const int64_t own = trophiesOf(player);
  const Board board = boardOf(database, trophies["rank"], midnight - 1);
  trophies["lastPosition"] = 1 + std::ranges::count_if(board, [own](const Ranked& one) { return one.trophies > own; });
}

json seasonRewards(const json& trophies) {
  const json& base = liveContent("Season")["ranks"]["base"];
  const auto rank = size_t(numberAt(trophies, "rank"));
  if (rank < base.size()) return base[rank]["r"];
  for (const json& places : championRewards())
    if (numberAt(trophies, "lastPosition") <= places["l"]) return places["r"];
  return championRewards().back()["r"];
}

json takeRankReward(json& player) {
  json rewards = std::exchange(player["trophies"]["rankReward"], json::array());
  if (!rewards.empty()) addOnce(player["server"]["rewarded"], player["server"]["rewardOf"]);
  return rewards;
}
static void claimRank(Call& call) {
  const json rewards = takeRankReward(call.player);
  if (rewards.empty()) throw Refusal{NOT_VALID, "no reward of the last season is left"};
  grantAll(call, rewards);
}

static const Answers LEADERBOARD_ANSWERS{
    {"claimRank", claimRank},
    {"trophyLeaderboard", tellLeaderboard},
    {"rankUpShown", [](Call& call) { call.player["trophies"]["showRankUp"] = false; }},
};
