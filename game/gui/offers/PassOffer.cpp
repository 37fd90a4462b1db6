// The season's pass as something that is sold: a card of the shop, and its dialog.
#include "framework/pictures/RemoteImage.h"
#include "game/flow/events/ShopEvents.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/widgets/PriceButtonGui.h"
#include "game/gui/widgets/RewardStrips.h"
#include "game/gui/widgets/RewardThingGui.h"
#include "game/gui/widgets/ShopSectionGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/RewardToCome.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/SeasonPassManager.h"
#include "game/shop/PassSeller.h"

namespace QV::Gui {
using Server::RewardDataRaw, Server::RewardType;

// What the player would get. Whoever has the pass already isn't promised its rewards again.
static std::vector<RewardDataRaw> rewardsOf(const Meta::SeasonPassManager& pass, Meta::ExampleRewardType part) {
  auto rewards = pass.GetLegendaryPassTotalRewards(part);
  if (pass.legendaryPassActive())
    std::erase_if(rewards, [](auto& reward) { return reward.type == RewardType::VisualLegendaryPassRewards; });
  return rewards;
}

// Shows the hero whom the pass brings, what else is in the pass, and the time left. A player who has the pass already
// sees what its bundle adds.
class PassLookGui : public GUIElement {
 public:
  NEEDS(m_SeasonPassManager, m_SeasonManager, m_LegendsManager, m_PlayerManager)
  void onCreated() override { m_UsualColor = get<Image>()->color(); }
  void Initialize() override {
    const bool isOwned = m_SeasonPassManager->legendaryPassActive();
    get<Image>()->setColor(colorOfSeason());
    m_Ground->setPicture(m_SeasonManager->rawData().seasonUiSettings.bgTexture);
    m_Season->setText(translated("ID_SeasonX", m_SeasonManager->seasonNumber()) + " · " +
                      translated(m_SeasonManager->seasonNameLocalization()));
    m_Name->setText(translated(!isOwned                               ? "ID_LegendaryPass"
                               : m_SeasonPassManager->isPlusVariant() ? "ID_LegendaryPassPlus"
                                                                      : "ID_LegendaryPassBundle"));
    m_Left->Initialize([this] { return m_SeasonManager->secondsToEnd(); });
    auto rewards =
        rewardsOf(*m_SeasonPassManager, isOwned ? Meta::ExampleRewardType::OnlyPlus : Meta::ExampleRewardType::Both);
    rewards = Meta::rewardsToCome(rewards, m_PlayerManager->data, *m_LegendsManager);
    // Things come first: they say more than titles and icons.
    std::ranges::stable_partition(rewards, [](const RewardDataRaw& reward) {
      return reward.type != RewardType::PlayerTitle && reward.type != RewardType::PlayerIco;
    });
    showFirst(rewards);
    if (m_Rewards) m_Rewards->show(rewards);
    if (m_More)
      m_More->setText(isOwned ? translated("ID_PlusXTiers", m_SeasonPassManager->tiersInLegendaryPassBundle())
                      : m_SeasonPassManager->isPlusVariant() ? translated("ID_WithLegendaryPassPlus")
                                                             : "");
  }
  FIELDS(m_Season, m_Name, m_Left, m_Ground, m_Hero, m_Thing, m_Rewards, m_More)

 private:
  Color colorOfSeason() const {
    const Meta::SeasonUiSettings& look = m_SeasonManager->rawData().seasonUiSettings;
    return look.themeColor.value_or(look.gradientColors.empty() ? m_UsualColor : look.gradientColors.front());
  }
  // Shows the hero whom the pass brings, or its first reward if it brings nobody, and takes that hero off `rewards`.
  void showFirst(std::vector<RewardDataRaw>& rewards) {
    auto first = std::ranges::find(rewards, RewardType::HeroSkin, &RewardDataRaw::type);
    std::optional<RewardLook> look;
    if (first != rewards.end()) look = RewardLook::of(*first, *m_LegendsManager);
    const bool isHero = look && look->hero;
    m_Hero->object().setActive(isHero);
    if (isHero) m_Hero->show(*look->hero);
    else first = rewards.begin();
    m_Thing->object().setActive(!isHero && first != rewards.end() && m_Thing->show(*first));
    if (isHero) rewards.erase(first);
  }

  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
  Ref<Meta::SeasonManager> m_SeasonManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Color m_UsualColor;  // for a season without a colour of its own
  Ref<Label> m_Season, m_Name;
  Ref<TimeUpdater> m_Left;
  Ref<RemoteImage> m_Ground;
  Ref<HeroImage> m_Hero;
  Ref<RewardThingGui> m_Thing;
  OptionalRef<ScrollingRewardsGui> m_Rewards;
  OptionalRef<Label> m_More;  // tells how many tiers the bundle adds, or that all rewards come with the larger pass
};
COMPONENT(PassLookGui)

// The part of a dialog that sells the pass, or the bundle that adds to it. It shows what is sold, and the price.
class PassPartGui : public GUIElement {
 public:
  NEEDS(m_PassSeller, m_SeasonPassManager, m_LegendsManager, m_PlayerManager)
  void Initialize() override {
    object().setActive(m_PassSeller->canBuy(m_IsBundle));
    const bool hasRewards = !m_IsBundle || m_SeasonPassManager->isPlusVariant();  // other bundles add only tiers
    m_Examples->object().setActive(hasRewards);
    if (hasRewards) showRewards();
    m_Name->setText(!m_IsBundle                   ? translated("ID_Pass")
                    : m_PassSeller->canBuy(false) ? translated("ID_Pass") + " " + tiers("ID_PlusXTiers")
                                                  : tiers("ID_PlusXTiers"));
    const int value = m_PassSeller->purchaseValue(m_IsBundle);
    m_Value->object().setActive(value > 0);
    m_Value->setText(translated("ID_XValue", NumberFormatting::FormatPercent(float(value) / 100)));
    m_Price->show(m_PassSeller->GetCost(m_IsBundle));
  }
  void buy() { (void)buyAsync(); }
  FIELDS(m_IsBundle, m_Examples, m_Name, m_Value, m_Price)

 private:
  std::string tiers(const char* text) const {
    return translated(text, m_SeasonPassManager->tiersInLegendaryPassBundle());
  }
  // Lists what the pass brings or, for the bundle, what that adds. The bundle's list also has a single entry for all
  // rewards of the pass, unless the player has the pass already.
  void showRewards() {
    using enum Meta::ExampleRewardType;
    const auto rewards = rewardsOf(*m_SeasonPassManager, m_IsBundle ? OnlyPlus : OnlyLegendary);
    const bool isOwned = m_SeasonPassManager->legendaryPassActive();
    m_Examples->show(Meta::rewardsToCome(rewards, m_PlayerManager->data, *m_LegendsManager),
                     translated(m_IsBundle ? "ID_LegendaryPassPlus" : "ID_LegendaryPass"),
                     !m_IsBundle ? translated("ID_UnlockLegendaryPassRewards")
                     : isOwned   ? translated("ID_AThirdRewardEachTier")
                                 : tiers("ID_UnlockLegendaryPassPlusXTiersPlusPlus"));
  }
  Task<> buyAsync() {
    auto wait = Wait();
    co_await m_PassSeller->TryBuyLegendaryPass(m_IsBundle);
  }

  Ref<Meta::PassSeller> m_PassSeller;
  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  bool m_IsBundle = false;
  Ref<ExampleRewardsPartGui> m_Examples;
  Ref<Label> m_Name, m_Value;
  Ref<PriceButtonGui> m_Price;
};
COMPONENT(PassPartGui)
OPERATION(PassPartGui, buy)

class PassOfferDialog : public GUIDialog {
 public:
  NEEDS(m_PassSeller, m_SeasonPassManager)
  void ShowFor(const Events::OpenPassOffer&) {
    const std::string from = m_GuiModule->currentScreen ? m_GuiModule->currentScreen->object().name() : "none";
    ShowDialog();
    m_SeasonPassManager->SetLegendaryPassOfferAsShown();
    m_EventAggregator->Publish(Events::SeasonPassShown{false, from});
  }
  void Initialize() override {
    m_Look->Initialize();
    m_Pass->Initialize();
    m_Bundle->Initialize();
  }
  void ConnectEvents() override {
    const auto refresh = [this](auto&) { m_PassSeller->canBuy(true) ? Initialize() : HideDialog(); };
    hear<Events::SeasonPassXpUpdated>(refresh);
    hear<Events::ShopUpdated>(refresh);  // the next season may have begun
  }
  FIELDS(m_Look, m_Pass, m_Bundle)

 private:
  Ref<Meta::PassSeller> m_PassSeller;
  Ref<Meta::SeasonPassManager> m_SeasonPassManager;
  Ref<PassLookGui> m_Look;
  Ref<PassPartGui> m_Pass, m_Bundle;  // the bundle also takes the player some tiers further
};
COMPONENT(PassOfferDialog)
OPENED_BY(PassOfferDialog, Events::OpenPassOffer)

class ShopPassGui : public ShopSectionGui {
 public:
  NEEDS(m_PassSeller, m_SeasonPassManager)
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
    m_Value->show(m_PassSeller->purchaseValue(!hasChoice), m_SeasonPassManager->isPlusVariant());
    m_News->setActive(hasNews());
  }
  void ConnectEvents() override {
    refreshOn<Events::SeasonPassXpUpdated, Events::SeasonPassOfferSeen, Events::ShopUpdated>();
  }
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
