#pragma once
#include "framework/gui/WindowKit.h"
#include "framework/pictures/RemoteImage.h"
#include "game/liveevents/LiveEvent.h"

namespace QV::Gui {

// The upper part of an event's window. The server may have sent a picture for it, and another one for the background of
// the rest of the window.
class EventHeadGui : public GUIElement {
 public:
  void FirstInitialize() override { object().setSiblingIndex(0); }  // behind the title
  void show(const Meta::LiveEvent& event) {
    m_Picture->setPicture(event.headerTexture());
    auto& sheet = *Ref<Object>(object().parent()->find("Sheet"));
    sheet.find("Behind")->get<RemoteImage>()->setPicture(event.backgroundTexture());
  }
  FIELDS(m_Picture)

 private:
  Ref<RemoteImage> m_Picture;
};

}  // namespace QV::Gui
