#pragma once
#include "framework/pictures/RemoteImage.h"
#include "game/flow/events/ILiveEvent.h"
#include "game/gui/widgets/RewardThingGui.h"

namespace QV::Gui {

// Shows an event's picture or, as long as there is no picture, the event's prize or mesh in `thing`.
// In the template, the picture's `usual` must name an object around `thing`. RemoteImage shows that object only as long
// as there is no picture.
inline void showEvent(const LiveEventCard& event, RewardThingGui& thing, RemoteImage& picture) {
  const bool isThing = event.prize ? thing.show(*event.prize) : !event.mesh.empty();
  if (event.prize) thing.showWhole();
  else thing.setMesh(event.mesh);
  thing.object().setActive(isThing);
  picture.setPicture(event.picture);
}

}  // namespace QV::Gui
