#pragma once
namespace Corvane::Core {

// The base of events that are heard, or published, as a base of theirs (EventAggregator.h).
struct PolymorphicEvent {
  virtual ~PolymorphicEvent() = default;
};

}  // namespace Corvane::Core
