#include "game/match/view/PassingSigns.h"

#include "engine/core/ComponentClass.h"

using namespace engine;

namespace QV::Graphic {

COMPONENT(HudCameraFadeElement)

void HudCameraFadeElement::appear(Object& target, float scale) {
  m_Tween.kill();
  m_WhenGone = nullptr;
  InitializeHudElement(target, {}, scale);
  m_Image->object().setLocalScale(Vector3::one());
  m_Image->setAlpha(0);
  object().setActive(true);
  m_Tween = fadeTo(*m_Image, 1, 0.5f);
}

void HudCameraFadeElement::popUp(Object& target, std::function<void()> whenGone) {
  constexpr float GROW = 0.5f, STAY = 0.3f, FADE = 1;  // seconds
  m_Tween.kill();
  m_WhenGone = std::move(whenGone);
  InitializeHudElement(target, {}, 1);
  m_Image->setAlpha(1);
  auto grow = [this](float t) {
    m_Image->object().setLocalScale(Vector3::one() * std::max(t, 0.001f));
    m_Image->object().setLocalPosition({0, 50 * (t - 1), 0});
  };
  grow(0);
  object().setActive(true);
  Sequence steps(this);
  steps.append(Tween::make(this, GROW, nullptr, grow).ease(Ease::OutBack));
  steps.wait(STAY);
  steps.append(fadeTo(*m_Image, 0, FADE));
  steps.call([this] { Free(); });
  m_Tween = steps;
}

void HudCameraFadeElement::fadeAway() {
  m_Tween.kill();
  m_Tween = fadeTo(*m_Image, 0, 1).onComplete([this] { Free(); });
}

void HudCameraFadeElement::Free() {
  m_Tween.kill();
  if (auto tell = std::exchange(m_WhenGone, nullptr)) tell();
  HudCameraElement::Free();
}

}  // namespace QV::Graphic

namespace QV::Gui {

COMPONENT(BootcampMarkerGui)

void BootcampMarkerGui::Show(Object& target, Vector2 extraOffset, float duration) {
  constexpr float CYCLE = 0.9f, FALL = 0.5f;  // seconds
  InitializeHudElement(target, extraOffset, 0.75f);
  object().setActive(true);
  m_CanvasGroup->setAlpha(0);
  m_Tween.kill();
  m_Tween = fadeTo(*m_CanvasGroup, 1, duration).unscaled();
  auto drop = [this](float t) {
    const float fallen = std::min(t * CYCLE / FALL, 1.f);
    m_Marker->setAlpha(fallen);
    m_Marker->object().setLocalScale(Vector3::one() * mix(2.5f, 1.f, fallen));
    m_Marker->object().setLocalPosition({0, 120 * (1 - eased(Ease::OutSine, fallen)), 0});
  };
  m_Animation.kill();
  m_Animation = Tween::make(this, CYCLE, nullptr, drop).ease(Ease::Linear).loops(-1).unscaled();
}

void BootcampMarkerGui::Free() {
  m_Tween.kill();
  m_Animation.kill();
  HudCameraElement::Free();
}

}  // namespace QV::Gui

namespace QV::Game {

COMPONENT(MapMarker)

void MapMarker::Show(Object& target) {
  InitializeHudElement(target, {0, 50}, 1);
  object().setActive(true);
  m_Sequence.kill();
  auto bob = [this](float t) {
    m_Content->setLocalPosition({0, 40 * (1 - t), 0});
    m_Content->setLocalScale(Vector3::one() * mix(1.3f, 1.f, t));
  };
  m_Sequence = Tween::make(this, 1.66f, nullptr, bob).ease(Ease::InOutSine).loops(-1, Tween::Loop::BackAndForth);
}

void MapMarker::Free() {
  m_Sequence.kill();
  HudCameraElement::Free();
}

}  // namespace QV::Game
