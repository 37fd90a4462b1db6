#pragma once
// Makes all that a match needs to start, from the tables, the player's record and a mode.
//
//   MatchBuilder builder(tables, "content/Definitions", player);
//   MatchOrder order{*builder.mode("Plunder"), map};
//   RuntimeConfig config = builder.Build(order, assets, random);
//
// Building reports mistakes of the content and goes on. The caller must check whether any were reported.

#include "framework/content/tables/BotTables.h"
#include "game/gear/match/GearInMatch.h"
#include "game/heroes/roster/HeroRecords.h"
#include "game/match/builders/HeroBossDef.h"
#include "game/match/builders/MatchAssets.h"
#include "game/match/builders/MatchBots.h"
#include "game/match/builders/MatchCast.h"
#include "game/match/builders/SimGameConfig.h"

enum class BattleEffect : uint8_t;

struct MatchOrder {
  GameModeSetting mode;
  AssetRef map;           // its GameMapData
  int botStartIndex = 1;  // slots from here on are bots'
  int matchmakingDifficulty = 0;
  int modifiersDifficulty = 0;
  MatchStrength strength;
  AttachmentSlotsData gear;             // the gear of the match's players; bots get similar gear
  BattleEffect effect1{}, effect2{};    // used if the mode demands no effects of its own
  std::optional<HeroBossDef> heroBoss;  // none: the boss is the player's own hero
  std::vector<BotForGame> bots;         // by slot; empty: the match makes them up
  std::vector<std::string>
      botKinds;  // rows of the bots' table, by slot: how good each bot is; empty: drawn for the difficulty
  // The highest tier of boosters that bots and the boss get: the highest that players can have at this time of the
  // season.
  int maxBoosterTier = BoosterCatalogue::BOOSTER_TIER_MAX;
  bool friendlyBoost = false;  // weak enemies and strong friends, after too many defeats
  uint8_t localTeam = 0;
  bool activeSh = false;             // a scavenger hunt runs
  bool activeHotw = false;           // there is a hero of the week
  bool passBotPickHeroLimit = true;  // bots may play all heroes
};

struct PlayerRecord {
  PlayerCard card;
  HeroesDataRaw heroes;
  BoosterDeckDataRaw boosters;
  AttachmentsInventoryRaw gear;
};

class MatchBuilder {
 public:
  static constexpr int UPDATE_RATE = 60;

  MatchBuilder(ConfigurationsModule& tables, const std::string& definitions,
               PlayerRecord player);  // reads the tables as they are now: once they change, make a new builder

  const std::vector<GameModeSetting>& modes() const { return m_Modes; }
  const GameModeSetting* mode(
      std::string_view name) const;  // by its own name or its game type's; null: there is no such mode

  // The result's `bots` has an entry for each player of the match. Build also adds the assets that come from tables to
  // `assets`. The map, the behaviour graphs and the gadgets must be added separately.
  RuntimeConfig Build(const MatchOrder& order, Assets& assets, RandomSession& random);
  const MatchCast& cast() const { return m_Cast; }  // of the match that was built last
  // The player's own data, which he sends to the others when the match has started.
  RuntimePlayer localPlayer(const MatchOrder& order) const;

 private:
  const HeroKind& selectedHero() const { return *m_Heroes.find(m_Player.heroes.selected); }
  BotKinds initBots(const MatchOrder& order);
  void addBots(const MatchOrder& order, RuntimeConfig& config, const BotKinds& kinds, RandomSession& random) const;
  RuntimePlayer makeBot(const MatchOrder& order, const BotForGame& bot, const BotDifficultyEngine& kind,
                        RandomSession& random) const;
  RuntimePlayer makeHeroBoss(const MatchOrder& order) const;

  ConfigurationsModule& m_Tables;
  std::string m_Definitions;
  PlayerRecord m_Player;
  WeaponCatalogue m_Weapons;
  HeroRoster m_Heroes;
  BoosterCatalogue m_Boosters;
  GearInMatch m_Gear;
  MatchBots m_Bots;
  std::vector<GameModeSetting> m_Modes;
  MatchCast m_Cast;
  const BotWinstreakSettings& m_Winstreaks;
  ShootingVariant m_Shooting{};
  bool m_DashOnButton = false;
};
