#pragma once
// The platforms with which players sign in. Project.template lists those that this build offers.

#include "framework/accounts/GDPRModule.h"
#include "framework/accounts/LoginProvider.h"
#include "framework/accounts/PlayerLogin.h"
#include "framework/accounts/SocialPlatform.h"

namespace Corvane::Core {

class EngineSocialLoginProvider : public BaseModule, public ILoginProvider {
 public:
  NEEDS(m_Login, m_Platform, m_GdprModule)
  bool isLogged() const override { return !userId().empty(); }
  std::string userId() const override;
  bool isAuthenticated() const override { return !m_Platform->userId(providerId()).empty(); }
  bool IsUserIdSame(const std::string& id) const override { return id == userId(); }
  engine::Task<bool> LoginAsync() override;  // if a login is already running, waits for that one
  void Logout() override;                    // the player stays signed in to the platform
  engine::Task<std::optional<Credential>> GenerateFirebaseCredentialAsync() override;

 protected:
  engine::Task<bool> login();
  engine::Ref<PlayerLogin> m_Login;
  engine::Ref<SocialPlatform> m_Platform;
  engine::Ref<IGDPRModule> m_GdprModule;
  std::optional<engine::Task<bool>> m_LoginAttemptTask;
};

// Signs the player in without being asked, at each start of the game.
class PlayGamesLoginProvider : public EngineSocialLoginProvider {
 public:
  std::string providerId() const override { return "playgames.google.com"; }
  void onStarted() override { (void)loginAfterConsent(); }

 private:
  engine::Task<> loginAfterConsent();
};

class GameCenterLoginProvider : public EngineSocialLoginProvider {
 public:
  std::string providerId() const override { return "gc.apple.com"; }
  // For the same user, a record of the identity service may hold another id than this device, so any id is accepted.
  bool IsUserIdSame(const std::string& id) const override { return !id.empty(); }
};

class FacebookLoginProvider : public EngineSocialLoginProvider {
 public:
  std::string providerId() const override { return "facebook.com"; }
  void Logout() override;  // signs the player out of the platform, not only out of the game
};

// Signing in with Apple isn't possible on this system, so this provider never has a user.
class AppleLoginProvider : public BaseModule, public ILoginProvider {
 public:
  std::string providerId() const override { return "apple.com"; }
  bool isLogged() const override { return false; }
  std::string userId() const override { return "none"; }
  bool isAuthenticated() const override { return false; }
  bool IsUserIdSame(const std::string&) const override { return false; }
  engine::Task<bool> LoginAsync() override { co_return false; }
  void Logout() override {}
  engine::Task<std::optional<Credential>> GenerateFirebaseCredentialAsync() override { co_return std::nullopt; }
};

}  // namespace Corvane::Core
