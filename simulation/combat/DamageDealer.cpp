/*
 * Takes one hit through a fixed series of steps, which share a Strike that holds the hit, the
 * victim's live data, both players and the current damage. The first steps change the damage by
 * who attacks and who is hit, and let boosters and heroes react. Unless the victim is immortal,
 * the next ones bring heals, use up kevlar and apply the protections against death. The victim is
 * then either hurt or dies. s.damage stays the full damage, used for heals and for the final
 * event, while `applied` is what is left to take from the health.
 */
#include "simulation/combat/DamageDealer.h"

#include "lockstep/physics/Transforms.h"
#include "simulation/combat/AbilityController.h"
#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/Idle.h"
#include "simulation/combat/ItemSpawning.h"
#include "simulation/combat/Strike.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/ConvertingHelpers.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/BotDifficulties.h"
#include "simulation/model/BulletComponents.h"
#include "simulation/model/CoinModes.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/Signals.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WorldComponents.h"

// Callers count a roll below the chance, in percent, as a success. Each call advances the frame's
// generator, so an added or dropped call changes the results of the draws after it.
int Strike::roll() const { return f.RNG().nextInt(0, 100); }

void Strike::showBooster(PlayerRef player, EntityRef character, BoosterType booster) const {
  f.raise(EventTriggerBoosterEffect{player, character, int32_t(booster), hit.position, hit.h});
}

namespace {
void addBotDifficulty(Strike& s) {
  // hit.source may be used as an index into playerHolders only after byPlayer has said yes.
  if (!s.byPlayer()) return;
  if (auto* bot = s.f.get<PlayerBot>(s.f.Global().playerHolders[s.hit.source].bot))
    s.addPercent(assetOf<BotDifficulties>(s.f)[bot->difficulty].damageMod);
}

void addLimitedIncrease(Strike& s) {
  auto* increase = s.f.get<DamageIncreaseLimitted>(s.hit.sourceEntity);
  // The bonus is for victims that still have much of their health. The share is rounded down, so
  // 799 of 1000 hp counts as 79 and misses a limit of 80.
  if (increase && s.live.maxHP > 0 && s.live.hp * 100 / s.live.maxHP >= increase->targetLiveLimit)
    s.addPercent(int(increase->percentIncrease));
}

// Must run before the steps that ask what the victim is, the first of which is
// reduceByZombieArmor.
void lookAtVictim(Strike& s) {
  s.isNpc = s.f.has<SimpleNPC>(s.hit.target);
  s.isHeroBoss = s.f.has<HeroBoss>(s.hit.target);
  s.isZombie = s.f.has<Zombie>(s.hit.target);
  s.isClone = s.f.has<PlayerClone>(s.hit.target);
  s.isCharacter = s.f.has<PlayerCharacter>(s.hit.target);
}

void reduceByZombieArmor(Strike& s) {
  if (s.isZombie && s.f.Config().IsBattleEffectActive(BattleEffect::ArmoredZombies))
    s.takePercent(assetOf<BattleEffectsConfig>(s.f).value(BattleEffect::ArmoredZombies));
}

void knockBack(Strike& s) {
  auto* effect = s.f.get<KnocBackEnemies>(s.hit.sourceEntity);
  // The roll comes last in the condition, so a number is drawn only if there is an effect and the
  // victim is a fighter.
  if (!effect || !s.isFighter() || s.roll() >= effect->chance) return;
  auto& knocked = s.f.add<KnockingBack>(s.hit.target);
  // A push takes four updates per unit of distance. With distance 2 and 30 updates per second that
  // makes 8 updates and a vector of 7.5 times the force. At that speed, 8 updates of 1/30 second
  // cover 2 times the force.
  knocked.remainingUpdates = uint8_t((effect->distance * 4).floor());
  knocked.moveVector = s.hit.force * effect->distance * s.f.updateRate() / knocked.remainingUpdates;
}

// Either player can be null, for example when no player stands behind the hit, so later steps have
// to check. Must run before defend, which needs the victim.
void findPlayers(Strike& s) {
  s.attacker = s.f.GetPlayerOrBotDataWithCheck(s.hit.source);
  s.victim = s.f.GetPlayerOrBotDataWithCheck(s.live.myOwner);
}

// Lets the victim's boosters and then his hero weaken the hit. This is only for characters and
// hero bosses with player data, and debug damage goes past it. The result tells the final event
// whether DamageIgnore was at work.
DamageModified defend(Strike& s) {
  if (s.hit.type == DamageType::DEBUG || !(s.isHeroBoss || s.isCharacter) || !s.victim) return DamageModified::Nothing;
  const auto& boosters = assetOf<BoosterConfigs>(s.f);

  Fixed shield = boosters.GetSingleValureForBooster(BoosterType::ZombieShield, 0, s.victim);
  if (shield > 0 && s.hit.type == DamageType::Meelee && s.f.has<Zombie>(s.hit.sourceEntity)) {
    s.showBooster(s.live.myOwner, s.hit.target, BoosterType::ZombieShield);
    // The shield is a percentage and the result is rounded down: a shield of 30 turns 101 damage
    // into 70.
    s.setDamage((s.damage * (1 - shield / 100)).floor());
  }

  auto modified = DamageModified::Nothing;
  // The random number is drawn even if the victim hasn't got the booster.
  if (Fixed(s.roll()) < boosters.GetSingleValureForBooster(BoosterType::DamageIgnore, 0, s.victim)) {
    s.showBooster(s.live.myOwner, s.hit.target, BoosterType::DamageIgnore);
    // The hit isn't dropped: the later steps still run, with a damage of 0, and the event reports
    // the modifier.
    s.setDamage(0);
    modified = DamageModified::DamageIgnore;
  }

  // Comes after the boosters, so the hero sees the damage that they have left.
  assetOf<HeroConfigs>(s.f).GetHeroConfig(*s.victim).onHurt(s);
  return modified;
}

// Lets the attacking hero react to a hit by his own bullet: see HeroConfigBase::onHit.
void reactToOwnHit(Strike& s) {
  // A jump of chain lightning carries a ChainBullet and no Bullet, so its strikes don't cause this
  // reaction.
  auto* bullet = s.f.get<Bullet>(s.hit.sourceEntity);
  EntityRef shooter = s.source.acting;
  bool byHero = bullet && (bullet->sourceEntityType == EntityTypes::PlayerCharacter ||
                           bullet->sourceEntityType == EntityTypes::HeroBoss);
  if (!byHero || !s.attacker || !s.f.exists(shooter)) return;
  assetOf<HeroConfigs>(s.f).GetHeroConfig(*s.attacker).onHit(s, *bullet);
}

void findSource(Strike& s) {
  // Has to be set first, because reactToOwnHit reads the shooter from it.
  s.source = classifySource(s.f, s.hit);
  reactToOwnHit(s);
}

void reduce(Strike& s) {
  auto* reduction = s.f.get<DamageReduction>(s.hit.target);
  // percent is the part that gets through, not the part taken off: 30 turns 200 damage into 60. It
  // applies only if the flags of the source match the type of the reduction.
  if (reduction && has(reduction->type, s.source.flags)) s.setDamage(s.damage * reduction->percent / 100);
}

// Turns damage taken into trapped items, one for each full `limit` of damage, and keeps the rest
// for the next hit. With limit 100, 70 in the buffer and a hit of 250, there are 320 collected:
// three items appear and 20 stay in the buffer.
void craftTraps(Strike& s) {
  auto* trap = s.f.get<HitCraftTrap>(s.hit.target);
  if (!trap || trap->limit == 0 || (trap->damageType != DamageType::Any && trap->damageType != s.hit.type)) return;
  auto* transform = s.f.get<Transform2D>(s.hit.target);
  auto* vertical = s.f.get<TransformVertical>(s.hit.target);
  auto* random = s.f.get<RandomGenerator>(s.hit.target);
  int collected = trap->buffer + s.damage;
  // Stored before the check below, so the damage counts as collected even if the target has no
  // place or generator to make items with.
  trap->buffer = uint16_t(collected % trap->limit);
  if (!transform || !vertical || !random) return;
  Fixed offset = 0;
  // Each further item is turned by another eighth of a circle, so that they don't all go the same
  // way. The item is chosen with the target's own generator, not with the frame's.
  for (; collected >= trap->limit; collected -= trap->limit, offset += fixed::QUARTER_PI) {
    int item = ItemSpawning::GenerateCraftedItemIndex(random->RNG, s.live);
    EntityRef crafted =
        ItemSpawning::CreateCraftedItem(s.f, 1, item, *transform, *vertical, random->RNG, offset, s.live.myOwner);
    if (crafted) s.f.add<Trapped>(crafted, {.damage = trap->trapDamage, .owner = s.live.myOwner});
  }
}

void recordSource(Strike& s) {
  s.data = {.damageCategory = s.hit.type,
            .sourceDefinition = s.source.definition,
            .sourceTypeCode = s.hit.forceSource,
            .typeDefinition = s.source.typeDefinition,
            .origin = s.hit.source};
  // A forceSource other than 0 is kept as the code. Otherwise the code is worked out from the type
  // of the source.
  if (s.hit.forceSource == 0)
    s.data = ConvertingHelpers::GetDeathSourceCode(s.f, s.source.type, s.data, s.source.entityTypeData);
}

DamageSound soundOf(const Strike& s) {
  // Relies on the order of the enum: ByPlayerBullet and everything after it are replaced unless a
  // character was hit.
  return !s.isCharacter && s.hit.sound >= DamageSound::ByPlayerBullet ? DamageSound::NotHittedPlayer : s.hit.sound;
}

// Null unless the victim is a character with a valid owner, so the rules that use it leave
// vehicles, zombies and the like alone.
PlayerHolder* victimsSlot(Strike& s) {
  return s.isCharacter && s.live.myOwner.valid() ? &s.f.Global().playerHolders[s.live.myOwner] : nullptr;
}

bool isImmortal(Strike& s) {
  PlayerHolder* holder = victimsSlot(s);
  // The player's flag reverses the global setting. With immortality on for everyone, a player
  // whose flag is set can be hurt, and with it off he alone is immortal.
  return holder && s.hit.type != DamageType::DEBUG &&
         s.f.Global().debugSettings.immortality() != bool(holder->debugFlags & 1);
}

void addSphereBoost(Strike& s) {
  if (s.byPlayer())
    s.addPercent(int(AbilityController::AddToEnemySphereDamageBoost(s.f, s.hit.position, s.hit.h,
                                                                    s.f.Global().playerHolders[s.hit.source].team)));
}

void addAttackersBoosters(Strike& s) {
  if (!s.byPlayer() || s.source.type != EntityTypes::PlayerCharacter) return;
  const auto& boosters = assetOf<BoosterConfigs>(s.f);
  // The bonus grows with the health that the victim has lost: executor[1] percent for each step,
  // where executor[0] goes into counting the steps.
  if (BoosterValues executor = boosters.GetForPlayer(BoosterType::Executor, s.attacker))
    s.addPercent(executor[1] * missingHealthSteps(s.live, executor[0]));
  if (s.isZombie) s.addPercent(boosters.GetSingleValureForBooster(BoosterType::ZombieDamage, 0, s.attacker));
}

// The heals that one hit brings. Their numbers show at the same time, one below the other.
struct Heals {
  int shown = 0;

  // Works out a heal as a percentage of the hit's full damage. Gives nothing if the receiver is
  // dead or has no live data, and then doesn't use up a line on the screen either.
  std::optional<Heal> of(Strike& s, EntityRef who, Fixed percent, HealType type) {
    auto* live = s.f.get<LiveData>(who);
    if (!live || live->hp == 0) return std::nullopt;
    Spot spot = middleOf(s.f, who);
    spot.position.y -= shown++;
    // At least 1, so weak hits heal too: 5 percent of 10 damage is 0.5 and gives 1. The upper end
    // is the largest value that fits the type.
    auto amount = uint16_t(std::clamp((s.damage * percent / 100).floor(), 1, 0xffff));
    return Heal{.who = who, .amount = amount, .source = type, .origin = live->myOwner, .spot = spot};
  }
};

// Finds who gets the life that a hit drains: the attacking player's character, the hero boss that
// attacks, or the hero boss that owns the attacking ability item. Otherwise the reference is
// empty.
EntityRef attackingCharacter(Strike& s) {
  if (s.byPlayer()) return s.f.Global().playerHolders[s.hit.source].character;
  if (s.f.has<HeroBoss>(s.source.acting)) return s.source.acting;
  auto* item = s.f.get<PlayerAbilityItem>(s.source.acting);
  return item && s.f.has<HeroBoss>(item->owner) ? item->owner : EntityRef();
}

void drainLife(Strike& s, Heals& heals) {
  BoosterValues vampirism = assetOf<BoosterConfigs>(s.f).GetForPlayer(BoosterType::Vampirism, s.attacker);
  if (!vampirism) return;
  if (auto heal = heals.of(s, attackingCharacter(s), vampirism[0], HealType::BoosterVampirism)) HealLives(s.f, *heal);
}

void healOnHit(Strike& s, Heals& heals) {
  auto* effect = s.f.get<AddHPEffect>(s.hit.sourceEntity);
  if (!effect) return;
  if (auto heal = heals.of(s, effect->toHeal, Fixed(effect->damagePercent), effect->healType)) HealLives(s.f, *heal);
}

void addKevlarOnHit(Strike& s, Heals& heals) {
  auto* effect = s.f.get<AddKevlarEffect>(s.hit.sourceEntity);
  if (!effect) return;
  if (auto heal = heals.of(s, effect->toHeal, Fixed(effect->damagePercent), HealType::None)) AddKevlar(s.f, *heal);
}

// Shortens the victim's ability timer by `reduce` for each full `limit` of damage and keeps the
// rest. With limit 100, 80 accumulated and a hit of 150, the total is 230: the timer loses 2 times
// `reduce` and 30 remain.
void chargeVictimsAbility(Strike& s) {
  auto* charge = s.f.get<DamageBoosAbility>(s.hit.target);
  if (!charge || charge->limit == 0) return;
  int total = s.damage + charge->accumulated;
  charge->accumulated = uint16_t(total % charge->limit);
  // The division comes before the multiplication on purpose of whole steps: a part of a limit
  // brings no reduction yet.
  if (auto* manager = s.f.get<PlayerAbilityManager>(s.hit.target))
    manager->playerAbilityTimer -= total / charge->limit * charge->reduce;
}

int afterLowHealthReduction(Strike& s) {
  PlayerHolder* holder = victimsSlot(s);
  // The reduction is for human players who aren't idle, and only in modes that set a maximum for
  // it. Bots take the full damage.
  if (!holder || holder->bot || s.f.Config().maxDamageReduction == 0 || isIdle(s.f, s.hit.target)) return s.damage;
  return ConvertingHelpers::RecomputeDamaUsedReduction(s.f, uint16_t(s.damage), s.live.kevlar + s.live.hp,
                                                       s.live.maxHP);
}

void creditAssist(Strike& s, int applied) {
  if (auto* assists = s.f.get<AssitingToKill>(s.hit.target)) assists->AddAssist(s.f, s.hit.source, uint16_t(applied));
}

void noteFight(Strike& s) {
  // Hits on oneself don't count as a fight.
  if (!s.byPlayer() || s.hit.source == s.live.myOwner || !s.isFighter()) return;
  if (auto* aimHelper = s.f.get<AimHelper>(s.f.Global().playerHolders[s.hit.source].character))
    aimHelper->lastHitFrame = s.f.Number;
}

int absorbByKevlar(Strike& s, int applied) {
  // With 30 kevlar, a hit of 50 uses it up and passes 20 on to the health. The minimum keeps the
  // unsigned kevlar from going below 0.
  int absorbed = std::min<int>(applied, s.live.kevlar);
  s.live.kevlar -= uint16_t(absorbed);
  return applied - absorbed;
}

// Keeps the victim at 1 hp for a while after a hit that would have killed it. With a duration of
// 60 and a recharge of 300 frames, a deadly hit in frame 1000 protects up to frame 1059, and the
// next protection can start in frame 1361.
int protectUndying(Strike& s, int applied, DamageModified& modified) {
  auto* undying = s.f.get<Undying>(s.hit.target);
  if (!undying || applied < s.live.hp || s.hit.type == DamageType::DEBUG) return applied;
  if (undying->endFrame + undying->rechargeFrames < s.f.Number) {
    undying->endFrame = s.f.Number + undying->durationFrames;
    s.showBooster(s.live.myOwner, s.hit.target, BoosterType::Undying);
  }
  if (s.f.Number >= undying->endFrame) return applied;
  // Marked only if the victim was already at 1 hp, when the hit takes nothing at all. The bit is
  // added, so an earlier modifier is kept.
  if (s.live.hp == 1) modified = DamageModified(int32_t(modified) | int32_t(DamageModified::Undyinng));
  return s.live.hp - 1;
}

// A hit that would kill the pupil or his car does nothing to the health, rather than leaving 1 hp.
// The checks on progress rely on the order of the tutorial's steps.
int protectInTutorial(Strike& s, int applied) {
  auto* tutorial = s.f.Global().modeSpecific.get<TutorialSpecificData>();
  if (!tutorial) return applied;
  if (s.isNpc && tutorial->progress < TutorialProgress::KILL_NPC_STEP) return 0;
  bool isPupil = s.isCharacter && s.live.myOwner == PlayerRef(0);
  bool isHisCar = s.f.has<Vehicle>(s.hit.target) && tutorial->progress < TutorialProgress::REVIVE_ALLY;
  return (isPupil || isHisCar) && applied >= s.live.hp ? 0 : applied;
}

int protectInMode(Strike& s, int applied) {
  PlayerHolder* holder = victimsSlot(s);
  // A deadly hit is dropped whole, but the kevlar it has used up stays lost, since absorbByKevlar
  // ran before.
  return holder && !holder->bot && s.f.Config().modeData.playerImortality && applied >= s.live.hp ? 0 : applied;
}

Vec2 backAndAside(Strike& s) {
  // Points back against the hit, turned at random by up to 45 degrees to either side.
  return rotate(-s.hit.force, s.f.RNG().nextFraction() * fixed::HALF_PI - fixed::QUARTER_PI);
}

void dropFromVehicle(Strike& s, int applied) {
  GameType type = s.f.Config().gameType;
  if (!s.f.has<Vehicle>(s.hit.target) || type == GameType::Tutorial || isAboutCoins(type)) return;
  // The chance grows from 0 at 50 damage to 1 at 500, so 275 gives one half. The number is drawn
  // even if the chance is 0.
  if (s.f.RNG().nextFraction() >= fixed::clamp01(Fixed(applied - 50) / 450)) return;
  // Drawn in a statement of its own, ahead of the random force below, which fixes the order of the
  // two draws.
  Vec2 direction = backAndAside(s);
  ItemSpawning::TryThrowIndexedItem(s.f, s.f.RNG(), ItemSpawning::indexOf(CommonItemType::Scrap),
                                    {.position = s.hit.position,
                                     .h = s.hit.h,
                                     .direction = direction,
                                     .force = s.f.RNG().nextFixed(Fixed(4), Fixed(6)),
                                     .spawner = s.hit.source});
}

void dropFromTreasure(Strike& s) {
  auto* treasure = s.f.get<ShootableTreasure>(s.hit.target);
  // After a reaction the treasure drops nothing for dropRate frames, however often it is hit.
  if (!treasure || s.f.Number < treasure->nextShootReaction) return;
  auto* vertical = s.f.get<TransformVertical>(s.hit.target);
  auto throwOne = [&](CommonItemType item) {
    Vec2 direction = backAndAside(s);
    Fixed h = vertical ? vertical->Top() - 1 : s.hit.h;
    return ItemSpawning::TryThrowIndexedItem(s.f, s.f.RNG(), ItemSpawning::indexOf(item),
                                             {.position = s.hit.position,
                                              .h = h,
                                              .direction = direction,
                                              .force = s.f.RNG().nextFixed(Fixed(2), Fixed(4)),
                                              .spawner = s.hit.source});
  };
  for (int i = 0; i < treasure->dropCoins; i++) throwOne(treasure->itemType);
  treasure->nextShootReaction = s.f.Number + treasure->dropRate;

  // Only a hero boss can drop a token as well, and only for him is the roll made.
  if (!s.isHeroBoss || Fixed(s.roll()) >= assetOf<BattleEffectsConfig>(s.f).value(BattleEffect::HeroBosses, 1)) return;
  if (EntityRef token = throwOne(CommonItemType::HeroToken)) ItemSpawning::AddForAllPlayers(s.f, token);
}

// Applies a hit that the victim survives, with all that follows from it. `applied` must be less
// than the hp, or the unsigned subtraction would wrap around. It can be 0 after a protection, and
// the effects below still take place.
void hurt(Strike& s, int applied) {
  Frame& f = s.f;
  EntityRef target = s.hit.target;
  s.live.hp -= uint16_t(applied);

  auto* attacker = f.get<LiveData>(s.source.acting);
  // An AI that already follows somebody keeps its target, and one without a target turns on its
  // attacker if that one is alive.
  if (auto* targeting = f.get<AiTargeting>(target); targeting && !targeting->AIToFollow && attacker && attacker->hp > 0)
    targeting->AIToFollow = s.source.acting;

  if (auto* autoHeal = f.get<AutoHeal>(target)) autoHeal->lastDamageFrame = f.Number;

  if (auto* manager = f.get<PlayerAbilityManager>(target)) {
    if (manager->HasAbility(PlayerAbility::Charge) || manager->HasAbility(PlayerAbility::HammerTime))
      manager->playerAbilityCustomCounter = 0;  // it counts the seconds without a fight, and this hit is a fight
    // Called after the health was lowered, so the hero sees what is left.
    if (s.victim) assetOf<HeroConfigs>(f).GetHeroConfig(*s.victim).onWounded(s, *manager);
  }

  if (auto* slow = f.get<SlowDownEffect>(s.hit.sourceEntity); slow && s.isFighter())
    SlowDown::AddSlowDown(f, target, slow->percent, slow->duration, s.source.acting);

  if (auto* extra = f.get<ExtraDamage>(s.hit.sourceEntity))
    ContinuousDamage::AddContinuousDamage(f, target, extra->damageType, extra->damage, extra->duration,
                                          extra->damageEvery, s.hit.sourceEntity, s.hit.source, extra->damageCode);

  dropFromVehicle(s, applied);
  dropFromTreasure(s);
  if (f.has<MovingTreasure>(target)) f.signal(&ISignalOnTreasureHit::OnTreasureHit, target, s.hit.force);
}
}  // namespace

// Each step works on the damage that the one before it left, and the random draws are part of the order: nothing here
// may be merged or moved.
void DamageDealer::DealDamage(Frame& f, const Hit& hit) {
  auto* live = f.get<LiveData>(hit.target);
  // A hit after the end of the game or on a dead victim leaves no trace: no random draw, no
  // effect, no event.
  if (f.Global().gameEnded || !live || live->hp == 0) return;
  Strike s{.f = f, .hit = hit, .live = *live, .damage = hit.damage};
  addBotDifficulty(s);
  addLimitedIncrease(s);
  lookAtVictim(s);
  reduceByZombieArmor(s);
  knockBack(s);
  findPlayers(s);
  DamageModified modified = defend(s);
  findSource(s);
  reduce(s);
  craftTraps(s);
  recordSource(s);
  DamageSound sound = soundOf(s);
  noteFight(s);
  // Remembered now, because both absorbByKevlar and addKevlarOnHit can change the kevlar before
  // the event compares it.
  bool hadKevlar = live->kevlar > 0;

  // An immortal victim skips everything about health, heals included, but the event below is still
  // raised.
  if (!isImmortal(s)) {
    addSphereBoost(s);
    addAttackersBoosters(s);
    Heals heals;
    drainLife(s, heals);
    healOnHit(s, heals);
    addKevlarOnHit(s, heals);
    chargeVictimsAbility(s);
    // From here on s.damage stays as it is and `applied` shrinks. Assists are credited before the
    // kevlar is taken off, so damage that it absorbs counts for them.
    int applied = afterLowHealthReduction(s);
    creditAssist(s, applied);
    applied = absorbByKevlar(s, applied);
    applied = protectUndying(s, applied, modified);
    applied = protectInTutorial(s, applied);
    applied = protectInMode(s, applied);
    // Decided after all protections, each of which lowers a deadly hit below the victim's hp.
    bool isLethal = applied >= live->hp;
    if (!isLethal) hurt(s, applied);
    else if (!die(s)) return;
  }

  // Reports the full damage: a hit of 50 of which kevlar took 30 is still shown as 50.
  f.raise(EventDamageDealed{.hitPosition = hit.position,
                            .hPos = hit.h,
                            .damage = uint16_t(s.damage),
                            .modifiers = modified,
                            .hadKevlar = hadKevlar,
                            .haveKevlar = live->kevlar > 0,
                            .hitted = live->myOwner,
                            .hittedEntity = hit.target,
                            .particle = hit.particle,
                            .damageData = s.data,
                            .soundCode = sound});
}
