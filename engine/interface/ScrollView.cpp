#include "engine/interface/ScrollView.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"

namespace engine {

COMPONENT(ScrollView)

namespace {
// Rates per second. DRAG: how fast moving content gets slower. PULL_BACK: how fast content beyond its end moves back.
constexpr float DRAG = 2.2f, PULL_BACK = 12;
constexpr float FOLLOWS = 30;           // also a rate per second: how fast the content takes on the finger's speed
constexpr float RESTS_BELOW = 20;       // units a second: slower content stops
constexpr float TOO_FAST_TO_AIM = 300;  // units a second: nobody can aim at a row that moves faster
// In seconds. RESTS_AFTER: a finger without news for longer rests; some screens send news only 60 times a second.
// LONGEST_STEP: the first step after a rest took no longer.
constexpr double RESTS_AFTER = 1 / 64.0, LONGEST_STEP = 1 / 30.0;

// The further the content is beyond its end, the less a finger moves it.
float resisted(float way, float beyond, float length) {
  if (beyond * way <= 0) return way;
  return way * (1 - clamp01(std::abs(beyond) / length * 2.5f));
}
// How far the content lies beyond its end, or 0. `low` and `high` come from reach(): they are the least and the most by
// which the content may move along one axis. If 0 isn't between them, the content must move back.
float beyondOf(float low, float high) { return low > 0 ? -low : high < 0 ? -high : 0; }
}  // namespace

// Content that is smaller than the view rests at its upper left corner.
Area ScrollView::reach() const {
  Area view = area();
  const Rect& rect = *m_Content;
  Vector2 at = rect.object().localPosition().xy(), scale = rect.object().localScale().xy();
  Vector2 low = at + rect.min() * scale, high = at + rect.max() * scale;
  Area reach{view.max - high, view.min - low};
  if (reach.min.x > reach.max.x) reach.min.x = reach.max.x;
  if (reach.max.y < reach.min.y) reach.max.y = reach.min.y;
  return reach;
}

bool ScrollView::contains(Vector2 point) const {
  return Graphic::contains({m_ReachesSides ? area().middle().x : point.x, point.y});
}

Vector2 ScrollView::position() const {
  Area way = reach();
  Vector2 length = way.size();
  return {length.x > 0 ? clamp01(way.max.x / length.x) : 0, length.y > 0 ? clamp01(way.max.y / length.y) : 1};
}

Vector2 ScrollView::wayTo(Vector2 position) const {
  Area way = reach();
  return {m_IsHorizontal ? way.max.x - way.size().x * position.x : 0,
          m_IsVertical ? way.max.y - way.size().y * position.y : 0};
}

void ScrollView::setPosition(Vector2 position) {
  stop();
  move(wayTo(position));
}

void ScrollView::rollTo(Vector2 position, float delay) {
  // In seconds. A_SCREEN: to move the content by as much as the view shows at a time. SHORTEST, LONGEST: limits of the
  // whole movement.
  constexpr float A_SCREEN = 0.1f, SHORTEST = 0.3f, LONGEST = 1.5f;
  stop();
  const Vector2 way = wayTo(position), seen = area().size();
  const float screens = std::abs(way.x) / seen.x + std::abs(way.y) / seen.y;
  const float seconds = std::clamp(screens * A_SCREEN, SHORTEST, LONGEST);
  m_Tween =
      anchorTo(*m_Content, m_Content->anchoredPosition() + way, seconds).ease(Ease::InOutSine).delay(delay).unscaled();
}

void ScrollView::stop() {
  m_Speed = {};
  m_Tween.kill();
}

void ScrollView::scrollTo(const Rect& target, float seconds) {
  stop();
  Matrix own = object().world().inverse();
  Vector2 at = own.point(target.object().world().point((target.min() + target.max()) / 2)).xy();
  Vector2 way = area().middle() - at;
  Area limits = reach();
  way = {m_IsHorizontal ? std::clamp(way.x, limits.min.x, limits.max.x) : 0,
         m_IsVertical ? std::clamp(way.y, limits.min.y, limits.max.y) : 0};
  if (seconds <= 0) return move(way);
  m_Tween = anchorTo(*m_Content, m_Content->anchoredPosition() + way, seconds).ease(Ease::OutCubic).unscaled();
}

void ScrollView::move(Vector2 way) {
  if (way.squaredLength() > 0) m_Content->setAnchoredPosition(m_Content->anchoredPosition() + way);
}

bool ScrollView::isStoppedByPress() {
  const float pace = isRolling() ? m_Pace : m_Speed.length();
  stop();
  return pace > TOO_FAST_TO_AIM;
}

bool ScrollView::wantsDrag(const Finger& finger) const {
  Vector2 way = finger.position - finger.start;
  return std::abs(way.x) > std::abs(way.y) ? m_IsHorizontal : m_IsVertical;
}

// The wheel moves the content smoothly, by the distance that the wheel reports. In a list that runs to the side,
// turning the wheel up and down moves the content left and right.
bool ScrollView::onWheel(Vector2 way) {
  if (!m_IsVertical && way.x == 0) way = {-way.y, 0};
  m_Tween.kill();
  m_Speed += way / object().scale().x * DRAG;
  return true;
}

void ScrollView::onBeginDrag(const Finger&) {
  stop();
  m_IsHeld = true;
  m_MovedAt = Time::unscaledNow() - Time::unscaledDelta();
}

void ScrollView::onDrag(const Finger& finger) {
  Vector2 way = finger.step / object().scale().x, size = area().size();
  Area limits = reach();
  way.x = m_IsHorizontal ? resisted(way.x, beyondOf(limits.min.x, limits.max.x), size.x) : 0;
  way.y = m_IsVertical ? resisted(way.y, beyondOf(limits.min.y, limits.max.y), size.y) : 0;
  move(way);
  // A quick display may show several frames before there is news of the finger: its step took all of them.
  const double now = Time::unscaledNow(), since = now - std::exchange(m_MovedAt, now);
  float seconds = std::max(Time::unscaledDelta(), float(std::min(since, LONGEST_STEP)));
  // The first step of a drag also holds how far the finger moved in the last frame: so that frame's time counts, too.
  if (m_Speed == Vector2()) seconds += m_LastPicture;
  if (seconds > 0) m_Speed = mix(m_Speed, way / seconds, 1 - std::exp(-FOLLOWS * seconds));
}

void ScrollView::onEndDrag(const Finger&) {
  m_IsHeld = false;
  // A finger that left early in this frame has hardly moved in it: then the last frame's speed counts.
  if (m_LastSpeed.length() > m_Speed.length()) m_Speed = m_LastSpeed;
}

void ScrollView::onFrame() {
  m_LastPicture = Time::unscaledDelta();
  if (!m_Content) return;
  float delta = std::min(Time::unscaledDelta(), 0.05f);
  if (!m_IsHeld && !m_Tween.isActive()) {
    Area limits = reach();
    Vector2 beyond{beyondOf(limits.min.x, limits.max.x), beyondOf(limits.min.y, limits.max.y)};
    Vector2 way = m_Speed * delta;
    m_Speed *= std::exp(-DRAG * delta);
    if (beyond.x != 0) {
      way.x = -beyond.x * std::min(1.0f, PULL_BACK * delta);
      m_Speed.x = 0;
    }
    if (beyond.y != 0) {
      way.y = -beyond.y * std::min(1.0f, PULL_BACK * delta);
      m_Speed.y = 0;
    }
    if (m_Speed.length() < RESTS_BELOW) m_Speed = {};
    if (beyond.length() < 0.5f && beyond.length() > 0) way = -beyond;
    move({m_IsHorizontal ? way.x : 0, m_IsVertical ? way.y : 0});
  } else if (m_IsHeld && Time::unscaledNow() - m_MovedAt > RESTS_AFTER) {
    m_Speed *= std::exp(-8 * delta);  // if a finger rests before it is lifted, the content isn't thrown
  }
  m_LastSpeed = m_Speed;
  Vector2 now = m_Content->anchoredPosition();
  m_Pace = m_LastPicture > 0 ? (now - m_Told).length() / m_LastPicture : 0;
  if (now == m_Told) return;
  m_Told = now;
  changed();
}

}  // namespace engine
