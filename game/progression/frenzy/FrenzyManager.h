#pragma once
// In a frenzy, heroes' upgrades cost less for some days: those of all heroes, or of one class or rarity. The server
// announces it. A player's first frenzy begins when he may take part in events.
//
//   if (const FrenzyUpgrade* frenzy = m_Frenzies->GetBestUpgradeFrenzy(&hero)) ...

#include "game/flow/events/IDueAtHome.h"
#include "game/flow/events/ILiveEvent.h"
#include "game/flow/events/Notifications.h"
#include "game/flow/player/PlayerPart.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Events {
struct FrenzyChangedEvent {
  bool anyStarted = false, anyEnded = false;
};
struct OpenFrenzy {  // opens the frenzy's dialog
  std::string key;
};
}  // namespace QV::Events

namespace QV::Meta {

class ModeSlotsManager;

ENUM(FrenzyType, int32_t, Upgrade)

struct FrenzyUpgrade {
  enum class SubType { Class, Rarity, Any };
  int32_t type = -1;      // a FrenzyType; frenzies of unknown types are ignored
  int64_t endTime = 0;    // in the server's seconds
  int32_t discount = 0;   // percent
  std::string limitCode;  // "r-epic" or "c-Brute"; empty: for all heroes
  std::string key;        // the server's name for it

  std::string fullId() const { return "FRENZY_" + key; }
  std::string limit() const { return limitCode.size() > 2 ? limitCode.substr(2) : ""; }
  SubType GetSubType() const;
  bool IsValid(const PlayerLegend& hero) const;
  std::string GetTitle(const LocalizationModule& localization) const;
  std::string GetDescription(const LocalizationModule& localization) const;  // may contain markup for colours
};

struct FrenzyDataRaw {
  static constexpr const char* FTUE_KEY = "ftue_frenzy";
  struct NextFrenzy {
    int32_t type = -1;
    int64_t startTime = 0;
  };
  // The player's first frenzy. Its endTime is a number of seconds after eventSlotUnlockTime, not a date.
  std::optional<FrenzyUpgrade> ftueFrenzy;
  std::map<std::string, std::optional<FrenzyUpgrade>> allFrenzies;
  std::optional<NextFrenzy> next;
};

struct PlayerEventsDataRaw {
  int64_t eventSlotUnlockTime = 0;           // since when the player may take part in events
  std::map<std::string, int64_t> shownTime;  // events that the player has seen, and when they end
};

class FrenzyManager : public GameManager,
                      public PlayerPart<FrenzyManager, FrenzyDataRaw>,
                      public IUpgradeFrenzies,
                      public INotificationProvider,
                      public IDueAtHome,
                      public ILiveEvent {
 public:
  NEEDS(m_ServerModule, m_Localization, m_Modes)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;
  bool shouldLoadNull() const override { return true; }  // null: there is no frenzy

  bool isUnlocked() const;
  // The frenzy with the highest discount; of equal ones, the one that lasts longest. Without a hero, any frenzy will
  // do.
  const FrenzyUpgrade* GetBestUpgradeFrenzy(const PlayerLegend* hero) const;
  std::optional<Frenzy> GetBestUpgradeFrenzy(const PlayerLegend& hero) const override;
  const FrenzyUpgrade* GetFrenzy(const std::string& key) const;  // none: it is over
  const FrenzyUpgrade* GetUnseenFrenzy() const;
  void SetFrenzyShown(const FrenzyUpgrade& frenzy);
  int secondsToEnd(const FrenzyUpgrade& frenzy) const;

  std::vector<LocalNotificationDefinition> ScheduleNotifications(bool allowed) override;
  DueOrder order() const override { return DueOrder::Offers; }
  bool isDue() const override { return GetUnseenFrenzy(); }
  engine::Task<bool> Show() override;
  std::vector<LiveEventCard> running() const override;

 protected:
  void OnLoaded() override;

 private:
  struct OfPlayer : DataAccessObject<OfPlayer, PlayerEventsDataRaw> {
    PlayerEventsDataRaw& data() { return m_RawData; }
    const PlayerEventsDataRaw& data() const { return m_RawData; }
  };
  int64_t now() const;
  bool isRunning(const std::optional<FrenzyUpgrade>& frenzy) const;
  bool wasShown(const FrenzyUpgrade& frenzy) const;
  void FixFtue();
  void tell(const Events::FrenzyChangedEvent& change);
  engine::Routine ExpireCheck();

  OfPlayer m_Events;
  engine::Running m_Check;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<LocalizationModule> m_Localization;
  engine::Ref<ModeSlotsManager> m_Modes;
};

}  // namespace QV::Meta
