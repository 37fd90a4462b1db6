#pragma once
// Flat things in the world: sparks, smoke, rings on the ground, trails and lines. They consist of four-sided pieces,
// and one shader draws the shapes inside of all pieces, so that a frame's effects take few draw calls.

#include <cstdint>
#include <vector>

#include "engine/core/Vector.h"
#include "tools/names/Enum.h"

namespace engine {

struct Projection;

// Soft fades out from the middle and Beam from its middle line, Puff is a cloud, Streak is bright at its head, Slash is
// a thin blade. Sector is a slice of a disc that opens towards the upper side of the piece, and Foot is a shoe's print
// with the toes at that side.
ENUM(Flat, uint8_t, Soft, Disc, Ring, Square, Star, Plus, Puff, Streak, Flame, Arrow, Stripes, Bolt, Slash, Beam,
     Sector, Foot)

struct FlatLook {
  Flat shape = Flat::Soft;
  float edge = 0.2f;  // the width of a ring's line or a disc's border, in parts of the radius
  float amount = 1;   // the part of a turn that is shown, clockwise from the top
  float glow = 0;     // 1: it adds light to what lies behind it
};

class Flats {
 public:
  struct Vertex {
    Vector3 position;
    Vector2 local;  // place inside the piece, from -1 to 1
    uint32_t color;
    uint8_t shape, edge, amount, glow;
  };

  void clear();
  // Pieces that follow are drawn after all pieces with a greater depth. Those on the ground come first of all.
  void begin(float depth, bool isOnGround = false);
  // Corners go around, from the lower left one; colours are those of the lower and the upper side.
  void add(const Vector3 (&corners)[4], Color low, Color high, const FlatLook& look);
  void add(Vector3 middle, Vector3 right, Vector3 up, Color color, const FlatLook& look);
  size_t count() const { return m_Vertices.size() / 4; }

  void arrange();                                            // sorts the pieces by depth
  void show(const Projection& projection, bool isOnGround);  // the pieces on the ground, or all others

 private:
  void addAlongLine(Vector3 middle, Vector3 right, Vector3 up, Color color, const FlatLook& ring);
  struct Batch {
    float depth;
    size_t first;
    bool isOnGround;
  };
  std::vector<Vertex> m_Vertices, m_Arranged[2];  // m_Arranged[1]: on the ground
  std::vector<Batch> m_Batches;
};

}  // namespace engine
