#include "game/gui/models/HeroRow.h"

#include "engine/core/Device.h"
#include "engine/effects/GroundSprite.h"
#include "engine/figures/Figure.h"
#include "framework/gui/Touch.h"
#include "framework/gui/WindowKit.h"

namespace QV::Gui {

COMPONENT(HeroRow)

static constexpr float BEHIND = 3.4f;   // how far neighbours stand behind the hero in the middle
static constexpr float IN_VIEW = 1.6f;  // steps from the middle: heroes farther away aren't shown

// ---- Who stands where

int HeroRow::active() const {
  const int nearest = int(std::lround(m_At));
  return count() == 0 ? 0 : isEndless() ? (nearest % count() + count()) % count() : std::clamp(nearest, 0, count() - 1);
}
// An endless row needs three heroes: one in the middle, and half of one at each side.
bool HeroRow::isEndless() const { return count() > 2; }

float HeroRow::offsetOf(int hero) const {
  const float offset = float(hero) - m_At, all = float(count());
  return isEndless() ? offset - all * std::round(offset / all) : offset;
}

static float halfWidth(Camera& camera, Vector2 size, float behind) {
  const float distance = behind - camera.object().localPosition().z;
  return distance * std::tan(toRadians(camera.fieldOfView()) / 2) * size.x / size.y;
}
// With this length, the neighbours stand at the window's sides, and half of each is visible. place() moves a neighbour
// half a step outwards, to 1.5 steps from the middle.
float HeroRow::stepLength() const {
  constexpr float LEAST = 1.3f;
  return std::max(LEAST, halfWidth(*world()->below<Camera>(), object().rect()->size(), BEHIND) / 1.5f);
}
float HeroRow::stepsAcross() const {
  return 2 * halfWidth(*world()->below<Camera>(), object().rect()->size(), 0) / stepLength();
}

void HeroRow::show(std::vector<HeroLook> heroes, int chosen) {
  const bool isOther = heroes.size() != m_Heroes.size();
  m_Heroes = std::move(heroes);
  m_Told = chosen;
  if (isOther || !world()) {
    m_Scroll.kill();
    m_At = float(chosen);
  } else if (chosen != active()) {
    constexpr float NEAR = 2, SECONDS = 0.35f;  // from farther away than NEAR steps, the row jumps, and rolls the rest
    const float way = offsetOf(chosen);
    m_At = float(chosen) - std::clamp(way, -NEAR, NEAR);
    m_IsLed = true;
    scrollTo(float(chosen), SECONDS, Ease::OutCubic);
  }
  place();
}

void HeroRow::moveTo(float position) {
  m_At = isEndless() ? position : std::clamp(position, -0.5f, float(count()) - 0.5f);
  place();
  if (const int now = active(); !m_IsLed && std::exchange(m_Told, now) != now) chosen(now);
}

void HeroRow::place() {
  if (!world() || m_Heroes.empty()) return;
  m_Shown.resize(world()->all<Figure>().size(), -1);
  for (size_t i = 0; i < m_Shown.size(); i++)
    if (m_Shown[i] >= count() || (m_Shown[i] >= 0 && std::abs(offsetOf(m_Shown[i])) > IN_VIEW)) {
      clear(int(i));
      m_Shown[i] = -1;
    }
  const float step = stepLength();
  for (int hero = 0; hero < count(); hero++) {
    const float offset = offsetOf(hero);
    if (std::abs(offset) > IN_VIEW) continue;
    auto place = std::ranges::find(m_Shown, hero);
    if (place == m_Shown.end()) place = std::ranges::find(m_Shown, -1);
    if (place == m_Shown.end()) continue;
    *place = hero;
    const int index = int(place - m_Shown.begin());
    HeroImage::show(m_Heroes[size_t(hero)], index);
    const float aside = std::clamp(std::abs(2 * offset) - 0.2f, 0.f, 1.f);
    figureAt(index)->object().setLocalPosition(
        {(offset + std::copysign(0.5f, offset) * aside) * step, 0, BEHIND * aside});
  }
  if (auto* light = world()->find("Light")) light->get<GroundSprite>()->setColor(m_Heroes[size_t(active())].color);
}

Figure* HeroRow::nextToFidget() {
  const auto place = std::ranges::find(m_Shown, active());
  return place == m_Shown.end() ? nullptr : figureAt(int(place - m_Shown.begin()));
}

void HeroRow::onEnabled() {
  for (size_t i = 0; i < m_Shown.size(); i++) clear(int(i));
  m_Shown.clear();
  HeroImage::onEnabled();
  place();
}
void HeroRow::onDisabled() {
  m_Scroll.kill();
  m_At = float(active());
  HeroImage::onDisabled();
}

// The window's sides have moved, so place() moves the heroes who stand there.
void HeroRow::onResized() {
  HeroImage::onResized();
  if (isActive()) place();
}

// ---- Fingers

void HeroRow::onCreated() {
  WorldImage::onCreated();
  auto& finger = object().add<GuiDragDetector>();
  finger.setHorizontal(true);
  finger.Clicked.add(this, [this](Vector2 where) { tap(where); });
  finger.Dragged.add(this, [this](Vector2 step, Vector2 way, bool isOver) { isOver ? release(way.x) : drag(step.x); });
  finger.CanIgnoreClick = [this] {  // a tap on a row that rolls only stops it
    m_Moves.clear();
    m_PressFrameSeconds = Time::unscaledDelta();
    if (!m_Scroll.isActive() || m_StepTo) return false;
    m_IsLed = false;
    settle();
    return true;
  };
}

void HeroRow::drag(float pixels) {
  if (!world()) return;
  m_Scroll.kill();
  m_IsLed = false;
  const float way = pixels / float(Screen::get().width) * stepsAcross();
  m_Moves.push_back({way, Time::unscaledNow() - Time::unscaledDelta(), Time::unscaledNow()});
  moveTo(m_At - way);
}

// The finger's last three moves, and on quick displays as many as took LAST seconds. Those before a rest don't count,
// so that a finger that rested before it was lifted doesn't fling the row.
HeroRow::Swipe HeroRow::lastMoves() const {
  constexpr size_t FEWEST = 3;
  constexpr double LAST = 0.042;  // seconds; at 60 frames a second, three moves take 0.05
  // Seconds without a move. Some screens send news of fingers only 60 times a second, and now and then a little late.
  constexpr double RESTS = 1 / 50.0;
  Swipe swipe;
  double begin = Time::unscaledNow() - Time::unscaledDelta();
  for (size_t k = 0; k < m_Moves.size(); k++) {
    const Move& move = m_Moves[m_Moves.size() - 1 - k];
    if (begin - move.end > RESTS || (k >= FEWEST && swipe.seconds > LAST)) return swipe;
    begin = move.begin;
    swipe.way += move.way;
    swipe.seconds = float(m_Moves.back().end - begin);
  }
  swipe.pressSeconds = m_PressFrameSeconds;
  return swipe;
}

void HeroRow::release(float pixels) {
  constexpr float SLOWEST = 0.4f;  // steps (from hero to hero) a second; a slower swipe doesn't fling the row
  // Neither does a finger that is slower than SLOWEST_FINGER, in inches a second, unless its last moves were ENOUGH
  // inches long.
  constexpr float SLOWEST_FINGER = 2, ENOUGH = 0.1f;
  constexpr float SHORT = 0.7f;  // steps; a shorter swipe leads only to the next hero, however quick it was
  if (!world() || m_Heroes.empty()) return;
  const auto [way, seconds, pressSeconds] = lastMoves();
  m_Moves.clear();
  const float across = stepsAcross(), width = float(Screen::get().width);
  const float speed = seconds > 0 ? std::abs(way) / (seconds + pressSeconds) : 0;
  const float inches = std::abs(way) / across * width / Screen::get().dpi;
  if (speed < SLOWEST || inches < std::min(SLOWEST_FINGER * seconds, ENOUGH)) return settle();

  constexpr float STRONG = 15, SECONDS_A_STEP = 0.5f;  // a strong swipe is quicker than so many steps a second
  const float perSpeed = speed > STRONG ? 0.4f : 0.2f;
  const bool isLong = std::abs(pixels) / width * across > SHORT;
  const float steps = isLong ? std::ceil(speed * perSpeed) : 1, from = std::round(m_At);
  const float target = from - std::copysign(steps, way);
  scrollTo(isEndless() ? target : std::clamp(target, 0.f, float(count() - 1)),
           std::clamp(std::abs(target - m_At) / std::max(speed * 0.5f, 1 / SECONDS_A_STEP), 0.2f, 1.4f),
           Ease::OutCubic);
}

void HeroRow::tap(Vector2 where) {
  // MIDDLE: how far from the middle, as a part of the screen's width, a tap still counts for the hero who stands there.
  constexpr float MIDDLE = 0.25f, SECONDS = 0.25f;
  const float side = where.x / float(Screen::get().width) - 0.5f;
  if (std::abs(side) < MIDDLE) return clicked();
  m_IsLed = false;
  const float from = m_Scroll.isActive() && m_StepTo ? *m_StepTo : std::round(m_At);
  const float target = from + std::copysign(1.f, side);
  if (!isEndless() && (target < 0 || target >= float(count()))) return;
  scrollTo(target, SECONDS, Ease::InOutQuad);
  m_StepTo = target;
}

void HeroRow::settle() {
  constexpr float SECONDS_A_STEP = 0.6f;
  const float rest = isEndless() ? std::round(m_At) : float(active());
  scrollTo(rest, std::abs(rest - m_At) * SECONDS_A_STEP, Ease::InOutSine);
}

void HeroRow::scrollTo(float position, float seconds, Ease ease) {
  m_Scroll.kill();
  m_StepTo.reset();
  m_Scroll = tweenValue(
      this, [this] { return m_At; }, [this](float at) { moveTo(at); }, position, seconds);
  m_Scroll.ease(ease).unscaled();
}

}  // namespace QV::Gui
