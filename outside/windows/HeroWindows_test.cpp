// Windows of heroes with the real game server: what is bought and merged in them, also by hasty fingers.
#include <doctest/doctest.h>

#include "engine/world/MeshImage.h"
#include "game/flow/events/FlowEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/shop/offers/OffersManager.h"
#include "outside/windows/HomeRun.h"

using namespace Corvane::Core;
using namespace QV;
using Server::RewardType;

namespace {
// Each test starts with Sarah picked as the hero, and with every ServerError cancelled by a
// handler, also the one that the last test provokes.
struct HeroWindows : HomeRun {
  HeroWindows() {
    container().get<EventAggregator>().GetEvent<ServerError>().Subscribe(
        &*player, [](const ServerError& error) { error.Cancel(); });
    auto& heroes = service<Meta::LegendsManager>();
    CHECK(await(heroes.PickStartHero(*heroes.GetPlayerLegend("Sarah"))));
  }
};
}  // namespace

TEST_CASE_FIXTURE(HeroWindows, "the way to the gear appears at home with the first piece") {
  menu->Open("MainScreen");
  run.wait(1);
  CHECK(!isSeen("MainScreen/Gear"));
  // Goes straight into the player's data, without a request to the server. The check follows
  // without a wait, so the button has to react to the change at once.
  player->data.AddReward({RewardType::WeaponAttachment, 1, 0, 0, R"({"id":"Bucket","quality":0})"}, false);
  CHECK(isSeen("MainScreen/Gear"));
}

TEST_CASE_FIXTURE(HeroWindows, "a weapon that is only offered stands among his weapons, and leads to its offer") {
  // Opens the window anew for each count, and takes the active mesh images in the list as the
  // number of weapons.
  const auto count = [&] {
    publish(Events::OpenWeapons{service<Meta::LegendsManager>().GetPlayerLegend("Sarah"), 0});
    run.wait(1);
    return seen("WeaponsDialog/View").all<engine::MeshImage>(engine::Search::ActiveOnly).size();
  };
  const size_t usual = count();
  CHECK(send<Server::DebugStartSpecialOfferAction>("HeroWeapon", "Sarah-Longshot", std::vector<Server::RewardDataRaw>())
            ->isSuccess());
  refresh();
  // The offer's key is the two names from the request above, joined without a space.
  service<Meta::OffersManager>().SetSpecialOfferShown("HeroWeaponSarah-Longshot");
  CHECK(count() == usual + 1);
  // Relies on the offered weapon being the last in the list, behind his own.
  seen("WeaponsDialog/View").all<engine::Button>(engine::Search::ActiveOnly).back()->click();
  run.wait(0.5);
  CHECK(run.tap("WeaponsDialog/Buy"));
  CHECK(run.until("OfferDialog"));
}

TEST_CASE_FIXTURE(HeroWindows, "pieces that the server didn't merge can be chosen again") {
  // Three equal pieces, so that there is something to merge.
  grant(RewardType::WeaponAttachment, 3, "Boots#0");
  refresh();
  publish(Events::OpenWeapons{service<Meta::LegendsManager>().GetPlayerLegend("Sarah"), 1});
  run.wait(1);
  REQUIRE(run.tap("WeaponsDialog/ToMerging"));
  run.wait(0.5);
  // Looks the piece up again at each call, since the list may have been rebuilt after the failed
  // merge.
  const auto choose = [&] { seen("WeaponsDialog/Pieces/Piece").get<engine::Button>()->click(); };
  choose();
  CHECK(isSeen("WeaponsDialog/Result/Icon"));
  // From here on every request gets this result code, whatever its name, so the merge can't
  // succeed.
  own->setFaults([](const std::string&) { return Fault{Fault::ResultCode, 4001}; });
  seen("WeaponsDialog/MergeAll").get<engine::Button>()->click();
  // The answer has to be there first: only then is the choice cleared and the result's icon gone.
  // After that, the same click must fill it again, which shows that the pieces weren't used up or
  // left locked.
  untilReplied();
  CHECK(!isSeen("WeaponsDialog/Result/Icon"));
  choose();
  CHECK(isSeen("WeaponsDialog/Result/Icon"));
}
