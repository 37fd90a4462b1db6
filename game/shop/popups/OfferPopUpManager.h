#pragma once
#include "game/flow/events/IDueAtHome.h"
#include "game/flow/events/IReminder.h"
#include "game/flow/player/PlayerManager.h"
#include "game/requests/Rewards.h"
#include "game/shop/popups/PopUpRecords.h"
#include "lockstep/numbers/RandomSession.h"

namespace Corvane::Core {
class IAPModule;
}

namespace QV::Meta {

class CalendarsManager;
class OffersManager;
class SpecialOfferClient;
struct RuningCalendar;

// After a battle, opens one offer or calendar by itself on the main screen. For a player's first battles, a schedule
// says which one. Later it is a new one or, at times, the one that the player has seen least often.
class OfferPopUpManager : public GameManager, public IDueAtHome {
 public:
  NEEDS(m_PlayerManager, m_Tables, m_Persistence, m_Offers, m_Calendars, m_GuiModule, m_Reminders, m_Store)
  void Construct();
  engine::Task<> InitAsync() override;
  DueOrder order() const override { return DueOrder::Offers; }
  bool isDue() const override { return m_IsDue && canPay() && (!m_Triggered.empty() || isOnMainScreen()); }
  engine::Task<bool> Show() override;

  // The lower the value, the earlier the player is reminded of an offer: first those that end soon, then those for real
  // money, then those that are worth most. `limits`, in seconds, the shortest first: the shorter the limit within which
  // an offer ends, the more urgent it is.
  static int32_t ComputePopUpValue(const std::vector<int32_t>& limits, int64_t now, int32_t baseVal,
                                   int64_t expireTimestamp, const Server::Cost& cost);

 private:
  struct PopUp {
    std::string id;
    std::function<void()> open;
    int32_t value = INT32_MIN;  // of pop-ups shown equally often, the one with the lowest value comes
    int firstCount = 1;         // a new pop-up counts as shown so many times already
  };
  PopUp popUpOf(const SpecialOfferClient& offer) const;
  PopUp popUpOf(const RuningCalendar& calendar) const;
  int32_t rank(int32_t worth, int64_t end, const Server::Cost& cost) const;
  std::optional<PopUp> newOffer(const std::string& packId) const;  // `packId` empty: the one that is worth most
  std::vector<PopUp> reminders();

  void followPlayer();
  bool canPay() const;          // false: no offer opens, as its time would run while nobody can buy it
  bool isOnMainScreen() const;  // false: only the offer in m_Triggered opens
  bool showNew(const std::string& packId);
  void showReminder();
  void UpdateRemindBattles();
  void SaveData(const std::string& fullId, int count);
  int playedBattles() const { return m_PlayerManager->data.totalPlayedBattles(); }

  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<PersistenceModule> m_Persistence;
  engine::Ref<OffersManager> m_Offers;
  engine::OptionalRef<CalendarsManager> m_Calendars;
  engine::OptionalRef<GUIModule> m_GuiModule;
  engine::OptionalRef<Corvane::Core::IAPModule> m_Store;
  // What the player is reminded of besides offers and calendars: the pass, the piggy bank, VIP. If he was reminded of
  // several equally often, the first in this list comes.
  std::vector<IReminder*> m_Reminders;
  PopUpData m_PopUpData;
  RandomSession m_Random;
  // Another reminder, or another pop-up, may come once the player has played so many battles.
  int m_NextBattleReminder = 0, m_NextBattlePopUp = 0;
  std::string m_Triggered;  // packId of an offer that has just begun
  bool m_IsDue = false;
};

}  // namespace QV::Meta
