/*
 * Turns a developer's text into a command and the second at which it is due. TimedCommand::of()
 * tries the alternatives of Command one after another, picks the debug command whose class name
 * matches, and has fill() parse the values into its fields.
 */
#include "game/gui/hud/screens/TimedCommand.h"

#include <sstream>

#include "engine/core/ClassName.h"

namespace QV::Gui {

template <class Visit, size_t... place> static void eachCommand(Visit visit, std::index_sequence<place...>) {
  (visit(std::variant_alternative_t<place, Command>()), ...);
}

// Returns false if values are left over after the last field: with a single field, "50,7" leaves
// the 7.
template <class Asked> static bool fill(Asked& command, std::istringstream& values) {
  auto read = [&](auto& field) {
    std::string value;
    if (std::getline(values, value, ',')) field = std::decay_t<decltype(field)>(std::stoi(value));
  };
  command.withFields([&](auto&... fields) { (read(fields), ...); });
  return values.eof() || values.peek() == EOF;
}

TimedCommand TimedCommand::of(const std::string& text) {
  // Without '=', both positions are that of the '@', so the name ends there and no values are
  // read.
  const size_t clock = text.rfind('@'), values = std::min(text.find('='), clock);
  std::string known;
  std::optional<TimedCommand> found;
  eachCommand(
      [&]<class Asked>(Asked command) {
        if constexpr (requires { command.withFields([](auto&...) {}); }) {
          if (!isDebugCommand(command)) return;
          const std::string name = engine::className(typeid(Asked));
          known += " " + name;
          // The name is noted before this check, so that the exception below can list the names.
          if (clock == text.npos || name != text.substr(0, values)) return;
          std::istringstream given(values == clock ? "" : text.substr(values + 1, clock - values - 1));
          if (!fill(command, given)) throw std::runtime_error(name + " has fewer values");
          found = TimedCommand{command, std::stod(text.substr(clock + 1))};
        }
      },
      std::make_index_sequence<std::variant_size_v<Command>>());
  if (!found) throw std::runtime_error(text + " is no NAME@SECONDS; the names are" + known);
  return *found;
}

}  // namespace QV::Gui
