/*
 * Places signs on the canvas over points in the world and fades those that cover the shown hero.
 * In each late frame HudCamera works out the hero's area on the canvas, while each sign projects
 * its own place, adds its offset and compares itself with that area. A sign needs Construct first,
 * then InitializeHudElement or stayAt, which also place it at once.
 */
#include "game/match/view/HudCamera.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/core/Tween.h"

using namespace engine;

namespace QV::Game {

COMPONENT(HudCamera)

void HudCamera::fade(float alpha, bool skipAnimation) {
  // The running fade is ended first, or it would go on changing the opacity against the new one.
  m_HideTween.complete();
  if (skipAnimation) m_CanvasGroup->setAlpha(alpha);
  else m_HideTween = fadeTo(*m_CanvasGroup, alpha, HIDE_TIME).unscaled();
}

void HudCamera::onLateFrame() {
  constexpr float HEIGHT = 2.3f, SHOULDERS = 0.2f;  // HEIGHT in units; SHOULDERS: half his width, as a part of it
  const Object* hero = m_Camera->object().parent();
  if (!hero) return void(m_Hero = {});
  // Turns pixels into this object's own coordinates. The signs are its children, so their local
  // positions can be compared with m_Hero.
  const Matrix here = object().world().inverse();
  const auto onCanvas = [&](Vector3 place) { return here.point(m_Camera->gameCamera().toPixel(place).xy()).xy(); };
  const Vector2 feet = onCanvas(hero->position()), head = onCanvas(hero->position() + Vector3{0, HEIGHT, 0});
  // If he is 100 high on the canvas, this is 20, so his area is 40 wide.
  const float half = SHOULDERS * (head.y - feet.y);
  m_Hero = {{feet.x - half, feet.y}, {feet.x + half, head.y}};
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
  // HudElementAligner::AddItem sets this again, so a sign must be added after this call, not
  // before it.
  givesWay = false;  // a rented sign may come from over somebody else
  m_ClearUntil = 0;
  m_Opacity = 1;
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
  // The offset is in canvas units and the position above in pixels, so it is added afterwards, in
  // local coordinates.
  object().setLocalPosition(object().localPosition() + Vector3(hudOffset));
  giveWay();
}

bool HudCameraElement::coversHero(Vector2 middle, Vector2 size) const {
  return !(m_HudCamera->hero() & Area{middle - size / 2, middle + size / 2}).isEmpty();
}

void HudCameraElement::giveWay() {
  constexpr float FADE = 0.15f;  // seconds from 1 to 0
  constexpr double STAYS = 0.4;  // seconds that it stays clear: a hero at its edge must not make it flicker
  const Vector2 middle = object().localPosition().xy();
  if (givesWay && coversHero(middle, {GetWidth(), object().rect()->size().y * object().localScale().y}))
    m_ClearUntil = Time::now() + STAYS;
  // At 60 frames a second a step is about 0.11, so a sign with the usual limit of 0.3 gets there
  // in 7 frames.
  const float step = Time::delta() / FADE;
  m_Opacity = std::clamp(m_Opacity + (Time::now() < m_ClearUntil ? -step : step), clearest(), 1.f);
}

// A sign without a pool is only hidden.
void HudCameraElement::Free() {
  object().setActive(false);
  if (pool) pool->Return(this);
}

}  // namespace QV::Graphic
