#include "engine/core/ComponentClass.h"
#include "engine/interface/Button.h"
#include "engine/interface/Label.h"
#include "engine/interface/TextField.h"

namespace engine {

class SettingsPage : public Component {
 public:
  void setMusic(bool isOn) { m_Volume->setInteractable(isOn); }
  void setVolume(float volume) { m_Percent->setText(std::to_string(int(volume * 100 + 0.5f)) + "%"); }
  void rename() { m_Greeting->setText("Hello, " + (m_Name->text().empty() ? "stranger" : m_Name->text()) + "!"); }
  FIELDS(m_Volume, m_Percent, m_Name, m_Greeting)

 private:
  Ref<Slider> m_Volume;
  Ref<Label> m_Percent, m_Greeting;
  Ref<TextField> m_Name;
};
COMPONENT(SettingsPage)
OPERATION(SettingsPage, setMusic)
OPERATION(SettingsPage, setVolume)
OPERATION(SettingsPage, rename)

}  // namespace engine
