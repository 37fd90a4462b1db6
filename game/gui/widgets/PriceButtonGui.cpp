#include "game/gui/widgets/PriceButtonGui.h"

#include "game/flow/player/Wallet.h"
#include "game/gui/widgets/WatchAdIconGui.h"

namespace QV::Gui {
using Server::Cost;

COMPONENT(PriceButtonGui)

void PriceButtonGui::Construct(Meta::AdsManager* ads, IStorePrices* store) {
  m_AdsManager = ads;
  m_Store = store;
}
void PriceButtonGui::show(const Cost& cost, const std::optional<Cost>& oldCost) {
  m_Cost = cost;
  m_OldCost = oldCost;
  Initialize();
}
void PriceButtonGui::setWord(std::string word) {
  m_Word = std::move(word);
  Initialize();
}
void PriceButtonGui::setFormat(std::string textId) {
  m_Format = std::move(textId);
  Initialize();
}

void PriceButtonGui::Initialize() {
  constexpr float NO_AD = 0.4f;  // opacity without an advertisement; a press tells why there is none
  std::string price = textOf(m_Cost), old = m_OldCost ? textOf(*m_OldCost) : "";
  const bool isKnown = !price.empty() && (!m_OldCost || !old.empty());
  const bool isReady = !m_Cost.isAd() || (m_AdsManager && m_AdsManager->haveRewardedAd());
  if (isKnown && !m_Format.empty()) price = translated(m_Format, price);
  get<Label>()->setText(!isKnown ? "" : m_Word.empty() ? price : m_Word + "  " + price);
  const bool isFree = m_Cost.isFree() || (m_Cost.isAd() && WatchAdIconGui::isFree(m_AdsManager.get()));
  get<Image>()->setColor(*paletteColor(isFree ? "action" : m_Cost.isAd() ? "epic" : "good"));
  get<Group>()->setAlpha(isReady ? 1 : NO_AD);
  m_Loading->setActive(!isKnown);
  m_Old->object().setActive(isKnown && m_OldCost);
  m_Old->setText(old);
  m_Discount->object().setActive(isKnown && discount() > 0);
  m_Discount->setText("−" + std::to_string(discount()) + "%");
}

std::string PriceButtonGui::textOf(const Cost& cost) const {
  if (cost.isFree()) return translated("ID_Free");
  if (cost.isAd())
    return WatchAdIconGui::sign(m_AdsManager.get()) + translated(WatchAdIconGui::word(m_AdsManager.get()));
  if (cost.isForWallet()) return Meta::Wallet::textOf(cost);
  const Server::StoreProduct* product = m_Store ? m_Store->GetProductInformation(cost) : nullptr;
  return product ? product->localizedPrice : "";
}

int PriceButtonGui::discount() const {
  if (!m_OldCost || m_OldCost->currency != m_Cost.currency) return 0;
  double now = m_Cost.amount, before = m_OldCost->amount;
  if (m_Cost.isInapp()) {
    const auto* product = m_Store ? m_Store->GetProductInformation(m_Cost) : nullptr;
    const auto* old = m_Store ? m_Store->GetProductInformation(*m_OldCost) : nullptr;
    if (!product || !old || product->currencyCode != old->currencyCode) return 0;
    now = product->price;
    before = old->price;
  }
  return before > now ? int((1 - now / before) * 100 + 0.5) : 0;
}

}  // namespace QV::Gui
