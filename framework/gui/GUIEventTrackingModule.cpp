/*
 * Logs each button click and keeps the latest ones made inside a window, to be read back as a
 * numbered text. Init subscribes to the clicks of all buttons, and GetHistory lists what is kept,
 * oldest first.
 */
#include "framework/gui/GUIEventTrackingModule.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/interface/Button.h"
#include "framework/gui/GUIWindow.h"

namespace Corvane::Core {

COMPONENT(GUIEventTrackingModule)

void GUIEventTrackingModule::Init(ModuleManager& moduleManager) {
  BaseModule::Init(moduleManager);
  engine::Button::anyClicked().add(this, [this](engine::Button& button) { TrackButtonClick(button); });
}

void GUIEventTrackingModule::TrackButtonClick(const engine::Button& button) {
  constexpr size_t MOST = 500;
  auto* window = button.object().above<GUIWindow>();
  const ClickInfo click{button.object().name(), window ? window->object().name() : "no gui parent"};
  engine::logInfo("Button \"" + click.buttonName + "\" from \"" + click.guiName + "\" was clicked");
  // Clicks outside a window appear in the log only.
  if (window) m_Clicks.push_back(click);
  // At most one click is added per call, so removing one is enough: the 501st pushes out the
  // oldest, and numbering starts at the next.
  if (m_Clicks.size() > MOST) m_Clicks.pop_front();
}

static std::string upperCase(std::string name) {
  // The cast matters, as toupper is undefined for negative characters.
  for (char& letter : name) letter = char(std::toupper((unsigned char)letter));
  return name;
}

std::string GUIEventTrackingModule::GetHistory() const {
  std::string history;
  for (size_t i = 0; i < m_Clicks.size(); i++)
    history += std::to_string(i + 1) + ". " + upperCase(m_Clicks[i].buttonName) + " in " +
               upperCase(m_Clicks[i].guiName) + "\n";
  return history;
}

}  // namespace Corvane::Core
