/*
 * Follows a finger on a stick: the touch event puts the whole sign where the finger landed, and
 * each later frame moves its inner point and turns its shadow with the pull. Once the touch ends,
 * the point goes back to the middle and the object switches off, unless it is forced to stay.
 * Switching off also stamps the time from which idle seconds are counted.
 */
#include "game/gui/hud/parts/TapIndicator.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"

namespace QV::Gui {

using engine::Vector2;

COMPONENT(TapIndicator)

// The indicator starts switched off, and shows itself at the first touch.
void TapIndicator::Construct(Game::LocalInput& input) {
  for (auto& part : input.object().components())
    if (part->componentClass().name() == m_TypeName) m_Mover = dynamic_cast<IIndicableInputController*>(part.get());
  if (!m_Mover) return engine::logError("Missing input " + m_TypeName);
  m_Mover->OnTapStart.add(this, [this](Vector2 position) { begin(position); });
}

float TapIndicator::inactiveTime() const {
  return m_LatestUseTime ? std::max(0.f, float(engine::Time::now() - *m_LatestUseTime)) : 0;
}

void TapIndicator::onDisabled() { m_LatestUseTime = engine::Time::now(); }

void TapIndicator::begin(Vector2 position) {
  object().setPosition(position);
  m_FingerPoint->setAnchoredPosition({});
  object().setActive(true);
  OnShowStateChanged(true);
}

void TapIndicator::onLateFrame() {
  const bool isInTap = m_Mover && m_Mover->isInTap;
  // A forced sign without a finger rests once, in the frame after the touch, and is then left
  // alone.
  if (isInTap) follow(m_Mover->lastTapPosition);
  else if (m_WasInTap || !m_ForceShown) rest();
  m_WasInTap = isInTap;
  m_StickShadow->setActive(isInTap && m_FingerPoint->anchoredPosition().length() > 1);
}

void TapIndicator::follow(Vector2 position) {
  Vector2 way = (position - object().position().xy()) / object().scale().x;
  // Keeps the point within reach: with widths of 300 and 100, a pull of 400 is cut to 200.
  const float reach = object().rect()->size().x - m_FingerPoint->size().x;
  if (way.length() > reach) way = normalized(way) * reach;
  m_FingerPoint->setAnchoredPosition(way);
  m_StickShadow->setLocalRotation(
      engine::Quaternion::degrees({0, 0, engine::toDegrees(std::atan2(way.y, way.x)) - 90}));
}

void TapIndicator::rest() {
  m_FingerPoint->setAnchoredPosition({});
  object().setActive(m_ForceShown);
  OnShowStateChanged(false);
}

void TapIndicator::ForceShow(bool state) {
  m_ForceShown = state;
  // Hiding is left to the next late frame without a touch.
  if (!state) return;
  m_WasInTap = false;
  m_FingerPoint->setAnchoredPosition({});
  object().setActive(true);
}

}  // namespace QV::Gui
