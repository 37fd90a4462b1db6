/*
 * Keeps the map's colliders and answers queries about them and about entities. A query hands a box
 * around its shape or line to visitStatics() and visitEntities(), which sort out candidates by
 * place, layer, kind and heights; the query's own check then does the exact geometry. Entities are
 * found through lists that refresh() rebuilds when components were added or removed, but their
 * positions are read through pointers, so a query sees moves made just before it. The map is
 * visited before entities, and the order of results and the choice between equal distances rest on
 * that.
 */
#include "lockstep/physics/Physics.h"

#include "lockstep/state/FrameBase.h"

void registerPhysicsComponents() {
  Components::add<Transform2D>("Transform2D");
  Components::add<TransformVertical>("TransformVertical");
  Components::add<Collider2D>("Collider2D");
  Components::add<Body2D>("Body2D");
}

void StaticColliders::setColliders(std::vector<StaticCollider> colliders) {
  assert(colliders.size() <= MOST_COLLIDERS);
  m_Colliders = std::move(colliders);
  m_Placed.clear();
  // An index means the same collider in m_Colliders, in m_Placed and in the grid. So none may be
  // skipped here, not even a disabled one, which switchStatic() may turn on later.
  for (const StaticCollider& collider : m_Colliders)
    m_Placed.emplace_back(collider.shape, collider.position, collider.rotation);
  m_Grid.fill(m_Placed);
}

bool Physics2D::isStaticEnabled(int index) const {
  // The bit tells a difference, not whether the collider is on: one that starts disabled and has
  // its bit set is enabled, since false != true.
  bool switched = m_State.switchedStatics[size_t(index) / 64] >> (index % 64) & 1;
  return staticAt(index).enabled != switched;
}

void Physics2D::switchStatic(int index, bool on) {
  // The cast makes a negative index huge, so this one comparison refuses -1 as well as numbers
  // past the end.
  if (size_t(index) >= m_Statics.colliders().size()) return;
  // The bit is flipped only if the collider isn't in the wanted state yet; a second call with the
  // same value would otherwise undo the first.
  if (isStaticEnabled(index) != on) m_State.switchedStatics[size_t(index) / 64] ^= uint64_t(1) << (index % 64);
}

void Physics2D::refresh() const {
  const Entities& entities = m_Frame.entities;
  if (entities.changes() == m_Seen) return;
  m_Seen = entities.changes();
  // Something has changed, but perhaps in components that the lists don't use. If the sum for
  // these four types is the same as before, the lists stay.
  uint64_t changes = entities.changes(componentId<Collider2D>) + entities.changes(componentId<Transform2D>) +
                     entities.changes(componentId<TransformVertical>) + entities.changes(componentId<Body2D>);
  if (changes == m_Changes) return;
  m_Changes = changes;
  m_Members.clear();
  m_Spots.clear();
  m_OnLayers.clear();
  for (auto [entity, collider, transform] : m_Frame.each<Collider2D, Transform2D>()) {
    m_Members.push_back(
        {entity, &transform, &collider, m_Frame.get<TransformVertical>(entity), m_Frame.get<Body2D>(entity)});
    Vec2 extents = collider.shape.extents;
    const size_t number = m_Spots.size();
    // The sum of two extents is at least the root of their squares, so this reach holds for any
    // rotation without a root: 3 and 4 give 7, where the root is 5. The reach is a copy, as is the
    // layer's bit below, but the position is a pointer, so moving needs no new list.
    m_Spots.push_back(
        {&transform.Position, collider.shape.kind == Shape2D::CIRCLE ? extents.x : extents.x + extents.y});
    // Members 0, 64, 128 and so on begin a new entry, whose bits are all zero at first.
    if (number % 64 == 0) m_OnLayers.emplace_back();
    m_OnLayers.back()[collider.layer] |= uint64_t(1) << (number % 64);
  }
}

// --- Queries

namespace {
// A stack of vectors for each thread, so that no lock is needed and queries that are open at the
// same time have separate memory.
std::vector<std::vector<Hit2D>>& spareMemory() {
  static thread_local std::vector<std::vector<Hit2D>> spare;
  return spare;
}

// Whether -reach <= way <= reach, with a single comparison: this test is made for every entity, and rules out most.
bool isWithin(Fixed way, Fixed reach) { return uint64_t((way + reach).raw) <= uint64_t(reach.raw) * 2; }

// A trigger needs the bit of its kind as well as HIT_TRIGGERS. So HIT_SOLID, which is 7, leaves
// triggers out, and HIT_TRIGGERS alone finds nothing.
bool wanted(int layer, bool isTrigger, int kind, uint32_t mask, int options) {
  return mask >> layer & 1 && options & kind && (!isTrigger || options & HIT_TRIGGERS);
}
}  // namespace

Hits2D::Hits2D() {
  if (spareMemory().empty()) return;
  m_Hits = std::move(spareMemory().back());
  spareMemory().pop_back();
  m_Hits.clear();
}

Hits2D::~Hits2D() {
  // A result that was moved from has handed its memory on and has no capacity, so the same memory
  // isn't put back twice.
  if (m_Hits.capacity()) spareMemory().push_back(std::move(m_Hits));
}

// Calls visit(hit, shape) for each collider of the map that may lie in the box.
template <class Visit>
void Physics2D::visitStatics(Vec2 center, Vec2 reach, uint32_t mask, int options, Band heights, Visit&& visit) const {
  if (!(options & HIT_STATICS)) return;
  for (int32_t index : m_Statics.grid().near(center, reach)) {
    const StaticCollider& collider = staticAt(index);
    if (wanted(collider.layer, collider.isTrigger, HIT_STATICS, mask, options) && collider.heights.overlaps(heights) &&
        isStaticEnabled(index))
      visit(Hit2D{.staticIndex = index}, m_Statics.placed(index));
  }
}

template <class Visit>
void Physics2D::visitEntities(Vec2 center, Vec2 reach, uint32_t mask, int options, Band heights, Visit&& visit) const {
  if (!(options & HIT_MOVING)) return;
  refresh();
  for (size_t word = 0; word < m_OnLayers.size(); word++) {
    // Joins the members of all layers in the mask before any is visited, so they come in the order
    // of their numbers and not layer by layer. A mask of 5 takes the bits of layers 0 and 2.
    uint64_t numbers = 0;
    for (uint32_t layers = mask; layers; layers &= layers - 1)
      numbers |= m_OnLayers[word][size_t(std::countr_zero(layers))];
    for (; numbers; numbers &= numbers - 1) {
      const size_t number = word * 64 + size_t(std::countr_zero(numbers));
      const Spot& spot = m_Spots[number];
      if (!isWithin(spot.position->x - center.x, reach.x + spot.reach) ||
          !isWithin(spot.position->y - center.y, reach.y + spot.reach))
        continue;
      const Member& member = m_Members[number];
      if (wanted(member.collider->layer, member.collider->isTrigger, member.body ? HIT_DYNAMICS : HIT_KINEMATICS, mask,
                 options) &&
          member.band().overlaps(heights))
        visit(Hit2D{.entity = member.entity},
              PlacedShape(member.collider->shape, member.transform->Position, member.transform->Rotation));
    }
  }
}

Hits2D Physics2D::overlap(const Shape2D& shape, Vec2 position, Fixed rotation, uint32_t mask, int options,
                          Band heights) const {
  Hits2D hits;
  PlacedShape placed(shape, position, rotation);
  auto check = [&](Hit2D hit, const PlacedShape& other) {
    if (!placed.isNear(other)) return;
    std::optional<Contact> contact = meet(placed, other);
    if (!contact) return;
    hit.point = contact->point;
    hits.m_Hits.push_back(hit);
  };
  // check() appends what it finds, so the order of these two calls is the order of the results.
  visitStatics(position, placed.reach, mask, options, heights, check);
  visitEntities(position, placed.reach, mask, options, heights, check);
  return hits;
}

Hits2D Physics2D::raycast(Vec2 from, Vec2 direction, Fixed length, uint32_t mask, int options, Band heights) const {
  Hits2D hits;
  // The search box lies around the middle of the ray: from {0, 0} along {1, 0} with length 10, its
  // center is {5, 0} and its reach {5, 0}.
  Vec2 half = direction * (length / 2), reach{fixed::abs(half.x), fixed::abs(half.y)};
  auto check = [&](Hit2D hit, const PlacedShape& other) {
    std::optional<Fixed> distance = rayDistance(from, direction, other);
    if (!distance || *distance > length) return;
    hit.distance = *distance;
    hit.point = from + direction * *distance;
    auto isNearer = [](const Hit2D& a, const Hit2D& b) { return a.distance < b.distance; };
    // upper_bound() places a hit behind those at the same distance, so among equals the map stays
    // before entities and the order of visits is kept.
    hits.m_Hits.insert(std::ranges::upper_bound(hits.m_Hits, hit, isNearer), hit);
  };
  visitStatics(from + half, reach, mask, options, heights, check);
  visitEntities(from + half, reach, mask, options, heights, check);
  return hits;
}

// Goes along the line piece by piece, and no farther than to the nearest hit.
std::optional<Hit2D> Physics2D::line(Vec2 from, Vec2 to, uint32_t mask, int options, Band heights) const {
  constexpr Fixed PIECE = 6;
  Fixed length = distance(from, to);
  Vec2 direction = (to - from) / length;
  // The distance starts as the length of the line and so serves as the limit from the beginning:
  // hits beyond `to` don't count.
  Hit2D nearest{.distance = length};
  bool found = false;
  auto check = [&](const Hit2D& hit, const PlacedShape& other) {
    std::optional<Fixed> distance = rayDistance(from, direction, other);
    if (!distance || *distance > nearest.distance) return;
    // Without `found`, a first hit exactly at `to` would tie with the start value and be lost.
    // Numbers are compared because the map is visited piece by piece, and a later piece may bring
    // a smaller number.
    if (found && *distance == nearest.distance && (!hit.isStatic() || nearest.staticIndex < hit.staticIndex))
      return;  // at the same distance, the map wins over entities, and a smaller number over a larger one
    nearest = hit;
    nearest.distance = *distance;
    found = true;
  };
  auto visitPiece = [&](Fixed start, Fixed end, auto&& visit) {
    Vec2 half = direction * ((end - start) / 2);
    visit(from + direction * start + half, Vec2{fixed::abs(half.x), fixed::abs(half.y)});
  };
  Fixed start = 0;
  // A hit may lie beyond the piece that found it, so the search ends only when the next piece
  // starts no nearer than the hit. With a wall at 8 on a line of 20, the pieces 0 to 6 and 6 to 12
  // are visited; then start is 12 and the loop ends.
  do {
    visitPiece(start, fixed::min(start + PIECE, length),
               [&](Vec2 center, Vec2 reach) { visitStatics(center, reach, mask, options, heights, check); });
    start += PIECE;
  } while (start < nearest.distance);
  // Entities have no grid, so pieces would only go over their list several times. One visit is
  // enough, and a wall that was found already shortens its box.
  visitPiece(0, nearest.distance,
             [&](Vec2 center, Vec2 reach) { visitEntities(center, reach, mask, options, heights, check); });
  if (!found) return std::nullopt;
  nearest.point = from + direction * nearest.distance;
  return nearest;
}
