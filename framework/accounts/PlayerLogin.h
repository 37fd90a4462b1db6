#pragma once
// The player's login on each game server that this device has used.

#include <map>

#include "framework/modules/PersistenceModule.h"

namespace Corvane::Core {

class ServerModule;

struct PlayerLoginInfo {
  std::string token;                                   // of the session with the game server
  std::string firebaseAccountId;                       // the identity service's user who got the token
  std::map<std::string, std::string> loggedProviders;  // platform -> its user's id
  std::map<std::string, bool> flagData;
  int64_t registerTimestamp = 0;  // Unix seconds
  bool mainTutorialFininshed = false;

  bool isAlreadyRegistered() const { return !token.empty() && !firebaseAccountId.empty(); }
  void DisableFirebase() { firebaseAccountId = "none"; }
};

struct PlayerLoginData {
  std::map<std::string, PlayerLoginInfo> loginInfos;  // by the name of the server's environment

  void Init(const std::string& environment) { m_CurrentEnvironment = environment; }
  PlayerLoginInfo& GetLogin() { return loginInfos[m_CurrentEnvironment]; }
  void AddLoggedProvider(const std::string& service, const std::string& value);
  void RemoveLoggedProvider(const std::string& service);
  void DebugLoggedProviders();

 private:
  std::string m_CurrentEnvironment;
};

class PlayerLogin : public BaseModule {
 public:
  NEEDS(m_PersistenceModule, m_ServerModule)
  void Init(ModuleManager& moduleManager) override;
  void Save() { m_PersistenceModule->Save(loginData); }  // to be called after each change
  void confirm();                                        // notes that this server knows the player's login
  PlayerLoginData loginData;

 private:
  void takeFormerLogin(const std::string& server);
  engine::Ref<PersistenceModule> m_PersistenceModule;
  engine::Ref<ServerModule> m_ServerModule;
};

}  // namespace Corvane::Core
