// A script that does what the first tutorial asks for.

#include "game/match/headless/ScriptedPlayer.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/ItemComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/WorldComponents.h"
#include "simulation/rules/TutorialStage.h"

namespace {
using enum TutorialProgress;

// Compares squared distances, which have the same order as the distances and need no root.
// Entities without hp are passed over, and an empty reference comes back if none is left.
template <class Kind> EntityRef nearest(Frame& f, Vec2 from) {
  EntityRef best;
  Fixed least = fixed::LARGEST;
  for (auto [entity, kind, live, transform] : f.each<Kind, LiveData, Transform2D>()) {
    Fixed far = sqrDistance(transform.Position, from);
    if (live.hp > 0 && far < least) {
      best = entity;
      least = far;
    }
  }
  return best;
}

EntityRef enemyOf(Frame& f, TutorialProgress step, Vec2 from) {
  // Steps that name neither the NPC nor rival players fall to the nearest zombie. Rivals are
  // looked up in slots 2 and 3, and the first living one is taken, however far away he is.
  if (step == KILL_NPC_STEP) return nearest<SimpleNPC>(f, from);
  if (step != KILL_PLAYERS) return nearest<Zombie>(f, from);
  for (int rival : {2, 3})
    if (f.Global().playerHolders[rival].state == PlayerState::Live) return f.Global().playerHolders[rival].character;
  return {};
}

// The grenade that lies where the arena begins.
EntityRef grenadeToTake(Frame& f) {
  for (auto [entity, item, data] : f.each<TakeableItem, TakeableItemData>())
    if (const GadgetType* gadget = data.gadget(); gadget && *gadget == GadgetType::Grenade) return entity;
  return {};
}

// An empty result means that no command is sent in this frame. The cases fall through on purpose,
// from the most special action to the plain hero ability.
std::optional<Command> commandFor(Frame& f, TutorialProgress step, EntityRef me) {
  switch (step) {
    case SPAWN_STEP: return SpawnCommand{.position = f.Global().playerHolders[0].spawnPosition, .doSpawn = true};
    case GADGET_USE_STEP:
      return DoAbilityCommand{.doAbility = true,
                              .abilityIndex = int8_t(f.need<PlayerAbilityManager>(me).GadgetIndex(GadgetType::Turret))};
    case KILL_NPC_STEP:
      // A grenade goes first, as long as the hero carries one. With a negative index he has none,
      // and the step goes on like KILL_PLAYERS with the hero's ability.
      if (int grenade = f.need<PlayerAbilityManager>(me).GadgetIndex(GadgetType::Grenade); grenade >= 0)
        return DoAbilityCommand{.doAbility = true, .abilityIndex = int8_t(grenade)};
      [[fallthrough]];
    case KILL_PLAYERS:  // no command while the hero's ability isn't ready
      if (const auto* hero = f.get<PlayerAbilityManager>(me); !hero || hero->playerAbilityTimer > 0) return {};
      [[fallthrough]];
    // ABILITY_STEP enters here directly, so its command is sent without a look at the timer.
    case ABILITY_STEP: return DoAbilityCommand{.doAbility = true, .abilityIndex = DoAbilityCommand::ABILITY};
    case CRAFT_CAR: return DoAbilityCommand{.doAbility = true, .abilityIndex = PlayerAbilityManager::CRAFTING};
    case ENTER_CAR: return EnterVehicleCommand{.vehicle = nearest<Vehicle>(f, f.need<Transform2D>(me).Position)};
    default: return {};
  }
}
}  // namespace

// Builds the script for one frame from the lesson's progress: a command, if the step has one, and
// a movement. Slot 0 is the pupil.
Script playLesson(Frame& f, bool isCalm) {
  const TutorialSpecificData& lesson = f.Global().modeSpecific.tutorialData();
  EntityRef me = f.Global().playerHolders[0].character;
  auto* transform = f.get<Transform2D>(me);
  // Without a transform there is nobody to move, but the command must still go out: SPAWN_STEP is
  // what brings the hero into the world.
  if (!transform) return {{}, commandFor(f, lesson.progress, me)};
  // A calm player sends commands only in frames 0, 10, 20 and so on, but walks in each frame.
  Script script{{}, !isCalm || f.Number % 10 == 0 ? commandFor(f, lesson.progress, me) : std::nullopt};
  // If the thing doesn't exist, as when nearest() found none, the script stays without a movement.
  auto goTo = [&](EntityRef thing) {
    if (auto* there = f.get<Transform2D>(thing)) script.walk(f, transform->Position, there->Position);
  };
  const auto goal = TutorialStage::goal(f);
  switch (lesson.progress) {
    case DASH_GRENADE_STEP: script.dash(Vec2::right()); break;  // not back to the gate that has closed behind him
    case WAIT_BEFORE_GRENADE_STEP: goTo(grenadeToTake(f)); break;
    case KILL_BOSS: goTo(nearest<Zombie>(f, transform->Position)); break;  // runs into it with the car
    case ENTER_CAR: goTo(nearest<Vehicle>(f, transform->Position)); break;
    case KILL_1ST_ZOMBIE_STEP:
    case ABILITY_STEP:
    case KILL_NPC_STEP:
    case KILL_PLAYERS: script.fight(f, me, enemyOf(f, lesson.progress, transform->Position)); break;
    default:
      // Steps without a case of their own walk to the goal that the stage names, and stand still
      // if it names none. The last argument tells whether he sits in a vehicle.
      if (goal) script.walk(f, transform->Position, *goal, bool(f.get<PlayerCharacter>(me)->mount));
  }
  return script;
}
