#pragma once
// A movement of named objects: the joints of a figure, or parts of a window. *.clips files describe them:
//
//   Run 0.6 loops calls=[Step@0 Step@0.3]    a clip, its length in seconds; calls: names reported at these seconds
//     Hips  at=[0.05 0 0.05 0]               heights above its place at rest, at equal distances of time
//     Leg   turn=[-40 10 40 -20] alternates  about x; LegL does the same as LegR half a clip later
//     Arm   turn=[0,0,10 0,0,20] both        about x, y and z; ArmL does the same in a mirror
//     Chest size=[1 1.1,0.9,1.1 1]
//     Wheel turn=360 spins                   turns evenly, by 360 degrees each time the clip plays
//
// A clip that loops returns to its first values; any other ends with its last ones.

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Vector.h"

namespace engine {

class Clip {
 public:
  struct Track {
    enum class Kind { At, Turn, Size };
    std::string object;
    Kind kind;
    std::vector<Vector3> keys;
    bool spins = false;  // turns evenly, by keys[0] each time the clip plays
  };
  struct Call {
    float time;
    std::string name;
  };

  // Never null: for a missing clip, which is logged once, it returns one that moves nothing.
  static std::shared_ptr<const Clip> get(std::string_view name);

  Vector3 valueAt(const Track& track, float time) const;

  float length = 1;
  bool loops = false;
  std::vector<Track> tracks;
  std::vector<Call> calls;  // in the order of time
};

}  // namespace engine
