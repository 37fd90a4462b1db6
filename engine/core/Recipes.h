#pragma once
// Small things that people describe by name, many to a file: all first lines of all *.meshes files are meshes. A file
// is read again when it has changed and something is asked for anew.

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Tree.h"

namespace engine {

struct Recipe {
  std::string file;
  TreeNode node;
  void complain(int line, std::string_view what) const;
};

class Recipes {
 public:
  // None if there is no such thing. The log says so once, if whoever asks needs it.
  static std::shared_ptr<const Recipe> find(std::string_view extension, std::string_view name);
  static std::shared_ptr<const Recipe> need(std::string_view extension, std::string_view name);
  // Those in files whose path in content/ begins so, in their order.
  static std::vector<std::string> names(std::string_view extension, std::string_view files = "");
};

}  // namespace engine
