#pragma once
// A world of nothing but bodies, for tests, measurements and drawings.

#include "lockstep/physics/Physics.h"
#include "lockstep/state/FrameBase.h"

struct BodyWorld : CollisionListener2D {
  static constexpr Fixed TICK = Fixed::ratio(1, 60);

  Assets assets;
  StaticColliders statics;
  PhysicsState2D state;
  FrameBase f{(Components::setUp(registerPhysicsComponents), assets)};
  Physics2D physics{f, statics, state};
  Physics2D::Layers layers;

  explicit BodyWorld(std::vector<StaticCollider> walls = {}) {
    layers.fill(~0u);
    statics.setColliders(std::move(walls));
  }

  // Adds an entity two units tall. Without a velocity it has no body.
  EntityRef add(Shape2D shape, Vec2 position, std::optional<Vec2> velocity = {}, uint16_t callbacks = 0,
                bool isTrigger = false) {
    EntityRef entity = f.create();
    f.add<Transform2D>(entity, {position, 0});
    f.add<TransformVertical>(entity, {0, 2});
    f.add<Collider2D>(entity, {.shape = shape, .isTrigger = isTrigger, .callbacks = callbacks});
    if (velocity) f.add<Body2D>(entity, {.velocity = *velocity});
    return entity;
  }
  Vec2 at(EntityRef entity) const { return f.need<Transform2D>(entity).Position; }

  void run(int steps) {
    while (steps--) physics.step(TICK, layers, *this);
  }
  // Sets the velocity of every body to wish(number) before each step, whatever the body ran into in the step before.
  template <class Wish> void press(Wish&& wish, int steps) {
    while (steps--) {
      int number = 0;
      for (auto [entity, body] : f.each<Body2D>()) body.velocity = wish(number++);
      run(1);
    }
  }
  void press(Vec2 velocity, int steps) {
    press([velocity](int) { return velocity; }, steps);
  }

  void onCollision(CollisionInfo2D&) override {}
  void onCollisionEnter(CollisionInfo2D&) override {}
  void onTrigger(CollisionInfo2D&) override {}
};
