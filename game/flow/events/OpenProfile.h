#pragma once
#include <optional>
#include <string>

namespace QV::Events {

// Opens the profile's dialog: of anybody whom the player has met.
struct OpenProfile {
  std::string playerId;  // none: the player himself
};

// Opens where the player changes what others see of him.
enum class ProfileEditorTab { Name, Icons, Titles, Flags };
struct OpenProfileEditor {
  std::optional<ProfileEditorTab> tab;  // none: the one that he left it with
};

}  // namespace QV::Events
