#pragma once
// The large pictures of menus. Most are described like templates, many to a file (*.pictures), and drawn once:
//
//   Ranks/Gold 400x400
//     Badge fill Image sprite=rank-Gold
//
// Other pictures are PNG files of the content. RemoteImage shows pictures in windows.

#include <memory>
#include <string_view>

namespace engine {
class Texture;
}

namespace Corvane::Core {

bool hasMenuPicture(std::string_view name);

// Shared by all who show it; the latest pictures stay in memory, in case they are shown again. An unknown name gives a
// picture that can't be overlooked. Null without a graphics card.
std::shared_ptr<engine::Texture> menuPicture(std::string_view name, bool repeats = false);

}  // namespace Corvane::Core
