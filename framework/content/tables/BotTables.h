#pragma once
// Bots: the kinds of bots, which kinds appear at which difficulty, and the looks and win streaks that they show.

#include "framework/content/config/ConfigurationBase.h"
#include "lockstep/numbers/RandomSession.h"

// A kind of bot. Some game types have a sheet of their own: BotsDeathmatch, BotsPlunder, ...
struct BotsRow {
  COLUMN(std::string, BotID);
  COLUMN(Minmax, ShootReaction);  // seconds
  COLUMN(Minmax, AbilityReaction);
  COLUMN(std::string, CollectNoNeed);  // [min, max] percent: how often it takes items that it doesn't need
  COLUMN(Fixed, CrateDistance);
  COLUMN(Fixed, HPToHeal);  // a fraction of the full hit points, as are all columns whose names end in Live or Limit
  COLUMN(Fixed, AggresiveLive);
  COLUMN(Fixed, ActiveSearchLive);
  COLUMN(Fixed, ItemIgnorDuration);
  COLUMN(Fixed, ItemCollectDuration);
  COLUMN(Minmax, ReviveCheckTime);
  COLUMN(Fixed, NoLamaStateDuration);  // seconds between careless phases ("lama"), when a bot stands still to shoot
  COLUMN(Fixed, LamaStateDuration);
  COLUMN(int32_t, LamaStartProbability);
  COLUMN(std::vector<int32_t>, BoosterRarityChance);  // by rarity
  COLUMN(std::vector<int32_t>, BoosterRarityMax);     // the most boosters of each rarity; below 0: as many as fit
  COLUMN(std::vector<int32_t>, BoosterType);          // weights: defensive, offensive; for slots that take both
  COLUMN(int32_t, DamageMod);                         // percent
  COLUMN(std::vector<int32_t>, WeaponChance);         // weights of the start weapon, premium weapons, offer weapons
  COLUMN(Fixed, SelfAwarenessHpLimit);
  COLUMN(Fixed, SelfAwarenessGadgetHpLimit);
  COLUMN(int32_t, AwarenessOfNearbyEnemies);
  COLUMN(Fixed, FriendlyGadgetHpUsageLimit);
  COLUMN(Fixed, ForceDashOnDangerProbability);
  COLUMN(Fixed, TeamPlayProbability);
  COLUMN(Fixed, AggressiveChasingProbability);
  COLUMN(std::vector<int32_t>, AttachmentSlotOffset);
  COLUMN(std::vector<int32_t>, AttachmentQuality);
  COLUMN(Fixed, SmartShieldUseProbability);
  COLUMN(Fixed, PlayerAwarenessFactor);
  COLUMN(Fixed, ZombieAwarenessFactor);
  COLUMN(Fixed, NpcAwarenessFactor);
  COLUMN(int32_t, HpMod);  // percent
  COLUMN(Fixed, UseVehicleProbability);
  COLUMN(Fixed, MaxVehicleDrivingSeconds);
};
struct Bots : ConfigurationTable<BotsRow> {};

struct BotChance {
  int32_t chance = 0;
  std::string botId;
};
// Columns B1, B2, ... with cells such as 25:Sniper, a weight and a kind of bot. Cells without a weight are left out.
struct BotChances : std::vector<BotChance> {
  static bool fits(std::string_view header);
  void newLine() { clear(); }
  bool read(std::string_view header, std::string_view cell);
};
struct BotGroupsRow {
  COLUMN(int32_t, Difficulty);
  COLUMNS(BotChances, possibleBots);  // the highest weight first
};
struct BotGroups : ConfigurationTable<BotGroupsRow> {
  const BotGroupsRow* GetRow(int32_t matchmakingDifficulty) const;  // none when the table is empty
  void RebuildIndex() override;
};

struct WinStreakGroup {
  int32_t from = 0, to = 0, chance = 0;
};
// Each column is a range of win streaks: its header is the range's upper limit, its cell the weight.
struct WinStreakGroups : std::vector<WinStreakGroup> {
  static bool fits(std::string_view header);
  void newLine() { clear(); }
  bool read(std::string_view header, std::string_view cell);
};
struct BotWinstreakSettingsRow {
  COLUMN(int32_t, Difficulty);
  COLUMNS(WinStreakGroups, groups);
  int32_t GetRandomValue(RandomSession& random) const;
};
struct BotWinstreakSettings : ConfigurationTable<BotWinstreakSettingsRow> {
  const BotWinstreakSettingsRow* GetWinstreakRow(int32_t mmDifficulty) const;
  void RebuildIndex() override;
};

// Weights by which a bot's title, icon and other looks are drawn. In each list, the number at index 2 is the weight of
// Group 2 (CosmeticTables.h).
struct BotCustomizationsRow {
  COLUMN(int32_t, Difficulty);  // the row is for difficulties up to this one
  COLUMN(std::vector<int32_t>, Title);
  COLUMN(std::vector<int32_t>, Icon);
  COLUMN(std::vector<int32_t>, Skin);
  COLUMN(std::vector<int32_t>, Trail);
  COLUMN(std::vector<int32_t>, DropPod);

  int32_t GetRandomTitleGroup(RandomSession& random) const;
  int32_t GetRandomIcoGroup(RandomSession& random) const;
  int32_t GetRandomSkinGroup(RandomSession& random) const;
  int32_t GetRandomTrailGroup(RandomSession& random) const;
  int32_t GetRandomPodGroup(RandomSession& random) const;
};
struct BotCustomizations : ConfigurationTable<BotCustomizationsRow> {
  const BotCustomizationsRow* GetCustomizationRow(int32_t mmDifficulty) const;
};

// A random index, drawn by the weights; 0 when all weights are 0.
size_t drawWeighted(std::span<const int32_t> weights, RandomSession& random);
