#pragma once
// Collects what is reported about a match: who killed whom, who won, how both sides stand.

#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/MatchEvents.h"
#include "game/match/hub/Moment.h"
#include "game/match/view/GameResourceManager.h"

namespace QV::Game {

class MatchRecords {
 public:
  // `gameFlow` may be null: then nobody counts as a member of a party.
  MatchRecords(const Moment& moment, const GameResourceManager& resources, const IGameFlow* gameFlow)
      : m_Moment(moment), m_Frame(moment.verified), m_Resources(resources), m_GameFlow(gameFlow) {}

  Events::PlayerInfo infoOf(PlayerRef player) const;  // also for zombies and mercenaries
  Events::PlayerInfo killerOf(const DamageData& damage) const;
  std::string botPresetOf(const PlayerHolder& holder) const;  // his row in the bots' table, or "PLAYER" if he is no bot
  std::shared_ptr<const Events::KilledByData> killedBy(const DamageData& damage) const;
  // What the screen tells about a death. Each game type has its own kind of data.
  std::shared_ptr<const Events::DieEventData> deathOf(const PlayerHolder& dead) const;

  std::shared_ptr<const Events::GameEndEventData> soloEnd(PlayerRef winner) const;
  std::shared_ptr<const Events::GameEndEventData> teamEnd(int winnerTeam) const;
  std::shared_ptr<const Events::WipeoutEndGameData> rounds() const;
  Events::ShowRoundEndTournament tournamentRound() const;

  Events::BattleEndForMeEvent resultOf(const PlayerHolder& holder) const;  // the caller adds the player's place

 private:
  DamageData completed(DamageData damage) const;  // adds the kind of NPC whose fire or grenade hurt the player
  const PlayerHolder& local() const { return m_Frame.Global().playerHolders[m_Moment.local]; }
  void describe(Events::EndGamePlayerData& line, const PlayerHolder& holder) const;
  template <class Data> std::shared_ptr<Data> sides() const;  // with both sides' players and their kills
  GameMatchResult compare(int ours, int theirs) const;
  std::shared_ptr<Events::TDMEndGameData> killRace() const;
  std::shared_ptr<Events::PayloadEndGameData> payload() const;
  std::shared_ptr<Events::DominanceEndGameData> dominance() const;

  const Moment& m_Moment;
  const Frame& m_Frame;
  const GameResourceManager& m_Resources;
  const IGameFlow* m_GameFlow;
};

}  // namespace QV::Game
