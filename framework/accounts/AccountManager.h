#pragma once
// Manages one account with the identity service: the primary one, or that of a platform's user. Failures are logged and
// returned as results; whatever fails, the user who was signed in stays signed in.

#include "framework/accounts/IdentityService.h"
#include "framework/basics/AsyncLock.h"

namespace Corvane::Core {

class ILoginProvider;

class AccountManager : public engine::Referable {
 public:
  // All managers share one lock. Without an instanceName, this is the primary account's manager.
  AccountManager(IdentityService& service, const AsyncLock& operationLock, std::string instanceName = "");
  const IdentityUser* firebaseUser() const { return m_Instance.user(); }  // null: nobody is signed in
  bool isUser(const std::string& id) const { return firebaseUser() && firebaseUser()->id == id; }
  bool isBusy() const { return m_IsBusy; }
  // Whether this account is linked to the platform's user who is signed in on this device.
  bool holds(const ILoginProvider& provider) const;
  bool hasProvider(const std::string& providerId) const;  // linked to any user of that platform

  engine::Task<bool> Initialize(bool signAnonymouslyIfNotSignedIn);  // false: a new guest couldn't be signed in
  engine::Task<bool> CheckAndRecreateAccount();  // signs in a new guest if the service no longer knows the user
  // Signs in the credential's user, unless another user is expected. firebaseUser() tells whether it worked.
  engine::Task<> InitializeWithCredentialAsync(Credential credential, std::string providerAccountId,
                                               std::string expectedUser = "");
  engine::Task<bool> LinkLoginProvider(Credential credential);
  engine::Task<bool> UnlinkLoginProvider(std::string providerId);  // true also if the platform wasn't linked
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
