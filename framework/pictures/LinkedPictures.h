#pragma once
// Pictures that live events, offers and seasons link to: "https://...". They are fetched once and kept on the device.

#include <memory>
#include <string>

#include "engine/core/Task.h"

namespace engine {
class Texture;
}

namespace Corvane::Core {

bool isLink(std::string_view picture);

// Null if the picture can't be had; the log says why. All who show the same picture share one texture.
engine::Task<std::shared_ptr<engine::Texture>> linkedPicture(std::string link);

// Fetches a linked picture before it is needed. Does nothing for the name of any other picture.
engine::Task<> preDownloadPicture(std::string link);

}  // namespace Corvane::Core
