// A player asks for help, and the support answers.
#include <doctest/doctest.h>

#include "framework/gui/TextWithLink.h"
#include "framework/modules/LogModule.h"
#include "game/accounts/SupportDesk.h"
#include "playtests/windows/HomeRun.h"

using namespace QV;

TEST_CASE_FIXTURE(HomeRun, "the support button leads to the help pages, or to a mail, with the log's number") {
  std::string opened;
  // The browser is replaced for the whole process, so the former one is put back at the end: the
  // lambda refers to a string that dies with this test.
  const auto former = std::exchange(engine::Device::get().openBrowser, [&](const std::string& address) {
    opened = address;
    return true;
  });
  auto& desk = service<Meta::SupportDesk>();
  const std::string& log = container().get<Corvane::Core::LogModule>().logId;
  await(desk.SupportClick());
  CHECK(opened.starts_with("mailto:"));
  // An empty number would be found in every address, and the next check would prove nothing.
  REQUIRE_FALSE(log.empty());
  CHECK(opened.find(log) != opened.npos);
  CHECK_FALSE(std::filesystem::exists(Corvane::Core::LogModule::logsPath()));

  // The same click now takes the other way: with a page set, the address is that page with the
  // log's number as a parameter, and no mail.
  container().get<Gui::ExternalWebLinks>().helpUrl = "https://example.org/help";
  await(desk.SupportClick());
  CHECK(opened == "https://example.org/help?log-id=" + log);
  engine::Device::get().openBrowser = former;
}

TEST_CASE_FIXTURE(HomeRun, "whoever asks for help twice on a bad line sends his log once, and can go on") {
  int opened = 0, errors = 0;
  const auto former = std::exchange(engine::Device::get().openBrowser, [&](auto&) { return ++opened > 0; });
  container().get<Corvane::Core::EventAggregator>().Subscribe<Corvane::Core::ServerError>(&*player,
                                                                                          [&](auto&) { errors++; });
  // Only the first request that sends a log fails. The prefix is compared first, so requests of
  // other kinds don't use up the flag, and a second try gets through.
  own->setFaults([isFirst = true](const std::string& id) mutable {
    const bool isLost = id.starts_with("sendfilelogs") && std::exchange(isFirst, false);
    return isLost ? Fault{.kind = Fault::BadGateway, .delay = 100} : Fault{};
  });
  // Neither click is awaited, so the second one doesn't wait for the first to end. Both must still
  // open something, as the count of 2 below demands.
  for (int i = 0; i < 2; i++) (void)service<Meta::SupportDesk>().SupportClick();
  CHECK(waitFor([&] { return opened == 2 && !module->isProcessing(); }));
  CHECK(errors == 0);
  engine::Device::get().openBrowser = former;
}

TEST_CASE_FIXTURE(HomeRun, "the settings tell how many answers of the support wait") {
  auto& desk = service<Meta::SupportDesk>();
  std::string known;
  // The answer below reads this variable at the time of each question, so a later change of the
  // count is what the game hears next.
  int count = 3;
  // The ids are appended, not replaced: a second login with "42" would leave "4242", and the
  // comparison below would fail.
  desk.platform.login = [&](const std::string& id, const std::string&) { known += id; };
  desk.platform.askUnreadMessages = [&](auto answer) { answer(count); };
  refresh();
  refresh();
  CHECK(known == player->data.playerId());  // the support learns the id only once
  menu->open("SettingsDialog");
  REQUIRE(waitToSee("SettingsDialog/Support/Answers"));
  count = 0;
  engine->focusApp(false);
  engine->focusApp(true);  // he has read the answers meanwhile
  CHECK(waitToSee("SettingsDialog/Support/Answers", false));

  known.clear();  // the support also learns the id of a banned player
  publish(Corvane::Core::PlayerBannedServerError(R"({"playerId": "banned", "playerName": "Somebody"})"));
  CHECK(known == "banned");
}

TEST_CASE_FIXTURE(HomeRun, "the support reaches the player by the device's token, and its answers open first") {
  auto& desk = service<Meta::SupportDesk>();
  std::string token, shown;
  // The whole platform is replaced here, so functions that aren't named in this list fall back to
  // their defaults.
  desk.platform = {.login = [](auto&, auto&) {},
                   .askUnreadMessages = [](auto answer) { answer(1); },
                   .registerPushToken = [&](const std::string& told) { token = told; },
                   .showConversation = [&](const std::string& game) { shown = game; }};
  refresh();
  run.wait(0.2);
  CHECK(token == player->data.pushToken());  // the server knows the token, too
  CHECK_FALSE(token.empty());
  // The log may show only the first four characters: "abcdefgh" is written as "abcd...". The next
  // check makes sure that the full token is nowhere in it.
  CHECK(log.has("PN device token: desktop|" + token.substr(0, 4) + "..."));
  CHECK_FALSE(log.has(token));
  await(desk.SupportClick());
  CHECK(shown == "Brimvale Legends");
}
