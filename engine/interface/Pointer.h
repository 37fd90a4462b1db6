#pragma once
// Fingers on the interface. A finger touches the topmost graphic that stops it. From there upwards in the tree, the
// first object with a PressTarget gets its press, the first with a DragTarget its drag. So a button can lie in a list:
// when the list begins to scroll, the button is let go.
//
// The order of events: press, begin drag, drag, release, click, end drag.

#include <map>

#include "engine/core/Object.h"

namespace engine {

struct Finger {
  int number;
  Vector2 position, start, step;  // in pixels of the window; step: the move since the last frame
  // When the finger went down, in real time. If a frame lasts longer than 0.1 seconds, the excess is added to
  // pressedAt: a tap while the program hangs for a moment mustn't count as a long press.
  double pressedAt;
  bool isDragging = false;
  double tapsSince = 0;  // when the first of the quick taps at this place came that this one continues, in real time
};

struct PressTarget {
  virtual ~PressTarget() = default;
  virtual void onPress(const Finger&) {}
  virtual void onRelease(const Finger&) {}
  virtual void onClick(const Finger&) {}  // pressed and released on the same object
};

struct DragTarget {
  virtual ~DragTarget() = default;
  // True if it was moving too fast to aim at anything: then a touch only stops it, and presses nothing.
  virtual bool isStoppedByPress() { return false; }
  virtual bool wantsDrag(const Finger&) const { return true; }  // false: the next target above is asked
  virtual bool onWheel(Vector2) { return false; }  // the distance in pixels; false: the next target above is asked
  virtual void onBeginDrag(const Finger&) {}
  virtual void onDrag(const Finger&) {}
  virtual void onEndDrag(const Finger&) {}
};

class Pointer : public Component {
 public:
  static void listen();  // creates the Pointer, unless there is one already; the window's canvases call this

  static Object* selected();  // what was pressed last
  static void select(Object* object);

  // In the next frame, a tap presses nothing if the row of quick taps to which it belongs began before `time`: it is no
  // answer to what has come since.
  static void ignoreTapsSince(double time);

  void onCreated() override;

 private:
  struct Held {
    Finger finger;
    Ref<Object> touched;
    Ref<PressTarget> press;
    Ref<DragTarget> drag;
    float scale = 1;         // of what is pressed, when the finger came down
    bool isWaiting = false;  // another finger drags the same target: two would move it twice as far
  };
  struct Row {         // taps that follow each other quickly at one place
    Vector2 place;     // of the latest tap
    double began = 0;  // in real time
    double last = 0;   // when the latest tap came, on the clock of m_Seen

    Ref<PressTarget> pressed;               // by the latest tap that pressed anything
    double pressedAt = -HUGE_VAL;           // on the clock of m_Seen
    std::vector<Ref<PressTarget>> inReach;  // all that the finger could have pressed just then

    bool isMeantFor(const PressTarget& target) const;     // whether the latest tap may press it
    bool hasOpenedOver(const PressTarget& target) const;  // whether it covers `pressed`, and may cost something
    void remember(PressTarget& target);                   // the latest tap presses it
  };
  void follow();
  Row& addToRow(Vector2 place, double cameAt);  // cameAt: on the clock of m_Seen; a tap may be shown later
  void begin(Held& held, double cameAt);
  void move(Held& held);
  bool isStillOn(const Held& held) const;  // whether the finger lies on what it pressed
  Held* another(const Held& held);         // another finger that drags the same target
  void end(Held& held, bool isCanceled);
  std::map<int, Held> m_Held;
  std::vector<Row> m_Rows;    // the one with the latest tap comes first
  double m_Seen = 0;          // in seconds, on a clock that advances by at most 0.15 in each frame
  double m_IgnoredSince = 0;  // in real time
  Ref<Object> m_Selected;
};

}  // namespace engine
