#include <numbers>

#include "engine/world/MeshImage.h"
#include "game/crates/CratesGui.h"
#include "game/crates/CratesManager.h"
#include "game/flow/player/Wallet.h"
#include "game/gui/crates/OpenCrateDialog.h"
#include "game/gui/widgets/MainScreenButtonBase.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"

namespace QV::Gui {
using Meta::CratesManager;

// One slot for a crate. Tokens fill it; then its crate waits, is unlocked, and can be opened.
class CrateGui : public GUIElement {
 public:
  NEEDS(m_CratesManager, m_Elements)
  void show(int slot) {
    m_Slot = slot;
    Initialize();
  }
  void Initialize() override {
    if (m_IsAnimating) return;
    const Meta::UnlockableCrateDataRaw& crate = m_CratesManager->GetSlot(m_Slot);
    if (!crate.haveCrate()) return showTokens(crate.tokens);
    const bool isReady = m_CratesManager->isReadyToOpen(m_Slot), isUnlocking = !isReady && crate.isStarted();
    const bool isQueued = m_CratesManager->GetQueuedCrateIndex() == m_Slot;
    showParts(true, isReady);
    m_Crate->setMesh(CratesGui::GetMesh(crate.crateId));
    m_Size = CratesGui::GetSizeScale(crate.crateId);
    m_IsUnlocking = isUnlocking && !isQueued;
    breathe();
    m_Left->setText(!isUnlocking ? CratesGui::GetName(crate.crateId, false, *m_Localization)
                    : isQueued   ? translated("ID_Queued")
                                 : NumberFormatting::FormatTime(std::max(m_Seconds, 0), *m_Localization));
    m_Filled->setColor(*paletteColor(isReady ? "reward" : isUnlocking ? "epic" : "friend"));
    m_Filled->setAmount(1);
    const std::string price = Meta::Wallet::textOf({Server::Currency::Gold, m_CratesManager->GetUnlockNowCost(m_Slot)});
    m_Word->setText(isReady                                         ? translated("ID_Open")
                    : !isUnlocking                                  ? translated("ID_Unlock")
                    : m_CratesManager->isFirstUnlockableCrateFree() ? translated("ID_Free")
                                                                    : translated("ID_Open") + " " + price);
  }
  void onFrame() override {
    const int seconds = m_CratesManager->secondsToUnlock(m_Slot);
    if (std::exchange(m_Seconds, seconds) != seconds) Initialize();
    breathe();
  }
  void onDisabled() override {
    m_IsAnimating = false;
    m_Nod.kill();
    m_Shrinking.kill();
    m_Whole->setAlpha(1);
    m_Whole->object().setLocalScale(Vector3::one());
    GUIElement::onDisabled();
  }

  // Tokens that a battle brought fly into the slot; if they fill it, its crate appears. If the same battle has filled
  // another slot, `former`, the tokens wait until the crate there has appeared.
  void gain(const CratesManager::UnlockCrateTokenProgress& gained, const CrateGui* former) {
    m_IsAnimating = true;
    start(showGain(gained, former));
  }
  // Lets a waiting crate nod, so that the player notices it. Several nod one after the other, in the order of `turn`.
  void nod(int turn) {
    constexpr float FIRST = 0.7f, EVERY = 2.6f, APART = 0.24f, ONE_WAY = 0.4f, HOW_FAR = 14;
    Rect& crate = *m_Crate->object().rect();
    stay();
    m_Nod = Sequence(this)
                .insert(float(turn) * APART, anchorYTo(crate, m_Rest - HOW_FAR, ONE_WAY).ease(Ease::InBack))
                .insert(float(turn) * APART + ONE_WAY, anchorYTo(crate, m_Rest, ONE_WAY).ease(Ease::OutBack))
                .atLeast(EVERY);
    m_Nod.delay(FIRST).loops(-1).unscaled();
  }
  void stay() {
    m_Nod.kill();
    m_Crate->object().rect()->setAnchoredPosition({0, m_Rest});
  }
  void onCreated() override { m_Rest = m_Crate->object().rect()->anchoredPosition().y; }

  void press() {
    if (m_IsAnimating) return;
    if (!m_CratesManager->GetSlot(m_Slot).haveCrate())
      return m_Elements->ShowTooltip(object(), translated("ID_MainScreenCrateTooltip", m_CratesManager->maxTokens()));
    if (m_CratesManager->isReadyToOpen(m_Slot)) (void)m_CratesManager->OpenUnlockableCrate(m_Slot);
    else m_EventAggregator->Publish(OpenCrateDialog{m_Slot});
  }
  FIELDS(m_Whole, m_Crate, m_Empty, m_Ready, m_Time, m_Left, m_Filled, m_Word)

 private:
  void showParts(bool isCrate, bool isReady) {
    m_Crate->object().setActive(isCrate);
    m_Time->setActive(isCrate);
    m_Empty->setActive(!isCrate);
    m_Ready->setActive(isReady);
    m_Filled->object().setActive(true);
    m_Word->setAlpha(1);
  }
  // Only the crate that is being unlocked grows and shrinks.
  void breathe() {
    constexpr float IN = 0.89f, OUT = 0.97f;
    constexpr double ONE_WAY = 1.5;  // seconds
    const float part = 0.5f - 0.5f * float(std::cos(Time::unscaledNow() / ONE_WAY * std::numbers::pi));
    m_Crate->object().setLocalScale(Vector3::one() * m_Size * (m_IsUnlocking ? mix(IN, OUT, part) : 1));
  }
  void showTokens(int tokens) {
    const int needed = m_CratesManager->maxTokens();
    const bool isNext = m_Slot == m_CratesManager->GetIndexSlotWithTokenProgress() || m_IsAnimating;
    showParts(false, false);
    m_Filled->object().setActive(isNext && tokens > 0);
    m_Filled->setColor(paletteColor("epic")->withAlpha(0.6f));
    m_Filled->setAmount(float(tokens) / float(needed));
    m_Word->setText(isNext ? "<icon=cube> " + NumberFormatting::Format(tokens) + "/" + NumberFormatting::Format(needed)
                           : translated("ID_EmptySlot"));
    m_Word->setAlpha(isNext ? 1 : 0.6f);
  }

  Routine showGain(CratesManager::UnlockCrateTokenProgress gained, const CrateGui* former) {
    constexpr float SOON = 0.7f, FLIGHT = 1, COUNT = 1, SHRINK = 0.3f, GROW = 0.6f;
    const int all =
        gained.isCompleteTokenProgressing ? m_CratesManager->maxTokens() : m_CratesManager->GetSlot(m_Slot).tokens;
    const int before = all - gained.receivedTokens;
    showTokens(before);
    co_await unscaledSeconds(SOON);
    co_await until([&] { return !former || !former->m_IsAnimating; });
    co_await until([this] { return m_GuiModule->visibleDialogs.empty(); });  // waits until all dialogs are closed
    if (auto* window = object().above<GUIWindow>()) {
      const Vector3 top = window->object().position() +
                          Vector3{0, window->object().rect()->size().y * 0.42f, 0} * window->object().scale().y;
      m_Elements->ShowFlyingIcon(*window, top, *m_Empty, gained.receivedTokens, FlyingIcon::Token);
    }
    co_await unscaledSeconds(FLIGHT);
    for (const double begin = Time::unscaledNow(); Time::unscaledNow() < begin + COUNT;) {
      showTokens(mix(before, all, float((Time::unscaledNow() - begin) / COUNT)));
      co_await nextFrame();
    }
    showTokens(all);
    if (gained.isCompleteTokenProgressing) {
      co_await unscaledSeconds(0.1);
      m_Shrinking = Sequence(this)
                        .append(scaleTo(m_Whole->object(), 0, SHRINK).ease(Ease::InBack))
                        .join(fadeTo(*m_Whole, 0, SHRINK));
      m_Shrinking.unscaled();
      co_await unscaledSeconds(SHRINK + 0.1);
    }
    m_IsAnimating = false;
    Initialize();
    if (gained.isCompleteTokenProgressing) {
      scaleTo(m_Whole->object(), 1, GROW).ease(Ease::OutBack).unscaled();
      fadeTo(*m_Whole, 1, SHRINK).unscaled();
    }
  }

  Ref<CratesManager> m_CratesManager;
  GUIReference<SpecialElementsOverlay> m_Elements;
  int m_Slot = 0, m_Seconds = -1;
  bool m_IsAnimating = false;
  bool m_IsUnlocking = false;
  float m_Rest = 0;  // the height at which the slot's crate stands
  float m_Size = 1;  // scale of the crate
  Sequence m_Nod, m_Shrinking;
  Ref<Group> m_Whole;
  Ref<MeshImage> m_Crate;
  Ref<Object> m_Empty, m_Ready, m_Time;
  Ref<Image> m_Filled;
  Ref<Label> m_Word, m_Left;
};
COMPONENT(CrateGui)
OPERATION(CrateGui, press)

// The main screen's row of four crate slots. It appears with the player's first crate.
class MainScreenCratesGui : public MainScreenButtonBase {
 public:
  NEEDS(m_CratesManager)
  bool isUnlocked() const override { return m_CratesManager->hadCrates(); }
  void Initialize() override {
    m_Slots->show<CrateGui>(std::vector{0, 1, 2, 3});
    showGains();
    const std::vector<int> waiting = m_CratesManager->GetNoticeMeAnimationShowFor();
    for (int slot = 0; slot < Meta::CratesDataRaw::SLOTS; slot++) {
      const auto place = std::find(waiting.begin(), waiting.end(), slot);
      if (place == waiting.end()) view(slot).stay();
      else view(slot).nod(int(place - waiting.begin()));
    }
  }
  void ConnectEvents() override { refreshOn<Events::UnlockableCratesDataChanged>(); }
  FIELDS(m_Slots)

 private:
  CrateGui& view(int slot) const { return *m_Slots->tile(slot).get<CrateGui>(); }
  void showGains() {
    auto gains = std::exchange(m_CratesManager->newTokensProgress, {});
    std::ranges::stable_partition(gains, &CratesManager::UnlockCrateTokenProgress::isCompleteTokenProgressing);
    const CrateGui* former = nullptr;
    for (const auto& gain : gains) {
      CrateGui& place = view(gain.index);
      place.gain(gain, former);
      former = &place;
    }
  }

  Ref<CratesManager> m_CratesManager;
  Ref<Tiles> m_Slots;
};
COMPONENT(MainScreenCratesGui)

}  // namespace QV::Gui
