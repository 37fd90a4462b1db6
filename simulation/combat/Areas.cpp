/*
 * Counts, for each victim, how long it is until damage areas hurt it again. StartFrame sets the
 * damage of the entries to 0, BeInArea fills in the strongest area of each type, and ProcessAll
 * then counts down and deals the damage, so they must run in this order in each frame. An entry
 * outlives the victim's leaving until its count runs out, so stepping out and in again does not
 * bring the next hit forward. DamagePath makes such areas behind a moving carrier.
 */
#include "simulation/combat/Areas.h"

#include "simulation/combat/AreaCreator.h"
#include "simulation/combat/DamageDealer.h"
#include "simulation/combat/Healing.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/model/FixedAsset.h"

namespace {
// Enters the area's damage into the victim's list, which has one entry for each type of damage. Of several areas of one
// type, only the strongest hurts.
void ProcessInArea(Frame& f, DamageAreaHelper& helper, const DamageArea& area) {
  for (DamageAreaElementData& known : f.list(helper.aciveDamages)) {
    if (known.damageType != area.damageType) continue;
    // On a tie, the area that was entered first keeps the credit as the source of the damage.
    if (area.damage > known.damage) {
      known.damage = area.damage;
      known.damageSource = area.owner;
      known.damageOriginCode = area.damageOriginCode;
    }
    return;
  }
  // A new entry first hurts in the fourth call of tick: the count goes through 4, 3 and 2, and at
  // 1 the damage falls due.
  f.list(helper.aciveDamages)
      .add({.damageOriginCode = area.damageOriginCode,
            .damageType = area.damageType,
            .toNextCheck = 4,
            .damage = area.damage,
            .damageSource = area.owner});
}

// Hurts the victim by each entry whose time has come. True when no entry is left.
bool tick(Frame& f, EntityRef victim, DamageAreaHelper& helper) {
  for (int i = 0; i < f.list(helper.aciveDamages).size();) {
    DamageAreaElementData& entry = f.list(helper.aciveDamages)[i];
    if (entry.toNextCheck-- > 1) {
      i++;
      continue;
    }
    if (entry.damage == 0) {  // the victim has left all areas of this type
      // The index stays, as the next entry has moved to this place.
      f.list(helper.aciveDamages).removeAt(i);
      continue;
    }
    // Sets the pace of ten hits a second: at 60 updates a second, the count is 6.
    entry.toNextCheck = uint8_t(f.updateRate() / 10);
    Spot middle = middleOf(f, victim);
    DamageDealer::DealDamage(f, {.damage = entry.damage,
                                 .position = middle.position,
                                 .h = middle.h,
                                 .target = victim,
                                 .source = entry.damageSource,
                                 .particle = ParticleType::nohit,
                                 .type = entry.damageType,
                                 .forceSource = entry.damageOriginCode,
                                 .sound = DamageSound::Other});
    i++;
  }
  return f.list(helper.aciveDamages).empty();
}
}  // namespace

void DamageAreas::StartFrame(Frame& f) {
  for (auto [entity, helper] : f.each<DamageAreaHelper>())
    for (DamageAreaElementData& entry : f.list(helper.aciveDamages)) entry.damage = 0;
}

void DamageAreas::BeInArea(Frame& f, EntityRef victim, const DamageArea& area) {
  auto* live = f.get<LiveData>(victim);
  if (!live || live->hp == 0) return;
  bool isEnemy = CompareHelpers::IsShootableEnemy(f, area.owner, live->myOwner);
  // Relies on add handing back a helper that is already there, since the counts in it must last
  // from frame to frame.
  if (isEnemy) ProcessInArea(f, f.add<DamageAreaHelper>(victim), area);
  // The hero of the area's maker is told about friends in it too, with isEnemy false.
  if (const RuntimePlayer* maker = f.GetPlayerOrBotDataWithCheck(area.owner))
    assetOf<HeroConfigs>(f).GetHeroConfig(*maker).onArea(f, area, victim, isEnemy, *maker);
}

void DamageAreas::ProcessAll(Frame& f) {
  for (auto [victim, helper, live, transform, vertical] :
       f.each<DamageAreaHelper, LiveData, Transform2D, TransformVertical>())
    if (tick(f, victim, helper)) f.remove<DamageAreaHelper>(victim);
}

// Between StartFrame and the calls of BeInArea the answer is false, because all entries have a
// damage of 0 then.
bool DamageAreas::HaveAnyActive(Frame& f, EntityRef victim) {
  auto* helper = f.get<DamageAreaHelper>(victim);
  if (!helper) return false;
  auto entries = f.list(helper->aciveDamages);
  return std::any_of(entries.begin(), entries.end(),
                     [](const DamageAreaElementData& entry) { return entry.damage > 0; });
}

void DamagePath::DoUpdate(Frame& f, EntityRef carrier) {
  auto* live = f.get<LiveData>(carrier);
  auto* path = f.get<DamagePathSpawner>(carrier);
  auto* transform = f.get<Transform2D>(carrier);
  auto* vertical = f.get<TransformVertical>(carrier);
  if (!live || live->hp == 0 || !path || !transform || !vertical) return;
  NewArea area{.owner = live->myOwner,
               .damage = path->damage,
               .damageType = path->damageType,
               .damageOriginCode = path->damageOriginCode,
               .framesDuration = path->pathDuration};

  if (auto* since = path->modeData.get<DistanceSpawner>()) {
    Vec2 way = since->lastPos - transform->Position;
    // lastPos is left as it is, so short steps add up until they make 0.2 units.
    if (way.sqrLength() < 0.04_fp) return;  // moved less than 0.2 units
    // One strip joins the last place to the present one: a way of 0.4 units gives a box 0.4 long
    // and 0.2 wide, with its centre halfway and its x axis turned along the way.
    area.position = transform->Position + way / 2;
    area.rotation = signedAngle(Vec2::right(), way);
    area.minH = fixed::min(since->lastH, vertical->Position) + 0.1_fp;
    area.height = fixed::abs(vertical->Position - since->lastH);
    AreaCreator::SpawnElementArea(f, Shape2D::box({way.length() / 2, 0.1_fp}), area);
    *since = {.lastH = vertical->Position, .lastPos = transform->Position};
  } else if (auto* timer = path->modeData.get<TimeSpawner>(); timer && timer->spawnFrame == f.Number) {
    // The timer is tested for equality, so DoUpdate has to run on the very frame in spawnFrame;
    // only this branch sets the next one.
    area.position = transform->Position;
    area.rotation = transform->Rotation;
    area.minH = vertical->Position - 2;
    area.height = 4;
    AreaCreator::SpawnElementArea(f, Shape2D::circle(timer->radius), area);
    timer->spawnFrame = f.Number + timer->spawnEvery;
  }
}
