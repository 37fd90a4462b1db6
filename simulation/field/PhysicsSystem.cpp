/*
 * Steps the physics once per update with the fixed matrix of layers, and forwards collisions and
 * triggers as signals while the step is running. Handlers get the collision info by reference, not
 * as a copy.
 */
#include "simulation/field/PhysicsSystem.h"

#include "simulation/field/Layers.h"
#include "simulation/model/Frame.h"
#include "simulation/model/Signals.h"

namespace {
struct Signals : CollisionListener2D {
  explicit Signals(Frame& f) : f(f) {}
  void onCollision(CollisionInfo2D& info) override { f.signal(&ISignalOnCollision2D::OnCollision2D, info); }
  void onCollisionEnter(CollisionInfo2D& info) override {
    f.signal(&ISignalOnCollisionEnter2D::OnCollisionEnter2D, info);
  }
  void onTrigger(CollisionInfo2D& info) override { f.signal(&ISignalOnTrigger2D::OnTrigger2D, info); }

  Frame& f;
};
}  // namespace

void PhysicsSystem::Update(Frame& f) {
  // The matrix is worked out at compile time, so a change to the layers needs no setup here.
  static constexpr Physics2D::Layers LAYERS = EngineLayers::collisions();
  Signals signals(f);
  f.Physics().step(f.DeltaTime(), LAYERS, signals);
}
