#include "engine/world/MeshImage.h"
#include "game/flow/events/ShopEvents.h"
#include "game/gui/widgets/PriceButtonGui.h"
#include "game/gui/widgets/RewardThingGui.h"
#include "game/shop/piggy/PiggyBankManager.h"

namespace QV::Gui {

// The window of the piggy bank. The pig is grey while the bank fills, and golden as soon as the bank can be bought.
// Once the bank is full, it stays for some days only.
class PiggyBankDialog : public GUIDialog {
 public:
  NEEDS(m_PiggyBank)
  void ShowFor(const Events::OpenPiggyBank&) { ShowDialog(); }
  void Initialize() override {
    const Meta::PiggyBankRaw& bank = m_PiggyBank->GetPiggyBank();
    const bool canOpen = m_PiggyBank->CanOpenPiggyBank(), isFull = bank.isFull() && canOpen;
    m_Window->setColor(canOpen ? Color{0.29f, 0.18f, 0.6f} : Color{0.16f, 0.26f, 0.5f});
    m_Light->setActive(canOpen);
    m_Level->setText(translated(isFull ? "ID_LevelXFull" : "ID_LevelX", bank.level));
    m_Pig->setMesh(canOpen ? "piggy" : "piggy-grey");
    m_Pig->object().setLocalScale(Vector3::one() * (bank.isFull() ? 1.f : 0.86f));
    m_Left->object().setActive(isFull);
    if (isFull) m_Left->Initialize([this] { return m_PiggyBank->secondsToEnd(); });
    m_Inside->show<ShopRewardGui>(bank.GetCurrentRewardsPreview());
    m_Buy->object().setActive(canOpen);
    m_Buy->show(bank.cost);
    m_Hint->setText(translated(isFull    ? "ID_FillYourBankNote3"
                               : canOpen ? "ID_FillYourBankNote2"
                                         : "ID_FillYourBankNote1"));
  }
  void ConnectEvents() override { refreshOn<Events::PiggyBankUpdated>(); }
  void buy() { (void)buyAsync(); }
  FIELDS(m_Window, m_Light, m_Level, m_Pig, m_Left, m_Inside, m_Buy, m_Hint)

 private:
  Task<> buyAsync() {
    auto wait = Wait();
    const bool isBought = co_await m_PiggyBank->PurchasePiggyBank();
    if (isBought) HideDialog();
  }

  Ref<Meta::PiggyBankManager> m_PiggyBank;
  Ref<Image> m_Window;
  Ref<Object> m_Light;
  Ref<Label> m_Level, m_Hint;
  Ref<MeshImage> m_Pig;
  Ref<TimeUpdater> m_Left;
  Ref<Tiles> m_Inside;
  Ref<PriceButtonGui> m_Buy;
};
COMPONENT(PiggyBankDialog)
OPERATION(PiggyBankDialog, buy)
OPENED_BY(PiggyBankDialog, Events::OpenPiggyBank)

}  // namespace QV::Gui
