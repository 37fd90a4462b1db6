// How a player joins a clan, leaves it and founds his own, by touches. Ben leads the clan that the player finds.
#include <doctest/doctest.h>

#include <atomic>

#include "engine/interface/Label.h"
#include "engine/interface/TextField.h"
#include "framework/content/tables/CosmeticTables.h"
#include "framework/server/ServerError.h"
#include "game/flow/events/OpenProfile.h"
#include "game/flow/events/SocialEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/progression/TrophyRoadManager.h"
#include "game/requests/DebugRequests.h"
#include "game/requests/SocialRequests.h"
#include "game/social/clans/ClanManager.h"
#include "game/social/clans/ClanShopManager.h"
#include "playtests/windows/HomeRun.h"
#include "servers/database/Database.h"

using namespace Corvane::Core;
using namespace QV;
using Server::RewardType;

namespace {
// Each case starts anew with Ben registered and his clan Night Owls founded, so that a search has
// something to find. The player himself has no way to clans until openClans is called; the cases
// about that way leave the call out or make it late.
struct ClanVisit : HomeRun {
  ClanVisit() {
    welcome("ben");
    CHECK(asBen<Server::CreateClanServerAction>(300, "3-5", 4, "Night Owls") == 1);
    container().get<EventAggregator>().GetEvent<ServerError>().Subscribe(&*player, [](auto& error) { error.Cancel(); });
  }
  // The server grants these rewards behind the client's back, so the client doesn't know them
  // until the refresh at the end. Call it before the social screen is entered, or the screen is
  // still locked.
  void openClans() {
    CHECK(send<Server::DebugAddRewardServerAction>(RewardType::ClanFeature, 1)->isSuccess());
    CHECK(send<Server::DebugAddRewardServerAction>(RewardType::Currency, 900, "Gold")->isSuccess());
    await(player->RefreshPlayerDayaAsync());
  }
  // Registers another player, who has come far enough for a clan. Returns his id.
  std::string welcome(const std::string& name) {
    auto registered = this->registered(name);
    tokens[name] = registered->serverResult->token;
    CHECK(as<Server::DebugAddRewardServerAction>(name, RewardType::ClanFeature, 1) == 1);
    return registered->serverResult->hashedId;
  }
  template <class T, class... Arguments> int asBen(Arguments&&... arguments) { return as<T>("ben", arguments...); }
  // Sends a request in the name of another player through the client's own module: a header with
  // that player's token is added for one send and removed right after it, or the player's own
  // later requests would carry it too. Returns the result's id, which is 1 on success. The name
  // must have been welcomed first, as tokens[name] inserts an empty token for an unknown one.
  template <class T, class... Arguments> int as(const std::string& name, Arguments&&... arguments) {
    module->headers.push_back([token = tokens[name]] { return TextMap::Entry("token", token); });
    auto action = send<T>(arguments...);
    module->headers.pop_back();
    return int(action->dataBaseResultObject()->id);
  }

  void enterSocialScreen() {
    publish(Events::OpenSocial{});
    REQUIRE(waitToSee("SocialScreen"));
    run.wait(0.5);
  }
  // Waits for the object and taps it only if it has come. A miss is reported together with its
  // path, but the case goes on; whoever can't go on without the press has to look at the returned
  // value.
  bool press(std::string_view path) {
    CAPTURE(path);
    const bool isPressed = waitToSee(path) && run.tap(path);
    CHECK(isPressed);
    run.wait(0.5);
    return isPressed;
  }
  // True if an active label in the window contains the words, even inside a longer text: "50" is
  // also found in "500". It looks once and doesn't wait, so callers put it into waitFor where the
  // text depends on a reply.
  bool reads(std::string_view window, std::string_view words) {
    for (auto* label : menu->Get(window)->object().all<engine::Label>(engine::Search::ActiveOnly))
      if (label->text().find(words) != std::string::npos) return true;
    return false;
  }
  // The field is pressed first so that the keys go to it, and emptied so that the new words don't
  // follow the old ones, such as a name that was refused before.
  void write(std::string_view field, std::string_view words) {
    press(field);
    engine->scenes.find("Windows")->find(field, engine::Search::ActiveOnly)->get<engine::TextField>()->setText("");
    run.type(words);
  }
  // Requests with exactly this id get result code 4001, others go through. The rule stays until
  // the next setFaults, and nullptr ends it. The lambda keeps the pointer and not the text, so the
  // argument must live as long as the rule, as a literal does.
  void refuse(const char* request) {
    own->setFaults([request](const std::string& id) {
      return id == request ? Fault{Fault::ResultCode, 4001} : Fault{};
    });
  }
  Meta::ClanManager& clans() { return service<Meta::ClanManager>(); }

  std::map<std::string, std::string> tokens;
};
}  // namespace

TEST_CASE_FIXTURE(ClanVisit,
                  "whoever has no way to clans yet reads where it is; then he finds one, joins and leaves it") {
  enterSocialScreen();
  CHECK(isSeen("SocialScreen/Locked"));
  CHECK(reads("SocialScreen", "50"));
  // With exactly the 50 trophies that the locked screen names, the reward is within reach but not
  // claimed, so the screen now tells where to claim it. It is left and entered again to be filled
  // from the refreshed data.
  CHECK(send<Server::DebugAddTrophiesAction>(50, "Sarah")->isSuccess());
  await(player->RefreshPlayerDayaAsync());
  menu->open("MainScreen");
  run.wait(0.5);
  enterSocialScreen();
  CHECK(reads("SocialScreen", "Claim it on the Trophy Road"));
  press("SocialScreen/ToRoad");
  CHECK(waitToSee("TrophyRoadScreen"));
  openClans();
  enterSocialScreen();
  CHECK(waitToSee("SocialScreen/Clans/Clan"));
  CHECK(reads("SocialScreen", "Night Owls"));

  press("SocialScreen/Clans/Clan");
  // The refusal must be in force before the press that sends the request. The same button is
  // pressed again below without it, so a failed attempt mustn't leave the dialog unusable.
  refuse("joinClan");
  press("ClanDetailsDialog/Join");
  // Without this wait, the next check would pass just because the reply hasn't come yet.
  CHECK(waitFor([&] { return !module->isProcessing(); }));
  CHECK_FALSE(clans().isInClan());
  own->setFaults(nullptr);
  press("ClanDetailsDialog/Join");
  CHECK(waitToSee("ClanGenericDialog"));
  press("ClanGenericDialog/Close");
  press("ClanDetailsDialog/Close");
  CHECK(isSeen("SocialScreen/MyClan"));
  CHECK_FALSE(isSeen("SocialScreen/Edit"));                           // he is only a member
  CHECK(waitFor([&] { return reads("SocialScreen", "0 points"); }));  // the clan's points in its war
  press("SocialScreen/MyClan/Emblem");
  CHECK(reads("ClanDetailsDialog", "Night Owls"));
  press("ClanDetailsDialog/Close");

  // An event without an id opens the player's own profile. It stays open while he leaves the clan,
  // and so has to change as well.
  publish(Events::OpenProfile{});
  press("PlayerProfileDialog/Clan");
  CHECK(reads("ClanDetailsDialog", "0 points"));
  press("ClanDetailsDialog/Leave");
  press("ClanGenericDialog/Confirm");
  // Leaving shows in three windows: the screen offers the search again, the clan's dialog closes
  // by itself, and the profile names no clan.
  CHECK(waitToSee("SocialScreen/FindClan"));
  CHECK(waitToSee("ClanDetailsDialog", false));
  CHECK(reads("PlayerProfileDialog", "No clan"));
}

TEST_CASE_FIXTURE(ClanVisit, "home says when clans wait on the trophy road, and the road leads to them") {
  auto& heroes = service<Meta::LegendsManager>();
  CHECK(await(heroes.pickStartHero(*heroes.GetPlayerLegend("Sarah"))));
  winBattles(2);
  // These 50 trophies reach the clans' reward on the road. openClans isn't called, because it
  // would grant the feature itself and leave nothing to claim.
  CHECK(send<Server::DebugAddTrophiesAction>(50, "Sarah")->isSuccess());
  CHECK(send<Server::DebugAddRewardServerAction>(RewardType::ModeSlot, 1, "Group1")->isSuccess());
  await(player->RefreshPlayerDayaAsync());
  menu->open("MainScreen");
  run.wait(1);
  CHECK(reads("SpecialElementsOverlay", "You can join a clan now!"));

  auto& road = service<Meta::TrophyRoadManager>();
  // The loop below has no end of its own: the road must hold a reward of this type.
  int step = 0;
  while (road.GetRoadReward(step).type != RewardType::ClanFeature) step++;
  CHECK(await(road.ClaimReward(step)));
  press("ClanUnlockedDialog/Go");
  CHECK(waitToSee("SocialScreen/FindClan"));
  menu->open("MainScreen");
  run.wait(1);
  CHECK_FALSE(reads("SpecialElementsOverlay", "You can join a clan now!"));
}

TEST_CASE_FIXTURE(ClanVisit, "clans are searched again when the wish is new, or what was found is old") {
  openClans();
  enterSocialScreen();
  CHECK(waitToSee("SocialScreen/Clans/Clan"));
  std::atomic<int> searches = 0;
  // The faults serve as a counter: each search adds true, that is 1, and the empty Fault lets the
  // request through. The count is atomic because the server may call this from another thread.
  own->setFaults([&](const std::string& id) {
    searches += id == "searchalliance";
    return Fault{};
  });
  const auto searchesBy = [&](const std::function<void()>& deed) {
    deed();
    run.wait(0.5);
    CHECK(waitFor([&] { return !module->isProcessing(); }));
    return searches.exchange(0);
  };
  const auto comeAgain = [&] {
    menu->open("MainScreen");
    run.wait(1);
    enterSocialScreen();
  };
  // The screen has just searched with this wish, so the button sends nothing. Fewer only changes
  // the wish (0), and Search then asks for it (1). It finds no clan, and after an empty result the
  // button asks again (1), while coming back doesn't (0).
  CHECK(searchesBy([&] { press("SocialScreen/Search"); }) == 0);
  CHECK(searchesBy([&] { press("SocialScreen/Fewer"); }) == 0);
  CHECK(searchesBy([&] { press("SocialScreen/Search"); }) == 1);
  CHECK(!isSeen("SocialScreen/Clans/Clan"));
  CHECK(searchesBy([&] { press("SocialScreen/Search"); }) == 1);
  CHECK(searchesBy(comeAgain) == 0);
  engine->step(301);
  CHECK(searchesBy(comeAgain) == 1);
  // The faults refer to a local variable of this case and must go before it does.
  own->setFaults(nullptr);
}

TEST_CASE_FIXTURE(ClanVisit, "a clan is founded with the name and the emblem of one's choice, and changed later") {
  openClans();
  enterSocialScreen();
  press("SocialScreen/Create");
  write("ClanCreateDialog/InputField", "Night Owls");
  press("ClanCreateDialog/Looks/Frame");
  press("EmblemChangeDialog/Icons/Box");
  press("EmblemChangeDialog/Save");
  press("EmblemChangeDialog/Close");
  press("ClanCreateDialog/Create");
  CHECK(waitFor([&] { return !module->isProcessing(); }));
  run.wait(0.5);
  CHECK(isSeen("ClanCreateDialog"));  // another clan has this name already
  write("ClanCreateDialog/InputField", "Day Owls");
  press("ClanCreateDialog/Create");
  CHECK(waitToSee("SocialScreen/MyClan"));
  CHECK(reads("SocialScreen", "Day Owls"));
  // The emblem was chosen before the refused attempt and not again after it, so the dialog has
  // kept it.
  CHECK(clans().clanData()->ico == "0-0");

  press("SocialScreen/Edit");
  write("ClanDetailsDialog/ManageTab/InputField", "Dawn Owls");
  refuse("changealliancename");
  press("ClanDetailsDialog/Rename");
  CHECK(waitFor([&] { return !module->isProcessing(); }));
  CHECK(clans().clanData()->name == "Day Owls");
  own->setFaults(nullptr);
  press("ClanDetailsDialog/Rename");
  CHECK(waitFor([&] { return clans().clanData()->name == "Dawn Owls"; }));
  const std::string before = clans().clanData()->ico;
  press("ClanDetailsDialog/ManageTab/ChangeEmblem");
  press("EmblemChangeDialog/Frames/Lock");
  CHECK(reads("SpecialElementsOverlay", "Clan level 2"));
  CHECK_FALSE(isSeen("EmblemChangeDialog/Save"));
  menu->object().find("EmblemChangeDialog/Icons")->children()[2]->get<engine::Button>()->click();
  press("EmblemChangeDialog/Save");
  press("EmblemChangeDialog/Close");
  CHECK(waitFor([&] { return clans().clanData()->ico != before; }));
}

TEST_CASE_FIXTURE(ClanVisit,
                  "whoever only looks at how people join his clan leaves it as another leader has just set it") {
  bool hears = false;
  // doctest runs the whole case once per SUBCASE, each time with a new fixture, so all below
  // happens once with hears true and once with false.
  SUBCASE("he hears of it") { hears = true; }
  SUBCASE("he doesn't") {}
  openClans();
  REQUIRE(await(clans().JoinClan(await(clans().Search("Night", 3, -1)).at(0).id)));
  // Only from deputy on is there a tab for managing. Ben changes the rank on the server, so the
  // client has to refresh before the dialog is opened.
  CHECK(asBen<UpdateAlliancePlayerRankServerAction>(player->data.playerId(), Meta::ClanManager::RANK_DEPUTY) == 1);
  await(clans().ForceRefreshClanDataAsync(false));
  publish(Events::OpenClan{});
  press("ClanDetailsDialog/TabButtons/Manage");
  CHECK(waitToSee("ClanDetailsDialog/ManageTab/AutoJoin"));
  CHECK(asBen<Server::UpdateClanBaseAction>("changeclanautojoin",
                                            TextMap().set("newValue", false).set("newThreshold", 7)) == 1);
  // In the other run the open dialog still holds the old setting as it closes, and must not send
  // it as the player's own choice over Ben's.
  if (hears) await(clans().ForceRefreshClanDataAsync(false));
  press("ClanDetailsDialog/Close");
  CHECK(waitFor([&] { return !module->isProcessing(); }));
  await(clans().ForceRefreshClanDataAsync(false));
  CHECK_FALSE(clans().clanData()->autoJoin);
  CHECK(clans().clanData()->autoJoinThreshold == 7);
}

TEST_CASE_FIXTURE(
    ClanVisit, "whoever has asked as many clans as he may in a day reads so, and not from a button that does nothing") {
  openClans();
  CHECK(asBen<Server::UpdateClanBaseAction>("changeclanautojoin",
                                            TextMap().set("newValue", false).set("newThreshold", 1)) == 1);
  // Asks Clan A, Clan B and so on, each with a new leader, until the day's requests are used up;
  // so the case needn't know the limit. Ben's clan isn't among them, so what he reads there below
  // comes from the limit.
  for (std::string name = "Clan A"; clans().hasRequestsLeft(); name.back()++) {
    welcome(name);
    CHECK(as<Server::CreateClanServerAction>(name, 300, "3-5", 4, name) == 1);
    REQUIRE(await(clans().AskForJoin(await(clans().Search(name, 3, -1)).at(0).id)));
  }
  enterSocialScreen();
  write("SocialScreen/FindClan/Name", "Night Owls");
  run.key(engine::Key::Enter);
  CHECK(waitFor([&] { return !module->isProcessing(); }));
  press("SocialScreen/Clans/Clan");
  CHECK(waitToSee("ClanDetailsDialog/Closed"));
  CHECK(reads("ClanDetailsDialog", "No more requests today"));
  CHECK_FALSE(isSeen("ClanDetailsDialog/Join"));
}

TEST_CASE_FIXTURE(ClanVisit, "what is bought in the clan's shop is there, and the shop stays open") {
  openClans();
  CHECK(send<Server::DebugAddRewardServerAction>(RewardType::Currency, 500, "ClanCredits")->isSuccess());
  await(player->RefreshPlayerDayaAsync());
  REQUIRE(await(clans().CreateClan("Day Owls", "0-3", 1)));
  await(player->RefreshPlayerDayaAsync());
  enterSocialScreen();
  CHECK(reads("SocialScreen", "500"));
  press("SocialScreen/MyClan/Shop");
  press("ClanShopDialog/Deals/Deal/Price");
  if (waitToSee("ShopConfirmPurchaseDialog")) press("ShopConfirmPurchaseDialog/Buy");
  CHECK(waitFor([&] {
    run.wait(0.1);
    return clans().diamonds() < 500;
  }));
  CHECK(waitFor([&] { return !module->isProcessing(); }));
  CHECK(isSeen("ClanShopDialog"));

  const auto& deals = service<Meta::ClanShopManager>().clanShop();
  const auto free = std::ranges::find_if(deals, [](const auto& deal) { return deal.cost.isAd(); });
  REQUIRE(free != deals.end());
  // The index among the manager's deals is used below as the index among the window's children, so
  // both must have the same order.
  const int credits = clans().diamonds(), slot = int(free - deals.begin());
  for (auto i = 0; isSeen("RewardDialog") && i < 20; i++) {
    run.key(engine::Key::Back);
    run.tap({270, 40});
    run.wait(0.5);
  }
  // Late replies leave time to see the menu waiting between the end of the advertisement and the
  // answer.
  own->setFaults([](const std::string&) { return Fault{.delay = 1500}; });
  seen("ClanShopDialog/Deals").children()[size_t(slot)]->find("Price")->get<engine::Button>()->click();
  REQUIRE(waitToSee("AdDialog"));
  CHECK_FALSE(menu->isWaiting());  // else he couldn't press the advertisement's buttons
  REQUIRE(waitToSee("AdDialog", false));
  CHECK(menu->isWaiting());  // the menu waits for the server: he can buy nothing else now
  CHECK(waitFor([&] { return run.wait(0.1), clans().diamonds() > credits; }));
}

TEST_CASE_FIXTURE(ClanVisit, "a clan's war opens with its leaderboard, also after a look at the rewards") {
  openClans();
  REQUIRE(await(clans().CreateClan("Day Owls", "0-3", 1)));
  menu->open("ClanWarsDialog");
  press("ClanWarsDialog/Switch");
  CHECK(waitToSee("ClanWarsDialog/RewardsPage"));
  press("ClanWarsDialog/Close");
  menu->open("ClanWarsDialog");
  run.wait(0.1);
  CHECK(isSeen("ClanWarsDialog/LeaderboardPage"));
  CHECK(waitFor([&] { return run.wait(0.1), reads("ClanWarsDialog", "Day Owls"); }));
  CHECK(reads("ClanWarsDialog", "Up to Div. V in "));
  engine->step(130);
  int interruptions = 0;  // how often "Loading" is seen while the leaderboard is asked for again
  // 2000 steps of 1/60 second are about 33 seconds, looked at step by step, so that even a short
  // flicker is counted.
  for (int i = 0; i < 2000; i++) interruptions += reads("ClanWarsDialog", "Loading"), run.wait(1 / 60.0);
  CHECK(interruptions == 0);

  // Whoever comes back to his clan's division from another one still sees his clan move at midnight.
  const engine::Object& ladder = *menu->object().find("ClanWarsDialog/Ladder");
  // The clan is in division 6, as it may go up to V. He looks at 4 and comes back to 6; children
  // count from 0, so their indices are 3 and 5.
  for (size_t division : {4, 6}) ladder.children()[division - 1]->get<engine::Button>()->click();
  // Moves the clans to division 5 in the server's own database, as midnight would. The client
  // learns of it by the refresh that follows.
  Database(engine::Device::get().dataFolder + "/players.db")
      .run("UPDATE clans SET record = json_set(record, '$.division', 5)");
  await(clans().ForceRefreshClanDataAsync(false));
  CHECK(waitFor([&] { return run.wait(0.1), clans().clanData()->division == 5; }));
  CHECK(ladder.children()[5 - 1]->find("Chosen")->isActive());
}

TEST_CASE_FIXTURE(ClanVisit, "a clan of forty shows each of them what his rank may do, and then asks nothing more") {
  openClans();
  Database(engine::Device::get().dataFolder + "/players.db")
      .run("UPDATE clans SET record = json_set(record, '$.maxMembers', 40)");
  const auto found = await(clans().Search("Night", 3, -1));
  REQUIRE(found.size() == 1);
  const std::string id = found[0].id;
  // Members 2 to 39 are 38; with Ben and the player the clan has 40, exactly its limit.
  for (int i = 2; i < 40; i++) {
    const std::string name = "member" + std::to_string(i);
    welcome(name);
    CHECK(as<Server::JoinClanServerAction>(name, id) == 1);
  }
  REQUIRE(await(clans().JoinClan(id)));
  // Rank 0 is what he has on joining, so Ben gives only the higher ones. Each round refreshes and
  // opens the dialog anew, and each tab must be seen from its rank on and not below it.
  for (int rank = 0; rank <= Meta::ClanManager::RANK_LEADER; rank++) {
    CAPTURE(rank);
    if (rank > 0) CHECK(asBen<UpdateAlliancePlayerRankServerAction>(player->data.playerId(), rank) == 1);
    await(clans().ForceRefreshClanDataAsync(false));
    publish(Events::OpenClan{});
    CHECK(waitToSee("ClanDetailsDialog/MembersTab/Rows/Member"));
    run.wait(0.5);
    CHECK(reads("ClanDetailsDialog", "40/40"));
    CHECK(isSeen("ClanDetailsDialog/TabButtons/Requests") == (rank >= Meta::ClanManager::RANK_OFFICER));
    CHECK(isSeen("ClanDetailsDialog/TabButtons/Manage") == (rank >= Meta::ClanManager::RANK_DEPUTY));
    press("ClanDetailsDialog/Close");
  }
  publish(Events::OpenClan{});
  run.wait(1);
  CHECK(waitFor([&] { return !module->isProcessing(); }));
  // Counting starts after the open dialog has its replies; from then on a minute must pass without
  // a request.
  std::atomic<int> requests = 0;
  own->setFaults([&](const std::string&) {
    requests++;
    return Fault{};
  });
  run.wait(60);
  own->setFaults(nullptr);
  CHECK(requests == 0);
}

TEST_CASE_FIXTURE(ClanVisit, "whoever leads a clan finds in its members' profiles what he may do with them") {
  openClans();
  REQUIRE(await(clans().CreateClan("Day Owls", "0-3", 1)));
  const std::string cleo = welcome("cleo");
  CHECK(as<Server::JoinClanServerAction>("cleo", clans().localClanId()) == 1);
  await(clans().ForceRefreshClanDataAsync(false));
  auto& profiles = service<Meta::PlayerProfileCache>();
  // Waits until the cached profile has this rank. IsCached comes first, so that GetPlayerProfile
  // is asked only while there is a profile.
  const auto hasRank = [&](int rank) {
    return waitFor([&] {
      run.wait(0.1);
      return profiles.IsCached(cleo) && profiles.GetPlayerProfile(cleo)->clanRole == rank;
    });
  };
  publish(Events::OpenProfile{cleo});
  press("PlayerProfileDialog/Office/Promote");
  press("ClanGenericDialog/Confirm");
  CHECK(hasRank(Meta::ClanManager::RANK_OFFICER));
  // The refused demotion has to leave Cleo an officer. The reply is awaited before the rank is
  // read, or the old rank would prove nothing.
  refuse("updateallianceplayerrank");
  press("PlayerProfileDialog/Office/Demote");
  press("ClanGenericDialog/Confirm");
  CHECK(waitFor([&] { return !module->isProcessing(); }));
  own->setFaults(nullptr);
  CHECK(hasRank(Meta::ClanManager::RANK_OFFICER));
  press("PlayerProfileDialog/Office/Demote");
  press("ClanGenericDialog/Confirm");
  CHECK(hasRank(Meta::ClanManager::RANK_MEMBER));

  press("PlayerProfileDialog/Clan");
  CHECK(waitToSee("ClanDetailsDialog/MembersTab/Rows/Member"));
  publish(Events::OpenProfile{cleo});
  press("PlayerProfileDialog/Office/Remove");
  press("ClanGenericDialog/Confirm");
  CHECK(waitToSee("PlayerProfileDialog/Office", false));
  CHECK(clans().clanData()->memberCount == 1);
}

TEST_CASE_FIXTURE(ClanVisit, "whoever removes a member who has just left finds him gone") {
  openClans();
  REQUIRE(await(clans().CreateClan("Day Owls", "0-3", 1)));
  const std::string cleo = welcome("cleo");
  CHECK(as<Server::JoinClanServerAction>("cleo", clans().localClanId()) == 1);
  await(clans().ForceRefreshClanDataAsync(false));
  publish(Events::OpenProfile{cleo});
  press("PlayerProfileDialog/Office/Remove");
  // Cleo leaves between the question and its confirmation, so the request to remove him comes too
  // late; the window must still end as after a removal.
  CHECK(as<Server::LeaveAllianceServerAction>("cleo") == 1);
  press("ClanGenericDialog/Confirm");
  CHECK(waitToSee("PlayerProfileDialog/Office", false));
  CHECK(waitFor([&] { return clans().clanData()->memberCount == 1; }));
}

TEST_CASE_FIXTURE(ClanVisit, "the button below a clan's error says what it does, also after a question") {
  const Gui::Clan::ClanGenericSettings error{.buttonText = "ID_RefreshClan", .buttonAction = [] {}};
  // The question's own action publishes the error, so the same dialog is filled again while its
  // button is being handled. The text from the error must win.
  publish(Gui::Clan::ClanGenericSettings{.buttonAction = [&] { publish(error); }});
  press("ClanGenericDialog/Confirm");
  const engine::Object& dialog = container().get<GUIModule>().menu(true)->Get("ClanGenericDialog")->object();
  CHECK(dialog.find("Confirm")->get<engine::Label>()->text() == "Refresh clan");
}
