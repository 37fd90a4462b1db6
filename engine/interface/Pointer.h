#pragma once
// Fingers on the interface. What a finger touches is the topmost graphic that stops it; its press goes to the nearest
// object at or above that with a PressTarget, its drag to the nearest with a DragTarget. So a button can lie in a list:
// when the list begins to scroll, the button is let go.
//
// The order of events: press, begin drag, drag, release, click, end drag.

#include <map>

#include "engine/core/Object.h"

namespace engine {

struct Finger {
  int number;
  Vector2 position, start, step;  // in pixels of the window; the step is since the last frame
  double pressedAt;               // in real time, later by the pauses since
  bool isDragging = false;
};

struct PressTarget {
  virtual ~PressTarget() = default;
  virtual void onPress(const Finger&) {}
  virtual void onRelease(const Finger&) {}
  virtual void onClick(const Finger&) {}  // pressed and released on the same object
};

struct DragTarget {
  virtual ~DragTarget() = default;
  virtual bool isStoppedByPress() { return false; }             // then the finger presses nothing else
  virtual bool wantsDrag(const Finger&) const { return true; }  // else the next one above is asked
  virtual bool onWheel(Vector2) { return false; }               // the way in pixels; false: the next one above is asked
  virtual void onBeginDrag(const Finger&) {}
  virtual void onDrag(const Finger&) {}
  virtual void onEndDrag(const Finger&) {}
};

class Pointer : public Component {
 public:
  static void listen();  // canvases call it

  static Object* selected();  // what was pressed last
  static void select(Object* object);

  void onCreated() override;

 private:
  struct Held {
    Finger finger;
    Ref<Object> touched;
    Ref<PressTarget> press;
    Ref<DragTarget> drag;
    bool isWaiting = false;  // another finger drags the same: two would move it twice as far
  };
  void follow();
  bool isTapForLast(const Held& held) const;  // which lies below something else now
  void begin(Held& held);
  void move(Held& held);
  Held* another(const Held& held);  // on the same DragTarget
  void end(Held& held, bool isCanceled);
  std::map<int, Held> m_Held;
  Held m_Last;                                        // that pressed something
  double m_Seen = 0, m_LastPress = 0, m_LastTap = 0;  // seconds of pictures
  Ref<Object> m_Selected;
};

}  // namespace engine
