// One step: bodies move, what met is reported, then they are pushed apart. Reports come before the push, since
// listeners may let two things pass through each other. They may also kill, destroy and create: every pair is looked
// up again before it is used.

#include "lockstep/physics/Physics.h"
#include "lockstep/state/FrameBase.h"

namespace {
struct Thing {
  EntityRef entity;
  PlacedShape shape;
  Vec2 reach;
  Band heights;
  uint8_t layer;
  bool isTrigger, moves;
};

struct Pair {
  EntityRef a;  // always has a body
  EntityRef b;
  int32_t staticIndex;
  Vec2 point;
  bool ignore;
};

constexpr int PUSHES = 4;  // passes; a corner needs two

class Step {
 public:
  Step(FrameBase& f, Physics2D& physics, const StaticColliders& statics, PhysicsState2D& state, CollisionListener2D& listener)
      : f(f), physics(physics), statics(statics), state(state), listener(listener) {}

  void move(Fixed deltaTime) {
    for (auto [entity, body, transform] : f.each<Body2D, Transform2D>()) {
      if (!body.active) continue;
      if (body.drag > 0) body.velocity *= fixed::max(1 - body.drag * deltaTime, 0);
      transform.Position += body.velocity * deltaTime;
    }
  }

  void findPairs(const Physics2D::Layers& layers) {
    for (auto [entity, collider, transform] : f.each<Collider2D, Transform2D>()) {
      const Body2D* body = f.get<Body2D>(entity);
      if (body && !body->active) continue;
      const auto* vertical = f.get<TransformVertical>(entity);
      PlacedShape shape(collider.shape, transform.Position, transform.Rotation);
      things.push_back({entity, shape, shape.reach(), vertical ? Band::of(*vertical) : Band(), collider.layer, collider.isTrigger, body != nullptr});
    }
    std::vector<int32_t> near;
    for (size_t i = 0; i < things.size(); i++) {
      const Thing& thing = things[i];
      if (thing.moves) {
        statics.near(thing.shape.center, thing.reach, near);
        for (int32_t index : near) {
          const StaticCollider& other = physics.Static(index);
          if (!(layers[thing.layer] >> other.layer & 1) || !thing.heights.overlaps(other.heights) || !physics.IsStaticEnabled(index)) continue;
          if (auto contact = meet(thing.shape, statics.placed(index)))
            (other.isTrigger || thing.isTrigger ? triggers : contacts).push_back({thing.entity, {}, index, contact->point, false});
        }
      }
      for (size_t j = i + 1; j < things.size(); j++) {
        const Thing& other = things[j];
        if ((!thing.moves && !other.moves) || !(layers[thing.layer] >> other.layer & 1) || !thing.heights.overlaps(other.heights)) continue;
        Vec2 way = other.shape.center - thing.shape.center;
        if (fixed::abs(way.x) >= thing.reach.x + other.reach.x || fixed::abs(way.y) >= thing.reach.y + other.reach.y) continue;
        auto contact = meet(thing.shape, other.shape);
        if (!contact) continue;
        bool swap = !thing.moves;
        (thing.isTrigger || other.isTrigger ? triggers : contacts)
            .push_back({swap ? other.entity : thing.entity, swap ? thing.entity : other.entity, -1, contact->point, false});
      }
    }
  }

  void report() {
    for (Pair& pair : contacts)
      tell(pair, pair.b ? Collider2D::COLLISION : Collider2D::STATIC_COLLISION, [this](CollisionInfo2D& info) { listener.onCollision(info); });
    reportNewTouches();
  }

  void reportNewTouches() {
    auto before = f.list(state.touching);
    std::vector<PhysicsState2D::Touch> old(before.begin(), before.end());
    before.clear();
    for (Pair& pair : contacts) {
      if (!pair.b || !f.exists(pair.a) || !f.exists(pair.b)) continue;
      PhysicsState2D::Touch touch{pair.a.index, pair.b.index};
      f.list(state.touching).add(touch);
      if (std::any_of(old.begin(), old.end(), [&](const auto& t) { return t.a == touch.a && t.b == touch.b; })) continue;
      tell(pair, Collider2D::COLLISION_ENTER, [this](CollisionInfo2D& info) { listener.onCollisionEnter(info); });
    }
  }

  void push() {
    for (int pass = 0; pass < PUSHES; pass++) {
      bool moved = false;
      for (const Pair& pair : contacts)
        if (!pair.ignore) moved |= part(pair);
      if (!moved) return;
    }
  }

  void reportTriggers() {
    for (Pair& pair : triggers)
      tell(pair, pair.b ? Collider2D::TRIGGER : Collider2D::STATIC_TRIGGER, [this](CollisionInfo2D& info) { listener.onTrigger(info); });
  }

 private:
  // Each side hears of it that asked to.
  template <class Tell> void tell(Pair& pair, Collider2D::Callbacks what, Tell&& tell) {
    for (auto [me, other] : {std::pair{pair.a, pair.b}, std::pair{pair.b, pair.a}}) {
      if (!f.exists(pair.a) || (pair.b && !f.exists(pair.b))) return;
      const Collider2D* collider = f.get<Collider2D>(me);
      if (!collider || !(collider->callbacks & what)) continue;
      CollisionInfo2D info{me, other, pair.staticIndex, pair.point, pair.ignore};
      tell(info);
      pair.ignore = info.ignore;
    }
  }

  std::optional<PlacedShape> shapeOf(EntityRef entity) const {
    const Collider2D* collider = f.get<Collider2D>(entity);
    const Transform2D* transform = f.get<Transform2D>(entity);
    if (!collider || !transform) return std::nullopt;
    return PlacedShape(collider->shape, transform->Position, transform->Rotation);
  }

  // Moves two things apart, the lighter one further, and takes the speed with which they ran into each other.
  bool part(const Pair& pair) {
    std::optional<PlacedShape> a = shapeOf(pair.a), b = pair.b ? shapeOf(pair.b) : std::optional(statics.placed(pair.staticIndex));
    if (!a || !b) return false;
    std::optional<Contact> contact = meet(*a, *b);
    if (!contact) return false;
    Body2D* bodyA = f.get<Body2D>(pair.a);
    Body2D* bodyB = f.get<Body2D>(pair.b);
    if (!bodyA) return false;
    Fixed shareA = bodyB ? bodyB->mass / (bodyA->mass + bodyB->mass) : Fixed(1);
    f.get<Transform2D>(pair.a)->Position -= contact->normal * (contact->depth * shareA);
    if (bodyB) f.get<Transform2D>(pair.b)->Position += contact->normal * (contact->depth * (1 - shareA));

    Fixed closing = dot(bodyA->velocity - (bodyB ? bodyB->velocity : Vec2()), contact->normal);
    if (closing > 0) {
      bodyA->velocity -= contact->normal * (closing * shareA);
      if (bodyB) bodyB->velocity += contact->normal * (closing * (1 - shareA));
    }
    return true;
  }

  FrameBase& f;
  Physics2D& physics;
  const StaticColliders& statics;
  PhysicsState2D& state;
  CollisionListener2D& listener;
  std::vector<Thing> things;
  std::vector<Pair> contacts, triggers;
};
}  // namespace

void Physics2D::Step(Fixed deltaTime, const Layers& layers, CollisionListener2D& listener) {
  ::Step step(m_Frame, *this, m_Statics, m_State, listener);
  step.move(deltaTime);
  step.findPairs(layers);
  step.report();
  step.push();
  step.reportTriggers();
}
