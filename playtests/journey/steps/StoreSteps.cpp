// Steps that buy something for real money. The store is a stand-in, so nobody is charged.
#include "playtests/journey/steps/Step.h"
#include "playtests/journey/steps/Traveller.h"

static bool subscribe(Traveller& player) {
  constexpr int TAPS = 3;  // a hint about something new may lie over the button: the first tap closes it
  for (int taps = 0; taps < TAPS && !player.run.until("VipOfferDialog", 1); taps++)
    if (!player.press("MainScreen/XpPart/Plate")) return false;
  if (!player.press("VipOfferDialog/Window/Offer/Weekly/Price")) return false;
  player.run.wait(0.5);
  player.picture("store");
  const bool isVip = player.press("StoreDialog/Window/Pay") && player.until("VipOfferDialog/Window/Active/Manage");
  player.run.wait(0.5);
  player.picture("vip");
  player.leave();
  return isVip && player.run.gone("VipOfferDialog");
}

// When the window no longer offers the pass, but only the bundle with further tiers, the pass has been bought.
static bool buyPass(Traveller& player) {
  if (!player.press("MainScreen/SeasonPass") || !player.press("SeasonPassScreen/Strip/Buy") ||
      !player.until("PassOfferDialog"))
    return false;
  player.run.wait(1);
  player.picture("pass offer");
  const bool isPaid = player.press("PassOfferDialog/Window/Parts/Pass/Buy/Price") &&
                      player.press("StoreDialog/Window/Pay") && player.run.gone("PassOfferDialog/Window/Parts/Pass");
  player.run.wait(1);
  player.leave();
  return isPaid && player.run.gone("PassOfferDialog") && player.goHome();
}

static const Step LEGENDARY_PASS{"legendary pass", "all modes", Step::AllModes, buyPass};
// The XP pool's button, which opens the VIP offer, appears only after some battles: so this step follows "all modes".
static const Step SUBSCRIBE{"VIP", "all modes", Step::AllModes, subscribe};
static const Answer PASS_OFFER{"PassOfferDialog", "Window/Front/Close"}, BANK{"PiggyBankDialog", "Window/Close"},
    VIP{"VipOfferDialog", "Window/Close"};
