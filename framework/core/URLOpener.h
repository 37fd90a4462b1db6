#pragma once
#include "engine/core/Event.h"

namespace Corvane::Core {

// Shows a web page over the game.
struct URLOpener {
  static engine::Event<>& OnBeforeBrowserShown();
  static engine::Event<>& OnBrowserHidden();
  static void OpenUrl(const std::string& url);
};

}  // namespace Corvane::Core
