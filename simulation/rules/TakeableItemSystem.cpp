/*
 * Moves each item from its fall to its end. TakeableItemFallSystem lands it and sets LANDED,
 * without which TakeableItemSystem passes it over. That system stores a taker in takeingPlayer and
 * then adds to takeingProgress in each frame until the item is taken, broken up or explodes.
 * IS_TAKE tells whether the progress counts towards taking or breaking up.
 * TakeableItemsQuerySystem removes items past their dieFrame, but not while an existing taker is
 * at work.
 */
#include "simulation/rules/TakeableItemSystem.h"

#include "simulation/combat/BoosterConfigs.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/ItemSpawning.h"
#include "simulation/combat/heroes/Lockheart.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/MoveToLayer.h"
#include "simulation/field/ProximityHelper.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/AreaComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/Signals.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WorldComponents.h"
#include "simulation/rules/PlunderSystem.h"

namespace {
constexpr Fixed BASE_TAKE_RADIUS = 1.5_fp, CAR_TAKE_RADIUS = 0.5_fp;

// Bundles references to the components of one item. Copying an Item copies only the references, so
// writes through a copy reach the real components, and none may be used after the entity is
// destroyed.
struct Item {
  EntityRef entity;
  TakeableItem& item;
  TakeableItemData& data;
  Transform2D& transform;
  TransformVertical& vertical;
};

// Who takes an item: a character, a car with its driver, or a drone that a character steers.
struct Taker {
  EntityRef entity;  // what stands at the item
  EntityRef player;  // the character behind it
  PlayerAbilityManager* manager = nullptr;
  // For a car these are the driver's hit points, but for a steered drone they are the drone's own,
  // while the manager is that of its owner.
  LiveData* live = nullptr;
  // Filled in by takerNear only, to compare candidates; presentTaker leaves it unset.
  Fixed distanceSqr;
  // An empty Taker stands for nobody, so functions return {} when an entity may not take the item.
  explicit operator bool() const { return manager && live; }
};

// While Lockheart's ability is active, he may take items from farther away.
Fixed takeDistanceSqr(const Frame& f, const TakeableItemData& data, const PlayerAbilityManager& manager,
                      PlayerRef owner) {
  Fixed radius = BASE_TAKE_RADIUS;
  // This applies to all common items, not just to coins.
  if (data.itemType == ItemType::CommonItem) radius *= f.Config().coinTakeRadiusMult;
  if (manager.HaveActive(LockheartConfig::ABILITY)) {
    const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(owner);
    const auto* lockheart = assetOf<HeroConfigs>(f).playedBy<LockheartConfig>(player);
    // Without a matching hero config the boost is 0 and the radius stays as it is. The player is
    // read only when a config was found.
    Fixed wider = lockheart ? lockheart->GetPerkBoost(player->perks, LockheartPerks::ExtendedCollecting) : Fixed();
    if (wider > 0) radius *= wider;
  }
  // Squared, to be compared with sqrDistance without a root: a radius of 1.5 gives 2.25.
  return radius * radius;
}

// Gives the radius, not its square, for the physics query in findTaker. It must be no smaller than
// what takeDistanceSqr can allow, or takers at the edge would be missed; takerNear then applies
// the exact limit. The max keeps the base radius if the best boost is below 1.
Fixed largestTakeRadius(const Frame& f, const TakeableItemData& data) {
  Fixed radius =
      BASE_TAKE_RADIUS *
      fixed::max(1, assetOf<HeroConfigs>(f).of<LockheartConfig>().GetMaxPerkBoost(LockheartPerks::ExtendedCollecting));
  return data.itemType == ItemType::CommonItem ? radius * f.Config().coinTakeRadiusMult : radius;
}

Taker characterAsTaker(Frame& f, EntityRef entity) {
  return {entity, entity, f.get<PlayerAbilityManager>(entity), f.get<LiveData>(entity), {}};
}

// A car takes only what its driver may take, and leaves all other items alone.
Taker carAsTaker(Frame& f, EntityRef entity, const Vehicle& car, const TakeableItemData& data) {
  Taker taker{
      entity, car.playerInside, f.get<PlayerAbilityManager>(car.playerInside), f.get<LiveData>(car.playerInside), {}};
  // presentTaker repeats this check in each frame, so a car drops out as soon as its driver may no
  // longer take the item, and never gets as far as breaking it up.
  if (!taker || !TakeableHelpers::CanTakeItem(f, *taker.manager, *taker.live, data)) return {};
  return taker;
}

// What a player steers from afar takes coins only.
Taker controlledAsTaker(Frame& f, EntityRef entity, const TakeableItemData& data) {
  const PlayerAbilityItem* ability = f.get<PlayerAbilityItem>(entity);
  if (!f.has<ControllableEntity>(entity) || !ability || !data.common() || *data.common() != CommonItemType::Coin)
    return {};
  return {entity, ability->owner, f.get<PlayerAbilityManager>(ability->owner), f.get<LiveData>(entity), {}};
}

Taker takerNear(Frame& f, const Item& item, EntityRef entity) {
  const LiveData* live = f.get<LiveData>(entity);
  const Transform2D* transform = f.get<Transform2D>(entity);
  if (!live || live->hp == 0 || !transform ||
      !CompareHelpers::IsValidItemForMe(f, item.entity, item.item, live->myOwner))
    return {};
  Taker taker;
  // Cars are settled completely here. One without a suitable driver must not fall through to the
  // rules for characters.
  if (const Vehicle* car = f.get<Vehicle>(entity)) {
    const Collider2D* collider = f.get<Collider2D>(entity);
    taker = carAsTaker(f, entity, *car, item.data);
    if (!taker || !collider ||
        !ProximityHelper::IsPointNearCollider(item.transform.Position, *collider, *transform, CAR_TAKE_RADIUS))
      return {};
    // For a car, reach is measured to its collider, and this distance to its position serves only
    // to rank it against other candidates.
    taker.distanceSqr = sqrDistance(item.transform.Position, transform->Position);
    return taker;
  }
  taker = characterAsTaker(f, entity);
  if (!taker) taker = controlledAsTaker(f, entity, item.data);
  if (!taker) return {};
  taker.distanceSqr = sqrDistance(item.transform.Position, transform->Position);
  // The limit itself is excluded here but allowed in presentTaker: at exactly 1.5 from an item
  // with that radius, nobody can begin, but whoever has begun may go on.
  return taker.distanceSqr < takeDistanceSqr(f, item.data, *taker.manager, live->myOwner) ? taker : Taker{};
}

bool takesInstantly(Frame& f, const Taker& taker) {
  const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(taker.live->myOwner);
  if (!player || !assetOf<HeroConfigs>(f).GetHeroConfig(*player).takesInstantly(f, taker.entity, player->perks))
    return false;
  f.logVerified("#PERKS# instant take item!");
  return true;
}

void findTaker(Frame& f, Item item) {
  // The largest distance lets any real candidate win, and the missing manager keeps this false if
  // there is none. Of two at the same distance, the first hit stays.
  Taker nearest{.distanceSqr = fixed::LARGEST};
  auto around = Shape2D::circle(largestTakeRadius(f, item.data));
  for (const Hit2D& hit : f.Physics().overlap(around, item.transform.Position, 0, EngineLayers::PlayerMask,
                                              HIT_KINEMATICS | HIT_DYNAMICS)) {
    Taker taker = takerNear(f, item, hit.entity);
    if (taker && taker.distanceSqr < nearest.distanceSqr) nearest = taker;
  }
  if (!nearest) return;
  item.item.takeingProgress = 0;
  // This is the entity at the item, so it may be a car or a drone; presentTaker works out the
  // player behind it again.
  item.item.takeingPlayer = nearest.entity;
  // A character who may not take the item is still accepted: he will break it up instead.
  bool takes = TakeableHelpers::CanTakeItem(f, *nearest.manager, *nearest.live, item.data);
  item.item.set(TakeableItem::IS_TAKE, takes);
  // The item is not handed over yet. The next ProcessTakeing adds a little more, which passes the
  // limit, provided that the taker is still there.
  if (takes && takesInstantly(f, nearest)) item.item.takeingProgress = f.Config().takeItemBaseTime;
}

// A dieFrame below 1 means no time limit and must stay so. The max only ever lengthens a life: an
// item due at frame 1000 moves to 1090 if f.In(3) gives 1090, but one due at 2000 keeps its frame.
void stayLonger(const Frame& f, TakeableItem& item) {
  if (item.dieFrame >= 1) item.dieFrame = std::max(item.dieFrame, f.In(3));
}

// All progress is lost, and clearing the taker makes Update search again. An item may have
// outlived its dieFrame while being taken, so without the extension it could vanish the moment the
// taker steps away.
void stopTaking(const Frame& f, TakeableItem& item) {
  item.takeingProgress = 0;
  item.takeingPlayer = {};
  stayLonger(f, item);
}

// Whoever has begun to take the item, if he still stands beside it.
Taker presentTaker(Frame& f, const Item& item) {
  EntityRef entity = item.item.takeingPlayer;
  const PlayerCharacter* character = f.get<PlayerCharacter>(entity);
  // A player who has mounted something since he began is judged by his mount from here on, with
  // its position and reach.
  if (character && f.exists(character->mount)) entity = character->mount;
  const LiveData* live = f.get<LiveData>(entity);
  const Transform2D* transform = f.get<Transform2D>(entity);
  const TransformVertical* vertical = f.get<TransformVertical>(entity);
  if (!live || live->hp == 0 || !transform || !vertical) return {};

  if (const Vehicle* car = f.get<Vehicle>(entity)) {
    Taker taker = carAsTaker(f, entity, *car, item.data);
    const Collider2D* collider = f.get<Collider2D>(entity);
    Fixed half = item.vertical.Height / 2;
    // The height counts here as well: the middle of the item and half its height are passed, so a
    // car far above or below does not reach it.
    bool near = taker && taker.live->hp > 0 && collider &&
                ProximityHelper::IsPointNearCollider(item.transform.Position, item.vertical.Position + half, *collider,
                                                     *transform, *vertical, CAR_TAKE_RADIUS, half);
    return near ? taker : Taker{};
  }
  Taker taker = characterAsTaker(f, entity);
  if (!taker) taker = controlledAsTaker(f, entity, item.data);
  // The height ranges must meet. An item from 0 to 1 is out of reach for a character who stands at
  // 1.2.
  if (!taker || item.vertical.Top() < vertical->Position || vertical->Top() < item.vertical.Position) return {};
  return takeDistanceSqr(f, item.data, *taker.manager, live->myOwner) <
                 sqrDistance(item.transform.Position, transform->Position)
             ? Taker{}
             : taker;
}

// A factor of the speed at which a player takes the item: some heroes take gadgets faster.
Fixed progressBoost(const Frame& f, const RuntimePlayer* player, const TakeableItemData& data) {
  if (!data.gadget() || !player) return 1;
  Fixed boost = assetOf<HeroConfigs>(f).GetHeroConfig(*player).gadgetTakeSpeed(player->perks);
  // A boost of 0 or less counts as none, as it would otherwise stop the progress or turn it back.
  return boost > 0 ? boost : Fixed(1);
}

Fixed takeSpeed(const Frame& f, const Taker& taker, const TakeableItemData& data, const RuntimePlayer* player,
                bool takes) {
  if (!takes) {
    // Breaking up has a speed of its own. Only the team's bonus changes it, not boosters, game
    // mode or an owned gadget.
    const TeamBoosts* team = f.GetTeamBoosts(taker.live->myOwner);
    return f.Config().takeDisassemble * (team ? team->scrappingTimeBonus : Fixed(1));
  }
  Fixed speed = data.itemType == ItemType::CommonItem ? f.Config().takeItemInstant : Fixed(1);
  // The booster is a percentage that is added to the base, not multiplied: for a gadget, 25 turns
  // 1 into 1.25. The game mode then scales the sum.
  speed += assetOf<BoosterConfigs>(f).GetForPlayer(BoosterType::FasterCollecting, player)[0] / 100;
  speed *= f.Config().takeItemGameMode;
  // The extra factor applies only to a gadget that the taker already carries.
  return data.gadget() && taker.manager->GadgetIndex(*data.gadget()) >= 0 ? speed * f.Config().takeSameGadget : speed;
}

// An item that leaves play without being taken makes room for another of its kind.
void leavePlay(Frame& f, EntityRef entity, const TakeableItemData& data) {
  // Callers must run this before they destroy the entity, since KillCoin still needs it. Items
  // that are really taken do not come here, but go through OnTakeItem.
  if (const CommonItemType* common = data.common()) {
    if (*common == CommonItemType::Coin) PlunderSystem::KillCoin(f, entity);
    ItemSpawning::forget(f, *common);
  } else if (const GadgetType* gadget = data.gadget()) {
    f.signal(&ISignalOnGadgetItemFree::OnGadgetItemFree, *gadget);
  }
}

void explodeTrap(Frame& f, const Item& item, const Taker& taker, const Trapped& trap) {
  // The damage goes to the player himself, even if he sits in a car, and is credited to the owner
  // of the trap.
  DamageDealer::DealDamage(f, {.damage = trap.damage,
                               .position = item.transform.Position,
                               .h = item.vertical.Middle(),
                               .force = Vec2::up(),
                               .target = taker.player,
                               .source = trap.owner,
                               .sourceEntity = item.entity,
                               .particle = ParticleType::landExplosionSmall,
                               .type = DamageType::Explosion,
                               .forceSource = sourceCode::TRAPPED_ITEM});
  leavePlay(f, item.entity, item.data);
}

void disassemble(Frame& f, const Item& item, const Taker& taker) {
  bool coins = !f.Config().CanCraft();  // scraps would be of no use in this match
  // presentTaker has already made sure in this frame that the taker has both components, so need
  // is enough here.
  const Transform2D& transform = f.need<Transform2D>(taker.entity);
  const TransformVertical& vertical = f.need<TransformVertical>(taker.entity);
  RandomSession& rng = f.RNG(taker.player);
  // The upper bound is exclusive, so this gives 1 to 3 scraps, or a single coin.
  int count = coins ? 1 : rng.nextInt(1, 4);
  Fixed fan;
  // The first piece flies straight ahead of the taker, and nextInFan gives the angle for each one
  // after it.
  for (int i = 0; i < count; i++, fan = ItemSpawning::nextInFan(fan, 0.75_fp)) {
    Fixed force = rng.nextFixed(Fixed(3), Fixed(6));
    ItemSpawning::TryThrowIndexedItem(f, rng,
                                      ItemSpawning::indexOf(coins ? CommonItemType::Coin : CommonItemType::Scrap),
                                      {transform.Position, vertical.Position,
                                       rotate(Vec2::up(), transform.Rotation + fan), force, taker.live->myOwner});
  }
  f.raise(EventItemDisassembled{transform.Position, vertical.Position, taker.live->myOwner, item.data});
  leavePlay(f, item.entity, item.data);
}

// True while an item that each player may take once has to stay for the other players.
bool staysForOthers(Frame& f, const Item& item, PlayerRef owner) {
  MultiTakeItem* shared = f.get<MultiTakeItem>(item.entity);
  if (!shared) return false;
  // Each of the 16 bits stands for a player who may still take the item. With 7 (slots 0 to 2),
  // slot 2 leaves 3 and the item stays; once slots 0 and 1 have had it too, the mask is 0 and the
  // caller destroys it. Higher slots have no bit and change nothing.
  if (owner.valid() && owner.slot() < 16) shared->forPlayers = uint16_t(shared->forPlayers & ~(1 << owner.slot()));
  if (shared->forPlayers == 0) return false;
  // The next player must start from zero, and the item gets some more time to be found.
  stopTaking(f, item.item);
  PlayerBot* bot = owner.valid() ? f.get<PlayerBot>(f.Global().playerHolders[owner].bot) : nullptr;
  // The bot has had its share, so it must not keep this item as its target.
  if (bot && bot->targetEntity == item.entity) bot->targetEntity = {};
  return true;
}

// Runs in every frame for an item with a taker. It checks that he is still there, adds the
// progress and, once the time is reached, picks one of three endings. Whichever it is, the item is
// destroyed last unless it stays for other players.
void ProcessTakeing(Frame& f, Item item) {
  Taker taker = presentTaker(f, item);
  if (!taker) return stopTaking(f, item.item);

  bool takes = TakeableHelpers::CanTakeItem(f, *taker.manager, *taker.live, item.data);
  // What the player may do can change on the way, for example when his last empty slot is filled.
  // Progress towards taking must not count towards breaking up, or the reverse, so it starts
  // again.
  if (takes != item.item.has(TakeableItem::IS_TAKE)) {
    item.item.takeingProgress = 0;
    item.item.set(TakeableItem::IS_TAKE, takes);
  }
  PlayerRef owner = taker.live->myOwner;
  const RuntimePlayer* player = f.GetPlayerOrBotDataWithCheck(owner);
  // At a speed and boost of 1 the progress grows by DeltaTime, so a speed of 2 halves the time.
  item.item.takeingProgress +=
      takeSpeed(f, taker, item.data, player, takes) * (f.DeltaTime() * progressBoost(f, player, item.data));
  if (item.item.takeingProgress <= f.Config().takeItemBaseTime) return;

  const Trapped* trap = f.get<Trapped>(item.entity);
  // An enemy's trap goes off whether the item would be taken or broken up. For anyone who is not
  // an enemy of its owner, the item acts as if it had no trap.
  if (trap && CompareHelpers::IsShootableEnemy(f, trap->owner, owner)) {
    explodeTrap(f, item, taker, *trap);
  } else if (takes) {
    // The handlers get pointers to the item's components, so the signal must come before the
    // destruction below. The player is the one who receives, while the place is that of the car or
    // drone.
    f.signal(&ISignalOnTakeItem::OnTakeItem, item.entity, &item.item, &item.data, item.transform.Position,
             item.vertical.Position, taker.player,
             Place{f.get<Transform2D>(taker.entity), f.get<TransformVertical>(taker.entity)}, taker.live);
  } else {
    disassemble(f, item, taker);
  }
  if (!staysForOthers(f, item, owner)) f.destroy(item.entity);
}

void setSpawned(const Frame& f, TakeableItem& item, const TakeableItemData* data) {
  item.set(TakeableItem::LANDED);
  // -1 means that no lifetime has been chosen. Any other value was set before the landing and is
  // kept.
  if (item.dieFrame != -1 || !data) return;
  int32_t seconds = 0;
  // The gadget test relies on the order of the enum: types up to and including InvisibilityPole
  // get the base time, later ones the special time. Inserting a type can change its group.
  if (data->itemType == ItemType::CommonItem) seconds = f.Config().commonItemLiveTime;
  else if (const GadgetType* gadget = data->gadget())
    seconds =
        *gadget <= GadgetType::InvisibilityPole ? f.Config().gadgetBaseLiveTime : f.Config().gadgetSpecialLiveTime;
  // Landing in frame 600 with 20 seconds at 30 frames per second gives 1200, and the item is
  // removed from frame 1201 on. With 0 seconds dieFrame stays -1, so the item has no limit.
  if (seconds > 0) item.dieFrame = f.Number + seconds * f.updateRate();
}

bool isOnJumpPad(Frame& f, const Collider2D& collider, const Transform2D& transform) {
  constexpr uint32_t mask = EngineLayers::of(Layers::DEFAULT, Layers::TRAP);
  for (const Hit2D& hit : f.Physics().overlap(collider.shape, transform.Position, transform.Rotation, mask,
                                              HIT_STATICS | HIT_KINEMATICS | HIT_TRIGGERS)) {
    // Static map parts are recognised by their name, while entities need a JumpPad whose usage is
    // not 0.
    if (hit.staticIndex >= 0 ? f.Physics().staticAt(hit.staticIndex).name == "trampoline"
                             : f.has<JumpPad>(hit.entity) && f.need<JumpPad>(hit.entity).usage != 0)
      return true;
  }
  return false;
}
}  // namespace

// A gadget that the hero already has can be taken for its next level; a new one needs an empty slot.
bool TakeableHelpers::CanTakeGadget(const Frame& f, const PlayerAbilityManager& manager, const LiveData& live,
                                    GadgetType gadget) {
  // Armour and healing need no slot while they are of use. When they are not, the rules for slots
  // below decide.
  if (gadget == GadgetType::Kevlar && live.kevlar < live.maxKevlar) return true;
  if (gadget == GadgetType::Medkit && live.hp < live.maxHP) return true;
  bool hasRoom = false;
  for (const GadgetCommonData& slot : manager.takenGadgets) {
    // An owned gadget decides at once, even if an empty slot was seen before it: at the highest
    // quality it is refused rather than put into a second slot.
    if (slot.gadgetType == gadget) return slot.quality < f.Config().maxGadgetQuality;
    hasRoom |= slot.gadgetType == GadgetType::NOABILITY;
  }
  return hasRoom;
}

bool TakeableHelpers::CanTakeItem(const Frame& f, const PlayerAbilityManager& manager, const LiveData& live,
                                  const TakeableItemData& item) {
  // Whatever is not a gadget can be taken by anyone alive.
  return live.hp != 0 && (!item.gadget() || CanTakeGadget(f, manager, live, *item.gadget()));
}

void TakeableItemsQuerySystem::Update(Frame& f) {
  for (auto [entity, item, data] : f.each<TakeableItem, TakeableItemData>()) {
    // A taker who no longer exists does not protect the item. Values below 1 mean that it has no
    // time limit.
    if (f.exists(item.takeingPlayer) || item.dieFrame < 1 || item.dieFrame >= f.Number) continue;
    leavePlay(f, entity, data);
    f.destroy(entity);
  }
}

void TakeableItemSystem::Update(Frame& f) {
  for (auto [entity, item, data, transform, vertical] :
       f.each<TakeableItem, TakeableItemData, Transform2D, TransformVertical>()) {
    if (!item.has(TakeableItem::LANDED)) continue;
    // Progress is timed by frame, so it runs in each one, while the costlier search is spread out:
    // an item with index 6 searches in frames 2, 6, 10 and so on.
    if (item.takeingPlayer) ProcessTakeing(f, {entity, item, data, transform, vertical});
    else if (entity.index % 4 == f.Number % 4) findTaker(f, {entity, item, data, transform, vertical});
  }
}

void TakeableItemFallSystem::Update(Frame& f) {
  for (auto [entity, item, transform, vertical, collider] :
       f.each<TakeableItem, Transform2D, TransformVertical, Collider2D>()) {
    if (item.has(TakeableItem::LANDED)) continue;
    // With a radius of 0, this is the ground below the item's middle, as bots compute it when they look for items.
    Fixed ground = mapData(f).GetHeightForPosition(transform.Position, vertical.Position, 0);
    // The move comes before the landing test, so an item thrown upwards from the ground has
    // already risen when it is tested. The speed changes afterwards, so each move uses the speed
    // of the frame before.
    vertical.Position += item.ySpeed * f.DeltaTime();
    item.ySpeed -= f.SimulationConfig().fallSpeedUp * f.DeltaTime();
    if (vertical.Position > ground) continue;

    vertical.Position = ground;
    // An item without data still lands, but gets no lifetime.
    setSpawned(f, item, f.get<TakeableItemData>(entity));
    f.remove<Body2D>(entity);
    f.raise(EventItemReadyToTake{entity});
    if (isOnJumpPad(f, collider, transform)) {
      f.logVerified("#JP# item spawned on jump pad: {0}", transform.Position);
      // Players can still take the item; the flag is meant for bots alone.
      item.set(TakeableItem::IGNORED_BY_BOTS);
    }
    moveToLayer(f, entity, Layers::ITEM);
  }
}
