#include "game/gui/widgets/HighligterGui.h"

namespace QV::Gui {

COMPONENT(HighligterGui)

void HighligterGui::Initialize(Rect& targetRectTransform, Type type, bool repeat) {
  constexpr float PULSE = 1.75f, BEYOND = 110;  // seconds; units that the outer frame is larger
  constexpr float EDGE = 14;                    // a frame leaves what stands at the edge of a button to be seen
  m_Tweens.KillTweens(false);
  m_Target = &targetRectTransform;
  place();
  const Vector2 size = targetRectTransform.size() * targetRectTransform.object().localScale().xy();
  m_Inner->object().rect()->setSize(type == Type::Square ? size : size + Vector2{EDGE, EDGE} * 2);
  m_Outer->object().rect()->setSize(size + Vector2{BEYOND, BEYOND});
  m_Outer->object().setLocalScale(Vector3::one());
  for (Image* frame : {m_Inner.get(), m_Outer.get()}) {
    frame->setRadius(type == Type::Square ? 999 : 40);
    frame->setAlpha(0);
  }
  auto pulse = [&](Tween tween) { m_Tweens.Add(tween.unscaled().loops(repeat ? -1 : 1)); };
  pulse(fadeTo(*m_Inner, 1, PULSE).ease(m_InnerHighlightAlphaCurve));
  pulse(fadeTo(*m_Outer, 0.75f, PULSE).ease(m_OuterHighlightAlphaCurve));
  pulse(scaleTo(m_Outer->object(), type == Type::Square ? 1.55f : 1.1f, PULSE).ease(Ease::OutBack, 1.5f));
}

void HighligterGui::place() {
  const auto corners = m_Target->worldCorners();
  object().setPosition((corners[0] + corners[1] + corners[2] + corners[3]) / 4);
}

void HighligterGui::onLateFrame() {
  if (m_Target) place();
}

}  // namespace QV::Gui
