#pragma once
#include "framework/core/EventAggregator.h"
#include "engine/core/Object.h"

namespace QV {

// Hears events of the bus while it is active: a subclass subscribes in ConnectEvents and adds to `disposables`.
class AggregatingComponent : public engine::Component {
 public:
  void Construct(Corvane::Core::EventAggregator& eventAggregator) { m_EventAggregator = &eventAggregator; }
  void onEnabled() override;
  void onDisabled() override;

 protected:
  virtual void ConnectEvents() {}
  virtual void DisconnectEvents() { disposables.Clear(); }
  Corvane::Core::CompositeDisposable disposables;
  engine::Ref<Corvane::Core::EventAggregator> m_EventAggregator;

 private:
  bool m_ConnectedEvents = false;
};

// Stays where another object is, after all others have moved.
class TransformFollower : public engine::Component {
 public:
  void onEnabled() override { onLateFrame(); }
  void onLateFrame() override;
  FIELDS(m_Origin)

 private:
  engine::Ref<engine::Object> m_Origin;
};

}  // namespace QV
