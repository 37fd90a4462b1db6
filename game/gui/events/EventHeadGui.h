#pragma once
#include "framework/gui/Window.h"
#include "framework/pictures/RemoteImage.h"

namespace QV::Gui {

// The upper part of an event's window. In place of its usual look the server may have sent a picture.
class EventHeadGui : public GUIElement {
 public:
  void FirstInitialize() override { object().setSiblingIndex(0); }  // behind the title
  void show(const std::string& picture) {
    m_Picture->setPicture(picture);
    m_Usual->setActive(picture.empty());
  }
  FIELDS(m_Picture, m_Usual)

 private:
  Ref<RemoteImage> m_Picture;
  Ref<Object> m_Usual;
};

}  // namespace QV::Gui
