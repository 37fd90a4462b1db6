/*
 * Computes bounds, intersections and sizes, and describes the object tree as text. The functions
 * keep no state between calls. Bounds are in world space and are built by growing a box point by
 * point; the tree functions call themselves for parents or children.
 */
#include "framework/kit/tools/Geometry.h"

#include "engine/core/ClassName.h"
#include "engine/core/Rect.h"
#include "engine/world/Mesh.h"
#include "engine/world/Model.h"

namespace Corvane::Core {

float VectorEx::AnglePlanar(Vector3 from, Vector3 to) {
  Vector2 a = XZ(from), b = XZ(to);
  float lengths = std::sqrt(a.squaredLength() * b.squaredLength());
  // Vectors without a horizontal part have no angle, so they give 0 instead of a division by zero.
  // Rounding can push the cosine just past 1, where acos would return NaN, hence the clamp.
  return lengths < 1e-15f ? 0 : engine::toDegrees(std::acos(std::clamp(engine::dot(a, b) / lengths, -1.0f, 1.0f)));
}

void Bounds::encapsulate(const Bounds& other) {
  low = {std::min(low.x, other.low.x), std::min(low.y, other.low.y), std::min(low.z, other.low.z)};
  high = {std::max(high.x, other.high.x), std::max(high.y, other.high.y), std::max(high.z, other.high.z)};
}

namespace {
const engine::Mesh* meshOf(const engine::Object& object) {
  auto* model = object.get<engine::Model>();
  return model ? model->mesh() : nullptr;
}
}  // namespace

Bounds GeometryHelpers::GetRenderBounds(const engine::Object& object) {
  const engine::Mesh* mesh = meshOf(object);
  if (!mesh) return {};
  // Starts from a real corner, since an empty box at zero would draw the world's origin into the
  // result. All eight corners are needed because a turned object can have its extremes at any of
  // them.
  Vector3 first = object.world().point(mesh->low());
  Bounds bounds{first, first};
  for (float x : {mesh->low().x, mesh->high().x})
    for (float y : {mesh->low().y, mesh->high().y})
      for (float z : {mesh->low().z, mesh->high().z}) {
        Vector3 corner = object.world().point({x, y, z});
        bounds.encapsulate({corner, corner});
      }
  return bounds;
}

Bounds GeometryHelpers::GetBounds(const engine::Object& object) {
  if (Bounds own = GetRenderBounds(object); own.high.x != own.low.x) return own;
  // The object's own position is part of the result, even if all meshes lie elsewhere. On each
  // branch the descent stops at the first child with a mesh.
  Bounds bounds{object.position(), object.position()};
  for (auto& child : object.children())
    bounds.encapsulate(meshOf(*child) ? GetRenderBounds(*child) : GetBounds(*child));
  return bounds;
}

std::vector<Vector3> GeometryHelpers::LineCircleIntersection(Vector3 center, float radius, Vector3 start, Vector3 end) {
  Vector3 d = end - start, f = start - center;
  // Solves a*t*t + b*t + c = 0 for the points start + d * t. From x = -2 toward -1, with radius 1
  // about zero, a = 1, b = -4 and c = 3 give t = 1 and 3, so x = -1 and 1, the nearer first. A
  // negative t lies behind the start; t may exceed 1, as `end` gives only the direction.
  float a = dot(d, d), b = 2 * dot(f, d), c = dot(f, f) - radius * radius;
  float discriminant = b * b - 4 * a * c;
  std::vector<Vector3> points;
  if (discriminant < 0 || a == 0) return points;
  for (float sign : {-1.0f, 1.0f})
    if (float t = (-b + sign * std::sqrt(discriminant)) / (2 * a); t >= 0) points.push_back(start + d * t);
  return points;
}

bool GeometryHelpers::LineLineIntersection(Vector3& intersection, Vector3 linePoint1, Vector3 lineVec1,
                                           Vector3 linePoint2, Vector3 lineVec2) {
  // k is perpendicular to both lines: it vanishes if they are parallel, and w has no part along it
  // if they share a plane. The directions aren't normalized, so their lengths affect both limits.
  Vector3 w = linePoint2 - linePoint1, k = cross(lineVec1, lineVec2), m = cross(w, lineVec2);
  bool isCoplanar = std::abs(dot(w, k)) < 1e-4f, isParallel = k.squaredLength() <= 1e-4f;
  intersection = isCoplanar && !isParallel ? linePoint1 + lineVec1 * (dot(m, k) / k.squaredLength()) : Vector3();
  return isCoplanar && !isParallel;
}

bool GeometryHelpers::ClosestPointsOnTwoLines(Vector3& closestPointLine1, Vector3& closestPointLine2,
                                              Vector3 linePoint1, Vector3 lineVec1, Vector3 linePoint2,
                                              Vector3 lineVec2) {
  closestPointLine1 = closestPointLine2 = {};
  // d is the squared length of the directions' cross product, so it is 0 for parallel lines; both
  // points are then left at zero.
  float a = dot(lineVec1, lineVec1), b = dot(lineVec1, lineVec2), e = dot(lineVec2, lineVec2), d = a * e - b * b;
  if (d == 0) return false;
  Vector3 r = linePoint1 - linePoint2;
  float c = dot(lineVec1, r), f = dot(lineVec2, r);
  closestPointLine1 = linePoint1 + lineVec1 * ((b * f - c * e) / d);
  closestPointLine2 = linePoint2 + lineVec2 * ((a * f - c * b) / d);
  return true;
}

Vector2 RectTransformEx::SizeDeltaToMatch(const engine::Rect& rect, float x, float y) {
  // The smaller ratio keeps both sides within the limits: 200 by 100 into 100 by 100 gives 100 by
  // 50.
  return rect.size() * std::min(x / rect.size().x, y / rect.size().y);
}

Vector2 RectTransformEx::SizeDeltaToRestrict(const engine::Rect& rect, float maxX, float maxY) {
  return rect.size() * std::min({1.0f, maxX / rect.size().x, maxY / rect.size().y});
}

std::string TransformEx::GetPathInScene(const engine::Object& object) {
  return (object.parent() ? GetPathInScene(*object.parent()) + "/" : "") + object.name();
}

std::string TransformEx::PrinObjectHiearchy(const engine::Object& object, int spaces) {
  std::string text = std::string(size_t(spaces) * 2, ' ') + "- " + object.name() + ": ", comma;
  for (auto& component : object.components()) {
    // Through a reference, typeid tells the component's actual class rather than
    // engine::Component.
    const engine::Component& one = *component;
    text += std::exchange(comma, ", ") + engine::shortName(engine::className(typeid(one)));
  }
  text += ".\n";
  for (auto& child : object.children()) text += PrinObjectHiearchy(*child, spaces + 1);
  return text;
}

}  // namespace Corvane::Core
