#include "engine/core/Log.h"

#include <unistd.h>

#include <mutex>

#include "engine/core/Task.h"

namespace engine {
namespace {
struct Listeners {
  std::mutex mutex;
  std::map<int, std::shared_ptr<LogListener>> all;
  int last = 0;
  bool print = true;
};
Listeners& listeners() {
  static Listeners& instance = *new Listeners;  // never destroyed: a listener may be removed after main() has ended
  return instance;
}
}  // namespace

// The place in the code as path and line, "engine/core/Log.cpp:42". The compiler may give an absolute path: then the
// project's folder is cut off.
static std::string written(const std::source_location& place) {
  std::string_view file = place.file_name();
  const std::string_view own = std::source_location::current().file_name();  // ends with engine/core/Log.cpp
  const std::string_view root = own.substr(0, own.size() - std::string_view("engine/core/Log.cpp").size());
  if (file.starts_with(root)) file.remove_prefix(root.size());
  return std::string(file) + ":" + std::to_string(place.line());
}

void log(LogLevel level, std::string_view text, std::string_view trace) {
  // A copy of the listeners, which are called after the lock is released: a listener may log something, or remove
  // itself.
  std::vector<std::shared_ptr<LogListener>> heard;
  bool print;
  // A terminal shows only warnings and errors; log.txt has all lines.
  static const bool isTerminal = isatty(STDERR_FILENO);
  {
    std::lock_guard lock(listeners().mutex);
    for (auto& [number, listener] : listeners().all) heard.push_back(listener);
    print = listeners().print && (level != LogLevel::Log || !isTerminal);
  }
  if (print) {
    const std::string name = level == LogLevel::Log ? "" : std::string(nameOf(level)) + ": ";
    const std::string from = trace.empty() ? "" : " (" + std::string(trace) + ")";
    std::fprintf(stderr, "%s%.*s%s\n", name.c_str(), int(text.size()), text.data(), from.c_str());
  }
  for (auto& listener : heard) (*listener)(text, trace, level);
}

void logError(std::string_view text, std::source_location place) { log(LogLevel::Error, text, written(place)); }

void logCaught(std::string_view where, std::source_location place) {
  std::string text = std::string(where) + ": ";
  try {
    throw;
  } catch (const Abandoned&) {  // the awaited task ended because its owner was destroyed: no fault
    return;
  } catch (const std::exception& e) {
    text += e.what();
  } catch (...) {
    text += "something unknown was thrown";
  }
  log(LogLevel::Exception, text, written(place));
}

int addLogListener(LogListener listener) {
  std::lock_guard lock(listeners().mutex);
  listeners().all[++listeners().last] = std::make_shared<LogListener>(std::move(listener));
  return listeners().last;
}

void removeLogListener(int number) {
  std::lock_guard lock(listeners().mutex);
  listeners().all.erase(number);
}

void printLog(bool on) {
  std::lock_guard lock(listeners().mutex);
  listeners().print = on;
}

}  // namespace engine
