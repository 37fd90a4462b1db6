/*
 * Hands out player profiles at once if it has them, and otherwise loads them from the server. The
 * player's own profile is put together from the local managers on each request, while those of
 * others sit in m_Cache until they are too old. Replies to load and profiles from other requests
 * both pass through UpdatePlayerProfile, which stamps the time, stores the profile and tells the
 * listeners. Returned pointers lead into this storage, so a later update changes what they show.
 */
#include "game/looks/PlayerProfileCache.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/heroes/BoostersManager.h"
#include "game/looks/PlayerCustomizationInventory.h"
#include "game/progression/TrophyManager.h"
#include "game/progression/XpPoolManager.h"
#include "game/requests/SocialRequests.h"

namespace QV::Meta {

COMPONENT(PlayerProfileCache)

bool PlayerProfileCache::isOwn(const std::string& playerId) const {
  return playerId == m_PlayerManager->data.playerId();
}

const PlayerProfileData* PlayerProfileCache::fresh(const std::string& playerId) const {
  auto known = m_Cache.find(playerId);
  if (known == m_Cache.end()) return nullptr;
  // A profile loaded at second 1000 is fresh until just before 1300. An older one stays in the map
  // until a new reply replaces it, but isn't handed out.
  const double end = known->second.loadedTime + PROFILE_VALID_TIME;
  return end > m_PlayerManager->serverTime.currentTimeStamp() ? &known->second : nullptr;
}

bool PlayerProfileCache::IsCached(const std::string& playerId) const { return isOwn(playerId) || fresh(playerId); }

const PlayerProfileData* PlayerProfileCache::GetPlayerProfile(const std::string& playerId, bool forceReload) {
  if (isOwn(playerId)) {
    updateOwn();
    return &m_LocalPlayerData;
  }
  // With forceReload even a fresh profile is held back, so the caller waits for Loaded and shows
  // the new one.
  const PlayerProfileData* known = forceReload ? nullptr : fresh(playerId);
  if (!known) (void)load(playerId);
  return known;
}

// Takes the id by value, as the coroutine goes on when the caller's string may be gone.
engine::Task<> PlayerProfileCache::load(std::string playerId) {
  auto request = std::make_shared<Server::GetPlayerProfileAction>(playerId);
  co_await m_ServerModule->LoadRequest(request);
  if (!request->isSuccess() || !request->serverResult->profile) {
    Failed(playerId);
    co_return;
  }
  auto profile = request->serverResult->profile.as<PlayerProfileData>();
  // The clan stands beside the profile in the reply and isn't among the profile's FIELDS, so it
  // has to be copied over.
  profile.clan = request->serverResult->clan;
  m_Localization->RequestSystemText(profile.playerName);
  const bool isRenamed = profile.playerId != playerId;  // players can get a new id; old chats still have the old one
  UpdatePlayerProfile(profile);
  if (!isRenamed) co_return;
  // If "A" was asked for and the reply names "B", the profile is kept under both ids and Loaded
  // fires for both; otherwise a window waiting for "A" would hear nothing. UpdatePlayerProfile
  // stamped its own copy, so this one needs its time too.
  profile.loadedTime = m_PlayerManager->serverTime.currentTimeStamp();
  m_Cache[playerId] = std::move(profile);
  Loaded(playerId);
}

void PlayerProfileCache::UpdatePlayerProfile(PlayerProfileData profile) {
  profile.loadedTime = m_PlayerManager->serverTime.currentTimeStamp();
  // Copied now, because the profile is moved from in the next step. The cache is filled before the
  // listeners are told, so they can fetch the profile with GetPlayerProfile at once.
  const std::string id = profile.playerId;
  const PlayerProfileData& kept = m_Cache[id] = std::move(profile);
  engine::logInfo("Player profile " + id + " loaded");
  m_EventAggregator->Publish(kept);
  Loaded(id);
}

void PlayerProfileCache::ClearClanPoints() {
  for (auto& [id, profile] : m_Cache) profile.clanPoints = 0;
}

// ---- The player's own profile: the other services have newer data than the server's last reply

void PlayerProfileCache::updateOwn() {
  const PlayerData& player = m_PlayerManager->data;
  const Analytics::BattleAnalyticsData& battles = player.battleAnalytics();
  PlayerProfileData& own = m_LocalPlayerData;
  // Heroes are added or overwritten below but not removed, so without this reset those of the old
  // account would stay in the profile.
  if (own.playerId != player.playerId()) own = {};  // the player has changed accounts: these data are the old account's
  own.playerId = player.playerId();
  own.playerName = player.playerName();
  own.playerLevel = player.playerLevel();
  own.vipExpire = m_Vip ? m_Vip->vipExpireTimestamp() : 0;
  own.rankSeason = m_TrophyManager->rank();
  own.rankAllTime = m_TrophyManager->overallRank();
  own.battleDataAllTime = battles.battleDataAllTime;
  own.battleDataSeason = battles.battleDataSeason;
  own.gameTime = battles.gameTime;
  own.gameModesData = battles.gameModsData;
  own.winStreak = battles.winStreakData;
  own.ico = m_PlayerCustomizationInventory->GetSelectedIco();
  own.title = m_PlayerCustomizationInventory->GetSelectedTitle();
  own.flag = m_PlayerCustomizationInventory->GetSelectedFlag();
  if (m_Clan) {
    own.clan = m_Clan->ownClan();
    own.clanRole = m_Clan->ownClanRole();
    own.clanPoints = m_Clan->ownClanPoints();
  }
  own.selectedHero = m_LegendsManager->selected ? m_LegendsManager->selected->definitionName() : "";
  for (PlayerLegend* hero : m_LegendsManager->availableLegends)
    if (hero->isOwned()) updateOwnHero(*hero);
  // Rebuilt from empty, or the list would grow with each call and its index would no longer be the
  // slot.
  own.attachmentSlotLevels.clear();
  for (const AttachmentSlotRaw& slot : m_WeaponAttachmentsManager->record().slots)
    own.attachmentSlotLevels.push_back(slot.level);
}

void PlayerProfileCache::updateOwnHero(PlayerLegend& hero) {
  const std::string& id = hero.definitionName();
  PlayerProfileHeroData& shown = m_LocalPlayerData.heroes[id];
  shown.heroLevel = hero.level();
  shown.trophiesAllTime = m_TrophyManager->GetHeroTrophies(id, false);
  shown.trophiesSeason = m_TrophyManager->GetHeroTrophies(id, true);
  shown.skin = hero.selectedVariantIndex();
  shown.selectedTrail = hero.trailId();
  shown.selectedDropPod = hero.dropPadId();
  shown.selectedWeapon = hero.selectedWeapon();
  shown.weaponBattles = hero.raw().weapons.battleData;
  shown.selectedBoosters.clear();
  for (int slot = 0; slot < BoostersManager::SLOTS; slot++) {
    auto equipped = m_BoostersManager->GetEquippedBooster(hero, slot);
    // An empty slot gets an entry as well, so that the index stays the slot: a booster in slot 1
    // alone leaves an empty entry at 0.
    shown.selectedBoosters.push_back(equipped
                                         ? PlayerProfileHeroData::Booster{equipped->booster->fullId, equipped->tier}
                                         : PlayerProfileHeroData::Booster());
  }
  shown.equippedAttachments.clear();
  for (const AttachmentSlotRaw& slot : m_WeaponAttachmentsManager->record().slots) {
    // The slots come in the same order as in attachmentSlotLevels, so one index fits both lists.
    const AttachmentRaw* worn = slot.GetEquippedAttachment(id);
    shown.equippedAttachments.push_back(worn ? *worn : AttachmentRaw());
  }
}

}  // namespace QV::Meta
