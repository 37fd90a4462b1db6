#pragma once
// An event that may open a special offer.

#include <string>

#include "framework/events/PolymorphicEvent.h"

namespace QV::Events {

struct TriggerEventBase : Corvane::Core::PolymorphicEvent {
  static constexpr int FREE = 127;  // what GetCurrency() returns for an event about no currency
  virtual bool isValid() const { return true; }
  virtual std::string GetEventHero() const { return ""; }  // the hero's id; empty: none
  virtual int GetCurrency() const { return FREE; }
  // An event about several heroes names one at a time; MoveToNextHero goes on to the next.
  virtual void ResetHeroPointer() const {}
  virtual bool MoveToNextHero() const { return false; }
};

}  // namespace QV::Events
