// One step: what touches is found and reported, then velocities are changed until nobody runs into anybody, then
// bodies move. Reports come before the response, since listeners may let two things pass through each other. They may
// also kill, destroy and create: what they changed is read again.
//
// Each contact remembers how hard it had to push, and starts from there in the next step. So a crowd that presses
// against a wall finds its balance after a few steps, though each step goes over the contacts a few times only.

#include "lockstep/physics/Physics.h"
#include "lockstep/state/FrameBase.h"

namespace {
// The most passes over the contacts in a step: ROUNDS to adjust velocities, PUSHES to end overlaps.
constexpr int ROUNDS = 24, PUSHES = 3;
constexpr Fixed BALANCED = 0.005_fp;  // no more passes when the largest change of speed is below this
constexpr Fixed SKIN = 0.05_fp;       // things this near to each other touch
constexpr Fixed SLACK = 0.01_fp;      // nobody is pushed out of an overlap so small, or they would never come to rest
constexpr Fixed FARTHEST_PUSH = 0.2_fp;  // units in one pass
}  // namespace

class Physics2D::Stepping {
 public:
  Stepping(Physics2D& physics, Fixed deltaTime, const Layers& layers, CollisionListener2D& listener)
      : f(physics.m_Frame),
        physics(physics),
        statics(physics.m_Statics),
        touching(physics.m_State.touching),
        listener(listener),
        deltaTime(deltaTime) {
    physics.refresh();
    m_Things.reserve(physics.m_Members.size());
    for (const Member& member : physics.m_Members) {
      assert(physics.isOnLayer(size_t(&member - physics.m_Members.data()), member.collider->layer) &&
             "nobody may write a collider's layer");
      if (member.body ? !member.body->active : !layers[member.collider->layer]) continue;
      Thing& thing = m_Things.emplace_back(member, layers[member.collider->layer]);
      if (!thing.body) continue;
      if (thing.body->drag > 0) thing.body->velocity *= fixed::max(1 - thing.body->drag * deltaTime, 0);
      thing.velocity = thing.body->velocity;
      thing.way = (fixed::abs(thing.velocity.x) + fixed::abs(thing.velocity.y)) * deltaTime;
    }
  }

  // Contacts are in ascending order of their first thing: for each, those with the map, then those with things of
  // higher numbers.
  void findContacts() {
    std::vector<Couple>& couples = findCouples();
    auto couple = couples.begin();
    for (int32_t a = 0; a < int32_t(m_Things.size()); a++) {
      const Thing& thing = m_Things[size_t(a)];
      if (thing.body)
        for (int32_t index : statics.grid().near(thing.shape.center, thing.reach()))
          if (thing.shape.isNear(statics.placed(index), thing.way + SKIN) && mayMeet(thing, index))
            addContact({a, -1, index}, thing.isTrigger() || physics.staticAt(index).isTrigger);
      for (; couple != couples.end() && couple->a == a; couple++)
        addContact({a, couple->b, -1}, thing.isTrigger() || m_Things[size_t(couple->b)].isTrigger());
    }
  }

  void report() {
    for (Pair& pair : m_Contacts)
      tell(pair, pair.b < 0 ? Collider2D::STATIC_COLLISION : Collider2D::COLLISION,
           [this](CollisionInfo2D& info) { listener.onCollision(info); });
    recall();
    for (Pair& pair : m_Contacts)
      if (pair.isNew && pair.b >= 0)
        tell(pair, Collider2D::COLLISION_ENTER, [this](CollisionInfo2D& info) { listener.onCollisionEnter(info); });
    if (m_HasTold) readAgain();
  }

  void balance() {
    for (Pair& pair : m_Contacts) share(pair);
    for (const Pair& pair : m_Contacts)
      if (!pair.ignore) push(pair, pair.pressure);
    Fixed largest = fixed::LARGEST;
    for (int round = 0; round < ROUNDS && largest > BALANCED; round++) {
      largest = 0;
      for (size_t i = 0; i < m_Contacts.size(); i++) {
        Pair& pair = m_Contacts[round % 2 ? m_Contacts.size() - 1 - i : i];
        if (pair.ignore) continue;
        Fixed closing = dot(
            m_Things[size_t(pair.a)].velocity - (pair.b < 0 ? Vec2() : m_Things[size_t(pair.b)].velocity), pair.normal);
        Fixed pressure = fixed::max(pair.pressure + closing - pair.allowed, 0);
        largest = fixed::max(largest, fixed::abs(pressure - pair.pressure));
        push(pair, pressure - pair.pressure);
        pair.pressure = pressure;
      }
    }
  }

  void move() {
    for (size_t i = 0; i < m_Things.size(); i++) {
      Thing& thing = m_Things[i];
      if (!thing.body) continue;
      // In a crowd, pushes from several sides may add up to a wrong, high speed. So nobody gets faster than the fastest
      // one of those who touch.
      Fixed speed = thing.velocity.sqrLength();
      if (thing.fastest > 0 && speed > thing.fastest) thing.velocity *= fixed::sqrt(thing.fastest / speed);
      thing.body->velocity = thing.velocity;
      advance(int32_t(i), thing.velocity * deltaTime);
    }
  }

  // Pushes apart things that still overlap after move(), for example because one was placed inside another.
  void separate() {
    for (int round = 0; round < PUSHES; round++) {
      bool apart = true;
      for (const Pair& pair : m_Contacts)
        if (!pair.ignore && pair.b >= 0) apart &= separate(pair);
      for (const Pair& pair : m_Contacts)  // contacts with the map come last, so that nobody ends in a wall
        if (!pair.ignore && pair.b < 0) apart &= separate(pair);
      if (apart) break;
    }
    for (const Thing& thing : m_Things)
      if (thing.body) thing.transform->Position = thing.shape.center;
  }

  void remember() {
    if (m_Contacts.empty() && !touching) return;
    auto list = f.list(touching);
    list.clear();
    for (const Pair& pair : m_Contacts) list.add({keyOf(pair), pair.ignore ? Fixed() : pair.pressure});
  }

  void reportTriggers() {
    for (Pair& pair : m_Triggers)
      tell(pair, pair.b < 0 ? Collider2D::STATIC_TRIGGER : Collider2D::TRIGGER,
           [this](CollisionInfo2D& info) { listener.onTrigger(info); });
  }

 private:
  using Touch = PhysicsState2D::Touch;

  struct Thing : Member {
    PlacedShape shape;
    Band heights;
    uint32_t collides;  // with these layers
    Vec2 velocity = {};
    Fixed way = 0;      // the farthest that it may move in this step
    Fixed fastest = 0;  // square of the highest speed among it and those that it touches
    bool isGone = false;

    Thing(const Member& member, uint32_t collides)
        : Member(member),
          shape(collider->shape, transform->Position, transform->Rotation),
          heights(member.band()),
          collides(collides) {}
    bool isTrigger() const { return collider->isTrigger; }
    Vec2 reach() const { return shape.reach + Vec2{way + SKIN, way + SKIN}; }
  };
  struct Box {
    Fixed left, right, bottom, top;
    int32_t number;  // of a thing
  };
  struct Couple {  // numbers of two things, the smaller one first
    int32_t a, b;
    friend constexpr auto operator<=>(Couple, Couple) = default;
  };
  struct Pair {
    int32_t a;  // number of the first thing
    int32_t b;  // number of the second thing; -1: a collider of the map
    int32_t staticIndex;
    bool ignore = false, isNew = true;
    Vec2 point = {}, normal = {};
    Fixed allowed = 0;   // the two may approach at this speed: it just closes the gap between them
    Fixed shareA = 0;    // the part of each push that `a` gets; the lighter one gets more
    Fixed pressure = 0;  // speed that the contact takes away
  };

  // The pairs of things that may meet. In the list sorted by left sides, the candidates of each thing stand right
  // behind it.
  std::vector<Couple>& findCouples() const {
    thread_local std::vector<Couple> couples;  // kept only so that its memory is used again
    couples.clear();
    const std::vector<Box>& boxes = sortedBoxes();
    for (auto box = boxes.begin(); box != boxes.end(); box++) {
      for (auto next = box + 1; next != boxes.end() && next->left <= box->right; next++) {
        if (next->bottom > box->top || box->bottom > next->top) continue;
        const auto [low, high] = std::minmax(box->number, next->number);
        if (mayMeet(m_Things[size_t(low)], m_Things[size_t(high)])) couples.push_back({low, high});
      }
    }
    std::ranges::sort(couples);
    return couples;
  }
  // The list is kept from step to step: if there are as many things as before, it is nearly in order already. Boxes
  // with the same left side may be in any order.
  const std::vector<Box>& sortedBoxes() const {
    thread_local std::vector<Box> boxes;
    auto boxOf = [this](int32_t number) {
      const Thing& thing = m_Things[size_t(number)];
      const Vec2 low = thing.shape.center - thing.reach(), high = thing.shape.center + thing.reach();
      return Box{low.x, high.x, low.y, high.y, number};
    };
    if (boxes.size() != m_Things.size()) {
      boxes.clear();
      for (int32_t number = 0; number < int32_t(m_Things.size()); number++) boxes.push_back(boxOf(number));
      std::ranges::sort(boxes, {}, &Box::left);
      return boxes;
    }
    for (size_t i = 0; i < boxes.size(); i++) {
      const Box box = boxOf(boxes[i].number);
      size_t at = i;
      for (; at > 0 && box.left < boxes[at - 1].left; at--) boxes[at] = boxes[at - 1];
      boxes[at] = box;
    }
    return boxes;
  }
  static bool mayMeet(const Thing& a, const Thing& b) {
    return (a.body || b.body) && a.collides >> b.collider->layer & 1 && a.heights.overlaps(b.heights);
  }
  bool mayMeet(const Thing& thing, int32_t index) const {
    const StaticCollider& other = physics.staticAt(index);
    return thing.collides >> other.layer & 1 && thing.heights.overlaps(other.heights) && physics.isStaticEnabled(index);
  }
  const PlacedShape& shapeOfOther(const Pair& pair) const {
    return pair.b < 0 ? statics.placed(pair.staticIndex) : m_Things[size_t(pair.b)].shape;
  }
  EntityRef entityOfOther(const Pair& pair) const { return pair.b < 0 ? EntityRef() : m_Things[size_t(pair.b)].entity; }

  void addContact(Pair pair, bool isTrigger) {
    const Thing& a = m_Things[size_t(pair.a)];
    const PlacedShape& other = shapeOfOther(pair);
    Vec2 approach = a.velocity - (pair.b < 0 ? Vec2() : m_Things[size_t(pair.b)].velocity);
    Fixed room =
        isTrigger ? Fixed()
                  : SKIN + fixed::min((fixed::abs(approach.x) + fixed::abs(approach.y)) * deltaTime, a.shape.extents.x);
    if (!a.shape.isNear(other, room)) return;
    std::optional<Contact> contact = meet(a.shape, other, room);
    if (!contact) return;
    pair.point = contact->point;
    if (isTrigger) return m_Triggers.push_back(pair);
    pair.normal = contact->normal;
    if (contact->depth < 0) {
      pair.allowed = -contact->depth / deltaTime;
      if (contact->depth < -SKIN && dot(approach, pair.normal) < pair.allowed) return;  // they won't touch in this step
    }
    m_Contacts.push_back(pair);
  }

  // Calls `tell` for each of the two entities whose collider asks for this kind of report.
  template <class Tell> void tell(Pair& pair, Collider2D::Callbacks what, Tell&& tell) {
    EntityRef a = m_Things[size_t(pair.a)].entity, b = entityOfOther(pair);
    for (auto [me, other] : {std::pair{a, b}, std::pair{b, a}}) {
      if (!f.exists(a) || (b && !f.exists(b))) return;
      const Collider2D* collider = f.get<Collider2D>(me);
      if (!collider || !(collider->callbacks & what)) continue;
      CollisionInfo2D info{me, other, pair.staticIndex, pair.point, pair.ignore};
      tell(info);
      pair.ignore = info.ignore;
      m_HasTold = true;
    }
  }

  // Keys ascend in the order of m_Contacts, as recall() needs it. A thing's contacts with the map come first, so the
  // second number of their keys is negative.
  Touch::Key keyOf(const Pair& pair) const {
    return {m_Things[size_t(pair.a)].entity.index,
            pair.b < 0 ? pair.staticIndex - StaticColliders::MOST_COLLIDERS : m_Things[size_t(pair.b)].entity.index};
  }

  void recall() {
    auto before = f.list(touching);
    const Touch* touch = before.begin();
    for (Pair& pair : m_Contacts) {
      Touch::Key key = keyOf(pair);
      while (touch != before.end() && touch->key < key) touch++;
      pair.isNew = touch == before.end() || touch->key != key;
      if (!pair.isNew) pair.pressure = touch->pressure;
    }
  }

  void readAgain() {
    for (Thing& thing : m_Things) {
      thing.isGone = !f.has<Collider2D>(thing.entity) || !f.has<Transform2D>(thing.entity);
      thing.body = thing.isGone ? nullptr : f.get<Body2D>(thing.entity);
      thing.velocity = thing.body ? thing.body->velocity : Vec2();
      thing.shape.center = thing.transform->Position;
    }
    for (Pair& pair : m_Contacts)
      pair.ignore |= m_Things[size_t(pair.a)].isGone || (pair.b >= 0 && m_Things[size_t(pair.b)].isGone);
  }

  void share(Pair& pair) {
    Thing& a = m_Things[size_t(pair.a)];
    if (pair.b < 0) return void(pair.shareA = 1);
    Thing& b = m_Things[size_t(pair.b)];
    pair.ignore |= !a.body && !b.body;
    pair.shareA = !a.body                        ? Fixed(0)
                  : !b.body                      ? Fixed(1)
                  : a.body->mass == b.body->mass ? 0.5_fp
                                                 : b.body->mass / (a.body->mass + b.body->mass);
    Fixed fastest = fixed::max(a.velocity.sqrLength(), b.velocity.sqrLength());
    a.fastest = fixed::max(a.fastest, fastest);
    b.fastest = fixed::max(b.fastest, fastest);
  }

  void push(const Pair& pair, Fixed speed) {
    if (speed == 0) return;
    m_Things[size_t(pair.a)].velocity -= pair.normal * (speed * pair.shareA);
    if (pair.b >= 0) m_Things[size_t(pair.b)].velocity += pair.normal * (speed * (1 - pair.shareA));
  }

  // A thing that would move farther than its own size goes in strides, and stops at the first wall.
  void advance(int32_t number, Vec2 way) {
    Thing& thing = m_Things[size_t(number)];
    Fixed stride = fixed::min(thing.shape.extents.x, thing.shape.extents.y);
    if (fixed::abs(way.x) + fixed::abs(way.y) <= stride || thing.isTrigger()) return void(thing.shape.center += way);
    int strides = (way.length() / stride).ceil();
    for (int i = 0; i < strides; i++) {
      thing.shape.center += way / strides;
      for (int32_t index : statics.grid().near(thing.shape.center, thing.shape.reach))
        if (mayMeet(thing, index) && !physics.staticAt(index).isTrigger && !isIgnored(number, index) &&
            meet(thing.shape, statics.placed(index)))
          return;
    }
  }
  bool isIgnored(int32_t number, int32_t staticIndex) const {
    return std::any_of(m_Contacts.begin(), m_Contacts.end(), [=](const Pair& pair) {
      return pair.a == number && pair.staticIndex == staticIndex && pair.ignore;
    });
  }

  bool separate(const Pair& pair) {
    Thing& a = m_Things[size_t(pair.a)];
    const PlacedShape& other = shapeOfOther(pair);
    if (!a.shape.isNear(other)) return true;
    std::optional<Contact> contact = meet(a.shape, other);
    if (!contact || contact->depth <= SLACK) return true;
    // Bodies are pushed apart softly: in a crowd each push causes another one.
    Fixed way = fixed::min(contact->depth - SLACK, FARTHEST_PUSH) / (pair.b < 0 ? 1 : 5);
    a.shape.center -= contact->normal * (way * pair.shareA);
    if (pair.b >= 0) m_Things[size_t(pair.b)].shape.center += contact->normal * (way * (1 - pair.shareA));
    return false;
  }

  FrameBase& f;
  Physics2D& physics;
  const StaticColliders& statics;
  HeapList<Touch>& touching;
  CollisionListener2D& listener;
  Fixed deltaTime;
  struct Memory {
    std::vector<Thing> things;
    std::vector<Pair> contacts, triggers;
  };
  static Memory& memory() {  // lists that keep their memory from step to step
    thread_local Memory memory;
    memory.things.clear();
    memory.contacts.clear();
    memory.triggers.clear();
    return memory;
  }
  Memory& m_Memory = memory();
  std::vector<Thing>& m_Things = m_Memory.things;
  std::vector<Pair>&m_Contacts = m_Memory.contacts, &m_Triggers = m_Memory.triggers;
  bool m_HasTold = false;
};

void Physics2D::step(Fixed deltaTime, const Layers& layers, CollisionListener2D& listener) {
  Stepping step(*this, deltaTime, layers, listener);
  step.findContacts();
  step.report();
  step.balance();
  step.move();
  step.separate();
  step.remember();
  step.reportTriggers();
}
