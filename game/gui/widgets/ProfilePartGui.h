#pragma once
// What a feature adds to a player's profile, by a line in the profile's template. It hides itself where it has nothing
// to say.

#include "framework/gui/GUIElement.h"

namespace QV::Meta {
struct PlayerProfileData;
}

namespace QV::Gui {

class ProfilePartGui : public Corvane::Core::GUIElement {
 public:
  virtual void show(const Meta::PlayerProfileData&) {}
};

}  // namespace QV::Gui
