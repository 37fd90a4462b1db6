/*
 * Shows a store's level together with a countdown that runs between two readings of it. Initialize
 * reads the level, keeps the time of the next refill and whether the store is full, and sets the
 * buttons for the video and the subscription. From then on onFrame only updates the countdown,
 * until the refill is due and Initialize reads everything anew. Changes in the pool, the ads or
 * the subscription also lead back to Initialize.
 */
#include "framework/gui/WindowKit.h"
#include "game/flow/events/ShopEvents.h"
#include "game/gui/widgets/MainScreenButtonBase.h"
#include "game/gui/widgets/XpBatteryGui.h"
#include "game/progression/AdsManager.h"

namespace QV::Gui {

// Shows how much extra experience is stored for the next battles, and when more of it comes. Players can fill the store
// by watching a video, and subscribers have a larger one.
class MainScreenXpPartGui : public MainScreenButtonBase {
 public:
  NEEDS(m_XpPoolManager, m_AdsManager, m_Vip)
  bool isUnlocked() const override { return m_XpPoolManager->isUnlocked(); }

  void Initialize() override {
    const auto level = m_XpPoolManager->GetValuesForUI();
    m_NextRefill = level.nextRefill;
    m_IsFull = level.isFull;
    m_Battery->Initialize(level.xp);
    m_Battery->ShowTooltipIfNeeded();
    m_Ad->setActive(!level.isFull && m_XpPoolManager->canAd() && m_AdsManager->haveRewardedAd());
    m_AdRestoreText->setText(translated("ID_SymbolPlusX", m_XpPoolManager->fillAd()));
    const bool canSubscribe = m_Vip && !m_Vip->haveActiveVip();
    m_Plus->setActive(canSubscribe);
    m_Panel->setInteractable(canSubscribe);
    // No countdown shows -1, so showTime() writes the text even if the seconds are the same as
    // before, such as 0 when the store has just become full.
    m_Seconds = -1;
    showTime();
  }
  void ConnectEvents() override {
    hear(*m_XpPoolManager, [this](auto&) { Initialize(); });
    refreshOn<Events::AdRewardedStateChanged, Events::VipChangedEvent>();
  }
  // Without a coming refill secondsLeft() is 0 as well, so refills() is asked too; otherwise
  // Initialize would run in every frame.
  void onFrame() override { secondsLeft() > 0 || !refills() ? showTime() : Initialize(); }

  void refill() { (void)m_XpPoolManager->RefillByAd(); }
  void offerVip() { m_EventAggregator->Publish(Events::OpenVipOffer{}); }
  FIELDS(m_Battery, m_Text, m_Ad, m_AdRestoreText, m_Plus, m_Panel)

 private:
  bool refills() const { return m_NextRefill != Meta::XpPoolManager::NEVER; }
  int secondsLeft() const { return refills() ? m_XpPoolManager->secondsUntil(m_NextRefill) : 0; }
  void showTime() {
    const int seconds = secondsLeft();
    // Stores the new count and compares the old one, so the text is built once per second shown,
    // not once per frame.
    if (std::exchange(m_Seconds, seconds) == seconds) return;
    m_Text->setText(m_IsFull     ? translated("ID_FullyCharged")
                    : !refills() ? ""
                                 : translated("ID_PlusXInY", m_XpPoolManager->fillXp(),
                                              NumberFormatting::FormatTime(seconds, *m_Localization)));
  }

  Ref<Meta::XpPoolManager> m_XpPoolManager;
  Ref<Meta::AdsManager> m_AdsManager;
  OptionalRef<Meta::IVip> m_Vip;
  Ref<XpBatteryGui> m_Battery;
  Ref<Label> m_Text, m_AdRestoreText;
  Ref<Object> m_Ad, m_Plus;
  Ref<Button> m_Panel;
  int64_t m_NextRefill = 0;  // server time
  bool m_IsFull = false;
  int m_Seconds = -1;  // seconds until the next refill, as shown now
};
COMPONENT(MainScreenXpPartGui)
OPERATION(MainScreenXpPartGui, refill)
OPERATION(MainScreenXpPartGui, offerVip)

}  // namespace QV::Gui
