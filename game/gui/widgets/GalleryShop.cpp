// For developers: samples of everything that is sold, in all forms. `./run window GuiGalleryDialog` shows them.
#include "game/gui/widgets/ShopItem.h"

namespace QV::Gui {
using Server::Cost, Server::Currency, Server::RewardDataRaw, Server::RewardType;

// Initialize fills three groups of tiles from fixed data: many rewards at one price, two kinds of
// reward in different states of sale, and rewards without a price. The player manager is needed
// only for the server's time, from which the sample that opens later is dated.
class GalleryShopTab : public GUITab {
 public:
  NEEDS(m_PlayerManager)
  void Initialize() override {
    m_Rewards->show<ShopItemGui>(rewards());
    m_States->show<ShopItemGui>(states());
    m_Things->show<ShopRewardGui>(std::vector<RewardDataRaw>{{RewardType::Currency, 1200, 0, 0, "Gold"},
                                                             {RewardType::HeroCard, 12, 0, 0, "Lily"},
                                                             {RewardType::Lootbox, 2, 0, 0, "crate-gold"},
                                                             {RewardType::XpDoubler, 5}});
    m_Value->show(500);
    // The time left is worked out anew at each call, as 83520 minus the unscaled time. At 100
    // seconds it is 83420, or 23:10:20.
    m_Left->Initialize([] { return 83520 - int(Time::unscaledNow()); });
  }
  FIELDS(m_Rewards, m_States, m_Things, m_Value, m_Left)

 private:
  static std::vector<ShopItem> rewards() {
    const std::vector<RewardDataRaw> all{{RewardType::Currency, 60, 0, 0, "Gold"},
                                         {RewardType::Currency, 15600, 0, 0, "Bucks"},
                                         {RewardType::Currency, 20, 0, 0, "Shards"},
                                         {RewardType::HeroCard, 12, 0, 0, "Zoe"},
                                         {RewardType::HeroCard, 50, 0, 0, "Epic"},
                                         {RewardType::HeroSkin, 0, 0, 0, "BigBob"},
                                         {RewardType::HeroSkin, 1, 0, 0, "Lily"},
                                         {RewardType::HeroWeapon, 1, 0, 0, "Sarah-Vanguard"},
                                         {RewardType::Lootbox, 1, 0, 0, "crate-steel"},
                                         {RewardType::Lootbox, 1, 0, 0, "capsule-style"},
                                         {RewardType::BoosterCard, 3, 0, 0, "Zoe-Epic"},
                                         {RewardType::Blueprint, 25, 0, 0, "Scope"},
                                         {RewardType::WeaponAttachment, 1, 0, 0, "#4"},
                                         {RewardType::Trail, 1, 0, 0, "Pure_Gold"},
                                         {RewardType::DropPod, 1, 0, 0, "Pineapple"},
                                         {RewardType::XpDoubler, 5},
                                         {RewardType::PlayerTitle, 4},
                                         {RewardType::PlayerIco, 3},
                                         {RewardType::SkipRewardedAd, 1}};
    std::vector<ShopItem> items;
    // Each sample costs 240 Bucks, so that the tiles differ only in their reward. The function is
    // empty, so buying does nothing.
    for (const RewardDataRaw& reward : all) items.push_back({reward, {Currency::Bucks, 240}, [] {}});
    return items;
  }
  std::vector<ShopItem> states() const {
    const RewardDataRaw crate{RewardType::Lootbox, 1, 0, 0, "crate-gold"},
        gold{RewardType::Currency, 5600, 0, 0, "Gold"};
    // A copy, because gold itself is still used by other samples. The copy's amount becomes 11200,
    // and its only sub-reward is the plain pack of 5600.
    RewardDataRaw doubled = gold;
    doubled.amount *= 2;
    doubled.subRewards = {gold};
    // The price in real money has the amount 0 and carries a name, gold.bag, instead.
    const Cost price{Currency::Gold, 400}, money{Currency::RealMoney, 0, "gold.bag"};
    // Counted from the server's time at the moment the tab is filled, so that this sample still
    // lies 8040 ahead whenever the gallery is opened. A fixed time would pass sooner or later.
    const auto soon = int64_t(m_PlayerManager->serverTime.currentTimeStamp()) + 8040;
    // In order: free, for an advert, reduced from 800 to 400 gold, for real money, best value,
    // locked with a reason, not yet available, and none left. The named fields must stay in the
    // order in which ShopItem declares them, and a field that is left out keeps its default.
    std::vector<ShopItem> all{{.reward = gold, .cost = {Currency::Free}},
                              {.reward = crate, .cost = {Currency::WatchAd}, .left = 3},
                              {.reward = crate, .cost = price, .oldCost = Cost{Currency::Gold, 800}},
                              {.reward = gold, .cost = money, .tag = ShopTag::Popular},
                              {.reward = doubled, .cost = price, .tag = ShopTag::BestValue},
                              {.reward = crate, .cost = price, .lock = translated("ID_ClanLevelX", 5)},
                              {.reward = crate, .cost = price, .availableFrom = soon, .left = 2},
                              {.reward = crate, .cost = price, .left = 0}};
    // The entries above don't set buy, so each gets its empty function here.
    for (ShopItem& item : all) item.buy = [] {};
    return all;
  }

  Ref<Meta::PlayerManager> m_PlayerManager;
  Ref<Tiles> m_Rewards, m_States, m_Things;
  Ref<ShopValueHexaPartGui> m_Value;
  Ref<TimeUpdater> m_Left;
};
COMPONENT(GalleryShopTab)

}  // namespace QV::Gui
