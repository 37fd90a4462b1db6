// What costs real money: the store's stand-in takes none.
#include "outside/journey/steps/Step.h"
#include "outside/journey/steps/Traveller.h"

static bool subscribe(Traveller& player) {
  if (!player.press("MainScreen/XpPart/Plate") || !player.press("VipOfferDialog/Window/Offer/Weekly/Price"))
    return false;
  player.run.wait(0.5);
  player.picture("store");
  const bool isVip = player.press("StoreDialog/Window/Pay") && player.until("VipOfferDialog/Window/Active/Manage");
  player.run.wait(0.5);
  player.picture("vip");
  player.leave();
  return isVip && player.run.gone("VipOfferDialog");
}

static const Step SUBSCRIBE{"VIP", "all modes", Step::AllModes, subscribe};  // enough battles to have the XP pool
