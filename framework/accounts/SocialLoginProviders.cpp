/*
 * Signs the player in with a game platform, records the platform's user in the login of the
 * current server, and gets credentials for the identity service. The stored login, not the
 * platform, tells userId().
 */
#include "framework/accounts/SocialLoginProviders.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"

namespace Corvane::Core {
using engine::Task;

COMPONENT(EngineSocialLoginProvider)
COMPONENT(PlayGamesLoginProvider)
COMPONENT(GameCenterLoginProvider)
COMPONENT(FacebookLoginProvider)
COMPONENT(AppleLoginProvider)

std::string EngineSocialLoginProvider::userId() const {
  const auto& logged = m_Login->loginData.GetLogin().loggedProviders;
  auto found = logged.find(providerId());
  return found == logged.end() ? "" : found->second;
}

Task<bool> EngineSocialLoginProvider::LoginAsync() {
  // Calls during a running attempt share its task, so the player isn't asked twice. Once it is
  // done, the next call starts a new attempt.
  if (!m_LoginAttemptTask || m_LoginAttemptTask->isDone()) m_LoginAttemptTask = login();
  return *m_LoginAttemptTask;
}

Task<bool> EngineSocialLoginProvider::login() {
  engine::logInfo(providerId() + " LoginAsync");
  bool isSignedIn = co_await m_Platform->authenticate(providerId());
  if (!isSignedIn) co_return false;
  std::string user = m_Platform->userId(providerId());
  m_Login->loginData.AddLoggedProvider(providerId(), user);
  m_Login->Save();
  // Comes after saving, so listeners already find the user in the login data.
  Logged(user);
  co_return true;
}

void EngineSocialLoginProvider::Logout() {
  // Only forgets the user on this device; the platform isn't told.
  m_Login->loginData.RemoveLoggedProvider(providerId());
  m_Login->Save();
}

Task<std::optional<Credential>> EngineSocialLoginProvider::GenerateFirebaseCredentialAsync() {
  if (!isAuthenticated()) {
    bool isLogged = co_await LoginAsync();
    if (!isLogged) {
      engine::logError(providerId() + " authentication failed. Firebase credentials cannot be generated.");
      co_return std::nullopt;
    }
  }
  std::optional<Credential> credential = co_await m_Platform->credential(providerId());
  co_return credential;
}

Task<> PlayGamesLoginProvider::loginAfterConsent() {
  // No login starts on its own before the player has agreed.
  co_await m_GdprModule->WaitForConsent();
  engine::logInfo("#GPGS# Login provider activated, checking if already logged in");
  BeginLogin();
}

void FacebookLoginProvider::Logout() {
  if (!isLogged()) return;
  // Here the platform is signed out as well, before the stored user is removed.
  m_Platform->signOut(providerId());
  EngineSocialLoginProvider::Logout();
}

}  // namespace Corvane::Core
