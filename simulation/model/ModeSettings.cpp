/*
 * Reads and writes the settings of modes, maps, events and item drops, and draws random items from
 * the drop tables. One Serialize serves both directions, so the order of its calls is the wire
 * form. Where a setting can be of several kinds, a number goes first, and on reading it selects
 * the kind before the kind's own fields are read.
 */
#include "simulation/model/ModeSettings.h"

#include "lockstep/state/WireForms.h"

static void serialize(std::monostate&, FrameSerializer&) {}

void BaseGameModeData::Serialize(FrameSerializer& s) {
  // The number that is sent for each kind of mode. No kind has number 2.
  static constexpr uint8_t NUMBERS[] = {0, 1, 3, 4, 5};
  // The kind's index picks the number, so index 2 is sent as 3. On reading, the next call
  // overwrites it.
  uint8_t number = NUMBERS[mode.index()];
  s.value(number);
  if (s.reading()) {
    if (number == 0) mode.emplace<std::monostate>();
    else if (number == 1) mode.emplace<PlunderingGameModeConstants>();
    else if (number == 3) mode.emplace<HeadHunterModeData>();
    else if (number == 4) mode.emplace<PayloadGameModeData>();
    else if (number == 5) mode.emplace<TeamBattleModeData>();
    else return s.fail("unknown mode settings");
  }
  serialize(playerPrespawnsPositions, s);
  s.value(teamSize);
  s.value(playerImortality);
  // Must follow the selection above, as the kind now held decides which fields are read.
  std::visit([&s](auto& selected) { serialize(selected, s); }, mode);
}

void MapSettings::Serialize(FrameSerializer& s) { serializeKind<1, uint8_t>(kind, s); }

// An unknown number stands for an event of a newer version. Unlike other unknown numbers, it is no mistake: the event
// does nothing.
void IngameEvent::Serialize(FrameSerializer& s) {
  // The index itself is sent, so the order of the kinds is part of the wire form.
  auto number = static_cast<int32_t>(kind.index());
  s.value(number);
  if (s.reading()) {
    if (number == 1) kind.emplace<AmbushEvent>();
    else if (number == 2) kind.emplace<ScavengeHuntEvent>();
    else kind.emplace<std::monostate>();
  }
  std::visit([&s](auto& selected) { serialize(selected, s); }, kind);
}

// A table is sent as the number of times that each item occurs in it.
void ItemDropChances::Serialize(FrameSerializer& s) {
  // The table 2, 0, 2 is sent as the counts 1, 0, 2 and read back as 0, 2, 2: the chances stay,
  // the order doesn't.
  std::vector<uint8_t> counts;
  if (!s.reading())
    for (uint8_t item : chances) {
      if (counts.size() <= item) counts.resize(item + 1u);
      counts[item]++;
    }
  serialize(counts, s);
  if (!s.reading()) return;
  chances.clear();
  for (size_t item = 0; item < counts.size(); item++) chances.insert(chances.end(), counts[item], uint8_t(item));
}

// An item that occurs twice is twice as likely. An empty table draws nothing from rng.
uint8_t ItemDropChances::GetRandomItemIndex(RandomSession& rng) const {
  return chances.empty() ? NO_ITEM : chances[size_t(rng.nextInt(0, int32_t(chances.size())))];
}

uint8_t ItemDropGroup::GetRandomItemIndex(RandomSession& rng, int skin) const {
  int table = SkinToIndex(skin);
  // A negative index becomes a huge number here, so this one check covers both ends.
  return size_t(table) < dropChances.size() ? dropChances[size_t(table)].GetRandomItemIndex(rng)
                                            : ItemDropChances::NO_ITEM;
}

uint8_t AmbushEvent::SpawnDefinition::totalSum() const {
  uint8_t sum = 0;
  for (const SpawnNode& node : zombies) sum += node.count;
  return sum;
}

void AmbushEvent::SpawnDefinition::Serialize(FrameSerializer& s) { serializeCounted<uint8_t>(zombies, s); }

void AmbushEvent::Serialize(FrameSerializer& s) {
  serializeCounted<uint8_t>(toSpawn, s);
  s.value(firstDuration);
  s.value(minBetween);
  s.value(maxBetween);
}

// Scales the limits for a map of size 7500, rounding down: at size 3750, 9 becomes 4. It
// overwrites its own input, so a second call scales again.
void ScavengeHuntEvent::RecomputeByMapSize(int size) {
  prespawn = uint8_t(size * prespawn / 7500);
  maxSpawned = uint8_t(size * maxSpawned / 7500);
}
