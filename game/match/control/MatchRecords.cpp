/*
 * Reads the verified frame of a match and turns it into the records that events carry to the
 * screens: who a player is, what killed him, how the match stands and what he got out of it.
 * infoOf() is the base for killers, end-screen lines and tournament rows. Damage goes through
 * completed() before killerOf() and killedBy() interpret it. soloEnd() describes ends by single
 * places. teamEnd() picks a builder by game type, and the builders for two sides start from
 * sides(). The methods are const and keep no results, so a new record has to be made for a later
 * moment.
 */
#include "game/match/control/MatchRecords.h"

#include "game/match/hub/Standings.h"
#include "game/match/hub/Units.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/PlayZone.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WeaponComponents.h"
#include "simulation/model/WorldComponents.h"

namespace QV::Game {

using namespace Events;

static Meta::LegendLink linkOf(const RuntimePlayer* player) {
  if (!player) return {};
  return {.ability = player->playerAbility, .skinVariant = player->skinVariant, .weaponIndex = player->weaponIndex};
}

// ---- One player

PlayerInfo MatchRecords::infoOf(PlayerRef player) const {
  // The record is filled in stages, so that it is usable for an origin that is no player. The name
  // comes for any ref, the profile only if the frame has data for it, and the fields from the
  // holder only for a valid ref.
  PlayerInfo info;
  info.name = m_Resources.GetPlayerName(m_Moment, player);
  // Without the check for validity, an invalid ref would equal an invalid local player, and a
  // zombie could pass for the local player.
  info.isLocal = player.valid() && player == m_Moment.local;
  if (const RuntimePlayer* data = m_Frame.GetPlayerOrBotDataWithCheck(player)) {
    info.legendLink = linkOf(data);
    info.heroLevel = data->heroLevel;
    info.playerTitle = data->title;
    info.playerIcon = data->ico;
    info.playerFlag = data->flag;
    info.winStreak = data->winstreak;
    // Needs both the game flow and a player's id. Otherwise inPartyIndex keeps its default.
    if (m_GameFlow && data->playerId) info.inPartyIndex = m_GameFlow->GetInPartyIndex(*data->playerId);
  }
  using enum PlayerInfo::EntityType;
  // This type lasts only for a ref that isn't valid. A valid one gets Bot or RealPlayer below.
  info.entityType = player == owner::ZOMBIES ? Zombie : player == owner::MERCENARIES ? Mercenery : Other;
  // Has to come before playerHolders is indexed, because an invalid ref has no holder there.
  if (!player.valid()) return info;
  const PlayerHolder& holder = m_Frame.Global().playerHolders[player];
  info.isBot = bool(holder.bot);
  info.isPlayer = true;
  info.entityType = info.isBot ? Bot : RealPlayer;
  info.inTeamIndex = holder.inTeamIndex;
  // The local player belongs to his own side even in a mode without teams. Two others who both
  // have NO_TEAM are not mates, hence the test before the comparison.
  info.isLocalTeam = info.isLocal || (holder.team != NO_TEAM && holder.team == local().team);
  return info;
}

// Adds the kind of NPC to damage that doesn't name it: by a dead zombie's fire or poison, or a dying mortar's blast.
DamageData MatchRecords::completed(DamageData damage) const {
  // sourceDefinition becomes the index of the first kind that fits. If zombie kinds 0 and 3 both
  // explode with poison, poison left by zombies gets 0. If no kind fits, the value stays as it
  // came. The index is stored as int8_t, so a fitting kind must not stand beyond 127.
  const auto& kinds = assetOf<NpcDefinitions>(m_Frame);
  const auto use = [&damage](const auto& all, auto isIt) {
    const auto kind = std::ranges::find_if(all, isIt);
    if (kind != all.end()) damage.sourceDefinition = int8_t(kind - all.begin());
  };
  const bool isLeft = damage.damageCategory == DamageType::Burning || damage.damageCategory == DamageType::Poison;
  if (damage.origin == owner::ZOMBIES && isLeft)
    use(kinds.zombies, [&](const ZombieDefinition& kind) {
      // The damage has to be above zero, or a kind that doesn't explode could match by the damage
      // type in its unused explosion data.
      return kind.explosionData.damage > 0 && kind.explosionData.damageType == damage.damageCategory;
    });
  // Only mercenary damage with code 0 is changed here, so damage that already names a weapon or
  // gadget keeps it. The new code makes killedBy() report a gadget instead of a plain player kill.
  if (damage.origin == owner::MERCENARIES && damage.sourceTypeCode == 0) {
    damage.sourceTypeCode = sourceCode::of(GadgetType::Grenade);  // the blast of a dying mortar counts as its grenades
    use(kinds.definitions, [](const MerceneryDefinition& kind) { return kind.as<MerceneryMortar>() != nullptr; });
  }
  return damage;
}

PlayerInfo MatchRecords::killerOf(const DamageData& told) const {
  // Has to come first: the name of a mercenary is looked up by the sourceDefinition that
  // completed() may fill in.
  const DamageData damage = completed(told);
  // Starts from the origin's own record. The cases below replace only the name, so the entity type
  // and the other fields still describe the origin.
  PlayerInfo killer = infoOf(damage.origin);
  if (damage.sourceTypeCode == sourceCode::of(SpecialKills::VehicleEmpty))
    killer.name = m_Resources.Localize("ID_SpecialKill_VehicleEmpty");
  // Only shots and gadgets tell in sourceDefinition which kind of mercenary used them.
  const bool isShotOrGadget =
      damage.sourceTypeCode >= sourceCode::WEAPON && damage.sourceTypeCode < sourceCode::of(PlayerAbility{});
  if (damage.origin == owner::MERCENARIES && isShotOrGadget)
    killer.name = m_Resources.Localize(m_Resources.GetNPCSetting(damage.sourceDefinition).name.c_str());
  return killer;
}

std::string MatchRecords::botPresetOf(const PlayerHolder& holder) const {
  if (!holder.bot) return "PLAYER";
  // The config lists the bots by player slot. The difficulty found there is the row in the table
  // of names. With 3 names, difficulty 2 gives the last one and difficulty 3 gives an empty
  // string.
  const size_t kind = m_Frame.Config().bots.at(size_t(holder.player.slot())).botDifficulty;
  const std::vector<std::string>& kinds = m_Resources.cast.bots;
  return kind < kinds.size() ? kinds[kind] : "";
}

// Fills what the kinds of kill with an origin have in common. The caller adds the weapon, effect,
// ability or gadget to the object it gets back.
template <class Kind> static std::shared_ptr<Kind> killedByPlayer(const DamageData& damage) {
  auto data = std::make_shared<Kind>();
  data->player = damage.origin;
  data->damageElemet = damage.damageCategory;
  return data;
}

// Decodes the source code into a variant and answers with an object whose class tells the cause. A
// new alternative in sourceCode::Cause needs a branch here, or it ends up as a plain
// KilledByPlayer.
std::shared_ptr<const KilledByData> MatchRecords::killedBy(const DamageData& told) const {
  const DamageData damage = completed(told);
  const sourceCode::Cause cause = sourceCode::causeOf(damage.sourceTypeCode);
  // A kill by the game itself has no player field to fill. It passes on both definition numbers
  // instead, as they came with the damage.
  if (const auto* kill = std::get_if<SpecialKills>(&cause)) {
    auto byGame = std::make_shared<KilledByGame>();
    byGame->killType = *kill;
    byGame->entityData = damage.sourceDefinition;
    byGame->typeData = damage.typeDefinition;
    return byGame;
  }
  if (std::holds_alternative<sourceCode::Weapon>(cause)) {
    auto gun = killedByPlayer<KilledByWeapon>(damage);
    // Two numbers are in play: typeDefinition selects the weapon, while sourceDefinition goes
    // along unchanged as the kind of its user.
    gun->weapon = m_Resources.weapon(damage.typeDefinition);
    gun->sourceType = damage.sourceDefinition;
    return gun;
  }
  if (const auto* effect = std::get_if<PlayerSpecialKill>(&cause)) {
    auto byEffect = killedByPlayer<KilledByEffect>(damage);
    byEffect->effect = *effect;
    return byEffect;
  }
  if (const auto* ability = std::get_if<PlayerAbility>(&cause)) {
    auto byAbility = killedByPlayer<KilledByPlayerability>(damage);
    byAbility->ability = *ability;
    return byAbility;
  }
  if (const auto* gadget = std::get_if<GadgetType>(&cause)) {
    auto byGadget = killedByPlayer<KilledByGadget>(damage);
    byGadget->sourceType = damage.sourceDefinition;
    byGadget->ability = *gadget;
    return byGadget;
  }
  // The cause is none of the above, so only the origin and the damage type can be told.
  return killedByPlayer<KilledByPlayer>(damage);
}

// ---- The data that screens get about a death

template <class Data> static std::shared_ptr<Data> deathIn(GameType type) {
  auto data = std::make_shared<Data>();
  data->gameType = type;
  return data;
}

// Chooses the class of the record by game type. SimEventHandler tests for these classes with
// dynamic_cast to decide whether the match has ended for the player, so changing the class for a
// game type also changes what happens after a death.
std::shared_ptr<const DieEventData> MatchRecords::deathOf(const PlayerHolder& dead) const {
  const RuntimeConfig& config = m_Frame.Config();
  const bool isOurs = dead.team == local().team;
  // Only players in the state Live count as friends. The result is used just by the team modes
  // below: where players have NO_TEAM, they would all pass as friends of one another.
  const bool hasFriends = std::ranges::any_of(m_Frame.players(), [&](const PlayerHolder& holder) {
    return holder.team == dead.team && holder.state == PlayerState::Live;
  });
  // Wraps the end data in the event that SimEventHandler::GameEnded() publishes, but leaves the
  // camera's position at its default.
  auto endOf = [](std::shared_ptr<const GameEndEventData> data) {
    return std::make_shared<ShowGameEndEvent>(ShowGameEndEvent{std::move(data), {}});
  };
  const bool isOver = m_Frame.Global().gameEnded;
  switch (config.gameType) {
    case GameType::TeamDeathmatch: {
      auto data = deathIn<TeamDeathmatchDieData>(config.gameType);
      const auto* place = dead.modeData.get<TeamDeathmatchSpecific>();
      data->canRevive = hasFriends;
      data->teamPlace = place ? place->endPlace : 0;
      data->fromLocalPlayerTeam = isOurs;
      // The killer is told only when the whole local team is down. The record then names the local
      // player's own killer, not that of the mate who fell last: if A shot the local player and B
      // later shot his mate, the screen gets A.
      if (hasFriends || !isOurs) return data;
      data->localPlayerKillType = killedBy(local().deathSource);
      data->localPlayerKillPlayer = killerOf(local().deathSource);
      return data;
    }
    case GameType::TeamDominance: {
      auto data = deathIn<TeamBattleDieData>(config.gameType);
      data->canRevive = true;  // a dead player always comes back
      data->fromLocalPlayerTeam = isOurs;
      return data;
    }
    case GameType::Tutorial:
    case GameType::Teambattle: {
      auto data = deathIn<TeamBattleDieData>(config.gameType);
      data->canRevive = hasFriends;
      data->fromLocalPlayerTeam = isOurs;
      return data;
    }
    case GameType::HeadHunter: {
      auto data = deathIn<HeadHunterDieData>(config.gameType);
      data->gameEnded = isOver;
      data->isTwoTeams = config.GetTeamCount(m_Frame) == 2;
      // killRace() compares the local team with one other team, so its data makes sense only for
      // two teams.
      if (data->isTwoTeams) data->endEventData = endOf(killRace());
      return data;
    }
    case GameType::Plunder:
    case GameType::Tutorial2: {
      auto data = deathIn<PlunderDieData>(config.gameType);
      // When respawning is over, this is false, and SimEventHandler::OnPlayerKilled() ends the
      // match for the local player instead.
      data->showEndScreen = config.AllowRespawn();
      return data;
    }
    case GameType::Payload: {
      auto data = deathIn<PayloadDieData>(config.gameType);
      data->gameEnded = isOver;
      // The record is useful during the match, too: payload() reports the current state and leaves
      // the result at NotFinished until the game has ended.
      data->endEventData = endOf(payload());
      return data;
    }
    case GameType::Survival: return deathIn<SurvivalDieData>(config.gameType);
    // A game type without a case of its own lands here. Its dead players then count as out for
    // good, because SimEventHandler reports the final result for DeathmatchDieData.
    default: {
      auto data = deathIn<DeathmatchDieData>(config.gameType);
      const auto* place = dead.modeData.get<DeathmatchSpecific>();
      data->place = place ? place->endPlace : 0;
      return data;
    }
  }
}

// ---- Ends of matches without sides

void MatchRecords::describe(EndGamePlayerData& line, const PlayerHolder& holder) const {
  const PlayerInfo info = infoOf(holder.player);
  line.playerName = info.name;
  line.legendLink = info.legendLink;
  line.heroLevel = info.heroLevel;
  line.isLocal = info.isLocal;
  // SimEventHandler::winnerOf() makes a PlayerRef from this number again, so it has to remain the
  // slot.
  line.playerNum = holder.player.slot();
  line.inPartyIndex = info.inPartyIndex;
  line.playerTitle = info.playerTitle;
  line.playerIcon = info.playerIcon;
  line.playerFlag = info.playerFlag;
  line.botPresset = botPresetOf(holder);
  line.originalWinstreak = info.winStreak;
}

// In the mode HeadHunter, the winner has the first place, and eliminations decide the places behind him.
static int placeInHunt(const Frame& f, const PlayerHolder& holder, PlayerRef winner) {
  // Tuples compare from left to right: first the winner, then more kills, then the lower slot, so
  // two players never share a place. If the winner in slot 2 has 5 kills and slots 0 and 1 have 7
  // each, the places are 1 for slot 2, 2 for slot 0 and 3 for slot 1. Without a valid winner,
  // kills and slots decide alone.
  const auto rank = [winner](const PlayerHolder& one) {
    return std::tuple(one.player == winner, one.killed, -one.player.slot());
  };
  return 1 + int(std::ranges::count_if(f.players(), [&](const auto& other) { return rank(other) > rank(holder); }));
}

// The index in playersForPlaces is the place minus one. In the modes with coins the list has no
// gaps. In the others a place that nobody holds yet stays null, so readers have to check each
// line.
std::shared_ptr<const GameEndEventData> MatchRecords::soloEnd(PlayerRef winner) const {
  auto data = std::make_shared<SoloGameEndData>();
  const GameType type = data->gameType = m_Frame.Config().gameType;
  data->showResultScreen = type != GameType::Tutorial && type != GameType::Survival;
  auto& places = data->playersForPlaces;
  if (m_Frame.Global().modeSpecific.is<PlunderSpecificData>()) {
    // No winner means that the match has ended only for the local player, while others go on.
    data->showForMe = !winner.valid();
    // The order of the ladder becomes the order of the places, so nothing is sorted here.
    for (const CoinPlace& entry : coinLadder(m_Frame)) {
      auto line = std::make_shared<PlunderEndGamePlayerData>();
      describe(*line, m_Frame.Global().playerHolders[entry.player]);
      line->playerRef = entry.player;
      line->coins = entry.coins;
      line->isEliminated = entry.isEliminated;
      places.push_back(line);
    }
    return data;
  }
  // showForMe means that nobody has won. In survival, `winner` is always the human player, who has lost if he is dead.
  data->showForMe = type == GameType::Survival ? !m_Frame.Global().playerHolders[winner].alive()
                                               : type == GameType::HeadHunter && !winner.valid();
  // In survival, a lone player who loses has place 2, behind the horde.
  places.resize(size_t(std::max(m_Frame.PlayerCount(), 2)));
  for (const PlayerHolder& holder : m_Frame.players()) {
    const auto* end = holder.modeData.get<DeathmatchSpecific>();
    // In survival, showForMe adds one to the winner's place: 1 if he lives, 2 if he is dead.
    // Outside survival and HeadHunter it is false here, so the winner gets 1 and the others the
    // place at which they went out. Place 0 means that a player has none yet.
    const int place = type == GameType::HeadHunter ? placeInHunt(m_Frame, holder, winner)
                      : holder.player == winner    ? 1 + data->showForMe
                      : end                        ? end->endPlace
                                                   : 0;
    // Leaves out players without a place and keeps the index below within the list.
    if (place < 1 || place > int(places.size())) continue;
    auto line = std::make_shared<EndGamePlayerData>();
    describe(*line, holder);
    places[size_t(place) - 1] = line;
  }
  return data;
}

// ---- Ends of matches between teams

template <class Data> std::shared_ptr<Data> MatchRecords::sides() const {
  auto data = std::make_shared<Data>();
  data->gameType = m_Frame.Config().gameType;
  data->showResultScreen = true;
  // There are at least two rows, even if the config counts fewer teams, because the results
  // compare the local team with another one. The row's index is the team's number.
  data->teams.resize(size_t(std::max(2, m_Frame.Config().GetTeamCount(m_Frame))));
  for (const PlayerHolder& holder : m_Frame.players()) {
    // A holder whose team number has no row is left out. Otherwise it would index past the end.
    if (holder.team >= data->teams.size()) continue;
    EndGamePlayerKillAssist line;
    describe(line, holder);
    line.kills = holder.killed;
    line.assists = holder.modeData.assists();
    data->teams[holder.team].players.push_back(line);
  }
  for (size_t i = 0; i < data->teams.size(); i++) {
    // Runs only after the players have been added, since totals and order depend on them.
    // SimEventHandler::winnerOf() takes the first player of a team as its best and so relies on
    // this order.
    data->teams[i].CountAndSort();
    if (data->teams[i].isLocalTeam()) data->localTeamIndex = int(i);
  }
  return data;
}

GameMatchResult MatchRecords::compare(int ours, int theirs) const {
  // gameEnded is also set between two rounds, as SimEventHandler::resume() shows. A score of 2 to
  // 1 can therefore give Win here although another round follows.
  if (!m_Frame.Global().gameEnded) return GameMatchResult::NotFinished;
  return ours == theirs ? GameMatchResult::Draw : ours > theirs ? GameMatchResult::Win : GameMatchResult::Lost;
}

// The fraction of a second is cut off: with the end at frame 1000, the current frame 905 and 30
// frames a second, 95 / 30 gives 3. If no end is known, the current frame stands in for it and the
// result is 0.
static int secondsToEnd(const Frame& f) { return (endFrameOf(f).value_or(f.Number) - f.Number) / f.updateRate(); }

std::shared_ptr<TDMEndGameData> MatchRecords::killRace() const {
  auto data = sides<TDMEndGameData>();
  if (const auto* mode = std::get_if<HeadHunterModeData>(&m_Frame.Config().modeData.mode))
    data->killsToWin = mode->killsToWin;
  data->secToEnd = secondsToEnd(m_Frame);
  data->gameMatchResult = compare(data->GetLocalTeam().totalKills, data->GetOtherTeam().totalKills);
  return data;
}

std::shared_ptr<PayloadEndGameData> MatchRecords::payload() const {
  auto data = sides<PayloadEndGameData>();
  const auto* game = m_Frame.Global().modeSpecific.get<PayloadGame>();
  // Stays null if the mode's data or the entity is missing. The pushed part and the running result
  // then keep their defaults.
  const auto* mech = game ? m_Frame.get<Payload>(game->mechRef) : nullptr;
  data->secToEnd = secondsToEnd(m_Frame);
  const auto* place = game ? m_Frame.get<Transform2D>(game->mechRef) : nullptr;
  // A neutral payload has no side whose progress could be measured.
  if (mech && place && mech->side != Payload::NEUTRAL)
    data->winnerPushFract = real(mapData(m_Frame).payloadPath.ComputePathPercent(*mech, *place));
  if (mech && mech->side != Payload::NEUTRAL)
    data->refreshnigResult = mech->side == data->localTeamIndex ? GameMatchResult::Win : GameMatchResult::Lost;
  // refreshnigResult follows whoever holds the payload now. It becomes the match's result only
  // when the game has ended.
  data->gameMatchResult = m_Frame.Global().gameEnded ? data->refreshnigResult : GameMatchResult::NotFinished;
  return data;
}

std::shared_ptr<DominanceEndGameData> MatchRecords::dominance() const {
  auto data = sides<DominanceEndGameData>();
  // The entries stand in the order of the team numbers. The match's result isn't set here;
  // teamEnd() adds it.
  for (int team = 0; team < data->teamCount(); team++) data->held.push_back(heldPercent(m_Frame, team));
  return data;
}

std::shared_ptr<const WipeoutEndGameData> MatchRecords::rounds() const {
  auto data = sides<WipeoutEndGameData>();
  auto* game = m_Frame.Global().modeSpecific.get<TeamBattleGame>();
  if (!game) return data;
  data->roundNumber = game->round;
  int won = 0, lost = 0;
  // A round without a winner counts for neither side. With results 0, 1, NO_TEAM, 0 and local team
  // 0, the list is Won, Lost, NotPlayed, Won, and the score is 2 to 1. If 3 wins are needed, one
  // more NotPlayed fills it up to 5. A list that is already longer isn't cut.
  for (const uint8_t winner : m_Frame.list(game->results)) {
    const bool isOpen = winner == NO_TEAM, isOurs = winner == data->localTeamIndex;
    data->roundsInfo.push_back(isOpen   ? WipeoutRoundState::NotPlayed
                               : isOurs ? WipeoutRoundState::Won
                                        : WipeoutRoundState::Lost);
    won += !isOpen && isOurs;
    lost += !isOpen && !isOurs;
  }
  // Adds the rounds that may still follow: 2 * wins - 1 in all, if none ends in a draw.
  if (const auto* mode = m_Frame.Config().modeData.as<TeamBattleModeData>())
    data->roundsInfo.resize(std::max(data->roundsInfo.size(), size_t(2 * mode->wins - 1)),
                            WipeoutRoundState::NotPlayed);
  data->gameMatchResult = compare(won, lost);
  return data;
}

std::shared_ptr<const GameEndEventData> MatchRecords::teamEnd(int winnerTeam) const {
  // Sets the result from the winner that the simulation named. killRace() and rounds() go without
  // it, because they work out the result from their own score.
  auto decided = [winnerTeam](auto data) {
    data->gameMatchResult = winnerTeam < 0 || winnerTeam == NO_TEAM ? GameMatchResult::Draw
                            : winnerTeam == data->localTeamIndex    ? GameMatchResult::Win
                                                                    : GameMatchResult::Lost;
    return data;
  };
  switch (m_Frame.Config().gameType) {
    case GameType::HeadHunter: return killRace();
    case GameType::Payload: return decided(payload());  // the payload's place decides, unless one team is dead
    case GameType::Teambattle: return rounds();
    case GameType::TeamDominance: return decided(dominance());
    default: break;
  }
  auto data = std::make_shared<TeamGameEndData>();
  data->gameType = m_Frame.Config().gameType;
  data->showResultScreen = true;
  data->winLocal = local().team == winnerTeam;
  for (const PlayerHolder& holder : m_Frame.players()) {
    // The rows here are in the order in which teams are met, not indexed by team number, so a team
    // has to be searched by its id.
    auto team = std::ranges::find(data->teams, holder.team, &EndGameTeamData::teamId);
    if (team == data->teams.end()) {
      const auto* end = holder.modeData.get<TeamDeathmatchSpecific>();
      // Inserting may invalidate the old iterator, so the returned one has to replace it before
      // the row is filled.
      team = data->teams.emplace(team);
      team->teamId = holder.team;
      team->place = holder.team == winnerTeam ? 1 : end ? end->endPlace : 2;
    }
    auto line = std::make_shared<EndGamePlayerData>();
    describe(*line, holder);
    team->players.push_back(line);
    team->isLocalTeam |= line->isLocal;
  }
  // Equal places keep the order in which the teams were met: places 2, 1, 2 become 1, then the
  // first 2, then the second.
  std::ranges::stable_sort(data->teams, {}, &EndGameTeamData::place);
  return data;
}

ShowRoundEndTournament MatchRecords::tournamentRound() const {
  ShowRoundEndTournament end{};
  const auto* game = m_Frame.Global().modeSpecific.get<TournamentSpecificData>();
  if (game) {
    end.finishedRound = game->round;
    end.totalRounds = game->totalRounds;
  }
  end.startRoundPlayers = PlayZone::GetRoundPlayers(m_Frame);
  for (const PlayerHolder& holder : m_Frame.players()) {
    const PlayerInfo info = infoOf(holder.player);
    const auto* place = holder.modeData.get<DeathmatchSpecific>();
    // Has to come before push_back, while the size is still the index that this player's row is
    // about to get.
    if (info.isLocal) end.youIndex = int(end.players.size());
    // A player who isn't dead has -1, a dead one the place at which he went out, or 0 if the frame
    // holds none for him.
    end.players.push_back({.playerPosition = holder.state != PlayerState::Dead ? -1
                                             : place                           ? place->endPlace
                                                                               : 0,
                           .legend = info.legendLink,
                           .playerName = info.name,
                           .inTeamIndex = info.inTeamIndex,
                           .heroLevel = info.heroLevel,
                           .playerIcon = info.playerIcon,
                           .playerTitle = info.playerTitle,
                           .playerFlag = info.playerFlag,
                           .playerOriginalWinstreak = info.winStreak,
                           .isLocalsTeam = info.isLocal});
  }
  return end;
}

BattleEndForMeEvent MatchRecords::resultOf(const PlayerHolder& holder) const {
  BattleEndForMeEvent result;
  const auto* coins = holder.modeData.get<PlunderSpecific>();
  result.playerKills = holder.killed;
  result.playerAssists = holder.modeData.assists();
  // In modes without coins the holder has no such data, and 0 is reported.
  result.playerCoins = coins ? coins->coins : 0;
  result.scavengeTokens = m_Resources.activeSh() ? holder.collectedScavenge : 0;
  result.hotwTokens = m_Resources.activeHotw() ? holder.collectedHotw : 0;
  result.spawnPosition = holder.spawnPosition;
  result.legendLink = infoOf(holder.player).legendLink;
  result.gameMode = m_GameFlow ? m_GameFlow->StartedGameMode() : nullptr;
  result.npcsAssetCreator = m_Resources.cast.npcs;
  result.wasOnline = m_Moment.game.gameMode() == GameMode::Multiplayer;
  // Levels count from 0 in the simulation and from 1 in the report: level 4 with pickedLevel 2
  // gives weaponLevel 5 and 2 levels not claimed. Without this component both fields keep their
  // defaults.
  if (const auto* weapon = m_Frame.get<WeaponLeveling>(holder.character)) {
    result.weaponLevel = weapon->level + 1;
    result.notClaimedLevels = weapon->level - weapon->pickedLevel;
  }
  return result;
}

}  // namespace QV::Game
