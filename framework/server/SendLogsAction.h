#pragma once
#include "framework/modules/LogModule.h"
#include "framework/server/ServerAction.h"

namespace Corvane::Core {

struct SendLogsResult : DatabaseResultObject {
  std::string logId;
  REPLY(DatabaseResultObject, logId)
};

// Sends the file that LogModule::CreateLogFile made; the support finds it by the module's logId.
class SendLogsAction : public ServerActionOf<SendLogsResult> {
 public:
  SendLogsAction(LogModule& logModule, const std::string& playerId);
  bool sendBuffer() const override { return false; }
  bool isSilent() const override { return true; }  // a player who has asked for help must be able to go on if it fails

 protected:
  void OnSuccess() override;

 private:
  engine::Ref<LogModule> m_LogModule;
};

}  // namespace Corvane::Core
