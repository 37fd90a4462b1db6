#pragma once
#include "engine/core/Tween.h"
#include "game/gui/models/HeroImage.h"

namespace QV::Gui {

// Heroes side by side; the one in the middle is chosen. A finger pushes the row, a quick one flings it past several,
// and a tap beside the middle leads to the neighbour. A row that is wider than the window is endless. To add it, write
// in a .template file:
//
//   Model HeroRow world=HeroRowStage clicked=openDetails chosen=choose
class HeroRow : public HeroImage {
 public:
  // If another hero is in the middle, the row rolls to the chosen one.
  void show(std::vector<HeroLook> heroes, int chosen);
  int active() const;
  engine::Event<int> chosen;  // a finger has brought another hero into the middle

  void onCreated() override;
  void onEnabled() override;
  void onDisabled() override;
  void onResized() override;
  FIELDS(chosen)

 protected:
  engine::Figure* nextToFidget() override;  // only the hero in the middle: the others are cut off

 private:
  struct Move {         // of the finger that pushes the row
    float way;          // in steps from one hero to the next, as all ways here
    double begin, end;  // of the frame that showed it, in real time
  };
  struct Swipe {
    float way = 0, seconds = 0;
    float pressSeconds = 0;  // m_PressFrameSeconds, if the finger came down so lately; else 0
  };
  int count() const { return int(m_Heroes.size()); }
  bool isEndless() const;
  float offsetOf(int hero) const;  // from the middle, in steps from one hero to the next
  float stepLength() const;        // in the stage's units
  float stepsAcross() const;       // the window's width, in steps
  void moveTo(float position);
  void place();

  void drag(float pixels);
  Swipe lastMoves() const;
  void release(float pixels);
  void tap(engine::Vector2 where);
  void settle();
  void scrollTo(float position, float seconds, engine::Ease ease);

  std::vector<HeroLook> m_Heroes;
  std::vector<int> m_Shown;  // which hero stands on each place of the stage; -1: none
  float m_At = 0;            // the row's position: 2.5 is halfway from hero 2 to hero 3
  int m_Told = 0;            // the hero who stood in the middle when the window was last told
  bool m_IsLed = false;      // the window moves the row, not a finger
  std::vector<Move> m_Moves;
  // The duration of the frame in which the finger came down, in which its first move may have begun.
  float m_PressFrameSeconds = 0;
  engine::Tween m_Scroll;
  std::optional<float> m_StepTo;  // the position to which a tap rolls the row; the next tap counts from there
};

}  // namespace QV::Gui
