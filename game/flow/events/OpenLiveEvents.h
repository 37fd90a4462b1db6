#pragma once
// Events that open the windows of live events, which last some days. Any code may publish them:
//
//   m_EventAggregator->Publish(OpenTugOfWar{});

namespace QV::Events {

struct OpenTugOfWar {};
struct OpenHeroOfTheWeek {};
struct OpenHeroOfTheWeekShop {};
struct OpenScavengerHunt {};

}  // namespace QV::Events
