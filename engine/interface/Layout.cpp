/*
 * Places the children of rows, columns and grids, in rounds that repeat until sizes settle.
 * Layouts enter a shared list when created, and rebuildAll() runs over the active ones at the
 * Layout stage. In a round each enabled layout's arrange() moves children through put() and may
 * size itself through resize(). These two count real changes in s_Writes, and a round without any
 * ends the loop.
 */
#include "engine/interface/Layout.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/pictures/OnlyOne.h"

namespace engine {

COMPONENT(Layout)
COMPONENT(LayoutItem)
COMPONENT(Line)
COMPONENT(Row)
COMPONENT(Column)
COMPONENT(Grid)

namespace {
// Layouts are arranged again until nothing changes any more, but at most this many times. Once isn't always enough: a
// column's new width can wrap its texts anew, which changes their height.
constexpr int MOST_ROUNDS = 6;
uint32_t s_Writes = 0;  // how often put() and resize() have changed something

struct Layouts : Component {
  std::vector<Ref<Layout>> all;
  // The value of Object::treeChanges() for which `active` was collected. While both agree, the
  // list is used again as it is.
  uint32_t treeChanges = 0;
  std::vector<Layout*> active;  // the innermost first

  void onCreated() override {
    Engine::current().at(Stage::Layout).add(this, [] { Layout::rebuildAll(); });
  }
};
COMPONENT(Layouts)

int depthOf(const Object& object) { return object.parent() ? depthOf(*object.parent()) + 1 : 0; }

// Inner layouts that hug need their size before an outer one adds it up. The other way round, each
// level of nesting could cost another round.
void sortInnermostFirst(std::vector<Layout*>& layouts) {
  std::stable_sort(layouts.begin(), layouts.end(),
                   [](Layout* a, Layout* b) { return depthOf(a->object()) > depthOf(b->object()); });
}
}  // namespace

void Layout::onCreated() { onlyOne<Layouts>().all.push_back(this); }
// Forgets the count, so that the next rebuildAll() finds a difference and collects the active
// layouts anew.
void Layout::onEnabled() { onlyOne<Layouts>().treeChanges = 0; }

void Layout::rebuildAll() {
  Layouts& layouts = onlyOne<Layouts>();
  if (layouts.treeChanges != Object::treeChanges()) {
    layouts.treeChanges = Object::treeChanges();
    // Empty references must go first, as the loop below dereferences each one.
    std::erase_if(layouts.all, [](auto& layout) { return !layout; });
    layouts.active.clear();
    for (auto& layout : layouts.all)
      if (layout->object().isActive()) layouts.active.push_back(layout);
    sortInnermostFirst(layouts.active);
  }
  for (int round = 0; round < MOST_ROUNDS && rebuild(layouts.active); round++) {
  }
}

void Layout::rebuild() {
  // Uses a list of its own, so it doesn't depend on whether the shared one is up to date.
  auto below = object().all<Layout>();
  sortInnermostFirst(below);
  for (int round = 0; round < MOST_ROUNDS && rebuild(below); round++) {
  }
}

// Returns whether this round changed anything. The counter is only tested for being different, so
// it may wrap around.
bool Layout::rebuild(std::vector<Layout*>& layouts) {
  uint32_t before = s_Writes;
  for (Layout* layout : layouts)
    if (layout->enabled()) layout->arrange();
  return s_Writes != before;
}

std::vector<Rect*> Layout::items() const {
  std::vector<Rect*> items;
  for (auto& child : object().children()) {
    if (!child->isSwitchedOn() || !child->rect()) continue;
    auto* item = child->get<LayoutItem>();
    if (!item || !item->isIgnored()) items.push_back(child->rect());
  }
  return items;
}

Vector2 Layout::inner() const {
  return object().rect()->size() - Vector2{m_Margin.left + m_Margin.right, m_Margin.bottom + m_Margin.top};
}

void Layout::resize(Vector2 size) {
  Rect& rect = *object().rect();
  // Writing an equal size would count as a change, and the rounds would run on to MOST_ROUNDS.
  if (size == rect.size()) return;
  rect.setSize(size);
  s_Writes++;
}

void Layout::put(Rect& child, Vector2 upperLeft, Vector2 size) const {
  const Vector2 corner{0, 1};
  if (!(child.anchorMin() == corner) || !(child.anchorMax() == corner)) {
    child.setAnchors(corner, corner);
    s_Writes++;
  }
  if (!(child.size() == size)) {
    child.setSize(size);
    s_Writes++;
  }
  // The position is that of the pivot, with y pointing up. With margins of 10, upperLeft 20,5, a
  // size of 100,40 and a central pivot, it is 80,-35.
  Vector2 at{m_Margin.left + upperLeft.x + size.x * child.pivot().x,
             -m_Margin.top - upperLeft.y - size.y * (1 - child.pivot().y)};
  if (child.anchoredPosition() == at) return;
  child.setAnchoredPosition(at);
  s_Writes++;
}

// Adds up fixed lengths and gaps, then shares the rest by grow(). In a length of 290 with gaps of
// 10, children of 50, grow 1 and grow 3 leave 220 spare, shared as 55 and 165.
void Line::arrangeAlong(int axis) {
  auto along = [axis](Vector2 v) { return axis == 0 ? v.x : v.y; };
  auto across = [axis](Vector2 v) { return axis == 0 ? v.y : v.x; };
  auto both = [axis](float along, float across) { return axis == 0 ? Vector2{along, across} : Vector2{across, along}; };
  auto rects = items();
  if (m_IsReversed) std::reverse(rects.begin(), rects.end());
  std::vector<float> grows;
  float taken = rects.empty() ? 0 : m_Spacing * float(rects.size() - 1), grow = 0;
  for (Rect* rect : rects) {
    auto* item = rect->get<LayoutItem>();
    // In a line that hugs nothing grows, as its length follows from the children and leaves
    // nothing to share.
    grows.push_back(m_Hugs || !item ? 0 : item->grow());
    grow += grows.back();
    if (grows.back() == 0) taken += along(rect->size());
  }
  if (m_Hugs) {
    // The difference is the margins. The resize must come before `spare` is worked out, which
    // reads the new inner size.
    Vector2 outer = object().rect()->size() - inner();
    resize(both(taken + along(outer), across(object().rect()->size())));
  }
  float spare = along(inner()) - taken, width = across(inner());
  // Children that grow use up the spare length, so the line then begins at 0 whatever m_Along
  // says.
  float at = grow > 0 || m_Along == Place::Start ? 0 : m_Along == Place::End ? spare : spare / 2;
  for (size_t i = 0; i < rects.size(); i++) {
    Vector2 size = rects[i]->size();
    float length = grows[i] > 0 ? std::max(0.0f, spare * grows[i] / grow) : along(size);
    float breadth = m_Across == Place::Stretch ? width : across(size);
    float aside = m_Across == Place::Middle ? (width - breadth) / 2 : m_Across == Place::End ? width - breadth : 0;
    put(*rects[i], both(at, aside), both(length, breadth));
    // Reads the size again after put(), so a child that takes another length while being resized
    // still moves the next one correctly.
    at += along(rects[i]->size()) + m_Spacing;
  }
}

void Grid::arrange() {
  auto rects = items();
  float width = inner().x;
  // One gap is added to the width because n cells have n - 1 gaps: a width of 320 with cells of
  // 100 and gaps of 10 gives 330 / 110, so 3 columns. The inner limit prevents a division by zero.
  int columns =
      m_Columns > 0 ? m_Columns : std::max(1, int((width + m_Spacing.x) / std::max(1.0f, m_Cell.x + m_Spacing.x)));
  Vector2 cell = m_Cell;
  if (cell.x <= 0) cell.x = (width - m_Spacing.x * float(columns - 1)) / float(columns);
  // Comes after the width is settled, as a square cell copies it.
  if (cell.y <= 0) cell.y = cell.x;
  // Rounds up: 7 children in 3 columns need 3 rows.
  int rows = (int(rects.size()) + columns - 1) / columns;
  if (m_Hugs) {
    // Each row brings a gap and the last one is taken off again, but not without rows, where the
    // height would become negative.
    float height = float(rows) * (cell.y + m_Spacing.y) - (rows ? m_Spacing.y : 0);
    resize({object().rect()->size().x, height + m_Margin.bottom + m_Margin.top});
  }
  // With 3 columns, child 4 goes to column 1 of row 1, both counted from 0.
  for (int i = 0; i < int(rects.size()); i++)
    put(*rects[size_t(i)], (cell + m_Spacing) * Vector2{float(i % columns), float(i / columns)}, cell);
}

}  // namespace engine
