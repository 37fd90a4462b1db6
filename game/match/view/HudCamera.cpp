#include "game/match/view/HudCamera.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Tween.h"

using namespace engine;

namespace QV::Game {

COMPONENT(HudCamera)

void HudCamera::fade(float alpha, bool skipAnimation) {
  m_HideTween.complete();
  if (skipAnimation) m_CanvasGroup->setAlpha(alpha);
  else m_HideTween = fadeTo(*m_CanvasGroup, alpha, HIDE_TIME).unscaled();
}

}  // namespace QV::Game

namespace QV::Graphic {

COMPONENT(HudCameraElement)

void HudCameraElement::Construct(Game::HudCamera& hudCamera, Game::PlayerCamera& playerCamera) {
  m_HudCamera = &hudCamera;
  m_GameCamera = &playerCamera;
}

void HudCameraElement::InitializeHudElement(Object& target, Vector2 hudSpaceOffset, float scale) {
  object().setParent(&m_HudCamera->object(), Keep::Local);
  m_TargetTransform = &target;
  hudOffset = hudSpaceOffset;
  object().setLocalScale(Vector3::one() * scale);
  onLateFrame();
}

void HudCameraElement::stayAt(Vector3 place) {
  object().setParent(&m_HudCamera->object(), Keep::Local);
  m_TargetTransform = nullptr;
  m_Place = place;
  onLateFrame();
}

float HudCameraElement::GetWidth() const { return object().rect()->size().x * object().localScale().x; }

void HudCameraElement::onLateFrame() {
  if (m_TargetTransform) m_Place = m_TargetTransform->position();
  const Vector3 place = m_GameCamera->gameCamera().toPixel(m_Place);
  object().setPosition({place.x, place.y, 0});
  object().setLocalPosition(object().localPosition() + Vector3(hudOffset));
}

void HudCameraElement::Free() {
  object().setActive(false);
  if (pool) pool->Return(this);
}

}  // namespace QV::Graphic
