#include "game/gui/home/EventModePanelGui.h"

#include "game/gui/widgets/RewardGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/match/modes/ModeSlotsManager.h"

namespace QV::Gui {
using Meta::FillState, Meta::ModeSlotsManager;

// A slot for a reward: one that a battle has filled, or will fill.
class EventModeRewardSlotGui : public GUIElement {
 public:
  NEEDS(m_LegendsManager)
  void show(const Meta::EventModeSlotRewardRaw& slot, int number, bool isNext) {
    const bool isFilled = slot.fillState != FillState::notFilled;
    const Color color = *paletteColor(slot.fillState == FillState::win     ? "action"
                                      : slot.fillState == FillState::draw  ? "friend"
                                      : slot.fillState == FillState::loose ? "enemy"
                                                                           : "white");
    get<Image>()->setColor(color.withAlpha(!isFilled ? 0.12f : slot.fillState == FillState::loose ? 0.2f : 0.45f));
    m_Number->get<Image>()->setColor(isFilled ? color : *paletteColor("friend"));
    m_Number->setText(NumberFormatting::Format(number));
    const auto reward = isFilled && slot.reward ? RewardLook::of(*slot.reward, *m_LegendsManager) : std::nullopt;
    m_Reward->object().setActive(reward.has_value());
    if (reward) m_Reward->show(*reward);
    m_RewardLabel->setText(reward ? reward->amountText() : "");
    m_Defeat->setActive(isFilled && !slot.reward);
    m_Question->setActive(!isFilled && !isNext);
    m_Play->setActive(!isFilled && isNext);
    m_Vip->setActive(slot.vipOnly);
    m_BottomLabel->setText(slot.fillState == FillState::win     ? translated("ID_Victory")
                           : slot.fillState == FillState::draw  ? translated("ID_Draw")
                           : slot.fillState == FillState::loose ? translated("ID_Defeat")
                                                                : "");
  }
  FIELDS(m_Number, m_Reward, m_RewardLabel, m_Defeat, m_Question, m_Play, m_Vip, m_BottomLabel)

 private:
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<RewardGui> m_Reward;
  Ref<Label> m_Number, m_RewardLabel, m_BottomLabel;
  Ref<Object> m_Defeat, m_Question, m_Play, m_Vip;
};
COMPONENT(EventModeRewardSlotGui)

COMPONENT(EventModePanelGui)

bool EventModePanelGui::isThere(bool isForParty) const {
  const auto mode = m_ModeSlotsManager->GetModeForSlot(ModeSlotsManager::EVENT_MODE_SLOT);
  return mode && (mode->isForFriends() || !isForParty);
}

void EventModePanelGui::Initialize() {
  const auto* event = m_ModeSlotsManager->GetEventPlayerdata();
  if (!event) return;
  const auto mode = m_ModeSlotsManager->GetModeForSlot(ModeSlotsManager::EVENT_MODE_SLOT);
  InitCore(ModeSlotsManager::EVENT_MODE_SLOT, m_ModeSlotsManager->GetEventModeExpireTime());
  const auto& slots = event->slots;
  const auto isFilled = [](const auto& slot) { return slot.fillState != FillState::notFilled; };
  const bool isWaiting = secondsUntil(event->canFillAfter) > 0, canClaim = event->canClaim();
  m_ReInitTime = isWaiting ? event->canFillAfter : -1;
  m_Plate->setInteractable(true);
  m_ClaimRewardsPart->setActive(canClaim);
  m_RewardSlots->object().setActive(!isWaiting);
  m_RewardSlots->show(int(slots.size()), [&](int i, Object& tile) {
    tile.get<EventModeRewardSlotGui>()->show(slots[size_t(i)], i + 1, i > 0 && isFilled(slots[size_t(i) - 1]));
  });
  m_BottomNoteText->setText(isWaiting || canClaim ? ""
                            : std::ranges::none_of(slots, isFilled) && mode
                                ? translated("ID_PlayXToRevealRewards", translated(mode->config.NameLoc))
                                : translated("ID_Finish6BattlesToClaim"));
  m_NewRewardsInTime->object().setActive(isWaiting);
  m_NewRewardsInTime->Initialize([this] { return secondsUntil(m_ReInitTime); });
}
void EventModePanelGui::ConnectEvents() { refreshOn<Events::EventModeSlotChanged>(); }
void EventModePanelGui::onFrame() {
  if (m_ReInitTime >= 0 && secondsUntil(m_ReInitTime) <= 0) Initialize();
}

void EventModePanelGui::press() {
  const auto* event = m_ModeSlotsManager->GetEventPlayerdata();
  if (!event) return;
  if (event->canClaim()) (void)ClaimRewards();
  else (void)choose(ModeSlotsManager::EVENT_MODE_SLOT);
}

// Even if the server refuses, the panel is filled anew: the player can try to claim the same rewards again.
Task<> EventModePanelGui::ClaimRewards() {
  m_Plate->setInteractable(false);
  const auto wait = Wait();
  co_await m_ModeSlotsManager->ClaimModeSlot();
  Initialize();
}

}  // namespace QV::Gui
