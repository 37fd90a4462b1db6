#pragma once
#include "engine/core/Event.h"
#include "framework/gui/GUIElement.h"

namespace engine {
class Button;
class Label;
}  // namespace engine

// Lets the player choose one of several values by two arrows. To add it, write in a .template file:
// `Quality switcher changed=setQuality`
class SettingsSwitcherGui : public Corvane::Core::GUIElement {
 public:
  engine::Event<int> ValueChanged;                                     // only when the player changes it
  void Initialize(std::vector<std::string> options, int presetValue);  // ids of texts
  int value() const { return m_Value; }
  void step(int way);

  void Initialize() override;
  FIELDS(m_Left, m_Right, m_Text, ValueChanged)

 private:
  engine::Ref<engine::Button> m_Left, m_Right;
  engine::Ref<engine::Label> m_Text;
  std::vector<std::string> m_Options;
  int m_Value = 0;
};
