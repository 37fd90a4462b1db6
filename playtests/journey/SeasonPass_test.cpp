// The season's pass, between a client and the real server.
#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "framework/accounts/AuthReconnectManager.h"
#include "game/progression/AdsManager.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/SeasonPassManager.h"
#include "game/progression/XpPoolManager.h"
#include "game/requests/DebugRequests.h"
#include "playtests/journey/RealClient.h"

using namespace Corvane::Core;
using namespace QV;
using Meta::LegendaryPassState, Server::PassType, Server::RewardType;

namespace {
// Follows a player's progress in the season pass, counted by the client and by the server side by
// side. The fixture starts the client, binds the managers the pass works with and waits for the
// first player data. The first case changes both sides through `earn`, `claim` and a bought tier,
// then downloads everything and expects `known` to stay the same. The second loads its own season
// rules and pass records into the managers, so its sums depend on no server data.
struct PassRun : RealClient {
  PassRun() {
    module->headers.resize(module->headers.size() - 2);  // PlayerManager adds its own headers in place of the test's
    engine::Object& main = engine::Object::create("Main");
    services.bind(services.bindNew<Corvane::Core::Scene>(main));
    services.bindNew<AuthReconnectManager>(main);
    player = services.bindNew<Meta::PlayerManager>(main);
    season = services.bindNew<Meta::SeasonManager>(main);
    pass = services.bindNew<Meta::SeasonPassManager>(main);
    services.bindNew<Meta::AdsManager>(main);
    xpPool = services.bindNew<Meta::XpPoolManager>(main);
    REQUIRE(waitFor([task = player->waitForPlayerData()] { return task.isDone(); }));
  }
  void refresh() {
    auto task = player->RefreshPlayerDayaAsync();
    REQUIRE(waitFor([&] { return task.isDone(); }));
  }
  // What a battle or a task brings: the server has counted it, and the client counts it, too.
  void earn(int xp) {
    CHECK(send<Server::DebugAddRewardServerAction>(RewardType::SeasonPassExperience, xp)->isSuccess());
    player->data.AddReward({.type = RewardType::SeasonPassExperience, .amount = xp}, false);
  }
  bool claim(int tier, PassType track) {
    auto task = pass->ClaimReward(tier, track);
    REQUIRE(waitFor([&] { return task.isDone(); }));
    // Asks for the state afterwards, not for the outcome of this claim, so claiming a tier a
    // second time gives true as well.
    return pass->IsClaimed(tier, track);
  }
  auto known() const {
    // The time left shrinks between two calls, so only whether there is any is compared.
    return std::tuple(season->rawData().seasonNumber, season->secondsToEnd() > 0, pass->currentTier(),
                      pass->currentXp(), pass->IsClaimed(1, PassType::simple), pass->isAnythingToClaim(),
                      player->data.wallet.Get(Server::Currency::Gold), xpPool->GetValuesForUI().xp);
  }

  // It takes the project's container, which is there because the base constructor has started the
  // client by then. As a member of the derived struct it is also destroyed before `~RealClient`
  // resets the engine.
  engine::Container services{&container()};
  engine::Ref<Meta::PlayerManager> player;
  engine::Ref<Meta::SeasonManager> season;
  engine::Ref<Meta::SeasonPassManager> pass;
  engine::Ref<Meta::XpPoolManager> xpPool;
};

Meta::SeasonPassDefinitionNodeRaw tier(int xp) {
  const Server::RewardDataRaw gift{.type = RewardType::Currency, .amount = 10, .param = "Gold"};
  return {xp, gift, gift, gift};
}
}  // namespace

TEST_CASE_FIXTURE(PassRun, "what one earns, buys and claims in the pass is what a new download brings") {
  earn(250);  // the first tiers take 100 and 110
  // 250 - 100 - 110 leaves 40 towards the third tier.
  CHECK(pass->currentTier() == 2);
  CHECK(pass->currentXp() == 40);
  CHECK(pass->BuyNextTier());
  for (int again = 0; again < 2; again++) CHECK(claim(1, PassType::simple));
  // The player began with 500 Gold. Both rounds of claiming together have brought 40, less the
  // price of the tier.
  CHECK(player->data.wallet.Get(Server::Currency::Gold) == 500 - pass->goldToPurchaseTier() + 40);
  CHECK_FALSE(claim(1, PassType::legendary));
  // Two tiers were earned and one bought, so the fourth isn't reached yet.
  CHECK_FALSE(claim(4, PassType::simple));
  const auto before = known();
  refresh();
  CHECK(known() == before);

  constexpr int WEEKS = 5;
  const int last = season->rawData().seasonNumber;
  own->skipTime(WEEKS * 7 * 86400);
  refresh();
  CHECK(season->rawData().seasonNumber > last);
  CHECK(pass->currentTier() == 0);
  CHECK_FALSE(pass->isAnythingToClaim());
}

TEST_CASE_FIXTURE(PassRun, "the last tier comes again and again, a little later each time") {
  Meta::SeasonDataRaw rules = season->rawData();
  rules.seasonPassData = {tier(100), tier(200), tier(300)};
  rules.passLastIncrease = 50;
  // The season's rules go in before the pass is emptied and given experience, as the tiers are
  // counted by them.
  season->Load(rules);
  pass->Load({});
  pass->AddXp(350);
  CHECK(pass->currentTier() == 2);
  CHECK(pass->currentXp() == 50);
  // The next tier would be the last one, and that has to be earned.
  CHECK_FALSE(pass->canBuyNextTier());
  pass->AddXp(700);
  // 50 + 700 = 750: the third tier takes 300, its first repetition 300 + 50, and 100 remain. The
  // last tier has thus been reached twice, which makes two stacks, while the clamped tier stays at
  // 3.
  CHECK(pass->currentTier() == 4);
  CHECK(pass->currentTierClamped() == 3);
  CHECK(pass->currentXp() == 100);
  CHECK(pass->finalTierClaimableStacks() == 2);

  // Nothing is to be claimed on a track that the player hasn't bought, or has claimed already.
  Meta::SeasonPassDataRaw record{.currentTier = 3, .claimedPass = {1, 2, 3}};
  pass->Load(record);
  CHECK_FALSE(pass->isAnythingToClaim());
  record.legendaryPassState = LegendaryPassState::PurchasedWithBundle;
  record.claimedLegendary = {1, 2};
  pass->Load(record);
  CHECK_FALSE(pass->isAnythingToClaim());
  // Now tier 1 of the bought track is missing from the list, so there is something to claim.
  record.claimedLegendary = {2};
  pass->Load(record);
  CHECK(pass->isAnythingToClaim());

  rules.seasonPassData = {tier(0)};  // a tier that costs nothing: such a mistake must not stop the game
  rules.passLastIncrease = 0;
  season->Load(rules);
  pass->Load({});
  // With a cost and an increase of 0, taking off tier after tier would never use up the 10 points.
  // The call has to return all the same, with the tier still at 0.
  pass->AddXp(10);
  CHECK(pass->currentTier() == 0);
}
