#pragma once
#include "engine/core/Event.h"

namespace Corvane::Core {

// Shows a web page over the game.
struct URLOpener {
  static void OpenUrl(const std::string& url, const std::string& cookie = "");
  static void DismissWebView();

  static engine::Event<>& OnBeforeBrowserShown();
  static engine::Event<>& OnBrowserHidden();

  // What shows the page; a port for another platform sets its own. Without one, the system's browser shows the page,
  // and OnBrowserHidden comes at once.
  struct Browser {
    std::function<bool(const std::string& url, const std::string& cookie)> OpenWebPage;  // false: it can't
    std::function<void()> dismiss;
  };
  static Browser& browser();
  static void OnDone();  // the browser calls it once the page is closed
};

}  // namespace Corvane::Core
