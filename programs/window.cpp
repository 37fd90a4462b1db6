// Opens one window of the game, or checks all of them
// rooms: engine framework game outside/gameserver
#include <unistd.h>

#include <atomic>
#include <chrono>
#include <filesystem>
#include <set>
#include <sstream>

#include "engine/core/Content.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/ScriptedRun.h"
#include "engine/core/Value.h"
#include "engine/interface/TextField.h"
#include "engine/window/Program.h"
#include "framework/download/AssetDownloadEvent.h"
#include "framework/gui/ButtonCheck.h"
#include "framework/gui/TextCheck.h"
#include "framework/gui/WindowKit.h"
#include "framework/modules/Project.h"
#include "framework/modules/SceneLoader.h"
#include "framework/server/HttpPost.h"
#include "framework/server/ServerModule.h"
#include "framework/texts/TestLanguages.h"
#include "game/accounts/AccountOffer.h"
#include "game/flow/events/EventGains.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/OpenLiveEvents.h"
#include "game/flow/events/OpenProfile.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/events/ShopEvents.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/gameflow/ServerErrorHandler.h"
#include "game/flow/gameflow/StartedMode.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/crates/OpenCrateDialog.h"
#include "game/gui/events/ToWRulesDialog.h"
#include "game/gui/heroes/GearParts.h"
#include "game/gui/home/HowToPlayDialog.h"
#include "game/gui/lessons/MenuTutorialsManager.h"
#include "game/gui/tasks/TaskRecordGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/heroes/roster/WeaponCatalogue.h"
#include "game/liveevents/HeroOfTheWeekManager.h"
#include "game/looks/PlayerProfileCache.h"
#include "game/match/control/SimEventHandler.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/match/reports/GameResultHolder.h"
#include "game/progression/TrophyManager.h"
#include "game/progression/calendars/CalendarsManager.h"
#include "game/progression/frenzy/FrenzyManager.h"
#include "game/requests/DebugRequests.h"
#include "game/requests/HeroRequests.h"
#include "game/requests/PlayerDataRequest.h"
#include "game/requests/PurchaseServices.h"
#include "game/social/FriendsManager.h"
#include "game/social/chat/ConnectionManager.h"
#include "game/social/clans/ClanManager.h"
#include "outside/gameserver/FaultsOption.h"
#include "outside/gameserver/GameServer.h"

using namespace Corvane::Core;

namespace {
double now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }
engine::Container& project() { return Project::current().container(); }

engine::Task<> openScenes() {
  co_await project().get<LocalizationModule>().waitForInit.task();
  std::vector<std::string> scenes{"Services", "Windows"};
  co_await project().get<SceneLoader>().LoadScenesAsync(scenes);
  GUIMenu* menu = project().get<GUIModule>().menu();
  co_await menu->container().get<QV::Meta::PlayerManager>().untilPlayerData();
  auto& heroes = menu->container().get<QV::Meta::LegendsManager>();  // nobody sees a menu without a hero
  if (!heroes.havePickedStartHero()) (void)co_await heroes.pickStartHero(*heroes.GetPlayerLegend("Sarah"));
}

// What a tester's player gets besides: a type of reward, its amount and its parameter.
struct Gift : QV::Server::DataChangeServerAction<QV::Server::RewardResponseObject> {
  explicit Gift(std::istringstream text) : DataChangeServerAction("debugAddReward") {
    std::string type, amount, parameter;
    std::getline(text, type, ',');
    std::getline(text, amount, ',');
    std::getline(text, parameter);
    postData.set("type", int(QV::Server::RewardDataRaw::RewardTypeFromString(type)));
    postData.set("amount", amount).set("params", parameter);
  }
};
engine::Task<> give(std::vector<std::string> gifts) {
  auto& player = project().get<GUIModule>().menu()->container().get<QV::Meta::PlayerManager>();
  for (const std::string& text : gifts) {
    if (text.starts_with("Trophies,")) {  // they are no reward
      auto add = std::make_shared<QV::Server::DebugAddTrophiesAction>(std::atoi(text.c_str() + text.find(',') + 1));
      co_await project().get<ServerModule>().LoadRequest(add);
      co_await player.RefreshPlayerDayaAsync();
      continue;
    }
    auto gift = std::make_shared<Gift>(std::istringstream(text));
    co_await project().get<ServerModule>().LoadRequest(gift);
    if (!gift->isSuccess()) continue;
    for (const QV::Server::RewardDataRaw& reward : gift->serverResult->rewards) player.data.AddReward(reward, false);
  }
}

QV::Meta::PlayerLegend* hero() {
  return project().get<GUIModule>().menu()->container().get<QV::Meta::LegendsManager>().selected;
}
// A task of each kind is done, and something of the pass, the mastery and the trophy road waits for him.
engine::Task<> earnRewards() {
  using namespace QV::Server;
  const engine::Container& services = project().get<GUIModule>().menu()->container();
  auto& server = project().get<ServerModule>();
  for (const auto* group : services.get<QV::Meta::AssignmentManager>().groups) {
    const std::string DONE = "1";
    co_await server.LoadRequest(std::make_shared<DebugSetAssignmentProgressServerAction>(
        group->groupCode, DONE, group->assignments.at(1)->target));
    co_await server.LoadRequest(std::make_shared<DebugSetAssignmentsMilestoneServerAction>(group->groupCode, 3));
  }
  co_await server.LoadRequest(std::make_shared<DebugSetSeasonPassTierAction>(5));
  co_await server.LoadRequest(std::make_shared<DebugSetMasteryPathProgressServerAction>(2));
  co_await server.LoadRequest(std::make_shared<DebugAddTrophiesAction>(200));
  co_await services.get<QV::Meta::PlayerManager>().RefreshPlayerDayaAsync();
}

template <class T> void publish(const T& event) { project().get<EventAggregator>().Publish(event); }

// Won, as far as the server knows.
engine::Task<> playBattle() {
  const engine::Container& services = project().get<GUIModule>().menu()->container();
  const auto& result = services.get<QV::Game::GameResultHolder>();
  const auto time = std::chrono::system_clock::now().time_since_epoch();  // a kept player knows his former battles
  publish(QV::Events::ConnectedToBattle{.battleId = "window " + std::to_string(time.count())});
  publish(QV::Events::GameStart{services.get<QV::Meta::ModeSlotsManager>().GetSelectedGameMode(),
                                &*services.get<QV::Meta::LegendsManager>().selected});
  QV::Events::BattleEndForMeEvent end;
  end.playerPosition = 1;
  end.playerKills = 5;
  end.playerAssists = 2;
  end.legendLink.ability = services.get<QV::Meta::LegendsManager>().selected->ability();
  publish(QV::Events::BattleEndedForMe{end});
  co_await engine::until([&] { return result.dataState() != QV::Game::GameResultHolder::DataState::WaitingForServer; });
}
engine::Task<> endBattle() {
  co_await playBattle();
  publish(QV::Events::BattleEndAnswered{});
}

// His own; if he has none yet, he founds it.
engine::Task<> openClan() {
  const std::vector<std::string> feature(1, "ClanFeature,1");
  co_await give(feature);
  auto& clans = project().get<GUIModule>().menu()->container().get<QV::Meta::ClanManager>();
  if (!clans.isInClan()) (void)co_await clans.CreateClan("Night Owls", "0-3", 4);
  publish(QV::Events::OpenClan{});
}

// The profile of somebody who has played for years, and has all heroes.
void openVeteran() {
  using namespace QV::Meta;
  const engine::Container& services = project().get<GUIModule>().menu()->container();
  PlayerProfileData veteran;
  veteran.playerId = "veteran";
  veteran.playerName = "Donaudampfer";
  veteran.vipExpire = INT64_MAX;
  veteran.playerLevel = 134;
  veteran.rankSeason = 10;
  veteran.rankAllTime = 13;
  veteran.ico = 7;
  veteran.title = 3;
  veteran.flag = 4;
  veteran.battleDataSeason = {.ability = 3177, .gadget = 2864, .dash = 9420, .heroKill = 5031, .npcKill = 18244};
  veteran.battleDataAllTime = {.ability = 13177, .gadget = 12864, .dash = 94200, .heroKill = 50310, .npcKill = 182440};
  veteran.gameTime = {.battleTimeAll = 3024000, .battleTimeSeason = 302400};
  veteran.gameModesData["TeamDeathmatch"] = {.wins = 12040, .played = 23100, .seasonWins = 1204, .seasonPlayed = 2310};
  veteran.winStreak = {.current = 2, .best = 31, .season = 7};
  veteran.clan = JsonPart(R"({"id": "1", "name": "Nachtschicht der Eulen", "ico": "0-3"})");
  int nth = 0;
  for (const PlayerLegend* hero : services.get<LegendsManager>().availableLegends) {
    PlayerProfileHeroData& data = veteran.heroes[hero->definitionName()];
    data.heroLevel = 10 - nth / 3;
    data.trophiesSeason = 1240 - 55 * nth;
    data.trophiesAllTime = 900 + 80 * nth++;
    data.selectedBoosters = {{"MedkitBoost", 3}, {"", 0}, {"KevlarBoost", 5}, {"StartWithWeaponUpgrade-damage", 1}};
    data.weaponBattles[hero->startWeapon().configRow.WeaponName] = {data.trophiesAllTime, data.trophiesSeason};
  }
  services.get<PlayerProfileCache>().UpdatePlayerProfile(std::move(veteran));
  publish(QV::Events::OpenProfile{"veteran"});
}

// One of each kind, and some that the player had already.
std::vector<QV::Server::RewardDataRaw> everyReward() {
  using QV::Server::RewardDataRaw;
  using enum QV::Server::RewardType;
  auto instead = [](const char* currency, int amount) {
    return std::vector{RewardDataRaw{Currency, amount, 0, 0, currency}};
  };
  return {{Currency, 140, 0, 0, "Bucks"},
          {HeroSkin, 0, 0, 0, "Tommy"},
          {HeroCard, 36, 0, 0, "Zoe"},
          {HeroCard, 4, 0, 0, "Epic"},
          {HeroCard, 20, 0, 0, "Sarah", instead("Bucks", 400)},
          {HeroSkin, 1, 0, 0, "Sarah", instead("Shards", 40)},
          {HeroSkin, 1, 0, 0, "Leon"},
          {BoosterCard, 1, 0, 0, R"({"h": "Sarah", "id": "MedkitBoost"})"},
          {BoosterCard, 1, 0, 0, "Zoe-Epic"},
          {Trail, 1, 0, 0, "Pure_Gold"},
          {DropPod, 1, 0, 0, "Pineapple"},
          {HeroWeapon, 1, 0, 0, "Sarah-Vanguard"},
          {XpDoubler, 3},
          {PlayerTitle, 5},
          {PlayerIco, 12},
          {Blueprint, 9, 0, 0, "Scope"},
          {Blueprint, 3},
          {WeaponAttachment, 1, 0, 0, "Boots#6"},
          {WeaponAttachment, 2, 0, 0, "#2"},
          {ModeSlot, 1},
          {SkipRewardedAd, 1}};
}

// Pairs with long names, though nobody plays here.
void gatherPairs() {
  GUIMenu& menu = *project().get<GUIModule>().menu();
  const auto mode = menu.container().get<QV::Meta::ModeSlotsManager>().GetGameModeSettings("TeamDeathmatch");
  auto* room = menu.container().find<QV::Networking::RealtimeConnection>();
  if (!room) {
    static QV::StartedMode flow(mode);
    menu.container().bind(flow);
    room = &menu.container().bindNew<QV::Networking::RealtimeConnection>(menu.object());
  }
  std::vector<QV::Networking::LobbyPlayerData> seats;
  for (uint8_t i = 0; i < mode->GetPlayersCount(); i++)
    seats.push_back({.playerName = i % 3 ? "MrMoonWalker" : "Donaudampfer",
                     .playerSkinIco = "Zoe",
                     .heroLevel = 12,
                     .isMyTeam = i < 2,
                     .teamId = uint8_t(i / 2),
                     .inTeamIndex = uint8_t(i % 2)});
  room->NotifyPlayersUpdated(std::move(seats));
  publish(QV::Networking::RealtimeRoomEntered{"pairs"});
}

// The windows of events are there for whoever has come so far.
engine::Task<> openEvents() {
  const std::vector<std::string> place(1, "ModeSlot,1,GroupEvents");
  co_await give(place);
  co_await project().get<GUIModule>().menu()->container().get<QV::Meta::PlayerManager>().RefreshPlayerDayaAsync();
}
template <class Event> engine::Task<> openEvent() {
  co_await openEvents();
  publish(Event{});
}
engine::Task<> openRules() {
  co_await openEvents();
  GUIMenu& menu = *project().get<GUIModule>().menu();
  menu.Get<QV::Gui::ToWRulesDialog>()->ShowFor(menu.container().get<QV::Meta::HeroOfTheWeekManager>());
}
engine::Task<> showGains() {
  co_await openEvents();
  QV::Server::BattleEndServerResult battle;
  battle.scavengeBattleData = {.collected = 5, .gained = 5};
  battle.hotwBattleData = {.gainedPoints = 12, .gained = 3};
  battle.towData = QV::Server::TowBattleData{.gainedPoints = 8};
  publish(QV::Events::EventGainsSeen{battle});
}

std::string wantedOffer = "StarterPack";  // a row of OfferPacks, and whom or what it is for: "HeroBundle,Zoe"
engine::Task<> startOffer() {
  const size_t comma = std::min(wantedOffer.find(','), wantedOffer.size());
  const std::string pack = wantedOffer.substr(0, comma), variant = wantedOffer.substr(comma).erase(0, 1);
  const std::vector<QV::Server::RewardDataRaw> ITS_OWN;
  auto offer = std::make_shared<QV::Server::DebugStartSpecialOfferAction>(pack, variant, ITS_OWN);
  co_await project().get<ServerModule>().LoadRequest(offer);
  co_await project().get<GUIModule>().menu()->container().get<QV::Meta::PlayerManager>().RefreshPlayerDayaAsync();
  publish(QV::Events::OpenOffer{pack + variant});
}

// The shop opens with the first offer, and calendars with the shop.
engine::Task<> openCalendar() {
  const std::vector<QV::Server::RewardDataRaw> NONE;
  auto offer = std::make_shared<QV::Server::DebugStartSpecialOfferAction>("StarterPack", "", NONE);
  co_await project().get<ServerModule>().LoadRequest(offer);
  co_await project().get<GUIModule>().menu()->container().get<QV::Meta::PlayerManager>().RefreshPlayerDayaAsync();
  publish(QV::Events::OpenCalendar{"welcome"});
}
engine::Task<> openFrenzy() {
  std::vector<std::string> gifts{"ModeSlot,1,GroupEvents"};
  co_await give(std::move(gifts));
  co_await project().get<GUIModule>().menu()->container().get<QV::Meta::PlayerManager>().RefreshPlayerDayaAsync();
  publish(QV::Events::OpenFrenzy{QV::Meta::FrenzyDataRaw::FTUE_KEY});
}

// Windows that show what an event tells.
void openInvitations() {
  GUIMenu& menu = *project().get<GUIModule>().menu();
  auto& friends = menu.container().get<QV::Meta::FriendsManager>();
  const std::string until = std::to_string(std::time(nullptr) + 3600);
  for (const std::string name : {"Ada", "Wilhelmina Wum"})
    friends.PartyInviteReceived(R"({"id": ")" + name + R"(", "name": ")" + name +
                                R"(", "lvl": 12, "trophies": 1234, "rank": 17, "title": 3, "ex": )" + until + "}");
  menu.open("InviteDialog");
}
const std::map<std::string, void (*)()> OPENED_BY_EVENTS{
    {"AccountRestoreDialog",
     [] {
       const QV::Meta::DatabasePlayerInfo friendly{
           .playerId = "4711", .name = "Sandstorm", .level = 12, .selectedHero = "Zoe", .selectedHeroLevel = 7};
       publish(QV::Events::AccountRestoreOffer{friendly, {}});
     }},
    {"GenericDialog",
     [] { publish(QV::Gui::GenericDialogData::CreateDialog("ID_Buy", "ID_BuyXNowQm", "ID_Ok", nullptr)); }},
    {"RewardDialog",
     [] {
       publish(QV::Events::LootboxOpenedEvent{"crate-gold", everyReward()});
     }},
    {"EndMenuScreen", [] { (void)endBattle(); }},
    {"Veteran", openVeteran},
    {"LobbyOverlay", gatherPairs},
    {"NewRankReachedDialog",
     [] {
       publish(QV::Events::RankReached{3, 4});
     }},
    {"CrateSimpleDialog",
     [] {
       publish(QV::Events::OpenCrateContent{"crate-steel", "Collect trophies to get this crate",
                                            QV::Events::CrateWay{0.6f, "120 / 200", "4", "2 left"}});
     }},
    {"CalendarDialog", [] { (void)openCalendar(); }},
    {"FrenzyDialog", [] { (void)openFrenzy(); }},
    {"CratePurchaseDialog",
     [] {
       publish(QV::Events::OpenCratePurchase{"crate-gold", {.amount = 400}, 10, {.amount = 3600}, [](bool) {}});
     }},
    {"CustomizationPreviewDialog",
     [] {
       publish(QV::Events::OpenPreview{{QV::Server::RewardType::Trail, 1, 0, 0, "Pure_Gold"}});
     }},
    {"InviteDialog", openInvitations},
    {"CrateUnlockingDialog", [] { publish(QV::Gui::OpenCrateDialog{0}); }},
    {"ClanDetailsDialog", [] { (void)openClan(); }},
    {"ClanGenericDialog",
     [] {
       publish(QV::Gui::Clan::ClanGenericSettings{.positive = true,
                                                  .title = "ID_ClanGenericYouJoinedAClan",
                                                  .text1 = "ID_ClanGenericYouJoinedAClanDesc2",
                                                  .buttonAction = [] {}});
     }},
    {"DownloadDialog",
     [] {
       auto download = std::make_shared<AssetDownload>();
       download->dialogText = "ID_DownloadRequiredToChangeLanguage";
       download->size = 3 << 20;
       download->state = DownloadState::Asking;
       publish(AssetDownloadEvent{download});
     }},
    {"EventGainsPopup", [] { (void)showGains(); }},
    {"HotWDialog", [] { (void)openEvent<QV::Events::OpenHeroOfTheWeek>(); }},
    {"HotWShopDialog", [] { (void)openEvent<QV::Events::OpenHeroOfTheWeekShop>(); }},
    {"HowToPlayDialog",
     [] {
       GUIMenu& menu = *project().get<GUIModule>().menu();
       auto& modes = menu.container().get<QV::Meta::ModeSlotsManager>();
       menu.Get<QV::Gui::HowToPlayDialog>()->ShowDialog(modes.GetSelectedGameMode());
     }},
    {"OfferDialog", [] { (void)startOffer(); }},
    {"NotEnoughDialog",
     [] {
       publish(QV::Events::NotEnoughCurrency{QV::Server::Currency::Gold, 250, ""});
     }},
    {"ScavengerDialog", [] { (void)openEvent<QV::Events::OpenScavengerHunt>(); }},
    {"SkipTaskDialog",
     [] {
       const auto& tasks = project().get<GUIModule>().menu()->container().get<QV::Meta::AssignmentManager>();
       publish(QV::Gui::OpenSkipTask{tasks.dailyAssignments.assignments.at(0)});
     }},
    {"ToWProgressDialog", [] { (void)openEvent<QV::Events::OpenTugOfWar>(); }},
    {"ToWRulesDialog", [] { (void)openRules(); }},
    {"UpdateDialog", [] { publish(QV::Events::UpdateDialogNeeded{.isMaintenance = true}); }},
    {"UpgradeNodeDialog",
     [] {
       publish(QV::Events::OpenNode{hero(), {}});
     }},
    {"GearEquipDialog",
     [] {
       publish(QV::Gui::OpenGear{hero(), {"Crown", 3}});
     }},
    {"GearMergeDialog",
     [] {
       publish(QV::Gui::GearMerged{hero(), {{{"Monocle", 2}, {"Monocle", 2}, {"Monocle", 2}}}});
     }},
};
// Filled by others only.
const std::set<std::string> PARTS_OF_OTHERS{"BoosterDetailsDialog", "SpecialElementsOverlay"};

// Windows and buttons that need not be the same the next time.
const std::set<std::string> COMES_AND_GOES{
    "PickHeroScreen",    // still flies in the first time
    "NotEnoughDialog",   // leads to the shop once that is open
    "PiggyPopup",        // goes by itself
    "EventGainsPopup",   // as well
    "Content/BecomeVip"  // isn't offered each time
};

// What does nothing here, where no battle, party or shop stands behind it.
const std::set<std::string> NEEDS_OTHERS{
    "QV::Gui::Calendars::CalendarDialog.showPrize",  // in sight already, where all days are
    "QV::Gui::CratePurchaseDialog.buyMany",
    "QV::Gui::CratePurchaseDialog.buyOne",
    "QV::Gui::DownloadDialog.agree",
    "QV::Gui::DownloadDialog.refuse",
    "QV::Gui::EndMenuScreen.OnContinueClick",
    "QV::Gui::HeroActivationDialog.goOn",  // not before all of it was seen
    "QV::Gui::MainScreenPlayButtonGui.press",
    "QV::Gui::PartyGui.leave",
    "QV::Gui::ReadyOverlay.back",
    "GuiGalleryDialog/Motions"};

void openWindow(const std::string& name) {
  auto event = OPENED_BY_EVENTS.find(name);
  event == OPENED_BY_EVENTS.end() ? project().get<GUIModule>().menu()->open(name) : event->second();
}

// He comes back after so many days. Until his accounts are linked, they hold codes that end in minutes.
engine::Task<> skipDays(GameServer& server, double days) {
  const auto& accounts = project().get<Authentication>();
  co_await engine::until([&] { return !accounts.isBusy(); });
  server.skipTime(int64_t(days * 86400));
  co_await project().get<GUIModule>().menu()->container().get<QV::Meta::PlayerManager>().RefreshPlayerDayaAsync();
}

struct Before {  // the window opens
  std::vector<std::string> gifts;
  int battles = 0;
  double daysAhead = 0;
  bool isAlone = false;  // what opens by itself after battles would cover it
};
engine::Task<> open(std::string name, Before before, GameServer* server) {
  co_await openScenes();
  co_await give(std::move(before.gifts));
  for (int i = 0; i < before.battles; i++) co_await playBattle();
  if (server && before.daysAhead > 0) co_await skipDays(*server, before.daysAhead);
  project().get<GUIModule>().menu()->container().get<QV::ConnectionManager>().Connect();
  openWindow(name);
  if (before.battles == 0 || before.isAlone) co_return;
  project().get<GUIModule>().menu()->container().get<QV::Meta::MenuTutorialsManager>().object().setActive(true);
  publish(QV::Events::GameFlowEnterMenu{.isAfterFinishedBattle = true});
}

bool takePicture(engine::Engine& engine, const std::string& name, const std::string& file) {
  // Battles come before it, and it flies in.
  const std::string window = name == "Veteran" ? "PlayerProfileDialog" : name;
  const std::string script = "until " + window + " 60\nwait 1.5\npicture \"" + file + "\"";
  const int failures = engine::ScriptedRun(engine).run(script, name);
  engine.quit();
  return failures == 0;
}

// That open by themselves.
std::vector<std::string> windows() {
  std::vector<std::string> names;
  for (const std::string& file : engine::Content::all("", ".template")) {
    std::string name = file.substr(file.rfind('/') + 1);
    name.resize(name.rfind('.'));
    const bool isInMatch = file.find("/hud/") != file.npos;  // those want a match around them
    if (isInMatch || !std::isupper((unsigned char)name[0]) || PARTS_OF_OTHERS.contains(name)) continue;
    const auto* window = engine::Template::prototype(name)->get<GUIWindow>();
    if (window && !dynamic_cast<const GUIWidget*>(window)) names.push_back(name);  // screens bring their widgets
  }
  return names;
}

// Goes through all windows.
class Checker {
 public:
  Checker(const engine::ProgramOptions& options, std::string pictures, double daysAhead)
      : m_Notch(options.notch), m_Pictures(std::move(pictures)), m_DaysAhead(daysAhead) {
    if (options.size.x > 0) m_Size = options.size;
  }

  // Opens each one twice, since what a window forgets to fill anew is missing only then. On the way the player wins his
  // first battles, and takes a long name: English is seen before and after that.
  int openAll() {
    begin();
    std::vector<std::string> languages = languageNames();
    languages.push_back("en");
    for (const std::string& language : languages) {
      const auto speaking = speak(project().get<LocalizationModule>(), language);
      while (!speaking.isDone()) {  // German is downloaded first, and says so over any window
        engine::Engine::waitForPosted(0.02);
        wait(0.02);
      }
      if (language == "trial") rename("MrMoonWalker");
      wait(0.5);
      for (const std::string& name : windows()) {
        openTwice(name);
        if (!m_Pictures.empty())
          engine::ScriptedRun(*m_Engine).picture(m_Pictures + "/" + name + "-" + language + ".png");
      }
    }
    return end();
  }

  // Presses every button while the server refuses, is slow, or says nothing. Each time the window must live again, and
  // each button must do something at least once.
  int pressAll() {
    begin();
    project().get<ServerEnviroment>().timeOuts = {1};
    project().get<EventAggregator>().GetEvent<ServerError>().Subscribe(
        &project().get<GUIModule>(), [this](const ServerError& error) { answer(error); });
    project().get<EventAggregator>().GetEvent<QV::Server::RelogEvent>().Subscribe(
        &project().get<GUIModule>(), [this](const QV::Server::RelogEvent& relog) { m_IsLoggingIn = relog.isStart; });
    const std::pair<const char*, Fault> faults[] = {
        {"refuses", {Fault::ResultCode, 4001}}, {"is slow", {.delay = 600}}, {"is silent", {.delay = 1500}}};
    engine::Device::get().openBrowser = [this](const std::string&) { return ++m_Deeds; };
    engine::Device::get().share = [this](const std::string&, const std::string&) { return ++m_Deeds; };
    engine::Screen::get().showKeyboard = [this](bool) { m_Deeds++; };
    for (const std::string& name : windows())
      for (const auto& [how, fault] : faults) press(name, how, fault);
    for (const auto& [deed, what] : m_Useless)
      if (!m_Useful.contains(deed) && !NEEDS_OTHERS.contains(deed)) {
        m_Mistakes++;
        std::printf("%s (%s)\n", what.c_str(), deed.c_str());
      }
    std::printf("%d presses, %d calls to the server or the device\n", m_Presses, int(m_Deeds));
    return end();
  }

 private:
  void begin() {
    engine::Device::get().dataFolder = std::filesystem::temp_directory_path() / ("windows" + std::to_string(getpid()));
    std::filesystem::create_directories(engine::Device::get().dataFolder);
    engine::printLog(false);
    m_Engine.emplace();
    m_Engine->drawEach = 0;
    if (m_Pictures.empty()) engine::Screen::get().resize(int(m_Size.x), int(m_Size.y));
    else m_Window.emplace(*m_Engine, engine::Window::Options{"", int(m_Size.x), int(m_Size.y), true});
    engine::Screen::get().unsafe = {.bottom = m_Notch / 2, .top = m_Notch};
    m_Listener = engine::addLogListener([this](std::string_view text, std::string_view, engine::LogLevel level) {
      if (level != engine::LogLevel::Log && !m_IsFailing) complain(std::string(text));
    });
    m_Server =
        GameServer::unlessSet(Project::start().container().get<ServerEnviroment>(), {.neighbours = true, .lots = 1});
    holdScripts(*m_Engine);
    constexpr int64_t DAY = 86400, NOON = DAY / 2;
    const int64_t untilNoon =
        (DAY + NOON - std::time(nullptr) % DAY) % DAY;  // or what he has earned is gone at midnight
    m_Server->skipTime(untilNoon + int64_t(m_DaysAhead * DAY));
    Before before{{"CrateToken,30", "ClanFeature,1", "Currency,90000,Bucks", "Currency,90000,Gold",
                   "Currency,90000,Shards", "HeroCard,300,Sarah", "HeroCard,300,Zoe",
                   R"(WeaponAttachment,1,{"id": "Crown", "quality": 3})", "PlayerIco,12"}};
    auto opening = open("MainScreen", std::move(before), m_Server.get());
    while (!opening.isDone()) wait(0.1);
    auto earning = earnRewards();
    while (!earning.isDone()) wait(0.1);
    wait(0.5);
  }
  int end() {
    engine::removeLogListener(m_Listener);
    std::filesystem::remove_all(engine::Device::get().dataFolder);
    std::sort(m_Openings.begin(), m_Openings.end());
    const auto& [longest, slowest] = m_Openings.back();
    std::printf("opening one takes %.1f ms, %s %.1f ms\n", m_Openings[m_Openings.size() / 2].first * 1000,
                slowest.c_str(), longest * 1000);
    std::printf("%d windows, %d mistakes\n", int(m_Seen.size()), m_Mistakes);
    return m_Mistakes > 0;
  }
  static void rename(const std::string& name) {
    project().get<ServerModule>().BufferAction(QV::Server::ChangePlayerNameCommand(0, name));
    project().get<GUIModule>().menu()->container().get<QV::Meta::PlayerManager>().data.ChangePlayerName(name);
  }

  void wait(double seconds) { engine::ScriptedRun(*m_Engine).wait(seconds); }
  void waitForServer() {
    while (project().get<ServerModule>().isProcessing()) wait(0.02);
  }
  void complain(const std::string& what) {
    m_Mistakes++;
    std::printf("%s: %s\n", m_Name.c_str(), what.c_str());
  }

  GUIWindow* openAlone(const std::string& name) {
    m_Name = name;
    m_Seen.insert(name);
    project().get<GUIModule>().HideAllDialogs();
    project().get<GUIModule>().HideAllOverlays();
    project().get<GUIModule>().ShowScreen(nullptr);
    wait(0.4);
    const double start = now();
    openWindow(name);
    m_Openings.emplace_back(now() - start, name);
    wait(0.1);
    waitForServer();
    wait(1);
    GUIWindow* opened = windowOf(name);
    if (!opened) complain("doesn't open");
    return opened;
  }

  // ---- What is seen

  void openTwice(const std::string& name) {
    m_Filled.clear();
    std::set<std::string> first, second;
    for (auto* buttons : {&first, &second}) {
      openAlone(name);
      for (GUIWindow* window : activeWindows()) {
        look(*window);
        if (PARTS_OF_OTHERS.contains(window->object().name())) continue;
        for (auto* button : window->object().all<engine::Button>(engine::Search::ActiveOnly))
          buttons->insert(pathOf(*button));
      }
    }
    std::vector<std::string> changed;
    std::ranges::set_symmetric_difference(first, second, std::back_inserter(changed));
    for (const std::string& button : changed)
      if (!COMES_AND_GOES.contains(button) && !COMES_AND_GOES.contains(name))
        complain(button + " is there only the " + (first.contains(button) ? "first" : "second") + " time");
  }

  // A list that has scrolled shows something else in the same row.
  static float placeInList(const engine::Object& part) {
    const engine::Object* row = &part;
    while (row->parent() && !row->parent()->get<engine::RowList>()) row = row->parent();
    return row->parent() ? row->rect()->anchoredPosition().y : 0;
  }
  void look(GUIWindow& window) {
    for (const std::string& text : unreadableTexts(window.object())) complain(text);
    for (const std::string& text : smallTexts(window.object())) complain(text);
    for (const std::string& text : deadButtons(window.object())) complain(text);
    for (auto* label : window.object().all<engine::Label>(engine::Search::ActiveOnly))
      if (!label->text().empty()) m_Filled.emplace(label, placeInList(label->object()));
      else if (m_Filled.contains({label, placeInList(label->object())}) && !label->object().above<engine::TextField>())
        complain(label->object().name() + " of " + label->object().parent()->name() + " isn't filled again");
  }

  // ---- What happens when a button is pressed

  static std::vector<GUIWindow*> activeWindows() {
    std::vector<GUIWindow*> active;
    for (GUIMenu* menu : {project().get<GUIModule>().menu(), project().get<GUIModule>().menu(true)})
      for (auto& window : menu->windows())
        if (window && window->isActive()) active.push_back(window);
    return active;
  }
  static GUIWindow* windowOf(const std::string& name) {
    for (GUIWindow* window : activeWindows())
      if (window->object().name() == name) return window;
    return nullptr;
  }
  static std::string pathOf(const engine::Button& button) {
    return button.object().parent()->name() + "/" + button.object().name();
  }

  void press(const std::string& name, const std::string& how, const Fault& fault) {
    std::set<std::string> pressed;  // rows of a list have the same names
    while (true) {
      GUIWindow* window = openAlone(name);
      if (!window) return;
      engine::Ref<engine::Button> next;
      auto buttons = window->object().all<engine::Button>(engine::Search::ActiveOnly);
      if (fault.delay > 0) std::ranges::reverse(buttons);  // also the last of a list: the first may be chosen already
      for (auto* button : buttons)
        if (button->isUsable() && pressed.insert(pathOf(*button)).second) {
          next = button;
          break;
        }
      if (!next) return;
      pressWhile(*window, *next, how, fault);
    }
  }

  void pressWhile(GUIWindow& window, engine::Button& button, const std::string& how, const Fault& fault) {
    const std::string path = pathOf(button), deed = deedOf(button);
    const std::string what = path + ", while the server " + how + ": ";
    m_Server->setFaults([this, fault](const std::string&) {
      m_Deeds++;
      return fault;
    });
    m_IsFailing = true;
    m_WasRefused = false;
    m_Presses++;
    engine::Ref<engine::Button> pressed = button;
    const std::string words = wordsAround(button);
    engine::Ref<GUIWindow> opened = window;
    const std::set<std::string> former = whatIsSeen();
    const int deeds = m_Deeds;
    button.click();
    wait(0.4);
    const bool isSeen = former != whatIsSeen();
    answerDialog("Confirm");
    wait(0.4);
    answerDialog("Pay", "StoreDialog");
    waitForServer();
    m_Server->setFaults(nullptr);
    waitForSession();
    wait(1);
    waitForServer();
    const GUIModule& gui = project().get<GUIModule>();
    waitForStore(gui);
    m_IsFailing = false;
    if (isSeen || deeds != m_Deeds) m_Useful.insert(deed);
    else m_Useless.emplace(deed, m_Name + ": nothing happens after a press on " + path);
    if (gui.menu()->isWaiting() || gui.menu(true)->isWaiting()) complain(what + "nothing can be pressed any more");
    const auto isIdle = [&gui] { return gui.isDialogInIdleState() && gui.isScreenStateMachineInIdleState(); };
    for (int i = 0; i < 10 && !isIdle(); i++) wait(0.2);  // one may just come or go
    if (!isIdle()) complain(what + "windows don't change");
    if (!opened || !opened->isActive()) return;
    if (!engine::Group::isUsable(opened->object())) complain(what + "the window can't be used any more");
    else if (m_WasRefused && pressed && pressed->isActive() && !pressed->isUsable() && wordsAround(*pressed) == words)
      complain(what + "the button can't be pressed again");
  }

  // What a press does, as a template says it, or else where it stands. What is chosen already does nothing, but another
  // one beside it does.
  std::string deedOf(const engine::Button& button) const {
    const auto wires = button.clicked.wires();
    if (wires.empty()) return m_Name + "/" + button.object().parent()->name();
    const engine::Component& target = *wires[0].target;
    return engine::className(typeid(target)) + "." + std::string(wires[0].operation->name);
  }

  // All that a press may change. Numbers don't count: times run down by themselves.
  static std::set<std::string> whatIsSeen() {
    std::set<std::string> seen;
    for (GUIWindow* window : activeWindows())
      for (auto* graphic : window->object().all<engine::Graphic>(engine::Search::ActiveOnly)) {
        std::string words;
        if (auto* label = dynamic_cast<engine::Label*>(graphic)) words = label->text();
        if (auto* image = dynamic_cast<engine::Image*>(graphic)) words = image->sprite();
        std::erase_if(words, [](char c) { return c >= '0' && c <= '9'; });
        seen.insert(std::to_string(graphic->id()) + " " + words);
      }
    return seen;
  }

  // The row of a list may stand for something else after a download.
  static std::string wordsAround(const engine::Button& button) {
    std::string words;
    for (auto* label : button.object().parent()->all<engine::Label>()) words += label->text() + "\n";
    return words;
  }

  static void answerDialog(const char* button, const char* name = "GenericDialog") {
    if (GUIWindow* dialog = windowOf(name))
      if (auto* answer = dialog->object().find(button, engine::Search::ActiveOnly))
        answer->get<engine::Button>()->click();
  }
  // A refusal is followed by a new login, which may have failed, too: then the player is asked to try it again.
  void waitForSession() {
    constexpr double PATIENCE = 20;
    const double start = now();
    auto data = project().get<GUIModule>().menu()->container().get<QV::Meta::PlayerManager>().untilPlayerData();
    while (m_IsLoggingIn || !data.isDone()) {
      if (now() > start + PATIENCE) return complain("the session doesn't come back");
      if (m_IsLoggingIn) answerDialog("Main");
      engine::Engine::waitForPosted(0.02);
      wait(0.02);
    }
  }

  // Whoever pays with real money waits for the store, too, which other requests don't; and whoever chooses a language
  // is asked whether he wants it once the server has told its size.
  void waitForStore(const GUIModule& gui) {
    constexpr double PATIENCE = 10;
    for (const double start = now(); gui.menu()->isWaiting() && now() < start + PATIENCE;) {
      answerDialog("No", "DownloadDialog");
      engine::Engine::waitForPosted(0.02);
      wait(0.02);
    }
    wait(0.5);
  }

  // As the player does, when the server is well again.
  void answer(const ServerError& error) {
    if (error.isInfoError()) return;
    m_Server->setFaults(nullptr);
    m_WasRefused = !error.canRetry;
    error.canRetry ? error.Retry() : error.Cancel();
  }

  engine::Vector2 m_Size{540, 960};
  float m_Notch = 0;       // so high is a camera at the upper edge of the screen, in pixels
  std::string m_Pictures;  // the folder for one of each window; empty: none are taken
  double m_DaysAhead = 0;
  std::optional<engine::Engine> m_Engine;
  std::optional<engine::Window> m_Window;
  std::unique_ptr<GameServer> m_Server;
  int m_Listener = 0;
  std::string m_Name;  // of the window
  std::set<std::string> m_Seen;
  std::vector<std::pair<double, std::string>> m_Openings;  // in seconds
  std::set<std::pair<const engine::Label*, float>> m_Filled;
  std::set<std::string> m_Useful;                // what presses did
  std::map<std::string, std::string> m_Useless;  // what did nothing at least once, and where
  bool m_IsFailing = false, m_WasRefused = false;
  bool m_IsLoggingIn = false;
  int m_Mistakes = 0, m_Presses = 0;
  std::atomic<int> m_Deeds = 0;  // calls to the server, counted on its thread, and to the device
};
}  // namespace

static std::vector<std::string> names() {
  const engine::Engine engine;
  std::vector<std::string> all{"all", "press"};
  for (const std::string& name : windows()) all.push_back(name);
  for (const auto& [name, open] : OPENED_BY_EVENTS)
    if (std::ranges::find(all, name) == all.end()) all.push_back(name);
  all.insert(all.end(), PARTS_OF_OTHERS.begin(), PARTS_OF_OTHERS.end());
  return all;
}

int main(int argc, char** argv) {
  std::string name, faults, picture, pictures, language;
  Before before;
  const auto addGift = [&](const std::string& gift) {
    const std::string type = gift.substr(0, gift.find(','));
    if (type != "Trophies" && nameOf(QV::Server::RewardDataRaw::RewardTypeFromString(type)) != type)
      throw std::runtime_error("there is no type '" + type + "'");
    before.gifts.push_back(gift);
  };
  const engine::ProgramOptions options(
      argc, argv,
      {{"NAME", name, names,
        "of a window; `all` opens each one and names its mistakes, `press` presses their buttons while the server "
        "fails"},
       {"--picture FILE", picture, Path::New, "draws it"},
       {"--pictures FOLDER", pictures, Path::Folder, "with `all`, one of each"},
       {"--give TYPE,N,WHAT", addGift,
        "before it opens, the player gets this, such as HeroCard,50,Zoe; as often as one likes"},
       {"--offer PACK,WHAT", wantedOffer, "which one OfferDialog shows, such as StarterPack or HeroBundle,Zoe"},
       {"--battles N", before.battles, 0, 100, "and has won so many"},
       {"--ahead DAYS", before.daysAhead, 0, 3650, "and comes back after so long; `all` and `press` begin then"},
       {"--language NAME", language, languageNames, "what the game speaks"},
       faultsOption(faults)});
  if (name == "all") return Checker(options, pictures, before.daysAhead).openAll();
  if (name == "press") return Checker(options, pictures, before.daysAhead).pressAll();
  if (options.data.empty()) {  // or it would play with the player of ./run
    engine::Device::get().dataFolder += "/window";
    std::filesystem::create_directories(engine::Device::get().dataFolder);
  }
  before.isAlone = !picture.empty();
  std::unique_ptr<GameServer> server;
  const engine::Window::Options window{.title = name, .isHidden = !picture.empty()};
  bool isFine = true;
  const int result = engine::runProgram(options, window, [&](engine::Engine& engine) {
    server = GameServer::unlessSet(Project::start().container().get<ServerEnviroment>(), {.neighbours = true});
    engine::Content::addFolder("downloads");  // whoever changes them sees it at once
    holdScripts(engine);
    if (!language.empty()) (void)speak(project().get<LocalizationModule>(), language);
    if (server && !faults.empty()) server->setFaults(faultsFrom(faults));
    (void)open(name, before, server.get());
    if (!picture.empty()) isFine = takePicture(engine, name, picture);
  });
  return isFine ? result : 1;
}
