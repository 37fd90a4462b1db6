/*
 * Sends one analytics event about a battle's frame rate, ping and device. The counters are started
 * when the battle scene is loaded and once more at GameStart, and they are read only when
 * BattleEndForMeEvent arrives. GameResultHolder publishes that event after the server has accepted
 * the result. The battle id comes from the earlier ConnectedToBattle and is kept until then.
 */
#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "framework/modules/SceneEvents.h"
#include "game/flow/events/AnalyticsEvent.h"
#include "game/flow/events/BattleEndRecords.h"
#include "game/flow/events/MatchEvents.h"
#include "game/match/networking/NetworkInfoCounter.h"
#include "game/match/networking/RealtimeConnection.h"

namespace QV::Game {

// Reports how smoothly a battle ran on this device, and how good its connection to the others was.
class BattlePerformance : public Corvane::Core::GameManager {
 public:
  NEEDS(m_Realtime, m_Counters)
  engine::Task<> InitAsync() override {
    hear<Corvane::Core::SceneLoadedEvent>([this](auto& loaded) {
      if (loaded.sceneName == "GameScene1") measureAnew();
    });
    hear<Events::GameStart>([this](auto&) { measureAnew(); });
    hear<Events::ConnectedToBattle>([this](auto& battle) { m_BattleId = battle.battleId; });
    hear<Events::BattleEndForMeEvent>([this](auto& end) { m_EventAggregator->Publish(report(end.wasOnline)); });
    co_return;
  }

 private:
  // The counters are an optional module. Without it nothing is measured here, and report() still
  // sends the region and the device.
  void measureAnew() {
    if (!m_Counters) return;
    for (Corvane::Core::BaseCounter* counter : m_Counters->activeCounters()) counter->SetActive(true);
  }

  Events::AnalyticsEvent report(bool wasOnline) const {
    Events::AnalyticsEvent event{"battle_end_performance", {{"battle_id", m_BattleId}}};
    auto tell = [&](const char* key, auto value) { event.parameters.emplace_back(key, std::move(value)); };
    // A missing counter leaves its keys out of the event, so that no zero is mistaken for a
    // measured value.
    if (const auto* frames = m_Counters ? m_Counters->GetCounter<Corvane::Core::FPSCounter>() : nullptr) {
      tell("fps_avg", frames->averageFPS());
      tell("fps_min", frames->minimumFPS());
      tell("fps_max", frames->maximumFPS());
    }
    const auto* line = m_Counters ? m_Counters->GetCounter<Networking::NetworkInfoCounter>() : nullptr;
    // An offline battle has no ping to tell, even if the counter exists: the three keys are left
    // out.
    if (wasOnline && line) {
      tell("ping_avg", line->avargePing());
      tell("ping_max", line->maxPing());
      tell("ping_max_long", line->maxLongPing());
    }
    // The connection is asked for its region only after an online battle.
    tell("region", wasOnline ? m_Realtime->GetRegion() : "offline");
    const engine::Device& device = engine::Device::get();
    tell("quality_level", device.quality);
    tell("device_model", device.model);
    tell("cpu_frequency", device.processorMHz);
    tell("cpu_count", device.processorCount);
    tell("ram_size", device.memoryMB);
    tell("gpu_name", device.graphics);
    return event;
  }

  engine::Ref<Networking::RealtimeConnection> m_Realtime;
  engine::OptionalRef<Corvane::Core::FPSModule> m_Counters;
  std::string m_BattleId;
};
COMPONENT(BattlePerformance)

}  // namespace QV::Game
