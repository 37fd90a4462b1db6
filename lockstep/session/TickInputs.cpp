/*
 * Packs the inputs of ticks into few bits, with one code path for writing and reading. A run first
 * turns each tick into its difference from the one before, so that an unchanged slot becomes zero,
 * then serializes the ticks and undoes the differences.
 */
#include "lockstep/session/TickInputs.h"

void sign(std::vector<uint8_t>& payload, int32_t participant) {
  for (int shift = 0; shift < 32; shift += 8) payload.push_back(uint8_t(uint32_t(participant) >> shift));
}

void goOn(SlotInput& input) {
  input.payload.clear();
  // A replaced or command mark belongs to one tick and must not carry over: flags 5 become 1, and
  // the word stays.
  input.flags &= INPUT_REPEATABLE | PLAYER_NOT_PRESENT;
  if (!(input.flags & INPUT_REPEATABLE)) input.word = 0;
}

// For each byte of the word, writes a bit that tells whether the byte is set, and the byte itself only if it is. Most
// words have one or two such bytes.
static void serializeWord(uint32_t& word, FrameSerializer& s) {
  uint32_t result = 0;
  for (int shift = 0; shift < 32; shift += 8) {
    auto byte = uint8_t(word >> shift);
    bool isSet = byte != 0;
    s.value(isSet);
    if (isSet) s.value(byte);
    else byte = 0;
    result |= uint32_t(byte) << shift;
  }
  word = result;
}

void serializeTick(TickInputs& inputs, const TickInputs& before, FrameSerializer& s) {
  static const SlotInput nothing;
  for (size_t slot = 0; slot < inputs.size(); slot++) {
    SlotInput& input = inputs[slot];
    const SlotInput& earlier = slot < before.size() ? before[slot] : nothing;
    // When reading, these start from whatever the slot held, and s.value() overwrites them before
    // they decide anything.
    bool sameFlags = input.flags == earlier.flags, same = sameFlags && input.word == earlier.word,
         hasPayload = !input.payload.empty();
    s.value(same);
    if (same) {
      input.word = earlier.word;
      input.flags = earlier.flags;
    } else {
      serializeWord(input.word, s);
      s.value(sameFlags);
      if (sameFlags) input.flags = earlier.flags;
      else s.value(input.flags);
    }
    s.value(hasPayload);
    if (hasPayload) serializeCounted<uint16_t>(input.payload, s);
    else input.payload.clear();
  }
}

void toggle(TickInputs& inputs, const TickInputs& other) {
  for (size_t slot = 0; slot < std::min(inputs.size(), other.size()); slot++) {
    inputs[slot].word ^= other[slot].word;
    inputs[slot].flags ^= other[slot].flags;
  }
}

void TickRun::Serialize(FrameSerializer& s) {
  auto count = uint16_t(ticks.size());
  auto slots = uint8_t(ticks.empty() ? 0 : ticks.front().size());
  s.value(first);
  s.value(count);
  s.value(slots);
  if (s.reading()) {
    // Checked before allocating: each slot takes at least two bits, so 3 ticks of 4 slots need 24.
    // Ticks without slots would need none, so any count would pass.
    if ((count && !slots) || !s.hasLeft(int64_t(count) * slots * 2)) return s.fail("more ticks than data");
    ticks.assign(count, TickInputs(slots));
  }
  // Backwards, as each tick needs its predecessor still unchanged: words 5, 5, 7 become 5, 0, 2.
  // Restoring runs forwards.
  if (!s.reading())
    for (size_t i = ticks.size(); i-- > 1;) toggle(ticks[i], ticks[i - 1]);
  for (TickInputs& inputs : ticks) serializeTick(inputs, {}, s);
  for (size_t i = 1; i < ticks.size(); i++) toggle(ticks[i], ticks[i - 1]);
}
