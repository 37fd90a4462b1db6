// Linking, switching, unlinking and signing out take several requests each. Whichever of them fails, and however, the
// player still has the account that he played with.
#include <doctest/doctest.h>
#include <unistd.h>

#include <atomic>
#include <set>

#include "framework/accounts/SocialLoginProviders.h"
#include "servers/gameserver/AccountDevice.h"

using namespace Corvane::Core;

namespace {
enum class Trouble { Refused, CutBefore, CutAfter, Killed };

struct TroubledDevice : AccountDevice {
  std::string guest, other;  // ids of the guest who plays, and of the account that the platform knows
  std::atomic<int> seen = 0;

  // A guest signs in to a platform whose user has another account already.
  void meetOther() {
    guest = ready();
    signIn();
    REQUIRE(accounts().otherAccounts().size() == 1);
    other = accounts().otherAccounts()[0].firebaseAccountId();
  }
  // Runs an operation, and lets its request of this number fail, counted from 0. False: it took fewer requests.
  template <class T> bool tryWith(Trouble trouble, int request, engine::Task<T> (*operation)(TroubledDevice&)) {
    server->setFaults([this, trouble, request](const std::string& id) -> Fault {
      if (!id.starts_with("identity/") || seen++ != request || trouble == Trouble::Killed) return {};
      return {trouble == Trouble::Refused     ? Fault::BadGateway
              : trouble == Trouble::CutBefore ? Fault::CutBefore
                                              : Fault::CutAfter};
    });
    auto task = operation(*this);
    waitFor([&] { return task.isDone() || (trouble == Trouble::Killed && seen > request); });
    usleep(trouble == Trouble::Killed ? 3000 : 0);  // lets the server finish, though the client won't hear of it
    bool wasReached = seen > request;
    server->setFaults(nullptr);
    return wasReached;
  }
  // All accounts that can be played with after the next start.
  std::set<std::string> reachable() {
    startClient();
    std::set<std::string> ids{ready()};
    signIn();
    for (const FirebaseAccount& account : accounts().otherAccounts()) ids.insert(account.firebaseAccountId());
    return ids;
  }
};

engine::Task<LinkingResult> link(TroubledDevice& device) {
  return device.accounts().LinkLoginProviderToPrimaryAccountAsync(device.platform());
}
engine::Task<bool> switchOver(TroubledDevice& device) {
  return device.accounts().SwitchToAccountAsync(device.accounts().otherAccounts()[0]);
}
engine::Task<bool> unlink(TroubledDevice& device) {
  return device.accounts().UnlinkProviderFromAccountAsync(device.accounts().primaryAccount(),
                                                          device.platform().providerId(), true);
}
engine::Task<> signOut(TroubledDevice& device) {
  co_await device.accounts().SignoutOfAllAccountsAsync();
  co_await engine::until([&] { return device.seen > 0; });  // the identity service hears of the sign-out a little later
}

const Trouble ALL[] = {Trouble::Refused, Trouble::CutBefore, Trouble::CutAfter, Trouble::Killed};

template <class T, class Check>
void tryAll(engine::Task<T> (*operation)(TroubledDevice&), bool linksFirst, Check check) {
  for (Trouble trouble : ALL)
    for (int request = 0;; request++) {
      TroubledDevice device;
      device.meetOther();
      if (linksFirst) REQUIRE(device.await(link(device)) == LinkingResult::Succeeded);
      if (!device.tryWith(trouble, request, operation)) break;
      CAPTURE(int(trouble));
      CAPTURE(request);
      check(device);
    }
}
}  // namespace

TEST_CASE("a link that fails leaves both accounts, or has succeeded") {
  tryAll(link, false, [](TroubledDevice& device) {
    auto reachable = device.reachable();
    CHECK(device.accounts().primaryAccount().firebaseAccountId() == device.guest);
    bool isLinked = device.accounts().primaryAccount().IsConnectedTo(device.platform());
    CHECK((isLinked || reachable.contains(device.other)));
  });
}

TEST_CASE("a switch that fails leaves the player where he was, or he has arrived") {
  tryAll(switchOver, false, [](TroubledDevice& device) {
    std::string before = device.accounts().primaryAccount().firebaseAccountId();
    auto reachable = device.reachable();
    CHECK((before == device.guest || before == device.other));
    CHECK(reachable.contains(device.other));
    if (before == device.guest) CHECK(reachable.contains(device.guest));
  });
}

TEST_CASE("whoever takes a platform from his account, or fails to, stays who he is") {
  tryAll(unlink, true, [](TroubledDevice& device) {
    device.reachable();
    CHECK(device.accounts().primaryAccount().firebaseAccountId() == device.guest);
  });
}

TEST_CASE("whoever signs out comes back through his platform") {
  tryAll(signOut, true, [](TroubledDevice& device) { CHECK(device.reachable().contains(device.guest)); });
}
