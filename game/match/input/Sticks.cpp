#include "game/match/input/Sticks.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Input.h"
#include "engine/core/Time.h"

namespace QV::Game {

using engine::TouchPhase;
using engine::Vector2;

COMPONENT(FloatingStick)
COMPONENT(PlayerMover)
COMPONENT(PlayerShooter)
COMPONENT(PlayerDashStarter)

// Seconds. HANDOVER: if the steering finger leaves this soon after a second one has landed, the second one steers.
static constexpr double HANDOVER = 0.15;
static constexpr double SCREEN_CHANGE = 1;
static constexpr double FOREVER = std::numeric_limits<double>::infinity();

static bool isDrawn(Vector2 way) {
  constexpr float SHORTEST_STEP = 0.05f;  // inches
  return way.length() > SHORTEST_STEP * engine::Screen::get().dpi;
}

static bool isOnGlass(int finger) {
  return std::ranges::any_of(engine::Input::touches(), [finger](const engine::Touch& touch) {
    return touch.finger == finger && touch.phase < TouchPhase::Ended;
  });
}

// ---- What both sticks share

bool FloatingStick::standsAt(Vector2 place) const { return isInTap && (m_StartTapPosition - place).length() < 1; }

bool FloatingStick::ProcessClick(TouchPhase phase, Vector2 position, int id, bool) {
  if (denyControl) return false;
  if (phase == TouchPhase::Began || m_AwaitsAll) m_Offered[id] = position;
  else if (const auto before = m_Landed.find(id); before != m_Landed.end()) m_Offered.insert(*before);
  // A finger that moves steers the hero. A finger that only rests doesn't: it may be a palm, or a thumb that has missed
  // its button.
  const auto landed = id == m_TapId ? m_Offered.end() : m_Offered.find(id);
  const bool wantsStick = phase == TouchPhase::Moved && landed != m_Offered.end() && isDrawn(position - landed->second);
  if (!isInTap) {
    const bool isLate =
        wantsStick || (id == m_LateId && phase < TouchPhase::Ended && engine::Time::unscaledNow() < m_LateUntil);
    if (!startsAt(isLate ? TouchPhase::Began : phase, position)) return false;
    isInTap = m_TapThisFrame = true;
    m_HasSteered = false;
    const bool goesOn = isLate && id == m_TapId && phase != TouchPhase::Began;
    if (!goesOn) m_StartTapPosition = position;
    m_TapId = id;
    m_LateId = -1;
    lastTapPosition = position;
    OnTapStart(m_StartTapPosition);
    return false;  // false: listeners for any tap hear of this one, too
  }
  if (id != m_TapId) {
    if (phase == TouchPhase::Began) {
      m_LateId = id;
      m_LateUntil = engine::Time::unscaledNow() + HANDOVER;
    }
    if (m_HasSteered || !wantsStick || !startsAt(TouchPhase::Began, landed->second)) return false;
    m_TapId = id;
    m_StartTapPosition = landed->second;
    OnTapStart(m_StartTapPosition);
  }
  m_IsHeard = true;
  if (phase == TouchPhase::Moved || phase == TouchPhase::Stationary) {
    lastTapPosition = position;
    m_HasSteered |= isDrawn(position - m_StartTapPosition);
    m_TapThisFrame = drag(position - m_StartTapPosition);
  }
  return true;
}

void FloatingStick::AllClickProcessed() {
  if (isInTap && !m_TapThisFrame) {
    isInTap = false;
    release();
    if (!m_IsHeard) {  // another component had taken the touch: the finger is still down, and may steer again
      m_LateId = m_TapId;
      m_LateUntil = FOREVER;
    }
  }
  m_TapThisFrame = m_IsHeard = m_AwaitsAll = false;
  m_Landed = std::exchange(m_Offered, {});
  if (!isOnGlass(m_LateId)) m_LateId = -1;  // the next touch with this number is another finger
}

void FloatingStick::ProcessorDisabled() {
  m_TapThisFrame = false;
  AllClickProcessed();
  m_AwaitsAll = true;
}

void FloatingStick::letGo() {
  ProcessorDisabled();
  m_LateUntil = std::min(m_LateUntil, engine::Time::unscaledNow() + SCREEN_CHANGE);
}

void FloatingStick::onDisabled() {
  InputComponent::onDisabled();
  ProcessorDisabled();
  m_LateId = -1;  // while disabled, this component doesn't see whether the finger leaves the screen
}

// ---- Walking

void PlayerMover::onEnabled() {
  InputComponent::onEnabled();
  m_AwaitsUntil = FOREVER;
}

void PlayerMover::buttonsCame() {
  letGo();
  m_AwaitsUntil = engine::Time::unscaledNow() + SCREEN_CHANGE;
}

bool PlayerMover::startsAt(TouchPhase phase, Vector2 position) {
  const bool isAwaited = phase < TouchPhase::Ended && engine::Time::unscaledNow() < m_AwaitsUntil;
  if ((phase != TouchPhase::Began && !isAwaited) || position.x >= float(engine::Screen::get().width)) return false;
  m_AwaitsUntil = 0;
  totalTaps++;
  tapsFromMove++;
  return true;
}

bool PlayerMover::drag(Vector2 way) {
  const bool isWalking = isDrawn(way);
  if (isWalking) tapsFromMove = 0;
  m_LocalInput->SetMoveDirection(isWalking ? normalized(way) : Vector2());
  return true;
}

// ---- Shooting

bool PlayerShooter::startsAt(TouchPhase phase, Vector2 position) {
  if (phase != TouchPhase::Began || position.x <= 0.6f * float(engine::Screen::get().width)) return false;
  m_LocalInput->StartShoot();
  return true;
}

// ---- Dashing

bool PlayerDashStarter::accepts(Vector2 direction) const {
  if (contolState != ControlState::Limited) return contolState == ControlState::Allowed;
  constexpr float COS_30 = 0.8660254f;
  const float lengths = direction.length() * acceptDirection.length();
  return lengths < 1e-15f || dot(direction, acceptDirection) > lengths * COS_30;
}

void PlayerDashStarter::Swiped(Vector2 direction) {
  if (!swipeVariant || !accepts(direction)) return;
  DashDone();
  m_localInput->SetDash(true, direction);
}

}  // namespace QV::Game
