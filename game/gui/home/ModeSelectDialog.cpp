#include "game/flow/events/IGameFlow.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/gui/home/EventModePanelGui.h"
#include "game/gui/home/ModeSelectSlotPanelGui.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"
#include "game/gui/widgets/WinStreakGui.h"
#include "game/match/modes/ModeSlotsManager.h"

namespace QV::Gui {

// Here the player chooses the mode that Play starts. A party chooses only among modes for teams.
class ModeSelectDialog : public GUIDialog {
 public:
  NEEDS(m_ModeSlotsManager, m_PlayerManager, m_GameFlow, m_Elements)

  void Initialize() override {
    m_ShowForParty = isInParty();
    const std::vector<ModeSlotsRow> rows = shown();
    m_Panels->show<ModeSelectSlotPanelGui>(rows);
    const bool isEvent = m_Event->isThere(m_ShowForParty);
    m_Event->object().setActive(isEvent);
    m_Streak->Initialize(m_PlayerManager->data.battleAnalytics().currentWinStreak());
    m_StreakActive->setActive(m_Streak->shown());
    const bool scrolls = isEvent || rows.size() > FIT;
    if (!scrolls) m_View->setPosition({0, 1});  // back to the top, as the rows further down may be gone
    m_View->setVertical(scrolls);
  }
  void ConnectEvents() override {
    hear(m_ModeSlotsManager->ModesChanged, [this] { Initialize(); });
    refreshOn<Events::EventModeSlotChanged>();
    hear<Events::GameStatusChangedEvent>([this](auto& party) { onPartyChanged(party.state); });
    flyIn();
  }

  void explainStreak() {
    const Meta::PlayerData& data = m_PlayerManager->data;
    m_Elements->ShowTooltip(m_Streak->object(),
                            translated("ID_WinStreakTooltipXY", data.winStreakTrophyEvery(), data.winStreakTrophyMax()),
                            {.isImportant = true});
  }
  FIELDS(m_View, m_Panels, m_Event, m_Streak, m_StreakActive)

 private:
  static constexpr size_t FIT = 5;  // panels that fit on the screen, if there is no event
  bool isInParty() const { return m_GameFlow && m_GameFlow->isInParty(); }
  std::vector<ModeSlotsRow> shown() const {
    std::vector<ModeSlotsRow> rows = m_ModeSlotsManager->config().rows;
    if (m_ShowForParty)
      std::erase_if(rows, [this](const ModeSlotsRow& row) {
        const auto mode = m_ModeSlotsManager->GetModeForSlot(row.SlotID);
        return mode && !mode->isForFriends();
      });
    // The event's panel already offers its mode, so a slot with the same mode is left out, unless the slot is still to
    // be revealed.
    if (m_Event->isThere(m_ShowForParty))
      std::erase_if(rows, [this](const ModeSlotsRow& row) {
        return m_ModeSlotsManager->IsSlotRevealed(row.SlotID) && isInEvent(row.SlotID);
      });
    return rows;
  }
  // Whether the event offers the same mode and map as the slot.
  bool isInEvent(int slot) const {
    const auto mode = m_ModeSlotsManager->GetModeForSlot(slot),
               event = m_ModeSlotsManager->GetModeForSlot(Meta::ModeSlotsManager::EVENT_MODE_SLOT);
    return mode && event && mode->modeName() == event->modeName() && mode->pickedMapName == event->pickedMapName;
  }
  void onPartyChanged(Events::TeamCreatingState state) {
    if (state == Events::TeamCreatingState::MatchedWithLeader) HideDialog();  // now the party's leader chooses
    else if (isInParty() != m_ShowForParty) Initialize();
  }
  void flyIn() {
    constexpr float SOON = 0.15f, PAIR = 0.1f;
    using Side = ModeSelectPanelBase::Side;
    m_Event->DoShow(Side::Top, SOON);
    int i = 0;
    for (auto* panel : m_Panels->object().all<ModeSelectSlotPanelGui>(Search::ActiveOnly)) {
      panel->DoShow(i % 2 ? Side::Right : Side::Left, SOON + float(i / 2) * PAIR);
      i++;
    }
  }

  Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  OptionalRef<IGameFlow> m_GameFlow;
  GUIReference<SpecialElementsOverlay> m_Elements;
  bool m_ShowForParty = false;
  Ref<ScrollView> m_View;
  Ref<Tiles> m_Panels;
  Ref<EventModePanelGui> m_Event;
  Ref<WinStreakGui> m_Streak;
  Ref<Object> m_StreakActive;
};
COMPONENT(ModeSelectDialog)
OPERATION(ModeSelectDialog, explainStreak)

}  // namespace QV::Gui
