#pragma once
#include "framework/events/Listener.h"

namespace engine {
class Label;
}

namespace QV {

// Hears events of the bus while it is active: a subclass subscribes to them in ConnectEvents.
class AggregatingComponent : public Corvane::Core::Listener {
 public:
  NEEDS(m_EventAggregator)
  void onEnabled() override;
  void onDisabled() override;

 protected:
  virtual void ConnectEvents() {}
  virtual void DisconnectEvents() { disposables.Clear(); }

 private:
  bool m_ConnectedEvents = false;
};

// Copies the position and rotation of another object in each frame, after all objects have moved.
class TransformFollower : public engine::Component {
 public:
  void onEnabled() override { onLateFrame(); }
  void onLateFrame() override;
  FIELDS(m_Origin)

 private:
  engine::Ref<engine::Object> m_Origin;
};

// Tells all shaders the game time in seconds, as _UITime.
class UITimeForShader : public engine::Component {
 public:
  void onFrame() override;
};

}  // namespace QV

namespace Corvane::Core::Extension {

// On a phone, fills its label with one of the operating system's own translations. A PC has none: here, the component
// only empties the label when it is disabled.
class NativeLocalize : public engine::Component {
 public:
  void onCreated() override;
  void onDisabled() override;
  FIELDS(m_iOSKey, m_iOSTable)

 private:
  std::string m_iOSKey, m_iOSTable;
  engine::Ref<engine::Label> m_Text;
};

}  // namespace Corvane::Core::Extension
