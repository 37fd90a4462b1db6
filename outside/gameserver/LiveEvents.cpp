// Events of some days: tug of war, hero of the week, scavenger hunt.
#include "outside/gameserver/Days.h"
#include "outside/gameserver/Granting.h"

struct Event {
  const char *name, *state, *points, *claimed;
};
static const Event TUG_OF_WAR{"TugOfWar", "tow", "p", "cl"}, HERO_OF_THE_WEEK{"HeroOfTheWeek", "hotw", "pt", "ncl"},
    SCAVENGER_HUNT{"ScavengerHunt", "sch", "", ""};

// A tier is reached with its own points and those of all before it.
static Handler claimTier(const Event& event) {
  return [event](Call& call) {
    json& state = call.player["eventsData"][event.state];
    const json& tiers = liveContent("Events")[event.name]["t"];
    int64_t level = call.number("level"), needed = 0;
    bool ofPass = call.has("pass");
    for (int64_t i = 0; i <= level; i++) needed += numberAt(tiers.at(size_t(i)), "p");
    if (level < 0 || numberAt(state, event.points) < needed) throw Refusal{NOT_VALID, "this tier isn't reached"};
    if (ofPass && state["pass"] != true) throw Refusal{NOT_VALID, "the player doesn't have the pass"};
    claimOnce(state[ofPass ? "pcl" : event.claimed], level);
    grantUnlessOwned(call, tiers[size_t(level)].at(ofPass ? "l" : "r"));
  };
}

static Handler purchaseEventPass(const Event& event) {
  return [event](Call& call) {
    json& isBought = call.player["eventsData"][event.state]["pass"];
    if (isBought == true) throw Refusal{NOT_VALID, "the player has this pass"};
    payPrice(call, {{"c", 126}, {"a", 0}, {"d", liveContent("Events")[event.name]["iap"]}});
    isBought = true;
    call.reply["rewards"] = json::array();
  };
}

static Handler purchaseFromEvent(const Event& event) {
  return [event](Call& call) {
    size_t group = size_t(call.number("group")), slot = size_t(call.number("slot"));
    const json item = eventRules(event.name, call.now)["shop"].at(group)["items"].at(slot);
    json& bought = call.player["eventsData"][event.state]["p"].at(group).at(slot);
    if (item.contains("lock") && hasHero(call.player, textAt(item, "/lock/data")) != item["lock"]["neg"])
      throw Refusal{NOT_VALID, "this is for others"};
    if (bought >= item["num"]) throw Refusal{NOT_VALID, "sold out"};
    payPrice(call, item["cost"]);
    add(bought, 1);
    grant(call, item["r"]);
  };
}

static Handler seen(const char* state, const char* what) {
  return [=](Call& call) { call.player["eventsData"][state][what] = true; };
}

static void refreshHeroOfTheWeek(Call& call) {
  renew(call.player, call.now);
  call.reply.update({{"definition", eventOf("HeroOfTheWeek", call.now)},
                     {"playerData", call.player["eventsData"]["hotw"]},
                     {"localizations", json::object()}});
}

static const Answers ANSWERS{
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
