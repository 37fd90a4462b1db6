#include "game/gui/home/ModeSelectSlotPanelGui.h"

#include "game/flow/events/OpenProgressWindows.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/progression/SeasonPassManager.h"
#include "game/progression/TrophyRoadManager.h"

namespace QV::Gui {

COMPONENT(ModeSelectSlotPanelGui)

ModeSelectSlotPanelGui::State ModeSelectSlotPanelGui::DecideState() const {
  if (!m_ModeSlotsManager->GetModeForSlot(m_CfgRow->SlotID)) return State::Loading;
  if (!m_ModeSlotsManager->IsUnlocked(m_CfgRow->UnlockGroup)) return State::Lock;
  return m_ModeSlotsManager->IsSlotRevealed(m_CfgRow->SlotID) ? State::Normal : State::TapToReveal;
}

void ModeSelectSlotPanelGui::show(const ModeSlotsRow& row) {
  m_CfgRow = row;
  m_CurrentState = DecideState();
  m_Revealing.kill();
  const auto* slot = m_ModeSlotsManager->GetSlot(row.SlotID);
  InitCore(row.SlotID, slot ? slot->modeExpire : 0);
  m_Loading->setActive(m_CurrentState == State::Loading);
  m_New->object().setActive(m_CurrentState == State::TapToReveal);
  m_New->setAlpha(1);
  m_OtherThanChosen->setActive(row.SlotID != m_ModeSlotsManager->selectedSlot());
  m_Words->setLocalScale(Vector3::one());
  m_Tap->setAlpha(1);
  m_Locked->setActive(m_CurrentState == State::Lock);
  m_Plate->setInteractable(m_CurrentState != State::Loading);
  const bool isReady = m_ModeSlotsManager->IsReadyToUnlock(row.UnlockGroup);
  m_Padlock->setActive(!isReady);
  m_Gift->setActive(isReady);
  m_Unlock->setText(m_ModeSlotsManager->GetLockDescription(row.UnlockGroup));
  m_Modes->setText(modesOf(row));
  m_Flash->setAlpha(0);
  m_Gained->setActive(false);
}
// The slot's mode may end while the player looks at it, and another one takes its place.
void ModeSelectSlotPanelGui::onFrame() {
  if (m_CfgRow && !m_Revealing.isActive() && DecideState() != m_CurrentState) show(ModeSlotsRow(*m_CfgRow));
}

std::string ModeSelectSlotPanelGui::modesOf(const ModeSlotsRow& row) const {
  std::string names;
  for (const auto& mode : m_ModeSlotsManager->GetModesOf(row))
    names += (names.empty() ? "" : " · ") + translated(mode->config.NameLoc);
  return names;
}

void ModeSelectSlotPanelGui::press() {
  if (m_CurrentState == State::TapToReveal) return DoTapToReveal();
  if (m_CurrentState != State::Lock) return void(choose(m_CfgRow->SlotID));
  object().above<GUIDialog>()->HideDialog();  // the mode is unlocked on the trophy road, which opens now
  m_EventAggregator->Publish(Events::OpenTrophyRoad{m_TrophyRoadManager->IndexOfModeReward(m_CfgRow->UnlockGroup)});
}

// The panel's text grows towards the player and ends in a flash, behind which the mode appears. Then the reward for
// revealing it rises.
void ModeSelectSlotPanelGui::DoTapToReveal() {
  constexpr float LEAP = 0.3f, FLASH = 0.14f, RISE = 0.9f, HOW_FAR = 90;
  const auto reward = m_ModeSlotsManager->RevealSlot(m_CfgRow->SlotID);
  m_Gain->setText(!reward ? ""
                  : reward->type == Server::RewardType::Currency
                      ? "+" + NumberFormatting::Format(reward->amount) + " <icon=" + reward->param + ">"
                      : translated("ID_SymbolPlusX", reward->amount) + " <icon=xp>");
  if (reward && reward->type == Server::RewardType::SeasonPassExperience)
    m_EventAggregator->Publish(Events::SeasonPassXpSeen{reward->amount, object().position()});
  Rect& gained = *m_Gained->rect();
  gained.setAnchoredPosition({});
  m_Plate->setInteractable(false);
  PlaySound(m_RevealSound);
  m_Revealing = Sequence(this);
  m_Revealing.append(scaleTo(*m_Words, 2.5f, LEAP).ease(Ease::InBack));
  m_Revealing.insert(0, fadeTo(*m_Tap, 0, 0.1f));
  m_Revealing.append(fadeTo(*m_Flash, 1, FLASH));
  m_Revealing.call([this] {
    m_New->setAlpha(0);
    m_Gained->setActive(true);
  });
  m_Revealing.append(fadeTo(*m_Flash, 0, FLASH).ease(Ease::OutCubic));
  m_Revealing.join(anchorYTo(gained, HOW_FAR, RISE).ease(Ease::OutCubic));
  m_Revealing.call([this] { show(ModeSlotsRow(*m_CfgRow)); });
  m_Revealing.unscaled();
}

}  // namespace QV::Gui
