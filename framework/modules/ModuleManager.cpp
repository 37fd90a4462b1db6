/*
 * Passes each stage of the game's life to the modules in list order. InstallBindings() and Init()
 * let an exception out to the caller, while DoUpdate(), OnQuit() and Dispose() go through
 * forEach(), where it is logged and the next module still gets its turn.
 */
#include "framework/modules/ModuleManager.h"

#include "engine/core/ClassName.h"
#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"

namespace Corvane::Core {

COMPONENT(Core)
COMPONENT(BaseModule)
COMPONENT(ModuleManager)

void BaseModule::Init(ModuleManager&) { m_WasInitialized = true; }

void callGuarded(const engine::Component& component, const char* name, const std::function<void()>& call) {
  try {
    call();
  } catch (...) {
    // typeid gives the object's real class, so the log names, say, FPSModule.DoUpdate and not
    // BaseModule.
    engine::logCaught(engine::shortName(engine::className(typeid(component))) + "." + name);
  }
}

// Reads the length again after every call: the list of modules may grow meanwhile.
template <class Call> void ModuleManager::forEach(const char* name, Call call) {
  for (size_t i = 0; i < modules.size(); i++)
    if (BaseModule* module = modules[i].get()) callGuarded(*module, name, [&] { call(*module); });
}

void ModuleManager::InstallBindings(engine::Container& container) {
  for (auto& module : modules) {
    if (!module) {
      engine::logError("ModuleManager Null module");
      continue;
    }
    try {
      module->InstallBindings(container);
    } catch (...) {
      engine::logCaught("binding " + module->object().name());
      throw;
    }
  }
  for (auto& config : configs) config ? container.bind(*config) : engine::logError("ModuleManager Null config");
}

void ModuleManager::Init() {
  // Init() of a module may append others, which this loop then reaches as well. BaseModule::Init()
  // sets the flag; without it a second call here would repeat the module, and Dispose() would skip
  // it.
  for (size_t i = 0; i < modules.size(); i++)
    if (modules[i] && !modules[i]->WasInitialized()) modules[i]->Init(*this);
}

void ModuleManager::DoUpdate() {
  forEach("DoUpdate", [](BaseModule& module) { module.DoUpdate(); });
}

void ModuleManager::OnQuit() {
  forEach("OnQuit", [](BaseModule& module) { module.OnQuit(); });
}

void ModuleManager::Dispose() {
  forEach("Dispose", [](BaseModule& module) {
    if (module.WasInitialized()) module.Dispose();
  });
}

}  // namespace Corvane::Core
