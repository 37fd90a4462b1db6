#include "engine/core/Device.h"

#include <sys/stat.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/core/Log.h"
#include "tools/options/Options.h"

namespace engine {
namespace {
std::string variable(const char* name) {
  const char* value = std::getenv(name);
  return value ? value : "";
}

std::string firstLine(const char* file) {
  std::string line;
  std::getline(std::ifstream(file), line);
  return line;
}

// A system file has lines such as "model name  : ...". Returns the value of the first line with this name.
std::string entryOf(const char* file, std::string_view name) {
  std::ifstream stream(file);
  for (std::string line; std::getline(stream, line);) {
    size_t colon = line.find(':');
    if (line.starts_with(name) && colon != line.npos)
      return line.substr(std::min(line.size(), line.find_first_not_of(" \t", colon + 1)));
  }
  return "";
}

int clockOf(const std::string& firstCore) {
  int khz = std::atoi(firstLine("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq").c_str());
  int mhz = khz > 0 ? khz / 1000 : std::atoi(firstCore.c_str());
  return mhz > 0 ? mhz : 2500;
}

// Makes a folder whose files other users of this machine can't read. A folder that was there before keeps its
// permissions, unless it is the program's own.
void makeFolder(const std::string& path, bool isOurs) {
  std::error_code error;
  const bool isNew = std::filesystem::create_directories(path, error);
  if (isNew || isOurs) std::filesystem::permissions(path, std::filesystem::perms::owner_all, error);
}

std::string folderForData() {
  std::string base = variable("GAME_DATA");
  const bool isOurs = base.empty();
  if (!isOurs) base = fromCaller(base);
  else if (variable("XDG_DATA_HOME").empty()) base = variable("HOME") + "/.local/share/game";
  else base = variable("XDG_DATA_HOME") + "/game";
  makeFolder(base, isOurs);
  if (access(base.c_str(), W_OK) == 0) return base;
  std::error_code error;
  const std::filesystem::path temporary = std::filesystem::temp_directory_path(error);
  std::string other = temporary / ("game-" + std::to_string(getuid()));
  makeFolder(other, true);
  struct stat made {};
  const bool isHis = lstat(other.c_str(), &made) == 0 && S_ISDIR(made.st_mode) && made.st_uid == getuid();
  if (!isHis) {  // somebody else has made it, and could read what is kept there
    other = temporary / "game-XXXXXX";
    if (!mkdtemp(other.data())) logWarning("there is no place for this player's files");
  }
  logWarning("nothing can be kept in " + base + ": this player's files are in " + other +
             ", until the system tidies it");
  return other;
}

// The loopback device alone is no network. If the system doesn't list its devices, the answer is yes.
bool anyNetworkUp() {
  std::error_code error;
  for (auto& device : std::filesystem::directory_iterator("/sys/class/net", error))
    if (device.path().filename() != "lo" && firstLine((device.path() / "operstate").c_str()) != "down") return true;
  return bool(error);
}

Device readDevice() {
  Device device;
  utsname names{};
  uname(&names);
  device.model = firstLine("/sys/class/dmi/id/product_name");
  if (device.model.empty()) device.model = std::string("Computer ") + names.machine;
  device.system = std::string(names.sysname) + " " + names.release;
  std::string locale = variable("LC_ALL").empty() ? variable("LANG") : variable("LC_ALL");  // "de_AT.UTF-8"
  bool isPlain = locale.size() < 2 || locale.starts_with("C.") || locale.starts_with("POSIX");
  device.language = isPlain ? "en" : locale.substr(0, locale.find_first_of("_."));
  device.country = !isPlain && locale.size() >= 5 && locale[2] == '_' ? locale.substr(3, 2) : "US";
  device.processor = entryOf("/proc/cpuinfo", "model name");
  device.processorCount = int(std::max(1u, std::thread::hardware_concurrency()));
  device.processorMHz = clockOf(entryOf("/proc/cpuinfo", "cpu MHz"));
  device.memoryMB = std::atoi(entryOf("/proc/meminfo", "MemTotal").c_str()) / 1024;
  device.dataFolder = folderForData();
  device.openBrowser = [](const std::string& url) {
    logInfo("browser: " + url);
    return true;
  };
  device.share = [](const std::string& title, const std::string& text) {
    logInfo("shared: " + title + ": " + text);
    return true;
  };
  device.hasNetwork = anyNetworkUp;
  return device;
}
}  // namespace

void Screen::resize(int newWidth, int newHeight) {
  width = newWidth;
  height = newHeight;
  // As if a page were 2.7 inches wide: gestures feel as on a phone. In a wide window, a page fills only the middle.
  dpi = std::min(float(width), float(height) * 9 / 16) / 2.7f;
  resized();
}

Screen& Screen::get() {
  static Screen screen;
  return screen;
}

Device& Device::get() {
  static Device device = readDevice();
  return device;
}

}  // namespace engine
