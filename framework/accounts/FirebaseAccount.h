#pragma once
#include "framework/accounts/AccountManager.h"

namespace Corvane::Core {

class ILoginProvider;

// A handle of an account, which tells who is signed in to it now. Without an AccountManager, it stands for a guest
// without an id.
class FirebaseAccount {
 public:
  static constexpr const char *FACEBOOK_ID = "facebook.com", *GPGS_ID = "playgames.google.com", *OWN_ID = "firebase";
  FirebaseAccount() = default;
  explicit FirebaseAccount(AccountManager* manager) : m_AccountManager(manager) {}

  std::string firebaseAccountId() const;  // empty: nobody is signed in
  std::vector<IdentityUser::Record> providerData() const;
  std::string displayName() const;
  bool isGuestAccount() const;  // no platform's user is linked to it
  bool IsConnectedTo(const ILoginProvider& provider) const;
  bool operator==(const FirebaseAccount& other) const { return m_AccountManager.get() == other.m_AccountManager.get(); }

  // The functions below throw if there is no AccountManager.
  engine::Task<std::string> GetLoginToken() const { return m_AccountManager->GetLoginToken(); }
  engine::Task<bool> CheckAndRecreateAccount() const { return m_AccountManager->CheckAndRecreateAccount(); }
  engine::Task<bool> UpdateUserProfile(std::string displayNameValue, std::optional<std::string> photoUrl) const {
    return m_AccountManager->UpdateUserProfile(std::move(displayNameValue), std::move(photoUrl));
  }

 private:
  const IdentityUser* user() const { return m_AccountManager ? m_AccountManager->firebaseUser() : nullptr; }
  engine::Ref<AccountManager> m_AccountManager;
};

}  // namespace Corvane::Core
