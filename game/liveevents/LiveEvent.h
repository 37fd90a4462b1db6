#pragma once
// What all live events have in common: the server says when each runs, its window opens once by itself on the main
// screen, and an event on the bus tells other windows when it ends.

#include "game/flow/events/IDueAtHome.h"
#include "game/flow/events/ILiveEvent.h"
#include "game/flow/player/PlayerManager.h"

namespace QV::Meta {

class LiveEvent : public GameManager, public ILiveEvent, public IDueAtHome {
 public:
  NEEDS(m_PlayerManager, m_ServerModule, m_Localization)
  engine::Task<> InitAsync() override;
  void DoUpdate() override;

  bool isRunning() const;        // it runs now, and the player may take part
  int secondsToEnd() const;      // -1: it doesn't run
  int64_t endTimestamp() const;  // -1: it doesn't run
  bool needPopUp() const { return isRunning() && !isSeen(); }
  // Pictures of the event's window, by name or web address. Empty: the window has its usual picture.
  virtual const std::string& headerTexture() const = 0;
  virtual const std::string& backgroundTexture() const = 0;

  std::vector<LiveEventCard> running() const override;
  DueOrder order() const override { return DueOrder::LiveEvent; }
  bool isDue() const override { return needPopUp(); }
  engine::Task<bool> Show() override;

 protected:
  // This event's part of a download of the player's data. If the download has none, there is no such event now.
  template <class Raw> struct Part : DataAccessObject<Part<Raw>, Raw> {
    bool shouldLoadNull() const override { return true; }
    void LoadObject(const AnyRecord& data) override {
      data ? DataAccessObject<Part, Raw>::LoadObject(data) : this->Load(Raw{});
    }
    Raw& data() { return this->m_RawData; }
    const Raw& data() const { return this->m_RawData; }
  };
  struct Times {
    int64_t start = 0, end = 0;
  };
  virtual Times times() const = 0;
  virtual bool isUnlocked() const { return true; }
  virtual bool isSeen() const = 0;  // whether the player has already opened the event's window
  // How lists of events show this event. Its end, the way to open it and, if missing, its picture are filled in by
  // running().
  virtual LiveEventCard card() const = 0;
  virtual void open() const = 0;
  virtual void onBegun() { m_EventAggregator->Publish(Events::LiveEventsChanged{}); }
  virtual void onExpired() = 0;
  bool isOver() const { return m_IsInMenu && !m_WasRunning && times().end > 0 && now() >= double(times().end); }
  double now() const { return m_PlayerManager->serverTime.currentTimeStamp(); }

  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<LocalizationModule> m_Localization;

 private:
  bool m_IsInMenu = false, m_WasRunning = false;
  double m_NextLook = 0;
};

}  // namespace QV::Meta
