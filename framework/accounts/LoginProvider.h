#pragma once
// A game platform with which a player may sign in, such as Play Games: it knows him on whichever device he plays. The
// providers stand in Project.template, and whoever needs them asks `authentication.loginProviders()`.

#include "engine/core/Event.h"
#include "framework/accounts/IdentityService.h"

namespace Corvane::Core {

class ILoginProvider {
 public:
  virtual ~ILoginProvider() = default;
  virtual std::string providerId() const = 0;  // the identity service's name for the platform
  virtual bool isLogged() const = 0;         // the player has signed in with this platform, and hasn't signed out since
  virtual std::string userId() const = 0;    // the platform's id of that user; empty: none
  virtual bool isAuthenticated() const = 0;  // the platform has a signed-in user right now
  // Whether this user id, taken from a record of the identity service, belongs to the platform's user on this device.
  virtual bool IsUserIdSame(const std::string& userId) const = 0;
  virtual engine::Task<bool> LoginAsync() = 0;
  virtual void Logout() = 0;
  // First signs the player in, if needed.
  virtual engine::Task<std::optional<Credential>> GenerateFirebaseCredentialAsync() = 0;

  void BeginLogin() { (void)LoginAsync(); }
  bool holds(const IdentityUser::Record& record) const {
    return record.providerId == providerId() && IsUserIdSame(record.userId);
  }
  engine::Event<std::string> Logged;  // tells the platform's user id after each login
};

}  // namespace Corvane::Core
