#pragma once
// What bots and NPCs know. What they decide follows from their behaviour graphs: see Behaviour.h.

#include "lockstep/machines/MachineAgent.h"
#include "simulation/model/InterestItem.h"

class Frame;
struct BotDifficultyDefinition;
struct LiveData;

// The bot of a player slot. It is an entity of its own, not its character, and plays by setting the control bits.
struct PlayerBot {
  enum Control : uint8_t { MOVING = 1, USE_DASH = 2, SHOOTING = 4, STUCK = 8, MULTIPLE_ENEMIES_NEARBY = 16 };
  static constexpr int8_t NO_ABILITY = -1, NO_PATH = -1;

  uint8_t collectorProbability = 0;  // percent: chance to take items that it doesn't need
  uint8_t controlFlags = 0;
  uint8_t difficulty = 0;           // row of BotDifficulties
  uint8_t holder = 0;               // number of the player slot that the bot plays
  uint8_t shootReactionFrames = 0;  // to wait before it may press or release the trigger
  int8_t abilityCode = NO_ABILITY;  // what it will use next, as PlayerAbilityManager::DoAbility takes it
  int8_t pathIndex = NO_PATH;
  int8_t rotateAngleSign = 0;  // the side on which it passes obstacles and strafes
  int8_t usedPathPoints = 0;
  int16_t lamaTimer = 0;  // above 0: frames for which the bot still plays carelessly
  int16_t reviveCheckIn = 0;
  uint16_t botStuckFrames = 0;
  uint16_t botStuckFramesDelay = 0;
  uint16_t ridingFrames = 0;
  Bool32 smallerDecisionFrame;
  Bool32 validMainTarget;
  EntityRef chasingTargetEntity;
  EntityRef targetEntity;
  Fixed abilityTimer;  // seconds, like all timers below
  Fixed botReactionTimer;
  Fixed dashAngle;
  Fixed dashTimer;
  Fixed decisionTimer;
  Fixed itemPickTimer;  // above 0 it ignores items, below 0 it collects them
  Fixed moveAngle;
  Fixed runAwayTimer;
  Fixed vehicleIgnoreTimer;  // above 0 it ignores cars, below 0 it may take them
  Vec2 computeFromPosition;
  Vec2 dangerEntityPosition;
  Vec2 mainTargetPosition;
  Vec2 nonLimitedTarget;
  std::array<Vec2, 6> pathPoints{};
  Vec2 previousPosition;
  Vec2 rawStartPosition;
  Vec2 rawTargetPosition;
  InterestItem interestEntity;
  MachineAgent HFSMAgent;
  FIELDS(collectorProbability, controlFlags, difficulty, holder, shootReactionFrames, abilityCode, pathIndex,
         rotateAngleSign, usedPathPoints, lamaTimer, reviveCheckIn, botStuckFrames, botStuckFramesDelay, ridingFrames,
         smallerDecisionFrame, validMainTarget, chasingTargetEntity, targetEntity, abilityTimer, botReactionTimer,
         dashAngle, dashTimer, decisionTimer, itemPickTimer, moveAngle, runAwayTimer, vehicleIgnoreTimer,
         computeFromPosition, dangerEntityPosition, mainTargetPosition, nonLimitedTarget, pathPoints, previousPosition,
         rawStartPosition, rawTargetPosition, interestEntity, HFSMAgent)

  bool is(Control control) const { return controlFlags & control; }
  void set(Control control, bool on) { controlFlags = uint8_t(on ? controlFlags | control : controlFlags & ~control); }
  bool moving() const { return is(MOVING); }
  bool useDash() const { return is(USE_DASH); }
  bool shooting() const { return is(SHOOTING); }
  bool stuck() const { return is(STUCK); }
  bool multipleEnemiesNearby() const { return is(MULTIPLE_ENEMIES_NEARBY); }

  // Makes the bot run away, unless it feels strong or runs already.
  void noticeDanger(Frame& f, const BotDifficultyDefinition& level, const LiveData& live, Vec2 danger, bool isScared,
                    bool ignoreHp);
};

// Where a mover (a drone, clone, spiderling, mercenary or zombie) goes.
struct AiTargeting {
  enum Flags : uint8_t { MOVE_ENDED = 1, NEED_MOVE = 2 };

  uint8_t moveingFlags = 0;
  EntityRef AIToFollow;
  Fixed AITimer;  // seconds to the next plan
  Fixed moveSpeed;
  Vec2 AIMainTarget;
  FIELDS(moveingFlags, AIToFollow, AITimer, moveSpeed, AIMainTarget)

  bool moveEnded() const { return moveingFlags & MOVE_ENDED; }
  bool needMove() const { return moveingFlags & NEED_MOVE; }
  void set(Flags flag, bool on) { moveingFlags = uint8_t(on ? moveingFlags | flag : moveingFlags & ~flag); }
};

// Moves towards its target at `speed`, as a dome follows its hero.
struct FollowTarget {
  EntityRef toFollow;
  Fixed speed;
  FIELDS(toFollow, speed)
};

// A mercenary.
struct SimpleNPC {
  uint8_t skin = 0;      // its place in NpcDefinitions::definitions
  uint16_t toSpawn = 0;  // frames until it has appeared; 0: it is in play
  MachineAgent agent;
  FIELDS(skin, toSpawn, agent)
};

struct Zombie {
  uint8_t skin = 0;      // its place in NpcDefinitions::zombies
  uint16_t toSpawn = 0;  // frames until it has appeared; 0: it is in play
  MachineAgent agent;
  FIELDS(skin, toSpawn, agent)
};

// Runs to the nearest enemy and explodes.
struct Spiderling {
  uint16_t damage = 0;
  int32_t startFrame = 0;
  MachineAgent agent;
  FIELDS(damage, startFrame, agent)
};
