#pragma once
// For tests: a client whose player can sign in to his account through a social login provider.

#include "framework/accounts/Authentication.h"
#include "framework/accounts/SocialLoginProviders.h"
#include "servers/gameserver/TestClient.h"

struct AccountDevice : TestClient {
  Corvane::Core::Authentication& accounts() {
    return Corvane::Core::Project::current().container().get<Corvane::Core::Authentication>();
  }
  Corvane::Core::ILoginProvider& platform() {
    return Corvane::Core::Project::current().container().get<Corvane::Core::FacebookLoginProvider>();
  }
  std::string ready() {
    await(accounts().WaitForInitializationAsync());
    return accounts().primaryAccount().firebaseAccountId();
  }
  void signIn() { REQUIRE(await(accounts().LoginAndInitializeProvider(platform()))); }
};
