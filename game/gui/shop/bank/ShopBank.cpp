// The piggy bank and the subscription in the shop's screen. A press opens their dialogs.
#include "engine/world/MeshImage.h"
#include "game/flow/events/TutorialEvents.h"
#include "game/gui/shop/bank/VipBonuses.h"
#include "game/gui/widgets/PriceButtonGui.h"
#include "game/gui/widgets/RewardThingGui.h"
#include "game/gui/widgets/ShopSectionGui.h"
#include "game/shop/piggy/PiggyBankManager.h"

namespace QV::Gui {

class ShopPiggyGui : public ShopSectionGui {
 public:
  NEEDS(m_PiggyBank)
  ShopSection section() const override { return ShopSection::PiggyBank; }
  bool isThere() const override { return m_PiggyBank->CanShowPiggyBank(); }
  void Initialize() override {
    const Meta::PiggyBankRaw& bank = m_PiggyBank->GetPiggyBank();
    const bool canOpen = m_PiggyBank->CanOpenPiggyBank(), isFull = bank.isFull() && canOpen;
    get<Image>()->setColor(canOpen ? Color{0.29f, 0.18f, 0.6f} : Color{0.16f, 0.26f, 0.5f});
    m_Light->setActive(canOpen);
    m_Pig->setMesh(canOpen ? "piggy" : "piggy-grey");
    m_Level->setText(translated("ID_LevelX", bank.level));
    m_Inside->show<ShopRewardGui>(bank.GetCurrentRewardsPreview());
    m_Price->object().setActive(canOpen);
    m_Price->show(bank.cost);
    m_Hint->setActive(!canOpen);
    m_Left->object().setActive(isFull);
    if (isFull) m_Left->Initialize([this] { return m_PiggyBank->secondsToEnd(); });
  }
  void ConnectEvents() override { refreshOn<Events::PiggyBankUpdated>(); }
  void press() { m_EventAggregator->Publish(Events::OpenPiggyBank{}); }
  FIELDS(m_Light, m_Pig, m_Level, m_Inside, m_Price, m_Hint, m_Left)

 private:
  Ref<Meta::PiggyBankManager> m_PiggyBank;
  Ref<MeshImage> m_Pig;
  Ref<Tiles> m_Inside;
  Ref<Label> m_Level;
  Ref<PriceButtonGui> m_Price;
  Ref<Object> m_Light, m_Hint;
  Ref<TimeUpdater> m_Left;
};
COMPONENT(ShopPiggyGui)
OPERATION(ShopPiggyGui, press)

class ShopVipGui : public ShopSectionGui {
 public:
  NEEDS(m_VipManager)
  ShopSection section() const override { return ShopSection::Vip; }
  bool isThere() const override { return true; }
  bool hasNews() const override { return m_VipManager->needsShopBadge(); }
  void Initialize() override {
    const bool isVip = m_VipManager->haveActiveVip();
    m_Name->setText(translated(isVip ? "ID_YouAreVip" : "ID_BecomeAVip"));
    const auto bonuses = vipBonuses(*m_VipManager);
    for (size_t i = 0; i < std::min(m_Bonuses.size(), bonuses.size()); i++)
      m_Bonuses[i]->setText(bonuses[i].isFactor ? translated("ID_XxNumber", bonuses[i].number) : bonuses[i].number);
    m_Price->object().setActive(!isVip);
    m_Price->show({.currency = Server::Currency::RealMoney, .inappId = m_VipManager->weeklyVipIap()});
    m_Price->setFormat("ID_FromX");
    m_Value->show(isVip ? 0 : m_VipManager->purchaseValue());
    m_News->setActive(hasNews());
    m_Left->object().setActive(isVip);
    if (isVip) m_Left->Initialize([this] { return m_VipManager->timeTillExpire(); });
  }
  void ConnectEvents() override { refreshOn<Events::VipChangedEvent, Events::TutorialCompletedEvent>(); }
  void press() { m_EventAggregator->Publish(Events::OpenVipOffer{}); }
  FIELDS(m_Name, m_Bonuses, m_Price, m_Value, m_News, m_Left)

 private:
  Ref<Meta::VipManager> m_VipManager;
  Ref<Label> m_Name;
  std::vector<Ref<Label>> m_Bonuses;
  Ref<PriceButtonGui> m_Price;
  Ref<ShopValueHexaPartGui> m_Value;
  Ref<Object> m_News;
  Ref<TimeUpdater> m_Left;
};
COMPONENT(ShopVipGui)
OPERATION(ShopVipGui, press)

}  // namespace QV::Gui
