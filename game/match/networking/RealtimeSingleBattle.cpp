#include "game/match/networking/RealtimeSingleBattle.h"

#include "engine/core/Log.h"
#include "game/match/networking/RealtimeConnection.h"

namespace QV::Networking {
using namespace Corvane::Core;
using Ids = MatchmakingConstants::Ids;
using Pace = GameModeSetting::Pace;

RealtimeSingleBattle::RealtimeSingleBattle(RealtimeConnection& owner, RealtimeClient& client, Mode mode)
    : OfflineBase(owner, std::move(mode)), m_Client(client) {
  m_MatchMakingDifficulty = m_Owner.mmDifficulty(*m_Mode);
  m_GameProperties = m_Owner.CreateGameProperties(*m_Mode);
  auto on = [this](auto& event, auto call) { m_Listeners.push_back(event.add(call)); };
  on(m_Client.regionListReceived, [this] { m_Client.pingRegions(); });
  on(m_Client.regionsPinged, [this] { m_Owner.connectToBestRegion(); });
  on(m_Client.connectedToMaster, [this] { joinLobby(); });
  on(m_Client.joinedLobby, [this] { joinRoom(); });
  on(m_Client.joinRandomFailed, [this](auto) { createRoom(); });
  on(m_Client.createRoomFailed, [this](auto) { m_HasFailed = true; });
  on(m_Client.joinedRoom, [this] {
    m_Owner.EnterRoom(m_Owner.GetBattleId());
    onRoomChanged();
  });
  on(m_Client.roomPropertiesChanged, [this](auto) { onRoomChanged(); });
  on(m_Client.playerEntered, [this](auto) { showSeats(); });
  on(m_Client.playerLeft, [this](auto) { showSeats(); });
  on(m_Client.disconnected, [this](DisconnectCause cause) {
    engine::logInfo("#MATCHMAKING# disconnected: " + std::to_string(int(cause)));
    m_HasFailed = cause != DisconnectCause::OwnWish;
  });
  m_Client.connectToNameServer();
}

RealtimeSingleBattle::~RealtimeSingleBattle() {
  for (engine::Subscription& listener : m_Listeners) listener.end();
}

void RealtimeSingleBattle::Disconnect() {
  OfflineBase::Disconnect();
  m_Client.disconnect();
}

// ---- Into a room

void RealtimeSingleBattle::joinLobby() {
  if (IsRunning()) m_Client.joinLobby("single-" + m_Mode->modeName(), true);
}

void RealtimeSingleBattle::joinRoom() {
  auto value = [this](Ids id) { return m_Owner.constant(id); };
  const RoomWish wish{m_Owner.heroLevelForMatchmaking(),
                      m_MatchMakingDifficulty,
                      {{{value(Ids::heroLevelDiff1), value(Ids::matchmakingDifficultyDiff1)},
                        {value(Ids::heroLevelDiff2), value(Ids::matchmakingDifficultyDiff2)},
                        {value(Ids::heroLevelDiff3), value(Ids::matchmakingDifficultyDiff3)}}}};
  const std::string filter = GetRoomFilter(m_GameProperties, wish);
  engine::logInfo("#MATCHMAKING# filter string is: " + filter);
  m_Client.joinRandomRoom(filter);
}

void RealtimeSingleBattle::createRoom() {
  Properties room = m_GameProperties;
  room[RoomKey::BATTLE_ID] = m_Owner.GetBattleId();
  room[RoomKey::BATTLE_EFFECT_1] = uint8_t(m_Owner.battleEffect1());
  room[RoomKey::BATTLE_EFFECT_2] = uint8_t(m_Owner.battleEffect2());
  room[RoomKey::MAP_VARIANT] = int32_t(m_Owner.mapVariant());
  room[RoomKey::HERO_LEVEL] = int32_t(m_Owner.heroLevelForMatchmaking());
  room[RoomKey::MM_DIFFICULTY] = int32_t(m_MatchMakingDifficulty);
  room[RoomProperty::MAX_PLAYERS] = uint8_t(m_Mode->GetPlayersCount());
  m_Client.createRoom("", room,
                      {RoomKey::GAME_DEFINITION, RoomKey::SIM_VERSION, RoomKey::CONFIG_VERSION, RoomKey::MM_DIFFICULTY,
                       RoomKey::HERO_LEVEL, RoomKey::SPECIAL_LIMIT, RoomKey::FIND_FRIEND_ROOM});
}

// ---- In the room

int RealtimeSingleBattle::freeSeats() const {
  return m_Mode->GetPlayersCount() - int(m_Client.room()->members.size()) - m_ShownBots;
}

void RealtimeSingleBattle::onRoomChanged() {
  if (!m_Client.room()) return;
  const Properties& room = m_Client.room()->properties;
  m_Owner.ApplyRoom(room);
  m_MatchMakingDifficulty = valueOf<int32_t>(room, RoomKey::MM_DIFFICULTY).value_or(m_MatchMakingDifficulty);
  m_ShownBots = valueOf<int32_t>(room, RoomKey::BOT_COUNT).value_or(0);
  const int players = m_Mode->GetPlayersCount();
  const bool isComplete = room.contains(RoomKey::botName(players - 1));
  m_Bots.clear();
  for (int seat = 0; seat < (isComplete ? players : m_ShownBots); seat++) m_Bots.push_back(botOf(room, seat));
  if (isComplete && !std::exchange(m_IsLoading, true)) m_Owner.StartFinalGameLoading();
  if (!m_IsLoading) showSeats();
  if (valueOf<bool>(room, RoomKey::START).value_or(false) && !std::exchange(m_HasStarted, true))
    m_Owner.StartGame(false);
}

BotForGame RealtimeSingleBattle::replacementOf(const Member& member, int seat) const {
  BotForGame bot;
  bot.playerId = RoomKey::numbered("bIDplayer", seat);
  bot.botName = member.name;
  bot.ability = PlayerAbility(valueOf<uint8_t>(member.properties, PlayerKey::ABILITY).value_or(0));
  bot.skinVariant = valueOf<uint8_t>(member.properties, PlayerKey::SKIN).value_or(0);
  bot.heroLevel = valueOf<int32_t>(member.properties, PlayerKey::HERO_LEVEL).value_or(1);
  bot.ico = valueOf<int32_t>(member.properties, PlayerKey::ICO).value_or(0);
  bot.title = valueOf<int32_t>(member.properties, PlayerKey::TITLE).value_or(0);
  bot.dropPod = valueOf<int32_t>(member.properties, PlayerKey::DROP_POD).value_or(0);
  return bot;
}

void RealtimeSingleBattle::showSeats() {
  if (!m_Client.room() || m_IsLoading) return;
  std::vector<BotForGame> others;
  for (const Member& member : m_Client.room()->members)
    if (member.number != m_Client.room()->localNumber) others.push_back(replacementOf(member, 0));
  others.insert(others.end(), m_Bots.begin(), m_Bots.begin() + std::min(m_ShownBots, int(m_Bots.size())));
  m_Owner.ShowSeats(others, int(others.size()));
}

void RealtimeSingleBattle::DoUpdate(ConnectGameStatus status) {
  const RealtimeRoom* room = m_Client.room();
  if (!room || !IsRunning()) return;
  if (m_NextTick < 0) startSlow();
  if (!room->isMaster()) return;
  if (status == ConnectGameStatus::startConnecting && !m_IsLoading) {
    if (freeSeats() <= 0) prepareToStart();
    else if (isTime()) addBotToRoom();
  }
  if (status == ConnectGameStatus::preparingGame && !m_HasStarted && areAllPrepared())
    m_Client.setRoomProperties({{RoomKey::START, true}});
}

void RealtimeSingleBattle::addBotToRoom() {
  const int seat = m_ShownBots;
  BotForGame bot = m_Owner.CreateRandomBot(RoomKey::numbered("bIDSingle", seat),
                                           m_Owner.GetRandomHeroLevel(m_Owner.heroLevelForMatchmaking()), 255, 0);
  Properties changes{{RoomKey::BOT_COUNT, int32_t(seat + 1)},
                     {RoomProperty::MAX_PLAYERS, uint8_t(m_Mode->GetPlayersCount() - seat - 1)}};
  setBot(changes, seat, bot, false);
  m_Client.setRoomProperties(changes);
}

// Behind the bots stand those who take over when a player leaves. Slots of the match follow the members' numbers, and
// are filled from the end.
void RealtimeSingleBattle::prepareToStart() {
  auto members = m_Client.room()->members;
  std::sort(members.begin(), members.end(), [](const Member& a, const Member& b) { return a.number > b.number; });
  const int bots = m_Mode->GetPlayersCount() - int(members.size());  // who came beside the last bot takes its seat
  Properties changes{{RoomKey::BOT_COUNT, int32_t(bots)},
                     {RoomProperty::MAX_PLAYERS, uint8_t(members.size())},
                     {RoomProperty::IS_VISIBLE, false},
                     {RoomProperty::PLAYER_TTL, int32_t(-1)}};
  for (int i = 0; i < int(members.size()); i++)
    setBot(changes, bots + i, replacementOf(members[size_t(i)], bots + i), true);
  m_Client.setRoomProperties(changes);
}

void RealtimeSingleBattle::OnAllresourcesLoaded() { m_Client.setPlayerProperties({{PlayerKey::SCENE_PREPARED, true}}); }

bool RealtimeSingleBattle::areAllPrepared() const {
  const auto& members = m_Client.room()->members;
  return std::all_of(members.begin(), members.end(), [](const Member& member) {
    return !member.isPresent || valueOf<bool>(member.properties, PlayerKey::SCENE_PREPARED).value_or(false);
  });
}

}  // namespace QV::Networking
