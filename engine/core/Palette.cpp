/*
 * Looks up colours by name in a map that is kept between calls. Each call compares the file and
 * its time of change with those last read, and fills the map again if either differs.
 */
#include "engine/core/Palette.h"

#include <stdexcept>

#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Tree.h"

namespace engine {

std::optional<Color> paletteColor(std::string_view name) {
  static std::map<std::string, Color, std::less<>> colors;
  static std::pair<std::string, int64_t> source;  // the file, and the time of its last change
  std::string file = Content::find("Palette", ".colors").value_or("");
  if (std::pair now{file, Content::changed(file)}; now != source) {
    // Noted before reading, so mistakes in the file are logged once per change and not at each
    // lookup.
    source = now;
    colors.clear();
    auto mistake = [&](int line, const std::string& what) {
      logError(file + ":" + std::to_string(line) + ": " + what);
    };
    // The try block is the loop's body: a mistake is logged with its line, and the loop goes on
    // with the next. If a name comes twice, the later colour replaces the earlier one.
    for (const TreeNode& line : parseTree(Content::read(file).value_or(""), mistake)) try {
        if (line.words.size() != 1 || !line.words[0].value.text.starts_with('#'))
          throw std::runtime_error("expects a name and a colour");
        read(line.words[0].value, colors[line.name]);
      } catch (const std::runtime_error& e) {
        mistake(line.line, e.what());
      }
  }
  auto found = colors.find(name);
  return found == colors.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace engine
