/*
 * Moves the verified frame by confirmed inputs and rebuilds the prediction from a copy of it.
 * verify() only marks the prediction outdated; the next predict() does the copying and simulates
 * forward again.
 */
#include "lockstep/session/Timeline.h"

#include "lockstep/state/Snapshot.h"

Timeline::Timeline(Simulation& simulation)
    : m_Simulation(simulation),
      m_Verified(simulation.newFrame()),
      m_Predicted(simulation.newFrame()),
      m_Previous(simulation.newFrame()),
      m_Revised(simulation.newFrame()) {
  for (FrameBase* frame : {m_Verified.get(), m_Predicted.get(), m_Previous.get(), m_Revised.get()})
    frame->events = &events;
}

void Timeline::start(int32_t firstFrame) {
  m_Verified->Number = firstFrame;
  m_Verified->IsVerified = true;
  m_Simulation.Init(*m_Verified);
  m_Predicted->Copy(*m_Verified);
  m_Previous->Copy(*m_Verified);
}

std::string Timeline::restore(std::span<const uint8_t> snapshot) {
  // On an error the predicted and previous frames stay as they were.
  std::string error = restoreSnapshot(*m_Verified, snapshot);
  if (!error.empty()) return error;
  m_Predicted->Copy(*m_Verified);
  m_Previous->Copy(*m_Verified);
  return "";
}

void Timeline::advance(FrameBase& frame, const TickInputs& inputs, bool verified) {
  frame.Number++;
  frame.IsVerified = verified;
  m_Simulation.advance(frame, inputs);
}

void Timeline::verify(const TickInputs& inputs) {
  advance(*m_Verified, inputs, true);
  m_Outdated = true;
}

void Timeline::play(const TickInputs& inputs, bool isSeen) {
  m_HasPrevious = isSeen;
  // Copied first, because verify() advances the verified frame in place.
  if (isSeen) m_Previous->Copy(*m_Verified);
  verify(inputs);
}

int Timeline::predict(int32_t upTo, const std::function<TickInputs(int32_t tick)>& guess) {
  // Read before the copy below overwrites it. Say the prediction ended at 14, the verified frame
  // is now at 11 and `upTo` is 15: frames 12 to 15 are simulated, 14 is kept as both revised and
  // previous, and the result is 4.
  const int32_t last = m_Predicted->Number;
  if (m_Outdated) m_Predicted->Copy(*m_Verified);
  const bool isAnew = std::exchange(m_Outdated, false);
  m_IsRevised = false;
  int32_t from = m_Predicted->Number;
  while (true) {
    // Tested before the loop can end, so that a prediction that stops at the same tick as the last
    // one is caught too.
    if (isAnew && m_Predicted->Number == last) {
      m_Revised->Copy(*m_Predicted);
      m_IsRevised = true;
    }
    if (m_Predicted->Number >= upTo) break;
    if (m_Predicted->Number == upTo - 1) m_Previous->Copy(*m_Predicted);
    advance(*m_Predicted, guess(m_Predicted->Number + 1), false);
  }
  m_HasPrevious = m_Previous->Number == m_Predicted->Number - 1;  // false: the verified frame has run past `upTo`
  return m_Predicted->Number - from;
}
