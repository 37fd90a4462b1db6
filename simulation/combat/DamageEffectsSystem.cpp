/*
 * Applies everything that changes health as time passes, in a fixed order: wounds, other
 * continuous damage, damage areas, and last the melting of surplus health. Wounds and continuous
 * damages are lists on the victim whose entries keep their own next hit and end; the component
 * goes when its list is empty. Both deal their damage through hurt, and so through the common
 * damage functions.
 */
#include "simulation/combat/DamageEffectsSystem.h"

#include "simulation/combat/Areas.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/Healing.h"
#include "simulation/model/Frame.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/StatusComponents.h"

namespace {
// The hit carries no source entity, so damageCode is what tells the cause of the damage.
void hurt(Frame& f, EntityRef victim, uint16_t damage, DamageType type, ParticleType particle, PlayerRef source,
          int8_t damageCode) {
  Spot middle = middleOf(f, victim);
  DamageDealer::DealDamage(f, {.damage = damage,
                               .position = middle.position,
                               .h = middle.h,
                               .force = Vec2::up(),
                               .target = victim,
                               .source = source,
                               .particle = particle,
                               .type = type,
                               .forceSource = damageCode,
                               .sound = DamageSound::Other});
}

// Each wound hurts once a second. A hit that is due in the wound's last frame still counts.
void bleed(Frame& f) {
  for (auto [victim, bleeding, live, transform, vertical] :
       f.each<Bleeding, LiveData, Transform2D, TransformVertical>()) {
    if (live.hp == 0) continue;
    auto wounds = f.list(bleeding.aciveBleedings);
    // The index moves on only when nothing was removed, because removeAt puts another entry in the
    // place i.
    for (int i = 0; i < wounds.size();) {
      BleedingData& wound = wounds[i];
      if (wound.nexHit == f.Number) {
        wound.nexHit += f.updateRate();
        hurt(f, victim, wound.damage, DamageType::Bleeding, ParticleType::bleeding, wound.source, wound.damageCode);
      }
      if (f.Number >= wounds[i].endFrame) wounds.removeAt(i);
      else i++;
    }
    if (wounds.empty()) f.remove<Bleeding>(victim);
  }
}

void processContinuousDamage(Frame& f) {
  for (auto [victim, continuous, live] : f.each<ContinuousDamage, LiveData>()) {
    auto damages = f.list(continuous.aciveDamages);
    for (int i = 0; i < damages.size();) {
      ContinuousDamageData& damage = damages[i];
      // The end is checked before the hit, the other way round than in bleed: a hit due in the end
      // frame is dropped.
      if (f.Number >= damage.endFrame) {
        damages.removeAt(i);
        continue;
      }
      if (damage.nexHit == f.Number) {
        damage.nexHit += damage.hitEvery;
        hurt(f, victim, damage.damage, damage.damageType, ParticleType::nohit, damage.sourcePlayer, damage.damageCode);
      }
      i++;
    }
    if (damages.empty()) f.remove<ContinuousDamage>(victim);
  }
}

void meltOverHeal(Frame& f) {
  for (auto [entity, overHeal, live] : f.each<OverHeal, LiveData>()) {
    if (live.hp <= live.maxHP) continue;
    // Counts down while there is surplus health. From 3, two updates pass and the third melts;
    // from 0, every update melts.
    if (overHeal.framesToCheck > 0 && --overHeal.framesToCheck > 0) continue;
    // Reckoned in int and held at the maximum: 1005 of 1000 with a step of 10 gives 1000, not 995.
    live.hp = uint16_t(std::max<int>(live.maxHP, live.hp - overHeal.removeLive));
    overHeal.framesToCheck = overHeal.resetFramesToCheck;
  }
}
}  // namespace

void DamageEffectsSystem::Update(Frame& f) {
  bleed(f);
  processContinuousDamage(f);
  DamageAreas::ProcessAll(f);
  meltOverHeal(f);
}

void ResetOldDataSystem::Update(Frame& f) { DamageAreas::StartFrame(f); }
