#pragma once
// Copies every line of the log into a file, from any thread, so that a player who asks for help can send it:
//
//   log.txt           all lines since the start, as an array in JSON that is closed when the program ends
//   log-before.txt    the log of the run before; that of a run that crashed stays until it was sent
//   currentLogs.json  what is sent: the first and the last lines of log.txt. If an earlier run crashed and its log
//                     wasn't sent yet, the last lines of that log come first

#include "engine/core/Log.h"
#include "engine/core/Task.h"
#include "framework/modules/BaseModule.h"

namespace Corvane::Core {

class LogModule : public BaseModule {
 public:
  static void StaticInit();    // to be called before anything is logged; a second call begins a new log.txt
  static void staticEnd();     // returns when everything is written
  static void formerIsSent();  // the log of a crashed run was sent, and needn't be kept any longer
  static void HandleLog(std::string_view text, std::string_view stackTrace, engine::LogLevel type);
  static void Log(std::string_view text, std::string_view stackTrace = "");  // writes only into the file
  static std::string allLogsPath();
  static std::string logsPath();
  static std::string formerLogPath();

  engine::Task<> CreateLogFile();  // writes currentLogs.json; throws if that fails

  void onFrame() override;
  FIELDS(m_MaxLogEntryCount)

  std::string logId;  // id of the last log that was sent; empty: none was sent

 private:
  int m_MaxLogEntryCount = 500;
};

}  // namespace Corvane::Core
