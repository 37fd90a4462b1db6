// The whole game: the real project starts, talks to a game server of its own, and reports a real battle.
#include <doctest/doctest.h>

#include "game/heroes/roster/HeroRecords.h"
#include "game/match/builders/MatchBuilder.h"
#include "game/match/headless/HeadlessMatch.h"
#include "game/match/headless/MatchStatistics.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/HeroRequests.h"
#include "game/requests/PlayerDataRequest.h"
#include "playtests/journey/RealClient.h"
#include "tools/json/json.h"

using namespace Corvane::Core;
using namespace QV::Server;
using nlohmann::json;

namespace {
struct Part : DataAccessObject<Part, JsonPart> {
  json read() const { return json::parse(m_RawData.text); }
};

struct BattlingClient : RealClient {
  json download() {
    Part player;
    auto action =
        std::make_shared<QV::Meta::GetQuasarVolleyDataServerAction>(tables(), container().get<LocalizationModule>());
    action->AddData<JsonPart>(player, "playerData");
    REQUIRE(send(action)->isSuccess());
    return player.read();
  }
};

// What the match needs of the player's record.
PlayerRecord recordOf(const json& player) {
  return {.card = {.playerId = player["playerId"], .playerName = player["player"]["playerName"]},
          .heroes = HeroesDataRaw::fromJson(player["heroes"].dump()),
          .boosters = BoosterDeckDataRaw::fromJson(player["heroBoosters"].dump()),
          .gear = AttachmentsInventoryRaw::fromJson(player["attachments"].dump())};
}
}  // namespace

TEST_CASE_FIXTURE(BattlingClient, "a client starts, logs in, downloads, plays a battle and reports it") {
  login();
  CHECK(send<PickHeroServerAction>("Sarah", 0)->isSuccess());
  json before = download();
  CHECK(send<BeforeBattleServerAction>("Deathmatch", 0)->isSuccess());
  CHECK(send<BattleStartServerAction>("first", "Deathmatch", "Sarah", 0, Pings{})->isSuccess());

  MatchBuilder builder(tables().tables(), "content/Definitions", recordOf(before));
  RuntimePlayer player = builder.localPlayer({*builder.mode("Deathmatch")});
  CHECK(player.playerName == before["player"]["playerName"].get<std::string>());
  HeadlessMatch match(
      {.mode = "Deathmatch", .seed = 5, .change = [&](RuntimeConfig& config) { config.bots[0].playerData = player; }});
  MatchStatistics statistics;
  match.onEvent = [&](const RaisedEvent& event) { statistics.hear(match.frame(), event); };
  while (!match.isOver()) {
    match.tick();
    statistics.look(match.frame());
  }
  CHECK(match.errors == 0);

  BattleEndServerAction::Battle battle{.place = match.winner() == 0 ? 1 : 5,
                                       .eliminations = statistics.players[0].kills,
                                       .battleId = "first",
                                       .analyticsName = "Deathmatch",
                                       .heroId = "Sarah"};
  auto end = send<BattleEndServerAction>(battle);
  REQUIRE(end->isSuccess());
  json after = download();
  CHECK(after["player"]["levelXp"] == end->serverResult->GetTotalGainedXp());
  CHECK(after["wallet"]["c"]["Gold"].get<int>() ==
        before["wallet"]["c"]["Gold"].get<int>() + end->GetRewardOfType(RewardType::Currency)->amount);
  CHECK(after["battleAnalytics"]["gameModeAnalyticsMap"]["Deathmatch"]["played"] == 1);
  CHECK(log.problems.empty());
}

TEST_CASE_FIXTURE(BattlingClient, "a table that has changed on the server reaches the next match") {
  auto hitPointsOfCars = [&] {
    MatchBuilder builder(tables().tables(), "content/Definitions", {});
    Assets assets;
    RandomSession random(1);
    return builder.Build({*builder.mode("Deathmatch")}, assets, random).vehicleBaseHP;
  };
  auto before = hitPointsOfCars();
  std::string error;
  Sheet sheet = readSheet("content/Configurations/VehicleConstants.json", error).value();
  std::find_if(sheet.begin(), sheet.end(), [](auto& line) { return line[0] == "vehicleHp"; })->at(1) =
      std::to_string(before + 1);
  QV::Meta::GetQuasarVolleyDataServerAction action(tables(), Project::current().container().get<LocalizationModule>());
  action.OnResponse(
      json{{"id", 1}, {"sheets", {{{"sheetId", "VehicleConstants"}, {"timestamp", 99}, {"data", sheet}}}}}.dump());
  CHECK(action.isSuccess());
  CHECK(hitPointsOfCars() == before + 1);
}
