#pragma once
// Controllers, each with a view of its own, and a pool of a fixed number of them:
//
//   class Marker : public PoolController<MarkerView> { ... };
//
//   Pool<Marker> markers(container);
//   markers.Initialize();
//   Marker& marker = markers.Create();
//
// The template of a controller has the name of its class, and contains the view, too. Marker.template is only one line:
// Marker + MarkerView

#include <deque>

#include "engine/core/ComponentClass.h"
#include "engine/core/Event.h"
#include "engine/core/Template.h"

namespace Tarnwick::Inject::Pooling {

struct IPoolItem {
  virtual ~IPoolItem() = default;
  virtual engine::Object& Transform() = 0;
  virtual void Initialise() = 0;  // called when the item is handed out
  // Hides the item. Called after its creation, before it is handed out again, and when its pool is destroyed.
  virtual void OnDestroy() = 0;
};

// Items can't be given back: when all are out, the one that was handed out first is taken from its user.
template <class T> class Pool {
 public:
  explicit Pool(engine::Container& container) : m_container(&container) {}
  Pool(const Pool&) = delete;
  ~Pool() { Dispose(); }

  void Initialize() {
    m_poolContainer = engine::Object::create(m_poolContainerName);
    for (int i = 0; i < m_poolSize; i++) {
      T* item = engine::Template::create<T>(m_poolContainer, m_container);
      if (!item) throw std::runtime_error("a pool can't make its items");
      item->Transform().setParent(m_poolContainer, engine::Keep::Local);
      item->OnDestroy();
      m_items.push_back(item);
      m_itor.push_back(item);
    }
  }
  T& Create() {
    if (m_items.empty()) {
      m_usedItems.front()->OnDestroy();
      move(m_usedItems, m_items);
    }
    m_items.front()->Initialise();
    return *move(m_items, m_usedItems);
  }
  void Dispose() {
    for (auto& item : std::exchange(m_itor, {}))
      if (item) item->OnDestroy();
    m_items.clear();
    m_usedItems.clear();
    if (m_poolContainer) m_poolContainer->destroy();
  }

  int Count() const { return int(m_itor.size()); }
  T& operator[](int index) const { return *m_itor[size_t(index)]; }
  auto begin() const { return m_itor.begin(); }
  auto end() const { return m_itor.end(); }

 private:
  using Queue = std::deque<engine::Ref<T>>;
  static engine::Ref<T> move(Queue& from, Queue& to) {
    to.push_back(from.front());
    from.pop_front();
    return to.back();
  }
  engine::Ref<engine::Container> m_container;
  std::string m_poolContainerName = "Pool";
  int m_poolSize = 4;
  std::vector<engine::Ref<T>> m_itor;
  Queue m_items, m_usedItems;
  engine::Ref<engine::Object> m_poolContainer;
};

}  // namespace Tarnwick::Inject::Pooling

namespace Tarnwick::Inject::ViewController {

class View : public engine::Component {
 public:
  void Show() { object().setActive(true); }
  void Hide() { object().setActive(false); }
};

template <class TView = void> class Controller;

template <> class Controller<void> : public engine::Component {
 public:
  void Initialize() { Initialise(); }
  virtual void Dispose() { OnDestroy(); }

  class TransientFactory {
   public:
    explicit TransientFactory(engine::Container& container) : m_Container(&container) {}
    // None if there is no template for the type. Services that the controller needs are taken from `args` if they are
    // there, otherwise from the container.
    Controller* Create(const std::type_info& type, const std::vector<engine::Referable*>& args = {});

   private:
    engine::Ref<engine::Container> m_Container;
  };

 protected:
  virtual void Initialise() {}
  virtual void OnDestroy() {}
};

template <class TView> class Controller : public Controller<> {
 public:
  Controller() { (void)s_IsRegistered; }
  TView* View() const { return object().template below<TView>(); }
  engine::Event<Controller&> Disposed;

  void Dispose() override {
    Controller<>::Dispose();
    View()->object().destroy();
    Disposed(*this);
  }

 private:
  static inline const bool s_IsRegistered = engine::registerClass(engine::describe<Controller>());
};

template <class TView> class PoolController : public Controller<TView>, public Pooling::IPoolItem {
 public:
  PoolController() { (void)s_IsRegistered; }
  engine::Object& Transform() override { return this->View()->object(); }
  void Initialise() override {}
  void OnDestroy() override {}

 private:
  static inline const bool s_IsRegistered = engine::registerClass(engine::describe<PoolController>());
};

}  // namespace Tarnwick::Inject::ViewController
