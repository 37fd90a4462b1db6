#include "framework/accounts/AccountManager.h"

#include "engine/core/Log.h"
#include "framework/accounts/LoginProvider.h"

namespace Corvane::Core {
using engine::logError;
using engine::logInfo;
using engine::logWarning;
using engine::Task;

namespace {
std::string serviceName(std::string name) {
  std::replace(name.begin(), name.end(), '.', '_');
  return name;
}

std::string idOf(const IdentityUser* user) { return user ? user->id : "<null>"; }
}  // namespace

// Marks the manager as busy while a task runs in it. The manager may be destroyed before the task ends.
struct AccountManager::Busy {
  explicit Busy(AccountManager& manager) : manager(manager) { manager.m_IsBusy = true; }
  ~Busy() {
    if (manager) manager->m_IsBusy = false;
  }
  engine::Ref<AccountManager> manager;
};

AccountManager::AccountManager(IdentityService& service, const AsyncLock& operationLock, std::string name)
    : instanceName(std::move(name)),
      m_Instance(service.instance(serviceName(instanceName))),
      m_OperationLock(operationLock) {}

bool AccountManager::holds(const ILoginProvider& provider) const {
  const IdentityUser* user = firebaseUser();
  return user &&
         std::any_of(user->records.begin(), user->records.end(), [&](auto& each) { return provider.holds(each); });
}

bool AccountManager::hasProvider(const std::string& providerId) const {
  const IdentityUser* user = firebaseUser();
  return user && std::any_of(user->records.begin(), user->records.end(),
                             [&](const IdentityUser::Record& record) { return record.providerId == providerId; });
}

// ---- Guests

Task<bool> AccountManager::Initialize(bool signAnonymouslyIfNotSignedIn) {
  if (!signAnonymouslyIfNotSignedIn || firebaseUser()) co_return true;
  AsyncLock::Turn turn(m_OperationLock);
  co_await turn.comes();
  Busy busy(*this);
  bool isSignedIn = co_await signInAnonymously();
  co_return isSignedIn;
}

Task<bool> AccountManager::signInAnonymously() {
  try {
    co_await m_Instance.signInAnonymously();
    co_return true;
  } catch (...) {
    engine::logCaught("#AuthModule# Anonymous signin has failed. User has no account to play");
  }
  co_return false;
}

Task<bool> AccountManager::CheckAndRecreateAccount() {
  AsyncLock::Turn turn(m_OperationLock);
  co_await turn.comes();
  Busy busy(*this);
  logInfo("#AuthModule# Start account check");
  bool needsCreation = !firebaseUser();
  if (firebaseUser()) try {
      co_await m_Instance.reload();
    } catch (const IdentityError& error) {
      logError("#AuthModule# Reload account failed (firebase exception), with code " + std::to_string(error.code) +
               ": " + error.what());
      if (error.code != IdentityError::UNKNOWN_USER) co_return false;
      needsCreation = true;
    } catch (...) {
      engine::logCaught("#AuthModule# Reload account failed (common exception)");
      co_return false;
    }
  if (needsCreation) {
    logInfo(std::string("#AuthModule# Checking account, need create while is null ") +
            (firebaseUser() ? "False" : "True"));
    bool isSignedIn = co_await signInAnonymously();
    if (!isSignedIn) co_return false;
  }
  co_return firebaseUser() != nullptr;
}

// ---- Users of platforms

Task<> AccountManager::InitializeWithCredentialAsync(Credential credential, std::string providerAccountId,
                                                     std::string expectedUser) {
  logInfo("InitializeWithCredentialAsync " + providerAccountId);
  if (const IdentityUser* user = firebaseUser(); user && !providerAccountId.empty())
    for (const IdentityUser::Record& record : user->records)
      if (record.userId == providerAccountId) {
        logInfo("InitializeWithCredentialAsync return");
        co_return;
      }
  logInfo("InitializeWithCredentialAsync Sign in");
  AsyncLock::Turn turn(m_OperationLock);
  co_await turn.comes();
  Busy busy(*this);
  logInfo("InitializeWithCredentialAsync Sign in 2");
  try {
    co_await m_Instance.signIn(credential, expectedUser);
    logInfo("#AuthModule# Signin successful given credentials (" + credential.providerId + ").");
  } catch (...) {
    engine::logCaught("#AuthModule# Signin has failed for given credentials (" + credential.providerId +
                      "). User account might be disabled.");
  }
}

Task<bool> AccountManager::LinkLoginProvider(Credential credential) {
  AsyncLock::Turn turn(m_OperationLock);
  co_await turn.comes();
  Busy busy(*this);
  if (!firebaseUser()) {
    logWarning("#AuthModule# This account manager hasn't logged in. Linking is not possible.");
    co_return false;
  }
  try {
    co_await m_Instance.link(credential);
    co_return true;
  } catch (...) {
    engine::logCaught("#AuthModule# Linking has failed for provider " + credential.providerId + "  on user " +
                      idOf(firebaseUser()) + ".");
  }
  bool isLinked = co_await isLinkedNow(credential.providerId);
  co_return isLinked;
}

Task<bool> AccountManager::UnlinkLoginProvider(std::string providerId) {
  logInfo("#AuthModule# UnlinkLoginProvider " + providerId);
  AsyncLock::Turn turn(m_OperationLock);
  co_await turn.comes();
  Busy busy(*this);
  if (!firebaseUser()) {
    logError("#AuthModule# This account manager hasn't logged in. Unlinking is not possible.");
    co_return false;
  }
  if (!hasProvider(providerId)) {
    logWarning("#AuthModule# This account isn't linked to given provider. Unlinking is not possible");
    co_return true;
  }
  try {
    co_await m_Instance.unlink(providerId);
    logInfo("#AuthModule# UnlinkLoginProvider successful " + providerId);
    co_return true;
  } catch (...) {
    engine::logCaught("#AuthModule# Unlinking has failed for provider " + providerId + "  on user " +
                      idOf(firebaseUser()) + ".");
  }
  bool isLinked = co_await isLinkedNow(providerId);
  co_return !isLinked;
}

// Whether the platform is linked, after a request to link or unlink it has failed. Perhaps only the reply was lost, so
// the service is asked. If that fails, too, the last known state counts.
Task<bool> AccountManager::isLinkedNow(std::string providerId) {
  try {
    co_await m_Instance.reload();
  } catch (...) {
    engine::logCaught("#AuthModule# Reloading a user");
  }
  co_return hasProvider(providerId);
}

// ---- Profile and signing out

Task<bool> AccountManager::UpdateUserProfile(std::string displayName, std::optional<std::string> photoUrl) {
  AsyncLock::Turn turn(m_OperationLock);
  co_await turn.comes();
  Busy busy(*this);
  try {
    if (photoUrl && photoUrl->find("://") == std::string::npos) throw std::invalid_argument("this is no address");
    co_await m_Instance.updateProfile(displayName, photoUrl);
    co_return true;
  } catch (...) {
    engine::logCaught("#AuthModule# Updating user profile has failed.\nDisplayName: " + displayName +
                      " \nPhotoUrl: " + photoUrl.value_or("<null>") + " ");
  }
  co_return false;
}

Task<> AccountManager::SignOutAsync() {
  AsyncLock::Turn turn(m_OperationLock);
  co_await turn.comes();
  m_Instance.signOut();
}

}  // namespace Corvane::Core
