#pragma once
// Recipes: descriptions of small things, such as meshes, by name. A file holds many of them: in *.meshes files, each
// line that isn't indented begins a mesh. A file that has changed is read again when somebody asks for a recipe.

#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Tree.h"

namespace engine {

struct Recipe {
  std::string file;
  TreeNode node;
  void complain(int line, std::string_view what) const;
  // Runs `read` for something that stands in this line of the file. If it throws, the log tells file, line and mistake,
  // and the caller goes on.
  template <class Read> void attempt(int line, std::string_view what, Read read) const {
    try {
      read();
    } catch (const std::runtime_error& error) {
      complain(line, std::string(what) + ": " + error.what());
    }
  }
};

class Recipes {
 public:
  // None if there is no such recipe; need() also logs that, once for each name.
  static std::shared_ptr<const Recipe> find(std::string_view extension, std::string_view name);
  static std::shared_ptr<const Recipe> need(std::string_view extension, std::string_view name);
  // The names in files whose path below content/ begins with `files`, in the order of the files.
  static std::vector<std::string> names(std::string_view extension, std::string_view files = "");
};

}  // namespace engine
