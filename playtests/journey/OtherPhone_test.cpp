// A player gets another phone, on which he signs in to the same game platform.
#include <doctest/doctest.h>

#include <atomic>

#include "framework/accounts/SocialLoginProviders.h"
#include "game/accounts/AccountOffer.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/DebugRequests.h"
#include "playtests/journey/PlayerSession.h"

using Events::AccountRestoreOffer;

namespace {
struct Phone : PlayerSession {
  Phone() { signIn(); }

  // Has to run again after each restart, as the account services are bound to the object of the
  // present player and the offers to restore an account are heard through him.
  void signIn() {
    manager = services->bindNew<Meta::GameAccountManager>(player->object());
    services->bindNew<Meta::AccountOffer>(player->object());
    container().get<EventAggregator>().Subscribe<AccountRestoreOffer>(&*player,
                                                                      [this](auto& offer) { asked.push_back(offer); });
    CHECK(hasData());
  }
  // The same person, on a device that never had the game.
  void startNewPhone() {
    // Each folder's name is built from the last one: "data" is followed by "data1", then "data12".
    // So no phone finds the files of an earlier one.
    std::string former = engine::Device::get().dataFolder, next = former + std::to_string(++phones);
    // The game is left before its files are copied, and the folder is changed before the restart,
    // which has to read the new one. Only "platforms" comes along: the platform still knows its
    // user, while the game's own data is missing.
    leave();
    std::filesystem::create_directories(next);
    std::filesystem::copy_file(former + "/platforms", next + "/platforms");
    engine::Device::get().dataFolder = next;
    asked.clear();
    restart();
    enter();
    signIn();
  }
  Authentication& accounts() { return container().get<Authentication>(); }
  bool isLinked() { return accounts().primaryAccount().IsConnectedTo(container().get<PlayGamesLoginProvider>()); }
  // The card must name the present player and his present level, so one left from before a change
  // doesn't count. Without a card the answer is false.
  bool hasCard() {
    auto card = Meta::GameAccountManager::GetPlayerInfo(accounts().primaryAccount());
    return card && card->playerId == player->data.playerId() && card->level == player->data.playerLevel();
  }

  int phones = 0;
  std::vector<AccountRestoreOffer> asked;
  engine::Ref<Meta::GameAccountManager> manager;
};
}  // namespace

TEST_CASE_FIXTURE(Phone, "a card that couldn't be written is written with the next change") {
  CHECK(waitFor([&] { return isLinked() && hasCard(); }));
  bool isDown = true;
  // isDown is captured by reference, so clearing it later brings the identity service back without
  // setting the faults again.
  own->setFaults([&isDown](const std::string& id) {
    return isDown && id.starts_with("identity/") ? Fault{Fault::BadGateway} : Fault{};
  });
  const auto change = [&](int level) {
    CHECK(send<Server::DebugSetLevelExperienceServerAction>(level, 5000)->isSuccess());
    auto refresh = player->RefreshPlayerDayaAsync();
    CHECK(waitFor([&] { return refresh.isDone(); }));
  };
  change(5);
  // Gives the game time to try. The card still has the former level, as its writing fails all the
  // while.
  for (int i = 0; i < 500; i++) step();
  CHECK_FALSE(hasCard());
  isDown = false;
  auto refresh = player->RefreshPlayerDayaAsync();  // the same data, but now the identity service answers
  CHECK(waitFor([&] { return refresh.isDone() && hasCard(); }));
}

TEST_CASE_FIXTURE(Phone, "whichever request of the sign-in is lost, a player is found on his next phone") {
  REQUIRE(waitFor([&] { return isLinked() && hasCard(); }));
  std::atomic<int> seen = 1;  // requests to the identity service in one round; the 1 lets the first round begin
  // Round number lost drops the request of that number, counted from 0. If a round sees 3
  // requests, the loop ends once lost is 3, after 0, 1 and 2 were each lost once.
  for (int lost = 0; seen > lost; lost++) {
    CAPTURE(lost);
    seen = 0;
    own->setFaults([&seen, lost](const std::string& id) {
      // Only requests to the identity service get as far as seen++, so others are neither counted
      // nor dropped.
      return id.starts_with("identity/") && seen++ == lost ? Fault{Fault::BadGateway} : Fault{};
    });
    startNewPhone();
    CHECK(waitFor([&] { return !asked.empty(); }));
    own->setFaults(nullptr);
  }
}

TEST_CASE_FIXTURE(Phone, "what a player has reached is found on his next phone, if he wants it") {
  CHECK(waitFor([&] { return isLinked(); }));  // without a question, as the platform's user had no account yet
  std::string id = player->data.playerId();
  CHECK(send<Server::DebugSetLevelExperienceServerAction>(5, 5000)->isSuccess());
  auto refresh = player->RefreshPlayerDayaAsync();
  CHECK(waitFor([&] { return refresh.isDone(); }));
  CHECK(waitFor([&] { return hasCard(); }));
  CHECK(asked.empty());
  const int bucks = player->data.wallet.Get(Server::Currency::Bucks);

  startNewPhone();
  CHECK(waitFor([&] { return !asked.empty(); }));
  REQUIRE(asked.size() == 1);
  CHECK(asked[0].player.level == 5);
  std::string guest = player->data.playerId();
  CHECK(guest != id);
  // Time in which nobody answers the offer: without a decision, the player has to stay the guest.
  for (int i = 0; i < 100; i++) step();
  CHECK(player->data.playerId() == guest);

  module->BufferAction(Server::BattleAdBucksCommand());  // the guest's command, unsent when the other player comes
  manager->SwitchAccount(asked[0].account);
  CHECK(waitFor([&] { return player->data.playerId() == id; }));
  CHECK(player->data.playerLevel() == 5);
  // The guest's buffered command must not be credited to the player who returns.
  CHECK(player->data.wallet.Get(Server::Currency::Bucks) == bucks);
  CHECK(waitFor([&] { return hasCard(); }));
  CHECK(accounts().otherAccounts().empty());
}
