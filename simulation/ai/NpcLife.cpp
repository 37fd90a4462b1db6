/*
 * Runs one tick of a self-moving entity and gathers the leaves that its behaviour graph may use.
 * Falling, the graph and the knockback work on the same components one after another, so their
 * order decides whose velocity remains.
 */
#include "simulation/ai/NpcLife.h"

#include "simulation/ai/BehaviourFiles.h"
#include "simulation/ai/LeafFamilies.h"
#include "simulation/combat/FallingHelper.h"
#include "simulation/model/Behaviour.h"
#include "simulation/model/Frame.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/StatusComponents.h"

// A push replaces the velocity with which the entity walks.
static void knockBack(Frame& f, EntityRef entity) {
  auto* push = f.get<KnockingBack>(entity);
  auto* body = f.get<Body2D>(entity);
  if (!push || !body) return;
  // With remainingUpdates at 2, two ticks move the entity by the push; the third sets the velocity
  // to zero and removes the component.
  body->velocity = push->remainingUpdates > 0 ? push->moveVector : Vec2();
  if (push->remainingUpdates > 0) push->remainingUpdates--;
  else f.remove<KnockingBack>(entity);
}

void NpcLife::fall(Frame& f, EntityRef entity) {
  auto* transform = f.get<Transform2D>(entity);
  auto* vertical = f.get<TransformVertical>(entity);
  auto* falling = f.get<FallData>(entity);
  auto* collider = f.get<Collider2D>(entity);
  // Only an entity with all three components falls. Without a collider, the character's default
  // shape gives the radius.
  if (transform && vertical && falling)
    FallingHelper::FallUpdate(f, entity, *transform, *vertical, *falling,
                              (collider ? collider->shape : characterDefinition(f).shape).radius());
}

void NpcLife::live(Frame& f, EntityRef entity, MachineAgent& agent) {
  fall(f, entity);
  Behaviour::update(f, entity, agent);
  // Comes last because actions in the graph may set the velocity too, and the push must win.
  knockBack(f, entity);
}

void addNpcLeaves(Leaves& leaves) {
  addNpcDecisions(leaves);
  addNpcMovement(leaves);
  addNpcTargets(leaves);
  addHeroBossLeaves(leaves);
}
