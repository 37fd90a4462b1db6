#include "lockstep/physics/Physics.h"

#include "lockstep/state/FrameBase.h"

void registerPhysicsComponents() {
  Components::add<Transform2D>("Transform2D");
  Components::add<TransformVertical>("TransformVertical");
  Components::add<Collider2D>("Collider2D");
  Components::add<Body2D>("Body2D");
}

// Statics lie in the cells of a coarse grid that their upright boxes touch.
static constexpr int CELL = 8;

void StaticColliders::setColliders(std::vector<StaticCollider> colliders) {
  assert(colliders.size() <= MOST);
  m_Colliders = std::move(colliders);
  m_Placed.clear();
  m_Cells.clear();
  if (m_Colliders.empty()) return;

  Vec2 high = m_Low = m_Colliders.front().position;
  for (const StaticCollider& collider : m_Colliders) {
    const PlacedShape& placed = m_Placed.emplace_back(collider.shape, collider.position, collider.rotation);
    Vec2 reach = placed.reach();
    m_Low = {fixed::min(m_Low.x, placed.center.x - reach.x), fixed::min(m_Low.y, placed.center.y - reach.y)};
    high = {fixed::max(high.x, placed.center.x + reach.x), fixed::max(high.y, placed.center.y + reach.y)};
  }
  m_Columns = (high.x - m_Low.x).floor() / CELL + 1;
  m_Rows = (high.y - m_Low.y).floor() / CELL + 1;
  m_Cells.resize(size_t(m_Columns) * size_t(m_Rows));
  for (size_t i = 0; i < m_Placed.size(); i++) {
    Vec2 center = m_Placed[i].center, reach = m_Placed[i].reach();
    for (int y = cell(center.y - reach.y, m_Low.y, m_Rows); y <= cell(center.y + reach.y, m_Low.y, m_Rows); y++)
      for (int x = cell(center.x - reach.x, m_Low.x, m_Columns); x <= cell(center.x + reach.x, m_Low.x, m_Columns); x++)
        m_Cells[size_t(y * m_Columns + x)].push_back(int32_t(i));
  }
}

int StaticColliders::cell(Fixed position, Fixed low, int count) const { return std::clamp((position - low).floor() / CELL, 0, count - 1); }

void StaticColliders::near(Vec2 center, Vec2 reach, std::vector<int32_t>& found) const {
  found.clear();
  if (m_Cells.empty()) return;
  int left = cell(center.x - reach.x, m_Low.x, m_Columns), right = cell(center.x + reach.x, m_Low.x, m_Columns);
  int bottom = cell(center.y - reach.y, m_Low.y, m_Rows), top = cell(center.y + reach.y, m_Low.y, m_Rows);
  for (int y = bottom; y <= top; y++)
    for (int x = left; x <= right; x++) {
      const std::vector<int32_t>& here = m_Cells[size_t(y * m_Columns + x)];
      found.insert(found.end(), here.begin(), here.end());
    }
  if (left == right && bottom == top) return;
  std::sort(found.begin(), found.end());
  found.erase(std::unique(found.begin(), found.end()), found.end());
}

bool Physics2D::IsStaticEnabled(int index) const {
  bool switched = m_State.switchedStatics[size_t(index) / 64] >> (index % 64) & 1;
  return Static(index).enabled != switched;
}

void Physics2D::SwitchStatic(int index, bool on) {
  if (size_t(index) >= m_Statics.colliders().size()) return;
  if (IsStaticEnabled(index) != on) m_State.switchedStatics[size_t(index) / 64] ^= uint64_t(1) << (index % 64);
}

// Everything that may meet `around`, as visit(hit, shape).
template <class Visit> void Physics2D::visit(const PlacedShape& around, uint32_t mask, int options, Band heights, Visit&& visit) const {
  auto wanted = [=](int layer, bool isTrigger, int kind) { return mask >> layer & 1 && options & kind && (!isTrigger || options & HIT_TRIGGERS); };
  Vec2 reach = around.reach();
  if (options & HIT_STATICS) {
    std::vector<int32_t> found;
    m_Statics.near(around.center, reach, found);
    for (int32_t index : found) {
      const StaticCollider& collider = Static(index);
      if (wanted(collider.layer, collider.isTrigger, HIT_STATICS) && collider.heights.overlaps(heights) && IsStaticEnabled(index))
        visit(Hit2D{.staticIndex = index}, m_Statics.placed(index));
    }
  }
  if (!(options & (HIT_KINEMATICS | HIT_DYNAMICS))) return;
  for (auto [entity, collider, transform] : m_Frame.each<Collider2D, Transform2D>()) {
    Fixed far = collider.shape.kind == Shape2D::CIRCLE ? collider.shape.extents.x : collider.shape.extents.x + collider.shape.extents.y;
    Vec2 way = transform.Position - around.center;
    if (fixed::abs(way.x) > reach.x + far || fixed::abs(way.y) > reach.y + far) continue;
    if (!wanted(collider.layer, collider.isTrigger, m_Frame.has<Body2D>(entity) ? HIT_DYNAMICS : HIT_KINEMATICS)) continue;
    const auto* vertical = m_Frame.get<TransformVertical>(entity);
    if (vertical && !Band::of(*vertical).overlaps(heights)) continue;
    visit(Hit2D{.entity = entity}, PlacedShape(collider.shape, transform.Position, transform.Rotation));
  }
}

std::vector<Hit2D> Physics2D::Overlap(const Shape2D& shape, Vec2 position, Fixed rotation, uint32_t mask, int options, Band heights) const {
  std::vector<Hit2D> hits;
  PlacedShape placed(shape, position, rotation);
  visit(placed, mask, options, heights, [&](Hit2D hit, const PlacedShape& other) {
    std::optional<Contact> contact = meet(placed, other);
    if (!contact) return;
    hit.point = contact->point;
    hits.push_back(hit);
  });
  return hits;
}

std::vector<Hit2D> Physics2D::Raycast(Vec2 from, Vec2 direction, Fixed length, uint32_t mask, int options, Band heights) const {
  std::vector<Hit2D> hits;
  Vec2 half = direction * (length / 2);
  PlacedShape around(Shape2D::box({fixed::abs(half.x), fixed::abs(half.y)}), from + half, 0);
  visit(around, mask, options, heights, [&](Hit2D hit, const PlacedShape& other) {
    std::optional<Fixed> distance = rayDistance(from, direction, other);
    if (!distance || *distance > length) return;
    hit.distance = *distance;
    hit.point = from + direction * *distance;
    hits.push_back(hit);
  });
  std::stable_sort(hits.begin(), hits.end(), [](const Hit2D& a, const Hit2D& b) { return a.distance < b.distance; });
  return hits;
}
