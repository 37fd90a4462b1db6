#pragma once
// How well bots play. A bot's preset names one of these difficulties by its index.

#include <vector>

#include "lockstep/numbers/RandomSession.h"
#include "lockstep/state/Assets.h"
#include "lockstep/state/Record.h"

// Limits are fractions of the full health. Most of them are compared with hit points plus armour. A probability is a
// number from 0 to 1 if it is a Fixed, and percent if it is an int32_t. Times are seconds. "Lama" is a phase in which
// the bot plays carelessly.
struct BotDifficultyDefinition {
  Fixed shootReactionTimeMin, shootReactionTimeMax;
  Fixed abilityReactionTimeMin, abilityReactionTimeMax;
  Fixed reviveReactionTimeMin, reviveReactionTimeMax;
  int32_t collectNoNeededItemProbabilityMin = 0;  // percent
  int32_t collectNoNeededItemProbabilityMax = 0;
  Fixed checkCrateDistance;
  Fixed hpFractToForceHeal;
  Fixed aggresiveLiveLimit;
  Fixed activeSearchLiveLimit;
  Fixed itemIgnoringDurationMedian;
  Fixed itemCollectingDurationMedian;
  Fixed lamaDurationMedian;
  Fixed notLamaDurationMedian;
  int32_t lamaProbability = 0;  // percent
  int32_t damageMod = 0;        // percent more that it deals
  int32_t hpMod = 0;            // percent more that it has
  Fixed SelfAwarenessHpLimit;
  Fixed SelfAwarenessGadgetHpLimit;
  // If more enemies than this are near it, the bot sets MULTIPLE_ENEMIES_NEARBY.
  int32_t AwarenessOfNearbyEnemies = 0;
  Fixed PlayerAwarenessFactor;  // how dangerous a player seems; the next two: an NPC, a zombie
  Fixed NpcAwarenessFactor;
  Fixed ZombieAwarenessFactor;
  Fixed FriendlyGadgetHpUsageLimit;
  Fixed ForceDashOnDangerProbability;
  Fixed TeamPlayProbability;
  Fixed AggressiveChasingProbability;
  Fixed SmartShieldUseProbability;
  Fixed UseVehicleProbability;
  Fixed MaxVehicleRidingTime;

  // The following values are computed from those above.
  Fixed checkCrateDistanceSqrt;  // the distance squared
  int32_t shootReactionFramesMin = 0, shootReactionFramesMax = 0;
  int32_t reviveReactionFramesMin = 0, reviveReactionFramesMax = 0;
  FIELDS(shootReactionTimeMin, shootReactionTimeMax, abilityReactionTimeMin, abilityReactionTimeMax,
         reviveReactionTimeMin, reviveReactionTimeMax, collectNoNeededItemProbabilityMin,
         collectNoNeededItemProbabilityMax, checkCrateDistance, hpFractToForceHeal, aggresiveLiveLimit,
         activeSearchLiveLimit, itemIgnoringDurationMedian, itemCollectingDurationMedian, lamaDurationMedian,
         notLamaDurationMedian, lamaProbability, damageMod, hpMod, SelfAwarenessHpLimit, SelfAwarenessGadgetHpLimit,
         AwarenessOfNearbyEnemies, PlayerAwarenessFactor, NpcAwarenessFactor, ZombieAwarenessFactor,
         FriendlyGadgetHpUsageLimit, ForceDashOnDangerProbability, TeamPlayProbability, AggressiveChasingProbability,
         SmartShieldUseProbability, UseVehicleProbability, MaxVehicleRidingTime, checkCrateDistanceSqrt,
         shootReactionFramesMin, shootReactionFramesMax, reviveReactionFramesMin, reviveReactionFramesMax)

  uint8_t drawShootReaction(RandomSession& rng) const {
    return uint8_t(std::min(rng.nextInt(shootReactionFramesMin, shootReactionFramesMax), 255));
  }

  void InitForGame(int updateRate) {
    checkCrateDistanceSqrt = checkCrateDistance * checkCrateDistance;
    shootReactionFramesMin = (shootReactionTimeMin * updateRate).floor();
    shootReactionFramesMax = (shootReactionTimeMax * updateRate).floor();
    reviveReactionFramesMin = (reviveReactionTimeMin * updateRate).floor();
    reviveReactionFramesMax = (reviveReactionTimeMax * updateRate).floor();
  }
};

class BotDifficulties : public Asset {
 public:
  static constexpr AssetRef ID{106};

  std::vector<BotDifficultyDefinition> difficultities;
  FIELDS(difficultities)

  // A number beyond the last one means the last one.
  const BotDifficultyDefinition& operator[](uint8_t number) const {
    static const BotDifficultyDefinition plain;
    return difficultities.empty() ? plain : difficultities[std::min<size_t>(number, difficultities.size() - 1)];
  }
};
