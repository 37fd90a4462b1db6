/*
 * Defines how the logins are stored and changes the linked platforms of the current server's
 * login. The changes are made in memory only, so the caller has to call PlayerLogin::Save()
 * afterwards.
 */
#include "engine/core/Log.h"
#include "framework/accounts/PlayerLogin.h"
#include "framework/content/config/JsonRecord.h"

namespace Corvane::Core {

template <class Each> void fields(PlayerLoginInfo& r, Each each) {
  each("token", r.token);
  each("firebaseAccountId", r.firebaseAccountId);
  each("loggedProviders", r.loggedProviders);
  each("flagData", r.flagData);
  each("registerTimestamp", r.registerTimestamp);
  each("mainTutorialFininshed", r.mainTutorialFininshed);
  bool isAlreadyRegistered = r.isAlreadyRegistered();  // written only for people who read the file; never read back
  each("isAlreadyRegistered", isAlreadyRegistered);
}
// The current environment isn't stored, so Init() has to name it again after each load, before
// GetLogin() is used.
template <class Each> void fields(PlayerLoginData& r, Each each) { each("loginInfos", r.loginInfos); }
JSON_RECORD(PlayerLoginData)

void PlayerLoginData::AddLoggedProvider(const std::string& service, const std::string& value) {
  // Replaces the user id if the platform is already there. GetLogin() creates an empty login if
  // the server has none yet.
  GetLogin().loggedProviders[service] = value;
  DebugLoggedProviders();
}

void PlayerLoginData::RemoveLoggedProvider(const std::string& service) {
  GetLogin().loggedProviders.erase(service);
  DebugLoggedProviders();
}

void PlayerLoginData::DebugLoggedProviders() {
  std::string text = "Logged providers ";
  for (const auto& [provider, user] : GetLogin().loggedProviders) text += "\nkey: " + provider + " value: " + user;
  engine::logInfo(text);
}

}  // namespace Corvane::Core
