#pragma once
// A module is a service that lives for the whole run: the store, the log, the languages, the connection to the server.
// The modules and their order stand in content/.../Project.template.
//
// A module's life: bound and injected, Init, DoUpdate each frame, OnQuit, Dispose.

#include "engine/core/Container.h"
#include "engine/core/Device.h"
#include "engine/core/SettingsFile.h"
#include "framework/events/Listener.h"

namespace Corvane::Core {

class ModuleManager;

// Holds what the whole program shares.
class Core : public engine::Component {
 public:
  EventAggregator eventAggregator;
  // PersistenceModule keeps its records here.
  engine::SettingsFile settings{engine::Device::get().dataFolder + "/settings"};
};

class BaseModule : public Listener {
 public:
  void Construct(Core& core) {
    m_Core = &core;
    m_EventAggregator = core.eventAggregator;
  }

  // Starts longer work without waiting for its end. A function that overrides this one must call it, too.
  virtual void Init(ModuleManager& moduleManager);
  virtual void DoUpdate() {}
  virtual void OnQuit() {}
  virtual void Dispose() { disposables.Dispose(); }  // may be called twice
  virtual void InstallBindings(engine::Container& container) { container.bind(*this); }

  bool WasInitialized() const { return m_WasInitialized; }

 protected:
  template <class T> void Publish(const T& event) const { m_EventAggregator->Publish(event); }
  engine::Ref<Core> m_Core;

 private:
  bool m_WasInitialized = false;
};

}  // namespace Corvane::Core
