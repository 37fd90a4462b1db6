/*
 * Removes things whose frame has come, heals whoever has had peace, and brings down what a dying
 * player leaves behind. Death and removal are separate steps: dieWithMaster sets the life to 0 and
 * a DestroyTimer, and a later Update destroys the thing after gadget listeners, hero and event
 * have been served. Things with a LimitedLiveObject go by their own dieFrame, without that event.
 * Between rounds everything is cleared directly.
 */
#include "simulation/rules/LiveObjectsSystem.h"

#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/Healing.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/model/WorldComponents.h"
#include "simulation/rules/CreateHelpers.h"

namespace {
// The first match wins, so the order matters for an entity with several of these components.
// Whatever isn't listed, such as a zombie, is reported as None.
EntityTypes kindOf(const Frame& f, EntityRef entity) {
  if (f.has<PlayerCharacter>(entity)) return EntityTypes::PlayerCharacter;
  if (f.has<Spiderling>(entity)) return EntityTypes::Spiderling;
  if (f.has<Drone>(entity)) return EntityTypes::Drone;
  if (f.has<Turret>(entity)) return EntityTypes::Turret;
  if (f.has<HealingPole>(entity)) return EntityTypes::HealingPole;
  if (f.has<PlayerClone>(entity)) return EntityTypes::PlayerClone;
  if (f.has<InvisibilityPole>(entity)) return EntityTypes::InvisibilityPole;
  if (f.has<TauntStationPole>(entity)) return EntityTypes::TauntStationPole;
  return EntityTypes::None;
}

void freeGadget(Frame& f, EntityRef entity) {
  if (auto* gadget = f.get<GadgetIngameItem>(entity))
    f.signal(&ISignalOnGadgetItemFree::OnGadgetItemFree, gadget->gadgetType);
}

void removeDue(Frame& f) {
  for (auto [entity, live] : f.each<LiveData>()) {
    // The timer must hit this very frame. One set to a frame that has already been handled here
    // doesn't fire.
    if (live.DestroyTimer != f.Number) continue;
    freeGadget(f, entity);
    if (auto* manager = f.get<PlayerAbilityManager>(entity)) manager->ReturnTakenGadget(f);
    EntityTypes kind = kindOf(f, entity);
    if (const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(live.myOwner))
      assetOf<HeroConfigs>(f).GetHeroConfig(*player).onGone(f, entity, player->perks);
    // The holder must not go on pointing to an entity that is about to be destroyed.
    if (kind == EntityTypes::PlayerCharacter && live.myOwner.valid())
      f.Global().playerHolders[live.myOwner].character = {};
    const Transform2D* transform = f.get<Transform2D>(entity);
    const TransformVertical* vertical = f.get<TransformVertical>(entity);
    // Raised before the entity is destroyed, as its components are still read here. Without a
    // transform the position is reported as zero.
    f.raise(EventEntityDestroyed{.position = transform ? transform->Position : Vec2(),
                                 .hPos = vertical ? vertical->Position : Fixed(),
                                 .wasAlive = live.hp != 0,
                                 .type = kind,
                                 .owner = live.myOwner,
                                 .destroyedEntity = entity});
    f.destroy(entity);
  }
}

// After how many frames without damage somebody heals, and what percentage of the usual amount he then heals.
struct Rest {
  Fixed delay;
  int percent = 100;
};

// Turns the delay from seconds into frames, then shortens it by booster and hero. At 60 updates a
// second, 5 seconds are 300 frames; a booster of 20 makes that 240, and a hero's 50 percent makes
// it 120.
Rest restOf(Frame& f, EntityRef entity, const LiveData& live, const AutoHeal& heal, Fixed delay) {
  Rest rest{delay * f.updateRate()};
  const RuntimePlayer* player =
      f.has<PlayerCharacter>(entity) || f.has<HeroBoss>(entity) ? f.GetPlayerOrBotDataWithCheck(live.myOwner) : nullptr;
  if (!player) return rest;
  rest.delay *= 1 - assetOf<BoosterConfigs>(f).GetSingleValureForBooster(BoosterType::FasterAutoheal, 0, player) / 100;

  const HeroConfigBase& hero = assetOf<HeroConfigs>(f).GetHeroConfig(*player);
  if (Fixed percent = hero.restPercent(f, entity, player->perks); percent > 0) rest.delay = rest.delay * percent / 100;

  const PlayerAbilityManager* manager = f.get<PlayerAbilityManager>(entity);
  // Asked just while the rest isn't over yet. A hero who heals in a fight then waits no longer,
  // but gets his own percentage; once rested, he is back at 100.
  if (manager && heal.lastDamageFrame + rest.delay >= f.Number)
    if (int percent = hero.healsInFight(*player, *manager)) rest = {0, percent};
  return rest;
}

void healRested(Frame& f) {
  const RuntimeConfig& rules = f.Config();
  Fixed delay = rules.autoHealAfter;
  if (rules.IsBattleEffectActive(BattleEffect::BigHealing))
    delay -= assetOf<BattleEffectsConfig>(f).value(BattleEffect::BigHealing);
  // However much the battle effect takes off, at least one second of peace is needed.
  delay = fixed::max(delay, 1);
  // Frames between two heals: twice per second at 60 updates gives 30. Zero times means no pause,
  // and avoids dividing by zero.
  int every = rules.autohealTimes ? f.updateRate() * rules.autohealPer / rules.autohealTimes : 0;

  for (auto [entity, heal, live] : f.each<AutoHeal, LiveData>()) {
    int limit = heal.maxFract * live.maxHP / 100;
    // Equality still waits, so with a pause of 30 the next heal comes 31 frames after the last.
    if (live.hp == 0 || live.hp >= limit || heal.lastHealFrame + every >= f.Number) continue;
    Rest rest = restOf(f, entity, live, heal, delay);
    if (heal.lastDamageFrame + rest.delay >= f.Number) continue;

    if (auto* assists = f.get<AssitingToKill>(entity)) assists->Clear(f);  // whoever hurt him no longer gets an assist
    // The share is taken from the limit, not from what is missing, and is cut off there. With a
    // limit of 800 and 10 percent, a heal gives 80, but at 740 just 60.
    auto amount = uint16_t(std::min(limit * rules.autohealPercent / 100 * rest.percent / 100, limit - live.hp));
    if (f.has<PlayerCharacter>(entity))
      HealLives(f, {.who = entity,
                    .amount = amount,
                    .source = HealType::AutoHeal,
                    .origin = live.myOwner,
                    .spot = middleOf(f, entity)});
    else live.hp = uint16_t(live.hp + amount);
    heal.lastHealFrame = f.Number;
  }
}

// Ends the spawn of an NPC or a zombie that is still rising. True if it was.
bool stopRising(Frame& f, EntityRef entity) {
  // Reads and clears in one step, so asking again gives false.
  if (SimpleNPC* npc = f.get<SimpleNPC>(entity)) return std::exchange(npc->toSpawn, 0) > 0;
  if (Zombie* zombie = f.get<Zombie>(entity)) return std::exchange(zombie->toSpawn, 0) > 0;
  return false;
}
}  // namespace

void LiveObjectsSystem::Update(Frame& f) {
  removeDue(f);
  healRested(f);
  // The mark holds for one frame. It is cleared here at the end, and PrepareFrameSystem sets it
  // anew for whoever is still hidden.
  for (auto [entity, aimHelper] : f.each<AimHelper>()) aimHelper.denyAim &= ~DenyAimIndicators::Hidden;
  for (auto [entity, limited] : f.each<LimitedLiveObject>()) {
    if (limited.dieFrame > f.Number) continue;
    freeGadget(f, entity);
    f.destroy(entity);
  }
}

// Body and collider go at once, so the thing is out of the way while it waits for removeDue.
// Without a transform, no kill is reported.
void dieWithMaster(Frame& f, EntityRef entity, LiveData& live, Fixed h) {
  live.hp = 0;
  live.DestroyTimer = f.In(3);
  f.remove<Body2D>(entity);
  f.remove<Collider2D>(entity);
  if (const Transform2D* transform = f.get<Transform2D>(entity))
    f.raise(
        EventKilled{.killDirection = Vec2::up(),
                    .hitPosition = transform->Position,
                    .hitH = h,
                    .toKill = entity,
                    .killedType = EntityTypes::None,
                    .killedEntityData = 0,
                    .damageData = {.damageCategory = DamageType::OffArea, .sourceTypeCode = sourceCode::MASTER_DIED}});
}

// Needs the life data of the dead, as its owner decides what dies with him.
void LiveObjectsSystem::OnPlayerCharacterDie(Frame& f, EntityRef dead, LiveData* deadLive, Vec2, Place place, int,
                                             PlayerRef) {
  if (f.Global().gameEnded) return;
  for (auto [entity, live] : f.each<LiveData>()) {
    if (entity == dead || live.myOwner != deadLive->myOwner || f.has<PlayerCharacter>(entity)) continue;
    // stopRising has to come first, because it must clear the spawn even of a thing that has life.
    // What is already dead and not rising is skipped, so its timer isn't set again.
    if (stopRising(f, entity) || live.hp)
      dieWithMaster(f, entity, live, place.vertical ? place.vertical->Position : Fixed());
  }
}

void LiveObjectsSystem::OnCleanLastRound(Frame& f) {
  // In a tournament, living characters are kept and just reset for the next round.
  bool survivorsStay = f.Config().gameType == GameType::Tournament;
  for (auto [entity, live] : f.each<LiveData>()) {
    if (survivorsStay && live.hp && f.has<PlayerCharacter>(entity)) CreateHelpers::ClearCharacterAfterRound(f, entity);
    else f.destroy(entity);
  }
  for (auto [entity, limited] : f.each<LimitedLiveObject>()) f.destroy(entity);
}
