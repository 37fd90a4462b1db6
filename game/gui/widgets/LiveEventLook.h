#pragma once
#include "framework/pictures/RemoteImage.h"
#include "game/flow/events/ILiveEvent.h"
#include "game/gui/widgets/RewardThingGui.h"

namespace QV::Gui {

// Shows an event's picture. While the picture loads, or if the event has none, `thing` shows the event's prize or mesh.
// In the template, `RemoteImage usual=Usual` names the object around `thing` that is shown in the picture's place.
inline void showEvent(const LiveEventCard& event, RewardThingGui& thing, RemoteImage& picture) {
  const bool isThing = event.prize ? thing.show(*event.prize) : !event.mesh.empty();
  if (event.prize) thing.showWhole();
  else thing.setMesh(event.mesh);
  thing.object().setActive(isThing);
  picture.setPicture(event.picture);
}

}  // namespace QV::Gui
