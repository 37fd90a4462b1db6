// Player profiles: the player's own one is built by his game, those of other players come from the server.
#include <doctest/doctest.h>

#include "framework/tables/TablesModule.h"
#include "game/requests/SocialRequests.h"
#include "playtests/journey/PlayerSession.h"

using Meta::PlayerProfileData;

namespace {
// Tests profiles as the client's cache gives them out, and the figures worked out from them. The
// fixture registers a second player on the server and collects the id from each `Loaded` event, so
// a test can tell a fetched profile from one built on the spot. Some cases swap configuration
// tables for broken ones and read the results through the usual managers. The last case needs
// neither server nor fixture and does sums on a profile filled by hand.
struct Profiles : PlayerSession {
  Profiles() : cache(services->get<Meta::PlayerProfileCache>()) {
    cache->Loaded.add([this](const std::string& id) { loaded.push_back(id); });
    REQUIRE(hasData());
    other = registered("other")->serverResult->hashedId;
  }

  std::string other;  // another player's id
  std::vector<std::string> loaded;
  engine::Ref<Meta::PlayerProfileCache> cache;
};

// The profile without what may differ between the game and the server: when the player was last active, and empty
// booster slots.
std::string comparable(PlayerProfileData profile) {
  // The parameter is a copy, so the cached profile that the test still points to keeps its time
  // and its boosters.
  profile.lastActiveTime = 0;
  for (auto& [id, hero] : profile.heroes)
    std::erase_if(hero.selectedBoosters, [](auto& booster) { return booster.id.empty(); });
  return jsonText(profile);
}
}  // namespace

TEST_CASE_FIXTURE(Profiles, "the player sees himself as others see him") {
  REQUIRE(await(heroes->pickStartHero(*heroes->GetPlayerLegend("Sarah"))));
  const std::string id = player->data.playerId();
  const PlayerProfileData* own = cache->GetPlayerProfile(id, true);
  REQUIRE(own);
  CHECK(own->playerLevel == 1);
  auto asOthersSeeHim = send<Server::GetPlayerProfileAction>(id);
  CHECK(comparable(*own) == comparable(asOthersSeeHim->serverResult->profile.as<PlayerProfileData>()));
  // No `Loaded` event has come: the player's own profile was there at the first call, without a
  // fetch by the cache.
  CHECK(loaded.empty());
}

TEST_CASE_FIXTURE(Profiles, "a title has its own colour, or that of all titles if its own can't be read") {
  auto& tables = container().get<TablesModule>().tables();
  // A map goes through its keys in order, so "red?" comes straight after the valid red. A colour
  // left over from the table before would therefore be noticed.
  for (const auto& [look, colour] : std::map<std::string, std::optional<engine::Color>>{
           {R"({"color": "#FF0000", "glow": 3})", engine::Color{1, 0, 0, 1}},
           {R"({"color": "red?"})", std::nullopt},
           {R"({"color": 7})", std::nullopt},
           {"{}", std::nullopt},
           {"null", std::nullopt},
           {"{\"color", std::nullopt},
           {"", std::nullopt}}) {
    CAPTURE(look);
    // Each pass replaces the whole table: the column names, an empty row, then the data. Title 3
    // has no row at all, so it has no colour of its own in any pass.
    tables.UpdateConfiguration("Titles", {{"TitleID", "GuiData"}, {}, {"2", look}});
    CHECK(inventory->GetTitleColor(2) == colour);
    CHECK(inventory->GetTitleColor(3) == std::nullopt);
  }
}

TEST_CASE_FIXTURE(Profiles, "a level or a step of the road may bring nothing, or something garbled") {
  auto& tables = container().get<TablesModule>().tables();
  tables.UpdateConfiguration("PlayerLevels", {{"Level", "Xp", "Reward"}, {}, {"1", "100", "{\"x"}, {"2", "200", ""}});
  tables.UpdateConfiguration("TrophyRoad", {{"Trophies", "Reward"}, {}, {"0", ""}, {"10", ""}});
  await(player->RefreshPlayerDayaAsync());
  // The results don't matter here; the calls only have to get through tables whose rewards are
  // empty or cut off.
  for (const Meta::PlayerLegend* hero : heroes->availableLegends) (void)hero->unlockPlace();
  for (int level : {1, 2}) CHECK(player->data.PeekRewardForLevel(level).amount == 0);
  CHECK(road->GetRoadReward(1).amount == 0);
}

TEST_CASE_FIXTURE(Profiles, "others' profiles are fetched, and again when they are five minutes old") {
  CHECK_FALSE(cache->IsCached(other));
  // The first call returns null but starts the fetch, and `Loaded` tells when the profile can be
  // had.
  CHECK_FALSE(cache->GetPlayerProfile(other));
  CHECK(waitFor([&] { return loaded == std::vector{other}; }));
  const PlayerProfileData* profile = cache->GetPlayerProfile(other);
  REQUIRE(profile);
  CHECK(profile->playerId == other);
  engine->step(290);
  CHECK(cache->IsCached(other));
  // 290 and 10 seconds make the five minutes. The call after that returns null again and starts a
  // second fetch, which the second `Loaded` event proves.
  engine->step(10);
  CHECK_FALSE(cache->GetPlayerProfile(other));
  CHECK(waitFor([&] { return loaded.size() == 2; }));
}

TEST_CASE("a profile tells whom the player likes best, and how strong he is") {
  PlayerProfileData profile;
  CHECK(profile.GetFavouriteHero(true).empty());
  profile.heroes["Bob"] = {.trophiesAllTime = 5, .weaponBattles = {{"a", {4, 0}}, {"b", {1, 2}}}};
  profile.heroes["Ann"] = {.trophiesAllTime = 7, .trophiesSeason = 3, .weaponBattles = {{"a", {5, 3}}}};
  profile.gameModesData = {{"Deathmatch", {.wins = 1, .played = 4}},
                           {"Plunder", {.wins = 2, .played = 4, .seasonWins = 1, .seasonPlayed = 2}},
                           {"Tutorial", {.wins = 9, .played = 9, .seasonPlayed = 9}}};
  profile.attachmentSlotLevels = {1, 2, 3, 4, 5};
  CHECK(profile.GetFavouriteHero(false) == "Bob");  // 5 battles each: Bob counts, as he was added before Ann
  // In the season Ann has 3 battles with her weapon, Bob 0 + 2.
  CHECK(profile.GetFavouriteHero(true) == "Ann");
  CHECK(profile.heroes["Bob"].GetFavouriteWeapon() == "a");
  const auto battles = [&](bool season) {
    const Meta::PlayerProfileBattles all = profile.GetBattles(season);
    return all.favouriteMode + " " + std::to_string(all.won) + "/" + std::to_string(all.played);
  };
  // The tutorial is left out, though it was played most: 1 + 2 battles won of 4 + 4 played. Both
  // modes were played 4 times, and the first one is named.
  CHECK(battles(false) == "Deathmatch 3/8");
  CHECK(battles(true) == "Plunder 1/2");
  CHECK(profile.GetTrophies(false) == 12);
  CHECK(profile.GetTrophies(true) == 3);
  CHECK(profile.GetWeaponAttachmentSlotLevel(4) == 5);
  // Slots count from 0, so 4 is the last of the five; a slot beyond the list has level 0 instead
  // of reading past its end.
  CHECK(profile.GetWeaponAttachmentSlotLevel(5) == 0);
}
