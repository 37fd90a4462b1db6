// The odds that players read of a crate are those by which the server draws.
#include <doctest/doctest.h>

#include <cmath>

#include "game/crates/CrateRewardChances.h"
#include "game/flow/player/PlayerManager.h"
#include "game/heroes/LegendsManager.h"
#include "playtests/journey/RealClient.h"
#include "servers/gameserver/Granting.h"

using namespace QV;
using Meta::CrateRewardChances;

namespace {
struct Odds : RealClient {
  Odds() {
    module->headers.clear();
    services.emplace(&container());
    engine::Object& main = engine::Object::create("Main");
    services->bind(services->bindNew<Corvane::Core::Scene>(main));
    auto& player = services->bindNew<Meta::PlayerManager>(main);
    heroes = services->bindNew<Meta::LegendsManager>(main);
    auto data = player.waitForPlayerData();
    REQUIRE(waitFor([&] { return data.isDone(); }));
    record = json{{"heroBoosters", {{"unl", true}}}, {"heroes", {{"heroes", json::object()}, {"selected", "Sarah"}}}};
  }
  ~Odds() { services.reset(); }

  // For each kind of reward: by amount, how many of the drawn crates held so much of it.
  using Counts = std::map<std::pair<Server::RewardType, std::string>, std::map<int, int>>;
  Counts drawn(const std::string& crate, int crates) {
    Counts counts;
    for (int i = 0; i < crates; i++) {
      std::map<std::pair<Server::RewardType, std::string>, int> held;
      for (const json& content : crateContents(record, crate)) {
        const auto type = Server::RewardType(content["type"].get<int>());
        std::string param = content.value("param", "");
        if (type == Server::RewardType::WeaponAttachment) param = GEAR_QUALITY_NAMES[std::stoi(param.substr(1))];
        held[{type, param}] += content["amount"].get<int>();
      }
      for (auto& [kind, count] : held) counts[kind][count]++;
    }
    return counts;
  }

  std::optional<engine::Container> services;
  engine::Ref<Meta::LegendsManager> heroes;
  json record;
};
}  // namespace

TEST_CASE_FIXTURE(Odds, "100,000 crates hold what their odds say") {
  constexpr int CRATES = 100000;
  for (const char* crate : {"crate-wood", "crate-steel", "crate-gold"}) {
    CAPTURE(crate);
    Counts counts = drawn(crate, CRATES);
    for (const CrateRewardChances& group : CrateRewardChances::of(crate, *heroes, true))
      for (const CrateRewardChances::Details& told : group.typeParams) {
        CAPTURE(told.param);
        const auto& found = counts[{group.type, told.param}];
        REQUIRE(!found.empty());
        CHECK(found.begin()->first == told.valueMin);
        CHECK(found.rbegin()->first == told.valueMax);
        for (const auto& [chance, count] : told.countAndChance) {
          if (count < 1) continue;
          const double p = chance / 100.0, spread = std::sqrt(p * (1 - p) / CRATES);
          CHECK(std::abs(found.at(count) / double(CRATES) - p) <= 5 * spread);
        }
        counts.erase({group.type, told.param});
      }
    CHECK(counts.empty());  // crates hold nothing that the odds don't list
  }
}

TEST_CASE_FIXTURE(Odds, "a capsule's rarities come as often as it says") {
  constexpr int CAPSULES = 20000;
  const auto told = CrateRewardChances::ofCapsule("capsule-style", *heroes);
  std::array<int, 4> found{};
  for (int i = 0; i < CAPSULES; i++) {
    const json look = drawnLook("capsule-style");
    found[look["rarity"].get<size_t>()]++;
  }
  for (size_t rarity = 0; rarity < 4; rarity++) {
    const double p = told[rarity] / 100, spread = std::sqrt(p * (1 - p) / CAPSULES);
    CHECK(std::abs(found[rarity] / double(CAPSULES) - p) <= 5 * spread + 1e-6);
  }
}

TEST_CASE_FIXTURE(Odds, "a crate with fixed contents tells what this player will get") {
  std::string told;
  for (const CrateRewardChances& group : CrateRewardChances::of("crate-first", *heroes, false))
    for (const auto& one : group.typeParams)
      told += nameOf(group.type) + " " + one.param + " " + one.chanceRangeText() + " " + std::to_string(one.chance()) +
              "%, ";
  CHECK(told == "Currency Gold 50 100%, Blueprint  3 100%, HeroCard Common 10 100%, WeaponAttachment Basic 3 100%, ");
  CHECK(CrateRewardChances::of("crate-of-nobody", *heroes, false).empty());
}
