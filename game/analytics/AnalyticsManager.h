#pragma once
// Sends all reports about how players get on. Whoever has something to report publishes an AnalyticsEvent; nothing is
// sent before the player has agreed.

#include "framework/accounts/GDPRModule.h"
#include "framework/ads/ICoreAdProvider.h"
#include "framework/analytics/AnalyticsSites.h"
#include "game/flow/events/AnalyticsEvent.h"
#include "game/flow/player/PlayerManager.h"
#include "game/requests/PurchaseServices.h"

namespace QV::Analytics {

class AnalyticsManager : public Corvane::Core::GameManager, public Corvane::Core::IGDPRManager {
 public:
  NEEDS(m_Sites, m_ServerModule, m_PlayerManager)
  void Construct(Corvane::Core::IGDPRModule& consent);
  engine::Task<> InitAsync() override;
  void AcceptConsent(const Corvane::Core::GdprConsent& consent) override;

  void ReportEvent(const Events::AnalyticsEvent& event);
  void ReportInapp(const Server::StoreProduct& product);
  void ReportAdRevenue(const std::optional<Corvane::Core::AdRevenue>& revenue);

  std::string sessionId;  // empty before the first session
  bool haveSessionId() const { return !sessionId.empty(); }
  FIELDS(m_PurchaseToken)

 private:
  Events::AnalyticsParameters defaults(Events::DefaultParameters wanted) const;

  engine::Ref<Corvane::Core::AnalyticsSites> m_Sites;
  engine::Ref<Corvane::Core::ServerModule> m_ServerModule;
  engine::Ref<Meta::PlayerManager> m_PlayerManager;
  // The attribution service's name for the event that reports a purchase; empty: purchases aren't reported to it.
  std::string m_PurchaseToken;
  bool m_IsFullyInitialized = false;
};

}  // namespace QV::Analytics
