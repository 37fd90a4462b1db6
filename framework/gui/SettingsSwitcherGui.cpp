/*
 * Keeps an index into a list of options, shows the translated text of that option and hides the
 * arrow that would lead past either end.
 */
#include "framework/gui/SettingsSwitcherGui.h"

#include "engine/core/ComponentClass.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"

COMPONENT(SettingsSwitcherGui)
OPERATION(SettingsSwitcherGui, step)

void SettingsSwitcherGui::Initialize(std::vector<std::string> options, int presetValue) {
  assert(!options.empty() && "there is nothing to choose from");
  m_Options = std::move(options);
  m_Value = std::clamp(presetValue, 0, int(m_Options.size()) - 1);
  Initialize();
}

void SettingsSwitcherGui::Initialize() {
  if (m_Options.empty()) return;
  m_Text->setText(translated(m_Options[size_t(m_Value)]));
  m_Left->object().setActive(m_Value > 0);
  m_Right->object().setActive(m_Value + 1 < int(m_Options.size()));
}

void SettingsSwitcherGui::step(int way) {
  const int next = std::clamp(m_Value + way, 0, int(m_Options.size()) - 1);
  // The exchange returns the old index. At the last of three options, a step of 1 gives 3, is
  // clamped to 2 and changes nothing, so no listener is called.
  if (std::exchange(m_Value, next) == next) return;
  Initialize();
  ValueChanged(m_Value);
}
