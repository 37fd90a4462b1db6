// Letters and friends.
#include "outside/journey/steps/Step.h"
#include "outside/journey/steps/Traveller.h"

static const Answer LETTER{"InboxDialog", "Window/Close"};

// The first letter opened by itself; its gift waits.
static bool takeGift(Traveller& player) {
  // The row is waited for as well, since the window can be there before its letters.
  if (!player.press("InboxWidget/Letters") || !player.run.until("InboxDialog/Messages/Row")) return false;
  player.run.wait(0.5);
  player.run.tap("InboxDialog/Messages/Row");
  player.run.wait(0.5);
  player.picture("letter");
  player.run.tap("InboxDialog/Content/Claim");
  // Kept for the end, so that he goes home even if no reward came; otherwise the next step would
  // start in this window.
  const bool isGiven = player.run.until("RewardDialog");
  return player.goHome() && isGiven;
}

static const Step GIFT{"letter's gift", "battles", Step::Everybody, takeGift};

static bool writeLine(Traveller& player) {
  if (!player.press("ChatWidget/Chat") || !player.press("ChatDialog/Bar")) return false;
  player.run.wait(0.3);
  player.run.type("Who plays with me?");
  player.run.key(engine::Key::Enter);
  // Kept too: the chat is left in either case, and the step counts only if the window has gone as
  // well.
  const bool isSaid = player.run.until("ChatDialog/Table/OwnLine");
  player.picture("chat");
  player.leave();
  return isSaid && player.run.gone("ChatDialog");
}

static const Step TALK{"line written", "letter's gift", Step::Everybody, writeLine};
