/*
 * Plain values that are calculated component by component. The compound operators of Vec2 do the
 * work, and the binary ones call them on a copy of their left operand. What is constexpr here is
 * made of Fixed sums and products; lengths, rotations and angles need roots or trigonometry and
 * are ordinary functions. Vec3 carries a height as well, and ground() leads from it to the Vec2
 * that the plane's functions take.
 */
#pragma once
// Vectors of the ground plane: x to the right, y up on the map. Angles are radians, counter-clockwise from up.

#include "lockstep/numbers/Fixed.h"

struct Vec2 {
  Fixed x, y;

  friend constexpr bool operator==(Vec2 a, Vec2 b) = default;
  constexpr Vec2 operator-() const { return {-x, -y}; }
  constexpr Vec2& operator+=(Vec2 b) {
    x += b.x;
    y += b.y;
    return *this;
  }
  constexpr Vec2& operator-=(Vec2 b) {
    x -= b.x;
    y -= b.y;
    return *this;
  }
  constexpr Vec2& operator*=(Fixed s) {
    x *= s;
    y *= s;
    return *this;
  }
  constexpr Vec2& operator/=(Fixed s) {
    x /= s;
    y /= s;
    return *this;
  }
  friend constexpr Vec2 operator+(Vec2 a, Vec2 b) { return a += b; }
  friend constexpr Vec2 operator-(Vec2 a, Vec2 b) { return a -= b; }
  friend constexpr Vec2 operator*(Vec2 a, Fixed s) { return a *= s; }
  friend constexpr Vec2 operator*(Fixed s, Vec2 a) { return a *= s; }
  friend constexpr Vec2 operator/(Vec2 a, Fixed s) { return a /= s; }

  static constexpr Vec2 up() { return {0, 1}; }
  static constexpr Vec2 right() { return {1, 0}; }

  // Both products are rounded to Fixed, so a very short vector may give 0 here while length()
  // still gives more.
  constexpr Fixed sqrLength() const { return x * x + y * y; }
  Fixed length() const;
  Vec2 normalized() const;  // the zero vector stays zero
};

struct Vec3 {
  Fixed x, y, z;  // y is the height, z the map's y

  friend constexpr bool operator==(Vec3 a, Vec3 b) = default;
  constexpr Vec3& operator+=(Vec3 b) {
    x += b.x;
    y += b.y;
    z += b.z;
    return *this;
  }
  friend constexpr Vec3 operator+(Vec3 a, Vec3 b) { return a += b; }
  friend constexpr Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
  friend constexpr Vec3 operator*(Vec3 a, Fixed s) { return {a.x * s, a.y * s, a.z * s}; }
  // Leaves out the height: {3, 10, 5} stands at {3, 5} on the map.
  constexpr Vec2 ground() const { return {x, z}; }
};

constexpr Fixed dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }
// Positive when b lies counter-clockwise from a: cross(right(), up()) is 1 * 1 - 0 * 0 = 1.
// Swapping the two changes the sign.
constexpr Fixed cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }
constexpr Fixed sqrDistance(Vec2 a, Vec2 b) { return (a - b).sqrLength(); }
Fixed distance(Vec2 a, Vec2 b);
Vec2 rotate(Vec2 v, Fixed radians);
Fixed signedAngle(Vec2 from, Vec2 to);  // counter-clockwise positive; 0 when either is zero
// Returns `to` itself once the way left is no longer than the step, so repeated calls arrive
// exactly and don't swing around the goal. With a step of 0 or more, this also avoids a division
// by zero when both points are the same.
Vec2 moveTowards(Vec2 from, Vec2 to, Fixed step);
Vec2 lerp(Vec2 from, Vec2 to, Fixed t);
