// Clans: the way into one, a battle for it, the end of its war, and the way out.
#include "engine/interface/Button.h"
#include "framework/server/ServerModule.h"
#include "game/flow/player/PlayerManager.h"
#include "game/requests/DebugRequests.h"
#include "game/social/InboxManager.h"
#include "game/social/clans/ClanManager.h"
#include "game/social/clans/ClanShopManager.h"
#include "playtests/journey/steps/SocialSteps.h"
#include "playtests/journey/steps/Step.h"
#include "playtests/journey/steps/Traveller.h"

// Takes a player through life in a clan by touches, then checks the outcome against ClanManager as
// well as on the screen. The steps form a chain, each naming the one before it: joinClan makes him
// a member, seeWarEnd needs that membership for its battles, and leaveClan ends it. The habits
// share these functions, and their counts read the same managers, so a member isn't sent to look
// for a clan, nor a player without one to its shop. The file keeps no state of its own between
// calls.
static const Answer CLANS_OPEN{"ClanUnlockedDialog", "Window/Close"};

static QV::Meta::ClanManager& clans() { return Traveller::services().get<QV::Meta::ClanManager>(); }

// Opens clans to the player, as the trophy road would.
static engine::Task<> openClans(engine::Container& services) {
  auto gift = std::make_shared<QV::Server::DebugAddRewardServerAction>(QV::Server::RewardType::ClanFeature, 1);
  // The server has to grant the gift before the refresh, or the refresh would bring back the
  // player's data without it.
  co_await services.get<Corvane::Core::ServerModule>().LoadRequest(gift);
  co_await services.get<QV::Meta::PlayerManager>().RefreshPlayerDayaAsync();
}

static bool findClan(Traveller& player) {
  if (!player.goHome() || !openSocial(player, "Clan")) return false;
  // Two presses limit the search to clans that accept new members without a request.
  for (int i = 0; i < 2 && player.find("SocialScreen/FindClan/Fewer"); i++)
    if (!player.press("SocialScreen/FindClan/Fewer")) return false;
  if (!player.press("SocialScreen/FindClan/Search")) return false;
  player.run.wait(1);
  player.picture("clans");
  // The condition accepts anything, so whichever clan the search lists will do. An empty list
  // gives null, and the search counts as failed.
  const engine::Object* clan = player.findInList("SocialScreen/FindClan/View", [](auto&) { return true; });
  if (!clan) return false;
  player.tapOn(*clan);
  if (!player.press("ClanDetailsDialog/Join")) return false;
  if (!player.press("ClanGenericDialog/Close") || !player.press("ClanDetailsDialog/Close")) return false;
  player.picture("own clan");
  return clans().isInClan() && player.goHome();
}

// Before the player joins a clan, he tries what the emblem of his own would look like.
static bool drawEmblem(Traveller& player) {
  if (!openSocial(player, "Clan") || !player.press("SocialScreen/FindClan/Create") ||
      !player.press("ClanCreateDialog/Looks/Frame") || !player.until("EmblemChangeDialog/EmblemTab/Icons/Box"))
    return false;
  const auto& signs = player.find("EmblemChangeDialog/EmblemTab/Icons")->children();
  // Skips signs that are locked and the one already chosen, so that the tap really changes the
  // emblem. If no other sign is free, the habit fails.
  const auto other = std::ranges::find_if(signs, [](const auto& sign) {
    return !sign->find("Lock", engine::Search::ActiveOnly) && !sign->find("Chosen", engine::Search::ActiveOnly);
  });
  if (other == signs.end()) return false;
  player.run.wait(0.5);
  player.tapOn(**other);
  if (!player.press("EmblemChangeDialog/EmblemTab/Save") || !player.until("EmblemChangeDialog/EmblemTab/Saved"))
    return false;
  // Leaves only the emblem's window: the next wait expects the dialog for a new clan beneath it.
  // Nothing here confirms that dialog, so the player founds no clan and can still join one.
  player.leave();
  player.picture("own emblem");
  return player.run.until("ClanCreateDialog") && player.goHome();
}

static bool joinClan(Traveller& player) {
  // The task runs alongside the game, so the loop lets game time pass until it is done. Only then
  // can findClan rely on the gift.
  auto opened = openClans(Traveller::services());
  while (!opened.isDone()) player.run.wait(0.1);
  return findClan(player);
}

// Leaves the war's window open on success, so a caller that goes on must go home itself, as
// seeWarEnd does at its end.
static bool lookAtWar(Traveller& player) {
  if (!openSocial(player, "Clan") || !player.press("SocialScreen/MyClan/War") || !player.until("ClanWarsDialog"))
    return false;
  player.run.wait(1);
  player.picture("clan war");
  return true;
}

// After the next midnight a letter tells how the war ended.
static bool seeWarEnd(Traveller& player) {
  constexpr int DAY = 86400;
  constexpr int BATTLES = 3;  // fewer earn no share of the war's reward
  if (!clans().isInClan()) return false;
  int war = clans().clanData()->clanWarId;
  for (int fought = 0; fought < BATTLES; fought++) {
    if (!player.battle()) return false;
    const int now = clans().clanData()->clanWarId;
    // The battle during which the war changed counts for neither war. Say war 7 has one battle
    // fought and the next ends in war 8: fought becomes -1, the loop raises it to 0, and three
    // more battles follow in war 8.
    if (std::exchange(war, now) != now) fought = -1;  // midnight has passed: the next war counts its own battles
  }
  if (!lookAtWar(player)) return false;
  // A whole day crosses one midnight at whatever hour it starts, so exactly one war should end.
  // The game learns of it only through the refresh below, so the letters and the war's number are
  // read after that.
  player.server.skipTime(DAY);
  auto refreshed = Traveller::services().get<QV::Meta::PlayerManager>().RefreshPlayerDayaAsync();
  while (!refreshed.isDone()) player.run.wait(0.1);
  const auto& letters = Traveller::services().get<QV::Meta::InboxManager>().allMessages();
  const bool isTold = std::ranges::any_of(letters, [](auto& letter) { return letter->title == "ID_ClanWarEnded"; });
  // war still holds the number from the last battle: after fighting in war 8, the player must now
  // be in war 9.
  return isTold && clans().clanData()->clanWarId == war + 1 && player.goHome();
}

// The order matters: membership is checked only once the search for clans is back on the screen,
// which shows that the departure went through.
static bool leaveClan(Traveller& player) {
  return openSocial(player, "Clan") && player.press("SocialScreen/MyClan/People") &&
         player.press("ClanDetailsDialog/Leave") && player.press("ClanGenericDialog/Confirm") &&
         player.until("SocialScreen/FindClan") && !clans().isInClan() && player.goHome();
}

// The deals in the clan's shop that the player can pay for.
static std::vector<size_t> clanDeals() {
  engine::Container& services = Traveller::services();
  const auto& deals = services.get<QV::Meta::ClanShopManager>().clanShop();
  std::vector<size_t> affordable;
  // Collects positions in clanShop(), not the deals themselves. Without a clan the loop never
  // starts, and the list stays empty.
  for (size_t i = 0; clans().isInClan() && i < deals.size(); i++) {
    const bool isSold = deals[i].availableToBuy > 0 && services.get<QV::Meta::ClanShopManager>().IsUnlocked(int(i));
    const bool isPaid = deals[i].cost.currency == QV::Server::Currency::ClanCredits;  // not by an advertisement
    if (isSold && isPaid && deals[i].cost.amount <= clans().diamonds()) affordable.push_back(i);
  }
  return affordable;
}
static bool buyInClanShop(Traveller& player) {
  // Needs at least one affordable deal, as front() has no meaning on an empty list; CLAN_SHOP
  // counts the same list. The position also picks the child under Deals, so the window must show
  // the deals in the manager's order.
  const size_t deal = clanDeals().front();
  if (!openSocial(player, "Clan") || !player.press("SocialScreen/MyClan/Shop") ||
      !player.until("ClanShopDialog/Deals/Deal"))
    return false;
  return player.buy(*player.find("ClanShopDialog/Deals")->children()[deal]->find("Price")) && player.goHome();
}

static int mayJoin() { return clans().isUnlocked() && !clans().isInClan(); }
static int isMember() { return clans().isInClan(); }

static const Habit DRAW{"clan's emblem", Habit::Tries, mayJoin, drawEmblem};
static const Habit CLAN_SHOP{"clan's shop", Habit::Buys, [] { return int(clanDeals().size()); }, buyInClanShop};
static const Habit FIND{"clan", Habit::Tries, mayJoin, findClan},
    SEE_WAR{"clan war", Habit::Tries, isMember, lookAtWar};
static const Step JOIN{"clan", "all modes", Step::AllModes, joinClan};
static const Step WAR{"clan war", "clan", Step::AllModes, seeWarEnd};
static const Step LEAVE{"clan left", "clan war", Step::AllModes, leaveClan};
