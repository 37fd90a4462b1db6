// Linking, unlinking and switching accounts. The player leaves an account only once he is signed in to the next one.
#include "engine/core/Log.h"
#include "framework/accounts/Authentication.h"

namespace Corvane::Core {
using engine::logError;
using engine::logInfo;
using engine::logWarning;
using engine::Task;

// ---- Linking

Task<LinkingResult> Authentication::LinkLoginProviderToPrimaryAccountAsync(ILoginProvider& provider) {
  logInfo("#AuthModule# LinkLoginProvider " + provider.providerId());
  AsyncLock::Turn turn(m_OperationLock);
  co_await turn.comes();
  LinkingResult result = LinkingResult::FirebaseException;
  try {
    result = co_await link(&provider);
  } catch (...) {
    engine::logCaught("#AuthModule# Linking has failed for provider " + provider.providerId());
  }
  logInfo("#AuthModule# Linking is complete.");
  co_return result;
}

Task<LinkingResult> Authentication::link(ILoginProvider* provider) {
  std::string id = provider->providerId();
  Manager target = m_PrimaryAccount;
  if (!target || !target->firebaseUser()) {
    logError("#AuthModule# Cannot link a login provider to this account manager,  because nobody is signed in.");
    co_return LinkingResult::Unknown;
  }
  if (target->holds(*provider)) {
    logWarning("#AuthModule# Given 3rd party account is already linked to this account. No action needed.");
    co_return LinkingResult::Succeeded;
  }
  if (target->hasProvider(id)) {
    logError("#AuthModule# Given account already contains a login provider with the same id.");
    co_return LinkingResult::AlreadyContainsSameProvider;
  }
  std::optional<Credential> credential = co_await provider->GenerateFirebaseCredentialAsync();
  if (!credential) {
    logError("#AuthModule# Couldn't generate valid credential for " + id + ". Linking is not possible.");
    co_return LinkingResult::CantLoginToService;
  }
  Manager former = holderOf(*provider);
  if (former) {
    bool isFree = co_await former->UnlinkLoginProvider(id);
    if (!isFree) co_return LinkingResult::FirebaseException;
  }
  bool isLinked = co_await target->LinkLoginProvider(*credential);
  if (isLinked) {
    if (former) co_await rehome(former);
    co_return LinkingResult::Succeeded;
  }
  if (former) co_await linkBack(former, provider);
  co_return LinkingResult::FirebaseException;
}

// Links a platform's user to his former account again. A credential works only once, so this asks for a new one.
Task<> Authentication::linkBack(Manager manager, ILoginProvider* provider) {
  std::optional<Credential> credential = co_await provider->GenerateFirebaseCredentialAsync();
  if (credential) co_await manager->LinkLoginProvider(*credential);
}

Task<bool> Authentication::LoginAndInitializeProvider(ILoginProvider& provider) {
  ILoginProvider* wanted = &provider;
  bool isLogged = co_await wanted->LoginAsync();
  if (!isLogged) co_return false;
  co_await engine::until([&] { return holderOf(*wanted) != nullptr; });
  co_return true;
}

// ---- Switching

Task<bool> Authentication::SwitchToAccountAsync(FirebaseAccount account) {
  Manager chosen = managerOf(account);
  if (!chosen) co_return false;
  if (chosen == m_PrimaryAccount) {
    logWarning("#AuthModule# Given account is already the primary account. No actions needed.");
    co_return true;
  }
  AsyncLock::Turn turn(m_OperationLock);
  co_await turn.comes();
  bool isSwitched = false;
  if (!chosen->firebaseUser()) co_return false;  // the account was signed out while this operation waited for its turn
  try {
    isSwitched = co_await switchTo(chosen);
  } catch (...) {
    engine::logCaught("#AuthModule# Account switching has failed.");
  }
  co_return isSwitched;
}

Task<bool> Authentication::switchTo(Manager chosen) {
  auto providers = loggedProviders();
  std::stable_partition(providers.begin(), providers.end(), [](auto* provider) { return provider->isAuthenticated(); });
  auto firstOf = [&providers](const Manager& manager) {
    auto found = std::find_if(providers.begin(), providers.end(), [&](auto* each) { return manager->holds(*each); });
    return found == providers.end() ? nullptr : *found;
  };
  ILoginProvider *formerProvider = firstOf(m_PrimaryAccount), *provider = firstOf(chosen);
  if (!provider) {
    logError(
        "#AuthModule# There is no login provider that we can use to signin to given account. You are either not logged "
        "in or you are logged into the wrong account.");
    co_return false;
  }
  std::optional<Credential> credential = co_await provider->GenerateFirebaseCredentialAsync();
  if (!credential) {
    logError("#AuthModule# Failed to acquire credential. Account needs to be authenticated again.");
    co_return false;
  }
  std::string wanted = chosen->firebaseUser()->id;
  co_await m_PrimaryAccount->InitializeWithCredentialAsync(*credential, "", wanted);
  if (!m_PrimaryAccount->isUser(wanted)) co_return false;
  co_await SignOutAndRemoveManagerAsync(chosen);
  if (formerProvider) co_await ProcessNonPrimaryLoginProviderAsync(formerProvider);
  logInfo("#AuthModule# Account switching is complete.");
  co_return true;
}

// ---- Unlinking and signing out

Task<bool> Authentication::UnlinkProviderFromAccountAsync(FirebaseAccount account, std::string providerId,
                                                          bool processUnlinkedProvider) {
  Manager manager = managerOf(account);
  if (!manager) co_return false;
  AsyncLock::Turn turn(m_OperationLock);
  co_await turn.comes();
  bool isUnlinked = co_await UnlinkLoginProvider(manager, providerId, processUnlinkedProvider);
  logInfo("#AuthModule# Unlinking is complete.");
  co_return isUnlinked;
}

Task<bool> Authentication::UnlinkLoginProvider(Manager manager, std::string providerId, bool processUnlinkedProvider) {
  if (!manager->hasProvider(providerId)) {
    logError("#AuthModule# Given FirebaseAccount is not linked to " + providerId + ".");
    co_return false;
  }
  ILoginProvider* unlinked = nullptr;
  for (ILoginProvider* provider : loggedProviders())
    if (provider->providerId() == providerId && manager->holds(*provider)) unlinked = provider;
  bool isUnlinked = co_await manager->UnlinkLoginProvider(providerId);
  if (!isUnlinked) {
    logError("#AuthModule# Unlinking provider " + providerId + " has failed.");
    co_return false;
  }
  if (manager != m_PrimaryAccount) co_await rehome(manager);
  if (processUnlinkedProvider && unlinked) co_await ProcessNonPrimaryLoginProviderAsync(unlinked);
  co_return true;
}

// An account's manager is named after one of the account's login providers. If the account has lost that provider, it
// gets a new manager, named after another of its providers; if it has none left, it is only signed out.
Task<> Authentication::rehome(Manager manager) {
  auto providers = loggedProviders();
  std::erase_if(providers, [&](auto* provider) { return !manager->holds(*provider); });
  for (ILoginProvider* provider : providers)
    if (provider->providerId() == manager->instanceName) co_return;
  co_await SignOutAndRemoveManagerAsync(manager);
  if (!providers.empty()) co_await ProcessNonPrimaryLoginProviderAsync(providers[0]);
}

Task<> Authentication::SignOutAndRemoveManagerAsync(Manager manager) {
  logInfo("#AuthModule# SignOutAndRemoveManagerAsync " + manager->instanceName);
  std::erase(m_OtherAccounts, manager);
  m_GarbageAccounts.push_back(manager);
  co_await manager->SignOutAsync();
}

Task<> Authentication::SignoutOfAllAccountsAsync() {
  AsyncLock::Turn turn(m_OperationLock);
  co_await turn.comes();
  for (const Manager& manager : allAccounts()) co_await manager->SignOutAsync();
}

}  // namespace Corvane::Core
