// Home with the real game server: a newcomer's first hero, and crates whose contents come late or never.
#include <doctest/doctest.h>

#include "game/heroes/HeroEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/requests/PurchaseServices.h"
#include "outside/windows/HomeRun.h"

using namespace Corvane::Core;
using namespace QV;

TEST_CASE_FIXTURE(HomeRun, "a first hero whom the server refuses can be picked again") {
  int picked = 0;
  auto listening = container().get<EventAggregator>().GetEvent<Events::StartHeroPicked>().Subscribe(
      &container().get<GUIModule>(), [&](auto&) { picked++; });
  auto givingUp = container().get<EventAggregator>().GetEvent<ServerError>().Subscribe(
      &container().get<GUIModule>(), [](const ServerError& error) { error.Cancel(); });
  menu->Open("PickHeroScreen");
  // Only pickHero is refused, with result code 4001; other requests go through.
  own->setFaults([](const std::string& id) { return Fault{id == "pickHero" ? Fault::ResultCode : Fault::None, 4001}; });
  // The first round meets the fault, so picked stays 0 and the button has to come back. The faults
  // are cleared at the round's end, so the second round succeeds and picked becomes 1.
  for (int wanted : {0, 1}) {
    REQUIRE(run.until("Middle/Pick"));
    run.wait(1);
    CHECK(run.tap("Middle/Pick"));
    run.wait(1);
    CHECK(!isSeen("Middle/Pick"));  // nobody can pick two
    // Either outcome ends the wait: the button is back after a refusal, or the event was counted
    // after a success.
    REQUIRE(waitFor([&] {
      run.wait(0.1);
      return isSeen("Middle/Pick") || picked;
    }));
    CHECK(picked == wanted);
    own->setFaults({});
  }
  CHECK(menu->container().get<Meta::LegendsManager>().havePickedStartHero());
}

TEST_CASE_FIXTURE(HomeRun, "a crate stands until its contents are known, and goes if they never come") {
  auto& gui = container().get<GUIModule>();
  publish(Events::LootboxOpenedEvent{.lootboxId = "crate-wood"});
  publish(Events::LootboxOpenedEvent{.lootboxId = "crate-gold"});
  run.wait(3);
  // Neither event has named any contents yet, so this tap must not dismiss the crate.
  run.tap("RewardDialog");
  run.wait(1);
  CHECK(isSeen("RewardDialog/Thing/Crate"));

  publish(Events::LootboxOpenedEvent{"crate-wood", {{{Server::RewardType::Currency, 20, 0, 0, "Bucks"}}}});
  run.wait(2);
  CHECK(isSeen("RewardDialog/Words/Amount"));
  // Leaves the wooden crate's reward; the golden crate, still without contents, comes next.
  run.tap("RewardDialog");
  run.wait(2);
  CHECK(isSeen("RewardDialog/Thing/Crate"));
  publish(Events::LootboxOpeningFailed{"crate-gold"});
  run.wait(1);
  CHECK(gui.visibleDialogs.empty());
}
