// Animations that parts of a button play when it is pressed. The button as a whole shrinks under the finger in any
// case. A template adds the animation to the part that is to move:
//
//   Refresh icon-button
//     Icon  sprite=refresh + ButtonAnimRotate
#include "engine/core/ComponentClass.h"
#include "engine/interface/Button.h"
#include "framework/basics/TweenManager.h"

namespace QV::Gui {
using namespace engine;

class ButtonAnimation : public Component {
 public:
  void onCreated() override {
    m_Button = object().above<Button>();
    m_Button->clicked.add(this, [this] {
      if (isActive()) {
        m_Tweens.CompleteTweens(true);
        add(click());
      }
    });
  }
  void onEnabled() override { m_IsUsable = true; }
  void onFrame() override {
    if (m_Button->isInteractable() == m_IsUsable) return;
    m_IsUsable = !m_IsUsable;
    m_Tweens.CompleteTweens(true);
    if (!m_IsUsable) remember();
    add(disable(!m_IsUsable));
  }
  void onDisabled() override {
    m_Tweens.CompleteTweens(true);
    if (!m_IsUsable) disable(false).complete();
  }

 protected:
  virtual Tween click() = 0;                  // the part moves and comes back
  virtual void remember() {}                  // keeps the part's look; called before the button is disabled
  virtual Tween disable(bool) { return {}; }  // true: to the look of a disabled button; false: back again

 private:
  void add(Tween tween) { m_Tweens.Add(tween.unscaled()); }
  Ref<Button> m_Button;
  TweenManager m_Tweens;
  bool m_IsUsable = true;
};
COMPONENT(ButtonAnimation)

// A press lights the part up; while the button is disabled, another colour dims it.
class ButtonColor : public ButtonAnimation {
 public:
  FIELDS(m_ClickColor, m_DisableColor)

 private:
  Tween click() override {
    auto& graphic = *get<Graphic>();
    const Color lit = mix(graphic.color(), m_ClickColor, 0.6f).withAlpha(graphic.alpha());
    return colorTo(graphic, lit, 0.1f).loops(2, Tween::Loop::BackAndForth);
  }
  void remember() override { m_SavedColor = get<Graphic>()->color(); }
  Tween disable(bool isOff) override {
    return colorTo(*get<Graphic>(), isOff ? m_SavedColor * m_DisableColor : m_SavedColor, 0.1f);
  }
  Color m_ClickColor, m_DisableColor, m_SavedColor;
};
COMPONENT(ButtonColor)

class ButtonScale : public ButtonAnimation {
 public:
  FIELDS(m_ClickScale, m_DisableScale)

 private:
  Tween click() override {
    return scaleTo(object(), object().localScale() * m_ClickScale, 0.1f).loops(2, Tween::Loop::BackAndForth);
  }
  void remember() override { m_SavedScale = object().localScale(); }
  Tween disable(bool isOff) override {
    return scaleTo(object(), isOff ? m_SavedScale * m_DisableScale : m_SavedScale, 0.1f);
  }
  float m_ClickScale = 1.25f, m_DisableScale = 1;
  Vector3 m_SavedScale;
};
COMPONENT(ButtonScale)

// The part jumps up and comes back.
class ButtonPopUp : public ButtonAnimation {
 public:
  FIELDS(m_PopUpClick)

 private:
  Tween click() override {
    Rect& rect = *object().rect();
    return anchorTo(rect, rect.anchoredPosition() + m_PopUpClick, 0.1f).loops(2, Tween::Loop::BackAndForth);
  }
  Vector2 m_PopUpClick{0, 20};
};
COMPONENT(ButtonPopUp)

class ButtonAnimRotate : public ButtonAnimation {
  Tween click() override { return turnBy(object(), {0, 0, -360}, 0.75f); }
};
COMPONENT(ButtonAnimRotate)

}  // namespace QV::Gui
