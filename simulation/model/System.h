#pragma once

class Frame;

// One rule of the match. Systems keep nothing between frames: what they know lies in the frame. They are called in the
// order of SystemSetup::CreateSystems, and hear of each other through the signals whose interfaces they implement.
class System {
 public:
  virtual ~System() = default;

  virtual void OnInit(Frame&) {}     // once, before the first frame
  virtual void OnEnabled(Frame&) {}  // after the OnInit of all systems, and whenever it is switched on again
  virtual void OnDisabled(Frame&) {}
  virtual void Update(Frame&) {}
};
