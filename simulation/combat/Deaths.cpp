// The end of the damage pipeline for a victim that has no hit point left.

#include "lockstep/navigation/Agents.h"
#include "lockstep/physics/Physics.h"
#include "simulation/combat/AreaCreator.h"
#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/EndGame.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/ItemSpawning.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/combat/Strike.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/Signals.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WorldComponents.h"

namespace {
// How the kill feed names the dead: the type, and which one of that type.
struct Killed {
  EntityTypes type = EntityTypes::None;
  int32_t data = 0;
};

// Takes the dead out of physics and navigation at once, while the entity itself stays until
// DestroyTimer: 5 frames for a taunt pole, otherwise three seconds, or 180 frames at 60 updates a
// second. It has to run before tellDeath, because a treasure replaces the timer there.
void collapse(Strike& s) {
  Frame& f = s.f;
  EntityRef dead = s.hit.target;
  s.live.hp = 0;
  s.live.DestroyTimer = f.Number + (f.has<TauntStationPole>(dead) ? 5 : 3 * f.updateRate());
  f.remove<Body2D>(dead);
  f.remove<Collider2D>(dead);
  f.remove<AvoidanceObstacle>(dead);
  f.remove<AvoidanceAgent>(dead);
  f.remove<SteeringAgent>(dead);
}

// How many extra items the dead drops: some killers find more.
int moreItems(Strike& s) {
  // Without an attacker nothing is rolled. For a player's character the roll adds one item if it
  // is below the booster's value: against 25, a roll of 10 adds one and a roll of 25 none. Each
  // call may draw a random number, so it belongs once in each death, and moving it changes which
  // draw it gets.
  int more = 0;
  if (!s.attacker) return more;
  if (s.source.type == EntityTypes::PlayerCharacter)
    more += Fixed(s.roll()) <
            assetOf<BoosterConfigs>(s.f).GetSingleValureForBooster(BoosterType::KillMoreItems, 0, s.attacker);
  return more + assetOf<HeroConfigs>(s.f).GetHeroConfig(*s.attacker).findsMore(s);
}

// The victim is recognised by its address, so the caller must pass the holder from the frame and
// not a copy. Its own state doesn't matter for the result.
bool isLastOfTeam(const Frame& f, const PlayerHolder& victim) {
  for (const PlayerHolder& holder : f.players())
    if (&holder != &victim && holder.team == victim.team && holder.state == PlayerState::Live) return false;
  return true;
}

void recordPlace(Frame& f, PlayerHolder& victim, uint8_t place) {
  // In team deathmatch all members of the team get the place, including those who died earlier. In
  // the first three modes only the victim gets it, together with the frame of its death. Other
  // modes record nothing.
  switch (f.Config().gameType) {
    case GameType::Deathmatch:
    case GameType::Tutorial:
    case GameType::Tournament: victim.modeData.deathmatch() = {.endPlace = place, .dieFrame = f.Number}; break;
    case GameType::TeamDeathmatch:
      for (PlayerHolder& holder : f.players())
        if (holder.team == victim.team) holder.modeData.teamDeathmatch().endPlace = place;
      break;
    default: break;
  }
}

Killed characterDies(Strike& s, Place place) {
  Frame& f = s.f;
  // A character without a player's slot is only named for the kill feed. It has no holder, so
  // there is nothing to record, no place to work out and no signal to send.
  if (!s.live.myOwner.valid()) return {EntityTypes::PlayerCharacter, s.live.myOwner.slot()};
  PlayerHolder& holder = f.Global().playerHolders[s.live.myOwner];
  holder.deathSource = s.data;
  // Set before the team is checked, so that when teammates die one after another in the same
  // frame, the last of them finds nobody alive.
  holder.state = PlayerState::Dead;

  bool canBeRevived = f.Config().CanRevive();
  if (canBeRevived) holder.modeData.UpdateAfterDie(f, s.live.myOwner);
  // Killing oneself doesn't count as a kill.
  if (s.byPlayer() && s.hit.source != s.live.myOwner) f.Global().playerHolders[s.hit.source].killed++;
  // Without revival every death is final. With it, the victim is only out when no teammate is
  // alive, and then the whole team is told to be eliminated.
  bool isOver = !canBeRevived || isLastOfTeam(f, holder);
  if (canBeRevived && isOver) f.raise(EventTeamEliminated{.teamId = holder.team});

  f.Config().SetRespawn(f, holder, s.live);
  // A missing transform gives zero for the position or the height, so the steps below can go on
  // without checking the pointers.
  Spot feet{place.transform ? place.transform->Position : Vec2(), place.vertical ? place.vertical->Position : Fixed()};
  holder.diePosition = feet.position;
  holder.dieH = mapData(f).GetHeightForPosition(feet.position, feet.h, characterDefinition(f).shape.radius());
  // The place is one more than the number returned: 0 gives first place, 4 gives fifth. A player
  // who can still be revived gets no place, and the end of the game isn't checked here.
  if (isOver) recordPlace(f, holder, uint8_t(EndGame::CheckGameEnded(f, feet.position, feet.h) + 1));

  int more = moreItems(s);
  f.signal(&ISignalOnPlayerCharacterDie::OnPlayerCharacterDie, s.hit.target, &s.live, s.hit.force, place, more,
           s.hit.source);
  return {EntityTypes::PlayerCharacter, s.live.myOwner.slot()};
}

// Some zombies explode when they die: in one blast, or as an area that hurts for a while.
void explodeZombie(Strike& s, const ZombieDefinition::ExplosionData& explosion, Place place) {
  if (explosion.damage == 0 || !place.transform || !place.vertical) return;
  // The boost counts in thousandths: with 1500, an explosion damage of 40 becomes 60.
  int damage = s.f.Config().npcBoost * explosion.damage / 1000;
  // With a duration, the damage is meant per second. An area hurts ten times a second, so each of
  // its hits gets a tenth: 60 becomes 6.
  if (explosion.duration > 0)
    AreaCreator::SpawnAfterExplosion(s.f, explosion.radius, place.vertical->Position,
                                     {.position = place.transform->Position,
                                      .owner = owner::ZOMBIES,
                                      .damage = uint16_t(damage / 10),
                                      .damageType = explosion.damageType,
                                      .damageOriginCode = -100,
                                      .framesDuration = s.f.frames(explosion.duration)});
  else
    DamageDealer::Explode(s.f, {.position = place.transform->Position,
                                .h = place.vertical->Position,
                                .radius = explosion.radius,
                                .damage = uint16_t(damage),
                                .source = owner::ZOMBIES,
                                .sourceEntity = s.hit.target,
                                .ownerEntity = s.hit.target});
}

// With some battle effects whoever dies comes back: on its killer's side, or as a zombie.
bool returns(const Strike& s, BattleEffect effect, Place place) {
  // Also makes sure that both transforms exist, because those who call this read them afterwards
  // without a check.
  return s.f.Config().IsBattleEffectActive(effect) && place.transform && place.vertical;
}
// True when a player killed something that belonged to no player. A servant won this way has an
// owner, so it doesn't come back a second time.
bool wasFree(const Strike& s) { return s.hit.source.valid() && !s.live.myOwner.valid(); }

// Reads both transforms unchecked: call it only after returns has said yes.
EntityRef riseAsZombie(Frame& f, const ZombieDefinition& kind, Place place) {
  return kind.SpawnZombie(f, place.transform->Position, place.vertical->Position);
}

// The dead stay in the frame until their timer ends, so only servants with health or kevlar left
// are counted.
int servantsOf(Frame& f, PlayerRef owner) {
  int count = 0;
  for (auto [entity, npc, live] : f.each<SimpleNPC, LiveData>())
    count += live.myOwner == owner && (live.hp > 0 || live.kevlar > 0);
  return count;
}

Killed zombieDies(Strike& s, Zombie& zombie, Place place) {
  // Read before the signal hands out a pointer to the zombie, so the answer for the kill feed
  // doesn't depend on what a handler changes.
  uint8_t skin = zombie.skin;
  int more = moreItems(s);
  s.f.signal(&ISignalOnZombieDie::OnZombieDie, s.hit.target, &zombie, s.hit.force, place, more, s.hit.source);
  const auto& zombies = assetOf<NpcDefinitions>(s.f).zombies;
  // A skin without a definition still sends the signal and is named in the kill feed, but it
  // neither explodes nor returns.
  if (skin >= zombies.size()) return {EntityTypes::Zombie, skin};
  explodeZombie(s, zombies[skin].explosionData, place);
  // The zombie that rises gets the killer as its owner and so fights on the killer's side.
  if (returns(s, BattleEffect::ReturningZombies, place) && wasFree(s))
    s.f.need<LiveData>(riseAsZombie(s.f, zombies[skin], place)).myOwner = s.hit.source;
  return {EntityTypes::Zombie, skin};
}

Killed mercenaryDies(Strike& s, SimpleNPC& npc, Place place) {
  Frame& f = s.f;
  uint8_t skin = npc.skin;
  int more = moreItems(s);
  f.signal(&ISignalOnNPCDie::OnNPCDie, s.hit.target, s.hit.force, place, more, s.hit.source);
  const NpcDefinitions& kinds = assetOf<NpcDefinitions>(f);
  if (skin >= kinds.definitions.size()) return {EntityTypes::SimpleNPC, skin};
  const MerceneryDefinition& definition = kinds.definitions[skin];
  auto* mortar = definition.as<MerceneryMortar>();
  // Only a mortar mercenary explodes. It is both the source and the exception of its own blast,
  // which is credited to the mercenaries and not to the killer.
  if (mortar && place.transform && place.vertical)
    DamageDealer::Explode(f, {.position = place.transform->Position,
                              .h = place.vertical->Position,
                              .radius = mortar->explodeDieRange,
                              .damage = uint16_t(f.Config().npcBoost * mortar->explodeDieDamage / 1000),
                              .source = owner::MERCENARIES,
                              .sourceEntity = s.hit.target,
                              .ownerEntity = s.hit.target});
  // The number of living servants is limited for each player: with a value of 3, the killer gets
  // another one while having at most 2.
  if (returns(s, BattleEffect::ReturningNPCs, place) && wasFree(s) &&
      servantsOf(f, s.hit.source) < assetOf<BattleEffectsConfig>(f).value(BattleEffect::ReturningNPCs)) {
    EntityRef servant = definition.SpanNPC(f, place.transform->Position, place.vertical->Position);
    f.need<LiveData>(servant).myOwner = s.hit.source;
  }
  // Independent of the step above: with both effects active, one dead mercenary can return as a
  // servant and as a zombie. This zombie gets no owner here, and there is none if no matching kind
  // is found.
  if (auto* zombie = kinds.GetClosestZombie(definition.level - 1);
      zombie && returns(s, BattleEffect::ReanimatedNPCs, place))
    riseAsZombie(f, *zombie, place);
  return {EntityTypes::SimpleNPC, skin};
}

Killed heroBossDies(Strike& s, Place place) {
  s.f.remove<FallData>(s.hit.target);
  int more = moreItems(s);
  const NpcDefinitions& kinds = assetOf<NpcDefinitions>(s.f);
  // The cast turns a negative index into a huge number, so this one comparison rejects it along
  // with an index past the end.
  if (returns(s, BattleEffect::ReanimatedNPCs, place) && size_t(kinds.heroBossZombie) < kinds.zombies.size())
    riseAsZombie(s.f, kinds.zombies[size_t(kinds.heroBossZombie)], place);
  s.f.signal(&ISignalOnHeroBossDie::OnHeroBossDie, s.hit.target, s.hit.force, place, more, s.hit.source);
  return {EntityTypes::HeroBoss, 0};
}

// A treasure's coins fly out. It stays where it is, and fills again.
Killed treasureDies(Strike& s, Treasure& treasure, Place place) {
  Frame& f = s.f;
  f.remove<FallData>(s.hit.target);
  // Replaces the three seconds that collapse has just set, so that the treasure stays. The refill
  // is set before the transforms are checked and so doesn't depend on them.
  s.live.DestroyTimer = -1;
  treasure.respawnFrame = f.Number + treasure.respawnIn;
  if (!place.transform || !place.vertical) return {EntityTypes::CoinTreasure, 0};

  ItemThrow how{place.transform->Position, place.vertical->Position, s.hit.force, 2, s.hit.source};
  ItemSpawning::throwCoinRings(f, f.RNG(), how, treasure.dieCoins);
  ItemSpawning::OverspawnThrowCheck(f, f.RNG(), how);
  return {EntityTypes::CoinTreasure, 0};
}

// Signals the death to the rules for this kind of victim. Returns how the kill feed names the victim.
Killed tellDeath(Strike& s) {
  Frame& f = s.f;
  EntityRef dead = s.hit.target;
  // Either pointer may be null. The rules that need a position have to check for that themselves.
  Place place{f.get<Transform2D>(dead), f.get<TransformVertical>(dead)};
  // The first match decides, so for an entity with several of these components the order of the
  // checks matters.
  if (s.isCharacter) return characterDies(s, place);
  if (auto* crate = f.get<BonusCrate>(dead)) {
    f.signal(&ISignalOnCrateDie::OnCrateDie, crate, s.hit.force, nullptr, place, s.hit.source);
    return {EntityTypes::BonusCrate};
  }
  if (auto* crate = f.get<SmallCrate>(dead)) {
    f.signal(&ISignalOnSmallCrateDie::OnSmallCrateDie, crate, s.hit.force, nullptr, place, s.hit.source);
    return {EntityTypes::SmallCrate};
  }
  if (auto* barrel = f.get<Barrel>(dead)) {
    // Only marks the barrel; nothing explodes at this point.
    barrel->needExplode = true;
    return {EntityTypes::Barrel, barrel->index};
  }
  if (auto* zombie = f.get<Zombie>(dead)) return zombieDies(s, *zombie, place);
  if (f.has<Drone>(dead)) return {EntityTypes::Drone};
  if (f.has<PlayerClone>(dead)) return {EntityTypes::PlayerClone};
  if (f.has<Spiderling>(dead)) return {EntityTypes::Spiderling};
  if (f.has<Turret>(dead)) return {EntityTypes::Turret};
  if (f.has<InvisibilityPole>(dead)) return {EntityTypes::InvisibilityPole};
  if (f.has<HealingPole>(dead)) return {EntityTypes::HealingPole};
  if (f.has<Vehicle>(dead)) {
    f.signal(&ISignalOnVehicleDie::OnVehicleDie, place);
    return {EntityTypes::Vehicle};
  }
  if (f.has<WraithDrone>(dead)) return {EntityTypes::WraithDrone};
  if (auto* treasure = f.get<Treasure>(dead)) return treasureDies(s, *treasure, place);
  if (s.isHeroBoss) return heroBossDies(s, place);
  if (auto* npc = f.get<SimpleNPC>(dead)) return mercenaryDies(s, *npc, place);
  // A victim of no known kind is told as None, and die still raises EventKilled for it.
  return {};
}

void rewardKiller(Strike& s) {
  // Crates, barrels, turrets and other things bring no reward, nor does a kill that isn't credited
  // to a player.
  if (!s.byPlayer() || !s.attacker || !(s.isCharacter || s.isNpc || s.isZombie || s.isHeroBoss)) return;
  Frame& f = s.f;
  PlayerRef player = s.hit.source;
  EntityRef killer = f.Global().playerHolders[player].character;
  // The player's character may already be gone, for example when a bullet outlives its shooter.
  if (!f.exists(killer)) return;
  const auto& boosters = assetOf<BoosterConfigs>(f);
  auto tell = [&](BoosterType booster) { s.showBooster(player, killer, booster); };
  // The member pointers let one function fill three pairs of percentage and end frame. The values
  // are set, not added: a further kill starts the time anew but makes the boost no stronger.
  // Without the booster nothing is added or shown.
  auto boostDamage = [&](BoosterType type, uint8_t DamageBoost::*percent, int32_t DamageBoost::*endFrame) {
    BoosterValues booster = boosters.GetForPlayer(type, s.attacker);
    if (!booster) return;
    auto& boost = f.add<DamageBoost>(killer);
    boost.*percent = uint8_t(booster[0].floor());
    boost.*endFrame = f.In(booster[1]);
    tell(type);
  };

  auto* manager = f.get<PlayerAbilityManager>(killer);
  Fixed sooner = boosters.GetSingleValureForBooster(BoosterType::KillAbilityCooldown, 0, s.attacker);
  // Shortens a cooldown only while it is running, so the booster isn't shown when it had no
  // effect.
  if (sooner > 0 && manager && manager->playerAbilityTimer > 0) {
    manager->playerAbilityTimer -= sooner;
    tell(BoosterType::KillAbilityCooldown);
  }
  if (s.isCharacter || s.isHeroBoss) {
    auto* live = f.get<LiveData>(killer);
    Fixed percent = boosters.GetSingleValureForBooster(BoosterType::KillAndHeal, 0, s.attacker);
    // A killer who has died in the meantime isn't healed back to life.
    if (percent > 0 && live && live->hp > 0) {
      // With 1000 maximum health and a value of 5 this is 50, before the boost for healing is
      // applied.
      uint16_t heal = f.ApplyHealBoost(uint16_t((live->maxHP * percent / 100).floor()), nullptr, player);
      HealLives(f, {.who = killer,
                    .amount = heal,
                    .source = HealType::BoosterKillAndHeal,
                    .origin = player,
                    .spot = {s.hit.position, s.hit.h}});
      tell(BoosterType::KillAndHeal);
    }
    boostDamage(BoosterType::KillDamageBoostPlayers, &DamageBoost::playerBoost, &DamageBoost::playerEndFrame);
  }
  boostDamage(BoosterType::KillDamageBoostAll, &DamageBoost::bothBoost, &DamageBoost::bothEndFrame);
  if (s.isZombie)
    boostDamage(BoosterType::KillDamageBoostZombies, &DamageBoost::zombieBoost, &DamageBoost::zombieEndFrame);
}
}  // namespace

// Runs the steps of a death in an order that matters. The attacker's hero reacts first, while the
// victim still has its collider and other components. Then the body collapses, the rules for its
// kind run, the killer is rewarded, and the event for the kill feed comes last. Returns whether
// that event was raised.
bool die(Strike& s) {
  assetOf<HeroConfigs>(s.f).GetHeroConfig(s.attacker).onKill(s);
  collapse(s);
  Killed killed = tellDeath(s);
  if (killed.type == EntityTypes::WraithDrone) return false;  // the drone's explosion signals the death later
  // If the dead thing was made by a player's ability, the manager of its owner learns that it is
  // gone. An owner without a manager is passed over.
  if (auto* item = s.f.get<PlayerAbilityItem>(s.hit.target))
    if (auto* manager = s.f.get<PlayerAbilityManager>(item->owner)) manager->ReportEntityDestroyed(s.f);
  rewardKiller(s);
  s.f.raise(EventKilled{.killDirection = s.hit.force,
                        .hitPosition = s.hit.position,
                        .hitH = s.hit.h,
                        .toKill = s.hit.target,
                        .killedType = killed.type,
                        .killedEntityData = killed.data,
                        .damageData = s.data});
  return true;
}
