#include "lockstep/physics/Physics.h"

#include "lockstep/state/FrameBase.h"

void registerPhysicsComponents() {
  Components::add<Transform2D>("Transform2D");
  Components::add<TransformVertical>("TransformVertical");
  Components::add<Collider2D>("Collider2D");
  Components::add<Body2D>("Body2D");
}

void StaticColliders::setColliders(std::vector<StaticCollider> colliders) {
  assert(colliders.size() <= MOST);
  m_Colliders = std::move(colliders);
  m_Placed.clear();
  std::vector<CellGrid::Box> boxes;
  for (const StaticCollider& collider : m_Colliders) {
    const PlacedShape& placed = m_Placed.emplace_back(collider.shape, collider.position, collider.rotation);
    boxes.push_back({placed.center, placed.reach()});
  }
  m_Grid.fill(boxes);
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
