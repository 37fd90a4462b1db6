#pragma once
// Chooses the clips that a figure plays. Its *.moves file has layers, and each layer has states: the first state whose
// conditions hold is played. Where two layers move the same joint, the later layer counts.
//
//   Hero
//     Legs
//       Jump  on=jump                    once for each trigger, from start to end
//       Run   speedSqr>0.5 rate=pace     as fast as the number `pace` says
//       Stand clip=Idle
//     Arms
//       Shoot shooting weaponType=2      while `shooting` is on and `weaponType` is 2
//       Bite  clip=[Bite Snap]           one of them, chosen at random each time
//     Turns                              joints that turn about y by a number of degrees, whatever is played
//       Hips  stride
//       Chest stride=-1                  -1 times that number
//
// Values and triggers that are set while the figure is inactive are kept.

#include <memory>

#include "engine/core/Event.h"
#include "engine/core/Object.h"
#include "engine/figures/Rig.h"

namespace engine {

struct Moves;

class Animator : public Component {
 public:
  // Replaces the figure's states with those that a *.moves file lists below `name`, and resets all values: those that
  // `rate=` uses to 1, which is normal speed, and all others to 0.
  void setMoves(std::string_view name);
  void set(std::string_view name, float value);  // switches are 0 or 1; values that these moves don't use are ignored
  float value(std::string_view name) const;
  void trigger(std::string_view name) { set(name, 1); }
  void play(std::string_view state);     // plays the state from its start to its end, whatever its conditions say
  void playClip(std::string_view clip);  // plays only this clip from then on

  const std::string& state(size_t layer = 0) const;
  Event<std::string_view> entered;  // with the name of the state that has just begun
  Event<std::string_view> called;   // with the name of a call that a clip has reached (Clip.h)

  void rebind() { m_Rig = {}; }  // call it when the objects below have changed
  void update(float seconds);    // called in each frame

  void onFilled() override { setMoves(m_Moves); }
  void onFrame() override;
  FIELDS(m_Moves, m_State)

 private:
  struct Layer {
    int state = -1;
    bool isForced = false;
    float time = 0;
    std::shared_ptr<const Clip> clip = {};
  };
  size_t placeOf(std::string_view value) const;
  bool holds(const struct Move& move) const;
  int choose(size_t layer);
  void enter(size_t layer, int state);
  void tellCalls(const Clip& clip, float from, float to);

  std::string m_Moves;
  std::string m_State;  // the state in which the figure begins
  std::shared_ptr<const Moves> m_Known;
  std::vector<float> m_Values;  // in the order of Moves::values
  std::vector<Layer> m_Layers;
  std::shared_ptr<const Clip> m_Clip;  // played instead of all moves
  float m_ClipTime = 0;
  Rig m_Rig;
  float m_Fading = 0, m_FadeTime = 0;  // fading: seconds since the state changed; fade time: how long the pose changes
};

}  // namespace engine
