#pragma once
// A long animation, written down as notes: what moves, from which frame on, how far and how long.
//
//   m_Reveal.start(*this, 60);                        frames in a second
//   Score::begin({{0, *m_Name, Score::Alpha, 0}});    how the parts look before
//   m_Reveal.add({{12, *m_Name, Score::Alpha, 1, 10}, {12, *m_Name, Score::X, 0, 40, Ease::OutBack}});
//   m_Reveal.at(12, [this] { m_Burst->play(); });
//
// It goes on while the game is paused, and ends with its window.

#include "engine/core/Tween.h"
#include "engine/interface/Group.h"

namespace QV::Gui {

class Score {
 public:
  enum Change { Alpha, Width, Height, Size, X, Y };
  struct Note {
    float frame;
    engine::Group& what;
    Change change;
    float to;
    float frames = 0;  // how long it takes
    engine::Ease ease = engine::Ease::OutQuad;
  };
  static void begin(std::initializer_list<Note> notes);

  void start(const engine::Referable& owner, float framesPerSecond);
  void add(std::initializer_list<Note> notes);
  void add(float frame, const engine::Tween& tween) { m_Sequence.insert(frame * m_Frame, tween); }
  void at(float frame, std::function<void()> call) { m_Sequence.callAt(frame * m_Frame, std::move(call)); }
  float seconds(float frames) const { return frames * m_Frame; }

  bool isPlaying() const { return m_Sequence.isActive(); }
  void complete() { m_Sequence.complete(); }  // jumps to the end, and makes the calls that were still to come
  void kill() { m_Sequence.kill(); }

 private:
  engine::Sequence m_Sequence;
  float m_Frame = 0;  // how long one of the animation's frames lasts, in seconds
};

}  // namespace QV::Gui
