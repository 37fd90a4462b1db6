/*
 * Plays the tutorial as a chain of steps kept in the global TutorialSpecificData. Update polls for
 * what has to be looked up every frame, such as commands, aim, dashes and timers, while the signal
 * handlers react to items, deaths, revivals and triggers. Both move on through GoNextStep, which
 * resets the counters, lets prepare() set the stage and raises the progress event. Many checks
 * compare steps with < and >=, so the order of TutorialProgress is part of the logic. OnInit
 * switches the ordinary systems off, and the script wakes three of them when their step comes.
 */
#include "simulation/rules/Tutorial1System.h"

#include "simulation/ai/PlayerBotSystem.h"
#include "simulation/ai/SimpleNPCSystem.h"
#include "simulation/ai/ZombieNpcSystem.h"
#include "simulation/combat/AbilityController.h"
#include "simulation/combat/EndGame.h"
#include "simulation/combat/ItemSpawning.h"
#include "simulation/combat/VehicleSystem.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/combat/WeaponUpgradingSystem.h"
#include "simulation/field/LimitedCollider.h"
#include "simulation/field/PlayZone.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/Behaviour.h"
#include "simulation/model/Events.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/rules/CrateSystem.h"
#include "simulation/rules/CreateHelpers.h"
#include "simulation/rules/DominanceSpecificSystem.h"
#include "simulation/rules/IngameEventSystem.h"
#include "simulation/rules/MainGameSystem.h"
#include "simulation/rules/ScavengeHunt.h"
#include "simulation/rules/TakeableItemSignalSystem.h"
#include "simulation/rules/TakeableItemSpawnSystem.h"
#include "simulation/rules/TutorialStage.h"

namespace {
using enum TutorialProgress;
// A frame number that a match doesn't reach; REVIVE_ALLY replaces it for the friend.
constexpr int32_t NEVER = INT32_MAX;

TutorialSpecificData& state(Frame& f) { return f.Global().modeSpecific.tutorialData(); }
// The script's countdown in seconds, kept in the zombies' spawn timer. Zero or less means that it
// isn't running.
Fixed& timer(Frame& f) { return f.Global().zombieData.spawnTimer; }

// NavMeshRegions has one bit per region. Opening {0, 1} and closing {2, 3, 4, 5} leaves the lowest
// six bits at 000011, and higher bits as they were. The 64-bit one is needed because shifting a
// plain int can't reach the upper regions.
void openRegions(Frame& f, std::initializer_list<int> opened, std::initializer_list<int> closed) {
  for (int region : opened) f.Global().NavMeshRegions |= uint64_t(1) << region;
  for (int region : closed) f.Global().NavMeshRegions &= ~(uint64_t(1) << region);
}

// Gives an empty reference when no mercenary is alive.
EntityRef firstMercenary(Frame& f) {
  for (auto [entity, npc, live] : f.each<SimpleNPC, LiveData>())
    if (live.hp > 0) return entity;
  return {};
}

// Forgets the last dash. If a step is entered on frame N, waitForDash first looks on frame N + 1,
// and would otherwise count a dash that had begun on frame N before the step did.
void resetDash(Frame& f) {
  if (auto* character = f.get<PlayerCharacter>(TutorialStage::pupil(f)))
    character->dashEndFrame = character->dashStartFrame = 0;
}

// The mercenaries wake up, and know whom to shoot.
void wakeMercenaries(Frame& f) {
  f.SystemEnable<SimpleNPCSystem>();
  for (auto [entity, npc, targeting] : f.each<SimpleNPC, AiTargeting>()) {
    Behaviour::update(f, entity, npc.agent);
    targeting.AIToFollow = TutorialStage::pupil(f);
    targeting.AITimer = fixed::LARGEST;
  }
}

// Runs after GoNextStep has set stepsDone to 0 and stepCount to 1, so a case sets stepCount only
// if the step takes more than one action. Steps without a case need no set-up here.
void prepare(Frame& f, TutorialProgress step) {
  switch (step) {
    case MOVE_STEP:
      openRegions(f, {0, 1}, {2, 3, 4, 5});
      state(f).stepCount = 4;
      break;
    case COLLECT_COINS_STEP: openRegions(f, {}, {0}); break;
    case MOVE_TOWARDS_1ST_ZOMBIE_STEP: TutorialStage::placeFirstZombie(f, true); break;
    case TURRET_KILL_ZOMBIE_STEP: TutorialStage::placeTurretsZombie(f); break;
    case WAIT_BEFORE_ABILITY_STEP: timer(f) = 1; break;
    case ABILITY_STEP:
      TutorialStage::surroundPupil(f);
      f.SystemEnable<ZombieNpcSystem>();
      // Only for the progress shown: OnZombieDie ignores the result of count() here and ends the
      // step when no zombie is left.
      state(f).stepCount = 4;
      break;
    case MOVE_ARENA_STEP:
      openRegions(f, {2, 3}, {});
      TutorialStage::point(f, firstMercenary(f));
      break;
    case WAIT_BEFORE_GRENADE_STEP:
      openRegions(f, {}, {1});
      wakeMercenaries(f);
      break;
    case DASH_GRENADE_STEP: resetDash(f); break;
    case KILL_NPC_STEP:
      openRegions(f, {}, {2});
      state(f).stepCount = 2;
      break;
    case DRIVE_CAR_ENTER_BRIDGE:
      openRegions(f, {4, 5}, {});
      TutorialStage::placeZombies(f, TutorialStage::ON_BRIDGE);
      break;
    case KILL_BOSS:
      TutorialStage::replaceZombiesByBoss(f);
      openRegions(f, {}, {4});
      break;
    case REVIVE_ALLY:
      TutorialStage::destroyCars(f);
      // Slot 1 is the friend, who has lain dead since placePlayers. From the next frame on he can
      // be revived.
      f.Global().playerHolders[1].modeData.tutorial().canReviveAfter = f.Number + 1;
      break;
    case KILL_PLAYERS:
      // Half a second passes before Update places the rivals and wakes the bots.
      timer(f) = 0.5_fp;
      state(f).stepCount = 2;
      break;
    default: break;
  }
}

// After OnInit, this is the one place that changes the progress. The new step is normally the next
// enum value, but up to two jumps may follow, so listeners must take both steps from the event
// instead of assuming that they are neighbours.
void GoNextStep(Frame& f) {
  TutorialSpecificData& script = state(f);
  TutorialProgress old = script.progress;
  script.progress = TutorialProgress(int(old) + 1);
  if (script.progress == SWIPE_STEP) script.progress = MOVE_ISLAND_FAKE_STEP;  // dashing is learned later
  const RuntimePlayer* player = f.GetPlayerData(0);
  bool shootsByItself = player && player->shootingType != ShootingVariant::Manual;
  // Must come before prepare(), which may raise stepCount, and the event must come after it to
  // carry the final count.
  script.stepsDone = 0;
  script.stepCount = 1;
  if (script.progress == MOVE_TOWARDS_1ST_ZOMBIE_STEP && shootsByItself) {  // the player needn't learn to aim
    script.progress = KILL_1ST_ZOMBIE_STEP;
    // KILL_1ST_ZOMBIE_STEP has no case in prepare(), so when the walking step is skipped its
    // zombie has to be placed here.
    TutorialStage::placeFirstZombie(f, false);
  }
  f.logVerified("#TUTORIAL# move tutorial step from {0} to {1}", old, script.progress);
  TutorialProgress entered = script.progress;
  prepare(f, entered);
  f.raise(EventTutorialProgress{old, entered, script.stepCount});
}

// Counts one more action of the step. True when the step is done.
bool count(Frame& f) {
  TutorialSpecificData& script = state(f);
  // With a stepCount of 4, the first three calls raise 1/4, 2/4 and 3/4. The fourth returns true
  // without that event, and the caller decides whether to go on.
  if (++script.stepsDone >= script.stepCount) return true;
  f.raise(EventTutorialStepProgress{script.stepsDone, script.stepCount});
  return false;
}

bool zombiesAreLeft(Frame& f) {
  // A zombie that is still spawning has no hp yet, but counts as left. Otherwise killing the first
  // of a group could end the step before the others are up.
  for (auto [entity, zombie, live] : f.each<Zombie, LiveData>())
    if (live.hp > 0 || zombie.toSpawn > 0) return true;
  return false;
}

bool grenadeLies(Frame& f) {
  // Only grenades that the mercenaries own and that haven't reached their explodeFrame count.
  for (auto [entity, grenade] : f.each<Grenade>())
    if (grenade.myOwner == owner::MERCENARIES && f.Number < grenade.explodeFrame) return true;
  return false;
}

// Throws the turret from where the zombie died. GADGET_TAKE_STEP waits in OnTakeItem for a turret
// to be picked up.
void dropTurret(Frame& f, EntityRef zombie, Vec2 killDirection, Place place) {
  RandomSession& rng = f.RNG(zombie);
  Vec2 direction = ItemSpawning::towardsKiller(rng, killDirection);
  TutorialStage::makeLasting(
      f, ItemSpawning::TryThrowIndexedItem(f, rng, ItemSpawning::indexOf(GadgetType::Turret),
                                           {place.transform->Position, place.vertical->Position, direction, 2, {}}));
}

// The first match counts as won by the player, with the others behind him.
void endMatch(Frame& f, Place place) {
  // Both OnNPCDie and OnPlayerCharacterDie may come here, and OnNPCDie does so for each further
  // death once the progress is DONE. When gameEnded is set, later calls change nothing.
  if (f.Global().gameEnded) return;
  for (int slot = 0; slot < MAX_PLAYERS; slot++)
    f.Global().playerHolders[slot].modeData.deathmatch().endPlace = uint8_t(slot + 1);
  EndGame::SetGameEnded(f);
  f.raise(EventGameEnd{0, place.transform->Position, place.vertical->Position});
}

// --- What the player does

void waitForSpawn(Frame& f) {
  for (PlayerHolder& holder : f.players()) {
    const RuntimePlayer* player = f.GetPlayerOrBotData(holder);
    if (holder.bot || !player || !f.GetPlayerCommand<SpawnCommand>(holder.player)) continue;
    CreateHelpers::CreateCharacter(f, holder, holder.spawnPosition, *player);
    GoNextStep(f);
  }
}

// Ends the step when the player aims at the marked zombie from within three quarters of the
// weapon's range. With a range of 8, near is 6 and the squared distance must be below 36, which
// saves a square root. If either one is missing, the step just waits.
void waitForAim(Frame& f) {
  EntityRef player = TutorialStage::pupil(f), zombie = state(f).interestEntity;
  auto* aim = f.get<AimData>(player);
  auto* there = f.get<Transform2D>(zombie);
  if (!aim || !there || aim->aimed != zombie) return;
  Fixed near = assetOf<WeaponDefinition>(f).GetWeaponAttack(f.need<Weapon>(player).weaponIndex).shootRange * 3 / 4;
  if (sqrDistance(f.need<Transform2D>(player).Position, there->Position) < near * near) GoNextStep(f);
}

void waitForDash(Frame& f) {
  auto* character = f.get<PlayerCharacter>(TutorialStage::pupil(f));
  // True on a single frame: a dash that starts on frame 100 is seen on frame 101.
  if (character && f.Number == character->dashStartFrame + 1) GoNextStep(f);
}

void waitForCar(Frame& f) {
  for (PlayerHolder& holder : f.players()) {
    const auto* command = f.GetPlayerCommand<EnterVehicleCommand>(holder.player);
    auto* character = f.get<PlayerCharacter>(holder.character);
    if (holder.bot || !command || !character) continue;
    VehicleSystem::TryEnterVehicle(f, holder.player, holder.character, command->vehicle);
    // The command alone isn't enough, as entering may fail. The mount shows whether the character
    // really sits in the car.
    if (character->mount) GoNextStep(f);
  }
}

// Keeps the ability from getting ready in the arena, and makes it ready faster afterwards.
void charge(Frame& f, TutorialProgress step, PlayerAbilityManager& manager) {
  // In the arena the timer is lifted to at least a tenth of the cooldown, or else grows by three
  // quarters of a frame. With a cooldown of 20, a timer of 1 becomes 2. From KILL_NPC_STEP on, a
  // frame's time is taken off, but only while more than that is left, so this code never brings
  // the timer to zero itself.
  Fixed& left = manager.playerAbilityTimer;
  if (step >= MOVE_ARENA_STEP && step <= DASH_GRENADE_STEP) {
    Fixed least = manager.playerAbilityCooldown / 10;
    left = left < least ? least : left + f.DeltaTime() * 3 / 4;
  } else if (step >= KILL_NPC_STEP && left > f.DeltaTime()) left -= f.DeltaTime();
}

// While gadgets are taught, only gadget slots work, and in ABILITY_STEP only the hero ability. In
// the other steps, everything is locked before KILL_NPC_STEP and open from there on.
bool isTaught(TutorialProgress step, int ability) {
  if (step == GADGET_USE_STEP) return ability < PlayerAbilityManager::GADGET_SLOTS;
  return step == ABILITY_STEP ? ability == PlayerAbilityManager::HERO_ABILITY : step >= KILL_NPC_STEP;
}

void craftCar(Frame& f, PlayerHolder& holder) {
  holder.scraps = 0;
  EntityRef car =
      VehicleSystem::SpawnVehicle(f, f.need<Transform2D>(holder.character).Position + Vec2{3, 3}, -fixed::QUARTER_PI);
  // OnCollision2D needs the lasting contacts too, not just the first touch, to hurt whoever stays
  // against the car.
  if (auto* collider = f.get<Collider2D>(car))
    collider->callbacks =
        Collider2D::COLLISION | Collider2D::COLLISION_ENTER | Collider2D::STATIC_COLLISION | Collider2D::STATIC_TRIGGER;
  GoNextStep(f);
}

void useAbilities(Frame& f) {
  for (PlayerHolder& holder : f.players()) {
    auto* manager = f.get<PlayerAbilityManager>(holder.character);
    if (holder.bot || !manager) continue;
    // Read anew for each player, because an earlier turn of the loop may have moved the script on.
    TutorialProgress step = state(f).progress;
    // Comes before the command is checked, so that the timer changes on frames without a command
    // as well.
    charge(f, step, *manager);
    const auto* command = f.GetPlayerCommand<DoAbilityCommand>(holder.player);
    if (!command || !command->doAbility || !isTaught(step, command->abilityIndex)) continue;
    // Crafting the car is handled here and doesn't go through AbilityController.
    if (step == CRAFT_CAR && command->abilityIndex == PlayerAbilityManager::CRAFTING) return craftCar(f, holder);
    if (step >= CRAFT_CAR && step <= DRIVE_CAR_CROSS_BRIDGE) return;  // no abilities in the steps with the car
    InterestItem made = AbilityController::ProcessAbilityCommand(f, holder, *command);
    // The step asks for a turret that was really made; an ability that yields something else
    // doesn't end it.
    if (step == GADGET_USE_STEP && made.type == EntityTypes::Turret) GoNextStep(f);
  }
}

// True only on the frame when the timer reaches zero. With a timer of 0.5 and frames of 0.25, the
// calls give false, true, and then false until the timer is set again.
bool runsOut(Frame& f) {
  if (timer(f) <= 0) return false;
  timer(f) -= f.DeltaTime();
  return timer(f) <= 0;
}

// --- The start

void pause(Frame& f) {
  // Of these, ZombieNpcSystem comes back in ABILITY_STEP, SimpleNPCSystem in
  // WAIT_BEFORE_GRENADE_STEP and PlayerBotSystem when the rivals appear. The script doesn't enable
  // the others again.
  f.SystemDisable<CrateSystem>();
  f.SystemDisable<MainGameSystem>();
  f.SystemDisable<DominanceSpecificSystem>();
  f.SystemDisable<TakeableItemSpawnSystem>();
  f.SystemDisable<TakeableItemSignalSystem>();
  f.SystemDisable<ZombieNpcSystem>();
  f.SystemDisable<SimpleNPCSystem>();
  f.SystemDisable<WeaponUpgradingSystem>();
  f.SystemDisable<PlayerBotSystem>();
  f.SystemDisable<IngameEventSystem>();
  f.SystemDisable<ScavangeHuntSystem>();
}

void placePlayers(Frame& f) {
  if (f.PlayerCount() > 4) f.logError("too many players for tutorial");
  for (int slot = 0; slot < MAX_PLAYERS; slot++) {
    PlayerHolder& holder = f.Global().playerHolders[slot] = {};
    holder.player = slot;
    holder.state = PlayerState::NotConnected;
    holder.spawnPosition = TutorialStage::at(f, TutorialStage::START);
    holder.modeData.tutorial().canReviveAfter = NEVER;
  }
  // Slot 0 is left NotConnected on purpose: OnPlayerDataSet accepts data only for a slot in that
  // state.
  for (int slot = 1; slot < f.PlayerCount(); slot++) {
    PlayerHolder& holder = f.Global().playerHolders[slot];
    CreateHelpers::CreateAndInitBot(f, holder);
    holder.state = PlayerState::NotSpawned;
  }
  // Slots 0 and 1 play against slots 2 and 3, whatever teams CreateAndInitBot has chosen for the bots.
  for (int slot = 0; slot < MAX_PLAYERS; slot++) f.Global().playerHolders[slot].team = uint8_t(slot / 2);
  PlayerHolder& friendly = f.Global().playerHolders[1];
  friendly.state = PlayerState::Dead;
  friendly.diePosition = TutorialStage::at(f, TutorialStage::FRIEND);
}
}  // namespace

void Tutorial1System::OnInit(Frame& f) {
  if (f.Config().gameType != GameType::Tutorial) return f.SystemDisable<Tutorial1System>();
  pause(f);
  f.Global().mapData.roundStartFrame = f.Number;
  f.Global().gameEnded = false;
  placePlayers(f);
  // Has to come before the TutorialStage calls below, or it would wipe whatever they store in the
  // script, such as the interestEntity that MOVE_STEP compares with.
  state(f) = {};
  timer(f) = -1;
  PlayZone(f).InitMap();
  TutorialStage::placeScraps(f, 0);
  TutorialStage::placeGadgets(f);
  TutorialStage::placeMercenaries(f);
  TutorialStage::placeZombies(f, TutorialStage::AT_START);
}

void Tutorial1System::Update(Frame& f) {
  // SimpleNPCSystem is off during these steps, so the script itself has to look after the
  // mercenaries.
  if (state(f).progress <= MOVE_ARENA_STEP) TutorialStage::finishMercenaries(f);
  switch (state(f).progress) {
    case SPAWN_STEP: waitForSpawn(f); break;
    case MOVE_TOWARDS_1ST_ZOMBIE_STEP:
      TutorialStage::finishZombies(f, false);
      waitForAim(f);
      break;
    case KILL_1ST_ZOMBIE_STEP:
      TutorialStage::finishZombies(f, false);
      TutorialStage::holdZombies(f);
      break;
    case TURRET_KILL_ZOMBIE_STEP: TutorialStage::finishZombies(f, true); break;
    case WAIT_BEFORE_ABILITY_STEP:
      if (runsOut(f)) GoNextStep(f);
      break;
    case WAIT_BEFORE_GRENADE_STEP:
      if (grenadeLies(f)) GoNextStep(f);
      break;
    case DASH_GRENADE_STEP: waitForDash(f); break;
    case ENTER_CAR: waitForCar(f); break;
    default: break;
  }
  // Read again, since the switch may have entered a new step on this frame.
  TutorialProgress step = state(f).progress;
  if (step == GADGET_USE_STEP || (step >= ABILITY_STEP && step <= ENTER_CAR) || step >= REVIVE_ALLY) useAbilities(f);
  // The order matters: runsOut() counts the timer down, so it must be asked only in KILL_PLAYERS.
  if (step != KILL_PLAYERS || !runsOut(f)) return;
  TutorialStage::placeRivals(f);
  f.SystemEnable<PlayerBotSystem>();
}

// The first accepted data starts the script. The slots of the bots are already Dead or NotSpawned
// and are turned down.
void Tutorial1System::OnPlayerDataSet(Frame& f, PlayerRef player) {
  if (f.Global().playerHolders[player].state != PlayerState::NotConnected)
    return f.logError("get player data for already set player, ignoring");
  if (state(f).progress != STARTED) return f.logError("get player data when tutorial already started, ignoring");
  GoNextStep(f);
}

// In other matches, a car hurts somebody only when they begin to touch: whoever stood against it before it set off
// would just be pushed. In this match, it hurts everybody whom it touches, once a second.
void Tutorial1System::OnCollision2D(Frame& f, CollisionInfo2D& info) {
  if (f.Number % f.updateRate() == 0) VehicleSystem::ram(f, info);
}

// Only static colliders whose asset is a TutorialLimitedCollider matter, and a true from Ignore()
// is the sign to go on.
void Tutorial1System::OnTrigger2D(Frame& f, CollisionInfo2D& info) {
  if (!info.isStatic()) return;
  auto* step = f.assets.find<TutorialLimitedCollider>(f.Physics().staticAt(info.staticIndex).asset);
  if (step && step->Ignore(f, info.entity)) GoNextStep(f);
}

void Tutorial1System::OnTakeItem(Frame& f, EntityRef itemRef, TakeableItem*, TakeableItemData* itemData, Vec2, Fixed,
                                 EntityRef, Place place, LiveData*) {
  TutorialProgress step = state(f).progress;
  const CommonItemType* common = itemData->common();
  const GadgetType* gadget = itemData->gadget();
  if (common && *common == CommonItemType::Scrap) {
    if (step == MOVE_STEP && itemRef == state(f).interestEntity) {
      // Must run before count(), which raises stepsDone. OnInit has laid scraps 0, so the four
      // takes of MOVE_STEP lay 1, 2, 3 and 4, the last of them for the step that follows.
      TutorialStage::placeScraps(f, state(f).stepsDone + 1);
      if (count(f)) GoNextStep(f);
    } else if ((step == COLLECT_COINS_STEP || step == TAKE_LAST_SCRAP) && count(f)) {
      if (step == TAKE_LAST_SCRAP) resetDash(f);
      GoNextStep(f);
    }
  } else if (step == GADGET_TAKE_STEP && gadget && *gadget == GadgetType::Turret) {
    GoNextStep(f);
    if (place.transform) place.transform->Rotation = 0;
  }
}

void Tutorial1System::OnZombieDie(Frame& f, EntityRef zombieEntity, Zombie*, Vec2 killDirection, Place place, int,
                                  PlayerRef) {
  TutorialProgress step = state(f).progress;
  // Deaths in these steps neither count nor move the script on.
  if (step == MOVE_STEP || step == DRIVE_CAR_ENTER_BRIDGE || step == DRIVE_CAR_CROSS_BRIDGE) return;
  if (!zombiesAreLeft(f)) {
    // The player has shot the last zombie from afar: the step of walking there is done as well.
    if (step == MOVE_TOWARDS_1ST_ZOMBIE_STEP) GoNextStep(f);
    GoNextStep(f);
  } else if (step == ABILITY_STEP) count(f);
  // The progress is read again, so the death that leads into GADGET_TAKE_STEP is the one that
  // drops the turret.
  if (state(f).progress == GADGET_TAKE_STEP) dropTurret(f, zombieEntity, killDirection, place);
}

void Tutorial1System::OnNPCDie(Frame& f, EntityRef npc, Vec2, Place place, int, PlayerRef) {
  // In KILL_NPC_STEP two deaths are needed. If the first was the marked mercenary, the mark moves
  // to one who is still alive.
  if (count(f)) GoNextStep(f);
  else if (state(f).progress == KILL_NPC_STEP && npc == state(f).interestEntity)
    TutorialStage::point(f, firstMercenary(f));
  if (state(f).progress == TAKE_LAST_SCRAP) TutorialStage::placeScraps(f, TutorialStage::LAST_SCRAP);
  if (state(f).progress == DONE) endMatch(f, place);
}

void Tutorial1System::OnPlayerCharacterDie(Frame& f, EntityRef, LiveData*, Vec2, Place place, int, PlayerRef) {
  TutorialSpecificData& script = state(f);
  auto rivals = f.players().subspan(2);
  // Counts the rivals who are dead now instead of adding one per death. The first raises stepsDone
  // from 0 to 1 and reports it; the second makes all of them fallen and ends the step.
  const auto fallen = std::ranges::count(rivals, PlayerState::Dead, &PlayerHolder::state);
  if (fallen <= script.stepsDone) return;  // the dead character was the player or his friend
  script.stepsDone = uint8_t(fallen);
  if (size_t(fallen) < rivals.size()) return f.raise(EventTutorialStepProgress{script.stepsDone, script.stepCount});
  GoNextStep(f);
  if (script.progress == DONE) endMatch(f, place);
}

void Tutorial1System::OnPlayerCharacterRevived(Frame& f, EntityRef, LiveData*, PlayerRef) {
  if (state(f).progress == REVIVE_ALLY) GoNextStep(f);
}
