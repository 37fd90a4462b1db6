#include "framework/accounts/PlayerLogin.h"

#include "engine/core/ComponentClass.h"
#include "framework/accounts/IdentityClient.h"

namespace Corvane::Core {

COMPONENT(PlayerLogin)

void PlayerLogin::Init(ModuleManager& moduleManager) {
  BaseModule::Init(moduleManager);
  loginData = m_PersistenceModule->Load<PlayerLoginData>();
  const std::string& server = m_ServerModule->enviroment->object().name();
  loginData.Init(server);
  if (!loginData.loginInfos.contains(server)) takeFormerLogin(server);
}

// A flag in flagData: the login is a copy of the one that older versions used for all servers, and this server hasn't
// accepted it yet.
static constexpr char ASKED[] = "asked";

// Older versions kept one login for all servers, without saying which server it belongs to. So each server that is new
// to this device is tried with a copy of that login, until one server accepts it. The shared login itself stays as it
// is.
void PlayerLogin::takeFormerLogin(const std::string& server) {
  constexpr char SHARED[] = "Local";
  const auto shared = loginData.loginInfos.find(SHARED);
  if (shared == loginData.loginInfos.end()) return;
  const PlayerLoginInfo former = shared->second;
  for (const auto& [name, login] : loginData.loginInfos)
    if (name != SHARED && login.firebaseAccountId == former.firebaseAccountId && !login.flagData.contains(ASKED))
      return;
  loginData.loginInfos[server] = former;
  loginData.loginInfos[server].flagData[ASKED] = true;
  if (const auto user = m_PersistenceModule->Load(IdentityClient::recordName(SHARED)))
    m_PersistenceModule->saveText(IdentityClient::recordName(server), *user);
}

void PlayerLogin::confirm() {
  if (loginData.GetLogin().flagData.erase(ASKED) > 0) Save();
}

}  // namespace Corvane::Core
