#include <sstream>

#include "framework/content/tables/ProgressTables.h"
#include "framework/gui/Window.h"
#include "framework/pictures/RemoteImage.h"
#include "framework/presets/GamePresets.h"
#include "game/gui/home/HowToPlayDialog.h"
#include "game/gui/widgets/ModeLook.h"
#include "game/match/modes/ModeSlotsManager.h"

namespace QV::Gui {

class ModeSelectSlotPanelGui : public GUIElement {
 public:
  void Construct(Meta::ModeSlotsManager& modes, Meta::PlayerManager& playerManager,
                 GUIReference<HowToPlayDialog> howToPlay) {
    m_ModeSlotsManager = modes, m_PlayerManager = playerManager, m_HowToPlayDialog = howToPlay;
  }

  void show(const ModeSlotsRow& row) {
    m_Slot = row.SlotID, m_Group = row.UnlockGroup;
    auto mode = m_ModeSlotsManager->GetModeForSlot(m_Slot);
    bool isLocked = !m_ModeSlotsManager->IsUnlocked(m_Group);
    bool isNew = !isLocked && !m_ModeSlotsManager->IsSlotRevealed(m_Slot);
    m_Locked->setActive(isLocked);
    m_New->object().setActive(isNew);
    m_New->setAlpha(1);
    m_Chosen->setActive(!isLocked && !isNew && m_Slot == m_ModeSlotsManager->selectedSlot());
    get<Button>()->setInteractable(!isLocked && mode);
    m_Unlock->setText(m_ModeSlotsManager->GetLockDescription(m_Group));
    m_Modes->setText(modesOf(row));
    m_Details->setActive(!isLocked && !isNew);  // a new mode is a surprise
    if (mode) showMode(*mode);
  }

  void press() {
    if (!m_ModeSlotsManager->IsSlotRevealed(m_Slot)) return reveal();
    m_ModeSlotsManager->SelectModeSlot(m_Slot);
    object().above<GUIDialog>()->HideDialog();
  }
  void explain() {
    if (auto mode = m_ModeSlotsManager->GetModeForSlot(m_Slot)) m_HowToPlayDialog->ShowDialog(mode);
  }
  FIELDS(m_Picture, m_Ground, m_Name, m_Map, m_Kind, m_Players, m_Left, m_Details, m_Chosen, m_New, m_Locked, m_Unlock,
         m_Modes, m_Flash)

 private:
  void showMode(const GameModeSetting& mode) {
    get<Image>()->setColor(colorOf(mode));
    m_Picture->setPicture("GameModes/" + mode.config.TextureName);
    const auto& map = DataPresets::preset<DataPresets::MapInfo>(mode.pickedMapName);
    m_Ground->setPicture(map.iconTextureId);
    m_Name->setText(Text(mode.config.NameLoc));
    m_Map->setText(Text(map.mapLocId));
    m_Kind->setText(Text(mode.isPvp() ? "ID_PvP" : "ID_PvE"));
    m_Players->setText("<icon=account> " + NumberFormatting::Format(mode.GetPlayersCount()));
    m_Left->Initialize([this] {
      auto* slot = m_ModeSlotsManager->GetSlot(m_Slot);
      return slot ? int(double(slot->modeExpire) - m_PlayerManager->serverTime.currentTimeStamp()) : 0;
    });
  }
  std::string modesOf(const ModeSlotsRow& row) const {
    std::string names, name;
    for (std::istringstream all(row.Modes); std::getline(all, name, ',');)
      if (auto mode = m_ModeSlotsManager->GetGameModeSettings(name))
        names += (names.empty() ? "" : " · ") + Text(mode->config.NameLoc);
    return names;
  }

  void reveal() {
    (void)m_ModeSlotsManager->RevealSlot(m_Slot);
    Sequence(this)
        .append(fadeTo(*m_Flash, 1, 0.14f))
        .call([this] { m_New->setAlpha(0), m_Details->setActive(true); })
        .append(fadeTo(*m_Flash, 0, 0.14f).ease(Ease::OutCubic))
        .unscaled();
  }

  Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  GUIReference<HowToPlayDialog> m_HowToPlayDialog;
  int m_Slot = 0;
  std::string m_Group;
  Ref<RemoteImage> m_Picture, m_Ground;
  Ref<Label> m_Name, m_Map, m_Kind, m_Players, m_Unlock, m_Modes;
  Ref<TimeUpdater> m_Left;
  Ref<Object> m_Details, m_Chosen, m_Locked;
  Ref<Group> m_New, m_Flash;
};
COMPONENT(ModeSelectSlotPanelGui)
OPERATION(ModeSelectSlotPanelGui, press)
OPERATION(ModeSelectSlotPanelGui, explain)

class ModeSelectDialog : public GUIDialog {
 public:
  void Construct(Meta::ModeSlotsManager& modes) { m_ModeSlotsManager = modes; }
  void Initialize() override { m_Panels->show<ModeSelectSlotPanelGui>(m_ModeSlotsManager->config().rows); }
  void ConnectEvents() override {
    m_Changes = m_ModeSlotsManager->ModesChanged.add(this, [this] { Initialize(); });
  }
  void DisconnectEvents() override { m_Changes.end(); }
  FIELDS(m_Panels)

 private:
  Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
  Ref<Tiles> m_Panels;
  Subscription m_Changes;
};
COMPONENT(ModeSelectDialog)

}  // namespace QV::Gui
