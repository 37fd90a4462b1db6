// Requests by which testers change their player.
#include "framework/content/tables/ModeTables.h"
#include "servers/gameserver/Assignments.h"
#include "servers/gameserver/Granting.h"
#include "servers/gameserver/Leaderboards.h"
#include "servers/gameserver/PlayerRequests.h"

// Each hero marked as used is granted through grant(), the same call that debugAddReward makes,
// instead of being written into the record here. The start skin's number travels as the reward's
// amount and the hero's id as its param.
static void unlockAll(Call& call) {
  for (const HeroesRow& row : heroTable().rows)
    if (row.Used) grant(call, reward(RewardType::HeroSkin, row.StartSkin, row.Id));
}

// Without a "hero" field the trophies go to the hero whom the player has selected. The number is
// added to what the hero has, so a negative one takes trophies away.
static void addTrophies(Call& call) {
  std::string hero = call.has("hero") ? call.form("hero") : textAt(call.player, "/heroes/selected");
  json& trophies = call.player["trophies"];
  add(trophies["trophies"][hero]["tr"], call.number("trophies"));
  // The rank has to be worked out before the reply is built, as the reply reads it through the
  // same reference into the player's record.
  rankAnew(call.player);
  call.reply.update({{"addedTrophies", call.number("trophies")}, {"heroId", hero}, {"rank", trophies["rank"]}});
}

static void addBoosters(Call& call) {
  json& owned = call.player["heroBoosters"]["own"];
  // The count is set to 5, not raised by 5, so a repeated request changes nothing more. Without
  // "hero", each hero that a row lists gets that row's booster.
  for (const BoostersRow& row : designTables().need<Boosters>().rows)
    for (const std::string& hero : row.Heroes)
      if (!call.has("hero") || call.form("hero") == hero) owned[hero][row.BoosterId] = 5;
  call.reply["heroBoosters"] = call.player["heroBoosters"];
}

// Offers a package as if its trigger had fired.
static void startOffer(Call& call) {
  json& offers = call.player["shop"]["op"];
  // The key is both ids joined without a separator, so "offer1" and "b" give "offer1b".
  offers["h"].erase(call.form("offerId") + call.form("variantId"));
  // A package has to match both ids. If none in the list does, nothing is marked, and the request
  // still goes on to the handler below.
  for (json& pack : offers["o"])
    if (pack["pId"] == call.form("offerId") && pack["eId"] == call.form("variantId")) pack["e"] = 1;
  // The ordinary handler gets the same call, and so sees the record as it was just changed.
  handlerOf("triggerOffer")(call);
}

static const Answers DEBUG_ANSWERS{
    {"debugAddReward",
     [](Call& call) {
       grant(call, reward(RewardType(call.number("type")), call.number("amount"), call.form("params")));
     }},
    {"debugAddTrophy", addTrophies},
    {"debugunlockall", unlockAll},
    {"debugaddallboosters", addBoosters},
    {"debugsetlevelexperience",
     [](Call& call) {
       // Level and experience are set as given, without the rewards of a level-up. The answer is
       // the one that getplayerdata gives.
       call.player["player"]["level"] = call.number("level");
       call.player["player"]["levelXp"] = call.number("xp");
       handlerOf("getplayerdata")(call);
     }},
    {"debugsetseasonpasstier",
     [](Call& call) {
       call.player["seasonPass"]["tier"] = call.number("tier");
       call.reply["seasonPass"] = call.player["seasonPass"];
     }},
    {"debugsetmasterylevel",
     [](Call& call) {
       // The loop runs over the hero records but writes to another part of the player, so it
       // doesn't disturb its own iteration. masteryState() is called for its effect on the player,
       // before the level is set.
       for (const auto& [hero, record] : call.player["heroes"]["heroes"].items()) {
         masteryState(call.player, hero);
         call.player["masteryPathData"]["data"][hero]["level"] = call.number("level");
       }
       call.reply["progress"] = call.player["masteryPathData"];
     }},
    {"debugSetAssignmentProgress",
     [](Call& call) {
       // at() throws for a number past the end, and also for a negative one, which becomes a huge
       // size_t.
       assignmentGroup(call)["a"].at(size_t(call.number("assignmentId")))["p"] = call.number("value");
     }},
    {"debugSetAssignmentMilestoneProgress",
     [](Call& call) { assignmentGroup(call)["goal"]["p"] = call.number("value"); }},
    {"debugaddallplayercust",
     [](Call& call) {
       call.reply.update({{"playerIcons", call.player["icons"]}, {"playerTitles", call.player["titles"]}});
     }},
    {"debugmaxpath",
     [](Call& call) {
       for (auto& [id, hero] : call.player["heroes"]["heroes"].items()) unlockWholePath(hero, id);
       call.reply["heroes"] = call.player["heroes"];
     }},
    {"debugstartoffer", startOffer},
    {"debugstartalloffers", [](Call&) {}},
};
