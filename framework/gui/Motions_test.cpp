/*
 * Puts animation components, one at a time, on an object that is closed in the middle of its
 * motions, and requires the object to look exactly as it did before. The object is built while
 * inactive and its look is recorded, so whatever a component does on opening is measured against
 * that. It is then open for about four seconds, closed, opened for a tenth of a second and closed
 * again.
 */
#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/ScriptedRun.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Group.h"
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"

using namespace engine;

TEST_CASE("a window that closes in the middle of its motions opens whole again") {
  for (std::string name : {"SimplePulseAnimGui", "PulsateAlphaGui", "SmallUpgradeArrow", "ShakingRTGui", "UIShine",
                           "SpinningObjectGui", "GuiMoveupRecttransformAnimator", "AlphaAnimationComponent",
                           "GuiDelayedShow", "GuiPositionShowHide", "FlyAndFadeAnimation", "ScaleAndFadeAnimation",
                           "DiscolorAnimation", "GuiRectMaskAnimShow", "GuiTextShowPerLetters"}) {
    CAPTURE(name);
    Engine engine;
    ScriptedRun run(engine);
    Object& page = Object::create("Page");
    page.add<Canvas>();
    Object& object = Object::create("Moving", &page);
    object.setActive(false);
    auto& image = object.add<Image>();
    auto& label = object.add<Label>();
    label.setText("Twenty letters or so");
    object.rect()->setAnchoredPosition({30, 40});
    object.add(*ComponentClass::named(name));
    image.setColor({0.2f, 0.4f, 0.6f, 1});
    // A missing Group counts as opaque and a missing or disabled Mask as no inset, so a component
    // may add these for its motion and still end in the same look.
    auto look = [&] {
      auto* group = object.get<Group>();
      auto* mask = object.get<Mask>();
      return std::tuple(object.localPosition(), object.localRotation().w, object.localScale(), image.color(),
                        group ? group->alpha() : 1, mask && mask->enabled() ? mask->inset().right : 0, image.glint(),
                        label.visibleCharacters());
    };
    auto before = look();
    Time::setScale(0);  // pauses the game; motions go on all the same
    object.setActive(true);
    bool hasMoved = false;
    for (int i = 0; i < 250; i++) {
      run.wait(1 / 60.0);
      // Compared after every frame, since a motion may be back at rest by the last one.
      hasMoved |= look() != before;
    }
    CHECK(hasMoved);
    object.setActive(false);
    CHECK(look() == before);
    object.setActive(true);
    run.wait(0.1);
    object.setActive(false);
    CHECK(look() == before);
    Time::setScale(1);
  }
}
