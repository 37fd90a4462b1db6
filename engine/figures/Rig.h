#pragma once
// Objects that clips move, with their places at rest.

#include <map>

#include "engine/core/Object.h"
#include "engine/figures/Clip.h"

namespace engine {

class Rig {
 public:
  void take(Object& root);  // finds all objects below it
  bool isEmpty() const { return m_Joints.empty(); }

  void rest();                                       // begins a new pose with all objects at rest
  void pose(const Clip& clip, float time);           // sets places, turns and sizes; later clips overwrite earlier ones
  void turn(std::string_view joint, float degrees);  // about y, in addition to the clips
  void keepPose();                                   // keeps the pose that is shown now: show() begins from it
  void show(float share);                            // 1: the new pose; 0: the kept one; between: a mix of both

 private:
  struct Pose {
    Vector3 at;
    Quaternion turn;
    Vector3 size{1, 1, 1};
  };
  struct Joint {
    Ref<Object> object;
    Pose rest, now, kept, shown;
    bool isMoved = false;  // by any clip or turn so far
  };
  const std::vector<int>& placesOf(const Clip& clip);
  std::vector<Joint> m_Joints;
  std::map<std::string, int, std::less<>> m_Names;
  std::map<const Clip*, std::vector<int>> m_Places;  // indices in m_Joints of what a clip moves; -1: not there
};

}  // namespace engine
