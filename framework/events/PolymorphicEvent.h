#pragma once
namespace Corvane::Core {

// The base of events that also reach the subscribers of their base classes, and that can be published through a
// reference to a base class (EventAggregator.h).
struct PolymorphicEvent {
  virtual ~PolymorphicEvent() = default;
};

}  // namespace Corvane::Core
