#pragma once
// What the program reports, from any thread. Listeners (the log file, the crash reporter) hear each line on the
// thread that wrote it.

#include <functional>
#include <string>
#include <string_view>

#include "tools/names/Enum.h"

namespace engine {

ENUM(LogLevel, int, Error, Assert, Warning, Log, Exception)

void log(LogLevel level, std::string_view text);
inline void logInfo(std::string_view text) { log(LogLevel::Log, text); }
inline void logWarning(std::string_view text) { log(LogLevel::Warning, text); }
inline void logError(std::string_view text) { log(LogLevel::Error, text); }

// Inside a catch block: reports what was thrown and where it was stopped, so that the program can go on.
void logCaught(std::string_view where);

using LogListener = std::function<void(std::string_view text, std::string_view trace, LogLevel level)>;
int addLogListener(LogListener listener);  // a number to remove it with
void removeLogListener(int number);
void printLog(bool on);  // to the terminal too; on from the start

}  // namespace engine
