#pragma once
// A hand that shows what a finger is to do: tap, hold or swipe. It stays with its target, also when the screen gets
// another size. The next gesture begins once the hand has faded out.

#include "framework/basics/TweenManager.h"
#include "framework/gui/WindowKit.h"

namespace QV::Gui {

class BootcampInputHelperGui : public Component {
 public:
  void PrepareTapAndShowAndShow(Object& target) { press(target, -1); }
  void PrepareForStaticAndShow(Object& target) { press(target, 1); }  // the finger stays down
  // fullDistance: the length of the swipe, in units of the canvas.
  void PrepareForSwipeAndShow(Object& from, Vector2 swipeDirection, float fullDistance);
  void Hide(float duration);
  void onLateFrame() override;
  void onDisabled() override;
  FIELDS(m_CanvasGroup, m_Hand, m_Trail, m_Point)

 private:
  void press(Object& target, int times);  // -1: again and again
  void show(std::function<void()> gesture);

  Ref<Group> m_CanvasGroup;
  Ref<Object> m_Hand;  // its pivot is the tip of the finger
  Ref<Image> m_Trail;
  Ref<Object> m_Point;           // where a swipe begins
  Ref<Object> m_Target;          // to be tapped
  std::function<void()> m_Next;  // waits until the hand has faded out
  bool m_IsHiding = false;
  TweenManager m_Tweens;
};

}  // namespace QV::Gui
