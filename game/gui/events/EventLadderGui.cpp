#include "game/gui/events/EventLadderGui.h"

#include "game/flow/events/RewardEvents.h"
#include "game/gui/events/EventHeadGui.h"
#include "game/gui/widgets/ShopTagGui.h"
#include "game/gui/widgets/TwoWayRow.h"

namespace QV::Gui {

COMPONENT(EventHeadGui)
COMPONENT(EventLadderGui)
OPERATION(EventLadderGui, buyPass)

// A row for one tier of an event: its reward for everybody, its reward for players with the pass, and the points it
// takes.
class ProgressLineToWRecord : public TwoWayRow {
 public:
  void FirstInitialize() override { m_Highlight->setSiblingIndex(0); }  // behind the rewards
  void show(const Meta::LadderEvent& event, int tier, const std::function<void(bool isPass)>& claim) {
    const bool isThere = tier < int(event.tiers().size());  // the event may end while the player looks at it
    object().setActive(isThere);
    if (!isThere) return;
    const int need = event.GetTotalPointsForLevel(tier), next = event.GetTotalPointsForLevel(tier + 1);
    const bool isReached = event.currentPoints() >= need;
    InitializeLevel(tier + 1, isReached, isReached && (event.currentPoints() < next || need == next));
    m_Highlight->setActive(event.tiers()[size_t(tier)].highlighted);
    m_Points->setText(NumberFormatting::Format(need));
    m_Points->setColor(*paletteColor(isReached ? "white" : "dim"));
    const auto tile = [&](bool isPass) {
      using State = RewardBoxGui::State;
      const bool needsPass = isPass && !event.havePassPurchased();
      const State state = event.IsClaimed(tier, isPass)  ? State::Claimed
                          : event.CanClaim(tier, isPass) ? State::Claimable
                          : needsPass || isReached       ? State::Offered
                                                         : State::Locked;
      return Tile{event.rewardOf(tier, isPass), state,
                  state == State::Claimable ? [=] { claim(isPass); } : std::function<void()>(), needsPass};
    };
    TwoWayRow::show(tile(false), event.havePassOffer() ? tile(true) : Tile{});
  }
  FIELDS(m_Highlight, m_Points)

 private:
  Ref<Object> m_Highlight;
  Ref<Label> m_Points;
};
COMPONENT(ProgressLineToWRecord)

void EventLadderGui::show(Meta::LadderEvent& event) {
  m_Event = event;
  showPass();
  showTiers();
}

void EventLadderGui::showTiers() {
  const int tiers = int(m_Event->tiers().size());
  m_Track->show(tiers, [this](int level, Object& row) {
    const int tier = level - 1;
    row.get<ProgressLineToWRecord>()->show(*m_Event, tier, [this, tier](bool isPass) { (void)claim(tier, isPass); });
  });
  m_Track->InitializeBigBar(m_Event->reachedTiers(), m_Event->partOfNextTier());
}

void EventLadderGui::showPass() {
  const bool canBuy = m_Event->havePassOffer() && !m_Event->havePassPurchased();
  m_Column->setActive(m_Event->havePassOffer());
  m_PassTag->setActive(m_Event->havePassOffer());
  m_Strip->setActive(canBuy);
  m_View->setOffsets({m_View->offsetMin().x, canBuy ? m_Strip->rect()->size().y : 0}, m_View->offsetMax());
  m_Value->setText(passSign(m_Event->passValue(), *m_Localization));
  m_Price->show(m_Event->passCost());
}

Task<> EventLadderGui::buy() {
  auto wait = Wait();
  co_await m_Event->PurchasePass();
}
Task<> EventLadderGui::claim(int tier, bool isPass) {
  auto wait = Wait();
  const auto rewards = co_await m_Event->ClaimTier(tier, isPass);
  if (rewards) m_EventAggregator->Publish(Events::RewardsGranted{*rewards, ""});
}

}  // namespace QV::Gui
