#include "framework/gui/WindowKit.h"
#include "game/flow/events/IBlockOfferDialog.h"
#include "game/flow/events/IParty.h"
#include "game/flow/events/PartyEvents.h"
#include "game/flow/player/DatabasePlayerData.h"

namespace QV::Gui {

// Who is ready waits for his party, and reads for whom. Nothing else can be pressed until all are ready and their
// leader begins, or he thinks better of it.
class ReadyOverlay : public GUIOverlay, public IBlockOfferDialog {
 public:
  NEEDS(m_Party)
  void ShowFor(const Events::GameStatusChangedEvent& party) {
    const bool isReady = party.state == Events::TeamCreatingState::IsReady;
    m_WaitsFor = whoIsMissing(party.connectedPlayers);
    if (isOverlayShown()) Initialize();
    if (isReady == isOverlayShown()) return;
    if (isReady) ShowOverlay();
    else HideOverlay();
  }
  void Initialize() override { m_Word->setText(translated("ID_ReadyWaitingForX", m_WaitsFor)); }
  void OnBack() override {
    if (m_Party) m_Party->SetNotReady();
  }

  void back() { OnBack(); }
  FIELDS(m_Word)

 private:
  // Friends who aren't ready; after them the leader, who begins the battle.
  static std::string whoIsMissing(const std::vector<Meta::DatabasePlayerInfo>& others) {
    std::string missing, leader;
    for (const Meta::DatabasePlayerInfo& mate : others)
      if (mate.isLeader()) leader = mate.name;
      else if (!mate.isReady) missing += (missing.empty() ? "" : ", ") + mate.name;
    return missing.empty() ? leader : missing;
  }

  OptionalRef<IParty> m_Party;
  std::string m_WaitsFor;
  Ref<Label> m_Word;
};
COMPONENT(ReadyOverlay)
OPERATION(ReadyOverlay, back)
OPENED_BY(ReadyOverlay, Events::GameStatusChangedEvent)

}  // namespace QV::Gui
