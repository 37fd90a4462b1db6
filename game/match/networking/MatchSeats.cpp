/*
 * Fixes the seats of a gathered room in one set of property changes. MatchSeats::close() first
 * enters, in party modes, the present players and the bots already there into a Teams table, which
 * maps provisional team numbers to final ones. New bots then take the places left over, and one
 * substitute for each player goes behind them. The room is only read; the caller applies the
 * returned changes.
 */
#include "game/match/networking/MatchSeats.h"

#include <ranges>
#include <set>

#include "engine/core/Log.h"

namespace QV::Networking {
using Corvane::Core::RealtimeRoom, Corvane::Core::RoomMember, Corvane::Core::valueOf;
namespace Of = Corvane::Core::RoomProperty;

// The pointers lead into room.members, so they hold only while that vector stays unchanged.
std::vector<const RoomMember*> presentIn(const RealtimeRoom& room) {
  std::vector<const RoomMember*> present;
  for (const RoomMember& member : room.members)
    if (member.isPresent) present.push_back(&member);
  return present;
}

namespace {
struct Seat {
  bool isTaken = false;
  // Name of the room's property that writeTo() sets to the number of this seat's team. Empty: writeTo() sets none.
  std::string key;
};

// While the match's room fills, its teams have provisional numbers (gatheredAs). The final ones are their indices in
// m_Teams.
class Teams {
 public:
  Teams(int count, int size) : m_Teams(size_t(count), {NOBODYS, std::vector<Seat>(size_t(size))}) {}

  // Claims a seat for the player or bot whose team property is `key`. If none can be had,
  // writeTo() leaves that property out, so the room's value stays as it was.
  void seat(const std::string& key, std::optional<uint8_t> gatheredAs, int wanted) {
    Team* team = gatheredAs ? find(*gatheredAs) : nullptr;
    if (!team) return engine::logError("#TEAM# there is no team for " + key);
    // A wanted seat that is negative, too high or taken is no error: the team's first free seat
    // serves instead. -1 stands for no wish.
    const bool isFree = wanted >= 0 && wanted < int(team->seats.size()) && !team->seats[size_t(wanted)].isTaken;
    auto seat = isFree ? team->seats.begin() + wanted : std::ranges::find(team->seats, false, &Seat::isTaken);
    if (seat == team->seats.end()) return engine::logError("#TEAM# no seat is left for " + key);
    *seat = {true, key};
  }
  // Leaves the seat's key empty, since a new bot's team reaches the room through makeBot() and
  // setBot(). Team 255 means that nothing is free, as when close() builds no teams.
  std::pair<uint8_t, uint8_t> takeFree() {  // the team, and the seat in it
    for (size_t team = 0; team < m_Teams.size(); team++)
      for (size_t seat = 0; seat < m_Teams[team].seats.size(); seat++)
        if (!std::exchange(m_Teams[team].seats[seat].isTaken, true)) return {uint8_t(team), uint8_t(seat)};
    return {255, 0};
  }
  void writeTo(Properties& changes) const {
    for (size_t team = 0; team < m_Teams.size(); team++)
      for (const Seat& seat : m_Teams[team].seats)
        if (!seat.key.empty()) changes[seat.key] = uint8_t(team);
  }

 private:
  static constexpr uint8_t NOBODYS = 255;
  struct Team {
    uint8_t gatheredAs;
    std::vector<Seat> seats;
  };
  // A number not seen before takes the first unclaimed team, and the same number finds that team
  // again later: 100, 101, 100 give teams 0, 1, 0.
  Team* find(uint8_t gatheredAs) {
    auto found = std::ranges::find(m_Teams, gatheredAs, &Team::gatheredAs);
    if (found == m_Teams.end()) found = std::ranges::find(m_Teams, NOBODYS, &Team::gatheredAs);
    if (found == m_Teams.end()) return nullptr;
    found->gatheredAs = gatheredAs;
    return &*found;
  }
  std::vector<Team> m_Teams;
};
}  // namespace

// `seat` is the bot's number in the room, not a place in a team. Substitutes never pass through
// Teams.
static BotForGame replacementOf(const RoomMember& member, int seat, std::string name) {
  auto number = [&](const char* key, int missing) {
    return valueOf<int32_t>(member.properties, key).value_or(missing);
  };
  BotForGame bot;
  bot.playerId = RoomKey::numbered("bIDplayer", seat) + "-bot";
  bot.botName = std::move(name);
  bot.ability = PlayerAbility(valueOf<uint8_t>(member.properties, PlayerKey::ABILITY).value_or(0));
  bot.skinVariant = valueOf<uint8_t>(member.properties, PlayerKey::SKIN).value_or(0);
  bot.heroLevel = number(PlayerKey::HERO_LEVEL, 1);
  bot.ico = number(PlayerKey::ICO, 0);
  bot.title = number(PlayerKey::TITLE, 0);
  bot.dropPod = number(PlayerKey::DROP_POD, 0);
  bot.botInTeamIndex = 255;
  return bot;
}

Properties MatchSeats::close(const RealtimeRoom& room, const GameModeSetting& mode) const {
  const auto players = presentIn(room);
  const int seats = mode.GetPlayersCount(), botSeats = seats - int(players.size());
  int bots = botCountOf(room.properties, botSeats);
  Teams teams(mode.isPartyMode() ? mode.config.Teams : 0, mode.config.TeamSize);
  // Players are seated before bots, so that no early bot takes a seat that a player asked for.
  if (mode.isPartyMode()) {
    for (const RoomMember* player : players) {
      const std::string key = RoomKey::team(player->user);
      teams.seat(key, valueOf<uint8_t>(room.properties, key),
                 valueOf<int32_t>(player->properties, PlayerKey::INTEAM_INDEX).value_or(-1));
    }
    for (int i = 0; i < bots; i++)
      teams.seat(RoomKey::botTeam(i), valueOf<uint8_t>(room.properties, RoomKey::botTeam(i)),
                 botOf(room.properties, i).botInTeamIndex);
  }
  Properties changes;
  teams.writeTo(changes);
  std::set<std::string> names;
  for (int i = 0; i < bots; i++)  // bots who came with different teams may have the same name
    if (!names.insert(botOf(room.properties, i).botName).second) changes[RoomKey::botName(i)] = makeName();
  // Goes on behind the early bots: with 8 seats, 3 players and 2 early bots, this adds bots 2 to
  // 4.
  for (; bots < botSeats; bots++) {
    const auto [team, place] = teams.takeFree();
    setBot(changes, bots, makeBot(RoomKey::numbered("bIDfast", bots), team, place), false);
  }
  // The players' substitutes come last, in reverse order: MatchPlayers::playersOfMatch() reads them from the end.
  int seat = botSeats;
  // The player at index p gets bot number seats - 1 - p: with 8 seats and 3 players, the first has
  // 7 and the last 5.
  for (const RoomMember* player : players | std::views::reverse) {
    setBot(changes, seat, replacementOf(*player, seat, makeName()), false);
    seat++;
  }
  // Substitutes aren't counted, so a reader that stops at this count doesn't see them.
  changes[RoomKey::BOT_COUNT] = int32_t(botSeats);
  changes[Of::MAX_PLAYERS] = uint8_t(players.size());
  changes[Of::IS_VISIBLE] = false;
  changes[Of::PLAYER_TTL] = int32_t(-1);
  return changes;
}

}  // namespace QV::Networking
