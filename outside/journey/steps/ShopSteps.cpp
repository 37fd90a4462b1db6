// The shop, which opens with the first offer.
#include "outside/journey/steps/Step.h"
#include "outside/journey/steps/Traveller.h"

// What is free there, he takes.
static bool takeFreeCrate(Traveller& player) {
  if (!player.press("BottomWidget/Shop") || !player.until("ShopScreen")) return false;
  player.picture("shop");
  if (!player.press("ShopScreen/Tabs/Crates")) return false;
  player.run.wait(1);
  return player.press("ShopScreen/Sections/Crates/Items/Item/Price") && player.press("CratePurchaseDialog/One") &&
         player.until("RewardDialog") && player.goHome();
}

static const Step SHOP{"shop", "all modes", Step::AllModes, takeFreeCrate};
static const Answer OFFER{"OfferDialog", "Window/Front/Close"};
