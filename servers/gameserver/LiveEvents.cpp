#include "servers/gameserver/LiveEvents.h"

#include "servers/gameserver/Days.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/LetterRequests.h"

namespace {
struct Event {
  const char *name, *state, *points, *claimed;
};
}  // namespace
static const Event TUG_OF_WAR{"TugOfWar", "tow", "p", "cl"}, HERO_OF_THE_WEEK{"HeroOfTheWeek", "hotw", "pt", "ncl"},
    SCAVENGER_HUNT{"ScavengerHunt", "sch", "", ""}, ALL[] = {TUG_OF_WAR, HERO_OF_THE_WEEK, SCAVENGER_HUNT};

bool hasEvents(const json& player) { return has(player["modeSlots"]["own"], "GroupEvents"); }
static bool isRunning(const char* event, int64_t now) { return now >= eventTurn(event, now).start; }

// ---- What battles bring

static const json& eventsOf(const char* name) { return liveContent("Events")[name]; }

namespace {
// What a player did in a battle, as far as events count it.
struct BattleDeeds {
  std::map<std::string, int64_t> kills;  // by kind: "Player", "Zombie-Green", "Mercenary-Sniper"
  int64_t coins, experience;
  std::string hero, look;  // "Zoe", "Zoe.1"

  explicit BattleDeeds(const Call& call)
      : coins(call.counted("coins", 1000)),
        experience(numberAt(call.reply, "xpFromPool")),
        hero(call.form("heroId")),
        look(hero + "." + std::to_string(numberAt(call.player["heroes"]["heroes"][hero], "selected"))) {
    constexpr int64_t MOST = 200;  // kills of one kind in one battle
    const json told = call.has("killStats") ? json::parse(call.form("killStats"), nullptr, false) : json();
    for (const auto& [kind, count] : told.items())
      if (count.is_number_integer()) kills[kind] = std::clamp<int64_t>(count, 0, MOST);
    kills["Player"] = call.counted("eliminations", 100);
  }
  int64_t killed(const std::string& kinds) const {
    int64_t sum = 0;
    for (const auto& [kind, count] : kills)
      if (kind.starts_with(kinds)) sum += count;
    return sum;
  }
};
}  // namespace

static int64_t timesOf(const json& rule, const BattleDeeds& deeds) {
  enum { NOTHING, KILL, KILL_ZOMBIE_AS, KILL_MERCENARY_AS, KILL_PLAYER_AS, COLLECT, COLLECT_AS, GAIN_EXPERIENCE };
  const std::string what = rule["rd"];
  const bool isWorn = what == deeds.look;
  switch (rule["rt"].get<int>()) {
    case KILL: return deeds.killed(what);
    case KILL_ZOMBIE_AS: return isWorn ? deeds.killed("Zombie-") : 0;
    case KILL_MERCENARY_AS: return isWorn ? deeds.killed("Mercenary-") : 0;
    case KILL_PLAYER_AS: return isWorn ? deeds.killed("Player") : 0;
    case COLLECT: return deeds.coins;
    case COLLECT_AS: return isWorn ? deeds.coins : 0;
    case GAIN_EXPERIENCE:
      return isWorn || what == deeds.hero ? deeds.experience / std::max<int64_t>(numberAt(rule, "rp"), 1) : 0;
    default: return 0;
  }
}
static int64_t pointsFor(const Event& event, const BattleDeeds& deeds, int64_t now) {
  int64_t points = 0;
  const json rules = eventRules(event.name, now)["r"];
  for (const json& rule : rules) points += timesOf(rule, deeds) * numberAt(rule, "points");
  return points;
}

static int64_t toldAt(Call& call, const Event& event) {
  const json &time = call.player["time"], &refreshed = call.player["server"]["refreshed"];
  return std::max({numberAt(time, "install"), numberAt(time, "timestamp"), numberAt(refreshed, event.name)});
}
// Refuses the request if the event's next turn has begun since the client last loaded the event: the player must get
// only what his window showed.
static void requireShown(Call& call, const Event& event) {
  if (eventTurn(event.name, toldAt(call, event)).number != eventTurn(event.name, call.now).number)
    throw Refusal{TOO_LATE, "the event is another one by now"};
}

static json& stateOf(Call& call, const Event& event) {
  renewEvent(call.player, event.name, call.now);
  return call.player["eventsData"][event.state];
}

namespace {
// `collected`: how many of the event's tokens the player picked up in a battle. `gained`: how many his wallet gets for
// these. `today`: how many have counted since midnight, up to the day's limit.
struct Tokens {
  int64_t collected = 0, gained = 0, today = 0;
};
}  // namespace
static Tokens countTokens(Call& call, const Event& event, const char* currency, const char* field) {
  const json& rules = eventsOf(event.name);
  json& today = call.player["eventsData"][event.state]["day"];
  constexpr int64_t MOST = 1000;  // tokens in one battle
  Tokens tokens{call.counted(field, MOST), 0, today};
  const int64_t after = std::min(tokens.today + tokens.collected, numberAt(rules, "maxDay"));
  for (; tokens.today < after; tokens.today++)
    tokens.gained += numberAt(rules, tokens.today < rules["boostDay"] ? "boosted" : "val");
  today = tokens.today;
  add(call.player["wallet"]["c"][currency], tokens.gained);
  return tokens;
}

// A hero gets more experience from battles while he is the hero of the week.
static json countForWeek(Call& call, const BattleDeeds& deeds, int64_t time) {
  const json rules = eventRules(HERO_OF_THE_WEEK.name, time);
  const bool isHis = rules["hero"] == deeds.hero;
  const double factor = isHis ? rules["xp"].get<double>() : 1;
  const auto bonus = int64_t(double(deeds.experience) * (factor - 1));
  if (bonus > 0) grant(call, reward(RewardType::PlayerExperience, bonus));
  const int64_t points = pointsFor(HERO_OF_THE_WEEK, deeds, time);
  json& all = call.player["eventsData"]["hotw"]["pt"];
  add(all, points);
  const Tokens tokens = countTokens(call, HERO_OF_THE_WEEK, "HeroTokens", "hotwTokens");
  const bool isOver = eventTurn(HERO_OF_THE_WEEK.name, time).end <= call.now;
  return {{"gp", points},           {"tp", all},           {"xp", bonus},
          {"mult", factor},         {"new", isOver},       {"play", true},
          {"tc", tokens.collected}, {"ta", tokens.gained}, {"tt", tokens.today}};
}

void countBattleForEvents(Call& call) {
  if (!hasEvents(call.player)) return;
  const BattleDeeds deeds(call);
  // A battle counts for the events that ran when it began, even if they have ended since.
  const int64_t battle = numberAt(call.player["server"], "battle"), begun = battle > 0 ? battle : call.now;
  for (const Event& event : ALL) renewEvent(call.player, event.name, begun);
  if (isRunning(TUG_OF_WAR.name, begun)) {
    json& all = call.player["eventsData"]["tow"]["p"];
    const int64_t points = pointsFor(TUG_OF_WAR, deeds, begun);
    add(all, points);
    call.reply["towData"] = {{"gp", points}, {"tp", all}};
  }
  if (isRunning(SCAVENGER_HUNT.name, begun)) {
    const Tokens tokens = countTokens(call, SCAVENGER_HUNT, "ScavengeHuntTokens", "shTokens");
    call.reply["scavengeBattleData"] = {{"cl", tokens.collected}, {"add", tokens.gained}, {"tp", tokens.today}};
  }
  if (isRunning(HERO_OF_THE_WEEK.name, begun)) call.reply["hotwBattleData"] = countForWeek(call, deeds, begun);
  // If an event has ended during the battle, the player is owed the event's unclaimed rewards now.
  for (const Event& event : ALL) renewEvent(call.player, event.name, call.now);
}

// ---- What the player claims and buys

// To reach a tier, the player needs its own points and those of all tiers before it.
static int64_t reachedTiers(const json& tiers, int64_t points) {
  int64_t reached = 0;
  for (const json& tier : tiers)
    if ((points -= numberAt(tier, "p")) < 0) break;
    else reached++;
  return reached;
}

static void oweTiers(json& player, const Event& event, json& state, int64_t start) {
  const json tiers = eventRules(event.name, start)["t"];
  for (int64_t i = 0; i < reachedTiers(tiers, numberAt(state, event.points)); i++) {
    const json& tier = tiers[size_t(i)];
    const std::pair<const char*, const char*> tracks[] = {{event.claimed, "r"}, {"pcl", "l"}};
    for (const auto& [claimed, reward] : tracks) {
      if (has(state[claimed], i) || (reward == std::string_view("l") && state["pass"] != true)) continue;
      state[claimed].push_back(i);
      owe(player, tier[reward]);
    }
  }
}
void oweTiers(json& player, const char* name, int64_t start) {
  for (const Event& event : {TUG_OF_WAR, HERO_OF_THE_WEEK})
    if (event.name == std::string_view(name)) oweTiers(player, event, player["eventsData"][event.state], start);
}

static Handler claimTier(const Event& event) {
  return [event](Call& call) {
    requireShown(call, event);
    json& state = stateOf(call, event);
    const json tiers = eventRules(event.name, call.now)["t"];
    const int64_t level = call.number("level");
    bool ofPass = call.has("pass");
    if (!isRunning(event.name, call.now)) throw Refusal{TOO_LATE, "this event is over"};
    if (level < 0 || level >= reachedTiers(tiers, numberAt(state, event.points)))
      throw Refusal{TOO_LATE, "this tier isn't reached"};
    if (ofPass && state["pass"] != true) throw Refusal{NOT_VALID, "the player doesn't have the pass"};
    claimOnce(state[ofPass ? "pcl" : event.claimed], level);
    grantUnlessOwned(call, tiers[size_t(level)].at(ofPass ? "l" : "r"));
  };
}

// Like the season's pass, this one is of the event that the player's window showed, also if that has ended since.
static Handler purchaseEventPass(const Event& event) {
  return [event](Call& call) {
    json& present = stateOf(call, event);
    const EventTurn shown = eventTurn(event.name, shownAt(call, toldAt(call, event)));
    json* const turn = keptOf(call.player, event.name, shown.number);
    json* const former = turn ? &(*turn)[std::string("/eventsData/") + event.state] : nullptr;
    const bool isFormer = former && (*former)["pass"] != true &&
                          reachedTiers(eventRules(event.name, shown.start)["t"], numberAt(*former, event.points)) > 0;
    json& state = isFormer ? *former : present;
    if (state["pass"] == true) throw Refusal{TOO_LATE, "the player has this pass"};
    payPrice(call, {{"c", int(Currency::RealMoney)}, {"a", 0}, {"d", eventsOf(event.name)["iap"]}});
    state["pass"] = true;
    call.reply["rewards"] = json::array();
    call.reply["hasEnded"] = isFormer;
    if (isFormer) oweTiers(call.player, event, state, shown.start);
  };
}

static Handler purchaseFromEvent(const Event& event) {
  return [event](Call& call) {
    requireShown(call, event);
    size_t group = size_t(call.number("group")), slot = size_t(call.number("slot"));
    const json item = eventRules(event.name, call.now)["shop"].at(group)["items"].at(slot);
    if (!isRunning(event.name, call.now)) throw Refusal{TOO_LATE, "this event is over"};
    json& bought = stateOf(call, event)["p"][group][slot];
    if (bought.is_null()) bought = 0;  // the item was added after the event had begun
    if (item.contains("lock") && hasHero(call.player, textAt(item, "/lock/data")) != item["lock"]["neg"])
      throw Refusal{NOT_VALID, "this is for others"};
    if (bought >= item["num"]) throw Refusal{TOO_LATE, "sold out"};
    requireUse(call, item["r"]);
    payPrice(call, item["cost"]);
    add(bought, 1);
    grant(call, item["r"]);
  };
}

static Handler seen(const char* state, const char* what) {
  return [=](Call& call) { call.player["eventsData"][state][what] = true; };
}

static void refreshHeroOfTheWeek(Call& call) {
  renewEvent(call.player, HERO_OF_THE_WEEK.name, call.now);
  call.player["server"]["refreshed"][HERO_OF_THE_WEEK.name] = call.now;
  call.reply.update({{"definition", eventOf("HeroOfTheWeek", call.now)},
                     {"playerData", call.player["eventsData"]["hotw"]},
                     {"localizations", textsIn(textAt(call.player, "/server/language"))}});
}

static const Answers LIVE_EVENT_ANSWERS{
    {"claimTow", claimTier(TUG_OF_WAR)},
    {"claimHotw", claimTier(HERO_OF_THE_WEEK)},
    {"purchaseTowPass", purchaseEventPass(TUG_OF_WAR)},
    {"purchaseHotwPass", purchaseEventPass(HERO_OF_THE_WEEK)},
    {"purchaseHotwShop", purchaseFromEvent(HERO_OF_THE_WEEK)},
    {"purchaseScavenge", purchaseFromEvent(SCAVENGER_HUNT)},
    {"refreshHotw", refreshHeroOfTheWeek},
    {"setowseen", seen("tow", "s")},
    {"sethotwseen", seen("hotw", "s")},
    {"sethotwshopseen", seen("hotw", "shops")},
    {"scavengeseen", seen("sch", "s")},
};
