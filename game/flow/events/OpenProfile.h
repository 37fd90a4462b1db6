#pragma once
#include <optional>
#include <string>

namespace QV::Events {

// Opens the dialog with a player's profile: his own, or that of anybody whom he has met.
struct OpenProfile {
  std::string playerId;  // none: the player himself
};

// Opens the dialog in which the player changes what others see of him.
enum class ProfileEditorTab { Name, Icons, Titles, Flags };
struct OpenProfileEditor {
  std::optional<ProfileEditorTab> tab;  // none: the one that was open last
};

}  // namespace QV::Events
