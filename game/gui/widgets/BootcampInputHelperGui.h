#pragma once
// A hand that shows what a finger is to do: tap or swipe. Places are those of objects. While it fades out, the
// next gesture waits for the end of that.

#include "framework/core/TweenManager.h"
#include "framework/gui/WindowKit.h"

namespace QV::Gui {

class BootcampInputHelperGui : public Component {
 public:
  void PrepareTapAndShowAndShow(Vector3 point);
  void PrepareForSwipeAndShow(Vector3 point, Vector2 swipeDirection, float fullDistance);  // units
  void Hide(float duration);
  void onDisabled() override;
  FIELDS(m_CanvasGroup, m_Hand, m_Trail)

 private:
  void show(std::function<void()> gesture);

  Ref<Group> m_CanvasGroup;
  Ref<Object> m_Hand;  // its pivot is the tip of the finger
  Ref<Image> m_Trail;
  std::function<void()> m_Next;  // while it fades out
  bool m_IsHiding = false;
  TweenManager m_Tweens;
};

}  // namespace QV::Gui
