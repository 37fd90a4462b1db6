// Benchmarks: how long frames take while battles load, and how much memory battles leave in use. They run the program
// `journey`, which measures this without graphics.
#include <cstdio>
#include <filesystem>
#include <stdexcept>

#include "tools/bench/Bench.h"
#include "tools/json/json.h"

static const nlohmann::json& journey() {
  static const nlohmann::json told = [] {
    const auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("journey");
    const std::string command = program.string() + " --veteran --battles 12 --until battles --json 2>/dev/null";
    std::unique_ptr<FILE, int (*)(FILE*)> output(popen(command.c_str(), "r"), pclose);
    std::string text;
    char part[4096];
    for (size_t count; (count = fread(part, 1, sizeof part, output.get())) > 0;) text.append(part, count);
    nlohmann::json result = nlohmann::json::parse(text);
    if (!result.at("errors").empty()) throw std::runtime_error("the journey failed: " + result["errors"].dump());
    return result;
  }();
  return told;
}

BENCH(memory) {
  return {.what = "MB in use after 12 battles, nothing drawn",
          .goal = 1,
          .figure = [] { return double(journey().at("MB")); },
          .limit = 200};
}
BENCH(slowestPicture) {
  return {.what = "ms of the slowest picture while a battle loads",
          .goal = 1,
          .figure = [] { return double(journey().at("slowestWhileLoading")); },
          .limit = 16};
}
