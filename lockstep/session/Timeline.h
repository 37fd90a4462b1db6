#pragma once
// The frames of a session: the verified one, which knows what all players did, and the predicted one, which runs ahead
// of it on guesses and is thrown away whenever the verified one moves.

#include <functional>
#include <span>

#include "lockstep/session/Simulation.h"

class Timeline {
 public:
  explicit Timeline(Simulation& simulation);

  void start(int32_t firstFrame);
  std::string restore(std::span<const uint8_t> snapshot);  // what is wrong with it, or nothing

  void verify(const TickInputs& inputs);
  // Like verify(), for a match in which nothing is ever predicted. The frame before is kept as previous() only if the
  // screen shows this one (`isSeen`).
  void play(const TickInputs& inputs, bool isSeen);
  // Runs the prediction up to a frame and returns how many frames it simulated. Frames that are predicted already are
  // kept until the verified frame moves.
  int predict(int32_t upTo, const std::function<TickInputs(int32_t tick)>& guess);

  FrameBase& verified() const { return *m_Verified; }
  FrameBase& predicted() const { return m_Outdated ? *m_Verified : *m_Predicted; }
  // The frame before the predicted one, for views that move smoothly from one to the other.
  FrameBase& previous() const { return m_HasPrevious ? *m_Previous : *m_Verified; }
  // The previous prediction ended at some tick. This is the frame of that tick as the latest prediction has simulated
  // it again: views compare the two to see how wrong the previous one was. Null: the tick wasn't simulated again.
  FrameBase* revised() const { return m_IsRevised ? m_Revised.get() : nullptr; }

  EventQueue events;

 private:
  void advance(FrameBase& frame, const TickInputs& inputs, bool verified);

  Simulation& m_Simulation;
  std::unique_ptr<FrameBase> m_Verified, m_Predicted, m_Previous, m_Revised;
  bool m_Outdated = true;  // the verified frame has moved since the last prediction
  bool m_HasPrevious = true;
  bool m_IsRevised = false;
};
