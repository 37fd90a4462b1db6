#pragma once
// What windows and their parts are made of: rows, tiles, tabs, widgets, the windows themselves.
//
//   class TrailRow : public GUIElement {
//    public:
//     void Initialize() override { m_Price->setText(Text("ID_FromX", m_Trails->cheapest())); }
//     void ConnectEvents() override { RefreshOn<TrailsChanged>(); }
//
// Initialize fills everything that is seen, also what is to be hidden. It runs each time the element becomes active, at
// a change of the language, and at each event of RefreshOn; so it starts no motion and sends no request.

#include "engine/core/Task.h"
#include "framework/core/EventAggregator.h"
#include "framework/core/LocalizationModule.h"

namespace Corvane::Core {

class GUIModule;
class GUIMenu;

// Nobody can press anything in its scene while one is held; if that takes longer, a sign shows it.
class GUIWait {
 public:
  GUIWait() = default;
  explicit GUIWait(GUIMenu& menu);
  GUIWait(GUIWait&& other) noexcept : m_Menu(std::exchange(other.m_Menu, nullptr)) {}
  GUIWait& operator=(GUIWait&& other) noexcept {
    std::swap(m_Menu, other.m_Menu);
    return *this;
  }
  ~GUIWait();

 private:
  engine::Ref<GUIMenu> m_Menu;
};

class GUIElement : public engine::Component {
 public:
  void Construct(LocalizationModule& localization, EventAggregator& eventAggregator, GUIModule& guiModule);

  virtual void FirstInitialize() {}  // once, before the first Initialize
  virtual void Initialize() {}
  virtual void ConnectEvents() {}     // what it hears while it is active; subscriptions go into `disposables`
  virtual void DisconnectEvents() {}  // what has to end besides them

  void onFilled() override;
  void onEnabled() override;
  void onDisabled() override;
  void onDestroyed() override;

  LocalizationModule* localization() const { return m_Localization; }
  CompositeDisposable disposables;          // end when it is no longer active
  CompositeDisposable lifeTimeDisposables;  // end with it

 protected:
  template <class... Values> std::string Text(const std::string& id, const Values&... values) const {
    if constexpr (sizeof...(values) == 0) return m_Localization->Localize(id);
    else return m_Localization->LocalizeFormat(id, values...);
  }
  template <class... Events> void RefreshOn() {
    (OnEvent<Events>().Subscribe(this, [this](auto&) { Initialize(); }).AddTo(disposables), ...);
  }
  template <class T> EventStream<T> OnEvent() const { return m_EventAggregator->GetEvent<T>(); }

  // Asks the player; false also if he closes the question.
  engine::Task<bool> Ask(std::string title, std::string question);
  // Until the result is gone, nothing in this window's scene can be pressed: `auto wait = Wait();`
  [[nodiscard]] GUIWait Wait() const;

  engine::Ref<LocalizationModule> m_Localization;
  engine::Ref<EventAggregator> m_EventAggregator;
  engine::Ref<GUIModule> m_GuiModule;

 private:
  void disconnect();
  bool m_FirstInitialized = false, m_ConnectedEvents = false;
};

}  // namespace Corvane::Core
