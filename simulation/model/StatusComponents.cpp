/*
 * Keeps timed effects on entities as lists of entries that each end in a set frame, and a tally of
 * who hurt an entity. The methods that add a timed effect go through addOrProlong and pass it a
 * test for what counts as the same source. Those that update and count go through prune, which
 * drops expired entries, and they remove the component along with its last entry. The methods that
 * take a const Frame only read, so they have to skip expired entries themselves where time
 * matters.
 */
#include "simulation/model/StatusComponents.h"

#include "simulation/model/Frame.h"
#include "simulation/model/RuntimeConfig.h"

namespace {
// Prolongs the entry that `isSame` finds, or adds the new one.
template <class Entry, class IsSame> void addOrProlong(Frame& f, HeapList<Entry>& list, Entry entry, IsSame&& isSame) {
  // The end is counted from the current frame, not from the old end: 60 frames given in frame 100
  // end at 160, and given again in frame 130 they end at 190, not 220.
  entry.endFrame = f.Number + entry.duration;
  for (Entry& known : f.list(list))
    if (isSame(known)) {
      // Only the time is renewed. Percent, damage, angle and next hit stay as they were first
      // added, so a source that is added again and again can't put off its own hits.
      known.duration = entry.duration;
      known.endFrame = entry.endFrame;
      return;
    }
  f.list(list).add(entry);
}

// Visits the entries that haven't expired and removes the others. Stops when `visit` returns false. Returns whether the
// list is empty afterwards.
template <class Entry, class Visit> bool prune(Frame& f, HeapList<Entry>& list, Visit&& visit) {
  ListView<Entry> entries = f.list(list);
  // `i` stays put after a removal, because another entry may have moved to the free place and has
  // to be checked too.
  for (int i = 0; i < entries.size();) {
    // An entry no longer counts in its end frame: 60 frames from frame 100 cover the frames 100 to
    // 159.
    if (entries[i].endFrame <= f.Number) entries.removeAt(i);
    else if (visit(entries[i])) i++;
    else return false;
  }
  return entries.empty();
}

// The sum of all percentages, but at most the limit. Once it is exceeded, the other entries aren't looked at.
template <class Component, class Entry>
uint8_t countPercent(Frame& f, EntityRef e, HeapList<Entry> Component::*list, uint8_t limit) {
  Component* component = f.get<Component>(e);
  if (!component) return 0;
  int sum = 0;
  // With a limit of 50 and entries of 30, 30 and 10, the visit stops at a sum of 60 and the result
  // is 50. Expired entries behind that point stay until a later count reaches them.
  bool empty = prune(f, component->*list, [&](const Entry& entry) { return (sum += entry.percent) <= limit; });
  if (empty) f.remove<Component>(e);
  return uint8_t(std::min<int>(sum, limit));
}
}  // namespace

void SlowDown::AddSlowDown(Frame& f, EntityRef e, uint8_t value, int32_t duration, EntityRef source) {
  addOrProlong(f, f.add<SlowDown>(e).aciveSlowdowns,
               SlowDownData{.percent = value, .duration = duration, .source = source},
               [source](const SlowDownData& known) { return known.source == source; });
}

uint8_t SlowDown::UpdateAndCount(Frame& f, EntityRef e, uint8_t limit) {
  return countPercent(f, e, &SlowDown::aciveSlowdowns, limit);
}

// The key is the kind of source, not an entity: two speed-ups of the same kind share one entry,
// while different kinds add up.
void SpeedUp::AddSpeedup(Frame& f, EntityRef e, uint8_t value, int32_t duration, SpeedUpSource source) {
  addOrProlong(f, f.add<SpeedUp>(e).aciveSpeedups,
               SpeedUpData{.percent = value, .source = source, .duration = duration},
               [source](const SpeedUpData& known) { return known.source == source; });
}

uint8_t SpeedUp::UpdateAndCount(Frame& f, EntityRef e, uint8_t limit) {
  return countPercent(f, e, &SpeedUp::aciveSpeedups, limit);
}

uint8_t SpeedUp::Count(const Frame& f, EntityRef e) {
  const SpeedUp* speedUp = f.get<SpeedUp>(e);
  if (!speedUp) return 0;
  int sum = 0;
  for (const SpeedUpData& entry : f.list(speedUp->aciveSpeedups))
    if (entry.endFrame > f.Number) sum += entry.percent;
  // The limit comes from the config here, whereas UpdateAndCount takes it from its caller.
  return uint8_t(std::min<int>(sum, f.Config().maxSpeedup));
}

void AimDisrupted::Add(Frame& f, EntityRef e, Fixed value, int32_t duration, PlayerRef source) {
  addOrProlong(f, f.add<AimDisrupted>(e).aciveDisrupts,
               AimDisruptedData{.duration = duration, .source = source, .angle = value},
               [source](const AimDisruptedData& known) { return known.source == source; });
}

Fixed AimDisrupted::UpdateAndCount(Frame& f, EntityRef e) {
  AimDisrupted* disrupted = f.get<AimDisrupted>(e);
  if (!disrupted) return 0;
  Fixed angle;
  // Disruptions don't add up: angles of 5 and 8 give 8. The visitor returns true each time, so the
  // whole list is cleared of expired entries.
  bool empty = prune(f, disrupted->aciveDisrupts, [&angle](const AimDisruptedData& entry) {
    angle = fixed::max(angle, entry.angle);
    return true;
  });
  if (empty) f.remove<AimDisrupted>(e);
  return angle;
}

Fixed AimDisrupted::Count(const Frame& f, EntityRef e) {
  const AimDisrupted* disrupted = f.get<AimDisrupted>(e);
  Fixed angle;
  if (disrupted)
    for (const AimDisruptedData& entry : f.list(disrupted->aciveDisrupts))
      if (entry.endFrame > f.Number) angle = fixed::max(angle, entry.angle);
  return angle;
}

// The first hit comes one frame before a full second has passed.
void Bleeding::AddBleeding(Frame& f, EntityRef e, uint16_t damage, int32_t duration, PlayerRef source,
                           int8_t damageCode) {
  // At 30 updates a second, a bleeding added in frame 100 has its first hit set for frame 129.
  BleedingData entry{.damageCode = damageCode,
                     .damage = damage,
                     .duration = duration,
                     .nexHit = f.Number + f.updateRate() - 1,
                     .source = source};
  addOrProlong(f, f.add<Bleeding>(e).aciveBleedings, entry,
               [source](const BleedingData& known) { return known.source == source; });
}

void ContinuousDamage::AddContinuousDamage(Frame& f, EntityRef e, DamageType type, uint16_t damage, int32_t duration,
                                           int32_t damageEvery, EntityRef source, PlayerRef sourceOwner,
                                           int8_t damageCode) {
  ContinuousDamageData entry{.damageCode = damageCode,
                             .damageType = type,
                             .damage = damage,
                             .duration = duration,
                             .hitEvery = damageEvery,
                             .nexHit = f.Number + damageEvery - 1,
                             .sourcePlayer = sourceOwner,
                             .sourceEntity = source};
  // One source can keep several entries on an entity, one for each damage type. The owning player
  // isn't compared.
  addOrProlong(f, f.add<ContinuousDamage>(e).aciveDamages, entry, [&](const ContinuousDamageData& known) {
    return known.sourceEntity == source && known.damageType == type;
  });
}

bool ContinuousDamage::HaveContinuousDamage(const Frame& f, EntityRef e) {
  const ContinuousDamage* damage = f.get<ContinuousDamage>(e);
  if (!damage) return false;
  auto entries = f.list(damage->aciveDamages);
  // End frames aren't looked at, so a burning entry counts for as long as it is in the list.
  return std::any_of(entries.begin(), entries.end(),
                     [](const ContinuousDamageData& entry) { return entry.damageType == DamageType::Burning; });
}

void AssitingToKill::AddAssist(Frame& f, PlayerRef who, uint16_t damage) {
  if (!who.valid()) return;
  for (AssistKillData& known : f.list(assists))
    if (known.who == who) {
      // The sum is an int, so it can't wrap before it is capped: 65000 + 1000 is stored as 65535.
      known.value = uint16_t(std::min(known.value + damage, 0xffff));
      return;
    }
  f.list(assists).add({.value = damage, .who = who});
}

void AssitingToKill::Clear(Frame& f) { f.list(assists).clear(); }
