// Letters and friends.
#include "outside/journey/steps/Step.h"
#include "outside/journey/steps/Traveller.h"

static const Answer LETTER{"InboxDialog", "Window/Close"};

// The first letter opened by itself; its gift waits.
static bool takeGift(Traveller& player) {
  if (!player.press("InboxWidget/Letters") || !player.run.until("InboxDialog/Messages/Row")) return false;
  player.run.wait(0.5);
  player.run.tap("InboxDialog/Messages/Row");
  player.run.wait(0.5);
  player.picture("letter");
  player.run.tap("InboxDialog/Content/Claim");
  const bool isGiven = player.run.until("RewardDialog");
  return player.goHome() && isGiven;
}

static const Step GIFT{"letter's gift", "battles", Step::Everybody, takeGift};
