#include "game/crates/CratesGui.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/player/Wallet.h"
#include "game/gui/crates/CrateContentGui.h"
#include "game/progression/AdsManager.h"
#include "game/requests/PurchaseServices.h"

namespace QV::Gui {

// What may be in a crate that is sold, alone or many at once. Who opened the dialog sells it.
class CratePurchaseDialog : public GUIDialog {
 public:
  void Construct(Meta::AdsManager* ads) { m_AdsManager = ads; }
  void ShowFor(const Events::OpenCratePurchase& wanted) {
    m_Wanted = wanted;
    ShowDialog();
  }
  void Initialize() override {
    constexpr float AROUND = 380;  // title and buttons
    m_Title->setText(CratesGui::GetName(m_Wanted.crateId, true, *m_Localization));
    m_Content->show(m_Wanted.crateId);
    m_Content->fit(*m_Window, AROUND);
    showPrice(*m_One, m_Wanted.cost, 1);
    showPrice(*m_Many, m_Wanted.multipleCost, m_Wanted.multipleCount);
  }
  void ConnectEvents() override {
    RefreshOn<Events::AdRewardedStateChanged>();
    Hear<Events::PurchaseCompletedForGui>([this](const Events::PurchaseCompletedForGui& purchase) {
      if (purchase.success()) HideDialog();
    });
  }
  void buyOne() { m_Wanted.confirm(false); }
  void buyMany() { m_Wanted.confirm(true); }
  FIELDS(m_Title, m_Window, m_Content, m_One, m_Many)

 private:
  void showPrice(Button& button, const Server::Cost& cost, int count) {
    const bool isMany = &button == m_Many.get();
    button.object().setActive(count > (isMany ? 1 : 0));
    const std::string price = cost.isAd()     ? "<icon=television>"
                              : cost.isFree() ? Text("ID_Free")
                                              : Meta::Wallet::textOf(cost);
    const bool isAlone = m_Wanted.multipleCount < 2;
    button.get<Label>()->setText((isAlone ? Text("ID_Open") : Text("ID_OpenX", count)) + "  " + price);
    button.setInteractable(m_Wanted.confirm && (!cost.isAd() || (m_AdsManager && m_AdsManager->haveRewardedAd())));
  }

  Ref<Meta::AdsManager> m_AdsManager;
  Events::OpenCratePurchase m_Wanted{.crateId = "crate-wood"};
  Ref<Rect> m_Window;
  Ref<Label> m_Title;
  Ref<CrateContentGui> m_Content;
  Ref<Button> m_One, m_Many;
};
COMPONENT(CratePurchaseDialog)
OPERATION(CratePurchaseDialog, buyOne)
OPERATION(CratePurchaseDialog, buyMany)
OPENED_BY(CratePurchaseDialog, Events::OpenCratePurchase)

}  // namespace QV::Gui
