#include <doctest/doctest.h>

#include "servers/gameserver/AccountDevice.h"

using namespace Corvane::Core;
using namespace QV::Server;

namespace {
struct Device : AccountDevice {
  std::shared_ptr<QvRegisterOrLoginAction> registerWith(const std::string& idToken, const std::string& id) {
    return std::make_shared<QvRegisterOrLoginAction>("", idToken, id, "English", "base");
  }
};
}  // namespace

TEST_CASE_FIXTURE(Device, "a new player is a guest before he knows it, and the same one after each restart") {
  std::string guest = ready();
  CHECK_FALSE(guest.empty());
  CHECK(accounts().primaryAccount().isGuestAccount());
  std::string token = await(accounts().primaryAccount().GetLoginToken());
  auto registered = send(registerWith(token, guest));
  REQUIRE(registered->isSuccess());
  std::string player = registered->serverResult->hashedId;

  restartServer();
  startClient();
  CHECK(ready() == guest);
  token = await(accounts().primaryAccount().GetLoginToken());
  CHECK(send(registerWith(token, guest))->serverResult->hashedId == player);
  CHECK(log.problems.empty());
  CHECK_FALSE(log.has(token));
}

TEST_CASE_FIXTURE(Device, "the game server takes only tokens of the identity service, for an hour, for their user") {
  std::string guest = ready();
  Project::current().container().get<EventAggregator>().GetEvent<ServerError>().Subscribe(
      [](const ServerError& error) { error.Cancel(); });
  std::string token = await(accounts().primaryAccount().GetLoginToken());
  CHECK_FALSE(send(registerWith(guest + ".proof", guest))->isSuccess());
  CHECK_FALSE(send(registerWith(token, "somebody else"))->isSuccess());
  CHECK(send(registerWith(token, guest))->isSuccess());
  server->skipTime(3601);
  auto late = send(registerWith(token, guest));
  CHECK(int(late->dataBaseResultObject()->id) == 3000);
}

TEST_CASE_FIXTURE(Device, "whoever signed out of all accounts gets his own back through a platform, in the same run") {
  std::string guest = ready();
  signIn();
  REQUIRE(await(accounts().LinkLoginProviderToPrimaryAccountAsync(platform())) == LinkingResult::Succeeded);
  await(accounts().SignoutOfAllAccountsAsync());
  CHECK(accounts().primaryAccount().firebaseAccountId().empty());
  platform().Logout();
  signIn();
  REQUIRE(accounts().otherAccounts().size() == 1);
  CHECK(await(accounts().SwitchToAccountAsync(accounts().otherAccounts()[0])));
  CHECK(accounts().primaryAccount().firebaseAccountId() == guest);
}

namespace {
struct Traveller : Device {
  GameServer other{{}};
  std::string at;  // the server's name; empty: none, as in logins of older versions

  void connect() override {
    AccountDevice::connect();
    if (!at.empty()) module->enviroment->object().setName(at);
    if (at == "other") module->enviroment->url = other.url();
  }
  PlayerLogin& login() { return Project::current().container().get<PlayerLogin>(); }
  // Starts the game with the server `name`, as the player whose login the device has saved for that server, or as a new
  // guest. Returns the id of the player's account.
  std::string playAt(const std::string& name) {
    at = name;
    startClient();
    ready();
    REQUIRE(await(accounts().primaryAccount().CheckAndRecreateAccount()));
    const std::string id = accounts().primaryAccount().firebaseAccountId();
    if (login().loginData.GetLogin().firebaseAccountId != id)
      login().loginData.GetLogin() = {.token = "of " + id, .firebaseAccountId = id};
    login().Save();
    login().confirm();
    return id;
  }
};
}  // namespace

TEST_CASE_FIXTURE(Traveller, "whoever tries another server is the same player when he is back") {
  const std::string home = playAt("home"), away = playAt("other");
  CHECK(away != home);
  CHECK(playAt("home") == home);
  CHECK(login().loginData.GetLogin().token == "of " + home);
  CHECK(playAt("other") == away);
}

TEST_CASE_FIXTURE(Traveller,
                  "whoever has played before servers had names is known where he was, wherever he goes first") {
  const std::string former = playAt("");
  at = "other";
  startClient();
  ready();
  login().Save();  // the game may save the login of `former` for "other" before that server has refused it
  CHECK(playAt("other") != former);
  CHECK(playAt("home") == former);
  CHECK(login().loginData.GetLogin().token == "of " + former);
  CHECK(playAt("a third one") != former);  // the login belongs to "home": no other server is asked about it
}
