#pragma once
// Where things are: a place on the ground plane, and apart from it a height.

#include "lockstep/state/Record.h"

struct Transform2D {
  Vec2 Position;
  Fixed Rotation;  // radians, counter-clockwise from up
  FIELDS(Position, Rotation)

  Vec2 Up() const { return rotate(Vec2::up(), Rotation); }  // where it faces
  Vec2 Right() const { return rotate(Vec2::right(), Rotation); }
};

struct TransformVertical {
  Fixed Position;  // of its feet
  Fixed Height;    // its size
  FIELDS(Position, Height)

  Fixed Middle() const { return Position + Height / 2; }
  Fixed Top() const { return Position + Height; }
};
