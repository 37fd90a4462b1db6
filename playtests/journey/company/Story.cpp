/*
 * Drives two players through a shared story of battles, friendship, a party and a clan, by
 * pressing what is on the screen and waiting for what must appear there. story() lists the
 * chapters; a chapter's function gets its player and returns false at the first step that fails.
 * The two games meet only in what they show: one player writes, invites or promotes, and the other
 * waits to see it. Many functions start from the screen, party or clan that an earlier chapter has
 * left, so the order of the list matters.
 */
#include "playtests/journey/company/Story.h"

#include <thread>

#include "engine/core/Log.h"
#include "engine/interface/Label.h"
#include "engine/interface/TextField.h"
#include "framework/modules/Project.h"
#include "framework/server/ServerModule.h"
#include "framework/texts/LocalizationModule.h"
#include "game/flow/gameflow/GameFlowManager.h"
#include "game/flow/player/PlayerManager.h"
#include "game/gui/widgets/ClanParts.h"
#include "game/heroes/LegendsManager.h"
#include "game/requests/DebugRequests.h"
#include "game/social/FriendsManager.h"
#include "game/social/chat/ConnectionManager.h"
#include "game/social/clans/ClanManager.h"
#include "playtests/journey/steps/Month.h"
#include "playtests/journey/steps/SocialSteps.h"
#include "playtests/journey/steps/Traveller.h"

using namespace engine;
using QV::Gui::Clan::ClansGui, QV::Meta::ClanManager;

namespace {
// The players write these names into their profiles and the clan's form, and later look for the
// same words on each other's screens. BEN also tells the two apart in chapters for both.
constexpr const char *ANN = "Ann", *BEN = "Ben", *CLAN = "Night Owls";
constexpr double PATIENCE = 30;  // seconds until one player sees what the other has done

ClanManager& clans() { return Traveller::services().get<ClanManager>(); }
const std::string& ownName() { return Traveller::services().get<QV::Meta::PlayerManager>().data.playerName(); }

// ---- What all chapters need

const Corvane::Core::LocalizationModule& language() {
  return Corvane::Core::Project::current().container().get<Corvane::Core::LocalizationModule>();
}

// Finds the first active label below the window that contains the words, as a part of its text or
// the whole. Null means that either the window or the words aren't there.
Label* findWords(const Traveller& player, std::string_view window, std::string_view words) {
  const Object* place = player.find(window);
  if (!place) return nullptr;
  for (Label* label : place->all<Label>(Search::ActiveOnly))
    if (label->text().find(words) != std::string::npos) return label;
  return nullptr;
}
// Looks again after every 0.3 seconds until the time is up. The time is the player's played time,
// not that of the wall clock. With 0 seconds it wouldn't look even once.
bool reads(Traveller& player, std::string_view window, std::string_view words, double seconds = PATIENCE) {
  for (const double end = player.played() + seconds; player.played() < end; player.run.wait(0.3))
    if (findWords(player, window, words)) return true;
  return false;
}
bool pressWords(Traveller& player, std::string_view window, std::string_view words) {
  if (!reads(player, window, words)) return false;
  player.run.wait(0.3);
  // The label is searched again after the wait, so the tap goes to where the words are now and not
  // to a label found earlier.
  player.tapOn(findWords(player, window, words)->object());
  player.run.wait(0.5);
  return true;
}
// Presses this button in the row that has these words.
bool pressBeside(Traveller& player, std::string_view window, std::string_view words, std::string_view button) {
  if (!reads(player, window, words)) return false;
  player.run.wait(0.3);
  // Climbs from the words to the nearest parent that has the button somewhere below it. That is
  // the row itself, as long as the row has such a button; a search from the window down could hit
  // another row. Past the topmost object, place is null and nothing is pressed.
  const Object* place = &findWords(player, window, words)->object();
  while (place && !place->find(button, Search::ActiveOnly)) place = place->parent();
  if (!place) return false;
  player.tapOn(*place->find(button, Search::ActiveOnly));
  player.run.wait(0.5);
  return true;
}
bool write(Traveller& player, std::string_view field, std::string_view text) {
  if (!player.press(field)) return false;
  // The press has put the cursor into the field. The number of characters is read once, and each
  // gets one key; an empty field needs none.
  for (int left = player.find(field)->get<TextField>()->characterCount(); left > 0; left--) player.run.key(Key::Erase);
  player.run.type(text);
  player.run.wait(0.3);
  return true;
}
// Writes into the chat that is open: a touch on its bar brings the keyboard.
bool say(Traveller& player, const std::string& chat, std::string_view text) {
  // The chat must be online before anything is typed, which may take a while after a start or a
  // break.
  if (!player.run.gone(chat + "/OfflineIndicator", PATIENCE) || !player.press(chat + "/Bar")) return false;
  player.run.wait(0.3);
  player.run.type(text);
  player.run.key(Key::Enter);
  return reads(player, chat, text);
}

// ---- Who they are

Task<> openWhatTheyNeed(Container& services) {
  using QV::Server::DebugAddRewardServerAction, QV::Server::RewardType;
  // A clan, a slot for modes and gold: later chapters can then go on without the battles that
  // would normally open these.
  const std::tuple<RewardType, int, const char*> GIFTS[] = {
      {RewardType::ClanFeature, 1, ""}, {RewardType::ModeSlot, 1, "Group1"}, {RewardType::Currency, 500, "Gold"}};
  for (const auto& [type, amount, parameter] : GIFTS) {
    auto gift = std::make_shared<DebugAddRewardServerAction>(type, amount, parameter);
    co_await services.get<Corvane::Core::ServerModule>().LoadRequest(gift);
  }
  // The gifts are awaited one by one, and the refresh comes last, so that the player's data
  // include all three.
  co_await services.get<QV::Meta::PlayerManager>().RefreshPlayerDayaAsync();
}

// The screen shows three of four heroes, in another order each time. So that Ann and Ben take different ones, one of
// them takes the first by the game's own order, the other the last.
bool pickHero(Traveller& player) {
  if (!player.until(Traveller::HERO, PATIENCE)) return false;
  auto heroes = Traveller::services().get<QV::Meta::LegendsManager>().GetFirstChooseLegends();
  // An odd seed turns the order round, so the two players need seeds of different parity. With
  // heroes A, B, C, D and one of them hidden, an even seed takes A, or B if A is hidden; an odd
  // one takes D, or C if D is hidden. The two choices can't meet.
  if (player.wishes.seed % 2) std::ranges::reverse(heroes);
  for (const auto* hero : heroes)
    for (const char* place : {"Left", "Middle", "Right"}) {
      // The place says nothing about the hero, so the name on the card decides which Pick button
      // is pressed.
      const std::string choice = std::string("PickHeroScreen/Page/Choice/") + place;
      if (findWords(player, choice + "/Card/Name", hero->name())) return player.press(choice + "/Pick");
    }
  return false;
}

// Plays two battles; then gifts open what the player would have to earn.
bool begin(Traveller& player) {
  if (!pickHero(player) || !player.until("MainScreen", PATIENCE)) return false;
  for (int i = 0; i < 2; i++)
    if (!player.battle(false)) return false;
  // The task runs on while the loop below lets the game go forward; a wait that blocked the thread
  // would keep the answers from arriving. The way home starts only when the gifts are there.
  auto opened = openWhatTheyNeed(Traveller::services());
  while (!opened.isDone()) player.run.wait(0.1);
  return player.goHome();
}

// Gives the player a name and a flag; the flag is an index into the grid's children, so the grid
// must have more than that. The chapter ends well only when the new name shows on the main
// screen's player widget.
bool choose(Traveller& player, std::string_view name, size_t flag) {
  if (!player.press("PlayerInfoWidget/Icon") || !player.press("PlayerProfileDialog/Own/Edit") ||
      !write(player, "EditProfileDialog/InputField", name) ||
      !player.press("EditProfileDialog/ChangeButton/Continue") || !player.press("EditProfileDialog/TabButtons/Flags"))
    return false;
  player.run.wait(0.5);
  player.tapOn(*player.find("EditProfileDialog/Flags/Grid")->children()[flag]);
  player.run.wait(0.5);
  player.picture("profile's editor");
  return player.goHome() && reads(player, "PlayerInfoWidget", name);
}

// ---- Friends

bool sayHello(Traveller& player) {
  // askForFriendship looks for exactly these words in Ann's chat, so the two texts must stay the
  // same.
  return player.press("ChatWidget/Chat") && player.press("ChatDialog/GlobalChat") &&
         say(player, "ChatDialog", "Who plays with me?");
}
// Ann finds Ben by his words: a tap on them opens the writer's profile. His name is checked there
// before she asks, and the Sent mark shows that the request has gone out.
bool askForFriendship(Traveller& player) {
  if (!player.press("ChatWidget/Chat") || !pressWords(player, "ChatDialog", "Who plays with me?") ||
      !reads(player, "PlayerProfileDialog", BEN))
    return false;
  player.picture("his profile");
  return player.press("PlayerProfileDialog/Friend/Add") && player.until("PlayerProfileDialog/Friend/Sent", PATIENCE);
}
bool acceptFriendship(Traveller& player) {
  if (!player.goHome() || !openSocial(player, "Friends") || !player.press("SocialScreen/Friends/Requests") ||
      !reads(player, "FriendRequestsDialog", ANN))
    return false;
  player.picture("her request");
  // The dialog must be closed first, then Ann's name has to appear among the friends.
  return player.press("FriendRequestsDialog/Row/Accept") && player.press("FriendRequestsDialog/Close") &&
         reads(player, "SocialScreen/Tabs", ANN);
}

// ---- A party

bool invite(Traveller& player) {
  // The Invite button is found by its path and not by a name, so Ben's name must be in the list
  // before it is pressed.
  return player.goHome() && openSocial(player, "Friends") && reads(player, "SocialScreen/Tabs", BEN) &&
         player.press("SocialScreen/Friends/Friend/Invite", PATIENCE) &&
         player.until("SocialScreen/Friends/Friend/Sent", PATIENCE);
}
// Serves both ways into a party, the invitation and the code from the chat. The dialog has to
// appear and then go away without a touch, and so must the chat. Ann's name in the party is the
// proof.
static bool joinsByItself(Traveller& player) {  // the code is filled in already
  return player.until("JoinEnterCodeDialog", PATIENCE) && player.run.gone("JoinEnterCodeDialog", PATIENCE) &&
         player.run.gone("ChatDialog", PATIENCE) && player.goHome() && reads(player, "MainScreen/Party", ANN);
}
// Ann's invitation shows for some seconds only, so Ben looks out for it before she has sent it.
bool joinParty(Traveller& player) {
  constexpr double UNTIL_SHE_ASKS = 120;  // seconds; her game may be the slower one
  if (!player.until("SocialPopup/Plate/Join", UNTIL_SHE_ASKS)) return false;
  player.picture("her invitation", 0);
  return player.press("SocialPopup/Plate/Join") && joinsByItself(player);
}
// Runs at the same time as answerParty in Ann's game. Ben writes first and then waits for her
// answer, while she waits for the popup that his words bring up; if both waited first, neither
// would go on.
bool writeToParty(Traveller& player) {
  return player.press("ChatWidget/Chat") && player.press("ChatDialog/PartyChat") &&
         say(player, "ChatDialog", "Shall we?") && reads(player, "ChatDialog", "Let's go!") && player.goHome();
}
bool answerParty(Traveller& player) {
  if (!player.until("PartyMessagePopup/Plate", PATIENCE)) return false;
  player.picture("his words", 0.3);
  return player.press("PartyMessagePopup/Plate") && reads(player, "ChatDialog", "Shall we?") &&
         say(player, "ChatDialog", "Let's go!") && player.goHome();
}
// Leaves the player waiting under the overlay, which takeCall and fightTogether build on. The chat
// is opened and closed in between, and the overlay must still be there afterwards.
bool getReady(Traveller& player) {
  if (!player.press("MainScreen/Play") || !player.until("ReadyOverlay", PATIENCE)) return false;
  player.picture("while he waits", 0.5);
  return player.press("ReadyOverlay/Chat") && player.press("ChatDialog/Close") && player.until("ReadyOverlay");
}
// During the call, the game on Ben's phone stands still and sends nothing.
bool takeCall(Traveller& player) {
  constexpr int CALL = 12;  // seconds, also of real time: the relay must notice that the phone is silent
  Engine& engine = Engine::current();
  engine.pauseApp(true);
  // The app is paused, and the thread really sleeps, so for these seconds nothing is sent. The
  // step then gives the engine the same 12 seconds before the app resumes.
  std::this_thread::sleep_for(std::chrono::seconds(CALL));
  engine.step(CALL);
  engine.pauseApp(false);
  player.run.wait(2);
  // Ben must still be ready and still see Ann in the party: the call may cost him neither.
  return player.run.until("ReadyOverlay", 0) && findWords(player, "MainScreen/Party", ANN);
}
// A player under the overlay is ready already and doesn't press Play again: he only plays on until
// he is home. The other one starts the battle in the usual way, so the same function fits both
// games.
bool fightTogether(Traveller& player) {
  if (!player.run.until("ReadyOverlay", 0)) return player.battle();
  return player.playUntil([&] { return player.isHome(); });
}
// Ben's phone stands still until the others fight on without him, and he returns to the menu.
bool loseMatch(Traveller& player) {
  constexpr auto TOO_LONG = std::chrono::seconds(10);
  if (!player.until("Hud", PATIENCE)) return false;
  player.run.wait(10);
  // Nothing steps the game while the thread sleeps, so it goes silent in the middle of the match.
  // Unlike in takeCall, the app isn't told of a pause.
  std::this_thread::sleep_for(TOO_LONG);
  if (!player.run.until("GenericDialog", PATIENCE)) return false;
  player.run.wait(1);  // the dialog ignores keys until it has opened
  player.picture("he may return", 0);
  // Back turns down the offer to return to the match, and the dialog must close within 3 seconds.
  player.run.key(Key::Back);
  return player.run.gone("GenericDialog", 3);
}
// Waits until both players see each other as present in their party.
bool meetAtHome(Traveller& player) {
  // Ten minutes, since the mate may still have to finish the match that this player has left.
  constexpr double BATTLE = 600;
  const auto isWhole = [&] {
    // Away from home there is no look at the mate at all, and an empty place in the party counts
    // as not yet whole.
    const auto* mate = player.isHome() ? Traveller::services().get<QV::GameFlowManager>().GetTeamMate(0) : nullptr;
    return mate && mate->isOnline;
  };
  for (const double end = player.played() + BATTLE; player.played() < end; player.run.wait(0.5))
    if (isWhole()) return true;
  return false;
}
bool leaveParty(Traveller& player) {
  constexpr int TAPS = 3;  // a notification that slides in may catch a tap
  for (int taps = 0; taps < TAPS; taps++)
    if (player.goHome() && player.press("MainScreen/Party/Leave") && player.run.gone("MainScreen/Party", 3))
      return true;
  // If the last taps did work but the party's panel is slow to go, this longer wait still counts
  // it as left.
  return player.run.gone("MainScreen/Party", PATIENCE);
}

// Her own line in the chat shows that the code has been posted; joinByCode then presses the join
// mark on that line in Ben's game.
bool shareCode(Traveller& player) {
  return player.goHome() && player.press("MainScreen/Invite") && player.press("InviteDialog/ShareInChat", PATIENCE) &&
         player.until("ChatDialog/Table/OwnLine", PATIENCE);
}
bool joinByCode(Traveller& player) {
  if (!player.goHome() || !player.press("ChatWidget/Chat") || !player.press("ChatDialog/GlobalChat")) return false;
  player.run.wait(1);
  player.picture("her code");
  return player.press("ChatDialog/Table/Line/PartyJoinIndicator", PATIENCE) && joinsByItself(player);
}
bool sendAway(Traveller& player) {
  return player.goHome() && player.press("MainScreen/Party/Member/KickButton", PATIENCE) &&
         player.run.gone("MainScreen/Party", PATIENCE);
}
// Ben does nothing before this: the dialog has to come up by itself once Ann has sent him away.
// Afterwards the party must be gone from his main screen too.
bool isSentAway(Traveller& player) {
  if (!player.run.until("GenericDialog", PATIENCE)) return false;
  player.picture("what he reads", 0.5);
  return player.goHome() && player.run.gone("MainScreen/Party", PATIENCE);
}

// ---- A clan

bool found(Traveller& player) {
  return player.goHome() && openSocial(player, "Clan") && player.press("SocialScreen/FindClan/Create") &&
         write(player, "ClanCreateDialog/InputField", CLAN) && player.press("ClanCreateDialog/Create") &&
         player.until("SocialScreen/MyClan", PATIENCE) && reads(player, "SocialScreen/MyClan", CLAN);
}
// Ends with a tap on the clan's name in the results, which opens its details. findAndJoin and
// askToJoin go on from there with the Join button.
bool findClan(Traveller& player, std::string_view clan) {
  if (!player.goHome() || !openSocial(player, "Clan") || !write(player, "SocialScreen/FindClan/Name", clan) ||
      !player.press("SocialScreen/FindClan/Search"))
    return false;
  player.run.wait(1);
  player.picture("clans found");
  return pressWords(player, "SocialScreen/FindClan/Clans", clan);
}
// For a clan that lets anybody in: the player is a member at once, and his social screen changes
// to the clan's own page. A closed clan goes through askToJoin instead.
bool findAndJoin(Traveller& player, std::string_view clan) {
  return findClan(player, clan) && player.press("ClanDetailsDialog/Join") && player.press("ClanGenericDialog/Close") &&
         player.press("ClanDetailsDialog/Close") && player.until("SocialScreen/MyClan", PATIENCE);
}
bool greetClan(Traveller& player) { return say(player, "SocialScreen/MyClan/Talk", "Hello, owls!"); }
// Waits for Ben's greeting before it answers, so this also checks that the clan's chat carries
// words from one game to the other.
bool answerClan(Traveller& player) {
  return reads(player, "SocialScreen/MyClan/Talk", "Hello, owls!") &&
         say(player, "SocialScreen/MyClan/Talk", "Welcome!");
}
bool fightWar(Traveller& player) {
  constexpr int BATTLES = 3;  // fewer earn no share of the war's reward
  for (int i = 0; i < BATTLES; i++)
    if (!player.goHome() || !player.battle(false)) return false;
  return openSocial(player, "Clan") && player.press("SocialScreen/MyClan/War") &&
         reads(player, "ClanWarsDialog/Rows", CLAN);
}
bool takeWarReward(Traveller& player) {
  // The letter is found by its title in the language that the game runs in, so the test doesn't
  // depend on English texts.
  if (!player.goHome() || !player.press("InboxWidget/Letters") ||
      !pressWords(player, "InboxDialog", language().Localize("ID_ClanWarEnded")))
    return false;
  player.picture("war's letter");
  return player.press("InboxDialog/Content/Claim") && player.run.until("RewardDialog", PATIENCE) && player.goHome();
}
bool buyInClanShop(Traveller& player) {
  // The amount is taken before the purchase, as the last check needs it: with 50 before, 50
  // afterwards is a failure, and only less than 50 shows that the clan's shop was paid.
  const int before = clans().diamonds();
  if (!openSocial(player, "Clan") || !player.press("SocialScreen/MyClan/Shop") ||
      !player.until("ClanShopDialog/Deals/Deal/Price", PATIENCE))
    return false;
  player.picture("clan's shop");
  return player.buy(*player.find("ClanShopDialog/Deals/Deal/Price")) && player.goHome() && clans().diamonds() < before;
}
// Returns the name in the first row that isn't the player's own, or null if he is alone in the
// clan. Rows without an active name are passed over. The list must be open, as it is after
// openMembers.
const Object* otherMember(const Traveller& player) {
  for (const auto& row : player.find("ClanDetailsDialog/Rows")->children()) {
    const Object* name = row->find("Name", Search::ActiveOnly);
    if (name && name->get<Label>()->text() != ownName()) return name;
  }
  return nullptr;
}
// Callers read the rows or tap on them directly, so this returns only when the first row is there
// and a further second has passed.
bool openMembers(Traveller& player) {
  if (!player.goHome() || !openSocial(player, "Clan") || !player.press("SocialScreen/MyClan/People") ||
      !player.until("ClanDetailsDialog/Rows/Member", PATIENCE))
    return false;
  player.run.wait(1);
  return true;
}
bool promote(Traveller& player) {
  return openMembers(player) && pressWords(player, "ClanDetailsDialog/Rows", BEN) &&
         player.press("PlayerProfileDialog/Office/Promote") && player.press("ClanGenericDialog/Confirm") &&
         reads(player, "PlayerProfileDialog/Clan", ClansGui::GetRankName(ClanManager::RANK_OFFICER, language(), true));
}

// ---- Days like any other, with what each of them does again and again

bool liveADay(Traveller& player) {
  // The month is made at the first call and keeps its state for later ones, so it stays bound to
  // the player of that call.
  static Month month(player);  // each player has a process of his own
  const bool isWell = month.live();
  // Complaints are logged even if the day went well, and then cleared, so that the next day
  // doesn't log them again.
  for (const std::string& complaint : month.complaints) logError(complaint);
  month.complaints.clear();
  return isWell;
}

// ---- A clan that decides who may join

bool closeClan(Traveller& player) {
  // askToJoin needs the result of this: as long as new members are let in automatically, Ben would
  // join without a request.
  if (!openMembers(player) || !player.press("ClanDetailsDialog/TabButtons/Manage") ||
      !player.press("ClanDetailsDialog/ManageTab/AutoJoin", PATIENCE))
    return false;
  player.picture("its management");
  return player.goHome();
}
bool askToJoin(Traveller& player) {
  if (!findClan(player, CLAN) || !player.press("ClanDetailsDialog/Join") ||
      !player.until("ClanDetailsDialog/Closed", PATIENCE))
    return false;
  player.picture("his request");
  // He stays on the clan's page. isIn and isOut press nothing themselves and only watch how this
  // page changes when Ann decides.
  return player.goHome() && openSocial(player, "Clan");
}
bool letIn(Traveller& player) {
  if (!openMembers(player) || !player.press("ClanDetailsDialog/TabButtons/Requests") ||
      !reads(player, "ClanDetailsDialog/RequestsTab", BEN))
    return false;
  player.picture("who wants to join");
  // Other players may have asked as well, so the Accept button must be the one in Ben's row.
  return pressBeside(player, "ClanDetailsDialog/RequestsTab", BEN, "Accept") && player.goHome();
}
bool isIn(Traveller& player) { return player.run.until("SocialScreen/MyClan", PATIENCE); }
bool removeHim(Traveller& player) {
  // Promotion and removal start alike, from Ben's name in the list to his profile. Here the office
  // buttons must disappear, since they are only for members of the clan.
  return openMembers(player) && pressWords(player, "ClanDetailsDialog/Rows", BEN) &&
         player.press("PlayerProfileDialog/Office/Remove") && player.press("ClanGenericDialog/Confirm") &&
         player.run.gone("PlayerProfileDialog/Office", PATIENCE);
}
bool isOut(Traveller& player) { return player.run.until("SocialScreen/FindClan", PATIENCE); }

// ---- They part

// The player who leaves is an officer or the clan's leader: his game must show him the tab with join requests.
bool leaveClan(Traveller& player) {
  return openMembers(player) && player.until("ClanDetailsDialog/TabButtons/Requests", PATIENCE) &&
         player.press("ClanDetailsDialog/Leave") && player.press("ClanGenericDialog/Confirm") &&
         player.until("SocialScreen/FindClan", PATIENCE);
}
// The leader leaves last: before that, he removes the neighbours who have joined.
bool dissolveClan(Traveller& player) {
  constexpr int MOST_GUESTS = 12;  // more than enough: at most 8 neighbours (simulated players) join a clan
  // Each round opens the list anew and removes one member; the first round that finds nobody else
  // leaves the clan. With 2 guests, rounds 0 and 1 remove them and round 2 leaves. One round is
  // needed for leaving, so 12 rounds are enough for 11 guests.
  for (int i = 0; i < MOST_GUESTS; i++) {
    if (!openMembers(player)) return false;
    const Object* other = otherMember(player);
    if (!other) return leaveClan(player);
    player.tapOn(*other);
    if (!player.press("PlayerProfileDialog/Office/Remove") || !player.press("ClanGenericDialog/Confirm")) return false;
    player.run.wait(2);
  }
  return false;
}
bool endFriendship(Traveller& player) {
  return player.goHome() && openSocial(player, "Friends") && pressWords(player, "SocialScreen/Tabs", BEN) &&
         player.press("PlayerProfileDialog/Friend/Remove") && player.press("GenericDialog/Window/Confirm") &&
         player.until("PlayerProfileDialog/Friend/Add", PATIENCE) && player.goHome();
}
bool isFriendless(Traveller& player) {
  return player.goHome() && openSocial(player, "Friends") && player.until("SocialScreen/Friends/NoFriends", PATIENCE);
}

// A player without friends joins a clan of simulated players. Within two minutes, one of them must answer him in the
// chat, and one must become his friend.
bool findNeighbours(Traveller& player) {
  constexpr double TWO_MINUTES = 120;
  // The clock starts before he joins, so the search for the clan and his own greeting are part of
  // the two minutes.
  const double end = player.played() + TWO_MINUTES;
  if (!findAndJoin(player, "Warm Welcome") || !openMembers(player)) return false;
  player.tapOn(*otherMember(player));
  if (!player.press("PlayerProfileDialog/Friend/Add", PATIENCE) || !player.goHome() || !openSocial(player, "Clan") ||
      !say(player, "SocialScreen/MyClan/Talk", "Hello!"))
    return false;
  const auto isAnswered = [] {
    const auto lines = Traveller::services().get<QV::ConnectionManager>().clanChannel->GetAllMessages();
    // His own line is the last one until somebody else writes, so any other text at the end of the
    // channel counts as an answer.
    return lines.back().value("text") != "Hello!";
  };
  while (!isAnswered() && player.played() < end) player.run.wait(0.3);
  player.picture("their answer");
  return isAnswered() && openSocial(player, "Friends") &&
         player.until("SocialScreen/Tabs/Friends/Friend", end - player.played());
}
}  // namespace

// The list is built at the first call and lives until the program ends, so the reference stays
// valid. A chapter for both runs in each game, and the lambdas choose the part by the player's
// name. That works only after the chapters in which the names are chosen.
const std::vector<Chapter>& story() {
  using enum Chapter::Who;
  constexpr int DAY = 86400;
  static const std::vector<Chapter> CHAPTERS{
      {Both, "two battles alone", begin, true},
      {Ann, "she chooses a name", [](Traveller& player) { return choose(player, ANN, 5); }},
      {Ben, "he chooses a name", [](Traveller& player) { return choose(player, BEN, 9); }},
      {Ben, "he writes to everybody", sayHello},
      {Ann, "she asks for his friendship", askForFriendship},
      {Ben, "he accepts", acceptFriendship},
      {Both, "she invites him into her party",
       [](Traveller& player) { return ownName() == BEN ? joinParty(player) : invite(player); }},
      {Both, "they write to their party",
       [](Traveller& player) { return ownName() == BEN ? writeToParty(player) : answerParty(player); }},
      {Ben, "he is ready", getReady},
      {Ben, "he takes a call", takeCall},
      {Both, "a match together", fightTogether},
      {Ben, "he is ready again", getReady},
      {Both, "he loses a match, and they meet at home",
       [](Traveller& player) {
         // Each of them first ends the match in his own way, and only then do both wait until they
         // see each other online.
         return (ownName() == BEN ? loseMatch(player) : fightTogether(player)) && meetAtHome(player);
       }},
      {Ben, "he leaves the party", leaveParty},
      {Ann, "she shares her code", shareCode},
      {Ben, "he joins by it", joinByCode},
      {Ann, "she sends him away", sendAway},
      {Ben, "he reads that", isSentAway},
      {Ann, "she founds a clan", found},
      {Ben, "he finds it and joins", [](Traveller& player) { return findAndJoin(player, CLAN); }},
      {Ben, "he greets the clan", greetClan},
      {Ann, "she greets him", answerClan},
      {Both, "a clan war", fightWar, true},
      {Both, "the war's reward", takeWarReward, false, DAY},
      {Ben, "he buys in the clan's shop", buyInClanShop},
      {Ann, "she makes him an officer", promote},
      {Both, "a day in the clan", liveADay, true, DAY, true},
      {Ben, "he leaves the clan", leaveClan},
      {Ann, "she closes it", closeClan},
      {Ben, "he asks to join", askToJoin},
      {Ann, "she lets him in", letIn},
      {Ben, "he is in", isIn},
      {Ann, "she removes him", removeHim},
      {Ben, "he is out", isOut},
      {Ann, "she dissolves it", dissolveClan},
      {Ann, "she ends the friendship", endFriendship},
      {Ben, "he has no friend any more", isFriendless},
      {Ben, "he finds new ones", findNeighbours},
  };
  return CHAPTERS;
}
