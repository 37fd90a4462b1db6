/*
 * Redraws one button from the current state whenever something it depends on changes. Initialize
 * takes the mode from the game flow in a party and from the slots manager otherwise, then sets
 * visibility, pictures, texts, signs and countdown in one pass. ConnectEvents ties that same pass
 * to the party's status and to three signals of the slots manager, so no part is updated on its
 * own.
 */
#include "framework/gui/WindowKit.h"
#include "framework/pictures/RemoteImage.h"
#include "framework/presets/ColorPreset.h"
#include "framework/presets/GamePresets.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/gui/widgets/ModeLook.h"
#include "game/match/modes/ModeSlotsManager.h"

namespace QV::Gui {

// The button that shows which mode and map Play starts; in a party, the leader's choice. A press lets the player choose
// another mode. The button appears after the first battles, whose modes are fixed.
class LobbyModeSelectButton : public GUIElement {
 public:
  NEEDS(m_ModeSlotsManager, m_PlayerManager, m_GameFlow)

  void Initialize() override {
    // isInParty() is true only if the optional m_GameFlow is there, so this branch may use it. The
    // check of inTeamIndex() below relies on the same order.
    const auto mode = isInParty() ? m_GameFlow->selectedMode() : m_ModeSlotsManager->GetSelectedGameMode();
    const auto* event = m_ModeSlotsManager->GetEventPlayerdata();
    const bool isNew = m_ModeSlotsManager->IsAnySlotUnrevealed(isInParty());
    const bool canClaim = event && event->canClaim() && !isInParty();
    // With 3 such modes, the button stays hidden after 2 battles and appears from the third on.
    auto firstBattles = int(m_ModeSlotsManager->ftueModes().size());
    object().setActive(m_PlayerManager->data.totalPlayedBattles() >= firstBattles);
    get<Button>()->setInteractable(!isInParty() || m_GameFlow->inTeamIndex() == 0);
    get<Image>()->setColor(colorOf(*mode));
    const auto& map = DataPresets::preset<DataPresets::MapInfo>(mode->pickedMapName);
    m_Ground->setPicture(map.iconTextureId);
    m_Map->setText(canClaim ? "" : translated(map.mapLocId));
    m_ClaimSign->setActive(canClaim);
    m_Picture->setSprite(mode->config.TextureName);
    m_Name->setText(translated(mode->config.NameLoc));
    showHeads(*mode, *m_Heads);
    m_New->setActive(isNew);
    m_NewIn->object().setActive(!isNew);
    // A negative expiry time means no countdown, so it becomes 0 here instead of being compared
    // with the server's clock.
    m_NewIn->Initialize([this] {
      const int64_t next = m_ModeSlotsManager->ClosestSlotExpireTime();
      return next < 0 ? 0 : m_PlayerManager->serverTime.secondsUntil(next);
    });
  }
  void ConnectEvents() override {
    refreshOn<Events::GameStatusChangedEvent>();
    hear(m_ModeSlotsManager->ModesChanged, [this] { Initialize(); });
    hear(m_ModeSlotsManager->ModeRevealed, [this] { Initialize(); });
    hear(m_ModeSlotsManager->ModeEventClaimed, [this] { Initialize(); });
  }
  FIELDS(m_Ground, m_Picture, m_Name, m_Map, m_Heads, m_New, m_NewIn, m_ClaimSign)

 private:
  bool isInParty() const { return m_GameFlow && m_GameFlow->isInParty(); }

  Ref<Meta::ModeSlotsManager> m_ModeSlotsManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  OptionalRef<GameFlowManager> m_GameFlow;
  Ref<RemoteImage> m_Ground;
  Ref<Image> m_Picture;
  Ref<Label> m_Name, m_Map;
  Ref<Tiles> m_Heads;  // a head for each player of a team
  Ref<Object> m_New, m_ClaimSign;
  Ref<TimeUpdater> m_NewIn;
};
COMPONENT(LobbyModeSelectButton)

}  // namespace QV::Gui
