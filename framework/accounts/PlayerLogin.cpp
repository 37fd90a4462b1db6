#include "framework/accounts/PlayerLogin.h"

#include "engine/core/ComponentClass.h"
#include "framework/server/ServerModule.h"

namespace Corvane::Core {

COMPONENT(PlayerLogin)

void PlayerLogin::Construct(PersistenceModule& persistenceModule, ServerModule& serverModule) {
  m_PersistenceModule = persistenceModule;
  loginData = persistenceModule.Load<PlayerLoginData>();
  loginData.Init(serverModule.enviroment->object().name());
}

}  // namespace Corvane::Core
