// What the game reports to the studio about a new player, with all services and the real game server.
#include <doctest/doctest.h>

#include <fstream>
#include <ranges>

#include "framework/ads/ICoreAdProvider.h"
#include "framework/analytics/AnalyticsSites.h"
#include "game/analytics/AnalyticsManager.h"
#include "game/flow/events/FlowEvents.h"
#include "game/match/control/SimEventHandler.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/ConnectionEvents.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/progression/AdsManager.h"
#include "game/progression/SeasonPassManager.h"
#include "game/requests/ShopRequests.h"
#include "game/shop/ShopManager.h"
#include "playtests/journey/HomeServices.h"

using namespace Corvane::Core;
using namespace QV;
using nlohmann::ordered_json;

namespace {
// Reads back the file that the analytics sites write to. Each call opens it anew, so a test notes
// how many reports there are, acts, and then looks at those added since.
struct Reports : HomeServices {
  // The reports of one site in the order in which they were written. Lines without "event", such
  // as user properties, are left out.
  std::vector<ordered_json> all(const std::string& site = "Firebase") {
    std::ifstream file(AnalyticsSites::file());
    std::vector<ordered_json> found;
    for (std::string line; std::getline(file, line);)
      if (auto report = ordered_json::parse(line); report["site"] == site && report.contains("event"))
        found.push_back(std::move(report));
    return found;
  }
  std::vector<std::string> names(size_t from = 0, const std::string& site = "Firebase") {
    std::vector<std::string> found;
    for (const ordered_json& report : all(site)) found.push_back(report["event"]);
    // The limit keeps the erased range inside the list, even if `from` exceeds the number of
    // reports.
    found.erase(found.begin(), found.begin() + long(std::min(from, found.size())));
    return found;
  }
  // Searches from the end, so that a repeated event yields its newest parameters. Without such a
  // report the result is null.
  ordered_json latest(const std::string& name) {
    for (const ordered_json& report : std::views::reverse(all()))
      if (report["event"] == name) return report["parameters"];
    return {};
  }
  void pause(bool isPaused) { engine->pauseApp(isPaused); }
};
using Names = std::vector<std::string>;
}  // namespace

TEST_CASE_FIXTURE(Reports, "a first start is told as an installation, a session, and the tables it plays by") {
  const Names first = names();
  // Stops here if there are fewer than three, since the range below would reach beyond the end.
  REQUIRE(first.size() >= 3);
  CHECK(Names(first.begin(), first.begin() + 3) ==
        Names{"app_installed", "session_started", "config_variant_received"});
  const ordered_json installed = all()[0]["parameters"], started = all()[1]["parameters"];
  // The installation is told before the session begins, so it can't name one.
  CHECK_FALSE(installed.contains("session_id"));
  CHECK(started["player_id"] == player->data.playerId());
  CHECK(started["days_since_install"] == 0);
  CHECK(started["in_clan"] == "False");
  CHECK(std::string(started["session_id"]).size() == 21);
  std::ifstream file(AnalyticsSites::file());
  std::string properties;
  // Unlike `all`, this doesn't filter by site: the expected text holds the properties of all
  // sites, with order and repetitions.
  for (std::string line; std::getline(file, line);)
    if (auto report = ordered_json::parse(line); report.contains("user"))
      properties += std::string(report["user"]) + " ";
  CHECK(properties == "install_time environment config_version config_variant config_version config_variant ");
}

TEST_CASE_FIXTURE(Reports, "whoever comes back soon goes on with his session, later he begins a new one") {
  const std::string session = latest("session_started")["session_id"];
  size_t known = names().size();
  // 540 seconds are 9 minutes and keep the session, 660 are 11 and end it. The first round must
  // keep the id, as the second compares with the same `session`.
  for (const auto& [rest, isSame] : {std::pair(540, true), std::pair(660, false)}) {
    CAPTURE(rest);
    pause(true);
    // The clock moves while the game is paused, so the whole time counts as absence.
    engine::Time::setDate(engine::Time::date() + rest);
    pause(false);
    // Both events come after either pause; only the id tells whether the session is the same.
    CHECK(names(known) == Names{"session_end", "session_started"});
    CHECK((latest("session_started")["session_id"] == session) == isSame);
    known = names().size();
  }
  CHECK(latest("session_end")["battles"] == "[]");
}

TEST_CASE_FIXTURE(Reports, "what is told reaches whom it is for, in a form that he takes") {
  using enum Events::AnalyticSites;
  // The ü takes two bytes in UTF-8, so 99 letters and the ü are 100 characters but 101 bytes. A
  // cut after 100 bytes would split it.
  const std::string longText = std::string(99, 'x') + "ü and more";
  const size_t known = names().size(), others = names(0, "Facebook").size();
  publish(Events::AnalyticsEvent{"for both",
                                 {{"text", longText}, {"flag", true}, {"none", {}}, {"count", 3}},
                                 AttributionEvents,
                                 Events::DefaultParameters::None});
  // Goes to a site that is neither of the two read here, so it must show up in neither list.
  publish(Events::AnalyticsEvent{"for nobody", {}, Kochava});
  // Without parameters of its own or default ones, this reaches Facebook but not Firebase.
  publish(Events::AnalyticsEvent{"says nothing", {}, All, Events::DefaultParameters::None});
  CHECK(names(known) == Names{"for both"});
  CHECK(names(others, "Facebook") == Names{"for both", "says nothing"});
  // Compared as text, so the order counts too. The empty value is gone, true has become "True",
  // and the number stays a number.
  CHECK(latest("for both").dump() ==
        ordered_json{{"text", longText.substr(0, 101)}, {"flag", "True"}, {"count", 3}}.dump());
  // `others` was the count before, so it is the index of the first new report. Here the text isn't
  // cut.
  CHECK(all("Facebook")[others]["parameters"]["text"] == longText);
}

TEST_CASE_FIXTURE(Reports, "a crate that comes with a reward is told after it") {
  const size_t known = names().size();
  Server::RewardDataRaw crate{Server::RewardType::Lootbox, 1, 0, 0, "crate-wood"};
  // The gold lies inside the crate and brings no "reward_claimed" of its own.
  crate.subRewards = {{Server::RewardType::Currency, 20, 0, 0, "Gold"}};
  publish(Events::SeasonPassClaimed(4, {}, {crate}));
  CHECK(names(known) == Names{"seasonpass_reward_claim", "reward_claimed", "crate_open"});
  CHECK(latest("reward_claimed")["info"] == "4");
  CHECK(latest("crate_open")["crate_id"] == "crate-wood");
}

TEST_CASE_FIXTURE(Reports, "a purchase is told with its price") {
  // The gold is given on the server; the download lets the client know of it before it buys.
  give(Server::RewardType::Currency, 9000, "Gold");
  refresh();
  REQUIRE(await(service<Meta::ShopManager>().TryBuyCurrency("BucksRoll")));
  const ordered_json bought = latest("buy_item");
  CHECK(bought["section"] == "currency");
  // The cost is a text that contains JSON, with the currency by its name.
  CHECK(bought["cost"] == R"({"c":"Gold","a":50})");

  // The receipt is JSON with a text inside that is JSON again; the order's id appears only after
  // reading both layers.
  publish(Events::PurchaseAnalyticEvent{
      .iapData = Server::StoreProduct{"pile", "1 €", "EUR", 1, R"({"json": "{\"orderId\":\"GPA.12\",\"ok\":1}"})"}});
  CHECK(all("Adjust").back()["parameters"]["transaction"] == "GPA.12");
  // This receipt is valid JSON too, but a mere number without an order. The parameter must then be
  // missing, not empty.
  publish(Events::PurchaseAnalyticEvent{.iapData = Server::StoreProduct{"pile", "1 €", "EUR", 1, "4711"}});
  CHECK_FALSE(all("Adjust").back()["parameters"].contains("transaction"));
}

TEST_CASE_FIXTURE(Reports, "an offer, a full relay and a player who behaves badly are told by their names") {
  auto offer = std::make_shared<Server::StartSpecialOfferAction>("StarterPack");
  await(container().get<ServerModule>().LoadRequest(offer));
  CHECK(latest("new_offer")["offer_id"] == "StarterPack");
  publish(Networking::RealtimeMaxCCUReached{});
  CHECK(latest("ccu_limit").contains("connection"));
  publish(Events::PlayerReported{"4711", "chat", {{"words", "rude"}}});
  // The event's own details come first, then the player and the place. What follows them is left
  // open.
  CHECK(latest("report_player").dump().starts_with(R"({"words":"rude","report":"4711","place":"chat")"));
}

TEST_CASE_FIXTURE(Reports, "an advertisement counts as watched for whoever has bought his way out of it, too") {
  const size_t known = names().size();
  publish(Events::AdClosed{.place = "xppool", .success = true, .wasSkipped = true});
  // One closing brings two events: the skip, and the watching that it counts as.
  CHECK(names(known) == Names{"ad_skipped", "ad_watched"});
  CHECK(latest("ad_watched")["finished"] == "True");
}

TEST_CASE_FIXTURE(Reports, "a battle is told from its beginning to what it brought") {
  auto& heroes = service<Meta::LegendsManager>();
  const size_t known = names().size();
  // The battle's id comes with the connection, before the start; "battle_end" below must still
  // name it.
  publish(Events::ConnectedToBattle{.modeAnalyticsName = "Deathmatch", .battleId = "first", .isLocal = true});
  publish(Events::GameStart{service<Meta::ModeSlotsManager>().GetGameModeSettings("Deathmatch"), &*heroes.selected});
  Events::BattleEndForMeEvent end;
  end.playerPosition = 1;
  end.playerKills = 2;
  end.legendLink.ability = heroes.selected->ability();
  publish(Events::BattleEndedForMe{end});
  // The result arrives from the server later, so the reports are read only after it is there.
  REQUIRE(waitFor([&] { return service<Game::GameResultHolder>().hasResult(); }));
  const Names told = names(known);
  CHECK(told.front() == "battle_start");
  CHECK(std::ranges::find(told, "battle_end") != told.end());
  const ordered_json result = latest("battle_end");
  CHECK(result["battle_id"] == "first");
  CHECK(result["hero"] == "Sarah");
  // All counts are 0 although `playerKills` is 2: the report doesn't take them from that field.
  // The text must match to the space.
  CHECK(result["kills"] == R"({"p":0,"b":0,"z":0, "n":0})");
  CHECK(result["drop"] == R"({"x": 0, "y": 0})");
}
