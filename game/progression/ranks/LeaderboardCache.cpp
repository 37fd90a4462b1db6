/*
 * Fetches the leaderboards of ranks on demand, keeps them in m_Boards and turns them into rows for
 * display. The other lookups go through GetLeaderboardForRank, which answers at once from what is
 * kept, asks for a board that is missing or old, and corrects the player's own row. A reply comes
 * in through AskForLeaderboard, which publishes RankLeaderboardLoaded so that callers can look
 * again. For the champions and the rank below, both boards are read together to find who changes
 * rank at midnight.
 */
#include "game/progression/ranks/LeaderboardCache.h"

#include "engine/core/ComponentClass.h"
#include "framework/server/ReplyRecord.h"
#include "game/flow/events/FlowEvents.h"
#include "game/heroes/LegendsManager.h"
#include "game/looks/PlayerCustomizationInventory.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/TrophyManager.h"
#include "game/requests/ChampionPlaces.h"
#include "game/requests/ProgressRequests.h"
#include "game/requests/RewardRecord.h"

namespace QV::Meta {

COMPONENT(LeaderboardCache)

template <class Each> void fields(PlayerLeaderboardItem& r, Each each) {
  each("id", r.playerId);
  each("lvl", r.playerLevel);
  each("name", r.playerName);
  each("vip", r.vipExpire);
  each("hid", r.heroId);
  each("sid", r.skinId);
  each("s", r.score);
  each("previousRank", r.lastPosition);
  each("ic", r.ico);
  each("tit", r.title);
  each("flg", r.flag);
}
template <class Each> void fields(PlayerLeaderboard& r, Each each) { each("items", r.items); }
JSON_RECORD(PlayerLeaderboard)

// ---- A board

void PlayerLeaderboard::UpdateOrAddLocalTrophies(PlayerLeaderboardItem own) {
  // Relies on the items being sorted by falling score, and keeps them so. A new row starts at the
  // end and climbs from there.
  auto at = std::ranges::find(items, own.playerId, &PlayerLeaderboardItem::playerId);
  if (at == items.end()) at = items.insert(at, own);
  *at = std::move(own);
  // At most one of the two loops moves the row. With 50, 40, 30 and the last now at 45, it passes
  // 40 and stops below 50. Equal scores aren't passed.
  for (; at + 1 != items.end() && (at + 1)->score > at->score; at++) std::iter_swap(at, at + 1);
  for (; at != items.begin() && (at - 1)->score < at->score; at--) std::iter_swap(at, at - 1);
}

int PlayerLeaderboard::placeOf(const std::string& playerId) const {
  const auto found = std::ranges::find(items, playerId, &PlayerLeaderboardItem::playerId);
  return found == items.end() ? 0 : int(found - items.begin()) + 1;
}

std::vector<int64_t> PlayerLeaderboard::scores() const {
  std::vector<int64_t> all;
  for (const PlayerLeaderboardItem& item : items) all.push_back(item.score);
  return all;
}

// ---- What is kept

void LeaderboardCache::Construct(LocalizationModule& localization) { m_FontPreloadManager.emplace(localization); }

engine::Task<> LeaderboardCache::InitAsync() {
  hear<Events::StartLoading>([this](const Events::StartLoading& loading) {
    // This also forgets the times of requests, so the next look at a board asks for it anew.
    if (loading.type == Events::StartLoading::LoadingType::StartGame) m_Boards.clear();  // the battle will change them
  });
  co_return;
}

std::string LeaderboardCache::GetLeaderboardId(int rank) const {
  // The season is part of the name, as in "12-5" for season 12 and rank 5, so a new season never
  // finds the boards of the old one.
  return std::to_string(m_SeasonManager->rawData().seasonNumber) + "-" + std::to_string(rank);
}
bool LeaderboardCache::isNextToChampions(int rank) const {
  return rank >= m_SeasonManager->rawData().ranks.championRankNumber() - 1;
}

engine::Task<> LeaderboardCache::AskForLeaderboard(int rank) {
  constexpr double PATIENCE = 300;  // seconds; after that, a request without a reply is sent again
  const std::string id = GetLeaderboardId(rank);
  const double now = m_PlayerManager->serverTime.currentTimeStamp();
  // Boards are looked up often, so a running request must hold back others: if one was sent at
  // 1,000, calls before 1,300 do nothing. An askedTime of 0 lets the request through.
  if (now < m_Boards[id].askedTime + PATIENCE) co_return;
  m_Boards[id].askedTime = now;
  auto ask = std::make_shared<Server::GetRankLeaderboardAction>(rank, id);
  co_await m_ServerModule->LoadRequest(ask);
  // The entry is looked up again after the wait, because m_Boards may have been cleared meanwhile
  // and an earlier reference would then dangle.
  Entry& entry = m_Boards[id];
  entry.askedTime = 0;
  if (!ask->isSuccess()) co_return;  // the next time that somebody looks, it is requested again
  entry.board = ask->serverResult->leaderboard.as<PlayerLeaderboard>();
  entry.cacheTime = m_PlayerManager->serverTime.currentTimeStamp();
  // The names go to the font preloader before the event is published, ahead of the listeners that
  // will show them.
  for (const PlayerLeaderboardItem& item : entry.board->items) m_FontPreloadManager->AddText(item.playerName);
  m_FontPreloadManager->Commit();
  m_EventAggregator->Publish(Events::RankLeaderboardLoaded{rank});
}

PlayerLeaderboardItem LeaderboardCache::own() const {
  const PlayerData& data = m_PlayerManager->data;
  const PlayerLegend* selected = m_LegendsManager->selected;
  // With no hero selected, an empty name is passed on; if the resulting hero isn't found, the skin
  // is 0.
  const std::string best = m_TrophyManager->GetBestHeroId(selected ? selected->definitionName() : "");
  const PlayerLegend* hero = m_LegendsManager->GetPlayerLegend(best);
  return {.playerId = data.playerId(),
          .playerName = data.playerName(),
          .playerLevel = data.playerLevel(),
          .heroId = best,
          .skinId = hero ? hero->selectedVariantIndex() : 0,
          .score = m_TrophyManager->totalTrophies(),
          .ico = m_Looks->GetSelectedIco(),
          .title = m_Looks->GetSelectedTitle(),
          .flag = m_Looks->GetSelectedFlag()};
}

const PlayerLeaderboard* LeaderboardCache::GetLeaderboardForRank(int rank) {
  constexpr double FRESH = 3600;  // seconds for which a board is kept
  const double now = m_PlayerManager->serverTime.currentTimeStamp();
  const int64_t midnight = m_SeasonManager->rawData().GetPreviousSeasonMidnigh(int64_t(now));
  Entry& entry = m_Boards[GetLeaderboardId(rank)];
  // Players moved between these two ranks at midnight, so a board from before it is wrong and is
  // dropped at once. Boards that are merely older than an hour are still returned while a new one
  // is requested.
  if (isNextToChampions(rank) && entry.cacheTime < double(midnight)) entry.board.reset();
  if (!entry.board || now >= entry.cacheTime + FRESH) (void)AskForLeaderboard(rank);
  if (!entry.board) return nullptr;
  // The kept board is changed in place on every call, so that it follows the player's current
  // trophies. If he has left this rank, his old row is taken out. The pointer returned below is
  // valid only until the board is replaced, dropped or cleared.
  if (rank == m_TrophyManager->rank()) entry.board->UpdateOrAddLocalTrophies(own());
  else entry.board->RemoveMiscachedLocal(m_PlayerManager->data.playerId());
  return &*entry.board;
}

void LeaderboardCache::CacheIfNeeded(int rank) {
  const int champion = m_SeasonManager->rawData().ranks.championRankNumber();
  // The rows of either of these ranks depend on both boards, so the other one is requested as
  // well.
  if (isNextToChampions(rank)) GetLeaderboardForRank(rank == champion ? champion - 1 : champion);
  GetLeaderboardForRank(rank);
}

// ---- Champions

int LeaderboardCache::risingToChampion() {
  const RankConfig& ranks = m_SeasonManager->rawData().ranks;
  const PlayerLeaderboard* champions = GetLeaderboardForRank(ranks.championRankNumber());
  const PlayerLeaderboard* challengers = GetLeaderboardForRank(ranks.championRankNumber() - 1);
  // Both boards are looked up before this test, so that both get requested even if the first is
  // missing. Until they are there, nobody counts as rising.
  if (!champions || !challengers) return 0;
  return Server::risingChallengers(challengers->scores(), champions->scores(), ranks.playersInChampion());
}

std::vector<BoardRecordData> LeaderboardCache::GetLeaderboardGuiData(int rank) {
  const RankConfig& ranks = m_SeasonManager->rawData().ranks;
  const bool isOfChampions = rank == ranks.championRankNumber();
  int cut = -1;  // index of the last player on this board who will be a champion after midnight
  if (isNextToChampions(rank))
    cut = isOfChampions ? ranks.playersInChampion() - risingToChampion() - 1 : risingToChampion() - 1;
  std::vector<BoardRecordData> rows;
  const PlayerLeaderboard* board = GetLeaderboardForRank(rank);
  for (int i = 0; board && i < int(board->items.size()); i++) {
    const bool isChanging = isNextToChampions(rank) && (isOfChampions ? i > cut : i <= cut);
    rows.push_back({i + 1, board->items[size_t(i)], isChanging ? std::optional(!isOfChampions) : std::nullopt});
    if (i == cut && cut >= 1 && i + 1 < int(board->items.size())) rows.push_back({.rankChange = !isOfChampions});
  }
  return rows;
}

int LeaderboardCache::GetPlayerChampionRank() {
  if (m_TrophyManager->rank() != m_SeasonManager->rawData().ranks.championRankNumber()) return -1;
  const PlayerLeaderboard* champions = GetLeaderboardForRank(m_TrophyManager->rank());
  // On the board of his own rank the player's row has just been put in, so placeOf finds him.
  return champions ? champions->placeOf(m_PlayerManager->data.playerId()) : -1;
}
int LeaderboardCache::GetPlayerChampionTier() {
  const int place = GetPlayerChampionRank();
  if (place < 0) return -1;
  const auto& tiers = m_SeasonManager->rawData().ranks.championRank;
  // Takes the first tier whose limit reaches the place, which needs limits in rising order. With
  // limits 1, 10 and 100, place 7 gives tier 1; place 150 is beyond them all and gets the last
  // tier, 2.
  const auto reached = std::ranges::find_if(tiers, [place](const RankDefinition& tier) { return tier.limit >= place; });
  return std::min(int(reached - tiers.begin()), int(tiers.size()) - 1);
}

}  // namespace QV::Meta
