#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/LiveEventLook.h"
#include "game/gui/widgets/MainScreenPromoBase.h"
#include "game/social/FriendsManager.h"

namespace QV::Gui {

// The main screen's button for the events that run. It shows one after the other, with a mark if it is new or has a
// reward.
class MainScreenExtraShopPromoBoxGui : public MainScreenPromoBase {
 public:
  NEEDS(m_PlayerManager, m_FriendsManager)
  bool isUnlocked() const override { return !m_FriendsManager->GetCurrentEvents().empty(); }
  void ConnectEvents() override { refreshOn<Events::LiveEventsChanged>(); }
  void press() {
    if (m_Events[shown()].open) m_Events[shown()].open();
  }
  FIELDS(m_Thing, m_Picture, m_Caption, m_Name, m_Left)

 private:
  size_t Load() override {
    m_Events = m_FriendsManager->GetCurrentEvents();
    return m_Events.size();
  }
  void showCard(size_t index) override {
    const LiveEventCard& event = m_Events[index];
    showEvent(event, *m_Thing, *m_Picture);
    SetNotification(event.canClaim || event.isNew);
    m_Caption->setActive(event.canClaim);
    m_Name->object().setActive(!event.canClaim);
    m_Name->setText(event.shortName.empty() ? translated("ID_Event") : event.shortName);
    m_Left->Initialize([this, end = event.endTimestamp] { return m_PlayerManager->serverTime.secondsUntil(end); });
  }

  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Meta::FriendsManager> m_FriendsManager;
  std::vector<LiveEventCard> m_Events;
  Ref<RewardThingGui> m_Thing;
  Ref<RemoteImage> m_Picture;
  Ref<Object> m_Caption;  // "Claim"; seen in place of the name while a reward waits
  Ref<Label> m_Name;
  Ref<TimeUpdater> m_Left;
};
COMPONENT(MainScreenExtraShopPromoBoxGui)
OPERATION(MainScreenExtraShopPromoBoxGui, press)

}  // namespace QV::Gui
