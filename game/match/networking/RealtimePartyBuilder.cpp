#include "game/match/networking/RealtimePartyBuilder.h"

#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/basics/Unicode.h"
#include "game/flow/events/PartyEvents.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/looks/PlayerCustomizationInventory.h"
#include "game/match/networking/MatchSeats.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/requests/ChatChannels.h"

namespace QV::Networking {
using namespace Corvane::Core;
using namespace Events;
using Meta::DatabasePlayerInfo;

static constexpr const char *REGION = "us", *LOBBY = "teamCreateLobby", *NO_REGION = "none";
static constexpr int NO_SEAT = -1;
static constexpr int KEEPS_SEATS = 60000;  // milliseconds after the relay has found a player's connection broken
// Seconds that a device can sleep before its player's seat is given away: the relay ends the connection after 60, and
// keeps the seat for KEEPS_SEATS.
static constexpr double LONGEST_SLEEP = 120;

// The region in which a party's battle begins, as its room says; empty: it hasn't been started.
static std::string startedIn(const Properties& room) {
  const std::string region = valueOf<std::string>(room, PartyKey::GAME_START).value_or("");
  return region == NO_REGION ? "" : region;
}

RealtimePartyBuilder::RealtimePartyBuilder(RealtimeConnection& owner, RealtimeClient& client, Party& party, Start start)
    : OnlineObserver(owner, client),
      m_Party(party),
      m_IsLeader(start.rejoins.empty() ? party.isOwn() : start.rejoins == owner.playerId()),
      m_Start(std::move(start)) {
  owner.terms().clearEffects();
  if (isRejoining()) m_LeaderId = m_IsLeader ? "" : m_Start.rejoins;
  else if (m_IsLeader)
    for (const DatabasePlayerInfo& card : m_Party.mates) m_Guests.push_back(card.playerId);
  else if (const DatabasePlayerInfo* leader = m_Party.leader()) m_LeaderId = leader->playerId;
  else {
    engine::logError("#TEAM# no team leader when join/accept invitation");
    m_LeaderId = "nobody";
  }
  on(m_Client.connectedToMaster, [this] {
    if (!m_WasKicked) return isRejoining() ? m_Client.joinRoom(m_Start.rejoins) : m_Client.joinLobby(LOBBY, false);
    if (!m_HasError) m_Owner.Publish(TeamKickedEvent{.hadNoPlace = int(m_Party.mates.size()) >= partySize()});
    Leave();
  });
  on(m_Client.joinedLobby, [this] { OnJoinedLobby(); });
  on(m_Client.roomListUpdated, [this](auto& rooms) { OnReceivedRoomListUpdate(rooms); });
  on(m_Client.createRoomFailed, [this](auto&) { giveUp(false, true); });
  on(m_Client.joinRoomFailed, [this](auto& why) { giveUp(false, false, why == relay::Failed::ROOM_FULL); });
  on(m_Client.joinedRoom, [this] { OnJoinedRoom(); });
  on(m_Client.leftRoom, [this] { m_WasKicked = true; });  // no event comes when he leaves by his own wish
  on(m_Client.playerEntered, [this](const Member& player) { OnRealtimePlayerConnected(player); });
  on(m_Client.playerLeft, [this](const Member& player) { OnRealtimePlayerDisconnected(player); });
  on(m_Client.playerPropertiesChanged,
     [this](const Member& player, const Properties& changed) { OnRealtimePlayerPropertiesChanged(player, changed); });
  on(m_Client.roomPropertiesChanged,
     [this](const Properties& changed) { OnRealtimeCustomRoomPropertiesChanged(changed); });
  on(m_Client.eventReceived, [this](const relay::Raised& event) {
    const RealtimeRoom* room = m_Client.room();
    if (!room) return;
    if (event.code == RealtimeEventCodes::KickYouCode && event.from == room->master) m_Client.leaveRoom();
    const RoomMember* author = room->member(event.from);
    if (event.code == RealtimeEventCodes::ChatMessage && author && m_Owner.partyChat())
      m_Owner.partyChat()->receive(std::string(event.payload.begin(), event.payload.end()), author->user,
                                   shownName(author->name), int64_t(m_Owner.serverTime()));
  });
  m_Client.clearPlayerProperties();
  m_Client.setPlayerProperties(m_Owner.players().partyProperties(*m_Start.gameMode));
  keepPropertiesCurrent();
  m_Owner.connectToRegion(REGION);
}

RealtimePartyBuilder::~RealtimePartyBuilder() { m_Events.Dispose(); }

void RealtimePartyBuilder::keepPropertiesCurrent() {
  auto tell = [this](auto&) {
    Properties own = m_Owner.players().partyProperties(*m_Start.gameMode);
    own.erase(PartyKey::READY);
    m_Client.setPlayerProperties(own);
  };
  EventAggregator& events = m_Owner.events();
  events.GetEvent<Meta::LegendsManager::LegendOrSkinChanged>().Subscribe(tell).addTo(m_Events);
  events.GetEvent<HeroLevelUp>().Subscribe(tell).addTo(m_Events);
  events.GetEvent<PlayerIcoChanged>().Subscribe(tell).addTo(m_Events);
  events.GetEvent<PlayerTitleChanged>().Subscribe(tell).addTo(m_Events);
  events.GetEvent<PlayerFlagChanged>().Subscribe(tell).addTo(m_Events);
}

// ---- Into the room

void RealtimePartyBuilder::timeOutIn(double seconds) { m_TeamTimeoutOn = engine::Time::now() + seconds; }

void RealtimePartyBuilder::OnJoinedLobby() {
  if (!m_IsLeader) {
    return timeOutIn(std::exchange(m_Start.useTimeouts, true) ? MISSING_ROOM_TIMEOUT
                                                              : m_Start.battleLasts + RETURN_TIMEOUT);
  }
  Properties room = m_Owner.terms().fingerprints();
  room[PartyKey::seat(m_Client.userId)] = int32_t(0);
  room[PartyKey::SELECTED_GAMEMODE] = m_Start.gameMode->modeName();
  room[PartyKey::SELECTED_MAP] = m_Start.gameMode->pickedMapName;
  room[RoomProperty::MAX_PLAYERS] = int32_t(partySize());
  room[RoomProperty::PLAYER_TTL] = int32_t(KEEPS_SEATS);
  room[RoomProperty::GUESTS] = guestList();
  m_Client.createRoom(m_Client.userId, room);
}

// Only these users may enter the leader's room. The list is needed because the room's name is the leader's id, which
// every player knows who has ever met him.
std::vector<std::string> RealtimePartyBuilder::guestList() const {
  std::vector<std::string> guests = m_Guests;
  guests.push_back(m_Client.userId);
  return guests;
}

void RealtimePartyBuilder::letIn(const std::string& id) {
  std::erase(m_Guests, id);
  m_Guests.push_back(id);
  m_Client.setRoomProperties({{RoomProperty::GUESTS, guestList()}});
}

void RealtimePartyBuilder::OnReceivedRoomListUpdate(const std::vector<ListedRoom>& rooms) {
  const auto isLeaders = [this](const ListedRoom& room) { return room.name == m_LeaderId && room.members > 0; };
  if (m_IsLeader || m_Client.room() || std::ranges::none_of(rooms, isLeaders)) return;
  // He joins a full room, too: his own seat may wait in it.
  if (!std::exchange(m_IsJoining, true)) m_Client.joinRoom(m_LeaderId);
}

bool RealtimePartyBuilder::isCompatible() const {
  return matches(m_Client.room()->properties, m_Owner.terms().fingerprints());
}

void RealtimePartyBuilder::OnJoinedRoom() {
  const RoomMember* host = m_Client.room()->member(m_Client.room()->master);
  if (!m_IsLeader && (!host || host->user != m_LeaderId)) return giveUp(false, false);  // a stranger opened it
  if (!startedIn(m_Client.room()->properties).empty())  // the party's battle has started without him
    return giveUp(false, m_IsLeader);
  if (isRejoining() && m_Owner.gameFlow().isInGameState())  // he has pressed Play meanwhile, and fights without them
    return giveUp(false, m_IsLeader);
  if (!m_IsLeader && !isCompatible()) {
    m_HasError = true;
    m_Owner.keepParty("");  // or he would read the message below at each start of the game
    m_Client.setPlayerProperties({{PartyKey::ERROR, int32_t(1)}});  // the leader removes him
    return m_Owner.Publish(TeamBattleFriendError{TeamBattleFriendError::WRONG_VERSION, "ID_Team_Error"});
  }
  if (isRejoining()) takeSeatAgain();
  m_Owner.keepParty(m_IsLeader ? m_Client.userId : m_LeaderId);
  // A leader whose connection broke returns to the same room. Somebody whom he had let in may have entered it
  // meanwhile, and isn't in m_Guests yet.
  if (m_IsLeader) {
    for (const RoomMember& member : m_Client.room()->members)
      if (member.user != m_Client.userId && !std::ranges::count(m_Guests, member.user)) m_Guests.push_back(member.user);
    Properties terms = m_Owner.terms().fingerprints();
    terms[RoomProperty::GUESTS] = guestList();
    m_Client.setRoomProperties(terms);
  }
  if (isReady()) tellReady();
  m_WasTogether = true;
  m_TeamTimeoutOn = -1;
  const bool isInCompany = presentIn(*m_Client.room()).size() > 1;
  if (m_IsLeader && m_Start.useTimeouts && !isInCompany) timeOutIn(NO_TEAMMATES_TIMEOUT);
  m_ReturnTimeoutOn = engine::Time::unscaledNow() + m_Start.battleLasts + RETURN_TIMEOUT;
  m_Start.useTimeouts = true;
  ProcessGameMode(m_Client.room()->properties);
  for (const RoomMember& player : m_Client.room()->members) {
    if (player.user == m_Client.userId) continue;
    update(player);
    if (isRejoining()) m_Party.find(player.user)->isReturning = true;  // he isn't new in the party
    if (!player.isPresent) m_Party.find(player.user)->awaitReturn();   // his connection broke
  }
  m_Start.rejoins.clear();
  forgetAbsent();
  forgetRemoved();
  const bool knowsHim = m_Client.room()->properties.contains(PartyKey::seat(m_Client.userId));
  // A leader who isn't alone in the room, or a member who already has a seat, has come back after a broken connection.
  if (m_IsLeader ? isInCompany : knowsHim) catchUp();
  publishMates(valueOf<int32_t>(m_Client.room()->properties, PartyKey::seat(m_Client.userId)).value_or(NO_SEAT));
  openChat();
}

// After a restart, the player's program knows nothing of his party but its leader. The rest comes from the room.
void RealtimePartyBuilder::takeSeatAgain() {
  m_Party.ownSeat = m_IsLeader ? 0 : 1;
  m_Party.state = m_IsLeader ? TeamCreatingState::WaitingTillAllReady : TeamCreatingState::MatchedWithLeader;
  m_Guests = valueOf<std::vector<std::string>>(m_Client.room()->properties, RoomProperty::GUESTS).value_or(m_Guests);
  std::erase(m_Guests, m_Client.userId);
}

// Brings the party up to date after the player's connection broke. The leader decides about the mode and the seats, so
// only his device writes them into the room.
void RealtimePartyBuilder::catchUp() {
  stopAwaitingAbsent();
  if (!m_IsLeader) return;
  ChangeGameMode(m_Start.gameMode, true);
  for (const RoomMember* player : presentIn(*m_Client.room()))
    if (m_Party.find(player->user)) giveSeat(player->user);
}

// The chat lasts until the party's members part, or go into a battle.
void RealtimePartyBuilder::openChat() {
  PartyChatChannel* chat = m_Owner.partyChat();
  if (!chat) return;
  chat->Initialize([client = engine::Ref(&m_Client)](const std::string& line) {
    if (!client || !client->room()) return false;
    client->raiseEvent(RealtimeEventCodes::ChatMessage, {line.begin(), line.end()}, Receivers::All);
    return true;
  });
  chat->RoomConnected();
}

// ---- Who is there

static void parse(DatabasePlayerInfo& card, const Properties& told) {
  auto take = [&]<class T>(const char* key, T& to) {
    if (auto value = valueOf<T>(told, key)) to = *value;
  };
  take(PartyKey::HERO, card.selectedHero);
  take(PartyKey::HERO_LEVEL, card.selectedHeroLevel);
  take(PlayerKey::HERO_MATCHMAKING, card.heroLevelForMatchmaking);
  take(PlayerKey::MM_DIFFICULTY, card.matchMakingDifficulty);
  take(PlayerKey::PLAYED_BATTLES, card.playedBattles);
  take(PartyKey::LEVEL, card.level);
  take(PlayerKey::ICO, card.ico);
  take(PlayerKey::TITLE, card.title);
  take(PartyKey::FLAG, card.flag);
  card.isReady = valueOf<bool>(told, PartyKey::READY).value_or(false) && !told.contains(MemberProperty::IS_SILENT);
  card.selectedSkin = valueOf<uint8_t>(told, PartyKey::SKIN).value_or(uint8_t(card.selectedSkin));
}

void RealtimePartyBuilder::update(const Member& player) {
  DatabasePlayerInfo* card = m_Party.find(player.user);
  if (!card) {
    card = &m_Party.mates.emplace_back();
    card->inTeamIndex = NO_SEAT;
  }
  card->playerId = player.user;
  card->name = shownName(player.name);
  card->isOnline = true;
  card->inTeamIndex =
      valueOf<int32_t>(m_Client.room()->properties, PartyKey::seat(player.user)).value_or(card->inTeamIndex);
  parse(*card, player.properties);
}

bool RealtimePartyBuilder::hasSeat(const DatabasePlayerInfo& card) const {
  return m_Client.room() && m_Client.room()->memberWithUser(card.playerId);
}

// Mates who didn't come back after a battle give way to those who are there.
void RealtimePartyBuilder::forgetAbsent() {
  if (int(m_Party.mates.size()) >= partySize())
    std::erase_if(m_Party.mates, [this](const DatabasePlayerInfo& card) { return !hasSeat(card); });
}

// Absent mates have closed the game, or are elsewhere. The party can't play while it waits for them. If they come
// later, they are let in.
void RealtimePartyBuilder::stopAwaitingAbsent() {
  m_ReturnTimeoutOn = -1;
  for (const DatabasePlayerInfo& card : Party::Mates(m_Party.mates))
    if (!hasSeat(card)) forget(card.playerId);
}

// Forgets absent mates whom the leader has removed from the party: they aren't on the room's guest list any more.
void RealtimePartyBuilder::forgetRemoved() {
  const auto guests = valueOf<std::vector<std::string>>(m_Client.room()->properties, RoomProperty::GUESTS);
  for (const DatabasePlayerInfo& card : Party::Mates(m_Party.mates))
    if (guests && !hasSeat(card) && !std::ranges::count(*guests, card.playerId)) forget(card.playerId);
}

void RealtimePartyBuilder::publishMates(int myInteamIndex) {
  m_Owner.Publish(TeamMatesUpdatedEvent{m_Party.mates, myInteamIndex});
}

// While a mate was away, a mode with fewer seats may have been chosen, or his seat given to somebody else.
bool RealtimePartyBuilder::mayKeepSeat(const DatabasePlayerInfo& card) const {
  return card.inTeamIndex > 0 && card.inTeamIndex < partySize() &&
         std::ranges::count(m_Party.mates, card.inTeamIndex, &DatabasePlayerInfo::inTeamIndex) == 1;
}

// The lowest seat that nobody has; else that of somebody who is away.
int RealtimePartyBuilder::freeSeat() {
  auto holder = [this](int seat) { return std::ranges::find(m_Party.mates, seat, &DatabasePlayerInfo::inTeamIndex); };
  for (int seat = 1; seat < partySize(); seat++)
    if (holder(seat) == m_Party.mates.end()) return seat;
  for (int seat = 1; seat < partySize(); seat++)
    if (const auto who = holder(seat); !who->isOnline) {
      who->inTeamIndex = NO_SEAT;
      return seat;
    }
  return NO_SEAT;
}

void RealtimePartyBuilder::OnRealtimePlayerConnected(const Member& player) {
  if (!startedIn(m_Client.room()->properties).empty()) return;  // too late: the battle has started
  update(player);
  forgetAbsent();
  if (!m_Client.room()->isMaster()) return publishMates();
  giveSeat(player.user);
  m_TeamTimeoutOn = -1;
}

void RealtimePartyBuilder::giveSeat(const std::string& id) {
  DatabasePlayerInfo& card = *m_Party.find(id);
  const int seat = mayKeepSeat(card) ? card.inTeamIndex : freeSeat();
  if (seat == NO_SEAT) {
    engine::logError("#TEAM# all seats are taken");
    KickPlayer(id);
    return publishMates();
  }
  card.inTeamIndex = seat;
  m_Client.setRoomProperties({{PartyKey::seat(id), int32_t(seat)}});
}

void RealtimePartyBuilder::OnRealtimePlayerDisconnected(const Member& player) {
  if (!m_Client.room()) return;
  if (!startedIn(m_Client.room()->properties).empty()) return;  // they are on their way into the battle
  if (m_Client.room()->memberWithUser(player.user)) {           // his connection broke, and his seat waits for him
    if (DatabasePlayerInfo* card = m_Party.find(player.user)) card->awaitReturn();
    return publishMates();
  }
  if (player.user == m_LeaderId) return giveUp(true, false);
  const DatabasePlayerInfo* card = m_Party.find(player.user);
  const bool mayReturn = card && !card->isOnline;  // `player` didn't leave on purpose: his connection broke earlier
  const bool isKnown = m_Party.remove(player.user);
  if (!mayReturn) std::erase(m_Guests, player.user);
  m_Client.setRoomProperties({{PartyKey::seat(player.user), Nothing{}}, {RoomProperty::GUESTS, guestList()}});
  if (m_IsLeader && m_Party.mates.empty()) timeOutIn(NO_TEAMMATES_TIMEOUT);
  m_Owner.Publish(TeamPlayerDisconenctedEvent{player.user, m_Party.mates, !isKnown});
}

void RealtimePartyBuilder::OnRealtimePlayerPropertiesChanged(const Member& player, const Properties& changed) {
  if (!m_Client.room() || player.user == m_Client.userId) return;
  if (changed.contains(PartyKey::ERROR)) {
    if (m_Party.mates.size() > 1) {
      forget(player.user);
      return KickPlayer(player.user);
    }
    m_Party.mates.clear();
    m_Owner.Publish(TeamBattleFriendError{TeamBattleFriendError::WRONG_VERSION, "ID_Team_Error"});
    return Leave();
  }
  if (DatabasePlayerInfo* card = m_Party.find(player.user)) parse(*card, player.properties);
  publishMates();
}

void RealtimePartyBuilder::forget(const std::string& id, bool isSentAway) {
  if (m_Party.remove(id)) m_Owner.Publish(TeamPlayerDisconenctedEvent{id, m_Party.mates, isSentAway});
}

void RealtimePartyBuilder::KickPlayer(const std::string& id) {
  if (!m_Client.room() || !m_Client.room()->isMaster()) return;
  const RoomMember* player = m_Client.room()->memberWithUser(id);
  std::erase(m_Guests, id);
  if (player && player->isPresent) {
    m_Party.remove(id);
    m_Client.raiseEvent(RealtimeEventCodes::KickYouCode, {}, Receivers::Others, {player->number});
  } else {
    forget(id, true);
  }
  m_Client.setRoomProperties({{RoomProperty::GUESTS, guestList()}});  // the relay removes him, if his program doesn't
}

// ---- What the party agrees on

// A player who has put the game away would miss the battle: his leader waits until he is back.
bool RealtimePartyBuilder::isReady() const {
  return m_Party.state == TeamCreatingState::IsReady && !engine::Engine::current().isPaused();
}

void RealtimePartyBuilder::tellReady() {
  if (m_Client.room() && !m_HasError) m_Client.setPlayerProperties({{PartyKey::READY, isReady()}});
}

void RealtimePartyBuilder::ProcessGameMode(const Properties& changed) {
  const auto mode = valueOf<std::string>(changed, PartyKey::SELECTED_GAMEMODE);
  const auto map = valueOf<std::string>(changed, PartyKey::SELECTED_MAP);
  if (mode && map) m_Owner.Publish(TeamModeSet{*mode, *map});
}

void RealtimePartyBuilder::ChangeGameMode(Mode mode, bool force) {
  if (mode == m_Start.gameMode && !force) return;
  engine::logInfo("#GameMode# the party plays " + mode->modeName());
  m_Start.gameMode = std::move(mode);
  m_Client.setPlayerProperties({{PlayerKey::MM_DIFFICULTY, int32_t(m_Owner.terms().mmDifficulty(*m_Start.gameMode))}});
  if (!m_Client.room() || !m_Client.room()->isMaster()) return;
  const int size = partySize();
  const Party::Mates leaving = m_Party.withoutPlaceIn(*m_Start.gameMode);
  for (const DatabasePlayerInfo& card : leaving) forget(card.playerId);
  Properties changes{{PartyKey::SELECTED_GAMEMODE, m_Start.gameMode->modeName()},
                     {PartyKey::SELECTED_MAP, m_Start.gameMode->pickedMapName},
                     {RoomProperty::MAX_PLAYERS, int32_t(size)}};
  for (DatabasePlayerInfo& card : m_Party.mates)
    if (card.inTeamIndex >= size) {
      card.inTeamIndex = freeSeat();
      changes[PartyKey::seat(card.playerId)] = int32_t(card.inTeamIndex);
    }
  m_Client.setRoomProperties(changes);
  for (const DatabasePlayerInfo& card : leaving)
    if (card.isOnline) KickPlayer(card.playerId);  // only now: he must first hear which mode has no place for him
}

// Starts the party's battle. The relay accepts it only while this player still has the leader's seat.
void RealtimePartyBuilder::SetStartGame() {
  if (!m_Client.room() || !m_Client.room()->isMaster()) return;
  std::vector<Meta::PlayerPings> pings;
  for (const RoomMember* player : presentIn(*m_Client.room())) {
    const auto told = valueOf<std::string>(player->properties, PartyKey::PINGS);
    if (told && player->user != m_Client.userId) pings.push_back(Meta::PlayerPings::fromJson(*told));
  }
  std::vector<const Meta::PlayerPings*> all{&m_Owner.pingCache};
  for (const Meta::PlayerPings& mate : pings) all.push_back(&mate);
  m_Client.setRoomProperties({{PartyKey::GAME_START, Meta::PlayerPings::GetBestRegion(all)}},
                             {{PartyKey::seat(m_Client.userId), int32_t(0)}});
}

void RealtimePartyBuilder::OnRealtimeCustomRoomPropertiesChanged(const Properties& changed) {
  ProcessGameMode(changed);
  if (changed.contains(RoomProperty::GUESTS)) forgetRemoved();
  int mine = NO_SEAT;
  bool hasSeats = false;
  for (const RoomMember& player : m_Client.room()->members)
    if (const auto seat = valueOf<int32_t>(changed, PartyKey::seat(player.user))) {
      hasSeats = true;
      if (player.user == m_Client.userId) mine = *seat;
      else if (DatabasePlayerInfo* card = m_Party.find(player.user)) card->inTeamIndex = *seat;
    }
  if (hasSeats) publishMates(mine);
  const std::string region = startedIn(changed);
  if (region.empty()) return;
  const Properties room = m_Client.room()->properties;
  Leave();
  m_Owner.Publish(TeamBattleStart{region, valueOf<std::string>(room, PartyKey::SELECTED_GAMEMODE).value_or(""),
                                  valueOf<std::string>(room, PartyKey::SELECTED_MAP).value_or("")});
}

// ---- The party's end

void RealtimePartyBuilder::giveUp(bool isDestroyed, bool isLeader, bool isFull) {
  Leave();
  if (!m_HasError) m_Owner.Publish(TeamNotExistEvent{isDestroyed, isLeader, isFull});  // else he has been told why
}

void RealtimePartyBuilder::Disconnect() {
  m_TeamTimeoutOn = m_ReturnTimeoutOn = -1;  // DoUpdate still runs once more: no timer may act then
  m_Client.leaveRoom();                      // also one that he is just entering
  OnlineObserver::Disconnect();
}

// A sleep is one long frame. Rooms are made after DoUpdate, so a new one never counts the sleep before it.
bool RealtimePartyBuilder::hasOverslept() const { return engine::Time::unscaledDelta() > LONGEST_SLEEP; }

void RealtimePartyBuilder::DoUpdate(ConnectGameStatus) {
  if (hasOverslept()) {  // the player's seat has been given away, though m_Client may not know it yet
    Leave();
    return m_Owner.Publish(TeamConnectionFailedEvent{TeamConnectionFailedEvent::Overslept});
  }
  if (m_TeamTimeoutOn > 0 && engine::Time::now() > m_TeamTimeoutOn) return giveUp(false, m_IsLeader);
  if (m_ReturnTimeoutOn > 0 && engine::Time::unscaledNow() > m_ReturnTimeoutOn) stopAwaitingAbsent();
}

void RealtimePartyBuilder::OnConnectionFail(DisconnectCause cause, bool) {
  using enum TeamConnectionFailedEvent::Why;
  const bool isAwaited = cause == DisconnectCause::TimeOut && m_WasTogether && !m_WasKicked;
  m_Owner.Publish(TeamConnectionFailedEvent{cause == DisconnectCause::IdInUse ? OtherDevice
                                            : hasOverslept()                  ? Overslept
                                            : isAwaited                       ? LineBroken
                                                                              : NotAwaited});
}

void RealtimePartyBuilder::OnDisconnectedFromRealtime() {
  m_IsRunning = false;
  m_Events.Dispose();
  if (m_Owner.partyChat()) m_Owner.partyChat()->Deinitialize();
  m_Owner.Publish(TeamDisconnectedEvent{this});
}

int RealtimePartyBuilder::maxPlayedBattles() const {
  int most = m_Owner.terms().playedBattles();
  for (const DatabasePlayerInfo& card : m_Party.mates) most = std::max(most, int(card.playedBattles));
  return most;
}

}  // namespace QV::Networking
