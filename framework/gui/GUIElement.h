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
class SoundEntryBase;
class SoundsManager;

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
  void Construct(LocalizationModule& localization, EventAggregator& eventAggregator, GUIModule& guiModule,
                 SoundsManager* sounds);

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
  // For ConnectEvents: what it hears until it is no longer active.
  //   RefreshOn<TrailsChanged, LevelUp>();
  //   Hear<LevelUp>([this](auto& level) { celebrate(level); });
  //   Hear(m_Modes->ModesChanged, [this] { Initialize(); });
  template <class... Events> void RefreshOn() {
    (Hear<Events>([this](auto&) { Initialize(); }), ...);
  }
  template <class Event, class Handler> void Hear(Handler handler) { Hear(OnEvent<Event>(), std::move(handler)); }
  template <class Source, class Handler> void Hear(Source&& source, Handler handler) {
    if constexpr (std::is_base_of_v<engine::AnyEvent, std::remove_cvref_t<Source>>) {
      auto heard = std::make_shared<engine::Subscription>(source.add(this, std::move(handler)));
      disposables.Add(Disposable([heard] { heard->end(); }));
    } else {
      source.Subscribe(this, std::move(handler)).AddTo(disposables);
    }
  }
  template <class T> EventStream<T> OnEvent() const { return m_EventAggregator->GetEvent<T>(); }
  void PlaySound(const SoundEntryBase* sound) const;  // where there are sounds

  // Asks the player; false also if he closes the question.
  engine::Task<bool> Ask(std::string title, std::string question);
  // Until the result is gone, nothing in this window's scene can be pressed: `auto wait = Wait();`
  [[nodiscard]] GUIWait Wait() const;

  engine::Ref<LocalizationModule> m_Localization;
  engine::Ref<EventAggregator> m_EventAggregator;
  engine::Ref<GUIModule> m_GuiModule;
  engine::Ref<SoundsManager> m_SoundsManager;

 private:
  void disconnect();
  bool m_FirstInitialized = false, m_ConnectedEvents = false;
};

}  // namespace Corvane::Core
