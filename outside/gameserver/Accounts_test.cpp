/*
 * Plays a device's account through its life: first start as a guest, registration at the game
 * server, a restart, signing out and coming back. Device adds the registration request to the
 * fixture, whose client and server the cases drive through ready(), send() and await(). A token is
 * fetched from the primary account before it is sent.
 */
#include <doctest/doctest.h>

#include "outside/gameserver/AccountDevice.h"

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
  // A fresh token for the same guest must lead to the same player, so the server kept him over the
  // restart.
  CHECK(send(registerWith(token, guest))->serverResult->hashedId == player);
  CHECK(log.problems.empty());
  CHECK_FALSE(log.has(token));
}

TEST_CASE_FIXTURE(Device, "the game server takes only tokens of the identity service, for an hour, for their user") {
  std::string guest = ready();
  // The refusals below are expected, so their error events are cancelled.
  Project::current().container().get<EventAggregator>().GetEvent<ServerError>().Subscribe(
      [](const ServerError& error) { error.Cancel(); });
  std::string token = await(accounts().primaryAccount().GetLoginToken());
  CHECK_FALSE(send(registerWith(guest + ".proof", guest))->isSuccess());
  CHECK_FALSE(send(registerWith(token, "somebody else"))->isSuccess());
  // The same token passes with its own user, so the refusal before was about the name.
  CHECK(send(registerWith(token, guest))->isSuccess());
  // One second more than an hour.
  server->skipTime(3601);
  auto late = send(registerWith(token, guest));
  CHECK(int(late->dataBaseResultObject()->id) == 3000);
}

TEST_CASE_FIXTURE(Device, "who signed out of all accounts gets his own back through a platform, in the same run") {
  std::string guest = ready();
  signIn();
  // The link has to exist before signing out, since it is the way back to the guest's account.
  REQUIRE(await(accounts().LinkLoginProviderToPrimaryAccountAsync(platform())) == LinkingResult::Succeeded);
  await(accounts().SignoutOfAllAccountsAsync());
  CHECK(accounts().primaryAccount().firebaseAccountId().empty());
  platform().Logout();
  signIn();
  // Signing in at the platform again offers the linked account but doesn't switch to it by itself.
  REQUIRE(accounts().otherAccounts().size() == 1);
  CHECK(await(accounts().SwitchToAccountAsync(accounts().otherAccounts()[0])));
  CHECK(accounts().primaryAccount().firebaseAccountId() == guest);
}
