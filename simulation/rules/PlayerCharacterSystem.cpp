/*
 * Runs one frame for each character: a landing is completed first, then the hero acts if he is
 * alive or is tidied up if he isn't, and his fall comes last. A player's input and a bot's
 * decisions both become a HeroControl, so walking and driving work alike for the two. The hook is
 * shared with the command handler in PlayerSlots.cpp: the handler starts it, while the code here
 * says whether it may start, pulls the hero and ends it. Falling speed counts downwards, so a
 * negative one lifts.
 */
#include "simulation/rules/PlayerCharacterSystem.h"

#include "simulation/ai/PlayerBotSystem.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/FallingHelper.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/VehicleSystem.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/GameObjects.h"
#include "simulation/model/MotionComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/rules/CreateHelpers.h"
#include "simulation/rules/HeroMotion.h"

namespace {
// The character lands: from now on it has a body and its health, and it hurts whoever stands there.
void finishSpawn(Frame& f, EntityRef entity, LiveData& live, const Transform2D& transform,
                 const TransformVertical& vertical) {
  live.hp = live.maxHP;
  // The part lost is rounded down: 10 percent of 105 is 10.5, so 10 go and 95 stay.
  if (f.Config().IsBattleEffectActive(BattleEffect::Sickness))
    live.hp =
        uint16_t(live.hp - (live.hp * assetOf<BattleEffectsConfig>(f).value(BattleEffect::Sickness) / 100).floor());
  f.raise(EventPlayerSpawnFinished{.character = entity, .player = live.myOwner, .aliveBy = live.myOwner});
  // npcBoost counts in thousandths: 1500 turns a damage of 200 into 300.
  DamageDealer::Explode(f, {.position = transform.Position,
                            .h = vertical.Position,
                            .radius = f.SimulationConfig().baseExplosionRadius,
                            .damage = uint16_t(f.Config().npcBoost * f.Config().spawnExplosionDamage / 1000),
                            .source = live.myOwner,
                            .ownerEntity = entity,
                            .particle = ParticleType::landExplosionMedium});
  // Update treats a hero without a body as dead, so this is what lets him act, still in the frame
  // of his landing.
  CreateHelpers::AddBodyAndColliderToCharacter(f, entity);
}

HeroControl humanControl(Frame& f, PlayerRef player) {
  PlayerHolder& holder = f.Global().playerHolders[player];
  bool replaced = f.GetPlayerInputFlags(player) & INPUT_REPLACED;
  // Counts replaced inputs in a row. One that isn't replaced sets the count back to 0, while the
  // maximum keeps the longest run.
  holder.repeatedInputs = uint16_t(replaced ? holder.repeatedInputs + 1 : 0);
  holder.maxRepeatedImputs = std::max(holder.maxRepeatedImputs, holder.repeatedInputs);

  HeroControl control = HeroControl::fromInput(f.GetPlayerInput(player).inputCode);
  auto* tutorial = f.Global().modeSpecific.get<TutorialSpecificData>();
  if (tutorial && tutorial->progress == TutorialProgress::CRAFT_CAR) control.dash = false;
  return control;
}

HeroControl botControl(const PlayerBot* bot) {
  if (!bot) return {};
  return {.moving = bot->moving(),
          .moveAngle = bot->moveAngle,
          .dash = bot->useDash(),
          .dashAngle = bot->dashAngle,
          .shooting = bot->shooting()};
}

// The hook pulls the hero up while the edge of a roof is in reach. Its cooldown starts when it lets go.
void updateHook(Frame& f, PlayerCharacter& character, const Transform2D& transform, const TransformVertical& vertical,
                FallData& fall, Fixed radius) {
  // A rider has no roof in reach, so mounting also makes a hook in use let go.
  bool inReach =
      !character.mount && mapData(f).IsNearUpperRoof(transform.Position, vertical.Position, radius, vertical.Height);
  character.set(PlayerCharacter::CAN_GRAPPING_HOOK, inReach);
  if (!character.usedGrappingHook()) return;
  if (inReach) {
    // Can only speed up the rise: with hookGoUp at 4, a fall of 2 becomes -4, but a rise of -6
    // stays.
    fall.fallSpeed = fixed::min(fall.fallSpeed, -f.Config().hookGoUp);
    return;
  }
  // Limits the rise that is left over: with hookRemainSpeed at 1, -4 becomes -1, while a fall of 3
  // stays 3.
  fall.fallSpeed = fixed::max(fall.fallSpeed, -f.Config().hookRemainSpeed);
  character.set(PlayerCharacter::USED_GRAPPING_HOOK, false);
  character.canHookOnFrame = f.In(f.Config().hookCooldown);
}

void updateAlive(Frame& f, EntityRef entity, PlayerCharacter& character, const LiveData& live) {
  std::optional<Hero> hero = Hero::of(f, entity);
  if (!hero) return;
  HeroControl control =
      character.botData ? botControl(f.get<PlayerBot>(character.botData)) : humanControl(f, live.myOwner);
  if (character.mount) VehicleSystem::UpdateMove(f, entity, control.moving, control.moveAngle, control.dash);
  else moveHero(f, entity, control);
  if (character.botData) PlayerBotSystem::AiAbilitiesRuntime(f, character.botData);
  hero->manager.UpdateGadgetCooldowns(f);
  if (hero->player) assetOf<HeroConfigs>(f).GetHeroConfig(*hero->player).UpdatePlayerAbility(f, *hero);
}

// Also runs while a hero without a body waits to land. Clearing the flags keeps a hook from
// carrying over into the next life.
void updateDead(Frame& f, EntityRef entity, PlayerCharacter& character) {
  character.set(PlayerCharacter::CAN_GRAPPING_HOOK, false);
  character.set(PlayerCharacter::USED_GRAPPING_HOOK, false);
  std::optional<Hero> hero = Hero::of(f, entity);
  if (hero && hero->player && hero->manager.HasAbility(PlayerAbility::BioticField))
    assetOf<HeroConfigs>(f).GetHeroConfig(*hero->player).StopAbility(f, *hero);
}
}  // namespace

void PlayerCharacterSystem::Update(Frame& f) {
  Fixed radius = characterDefinition(f).shape.radius();
  for (auto [entity, character, transform, vertical, live] :
       f.each<PlayerCharacter, Transform2D, TransformVertical, LiveData>()) {
    // Equality limits the landing to a single frame. allowRespawn sets spawnFrame to INT32_MAX,
    // which rules out a match until a new spawn sets it again.
    if (f.Number - character.spawnFrame == CreateHelpers::SPAWN_FRAMES)
      finishSpawn(f, entity, live, transform, vertical);
    // Read after finishSpawn, which supplies both the health and the body.
    bool alive = live.hp && f.has<Body2D>(entity);
    if (alive) updateAlive(f, entity, character, live);
    else updateDead(f, entity, character);

    FallData* fall = f.get<FallData>(entity);
    if (!fall) continue;
    if (alive) updateHook(f, character, transform, vertical, *fall, radius);
    Fixed edge = mapData(f).GetTeleportH(transform.Position, vertical.Position);
    if (edge > vertical.Position) fall->fallSpeed = fixed::min(fall->fallSpeed, -3);
    // An endFrame of 0 or 1 sets no time limit. Any other lasts through that frame: with 100, the
    // armour goes in frame 101.
    if (auto* armour = f.get<DamageReduction>(entity); armour && armour->endFrame > 1 && armour->endFrame < f.Number)
      f.remove<DamageReduction>(entity);
    // Comes last, as the hook and the edge above must have corrected the speed before it is used.
    if (live.hp && !character.mount)
      FallingHelper::FallUpdate(f, entity, transform, vertical, *fall, radius, f.Number < character.dashEndFrame, edge);
  }
}
