#include "framework/accounts/Authentication.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/basics/AsyncTools.h"

namespace Corvane::Core {
using engine::logError;
using engine::logInfo;
using engine::logWarning;
using engine::Task;

COMPONENT(Authentication)

static const char* boolText(bool value) { return value ? "True" : "False"; }

std::vector<FirebaseAccount> Authentication::otherAccounts() const {
  std::vector<FirebaseAccount> accounts;
  for (const Manager& manager : m_OtherAccounts) accounts.emplace_back(manager.get());
  return accounts;
}

std::vector<ILoginProvider*> Authentication::loginProviders() const {
  std::vector<ILoginProvider*> providers;
  for (ILoginProvider* provider : m_LoginProviders)
    if (provider) providers.push_back(provider);
  return providers;
}

std::vector<ILoginProvider*> Authentication::loggedProviders() const {
  auto providers = loginProviders();
  std::erase_if(providers, [](ILoginProvider* provider) { return !provider->isLogged(); });
  return providers;
}

std::vector<Authentication::Manager> Authentication::allAccounts() const {
  auto all = m_OtherAccounts;
  if (m_PrimaryAccount) all.push_back(m_PrimaryAccount);
  return all;
}

Authentication::Manager Authentication::managerOf(const FirebaseAccount& account) const {
  if (!account.firebaseAccountId().empty())
    for (const Manager& manager : allAccounts())
      if (manager->isUser(account.firebaseAccountId())) return manager;
  logError(
      "#AuthModule# Given FirebaseAccount is no longer logged in on this device. Please do not cache FirebaseAccounts "
      "for long.");
  return nullptr;
}

Authentication::Manager Authentication::holderOf(const ILoginProvider& provider) const {
  for (const Manager& manager : allAccounts())
    if (manager->holds(provider)) return manager;
  return nullptr;
}

// ---- Getting ready

void Authentication::AcceptConsent(const GdprConsent&) {
  if (!m_IsModuleReady) (void)InitializeAsync();
}

Task<> Authentication::WaitForInitializationAsync() {
  if (!m_IsModuleReady) co_await engine::until([this] { return m_IsModuleReady; });
}

Task<bool> Authentication::InitializeAsync() {
  if (!m_ModuleInitializationTask || m_ModuleInitializationTask->isDone())
    m_ModuleInitializationTask = runInitialization();
  return *m_ModuleInitializationTask;
}

Task<bool> Authentication::runInitialization() {
  {
    AsyncLock::Turn turn(m_OperationLock);
    co_await turn.comes();
    if (m_IsModuleReady) {
      logWarning("#AuthModule# Authentication module was already initialized.");
      co_return true;
    }
    try {
      m_IsModuleReady = co_await prepareAccounts();
    } catch (...) {
      engine::logCaught("#AuthModule# Initialization of AuthModule has failed.");
    }
  }
  m_HasFailed = !m_IsModuleReady;
  initializationCompleted(m_IsModuleReady);
  co_return m_IsModuleReady;
}

Task<bool> Authentication::prepareAccounts() {
  co_await m_Firebase->InitializeAsync();
  logInfo("#AuthModule# Firebase initialized");
  m_GarbageAccounts.insert(m_GarbageAccounts.end(), m_OtherAccounts.begin(), m_OtherAccounts.end());
  if (m_PrimaryAccount) m_GarbageAccounts.push_back(m_PrimaryAccount);
  m_OtherAccounts.clear();
  m_PrimaryAccount = std::make_shared<AccountManager>(*m_Service, m_AccountManagersOperationLock);
  bool isSignedIn = co_await m_PrimaryAccount->Initialize(true);
  if (!isSignedIn) co_return false;
  const IdentityUser& user = *m_PrimaryAccount->firebaseUser();
  logInfo("#AuthModule# Firebase user: " + user.id);
  (void)TriggerAccountLoggedEvent(m_PrimaryAccount);

  auto managerlessProviders = loginProviders();
  for (ILoginProvider* provider : managerlessProviders)
    logInfo("#AuthModule# Firebase initialized " + provider->providerId());
  std::erase_if(managerlessProviders, [&](ILoginProvider* provider) {
    return provider->isLogged() && std::any_of(user.records.begin(), user.records.end(), [&](auto& record) {
             return record.providerId == provider->providerId();
           });
  });
  for (engine::Subscription& former : std::exchange(m_LoginListeners, {})) former.end();
  for (ILoginProvider* provider : managerlessProviders) {
    const bool isSignedIn = provider->isLogged() && provider->isAuthenticated();
    if (isSignedIn) co_await ProcessNonPrimaryLoginProviderAsync(provider);
    if (holderOf(*provider)) continue;
    m_LoginListeners.push_back(
        provider->Logged.add(this, [this, provider](const std::string&) { (void)OnLoggedIntoProvider(provider); }));
    if (isSignedIn) (void)OnLoggedIntoProvider(provider);
  }
  for (ILoginProvider* provider : managerlessProviders)
    if (provider->isLogged() && !provider->isAuthenticated()) provider->Logout();
  logInfo("#AuthModule# AuthModule was initialized successfully.");
  co_return true;
}

// Listeners hear of a new account after the operation that signed it in: by then, the lists of accounts are up to date.
Task<> Authentication::TriggerAccountLoggedEvent(Manager manager) {
  logInfo("#AuthModule# TriggerAccountLoggedEvent 1 " + manager->instanceName);
  AsyncLock::Turn turn(m_OperationLock);
  co_await turn.comes();
  auto all = allAccounts();
  if (std::find(all.begin(), all.end(), manager) == all.end()) co_return;
  logInfo("#AuthModule# TriggerAccountLoggedEvent 3 " + manager->instanceName);
  loggedIntoAccount(FirebaseAccount(manager.get()));
}

// A platform's user may have played for years: one lost request mustn't make him begin anew. So the identity service is
// asked again a few times, while other operations go on. The platform's own login window never opens for that.
Task<> Authentication::OnLoggedIntoProvider(ILoginProvider* provider) {
  static constexpr double PAUSES[] = {0, 1, 4, 15, 60};  // seconds before each attempt
  logInfo("#AuthModule# OnLoggedIntoProvider " + provider->providerId());
  for (const double pause : PAUSES) {
    if (pause > 0) co_await engine::unscaledSeconds(pause);
    AsyncLock::Turn turn(m_OperationLock);
    co_await turn.comes();
    if (!provider->isLogged() || !provider->isAuthenticated()) co_return;
    co_await ProcessNonPrimaryLoginProviderAsync(provider);
    if (holderOf(*provider)) co_return;
  }
}

// Signs the provider's user in to an account of his own, beside the primary one. Does nothing if one of the player's
// accounts is already linked to that user.
Task<> Authentication::ProcessNonPrimaryLoginProviderAsync(ILoginProvider* provider) {
  logInfo("#AuthModule# ProcessNonPrimaryLoginProviderAsync " + provider->providerId());
  if (!provider->isLogged()) {
    logError("#AuthModule# Attempting to process a login provider that hasn't logged in before.");
    co_return;
  }
  bool isHeld = holderOf(*provider) != nullptr;
  logInfo(std::string("#AuthModule# ProcessNonPrimaryLoginProviderAsync has manager:") + boolText(isHeld));
  if (isHeld) co_return;

  Manager manager;
  for (const Manager& other : m_OtherAccounts)
    if (other->instanceName == provider->providerId()) manager = other;
  bool isNew = !manager;
  if (isNew)
    manager = std::make_shared<AccountManager>(*m_Service, m_AccountManagersOperationLock, provider->providerId());
  if (manager->firebaseUser() && !manager->hasProvider(provider->providerId()))
    co_await linkBack(manager, provider);  // an earlier link failed halfway: the account has lost its provider
  if (!manager->holds(*provider)) {        // otherwise the user is still signed in from an earlier run of the game
    std::optional<Credential> credential = co_await provider->GenerateFirebaseCredentialAsync();
    if (!credential) co_return;
    logInfo("#AuthModule# Got credentials for " + credential->providerId);
    co_await manager->InitializeWithCredentialAsync(*credential, provider->userId());
    if (!manager->holds(*provider)) co_return;
  }
  // The platform's user turns out to be the primary account's user: they were linked on another device, or by a request
  // whose reply was lost.
  if (m_PrimaryAccount->isUser(manager->firebaseUser()->id)) {
    co_await m_PrimaryAccount->CheckAndRecreateAccount();
    co_await SignOutAndRemoveManagerAsync(manager);
    co_return;
  }
  if (isNew) m_OtherAccounts.push_back(manager);
  (void)TriggerAccountLoggedEvent(manager);
}

}  // namespace Corvane::Core
