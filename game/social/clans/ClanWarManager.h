#pragma once
// The wars of the clans: who stands where in each division, and what will become of the player's clan at their end.

#include "framework/content/tables/ClanTables.h"
#include "framework/modules/Scene.h"
#include "framework/texts/FontPreloadManager.h"
#include "game/requests/ClanWarZones.h"
#include "game/requests/SocialServices.h"

namespace Corvane::Core {
class LocalizationModule;
class ServerModule;
class TablesModule;
}  // namespace Corvane::Core

namespace QV::Events {
struct ClanWarLeaderboardCached {
  int division;
};
}  // namespace QV::Events

namespace QV::Gui::Clan {
enum class ClanWarChange { Demote = -1, Stay, Promote };
}

namespace QV::Meta {
using namespace Corvane::Core;

class ClanManager;
class PlayerManager;

struct ClanInLeaderboard {
  std::string itemId, name, ico;
  int32_t flag = 0, level = 0, memberCount = 0, maxMembers = 0;
  int64_t points = 0;  // in this war
  FIELDS(itemId, name, ico, flag, level, memberCount, maxMembers, points)
};
struct ClanLeaderboard {
  std::vector<ClanInLeaderboard> clans;  // the best first
  bool isMaintenance = false;
  int64_t endTimestamp = 0;  // of the war
  double cachedTime = 0;     // when the client got it

  // Whether the clans rest: no war runs until the server announces one.
  bool rests() const { return isMaintenance && clans.empty(); }
};
struct ClanWarDefinition {
  std::vector<int32_t> sizes;  // of the divisions, the best first; below 0: there is no limit
  std::vector<std::vector<Server::RewardDataRaw>> rewards;  // by division, for clans that end there
  int sizeOf(int division) const;                           // INT_MAX: no limit
};

class ClanWarManager : public GameManager {
 public:
  NEEDS(m_PlayerManager, m_ServerModule, m_Tables, m_Localization, m_ClanManager, m_InboxManager)
  void Construct();
  engine::Task<> InitAsync() override;

  // How a division would end if the war were over now.
  struct Outlook {
    const ClanLeaderboard* leaderboard = nullptr;  // none: it isn't here yet
    int promoteCount = 0, demoteCount = 0;         // how many of the best clans move up, and of the last ones down
    bool runningMaintenance = false;
    Gui::Clan::ClanWarChange myChange = Gui::Clan::ClanWarChange::Stay;
    int64_t pointsToPromote = 0;  // that the player's clan lacks
    bool isComplete = false;
  };
  // Also asks the server for leaderboards that are missing. When one comes, ClanWarLeaderboardCached is published.
  Outlook GetLeaderboard(int division);
  const ClanLeaderboard* GetFromCache(int division) const;  // none: there is no fresh one
  const std::optional<ClanWarDefinition>& definition() const { return m_Definition; }
  std::string divisionsInfoTextGui() const;

  // After `time`, the player's messages are loaded again: one of them tells how the war ended.
  void LoadRefreshTime(int64_t time) { m_DataRefreshTime = time; }

 private:
  static constexpr int DIVISIONS = ClanWarSettings::DIVISIONS;
  ClanLeaderboard* request(int division);  // null while the leaderboard is being loaded
  engine::Task<> LoadLeaderboard(int division);
  engine::Task<> checkResults();
  void findOwn(int division, const Server::ClanWarZones& zones, ClanLeaderboard& board, Outlook& outlook);

  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<ServerModule> m_ServerModule;
  engine::Ref<TablesModule> m_Tables;
  engine::Ref<LocalizationModule> m_Localization;
  engine::Ref<ClanManager> m_ClanManager;
  engine::Ref<IInbox> m_InboxManager;
  std::optional<FontPreloadManager> m_FontPreloadManager;
  std::optional<ClanLeaderboard> m_LeaderboardCache[DIVISIONS];
  bool m_LoadingProgress[DIVISIONS]{};
  std::optional<ClanWarDefinition> m_Definition;
  int64_t m_DataRefreshTime = 0;  // 0: nothing is planned
  bool m_IsInMenu = false;
};

}  // namespace QV::Meta
