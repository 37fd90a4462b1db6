/*
 * Drives the modules and the listed scenes from the engine's calls: modules go first in a frame,
 * scenes go first at the end. A scene is listed once, however often it is added. The list holds
 * bare pointers, so a scene must be removed before it is destroyed.
 */
#include "framework/modules/CoreManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/modules/Scene.h"

namespace Corvane::Core {

COMPONENT(CoreManager)

void CoreManager::InstallBindings(engine::Container& container) {
  // Each word tells whether one thing is missing: the container, this object, moduleManager.
  engine::logInfo(std::string("InstallBindings False False ") + (moduleManager ? "False" : "True"));
  container.bind(*this);
  moduleManager->InstallBindings(container);
}

void CoreManager::AddScene(Scene& scene) {
  if (std::find(m_Scenes.begin(), m_Scenes.end(), &scene) == m_Scenes.end()) m_Scenes.push_back(&scene);
}

void CoreManager::RemoveScene(Scene& scene) { std::erase(m_Scenes, &scene); }

void CoreManager::onFrame() {
  moduleManager->DoUpdate();
  // An index stays valid if a scene adds another one during its update; the new one is then
  // updated in the same frame.
  for (size_t i = 0; i < m_Scenes.size(); i++) m_Scenes[i]->DoUpdate();
}

void CoreManager::onAppQuit() {
  engine::logInfo("The player quits");
  for (size_t i = 0; i < m_Scenes.size(); i++) m_Scenes[i]->OnQuit();
  moduleManager->OnQuit();
}

}  // namespace Corvane::Core
