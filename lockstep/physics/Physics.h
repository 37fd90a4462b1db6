#pragma once
// Bodies that move on the ground plane, slide along what stands in their way and push each other; and who is where.
//
// Three kinds of colliders: the map's own ("static", in an asset), entities without a body ("kinematic": they stand
// where their transform says) and entities with one ("dynamic"). Heights aren't simulated here, but things whose
// heights don't overlap never meet. Bodies don't turn by themselves, and nothing rubs or bounces.
//
// Results come in one order: static colliders by their number, then entities by theirs.

#include <string>
#include <vector>

#include "lockstep/physics/CellGrid.h"
#include "lockstep/physics/Shapes.h"
#include "lockstep/physics/Transforms.h"
#include "lockstep/state/Assets.h"
#include "lockstep/state/Heap.h"

class FrameBase;

struct Collider2D {
  // Which contacts its entity wants to hear of.
  enum Callbacks : uint16_t { COLLISION = 1, COLLISION_ENTER = 2, STATIC_COLLISION = 8, TRIGGER = 64, STATIC_TRIGGER = 512 };

  Shape2D shape;
  uint8_t layer = 0;  // 0 to 31
  bool isTrigger = false;
  uint16_t callbacks = 0;
  FIELDS(shape, layer, isTrigger, callbacks)
};

struct Body2D {
  bool active = true;
  Fixed mass = 1;
  Fixed drag;  // share of the velocity lost in a second
  Vec2 velocity;
  FIELDS(active, mass, drag, velocity)

  void AddLinearImpulse(Vec2 impulse) { velocity += impulse / mass; }
};

// A stretch of heights.
struct Band {
  Fixed bottom = -fixed::LARGEST, top = fixed::LARGEST;
  FIELDS(bottom, top)

  static constexpr Band of(const TransformVertical& vertical) { return {vertical.Position, vertical.Position + vertical.Height}; }
  constexpr bool overlaps(Band other) const { return bottom < other.top && other.bottom < top; }
};

struct StaticCollider {
  Shape2D shape;
  Vec2 position;
  Fixed rotation;
  uint8_t layer = 0;
  bool isTrigger = false;
  bool enabled = true;  // at the start; see Physics2D::SwitchStatic
  Band heights;
  std::string name, text;
  AssetRef asset;  // what makes it special
  FIELDS(shape, position, rotation, layer, isTrigger, enabled, heights, name, text, asset)
};

// The colliders of a map.
class StaticColliders : public Asset {
 public:
  static constexpr int MOST = 1024;

  void setColliders(std::vector<StaticCollider> colliders);
  const std::vector<StaticCollider>& colliders() const { return m_Colliders; }
  const PlacedShape& placed(int index) const { return m_Placed[size_t(index)]; }

  void near(Vec2 center, Vec2 reach, std::vector<int32_t>& found) const { m_Grid.near(center, reach, found); }

 private:
  std::vector<StaticCollider> m_Colliders;
  std::vector<PlacedShape> m_Placed;
  CellGrid m_Grid;
};

struct PhysicsState2D {
  struct Touch {
    int32_t a = 0, b = 0;
    FIELDS(a, b)
  };
  std::array<uint64_t, StaticColliders::MOST / 64> switchedStatics{};  // a bit for each that isn't as it was at the start
  HeapList<Touch> touching;                                           // pairs of entities that met in the last step
  FIELDS(switchedStatics, touching)
};

struct Hit2D {
  EntityRef entity;
  int32_t staticIndex = -1;
  Vec2 point;
  Fixed distance;  // of a ray
};

enum QueryOptions2D : uint8_t { HIT_STATICS = 1, HIT_KINEMATICS = 2, HIT_DYNAMICS = 4, HIT_TRIGGERS = 8, HIT_MOVING = 6, HIT_SOLID = 7, HIT_ALL = 15 };

struct CollisionInfo2D {
  EntityRef entity;
  EntityRef other;
  int32_t staticIndex = -1;  // what it met is the map's
  Vec2 point;
  bool ignore = false;  // set by a listener: they pass through each other

  bool isStatic() const { return staticIndex >= 0; }
};

struct CollisionListener2D {
  virtual void onCollision(CollisionInfo2D& info) = 0;       // every step of a contact
  virtual void onCollisionEnter(CollisionInfo2D& info) = 0;  // its first one
  virtual void onTrigger(CollisionInfo2D& info) = 0;         // every step of an overlap
};

class Physics2D {
 public:
  using Layers = std::array<uint32_t, 32>;  // for each layer, those that it collides with

  Physics2D(FrameBase& frame, const StaticColliders& statics, PhysicsState2D& state) : m_Frame(frame), m_Statics(statics), m_State(state) {}

  std::vector<Hit2D> Overlap(const Shape2D& shape, Vec2 position, Fixed rotation, uint32_t mask, int options = HIT_ALL, Band heights = {}) const;
  std::vector<Hit2D> Raycast(Vec2 from, Vec2 direction, Fixed length, uint32_t mask, int options = HIT_ALL, Band heights = {}) const;  // nearest first

  const StaticCollider& Static(int index) const { return m_Statics.colliders()[size_t(index)]; }
  bool IsStaticEnabled(int index) const;
  void SwitchStatic(int index, bool on);

  void Step(Fixed deltaTime, const Layers& layers, CollisionListener2D& listener);

 private:
  template <class Visit> void visit(const PlacedShape& around, uint32_t mask, int options, Band heights, Visit&& visit) const;

  FrameBase& m_Frame;
  const StaticColliders& m_Statics;
  PhysicsState2D& m_State;
};

void registerPhysicsComponents();
