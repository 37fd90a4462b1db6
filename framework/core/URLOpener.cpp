#include "framework/core/URLOpener.h"

#include "engine/core/Device.h"
#include "engine/core/Log.h"

namespace Corvane::Core {

engine::Event<>& URLOpener::OnBeforeBrowserShown() {
  static engine::Event<> event;
  return event;
}

engine::Event<>& URLOpener::OnBrowserHidden() {
  static engine::Event<> event;
  return event;
}

void URLOpener::OpenUrl(const std::string& url) {
  OnBeforeBrowserShown()();
  engine::Device::get().openBrowser(url);
  engine::logInfo("Web closed");
  OnBrowserHidden()();
}

}  // namespace Corvane::Core
