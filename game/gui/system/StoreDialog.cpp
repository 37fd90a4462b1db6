#include "framework/gui/WindowKit.h"
#include "framework/store/LocalStore.h"

namespace QV::Gui {

// Stands in for the sheet of a phone's store, which lies over everything: it names the thing and its price, and whoever
// closes it pays nothing. Players also end their subscriptions here.
class StoreDialog : public GUIDialog {
 public:
  NEEDS(m_Store)
  void ShowFor(const ShowStoreSheet& sheet) {
    m_Sheet = sheet;
    ShowDialog();
  }
  void Initialize() override {
    const bool isSubscription = m_Sheet.item.type == IAPProductType::subscription;
    const bool isNothing = m_Sheet.isSubscribed && m_Sheet.item.id.empty();
    const std::string& title = isNothing ? "ID_StoreNoSubscriptions" : m_Sheet.item.title;
    m_Title->setText(title.starts_with("ID_") ? translated(title) : title);
    const StoreItem& item = m_Sheet.item;
    m_Price->setText(item.freeDays > 0 ? translated("ID_StoreXDaysFreeThenY", item.freeDays, item.localizedPrice)
                                       : item.localizedPrice);
    m_Note->setText(isNothing              ? ""
                    : m_Sheet.isSubscribed ? translated("ID_StoreEndsLater")
                    : isSubscription       ? translated("ID_StoreRenews")
                                           : "");
    m_Pay->object().setActive(!isNothing);
    m_Pay->get<Label>()->setText(translated(m_Sheet.isSubscribed ? "ID_StoreEnd"
                                            : isSubscription     ? "ID_Subscribe"
                                                                 : "ID_Buy"));
  }
  void OnBack() override { finish(false); }
  void DisconnectEvents() override {
    if (m_Store) m_Store->finish(false);  // a dialog that closes without an answer counts as a refusal
  }
  void pay() { finish(true); }
  FIELDS(m_Title, m_Price, m_Note, m_Pay)

 private:
  void finish(bool isSure) {
    if (isBusy()) return;  // it is just opening or closing
    m_Store->finish(isSure);
    HideDialog();
  }

  Ref<LocalStore> m_Store;
  ShowStoreSheet m_Sheet{.item = {.title = "500 Gold", .localizedPrice = "1,99 €"}};
  Ref<Label> m_Title, m_Price, m_Note;
  Ref<Button> m_Pay;
};
COMPONENT(StoreDialog)
OPERATION(StoreDialog, pay)
OPENED_BY(StoreDialog, ShowStoreSheet, IS_SYSTEM)

}  // namespace QV::Gui
