#pragma once
// What the match client chooses for a game type: players per team, the mode's own numbers, the play zone, drops and
// in-match events. Parts of RuntimeConfig.

#include <variant>
#include <vector>

#include "lockstep/state/Record.h"

struct PlunderingGameModeConstants {
  uint16_t duration = 0;  // seconds
  bool reviveAllowed = false;
  uint8_t bigCoinValueMin = 0;
  uint8_t bigCoinValueMax = 0;
  uint8_t playerCoins = 0;                    // percent of his coins that a dying player loses
  uint8_t playerOverCoins = 0;                // coins that he drops in addition to those that he loses
  std::array<uint8_t, 2> indexedCoinCount{};  // coins in a small crate and in a big one
  std::vector<Vec2> coinPrespawnsPositions;
  uint8_t coinRespawnInterval = 0;  // seconds
  FIELDS(duration, reviveAllowed, bigCoinValueMin, bigCoinValueMax, playerCoins, playerOverCoins, indexedCoinCount,
         coinPrespawnsPositions, coinRespawnInterval)
};

struct HeadHunterModeData {
  uint8_t killsToWin = 0;
  uint16_t duration = 0;  // seconds
  bool reviveAllowed = false;
  FIELDS(killsToWin, duration, reviveAllowed)
};

struct PayloadGameModeData {
  uint16_t duration = 0;  // seconds
  Fixed moveSpeed;
  Fixed rotateSpeed;  // radians per second
  Fixed controlRadius;
  FIELDS(duration, moveSpeed, rotateSpeed, controlRadius)
};

struct TeamBattleModeData {
  int32_t wins = 0;  // rounds that a team must win to win the match
  bool allowRevive = false;
  FIELDS(wins, allowRevive)

  int maxRounds() const { return 2 * wins + 1; }  // a match takes fewer rounds, unless some end in a draw
};

struct BaseGameModeData {
  uint8_t teamSize = 1;  // below 2: everybody for himself
  bool playerImortality = false;
  std::vector<Vec2> playerPrespawnsPositions;  // by slot
  std::variant<std::monostate, PlunderingGameModeConstants, HeadHunterModeData, PayloadGameModeData, TeamBattleModeData>
      mode;
  FIELDS(teamSize, playerImortality, playerPrespawnsPositions, mode)

  // The numbers of a mode; null if the match has another one. For example:
  //   if (auto* plunder = config.modeData.as<PlunderingGameModeConstants>())
  template <class Mode> const Mode* as() const { return std::get_if<Mode>(&mode); }
  void Serialize(FrameSerializer& s);
};

// How a circle shrinks. Times in seconds.
struct ReducingSettings {
  Fixed mapLastScaleStepDuration;
  Fixed mapScaleStepDuration;
  Fixed mapNoscaleTime;
  Fixed mapScaledownSteps;
  Fixed mapFirstChangeAfter;
  FIELDS(mapLastScaleStepDuration, mapScaleStepDuration, mapNoscaleTime, mapScaledownSteps, mapFirstChangeAfter)
};

struct RedicingDataWithLimit {
  ReducingSettings reducing;
  Fixed mapAreaSize;        // radius of the round's first circle, as a share: 1 reaches the map's farthest corner
  int32_t playerLimit = 0;  // the round ends when so many players are left
  FIELDS(reducing, mapAreaSize, playerLimit)
};

struct MapNoCircle {
  FIELDS()
};

struct MapReducing {
  Fixed minMapCircleSize;
  ReducingSettings reducingData;
  FIELDS(minMapCircleSize, reducingData)
};

struct MapReducingMultiround {
  Fixed minMapCircleSize;
  std::vector<RedicingDataWithLimit> roundData;
  FIELDS(minMapCircleSize, roundData)
};

struct MapSettings {
  std::variant<MapNoCircle, MapReducing, MapReducingMultiround> kind;
  FIELDS(kind)

  template <class Kind> const Kind* as() const { return std::get_if<Kind>(&kind); }
  void Serialize(FrameSerializer& s);
};

// A drop table. One entry for each chance, so that an item listed twice is twice as likely.
struct ItemDropChances {
  static constexpr uint8_t NO_ITEM = 255;

  std::vector<uint8_t> chances;  // item numbers: 0 to 3 the common items, from 4 on the gadgets, 15: none; ascending
  FIELDS(chances)

  uint8_t GetRandomItemIndex(RandomSession& rng) const;  // an empty table uses no random number
  void Serialize(FrameSerializer& s);
};

struct ItemDropGroup {
  std::vector<uint8_t> skinToDrop;  // for each skin, the index of its table in dropChances
  std::vector<ItemDropChances> dropChances;
  FIELDS(skinToDrop, dropChances)

  int SkinToIndex(int skin) const { return size_t(skin) < skinToDrop.size() ? skinToDrop[size_t(skin)] : -1; }
  uint8_t GetRandomItemIndex(RandomSession& rng, int skin) const;
};

struct HeroBossSettings {
  uint8_t oneTime = 0;  // most hero bosses at the same time
  uint8_t total = 0;    // most hero bosses in a match
  int32_t afterStartFrames = 0;
  int32_t respawnFrames = 0;
  FIELDS(oneTime, total, afterStartFrames, respawnFrames)
};

// Waves of zombies that come for every player.
struct AmbushEvent {
  struct SpawnNode {
    uint8_t zombieSkin = 0;
    uint8_t count = 0;
    FIELDS(zombieSkin, count)
  };
  struct SpawnDefinition {
    std::vector<SpawnNode> zombies;
    FIELDS(zombies)
    uint8_t totalSum() const;
    void Serialize(FrameSerializer& s);
  };
  std::vector<SpawnDefinition> toSpawn;  // the last one repeats
  uint16_t firstDuration = 0;            // seconds from the start to the first wave
  uint16_t minBetween = 0;
  uint16_t maxBetween = 0;
  FIELDS(toSpawn, firstDuration, minBetween, maxBetween)

  void Serialize(FrameSerializer& s);
};

// Tokens on the map and from whatever dies. Chances in percent.
struct ScavengeHuntEvent {
  std::vector<uint8_t> merceneryChances;  // one for each table in RuntimeConfig::mercenaryDrops
  std::vector<uint8_t> zombieChances;     // one for each table in RuntimeConfig::zombieDrops
  uint8_t playerChance = 0;
  uint8_t smallCrateChance = 0;
  uint8_t bigCrateChance = 0;
  uint8_t prespawn = 0;
  uint8_t maxSpawned = 0;
  int32_t spawnInterval = 0;  // frames
  FIELDS(merceneryChances, zombieChances, playerChance, smallCrateChance, bigCrateChance, prespawn, maxSpawned,
         spawnInterval)

  void RecomputeByMapSize(int size);  // `size`: the map's width times its height
};

struct IngameEvent {
  std::variant<std::monostate, AmbushEvent, ScavengeHuntEvent> kind;
  FIELDS(kind)

  template <class Kind> const Kind* as() const { return std::get_if<Kind>(&kind); }
  void Serialize(FrameSerializer& s);
};
