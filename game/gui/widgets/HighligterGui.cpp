#include "game/gui/widgets/HighligterGui.h"

namespace QV::Gui {

COMPONENT(HighligterGui)

// The area of the part and of the texts that stick out of it, in the part's own space, so that a frame cuts no word in
// half.
static Area coveredBy(const Rect& part) {
  Area all{part.min(), part.max()};
  const auto toPart = part.object().world().inverse();
  for (const Label* text : part.object().all<Label>(Search::ActiveOnly)) {
    if (text->text().empty()) continue;
    const Rect& plate = *text->object().rect();
    const Area area = text->get<Image>() ? Area{plate.min(), plate.max()} : text->textArea();
    for (const Vector2 corner : {area.min, area.max}) {
      const Vector2 at = toPart.point(text->object().world().point({corner.x, corner.y, 0})).xy();
      all.min = {std::min(all.min.x, at.x), std::min(all.min.y, at.y)};
      all.max = {std::max(all.max.x, at.x), std::max(all.max.y, at.y)};
    }
  }
  return all;
}

// A part is as slanted as its plate, which is the first of its pictures.
static float slantOf(const Rect& part) {
  const std::vector<Image*> pictures = part.object().all<Image>(Search::ActiveOnly);
  return pictures.empty() ? 0 : pictures.front()->slant();
}

void HighligterGui::Initialize(Rect& targetRectTransform, Type type, bool repeat) {
  constexpr float PULSE = 1.75f;  // seconds
  m_Tweens.KillTweens(false);
  m_Target = &targetRectTransform;
  m_Type = type;
  const Area covered = type == Type::Square ? Area{m_Target->min(), m_Target->max()} : coveredBy(*m_Target);
  m_Middle = (covered.min + covered.max) / 2;
  m_Size = covered.max - covered.min;
  place();
  m_Outer->object().setLocalScale(Vector3::one());
  for (Image* frame : {m_Inner.get(), m_Outer.get()}) {
    frame->setRadius(type == Type::Square ? 999 : 40);
    frame->setSlant(type == Type::Square ? 0 : slantOf(*m_Target));
    frame->setAlpha(0);
  }
  auto pulse = [&](Tween tween) { m_Tweens.Add(tween.unscaled().loops(repeat ? -1 : 1)); };
  pulse(fadeTo(*m_Inner, 1, PULSE).ease(m_InnerHighlightAlphaCurve));
  pulse(fadeTo(*m_Outer, 0.75f, PULSE).ease(m_OuterHighlightAlphaCurve));
  pulse(scaleTo(m_Outer->object(), type == Type::Square ? 1.55f : 1.1f, PULSE).ease(Ease::OutBack, 1.5f));
}

void HighligterGui::place() {
  constexpr float BEYOND = 110;  // units by which the outer frame is larger
  constexpr float EDGE = 14;     // units between the button's edge and the inner frame
  const Object& target = m_Target->object();
  object().setPosition(target.world().point({m_Middle.x, m_Middle.y, 0}));
  const Vector2 size = m_Size * target.localScale().xy();  // m_Size leaves out the target's scale, which may change
  m_Inner->object().rect()->setSize(m_Type == Type::Square ? size : size + Vector2{EDGE, EDGE} * 2);
  m_Outer->object().rect()->setSize(size + Vector2{BEYOND, BEYOND});
}

void HighligterGui::onLateFrame() {
  if (m_Target) place();
}

}  // namespace QV::Gui
