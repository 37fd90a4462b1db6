// The form in which the server sends the player's progress: seasons, passes, trophies and the like.
#include "framework/basics/ColorJson.h"
#include "game/progression/BattleBonusManager.h"
#include "game/progression/SeasonManager.h"
#include "game/progression/SeasonPassManager.h"
#include "game/progression/TrophyManager.h"
#include "game/progression/TrophyRoadManager.h"
#include "game/progression/XpPoolManager.h"
#include "game/requests/RewardRecord.h"

namespace QV::Meta {

// Each fields() ties the JSON keys to the members they fill. The keys are agreed with the server,
// so a member can be renamed freely but a key can't. Here {"tr": 5, "at": 50} sets trophies to 5
// and allTimeTrophies to 50.
template <class Each> void fields(HeroTrophiestDataRaw& r, Each each) {
  each("tr", r.trophies);
  each("lt", r.lastTrophies);
  each("at", r.allTimeTrophies);
}
// "trophies" holds a record for each hero, found by the hero's name, while "overall" is a single
// number for the player.
template <class Each> void fields(PlayerTrophiesDataRaw& r, Each each) {
  each("rank", r.rank);
  each("bestRank", r.bestThisSeasonRank);
  each("rankAll", r.bestOverallRank);
  each("trophies", r.heroesTrophies);
  each("overall", r.overAllTrophies);
  each("maxTrophyAll", r.maxInAllSeasons);
  each("vipProt", r.vipProtectionUsed);
  each("adProt", r.adLossProtection);
  each("crateTrophies", r.crateTrophies);
  each("crateClaimed", r.crateClaimed);
  each("showRankUp", r.showRankUp);
  each("lastPosition", r.lastPosition);
  each("lastRank", r.lastRank);
  each("lastvisnum", r.lastSeasonVisbileNumber);
  each("rankReward", r.rewards);
}
template <class Each> void fields(TrophyRoadDataRaw& r, Each each) { each("cl", r.claimedLevels); }
template <class Each> void fields(XpPoolRaw& r, Each each) {
  each("xp", r.xp);
  each("time", r.onTimestamp);
  each("ad", r.watchedAds);
  each("dbl", r.xpDoubler);
  each("ust", r.fullyUsed);
}

// Has no JSON_RECORD line of its own, because it is read as a part of AdsData.
template <class Each> void fields(AdsData::BattleInterstitial& r, Each each) {
  each("lastShowedBattleCount", r.lastShowedBattleCount);
  each("nextShowTime", r.nextShowTime);
  each("denyByPurchase", r.denyByPurchase);
}
template <class Each> void fields(AdsData& r, Each each) {
  each("rewardedSkip", r.rewardedSkip);
  each("battleInterstitialData", r.battleInterstitialData);
}
// "next" is a total, not a distance: 45 means that the crate is due once the player has 45 battles
// in all, however many he has now.
template <class Each> void fields(BattleCrateData& r, Each each) {
  each("next", r.battlesToShow);
  each("today", r.showToday);
  each("buckShow", r.showBucksToday);
}

template <class Each> void fields(RankDefinition& r, Each each) {
  each("l", r.limit);
  each("r", r.rewards);
}
// Both lists use RankDefinition, so "l" means trophies under "base" but a place on the board under
// "champ". The order of "champ" matters: playersInChampion() takes the last limit, so 10, 50, 200
// gives 200.
template <class Each> void fields(RankConfig& r, Each each) {
  each("base", r.baseRanks);
  each("champ", r.championRank);
}
// The three rewards are optional. One tier with "p" is enough for IsLegendaryPlusVariant() to
// return true for the season.
template <class Each> void fields(SeasonPassDefinitionNodeRaw& r, Each each) {
  each("xp", r.xpToClaim);
  each("r", r.reward);
  each("l", r.legendaryReward);
  each("p", r.plusReward);
}
// The values belong to the ids in pairs: "value" to baseIapId, "valueFull" to fullIapId,
// "valueBundle" to onlyBundleIapId.
template <class Each> void fields(PassIaps& r, Each each) {
  each("baseIapId", r.baseIapId);
  each("value", r.value);
  each("fullIapId", r.fullIapId);
  each("valueFull", r.valueFull);
  each("onlyBundleIapId", r.onlyBundleIapId);
  each("valueBundle", r.valueBundle);
  each("bundledTiers", r.bundledTiers);
}
// The player's own progress in the pass; the tiers themselves come with the season, under "pass".
// Keys need to be unique only within a record: "cl" is claimedLegendary here, but claimedLevels in
// TrophyRoadDataRaw.
template <class Each> void fields(SeasonPassDataRaw& r, Each each) {
  each("lp", r.legendaryPassState);
  each("lps", r.legendaryPassOfferShown);
  each("xp", r.xp);
  each("tier", r.currentTier);
  each("cr", r.claimedPass);
  each("cl", r.claimedLegendary);
  each("cp", r.claimedPlus);
}
template <class Each> void fields(SeasonUiSettings& r, Each each) {
  each("gradientColors", r.gradientColors);
  each("themeColor", r.themeColor);
  // May be empty: SeasonManager::OnLoaded() then puts the season's "img" in its place.
  each("image", r.primaryIconTexture);
  each("bg", r.bgTexture);
  each("loading", r.loadingImage);
  each("mainBg", r.mainScreenBg);
}
template <class Each> void fields(SeasonDataRaw& r, Each each) {
  each("seasonNumber", r.seasonNumber);
  each("visibleNumber", r.visibleNumber);
  each("startTimestamp", r.startTimestamp);
  each("endTimestamp", r.endTimestamp);
  each("partDuration", r.partDuration);
  each("timezoneDiff", r.timezoneDiff);
  each("battleModifiers", r.battleModifiers);
  each("ranks", r.ranks);
  each("locId", r.nameLocId);
  each("img", r.imageName);
  each("ssnUi", r.seasonUiSettings);
  each("mastery", r.masteryPathData);
  each("pass", r.seasonPassData);
  each("passIaps", r.seasonPassIapData);
  each("passLastAdd", r.passLastIncrease);
}

// Only the outer records are listed. Those inside them, such as RankConfig or PassIaps, are
// reached through the fields() of their owner.
JSON_RECORD(PlayerTrophiesDataRaw)
JSON_RECORD(TrophyRoadDataRaw)
JSON_RECORD(XpPoolRaw)
JSON_RECORD(AdsData)
JSON_RECORD(BattleCrateData)
JSON_RECORD(SeasonDataRaw)
JSON_RECORD(SeasonPassDataRaw)

}  // namespace QV::Meta
// Stands outside QV::Meta because Color belongs to the namespace engine.
JSON_RECORD(engine::Color)
