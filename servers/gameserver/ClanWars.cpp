#include "servers/gameserver/ClanWars.h"

#include <climits>

#include "framework/content/tables/ClanTables.h"
#include "framework/texts/NumberFormatting.h"
#include "game/requests/ClanWarZones.h"
#include "servers/gameserver/ClanRequests.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/LetterRequests.h"
#include "servers/gameserver/Neighbours.h"

using Corvane::Core::NumberFormatting, QV::Server::ClanWarZones;
using Division = std::vector<json>;  // the records of its clans, the best first

static int64_t warAt(int64_t now) { return now / DAY; }
static const std::vector<ClanWarSettingsRow>& divisions() { return designTables().need<ClanWarSettings>().rows; }
static int sizeOf(size_t division) { return divisions()[division].Size < 0 ? INT_MAX : divisions()[division].Size; }

bool warRests() { return liveContent("Clans")["warRests"]; }

// Whether the war with this number is running. The number may be tomorrow's: if the clock is set back to before
// midnight, a war that has begun goes on.
static bool isOfNow(int64_t war, int64_t now) { return war >= warAt(now) && war <= warAt(now) + 1; }

void renewWar(json& clan, int64_t now) {
  if (clan.contains("clanWarId") && isOfNow(numberAt(clan, "clanWarId"), now)) return;
  clan["clanWarId"] = warAt(now);
  clan["clanPoints"] = 0;
}

// What a player has done for the clan in that war, out of all his wars; null: nothing.
static json deedsInWar(const json& wars, const std::string& clan, int64_t war) {
  for (const json& each : wars)
    if (textAt(each, "/clan") == clan && numberAt(each, "clanWarId") == war) return each;
  return nullptr;
}
int64_t warPointsOf(const json& player, int64_t now) {
  const json wars = player.value("/clanWar/data"_json_pointer, json::array());
  return numberAt(deedsInWar(wars, textAt(player, "/allianceId"), warAt(now)), "clanPoints");
}

int64_t warCounted(int64_t now) {
  constexpr int64_t SOON = 5;  // seconds that the server has to count the points
  return (warAt(now) + 1) * DAY + SOON;
}
int64_t nextWarCheck(const Call& call) { return textAt(call.player, "/allianceId").empty() ? 0 : warCounted(call.now); }

static std::vector<Division> allClans(Call& call, int64_t war) {
  std::vector<Division> all(divisions().size());
  for (auto& row : call.database.rows("SELECT record FROM clans ORDER BY id")) {
    json clan = json::parse(row[0], nullptr, false);
    if (!clan.is_object()) continue;                                 // damaged
    if (numberAt(clan, "clanWarId") != war) clan["clanPoints"] = 0;  // nobody has played for the clan in this war
    const auto division = std::clamp<int64_t>(numberAt(clan, "division"), 1, int64_t(all.size()));
    all[size_t(division) - 1].push_back(std::move(clan));
  }
  for (Division& division : all)
    std::ranges::stable_sort(division, std::greater(), [](const json& clan) { return numberAt(clan, "clanPoints"); });
  return all;
}
static ClanWarZones::Points pointsOf(const Division& division) {
  ClanWarZones::Points points;
  for (const json& clan : division) points.push_back(numberAt(clan, "clanPoints"));
  return points;
}

// Whether a member has fought enough battles in the war for a share of the reward.
static bool hasEarnedShare(const json& deeds) {
  constexpr int LEAST = 3;  // battles; players read this number in the help for clan wars
  return !deeds.is_null() && deeds.value("battles", LEAST) >= LEAST;
}
// The players who get a share, by clans. All records are read once: if each clan read them anew, the server would
// answer nobody for ten seconds with 3,000 players.
using Fighters = std::map<std::string, std::vector<std::string>>;
static Fighters fightersIn(Database& database, int64_t war) {
  Fighters all;
  for (const Database::Row& row : database.rows(
           "SELECT id, json_extract(record, '$.allianceId') AS clan, json_extract(record, '$.clanWar.data') AS wars "
           "FROM players WHERE clan != '' AND wars IS NOT NULL"))
    if (hasEarnedShare(deedsInWar(json::parse(row[2]), row[1], war))) all[row[1]].push_back(row[0]);
  return all;
}
// Where a clan stood when its war ended.
struct Standing {
  size_t division;  // from 0
  int place;        // from 1
};
static void reward(Call& call, const json& clan, const Standing& last, const Fighters& fighters) {
  const int64_t former = int64_t(last.division) + 1, now = clan["division"];
  const char* text = now < former ? "ID_ClanWarLetterUp" : now > former ? "ID_ClanWarLetterDown" : "ID_ClanWarLetter";
  const json letter{{"type", 0},
                    {"title", "ID_ClanWarEnded"},
                    {"text", text},
                    {"data", json{std::to_string(last.place), NumberFormatting::FormatRoman(int(former))}.dump()},
                    {"rewards", json::parse(divisions()[last.division].Rewards)}};
  if (const auto own = fighters.find(clan["id"]); own != fighters.end())
    for (const std::string& player : own->second) sendMessage(call, player, letter);
}

static void move(Call& call, json& clan, size_t division, const Standing& last, const Fighters& fighters) {
  const int64_t former = numberAt(clan, "division");
  clan["division"] = division + 1;
  reward(call, clan, last, fighters);
  renewWar(clan, call.now);
  call.database.run("UPDATE clans SET record = ? WHERE id = ?", {clan.dump(), clan["id"]});
  if (clan["division"] != former) tellDivision(call, clan, former);
}

// The best clans of a division move up. If a division has too many clans then, its last ones move down.
static void endWar(Call& call, int64_t war) {
  const std::vector<Division> all = allClans(call, war);
  const auto isIdle = [](const Division& division) {
    return division.empty() || numberAt(division[0], "clanPoints") == 0;
  };
  // If wars rest and no clan has any points, there was no war to end.
  if (warRests() && std::ranges::all_of(all, isIdle)) return;
  const Fighters fighters = fightersIn(call.database, war);
  std::vector<Division> risen(all.size() + 1), fallen(all.size() + 1);  // the clans that move into each division
  std::map<std::string, Standing> last;                                 // by clans' ids
  for (size_t d = 0; d < all.size(); d++)
    for (size_t i = 0; i < all[d].size(); i++) last[all[d][i]["id"]] = {d, int(i) + 1};
  for (size_t d = 0; d < all.size(); d++) {
    Division stay = all[d];
    if (d > 0) {
      const ClanWarZones::Points above = pointsOf(all[d - 1]);
      const int up = ClanWarZones::of(pointsOf(all[d]), &above, nullptr, sizeOf(d), sizeOf(d - 1)).promoteCount;
      risen[d - 1].assign(stay.begin(), stay.begin() + up);
      stay.erase(stay.begin(), stay.begin() + up);
    }
    int incoming = int(fallen[d].size());
    if (d + 1 < all.size()) {
      const ClanWarZones::Points own = pointsOf(all[d]);
      incoming += ClanWarZones::of(pointsOf(all[d + 1]), &own, nullptr, sizeOf(d + 1), sizeOf(d)).promoteCount;
      const int room = sizeOf(d) == INT_MAX ? INT_MAX : std::max(sizeOf(d) - incoming, 0);
      while (int(stay.size()) > room) {
        fallen[d + 1].push_back(stay.back());
        stay.pop_back();
      }
    }
    for (json& clan : stay) move(call, clan, d, last[clan["id"]], fighters);
  }
  for (size_t d = 0; d < all.size(); d++)
    for (Division* moving : {&risen[d], &fallen[d]})
      for (json& clan : *moving) move(call, clan, d, last[clan["id"]], fighters);
}

// Ends the latest war, if its day is over. Any days since had no war, as nobody played on them.
void endWars(Call& call) {
  const int64_t present = warAt(call.now);
  const std::string known = call.database.value("SELECT MAX(day) FROM wars");
  if (!known.empty() && isOfNow(std::stoll(known), call.now)) return;
  const bool wasAhead = !known.empty() && std::stoll(known) > present;
  if (wasAhead) call.database.run("DELETE FROM neighbourTimes WHERE what = 'battles'");
  else letNeighboursPlay(call.database, call.now);  // up to the end of the old war, which `wars` still names
  call.database.run("DELETE FROM wars");
  call.database.run("INSERT INTO wars VALUES (CAST(? AS INTEGER))", {std::to_string(present)});
  if (!known.empty() && !wasAhead) endWar(call, std::stoll(known));
  letNeighboursPlay(call.database, call.now);
}

static void tellWarLeaderboard(Call& call) {
  endWars(call);
  const std::vector<Division> all = allClans(call, warAt(call.now));
  const int64_t division = call.number("division");
  if (division < 1 || division > int64_t(all.size())) throw Refusal{NOT_VALID, "there is no such division"};
  json clans = json::array(), sizes = json::array(), rewards = json::array();
  for (const json& clan : all[size_t(division) - 1])
    clans.push_back({{"itemId", clan["id"]},
                     {"name", clan["name"]},
                     {"ico", textAt(clan, "/ico")},
                     {"flag", numberAt(clan, "flag")},
                     {"level", numberAt(clan, "level")},
                     {"memberCount", numberAt(clan, "memberCount")},
                     {"maxMembers", numberAt(clan, "maxMembers")},
                     {"points", numberAt(clan, "clanPoints")}});
  for (const ClanWarSettingsRow& row : divisions()) {
    sizes.push_back(row.Size);
    rewards.push_back(json::parse(row.Rewards));
  }
  call.reply.update({{"clans", warRests() ? json::array() : clans},
                     {"endTime", (warAt(call.now) + 1) * DAY},
                     {"isMaintenance", warRests()},
                     {"definition", {{"sizes", sizes}, {"rewards", rewards}}}});
}

static const Answers CLAN_WAR_ANSWERS{
    {"clanwarldb", tellWarLeaderboard},
};
