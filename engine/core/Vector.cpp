/*
 * The longer calculations with directions, turns and matrices. Rotating, placing and comparing
 * count on quaternions of length 1. Lengths near 0 and flat matrices are handled apart, as
 * dividing by them would give infinity or NaN. turnToward() builds on angleBetween() and mix(),
 * and looking() on fromAxes().
 */
#include "engine/core/Vector.h"

#include <algorithm>

namespace engine {
namespace {
// fmod() keeps the sign, so -450 becomes -90 and then 270.
float wrapped(float degrees) {
  degrees = std::fmod(degrees, 360.0f);
  return degrees < 0 ? degrees + 360 : degrees;
}

Quaternion fromAxes(Vector3 x, Vector3 y, Vector3 z) {
  float trace = x.x + y.y + z.z;
  if (trace > 0) {
    float s = std::sqrt(trace + 1) * 2;
    return {(y.z - z.y) / s, (z.x - x.z) / s, (x.y - y.x) / s, s / 4};
  }
  if (x.x > y.y && x.x > z.z) {
    float s = std::sqrt(1 + x.x - y.y - z.z) * 2;
    return {s / 4, (y.x + x.y) / s, (z.x + x.z) / s, (y.z - z.y) / s};
  }
  if (y.y > z.z) {
    float s = std::sqrt(1 + y.y - x.x - z.z) * 2;
    return {(y.x + x.y) / s, s / 4, (z.y + y.z) / s, (z.x - x.z) / s};
  }
  float s = std::sqrt(1 + z.z - x.x - y.y) * 2;
  return {(z.x + x.z) / s, (z.y + y.z) / s, s / 4, (x.y - y.x) / s};
}
}  // namespace

Vector2 normalized(Vector2 v) {
  float length = v.length();
  // Callers can compare the result with a zero vector to learn that there was no direction.
  return length > 1e-5f ? v / length : Vector2{};
}

Vector3 normalized(Vector3 v) {
  float length = v.length();
  return length > 1e-5f ? v / length : Vector3{};
}

Quaternion Quaternion::about(Vector3 axis, float degrees) {
  // A quaternion holds half the angle: 90 degrees about y give y = w = 0.707.
  axis = normalized(axis) * std::sin(toRadians(degrees) / 2);
  return {axis.x, axis.y, axis.z, std::cos(toRadians(degrees) / 2)};
}

Quaternion Quaternion::degrees(Vector3 angles) {
  Vector3 half = angles * toRadians(0.5f);
  float sx = std::sin(half.x), sy = std::sin(half.y), sz = std::sin(half.z);
  float cx = std::cos(half.x), cy = std::cos(half.y), cz = std::cos(half.z);
  return {cy * sx * cz + sy * cx * sz, sy * cx * cz - cy * sx * sz, cy * cx * sz - sy * sx * cz,
          cy * cx * cz + sy * sx * sz};
}

Quaternion Quaternion::looking(Vector3 forward, Vector3 up) {
  Vector3 z = normalized(forward);
  if (z == Vector3{}) return {};
  Vector3 x = normalized(cross(up, z));
  // If up is parallel to forward, their cross product is zero. The replacement is chosen by the
  // steepness of z, so that it isn't parallel, too.
  if (x == Vector3{}) x = normalized(cross(std::abs(z.y) > 0.9f ? Vector3::forward() : Vector3::up(), z));
  return fromAxes(x, cross(z, x), z);
}

Quaternion Quaternion::operator*(Quaternion b) const {
  return {w * b.x + x * b.w + y * b.z - z * b.y, w * b.y + y * b.w + z * b.x - x * b.z,
          w * b.z + z * b.w + x * b.y - y * b.x, w * b.w - x * b.x - y * b.y - z * b.z};
}

Vector3 Quaternion::operator*(Vector3 v) const {
  Vector3 axis{x, y, z}, twice = cross(axis, v) * 2;
  // Equals q * v * inverse for a quaternion of length 1, with fewer multiplications.
  return v + twice * w + cross(axis, twice);
}

Vector3 Quaternion::degrees() const {
  Vector3 forward = *this * Vector3::forward(), right = *this * Vector3::right(), up = *this * Vector3::up();
  // Rounding can take the sine slightly beyond 1, where asin() would give NaN.
  float pitch = toDegrees(std::asin(std::clamp(-forward.y, -1.0f, 1.0f)));
  if (std::abs(forward.y) > 0.99999f)  // looking straight up or down, turning and rolling are the same
    return {wrapped(pitch), wrapped(toDegrees(std::atan2(-right.z, right.x))), 0};
  return {wrapped(pitch), wrapped(toDegrees(std::atan2(forward.x, forward.z))),
          wrapped(toDegrees(std::atan2(right.y, up.y)))};
}

float angleBetween(Quaternion a, Quaternion b) {
  // q and -q are the same turn, hence abs(). Angles below about 0.16 degrees count as 0, which
  // also keeps a rounded d above 1 from acos().
  float d = std::abs(a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w);
  return d > 0.999999f ? 0 : toDegrees(2 * std::acos(d));
}

Quaternion mix(Quaternion a, Quaternion b, float t) {
  t = clamp01(t);
  float d = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
  // Of the two quaternions for the same turn, takes the one nearer to a; the other would lead the
  // long way round.
  if (d < 0) {
    b = {-b.x, -b.y, -b.z, -b.w};
    d = -d;
  }
  float u = 1 - t, v = t;
  // Turns less than about 3.6 degrees apart are mixed linearly, since sin(angle) nears 0 there.
  // The division by the length below makes up for the shortening.
  if (d < 0.9995f) {
    float angle = std::acos(d);
    u = std::sin(u * angle) / std::sin(angle);
    v = std::sin(v * angle) / std::sin(angle);
  }
  Quaternion q{a.x * u + b.x * v, a.y * u + b.y * v, a.z * u + b.z * v, a.w * u + b.w * v};
  float length = std::sqrt(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w);
  return {q.x / length, q.y / length, q.z / length, q.w / length};
}

Quaternion turnToward(Quaternion from, Quaternion to, float degrees) {
  float angle = angleBetween(from, to);
  // Equal turns end here when degrees is 0 or more, before the division by angle. With 90 degrees
  // to go and 30 allowed, t is 1/3.
  return angle <= degrees ? to : mix(from, to, degrees / angle);
}

Matrix Matrix::place(Vector3 position, Quaternion q, Vector3 scale) {
  float x = q.x * 2, y = q.y * 2, z = q.z * 2;
  float xx = x * q.x, yy = y * q.y, zz = z * q.z, xy = x * q.y, xz = x * q.z, yz = y * q.z;
  float wx = x * q.w, wy = y * q.w, wz = z * q.w;
  // The columns are the turned axes, each times its scale, so a point is scaled first, then
  // turned, then moved.
  return {Vector3{1 - yy - zz, xy + wz, xz - wy} * scale.x, Vector3{xy - wz, 1 - xx - zz, yz + wx} * scale.y,
          Vector3{xz + wy, yz - wx, 1 - xx - yy} * scale.z, position};
}

Matrix Matrix::inverse() const {
  Vector3 yz = cross(y, z), zx = cross(z, x), xy = cross(x, y);
  float volume = dot(x, yz);
  // The cross products divided by the volume are the rows of the inverse. The volume is 0 if the
  // axes lie in one plane.
  if (volume != 0) {
    float s = 1 / volume;
    Matrix result{{yz.x * s, zx.x * s, xy.x * s}, {yz.y * s, zx.y * s, xy.y * s}, {yz.z * s, zx.z * s, xy.z * s}, {}};
    // Needs the columns set above: the inverse has to take the old origin to 0.
    result.origin = -result.direction(origin);
    return result;
  }
  // For axes at right angles, v / v² undoes the scale: an axis of length 2 gives a row of length
  // 0.5. An axis of length 0 gives a row of zeros.
  auto row = [](Vector3 v) { return v.squaredLength() > 0 ? v / v.squaredLength() : Vector3{}; };
  Vector3 a = row(x), b = row(y), c = row(z);
  Matrix result{{a.x, b.x, c.x}, {a.y, b.y, c.y}, {a.z, b.z, c.z}, {}};
  result.origin = -result.direction(origin);
  return result;
}

}  // namespace engine
