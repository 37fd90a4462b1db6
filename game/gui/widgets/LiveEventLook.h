#pragma once
#include "framework/pictures/RemoteImage.h"
#include "game/flow/events/ILiveEvent.h"
#include "game/gui/widgets/RewardThingGui.h"

namespace QV::Gui {

// Shows an event's own picture or, if it has none, what players get there: a hero or a thing. In the template,
// `RemoteImage usual=Usual` names the object that holds the thing, so that it is seen until the picture has come.
inline void showEvent(const LiveEventCard& event, RewardThingGui& thing, RemoteImage& picture) {
  const bool isThing = event.prize ? thing.show(*event.prize) : !event.mesh.empty();
  if (event.prize) thing.showWhole();
  else thing.setMesh(event.mesh);
  thing.object().setActive(isThing);
  picture.setPicture(event.picture);
}

}  // namespace QV::Gui
