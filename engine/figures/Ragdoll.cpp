#include "engine/figures/Ragdoll.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/figures/Animator.h"
#include "engine/figures/Figure.h"

namespace engine {

COMPONENT(Ragdoll)

namespace {
constexpr float LONGEST_STEP = 1 / 240.f;  // seconds
constexpr float FURTHEST_BEND = 60;        // of a joint, in degrees from where it is at rest
constexpr float GROUND_FRICTION = 9;       // damping of bodies that touch the ground
constexpr float RESTS_BELOW = 0.15f;       // units a second: a slower body lies still
}  // namespace

void Ragdoll::Body::rotate(Vector3 radians) {
  Quaternion q = Quaternion::about(radians, toDegrees(radians.length())) * turn;
  float length = std::sqrt(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w);  // else rounding errors would add up
  turn = {q.x / length, q.y / length, q.z / length, q.w / length};
}

void Ragdoll::Body::push(Vector3 from, Vector3 amount) {
  place += amount * lightness;
  rotate(cross(from, amount) * readiness);
}

float Ragdoll::Body::givesWay(Vector3 from, Vector3 direction) const {
  return lightness + cross(from, direction).squaredLength() * readiness;
}

void Ragdoll::fall(Vector3 velocity) {
  auto* figure = get<Figure>();
  if (!figure || !figure->mesh()) return;
  if (auto* animator = get<Animator>()) animator->setEnabled(false);
  m_Bodies.clear();
  std::vector<int> bodyOf;
  for (int i = 0; i < int(figure->mesh()->joints().size()); i++) add(*figure, i, bodyOf);
  for (Body& body : m_Bodies) body.speed = velocity;
  m_IsFalling = !m_Bodies.empty();
}

// Makes a body for a joint. Joints without shapes, such as the one for what is carried, go along with the joint above.
void Ragdoll::add(const Figure& figure, int index, std::vector<int>& bodyOf) {
  const Mesh& mesh = *figure.mesh();
  auto& joint = mesh.joints()[size_t(index)];
  Object* object = joint.parent < 0 ? nullptr : figure.joint(joint.name);
  bodyOf.push_back(joint.parent < 0 ? -1 : bodyOf[size_t(joint.parent)]);
  Vector3 sum, squares;
  float count = 0;
  for (auto& vertex : mesh.vertices())
    if (vertex.joint == index) {
      sum += vertex.position;
      squares += vertex.position * vertex.position;
      count++;
    }
  if (!object || count == 0) return;
  // The body is as large as most of its vertices need, without the rim of a hat or the end of a cape.
  Vector3 middle = sum / count, spread = squares / count - middle * middle;
  Body body;
  body.joint = object;
  body.parent = bodyOf.back();
  body.turn = object->rotation();
  body.place = object->world().point(middle);
  auto half = [](float spread) { return std::max(0.02f, 1.4f * std::sqrt(std::max(0.f, spread))); };
  body.half = Vector3{half(spread.x), half(spread.y), half(spread.z)} * object->scale();
  body.toJoint = body.turn.inverse() * (object->position() - body.place);
  if (body.parent >= 0) {
    const Body& parent = m_Bodies[size_t(body.parent)];
    body.onParent = parent.turn.inverse() * (object->position() - parent.place);
  }
  body.lightness = 1 / std::max(0.001f, body.half.x * body.half.y * body.half.z * 8);
  body.readiness = body.lightness / std::max(0.001f, body.half.squaredLength() * 2 / 9);
  bodyOf.back() = int(m_Bodies.size());
  m_Bodies.push_back(body);
}

std::optional<Vector3> Ragdoll::fallen() const {
  return m_Bodies.empty() ? std::nullopt : std::optional(m_Bodies.front().place);
}

void Ragdoll::reset() {
  m_IsFalling = false;
  m_Bodies.clear();
  if (auto* figure = get<Figure>()) figure->rest();
  if (auto* animator = get<Animator>()) animator->setEnabled(true);
}

void Ragdoll::onFrame() {
  if (!m_IsFalling || Time::delta() <= 0) return;
  float seconds = std::min(Time::delta(), 0.1f);
  int steps = int(std::ceil(seconds / LONGEST_STEP));
  for (int i = 0; i < steps; i++) step(seconds / float(steps));
  show();
  m_IsFalling = std::any_of(m_Bodies.begin(), m_Bodies.end(), [](auto& b) { return b.speed.length() > RESTS_BELOW; }) ||
                std::none_of(m_Bodies.begin(), m_Bodies.end(), [](auto& b) { return b.isOnGround; });
}

void Ragdoll::step(float seconds) {
  struct Former {
    Vector3 place;
    Quaternion turn;
  };
  static std::vector<Former> former;
  former.clear();
  for (Body& body : m_Bodies) {
    former.push_back({body.place, body.turn});
    body.speed.y -= m_Gravity * seconds;
    body.place += body.speed * seconds;
    body.rotate(body.spin * seconds);
    body.isOnGround = false;
  }
  for (Body& body : m_Bodies) hold(body);
  for (Body& body : m_Bodies) lift(body);
  for (size_t i = 0; i < m_Bodies.size(); i++) {
    Body& body = m_Bodies[i];
    float friction = body.isOnGround ? GROUND_FRICTION : 0;
    Quaternion turned = body.turn * former[i].turn.inverse();
    body.speed = (body.place - former[i].place) / seconds * std::exp(-(m_Damping + friction) * seconds);
    body.spin = Vector3{turned.x, turned.y, turned.z} * (std::copysign(2.f, turned.w) / seconds) *
                std::exp(-(m_SpinDamping + friction) * seconds);
  }
}

// Keeps the body at its parent, and the joint between them from bending too far.
void Ragdoll::hold(Body& body) {
  if (body.parent < 0) return;
  Body& parent = m_Bodies[size_t(body.parent)];
  Quaternion bend = body.turn * parent.turn.inverse();
  if (float tooFar = angleBetween(body.turn, parent.turn) - FURTHEST_BEND; tooFar > 0) {
    Vector3 back = normalized(Vector3{bend.x, bend.y, bend.z}) * toRadians(std::copysign(tooFar, bend.w));
    float share = body.readiness / (body.readiness + parent.readiness);
    body.rotate(-back * share);
    parent.rotate(back * (1 - share));
  }
  Vector3 from = body.turn * body.toJoint, fromParent = parent.turn * body.onParent;
  Vector3 gap = parent.place + fromParent - body.place - from, way = normalized(gap);
  Vector3 amount = gap / (body.givesWay(from, way) + parent.givesWay(fromParent, way));
  body.push(from, amount);
  parent.push(fromParent, -amount);
}

// Lifts a body that has sunk into the ground. Bodies are round at the bottom, so that a figure tips over instead of
// sitting.
void Ragdoll::lift(Body& body) {
  Vector3 down = body.half * (body.turn.inverse() * -Vector3::up());
  Vector3 from = body.turn * (body.half * normalized(down));
  float depth = object().position().y - body.place.y - from.y;
  if (depth <= 0) return;
  body.push(from, Vector3::up() * (depth / body.givesWay(from, Vector3::up())));
  body.isOnGround = true;
}

void Ragdoll::show() {
  for (Body& body : m_Bodies) {
    if (!body.joint) continue;
    body.joint->setRotation(body.turn);
    if (body.parent < 0) body.joint->setPosition(body.place + body.turn * body.toJoint);
  }
}

}  // namespace engine
