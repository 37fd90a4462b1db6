#include "engine/world/MeshImage.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/ShopEvents.h"
#include "game/gui/widgets/PopupElementGui.h"
#include "game/shop/piggy/PiggyBankManager.h"

namespace QV::Gui {

// Tells a player who returns to the menu from a battle how much is in the piggy bank now. A touch opens it.
class PiggyPopup : public PopupElementGui {
 public:
  NEEDS(m_PiggyBank)
  void ShowFor(const Events::GameFlowEnterMenu& home) {
    const int points = m_PiggyBank->GetPiggyBank().piggyPoints;
    const bool isMore = std::exchange(m_Points, points) != points;
    if (home.isAfterFinishedBattle && isMore && m_PiggyBank->CanShowPiggyBank()) ShowPopup();
  }
  void Initialize() override {
    const Meta::PiggyBankRaw& bank = m_PiggyBank->GetPiggyBank();
    const bool canOpen = m_PiggyBank->CanOpenPiggyBank();
    m_Pig->setMesh(canOpen ? "piggy" : "piggy-grey");
    const bool isFull = bank.isFull() && canOpen;  // a full bank expires, so the time left replaces the name
    m_Name->setActive(!isFull);
    m_Left->object().setActive(isFull);
    if (isFull) m_Left->Initialize([this] { return m_PiggyBank->secondsToEnd(); });
  }
  void press() { m_EventAggregator->Publish(Events::OpenPiggyBank{}); }
  FIELDS(m_Pig, m_Name, m_Left)

 private:
  Ref<Meta::PiggyBankManager> m_PiggyBank;
  int m_Points = 0;  // what the bank held when the player last returned to the menu
  Ref<MeshImage> m_Pig;
  Ref<Object> m_Name;
  Ref<TimeUpdater> m_Left;  // the time until a full bank expires, shown in place of m_Name
};
COMPONENT(PiggyPopup)
OPERATION(PiggyPopup, press)
OPENED_BY(PiggyPopup, Events::GameFlowEnterMenu)

}  // namespace QV::Gui
