#pragma once
// Places, directions, turns and colours of the engine, in floating point (the match has its own, fixed-point ones).
// Left-handed: x right, y up, z forward. Angles are degrees; a positive turn about y takes +z toward +x.

#include <cmath>

namespace engine {

struct Vector2 {
  float x = 0, y = 0;

  constexpr Vector2 operator+(Vector2 b) const { return {x + b.x, y + b.y}; }
  constexpr Vector2 operator-(Vector2 b) const { return {x - b.x, y - b.y}; }
  constexpr Vector2 operator*(Vector2 b) const { return {x * b.x, y * b.y}; }
  constexpr Vector2 operator*(float s) const { return {x * s, y * s}; }
  constexpr Vector2 operator/(float s) const { return {x / s, y / s}; }
  constexpr Vector2 operator-() const { return {-x, -y}; }
  constexpr Vector2& operator+=(Vector2 b) { return *this = *this + b; }
  constexpr Vector2& operator-=(Vector2 b) { return *this = *this - b; }
  constexpr Vector2& operator*=(float s) { return *this = *this * s; }
  constexpr float squaredLength() const { return x * x + y * y; }
  float length() const { return std::sqrt(squaredLength()); }
};

struct Vector3 {
  float x = 0, y = 0, z = 0;

  constexpr Vector3() = default;
  constexpr Vector3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
  constexpr Vector3(Vector2 v, float z = 0) : x(v.x), y(v.y), z(z) {}
  constexpr Vector2 xy() const { return {x, y}; }
  constexpr Vector3 operator+(Vector3 b) const { return {x + b.x, y + b.y, z + b.z}; }
  constexpr Vector3 operator-(Vector3 b) const { return {x - b.x, y - b.y, z - b.z}; }
  constexpr Vector3 operator*(Vector3 b) const { return {x * b.x, y * b.y, z * b.z}; }
  constexpr Vector3 operator*(float s) const { return {x * s, y * s, z * s}; }
  constexpr Vector3 operator/(float s) const { return {x / s, y / s, z / s}; }
  constexpr Vector3 operator-() const { return {-x, -y, -z}; }
  constexpr Vector3& operator+=(Vector3 b) { return *this = *this + b; }
  constexpr Vector3& operator-=(Vector3 b) { return *this = *this - b; }
  constexpr Vector3& operator*=(float s) { return *this = *this * s; }
  constexpr float squaredLength() const { return x * x + y * y + z * z; }
  float length() const { return std::sqrt(squaredLength()); }

  static constexpr Vector3 one() { return {1, 1, 1}; }
  static constexpr Vector3 right() { return {1, 0, 0}; }
  static constexpr Vector3 up() { return {0, 1, 0}; }
  static constexpr Vector3 forward() { return {0, 0, 1}; }
};

struct Color {
  float r = 1, g = 1, b = 1, a = 1;

  constexpr Color withAlpha(float alpha) const { return {r, g, b, alpha}; }
  constexpr Color operator*(Color o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
};

// Equal means closer than 1e-5, so that a value survives being computed in another way.
constexpr bool operator==(Vector2 a, Vector2 b) { return (a - b).squaredLength() < 1e-10f; }
constexpr bool operator==(Vector3 a, Vector3 b) { return (a - b).squaredLength() < 1e-10f; }
constexpr bool operator==(Color a, Color b) {
  float r = a.r - b.r, g = a.g - b.g, blue = a.b - b.b, alpha = a.a - b.a;
  return r * r + g * g + blue * blue + alpha * alpha < 1e-10f;
}

constexpr float dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }
constexpr float dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vector3 cross(Vector3 a, Vector3 b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
Vector2 normalized(Vector2 v);  // zero for a length below 1e-5
Vector3 normalized(Vector3 v);

// Keep toDegrees() exactly as it is: a match gets the direction of the player's thumb from it, and would go differently
// if only the last digit of the result changed.
constexpr float toDegrees(float radians) { return radians * 57.29578f; }
constexpr float toRadians(float degrees) { return degrees * (1 / 57.29578f); }

constexpr float clamp01(float t) { return t > 0 ? t < 1 ? t : 1 : 0; }  // NaN, such as 0 / 0, gives 0
constexpr float mix(float a, float b, float t) { return a + (b - a) * t; }
constexpr Vector2 mix(Vector2 a, Vector2 b, float t) { return a + (b - a) * t; }
constexpr Vector3 mix(Vector3 a, Vector3 b, float t) { return a + (b - a) * t; }
constexpr Color mix(Color a, Color b, float t) {
  return {mix(a.r, b.r, t), mix(a.g, b.g, t), mix(a.b, b.b, t), mix(a.a, b.a, t)};
}

struct Quaternion {
  float x = 0, y = 0, z = 0, w = 1;

  static Quaternion degrees(Vector3 angles);  // about z first, then x, then y
  static Quaternion about(Vector3 axis, float degrees);
  static Quaternion looking(Vector3 forward, Vector3 up = Vector3::up());

  Quaternion operator*(Quaternion b) const;  // turns by b first, then by this
  Vector3 operator*(Vector3 v) const;
  constexpr Quaternion inverse() const { return {-x, -y, -z, w}; }
  Vector3 degrees() const;  // each 0 to 360
};
float angleBetween(Quaternion a, Quaternion b);                        // degrees
Quaternion mix(Quaternion a, Quaternion b, float t);                   // along the shortest arc; t is clamped to 0..1
Quaternion turnToward(Quaternion from, Quaternion to, float degrees);  // by at most `degrees`

// An affine map: three columns and an origin.
struct Matrix {
  Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, origin;

  static Matrix place(Vector3 position, Quaternion rotation, Vector3 scale);
  constexpr Vector3 direction(Vector3 v) const { return x * v.x + y * v.y + z * v.z; }
  constexpr Vector3 point(Vector3 p) const { return direction(p) + origin; }
  constexpr Matrix operator*(const Matrix& b) const {
    return {direction(b.x), direction(b.y), direction(b.z), point(b.origin)};
  }
  Matrix inverse() const;  // an axis scaled to 0 can't be undone: along it, the result gives 0 for every point
};

}  // namespace engine
