#pragma once
// The windows of a scene. A window needn't be registered: TrailsDialog.template makes the window TrailsDialog when it
// is first asked for. A menu has at most one window of each name.
//
// The menu is an object of its own below the scene's outermost canvas:
//
//   Home Canvas + Scene + SceneInstaller
//     Menu fill GUIMenu
//
// A window can be opened by
//   a template               clicked=open(TrailsDialog)
//   a service, by an event   OPENED_BY(NotEnoughDialog, NotEnoughEvent) beside COMPONENT; the event goes to
//                            the dialog's ShowFor(const NotEnoughEvent&), if it has one. With IS_SYSTEM as a
//                            third word, the dialog belongs to the menu that is there in all scenes.
//   another window           NEEDS(m_Pass), a GUIReference<PassDialog>, then m_Pass->ShowFor(tier)

#include "engine/core/ClassName.h"
#include "framework/gui/GUIModule.h"
#include "framework/modules/Scene.h"

namespace Corvane::Core {

class GUIMenu : public Listener, public IInjectable {
 public:
  static constexpr bool NEEDS_RECT = true;
  NEEDS(m_Container, m_GuiModule, m_EventAggregator)
  void Construct();
  void onStarted() override;
  void onDestroyed() override { disposables.Dispose(); }

  GUIWindow* Get(std::string_view name);  // none, if there is no such template; the log says so
  template <class T> T* Get() { return dynamic_cast<T*>(Get(engine::shortName(engine::className(typeid(T))))); }
  void open(std::string_view name);
  const std::vector<engine::Ref<GUIWindow>>& windows() const { return m_Windows; }  // those made so far
  bool isSystem() const { return m_IsSystem; }
  engine::Container& container() const { return *m_Container; }  // the container of the menu's scene

  void addWait(int count);         // only GUIWait calls this
  void liftWaits(bool areLifted);  // true: GUIWaits stop blocking touches, so that an ad's buttons can be pressed
  bool isWaiting() const { return m_Waits > 0 && !m_AreWaitsLifted; }

  // Keeps fingers from a window that opens by itself, until the player has seen it: he may just be pressing what lay
  // there before. The window starts it when it opens, `start(menu().untilSeen())`, so it ends with the window at the
  // latest. For the first `toSee` seconds nothing in this menu can be pressed. Then, for up to `most` seconds, only
  // those taps do nothing with which somebody goes on as he did before he could notice the window.
  engine::Routine untilSeen(double most = 3, double toSee = 0.4);
  static constexpr double TO_NOTICE = 0.25;  // seconds from a window's first picture until somebody can react to it
  FIELDS(m_IsSystem)

 protected:
  engine::Ref<GUIModule> m_GuiModule;

 private:
  GUIWait waitUnlessWaiting();
  engine::Ref<engine::Container> m_Container;
  std::vector<engine::Ref<GUIWindow>> m_Windows;
  engine::Ref<engine::Object> m_Waiting;
  int m_Waits = 0;
  bool m_AreWaitsLifted = false;
  bool m_IsSystem = false;  // true: the menu is there in all scenes
};

// Refers to a window that another window opens. The window is made when the reference is first used.
template <class T> class GUIReference {
 public:
  using Target = T;
  GUIReference() = default;
  explicit GUIReference(GUIMenu* menu) : m_Menu(menu) {}
  T* operator->() { return &*engine::Ref<T>(m_Menu->Get<T>()); }

 private:
  engine::Ref<GUIMenu> m_Menu;
};

enum { IS_SYSTEM = 1 };
struct WindowOpener {
  std::function<Disposable(GUIModule& module, EventAggregator& events)> connect;
  static bool add(WindowOpener opener);
  static void connectAll(GUIModule& module, EventAggregator& events);
};

template <class Window, class Event> bool openedBy(int isSystem = 0) {
  return WindowOpener::add({[isSystem](GUIModule& module, EventAggregator& events) {
    return events.GetEvent<Event>().Subscribe(&module, [&module, isSystem](const Event& event) {
      GUIMenu* menu = module.menu(isSystem);
      Window* window = menu ? menu->Get<Window>() : nullptr;
      if (!window) return;
      if constexpr (requires { window->ShowFor(event); }) window->ShowFor(event);
      else menu->open(window->object().name());
    });
  }});
}

#define OPENED_BY(Window, ...) OPENED_BY_AT(Window, __COUNTER__, __VA_ARGS__)
#define OPENED_BY_AT(Window, line, ...) OPENED_BY_NAMED(Window, line, __VA_ARGS__)
#define OPENED_BY_NAMED(Window, line, Event, ...) \
  [[maybe_unused]] static const bool openedBy_##line = ::Corvane::Core::openedBy<Window, Event>(__VA_ARGS__);

}  // namespace Corvane::Core

namespace engine::need {
template <class T> struct Kind<Corvane::Core::GUIReference<T>> {
  static Corvane::Core::GUIReference<T> from(const Container& container) {
    return Corvane::Core::GUIReference<T>(container.find<Corvane::Core::GUIMenu>());
  }
};
}  // namespace engine::need
