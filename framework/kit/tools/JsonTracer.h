#pragma once
#include <exception>

#include "engine/core/Log.h"
#include "tools/names/Enum.h"

namespace Corvane::Core {

ENUM(TraceLevel, uint8_t, Off, Error, Warning, Info, Verbose)

// Logs each step of reading and writing JSON.
struct JsonTracer {
  static constexpr TraceLevel LevelFilter = TraceLevel::Verbose;  // messages of all levels are logged

  static void Trace(TraceLevel level, std::string_view message, const std::exception* exception = nullptr) {
    std::string what = std::string(nameOf(level)) + ": " + std::string(message);
    if (!exception) return engine::logInfo("Json OK " + what);
    engine::logError("Json failed: " + what);
    engine::log(engine::LogLevel::Exception, exception->what());
  }
};

}  // namespace Corvane::Core
