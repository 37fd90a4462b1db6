/*
 * Plays a simulated player against the server's own request handlers, called directly. The
 * constructor creates him and takes him through the first requests; after that each call of live()
 * is one day of claiming, fighting and spending, which note() adds to the list of days. Nearly
 * everything he does goes through ask, which works on m_Record and puts it back when the request
 * is refused, so the other methods may simply try. m_Now is the clock that the handlers are given,
 * and m_Today collects the day's sums until note() moves them away.
 */
#include "playtests/economy/Saver.h"

#include "framework/content/tables/ProgressTables.h"
#include "servers/gameserver/Days.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/Leaderboards.h"
#include "servers/gameserver/LiveEvents.h"
#include "servers/gameserver/Neighbours.h"

static const std::string ID = "saver", FIRST_HERO = "Sarah";
// A whole multiple of SEASON, so that day 0 falls on the start of such a period, counted from time
// 0.
constexpr int64_t FIRST_DAY = 747 * SEASON;

Saver::Saver(Habits habits) : habits(std::move(habits)), m_Record(newPlayer(ID, FIRST_DAY)), m_Now(FIRST_DAY) {
  // It has to be this->habits, because the parameter of the same name has already been moved from.
  repeatDraws(this->habits.luck);  // seeds the server's random numbers, which decide what rewards contain
  // The id fills three columns. The row is there before the first request is asked.
  m_Server.database().run("INSERT INTO players VALUES (?1, ?1, ?1, ?2)", {ID, m_Record.dump()});
  settleNeighbours(m_Server.database());
  ask("getplayerdata");
  ask("pickHero", {{"heroId", FIRST_HERO}});
  ask("pickstartmode", {{"mode", "True"}});
  for (const char* battle : {"first", "second"})
    ask("battleresult", {{"battleId", battle}, {"analyticsName", "Tutorial"}, {"place", "1"}, {"heroId", FIRST_HERO}});
  // Taken after the first hero and the two tutorial battles, so that what they brought doesn't
  // count as news of the first day.
  m_Known = possessions();
}

bool Saver::ask(const std::string& request, const Form& form) {
  // A full copy serves twice: to undo a refused request, and to see afterwards which currencies
  // have grown.
  json before = m_Record;
  Call call{request, form, m_Server.database(), ID, m_Record, json::object(), m_Now, m_Pushes, m_Lines};
  const auto isDone = [&] {
    try {
      handlerOf(request)(call);
      return true;
    } catch (const Refusal&) {
    } catch (const json::exception&) {  // the request names something that doesn't exist
    }
    return false;
  };
  if (!isDone()) {
    m_Record = std::move(before);
    return false;
  }
  // Only growth counts as earned. Gold that goes from 500 to 520 adds 20; a request that takes 100
  // and gives 20 leaves less than before and adds nothing.
  for (const auto& [currency, amount] : m_Record["wallet"]["c"].items())
    if (const int64_t more = amount.get<int64_t>() - numberAt(before["wallet"]["c"], currency.c_str()); more > 0)
      m_Today.earned[currency] += more;
  if (request == "battleresult") countWaste(call.reply);
  return true;
}

void Saver::live() {
  constexpr int64_t MORNING = 8 * HOUR, WAKING = 14 * HOUR;
  constexpr int MOST_VISITS = 6;
  // Counted from 0. note() adds a day at the end of each call, also for days without play, so the
  // size is the date.
  const auto day = int64_t(days.size());
  m_Today = {};
  m_Now = FIRST_DAY + day * DAY + MORNING;
  // 4 battles make 2 visits, 12 make 6, and 1 battle still makes one. With 5 days a week, days 5
  // and 6 of every seven have no visit; their earnings stay empty, by which Goals knows them.
  const int visits = day % 7 < habits.daysAWeek ? std::clamp(habits.battles / 2, 1, MOST_VISITS) : 0;
  for (int visit = 0; visit < visits; visit++) {
    // Spreads the visits over the waking hours: six of them begin at 8:00 and then every 2 hours
    // and 20 minutes. The clock is set anew here, whatever time the battles of the last visit
    // took.
    m_Now = FIRST_DAY + day * DAY + MORNING + visit * WAKING / visits;
    if (visit == 0) ask("getplayerdata");
    if (visit == 0 && habits.trick == Trick::LivesOnHisClan) joinBestClan();
    takeAll();
    // Shares the battles out without losing any to rounding: 5 battles in 2 visits are numbers 0
    // and 1, then 2, 3 and 4.
    for (int i = habits.battles * visit / visits; i < habits.battles * (visit + 1) / visits; i++) {
      fight();
      takeAll();
    }
    spend();
  }
  // The requests change m_Record in memory; here the day's result goes into the database. note()
  // has to be last, as it empties m_Today.
  keepRecord(m_Server.database(), ID, m_Record);
  note();
}

// ---- Battles

// LONG: the seconds that a battle takes. SHORT: those of a battle that he loses at once. Both include the time in
// menus.
constexpr int64_t LONG = 200, SHORT = 70;
constexpr int DEFEAT = 8;  // his place in a battle that he loses

// How often he wins was measured with a player who reacts after a third of a second: he is among the best three of
// twelve in 67% of his battles against the weakest bots, and in 25% against the best. In a team he is one of five, so
// the strength of his rivals matters less.
void Saver::fight() {
  // The three best loved take turns, and every second battle is one in a team, so with three
  // heroes each plays both modes within six battles. He must have at least one hero, or the
  // remainder would be taken by 0.
  constexpr int FAVOURITES = 3;
  const std::vector<std::string> heroes = heroesByLove();
  const std::string& hero = heroes[size_t(m_Battles) % std::min<size_t>(heroes.size(), FAVOURITES)];
  const bool isInTeam = m_Battles % 2 == 1;
  const std::string mode = isInTeam ? "HeadHunter" : "Deathmatch";
  if (habits.trick == Trick::LivesOnHisClan) return loseAtOnce(hero, mode);
  if (habits.trick == Trick::LosesAtOnce) {
    // He gets the time of one normal battle and fills it with short defeats, each of which takes
    // SHORT off in loseAtOnce. From 0 saved seconds, 200 allow two and leave 60; the next 260
    // allow three and leave 50.
    for (m_SavedSeconds += LONG; m_SavedSeconds >= SHORT;) loseAtOnce(hero, mode);
    return;
  }
  if (habits.trick == Trick::LosesOnPurpose) {
    // The extra defeats cost time that he pays back by leaving out a battle. Three of them bring
    // the balance from 0 to -210; then this battle is skipped and the balance is -10.
    if (numberAt(m_Record["gameModes"][mode], "mmv") > 0) loseAtOnce(leastLoved(), mode);
    if (m_SavedSeconds <= -LONG) return void(m_SavedSeconds += LONG);
  }
  // The rating counts only up to 10, where the chances below reach their ends: winning falls from
  // 65% to 25% alone, and from 58% to 42% in a team.
  const double rivals = double(std::min<int64_t>(numberAt(m_Record["gameModes"][mode], "mmv"), 10));
  const double luck = std::uniform_real_distribution(0.0, 1.0)(m_Luck);
  const bool isWon = luck < (isInTeam ? 0.58 - 0.016 * rivals : 0.65 - 0.04 * rivals);
  // One draw decides both questions. Alone against the weakest, below 0.65 he wins, above 0.83 he
  // loses, and between them he comes fifth. A team has no middle: what isn't won is lost.
  const bool isLost = !isWon && (isInTeam || luck > 0.83 - 0.02 * rivals);
  const int eliminations = std::poisson_distribution(std::max(1.9 - 0.16 * rivals, 0.4))(m_Luck);
  const int place = isWon ? 1 : isLost ? DEFEAT : 5;
  if (habits.trick == Trick::PlaysOnTwoDevices) {
    // Both battles begin before either ends, and the clock moves only once, so two results are
    // reported for the time of one battle.
    const std::string first = std::to_string(m_Battles++), battles[] = {first, first + " elsewhere"};
    for (const std::string& battle : battles) begin(battle, hero, mode);
    m_Now += LONG;
    for (const std::string& battle : battles)
      end(battle, hero, mode, place, eliminations, deedsOf(eliminations, isWon));
    return;
  }
  m_Now += LONG;
  report(hero, mode, place, eliminations, deedsOf(eliminations, isWon));
}

void Saver::begin(const std::string& battle, const std::string& hero, const std::string& mode) {
  ask("changehero", {{"heroId", hero}});
  ask("beforebattle", {{"analyticsName", mode}});
  ask("battlestart", {{"battleId", battle}, {"gamemode", mode}, {"heroId", hero}});
}

void Saver::report(const std::string& hero, const std::string& mode, int place, int eliminations, const Form& form) {
  const std::string battle = std::to_string(m_Battles++);
  begin(battle, hero, mode);
  // The battle has begun for the server, but its result is never sent. This looks at place 8
  // alone, so the twelfth places of loseAtOnce are still reported.
  const bool isEnded = habits.trick == Trick::EndsBeforeDefeat && place == DEFEAT;
  if (!isEnded) end(battle, hero, mode, place, eliminations, form);
}

void Saver::end(const std::string& battle, const std::string& hero, const std::string& mode, int place,
                int eliminations, Form form) {
  // merge keeps the keys that the form already has, so these are only defaults: the 0 coins of
  // loseAtOnce win over the 10 here.
  form.merge(Form{{"battleId", battle},
                  {"analyticsName", mode},
                  {"heroId", hero},
                  {"place", std::to_string(place)},
                  {"eliminations", std::to_string(eliminations)},
                  {"coins", "10"},
                  {"battle_time", "150"},
                  {"eventMode", liveContent("Events")["EventMode"]["mode"]},
                  {"shTokens", "8"},
                  {"hotwTokens", m_Battles % 6 == 0 ? "4" : "0"}});  // hero bosses come in one battle of six
  ask("battleresult", form);
}

// ---- Battles lost on purpose

void Saver::loseAtOnce(const std::string& hero, const std::string& mode) {
  // Both clocks move: m_Now for the server, and m_SavedSeconds for fight(), whose loop ends only
  // through this subtraction.
  m_Now += SHORT;
  m_SavedSeconds -= SHORT;
  report(hero, mode, 12, 0, {{"coins", "0"}, {"battle_time", "20"}, {"shTokens", "0"}, {"hotwTokens", "0"}});
}

std::string Saver::leastLoved() const {
  const std::vector<std::string> heroes = heroesByLove();
  // Fewest trophies decide. Among equals the first is taken, which is the best loved, because the
  // list is in that order.
  return *std::ranges::min_element(heroes, {}, [this](const std::string& hero) {
    return numberAt(m_Record["trophies"]["trophies"].value(hero, json()), "tr");
  });
}

// He asks every clan for a place; if none has answered after an hour, he joins an open one.
void Saver::joinBestClan() {
  if (!textAt(m_Record, "/allianceId").empty()) return;
  m_Record["alliancePlayerData"]["isUnlockded"] = true;
  const auto clans =
      m_Server.database().rows("SELECT id FROM clans ORDER BY json_extract(record, '$.division'), rowid");
  for (const auto& clan : clans) ask("requestjoinclan", {{"clanid", clan[0]}});
  // passTime works on the database, not on m_Record. So the record is stored before it and read
  // back after it; otherwise the requests to join would be missing there, and an acceptance would
  // be missing here.
  keepRecord(m_Server.database(), ID, m_Record);
  // The lead is measured from the real clock, so that one is subtracted to put the server an hour
  // after m_Now.
  m_Server.ahead = m_Now + HOUR - std::time(nullptr);
  m_Server.passTime();
  m_Record = recordOf(m_Server.database(), ID, m_Now);
  // The condition is looked at again for each clan, so he stops asking as soon as one has taken
  // him.
  for (const auto& clan : clans)
    if (textAt(m_Record, "/allianceId").empty()) ask("joinClan", {{"clanid", clan[0]}});
}

// Adds up the rewards in his letters about ended clan wars, by their parameter. It reads only the
// letters, whether or not he has claimed anything.
std::map<std::string, int64_t> Saver::wages() {
  std::map<std::string, int64_t> sums;
  for (const auto& row : m_Server.database().rows("SELECT record FROM messages WHERE player = ?", {ID}))
    if (const json letter = json::parse(row[0]); textAt(letter, "/title") == "ID_ClanWarEnded")
      for (const json& reward : letter["rewards"]) sums[reward["param"]] += numberAt(reward, "amount");
  return sums;
}

// ---- What battles bring

void Saver::countWaste(const json& result) {
  int64_t earned = 0;
  for (const json& one : result["xpRewards"]) earned += numberAt(one, "xp");
  m_Today.experience += earned;
  // Experience that the pool didn't cover. Of 100 earned with 60 from the pool, 40 are counted
  // here.
  m_Today.emptied += earned - numberAt(result, "xpFromPool");
  for (const json& one : result["rewards"]) m_Today.fullSlots += textAt(one, "/addDetails") == "Clamped";
}

// How much a battle adds to an assignment of that kind, on average.
static double usual(const std::string& kind, int eliminations, bool isWon) {
  static const std::map<std::string, double> ALL{{"Play_Battle_Any", 1},
                                                 {"Play_Battle_Class", 0.4},
                                                 {"Use_Ability", 3},
                                                 {"Use_Gadget", 0.8},
                                                 {"Dash", 10},
                                                 {"Do_Jump", 1},
                                                 {"Run_Meters", 350},
                                                 {"Collect_Item", 0.7},
                                                 {"Kill_Zombie", 4},
                                                 {"Kill_Zombie_Mode", 4},
                                                 {"Kill_NPC", 1.5},
                                                 {"Take_Gadget_Class", 1},
                                                 {"Hero_Class_Damage", 1200},
                                                 {"Revive", 0.2},
                                                 {"Collect_Coin_Mode", 10}};
  // A won battle gives a mean of 1, any other 0.
  if (kind == "Place_Better" || kind == "Plunder_Less_Deaths") return isWon;
  // Depends on the battle itself: 3 eliminations give 3, or about 1 if only one class counts.
  // Kinds that are in no list give 0 and so never advance.
  if (kind.starts_with("Kill_Player")) return eliminations * (kind == "Kill_Player_Class" ? 0.33 : 1);
  const auto found = ALL.find(kind);
  return found == ALL.end() ? 0 : found->second;
}

Form Saver::deedsOf(int eliminations, bool isWon) {
  Form form;
  for (const auto& [code, group] : {std::pair("D", "daily"), std::pair("W", "weekly"), std::pair("M", "monthly")}) {
    const json& all = m_Record["assignments"][group]["a"];
    for (size_t i = 0; i < all.size(); i++)
      if (all[i].is_object()) {
        const double mean = usual(all[i]["id"], eliminations, isWon);
        // A Poisson distribution needs a mean above 0, so a kind that gains nothing is handled
        // apart.
        const int count = mean > 0 ? std::poisson_distribution(mean)(m_Luck) : 0;
        // The key is made of group and position, for example "Dassignment2gain". Positions without
        // an assignment are skipped but still counted, so the numbers match the server's list.
        form[code + ("assignment" + std::to_string(i)) + "gain"] = std::to_string(count);
      }
  }
  return form;
}

// ---- Rewards that he can claim

void Saver::takeAll() {
  takeProgress();
  takeTasks();
  takeGifts();
  tendCrates();
}

void Saver::takeProgress() {
  const auto& levels = designTables().need<PlayerLevels>().rows;
  const auto level = [this] { return numberAt(m_Record["player"], "level"); };
  // Level 1 is compared with row 0. The loop moves on only by what doLevelUp changes in the
  // record, so it relies on that request being granted whenever the condition holds.
  while (size_t(level()) <= levels.size() && numberAt(m_Record["player"], "levelXp") >= levels[size_t(level() - 1)].Xp)
    ask("doLevelUp", {{"level", std::to_string(level())}});
  const auto& road = designTables().need<TrophyRoad>().rows;
  // The claimed list holds a row's Number, while the request wants its index. The rows must be in
  // rising order of trophies, as the loop stops at the first one out of reach.
  for (size_t i = 0; i < road.size() && road[i].Trophies <= trophiesOf(m_Record); i++)
    if (!::has(m_Record["trophyRoad"]["cl"], road[i].Number)) ask("claimTrophyRoad", {{"level", std::to_string(i)}});
  if (!m_Record["trophies"]["rankReward"].empty()) ask("claimRank");
  if (numberAt(m_Record["trophies"], "crateTrophies") >= generalNumber("TrophyCrateRequiredTrophies"))
    ask("openTrophyCrate");

  const json& tiers = liveContent("Season")["pass"];
  for (int64_t tier = 1; tier <= numberAt(m_Record["seasonPass"], "tier"); tier++)
    if (!::has(m_Record["seasonPass"]["cr"], tier) && tiers[std::min(size_t(tier), tiers.size()) - 1].contains("r"))
      ask("claimSeasonPass", {{"tier", std::to_string(tier)}, {"legendary", "0"}});

  const json& nodes = liveContent("Season")["mastery"]["nodes"];
  // A copy, so the number of claims doesn't change while the nodes are tried. With one claim at
  // level 3, level 2 is passed over and every node of level 3 is asked for; ask takes care of the
  // refusals.
  const json mastery = m_Record["masteryPathData"]["data"];
  for (const auto& [hero, path] : mastery.items())
    for (size_t level = 2; level <= size_t(numberAt(path, "level")); level++)
      for (size_t node = 0; path["cl"].size() < level - 1 && node < nodes[level - 2].size(); node++)
        ask("claimMasteryPath",
            {{"heroId", hero}, {"level", std::to_string(level)}, {"nodeIndex", std::to_string(node)}});
}

void Saver::takeTasks() {
  for (const auto& [code, name] : {std::pair("D", "daily"), std::pair("W", "weekly"), std::pair("M", "monthly")}) {
    // Copied, so that the loop sees the tasks as they were before the first claim.
    const json group = m_Record["assignments"][name];
    for (size_t i = 0; i < size_t(numberAt(group, "lIndex")); i++)
      if (const json& one = group["a"][i]; one.is_object() && one["p"] >= one["t"])
        ask("claimassignments", {{"group", code}, {"aIndex", std::to_string(i)}});
    const json& goal = m_Record["assignments"][name]["goal"];
    for (size_t i = 0; i < goal["m"].size(); i++)
      if (goal["m"][i]["c"] == false && goal["p"] >= goal["m"][i]["t"])
        ask("claimassignmentmilestone", {{"group", code}, {"index", std::to_string(i)}});
  }
}

// The same code stands in the free price that takeGifts hands to buy, so the two have to agree.
static bool isFree(const json& price) { return price["c"] == 127; }

void Saver::takeGifts() {
  const json free{{"c", 127}, {"a", 0}};
  if (m_Record["freeRewards"]["tr"]["cl"] == 0) buy("claimfreetier", free, {{"slot", "0"}});
  if (!m_Record["shop"]["cr"]["use"].contains("CrateFree"))
    buy("purchaseCrate", free, {{"slot", "CrateFree"}, {"count", "1"}});
  const json deals = m_Record["shop"]["daily"]["dd"];
  for (size_t i = 0; i < deals.size(); i++)
    if (isFree(deals[i]["c"]) && deals[i]["p"] != 0) buy("purchaseDeal", free, {{"slot", std::to_string(i)}});

  // A copy, to which the calendar of the weekly hero event can be added without touching the
  // record. One loop then serves both sorts.
  json calendars = m_Record["calendars"]["data"];
  if (const json& week = m_Record["eventsData"]["hotw"]; week.contains("cal")) calendars[week["id"]]["c"] = week["cal"];
  for (const auto& [id, calendar] : calendars.items()) {
    const json& running = calendar["c"];
    // The number of claimed days is also the index of the next one: after 3 claims, slot 3 is due.
    // At most one day of each calendar is claimed per call, and only when its time has come.
    const auto next = size_t(numberAt(running, "cl"));
    if (next < running["t"].size() && isFree(running["t"][next]["c"]) && running["t"][next]["t"] <= m_Now)
      buy("claimcalendar", free, {{"calendarid", id}, {"slot", std::to_string(next)}});
  }

  if (!hasEvents(m_Record)) return;
  struct Ladder {
    const char *event, *state, *points, *claimed, *request;
  };
  for (const Ladder& ladder :
       {Ladder{"TugOfWar", "tow", "p", "cl", "claimTow"}, Ladder{"HeroOfTheWeek", "hotw", "pt", "ncl", "claimHotw"}}) {
    const json tiers = eventRules(ladder.event, m_Now)["t"], state = m_Record["eventsData"][ladder.state];
    // Each tier's points are a step on top of the ones before. With 25 points and steps of 10, the
    // rest is 15, 5 and -5, so the first two tiers are reached.
    int64_t points = numberAt(state, ladder.points);
    for (size_t i = 0; i < tiers.size() && (points -= numberAt(tiers[i], "p")) >= 0; i++)
      if (!::has(state[ladder.claimed], i)) ask(ladder.request, {{"level", std::to_string(i)}});
  }
  const json& slots = m_Record["modeSlots"]["es"]["s"];
  if (std::ranges::none_of(slots, [](const json& slot) { return slot["fs"] == SLOT_NOT_FILLED; }))
    ask("claimeventmoderewards");
}

void Saver::tendCrates() {
  // The copy still shows crates that are opened below as ready, so the second loop doesn't take
  // their slots for waiting ones.
  const json slots = m_Record["crates"]["slots"];
  bool isBusy = false;
  for (size_t i = 0; i < slots.size(); i++) {
    const int64_t ready = numberAt(slots[i], "o");
    if (textAt(slots[i], "/c").empty() || ready <= 0) continue;
    if (ready > m_Now) isBusy = true;
    else ask("openCrate", {{"crateIndex", std::to_string(i)}});
  }
  // Starts one waiting crate if none is being unlocked. A granted request sets isBusy and ends the
  // loop; after a refusal the next slot is tried.
  for (size_t i = 0; i < slots.size() && !isBusy; i++)
    isBusy = !textAt(slots[i], "/c").empty() && numberAt(slots[i], "o") <= 0 &&
             ask("startUnlockingCrate", {{"crateIndex", std::to_string(i)}});
}

// ---- What he has reached

std::vector<std::string> Saver::heroesByLove() const {
  std::vector<std::pair<int64_t, std::string>> all;
  // Negative, so that the plain sort puts the best first. Level 3 with 20 cards is -300020 and
  // comes before level 2 with 90 cards, -200090. The level decides as long as a hero has fewer
  // than 100000 cards; equal heroes are ordered by id.
  for (const auto& [id, hero] : m_Record["heroes"]["heroes"].items())
    if (numberAt(hero, "l") > 0) all.emplace_back(-numberAt(hero, "l") * 100000 - numberAt(hero, "c"), id);
  std::ranges::sort(all);
  std::vector<std::string> ids;
  for (auto& [love, id] : all) ids.push_back(std::move(id));
  return ids;
}

// Turns all that can be news into text, with its kind in front so that equal ids of different
// kinds stay apart. Levels are part of the text, so a risen hero is news just like a new one.
std::set<std::string> Saver::possessions() const {
  std::set<std::string> all;
  const auto addAll = [&all](const std::string& kind, const json& list) {
    for (const json& one : list) all.insert(kind + " " + (one.is_string() ? one.get<std::string>() : one.dump()));
  };
  for (const auto& [id, hero] : m_Record["heroes"]["heroes"].items()) {
    if (numberAt(hero, "l") == 0) continue;
    all.insert("hero " + id);
    all.insert("level of " + id + std::to_string(numberAt(hero, "l")));  // each level opens new perks
    addAll("weapon of " + id, hero["weapons"]["own"]);
    for (const auto& [skin, state] : hero["skns"].items()) all.insert("look " + id + skin);
  }
  addAll("mode", m_Record["modeSlots"]["own"]);
  addAll("trail", m_Record["customizations"]["ownedTrails"]);
  addAll("pod", m_Record["customizations"]["ownedDropPads"]);
  addAll("icon", m_Record["icons"]["o"]);
  addAll("title", m_Record["titles"]["o"]);
  for (const auto& [hero, boosters] : m_Record["heroBoosters"]["own"].items())
    for (const auto& [id, tier] : boosters.items()) all.insert("booster " + id + tier.dump());
  // Only whether he has a piece of that quality matters; a second one like it is no news.
  for (const auto& [id, counts] : m_Record["attachments"]["items"].items())
    for (size_t quality = 0; quality < counts.size(); quality++)
      if (counts[quality] > 0) all.insert("gear " + id + std::to_string(quality));
  // Every rank up to the present one is listed, so rising by two ranks in a day gives two pieces
  // of news.
  for (int64_t rank = 0; rank <= numberAt(m_Record["trophies"], "rank"); rank++)
    all.insert("rank " + std::to_string(rank));
  return all;
}

// Completes m_Today from the record and moves it into the list. The sums below are added to what
// is there, so they rely on live() having emptied it in the morning.
void Saver::note() {
  SavedDay& day = m_Today;
  day.level = numberAt(m_Record["player"], "level");
  day.rank = numberAt(m_Record["trophies"], "rank");
  day.trophies = trophiesOf(m_Record);
  const auto last = int64_t(designTables().need<HeroLevels>().rows.size());
  for (const auto& [id, hero] : m_Record["heroes"]["heroes"].items()) {
    const int64_t level = numberAt(hero, "l");
    day.heroes += level > 0;
    day.heroLevels += level;
    day.bestHero = std::max(day.bestHero, level);
    if (level == last) day.uselessCards += numberAt(hero, "c");
  }
  for (const json& slot : m_Record["attachments"]["slots"]) {
    day.gearLevels += numberAt(slot, "level");
    day.blueprints += numberAt(slot, "blueprints");
  }
  day.purse = m_Record["wallet"]["c"].get<std::map<std::string, int64_t>>();
  std::set<std::string> now = possessions();
  // Needs both sides sorted, which sets are, and has to come before the merge, or nothing would be
  // new.
  std::ranges::set_difference(now, m_Known, std::back_inserter(day.news));
  // Known things are never removed, so something that he loses and gets back isn't news again.
  m_Known.merge(now);
  days.push_back(std::move(day));
}
