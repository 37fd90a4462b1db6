#pragma once
#include "framework/modules/BaseModule.h"

namespace Corvane::Core {

// The modules in their order, and the settings that the container can inject, each under its own class.
class ModuleManager : public engine::Component {
 public:
  void InstallBindings(engine::Container& container);
  void Init();  // if one module throws, those after it aren't initialised
  void DoUpdate();
  void OnQuit();
  void Dispose();  // only those that were initialised

  std::vector<engine::Ref<BaseModule>> modules;
  std::vector<engine::Ref<engine::Component>> configs;
  FIELDS(modules, configs)

 private:
  template <class Call> void forEach(const char* name, Call call);
};

// Runs `call`, which calls the component's function `name`. An exception is only logged, so that the caller can go on
// with the next component.
void callGuarded(const engine::Component& component, const char* name, const std::function<void()>& call);

}  // namespace Corvane::Core
