/*
 * Opens any window of the game by its name, with sample data where it needs something to show.
 * openWindow looks the name up in a table of small functions, which mostly publish the event that
 * the game itself would send; a name without a line there goes straight to the menu. Openings that
 * need the server first run as tasks that nobody awaits, so their windows may appear some time
 * after openWindow has returned. The list of names comes from the templates in the content, to
 * which everyOpening adds the table's further names.
 */
#include "playtests/windows/check/Openings.h"

#include <algorithm>
#include <map>

#include "engine/core/Content.h"
#include "engine/core/Template.h"
#include "framework/download/AssetDownloadEvent.h"
#include "framework/gui/GUIWindow.h"
#include "framework/gui/GenericDialog.h"
#include "framework/server/ServerModule.h"
#include "game/accounts/AccountOffer.h"
#include "game/assignments/AssignmentManager.h"
#include "game/flow/events/EventGains.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/OpenLiveEvents.h"
#include "game/flow/events/OpenProfile.h"
#include "game/flow/events/RewardEvents.h"
#include "game/flow/events/ShopEvents.h"
#include "game/flow/events/SocialEvents.h"
#include "game/flow/gameflow/ServerErrorHandler.h"
#include "game/flow/gameflow/StartedMode.h"
#include "game/gui/crates/OpenCrateDialog.h"
#include "game/gui/events/ToWRulesDialog.h"
#include "game/gui/heroes/GearParts.h"
#include "game/gui/home/HowToPlayDialog.h"
#include "game/gui/tasks/TaskRecordGui.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/liveevents/HeroOfTheWeekManager.h"
#include "game/looks/PlayerProfileCache.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/progression/TrophyManager.h"
#include "game/progression/calendars/CalendarsManager.h"
#include "game/progression/frenzy/FrenzyManager.h"
#include "game/requests/DebugRequests.h"
#include "game/requests/PurchaseServices.h"
#include "game/social/FriendsManager.h"
#include "game/social/clans/ClanManager.h"
#include "playtests/windows/check/Before.h"
#include "playtests/windows/check/RunningGame.h"
#include "playtests/windows/check/Samples.h"

using namespace Corvane::Core;

namespace {
QV::Meta::PlayerLegend* hero() { return service<QV::Meta::LegendsManager>().selected; }

// The answer is announced only after playBattle has seen the result arrive, so the end screen has
// something to show.
engine::Task<> endBattle() {
  co_await playBattle();
  publish(QV::Events::BattleEndAnswered{});
}

// Opens the player's own clan; if he has none yet, he founds one.
engine::Task<> openClan() {
  // Makes a list of one gift. It has a type and an amount but no parameter.
  const std::vector<std::string> feature(1, "ClanFeature,1");
  co_await give(feature);
  auto& clans = service<QV::Meta::ClanManager>();
  // The result of the founding isn't looked at: the event below is published either way.
  if (!clans.isInClan()) (void)co_await clans.CreateClan("Night Owls", "0-3", 4);
  publish(QV::Events::OpenClan{});
}

void openVeteran() {
  // The profile goes into the cache before the event asks for it by its id.
  service<QV::Meta::PlayerProfileCache>().UpdatePlayerProfile(veteran());
  publish(QV::Events::OpenProfile{"veteran"});
}

void openInvitations() {
  // Both invitations are there before the dialog opens, one from a very short name and one from a
  // longer one.
  for (const std::string name : {"Ada", "Wilhelmina Wum"})
    service<QV::Meta::FriendsManager>().PartyInviteReceived(invitationBy(name));
  gui().menu()->open("InviteDialog");
}

// Fills the lobby with pairs of players who have long names, though no real players are there.
void gatherPairs() {
  GUIMenu& menu = *gui().menu();
  const auto mode = service<QV::Meta::ModeSlotsManager>().GetGameModeSettings("TeamDeathmatch");
  auto* room = menu.container().find<QV::Networking::RealtimeConnection>();
  // The connection is made only once. A second call finds it in the menu's container and just
  // updates its players.
  if (!room) {
    // Static, so it lives on after this function has returned. It keeps the mode of the call that
    // first came here.
    static QV::StartedMode flow(mode);
    menu.container().bind(flow);
    room = &menu.container().bindNew<QV::Networking::RealtimeConnection>(menu.object());
  }
  // The number of players comes from the mode, so the lobby is filled to its last place. They are
  // set before the event tells that the room was entered.
  room->NotifyPlayersUpdated(pairs(mode->GetPlayersCount()));
  publish(QV::Networking::RealtimeRoomEntered{"pairs"});
}

// Gives the player the slot for events' modes: with it, the windows of events can open.
engine::Task<> reachEvents() {
  // The parts are the type ModeSlot, the amount 1 and the parameter GroupEvents.
  const std::vector<std::string> place(1, "ModeSlot,1,GroupEvents");
  co_await give(place);
  co_await refreshPlayer();
}
// The event is taken by value on purpose: the table starts this task and returns, while the task
// still waits for the server. A reference to the caller's temporary would be dead by the time of
// the publish.
template <class Event> engine::Task<> openEvent(Event event) {
  co_await reachEvents();
  publish(event);
}
engine::Task<> openRules() {
  co_await reachEvents();
  // This dialog is filled directly instead of by an event, but it needs the slot just as the
  // others do.
  gui().menu()->Get<QV::Gui::ToWRulesDialog>()->ShowFor(service<QV::Meta::HeroOfTheWeekManager>());
}
engine::Task<> showGains() {
  co_await reachEvents();
  // No battle is played for this: the result is made up, with gains in three events at once, so
  // that the popup has a row of each kind to show.
  QV::Server::BattleEndServerResult battle;
  battle.scavengeBattleData = {.collected = 5, .gained = 5};
  battle.hotwBattleData = {.gainedPoints = 12, .gained = 3};
  battle.towData = QV::Server::TowBattleData{.gainedPoints = 8};
  publish(QV::Events::EventGainsSeen{battle});
}

// The strings are copied into the task, as it goes on after its caller may have returned. Whether
// the offer has started isn't checked; the refresh shows what the server made of it.
engine::Task<> startOffer(std::string pack, std::string variant) {
  const std::vector<QV::Server::RewardDataRaw> ITS_OWN;
  auto offer = std::make_shared<QV::Server::DebugStartSpecialOfferAction>(pack, variant, ITS_OWN);
  co_await project().get<ServerModule>().LoadRequest(offer);
  co_await refreshPlayer();
}

// The first offer unlocks the shop, and calendars with it: so an offer is started before the calendar opens.
engine::Task<> openCalendar() {
  co_await startOffer("StarterPack", "");
  publish(QV::Events::OpenCalendar{"welcome"});
}

// The entries are plain function pointers, so their lambdas can't capture anything and must get
// all they need from the running services. Those that start a task drop it with (void): whoever
// opens such a window has to wait until it appears.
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
       // The share and the text must fit each other: 120 of 200 trophies are 0.6 of the way.
       publish(QV::Events::OpenCrateContent{"crate-steel", "Collect trophies to get this crate",
                                            QV::Events::CrateWay{0.6f, "120 / 200", "4", "2 left"}});
     }},
    {"CalendarDialog", [] { (void)openCalendar(); }},
    {"FrenzyDialog", [] { (void)openEvent(QV::Events::OpenFrenzy{QV::Meta::FrenzyDataRaw::FTUE_KEY}); }},
    {"CratePurchaseDialog",
     [] {
       // One crate costs 400 and ten cost 3600, which is 400 less than ten single ones. The empty
       // function takes the outcome of the purchase and ignores it.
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
       // 3 << 20 is 3 * 1048576 = 3145728. The state is set before the event goes out, so that the
       // dialog finds a download that still waits for the player's consent.
       download->size = 3 << 20;
       download->state = DownloadState::Asking;
       publish(AssetDownloadEvent{download});
     }},
    {"EventGainsPopup", [] { (void)showGains(); }},
    {"HotWDialog", [] { (void)openEvent(QV::Events::OpenHeroOfTheWeek{}); }},
    {"HotWShopDialog", [] { (void)openEvent(QV::Events::OpenHeroOfTheWeekShop{}); }},
    {"HowToPlayDialog",
     [] {
       const auto mode = service<QV::Meta::ModeSlotsManager>().GetSelectedGameMode();
       gui().menu()->Get<QV::Gui::HowToPlayDialog>()->ShowDialog(mode);
     }},
    {"OfferDialog", [] { (void)openOffer("StarterPack"); }},
    {"NotEnoughDialog",
     [] {
       publish(QV::Events::NotEnoughCurrency{QV::Server::Currency::Gold, 250, ""});
     }},
    {"ScavengerDialog", [] { (void)openEvent(QV::Events::OpenScavengerHunt{}); }},
    {"SkipTaskDialog",
     [] {
       const auto& tasks = service<QV::Meta::AssignmentManager>();
       // Takes the first daily task, so the player's data must be loaded; at() throws if there are
       // no daily tasks.
       publish(QV::Gui::OpenSkipTask{tasks.dailyAssignments.assignments.at(0)});
     }},
    {"ToWProgressDialog", [] { (void)openEvent(QV::Events::OpenTugOfWar{}); }},
    {"ToWRulesDialog", [] { (void)openRules(); }},
    {"UpdateDialog", [] { publish(QV::Events::UpdateDialogNeeded{.isMaintenance = true}); }},
    {"UpgradeNodeDialog",
     [] {
       // Uses the hero who is selected at the time of the call, as hero() reads him anew each
       // time.
       publish(QV::Events::OpenNode{hero(), {}});
     }},
    {"GearEquipDialog",
     [] {
       publish(QV::Gui::OpenGear{hero(), {"Crown", 3}});
     }},
    {"GearMergeDialog",
     [] {
       // A merge takes three equal parts, here three of the same name and level.
       publish(QV::Gui::GearMerged{hero(), {{{"Monocle", 2}, {"Monocle", 2}, {"Monocle", 2}}}});
     }},
};
}  // namespace

void openWindow(const std::string& name) {
  auto event = OPENED_BY_EVENTS.find(name);
  // The table comes first, even for a window that the menu could open by itself, because there it
  // would open empty.
  event == OPENED_BY_EVENTS.end() ? gui().menu()->open(name) : event->second();
}

engine::Task<> openOffer(std::string pack) {
  // Without a comma, find returns npos, which is cut down to the length here. Otherwise substr
  // would throw; so it gives an empty variant, and the name stays whole.
  const size_t comma = std::min(pack.find(','), pack.size());
  // For "HeroBundle,Zoe" the comma is at 10: substr gives ",Zoe" and erase leaves "Zoe". The pack
  // is then cut to "HeroBundle", and the event below gets "HeroBundleZoe".
  const std::string variant = pack.substr(comma).erase(0, 1);
  pack.resize(comma);
  co_await startOffer(pack, variant);
  publish(QV::Events::OpenOffer{pack + variant});
}

std::vector<std::string> windowNames() {
  std::vector<std::string> names;
  for (const std::string& file : engine::Content::all("", ".template")) {
    // Leaves "FrenzyDialog.template" of a longer path, and the next line cuts off the ending. A
    // file without a folder works, too, as npos + 1 is 0.
    std::string name = file.substr(file.rfind('/') + 1);
    name.resize(name.rfind('.'));
    const bool isInMatch = file.find("/hud/") != file.npos;  // such windows need a match around them
    // Only names with a capital letter are taken for windows. The cast is needed because isupper
    // is undefined for negative characters.
    if (isInMatch || !std::isupper((unsigned char)name[0]) || PARTS_OF_OTHERS.contains(name)) continue;
    // The prototype is enough to learn the type, so no window is opened here. A template without a
    // GUIWindow gives null and is left out below.
    const auto* window = engine::Template::prototype(name)->get<GUIWindow>();
    if (window && !dynamic_cast<const GUIWidget*>(window)) names.push_back(name);  // screens bring their widgets
  }
  return names;
}

std::vector<std::string> everyOpening() {
  std::vector<std::string> all = windowNames();
  // Adds only names that the templates didn't give, such as "Veteran", which is a second way to
  // open a profile. A window that is in both lists stays there once.
  for (const auto& [name, open] : OPENED_BY_EVENTS)
    if (std::ranges::find(all, name) == all.end()) all.push_back(name);
  // These need no search for duplicates: windowNames skips them, and the table has no line for
  // them. A new line there for one of them would list it twice.
  all.insert(all.end(), PARTS_OF_OTHERS.begin(), PARTS_OF_OTHERS.end());
  return all;
}
