#include "game/match/networking/RoomTerms.h"

#include <cinttypes>

#include "engine/core/Content.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "framework/tables/TablesModule.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/gear/match/GearRecords.h"
#include "game/heroes/LegendsManager.h"
#include "game/heroes/roster/BoosterCatalogue.h"
#include "game/heroes/roster/HeroRoster.h"
#include "game/liveevents/HeroOfTheWeekManager.h"
#include "game/liveevents/ScavengerHuntManager.h"
#include "game/match/builders/MatchSheets.h"
#include "game/match/builders/NpcsAssetCreator.h"
#include "game/match/modes/ModeSlotsManager.h"
#include "game/match/networking/MatchSeats.h"
#include "game/match/networking/OfflineBattles.h"
#include "game/match/networking/RealtimeConnection.h"
#include "game/match/networking/RoomProperties.h"
#include "game/progression/SeasonManager.h"
#include "lockstep/streams/Crc64.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Networking {

using Corvane::Core::RealtimeRoom, Corvane::Core::valueOf;

// The value on which the players of the room agreed. None: there is no room, or it has no such value.
template <class T> std::optional<T> RoomTerms::agreed(const std::string& key) const {
  const RealtimeRoom* room = m_Connection.room();
  return room ? valueOf<T>(room->properties, key) : std::nullopt;
}

// ---- What the player brings

int RoomTerms::heroLevelForMatchmaking() const { return m_Services.heroes->selected->levelForMatchmaking(); }
int RoomTerms::mmDifficulty(const GameModeSetting& mode) const { return m_Services.modes->mmDifficulty(mode); }

int RoomTerms::playedBattles() const {
  return m_Services.playerManager->data.battleAnalytics().GetTotalPlayedBattles();
}

int RoomTerms::constant(MatchmakingConstants::Ids id) const {
  const auto* row = m_Services.tables->tables().need<MatchmakingConstants>().GetRow(id);
  return row ? row->Value : 0;
}

// The code depends on this player's tables and experience. Only players with the same code can meet.
int RoomTerms::GetSpecialLimitCode(int playedBattles) const {
  const auto& rules = m_Services.tables->tables().need<GameplayConstants>();
  const auto reductions = rules.value<std::vector<uint8_t>>(GameplayConstants::Ids::MaxDamageReductionFTUE);
  const int helped = m_Services.gameFlow->StartedGameMode()->GetDamageReductionIndex(playedBattles);
  return GetBattleModifierCode(playedBattles) + 8 * passBotPickHeroLimit() +
         16 * std::min(helped, int(reductions.size()));
}

Properties RoomTerms::CreateGameProperties(const GameModeSetting& mode) const {
  Properties room = fingerprints();
  room[RoomKey::GAME_DEFINITION] = mode.pickedMapName;
  room[RoomKey::SPECIAL_LIMIT] = int32_t(GetSpecialLimitCode(playedBattles()));
  room[RoomKey::FIND_FRIEND_ROOM] = int32_t(0);
  return room;
}

std::string RoomTerms::version() const { return engine::Device::get().appVersion + " " + configFingerprint(); }
Properties RoomTerms::fingerprints() const {
  return {{RoomKey::SIM_VERSION, engine::Device::get().appVersion}, {RoomKey::CONFIG_VERSION, configFingerprint()}};
}

// A checksum of the contents of all that a match is made from, not only of the tables' versions: somebody who changes a
// table by hand may forget its version.
std::string RoomTerms::configFingerprint() const {
  static const uint64_t FILES = checksumOfMatchFiles(engine::Content::folder());
  uint64_t versions = 0, place = 0, cells = FILES;
  for (const auto& [sheet, version] : m_Services.tables->loaded().configs) {
    if (!isMatchSheet(sheet)) continue;
    versions += (uint64_t(version) * 6012343 - 10569974359309400) * ++place;
    const uint64_t own = m_Services.tables->tables().checksumOf(sheet);
    cells = crc64(cells, &own, sizeof own);
  }
  return place ? std::to_string(int64_t(versions + cells)) : "NOT YET LOADED";
}

// ---- What changes the battle

void RoomTerms::Begin(const GameModeSetting& mode, bool isReconnect) {
  if (!isReconnect) clearEffects();
  const std::string& map = mode.pickedMapName;
  const size_t variant = map.find('#', 1);
  m_MapVariant = variant == std::string::npos ? 0 : std::atoi(map.c_str() + variant + 1);
}

void RoomTerms::applyRoom(const Properties& room) {
  if (auto effect = valueOf<uint8_t>(room, RoomKey::BATTLE_EFFECT_1)) m_BattleEffects.first = BattleEffect(*effect);
  if (auto effect = valueOf<uint8_t>(room, RoomKey::BATTLE_EFFECT_2)) m_BattleEffects.second = BattleEffect(*effect);
  if (auto variant = valueOf<int32_t>(room, RoomKey::MAP_VARIANT)) m_MapVariant = *variant;
}

static std::pair<BattleEffect, BattleEffect> effectsOfMode(const GameModeSetting& mode) {
  RuntimeConfig config;
  mode.PrepareBattleModifiers(config);
  return {config.effect1, config.effect2};
}

static constexpr auto DRAWN = BattleEffect(255);

void RoomTerms::GenerateEffects(const GameModeSetting& mode) {
  m_BattleEffects = effectsOfMode(mode);
  if (m_BattleEffects.first != DRAWN) return;
  const int limit = GetBattleModifierCode(GetPlayedBattlesForCurrentGame());
  const NpcsAssetCreator npcs(m_Services.tables->tables(), m_Services.heroes->weapons(),
                              engine::Content::folder("Definitions"), mode);
  m_BattleEffects = m_Services.season->GetRandomBattleEffects(limit, mode, &npcs);
}

int RoomTerms::GetBattleModifierCode(int playedBattles) const {
  const auto fixed = effectsOfMode(*m_Services.gameFlow->StartedGameMode());
  if (fixed.first != DRAWN) return fixed.first != BattleEffect::None || fixed.second != BattleEffect::None;
  const auto& rules = m_Services.tables->tables().need<GameplayConstants>();
  int code = 1;
  for (int limit : rules.value<std::vector<int32_t>>(GameplayConstants::Ids::ModifiersDifficultyLimits)) {
    if (limit < 0 || limit > playedBattles) break;
    code++;
  }
  return code;
}

int RoomTerms::modifiersDifficulty() const {
  if (!m_Connection.isOnline()) return m_Services.gameFlow->cachedModifiersDifficulty();
  return agreed<int32_t>(RoomKey::SPECIAL_LIMIT).value_or(0) & 7;
}

// A room has one hero boss for all of its players.
HeroBossDef RoomTerms::GetHeroBossHero(bool forceDefault) const {
  const RealtimeRoom* room = m_Connection.room();
  if (room && !forceDefault) {
    if (const auto agreed = heroBossOf(room->properties)) return *agreed;
    engine::logError("#NETWORK# the room has no hero boss");
  }
  const Meta::PlayerLegend* ofWeek = m_Services.week ? m_Services.week->hero() : nullptr;
  if (!ofWeek) return {m_Services.heroes->selected->ability(), 0};
  return {ofWeek->ability(), m_Services.heroes->roster().kind(ofWeek->ability()).bossPreset.skinVariant};
}

bool RoomTerms::activeHotw() const { return m_Services.week && m_Services.week->haveActive(); }
bool RoomTerms::activeSh() const { return m_Services.hunt && m_Services.hunt->haveScavengeHunt(); }
std::string RoomTerms::huntTheme() const { return m_Services.hunt ? m_Services.hunt->themeId() : ""; }

// ---- How strong the players of the battle are

int RoomTerms::roomMatchmakingDifficulty() const {
  const IRealtimeObserver* battle = m_Connection.battleObserver();
  return battle ? battle->matchMakingDifficulty() : mmDifficulty(*m_Services.gameFlow->StartedGameMode());
}

int RoomTerms::GetRoomHeroLevel() const {
  return agreed<int32_t>(RoomKey::HERO_LEVEL).value_or(heroLevelForMatchmaking());
}

int RoomTerms::GetPlayedBattlesForCurrentGame() const {
  const IRealtimeObserver* battle = m_Connection.battleObserver();
  return battle ? battle->maxPlayedBattles() : playedBattles();
}

// The tier that the room names counts for all players: their clocks may disagree about the season's current part.
int RoomTerms::maxBoosterTier() const {
  constexpr int WITHOUT_SEASON = 2;
  const int own = m_Services.season->hasSeason() ? m_Services.season->maxBoosterTierInSeasonPart() : WITHOUT_SEASON;
  return std::clamp<int>(agreed<int32_t>(RoomKey::BOOSTER_TIER).value_or(own), 1, BoosterCatalogue::BOOSTER_TIER_MAX);
}

AttachmentSlotsData RoomTerms::GetBotWeaponAttachmentLimits() const {
  AttachmentSlotsData sum;
  int players = 0;
  if (const RealtimeRoom* room = m_Connection.room())
    for (const Corvane::Core::RoomMember* player : presentIn(*room)) {
      auto told = [&](const char* key) {
        constexpr int32_t MOST = 1000;  // higher values count as this one: a player's program may send anything
        const auto value = valueOf<int32_t>(player->properties, key);
        return value ? std::optional(std::clamp(*value, 0, MOST)) : std::nullopt;
      };
      const auto level = told(PlayerKey::GEAR_LEVEL), quality = told(PlayerKey::GEAR_QUALITY),
                 diff = told(PlayerKey::GEAR_DIFFERENCE);
      if (!level || !quality || !diff) continue;
      players++;
      sum.level += *level;
      sum.quality += *quality;
      sum.diff = std::max<int>(sum.diff, *diff);
    }
  if (players == 0) return m_Services.gameFlow->attachmentSlotsData();
  sum.level /= players;
  sum.quality /= players;
  return sum;
}

bool RoomTerms::passBotPickHeroLimit() const {
  return constant(MatchmakingConstants::Ids::BattlesBotNonbaseHero) <
         m_Services.playerManager->data.totalPlayedBattles();
}

bool RoomTerms::UseFriendlyBoost() const {
  return dynamic_cast<const OfflineTeam*>(m_Connection.battleObserver()) && m_Services.gameFlow->NeedBoostedBattle();
}

// ---- Which battle it is, and where the player stands in it

// By this id, the server recognises a battle's result that was reported before.
std::string RoomTerms::GetBattleId() {
  const auto id = agreed<std::string>(RoomKey::BATTLE_ID);
  return id ? *id : GenerateBatlleId();
}

std::string RoomTerms::GenerateBatlleId() {
  char id[40];
  std::snprintf(id, sizeof id, "%" PRId64 "-%06d", int64_t(engine::Time::date()), m_Random.nextInt(1, 1000000));
  return id;
}

uint8_t RoomTerms::GetTeamForPlayer() const {
  if (!m_Services.gameFlow->StartedGameMode()->isPartyMode()) return 255;
  return m_Connection.isOnline()
             ? agreed<uint8_t>(RoomKey::team(m_Services.playerManager->data.playerId())).value_or(255)
             : 0;
}

uint8_t RoomTerms::GetInTeamIndexForPlayer() const {
  return uint8_t(valueOf<int32_t>(m_Connection.ownProperties(), PlayerKey::INTEAM_INDEX).value_or(0));
}

}  // namespace QV::Networking
