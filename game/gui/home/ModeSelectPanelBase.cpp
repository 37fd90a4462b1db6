#include "game/gui/home/ModeSelectPanelBase.h"

#include "framework/pictures/RemoteImage.h"
#include "framework/presets/GamePresets.h"
#include "game/flow/events/IParty.h"
#include "game/gui/widgets/ModeLook.h"
#include "game/match/modes/ModeSlotsManager.h"

namespace QV::Gui {

COMPONENT(ModeSelectPanelBase)
OPERATION(ModeSelectPanelBase, press)
OPERATION(ModeSelectPanelBase, explain)

// The list decides where the panel itself stands, so only the plate inside it flies in.
void ModeSelectPanelBase::DoShow(Side side, float delay) {
  constexpr float FAR = 1080, SECONDS = 0.3f, OVERSHOOT = 0.6f;
  const Vector2 from[] = {{-FAR, 0}, {0, FAR}, {FAR, 0}, {0, -FAR}};
  Rect& plate = *m_Plate->object().rect();
  m_ShowAnim.kill();
  plate.setAnchoredPosition(from[size_t(side)]);
  m_ShowAnim = anchorTo(plate, {}, SECONDS);
  m_ShowAnim.ease(Ease::OutBack, OVERSHOOT).delay(delay).unscaled();
}
void ModeSelectPanelBase::DisconnectEvents() {
  m_ShowAnim.kill();
  m_Plate->object().rect()->setAnchoredPosition({});
}

void ModeSelectPanelBase::InitCore(int slot, int64_t expires) {
  const Mode mode = m_Mode = m_ModeSlotsManager->GetModeForSlot(slot);
  m_Chosen->setActive(slot == m_ModeSlotsManager->selectedSlot() && m_ModeSlotsManager->IsSlotRevealed(slot));
  if (!mode) return;
  m_Plate->get<Image>()->setColor(colorOf(*mode));
  m_Picture->setPicture("GameModes/" + mode->config.TextureName);
  const auto& map = DataPresets::preset<DataPresets::MapInfo>(mode->pickedMapName);
  m_Ground->setPicture(map.iconTextureId);
  m_Name->setText(translated(mode->config.NameLoc));
  m_Map->setText(translated(map.mapLocId));
  showHeads(*mode, *m_Heads);
  m_Kind->setText(translated(mode->isPvp() ? "ID_PvP" : "ID_PvE"));
  m_Coop->setActive(mode->isForFriends());
  m_Players->setText("<color=white><icon=account></color> " +
                     NumberFormatting::Format(mode->isMMMode() ? mode->GetPlayersCount() : 1));
  m_Left->Initialize([this, expires] { return secondsUntil(expires); });
  m_Details->setActive(!HowToPlayData::of(*mode).steps.empty());
}

int ModeSelectPanelBase::secondsUntil(int64_t time) const { return m_PlayerManager->serverTime.secondsUntil(time); }
Task<> ModeSelectPanelBase::choose(int slot) {
  const Mode mode = m_ModeSlotsManager->GetModeForSlot(slot);
  const std::string leaving = m_Party && mode ? m_Party->whoHasNoPlaceIn(*mode) : "";
  const bool isSure =
      leaving.empty() ||
      co_await ask(translated(mode->config.NameLoc), translated("ID_ModeWithoutXQm", leaving), translated("ID_Select"));
  if (!isSure) co_return;
  m_ModeSlotsManager->SelectModeSlot(slot);
  object().above<GUIDialog>()->HideDialog();
}
void ModeSelectPanelBase::explain() {
  if (m_Mode) m_HowToPlayDialog->ShowDialog(m_Mode);
}

}  // namespace QV::Gui
