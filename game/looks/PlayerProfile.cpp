/*
 * Turns the raw counters of a profile into the figures to show, and reads and writes its heroes as
 * JSON. Sums and favourites are computed anew on each call, with `season` choosing between the
 * season's counters and the all-time ones. The getters by slot accept a slot that the profile
 * doesn't have and answer null or 0.
 */
#include "game/looks/PlayerProfile.h"

#include "framework/content/config/JsonRecord.h"
#include "game/flow/player/BattleAnalyticsData.h"

namespace QV::Meta {

using Heroes = decltype(PlayerProfileData::heroes);
// Adds heroes in the order of the JSON members, which the ordered map keeps; GetFavouriteHero
// settles ties by that order.
static void readJson(const nlohmann::json& from, Heroes& heroes) {
  for (const auto& [id, hero] : jsonfields::members(from)) jsonfields::read(*hero, heroes[id]);
}
static void writeJson(nlohmann::json& to, Heroes& heroes) {
  jsonfields::makeObject(to);
  for (auto& [id, hero] : heroes) jsonfields::write(jsonfields::member(to, id.c_str()), hero);
}
JSON_RECORD(PlayerProfileData)

int PlayerProfileHeroData::GetBattlesPlayed(bool season) const {
  int sum = 0;
  for (const auto& [weapon, battles] : weaponBattles) sum += season ? battles.seasonBattles : battles.totalBattles;
  return sum;
}

std::string PlayerProfileHeroData::GetFavouriteWeapon() const {
  std::string favourite;
  int most = 0;
  // A weapon needs strictly more battles than the best so far, so those with 0 are passed over,
  // and of equals the first by name wins.
  for (const auto& [weapon, battles] : weaponBattles)
    if (battles.totalBattles > most) {
      most = battles.totalBattles;
      favourite = weapon;
    }
  return favourite;
}

const AttachmentRaw* PlayerProfileHeroData::GetWeaponAttachmentForSlot(size_t slotId) const {
  return slotId < equippedAttachments.size() ? &equippedAttachments[slotId] : nullptr;
}

std::string PlayerProfileData::GetFavouriteHero(bool season) const {
  auto favourite = std::max_element(heroes.begin(), heroes.end(), [season](auto& one, auto& other) {
    return one.second.GetBattlesPlayed(season) < other.second.GetBattlesPlayed(season);
  });
  return favourite == heroes.end() ? "" : favourite->first;
}

PlayerProfileBattles PlayerProfileData::GetBattles(bool season) const {
  PlayerProfileBattles all;
  int most = 0;
  for (const auto& [mode, stats] : gameModesData) {
    if (!Analytics::BattleAnalyticsData::IsCountedInAllPlayedBattles(mode)) continue;
    const int played = season ? stats.seasonPlayed : stats.played;
    all.played += played;
    all.won += season ? stats.seasonWins : stats.wins;
    // The first counted mode is taken even with 0 battles; later ones must beat `most`, which is
    // therefore raised only afterwards. Modes with 0, 4 and 4 battles give the second as
    // favourite, and 8 played.
    if (all.favouriteMode.empty() || played > most) all.favouriteMode = mode;
    most = std::max(most, played);
  }
  return all;
}

int PlayerProfileData::GetTrophies(bool season) const {
  int sum = 0;
  for (const auto& [id, hero] : heroes) sum += season ? hero.trophiesSeason : hero.trophiesAllTime;
  return sum;
}

int PlayerProfileData::GetWeaponAttachmentSlotLevel(size_t slotId) const {
  return slotId < attachmentSlotLevels.size() ? attachmentSlotLevels[slotId] : 0;
}

}  // namespace QV::Meta
