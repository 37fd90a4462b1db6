// Tests of the chat: they tap and type as a player does, and the game server is the real one.
#include <doctest/doctest.h>

#include "engine/core/Template.h"
#include "framework/gui/TextCheck.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/social/ChatSession.h"
#include "game/social/chat/ConnectionManager.h"
#include "game/social/clans/ClanManager.h"
#include "playtests/windows/HomeRun.h"

using namespace QV;
using Corvane::Core::ChatMessageReceivedEvent;

namespace {
// Starts each test with the chat online. What others write is published as an event, as if it had
// just been received, so no second player is needed; what the player writes himself goes the whole
// way through the interface.
struct Talk : HomeRun {
  Talk() : chats(service<ConnectionManager>()) {
    chats.Connect();
    // Sending needs the connection, so a test that can't get online stops here.
    REQUIRE(waitFor([&] { return chats.globalChat->isOnline; }));
  }
  void hear(int lines) {
    for (int i = 0; i < lines; i++) hear("line " + std::to_string(heard + 1));
    // Gives the dialog time to lay out the new lines before a test looks at them.
    run.wait(0.2);
  }
  void hear(const std::string& text) {
    publish(ChatMessageReceivedEvent<CoreChatMessage>{ConnectionManager::GLOBAL_CHANNEL,
                                                      {"ben", {{"text", text}, {"name", "Ben"}}, ++heard}});
  }
  // Hides HomeRun's function of the same name, which is why the tests write HomeRun::seen to look
  // up an object by its path. A line counts as in sight if its position lies within the view, even
  // if an edge is cut off.
  std::vector<std::pair<std::string, float>> seen() {  // the texts in sight and their places, from top to bottom
    const engine::Object& view = *menu->Get("ChatDialog")->object().find("View");
    std::vector<std::pair<std::string, float>> lines;
    for (auto* text : view.all<engine::Label>(engine::Search::ActiveOnly))
      if (text->object().name() == "MessageText" && view.rect()->contains(text->object().position()))
        lines.emplace_back(text->text(), text->object().position().y);
    // The y axis points up, so the greatest y comes first and back() is the lowest line.
    std::ranges::sort(lines, std::greater(), &std::pair<std::string, float>::second);
    return lines;
  }
  ConnectionManager& chats;
  // Counts the lines and also serves as their time stamp, so that each line is later than the one
  // before.
  int heard = 0;
};
}  // namespace

TEST_CASE_FIXTURE(Talk, "what the player writes goes out to all, and stands at the end") {
  publish(Events::OpenChat{});
  REQUIRE(waitToSee("ChatDialog/Empty"));
  CHECK(service<ChatSession>().isChatOpen());
  run.wait(0.5);
  run.tap("ChatDialog/Bar");
  run.wait(0.3);
  // The tags are there to show that markup is sent as plain text and comes back unchanged.
  run.type("Who <b>plays</b>?");
  run.key(engine::Key::Enter);
  REQUIRE(waitToSee("ChatDialog/Table/OwnLine"));
  CHECK_FALSE(isSeen("ChatDialog/InProgresIndicator"));
  CHECK(chats.globalChat->GetAllMessages().back().value("text") == "Who <b>plays</b>?");
  // His own line, in a chat he is looking at, must not count as news.
  CHECK(chats.globalChat->unseenMessages() == 0);
}

TEST_CASE_FIXTURE(Talk, "a title that only newer programs know isn't shown, and leaves no gap") {
  // "3" is a title this program has, "999" one it has not.
  for (const auto& [title, isKnown] : {std::pair("3", true), {"999", false}}) {
    CAPTURE(std::string(title));
    publish(ChatMessageReceivedEvent<CoreChatMessage>{
        ConnectionManager::GLOBAL_CHANNEL, {"ben", {{"text", "hi"}, {"name", "Ben"}, {"title", title}}, ++heard}});
    publish(Events::OpenChat{});
    REQUIRE(waitToSee("ChatDialog/Line"));
    CHECK(isSeen("ChatDialog/Line/Title") == isKnown);
    // A title takes 32 units of height. Without one the line must shrink to 112, rather than keep
    // an empty row.
    CHECK(HomeRun::seen("ChatDialog/Line").rect()->size().y == (isKnown ? 144 : 112));
    run.key(engine::Key::Back);
    REQUIRE(waitToSee("ChatDialog", false));
  }
}

TEST_CASE_FIXTURE(Talk, "a VIP is told by his tag, also when the chat opens again") {
  // The tag goes by the time at which the subscription ends, in seconds: 30 days of 86400 seconds
  // from now, so it is still running.
  const std::string until = std::to_string(std::time(nullptr) + 30 * 86400);
  publish(ChatMessageReceivedEvent<CoreChatMessage>{
      ConnectionManager::GLOBAL_CHANNEL, {"ben", {{"text", "hi"}, {"name", "Ben"}, {"vip", until}}, ++heard}});
  // The message comes only once, before the first round. In the second one the tag must come from
  // what the channel has kept.
  for (int i = 0; i < 2; i++) {
    publish(Events::OpenChat{});
    REQUIRE(waitToSee("ChatDialog/Line/VipTag"));
    CHECK(HomeRun::seen("ChatDialog/Line/VipTag").get<engine::Label>()->text() == "VIP");
    run.wait(0.5);
    run.key(engine::Key::Back);
    REQUIRE(waitToSee("ChatDialog", false));
  }
}

TEST_CASE_FIXTURE(Talk, "blanks alone don't go out, and the bar says again what it is for") {
  publish(Events::OpenChat{});
  REQUIRE(waitToSee("ChatDialog/Empty"));
  run.wait(0.5);
  const auto bar = [&] { return HomeRun::seen("ChatDialog/Bar/Hint").get<engine::Label>()->text(); };
  // Kept from before the first touch, for comparison with what the bar says after each attempt.
  const std::string hint = bar();
  const auto type = [&](const char* text) {
    run.tap("ChatDialog/Bar");
    run.wait(0.3);
    run.type(text);
  };
  // The last character is the wide blank of East Asian scripts. It isn't an ASCII space, so a
  // check for those alone would let the line through.
  type("  \u3000");
  run.key(engine::Key::Enter);
  run.wait(0.3);
  CHECK(bar() == hint);
  // The same again, but this time the typing ends with a touch elsewhere instead of Enter.
  type("  ");
  run.tap("ChatDialog/GlobalChat");  // puts the keyboard away
  run.wait(0.3);
  CHECK(bar() == hint);
  CHECK(isSeen("ChatDialog/Empty"));
  CHECK(chats.globalChat->GetAllMessages().empty());
}

TEST_CASE_FIXTURE(Talk, "no line is longer than 120 wide letters, also where a character is as wide as ten") {
  // Repeats a whole character, not a byte: the second one below takes three bytes in UTF-8, so its
  // text is three times as long in memory for the same number of characters.
  const auto written = [](const char* character) {
    std::string text;
    for (size_t i = 0; i < ChatChannelBase::CHAR_LIMIT; i++) text += character;
    return text;
  };
  publish(Events::OpenChat{});
  float longest = 0;
  for (const char* character : {"W", "﷽"}) {
    const std::string text = written(character);
    hear(text);
    run.wait(0.5);
    for (auto* label : menu->Get("ChatDialog")->object().find("View")->all<engine::Label>(engine::Search::ActiveOnly)) {
      // The view also holds names, ages and the line before; only the label with this very text is
      // measured.
      if (label->text() != text) continue;
      longest = std::max(longest, label->area().size().y);
      // The text must stay within its own bubble, however wide its characters are.
      CHECK(label->textArea().size().y <= label->area().size().y);
      // A full line of W has to be shown whole, whereas the much wider character has to be cut
      // off.
      CHECK(label->isWhole() == (text[0] == 'W'));
    }
  }
  // The higher of the two bubbles must lie between 300 and 360: high enough for the line of W, yet
  // with a limit for the other.
  CHECK(longest > 300);
  CHECK(longest < 360);
}

TEST_CASE_FIXTURE(Talk, "a line that was begun for one channel isn't offered in another") {
  // The clan feature and the Gold are granted first, so that the clan can be founded below.
  grant(Server::RewardType::ClanFeature, 1, "");
  grant(Server::RewardType::Currency, 900, "Gold");
  refresh();
  REQUIRE(await(service<Meta::ClanManager>().CreateClan("Day Owls", "0-3", 1)));
  publish(Events::OpenChat{});
  run.wait(0.5);
  // Goes to a tab and types into its bar without sending, so that the text stays behind as a
  // draft.
  const auto write = [&](std::string_view tab, const char* text) {
    for (int touch = 0; touch < 2; touch++) {  // the first one only puts the keyboard away
      run.tap(tab);
      run.wait(0.5);
    }
    run.tap("ChatDialog/Bar");
    run.wait(0.3);
    run.type(text);
  };
  const auto bar = [&] { return HomeRun::seen("ChatDialog/Bar/Hint").get<engine::Label>()->text(); };
  write("ChatDialog/ClanChat", "Only for us");
  // A single touch with the keyboard open only closes it. The clan's tab is still chosen, and the
  // bar shows its draft.
  run.tap("ChatDialog/GlobalChat");
  run.wait(0.5);
  CHECK(bar() == "Only for us");
  write("ChatDialog/GlobalChat", "Hello");
  run.key(engine::Key::Enter);
  REQUIRE(waitToSee("ChatDialog/Table/OwnLine"));
  // Were the drafts shared, this would read "Only for usHello".
  CHECK(chats.globalChat->GetAllMessages().back().value("text") == "Hello");
  // The clan's draft is back by now, and "!" is added to its end, which makes "Only for us!".
  write("ChatDialog/ClanChat", "!");
  run.tap("ChatDialog/ClanChat");
  run.wait(0.5);
  run.tap("ChatDialog/Bar/Send");  // sends the text in the bar, though no keyboard is open
  REQUIRE(waitToSee("ChatDialog/Table/OwnLine"));
  CHECK(chats.clanChannel->GetAllMessages().back().value("text") == "Only for us!");
}

TEST_CASE_FIXTURE(Talk, "a hundred new lines don't move whoever reads further up") {
  // Enough lines to fill far more than the view, so that there is something to scroll.
  hear(90);
  publish(Events::OpenChat{});
  REQUIRE(waitToSee("ChatDialog/Table/Line"));
  run.wait(0.5);
  CHECK(seen().back().first == "line 90");
  // Drags until the newest line is out of sight. The two seconds let the movement come to rest, or
  // the places noted next would still change by themselves.
  run.drag({270, 700}, {270, 300}, 0.5);
  run.wait(2);
  const auto read = seen();
  CHECK(read.back().first != "line 90");
  hear(100);
  // Compares places as well as texts, so a shift by a fraction of a line would be noticed.
  CHECK(seen() == read);
}

TEST_CASE_FIXTURE(Talk, "the level, the rank and the title of whoever writes can be read, also the longest") {
  // Takes a level of three digits, a rank of two and a long title at once, so that they compete
  // for the same row.
  publish(ChatMessageReceivedEvent<CoreChatMessage>{
      ConnectionManager::GLOBAL_CHANNEL,
      {"ben", {{"text", "Hi"}, {"name", "Ben"}, {"level", "100"}, {"rank", "13"}, {"title", "1"}}, 1}});
  publish(Events::OpenChat{});
  REQUIRE(waitToSee("ChatDialog/Table/Line/Level"));
  run.wait(0.5);
  CHECK(isSeen("ChatDialog/Table/Line/Rank"));
  CHECK(HomeRun::seen("ChatDialog/Table/Line/Title").get<engine::Label>()->text() == "Fresh Out of the Pod");
  // The row may not solve its lack of space by shrinking a text until it can't be read.
  CHECK(Corvane::Core::smallTexts(menu->Get("ChatDialog")->object()).empty());
}

TEST_CASE_FIXTURE(Talk, "what somebody wrote stays in its bubble when he shows another title") {
  publish(Events::OpenChat{});
  // The title goes from none to one and back. Each round measures all lines in view, so earlier
  // ones are checked again after the change.
  for (const char* title : {"0", "1", "0"}) {
    publish(ChatMessageReceivedEvent<CoreChatMessage>{
        ConnectionManager::GLOBAL_CHANNEL, {"ben", {{"text", "Hi"}, {"name", "Ben"}, {"title", title}}, ++heard}});
    run.wait(0.5);
    // "Hi" takes one row, which makes 46 units. The comparison allows for the rounding of the
    // layout.
    for (auto* text : menu->Get("ChatDialog")->object().find("View")->all<engine::Label>(engine::Search::ActiveOnly))
      if (text->object().name() == "MessageText") CHECK(text->object().rect()->size().y == doctest::Approx(46));
  }
}

TEST_CASE_FIXTURE(Talk, "a touch on what somebody wrote, or on his picture, leads to him") {
  // doctest runs the whole test once for each subcase: first with the line itself, then with the
  // picture inside it.
  std::string place = "ChatDialog/Table/Line";
  SUBCASE("what he wrote") {}
  SUBCASE("his picture") { place += "/PlayerIconGui"; }
  hear(1);
  publish(Events::OpenChat{});
  REQUIRE(waitToSee("ChatDialog/Table/Line"));
  run.wait(0.5);
  run.tap(place);
  CHECK(waitToSee("PlayerProfileDialog"));
}

TEST_CASE_FIXTURE(Talk, "a line that comes while somebody looks tells how old it is") {
  publish(Events::OpenChat{});
  run.wait(0.5);
  // Taken from the server's clock, not from the device's, as ages are told by it.
  const auto now = int64_t(player->serverTime.currentTimeStamp());
  publish(ChatMessageReceivedEvent<CoreChatMessage>{ConnectionManager::GLOBAL_CHANNEL,
                                                    {"ben", {{"text", "Hi"}, {"name", "Ben"}}, now}});
  REQUIRE(waitToSee("ChatDialog/Table/Line"));
  // Lets the line grow about two seconds old. Only the "s" is looked for below, since the exact
  // number depends on the moment.
  run.wait(2);
  const auto* age = HomeRun::seen("ChatDialog/Table/Line/ReceivedTimeAgo").get<engine::Label>();
  CHECK(age->text().find('s') != std::string::npos);
}

TEST_CASE_FIXTURE(Talk, "home counts what is new in the talk that its button opens, not in the clan's") {
  constexpr const char* NEWS = "ChatWidget/Talk/Chat/News";
  grant(Server::RewardType::ClanFeature, 1, "");
  grant(Server::RewardType::Currency, 900, "Gold");
  refresh();
  REQUIRE(await(service<Meta::ClanManager>().CreateClan("Day Owls", "0-3", 1)));
  // Written straight into the data instead of fighting, and before the main screen opens, so that
  // it finds the chat open.
  player->data.battleAnalytics().gameModsData["Deathmatch"].played = 2;  // so many battles open the chat
  menu->open("MainScreen");
  REQUIRE(waitToSee("ChatWidget/Talk/Chat"));
  publish(ChatMessageReceivedEvent<CoreChatMessage>{chats.clanChannel->channelName,
                                                    {"ben", {{"text", "Hi"}, {"name", "Ben"}}, 1}});
  run.wait(0.2);
  // The clan's line must have arrived as news, or its absence from the button would mean nothing.
  REQUIRE(chats.clanChannel->unseenMessages() > 0);
  CHECK_FALSE(isSeen(NEWS));
  hear(1);
  CHECK(isSeen(NEWS));
}

namespace {
// Takes the place of the real game flow, with a party whose state, seat and joining a test sets at
// will. It binds itself into the container it is given, and only a dialog created with that
// container sees it.
struct Party : GameFlowManager {
  explicit Party(engine::Container& services) { services.bind(*this); }
  Events::TeamCreatingState teamState() const override { return state; }
  int inTeamIndex() const override { return seat; }
  bool isJoining() const override { return joins; }
  Events::TeamCreatingState state = Events::TeamCreatingState::WaitingTillAllReady;
  int seat = 0;
  bool joins = false;
};
}  // namespace

TEST_CASE_FIXTURE(Talk, "the chat gives way to a party that the player has joined, but not to a friend who joins his") {
  // Builds on the menu's container, so that the dialog still finds all other services there. It is
  // declared before the party and therefore outlives it.
  engine::Container services{&menu->container()};
  Party party(services);
  auto& chat = *engine::Template::create("ChatDialog", &menu->object(), &services)->get<Corvane::Core::GUIDialog>();
  // Puts the party into a state, announces the change, and tells a second later whether the chat
  // is still open.
  const auto staysOpen = [&](Events::TeamCreatingState state, int seat, bool isJoining) {
    party.state = state;
    party.seat = seat;
    party.joins = isJoining;
    publish(Events::GameStatusChangedEvent{});
    run.wait(1);
    return chat.isActive();
  };
  using enum Events::TeamCreatingState;
  for (const bool isOpenedLate : {false, true}) {  // true: while he waits to be let in
    CAPTURE(isOpenedLate);
    chat.object().setActive(false);
    // Called only to set the state, its answer is not used. The flag doubles as the seat: 0 for no
    // team, 1 for a guest in somebody else's.
    staysOpen(isOpenedLate ? MatchedWithLeader : NoTeam, isOpenedLate, isOpenedLate);
    chat.ShowDialog();
    run.wait(1);
    if (!isOpenedLate) {
      // Seat 0 is the party's own leader, so a friend has joined him, and the chat may stay.
      CHECK(staysOpen(WaitingTillAllReady, 0, false));
      CHECK(staysOpen(NoTeam, 0, false));
    }
    CHECK(staysOpen(MatchedWithLeader, 1, true));  // he may still be refused
    // Only the last argument differs from the line before: he is no longer waiting but has been
    // let in, and now the chat has to close.
    CHECK_FALSE(staysOpen(MatchedWithLeader, 1, false));
  }
  // Destroyed by hand, since the dialog uses the container and the party, which both end with this
  // test.
  chat.object().destroy();
}

TEST_CASE_FIXTURE(Talk, "whoever read the clan's talk last finds it again, but first what his party has written") {
  grant(Server::RewardType::ClanFeature, 1, "");
  grant(Server::RewardType::Currency, 900, "Gold");
  refresh();
  REQUIRE(await(service<Meta::ClanManager>().CreateClan("Day Owls", "0-3", 1)));
  engine::Container services{&menu->container()};
  // Left at its defaults, the party is waiting for all to be ready, so the dialog offers a party
  // tab.
  const Party party(services);
  engine::Object& dialog = *engine::Template::create("ChatDialog", &menu->object(), &services);
  const auto isChosen = [&](std::string_view tab) { return dialog.find(tab)->find("Chosen")->isActive(); };
  // Switching the object off and on makes the dialog choose its tab anew.
  const auto openAnew = [&] {
    dialog.setActive(false);
    dialog.setActive(true);
    run.wait(0.1);
  };
  openAnew();
  // No tab has been read so far, so the party's comes first.
  CHECK(isChosen("PartyChat"));
  dialog.find("ClanChat")->below<engine::Button>()->click();
  openAnew();
  // Without news from the party, the tab he read last wins.
  CHECK(isChosen("ClanChat"));
  dialog.setActive(false);
  // Handed straight to the channel while the dialog is closed, so that the line is still unread
  // when it opens.
  REQUIRE(chats.partyChat->receive(R"({"data": {"text": "Ready?"}})", "ben", "Ben", 1));
  openAnew();
  CHECK(isChosen("PartyChat"));
  dialog.destroy();
}
