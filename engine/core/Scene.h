#pragma once
// Scenes are loaded by name from content/, side by side, and unloaded as a whole. New roots join the active scene.

#include "engine/core/Event.h"
#include "engine/core/Object.h"
#include "engine/core/Task.h"

namespace engine {

class Scene : public Referable {
 public:
  explicit Scene(std::string name) : m_Name(std::move(name)) {}

  const std::string& name() const { return m_Name; }
  const std::vector<std::unique_ptr<Object>>& roots() const { return m_Roots; }
  // A root of this name. If there is none, the nearest such object below the first root that has one.
  Object* find(std::string_view path, Search search = Search::All) const;
  template <class T> std::vector<T*> all(Search search = Search::All) const {
    std::vector<T*> found;
    for (auto& root : m_Roots)
      for (T* component : root->template all<T>(search)) found.push_back(component);
    return found;
  }

 private:
  friend class Object;
  friend class Scenes;
  std::string m_Name;
  std::vector<std::unique_ptr<Object>> m_Roots;
};

class Scenes {
 public:
  enum class Load { Alone, Beside };  // in place of the loaded scenes, or beside them

  // Ends when the scene is there and its hooks have run: in the next frame, or some frames later for a large scene,
  // while `progress` is told which part is done. None if there is no such scene; the log says so.
  Task<Ref<Scene>> load(std::string name, Load how, std::function<void(float part)> progress = nullptr);
  void unload(Scene& scene);  // destroys all its objects at once

  Scene& active() { return *m_Active; }
  void setActive(Scene& scene) { m_Active = &scene; }
  Scene* find(std::string_view name) const;  // loaded ones only
  std::vector<Scene*> all() const;
  // The object becomes a root that no loading or unloading of scenes destroys.
  void keep(Object& object);

  Scene& kept() { return *m_Scenes[0]; }

  Event<Scene&> filled;    // all objects are there with their fields, no hook has run: the moment to inject
  Event<Scene&> loaded;    // its active objects are enabled
  Event<Scene&> unloaded;  // its objects are gone

 private:
  friend class Engine;
  Scenes();
  Scene* add(std::unique_ptr<Scene> scene);
  void unloadAll();
  std::vector<std::unique_ptr<Scene>> m_Scenes;  // the first one holds the objects that are kept
  Scene* m_Active;
};

}  // namespace engine
