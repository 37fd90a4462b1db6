#pragma once
// A scene is a tree of objects; what an object does and shows lies in its components.
//
// An object is active while it and all its ancestors are switched on. When that changes, the hooks of every component
// below run inside the call that changed it, parents before children. Destroying runs the last hooks at once, after
// which every reference reads as none; the memory is freed when the frame ends, so that a component may destroy itself.

#include <memory>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "engine/core/Ref.h"
#include "engine/core/Vector.h"
#include "tools/names/Fields.h"

namespace engine {

class Container;
class Object;
class Rect;
class Routine;
class Running;
class Scene;
struct ComponentClass;
struct Strand;

// The members that a component's container fills (Container.h).
#define NEEDS(...) \
  auto needs() { return std::tie(__VA_ARGS__); }

class Component : public Referable {
 public:
  Component();
  ~Component() override;

  Object& object() const { return *m_Object; }  // not available yet in the constructor
  bool enabled() const { return m_Enabled; }
  void setEnabled(bool enabled);
  bool isActive() const;  // enabled, on an active object: only then it is called each frame
  void remove();

  template <class T> T* get() const;  // another component of the same object
  const ComponentClass& componentClass() const { return *m_Class; }

  // A routine's first step runs inside this call. It ends, unfinished, when its object becomes inactive.
  Running start(Routine routine);
  void stopRoutines();

  // Hooks, in the order of a component's life. What they throw is logged, and the program goes on.
  virtual void onFilled() {}   // after a template or a copy has set the fields, also on an object that is inactive
  virtual void onCreated() {}  // once, when the object is first active, before any onEnabled of the same tree
  virtual void onEnabled() {}  // each time the component becomes active
  virtual void onStarted() {}  // once, before its first frame
  virtual void onFrame() {}
  virtual void onLateFrame() {}  // after onFrame of all components
  virtual void onDisabled() {}   // each time it is no longer active
  virtual void onDestroyed() {}  // once, if onCreated has run

  virtual void onResized() {}  // the rectangle's size changed; a change while inactive is told just before onEnabled
  virtual void onAppPaused(bool) {}
  virtual void onAppFocused(bool) {}
  virtual void onAppQuit() {}

  // A class of components can declare its own versions of these.
  FIELDS()               // the members that a *.template file can set
  NEEDS()                // the members that the container fills
  void Construct() {}    // runs as soon as these members are filled
  void Constructor() {}  // another name for Construct

 private:
  friend class Container;
  friend class Engine;
  friend class Object;
  void create();
  void follow();  // runs onEnabled or onDisabled if the component has become active or inactive
  void end();
  void call(const char* name, void (Component::*hook)());

  Object* m_Object = nullptr;
  const ComponentClass* m_Class = nullptr;
  std::vector<std::shared_ptr<Strand>> m_Routines;
  uint32_t m_HeardResizes = 0;
  bool m_Enabled = true, m_Created = false, m_Active = false, m_Started = false, m_Listed = false, m_Ended = false;
};

enum class Search { All, ActiveOnly };
enum class Keep { Local, Place };  // what a new parent leaves as it was: the local pose, or the place in the world

class Object : public Referable {
 public:
  // Without a parent it is a root of the active scene.
  static Object& create(std::string name, Object* parent = nullptr);
  ~Object() override;
  void destroy();

  // A copy of the whole tree. Its objects are switched on or off like the originals, and its components have the same
  // values in the fields that their classes list in FIELDS. References inside the tree point into the copy. A container
  // injects the copy before any of its hooks run.
  Object& copy(Object* parent = nullptr, Container* container = nullptr) const;

  const std::string& name() const { return m_Name; }
  void setName(std::string name) { m_Name = std::move(name); }
  int layer() const { return m_Layer; }
  void setLayer(int layer) { m_Layer = layer; }
  void setLayerBelow(int layer);  // here and in all descendants

  bool isSwitchedOn() const { return m_On; }
  bool isActive() const { return m_Active; }
  void setActive(bool on);

  // The tree. Later siblings are drawn on top.
  Object* parent() const { return m_Parent; }
  // The object becomes the last child of its new parent. Without a parent, it becomes the last root of its scene.
  void setParent(Object* parent, Keep keep);
  Scene& scene() const { return *m_Scene; }
  const std::vector<std::unique_ptr<Object>>& children() const { return m_Children; }
  int siblingIndex() const;
  void setSiblingIndex(int index);                                         // -1: last
  bool isBelow(const Object& ancestor) const;                              // also true for the ancestor itself
  Object* find(std::string_view path, Search search = Search::All) const;  // the nearest below; "A/B": B below A

  // Components
  template <class T> T& add() { return static_cast<T&>(add(typeid(T))); }
  template <class T> T* get() const;
  template <class T> T* above(Search search = Search::All) const;  // the nearest, this object first
  template <class T> T* below(Search search = Search::All) const;  // the first, parents before children, itself first
  template <class T> std::vector<T*> all(Search search = Search::All) const;  // parents before children
  const std::vector<std::unique_ptr<Component>>& components() const { return m_Components; }
  Component& add(const std::type_info& type);
  Component& add(const ComponentClass& type);

  // The pose: local values are relative to the parent, the others to the world.
  Vector3 localPosition() const { return m_Position; }
  Quaternion localRotation() const { return m_Rotation; }
  Vector3 localScale() const { return m_Scale; }
  void setLocalPosition(Vector3 position);
  void setLocalRotation(Quaternion rotation);
  void setLocalScale(Vector3 scale);
  Vector3 position() const { return world().origin; }
  Quaternion rotation() const;
  Vector3 scale() const;
  void setPosition(Vector3 position);
  void setRotation(Quaternion rotation);
  const Matrix& world() const;
  uint32_t moves() const { return m_Moves; }  // if it is the same as when world() was read, world() hasn't changed
  Rect* rect() const { return m_Rect; }       // none for objects outside the interface

  // Counts every change to the trees of this program: new, gone, moved or switched objects, and removed components.
  static uint32_t treeChanges() { return s_TreeChanges; }

 private:
  friend class Component;
  friend class Container;
  friend class Engine;
  friend class Rect;
  friend class SceneBuilder;
  friend class Scenes;
  friend class Template;
  Object(std::string name, bool on) : m_Name(std::move(name)), m_On(on) {}
  static Object& create(std::string name, Object* parent, bool on);
  Component& attach(const ComponentClass& type);  // without running its hooks
  void followParent() { followParents({this}); }
  static void followParents(const std::vector<Object*>& objects);
  void switchTree(bool active, std::vector<Ref<Component>>& changed);
  static void destroyAll(std::vector<Object*> objects);
  void markLeaving();
  void endTree();
  void forgetTree();
  void joinScene(Scene* scene);
  std::vector<std::unique_ptr<Object>>& siblings() const;
  std::unique_ptr<Object> leave();
  void moved();
  void tellResized();
  void tellFilled();

  std::string m_Name;
  bool m_On, m_Active = false, m_Leaving = false;
  mutable bool m_WorldIsOld = true;  // then the world matrices of all descendants are outdated, too
  Object* m_Parent = nullptr;
  Scene* m_Scene = nullptr;
  Rect* m_Rect = nullptr;
  std::vector<std::unique_ptr<Object>> m_Children;
  std::vector<std::unique_ptr<Component>> m_Components;
  Vector3 m_Position, m_Scale{1, 1, 1};
  Quaternion m_Rotation;
  mutable Matrix m_World;
  int m_Layer = 0;
  uint32_t m_Moves = 0, m_Resizes = 0;
  static inline uint32_t s_TreeChanges = 0;
};

template <class T> T* Component::get() const { return m_Object->get<T>(); }

template <class T> T* Object::get() const {
  for (auto& component : m_Components)
    if (T* found = dynamic_cast<T*>(component.get())) return found;
  return nullptr;
}

template <class T> T* Object::above(Search search) const {
  for (const Object* object = this; object; object = object->m_Parent)
    if (T* found = search == Search::All || object->m_Active ? object->get<T>() : nullptr) return found;
  return nullptr;
}

template <class T> T* Object::below(Search search) const {
  if (search == Search::ActiveOnly && !m_Active) return nullptr;
  if (T* found = get<T>()) return found;
  for (auto& child : m_Children)
    if (T* found = child->below<T>(search)) return found;
  return nullptr;
}

template <class T> std::vector<T*> Object::all(Search search) const {
  std::vector<T*> found;
  auto visit = [&](auto& self, const Object& object) -> void {
    if (search == Search::ActiveOnly && !object.m_Active) return;
    for (auto& component : object.m_Components)
      if (T* match = dynamic_cast<T*>(component.get())) found.push_back(match);
    for (auto& child : object.m_Children) self(self, *child);
  };
  visit(visit, *this);
  return found;
}

}  // namespace engine
