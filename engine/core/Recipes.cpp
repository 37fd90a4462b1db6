/*
 * Keeps the recipes of each file extension in memory and hands them out by name. Lookups go
 * through kindOf(), which compares the files' times of change about once a second at most and has
 * readAll() read all of them again if one differs. Recipes are shared and constant, so one that a
 * caller holds stays as it was when its file is read again.
 */
#include "engine/core/Recipes.h"

#include <chrono>
#include <set>

#include "engine/core/Content.h"
#include "engine/core/Log.h"

namespace engine {
namespace {
// inOrder and byName hold the same recipes and are cleared and filled together. checkedAt is when
// the times were last compared, readAt when the files were last listed; -1 makes both due.
// `missing` survives a new reading.
struct Kind {
  std::map<std::string, int64_t> files;  // with the times of their last changes
  std::vector<std::shared_ptr<const Recipe>> inOrder;
  std::map<std::string, std::shared_ptr<const Recipe>, std::less<>> byName;
  std::set<std::string> missing;
  double checkedAt = -1, readAt = -1;
  int folder = -1;
};

// Seconds from a clock that never goes back, so changing the system's time doesn't disturb the
// waiting times.
double now() { return double(std::chrono::steady_clock::now().time_since_epoch().count()) * 1e-9; }

void readFile(const std::string& file, Kind& kind) {
  auto mistake = [&](int line, const std::string& what) { Recipe{file, {}}.complain(line, what); };
  for (TreeNode& node : parseTree(Content::read(file).value_or(""), mistake)) {
    auto recipe = std::make_shared<const Recipe>(Recipe{file, std::move(node)});
    // emplace() keeps what is there, so of two recipes with one name the first stays and the
    // second is only complained about.
    auto [known, isNew] = kind.byName.emplace(recipe->node.name, recipe);
    if (!isNew) recipe->complain(recipe->node.line, recipe->node.name + " stands in " + known->second->file + " too");
    else kind.inOrder.push_back(recipe);
  }
}

void readAll(std::string_view extension, Kind& kind) {
  std::map<std::string, int64_t> files;
  for (auto& file : Content::all("", extension)) files[file] = Content::changed(file);
  // Set even if nothing has changed, so that find() waits before it lists the files again.
  kind.readAt = kind.checkedAt = now();
  if (files == kind.files) return;
  kind.files = std::move(files);
  kind.inOrder.clear();
  kind.byName.clear();
  // The map is sorted by path, so the order of recipes, and which of two with one name wins,
  // doesn't depend on how the files were listed.
  for (auto& [file, _] : kind.files) readFile(file, kind);
}

// Returns all recipes with this extension, and reads them again if one of their files has changed. New files aren't
// looked for here, as that takes long: find() does so for a name that it doesn't know.
Kind& kindOf(std::string_view extension) {
  // Elements of a std::map stay where they are, so the returned reference remains valid when other
  // extensions are added.
  static std::map<std::string, Kind, std::less<>> kinds;
  auto known = kinds.find(extension);
  if (known == kinds.end()) known = kinds.emplace(extension, Kind()).first;
  Kind& kind = known->second;
  // Another content folder makes everything due at once, without waiting for the second to pass.
  if (std::exchange(kind.folder, Content::folderNumber()) != Content::folderNumber()) kind.checkedAt = kind.readAt = -1;
  if (now() - kind.checkedAt < 1) return kind;
  kind.checkedAt = now();
  bool isOld = kind.readAt < 0 || std::any_of(kind.files.begin(), kind.files.end(),
                                              [](auto& file) { return Content::changed(file.first) != file.second; });
  if (isOld) readAll(extension, kind);
  return kind;
}
}  // namespace

void Recipe::complain(int line, std::string_view what) const {
  logError(file + ":" + std::to_string(line) + ": " + std::string(what));
}

std::shared_ptr<const Recipe> Recipes::find(std::string_view extension, std::string_view name) {
  Kind& kind = kindOf(extension);
  auto found = kind.byName.find(name);
  // The name may stand in a new file. Listing the files takes long, so repeated questions for an
  // unknown name do it once a second at most.
  if (found == kind.byName.end() && now() - kind.readAt > 1) {
    readAll(extension, kind);
    found = kind.byName.find(name);
  }
  return found == kind.byName.end() ? nullptr : found->second;
}

std::shared_ptr<const Recipe> Recipes::need(std::string_view extension, std::string_view name) {
  auto found = find(extension, name);
  // emplace() reports success only the first time, so a missing name is logged once per extension,
  // however often it is needed.
  if (!found && kindOf(extension).missing.emplace(name).second)
    logError("there is no '" + std::string(name) + "' in any file *" + std::string(extension));
  return found;
}

std::vector<std::string> Recipes::names(std::string_view extension, std::string_view files) {
  std::vector<std::string> names;
  // binary_search() needs this list to be sorted. It only selects; the names come in the order of
  // inOrder, by file and then by place in the file.
  auto wanted = Content::all(files, extension);
  for (auto& recipe : kindOf(extension).inOrder)
    if (std::binary_search(wanted.begin(), wanted.end(), recipe->file)) names.push_back(recipe->node.name);
  return names;
}

}  // namespace engine
