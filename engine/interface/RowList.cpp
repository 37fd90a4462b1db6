#include "engine/interface/RowList.h"

#include "engine/core/ComponentClass.h"
#include "engine/interface/ScrollView.h"

namespace engine {

COMPONENT(RowList)

void RowList::onFilled() {
  if (!m_Row && !object().children().empty()) m_Row = object().children()[0].get();
  for (auto& child : object().children()) child->setActive(false);  // the examples themselves aren't seen
}

void RowList::show(int count, Fill fill, const KindOf& kindOf) {
  m_Count = count;
  m_Fill = std::move(fill);
  m_Kinds.clear();
  m_Starts.clear();
  float at = m_Before;
  for (int i = 0; kindOf && i < count; i++) {
    m_Kinds.push_back(kindOf(i));
    m_Starts.push_back(at);
    at += m_Kinds.back().length + m_Spacing;
  }
  resize();
  if (auto* view = object().above<ScrollView>(); view && count == 0) view->setPosition({0, 1});
  refresh();  // fills the rows that are in view already; follow() adds the missing ones
  follow();
}

void RowList::resize() {
  float length = (m_Count ? spanOf(m_Count - 1).to : m_Before) + m_After;
  Rect& rect = *object().rect();
  rect.setSize(m_IsSideways ? Vector2{length, rect.size().y} : Vector2{rect.size().x, length});
}

void RowList::setEnds(float before, float after) {
  for (float& start : m_Starts) start += before - m_Before;
  m_Before = before;
  m_After = after;
  resize();
  for (auto& [index, seen] : m_Seen)
    if (seen.row) place(*seen.row, index);
}

void RowList::refresh() {
  for (auto seen = m_Seen.begin(); seen != m_Seen.end();) {
    auto [index, row] = *seen;
    bool isOther = index < m_Count && !m_Kinds.empty() && m_Kinds[size_t(index)].row.get() != row.example.get();
    if (isOther) release(row);
    else if (row.row && index < m_Count) {
      place(*row.row, index);  // rows before it may have become longer
      m_Fill(index, *row.row);
    }
    seen = isOther ? m_Seen.erase(seen) : std::next(seen);
  }
}

Object* RowList::rowAt(int index) const {
  auto seen = m_Seen.find(index);
  return seen == m_Seen.end() ? nullptr : seen->second.row.get();
}

// ---- Places

RowList::Span RowList::spanOf(int index) const {
  if (!m_Kinds.empty()) return {m_Starts[size_t(index)], m_Starts[size_t(index)] + m_Kinds[size_t(index)].length};
  Vector2 size = m_Row->rect()->size();
  float length = m_IsSideways ? size.x : size.y, from = m_Before + float(index / m_Columns) * (length + m_Spacing);
  return {from, from + length};
}

Area RowList::placeOf(int index) const {
  assert(index >= 0 && index < m_Count && "the list has no such row");
  const Object& example = m_Kinds.empty() ? *m_Row : *m_Kinds[size_t(index)].row;
  Vector2 size = example.rect()->size();
  auto [from, to] = spanOf(index);
  const int columns = m_Kinds.empty() ? m_Columns : 1;
  const float step = (m_IsSideways ? size.y : size.x) + m_Spacing;
  const float across = (float(index % columns) - float(columns) / 2) * step + m_Spacing / 2;
  if (m_IsSideways) return {{from, -across - size.y}, {to, -across}};
  return {{across, -to}, {across + size.x, -from}};
}

RowList::Span RowList::seenSpan() const {
  const Rect &own = *object().rect(), &view = *object().parent()->rect();
  Vector2 at = object().localPosition().xy();
  float left = at.x + own.min().x, top = at.y + own.max().y;
  if (m_IsSideways) return {view.min().x - left, view.max().x - left};
  return {top - view.max().y, top - view.min().y};
}

int RowList::firstEndingAfter(float at) const {
  int first = 0, end = m_Count;
  while (first < end) {
    int middle = (first + end) / 2;
    if (spanOf(middle).to < at) first = middle + 1;
    else end = middle;
  }
  return first;
}

Vector2 RowList::positionOf(int index, const ScrollView& view) const {
  auto [from, to] = spanOf(index);
  Vector2 own = object().rect()->size(), shown = view.area().size();
  float length = m_IsSideways ? own.x : own.y, seen = m_IsSideways ? shown.x : shown.y;
  float part = length > seen ? clamp01(((from + to) / 2 - seen / 2) / (length - seen)) : 0;
  return m_IsSideways ? Vector2{part, 0} : Vector2{0, 1 - part};
}

void RowList::scrollTo(int index) {
  auto* view = object().above<ScrollView>();
  if (!view || index < 0 || index >= m_Count) return;
  view->setPosition(positionOf(index, *view));
  follow();
}

void RowList::rollTo(int index, float delay) {
  auto* view = object().above<ScrollView>();
  if (view && index >= 0 && index < m_Count) view->rollTo(positionOf(index, *view), delay);
}

// ---- Rows come and go

void RowList::follow() {
  if (!m_Fill || !object().parent() || !object().parent()->rect()) return;
  auto [from, to] = seenSpan();
  int first = firstEndingAfter(from), end = first;
  while (end < m_Count && spanOf(end).from <= to) end++;
  for (auto seen = m_Seen.begin(); seen != m_Seen.end();) {
    bool isGone = seen->first < first || seen->first >= end;
    if (isGone) release(seen->second);
    seen = isGone ? m_Seen.erase(seen) : std::next(seen);
  }
  for (int i = first; i < end; i++) {
    if (m_Seen.count(i)) continue;
    Object& example = m_Kinds.empty() ? *m_Row : *m_Kinds[size_t(i)].row;
    Object& row = take(example);
    const Vector2 anchor = m_IsSideways ? Vector2{0, 0.5f} : Vector2{0.5f, 1};
    row.rect()->setAnchors(anchor, anchor);
    row.rect()->setPivot({0.5f, 0.5f});
    place(row, i);
    m_Seen[i] = {row, example};
    row.setActive(true);
    m_Fill(i, row);
  }
  for (auto& [example, rows] : m_Idle)
    for (auto& row : rows)
      if (row && row->isSwitchedOn()) row->setActive(false);
}

void RowList::place(Object& row, int index) const {
  const Area area = placeOf(index);
  row.rect()->setAnchoredPosition(area.middle());
  row.rect()->setSize(area.size());
}

void RowList::release(const Seen& seen) {
  if (seen.row && seen.example) m_Idle[seen.example->id()].push_back(seen.row);
}

Object& RowList::take(Object& example) {
  auto& idle = m_Idle[example.id()];
  while (!idle.empty()) {
    Ref<Object> row = idle.back();
    idle.pop_back();
    if (row) return *row;
  }
  return example.copy(&object(), m_Container);
}

}  // namespace engine
