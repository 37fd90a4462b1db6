#pragma once
// The player's accounts on this device. He plays with the primary one; for a new player, that is a guest's account.
// Each game platform that he is signed in to has an account of its own, unless the platform's user is linked to the
// primary one.
//
//   co_await m_Authentication->WaitForInitializationAsync();
//   std::string token = co_await m_Authentication->primaryAccount().GetLoginToken();

#include "framework/accounts/FirebaseAccount.h"
#include "framework/accounts/FirebaseServiceLoader.h"
#include "framework/accounts/LoginProvider.h"

namespace Corvane::Core {

enum class LinkingResult {
  Succeeded,
  Unknown,                      // nobody is signed in
  AlreadyContainsSameProvider,  // the primary account is already linked to another user of this login provider
  CantLoginToService,
  FirebaseException
};

class Authentication : public BaseModule, public IGDPRManager {
 public:
  NEEDS(m_Firebase, m_Service, m_LoginProviders)
  void AcceptConsent(const GdprConsent&) override;

  bool isModuleReady() const { return m_IsModuleReady; }
  bool hasFailed() const { return m_HasFailed; }  // the latest attempt to get ready has failed
  bool isBusy() const { return m_OperationLock.isTaken(); }
  engine::Task<> WaitForInitializationAsync();  // goes on waiting when an attempt fails
  engine::Task<bool> InitializeAsync();         // if an attempt is already running, waits for that one

  FirebaseAccount primaryAccount() const { return FirebaseAccount(m_PrimaryAccount.get()); }
  std::vector<FirebaseAccount> otherAccounts() const;
  std::vector<ILoginProvider*> loginProviders() const;
  std::string GetModuleStateLog() const;

  // Whatever fails, the player keeps the accounts that he had.
  engine::Task<LinkingResult> LinkLoginProviderToPrimaryAccountAsync(ILoginProvider& provider);
  engine::Task<bool> SwitchToAccountAsync(FirebaseAccount account);
  engine::Task<bool> UnlinkProviderFromAccountAsync(FirebaseAccount account, std::string providerId,
                                                    bool processUnlinkedProvider);
  engine::Task<> SignoutOfAllAccountsAsync();
  // Signs the player in to the provider's platform, and waits until one of his accounts is linked to that login. False:
  // the login failed.
  engine::Task<bool> LoginAndInitializeProvider(ILoginProvider& provider);

  engine::Event<bool> initializationCompleted;  // tells whether the accounts are ready
  engine::Event<FirebaseAccount> loggedIntoAccount;

 private:
  using Manager = std::shared_ptr<AccountManager>;
  engine::Task<bool> runInitialization();
  engine::Task<bool> prepareAccounts();
  engine::Task<> TriggerAccountLoggedEvent(Manager manager);
  engine::Task<> OnLoggedIntoProvider(ILoginProvider* provider);

  // The functions below are called while the operation lock is held.
  engine::Task<> ProcessNonPrimaryLoginProviderAsync(ILoginProvider* provider);
  engine::Task<LinkingResult> link(ILoginProvider* provider);
  engine::Task<> linkBack(Manager manager, ILoginProvider* provider);
  engine::Task<bool> switchTo(Manager chosen);
  engine::Task<bool> UnlinkLoginProvider(Manager manager, std::string providerId, bool processUnlinkedProvider);
  engine::Task<> rehome(Manager manager);
  engine::Task<> SignOutAndRemoveManagerAsync(Manager manager);

  std::vector<Manager> allAccounts() const;  // the primary one last
  Manager managerOf(const FirebaseAccount& account) const;
  Manager holderOf(const ILoginProvider& provider) const;
  std::vector<ILoginProvider*> loggedProviders() const;

  engine::Ref<IFirebaseServiceLoader> m_Firebase;
  engine::Ref<IdentityService> m_Service;
  std::vector<engine::Ref<ILoginProvider>> m_LoginProviders;
  Manager m_PrimaryAccount;
  std::vector<Manager> m_OtherAccounts;
  std::vector<Manager> m_GarbageAccounts;  // no longer used, but tasks may still run in them
  std::vector<engine::Subscription> m_LoginListeners;
  // An operation that needs both locks takes them in this order.
  AsyncLock m_OperationLock, m_AccountManagersOperationLock;
  std::optional<engine::Task<bool>> m_ModuleInitializationTask;
  bool m_IsModuleReady = false, m_HasFailed = false;
};

}  // namespace Corvane::Core
