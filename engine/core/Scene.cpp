#include "engine/core/Scene.h"

#include "engine/core/Content.h"
#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "engine/core/Template.h"

namespace engine {

Object* Scene::find(std::string_view path, Search search) const {
  size_t slash = path.find('/');
  for (auto& root : m_Roots) {
    if (root->name() != path.substr(0, slash) || (search == Search::ActiveOnly && !root->isActive())) continue;
    if (slash == path.npos) return root.get();
    if (Object* found = root->find(path.substr(slash + 1), search)) return found;
  }
  for (auto& root : m_Roots)
    if (Object* found = search == Search::All || root->isActive() ? root->find(path, search) : nullptr) return found;
  return nullptr;
}

Scenes::Scenes() {
  add(std::make_unique<Scene>("Kept"));
  m_Active = add(std::make_unique<Scene>("Empty"));
}

Scene* Scenes::add(std::unique_ptr<Scene> scene) { return m_Scenes.emplace_back(std::move(scene)).get(); }

Scene* Scenes::find(std::string_view name) const {
  for (size_t i = 1; i < m_Scenes.size(); i++)
    if (m_Scenes[i]->name() == name) return m_Scenes[i].get();
  return nullptr;
}

std::vector<Scene*> Scenes::all() const {
  std::vector<Scene*> result;
  for (auto& scene : m_Scenes) result.push_back(scene.get());
  return result;
}

// Builds the scene's next part. Meanwhile the scene is the active one, so that new roots join it.
static float goOn(std::optional<Template::SceneBuild>& build, const std::string& file, Scene& scene) {
  Scenes& scenes = Engine::current().scenes;
  struct Active {
    Scenes& scenes;
    Scene& former;
    ~Active() { scenes.setActive(former); }
  } restored{scenes, scenes.active()};
  scenes.setActive(scene);
  if (!build) build.emplace(file);
  return build->goOn();
}

Task<Ref<Scene>> Scenes::load(std::string name, Load how, std::function<void(float)> progress) {
  co_await nextFrame();
  auto file = Content::find(name, ".scene");
  if (!file) {
    logError("there is no scene " + name);
    co_return nullptr;
  }
  auto inWork = std::make_unique<Scene>(std::move(name));  // can't be found among the scenes until it is complete
  std::optional<Template::SceneBuild> build;
  for (float part = 0; part < 1;) {
    if (build) co_await nextFrame();
    part = goOn(build, *file, *inWork);
    if (progress) progress(part);
  }
  Scene* scene = add(std::move(inWork));
  if (how == Load::Alone) {
    m_Active = scene;
    while (m_Scenes.size() > 2) unload(*m_Scenes[1]);
  }
  filled(*scene);
  std::vector<Object*> objects;
  for (const Template::Root& root : build->roots()) {
    if (!root.object) continue;
    root.object->m_On = root.isOn;
    objects.push_back(root.object);
  }
  Object::followParents(objects);
  loaded(*scene);
  co_return scene;
}

void Scenes::unload(Scene& scene) {
  std::vector<Object*> roots;
  for (auto& root : scene.roots()) roots.push_back(root.get());
  Object::destroyAll(roots);
  auto here = std::find_if(m_Scenes.begin(), m_Scenes.end(), [&](auto& other) { return other.get() == &scene; });
  auto gone = std::move(*here);
  m_Scenes.erase(here);
  if (m_Active == &scene)
    m_Active = m_Scenes.size() > 1 ? m_Scenes.back().get() : add(std::make_unique<Scene>("Empty"));
  unloaded(*gone);
}

void Scenes::unloadAll() {
  std::vector<Object*> roots;
  for (auto& scene : m_Scenes)
    for (auto& root : scene->roots()) roots.push_back(root.get());
  Object::destroyAll(roots);
}

void Scenes::keep(Object& object) {
  object.setParent(nullptr, Keep::Place);
  auto self = object.leave();
  object.joinScene(m_Scenes[0].get());
  object.siblings().push_back(std::move(self));
}

}  // namespace engine
