// What players see of each other. Ben, the other player, has no game: tests send his requests.
#include <doctest/doctest.h>

#include "engine/interface/Image.h"
#include "engine/world/MeshImage.h"
#include "game/flow/events/OpenProfile.h"
#include "game/gui/widgets/PlayerIdentity.h"
#include "game/looks/PlayerCustomizationInventory.h"
#include "game/looks/PlayerProfileCache.h"
#include "game/requests/BattleRequests.h"
#include "game/requests/DebugRequests.h"
#include "game/requests/HeroRequests.h"
#include "playtests/windows/HomeRun.h"

using namespace Corvane::Core;
using namespace QV;
using namespace QV::Server;

namespace {
// Adds a second registered player to the fixture. Only his id and token are kept: the id opens his
// profile, the token lets a test send requests in his name.
struct Profiles : HomeRun {
  Profiles() {
    auto login = registered("ben");
    ben = login->serverResult->hashedId;
    benToken = login->serverResult->token;
  }
  // Sends one request with Ben's token by adding a header source just for that call. The pop must
  // match the push, or later requests of the fixture's own player would carry Ben's token too.
  template <class T, class... Arguments> void asBen(Arguments&&... arguments) {
    module->headers.push_back([this] { return TextMap::Entry("token", benToken); });
    CHECK(send<T>(arguments...)->isSuccess());
    module->headers.pop_back();
  }
  // Looks the part up anew on each call, so it reads what the dialog shows now. The part must
  // exist and hold a Label, as the results of find and get are used unchecked.
  std::string text(const std::string& part) {
    return menu->object().find("PlayerProfileDialog/" + part)->get<engine::Label>()->text();
  }
  std::string ben, benToken;
};
}  // namespace

TEST_CASE_FIXTURE(Profiles, "a player's profile shows what he has made of himself") {
  asBen<PickHeroServerAction>("Sarah", 0);
  // Title 3 and icon 7 are granted first; the commands below then select these same numbers.
  asBen<DebugAddRewardServerAction>(RewardType::PlayerTitle, 3);
  asBen<DebugAddRewardServerAction>(RewardType::PlayerIco, 7);
  // These four commands are only buffered and name no player. The profile shows their effect on
  // Ben, so they have to be in the buffer before the next request goes out under his token.
  module->BufferAction(ChangePlayerNameCommand(0, "Ben_10"));
  module->BufferAction(ChangePlayerFlagCommand(5));
  module->BufferAction(ChangePlayerTitleCommand(3));
  module->BufferAction(ChangePlayerIcoCommand(7));
  // A single battle at place 1 gives the "1" and "of 1 won" expected below, and its hero and mode
  // come back as "Sarah · Deathmatch".
  asBen<BattleEndServerAction>(BattleEndServerAction::Battle{.place = 1,
                                                             .eliminations = 4,
                                                             .battleId = "first",
                                                             .analyticsName = "Deathmatch",
                                                             .heroId = "Sarah",
                                                             .battleSeconds = 30});
  publish(Events::OpenProfile{ben});
  CHECK(waitToSee("PlayerProfileDialog/Window/View"));
  const struct {
    const char *part, *text;
  } SEEN[] = {{"PlayerName", "Ben_10"},      {"PlayerTitle", "Zombie Whisperer"}, {"Most", "Sarah · Deathmatch"},
              {"Wins/Value", "1"},           {"Wins/Word", "of 1 won"},           {"Time/Value", "60s"},
              {"HeroesTitle", "Heroes 1/21"}};
  for (const auto& [part, expected] : SEEN) {
    CAPTURE(std::string(part));
    CHECK(text(part) == expected);
  }
  const engine::Object& dialog = *menu->object().find("PlayerProfileDialog");
  CHECK(dialog.find("Flag")->get<engine::Image>()->sprite() == "flag-5");
  CHECK(dialog.find("Portrait/IconFace")->get<engine::MeshImage>()->mesh() == "Murphy");
  // Someone else's profile offers Report and hides the Own part, which holds the Edit button
  // tapped further down.
  CHECK(isSeen("PlayerProfileDialog/Window/Others/Report"));
  CHECK_FALSE(isSeen("PlayerProfileDialog/Window/Own"));

  run.tap("PlayerProfileDialog/Window/View/Heroes/Card");
  run.wait(0.5);
  CHECK(text("Loadout/Sheet/Title") == "Sarah's loadout");
  run.key(engine::Key::Back);  // closes what lies on top
  run.wait(0.5);
  CHECK_FALSE(isSeen("PlayerProfileDialog/Loadout"));
  CHECK(isSeen("PlayerProfileDialog"));

  publish(Events::OpenProfile{});  // the player's own profile replaces Ben's
  run.wait(0.5);
  CHECK(text("PlayerName") == player->data.playerName());
  run.tap("PlayerProfileDialog/Window/Own/Edit");
  run.wait(0.5);
  CHECK(isSeen("EditProfileDialog"));
  publish(Events::OpenProfile{ben});  // closes the window that lies over the profile
  run.wait(0.5);
  CHECK_FALSE(isSeen("EditProfileDialog"));
  CHECK(text("PlayerName") == "Ben_10");
  // One Back is enough here, because opening Ben's profile has already closed the editor above it.
  run.key(engine::Key::Back);
  run.wait(0.5);
  CHECK_FALSE(isSeen("PlayerProfileDialog"));
}

TEST_CASE_FIXTURE(Profiles, "heroes stand by their trophies, and what nobody here knows is left out") {
  // Ann is never registered: her data goes straight into the profile cache, so the test can hold
  // values that the game doesn't know.
  Meta::PlayerProfileData ann;
  ann.playerId = "ann";
  ann.title = 999;
  // Sarah and Zoe lead in opposite columns, 900 against 5 of all time and 10 against 700 this
  // season, so the first row tells which order is in use.
  ann.heroes["Sarah"] = {.heroLevel = 3, .trophiesAllTime = 900, .trophiesSeason = 10};
  ann.heroes["Zoe"] = {.heroLevel = 2,
                       .trophiesAllTime = 5,
                       .trophiesSeason = 700,
                       .selectedTrail = "of tomorrow",
                       .selectedDropPod = "of tomorrow",
                       .selectedBoosters = {{}, {"MedkitBoost", 2}, {"of tomorrow", 1}},
                       .selectedWeapon = "of tomorrow"};
  // Neither Leon at level 0 nor the unknown hero at level 9 counts as owned, which leaves Sarah
  // and Zoe: "Heroes 2/21".
  ann.heroes["Leon"] = {.heroLevel = 0};
  ann.heroes["of tomorrow"] = {.heroLevel = 9};
  ann.gameModesData["Plunder"].seasonPlayed = 3;  // raids are counted here, too
  service<Meta::PlayerProfileCache>().UpdatePlayerProfile(ann);
  publish(Events::OpenProfile{"ann"});
  run.wait(0.5);
  CHECK(text("HeroesTitle") == "Heroes 2/21");
  CHECK(text("Most") == "Sarah · Plunder / Raid");
  CHECK_FALSE(isSeen("PlayerProfileDialog/PlayerTitle"));
  const auto* list = menu->object().find("PlayerProfileDialog/Heroes")->get<engine::RowList>();
  // Asks for row 0 on every call, since another hero may stand there after a tab is tapped.
  const auto first = [&] { return list->rowAt(0)->find("Name")->get<engine::Label>()->text(); };
  CHECK(first() == "Zoe");
  run.tap("AllTimeTab");
  run.wait(0.4);
  CHECK(first() == "Sarah");
  // The button of the tab in use can't be pressed again.
  CHECK_FALSE(seen("PlayerProfileDialog/AllTimeTab").get<engine::Button>()->isInteractable());
  run.tap("SeasonTab");
  // Waits of 0.05 and 0.02 are far shorter than the 0.4 given to a switch elsewhere, so the taps
  // overlap. The last tap must win, in the order of rows and in the total alike.
  run.wait(0.05);
  run.tap("AllTimeTab");
  run.wait(0.02);
  run.tap("SeasonTab");  // before the numbers of the other tab have come
  run.wait(0.4);
  CHECK(first() == "Zoe");
  // The season's sum over both heroes, 10 + 700; the all-time sum would be 905.
  CHECK(text("Trophies/Value") == "710");

  // Row 0 is Zoe, as checked just above, so it is her loadout with the unknown items that opens.
  list->rowAt(0)->get<engine::Button>()->click();
  run.wait(0.5);
  // Her weapon, trail and pod are all "of tomorrow", yet each element shows a name the game has
  // instead of failing or staying blank.
  CHECK(text("WeaponElement/Name") == "Needle");
  CHECK(text("TrailElement/Name") == "Chalk Rings");
  CHECK(text("PodElement/Name") == "Blue Pod");
  CHECK(isSeen("Boosters/Booster"));

  // In the first pass the loadout is open and the tap closes it alone. In the second only the
  // profile is left, and the same tap closes that.
  for (const bool isLast : {false, true}) {  // a tap beside them closes first the loadout, then the profile
    run.wait(1);
    // Starts at the very point that is tapped below, so only the movement tells the two apart.
    run.drag({4, 800}, {4, 500}, 0.3);  // whoever scrolls at the screen's edge closes nothing
    run.wait(0.5);
    CHECK(isSeen("PlayerProfileDialog/Loadout") != isLast);
    CHECK(isSeen("PlayerProfileDialog"));
    run.tap(engine::Vector2{4, 800});
    run.wait(0.5);
    CHECK_FALSE(isSeen("PlayerProfileDialog/Loadout"));
    CHECK(isSeen("PlayerProfileDialog") != isLast);
  }
}

TEST_CASE_FIXTURE(Profiles, "a player is reported by whoever says so, not by whoever closes the question") {
  int reports = 0;
  container().get<EventAggregator>().GetEvent<Events::PlayerReported>().Subscribe(&*player, [&](auto&) { reports++; });
  // The counter runs on through both answers, so the expected numbers are totals: 0 after "Close",
  // then 1 after "Main". With "Main" first, "Close" would have to expect 1 as well.
  for (const auto& [answer, expected] : {std::pair("Close", 0), std::pair("Main", 1)}) {
    CAPTURE(std::string(answer));
    publish(player->GetReportPlayerGenericData("Ben", ben, "profile"));
    REQUIRE(run.until("GenericDialog"));
    run.wait(0.5);
    CHECK(run.tap("GenericDialog/" + std::string(answer)));
    CHECK(run.gone("GenericDialog"));
    CHECK(reports == expected);
  }
}

TEST_CASE_FIXTURE(Profiles, "what he touches in the editor is what others see") {
  const auto& inventory = service<Meta::PlayerCustomizationInventory>();
  // Gives the player a title and an icon to choose; the flags need no such reward for this test.
  player->data.AddReward({RewardType::PlayerTitle, 3}, false);
  player->data.AddReward({RewardType::PlayerIco, 2}, false);
  menu->open("EditProfileDialog");
  run.wait(0.5);
  run.tap("EditProfileDialog/ChangeButton/Continue");  // presses the button without entering a new name
  CHECK(menu->object().find("EditProfileDialog/NameInfoText")->get<engine::Label>()->text() ==
        "That is your name already.");
  for (const std::string tab : {"Icons", "Titles", "Flags"}) {
    run.tap("EditProfileDialog/TabButtons/" + tab);
    run.wait(0.5);
    // Looked up after the tab is tapped and has had time to open, as each tab has a grid of its
    // own.
    const auto* list = menu->object().find("EditProfileDialog/Tabs/" + tab + "/Grid")->get<engine::RowList>();
    // Row 1 is the second entry: icon 2, title 3 and flag 2. The click alone must select it, for
    // nothing is confirmed before the inventory is checked.
    list->rowAt(1)->get<engine::Button>()->click();
  }
  CHECK(inventory.GetSelectedIco() == 2);
  CHECK(inventory.GetSelectedTitle() == 3);
  CHECK(inventory.GetSelectedFlag() == 2);
}

TEST_CASE_FIXTURE(Profiles, "a special picture is seen in a frame of its own") {
  menu->open("EditProfileDialog");
  run.wait(0.5);
  const engine::Object& own = *menu->object().find("EditProfileDialog/Card/Icon");
  for (const auto& [icon, isFramed] : {std::pair(60, false), {10061, true}}) {
    // The same widget is initialized twice, so the frame has to be switched on for 10061 after
    // being off for 60, while the face stays visible in both.
    own.get<Gui::PlayerIconGui>()->Initialize(icon);
    CHECK(own.find("IconFace")->isActive());
    CHECK(own.find("Frame")->isActive() == isFramed);
  }
}

TEST_CASE_FIXTURE(Profiles, "a profile that can't be had says so") {
  // The lookup of "nobody" is meant to fail, so the error is cancelled here and the profile's own
  // hint is what gets checked.
  container().get<EventAggregator>().Subscribe<ServerError>(&*player, [](const ServerError& error) { error.Cancel(); });
  publish(Events::OpenProfile{"nobody"});
  // The condition moves the run on by 0.1 each time it is asked, so the dialog can take in the
  // failed answer between two looks at the hint.
  CHECK(waitFor(
      [&] {
        run.wait(0.1);
        return text("Hint") == "This profile can't be loaded now.";
      },
      600));
}
