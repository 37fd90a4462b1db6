#pragma once
// For some weeks, a season sets the game's looks, its ranks, and the effects that battles may have. It has four parts,
// each of which allows better boosters. All of it comes from the server.

#include "engine/core/Vector.h"
#include "game/flow/player/PlayerPart.h"

class GameModeSetting;
class NpcsAssetCreator;
enum class BattleEffect : uint8_t;

namespace QV {
class IHeroBosses;
}

namespace QV::Meta {

struct RankDefinition {
  int32_t limit = 0;  // trophies that it takes; for champions, the last place on the board that gets the rewards
  std::vector<Server::RewardDataRaw> rewards;
};
struct RankConfig {
  std::vector<RankDefinition> baseRanks, championRank;
  int championRankNumber() const { return int(baseRanks.size()); }
  int playersInChampion() const { return championRank.empty() ? 0 : championRank.back().limit; }
};

struct SeasonPassDefinitionNodeRaw {  // a tier of the pass
  int32_t xpToClaim = 0;              // experience from the tier before to this one
  std::optional<Server::RewardDataRaw> reward, legendaryReward, plusReward;
};
struct PassIaps {  // products of the store, and for each what it is worth, in percent of its price
  std::string baseIapId, fullIapId, onlyBundleIapId;
  int32_t value = 0, valueFull = 0, valueBundle = 0;
  int32_t bundledTiers = 0;
};

struct SeasonUiSettings {                     // an empty field means the usual look
  std::vector<engine::Color> gradientColors;  // behind the season's pass, from top to bottom
  std::optional<engine::Color> themeColor;
  std::string primaryIconTexture, bgTexture;  // pictures of the pass, by name or link: icon, background
  std::string loadingImage, mainScreenBg;     // templates of 3D scenes behind the loading screen and the main screen
};

struct SeasonDataRaw {
  int32_t seasonNumber = 0, visibleNumber = 0;  // players see visibleNumber
  int64_t startTimestamp = 0, endTimestamp = 0;
  int64_t partDuration = 0;  // seconds
  int32_t timezoneDiff = 0;  // hours east of UTC: the season's days begin at midnight there
  std::map<std::string, std::vector<std::string>> battleModifiers;  // effects, and which others may go with each
  RankConfig ranks;
  std::string nameLocId, imageName;
  SeasonUiSettings seasonUiSettings;
  JsonPart masteryPathData;  // read by MasteryManager
  std::vector<SeasonPassDefinitionNodeRaw> seasonPassData;
  PassIaps seasonPassIapData;
  // The last tier can be earned repeatedly. Each time, it takes this much more experience than the time before.
  int32_t passLastIncrease = 0;

  int64_t GetNextSeasonMidnight(int64_t now) const;
  int64_t GetPreviousSeasonMidnigh(int64_t now) const;
  bool IsLegendaryPlusVariant() const;
};

class SeasonManager : public GameManager, public PlayerPart<SeasonManager, SeasonDataRaw>, public IRefreshReason {
 public:
  static constexpr int MAX_SEASON_PARTS = 4, showMainScreenExpireInSeconds = 2 * 86400;
  NEEDS(m_Tables, m_HeroBosses)
  void Construct(PlayerManager& playerManager);
  engine::Task<> InitAsync() override;
  bool needsNewData(bool) const override { return hasSeason() && secondsToEnd() < 1; }

  const SeasonDataRaw& rawData() const { return m_RawData; }
  bool hasSeason() const { return m_RawData.seasonNumber > 0; }
  int seasonPart() const;  // 1 to 4; -1: no season is known yet
  int maxBoosterTierInSeasonPart() const { return seasonPart() + 1; }
  int secondsToEnd() const;
  int secondsToNewPart() const;
  bool isLastSeasonPart() const { return m_RawData.partDuration >= secondsToEnd(); }
  int seasonNumber() const { return m_RawData.visibleNumber; }
  std::string seasonNameLocalization() const;
  void ForceExpire() { m_RawData.endTimestamp = 0; }  // a battle's result told that the next season has begun

  // ---- The effects of battles
  using Effects = std::pair<BattleEffect, BattleEffect>;
  // Two of the season's effects that the mode allows, each less difficult than `limit`. Some effects need certain NPCs:
  // `npcs` says which ones the match has; null: that isn't known.
  Effects GetRandomBattleEffects(int limit, const GameModeSetting& mode, const NpcsAssetCreator* npcs) const;
  static bool IsValidBattleEffect(BattleEffect effect, const GameModeSetting& mode, const NpcsAssetCreator* npcs);
  static bool CanEffenctsTogether(BattleEffect one, BattleEffect other);
  std::optional<engine::Color> GetEffectGuiColor(BattleEffect effect) const;  // none: the table has no colour for it

 protected:
  void OnLoaded() override;

 private:
  engine::Ref<TablesModule> m_Tables;
  engine::OptionalRef<IHeroBosses> m_HeroBosses;
};

}  // namespace QV::Meta
