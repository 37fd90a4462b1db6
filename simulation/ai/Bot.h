#pragma once
// What the leaves of a bot's graph work with. A leaf takes a Bot, or a BotOnField if it needs the bot's character; such
// a leaf isn't run while there is none:
//
//   struct IsOutOfAmmo {
//     bool Decide(BotOnField& bot) const { return bot.weapon().ammo < 1; }
//   };
//   addBotLeaf<IsOutOfAmmo>(leaves, "IsOutOfAmmo");

#include "lockstep/machines/Leaves.h"
#include "simulation/field/PlayZone.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/BotDifficulties.h"
#include "simulation/model/Frame.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WeaponComponents.h"

class GameMapData;

struct Bot {
  Frame& f;
  PlayerBot& mind;
  PlayerHolder& holder;
  const BotDifficultyDefinition& difficulty;

  static Bot* of(Frame& f, EntityRef bot);  // the pointer is good until the next call

  EntityRef character() const { return holder.character; }
  template <class T> T* get() const { return f.get<T>(holder.character); }
  bool isDecisionFrame() const { return mind.smallerDecisionFrame; }
  bool isHuntingInTeam() const { return f.Config().gameType == GameType::HeadHunter && f.Config().IsTeamGame(); }
};

// A bot with a character on the field.
struct BotOnField : Bot {
  PlayerCharacter& hero;
  Transform2D& transform;
  TransformVertical& vertical;
  LiveData& live;
  AimData& aim;
  PlayerAbilityManager& manager;
  RandomSession& rng;  // the character's own

  static BotOnField* of(Frame& f, EntityRef bot);

  Vec2 position() const { return transform.Position; }
  PlayZone zone() const { return PlayZone(f); }
  const GameMapData& map() const;
  const WeaponAttack& attack() const;
  int strength() const { return live.hp + live.kevlar; }
  bool isStrongerThan(Fixed part) const { return Fixed(strength()) > part * live.maxHP; }
  bool isMinigunRunning() const { return manager.HaveActive(PlayerAbility::Minigun); }
  bool isShooting() const;  // its gun fires
  bool staysToShoot() const { return aim.shootingMethod == ShootingVariant::StayToShoot; }
  bool hasFreeGadgetSlot() const;
  // 1 or -1: the side on which the bot passes what is in its way, and strafes round enemies.
  int side() const { return (mind.rotateAngleSign > 0) - (mind.rotateAngleSign < 0); }

  bool isCharacter(EntityRef entity) const { return f.has<PlayerCharacter>(entity); }
  bool isAimingAtCharacter() const { return isCharacter(aim.aimed); }
  bool isEnemy(PlayerRef owner) const;   // whom it may shoot
  bool isFriend(PlayerRef owner) const;  // of its team
  const Vec2* positionOf(EntityRef entity) const;

  // The pace of a routine: counts down, and is true when the routine's turn has come. At the end of its turn, the
  // routine sets the time to the next one.
  bool isDue();
  void actAgainIn(Fixed low, Fixed high) { mind.botReactionTimer = rng.nextFixed(low, high); }
  void actAgain();  // the next turn comes soon if the bot has no target, later if it has one

  bool hasPath() const { return mind.pathIndex >= 0 && mind.pathIndex < mind.usedPathPoints; }
  void goTo(Vec2 point) {
    mind.mainTargetPosition = point;
    mind.validMainTarget = true;
  }
};

// Keeps each bot's Bot and BotOnField from one leaf to the next, as a bot runs some twenty leaves in a tick. They are
// made anew when the bot or its character has gained or lost a component.
struct BotsAtWork {
  struct Known {
    EntityRef entity, character;
    uint64_t changes = 0;                     // entities.changes() at the last look
    std::array<uint64_t, 2> ownChanges = {};  // changesOf() the bot and its character, at the last look
    std::optional<Bot> bot;
    std::optional<BotOnField> onField;
  };

  static Known& find(Frame& f, EntityRef entity) {
    BotsAtWork* work = f.m_BotsAtWork.get();
    if (!work) return look(f, entity);
    Known& latest = *work->m_Latest;
    const bool isStill = latest.bot && latest.entity == entity && latest.changes == f.entities.changes() &&
                         latest.character == latest.bot->character();
    return isStill ? latest : look(f, entity);
  }

 private:
  static Known& look(Frame& f, EntityRef entity);

  std::array<Known, 32> m_Known;  // a bot's place is its entity's index modulo 32
  Known* m_Latest = m_Known.data();
};

inline Bot* Bot::of(Frame& f, EntityRef entity) {
  BotsAtWork::Known& known = BotsAtWork::find(f, entity);
  return known.bot ? &*known.bot : nullptr;
}

inline BotOnField* BotOnField::of(Frame& f, EntityRef entity) {
  BotsAtWork::Known& known = BotsAtWork::find(f, entity);
  return known.onField ? &*known.onField : nullptr;
}

template <class Leaf> struct BotLeaf : Leaf {
  template <class Result, class View> static View viewOf(Result (Leaf::*)(View&) const);

  bool Decide(Frame& f, EntityRef entity) const requires requires { &Leaf::Decide; }
  {
    auto bot = decltype(viewOf(&Leaf::Decide))::of(f, entity);
    return bot && Leaf::Decide(*bot);
  }
  void Update(Frame& f, EntityRef entity) const requires requires { &Leaf::Update; }
  {
    if (auto bot = decltype(viewOf(&Leaf::Update))::of(f, entity)) Leaf::Update(*bot);
    else if (const Bot* lost = Bot::of(f, entity))
      f.logVerified("Bot without character, live {0} on frame {1}", lost->holder.state, f.Number);
  }
};

template <class Leaf> void addBotLeaf(Leaves& leaves, std::string_view name) { leaves.add<BotLeaf<Leaf>>(name); }
