#pragma once
// What windows and their parts are made of: rows, tiles, tabs, widgets, the windows themselves.
//
//   class TrailRow : public GUIElement {
//    public:
//     void Initialize() override { m_Price->setText(translated("ID_FromX", m_Trails->cheapest())); }
//     void ConnectEvents() override { refreshOn<TrailsChanged>(); }
//
// Initialize sets everything that the player sees, and hides what he shouldn't see. It runs each time the element
// becomes active, at a change of the language, and at each event of refreshOn; so it starts no motion and sends no
// request.

#include "engine/core/Task.h"
#include "framework/events/Listener.h"
#include "framework/texts/LocalizationModule.h"

namespace Corvane::Core {

class GUIModule;
class GUIMenu;
class SoundEntryBase;
class SoundsManager;

// While a GUIWait exists, nothing in the scene of its menu can be pressed. If it takes long, a waiting sign appears.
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

class GUIElement : public Listener {
 public:
  NEEDS(m_Localization, m_EventAggregator, m_GuiModule, m_SoundsManager)

  virtual void FirstInitialize() {}  // once, before the first Initialize
  virtual void Initialize() {}
  virtual void ConnectEvents() {}     // subscribes to events while the element is active: hear<LevelUp>(...)
  virtual void DisconnectEvents() {}  // ends what ConnectEvents began, except for hear(), which ends by itself

  void onFilled() override;
  void onEnabled() override;
  void onDisabled() override;
  void onDestroyed() override;

  LocalizationModule* localization() const { return m_Localization; }
  // Disposed when this element is destroyed. `disposables`, however, are cleared each time the element is switched off.
  CompositeDisposable lifeTimeDisposables;

 protected:
  template <class... Values> std::string translated(const std::string& id, const Values&... values) const {
    if constexpr (sizeof...(values) == 0) return m_Localization->Localize(id);
    else return m_Localization->LocalizeFormat(id, values...);
  }
  // To be called in ConnectEvents, as in refreshOn<TrailsChanged, LevelUp>(): runs Initialize at each of these events.
  template <class... Events> void refreshOn() {
    (hear<Events>([this](auto&) { Initialize(); }), ...);
  }
  void PlaySound(const SoundEntryBase* sound) const;  // does nothing in a program without sounds

  // Asks the player; false also if he closes the question. `button` says what yes would do, such as "Remove".
  engine::Task<bool> ask(std::string title, std::string question, std::string button);
  // As long as the result exists, nothing in this window's scene can be pressed. To be called as `auto wait = Wait();`
  [[nodiscard]] GUIWait Wait() const;

  engine::Ref<LocalizationModule> m_Localization;
  engine::Ref<GUIModule> m_GuiModule;
  engine::OptionalRef<SoundsManager> m_SoundsManager;

 private:
  void disconnect();
  bool m_FirstInitialized = false, m_ConnectedEvents = false;
};

}  // namespace Corvane::Core
