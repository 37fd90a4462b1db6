// What leads out of the game: web pages, the community's chat, and the studio's survey.
#include <doctest/doctest.h>

#include "framework/device/URLOpener.h"
#include "framework/gui/TextWithLink.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/HomeEvents.h"
#include "game/social/InboxManager.h"
#include "playtests/windows/HomeRun.h"

using namespace Corvane::Core;

namespace {
// Follows the web pages that the game opens, without a real browser. While the fixture lives, the
// device's openBrowser only notes the address in opened and reports success, and closed counts how
// often URLOpener says that the page is gone. One test plays with the focus of the app, the other
// with the buttons of the main screen, whose settings it changes by set().
struct Links : HomeRun {
  Links() {
    engine::Device::get().openBrowser = [this](const std::string& url) {
      opened.push_back(url);
      return true;
    };
    hidden = URLOpener::OnBrowserHidden().add([this] { closed++; });
  }
  ~Links() {
    // The subscription ends first, because its callback counts in this object.
    hidden.end();
    engine::Device::get().openBrowser = usual;
  }
  // Starts from the file each time, so an earlier change to the same table isn't carried over. The
  // name must be in the first column, or nothing changes.
  void set(const std::string& table, const std::string& name, const std::string& value) {
    std::string error;
    Sheet sheet = readSheet("content/Configurations/" + table + ".json", error).value();
    for (auto& row : sheet)
      if (row[0] == name) row[1] = value;
    CHECK(container().get<TablesModule>().tables().UpdateConfiguration(table, sheet).empty());
  }
  std::vector<std::string> opened;
  int closed = 0;
  engine::Subscription hidden;
  // Initialised before the constructor's body runs, so it holds the device's own function and not
  // the one that replaces it.
  const std::function<bool(const std::string&)> usual = engine::Device::get().openBrowser;
};
}  // namespace

TEST_CASE_FIXTURE(Links, "a page is over when the player comes back to the game, or if he never left it") {
  URLOpener::OpenUrl("https://example.org/one");
  engine->focusApp(false);
  run.wait(10);
  CHECK(closed == 0);
  engine->focusApp(true);
  CHECK(closed == 1);
  URLOpener::OpenUrl("https://example.org/two");
  run.wait(1);
  CHECK(closed == 1);
  // The app never lost the focus, so no return can end this page. It counts as closed after a
  // while: not yet after one second, but after five.
  run.wait(4);
  CHECK(closed == 2);
  URLOpener::OpenUrl("https://example.org/three");
  URLOpener::DismissWebView();
  // The second call finds no open page and must not count again.
  URLOpener::DismissWebView();
  CHECK(closed == 3);
  CHECK(opened.size() == 3);
}

TEST_CASE_FIXTURE(Links, "home leads to the community and to questions, as far as there are any") {
  container().get<QV::Gui::ExternalWebLinks>().discordUrl = "";
  menu->open("MainScreen");
  REQUIRE(waitToSee("MainScreen/Play"));
  CHECK_FALSE(isSeen("MainScreen/Community"));
  CHECK_FALSE(isSeen("MainScreen/Questionary"));

  container().get<QV::Gui::ExternalWebLinks>().discordUrl = "https://example.org/chat";
  set("GeneralNumbers", "QuestionaryBattles", "0");
  set("StringConstants", "QuestionaryUrl", "file:///etc/passwd");  // no page: the button stays away
  // The buttons are judged anew on this event, after the settings have changed.
  publish(QV::Events::MainScreenButtonsChanged{});
  run.wait(0.5);
  CHECK_FALSE(isSeen("MainScreen/Questionary"));
  set("StringConstants", "QuestionaryUrl", "https://example.org/questions");
  publish(QV::Events::MainScreenButtonsChanged{});
  run.wait(0.5);
  CHECK(run.tap("MainScreen/Community"));
  CHECK(run.tap("MainScreen/Questionary"));
  CHECK(opened == std::vector<std::string>{"https://example.org/chat", "https://example.org/questions"});
  run.wait(1);
  CHECK_FALSE(isSeen("MainScreen/Questionary"));

  // A player who opens another screen so soon hasn't answered the survey: its button comes back.
  menu->open("SocialScreen");
  run.wait(2);
  menu->open("MainScreen");
  REQUIRE(waitToSee("MainScreen/Questionary"));
  run.wait(0.5);
  run.tap("MainScreen/Questionary");
  // Two seconds away were too few to count as an answer; 31 are enough.
  run.wait(31);
  untilReplied();
  CHECK(player->data.questionaryAnswered());
  CHECK(std::ranges::count(service<QV::Meta::InboxManager>().allMessages(), "ID_QuestionaryThanks",
                           [](const auto& letter) { return letter->title; }) == 1);
  CHECK_FALSE(isSeen("MainScreen/Questionary"));
}
