/*
 * Reads a map's text from a folder, compiles it and puts the result into the assets. One cache,
 * shared by the whole process, keeps the latest compiled maps, found again by comparing their
 * source texts. Preparing a map starts the work on another thread; loading it later waits for that
 * same result or else compiles on the spot.
 */
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <future>
#include <mutex>
#include <sstream>

#include "simulation/maps/MapCompiler.h"

static std::optional<std::string> readFile(const std::filesystem::path& path) {
  // An empty file gives an empty string; only a file that can't be opened gives nullopt.
  std::ifstream file(path, std::ios::binary);
  if (!file) return std::nullopt;
  std::ostringstream text;
  text << file.rdbuf();
  return text.str();
}

namespace {
// Keeps the maps compiled last: a battle loads its map twice, and the next battle is often on the same map.
class LatestMaps {
 public:
  using Compiled = std::shared_future<std::shared_ptr<const CompiledMap>>;

  // The files are read each time, as somebody may be editing them.
  Compiled get(const std::string& folder, const std::string& name, std::launch when) {
    auto pieces = readFile(folder + "/pieces.txt"), text = readFile(folder + "/" + name + ".map");
    if (!pieces || !text) return missing(folder + " has no " + (text ? std::string("pieces.txt") : name + ".map"));
    const std::scoped_lock lock(m_Lock);
    Source source{name, std::move(*pieces), std::move(*text)};
    // Whole texts are compared, so an edited file matches no entry and is compiled anew.
    auto known = std::ranges::find(m_Known, source, &Known::source);
    if (known == m_Known.end()) {
      if (m_Known.size() == KEPT) m_Known.pop_back();
      known = m_Known.insert(m_Known.begin(), {source, compile(source, when)});
    }
    // The entry used now goes to the front, so pop_back() drops the one unused for longest: A, B,
    // C becomes C, A, B when C is found.
    std::rotate(m_Known.begin(), known, known + 1);
    return m_Known.front().map;
  }

 private:
  static constexpr size_t KEPT = 3;
  struct Source {
    std::string name, pieces, text;
    bool operator==(const Source&) const = default;
  };
  struct Known {
    Source source;
    Compiled map;
  };

  static Compiled compile(const Source& source, std::launch when) {
    // The task copies the source, as it may run after the caller's own is gone.
    return std::async(when, [source] {
      return std::make_shared<const CompiledMap>(compileMap(source.name, source.pieces, source.text));
    });
  }
  static Compiled missing(std::string mistake) {
    std::promise<std::shared_ptr<const CompiledMap>> nothing;
    nothing.set_value(std::make_shared<const CompiledMap>(CompiledMap{nullptr, {}, {std::move(mistake)}}));
    return nothing.get_future();
  }

  std::mutex m_Lock;
  std::vector<Known> m_Known;  // the latest first
};

LatestMaps& latestMaps() {
  static LatestMaps maps;
  return maps;
}
}  // namespace

void prepareMap(const std::string& folder, const std::string& name) {
  // Dropping the returned future does not wait for the compilation, because the cache holds
  // another copy.
  latestMaps().get(folder, name, std::launch::async);
}

std::vector<std::string> loadMap(Assets& assets, const std::string& folder, const std::string& name) {
  const auto map = latestMaps().get(folder, name, std::launch::deferred).get();
  for (const auto& part : map->parts) assets.add(part);
  if (map->data) assets.add(map->data);
  return map->mistakes;
}

std::string variantOf(const std::string& folder, const std::string& name, int variant) {
  const std::string other = name + "#" + std::to_string(variant);
  return std::filesystem::exists(folder + "/" + other + ".map") ? other : name;
}

std::vector<std::string> mapNames(const std::string& folder) {
  std::vector<std::string> names;
  for (auto& file : std::filesystem::directory_iterator(folder))
    if (file.path().extension() == ".map") names.push_back(file.path().stem().string());
  // The directory iterator promises no order.
  std::sort(names.begin(), names.end());
  return names;
}
