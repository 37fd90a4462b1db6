/*
 * Shows buttons for the community pages whose address is known and opens the chosen page in the
 * browser. Both the buttons and the press use addressOf(), so they agree on which pages exist.
 */
#include "engine/core/Device.h"
#include "framework/gui/TextWithLink.h"
#include "framework/gui/WindowKit.h"

namespace QV::Gui {

// Buttons to the pages where players meet outside the game. A page without an address has no button.
class SocialLinksGui : public GUIElement {
 public:
  NEEDS(m_Links)
  void Initialize() override {
    m_Discord->setActive(!addressOf("discord").empty());
    m_Facebook->setActive(!addressOf("facebook").empty());
    m_Instagram->setActive(!addressOf("instagram").empty());
    m_TikTok->setActive(!addressOf("tiktok").empty());
    m_Twitter->setActive(!addressOf("twitter").empty());
  }
  void show(std::string page) {
    // openBrowser may be unset on a device, and then a press does nothing.
    if (Device::get().openBrowser) Device::get().openBrowser(addressOf(page));
  }
  FIELDS(m_Discord, m_Facebook, m_Instagram, m_TikTok, m_Twitter)

 private:
  std::string addressOf(const std::string& page) const {
    // Without m_Links each address is empty, which hides all five buttons.
    return m_Links ? TextWithLink::addressOf(m_Links->addressOf(page)) : "";
  }
  OptionalRef<ExternalWebLinks> m_Links;
  Ref<Object> m_Discord, m_Facebook, m_Instagram, m_TikTok, m_Twitter;
};
COMPONENT(SocialLinksGui)
OPERATION(SocialLinksGui, show)

}  // namespace QV::Gui
