#pragma once
// Leaderboards: the players of each rank, the best first. A board is asked for when somebody looks at it, and then kept
// for an hour.
//
//   const PlayerLeaderboard* board = m_Leaderboards->GetLeaderboardForRank(rank);  // none: it is on its way
//   hear<Events::RankLeaderboardLoaded>(...);                                      // it has come

#include <map>

#include "framework/modules/Scene.h"
#include "framework/texts/FontPreloadManager.h"

namespace Corvane::Core {
class LocalizationModule;
class ServerModule;
}  // namespace Corvane::Core

namespace QV::Events {
struct RankLeaderboardLoaded {
  int rank;
};
}  // namespace QV::Events

namespace QV::Meta {

class LegendsManager;
class PlayerCustomizationInventory;
class PlayerManager;
class SeasonManager;
class TrophyManager;

struct PlayerLeaderboardItem {
  std::string playerId, playerName;
  int32_t playerLevel = 0;
  int64_t vipExpire = 0;  // in the server's seconds
  std::string heroId;     // the hero beside the player's name
  int32_t skinId = 0;
  int64_t score = 0;         // trophies
  int32_t lastPosition = 0;  // place on the previous board; below 1: none
  int32_t ico = 0, title = 0, flag = 0;
};

struct PlayerLeaderboard {
  std::vector<PlayerLeaderboardItem> items;

  // Replaces the player's own row by `own`, which is newer than the board, or adds it.
  void UpdateOrAddLocalTrophies(PlayerLeaderboardItem own);
  void RemoveMiscachedLocal(const std::string& playerId) {
    std::erase_if(items, [&](const PlayerLeaderboardItem& item) { return item.playerId == playerId; });
  }
  int placeOf(const std::string& playerId) const;  // from 1; 0: the player isn't on it
  std::vector<int64_t> scores() const;
};

// A row as it is shown: a player, or the line between those who change their rank at midnight and the others.
struct BoardRecordData {
  int placement = 0;           // from 1; 0: this row is the line
  PlayerLeaderboardItem item;  // the player of this row; unused if it is the line
  // What happens at midnight. A player's row: true if he becomes a champion, false if he stops being one. The line:
  // true if the players above it become champions, false if those below it stop being champions.
  std::optional<bool> rankChange;
};

class LeaderboardCache : public Corvane::Core::GameManager {
 public:
  NEEDS(m_PlayerManager, m_ServerModule, m_SeasonManager, m_TrophyManager, m_LegendsManager, m_Looks)
  void Construct(Corvane::Core::LocalizationModule& localization);
  engine::Task<> InitAsync() override;

  const PlayerLeaderboard* GetLeaderboardForRank(int rank);
  void CacheIfNeeded(int rank);                                  // asks for all that GetLeaderboardGuiData needs
  std::vector<BoardRecordData> GetLeaderboardGuiData(int rank);  // empty also while the board is on its way
  bool isLoading(int rank) { return !GetLeaderboardForRank(rank); }

  // The player among the champions; -1: he isn't one, or their board is on its way.
  int GetPlayerChampionRank();  // his place on their board, from 1
  int GetPlayerChampionTier();  // which of the champions' rewards he would get, from 0

 private:
  struct Entry {
    std::optional<PlayerLeaderboard> board;
    double cacheTime = 0;  // when the board came
    double askedTime = 0;  // when it was requested; 0: no request is running
  };
  std::string GetLeaderboardId(int rank) const;
  engine::Task<> AskForLeaderboard(int rank);
  PlayerLeaderboardItem own() const;
  bool isNextToChampions(int rank) const;  // champions, or the rank below: players move between the two at midnight
  int risingToChampion();

  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<Corvane::Core::ServerModule> m_ServerModule;
  engine::Ref<SeasonManager> m_SeasonManager;
  engine::Ref<TrophyManager> m_TrophyManager;
  engine::Ref<LegendsManager> m_LegendsManager;
  engine::Ref<PlayerCustomizationInventory> m_Looks;
  std::optional<FontPreloadManager> m_FontPreloadManager;
  std::map<std::string, Entry> m_Boards;  // by season and rank
};

}  // namespace QV::Meta
