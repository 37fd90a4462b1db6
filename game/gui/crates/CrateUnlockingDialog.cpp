#include "engine/interface/Layout.h"
#include "game/crates/CratesGui.h"
#include "game/crates/CratesManager.h"
#include "game/flow/events/IOffers.h"
#include "game/gui/crates/CrateContentGui.h"
#include "game/gui/crates/OpenCrateDialog.h"
#include "game/gui/widgets/WatchAdIconGui.h"
#include "game/progression/XpPoolManager.h"

namespace QV::Gui {

// What the player can do with a locked crate: start its unlocking, shorten the wait, or open it at once for gold.
class CrateUnlockingDialog : public GUIDialog {
 public:
  NEEDS(m_CratesManager, m_AdsManager, m_Vip, m_Offers)
  void ShowFor(const OpenCrateDialog& pressed) {
    m_Slot = pressed.slot;
    ShowDialog();
  }

  void Initialize() override {
    const Meta::UnlockableCrateDataRaw& crate = m_CratesManager->GetSlot(m_Slot);
    if (!crate.haveCrate()) return;
    m_Title->setText(CratesGui::GetName(crate.crateId, true, *m_Localization));
    m_Content->show(crate.crateId);
    m_VipBanner->setActive(m_Vip && !m_Vip->haveActiveVip() && m_Offers && m_Offers->shopUnlocked() &&
                           !m_CratesManager->isFirstUnlockableCrateFree());
    showActions();
  }
  void ConnectEvents() override {
    refreshOn<Events::UnlockableCratesDataChanged, Events::VipChangedEvent, Events::SkipAdsReceived>();
    hear<Events::AdRewardedStateChanged>([this](auto&) { showActions(); });
    start(fadePriceIn());
  }

  void onFrame() override {
    const std::pair times(m_CratesManager->secondsToUnlock(m_Slot), m_CratesManager->GetUnlockingSlotIndex());
    if (std::exchange(m_Times, times) != times && m_CratesManager->GetSlot(m_Slot).haveCrate()) showActions();
  }

  void begin() {
    if (m_CratesManager->isReadyToOpen(m_Slot)) return openNow();
    const bool isFirst = m_CratesManager->isFirstUnlockableCrateFree(), isBusy = isOtherUnlocking();
    if (isFirst && (isBusy || m_CratesManager->GetSlot(m_Slot).isStarted())) return openNow();
    (void)m_CratesManager->StartUnlockingCrate(m_Slot, isBusy);
    if (!isFirst) HideDialog();
  }
  void openNow() {
    (void)m_CratesManager->OpenUnlockableCrate(m_Slot);
    HideDialog();
  }
  void watchAd() { (void)shorten(m_Slot); }
  FIELDS(m_Window, m_Title, m_Content, m_Choices, m_State, m_Start, m_Shorten, m_Now, m_First, m_FirstWord,
         m_FirstPrice, m_VipBanner)

 private:
  bool isOtherUnlocking() const {
    const int unlocking = m_CratesManager->GetUnlockingSlotIndex();
    return unlocking != Meta::CratesManager::NONE && unlocking != m_Slot;
  }
  std::string timeText(int seconds) const { return NumberFormatting::FormatTime(seconds, *m_Localization); }

  Task<> shorten(int slot) {
    const bool isWatched = co_await m_AdsManager->ShowRewardedAd("crate_reduce_time");
    if (isWatched) m_CratesManager->shortenByAd(slot);
  }

  // On tall screens, the price comes where the player has just tapped the crate. So it takes no tap for a second.
  Routine fadePriceIn() {
    constexpr double SECONDS = 1;
    auto& group = *m_Now->get<Group>();
    m_Now->setEnabled(false);
    group.setAlpha(0);
    co_await endOfFrame();  // the first picture may take long
    co_await nextFrame();
    const double shown = Time::unscaledNow();
    while (Time::unscaledNow() < shown + SECONDS) {
      group.setAlpha(float((Time::unscaledNow() - shown) / SECONDS));
      co_await nextFrame();
    }
    group.setAlpha(1);
    m_Now->setEnabled(true);
  }

  void showActions() {
    const bool isStarted = m_CratesManager->GetSlot(m_Slot).isStarted(), isBusy = isOtherUnlocking();
    const bool isReady = m_CratesManager->isReadyToOpen(m_Slot);
    const bool isQueued = m_CratesManager->GetQueuedCrateIndex() == m_Slot;
    const bool isRoom = m_CratesManager->GetQueuedCrateIndex() == Meta::CratesManager::NONE;
    const int seconds = m_CratesManager->secondsToUnlock(m_Slot);
    const std::string inAll = " <icon=clock> " + timeText(m_CratesManager->GetFullUnlockMinutes(m_Slot) * 60);
    m_State->setText(isReady     ? ""
                     : isQueued  ? translated("ID_Queued") + inAll
                     : isStarted ? translated("ID_CrateUnlocksIn", timeText(seconds))
                     : isBusy    ? translated("ID_CrateWaits")
                                 : "");
    m_State->object().setActive(!m_State->text().empty());
    const bool canStart = !isBusy || (m_CratesManager->canQueue() && isRoom);
    // The button is shown even if it can't be pressed, as its text says how long unlocking takes.
    m_Start->object().setActive(isReady || !isStarted);
    m_Start->setInteractable(isReady || canStart);
    const char* start = isBusy && canStart ? "ID_UnlockNext" : "ID_Unlock";
    m_Start->get<Label>()->setText(isReady ? translated("ID_Open") : translated(start) + inAll);
    m_Shorten->object().setActive(canShorten(seconds));
    m_Shorten->setInteractable(m_AdsManager && m_AdsManager->haveRewardedAd());
    m_Shorten->get<Label>()->setText(WatchAdIconGui::sign(m_AdsManager.get()) + "−" +
                                     timeText(m_CratesManager->GetAdReduceTimeInSec(m_Slot)));
    m_Now->get<Label>()->setText(translated("ID_OpenNow") + " <icon=Gold> " +
                                 NumberFormatting::Format(m_CratesManager->GetUnlockNowCost(m_Slot)));
    m_Now->object().setActive(!isReady);
    const bool isFirst = m_CratesManager->isFirstUnlockableCrateFree() && !isReady;
    m_First->setActive(isFirst);
    if (isFirst) {
      for (auto& other : {m_Start, m_Shorten, m_Now}) other->object().setActive(false);
      showFirst(isStarted || isBusy);
    }
    constexpr float AROUND = 200;  // height of the title, and of the gaps between the parts
    m_Choices->get<Layout>()->rebuild();
    m_Content->fit(*m_Window, AROUND + m_Choices->rect()->size().y);
  }
  // For the player's first crate: he sees that crates take time, and then gets this one at once for free.
  void showFirst(bool isFree) {
    const int seconds = m_CratesManager->GetFullUnlockMinutes(m_Slot) * 60;
    m_FirstWord->setText(translated(isFree ? "ID_OpenNow" : "ID_Unlock"));
    m_FirstPrice->setText(isFree ? translated("ID_Free") : "<icon=clock> " + timeText(seconds));
    m_FirstPrice->get<Image>()->setColor(*paletteColor(isFree ? "good" : "white"));
  }
  bool canShorten(int seconds) const {
    const Meta::UnlockableCrateDataRaw& crate = m_CratesManager->GetSlot(m_Slot);
    return m_AdsManager && crate.isStarted() && !crate.waitingToServer &&
           m_CratesManager->GetQueuedCrateIndex() != m_Slot && m_CratesManager->CanAdForSlot(m_Slot) &&
           seconds >= m_CratesManager->minTimeToShowShortenAd() && m_CratesManager->GetAdReduceTimeInSec(m_Slot) > 0;
  }

  Ref<Meta::CratesManager> m_CratesManager;
  OptionalRef<Meta::AdsManager> m_AdsManager;
  OptionalRef<Meta::IVip> m_Vip;
  OptionalRef<IOffers> m_Offers;
  int m_Slot = 0;
  // What the buttons were last drawn for: the seconds until this crate is unlocked, and the slot that is being
  // unlocked.
  std::pair<int, int> m_Times;
  Ref<Label> m_Title, m_State, m_FirstWord, m_FirstPrice;
  Ref<Rect> m_Window;
  Ref<Object> m_Choices, m_First, m_VipBanner;
  Ref<CrateContentGui> m_Content;
  Ref<Button> m_Start, m_Shorten, m_Now;
};
COMPONENT(CrateUnlockingDialog)
OPERATION(CrateUnlockingDialog, begin)
OPERATION(CrateUnlockingDialog, openNow)
OPERATION(CrateUnlockingDialog, watchAd)
OPENED_BY(CrateUnlockingDialog, OpenCrateDialog)

}  // namespace QV::Gui
