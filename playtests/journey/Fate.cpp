#include "playtests/journey/Fate.h"

#include "engine/core/Random.h"
#include "framework/modules/Project.h"
#include "framework/server/ServerModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/flow/player/PlayerManager.h"
#include "game/match/builders/GameModeSetting.h"
#include "game/match/control/SimEventHandler.h"
#include "game/match/reports/GameResultHolder.h"

using namespace QV;
using engine::Random;

template <class Event> void Fate::comes(const std::string& moment, int longest) {
  m_Events.GetEvent<Event>().Subscribe(this, [=, this](auto&) {
    if (m_Frames < 0 && moment == m_Moment && m_Spared-- == 0) m_Frames = Random::between(0, longest);
  });
}

Fate::Fate(engine::Engine& engine, Corvane::Core::EventAggregator& events, End end)
    : m_Engine(engine), m_Events(events), m_End(std::move(end)) {
  events.GetEvent<Events::PlayerDataGetDone>().Subscribe(this, [this](auto&) {
    if (!first) first = now();
  });
  events.GetEvent<Events::BattleEndedForMe>().Subscribe(this, [this](const Events::BattleEndedForMe& end) {
    // Whether the server will add this battle to Possessions::battles: tutorials aren't counted there.
    m_IsReported = !end.result.gameMode || !end.result.gameMode->isTutorial();
  });
  events.GetEvent<Game::GameResultEvent>().Subscribe(this, [this](auto&) { m_IsReported = false; });
  events.GetEvent<Server::BattleEndServerAction>().Subscribe(this, [this](const auto& answered) {
    for (const Server::RewardDataRaw& reward : answered.serverResult->rewards)
      if (reward.type == Server::RewardType::Currency && reward.param == "Gold") m_Paid += reward.amount;
  });
}

void Fate::strike(int spared, int atHome) {
  static constexpr const char* MOMENTS[] = {"menu", "loading", "match", "result", "reward"};
  m_Moment = MOMENTS[Random::between(0, int(std::size(MOMENTS)))];
  m_Spared = spared;
  comes<Events::GameFlowEnterMenu>("menu", atHome);
  comes<Events::GameStartConnectingAndLoading>("loading", 120);
  comes<Events::GameStart>("match", 6000);
  comes<Events::BattleEndedForMe>("result", 12);
  comes<Game::GameResultEvent>("reward", 400);
  m_Engine.at(engine::Stage::Layout).add(this, [this] {
    if (m_Frames >= 0 && m_Frames-- == 0) m_End(m_Moment, now());
  });
}

Fate::Possessions Fate::now() const {
  const auto& player = m_Engine.scenes.find("MainScene")->all<Meta::PlayerManager>().front()->data;
  const auto& server = Corvane::Core::Project::current().container().get<Corvane::Core::ServerModule>();
  return {.battles = player.battleAnalytics().GetTotalPlayedBattles(),
          .gold = player.wallet.Get(Server::Currency::Gold),
          .paid = m_Paid,
          .isReported = m_IsReported,
          .isAsking = server.isProcessing()};
}
