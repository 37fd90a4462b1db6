/*
 * Runs the zombies in one pass per frame: a living one is driven by its agent, one still appearing
 * counts down toSpawn, and both are tallied by kind on the way. The tally then decides how many
 * may be added, so counting has to come before spawning. New zombies are added on verified frames
 * alone, while moving and appearing go on in other frames too.
 */
#include "simulation/ai/ZombieNpcSystem.h"

#include "simulation/ai/NpcLife.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"

namespace {
constexpr Fixed SPAWN_INTERVAL = 0.1_fp;

// Special zombies are counted apart from plain ones, and have their own limits, while their battle effect is active.
enum Kind { PLAIN, BOSS, FIRE, TOXIC, KINDS };

// The first match wins, so a zombie that is both boss and fire counts as BOSS while both effects
// are active. When its effect is off it counts as PLAIN and uses up the ordinary limit.
Kind kindOf(const Frame& f, const ZombieDefinition& zombie) {
  const RuntimeConfig& config = f.Config();
  if (zombie.isBoss && config.IsBattleEffectActive(BattleEffect::ZombieBoss)) return BOSS;
  if (zombie.isFire && config.IsBattleEffectActive(BattleEffect::FieryZombies)) return FIRE;
  if (zombie.isToxic && config.IsBattleEffectActive(BattleEffect::ToxicZombies)) return TOXIC;
  return PLAIN;
}

void spawn(Frame& f, const SpawnGroup& group, int count) {
  for (; count > 0; count--) {
    Vec2 position;
    Fixed h;
    if (group.GetSpawnPosition(f, position, h)) assetOf<NpcDefinitions>(f).SpawnRandomZombie(f, position, h, group);
  }
}

void spawnOrdinary(Frame& f, const SpawnGroup& group, int present) {
  if (group.limit < 1) return;
  Fixed& timer = f.Global().zombieData.spawnTimer;
  timer -= f.DeltaTime();
  if (timer >= 0) return;
  timer = SPAWN_INTERVAL;
  Fixed wanted = group.limit;
  if (f.Config().IsBattleEffectActive(BattleEffect::MoreZombies))
    wanted *= 1 + assetOf<BattleEffectsConfig>(f).value(BattleEffect::MoreZombies) / 100;
  // With a limit of 20 and a MoreZombies value of 100, wanted is 40; if 38 are present, 2 are
  // spawned. A call adds 5 at most, and a negative difference adds none because the loop in spawn
  // needs a count above 0.
  spawn(f, group, std::min(wanted.floor() - present, 5));
}

void raiseTheDead(Frame& f) {
  for (PlayerHolder& holder : f.players()) {
    const auto* death = holder.modeData.get<DeathmatchSpecific>();
    const auto& zombies = assetOf<NpcDefinitions>(f).zombies;
    // The equality holds in a single frame, one updateRate after the death, so a death raises one
    // zombie and not one per frame.
    if (holder.state == PlayerState::Dead && death && death->dieFrame == f.Number - f.updateRate() && !zombies.empty())
      zombies[0].SpawnZombie(f, holder.diePosition, holder.dieH);
  }
}
}  // namespace

void ZombieNpcSystem::Update(Frame& f) {
  const NpcDefinitions& definitions = assetOf<NpcDefinitions>(f);
  std::array<int, KINDS> present{};
  for (auto [entity, zombie, live] : f.each<Zombie, LiveData>()) {
    // Hp of 0 alone does not mean dead: a zombie that is still appearing has toSpawn above 0 and
    // must fill a place in the tally, or too many would be spawned meanwhile.
    if (live.hp == 0 && zombie.toSpawn == 0) continue;  // dead
    present[kindOf(f, definitions.zombies.at(zombie.skin))]++;
    if (live.hp > 0) NpcLife::live(f, entity, zombie.agent);
    else if (--zombie.toSpawn == 0) ZombieDefinition::FinishSpawn(f, entity);
  }

  if (!f.IsVerified) return;
  const SpawnData* now = definitions.GetSpawnData(f);
  if (now) spawnOrdinary(f, now->zmbies, present[PLAIN]);
  if (f.Config().gameType == GameType::Deathmatch) raiseTheDead(f);
  // Checked again only here because the deathmatch rising above needs no spawn data.
  if (!now) return;
  auto spawnSpecial = [&](BattleEffect effect, const SpawnGroup& group, Kind kind) {
    if (f.Config().IsBattleEffectActive(effect)) spawn(f, group, std::min(group.limit - present[kind], 2));
  };
  spawnSpecial(BattleEffect::ZombieBoss, now->mod_zombieBoss, BOSS);
  spawnSpecial(BattleEffect::ToxicZombies, now->mod_ToxicZombie, TOXIC);
  spawnSpecial(BattleEffect::FieryZombies, now->mod_FireZombie, FIRE);
}
