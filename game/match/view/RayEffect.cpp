#include "game/match/view/RayEffect.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "framework/presets/ColorPreset.h"

using namespace engine;

namespace QV::Game {

COMPONENT(RayEffect)

static Color colorOf(RayEffect::Kind kind) {
  const auto& colors = Graphic::ColorPreset::get();
  switch (kind) {
    case RayEffect::DRONE_KEVLAR: return colors.kevlar;
    case RayEffect::APEX_HEAL_ALLY: return colors.apexAbilityVisualGreen;
    case RayEffect::APEX_HEAL_ENEMY: return colors.apexAbilityVisualSecondaryGreen;
    case RayEffect::APEX_DAMAGE_ALLY: return colors.apexAbilityVisualBlue;
    case RayEffect::APEX_DAMAGE_ENEMY: return colors.apexAbilityVisualRed;
    default: return colors.heal;
  }
}

void RayEffect::Set(Vector3 start, Vector3 end, Kind kind) {
  constexpr float SPEED = 9, PULSE = 1.2f;  // SPEED in units a second, PULSE in units
  if (std::exchange(m_Kind, kind) != kind) {
    const Color color = colorOf(kind);
    m_Line->setColors(Gradient(color.withAlpha(0.75f)));
    m_Pulse->setColors(Gradient(mix(color, Color(), 0.7f)));
  }
  object().setPosition(start);
  object().setActive(true);
  const Vector3 way = end - start;
  const float length = std::max(way.length(), 0.01f);
  m_Line->setPoints({{}, way});
  const float head = float(std::fmod(Time::now() * SPEED, double(length + PULSE)));
  m_Pulse->setPoints({way * (clamp01((head - PULSE) / length)), way * clamp01(head / length)});
}

void RayEffect::Free() {
  object().setActive(false);
  if (pool) pool->Return(this);
}

void Rays::to(EntityRef target, Vector3 start, Vector3 end, RayEffect::Kind kind, GamePool& pool) {
  auto known = std::find_if(m_Rays.begin(), m_Rays.end(), [&](const Ray& ray) { return ray.target == target; });
  if (known == m_Rays.end()) known = m_Rays.insert(known, {target, pool.Rent<RayEffect>("healing"), 0});
  known->wanted = Time::now();
  if (known->effect) known->effect->Set(start, end, kind);
}

void Rays::endOthers() {
  constexpr double STAYS = 0.1;  // seconds: at the edge of its reach, a ray would flicker with wrong predictions
  std::erase_if(m_Rays, [](Ray& ray) {
    if (Time::now() < ray.wanted + STAYS) return false;
    if (ray.effect) ray.effect->Free();
    return true;
  });
}

void Rays::end() {
  for (Ray& ray : m_Rays)
    if (ray.effect) ray.effect->Free();
  m_Rays.clear();
}

}  // namespace QV::Game
