/*
 * Caches the divisions' leaderboards for a short time and works out from them how the war would
 * end. GetLeaderboard needs a division and its neighbours; whatever is missing or stale is
 * requested, and the outlook stays incomplete until a later call finds them all in the cache.
 * LoadLeaderboard fills the cache and publishes an event, after which it is worth asking again.
 * Apart from this, a loop reloads the player's messages once a planned time has passed.
 */
#include "game/social/clans/ClanWarManager.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "framework/content/tables/ClanTables.h"
#include "framework/server/ReplyRecord.h"
#include "framework/tables/TablesModule.h"
#include "framework/texts/LocalizationModule.h"
#include "framework/texts/NumberFormatting.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/player/PlayerManager.h"
#include "game/requests/RewardRecord.h"
#include "game/requests/SocialRequests.h"
#include "game/social/clans/ClanManager.h"

namespace QV::Meta {
using Gui::Clan::ClanWarChange;

template <class Each> void fields(ClanWarDefinition& r, Each each) {
  each("sizes", r.sizes);
  each("rewards", r.rewards);
}
JSON_RECORD(ClanWarDefinition)
JSON_RECORD(std::vector<ClanInLeaderboard>)

int ClanWarDefinition::sizeOf(int division) const {
  // Division 0 wraps round to a huge index and so falls under "no limit". With sizes 10, 20, -1,
  // division 2 gives 20 and division 3 gives INT_MAX.
  const size_t index = size_t(division) - 1;
  return index < sizes.size() && sizes[index] >= 0 ? sizes[index] : INT_MAX;
}

COMPONENT(ClanWarManager)

void ClanWarManager::Construct() { m_FontPreloadManager.emplace(*m_Localization); }

engine::Task<> ClanWarManager::InitAsync() {
  hear<Events::StartLoading>([this](const Events::StartLoading& loading) {
    if (loading.type != Events::StartLoading::LoadingType::StartGame) return;
    for (auto& board : m_LeaderboardCache) board.reset();  // the battle will change them
  });
  hear<Events::GameFlowEnterMenu>([this](auto&) { m_IsInMenu = true; });
  hear<Events::GameFlowLeaveMenu>([this](auto&) { m_IsInMenu = false; });
  (void)checkResults();
  co_return;
}

// This loop never ends, so InitAsync starts it without awaiting it.
engine::Task<> ClanWarManager::checkResults() {
  while (true) {
    co_await engine::seconds(1);
    const auto now = int64_t(m_PlayerManager->serverTime.currentTimeStamp());
    // Outside the menu the plan is kept, not dropped: a time that passes during a battle is acted
    // on soon after the player returns.
    if (!m_IsInMenu || m_DataRefreshTime <= 0 || now <= m_DataRefreshTime) continue;
    // Cleared first, so that one plan loads the messages once.
    m_DataRefreshTime = 0;
    m_InboxManager->GetAllMessages();
  }
}

// ---- What the server tells of a division

const ClanLeaderboard* ClanWarManager::GetFromCache(int division) const {
  constexpr double VALID = 120, VALID_IN_MAINTENANCE = 5;  // seconds for which a leaderboard counts as fresh
  assert(division >= 1 && division <= DIVISIONS && "divisions are counted from 1");
  const std::optional<ClanLeaderboard>& board = m_LeaderboardCache[division - 1];
  if (!board) return nullptr;
  const double now = m_PlayerManager->serverTime.currentTimeStamp();
  // Cutting both times to whole days makes a board stale when the day changes, even if it was
  // loaded a minute before.
  const bool isOfToday = int64_t(board->cachedTime) / TimeTools::day == int64_t(now) / TimeTools::day;
  // A board cached at 1000 is fresh up to 1120, but only up to 1005 in maintenance.
  const double end = board->cachedTime + (board->isMaintenance ? VALID_IN_MAINTENANCE : VALID);
  return int64_t(now) <= board->endTimestamp && isOfToday && now <= end ? &*board : nullptr;
}

ClanLeaderboard* ClanWarManager::request(int division) {
  // GetFromCache gives a const board. The entry is taken from the cache itself because findOwn may
  // add a clan to it.
  if (GetFromCache(division)) return &*m_LeaderboardCache[division - 1];
  (void)LoadLeaderboard(division);
  return nullptr;
}

engine::Task<> ClanWarManager::LoadLeaderboard(int division) {
  bool& isLoading = m_LoadingProgress[division - 1];
  // exchange sets the flag and returns its former value, so only the first of several callers
  // sends a request.
  if (std::exchange(isLoading, true))
    co_return engine::logInfo("Leaderboard for division " + std::to_string(division) + " is already in progress");
  auto load = std::make_shared<Server::LoadClanWarLeaderboardAction>(division);
  co_await m_ServerModule->LoadRequest(load);
  // Cleared before success is checked, so that a failed request can be tried again.
  isLoading = false;
  if (!load->isSuccess()) co_return;
  const Server::LeaderboardServerResult& reply = *load->serverResult;
  // The definition covers all divisions, so each reply replaces it, whichever division was asked
  // for.
  m_Definition = reply.definition.as<ClanWarDefinition>();
  ClanLeaderboard board{reply.clans.as<std::vector<ClanInLeaderboard>>(), reply.isMaintenance, reply.endTime,
                        m_PlayerManager->serverTime.currentTimeStamp()};
  for (const ClanInLeaderboard& clan : board.clans) m_FontPreloadManager->AddText(clan.name);
  m_FontPreloadManager->Commit();
  m_LeaderboardCache[division - 1] = std::move(board);
  m_EventAggregator->Publish(Events::ClanWarLeaderboardCached{division});
}

// ---- How the war would end

ClanWarManager::Outlook ClanWarManager::GetLeaderboard(int division) {
  Outlook outlook;
  if (division < 1 || division > DIVISIONS) return outlook;
  ClanLeaderboard* board = request(division);
  if (!board) return outlook;
  outlook.runningMaintenance = board->isMaintenance || !m_Definition;
  if (!m_Definition) return outlook;
  // This points into the cache, whose entry is replaced by the next reply and reset when a game
  // starts. Callers shouldn't keep it for long.
  outlook.leaderboard = board;
  // Both neighbours are requested before either is checked, so one call starts both loads. The
  // first division has none above and the last has none below.
  const ClanLeaderboard* above = division > 1 ? request(division - 1) : nullptr;
  const ClanLeaderboard* below = division < DIVISIONS ? request(division + 1) : nullptr;
  if ((division > 1 && !above) || (division < DIVISIONS && !below)) return outlook;
  for (const ClanLeaderboard* other : {above, below}) outlook.runningMaintenance |= other && other->isMaintenance;

  // A missing neighbour gives an empty list here; the null pointers passed below tell the zones
  // that there is no such division.
  const auto pointsOf = [](const ClanLeaderboard* of) {
    Server::ClanWarZones::Points points;
    for (size_t i = 0; of && i < of->clans.size(); i++) points.push_back(of->clans[i].points);
    return points;
  };
  const auto higher = pointsOf(above), lower = pointsOf(below);
  const auto zones =
      Server::ClanWarZones::of(pointsOf(board), above ? &higher : nullptr, below ? &lower : nullptr,
                               m_Definition->sizeOf(division), division > 1 ? m_Definition->sizeOf(division - 1) : 0);
  outlook.promoteCount = zones.promoteCount;
  outlook.demoteCount = zones.demoteCount;
  outlook.isComplete = true;
  findOwn(division, zones, *board, outlook);
  return outlook;
}

void ClanWarManager::findOwn(int division, const Server::ClanWarZones& zones, ClanLeaderboard& board,
                             Outlook& outlook) {
  const auto own = std::ranges::find(board.clans, m_ClanManager->localClanId(), &ClanInLeaderboard::itemId);
  if (own != board.clans.end()) {
    // Places count from 0. With 10 clans, promoteCount 2 and demoteCount 3, places 0 and 1 move up
    // and places 7 to 9 move down. If the zones overlapped, Demote would win, as it is tested
    // last.
    const int place = int(own - board.clans.begin());
    if (place < zones.promoteCount) outlook.myChange = ClanWarChange::Promote;
    if (place >= int(board.clans.size()) - zones.demoteCount) outlook.myChange = ClanWarChange::Demote;
    // With a target of 500, a clan with 420 points lacks 80; one with 510 lacks 0, not -10.
    outlook.pointsToPromote = std::max<int64_t>(zones.target - own->points, 0);
    return;
  }
  // The clan isn't on this board, so its points come from its own record. myChange remains Stay.
  const ClanDataRaw* clan = m_ClanManager->clanData();
  if (!clan) return;
  outlook.pointsToPromote = std::max<int64_t>(zones.target - clan->clanPoints, 0);
  // A clan that was founded after `board` was loaded is still missing from its division's list.
  if (clan->division == division && !board.isMaintenance)
    board.clans.push_back({clan->id, clan->name, clan->ico, clan->flag, clan->level, clan->memberCount,
                           clan->maxMembers, clan->clanPoints});
}

std::string ClanWarManager::divisionsInfoTextGui() const {
  std::string text;
  // Divisions with a negative size have no limit to show and are left out.
  for (const ClanWarSettingsRow& row : m_Tables->tables().need<ClanWarSettings>().rows)
    if (row.Size >= 0)
      text += (text.empty() ? "" : "\n") + m_Localization->LocalizeFormat("ID_ClanDivisionXYClans",
                                                                          NumberFormatting::FormatRoman(row.Level),
                                                                          NumberFormatting::Format(row.Size));
  return text;
}

}  // namespace QV::Meta
