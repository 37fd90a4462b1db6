// Battles: what each pays, and what else it changes.
#include "framework/content/tables/ConstantTables.h"
#include "framework/content/tables/ModeResults.h"
#include "framework/content/tables/ProgressTables.h"
#include "servers/gameserver/Assignments.h"
#include "servers/gameserver/ClanRequests.h"
#include "servers/gameserver/ClanWars.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/Leaderboards.h"
#include "servers/gameserver/LiveEvents.h"
#include "servers/gameserver/Social.h"

// ---- Won, drawn or lost

constexpr int WON = 1, DRAWN = 0, LOST = -1;
constexpr char TUTORIAL[] = "Tutorial", SURVIVAL[] = "survival";  // in survival, a player fights a horde of bots
static bool movesTrophies(const Call& call) {                     // whether the battle counts for trophies and streaks
  return call.form("analyticsName") != TUTORIAL && call.form("analyticsName") != SURVIVAL;
}

// The row of the mode that was played. Several rows may have the same name before a "#": the client's "rewardConfig"
// tells which of them it was. Without a "rewardConfig", the first one counts.
static const GameModesRow& playedMode(const Call& call) {
  const GameModesRow* first = nullptr;
  for (const GameModesRow& row : designTables().need<GameModes>().rows) {
    if (row.Name.substr(0, row.Name.find('#')) != call.form("analyticsName")) continue;
    if (!call.has("rewardConfig") || row.RewardSheet == call.form("rewardConfig")) return row;
    if (!first) first = &row;
  }
  if (first) return *first;
  // For a mode without a row, such as survival: place 1 is a victory, 2 a defeat.
  static const GameModesRow WON_OR_LOST = [] {
    GameModesRow row;
    row.Teams = 2;
    row.WinLosePlace = {1, 2};
    return row;
  }();
  return WON_OR_LOST;
}

// The rules for what a battle pays. A mode may have a sheet of its own, with the values that differ.
static json paidIn(const Call& call) {
  json rules = liveContent("Battle");
  const std::string& sheet = playedMode(call).RewardSheet;
  if (rules["sheets"].contains(sheet)) rules.merge_patch(json(rules["sheets"][sheet]));
  return rules;
}

static int resultOf(const Call& call) {
  const GameMatchResult result = resultOfPlace(playedMode(call), call.number("place"));
  return result == GameMatchResult::Win ? WON : result == GameMatchResult::Draw ? DRAWN : LOST;
}

static int64_t trophiesAtStake(const Call& call) {
  return numberAt(call.player.at("trophies")["trophies"].value(call.form("heroId"), json()), "tr");
}

std::vector<int64_t> rivalsOf(const json& player) {
  const json modes = player.value("gameModes", json::object());
  std::vector<int64_t> rivals;
  for (const auto& [name, mode] : modes.items())
    if (name != SURVIVAL) rivals.push_back(numberAt(mode, "mmv"));
  return rivals;
}

// In a mode that the player never played, rivals are somewhat easier than those he is used to.
static int64_t firstDifficulty(const json& player) {
  int64_t sum = 0, count = 0;
  for (const int64_t rivals : rivalsOf(player)) {
    sum += rivals;
    count += rivals > 0;
  }
  return count ? sum * 4 / (5 * count) : 0;
}

static json& modeData(Call& call) {
  json& mode = call.player["gameModes"][call.form("analyticsName")];
  if (mode.is_null()) mode = {{"mmv", firstDifficulty(call.player)}, {"rh", json::array()}};
  return mode;
}

// After a victory the player meets stronger rivals, after a defeat weaker ones. A defeat with a hero who has no
// trophies costs nothing, so it makes rivals weaker only until the next victory: else players would lose with one hero
// to win more easily with another.
static json countForMatchmaking(Call& call, int result) {
  json &mode = modeData(call), &spared = call.player["server"]["spared"][call.form("analyticsName")];
  if (spared.is_null()) spared = 0;
  const int64_t former = numberAt(mode, "mmv"), back = result == WON ? std::exchange(spared, 0).get<int64_t>() : 0,
                next = std::clamp<int64_t>(former + back + result, 0, 100);
  mode["mmv"] = next;
  if (result == LOST && movesTrophies(call) && trophiesAtStake(call) == 0) add(spared, former - next);
  mode["rh"].push_back(result);
  if (mode["rh"].size() > 10) mode["rh"].erase(0);
  return mode;
}

// ---- Trophies

// A defeat costs no more trophies than the hero has; with VIP, the first few defeats of a day cost none.
static json countTrophies(Call& call, int64_t change, int64_t streak) {
  json &all = call.player["trophies"], &hero = all["trophies"][call.form("heroId")];
  int64_t last = numberAt(hero, "tr"), computed = std::max(change, -last), added = computed;
  if (computed < 0 && hasVip(call) && numberAt(all, "vipProt") < generalNumber("TrophyProtectionVip")) {
    add(all["vipProt"], 1);
    added = 0;
  }
  const int64_t every = generalNumber("WinStreakTrophyEvery"),
                ofStreak = change < 0 || every <= 0 ? 0 : std::min(streak / every, generalNumber("WinStreakTrophyMax"));
  int64_t gained = added + ofStreak, rankBefore = numberAt(all, "rank");
  hero["tr"] = last + gained;
  add(hero["at"], gained);
  if (gained > 0) {
    int64_t crates = generalNumber("TrophyCrateMaxPerDay") - numberAt(all, "crateClaimed");
    add(all["overall"], gained);
    all["crateTrophies"] = std::min(numberAt(all, "crateTrophies") + gained,
                                    std::max<int64_t>(crates, 0) * generalNumber("TrophyCrateRequiredTrophies"));
  }
  if (gained < 0) call.player["server"]["lost"] = {{"hero", call.form("heroId")}, {"trophies", -gained}};
  rankAnew(call.player);
  return {{"tLast", last},       {"tAdded", added},     {"tComputed", computed},
          {"rNew", all["rank"]}, {"rLast", rankBefore}, {"wst", ofStreak}};
}

// ---- Events and statistics

static void fillEventSlot(Call& call, int result) {
  const json& rules = liveContent("Events")["EventMode"];
  json& event = call.player["modeSlots"]["es"];
  if (rules["mode"] != call.form("eventMode") || numberAt(event, "ct") > call.now) return;
  for (size_t i = 0; i < event["s"].size(); i++) {
    json& slot = event["s"][i];
    if (slot["fs"] != SLOT_NOT_FILLED) continue;
    slot["fs"] = result;
    if (result != WON) slot["r"] = rules["lost"];
    call.reply["eventModeReward"] = {{"i", i}, {"r", slot}};
    return;
  }
}

// Counts what the player did in this battle, such as uses of his ability: in total, and for this season.
static void countUsage(Call& call, int64_t eliminations, int64_t coins) {
  constexpr int64_t MOST = 10000;
  const std::pair<const char*, int64_t> counts[] = {{"a", call.counted("stat_ability", MOST)},
                                                    {"g", call.counted("stat_gadget", MOST)},
                                                    {"d", call.counted("stat_dash", MOST)},
                                                    {"kn", call.counted("stat_kn", MOST)},
                                                    {"kh", eliminations},
                                                    {"c", coins}};
  for (const char* period : {"bda", "bds"})
    for (auto [what, count] : counts) add(call.player["battleAnalytics"][period][what], count);
}

static void countForStatistics(Call& call, bool isWon) {
  json& statistics = call.player["battleAnalytics"];
  json& mode = statistics["gameModeAnalyticsMap"][call.form("analyticsName")];
  for (const char* count : {"played", "sp"}) add(mode[count], 1);
  for (const char* count : {"wins", "sw"}) add(mode[count], isWon);
  const int64_t place = call.number("place");
  add(mode["resultSum"], place < 0 ? lastPlace(playedMode(call)) : place);
  statistics["lastBattleId"] = call.form("battleId");
  for (int i = 1; call.has("killedBy" + std::to_string(i)); i++) {
    json killer = json::parse(call.form("killedBy" + std::to_string(i)));
    add(statistics["killedBy"][textAt(killer, "/id")], numberAt(killer, "v"));
  }
  for (const char* period : {"ba", "bs"}) add(statistics["gt"][period], call.counted("battle_time", DAY));
  countMenuTime(call);
}

static void countForHero(Call& call) {
  json& hero = heroOf(call);
  add(hero["lvlBatt"], 1);
  json& weapon = hero["weapons"]["bat"][textAt(hero, "/weapons/slct")];
  for (const char* period : {"bt", "bs"}) add(weapon[period], 1);
}

// ---- The result

// Experience comes out of a pool, which fills by itself. A new player's first battles don't need the pool. If he has an
// experience doubler, he gets twice what came out of the pool.
static int64_t takeExperience(Call& call, int64_t earned) {
  json& pool = call.player["xpPool"];
  if (playedBattles(call.player) > generalNumber("BattlesToUnlockXpPool")) {
    earned = std::min(earned, numberAt(pool, "xp"));
    add(pool["xp"], -earned);
    pool["ust"] = pool["xp"] == 0;
  }
  bool isDoubled = earned > 0 && numberAt(pool, "dbl") > 0;
  if (isDoubled) add(pool["dbl"], -1);
  call.reply.update({{"xpFromPool", earned}, {"doubledXp", isDoubled ? earned : 0}});
  return isDoubled ? 2 * earned : earned;
}

// The value for the player's rank, from a constant that lists one for each rank.
static int64_t byRank(const Call& call, const char* constant) {
  const json values = json::parse(textConstant(constant));
  return values.at(std::min(call.player.at("trophies")["rank"].get<size_t>(), values.size() - 1));
}

namespace {
// What brings experience besides the player's place.
struct Deeds {
  int64_t eliminations, assists, coins;
  explicit Deeds(const Call& call)
      : eliminations(call.counted("eliminations", 100)),
        assists(call.counted("assists", 100)),
        coins(call.counted("coins", 1000)) {}
};
}  // namespace

static void rewardBattle(Call& call, bool hasWon, bool isTutorial, const Deeds& deeds) {
  // In survival, bots on the player's side may beat the horde while he does nothing. If he has eliminated nobody
  // himself (`stat_kn`), the victory is paid like a defeat.
  const bool isWon = hasWon && (call.form("analyticsName") != SURVIVAL || call.counted("stat_kn", 1) > 0);
  const json rules = paidIn(call), &share = rules[isWon ? "winner" : "others"];
  json pass{{"before", passState(call.player)}, {"lastLevel", liveContent("Season")["pass"].size()}};
  json experience = json::array();
  int64_t earned = 0;
  auto earn = [&](const char* what, double xp, int64_t value) {
    experience.push_back({{"id", what}, {"xp", int64_t(xp)}, {"v", value}});
    earned += int64_t(xp);
  };
  earn("Position", share["xp"], call.number("place"));
  // A battle for coins may have no other players, so its end screen shows no lines for 0 eliminations or assists.
  const bool isForCoins = playedMode(call).BaseMode == "Plunder";
  if (call.form("analyticsName") != SURVIVAL) {  // survival has no other players
    if (deeds.eliminations > 0 || !isForCoins)
      earn("Kill", rules["xpPerElimination"].get<double>() * double(deeds.eliminations), deeds.eliminations);
    if (deeds.assists > 0 || !isForCoins)
      earn("Assist", rules["xpPerAssist"].get<double>() * double(deeds.assists), deeds.assists);
  }
  if (deeds.coins > 0)  // most modes have no coins
    earn("Coin", rules["xpPerCoin"].get<double>() * double(deeds.coins), deeds.coins);
  int64_t bucks = byRank(call, "TrophyRoadBucksForBattle");
  constexpr int64_t SHORT = 60;  // seconds; a defeat after less time pays less: else losing at once would pay best
  if (!isWon) bucks = bucks * call.counted("battle_time", SHORT) / SHORT;
  // The reply names the bonus for VIP in any case; only players with VIP get it.
  auto ofVip = int64_t(float(bucks) * rowOf<DecimalNumbers>("DecimalNumbers", "BucksFromBattlesVipBonus").Value);
  call.reply.update({{"xpRewards", experience}, {"battleBucks", {{"baseBucks", bucks}, {"vipBucks", ofVip}}}});
  // In survival, gold is only for victories: else standing still would pay.
  if (isWon || call.form("analyticsName") != SURVIVAL) grant(call, gold(share["gold"]));
  grant(call, reward(RewardType::Currency, bucks + (hasVip(call) ? ofVip : 0), "Bucks"));
  grant(call, reward(RewardType::PlayerExperience, takeExperience(call, earned)));
  grant(call, reward(RewardType::SeasonPassExperience, share["passXp"]));
  grant(call, reward(RewardType::CrateToken, (isTutorial ? rules["tutorial"] : share)["tokens"]));
  grant(call, reward(RewardType::PiggyPoints, rules["piggyPoints"]));
  pass["after"] = passState(call.player);
  call.reply["seasonPass"] = pass;
}

// Mastery rises by the same experience that the end screen shows as the battle's total.
static void rewardMastery(Call& call) {
  const std::string& hero = call.form("heroId");
  json mastery{{"before", masteryState(call.player, hero)},
               {"lastLevel", liveContent("Season")["mastery"]["lxp"].size() + 1}};
  int64_t gained = numberAt(call.reply, "xpFromPool") + numberAt(call.reply, "doubledXp");
  if (call.reply.contains("hotwBattleData")) gained += numberAt(call.reply["hotwBattleData"], "xp");
  grant(call, reward(RewardType::MasteryPathExperience, gained, hero));
  mastery["after"] = masteryState(call.player, hero);
  call.reply["masteryPath"] = mastery;
}

// Adds the battle's points to what the player has won in this war. If he changes clans, each clan has its own count.
static void countForWar(Call& call, const json& clan, int64_t points) {
  json& wars = call.player["clanWar"]["data"];
  std::erase_if(wars.get_ref<json::array_t&>(),
                [&](const json& war) { return numberAt(war, "clanWarId") != clan["clanWarId"]; });
  const auto isOwn = [&](const json& war) { return clan["id"] == textAt(war, "/clan"); };
  if (std::ranges::none_of(wars, isOwn))
    wars.push_back(
        json::object({{"clan", clan["id"]}, {"clanPoints", 0}, {"battles", 0}, {"clanWarId", clan["clanWarId"]}}));
  json& own = *std::ranges::find_if(wars, isOwn);
  add(own["clanPoints"], points);
  if (own.contains("battles")) add(own["battles"], 1);  // a record of an older version has no such count
  call.reply["clanWar"] = call.player["clanWar"];
}

// The clan's level rises by its members' battles, which also bring the members credits for the clan's shop.
static void rewardClan(Call& call) {
  json clan = clanRecord(call, textAt(call.player, "/allianceId"));
  if (clan.is_null()) return;
  const int64_t points = byRank(call, "TrophyRoadCPForBattle"), forWar = warRests() ? 0 : points, level = clan["level"];
  add(clan["xp"], points);
  add(clan["clanPoints"], forWar);
  levelClan(clan);
  if (clan["level"] > level) tellLevel(call, clan);
  call.database.run("UPDATE clans SET record = ? WHERE id = ?", {clan.dump(), clan["id"]});
  if (!warRests()) countForWar(call, clan, points);
  grant(call, reward(RewardType::Currency, points, "ClanCredits"));
  call.reply.update({{"clanPoints", forWar}, {"clanData", clan}});
}

// Notes a battle that still ran when the next began: of two devices that play with one account at once, only the one
// whose battle began last is paid.
void noteInterrupted(Call& call) {
  constexpr size_t MOST = 5;
  json &server = call.player["server"], &interrupted = server["interrupted"];
  const int64_t began = numberAt(server, "battle");
  if (began == 0 || !server["fight"].is_object()) return;
  interrupted.push_back({{"battle", server["fight"]["battleId"]}, {"after", call.now - began}});
  if (interrupted.size() > MOST) interrupted.erase(0);
}
static bool wasInterrupted(const Call& call, const std::string& battle) {
  return std::ranges::any_of(call.player["server"]["interrupted"],
                             [&](const json& one) { return one["battle"] == battle; });
}
static void requireTimeFor(const Call& call, const std::string& battle) {
  constexpr int64_t CLOCKS_DIFFER = 30;  // seconds
  for (const json& one : call.player["server"]["interrupted"])
    if (one["battle"] == battle && call.counted("battle_time", DAY) > numberAt(one, "after") + CLOCKS_DIFFER)
      throw Refusal{TOO_LATE, "the player began another battle before this one had ended"};
}

// With the last of his first battles, the player has seen the mode that he chose to begin with. His client marks it,
// too, without a request (ModeSlotsManager::RevealAfterFtueBattleFinished).
static void revealFirstMode(Call& call) {
  json& modes = call.player["modeSlots"];
  const bool isAgainstPlayers = textAt(modes, "/sm") == "pvp";
  const auto first = namesIn(textConstant(isAgainstPlayers ? "FTUEBattlesPvP" : "FTUEBattlesPvE"));
  if (playedBattles(call.player) != int64_t(first.size())) return;
  const std::string slot = std::to_string(isAgainstPlayers ? ModeSlots::AGAINST_PLAYERS : ModeSlots::AGAINST_THE_GAME);
  const json shown = modeSlotsOf(call.now)["c"];
  if (shown.contains(slot)) modes["rvl"][slot] = numberAt(shown[slot], "exp") + 1;
}

// If the first reply got lost, the client reports the battle again, and gets the stored reply.
static void battleResult(Call& call) {
  const std::string& battle = call.form("battleId");
  json& server = call.player["server"];
  // The battle that runs now is new even if its id has a stored reply: clients choose the ids, and may repeat one.
  const bool isNew = !server["battle"].is_null() && textAt(server, "/fight/battleId") == battle;
  std::string known =
      call.database.value("SELECT reply FROM battles WHERE player = ? AND battle = ?", {call.playerId, battle});
  if (!known.empty() && !isNew) {
    call.reply = json::parse(known);
    return;
  }
  if (!isNew) requireTimeFor(call, battle);
  int result = resultOf(call);
  bool hasWon = result == WON, isTutorial = call.form("analyticsName") == TUTORIAL;
  Deeds deeds(call);
  json& streak = call.player["battleAnalytics"]["ws"];
  const bool isAtStake = movesTrophies(call);
  int64_t before = numberAt(streak, "c"), after = before;
  if (isAtStake)
    after = streakAfter(playedMode(call), call.number("place"),
                        call.has("inTeamPos") ? call.number("inTeamPos") : INT32_MAX, before);
  streak["c"] = after;
  for (const char* period : {"b", "s"}) streak[period] = std::max(after, numberAt(streak, period));

  fillXpPool(call);  // also finds out whether he has VIP, which counts below
  rewardBattle(call, hasWon, isTutorial, deeds);
  rewardClan(call);
  countBattleForEvents(call);
  rewardMastery(call);
  fillEventSlot(call, result);
  countForStatistics(call, hasWon);
  if (!isTutorial) beginMoneyEvent(call);
  countBattleForAssignments(call);
  countDeed(call, "Gain_Xp_Hero", numberAt(call.reply, "xpFromPool") + numberAt(call.reply, "doubledXp"),
            call.form("heroId"));
  if (!isTutorial) {
    const json trophies = paidIn(call);
    int64_t change = result == DRAWN ? 0 : trophies[hasWon ? "winner" : "others"]["trophies"].get<int64_t>();
    revealFirstMode(call);
    countForHero(call);
    countUsage(call, deeds.eliminations, deeds.coins);
    call.reply["gameModeData"] = countForMatchmaking(call, result);
    if (isAtStake) call.reply["trophyAndRank"] = countTrophies(call, change, after);
  }
  // A late report of an interrupted battle keeps server["battle"], which may belong to the player's next battle.
  if (isNew || !wasInterrupted(call, battle)) server["battle"] = nullptr;
  call.reply.update({{"winLoseCode", result},
                     {"oldWinStreak", before},
                     {"newWinStreak", after},
                     {"haveVIP", hasVip(call)},
                     {"xpPool", call.player["xpPool"]},
                     {"clanPlayerData", call.player["alliancePlayerData"]}});
  call.database.run("INSERT OR REPLACE INTO battles VALUES (?, ?, ?)", {call.playerId, battle, call.reply.dump()});
  call.database.run(
      "DELETE FROM battles WHERE player = ? AND rowid NOT IN "
      "(SELECT rowid FROM battles WHERE player = ? ORDER BY rowid DESC LIMIT 100)",
      {call.playerId, call.playerId});
}

// The player's last battle is over, but no result was reported. If he gave up though he could have returned, he has
// lost: else it would pay to quit before a defeat. A lost connection or an empty battery is forgiven a few times a day;
// after that, it counts as a defeat, too. The battle brings him nothing in any case. Returns whether it has cost him
// anything.
static bool endUntold(Call& call, bool hasGivenUp) {
  json &server = call.player["server"], &fight = server["fight"];
  const bool wasFighting = !server["battle"].is_null() && fight.is_object();
  noteInterrupted(call);
  server["battle"] = nullptr;
  if (!wasFighting) return false;
  const Form defeat = fight.get<Form>();
  Call lost{call.id,        defeat,   call.database, call.playerId, call.player,
            json::object(), call.now, call.pushes,   call.lines};
  if (!movesTrophies(lost)) return false;
  if (hasGivenUp) {  // only then does his client count the battle in its statistics, too
    countForStatistics(lost, false);
    countForHero(lost);
  } else {
    add(server["untold"], 1);
    if (server["untold"] <= liveContent("Battle")["forgivenADay"]) return false;
  }
  call.player["battleAnalytics"]["ws"]["c"] = 0;
  countForMatchmaking(lost, LOST);
  countTrophies(lost, paidIn(lost)["others"]["trophies"], 0);
  return true;
}

// Tells how strong the player's gear is: the client gives bots gear of the same strength.
static void beforeBattle(Call& call) {
  countMenuTime(call);
  call.reply["lostLast"] = endUntold(call, false);
  int64_t level = 0, quality = 0;
  for (const json& slot : call.player["attachments"]["slots"]) {
    level += numberAt(slot, "level");
    const std::string hero = textAt(call.player, "/heroes/selected");
    if (slot["equipped"].contains(hero)) quality += std::max<int64_t>(numberAt(slot["equipped"][hero], "quality"), 0);
  }
  call.player["server"].update({{"battle", call.now}, {"fight", nullptr}});
  call.reply.update({{"gameMode", modeData(call)}, {"attachments", {{"lvl", level}, {"q", quality}}}});
}

// The next battle crate comes after some battles; the one that was offered may still be opened.
static void postponeBattleCrate(Call& call) {
  json& crate = call.player["battleCrate"];
  if (playedBattles(call.player) >= numberAt(crate, "next")) call.player["server"]["battleCrateOffered"] = true;
  call.player["battleCrate"]["next"] = playedBattles(call.player) + generalNumber("BattleCrateMatches");
}

// Bucks for an ad at the end of a battle.
static void giveBucks(Call& call) {
  json& today = call.player["battleCrate"]["buckShow"];
  if (today >= generalNumber("BattleBucksAdDayLimit")) throw Refusal{NOT_VALID, "no more of this today"};
  add(today, 1);
  countAd(call);
  grant(call, reward(RewardType::Currency, generalNumber("BattleBucksAdAmount"), "Bucks"));
}

static const Answers BATTLE_ANSWERS{
    {"beforebattle", beforeBattle},
    {"battlestart",
     [](Call& call) {
       requireHero(call);
       if (textAt(call.player, "/server/fight/battleId") != call.form("battleId")) noteInterrupted(call);
       call.player["server"]["fight"] = {{"battleId", call.form("battleId")},
                                         {"analyticsName", call.form("gamemode")},
                                         {"heroId", call.form("heroId")},
                                         {"place", "-1"}};
     }},
    {"battleresult", battleResult},
    {"failBattle", [](Call& call) { endUntold(call, call.form("givenUp") == "1"); }},
    {"getBattleBucks", giveBucks},
    {"battlecrateshown", postponeBattleCrate},
    {"battleadshown",
     [](Call& call) {
       call.player["adsData"]["battleInterstitialData"].update(
           {{"nextShowTime", call.number("nextTime")}, {"lastShowedBattleCount", call.number("playedBattles")}});
     }},
};
