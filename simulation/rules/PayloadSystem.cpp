/*
 * Moves the machine of the payload mode along one of two paths, depending on which team has more
 * players beside it. OnInit creates the machine and stores its reference in the mode's global
 * data, where mechOf finds it each frame. Update then counts the players, and walk turns and moves
 * the machine, with passPoint choosing the next checkpoint. The game ends at a path's last
 * checkpoint or when the time is up, and the side the machine is on is reported as the winner.
 */
#include "simulation/rules/PayloadSystem.h"

#include "lockstep/navigation/Agents.h"
#include "simulation/combat/EndGame.h"
#include "simulation/combat/FallingHelper.h"
#include "simulation/field/GameMapData.h"
#include "simulation/field/Layers.h"
#include "simulation/model/Events.h"
#include "simulation/model/Frame.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

namespace {
// A squared distance, to be compared with sqrDistance without taking a root.
constexpr Fixed REACHED_SQR = Fixed::fromRaw(64);

// References into the frame's components. They are fetched anew in each Update and not kept
// between frames.
struct Mech {
  Payload& payload;
  Transform2D& transform;
  TransformVertical& vertical;
};

std::optional<Mech> mechOf(Frame& f) {
  const PayloadGame* game = f.Global().modeSpecific.get<PayloadGame>();
  EntityRef entity = game ? game->mechRef : EntityRef{};
  auto* payload = f.get<Payload>(entity);
  auto* transform = f.get<Transform2D>(entity);
  auto* vertical = f.get<TransformVertical>(entity);
  if (!payload || !transform || !vertical) return std::nullopt;
  return Mech{*payload, *transform, *vertical};
}

void end(Frame& f, const Mech& mech) {
  EndGame::SetGameEnded(f);
  f.raise(EventTeamGameEnd{mech.payload.side, mech.transform.Position, mech.vertical.Position});
}

// 0 or 1: the team with more players beside the machine. NEUTRAL: nobody is there. Any other number: a tie.
uint8_t controllingTeam(Frame& f, const Mech& mech, Fixed radius) {
  // Balance decides the winner, while counted only tells ties apart. Two against one gives a
  // balance of 1 and so team 0; two against two gives NEUTRAL - 4.
  int balance = 0, counted = 0;
  for (const Hit2D& hit :
       f.Physics().overlap(Shape2D::circle(radius), mech.transform.Position, 0, EngineLayers::PlayerMask,
                           HIT_KINEMATICS | HIT_DYNAMICS, Band::of(mech.vertical))) {
    const LiveData* live = f.get<LiveData>(hit.entity);
    // The dead, and things that aren't a player's character, don't count.
    if (!live || live->hp == 0 || !f.has<PlayerCharacter>(hit.entity) || !live->myOwner.valid()) continue;
    uint8_t team = f.Global().playerHolders[live->myOwner].team;
    balance += team == 0 ? 1 : team == 1 ? -1 : 0;
    counted++;
  }
  return balance > 0 ? 0 : balance < 0 ? 1 : uint8_t(Payload::NEUTRAL - counted);
}

// The machine has reached a point of its path. False when that was the last one.
bool passPoint(const Frame& f, Payload& mech) {
  // The machine is on the other team's path, so it goes back point by point. From part 2 it passes
  // 1 and 0, and only then, in the middle, does it change sides.
  if (mech.side != mech.controlingTeam) {
    if (mech.pathPart > 0) mech.pathPart--;
    else mech.side = mech.controlingTeam;
    return true;
  }
  // With two checkpoints part 0 moves on to part 1, and at part 1 the path is finished.
  if (mech.pathPart + 1u >= mapData(f).payloadPath.paths[mech.side].checkpoints.size()) return false;
  mech.pathPart++;
  return true;
}

// Turns the machine towards the target, and returns the share of the time that is left for walking.
Fixed turn(Transform2D& transform, Vec2 target, Fixed budget) {
  // There is no direction to a target that is already reached, so nothing is turned and all the
  // time is left.
  if (target == transform.Position) return 1;
  Fixed wanted = signedAngle(Vec2::up(), target - transform.Position),
        difference = fixed::turn(transform.Rotation, wanted);
  // With a budget of 10 and a difference of 4 the turn takes 0.4 of the time and 0.6 is left. The
  // strict comparison also keeps a budget of 0 out of the division.
  if (fixed::abs(difference) < budget) {
    transform.Rotation = wanted;
    return 1 - fixed::abs(difference) / budget;
  }
  transform.Rotation += difference > 0 ? budget : -budget;
  return 0;
}

// What is left of a frame's time at a checkpoint is used for the next stretch.
void walk(Frame& f, const Mech& mech, const PayloadGameModeData& settings) {
  // Each pass heads for one target and hands what time is left to the next one. Four passes are
  // the limit, so points lying close together can't keep the loop going.
  Fixed time = f.DeltaTime();
  for (int stretch = 0; stretch < 4; stretch++) {
    // Whoever controls the machine first chooses its path. Update calls this only for team 0 or 1,
    // so the side becomes a valid index.
    if (mech.payload.side == Payload::NEUTRAL) mech.payload.side = mech.payload.controlingTeam;
    Vec2 target = mapData(f).payloadPath.GetTargetPoint(mech.payload);
    // After passPoint this pass still finishes the tiny way to the old target; the next pass asks
    // for the new one.
    if (sqrDistance(mech.transform.Position, target) <= REACHED_SQR && !passPoint(f, mech.payload)) return end(f, mech);

    Fixed rest = time * turn(mech.transform, target, time * settings.rotateSpeed);
    if (rest < fixed::SMALLEST) return;
    Fixed way = rest * settings.moveSpeed, left = distance(mech.transform.Position, target);
    mech.transform.Position = moveTowards(mech.transform.Position, target, way);
    if (left > way) {
      mech.payload.otherData = 1;
      return;
    }
    // With 1 left to go and a possible way of 4, three quarters of the time remain.
    time *= 1 - left / way;
    if (time < fixed::SMALLEST) return;
  }
  f.logError("TOO DEEP!!!");
}
}  // namespace

void PayloadSystem::OnInit(Frame& f) {
  auto* settings = f.Config().modeData.as<PayloadGameModeData>();
  // The system removes itself in other modes, so Update needs no check of the game type.
  if (f.Config().gameType != GameType::Payload || !settings) return f.SystemDisable<PayloadSystem>();
  const DynamicGameobjectDefinition& definition = gameObject(f, "Resources/DB/GameItems/mech-physic");
  const PayloadPath& path = mapData(f).payloadPath;
  Vec2 middle = path.middlePoint;
  Fixed radius = definition.shape.radius();
  EntityRef mech = f.create();
  f.add<Payload>(mech);
  f.add<Transform2D>(mech, {middle, signedAngle(Vec2::right(), path.GetCheckpoint(0, 0) - middle)});
  f.add<TransformVertical>(mech, {mapData(f).GetHeightForPosition(middle, 0, radius), definition.height});
  f.add<PooledAsset>(mech, {PooledItem::PayloadMech});
  f.add<FallData>(mech);
  f.add<Collider2D>(mech, {.shape = definition.shape, .layer = Layers::WALL});
  // Walkers go around the machine, just as they do around barrels.
  f.add<AvoidanceObstacle>(mech, {.layer = Layers::WALL, .radius = radius});
  PayloadGame& game = f.Global().modeSpecific.payloadGame();
  game.mechRef = mech;
  game.endFrame = f.Number + settings->duration * f.updateRate();
}

void PayloadSystem::Update(Frame& f) {
  auto* settings = f.Config().modeData.as<PayloadGameModeData>();
  auto mech = mechOf(f);
  if (f.Global().gameEnded || !settings || !mech) return;
  // When the time is up, the side the machine is on wins, however far it has come.
  if (f.Number >= f.Global().modeSpecific.payloadGame().endFrame) return end(f, *mech);

  // Cleared each frame and set again only by walk, when the machine is still on its way to a
  // target.
  mech->payload.otherData = 0;
  mech->payload.controlingTeam = controllingTeam(f, *mech, settings->controlRadius);
  // NEUTRAL and ties are numbers above 1, so in both cases the machine stands still.
  if (mech->payload.controlingTeam <= 1) walk(f, *mech, *settings);
  EntityRef entity = f.Global().modeSpecific.payloadGame().mechRef;
  // Runs after walking, so the fall is worked out for the new position, and it also runs while the
  // machine stands still.
  if (FallData* fall = f.get<FallData>(entity))
    FallingHelper::FallUpdate(f, entity, mech->transform, mech->vertical, *fall, 0);
}
