#pragma once
// Bodies that move on the ground plane, slide along what stands in their way and push each other; and queries that tell
// what is where.
//
// Three kinds of colliders: the map's own ("static", in an asset), entities without a body ("kinematic": they stand
// where their transform says) and entities with one ("dynamic"). Heights aren't simulated here, but things whose
// heights don't overlap never meet. Bodies don't turn by themselves, and nothing rubs or bounces.
//
// Results always come in this order: static colliders by their number, then entities by theirs.

#include <string>
#include <vector>

#include "lockstep/physics/CellGrid.h"
#include "lockstep/physics/Shapes.h"
#include "lockstep/physics/Transforms.h"
#include "lockstep/state/Assets.h"
#include "lockstep/state/Heap.h"

class FrameBase;

struct Collider2D {
  // Which contacts of its entity are reported to the listener.
  enum Callbacks : uint16_t {
    COLLISION = 1,
    COLLISION_ENTER = 2,
    STATIC_COLLISION = 8,
    TRIGGER = 64,
    STATIC_TRIGGER = 512
  };

  Shape2D shape;      // shape and layer never change: remove the collider and add another one instead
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

// A range of heights.
struct Band {
  Fixed bottom = -fixed::LARGEST, top = fixed::LARGEST;
  FIELDS(bottom, top)

  static constexpr Band of(const TransformVertical& vertical) {
    return {vertical.Position, vertical.Position + vertical.Height};
  }
  constexpr bool overlaps(Band other) const { return bottom < other.top && other.bottom < top; }
};

struct StaticCollider {
  Shape2D shape;
  Vec2 position;
  Fixed rotation;
  uint8_t layer = 0;
  bool isTrigger = false;
  bool enabled = true;  // at the start; see Physics2D::switchStatic
  Band heights;
  std::string name, text;
  AssetRef asset;  // only for a collider that rules treat in a special way; the asset's class says how
  FIELDS(shape, position, rotation, layer, isTrigger, enabled, heights, name, text, asset)
};

// The colliders of a map.
class StaticColliders : public Asset {
 public:
  static constexpr int MOST_COLLIDERS = 1024;

  void setColliders(std::vector<StaticCollider> colliders);
  const std::vector<StaticCollider>& colliders() const { return m_Colliders; }
  const PlacedShape& placed(int index) const { return m_Placed[size_t(index)]; }
  const CellGrid& grid() const { return m_Grid; }

 private:
  std::vector<StaticCollider> m_Colliders;
  std::vector<PlacedShape> m_Placed;
  CellGrid m_Grid;
};

struct PhysicsState2D {
  struct Touch {
    struct Key {  // a: an entity's index. b: another one's, or a static collider's number minus MOST_COLLIDERS
      int32_t a = 0, b = 0;
      FIELDS(a, b)
      friend constexpr auto operator<=>(Key, Key) = default;
    };
    Key key;
    Fixed pressure;  // speed of approach that this contact took away; the next step begins with the same push
    FIELDS(key, pressure)
  };
  std::array<uint64_t, StaticColliders::MOST_COLLIDERS / 64>
      switchedStatics{};     // a bit for each collider whose state differs from its `enabled`
  HeapList<Touch> touching;  // who met in the last step, in ascending order
  FIELDS(switchedStatics, touching)
};

struct Hit2D {
  EntityRef entity;
  int32_t staticIndex = -1;
  Vec2 point;
  Fixed distance;  // from the start of a line or ray

  bool isStatic() const { return staticIndex >= 0; }
};

// What a query found. When this object is destroyed, later queries use its memory again.
class Hits2D {
 public:
  Hits2D();
  ~Hits2D();
  Hits2D(Hits2D&&) = default;

  const Hit2D* begin() const { return m_Hits.data(); }
  const Hit2D* end() const { return m_Hits.data() + m_Hits.size(); }
  int size() const { return int(m_Hits.size()); }
  bool empty() const { return m_Hits.empty(); }
  const Hit2D& operator[](int index) const { return m_Hits[size_t(index)]; }

 private:
  friend class Physics2D;
  std::vector<Hit2D> m_Hits;
};

enum QueryOptions2D : uint8_t {
  HIT_STATICS = 1,
  HIT_KINEMATICS = 2,
  HIT_DYNAMICS = 4,
  HIT_TRIGGERS = 8,
  HIT_MOVING = 6,
  HIT_SOLID = 7,
  HIT_ALL = 15
};

struct CollisionInfo2D {
  EntityRef entity;
  EntityRef other;
  int32_t staticIndex = -1;  // the number of the map's collider that `entity` met; -1: it met `other`
  Vec2 point;
  bool ignore = false;  // set by a listener: they pass through each other

  bool isStatic() const { return staticIndex >= 0; }
};

struct CollisionListener2D {
  virtual void onCollision(CollisionInfo2D& info) = 0;       // every step of a contact
  virtual void onCollisionEnter(CollisionInfo2D& info) = 0;  // the first step of a contact
  virtual void onTrigger(CollisionInfo2D& info) = 0;         // every step of an overlap
};

// The physics of one frame. Queries see everything where it is at that moment, even if it has moved since the last
// step:
//
//   for (const Hit2D& hit : physics.overlap(Shape2D::circle(5), position, 0, ENEMIES, HIT_MOVING, Band::of(vertical)))
class Physics2D {
 public:
  static constexpr size_t LAYERS = 32;
  using Layers = std::array<uint32_t, LAYERS>;  // for each layer, those that it collides with

  Physics2D(FrameBase& frame, const StaticColliders& statics, PhysicsState2D& state)
      : m_Frame(frame), m_Statics(statics), m_State(state) {}
  Physics2D(const Physics2D&) = delete;

  Hits2D overlap(const Shape2D& shape, Vec2 position, Fixed rotation, uint32_t mask, int options = HIT_ALL,
                 Band heights = {}) const;
  std::optional<Hit2D> line(Vec2 from, Vec2 to, uint32_t mask, int options = HIT_SOLID,
                            Band heights = {}) const;  // the nearest hit
  Hits2D raycast(Vec2 from, Vec2 direction, Fixed length, uint32_t mask, int options = HIT_ALL,
                 Band heights = {}) const;  // all hits, nearest first

  const StaticCollider& staticAt(int index) const { return m_Statics.colliders()[size_t(index)]; }
  bool isStaticEnabled(int index) const;
  void switchStatic(int index, bool on);

  void step(Fixed deltaTime, const Layers& layers, CollisionListener2D& listener);

 private:
  class Stepping;

  // An entity with a collider. Components never move in memory, so these pointers hold until the entity gets or loses
  // one of these components.
  struct Member {
    EntityRef entity;
    Transform2D* transform;
    Collider2D* collider;
    TransformVertical* vertical;  // null: at all heights
    Body2D* body;                 // null: kinematic
    Band band() const { return vertical ? Band::of(*vertical) : Band(); }
  };
  struct Spot {  // where a member is; most are ruled out by this alone
    const Vec2* position;
    Fixed reach;  // how far its shape extends at most, in any direction
  };

  void refresh() const;
  bool isOnLayer(size_t member, uint8_t layer) const { return m_OnLayers[member / 64][layer] >> (member % 64) & 1; }
  template <class Visit>
  void visitStatics(Vec2 center, Vec2 reach, uint32_t mask, int options, Band heights, Visit&& visit) const;
  template <class Visit>
  void visitEntities(Vec2 center, Vec2 reach, uint32_t mask, int options, Band heights, Visit&& visit) const;

  FrameBase& m_Frame;
  const StaticColliders& m_Statics;
  PhysicsState2D& m_State;
  // Lists that queries make of the frame's colliders, and keep until these change.
  mutable std::vector<Member> m_Members;
  mutable std::vector<Spot> m_Spots;
  // An entry for every 64 members: for each layer, the bits of the members that are on it.
  mutable std::vector<std::array<uint64_t, LAYERS>> m_OnLayers;
  mutable uint64_t m_Changes = 0;  // entities.changes() of colliders, transforms and bodies when the lists were made
  mutable uint64_t m_Seen = 0;     // entities.changes() of all types at the last query; if unchanged, so are the lists
};

void registerPhysicsComponents();
