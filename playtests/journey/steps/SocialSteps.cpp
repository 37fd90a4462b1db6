// Letters, the chat and friends.
#include "playtests/journey/steps/SocialSteps.h"

#include "game/flow/player/PlayerManager.h"
#include "game/social/FriendsManager.h"
#include "game/social/InboxManager.h"
#include "game/social/clans/ClanManager.h"
#include "playtests/journey/steps/Step.h"
#include "playtests/journey/steps/Traveller.h"

bool openSocial(Traveller& player, const std::string& tab) {
  if (!player.press("BottomWidget/Buttons/Clan") || !player.press("SocialScreen/TabButtons/" + tab)) return false;
  player.run.wait(0.5);
  return true;
}

static const Answer LETTER{"InboxDialog", "Window/Close"};

// The first letter has opened by itself. Its gift still waits in the list of letters.
static bool takeGift(Traveller& player) {
  if (!player.press("InboxWidget/Letters") || !player.run.until("InboxDialog/Messages/Row/Gift")) return false;
  player.run.wait(0.5);
  player.run.tap("InboxDialog/Messages/Row/Gift");
  player.run.wait(0.5);
  player.picture("letter");
  player.run.tap("InboxDialog/Content/Claim");
  const bool isGiven = player.run.until("RewardDialog");
  return player.goHome() && isGiven;
}

static int lettersUnread() {
  const auto& inbox = Traveller::services().get<QV::Meta::InboxManager>();
  return inbox.isInboxUnlocked() ? inbox.unreadMessagesOrRewardsAmountSlow() : 0;
}

// Reads the letters with a red badge, and takes the gifts in them.
static bool readLetters(Traveller& player) {
  constexpr int MOST = 5;  // letters at once
  for (int i = 0; i < MOST && lettersUnread() > 0; i++) {
    if (!player.press("InboxWidget/Letters") || !player.run.until("InboxDialog/Messages/Row")) return false;
    const engine::Object* letter = player.findInList(
        "InboxDialog/View", [](const engine::Object& row) { return row.find("RedBadge", engine::Search::ActiveOnly); });
    if (!letter) return false;
    player.tapOn(*letter);
    player.run.wait(0.5);
    if (player.run.until("InboxDialog/Content/Claim", 0)) player.run.tap("InboxDialog/Content/Claim");
    player.run.wait(1);
    if (!player.goHome()) return false;
  }
  return true;
}

static const Habit LETTERS{"letters", Habit::Takes, lettersUnread, readLetters};
static const Step GIFT{"letter's gift", "battles", Step::Everybody, takeGift};

static bool writeLine(Traveller& player) {
  constexpr double PATIENCE = 300;  // seconds of game time, which runs much faster than the chat server
  constexpr int TRIES = 5;          // attempts to send the line; the bar keeps its text if the connection breaks
  if (!player.press("ChatWidget/Chat") || !player.until("ChatDialog")) return false;
  bool isSaid = false;
  for (int i = 0; i < TRIES && !isSaid; i++) {
    if (!player.run.gone("ChatDialog/OfflineIndicator", PATIENCE) || !player.press("ChatDialog/Bar")) return false;
    player.run.wait(0.3);
    if (i == 0) player.run.type("Who plays with me?");
    player.run.key(engine::Key::Enter);
    isSaid = player.run.until("ChatDialog/Table/OwnLine", PATIENCE / TRIES);
  }
  player.picture("chat");
  player.leave();
  return isSaid && player.run.gone("ChatDialog");
}

static int isInClan() { return Traveller::services().get<QV::Meta::ClanManager>().isInClan(); }

static const Habit SAY{"line written", Habit::Tries, [] { return 1; }, writeLine};
static const Step TALK{"line written", "letter's gift", Step::Everybody, writeLine};

// Sends a clanmate a friend request. If the clanmate has already sent one himself, they are friends at once.
static bool askClanmate(Traveller& player) {
  const auto& friends = Traveller::services().get<QV::Meta::FriendsManager>();
  if (!openSocial(player, "Clan") || !player.press("SocialScreen/MyClan/People") ||
      !player.until("ClanDetailsDialog/Rows/Member"))
    return false;
  const engine::Object* mate = player.findInList("ClanDetailsDialog/View", [](const engine::Object& row) {
    return row.name() == "Member" && !row.find("Own", engine::Search::ActiveOnly);
  });
  if (!mate) return false;
  player.tapOn(*mate);
  if (!player.press("PlayerProfileDialog/Friend/Add")) return false;
  const bool isAsked = player.until("PlayerProfileDialog/Friend/Sent");
  player.picture("friend");
  return isAsked || friends.totalFriendsCount() > 0;
}
static bool makeFriend(Traveller& player) {
  constexpr int PATIENCE = 120;  // seconds in which a clanmate accepts the request
  const auto& friends = Traveller::services().get<QV::Meta::FriendsManager>();
  if (friends.totalFriendsCount() == 0 && !askClanmate(player)) return false;
  player.server.skipTime(PATIENCE);
  for (int i = 0; i < PATIENCE && friends.totalFriendsCount() == 0; i++) {
    auto refreshed = Traveller::services().get<QV::Meta::PlayerManager>().RefreshPlayerDayaAsync();
    while (!refreshed.isDone()) player.run.wait(0.1);
  }
  if (!player.goHome() || !openSocial(player, "Friends") || !player.until("SocialScreen/Friends/Friend")) return false;
  player.picture("friends");
  return player.goHome();
}

static const Habit ASK{"a friend", Habit::Tries, isInClan, makeFriend};
static const Step FRIEND{"a friend", "clan", Step::AllModes, makeFriend};
