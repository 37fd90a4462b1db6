/*
 * Uploads the log file, then keeps the server's logId and deletes the file once the request has
 * succeeded.
 */
#include "framework/server/SendLogsAction.h"

#include <filesystem>

#include "framework/server/ReplyRecord.h"

namespace Corvane::Core {

JSON_RECORD(SendLogsResult)

SendLogsAction::SendLogsAction(LogModule& logModule, const std::string& playerId)
    : ServerActionOf("sendfilelogs/" + (playerId.empty() ? "null" : playerId)), m_LogModule(logModule) {
  fileToUpload = LogModule::logsPath();
}

void SendLogsAction::OnSuccess() {
  m_LogModule->logId = serverResult->logId;
  LogModule::formerIsSent();
  std::error_code missing;
  // With an error code it doesn't throw on failure, so OnResponse still counts a success.
  std::filesystem::remove(fileToUpload, missing);
  engine::logInfo("#Server# Logs sent success! Log Id = " + serverResult->logId);
}

}  // namespace Corvane::Core
