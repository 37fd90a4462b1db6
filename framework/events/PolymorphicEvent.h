#pragma once
namespace Corvane::Core {

// The base of events that can be heard, or published, as one of their base classes (EventAggregator.h).
struct PolymorphicEvent {
  virtual ~PolymorphicEvent() = default;
};

}  // namespace Corvane::Core
