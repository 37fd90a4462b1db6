/*
 * Fills the map with mercenaries at the start and refills it while the battle runs. Each frame
 * first counts the mercenaries by special code, while it runs the guns and agents of the living
 * and the countdown of those still spawning. The counts are then compared with the limits of the
 * current spawn data, and the gaps are filled a few at a time.
 */
#include "simulation/ai/SimpleNPCSystem.h"

#include "simulation/ai/NpcLife.h"
#include "simulation/combat/NpcDefinitions.h"
#include "simulation/combat/WeaponDefinition.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/model/AiComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"

namespace {
constexpr int ORDINARY = 0, MORTAR = 1;  // values of MerceneryDefinition::specialCode

// A mercenary walks slower while it fires, and reloads while it doesn't.
void handleGun(Frame& f, EntityRef npc) {
  auto* weapon = f.get<Weapon>(npc);
  auto* shooter = f.get<Shooter>(npc);
  if (!weapon || !shooter) return;
  const WeaponAttack& attack = assetOf<WeaponDefinition>(f).GetWeaponAttack(weapon->weaponIndex);
  // The caller's loop visits only entities with AiTargeting, which this line relies on.
  f.need<AiTargeting>(npc).moveSpeed = shooter->shooting() ? attack.moveAndAimSpeedFactor : attack.runSpeedFactor;
  if (!shooter->shooting()) attack.ReloadUpdate(f, *weapon, 1, npc, nullptr);
}

// A position that can't be found costs an attempt too, so the loop ends even on a full map. Zero
// or negative attempts spawn nothing.
void spawn(Frame& f, const SpawnGroup& group, int attempts, int most) {
  for (int spawned = 0; attempts > 0 && spawned < most; attempts--) {
    Vec2 position;
    Fixed h;
    if (!group.GetSpawnPosition(f, position, h)) continue;
    assetOf<NpcDefinitions>(f).SpawnRandomNPC(f, position, h, group);
    spawned++;
  }
}
}  // namespace

void SimpleNPCSystem::OnInit(Frame& f) {
  if (const SpawnData* now = assetOf<NpcDefinitions>(f).GetSpawnData(f))
    spawn(f, now->npcs, 2 * now->npcs.limit, now->npcs.limit);
}

void SimpleNPCSystem::Update(Frame& f) {
  const NpcDefinitions& definitions = assetOf<NpcDefinitions>(f);
  std::array<int, MerceneryDefinition::SPECIAL_CODES> present{};
  for (auto [entity, npc, live, targeting] : f.each<SimpleNPC, LiveData, AiTargeting>()) {
    // Someone with no hit points but a running countdown is still to appear. He counts as present,
    // or else a replacement would be spawned for him in the meantime.
    if (live.hp == 0 && npc.toSpawn == 0) continue;  // dead
    present.at(size_t(definitions.definitions.at(npc.skin).specialCode))++;
    if (live.hp > 0) {
      handleGun(f, entity);
      NpcLife::live(f, entity, npc.agent);
    } else if (--npc.toSpawn == 0) MerceneryDefinition::FinishSpawn(f, entity);
  }

  const SpawnData* now = f.IsVerified ? definitions.GetSpawnData(f) : nullptr;
  if (!now) return;
  // With a limit of 20 and 12 present, 8 are missing, but this frame makes 5 attempts. Above the
  // limit the number is negative and nothing happens.
  spawn(f, now->npcs, std::min(now->npcs.limit - present[ORDINARY], 5), INT32_MAX);
  if (f.Config().IsBattleEffectActive(BattleEffect::Mortars))
    spawn(f, now->mod_mortar, std::min(now->mod_mortar.limit - present[MORTAR], 2), INT32_MAX);
}
