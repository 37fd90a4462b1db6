#pragma once
// What the program reports, from any thread. Listeners (the log file, the crash reporter) hear each line on the
// thread that wrote it.

#include <functional>
#include <source_location>
#include <string>
#include <string_view>

#include "tools/names/Enum.h"

namespace engine {

ENUM(LogLevel, int, Error, Assert, Warning, Log, Exception)

void log(LogLevel level, std::string_view text, std::string_view trace = "");
inline void logInfo(std::string_view text) { log(LogLevel::Log, text); }
inline void logWarning(std::string_view text) { log(LogLevel::Warning, text); }
// The trace of an error is the place in the code that calls this: "game/heroes/HeroSkins.cpp:42".
void logError(std::string_view text, std::source_location place = std::source_location::current());

// Inside a catch block: reports what was thrown and where it was caught, so that the program can go on.
void logCaught(std::string_view where, std::source_location place = std::source_location::current());

using LogListener = std::function<void(std::string_view text, std::string_view trace, LogLevel level)>;
int addLogListener(LogListener listener);  // returns a number for removeLogListener()
void removeLogListener(int number);
void printLog(bool on);  // whether the log also goes to the terminal, as it does by default

}  // namespace engine
