#pragma once
// What opens the windows of events that last some days. Anybody publishes these:
//
//   m_EventAggregator->Publish(OpenTugOfWar{});

namespace QV::Events {

struct OpenTugOfWar {};
struct OpenHeroOfTheWeek {};
struct OpenHeroOfTheWeekShop {};
struct OpenScavengerHunt {};

}  // namespace QV::Events
