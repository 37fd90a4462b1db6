#include "engine/interface/ScrollView.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"

namespace engine {

COMPONENT(ScrollView)
COMPONENT(RowList)

namespace {
constexpr float SLOWING = 2.2f, SPRING = 12, SLOWEST = 20;
constexpr float GLIDING = 300;  // units a second: nobody can aim at a row that moves faster

// A finger moves the content less, the further it is beyond its end.
float resisted(float way, float beyond, float length) {
  if (beyond * way <= 0) return way;
  return way * (1 - clamp01(std::abs(beyond) / length * 2.5f));
}
float beyondOf(float low, float high) { return low > 0 ? -low : high < 0 ? -high : 0; }  // reach() holds 0 inside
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

Vector2 ScrollView::position() const {
  Area way = reach();
  Vector2 length = way.size();
  return {length.x > 0 ? clamp01(way.max.x / length.x) : 0, length.y > 0 ? clamp01(way.max.y / length.y) : 1};
}

void ScrollView::setPosition(Vector2 position) {
  stop();
  Area way = reach();
  move({m_IsHorizontal ? way.max.x - way.size().x * position.x : 0,
        m_IsVertical ? way.max.y - way.size().y * position.y : 0});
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
  bool wasGliding = m_Speed.length() > GLIDING;
  stop();
  return wasGliding;
}

bool ScrollView::wantsDrag(const Finger& finger) const {
  Vector2 way = finger.position - finger.start;
  return std::abs(way.x) > std::abs(way.y) ? m_IsHorizontal : m_IsVertical;
}

// It glides so far. A wheel only turns up and down, a list may lie on its side.
bool ScrollView::onWheel(Vector2 way) {
  if (!m_IsVertical && way.x == 0) way = {-way.y, 0};
  m_Tween.kill();
  m_Speed += way / object().scale().x * SLOWING;
  return true;
}

void ScrollView::onBeginDrag(const Finger&) {
  stop();
  m_IsHeld = true;
}

void ScrollView::onDrag(const Finger& finger) {
  Vector2 way = finger.step / object().scale().x, size = area().size();
  Area limits = reach();
  way.x = m_IsHorizontal ? resisted(way.x, beyondOf(limits.min.x, limits.max.x), size.x) : 0;
  way.y = m_IsVertical ? resisted(way.y, beyondOf(limits.min.y, limits.max.y), size.y) : 0;
  move(way);
  if (Time::unscaledDelta() > 0) m_Speed = mix(m_Speed, way / Time::unscaledDelta(), 0.4f);
}

void ScrollView::onEndDrag(const Finger&) { m_IsHeld = false; }

void ScrollView::onFrame() {
  if (!m_Content) return;
  float delta = std::min(Time::unscaledDelta(), 0.05f);
  if (!m_IsHeld && !m_Tween.isActive()) {
    Area limits = reach();
    Vector2 beyond{beyondOf(limits.min.x, limits.max.x), beyondOf(limits.min.y, limits.max.y)};
    Vector2 way = m_Speed * delta;
    m_Speed *= std::exp(-SLOWING * delta);
    if (beyond.x != 0) way.x = -beyond.x * std::min(1.0f, SPRING * delta), m_Speed.x = 0;
    if (beyond.y != 0) way.y = -beyond.y * std::min(1.0f, SPRING * delta), m_Speed.y = 0;
    if (m_Speed.length() < SLOWEST) m_Speed = {};
    if (beyond.length() < 0.5f && beyond.length() > 0) way = -beyond;
    move({m_IsHorizontal ? way.x : 0, m_IsVertical ? way.y : 0});
  } else if (m_IsHeld) {
    m_Speed *= std::exp(-8 * delta);  // a finger that rests before it leaves doesn't throw
  }
  Vector2 now = m_Content->anchoredPosition();
  if (now == m_Told) return;
  m_Told = now;
  changed();
}

// ---- Rows

void RowList::onFilled() {
  if (!m_Row && !object().children().empty()) m_Row = object().children()[0].get();
  if (m_Row && m_Row->parent() == &object()) m_Row->setActive(false);
}

Area RowList::placeOf(int index) const {
  Vector2 size = m_Row->rect()->size(), step = size + Vector2{m_Spacing, m_Spacing};
  Vector2 corner = step * Vector2{float(index % m_Columns), -float(index / m_Columns)};
  return {{corner.x, corner.y - size.y}, {corner.x + size.x, corner.y}};
}

void RowList::show(int count, Fill fill) {
  m_Count = count;
  m_Fill = std::move(fill);
  float height = count ? -placeOf(count - 1).min.y : 0;
  Rect& rect = *object().rect();
  rect.setSize({rect.size().x, height});
  refresh();  // rows keep their places: what is the same is not drawn anew
  follow();
}

void RowList::refresh() {
  for (auto& [index, row] : m_Seen)
    if (row && index < m_Count) m_Fill(index, *row);
}

Object* RowList::rowAt(int index) const {
  auto seen = m_Seen.find(index);
  return seen == m_Seen.end() ? nullptr : seen->second.get();
}

void RowList::scrollTo(int index) {
  auto* view = object().above<ScrollView>();
  if (!view || index < 0 || index >= m_Count) return;
  float middle = -placeOf(index).middle().y, length = object().rect()->size().y, seen = view->area().size().y;
  if (length > seen) view->setPosition({0, 1 - clamp01((middle - seen / 2) / (length - seen))});
  follow();
}

void RowList::follow() {
  const Object* view = object().parent();
  if (!m_Row || !m_Fill || !view || !view->rect()) return;
  const Rect& own = *object().rect();
  // What is seen, from the content's upper edge downwards.
  float top = object().localPosition().y + own.max().y, from = top - view->rect()->max().y,
        to = top - view->rect()->min().y;
  float step = m_Row->rect()->size().y + m_Spacing;
  int first = std::max(0, int(std::floor(from / step))) * m_Columns;
  int end = std::clamp((int(std::floor(to / step)) + 1) * m_Columns, 0, m_Count);
  for (auto row = m_Seen.begin(); row != m_Seen.end();) {
    bool isGone = row->first < first || row->first >= end;
    if (isGone && row->second) m_Idle.push_back(row->second);
    row = isGone ? m_Seen.erase(row) : std::next(row);
  }
  for (int i = first; i < end; i++) {
    if (m_Seen.count(i)) continue;
    Ref<Object> row;
    while (!row && !m_Idle.empty()) {
      row = m_Idle.back();
      m_Idle.pop_back();
    }
    if (!row) row = m_Row->copy(&object(), m_Container);
    Rect& rect = *row->rect();
    rect.setAnchors({0, 1}, {0, 1});
    rect.setPivot({0.5f, 0.5f});
    rect.setAnchoredPosition(placeOf(i).middle());
    m_Seen[i] = row;
    row->setActive(true);
    m_Fill(i, *row);
  }
  for (auto& row : m_Idle)
    if (row && row->isSwitchedOn()) row->setActive(false);
}

}  // namespace engine
