/*
 * Drives the small signs over a hero from values that others pass in, and animates the reloading
 * signs by time. NumberIn3d and NpcLevel change only when they are updated, while ReloadingText
 * sets its opacity in each frame.
 */
#include "game/match/view/HeroSigns.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "framework/texts/NumberFormatting.h"

namespace QV::Graphic {

COMPONENT(NumberIn3d)
COMPONENT(ReloadingIndicator)
COMPONENT(ReloadingText)
COMPONENT(NpcLevel)

bool NumberIn3d::UpdateNumber(int number, bool best) {
  const bool hadCrown = m_BestIcon->isSwitchedOn();
  m_BestIcon->setActive(best);
  // A crown that comes or goes counts as a change too, even if the number stays the same.
  if (std::exchange(m_ShownNumber, number) == number) return hadCrown != best;
  m_Text->setText(Corvane::Core::NumberFormatting::Format(number));
  return true;
}

// The room for the crown is counted even while it is hidden.
float NumberIn3d::GetWidth() const { return TextIn3d::GetWidth() + 50 * object().localScale().x; }

void ReloadingIndicator::onEnabled() {
  auto show = [this](float t) {
    m_Glow->setAlpha(0.8f * (1 - t));
    m_Glow->object().setLocalScale(engine::Vector3::one() * engine::mix(1.f, 0.5f, t));
  };
  show(0);
  engine::Tween::make(this, 0.3f, nullptr, show);
}

void ReloadingText::onFrame() {
  constexpr double HALF = 0.25;  // seconds from bright to faint
  // Runs from 0 to 1 and back in half a second: at 0.1 s it is 0.4, which gives an opacity of
  // 0.72.
  const double way = std::abs(std::remainder(engine::Time::now(), 2 * HALF)) / HALF;
  m_Text->setAlpha(engine::mix(1.f, 0.3f, float(way)));
}

void NpcLevel::UpdateLevel(int level) {
  static constexpr engine::Color COLORS[] = {
      {}, {0.56f, 0.64f, 0.78f}, {0.34f, 0.85f, 0.54f}, {0.18f, 0.61f, 1}, {0.65f, 0.34f, 1}, {1, 0.69f, 0.12f}};
  // Levels above 5 look like level 4. Those below 1 hide the badge and return before they could be
  // used as an index.
  const int shown = level == 5 ? 5 : std::min(level, 4);
  object().setActive(shown > 0);
  if (shown < 1) return;
  m_Number->setText(shown <= 3 ? std::to_string(shown) : "★");
  m_Image->setColor(COLORS[shown]);
}

}  // namespace QV::Graphic
