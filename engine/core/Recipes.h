#pragma once
// Small things that people describe by name, many to a file: all first lines of all *.meshes files are meshes. A file
// is read again when it has changed and something is asked for anew.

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
  // Reads something that stands in a line. What is wrong there is told, and whoever asked goes on with the rest.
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
  // None if there is no such thing. The log says so once, if whoever asks needs it.
  static std::shared_ptr<const Recipe> find(std::string_view extension, std::string_view name);
  static std::shared_ptr<const Recipe> need(std::string_view extension, std::string_view name);
  // Those in files whose path in content/ begins so, in their order.
  static std::vector<std::string> names(std::string_view extension, std::string_view files = "");
};

}  // namespace engine
