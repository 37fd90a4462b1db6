#pragma once
// Who plays a battle: the player as others see him, and bots.

#include <set>

#include "game/match/builders/MatchBots.h"
#include "game/match/networking/LobbyPlayerData.h"
#include "game/match/networking/RoomTerms.h"

namespace QV::Networking {

class MatchPlayers {
 public:
  using Properties = Corvane::Core::Properties;
  MatchPlayers(const RealtimeConnection& connection, const RoomTerms& terms, const MatchServices& services,
               RandomSession& random)
      : m_Connection(connection), m_Terms(terms), m_Services(services), m_Random(random) {}
  void Begin() {
    m_Bots.reset();  // the tables or the player's heroes may have changed
    m_BotNames.clear();
  }

  // ---- The player himself
  Properties playerProperties(const GameModeSetting& mode) const;  // as he tells them to a battle's room
  Properties partyProperties(const GameModeSetting& mode) const;
  LobbyPlayerData ownSeat() const;
  BotForGame replacementOfPlayer(std::string playerId, uint8_t team, uint8_t inTeamIndex) const;

  // ---- Bots
  BotForGame CreateRandomBot(std::string playerId, int heroLevel, uint8_t team, uint8_t inTeamIndex);
  std::string newBotName();                         // that nobody else in the match has
  std::string nameOfBot(const std::string& botId);  // the same for all who see him
  int GetRandomHeroLevel(int level) { return bots().GetRandomHeroLevel(level, m_Random); }
  LobbyPlayerData seatOf(const BotForGame& bot) const;
  // Like seatOf(), but with isMyTeam set and the playerId that GenerateBotId() makes.
  LobbyPlayerData ParseFromBot(const BotForGame& bot) const;
  std::string faceOf(PlayerAbility hero, uint8_t skin) const;  // name of the hero's mesh; the lobby shows its face

  // One bot for each slot. Slots of people come first, each with the bot that takes over if its player leaves.
  std::vector<BotForGame> playersOfMatch();

 private:
  MatchBots& bots();
  uint8_t skinForBot(const HeroKind& hero, bool isFtue);
  void checkLook(BotForGame& bot);

  const RealtimeConnection& m_Connection;
  const RoomTerms& m_Terms;
  const MatchServices m_Services;
  RandomSession& m_Random;
  std::optional<MatchBots> m_Bots;
  std::set<std::string> m_BotNames;  // names that bots of this match have already
};

}  // namespace QV::Networking
