#pragma once
// Talks to the identity service over the network. The signed-in users are stored on the device, so that the game finds
// them when it starts without a network.

#include <map>

#include "framework/accounts/IdentityService.h"
#include "framework/modules/PersistenceModule.h"
#include "framework/server/ServerModule.h"

namespace Corvane::Core {

struct IdentityQuestion;
struct IdentityReply;

class IdentityClient : public BaseModule, public IdentityService {
 public:
  NEEDS(m_PersistenceModule, m_Enviroment)
  engine::Task<> check() override;
  IdentityInstance& instance(std::string_view name) override;
  // The key under which the device stores who is signed in to this server. Without an instance name, it is the key of
  // the primary account.
  static std::string recordName(const std::string& server, const std::string& instance = "") {
    return "IdentityUser " + server + " " + instance;
  }
  // On a PC, the identity service stands in for the game platforms that phones have. This returns the id of the
  // platform's user with this secret, and a credential for him.
  engine::Task<std::pair<std::string, Credential>> platformUser(std::string providerId, std::string secret,
                                                                std::string name);

  std::string url;      // empty: /identity on the game server
  double timeOut = 10;  // in seconds
  FIELDS(url, timeOut)

 private:
  class Instance;
  engine::Task<IdentityReply> ask(std::string operation, IdentityQuestion question);
  std::string address() const;

  engine::Ref<PersistenceModule> m_PersistenceModule;
  engine::Ref<ServerEnviroment> m_Enviroment;
  std::map<std::string, std::unique_ptr<Instance>, std::less<>> m_Instances;
};

}  // namespace Corvane::Core
