#include "game/crates/CratesGui.h"
#include "game/flow/events/RewardEvents.h"
#include "game/gui/crates/CrateContentGui.h"
#include "game/gui/widgets/CurrencyWP.h"
#include "game/gui/widgets/PriceButtonGui.h"
#include "game/requests/PurchaseServices.h"

namespace QV::Gui {

// Shows what may be in a crate that is for sale, and offers one crate or several at once. The part of the game that
// opened the dialog makes the purchase.
class CratePurchaseDialog : public GUIDialog {
 public:
  NEEDS(m_AdsManager)
  void ShowFor(const Events::OpenCratePurchase& wanted) {
    m_Wanted = wanted;
    if (m_AdsManager && (wanted.cost.isAd() || wanted.multipleCost.isAd())) m_AdsManager->AskForRewardedAd();
    ShowDialog();
  }
  void Initialize() override {
    constexpr float AROUND = 380;  // height of the title and the buttons
    m_Title->setText(CratesGui::GetName(m_Wanted.crateId, true, *m_Localization));
    m_Content->show({m_Wanted.crateId, translated("ID_CrateNotePurchasable")});
    m_Content->fit(*m_Window, AROUND);
    m_Purse->object().setActive(m_Wanted.cost.isForWallet());
    if (m_Wanted.cost.isForWallet()) m_Purse->show(m_Wanted.cost.currency);
    showPrice(*m_One, m_Wanted.cost, 1);
    showPrice(*m_Many, m_Wanted.multipleCost, m_Wanted.multipleCount);
  }
  void ConnectEvents() override {
    hear<Events::PurchaseCompletedForGui>([this](const Events::PurchaseCompletedForGui& purchase) {
      if (purchase.success()) HideDialog();
    });
  }
  void buyOne() { m_Wanted.confirm(false); }
  void buyMany() { m_Wanted.confirm(true); }
  FIELDS(m_Title, m_Window, m_Purse, m_Content, m_One, m_Many)

 private:
  void showPrice(PriceButtonGui& button, const Server::Cost& cost, int count) {
    const bool isAlone = m_Wanted.multipleCount < 2;
    button.object().setActive(&button == m_One.get() || !isAlone);
    button.show(cost);
    button.setWord(isAlone ? translated("ID_Open") : translated("ID_OpenX", count));
    button.get<Button>()->setInteractable(m_Wanted.confirm != nullptr);
  }

  OptionalRef<Meta::AdsManager> m_AdsManager;
  Events::OpenCratePurchase m_Wanted{.crateId = "crate-wood"};
  Ref<Rect> m_Window;
  Ref<Label> m_Title;
  Ref<CurrencyWP> m_Purse;  // what the player has of the currency that the crate costs
  Ref<CrateContentGui> m_Content;
  Ref<PriceButtonGui> m_One, m_Many;
};
COMPONENT(CratePurchaseDialog)
OPERATION(CratePurchaseDialog, buyOne)
OPERATION(CratePurchaseDialog, buyMany)
OPENED_BY(CratePurchaseDialog, Events::OpenCratePurchase)

}  // namespace QV::Gui
