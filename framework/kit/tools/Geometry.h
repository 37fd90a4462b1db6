#pragma once
// Distances, lines and sizes. "Planar" means in the horizontal x-z plane.

#include "engine/core/Vector.h"

namespace engine {
class Object;
class Rect;
}  // namespace engine

namespace Corvane::Core {

using engine::Vector2;
using engine::Vector3;

struct VectorEx {
  // For vectors of any size that have these components; their other components stay.
  template <class V> static constexpr V AddX(V v, float by) { return v.x += by, v; }
  template <class V> static constexpr V AddY(V v, float by) { return v.y += by, v; }
  template <class V> static constexpr V AddZ(V v, float by) { return v.z += by, v; }
  template <class V> static constexpr V AddW(V v, float by) { return v.w += by, v; }
  template <class V> static constexpr V ReplaceX(V v, float x) { return v.x = x, v; }
  template <class V> static constexpr V ReplaceY(V v, float y) { return v.y = y, v; }
  template <class V> static constexpr V ReplaceZ(V v, float z) { return v.z = z, v; }
  template <class V> static constexpr V ReplaceW(V v, float w) { return v.w = w, v; }
  template <class V> static constexpr V ReplaceXY(V v, float x, float y) { return v.x = x, v.y = y, v; }
  template <class V> static constexpr V ReplaceYZ(V v, float y, float z) { return v.y = y, v.z = z, v; }
  template <class V> static constexpr V ReplaceXZ(V v, float x, float z) { return v.x = x, v.z = z, v; }
  template <class V> static constexpr V ReplaceYW(V v, float y, float w) { return v.y = y, v.w = w, v; }
  template <class V> static constexpr V MultiplyXY(V v, float by) { return v.x *= by, v.y *= by, v; }

  static constexpr Vector3 ToXOY(Vector2 v) { return {v.x, 0, v.y}; }
  static constexpr Vector3 X0Z(Vector3 v) { return {v.x, 0, v.z}; }
  static constexpr Vector2 XY(Vector3 v) { return v.xy(); }
  static constexpr Vector2 XZ(Vector3 v) { return {v.x, v.z}; }
  static constexpr float DistSquared(Vector3 a, Vector3 b) { return (a - b).squaredLength(); }
  static constexpr float PlanarDistanceSqr(Vector3 a, Vector3 b) { return XZ(a - b).squaredLength(); }
  static float PlanarDistance(Vector3 a, Vector3 b) { return XZ(a - b).length(); }
  static float AnglePlanar(Vector3 from, Vector3 to);  // 0 to 180 degrees
  // A vector of length zero stays as it is.
  template <class Vector> static Vector ClampMagnitude(Vector v, float minLength, float maxLength) {
    float squared = v.squaredLength();
    if (squared > maxLength * maxLength) return engine::normalized(v) * maxLength;
    return squared < minLength * minLength ? engine::normalized(v) * minLength : v;
  }
};

struct Bounds {
  Vector3 low, high;
  void encapsulate(const Bounds& other);
};

struct GeometryHelpers {
  static Bounds GetRenderBounds(const engine::Object& object);  // of its own mesh; without a mesh: empty, at 0,0,0
  static Bounds GetBounds(const engine::Object& object);  // of its own mesh; without a mesh: of all objects below it
  // Where the ray from start through end meets the sphere: two points, or one if the ray starts inside, or none.
  static std::vector<Vector3> LineCircleIntersection(Vector3 center, float radius, Vector3 start, Vector3 end);
  // Lines are given by a point and a direction. False: they are parallel, or don't meet.
  static bool LineLineIntersection(Vector3& intersection, Vector3 linePoint1, Vector3 lineVec1, Vector3 linePoint2,
                                   Vector3 lineVec2);
  static bool ClosestPointsOnTwoLines(Vector3& closestPointLine1, Vector3& closestPointLine2, Vector3 linePoint1,
                                      Vector3 lineVec1, Vector3 linePoint2, Vector3 lineVec2);
};

struct RectTransformEx {
  // The largest size with the rectangle's proportions that fits into x by y.
  static Vector2 SizeDeltaToMatch(const engine::Rect& rect, float x, float y);
  static Vector2 SizeDeltaToRestrict(const engine::Rect& rect, float maxX, float maxY);  // the same, but never enlarged
};

struct TransformEx {
  static std::string GetPathInScene(const engine::Object& object);  // "Menu/Shop/Title"
  // Lists the object and all below it, each on a line with its components. `spaces`: how deep the list is indented.
  static std::string PrinObjectHiearchy(const engine::Object& object, int spaces = 0);
};

}  // namespace Corvane::Core
