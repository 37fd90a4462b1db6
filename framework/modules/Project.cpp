/*
 * Builds the object that holds the game's modules from a template, binds them in a container and
 * ties later scenes to it. start() keeps a fixed order: create, bind, inject, listen for filled
 * scenes, switch on. From then on each filled scene leads to installScene(), which takes its
 * parent container from containerForScenes().
 */
#include "framework/modules/Project.h"

#include <stdexcept>

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Template.h"
#include "framework/modules/AssetsLoader.h"
#include "framework/modules/CoreManager.h"
#include "framework/modules/LogModule.h"
#include "framework/modules/Scene.h"
#include "framework/modules/SceneLoader.h"

namespace Corvane::Core {

COMPONENT(Project)

static engine::Ref<Project> s_Current;

Project& Project::current() { return *s_Current; }

Project::~Project() { LogModule::staticEnd(); }

// The template's root is switched off, so that no module runs before all of them are bound and injected.
Project& Project::start(std::string_view name) {
  LogModule::StaticInit();
  engine::Object* object = engine::Template::create(name, nullptr);
  Project* project = object ? object->get<Project>() : nullptr;
  if (!project) throw std::runtime_error(std::string(name) + ".template must have a Project");
  s_Current = project;
  engine::Engine::current().scenes.keep(*object);
  engine::Container& container = *(project->m_Container = std::make_unique<engine::Container>());
  container.bind(container.bindNew<Core>(*object).eventAggregator);
  container.bindNew<SceneLoader>(*object);
  if (auto* loader = object->below<AssetsLoader>()) container.bind(*loader);
  else container.bindNew<AssetsLoader>(*object);
  object->get<CoreManager>()->InstallBindings(container);
  container.inject(*object);
  // Added before the modules run, so a scene that a module loads at its start is installed too.
  engine::Engine::current().scenes.filled.add(project,
                                              [project](engine::Scene& scene) { project->installScene(scene); });
  object->setActive(true);
  return *project;
}

void Project::installScene(const engine::Scene& scene) {
  engine::Container& container = containerForScenes();
  auto installers = scene.all<SceneInstaller>();
  for (SceneInstaller* installer : installers) {
    installer->install(container);
    if (installer->m_ServesLaterScenes) m_ServingScenes.push_back(installer);
  }
  // A scene without an installer gets no container of its own; its objects are injected straight
  // from the parent.
  if (installers.empty())
    for (auto& root : scene.roots()) container.inject(*root);
}

engine::Container& Project::containerForScenes() {
  // References to destroyed installers have become null. With two serving scenes and the later one
  // gone, the earlier serves again; with both gone, the project's container does.
  std::erase_if(m_ServingScenes, [](const auto& installer) { return !installer; });
  return m_ServingScenes.empty() ? *m_Container : m_ServingScenes.back()->GetContainer();
}

}  // namespace Corvane::Core
