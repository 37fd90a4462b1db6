#include "framework/gui/ButtonCheck.h"

#include "engine/core/Device.h"
#include "engine/interface/Button.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/ScrollView.h"
#include "framework/gui/GUIWindow.h"
#include "framework/gui/TextCheck.h"

namespace Corvane::Core {
using namespace engine;

namespace {
std::string pathOf(const Object& object) { return object.parent()->name() + "/" + object.name(); }

// The button, or other target, that gets a press on this graphic.
const PressTarget* pressedBy(const Graphic& graphic) {
  for (const Object* above = &graphic.object(); above; above = above->parent())
    for (auto& part : above->components())
      if (auto* target = dynamic_cast<const PressTarget*>(part.get()); target && part->enabled()) return target;
  return nullptr;
}

// The largest area in which the button can be seen and pressed. Empty: the button can't be seen now.
Area placeOf(const Button& button) {
  const Screen& device = Screen::get();
  const Area screen{{0, 0}, {float(device.width), float(device.height)}};
  const auto sizeOf = [](const Area& area) { return area.isEmpty() ? 0 : area.size().x * area.size().y; };
  Area largest;
  for (auto* graphic : button.object().all<Graphic>(Search::ActiveOnly)) {
    if (!graphic->isTarget() || pressedBy(*graphic) != &button) continue;
    const Area seen = seenArea(*graphic, graphic->area(), 0) & screen;
    if (sizeOf(seen) > sizeOf(largest)) largest = seen;
  }
  return largest;
}

// The graphic that takes the button's touches although the button can be seen; none if all is well. An opaque image
// over the button hides it, and doesn't count. An object called "Skip" doesn't count either: while parts fly in, it
// takes all touches, to end the animation.
const Graphic* coverOf(const Button& button) {
  const Area place = placeOf(button);
  const Graphic* touched = place.isEmpty() ? nullptr : Canvas::at(place.middle());
  if (!touched || pressedBy(*touched) == &button || touched->object().name() == "Skip") return nullptr;
  const bool isPlate = dynamic_cast<const Image*>(touched) && !seenArea(*touched, touched->area(), 0.9f).isEmpty();
  return isPlate ? nullptr : touched;
}
}  // namespace

std::vector<std::string> deadButtons(const Object& window) {
  std::vector<std::string> found;
  for (auto* button : window.all<Button>())  // also buttons that are hidden now
    if (!button->clicked.hasListeners()) found.push_back("nobody listens to " + pathOf(button->object()));
  for (auto* button : window.all<Button>(Search::ActiveOnly)) {
    if (!button->enabled()) continue;  // a disabled button lets touches through
    const auto leadsHere = [button](const Graphic* graphic) {
      return graphic->isTarget() && pressedBy(*graphic) == button;
    };
    if (std::ranges::none_of(button->object().all<Graphic>(Search::ActiveOnly), leadsHere))
      found.push_back("no finger reaches " + pathOf(button->object()));
    else if (const Graphic* cover = coverOf(*button))
      found.push_back(pathOf(cover->object()) + " takes the touches of " + pathOf(button->object()));
  }
  for (auto* list : window.all<ScrollView>(Search::ActiveOnly))
    if (list->area().isEmpty()) found.push_back(pathOf(list->object()) + " has no room");
  return found;
}

}  // namespace Corvane::Core
