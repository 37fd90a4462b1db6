// What players see of each other. Ben, the other one, is there only by his requests.
#include <doctest/doctest.h>

#include "game/flow/events/OpenProfile.h"
#include "game/requests/DebugRequests.h"
#include "game/requests/HeroRequests.h"
#include "outside/windows/HomeRun.h"

using namespace Corvane::Core;
using namespace QV;
using namespace QV::Server;

namespace {
struct Profiles : HomeRun {
  // Registers Ben and keeps two things of his login: the hashed id, by which his profile is
  // opened, and the token, under which his requests are sent.
  Profiles() {
    auto login = registered("ben");
    ben = login->serverResult->hashedId;
    benToken = login->serverResult->token;
  }
  template <class T, class... Arguments> void asBen(Arguments&&... arguments) {
    // The token header is there for this one request. CHECK goes on after a failed answer, so the
    // header is still taken off; REQUIRE would leave the test before that.
    module->headers.push_back([this] { return TextMap::Entry("token", benToken); });
    CHECK(send<T>(arguments...)->isSuccess());
    module->headers.pop_back();
  }
  std::string text(const std::string& part) {
    return menu->object().find("PlayerProfileDialog/" + part)->get<engine::Label>()->text();
  }
  std::string ben, benToken;
};
}  // namespace

TEST_CASE_FIXTURE(Profiles, "a player's profile shows what he has made of himself") {
  // Both commands are only buffered here. Ben's profile shows the new name below, so they must
  // stand before asBen, whose request carries his token.
  module->BufferAction(ChangePlayerFlagCommand(5));
  module->BufferAction(ChangePlayerNameCommand(0, "Ben_10"));
  asBen<PickHeroServerAction>("Sarah", 0);
  publish(Events::OpenProfile{ben});
  CHECK(waitToSee("PlayerProfileDialog/Window/View"));
  CHECK(text("PlayerName") == "Ben_10");
  CHECK(text("Most") == "Sarah ·  --- ");
  CHECK(text("HeroesTitle") == "Heroes 1/21");
  CHECK(isSeen("PlayerProfileDialog/Window/Others/Report"));
  CHECK_FALSE(isSeen("PlayerProfileDialog/Window/Own"));

  // Opens the loadout on top of the profile, so the first Back must close that alone.
  run.tap("PlayerProfileDialog/Window/View/Heroes/Card");
  run.wait(0.5);
  CHECK(text("Loadout/Sheet/Title") == "Sarah's loadout");
  run.key(engine::Key::Back);  // closes what lies on top
  run.wait(0.5);
  CHECK_FALSE(isSeen("PlayerProfileDialog/Loadout"));
  CHECK(isSeen("PlayerProfileDialog"));

  publish(Events::OpenProfile{});  // from there to the player himself
  run.wait(0.5);
  CHECK(text("PlayerName") == player->data.playerName());
  CHECK(isSeen("PlayerProfileDialog/Window/Own/Edit"));
  run.key(engine::Key::Back);
  run.wait(0.5);
  CHECK_FALSE(isSeen("PlayerProfileDialog"));
}

TEST_CASE_FIXTURE(Profiles, "a profile that can't be had says so") {
  container().get<EventAggregator>().Subscribe<ServerError>(&*player, [](const ServerError& error) { error.Cancel(); });
  publish(Events::OpenProfile{"nobody"});
  CHECK(waitFor(
      [&] {
        // Time has to run between two looks, so that the refusal can come in and the hint be
        // shown.
        run.wait(0.1);
        return text("Hint") == "This profile can't be had now.";
      },
      600));
}
