// Events that last some days: what battles earn there is claimed in their windows.
#include "playtests/journey/steps/EventSteps.h"

#include <set>

#include "engine/interface/Label.h"
#include "engine/world/MeshImage.h"
#include "game/flow/player/PlayerManager.h"
#include "game/heroes/LegendsManager.h"
#include "game/liveevents/HeroOfTheWeekManager.h"
#include "game/liveevents/ScavengerHuntManager.h"
#include "game/liveevents/TugOfWarManager.h"
#include "game/social/FriendsManager.h"
#include "playtests/journey/steps/SocialSteps.h"
#include "playtests/journey/steps/Step.h"
#include "playtests/journey/steps/Traveller.h"

static const Answer WEEK{"HotWDialog", "Window/Close"}, ROPE{"ToWProgressDialog", "Window/Close"},
    HUNT{"ScavengerDialog", "Window/Close"};

// The card on the main screen shows the events in turn: waits for the event of this hero, and opens it.
static bool openWeek(Traveller& player, const std::string& hero) {
  constexpr int TRIES = 60;
  for (int i = 0; i < TRIES; i++, player.run.wait(0.5)) {
    const engine::Object* thing = player.find("MainScreen/Events/Thing");
    if (!thing ||
        !std::ranges::count(thing->all<engine::MeshImage>(engine::Search::ActiveOnly), hero, &engine::MeshImage::mesh))
      continue;
    if (player.press("MainScreen/Events") && player.run.until("HotWDialog", 2)) return true;
    player.goHome();  // the card changed before the press, which has opened another event's window
  }
  return false;
}

static int tiersDue() {
  engine::Container& services = Traveller::services();
  return services.get<QV::Meta::HeroOfTheWeekManager>().CanClaimAnything() +
         services.get<QV::Meta::TugOfWarManager>().CanClaimAnything();
}

static bool isClaimable(const engine::Object& button) {
  return button.find("Claimable", engine::Search::ActiveOnly) != nullptr;
}

static bool takeTiers(Traveller& player) {
  constexpr int MOST = 8;  // rewards that one visit may bring
  for (const char* event : {"HotWDialog", "ToWProgressDialog"})
    for (int claims = 0; claims < MOST; claims++) {
      const engine::Object* reward = player.findInList(event + std::string("/Ladder/View"), isClaimable);
      if (!reward) break;
      player.tapOn(*reward);
      player.run.wait(1);
      player.takeAll();
    }
  return false;  // nothing is left in this window
}

// Fights until the event has a reward to claim, then takes all: some battles reach two tiers at once.
static bool claimOfWeek(Traveller& player) {
  constexpr int PATIENCE = 12;  // battles
  const auto& week = Traveller::services().get<QV::Meta::HeroOfTheWeekManager>();
  player.open({"GroupEvents"});
  for (int i = 0; i < PATIENCE && !week.CanClaimAnything(); i++)
    if (!player.battle()) return false;
  if (!player.goHome() || !openWeek(player, week.hero()->definitionName())) return false;
  player.picture("hero of the week");
  takeTiers(player);
  return !week.CanClaimAnything() && player.goHome();
}

// Opens the next event that isn't `seen` yet: the social screen lists all of them.
static bool openNext(Traveller& player, std::set<std::string>& seen) {
  if (!openSocial(player, "Events")) return false;
  const auto nameOf = [](const engine::Object& card) { return card.find("Name")->get<engine::Label>()->text(); };
  const engine::Object* next = player.findInList("SocialScreen/Events/View", [&](const engine::Object& card) {
    return card.name() == "Event" && !seen.contains(nameOf(card));
  });
  if (next) {
    seen.insert(nameOf(*next));
    player.tapOn(*next);
  } else {
    seen.clear();  // after the last event comes the first again
  }
  return true;
}

// Opens one event after another until nothing is `due` any more. The social screen lists all events. Until it is
// unlocked, the player uses the main screen's button, which shows the events in turn.
bool lookThroughEvents(Traveller& player, const std::function<int()>& due, const std::function<bool()>& take) {
  constexpr int MOST = 20;
  const auto& friends = Traveller::services().get<QV::Meta::FriendsManager>();
  std::set<std::string> done;  // events that have nothing more for him
  for (int i = 0; i < MOST && due() > 0; i++) {
    const std::set<std::string> before = done;
    if (!(friends.isSocialFeatureUnlocked() ? openNext(player, done) : player.press("MainScreen/Events"))) return false;
    player.run.wait(1);
    player.picture("event", 0);
    if (take()) done = before;
    if (!player.goHome()) return false;
    player.run.wait(i % 3);
  }
  return due() == 0;
}

static bool claimTiers(Traveller& player) {
  return lookThroughEvents(player, tiersDue, [&player] { return takeTiers(player); });
}

// ---- What an event's tokens buy, while it runs

namespace {
struct Place {  // in a shop
  size_t group, deal;
};
}  // namespace
static std::optional<Place> affordable(const QV::Meta::TokenShop& shop) {
  const auto& wallet = Traveller::services().get<QV::Meta::PlayerManager>().data.wallet;
  const auto groups = shop.groups();
  for (size_t group = 0; group < groups.size(); group++)
    for (size_t i = 0; i < groups[group].deals.size(); i++) {
      const QV::Meta::TokenShop::Deal& deal = groups[group].deals[i];
      const bool isForTokens = deal.item.cost.currency == shop.currency();
      if (isForTokens && deal.left > 0 && wallet.Get(shop.currency()) >= deal.item.cost.amount) return Place{group, i};
    }
  return std::nullopt;
}
static int shopsToVisit() {
  engine::Container& services = Traveller::services();
  return affordable(services.get<QV::Meta::HeroOfTheWeekManager>()).has_value() +
         affordable(services.get<QV::Meta::ScavengerHuntManager>()).has_value();
}

static bool buyIn(Traveller& player, const std::string& window, const QV::Meta::TokenShop& shop) {
  const auto place = affordable(shop);
  if (!place || !player.run.until(window, 2)) return false;
  const engine::Object* group = player.find(window + "/Groups")->children()[place->group].get();
  const engine::Object* price = group->find("Items")->children()[place->deal]->find("Price");
  const engine::Object* seen = player.findInList(window + "/Shop/View", [&](auto& button) { return &button == price; });
  return seen && player.buy(*seen) && player.takeAll();
}
static bool spendTokens(Traveller& player) {
  engine::Container& services = Traveller::services();
  return lookThroughEvents(player, shopsToVisit, [&] {
    if (player.run.until("ScavengerDialog", 0))
      return buyIn(player, "ScavengerDialog", services.get<QV::Meta::ScavengerHuntManager>());
    const auto& week = services.get<QV::Meta::HeroOfTheWeekManager>();
    return player.run.until("HotWDialog", 0) && affordable(week) && player.press("HotWDialog/Shop") &&
           buyIn(player, "HotWShopDialog", week);
  });
}

static const Habit TOKENS{"event's shop", Habit::Buys, shopsToVisit, spendTokens};
static const Habit TIERS{"event's rewards", Habit::Takes, tiersDue, claimTiers};
static const Step EVENTS{"live events", "all modes", Step::AllModes, claimOfWeek};
