#include "framework/gui/WindowKit.h"
#include "game/flow/events/IBlockOfferDialog.h"
#include "game/flow/events/IParty.h"
#include "game/flow/events/PartyEvents.h"
#include "game/flow/player/DatabasePlayerData.h"

namespace QV::Gui {

// Covers the screen while the player is ready, and tells for whom his party waits. He can press nothing else until the
// leader begins the battle, or until he says that he isn't ready after all.
class ReadyOverlay : public GUIOverlay, public IBlockOfferDialog {
 public:
  NEEDS(m_Party)
  void ShowFor(const Events::GameStatusChangedEvent& party) {
    const bool isReady = party.state == Events::TeamCreatingState::IsReady;
    if (isOverlayShown()) Initialize();
    if (isReady == isOverlayShown()) return;
    if (isReady) ShowOverlay();
    else HideOverlay();
  }
  void Initialize() override {
    m_Word->setText(translated("ID_ReadyWaitingForX", m_Party ? m_Party->whoIsMissing() : ""));
  }
  void OnBack() override {
    if (m_Party) m_Party->SetNotReady();
  }

  void back() { OnBack(); }
  FIELDS(m_Word)

 private:
  OptionalRef<IParty> m_Party;
  Ref<Label> m_Word;
};
COMPONENT(ReadyOverlay)
OPERATION(ReadyOverlay, back)
OPENED_BY(ReadyOverlay, Events::GameStatusChangedEvent)

}  // namespace QV::Gui
