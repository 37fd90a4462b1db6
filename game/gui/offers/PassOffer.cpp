// The season's pass as something that is sold: a card of the shop, and its dialog.
#include "game/flow/events/ShopEvents.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/widgets/PriceButtonGui.h"
#include "game/gui/widgets/RewardThingGui.h"
#include "game/gui/widgets/ShopSectionGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/progression/SeasonPassManager.h"
#include "game/shop/PassSeller.h"

namespace QV::Gui {
using Server::RewardDataRaw, Server::RewardType;

// Who joins the player on the way, what else there is, and until when. Who has the pass already sees what its bundle
// adds.
class PassLookGui : public GUIElement {
 public:
  void Construct(Meta::SeasonPassManager& pass, Meta::SeasonManager& season, Meta::LegendsManager& heroes) {
    m_SeasonPassManager = pass;
    m_SeasonManager = season;
    m_LegendsManager = heroes;
  }
  void Initialize() override {
    const bool isOwned = m_SeasonPassManager->legendaryPassActive();
    m_Season->setText(Text("ID_SeasonX", m_SeasonManager->seasonNumber()) + " · " +
                      Text(m_SeasonManager->seasonNameLocalization()));
    m_Name->setText(Text(!isOwned                               ? "ID_LegendaryPass"
                         : m_SeasonPassManager->isPlusVariant() ? "ID_LegendaryPassPlus"
                                                                : "ID_LegendaryPassBundle"));
    m_Left->Initialize([this] { return m_SeasonManager->secondsToEnd(); });
    auto rewards = m_SeasonPassManager->GetLegendaryPassTotalRewards(isOwned ? Meta::ExampleRewardType::OnlyPlus
                                                                             : Meta::ExampleRewardType::Both);
    showHero(rewards);
    std::ranges::stable_partition(rewards, [](const RewardDataRaw& reward) {  // what can be seen as a thing says more
      return reward.type != RewardType::PlayerTitle && reward.type != RewardType::PlayerIco;
    });
    rewards.resize(std::min(rewards.size(), size_t(m_Count)));
    m_Rewards->show<ShopRewardGui>(rewards);
  }
  FIELDS(m_Season, m_Name, m_Left, m_Hero, m_Rewards, m_Count)

 private:
  // He stands there himself, not among the things.
  void showHero(std::vector<RewardDataRaw>& rewards) {
    const auto skin = std::ranges::find(rewards, RewardType::HeroSkin, &RewardDataRaw::type);
    std::optional<HeroLook> hero = HeroLook::of(*m_LegendsManager->selected);
    if (skin != rewards.end()) {
      if (const auto look = RewardLook::of(*skin, *m_LegendsManager)) hero = look->hero;
      rewards.erase(skin);
    }
    if (hero) m_Hero->show(*hero);
  }

  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
  Ref<Meta::SeasonManager> m_SeasonManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Label> m_Season, m_Name;
  Ref<TimeUpdater> m_Left;
  Ref<HeroImage> m_Hero;
  Ref<Tiles> m_Rewards;
  int m_Count = 3;  // of rewards that there is room for
};
COMPONENT(PassLookGui)

class PassOfferDialog : public GUIDialog {
 public:
  void Construct(Meta::PassSeller& seller, Meta::SeasonPassManager& pass) {
    m_PassSeller = seller;
    m_SeasonPassManager = pass;
  }
  void ShowFor(const Events::OpenPassOffer&) {
    const std::string from = m_GuiModule->currentScreen ? m_GuiModule->currentScreen->object().name() : "none";
    ShowDialog();
    m_SeasonPassManager->SetLegendaryPassOfferAsShown();
    m_EventAggregator->Publish(Events::SeasonPassShown{false, from});
  }
  void Initialize() override {
    m_Look->Initialize();
    m_Alone->setActive(m_PassSeller->canBuy(false));
    m_Bundled->setActive(m_PassSeller->canBuy(true));
    const std::string tiers = Text("ID_PlusXTiers", m_SeasonPassManager->tiersInLegendaryPassBundle());
    m_Bundled->find("Period")->get<Label>()->setText(m_PassSeller->canBuy(false) ? Text("ID_Pass") + " " + tiers
                                                                                 : tiers);
    for (const bool withBundle : {false, true}) {
      (withBundle ? m_PriceBundled : m_PriceAlone)->show(m_PassSeller->GetCost(withBundle));
      (withBundle ? m_ValueBundled : m_ValueAlone)->setText(Text("ID_XValue", percent(withBundle)));
    }
  }
  void ConnectEvents() override {
    Hear<Events::SeasonPassXpUpdated>([this](auto&) { m_PassSeller->canBuy(true) ? Initialize() : HideDialog(); });
  }
  void buyAlone() { (void)buy(false); }
  void buyBundled() { (void)buy(true); }
  FIELDS(m_Look, m_Alone, m_Bundled, m_PriceAlone, m_PriceBundled, m_ValueAlone, m_ValueBundled)

 private:
  std::string percent(bool withBundle) const {
    return NumberFormatting::FormatPercent(float(m_PassSeller->purchaseValue(withBundle)) / 100);
  }
  Task<> buy(bool withBundle) {
    auto wait = Wait();
    co_await m_PassSeller->TryBuyLegendaryPass(withBundle);
  }

  Ref<Meta::PassSeller> m_PassSeller;
  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
  Ref<PassLookGui> m_Look;
  Ref<Object> m_Alone, m_Bundled;  // by itself, or with tiers that are reached at once
  Ref<PriceButtonGui> m_PriceAlone, m_PriceBundled;
  Ref<Label> m_ValueAlone, m_ValueBundled;
};
COMPONENT(PassOfferDialog)
OPERATION(PassOfferDialog, buyAlone)
OPERATION(PassOfferDialog, buyBundled)
OPENED_BY(PassOfferDialog, Events::OpenPassOffer)

class ShopPassGui : public ShopSectionGui {
 public:
  void Construct(Meta::PassSeller& seller, Meta::SeasonPassManager& pass) {
    m_PassSeller = seller;
    m_SeasonPassManager = pass;
  }
  ShopSection section() const override { return ShopSection::LegendaryPass; }
  bool isThere() const override {
    return m_SeasonPassManager->isSeasonPassButtonUnlocked() && m_SeasonPassManager->maximumTier() > 0 &&
           m_PassSeller->canBuy(true);
  }
  bool hasNews() const override { return m_PassSeller->needsShopBadge(); }
  void Initialize() override {
    const bool hasChoice = m_PassSeller->canBuy(false);
    m_Look->Initialize();
    m_Price->show(m_PassSeller->GetCost(!hasChoice));
    m_Price->setFormat(hasChoice ? "ID_FromX" : "");
    m_Value->show(m_PassSeller->purchaseValue(!hasChoice));
    m_News->setActive(hasNews());
  }
  void ConnectEvents() override { RefreshOn<Events::SeasonPassXpUpdated, Events::SeasonPassOfferSeen>(); }
  void press() { m_EventAggregator->Publish(Events::OpenPassOffer{}); }
  FIELDS(m_Look, m_Price, m_Value, m_News)

 private:
  Ref<Meta::PassSeller> m_PassSeller;
  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
  Ref<PassLookGui> m_Look;
  Ref<PriceButtonGui> m_Price;
  Ref<ShopValueHexaPartGui> m_Value;
  Ref<Object> m_News;
};
COMPONENT(ShopPassGui)
OPERATION(ShopPassGui, press)

}  // namespace QV::Gui
