/*
 * Decides when to ask for a rating and handles the answer. Battle results and purchases reach the
 * two listeners from InitAsync; a battle sets m_IsDue to yes or no, while a purchase can only
 * raise it. Show lowers the flag and publishes OpenRateUs, and DoRateUsDialogResult then stores
 * the answer in the rate data, which isReached reads the next time.
 */
#include "game/rating/RateUsManager.h"

#include "engine/core/ComponentClass.h"
#include "framework/content/Constants.h"
#include "framework/device/StoreRating.h"
#include "framework/server/ServerModule.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/events/AnalyticsEvent.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/requests/AccountRequests.h"
#include "game/requests/PurchaseServices.h"

namespace QV::Meta {

COMPONENT(RateUsManager)

engine::Task<> RateUsManager::InitAsync() {
  hear<Game::GameResultEvent>([this](const Game::GameResultEvent& battle) {
    m_IsDue = battle.dataHolder->isConsideredAsWin() && canShowAfterBattle();
  });
  hear<Events::PurchaseAnalyticEvent>([this](const Events::PurchaseAnalyticEvent& bought) {
    if (bought.iapData && canShowAfterSpend()) m_IsDue = true;
  });
  co_return;
}

// The gap is picked by showCount, and the last one repeats. With gaps 3, 10, 30, lastWins 40 and
// showCount 1, the player needs 50 wins; with showCount 7 he needs 70. An empty list means never.
bool RateUsManager::isReached(const char* gaps) const {
  const auto& rate = m_PlayerManager->data.rateData();
  const std::vector<int32_t> list = numberList(m_Tables->tables(), gaps);
  if (rate.rated || list.empty()) return false;
  return wins() >= rate.lastWins + list[std::min(size_t(std::max(rate.showCount, 0)), list.size() - 1)];
}

engine::Task<bool> RateUsManager::Show() {
  m_IsDue = false;
  m_EventAggregator->Publish(Events::OpenRateUs{});
  co_return true;
}

void RateUsManager::DoRateUsDialogResult(RateRestult result) {
  // Indexed by the value of RateRestult, so both must keep the same order.
  constexpr const char* NAMES[] = {"Cancel", "Deny", "Rate"};
  auto& rate = m_PlayerManager->data.rateData();
  const bool isRated = result == RateRestult::Rate;
  if (isRated) {
    (void)StoreRating::ShowRateUsDialog(m_Version->storePage);
    rate.rated = true;
  }
  m_ServerModule->BufferAction(Server::RateUsResultCommand(isRated));
  rate.showCount++;
  // The next gap counts from here, whatever the answer was.
  rate.lastWins = wins();
  m_EventAggregator->Publish(Events::AnalyticsEvent{
      "rate_dialog_result", {{"result", NAMES[size_t(result)]}}, Events::AnalyticSites::Firebase});
}

}  // namespace QV::Meta
