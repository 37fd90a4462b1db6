/*
 * Announces a web page, hands it to the port's browser or the system's, and announces its end;
 * both events and the browser are shared statics.
 */
#include "framework/device/URLOpener.h"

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

URLOpener::Browser& URLOpener::browser() {
  static Browser browser;
  return browser;
}

void URLOpener::OpenUrl(const std::string& url, const std::string& cookie) {
  OnBeforeBrowserShown()();
  const bool isOver = browser().OpenWebPage && browser().OpenWebPage(url, cookie);
  // After true, the browser itself has to call OnDone later; in the other cases OnDone below
  // completes the pair of events.
  if (isOver) return;
  if (!browser().OpenWebPage && engine::Device::get().openBrowser) engine::Device::get().openBrowser(url);
  OnDone();
}

void URLOpener::DismissWebView() {
  if (browser().dismiss) browser().dismiss();
}

void URLOpener::OnDone() {
  engine::logInfo("Web closed");
  OnBrowserHidden()();
}

}  // namespace Corvane::Core
