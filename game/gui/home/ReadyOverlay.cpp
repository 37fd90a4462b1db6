#include "framework/gui/WindowKit.h"
#include "game/flow/events/IBlockOfferDialog.h"
#include "game/flow/events/IParty.h"
#include "game/flow/events/PartyEvents.h"
#include "game/flow/player/DatabasePlayerData.h"

namespace QV::Gui {

// Who is ready waits for his party: nothing else can be pressed until all are, or he thinks better of it.
class ReadyOverlay : public GUIOverlay, public IBlockOfferDialog {
 public:
  void Construct(IParty* party) { m_Party = party; }
  void ShowFor(const Events::GameStatusChangedEvent& party) {
    const bool isReady = party.state == Events::TeamCreatingState::IsReady;
    if (isReady == isOverlayShown()) return;
    if (isReady) ShowOverlay();
    else HideOverlay();
  }
  void OnBack() override {
    if (m_Party) m_Party->SetNotReady();
  }

 private:
  Ref<IParty> m_Party;
};
COMPONENT(ReadyOverlay)
OPENED_BY(ReadyOverlay, Events::GameStatusChangedEvent)

}  // namespace QV::Gui
