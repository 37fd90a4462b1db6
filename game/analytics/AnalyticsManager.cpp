/*
 * Hands reports on to the sites that collect them, each in the form it takes. ReportEvent adds the
 * default values an event asks for, then converts the list separately for each chosen site.
 * Purchases and advertisement revenue have methods of their own, since their names and values
 * differ from site to site. All three share the consent flag: until AcceptConsent sets it, reports
 * are dropped, not kept for later. A list may hold a key twice; both conversions fill a JSON
 * object, so the later value wins and a default replaces the event's own.
 */
#include "game/analytics/AnalyticsManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/Object.h"
#include "engine/core/Time.h"
#include "engine/core/Utf8.h"
#include "framework/server/ServerModule.h"

namespace QV::Analytics {

using namespace Events;
using Corvane::Core::AnalyticsSites;

COMPONENT(AnalyticsManager)

namespace {
// Flags become texts, long texts are cut, and missing values are left out.
AnalyticsSites::Parameters forFirebase(const AnalyticsParameters& parameters) {
  // The text is decoded before it is cut, so the cut can't fall inside a character of several
  // bytes.
  constexpr size_t LONGEST = 100;  // characters
  AnalyticsSites::Parameters all = AnalyticsSites::Parameters::object();
  for (const auto& [key, value] : parameters) {
    if (const bool* flag = std::get_if<bool>(&value)) all[key] = *flag ? "True" : "False";
    else if (const auto* text = std::get_if<std::string>(&value))
      all[key] = engine::utf8(engine::characters(*text).substr(0, LONGEST));
    else if (!std::holds_alternative<std::monostate>(value))
      std::visit(
          [&](const auto& number) {
            // The visitor is compiled for every type a value can have, texts included, so those
            // that aren't numbers must be ruled out here. Flags count as arithmetic too, but the
            // first branch has already taken them.
            if constexpr (std::is_arithmetic_v<std::remove_cvref_t<decltype(number)>>) all[key] = number;
          },
          value);
  }
  return all;
}

// Unlike forFirebase, this keeps a missing value visible as null and leaves flags and long texts
// as they are.
AnalyticsSites::Parameters whole(const AnalyticsParameters& parameters) {
  AnalyticsSites::Parameters all = AnalyticsSites::Parameters::object();
  for (const auto& [key, value] : parameters)
    std::visit(
        [&](const auto& known) {
          if constexpr (std::is_same_v<std::remove_cvref_t<decltype(known)>, std::monostate>) all[key] = nullptr;
          else all[key] = known;
        },
        value);
  return all;
}

// A phone's store writes its order's number into the receipt, in a JSON text within another one: \"orderId\":\"7\"
std::string orderIn(const std::string& receipt) {
  // From the key's name, the first step finds the quote that ends the key and the second the quote
  // that opens the number, which runs up to the next backslash. The example above gives 7. If the
  // key, a quote or the backslash is missing, the result is empty.
  size_t begin = receipt.find("orderId");
  for (int quotes = 0; quotes < 2 && begin != receipt.npos; quotes++) begin = receipt.find('"', begin + 1);
  const size_t end = begin == receipt.npos ? begin : receipt.find('\\', begin);
  return end == receipt.npos ? "" : receipt.substr(begin + 1, end - begin - 1);
}
}  // namespace

void AnalyticsManager::Construct(Corvane::Core::IGDPRModule& consent) { consent.Add(*this); }

engine::Task<> AnalyticsManager::InitAsync() {
  hear<AnalyticsEvent>([this](const AnalyticsEvent& event) { ReportEvent(event); });
  hear<PlayerReported>([this](const PlayerReported& player) {
    AnalyticsParameters known(player.details.begin(), player.details.end());
    // The reported player gets a key of his own, because defaults() uses "player_id" for the
    // player who sends the report.
    known.emplace_back("report", player.playerId);
    known.emplace_back("place", player.place);
    ReportEvent({"report_player", std::move(known)});
  });
  co_return;
}

void AnalyticsManager::AcceptConsent(const Corvane::Core::GdprConsent&) { m_IsFullyInitialized = true; }

AnalyticsParameters AnalyticsManager::defaults(DefaultParameters wanted) const {
  AnalyticsParameters all;
  if (wanted & DefaultParameters::Timestamp) all.emplace_back("event_timestamp", int64_t(engine::Time::date()));
  if (wanted & DefaultParameters::Os) all.emplace_back("os", engine::Device::get().system);
  if (wanted & DefaultParameters::PlayerId) all.emplace_back("player_id", m_PlayerManager->data.playerId());
  // Before the first session the value is a missing one: Firebase's list leaves it out, Facebook's
  // shows null.
  if (wanted & DefaultParameters::SessionId)
    all.emplace_back("session_id", haveSessionId() ? AnalyticsValue(sessionId) : AnalyticsValue());
  if (wanted & DefaultParameters::Enviroment)
    all.emplace_back("enviroment", m_ServerModule->enviroment->object().name());
  return all;
}

void AnalyticsManager::ReportEvent(const AnalyticsEvent& event) {
  if (!m_IsFullyInitialized)
    return engine::logError("#ANALITICS# try log event '" + event.name + "' while not fully initialized");
  AnalyticsParameters parameters = event.parameters;
  for (auto& added : defaults(event.defaults)) parameters.push_back(std::move(added));
  if (event.sites & AnalyticSites::Facebook) m_Sites->Send("Facebook", event.name, whole(parameters));
  // An event whose values are all missing isn't sent to Firebase, while Facebook would still get
  // it.
  if (event.sites & AnalyticSites::Firebase)
    if (const auto known = forFirebase(parameters); !known.empty()) m_Sites->Send("Firebase", event.name, known);
}

void AnalyticsManager::ReportInapp(const Server::StoreProduct& product) {
  if (!m_IsFullyInitialized)
    return engine::logError("#ANALITICS# try log purchase '" + product.id + "' while not fully initialized");
  AnalyticsParameters bought{{"inapp_id", product.id},
                             {"localized_Price", product.localizedPrice},
                             {"currency", product.currencyCode},
                             {"price", product.price}};
  using enum DefaultParameters;
  for (auto& added : defaults(Timestamp | Os | PlayerId | SessionId)) bought.push_back(std::move(added));
  m_Sites->Send("Firebase", "inapp_purchase", forFirebase(bought));
  m_Sites->Send("Facebook", "purchase",
                {{"price", product.price}, {"currency", product.currencyCode}, {"packageName", product.id}});
  if (m_PurchaseToken.empty()) return;
  AnalyticsSites::Parameters paid{
      {"revenue", product.price}, {"currency", product.currencyCode}, {"product", product.id}};
  // The transaction is added only if the receipt yields an order number; the purchase is reported
  // either way.
  if (const std::string order = orderIn(product.receipt); !order.empty()) paid["transaction"] = order;
  m_Sites->Send("Adjust", m_PurchaseToken, paid);
}

void AnalyticsManager::ReportAdRevenue(const std::optional<Corvane::Core::AdRevenue>& revenue) {
  // Revenue comes in millionths of the currency: a value of 2500000 is sent as 2.5.
  constexpr double MILLIONTHS = 1e6;
  if (revenue && m_IsFullyInitialized)
    m_Sites->Send("Adjust", "ad_revenue",
                  {{"revenue", double(revenue->value) / MILLIONTHS},
                   {"currency", revenue->currency},
                   {"network", revenue->source}});
}

}  // namespace QV::Analytics
