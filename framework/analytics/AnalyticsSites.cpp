#include "framework/analytics/AnalyticsSites.h"

#include <filesystem>
#include <fstream>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"

namespace Corvane::Core {

COMPONENT(AnalyticsSites)

std::string AnalyticsSites::file() { return engine::Device::get().dataFolder + "/reports.jsonl"; }

void AnalyticsSites::Send(std::string_view site, std::string_view event, const Parameters& parameters) {
  write({{"site", site}, {"event", event}, {"parameters", parameters}});
}

void AnalyticsSites::setUserProperty(std::string_view name, const std::string& value) {
  write({{"site", "Firebase"}, {"user", name}, {"value", value}});
}

// A file that has grown too large is renamed to reports.jsonl.old. That replaces the previous .old file, whose reports
// are lost.
void AnalyticsSites::write(const Parameters& line) {
  constexpr uintmax_t MOST = 1 << 20;  // bytes
  std::error_code error;
  if (std::filesystem::file_size(file(), error) > MOST && !error)
    std::filesystem::rename(file(), file() + ".old", error);
  std::ofstream out(file(), std::ios::app);
  // Texts that players wrote can hold invalid UTF-8; it is replaced.
  out << line.dump(-1, ' ', false, Parameters::error_handler_t::replace) << "\n";
  if (!out) engine::logWarning("#ANALYTICS# can't write " + file());
}

}  // namespace Corvane::Core
