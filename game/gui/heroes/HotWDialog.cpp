/*
 * Presents the hero of the week in a label, in a button on the main screen, and in a dialog that
 * both of them open through the same event. The state comes from one manager, which also carries
 * out claims and purchases. The label and the button allow for a missing manager, while the dialog
 * takes it by reference and needs it. The dialog's Initialize draws everything from the manager,
 * so events and wallet changes simply run it again.
 */
#include "engine/world/MeshImage.h"
#include "game/flow/events/RewardEvents.h"
#include "game/gui/heroes/HotWLabelGui.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/widgets/MainScreenButtonBase.h"
#include "game/gui/widgets/PriceButtonGui.h"
#include "game/gui/widgets/RewardBoxGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"

namespace QV::Gui {

// Carries no data, because the dialog asks the manager for the hero itself.
struct OpenHotW {};

static std::string bonusText(const Meta::HeroOfTheWeekManager& week) {
  // Adding 0.5 rounds to the nearest whole percent, as the cast just cuts off the fraction. A
  // multiplier of 1.15 can come out as 14.99999, which would give 14% instead of 15%. This
  // rounding holds for multipliers of 1 and above.
  return std::to_string(int((week.multiplier() - 1) * 100 + 0.5f)) + "%";
}

COMPONENT(HotWLabelGui)
OPERATION(HotWLabelGui, press)

void HotWLabelGui::show(const Meta::PlayerLegend& hero) {
  // Without a manager, or for any other hero, the whole label is hidden.
  object().setActive(m_Week && m_Week->isHeroOfTheWeek(hero));
  m_Claim->setActive(m_Week && m_Week->CanClaimAnything());
}
void HotWLabelGui::press() { m_EventAggregator->Publish(OpenHotW()); }

// The way there from the main screen.
class MainScreenHotWButton : public MainScreenButtonBase {
 public:
  void Construct(Meta::HeroOfTheWeekManager* week) { m_Week = week; }
  bool isUnlocked() const override { return m_Week && m_Week->haveActive(); }
  void Initialize() override {
    // The return also protects the lines below, which use the manager and its hero without a
    // check.
    if (!isUnlocked()) return object().setActive(false);
    m_Face->setMesh(m_Week->hero()->definitionName());
    m_Caption->setText("+" + bonusText(*m_Week) + " XP");
    SetNotification(m_Week->needPopUpHotw() || m_Week->CanClaimAnything());
  }
  void ConnectEvents() override { RefreshOn<Events::HotWRewardClaimed, Events::HotwRefreshed>(); }
  void press() { m_EventAggregator->Publish(OpenHotW()); }
  FIELDS(m_Face, m_Caption)

 private:
  Ref<Meta::HeroOfTheWeekManager> m_Week;
  Ref<MeshImage> m_Face;
  Ref<Label> m_Caption;
};
COMPONENT(MainScreenHotWButton)
OPERATION(MainScreenHotWButton, press)

// A reward of the week, and the points that lead to it.
class ProgressLineHotWRecord : public GUIElement {
 public:
  void show(const Server::RewardDataRaw& reward, int points, RewardBoxGui::State state, std::function<void()> claim) {
    // The callback goes on to the box, so this record handles no press itself.
    m_Box->show(reward, state, std::move(claim));
    m_Points->setText("<icon=star> " + NumberFormatting::Format(points));
    m_Points->setColor(*paletteColor(state == RewardBoxGui::State::Locked ? "dim" : "action"));
  }
  FIELDS(m_Box, m_Points)

 private:
  Ref<RewardBoxGui> m_Box;
  Ref<Label> m_Points;
};
COMPONENT(ProgressLineHotWRecord)

// Something that is sold while the week lasts.
class HotWDealGui : public GUIElement {
 public:
  void show(const Meta::HeroOfTheWeekManager::Deal& deal, std::function<void()> buy) {
    m_Buy = std::move(buy);
    // A deal with nothing left stays in view, but looks claimed and loses its price.
    m_Box->show(deal.item.reward, deal.left > 0 ? RewardBoxGui::State::Shown : RewardBoxGui::State::Claimed);
    m_Price->object().setActive(deal.left > 0);
    m_Price->show(deal.item.cost);
  }
  void press() { m_Buy(); }
  FIELDS(m_Box, m_Price)

 private:
  std::function<void()> m_Buy;
  Ref<RewardBoxGui> m_Box;
  Ref<PriceButtonGui> m_Price;
};
COMPONENT(HotWDealGui)
OPERATION(HotWDealGui, press)

class HotWDialog : public GUIDialog {
 public:
  void Construct(Meta::HeroOfTheWeekManager& week, Meta::PlayerManager& playerManager) {
    m_Week = week;
    m_PlayerManager = playerManager;
  }
  void ShowFor(const OpenHotW&) { ShowDialog(); }

  void Initialize() override {
    Meta::PlayerLegend* hero = m_Week->hero();
    // Without a hero there is nothing to draw, so the dialog keeps what it showed before, and the
    // week isn't marked as seen.
    if (!hero) return;
    m_Model->show(HeroLook::of(*hero));
    m_Name->setText(hero->name());
    m_What->setText(Text("ID_HotWDescriptionXY", hero->name(), bonusText(*m_Week)));
    m_Left->Initialize([this] { return m_Week->secondsToEnd(); });
    m_Points->setText(Text("ID_HotWPointsX", NumberFormatting::Format(m_Week->currentPoints())));
    m_Tiers->show(int(m_Week->tiers().size()), [this](int i, Object& tier) {
      using enum RewardBoxGui::State;
      // Claimed is tested first, so a tier that has been taken never offers itself again. One that
      // is neither claimed nor claimable is locked.
      const auto state = m_Week->IsClaimed(i) ? Claimed : m_Week->CanClaim(i) ? Claimable : Locked;
      // Only a claimable tier gets a callback, the others get an empty function. The tier number
      // is captured by value, as the press comes after this loop has moved on.
      tier.get<ProgressLineHotWRecord>()->show(
          m_Week->tiers()[size_t(i)].reward, m_Week->GetTotalPointsForLevel(i), state,
          state == Claimable ? [this, i] { (void)claim(i); } : std::function<void()>());
    });
    const auto deals = m_Week->deals();
    m_Shop->setActive(!deals.empty());
    m_Tokens->setText("<icon=HeroTokens> " +
                      NumberFormatting::Format(m_PlayerManager->data.wallet.Get(Server::Currency::HeroTokens)));
    m_Deals->show(int(deals.size()), [&](int i, Object& tile) {
      // The button keeps its own copy of the deal, since the local list is gone by the time of a
      // press.
      tile.get<HotWDealGui>()->show(deals[size_t(i)], [this, deal = deals[size_t(i)]] { m_Week->Purchase(deal); });
    });
    m_Week->SetHotWSeen();
  }
  void ConnectEvents() override {
    RefreshOn<Events::HotWRewardClaimed, Events::HotwRefreshed>();
    // A purchase or a reward changes the wallet, and drawing everything again keeps the token
    // count right. The arguments of the signal aren't needed for that.
    Hear(m_PlayerManager->data.wallet.CurrencyChanged, [this](auto...) { Initialize(); });
    // Closes the dialog when the week ends, so that no tiers or deals of a finished week stay on
    // the screen.
    Hear<Events::HotwExpired>([this](auto&) { HideDialog(); });
  }
  void showHero() {
    HideDialog();
    m_EventAggregator->Publish(Events::OpenHeroDetails{m_Week->hero()});
  }
  FIELDS(m_Model, m_Name, m_What, m_Left, m_Points, m_Tiers, m_Shop, m_Tokens, m_Deals)

 private:
  // The press starts this task and doesn't wait for its result. The tiers aren't redrawn here, but
  // through the events that the dialog refreshes on.
  Task<> claim(int tier) {
    // Kept in a variable so that it lasts across the co_await until the task ends.
    auto wait = Wait();
    const auto rewards = co_await m_Week->ClaimTier(tier);
    // A claim that brings no result ends quietly, without a window for rewards.
    if (rewards) m_EventAggregator->Publish(Events::RewardsGranted{*rewards, ""});
  }
  Ref<Meta::HeroOfTheWeekManager> m_Week;
  Ref<HeroImage> m_Model;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Label> m_Name, m_What, m_Points, m_Tokens;
  Ref<TimeUpdater> m_Left;
  Ref<Tiles> m_Tiers, m_Deals;
  Ref<Object> m_Shop;
};
COMPONENT(HotWDialog)
OPERATION(HotWDialog, showHero)
OPENED_BY(HotWDialog, OpenHotW)

}  // namespace QV::Gui
