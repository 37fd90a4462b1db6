/*
 * Reacts to the controls of a settings page by changing other parts of it. Only the message takes
 * longer than one call: write() opens a keyboard, and onFrame() watches it until it is gone.
 */
#include "engine/core/ComponentClass.h"
#include "engine/interface/Button.h"
#include "engine/interface/Keyboard.h"
#include "engine/interface/Label.h"

namespace engine {

class SettingsPage : public Component {
 public:
  void setMusic(bool isOn) { m_Volume->setInteractable(isOn); }
  // Adding 0.5 rounds to the nearest percent: 0.456 becomes 46.1 and is cut to 46.
  void setVolume(float volume) { m_Percent->setText(std::to_string(int(volume * 100 + 0.5f)) + "%"); }
  void rename() { m_Greeting->setText("Hello, " + (m_Name->text().empty() ? "stranger" : m_Name->text()) + "!"); }
  void write() { m_Keyboard.emplace(m_Message->text(), 60); }
  void onFrame() override {
    if (!m_Keyboard || m_Keyboard->isVisible()) return;
    // With another status than Done, the old message stays.
    if (m_Keyboard->status() == Keyboard::Status::Done) m_Message->setText(m_Keyboard->text());
    m_Keyboard.reset();
  }
  FIELDS(m_Volume, m_Percent, m_Name, m_Greeting, m_Message)

 private:
  Ref<Slider> m_Volume;
  Ref<Label> m_Percent, m_Greeting, m_Message;
  Ref<TextField> m_Name;
  std::optional<Keyboard> m_Keyboard;
};
COMPONENT(SettingsPage)
OPERATION(SettingsPage, setMusic)
OPERATION(SettingsPage, setVolume)
OPERATION(SettingsPage, rename)
OPERATION(SettingsPage, write)

}  // namespace engine
