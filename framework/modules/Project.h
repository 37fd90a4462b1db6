#pragma once
// What lives for the whole run: one object with the modules of content/.../Project.template, and the container that
// gives these modules to all who need them. Each loaded scene gets a container of its own. Its parent is the project's
// container, or that of an earlier scene that serves later scenes.
//
//   Project::start();
//   Project::current().container().get<SceneLoader>().LoadScenes({"Menu"});

#include "engine/core/Container.h"

namespace Corvane::Core {

class SceneInstaller;

class Project : public engine::Component {
 public:
  static Project& start(std::string_view name = "Project");
  static Project& current();
  ~Project() override;  // closes the log file, after onDestroyed() of all components, which may still log something
  engine::Container& container() { return *m_Container; }

 private:
  void installScene(const engine::Scene& scene);
  engine::Container& containerForScenes();
  std::unique_ptr<engine::Container> m_Container;
  std::vector<engine::Ref<SceneInstaller>> m_ServingScenes;  // each one's container lies below that of the one before
};

}  // namespace Corvane::Core
