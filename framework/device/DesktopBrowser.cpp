#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "framework/device/URLOpener.h"
#include "framework/modules/BaseModule.h"

namespace Corvane::Core {

// On a desktop, pages open in the web browser, which has its own cookies and doesn't tell when a page is closed. So a
// page counts as closed when the player comes back to the game, or if the game is still in front after some seconds.
class DesktopBrowser : public BaseModule {
 public:
  void Init(ModuleManager& modules) override {
    BaseModule::Init(modules);
    URLOpener::browser() = {.OpenWebPage = [this](auto& url, auto&) { return open(url); },
                            .dismiss = [this] { close(); }};
  }
  void DoUpdate() override {
    constexpr double OPENS_WITHIN = 3;  // seconds in which the browser must have come to the front
    if (!m_IsAway && engine::Time::unscaledNow() > m_OpenedAt + OPENS_WITHIN) close();
  }
  void onAppFocused(bool isFocused) override {
    m_IsAway = !isFocused;
    if (isFocused) close();
  }
  void Dispose() override {
    URLOpener::browser() = {};
    BaseModule::Dispose();
  }

 private:
  bool open(const std::string& url) {
    const auto& openBrowser = engine::Device::get().openBrowser;
    if (!openBrowser || !openBrowser(url)) return false;
    m_IsOpen = true;
    m_OpenedAt = engine::Time::unscaledNow();
    return true;
  }
  void close() {
    if (std::exchange(m_IsOpen, false)) URLOpener::OnDone();
  }

  bool m_IsOpen = false, m_IsAway = false;
  double m_OpenedAt = 0;
};
COMPONENT(DesktopBrowser)

}  // namespace Corvane::Core
