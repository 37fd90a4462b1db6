#include "playtests/windows/check/RunningGame.h"

#include "engine/interface/Button.h"
#include "framework/gui/GUIWindow.h"

using namespace Corvane::Core;

std::vector<GUIWindow*> activeWindows() {
  std::vector<GUIWindow*> active;
  for (GUIMenu* menu : {gui().menu(), gui().menu(true)})
    for (auto& window : menu->windows())
      if (window && window->isActive()) active.push_back(window);
  return active;
}
GUIWindow* activeWindow(const std::string& name) {
  for (GUIWindow* window : activeWindows())
    if (window->object().name() == name) return window;
  return nullptr;
}

std::string pathOf(const engine::Button& button) {
  return button.object().parent()->name() + "/" + button.object().name();
}
