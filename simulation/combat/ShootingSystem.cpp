#include "simulation/combat/ShootingSystem.h"

#include "simulation/combat/Areas.h"
#include "simulation/combat/TrapHelper.h"
#include "simulation/model/Frame.h"

void ShootingSystem::Update(Frame& f) {
  updateChains(f);
  updateBullets(f);
  updateShooters(f);
  updateAxes(f);
}

void ShootingSystem::OnTrigger2D(Frame& f, CollisionInfo2D& info) {
  if (info.isStatic()) {
    auto* aimHelper = f.get<AimHelper>(info.entity);
    if (aimHelper && f.Physics().staticAt(info.staticIndex).text == "HideArea")
      aimHelper->denyAim |= DenyAimIndicators::Hidden;
    return;
  }
  // When a character touches an area or a trap, each of the two gets a report. Only the report in which `info.entity`
  // is the area or the trap has an effect here.
  if (auto* trap = f.get<Trap>(info.entity); trap && trap->remainingHits > 0)
    TrapHelper::EnterTrap(f, info.entity, info.other);
  else if (f.has<AdditionalTrap>(info.entity)) TrapHelper::EnterAdditionalTrap(f, info.entity, info.other);
  else if (auto* area = f.get<DamageArea>(info.entity)) DamageAreas::BeInArea(f, info.other, *area);
}

void ShootingSystem::OnCleanLastRound(Frame& f) {
  for (auto [entity, bullet] : f.each<Bullet>()) f.destroy(entity);
  for (auto [entity, axe] : f.each<RotatingAxe>()) f.destroy(entity);
}
