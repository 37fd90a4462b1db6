#pragma once
// An event that is reported to learn how players get on: it has a name, and a list of named values.
//
//   m_EventAggregator->Publish(AnalyticsEvent{"crate_opened", {{"crate", id}, {"count", 3}}});

#include <cstdint>
#include <string>
#include <utility>
#include <variant>
#include <vector>

namespace QV::Events {

enum class AnalyticSites : uint32_t {  // the services that get the event
  NoSite = 0,
  Engine = 1,  // Engine and Kochava stand for no service today
  Kochava = 2,
  Firebase = 4,
  Facebook = 8,
  All = 15,
  AttributionEvents = 14,
  GameEvents = 4
};
enum class DefaultParameters : uint32_t {  // what is added to the event's own values
  None = 0,
  PlayerId = 1,
  SessionId = 2,
  Os = 4,
  Timestamp = 8,
  Enviroment = 16,
  All = 31
};
constexpr AnalyticSites operator|(AnalyticSites a, AnalyticSites b) { return AnalyticSites(uint32_t(a) | uint32_t(b)); }
constexpr DefaultParameters operator|(DefaultParameters a, DefaultParameters b) {
  return DefaultParameters(uint32_t(a) | uint32_t(b));
}
constexpr bool operator&(AnalyticSites a, AnalyticSites b) { return uint32_t(a) & uint32_t(b); }
constexpr bool operator&(DefaultParameters a, DefaultParameters b) { return uint32_t(a) & uint32_t(b); }

// Nothing, a flag, a number or a text. Lists are sent as JSON texts, as the services take no lists.
using AnalyticsValue = std::variant<std::monostate, bool, int32_t, int64_t, float, double, std::string>;
using AnalyticsParameters = std::vector<std::pair<std::string, AnalyticsValue>>;

struct AnalyticsEvent {
  std::string name;
  AnalyticsParameters parameters;
  AnalyticSites sites = AnalyticSites::GameEvents;
  DefaultParameters defaults = DefaultParameters::All;
};

struct FirstNameSelected {};  // a new player has chosen his name

}  // namespace QV::Events
