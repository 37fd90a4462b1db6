/*
 * Follows a running match and reports on it. Events reach hear() through the match's onEvent, and
 * look() is called after each tick to count it, time it and gather statistics. For people, say()
 * prints incidents with the match time as they happen and writeTable() closes with a ranking. For
 * programs nothing is printed along the way, and writeJson() writes a single line at the end.
 */
#include "game/match/headless/MatchReport.h"

#include <ctime>
#include <numeric>

#include "framework/content/tables/HeroTables.h"
#include "simulation/model/Events.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/WorldComponents.h"
#include "tools/json/json.h"

static constexpr int STATE_EVERY = 15;  // seconds

static std::string nameOfHero(const RuntimePlayer& player) {
  return std::string(nameOf(HeroName(player.playerAbility)));
}

// The match keeps a handler that points to this report, so the report must stay where it is and
// live as long as the match ticks. A handler set earlier is replaced.
MatchReport::MatchReport(HeadlessMatch& match, bool json) : m_Match(match), m_Json(json), m_Clock(std::clock()) {
  match.onEvent = [this](const RaisedEvent& event) { hear(event); };
  if (json) return;
  std::printf("%s on %s, seed %d, %d players\n", match.mode().c_str(), match.map().c_str(), match.config().Seed,
              match.frame().PlayerCount());
  // Errors may be in the log before the first tick, from the making of the match.
  tellErrors();
}

void MatchReport::tellErrors() const {
  for (const std::string& line : m_Match.log)
    if (line.starts_with("ERROR")) say(line);
}

void MatchReport::say(const std::string& text) const {
  // 3600 ticks are a minute: tick 3725 leaves 125 ticks, or 2.1 seconds, and prints as " 1:02.1".
  // With JSON it stays silent, so that the output remains one line.
  if (!m_Json) std::printf("%2d:%04.1f  %s\n", m_Ticks / 3600, m_Ticks % 3600 / 60.0, text.c_str());
}

void MatchReport::look() {
  m_Ticks++;
  // A report for people names the slowest ticks, so each tick is timed. JSON has only the average, for which reading
  // the clock every 32 ticks is enough, and faster.
  const bool isTimed = !m_Json || m_Ticks % 32 == 0;
  // With JSON an entry covers 32 ticks rather than one. The sum still serves ticksPerSecond(), but
  // single entries say nothing about slow ticks.
  if (isTimed) m_TickTimes.push_back(std::clock() - m_Clock);
  m_Statistics.look(m_Match.frame());
  tellErrors();
  // Once in 900 ticks, which is 15 seconds.
  if (!m_Json && m_Ticks % (60 * STATE_EVERY) == 0) say("-- " + state());
  // Comes last, so that in a report for people the time for statistics and printing isn't added to
  // the next tick.
  if (isTimed) m_Clock = std::clock();
}

// Gives "name (hero)" for most players. "you" becomes "the player", and a name that is only a text
// id is dropped in favour of the hero.
std::string MatchReport::nameOfPlayer(PlayerRef player) const {
  const RuntimePlayer* data = m_Match.frame().GetPlayerOrBotDataWithCheck(player);
  if (!data) return "somebody";
  const std::string name = data->playerName.value_or("somebody"), hero = nameOfHero(*data);
  if (name.starts_with("ID_")) return hero;  // the id of a text: headless matches have no languages
  return (name == "you" ? "the player" : name) + " (" + hero + ")";
}

void MatchReport::hear(const RaisedEvent& event) {
  // Must come before the return for JSON, as the figures of each player in the JSON line come from
  // here.
  m_Statistics.hear(m_Match.frame(), event);
  if (m_Json) return;
  if (event.id == EventPlayerSpawnFinished::KIND.id) {
    const auto& spawned = event.as<EventPlayerSpawnFinished>();
    // A first spawn has no other player behind it; only one brought about by somebody else is a
    // revival.
    if (spawned.aliveBy.valid() && spawned.aliveBy != spawned.player)
      say(nameOfPlayer(spawned.aliveBy) + " revives " + nameOfPlayer(spawned.player));
  }
  if (event.id == EventRoundEnd::KIND.id) say("the round ends: " + state());
  if (event.id != EventKilled::KIND.id || event.as<EventKilled>().killedType != EntityTypes::PlayerCharacter) return;

  const auto& killed = event.as<EventKilled>();
  PlayerRef killer = killed.damageData.origin, victim = killed.killedEntityData;
  // An origin that isn't a player can be one of the fixed owner values, which name the zone or a
  // kind of NPC. What matches none of them is called an accident.
  std::string who = killer.valid()                 ? nameOfPlayer(killer)
                    : killer == owner::OFF_AREA    ? "the zone"
                    : killer == owner::ZOMBIES     ? "a zombie"
                    : killer == owner::MERCENARIES ? "a mercenary"
                    : killer == owner::HERO_BOSS   ? "a hero boss"
                                                   : "an accident";
  // Nothing is said if the victim is no valid player.
  if (victim.valid()) say(killer == victim ? who + " falls by his own hand" : who + " kills " + nameOfPlayer(victim));
}

// Asks for the data of one mode after another and answers with the first that is there. HeadHunter
// is told by its game type instead. What is left gets the general line about who is alive and who
// has killed most.
std::string MatchReport::state() const {
  Frame& f = m_Match.frame();
  const Globals& global = f.Global();
  int alive = 0, sums[2] = {};
  PlayerRef best = 0;
  for (const PlayerHolder& holder : f.players()) {
    alive += holder.alive();
    // Only a higher number takes the lead, so among equals the player who comes first keeps it.
    if (holder.killed > global.playerHolders[best].killed) best = holder.player;
    const auto* held = holder.modeData.get<DominanceSpecific>();
    if (held && holder.team < 2) sums[holder.team] += held->scoredPoinst;
  }
  auto number = [](auto value) { return std::to_string(value); };
  std::string standing = number(alive) + " of " + number(f.PlayerCount()) + " alive";
  const ModeSpecificData& mode = global.modeSpecific;
  if (auto* game = mode.get<PlunderSpecificData>()) {
    const PlayerHolder& leader = global.playerHolders[game->leaderboard[0]];
    return nameOfPlayer(leader.player) + " leads with " + number(leader.modeData.get<PlunderSpecific>()->coins) +
           " coins";
  }
  if (auto* game = mode.get<PayloadGame>()) {
    const Payload* mech = f.get<Payload>(game->mechRef);
    // A missing mech and one whose side is neither 0 nor 1 are both told as standing in the
    // middle.
    return mech && mech->side < 2
               ? "the mech walks for team " + number(mech->side) + ", at point " + number(mech->pathPart)
               : "the mech stands in the middle";
  }
  // Points are divided by 60 to give seconds: 1800 points are told as 30 seconds.
  if (mode.get<DominanceSpecificData>())
    return "areas held for " + number(sums[0] / 60) + " and " + number(sums[1] / 60) + " seconds";
  if (auto* game = mode.get<TutorialSpecificData>()) return "step " + std::string(nameOf(game->progress));
  if (auto* game = mode.get<Tutorial2Data>()) return "step " + std::string(nameOf(game->progress));
  if (auto* game = mode.get<SurviveGame>()) return number(game->toKill) + " enemies to go, " + standing;
  if (auto* game = mode.get<TournamentSpecificData>()) return "round " + number(game->round) + ", " + standing;
  if (auto* game = mode.get<TeamBattleGame>()) return "round " + number(game->round) + ", " + standing;
  if (f.Config().gameType == GameType::HeadHunter)
    return "kills " + number(f.teamScore(0)) + ":" + number(f.teamScore(1));
  return standing + ", " + nameOfPlayer(best) + " has killed " + number(global.playerHolders[best].killed);
}

// Some modes note each player's place. In other modes the winner comes first, then players with more coins or kills.
int MatchReport::placeOf(const PlayerHolder& holder) const {
  // An endPlace of 0 means that no place was noted yet, and the search goes on with the rules
  // below.
  if (auto* noted = holder.modeData.get<DeathmatchSpecific>(); noted && noted->endPlace) return noted->endPlace;
  if (auto* noted = holder.modeData.get<TeamDeathmatchSpecific>(); noted && noted->endPlace) return noted->endPlace;
  if (m_Match.config().gameType == GameType::Survival) return m_Match.winner() ? 1 : 2;  // all heroes share the place
  if (m_Match.teamsWin()) return m_Match.winner() == holder.team ? 1 : 2;
  auto score = [this](const PlayerHolder& one) {
    const auto* coins = one.modeData.get<PlunderSpecific>();
    // Pairs compare their first part first, so the winner stands above everybody, whatever his
    // score. Without a winner that part is false for all, and coins or kills alone decide.
    return std::pair(m_Match.winner() == one.player.slot(), coins ? coins->coins : one.killed);
  };
  auto players = m_Match.frame().players();
  // One more than the number of better players, so equals share a place. A winner with 3 kills and
  // others with 7, 7 and 2 get the places 1, 2, 2 and 4.
  return 1 +
         int(std::ranges::count_if(players, [&](const PlayerHolder& other) { return score(other) > score(holder); }));
}

double MatchReport::ticksPerSecond() const {
  // Starts from 1 so that the division below works even if no time was measured, and in 64 bits so
  // that long runs fit.
  auto sum = std::accumulate(m_TickTimes.begin(), m_TickTimes.end(), int64_t(1));
  return double(m_Ticks) * CLOCKS_PER_SEC / double(sum);
}

double MatchReport::slowestHundredth() const {
  if (m_TickTimes.empty()) return 0;
  std::vector<int64_t> times = m_TickTimes;
  // Of 200 times this is index 198, the second slowest. With 100 or fewer it is the slowest
  // itself. The index stays below the size, so it can be read.
  auto found = times.begin() + long(times.size() * 99 / 100);
  // Puts just this one element in its sorted place, which is cheaper than sorting. It reorders the
  // list, hence the copy.
  std::ranges::nth_element(times, found);
  return double(*found) * 1000 / CLOCKS_PER_SEC;
}

static std::string hexadecimal(uint64_t number) {
  // 16 digits and the closing zero.
  char text[17];
  std::snprintf(text, sizeof text, "%016llx", static_cast<unsigned long long>(number));
  return text;
}

// The ordered kind of JSON keeps the keys as written here, where the usual one would sort them.
// Values that don't exist, such as a winner in a draw or the team of a player without one, become
// null rather than a number that could be mistaken for real.
void MatchReport::writeJson() const {
  using json = nlohmann::ordered_json;
  json players = json::array();
  for (const PlayerHolder& holder : m_Match.frame().players()) {
    const PlayerStatistics& played = m_Statistics.players[size_t(holder.player.slot())];
    const RuntimePlayer* data = m_Match.frame().GetPlayerOrBotDataWithCheck(holder.player);
    players.push_back({{"slot", holder.player.slot()},
                       {"hero", data ? json(nameOfHero(*data)) : json()},
                       {"team", holder.team == NO_TEAM ? json() : json(holder.team)},
                       {"place", placeOf(holder)},
                       {"kills", played.kills},
                       {"deaths", played.deaths},
                       {"assists", played.assists},
                       {"damage", played.damage}});
  }
  // Seconds are rounded to two decimals: 100 ticks give 167 hundredths, so 1.67. The checksum is a
  // text because many JSON readers keep numbers as doubles, which can't hold all 64 bits.
  json line{{"mode", m_Match.mode()},
            {"map", m_Match.map()},
            {"seed", m_Match.config().Seed},
            {"seconds", std::round(m_Ticks / 0.6) / 100},
            {"ticks", m_Ticks},
            {"checksum", hexadecimal(m_Match.checksum())},
            {"winner", m_Match.winner() ? json(*m_Match.winner()) : json()},
            {"errors", m_Match.errors},
            {"ticksPerSecond", int64_t(ticksPerSecond())},
            {"players", std::move(players)}};
  std::printf("%s\n", line.dump().c_str());
}

void MatchReport::writeTable() const {
  // Pointers into the frame, to sort without copying the holders; they are used up before the
  // match can tick again.
  std::vector<const PlayerHolder*> order;
  for (const PlayerHolder& holder : m_Match.frame().players()) order.push_back(&holder);
  // Stable, so players who share a place stay in the order of the frame.
  std::ranges::stable_sort(order, {}, [this](const PlayerHolder* holder) { return placeOf(*holder); });
  std::printf("\nplace  team  kills  deaths  assists  damage  player\n");
  for (const PlayerHolder* holder : order) {
    const PlayerStatistics& played = m_Statistics.players[size_t(holder->player.slot())];
    std::printf("%5d  %4s  %5d  %6d  %7d  %6d  %s\n", placeOf(*holder),
                holder->team == NO_TEAM ? "-" : std::to_string(holder->team).c_str(), played.kills, played.deaths,
                played.assists, played.damage, nameOfPlayer(holder->player).c_str());
  }
  // A match may have been stopped before its end, which must not read as a draw.
  std::string winner = !m_Match.isOver()   ? "still running"
                       : !m_Match.winner() ? "nobody won"
                                           : (m_Match.teamsWin() ? "team " + std::to_string(*m_Match.winner())
                                                                 : nameOfPlayer(*m_Match.winner())) +
                                                 " won";
  // Real time is 60 ticks per second, so 12000 ticks per second are 200 times as fast.
  std::printf(
      "\n%s after %.1f seconds; %.0f times as fast as real time, 99 %% of ticks below %.2f ms, %d errors, checksum "
      "%s\n",
      winner.c_str(), m_Ticks / 60.0, ticksPerSecond() / 60, slowestHundredth(), m_Match.errors,
      hexadecimal(m_Match.checksum()).c_str());
}
