// What the shop itself sells: deals of the day, crates and money.
#include "engine/core/Recipes.h"
#include "game/gui/widgets/CurrenciesGui.h"
#include "game/gui/widgets/ShopItem.h"
#include "game/gui/widgets/ShopSectionGui.h"
#include "game/shop/ShopManager.h"

namespace QV::Gui {
using Server::Cost;

class ShopGoodsGui : public ShopSectionGui {
 public:
  NEEDS(m_ShopManager, m_PlayerManager)
  void Initialize() override { m_Items->show<ShopItemGui>(items()); }
  void ConnectEvents() override { refreshOn<Events::ShopUpdated, Events::ShopTimePass>(); }
  FIELDS(m_Items)

 protected:
  virtual std::vector<ShopItem> items() = 0;
  // Returns what a press on an item calls: `buy`, during which nothing else can be pressed.
  std::function<void()> selling(std::function<Task<bool>()> buy) {
    return [self = Ref(this), buy = std::move(buy)] {
      if (self) (void)self->sell(buy);
    };
  }
  int64_t midnight() const { return m_PlayerManager->serverTime.midnight(); }
  int64_t now() const { return int64_t(m_PlayerManager->serverTime.currentTimeStamp()); }

  Ref<Meta::ShopManager> m_ShopManager;
  Ref<Meta::PlayerManager> m_PlayerManager;

 private:
  Task<> sell(std::function<Task<bool>()> buy) {
    const auto wait = Wait();
    co_await buy();
  }
  Ref<Tiles> m_Items;
};
COMPONENT(ShopGoodsGui)

class ShopDealsGui : public ShopGoodsGui {
 public:
  ShopSection section() const override { return ShopSection::DailyDeals; }
  bool isThere() const override { return !m_ShopManager->dailyDeals().empty(); }
  ShopTag tag() const override { return ShopGui::GetTag(m_ShopManager->isAnyDailyDealFree(), false); }
  bool hasNews() const override { return m_ShopManager->needShowBadgeForDailyDeals(); }
  void SetShown() override { m_ShopManager->SetDailyDealsShown(); }
  void Initialize() override {
    ShopGoodsGui::Initialize();
    m_Renews->Initialize([this] { return int(midnight() - now()); });
  }
  FIELDS(m_Renews)

 private:
  std::vector<ShopItem> items() override {
    std::vector<ShopItem> items;
    for (const Meta::DailyDealRaw& deal : m_ShopManager->dailyDeals()) {
      auto buy = [shop = m_ShopManager, index = int(items.size())] { return shop->TryBuyDailyDeal(index); };
      items.push_back({.reward = deal.reward,
                       .cost = deal.cost,
                       .buy = selling(buy),
                       .availableFrom = deal.nextAvailable,
                       .left = deal.availableToBuy});
    }
    return items;
  }
  Ref<TimeUpdater> m_Renews;
};
COMPONENT(ShopDealsGui)

class ShopCratesGui : public ShopGoodsGui {
 public:
  ShopSection section() const override { return ShopSection::Crates; }
  bool isThere() const override { return true; }
  ShopTag tag() const override { return ShopGui::GetTag(m_ShopManager->isAnyCrateFree(), false); }
  bool hasNews() const override { return m_ShopManager->NeedShowBadgeForAnyCrate(); }
  void SetShown() override {
    for (const CrateShopRow& row : m_ShopManager->GetVisibleShopCrateRows())
      m_ShopManager->SetCrateAsShown(row.SlotName);
  }

 private:
  std::vector<ShopItem> items() override {
    std::vector<ShopItem> items;
    const auto& bought = m_ShopManager->crateShop();
    for (const CrateShopRow& row : m_ShopManager->GetVisibleShopCrateRows()) {
      const bool canBuy = bought.CanPurchase(row.SlotName, row.Limit, now());
      items.push_back({.reward = Meta::ShopManager::CrateRowToReward(row),
                       .cost = m_ShopManager->GetCrateCost(row),
                       .buy = [shop = m_ShopManager, slot = row.SlotName] { shop->showCrate(slot); },
                       .availableFrom = canBuy ? 0 : bought.GetNextAvailableTime(row.SlotName, row.Limit, midnight()),
                       .asks = false});
    }
    return items;
  }
};
COMPONENT(ShopCratesGui)

// One kind of money. To add it, write in a .template file: `Gold shop-currency currency=Gold`
class ShopCurrencyGui : public ShopGoodsGui {
 public:
  ShopSection section() const override { return CurrencyToSection(kind()).value(); }
  bool isThere() const override { return m_ShopManager->IsSpecificCurrencyInCurrencyShop(kind()); }
  ShopTag tag() const override {
    const bool isAnyFree = std::ranges::any_of(rows(), [this](const CurrencyShopRow& row) {
      return canBuy(row) && m_ShopManager->GetCurrencyCost(row).isFree();
    });
    return ShopGui::GetTag(isAnyFree, m_ShopManager->GetActiveCurrencyEvent(kind()) != nullptr);
  }
  int secondsOnSale() const override {
    const auto* event = m_ShopManager->GetActiveCurrencyEvent(kind());
    return event ? int(event->expire - now()) : 0;
  }
  void SetShown() override {
    for (const CurrencyShopRow& row : rows()) m_ShopManager->SetCurrencyAsShown(row.SlotName);
  }

  void Initialize() override {
    ShopGoodsGui::Initialize();
    const CurrenciesGui::Currency currency = kind();
    m_Icon->setSprite(CurrenciesGui::GetPreset(currency).iconSpriteSmall);
    m_Title->setText(CurrenciesGui::GetName(currency, *m_Localization));
    const auto* event = m_ShopManager->GetActiveCurrencyEvent(currency);
    m_Event->setActive(event != nullptr);
    if (!event) return;
    const std::string more = NumberFormatting::FormatPercent(event->multiplier - 1);
    m_More->setText(translated("ID_XPercentMoreOfYCurrency", more, m_Title->text()) + " · " +
                    translated("ID_OnePurchase"));
    m_EventEnds->Initialize([this] { return secondsOnSale(); });
  }
  FIELDS(m_Currency, m_Icon, m_Title, m_Event, m_More, m_EventEnds)

 private:
  CurrenciesGui::Currency kind() const { return Meta::Wallet::CurrencyFromString(m_Currency); }
  std::vector<CurrencyShopRow> rows() const {
    std::vector<CurrencyShopRow> rows = m_ShopManager->currencyConfig();
    std::erase_if(rows, [this](const CurrencyShopRow& row) { return row.Currency != m_Currency; });
    return rows;
  }
  bool canBuy(const CurrencyShopRow& row) const {
    return m_ShopManager->currencyShop().CanPurchase(row.SlotName, row.Limit, now());
  }

  std::vector<ShopItem> items() override {
    constexpr ShopTag HANDLES[] = {ShopTag::None, ShopTag::Popular, ShopTag::BestValue};
    constexpr float SMALLEST = 0.84f, GROWTH = 0.32f;  // scale of the smallest pack; how much the largest adds
    std::vector<ShopItem> items;
    const auto& bought = m_ShopManager->currencyShop();
    const auto rows = this->rows();
    for (const CurrencyShopRow& row : rows) {
      const Cost cost = m_ShopManager->GetCurrencyCost(row);
      auto buy = [shop = m_ShopManager, slot = row.SlotName] { return shop->TryBuyCurrency(slot); };
      items.push_back(
          {.reward = m_ShopManager->CurrencyRowToReward(row),
           .cost = cost,
           .buy = selling(buy),
           .title = row.Extra > 0 ? std::to_string(row.Extra) + "% " + translated("ID_ExtraPercent") : "",
           .tag = HANDLES[std::clamp(row.VisualHandle, 0, 2)],
           .availableFrom = canBuy(row) ? 0 : bought.GetNextAvailableTime(row.SlotName, row.Limit, midnight()),
           .mesh = Recipes::find(".meshes", row.SlotName) ? row.SlotName : "",
           .size = SMALLEST + GROWTH * float(items.size()) / float(rows.size())});
    }
    return items;
  }

  std::string m_Currency = "Gold";
  Ref<Image> m_Icon;
  Ref<Label> m_Title, m_More;
  Ref<Object> m_Event;
  Ref<TimeUpdater> m_EventEnds;
};
COMPONENT(ShopCurrencyGui)

}  // namespace QV::Gui
