#pragma once
// A frame that shines around what the player is to look at, and stays with it while it moves or grows.

#include "framework/basics/TweenManager.h"
#include "framework/gui/WindowKit.h"

namespace QV::Gui {

class HighligterGui : public Component {
 public:
  // Despite its name, Square draws a circle, for round buttons. Rounded draws a box with rounded corners.
  enum class Type { Square, Rounded };
  void Initialize(Rect& targetRectTransform, Type type, bool repeat = true);
  void onLateFrame() override;
  void onDisabled() override { m_Tweens.KillTweens(false); }
  FIELDS(m_Inner, m_Outer, m_InnerHighlightAlphaCurve, m_OuterHighlightAlphaCurve)

 private:
  void place();
  Ref<Image> m_Inner, m_Outer;
  Curve m_InnerHighlightAlphaCurve, m_OuterHighlightAlphaCurve;  // opacity over the time of one pulse
  Ref<Rect> m_Target;
  Type m_Type = Type::Square;
  Vector2 m_Middle, m_Size;  // of what is framed, in the target's space
  TweenManager m_Tweens;
};

}  // namespace QV::Gui
