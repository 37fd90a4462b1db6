#include "simulation/ai/BehaviourFiles.h"

#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <sstream>

#include "lockstep/machines/Machine.h"

static std::string textOf(const std::filesystem::path& file) {
  std::ostringstream whole;
  whole << std::ifstream(file, std::ios::binary).rdbuf();
  std::string text = std::move(whole).str();
  // A file may name another one whose graph it shares: "like playerbotai".
  constexpr std::string_view LIKE = "like ";
  if (!text.starts_with(LIKE)) return text;
  std::string_view other = std::string_view(text).substr(LIKE.size());
  return textOf(file.parent_path() / (std::string(other.substr(0, other.find_last_not_of("\r\n") + 1)) + ".txt"));
}

std::unique_ptr<Machine> Behaviour::read(const std::string& name, std::string_view text,
                                         std::vector<std::string>& mistakes) {
  static const Leaves leaves = [] {
    Leaves all;
    addNpcLeaves(all);
    addBotLeaves(all);
    return all;
  }();
  return Machine::read(name, text, leaves, mistakes);
}

// All matches share the graphs. A graph is read again only if its text has changed.
std::vector<std::string> Behaviour::load(Assets& assets, const std::string& folder) {
  struct Known {
    std::string text;
    std::shared_ptr<Machine> graph;
  };
  static std::map<std::filesystem::path, Known> known;
  static std::mutex lock;
  const std::scoped_lock locked(lock);
  std::vector<std::string> mistakes;
  for (const auto& file : std::filesystem::directory_iterator(folder)) {
    const size_t told = mistakes.size();
    std::string text = textOf(file.path());
    Known& latest = known[file.path()];
    if (!latest.graph || latest.text != text) {
      latest.graph = read(file.path().stem().string(), text, mistakes);
      latest.text = std::move(text);
    }
    assets.add(latest.graph);
    if (mistakes.size() > told) known.erase(file.path());  // read again next time, to report its mistakes again
  }
  return mistakes;
}
