#include "game/gui/events/TokenShopGui.h"

#include "game/gui/widgets/CurrenciesGui.h"
#include "game/gui/widgets/ShopItem.h"

namespace QV::Gui {

COMPONENT(TokenShopGui)
COMPONENT(TokensBoxGui)

// ---- The shop

void TokenShopGui::show(Meta::TokenShop& shop) {
  m_Shop = &shop;
  showDay();
  const auto groups = shop.groups();
  m_Groups->show(int(groups.size()), [&](int i, Object& group) {
    group.find("Title")->get<Label>()->setText(translated(groups[size_t(i)].titleId));
    std::vector<ShopItem> items;
    for (const Meta::TokenShop::Deal& deal : groups[size_t(i)].deals)
      items.push_back({.reward = deal.item.reward,
                       .cost = deal.item.cost,
                       .buy = [this, deal] { (void)purchase(deal); },
                       .left = deal.left});
    group.find("Items")->get<Tiles>()->show<ShopItemGui>(items);
  });
}

Task<> TokenShopGui::purchase(Meta::TokenShop::Deal deal) {
  const auto wait = Wait();
  co_await m_Shop->Purchase(std::move(deal));
}

void TokenShopGui::showDay() {
  const int today = m_Shop->gainedToday(), limit = m_Shop->dayLimit(), boosted = m_Shop->boostedDayLimit();
  const auto partOf = [limit](int tokens) { return clamp01(float(tokens) / float(std::max(limit, 1))); };
  m_Bar->setAmount(partOf(today));
  m_ProgressText->setText("<icon=" + CurrenciesGui::GetPreset(m_Shop->currency()).iconSpriteSmall + "> " +
                          NumberFormatting::Format(today) + " / " + NumberFormatting::Format(limit));
  m_ResetTime->Initialize([this] { return m_PlayerManager->serverTime.timeTillMidnight(); });
  m_BarBoostLine->object().setActive(boosted > 0);
  m_BarBoostLine->setAnchors({partOf(boosted), 0}, {partOf(boosted), 1});
  m_BoosterMultiplierText->setText(translated("ID_XxNumber", NumberFormatting::FormatFloatRound1(m_Shop->boost())));
  m_BarBoostLine->object().get<Group>()->setAlpha(today < boosted ? 1 : 0.6f);
}

// ---- The player's tokens

void TokensBoxGui::show(Server::Currency currency) {
  m_Currency = currency;
  if (!m_ToTween.isActive()) showValue(m_PlayerManager->data.wallet.Get(currency));
}
void TokensBoxGui::showValue(int value) {
  m_CurrentValue = value;
  m_ValueText->setText(NumberFormatting::Format(value));
}
void TokensBoxGui::ConnectEvents() {
  constexpr float SECONDS = 2;
  hear(m_PlayerManager->data.wallet.CurrencyChanged, [this](Server::Currency currency, int32_t value, int32_t) {
    if (currency != m_Currency) return;
    m_ToTween.kill();
    m_ToTween = tweenValue(
                    this, [this] { return m_CurrentValue; }, [this](int now) { showValue(now); }, value, SECONDS)
                    .unscaled();
  });
}

}  // namespace QV::Gui
