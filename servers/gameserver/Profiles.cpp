// What others may know of a player. A hero is shown even if a damaged record lacks some of his fields.
#include "servers/gameserver/ClanRequests.h"
#include "servers/gameserver/ClanWars.h"
#include "servers/gameserver/Neighbours.h"
#include "servers/gameserver/Social.h"

static json gearOn(const json& player, const std::string& hero) {
  json worn = json::array();
  for (const json& slot : player.at("attachments").at("slots"))
    worn.push_back(slot.value("equipped", json::object()).value(hero, json()));
  return worn;
}

static json boostersOf(const json& player, const std::string& hero) {
  const json& all = player.at("heroBoosters");
  json equipped = json::array();
  if (!all["equip"].contains(hero)) return equipped;
  for (const json& id : all["equip"][hero])
    equipped.push_back(id.is_string()
                           ? json{{"id", id}, {"tier", numberAt(all["own"][hero], id.get<std::string>().c_str())}}
                           : json());
  return equipped;
}

static json heroesOf(const json& player) {
  json heroes = json::object();
  for (const auto& [id, hero] : player.at("heroes").at("heroes").items()) {
    if (numberAt(hero, "l") < 1) continue;
    const json trophies = player.at("trophies").at("trophies").value(id, json::object());
    heroes[id] = {{"heroLevel", hero["l"]},
                  {"trophiesAllTime", numberAt(trophies, "at")},
                  {"trophiesSeason", numberAt(trophies, "tr")},
                  {"skin", numberAt(hero, "selected")},
                  {"selectedTrail", textAt(hero, "/trail")},
                  {"selectedDropPod", textAt(hero, "/dpad")},
                  {"selectedBoosters", boostersOf(player, id)},
                  {"selectedWeapon", textAt(hero, "/weapons/slct")},
                  {"weaponBattles", hero.value("/weapons/bat"_json_pointer, json::object())},
                  {"equippedAttachments", gearOn(player, id)}};
  }
  return heroes;
}

json profileOf(Call& call, const std::string& id) {
  const json player = recordOf(call, id), card = cardOf(call, id), statistics = player["battleAnalytics"],
             none = json::object();
  const int64_t points =
      isNeighbour(id) ? clanPointsOf(id, call.now / DAY * DAY, call.now) : warPointsOf(player, call.now);
  json slotLevels = json::array();
  for (const json& slot : player["attachments"]["slots"]) slotLevels.push_back(numberAt(slot, "level"));
  return {{"playerId", id},
          {"playerName", card["name"]},
          {"playerLevel", card["lvl"]},
          {"ico", card["ico"]},
          {"title", card["title"]},
          {"flag", card["flag"]},
          {"vipExpire", player["vipData"].contains("subs") ? numberAt(player["vipData"]["subs"], "expirationDate") : 0},
          {"selectedHero", player["heroes"]["selected"]},
          {"rankSeason", player["trophies"]["rank"]},
          {"rankAllTime", player["trophies"]["rankAll"]},
          {"battleDataAllTime", statistics.value("bda", none)},
          {"battleDataSeason", statistics.value("bds", none)},
          {"gameTime", statistics["gt"]},
          {"gameModesData", statistics["gameModeAnalyticsMap"]},
          {"winStreak", statistics["ws"]},
          {"heroes", heroesOf(player)},
          {"attachmentSlotLevels", slotLevels},
          {"clanRole", numberAt(player["alliancePlayerData"], "rank")},
          {"clanPoints", warRests() ? 0 : points},
          {"lastActiveTime", card["lac"]}};
}

static void tellProfile(Call& call) {
  const std::string id = presentIdOf(call.form("playerId"));
  call.reply["profile"] = profileOf(call, id);
  const json clan = clanRecord(call, textAt(recordOf(call, id), "/allianceId"));
  if (!clan.is_null()) call.reply["clan"] = clan;
}

static const Answers PROFILE_ANSWERS{
    {"playerprofile", tellProfile},
};
