/*
 * Runs the cars: places them, lets characters in and out, drives, rams and blows them up. A driven
 * car and its driver point to each other through playerInside and mount, and the car takes the
 * driver's PlayerRef as its owner, so damage it deals counts as his. TryEnterVehicle sets up these
 * links and CatapultPlayerOut undoes them. UpdateMove drives a car with a rider, while Update
 * brakes empty cars, counts down detonations, throws drivers out of destroyed cars and replaces
 * lost ones.
 */
#include "simulation/combat/VehicleSystem.h"

#include "lockstep/navigation/Agents.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/ItemSpawning.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/MoveToLayer.h"
#include "simulation/field/ProximityHelper.h"
#include "simulation/model/CoinModes.h"
#include "simulation/model/Events.h"
#include "simulation/model/Frame.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WeaponComponents.h"
#include "simulation/model/WorldComponents.h"

namespace {
constexpr Fixed ENTER_DISTANCE = 3, ENTER_HEIGHT = 2;
// The first two are squared speeds, compared with sqrLength to save the root: a car counts as
// standing below about 0.32 units a second.
constexpr Fixed RAM_SPEED_SQR = Fixed::fromRaw(65537), STANDS_SQR = 0.1_fp, RAM_JUMP = Fixed::ratio(2, 3);
constexpr int PLACE_TRIES = 100, NEW_CAR_SECONDS = 5;

// The parts of a car, each null if the entity lacks it. Test it as a bool before use, unless a
// query has already made sure of all four.
struct Car {
  Vehicle* vehicle;
  Transform2D* transform;
  TransformVertical* vertical;
  LiveData* live;

  Car(Frame& f, EntityRef entity)
      : vehicle(f.get<Vehicle>(entity)),
        transform(f.get<Transform2D>(entity)),
        vertical(f.get<TransformVertical>(entity)),
        live(f.get<LiveData>(entity)) {}
  explicit operator bool() const { return vehicle && transform && vertical && live; }
};

// A character as it gets in or out.
struct Rider {
  PlayerCharacter* character;
  Transform2D* transform;
  TransformVertical* vertical;
  FallData* fall;
  Body2D* body;
  Collider2D* collider;

  Rider(Frame& f, EntityRef entity)
      : character(f.get<PlayerCharacter>(entity)),
        transform(f.get<Transform2D>(entity)),
        vertical(f.get<TransformVertical>(entity)),
        fall(f.get<FallData>(entity)),
        body(f.get<Body2D>(entity)),
        collider(f.get<Collider2D>(entity)) {}
  explicit operator bool() const { return character && transform && vertical && fall && body && collider; }
};

bool placeCar(Frame& f) {
  Vec2 point = mapData(f).mapAreaDefinition.GetRandomPointInside(f.RNG());
  // The search widens step by step, so the car lands close to the random point if it can. If even
  // 50 units reach no navmesh, nothing is placed and the caller may try again.
  for (int within : {5, 25, 50}) {
    auto place = mapData(f).GetGiantNavmesh(f).closestPoint(point, within, f.Global().NavMeshRegions);
    if (!place) continue;
    VehicleSystem::SpawnVehicle(f, *place, f.RNG().nextFixed(0, fixed::TWO_PI));
    return true;
  }
  return false;
}

void slowDown(const Frame& f, Body2D& body) {
  // The braking is given per second: a value of 15 at 30 updates a second takes 0.5 off the speed
  // in each call, and moveTowards stops at zero instead of rolling back.
  body.velocity = moveTowards(body.velocity, {}, f.Config().vehicleBreaking * f.DeltaTime());
}

void CatapultPlayerOut(Frame& f, EntityRef carEntity, const Car& car) {
  Rider driver(f, car.vehicle->playerInside);
  if (driver.character) driver.character->mount = {};  // even if he has died in the car, as he may live again
  if (driver) {
    *driver.transform = *car.transform;
    // The driver appears on top of the car, clear of its collider, and must be back on the
    // character layer with an active body before the jump carries him off.
    driver.vertical->Position = car.vertical->Top();
    driver.body->active = true;
    moveToLayer(f, car.vehicle->playerInside, Layers::CHARACTER);
    driver.character->jumpAngle = car.transform->Rotation;
    driver.character->jumpTimer = f.Config().leaveCarCatapultDuration;
    // A negative fall speed carries him upwards.
    driver.fall->fallSpeed = -f.Config().leaveCarCatapultFallSpeed;
  }
  // The car is freed even if the driver couldn't be placed; otherwise nobody could get in again.
  // Its owner and layer go back to those of an empty car.
  car.vehicle->playerInside = {};
  car.live->myOwner = {};
  moveToLayer(f, carEntity, Layers::OBSTACLE);
}

// The driver is thrown out with the next update.
void DoAutodestruction(Frame& f, EntityRef entity, const Car& car) {
  if (car.live->hp == 0) return;
  const RuntimeConfig& config = f.Config();
  // Update looks at the hp right after this call, so it is this zero that makes it throw the
  // driver out.
  car.live->hp = car.live->kevlar = 0;
  car.live->DestroyTimer = f.Number + 5;
  Vec2 position = car.transform->Position;
  // The blast must come while the car still has its owner and driver, as CatapultPlayerOut clears
  // both. npcBoost counts in thousandths: 1500 turns a damage of 200 into 300.
  if (car.vehicle->isSelfExplode)
    DamageDealer::Explode(f, {.position = position,
                              .h = car.vertical->Middle(),
                              .radius = config.vehicleSelfDestroyedExplosiveRadius,
                              .damage = uint16_t(config.npcBoost * config.vehicleExplodeDamage / 1000),
                              .source = car.live->myOwner,
                              .sourceEntity = entity,
                              .ownerEntity = car.vehicle->playerInside,
                              .particle = ParticleType::noParticle});
  // Without collider and body, the wreck can't be entered, driven or used to ram during the frames
  // it has left.
  f.remove<Collider2D>(entity);
  f.remove<Body2D>(entity);
  f.raise(EventVehicleExplosion{position, car.vertical->Middle(), config.vehicleSelfDestroyedExplosiveRadius, entity});
  f.raise(EventKilled{.killDirection = Vec2::up(),
                      .hitPosition = position,
                      .hitH = car.vertical->Position,
                      .toKill = entity,
                      .killedType = EntityTypes::Vehicle,
                      .killedEntityData = 0,
                      .damageData = {.damageCategory = DamageType::OffArea, .sourceTypeCode = sourceCode::NOT_KILLED}});
}

// Turns the car to where the stick points. Returns the direction in which it drives.
Vec2 steer(const Frame& f, Transform2D& transform, const Body2D& body, Fixed moveAngle) {
  const RuntimeConfig& config = f.Config();
  Fixed turn = config.vehicleRorationSpeed * f.DeltaTime();
  switch (f.Global().debugSettings.vehicleRotationType) {
    case VehicleRotation::smoothRotation:
      // This way of turning eases towards the stick and doesn't reverse: the car drives where its
      // nose points.
      transform.Rotation = fixed::lerpAngle(transform.Rotation, moveAngle, turn * 8);
      return transform.Up();
    case VehicleRotation::instant: transform.Rotation = moveAngle; return transform.Up();
    case VehicleRotation::Default: break;
  }
  // The signed angle from the nose to the stick decides between driving forwards and backwards.
  Fixed off = signedAngle(transform.Up(), rotate(Vec2::up(), moveAngle));
  // A car that stands or already rolls backwards has its own threshold for reversing, apart from
  // the one for a car that drives forwards.
  bool slow = body.velocity.sqrLength() < STANDS_SQR || dot(body.velocity, transform.Up()) < 0;
  if (fixed::abs(off) > (slow ? config.vehicleMoveBackTresholdStay : config.vehicleMoveBackTreshold)) {
    // In reverse the tail has to point to the stick, so the nose turns the other way. With the
    // stick 170 degrees off, 10 degrees are left: the nose turns back by up to one step per call
    // and ends opposite the stick. The returned direction is then that of the tail.
    Fixed back = off - (off > 0 ? fixed::PI : -fixed::PI);
    transform.Rotation =
        fixed::abs(back) < turn ? moveAngle - fixed::PI : transform.Rotation - (off > 0 ? turn : -turn);
    return -transform.Up();
  }
  // The last step lands exactly on the stick's angle; a full step would overshoot and make the car
  // tremble around it.
  transform.Rotation = fixed::abs(off) < turn ? moveAngle : transform.Rotation + (off > 0 ? turn : -turn);
  return transform.Up();
}
}  // namespace

void VehicleSystem::OnInit(Frame& f) {
  f.Global().debugSettings.vehicleRotationType = VehicleRotation::smoothRotation;
  if (!f.Config().IsBattleEffectActive(BattleEffect::Car)) return;
  // The limit on tries ends the loop on a map where placing keeps failing. Fewer than maxCars may
  // then be there at the start.
  for (int placed = 0, tries = 0; placed < f.Config().maxCars && tries < PLACE_TRIES; tries++) placed += placeCar(f);
}

void VehicleSystem::Update(Frame& f) {
  int alive = 0;
  for (auto [entity, vehicle, live, transform, vertical] :
       f.each<Vehicle, LiveData, Transform2D, TransformVertical>()) {
    Car car(f, entity);
    // The counter is set by AutodestructVehicle. A value of 3 detonates in the third update, and 0
    // means that no countdown runs.
    if (vehicle.framesToDetonate > 0 && --vehicle.framesToDetonate == 0) DoAutodestruction(f, entity, car);
    Body2D* body = f.get<Body2D>(entity);
    // A car with a driver is left out here, because UpdateMove brakes or drives it.
    if (live.hp > 0 && !vehicle.playerInside && body) slowDown(f, *body);
    // Wrecks don't count as alive, so a replacement needn't wait until they are gone. Any car at
    // zero hp throws its driver out here, whether it was shot or blew itself up.
    if (live.hp > 0) alive++;
    else if (vehicle.playerInside) CatapultPlayerOut(f, entity, car);
  }
  // One car at most every five seconds: at 30 updates a second, in frames 150, 300 and so on. If
  // no place is found, the next try comes five seconds later.
  if (f.Config().IsBattleEffectActive(BattleEffect::Car) && alive < f.Config().maxCars &&
      f.Number % (NEW_CAR_SECONDS * f.updateRate()) == 0)
    placeCar(f);
}

EntityRef VehicleSystem::SpawnVehicle(Frame& f, Vec2 position, Fixed rotation) {
  const DynamicGameobjectDefinition& definition = gameObject(f, "Resources/DB/GameItems/vehicle-physic");
  // npcBoost scales the hp in thousandths, so 2000 doubles them. The result must fit into 16 bits.
  auto hp = uint16_t(f.Config().npcBoost * f.Config().vehicleBaseHP / 1000);
  EntityRef car = f.create();
  f.add<Transform2D>(car, {position, rotation});
  f.add<TransformVertical>(car, {0, definition.height});
  f.add<PooledAsset>(car, {PooledItem::VehicleFirst});
  f.add<Collider2D>(car,
                    {.shape = definition.shape, .layer = Layers::OBSTACLE, .callbacks = Collider2D::COLLISION_ENTER});
  f.add<Body2D>(car, {.mass = 1000});
  // Walkers avoid a circle, though the car is a box: extents of 1 and 2 give a radius of 1 + 2 / 2
  // = 2.
  f.add<AvoidanceObstacle>(
      car, {.layer = Layers::OBSTACLE, .radius = definition.shape.extents.x + definition.shape.extents.y / 2});
  f.add<LiveData>(car, {.hp = hp, .maxHP = hp, .DestroyTimer = -1});
  f.add<Vehicle>(car, {.spawnFrame = f.Number});
  f.raise(EventVehicleSpawned{car, position, 0, rotation});
  return car;
}

void VehicleSystem::TryEnterVehicle(Frame& f, PlayerRef player, EntityRef character, EntityRef carEntity) {
  Rider rider(f, character);
  Car car(f, carEntity);
  Collider2D* collider = f.get<Collider2D>(carEntity);
  // The car must be whole and empty, and the character must not sit in another one. All checks
  // come before the first change, so a refusal leaves both as they were.
  if (!rider || !car || !collider || car.vehicle->playerInside || car.live->hp == 0 || rider.character->mount) return;
  if (!ProximityHelper::IsPointNearCollider(rider.transform->Position, rider.vertical->Middle(), *collider,
                                            *car.transform, *car.vertical, ENTER_DISTANCE, ENTER_HEIGHT))
    return;
  // The rider's own body is switched off while he sits inside; UpdateMove copies the car's place
  // to him instead.
  rider.body->active = false;
  moveToLayer(f, character, Layers::RIDER);
  rider.fall->fallSpeed = 0;
  // This link and playerInside below must be set together, since LeaveVehicle lets out only a
  // character for whom both agree.
  rider.character->mount = carEntity;
  rider.character->set(PlayerCharacter::CAN_GRAPPING_HOOK, false);
  rider.character->set(PlayerCharacter::USED_GRAPPING_HOOK, false);
  if (AimData* aim = f.get<AimData>(character)) aim->autoAim = false;
  if (Shooter* shooter = f.get<Shooter>(character)) shooter->shooting(false);
  *rider.transform = *car.transform;
  rider.vertical->Position = car.vertical->Middle();
  car.vehicle->playerInside = character;
  // From here on, ram and the car's blast treat the player as the one who deals the damage.
  car.live->myOwner = player;
  moveToLayer(f, carEntity, Layers::CHARACTER);
}

void VehicleSystem::LeaveVehicle(Frame& f, EntityRef character) {
  const PlayerCharacter* rider = f.get<PlayerCharacter>(character);
  if (!rider) return;
  EntityRef carEntity = rider->mount;
  Car car(f, carEntity);
  // Once the countdown runs, the driver can't get out by himself. He stays until the car is
  // destroyed and Update throws him out.
  if (car && car.vehicle->playerInside == character && car.vehicle->framesToDetonate == 0)
    CatapultPlayerOut(f, carEntity, car);
}

void VehicleSystem::UpdateMove(Frame& f, EntityRef character, bool moving, Fixed moveAngle, bool swipe) {
  const RuntimeConfig& config = f.Config();
  Rider rider(f, character);
  if (!rider) return;
  Car car(f, rider.character->mount);
  Body2D* body = f.get<Body2D>(rider.character->mount);
  if (!car || !body) return;
  *rider.transform = *car.transform;
  rider.vertical->Position = car.vertical->Middle();

  int32_t sinceNitro = f.Number - car.vehicle->nitroStartFrame;
  // The cooldown starts when the nitro ends. With 2 seconds of nitro and 8 of cooldown at 30
  // updates a second, a new swipe works after more than 300 frames. Earlier swipes are dropped,
  // not stored.
  if (swipe && sinceNitro > (config.vehicleNitroColldown + config.vehicleNitroDuration) * f.updateRate()) {
    car.vehicle->nitroStartFrame = f.Number;
    sinceNitro = 0;
  }
  // A car about to detonate no longer obeys the stick and brakes to a halt.
  if (!moving || car.vehicle->framesToDetonate > 0) return slowDown(f, *body);
  Fixed speed =
      sinceNitro <= config.vehicleNitroDuration * f.updateRate() ? config.vehicleNitroSpeed : config.vehicleSpeed;
  // steer turns the car first, and the velocity then follows the new direction, reversed if steer
  // chose to back up. vehicleSpeedUp is the largest change of velocity in one call.
  body->velocity =
      moveTowards(body->velocity, steer(f, *car.transform, *body, moveAngle) * speed, config.vehicleSpeedUp);
}

void VehicleSystem::AutodestructVehicle(Frame& f, EntityRef carEntity) {
  Car car(f, carEntity);
  // A second request doesn't restart a running countdown, and a destroyed car can't begin one.
  if (car && car.vehicle->framesToDetonate == 0 && car.live->hp > 0)
    car.vehicle->framesToDetonate = uint16_t(f.frames(f.Config().vehicleAutodestructionTimer));
}

void VehicleSystem::ram(Frame& f, const CollisionInfo2D& info) {
  Car car(f, info.entity);
  const Body2D* body = f.get<Body2D>(info.entity);
  const LiveData* other = f.get<LiveData>(info.other);
  const Transform2D* otherTransform = f.get<Transform2D>(info.other);
  // The car's own speed counts, so whoever runs into a parked car isn't rammed. Walls and things
  // without LiveData are left out as well.
  if (info.isStatic() || !car || !body || !other || !otherTransform || car.live->hp == 0 || other->hp == 0 ||
      body->velocity.sqrLength() < RAM_SPEED_SQR)
    return;

  Vec2 direction = (otherTransform->Position - car.transform->Position).normalized();
  // The push and the hop come before the check for enemies: teammates are thrown aside too, but
  // take no damage.
  if (Body2D* pushed = f.get<Body2D>(info.other)) pushed->AddLinearImpulse(direction * 2);
  if (PlayerCharacter* character = f.get<PlayerCharacter>(info.other)) {
    character->jumpAngle = signedAngle(Vec2::up(), direction);
    character->jumpTimer = RAM_JUMP;
    // Half of one second's gain in fall speed, upwards, gives the character a short hop.
    if (FallData* fall = f.get<FallData>(info.other)) fall->fallSpeed = -f.SimulationConfig().fallSpeedUp / 2;
  }
  if (!CompareHelpers::IsShootableEnemy(f, car.live->myOwner, other->myOwner)) return;
  // Scaled in thousandths like the car's hp: a damage of 40 with an npcBoost of 1500 deals 60.
  DamageDealer::DealDamage(f, {.damage = uint16_t(f.Config().vehicleCollisionDamage * f.Config().npcBoost / 1000),
                               .position = info.point,
                               .h = car.vertical->Middle(),
                               .force = direction,
                               .target = info.other,
                               .source = car.live->myOwner,
                               .sourceEntity = info.entity,
                               .type = DamageType::DashRam});
}

// Flings scraps out in a ring, or in two rings when there are many.
void VehicleSystem::OnVehicleDie(Frame& f, Place place) {
  GameType type = f.Config().gameType;
  int scraps = f.Config().vehicleDeathScraps;
  if (type == GameType::Tutorial || isAboutCoins(type) || scraps == 0) return;
  // Up to 8 scraps make one ring. For 11 there are two rings, and the first gets 11 / 2 = 5.
  int rings = scraps < 9 ? 1 : 2, count = scraps / rings;
  Fixed start = f.RNG().nextFixed(0, fixed::TWO_PI);
  for (int ring = 0; ring < rings; ring++) {
    for (int i = 0; i < count; i++) {
      Vec2 direction = rotate(Vec2::up(), start + fixed::TWO_PI * i / count);
      // The second ring is thrown with a force of 6 to 7 instead of 3 to 4, so it lands further
      // out.
      Fixed force = f.RNG().nextFixed(Fixed(3), Fixed(4)) + 3 * ring;
      ItemSpawning::TryThrowIndexedItem(
          f, f.RNG(), ItemSpawning::indexOf(CommonItemType::Scrap),
          {place.transform->Position + direction / 2, place.vertical->Position, direction, force, {}});
    }
    // Half a step of the first ring, so that the outer scraps start out between the inner ones.
    start += fixed::PI / count;
    // The second ring takes the scrap that the division left over: 5 + 6 make up the 11.
    count += scraps % 2;
  }
}
