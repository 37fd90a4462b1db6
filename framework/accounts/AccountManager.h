#pragma once
// One account of the identity service: the primary one, or that of a platform's user. Failures are logged and returned
// as results; whatever fails, the user who was signed in stays signed in.

#include "framework/accounts/IdentityService.h"
#include "framework/basics/AsyncLock.h"

namespace Corvane::Core {

class ILoginProvider;

class AccountManager : public engine::Referable {
 public:
  // All managers share one lock. Without a name, this is the primary account.
  AccountManager(IdentityService& service, const AsyncLock& operationLock, std::string instanceName = "");
  const IdentityUser* firebaseUser() const { return m_Instance.user(); }  // none: signed out
  bool isUser(const std::string& id) const { return firebaseUser() && firebaseUser()->id == id; }
  bool isBusy() const { return m_IsBusy; }
  bool holds(const ILoginProvider& provider) const;       // linked to the platform's user of this device
  bool hasProvider(const std::string& providerId) const;  // linked to any user of that platform

  engine::Task<bool> Initialize(bool signAnonymouslyIfNotSignedIn);  // whether there is an account
  engine::Task<bool> CheckAndRecreateAccount();  // a new guest, if the service doesn't know the user any more
  // Signs in the credential's user; refused, if another one is expected. firebaseUser() tells whether it worked.
  engine::Task<> InitializeWithCredentialAsync(Credential credential, std::string providerAccountId,
                                               std::string expectedUser = "");
  engine::Task<bool> LinkLoginProvider(Credential credential);
  engine::Task<bool> UnlinkLoginProvider(std::string providerId);  // true also, if it wasn't linked
  engine::Task<bool> UpdateUserProfile(std::string displayName, std::optional<std::string> photoUrl);
  engine::Task<> SignOutAsync();
  engine::Task<std::string> GetLoginToken() { return m_Instance.idToken(); }

  const std::string instanceName;

 private:
  struct Busy;
  engine::Task<bool> signInAnonymously();
  engine::Task<bool> isLinkedNow(std::string providerId);
  IdentityInstance& m_Instance;
  const AsyncLock& m_OperationLock;
  bool m_IsBusy = false;
};

}  // namespace Corvane::Core
