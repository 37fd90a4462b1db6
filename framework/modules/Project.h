#pragma once
// What lives for the whole run: one object with the modules of content/.../Project.template, and the container that
// gives them to all others. Each scene that is loaded gets a container of its own below it, or below that of a scene
// which serves those after it.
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
  ~Project() override;  // after the last hooks of all others, so that the log has what they write
  engine::Container& container() { return *m_Container; }

 private:
  void installScene(const engine::Scene& scene);
  engine::Container& containerForScenes();
  std::unique_ptr<engine::Container> m_Container;
  std::vector<engine::Ref<SceneInstaller>> m_ServingScenes;  // each one's container lies below that of the one before
};

}  // namespace Corvane::Core
