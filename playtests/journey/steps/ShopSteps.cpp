// The shop, which is unlocked when the player gets his first offer.
#include "engine/interface/RowList.h"
#include "game/crates/FreeRewardManager.h"
#include "game/flow/player/PlayerManager.h"
#include "game/shop/ShopManager.h"
#include "playtests/journey/steps/Step.h"
#include "playtests/journey/steps/Traveller.h"

// A failed press returns with the shop still open. Month::follow goes home after each habit,
// whatever the result.
static bool takeFreeCrate(Traveller& player) {
  if (!player.press("BottomWidget/Shop") || !player.until("ShopScreen")) return false;
  player.picture("shop");
  if (!player.press("ShopScreen/Tabs/Crates")) return false;
  player.run.wait(1);
  return player.press("ShopScreen/Sections/Crates/Items/Item/Price") && player.press("CratePurchaseDialog/One") &&
         player.until("RewardDialog") && player.goHome();
}

// Says 1 or 0 for whether a crate is free, not how many are. Month::follow notes the crate as
// taken only if this number falls.
static int freeCrates() {
  const auto& shop = Traveller::services().get<QV::Meta::ShopManager>();
  return shop.shopUnlocked() && shop.isAnyCrateFree();
}

constexpr size_t GOLDEN = 3;  // the golden crate's place in the list, behind three cheaper ones
// How many golden crates his gold pays for, rounded down: 1000 gold gives 2, and 399 gives 0.
// PRICE is written here and not read from the shop, so the two must agree.
static int goldenCrates() {
  engine::Container& services = Traveller::services();
  const int gold = services.get<QV::Meta::PlayerManager>().data.wallet.Get(QV::Meta::Wallet::Currency::Gold);
  constexpr int PRICE = 400;
  return services.get<QV::Meta::ShopManager>().shopUnlocked() ? gold / PRICE : 0;
}
// Leaves the shop open at the crates, so that the caller can tap the price at once. GOLDEN counts
// from 0: with three items or fewer there is no golden crate, and the result is null.
static const engine::Object* goldenCrate(Traveller& player) {
  if (!player.press("BottomWidget/Shop") || !player.press("ShopScreen/Tabs/Crates")) return nullptr;
  player.run.wait(1);
  const engine::Object* items = player.find("ShopScreen/Sections/Crates/Items");
  return items && items->children().size() > GOLDEN ? items->children()[GOLDEN]->find("Price") : nullptr;
}
static bool buyCrate(Traveller& player) {
  const engine::Object* price = goldenCrate(player);
  return price && player.buy(*price) && player.goHome();
}
// A locked shop also makes goldenCrates() 0, so the lock is asked about separately. With the shop
// open, 399 gold gives 1 and 400 gives 0.
static int isPoor() { return Traveller::services().get<QV::Meta::ShopManager>().shopUnlocked() && goldenCrates() == 0; }
// Tries to buy ten crates at once. The player can't even pay for one (isPoor), so he is told that he lacks money.
static bool dreamOfMore(Traveller& player) {
  const engine::Object* price = goldenCrate(player);
  if (!price) return false;
  player.tapOn(*price);
  return player.press("CratePurchaseDialog/Many") && player.until("NotEnoughDialog") && player.goHome();
}

// The first of the day's deals that he can pay for with the game's own money; below 0: there is none.
static int dealToBuy() {
  // The result is a place in dailyDeals(), which buyDeal uses as a place among the items on the
  // screen, so both lists must have the same order. If the first deal costs neither gold nor bucks
  // and the second costs 500 gold, a player with 600 gold gets 1.
  engine::Container& services = Traveller::services();
  const auto& wallet = services.get<QV::Meta::PlayerManager>().data.wallet;
  const auto& shop = services.get<QV::Meta::ShopManager>();
  const auto canBuy = [&wallet](const QV::Meta::DailyDealRaw& deal) {
    using QV::Meta::Wallet;
    const bool isOfGame = deal.cost.currency == Wallet::Currency::Gold || deal.cost.currency == Wallet::Currency::Bucks;
    return isOfGame && deal.availableToBuy > 0 && wallet.Get(deal.cost.currency) >= deal.cost.amount;
  };
  const auto& deals = shop.dailyDeals();
  const auto found = std::ranges::find_if(deals, canBuy);
  return !shop.shopUnlocked() || found == deals.end() ? -1 : int(found - deals.begin());
}
static bool buyDeal(Traveller& player) {
  if (!player.press("BottomWidget/Shop") || !player.press("ShopScreen/Tabs/Deals")) return false;
  player.run.wait(1);
  const engine::Object* items = player.find("ShopScreen/Sections/Deals/Items");
  // If there is no deal, -1 becomes the largest size_t, and the comparison with the number of
  // items turns it away.
  const auto deal = size_t(dealToBuy());
  if (!items || deal >= items->children().size()) return false;
  return player.buy(*items->children()[deal]->find("Price")) && player.goHome();
}

// How many free rewards the player would take now: each day the first two of the ladder, and a crate once he has
// watched enough advertisements.
static int freeRewardsToTake() {
  constexpr int ENOUGH = 2;
  const auto& rewards = Traveller::services().get<QV::Meta::FreeRewardManager>();
  if (!rewards.featureUnlocked()) return 0;
  // With five tiers, index 0 leaves 2 to take and index 1 leaves 1. From index 2 on the difference
  // is 0 or less, and max keeps it from cancelling the crate, which adds 1.
  return std::max(std::min(ENOUGH, rewards.tiersCount()) - rewards.currentIndex(), 0) + rewards.canClaimAdCrate();
}
static bool takeFreeRewards(Traveller& player) {
  constexpr double ADVERTISEMENT = 10;  // seconds
  // Takes one reward on each pass and opens the dialog anew. The count must change each time, or
  // the loop gives up, as it would otherwise repeat the same claim forever.
  for (int before = freeRewardsToTake(); before > 0; before = freeRewardsToTake()) {
    if (!player.press("MainScreen/FreeRewards") || !player.until("FreeRewardsDialog/Ladder/Step")) return false;
    player.run.wait(0.5);
    const auto& rewards = Traveller::services().get<QV::Meta::FreeRewardManager>();
    const engine::Object* claim = player.find("FreeRewardsDialog/Top/Claim");
    const auto* ladder = player.find("FreeRewardsDialog/Ladder")->get<engine::RowList>();
    // Without a claim button at the top, the one in the ladder's current row is used.
    if (!claim) claim = ladder->rowAt(rewards.currentIndex())->find("Claim");
    player.tapOn(*claim);
    // Running out of time here isn't a failure in itself: the count after going home decides.
    player.run.until("RewardDialog", ADVERTISEMENT);
    player.picture("free reward");
    if (!player.goHome() || freeRewardsToTake() == before) return false;
  }
  return true;
}

static const Habit FREE_REWARDS{"free rewards", Habit::Takes, freeRewardsToTake, takeFreeRewards};
// The first deal has place 0, which as a count would mean that nothing waits. So the comparison
// turns each valid place into 1.
static const Habit DEAL{"deal of the day", Habit::Tries, [] { return int(dealToBuy() >= 0); }, buyDeal};
static const Habit FREE_CRATE{"free crate", Habit::Takes, freeCrates, takeFreeCrate};
static const Habit TOO_MANY{"ten crates", Habit::Tries, isPoor, dreamOfMore};
static const Habit CRATE{"crate of the shop", Habit::Buys, goldenCrates, buyCrate};
static const Step SHOP{"shop", "all modes", Step::AllModes, takeFreeCrate};
static const Answer OFFER{"OfferDialog", "Window/Front/Close"};
