/*
 * Turns a recorded match into a compressed file with a checksum and back, and hands its inputs out
 * again tick by tick. Recorder and reader go through the same serializeTick(), and each gives it
 * the inputs of the tick before; so ticks have to be read in the order in which they were added,
 * from the first one on. A Replay has to outlive its reader, which keeps a reference to it.
 */
#include "lockstep/session/Replay.h"

#include "lockstep/streams/Crc64.h"
#include "lockstep/streams/Gzip.h"

namespace {
constexpr std::string_view NAME = "LSREPL02", FIRST_NAME = "LSREPLAY";  // FIRST_NAME: an older format, which is refused
constexpr size_t HEAD = NAME.size() + sizeof(uint64_t);
constexpr size_t LARGEST_REPLAY = 256 << 20;  // bytes, unpacked

uint64_t checksumOf(std::span<const uint8_t> data) { return crc64(~uint64_t(0), data.data(), data.size()); }
}  // namespace

std::vector<uint8_t> Replay::save() const {
  return pack(written([this](FrameSerializer& s) {
    // serialize() takes a reference that it may write to, as load() fills a replay with it, so a
    // const one has to be copied.
    Replay copy = *this;
    serialize(copy, s);
  }));
}

std::vector<uint8_t> Replay::pack(std::span<const uint8_t> content) {
  std::vector<uint8_t> packed = gzip(content);
  uint64_t checksum = checksumOf(packed);
  std::vector<uint8_t> file(HEAD + packed.size());
  std::copy(NAME.begin(), NAME.end(), file.begin());
  std::memcpy(&file[NAME.size()], &checksum, sizeof checksum);
  std::copy(packed.begin(), packed.end(), file.begin() + HEAD);
  return file;
}

std::optional<Replay> Replay::load(std::span<const uint8_t> file, std::string& error) {
  auto fail = [&error](const char* text) {
    error = text;
    return std::nullopt;
  };
  if (file.size() >= HEAD && std::equal(FIRST_NAME.begin(), FIRST_NAME.end(), file.begin()))
    return fail("The replay has a form that this version of the game doesn't know.");
  if (file.size() < HEAD || !std::equal(NAME.begin(), NAME.end(), file.begin())) return fail("This file is no replay.");
  uint64_t checksum = 0;
  std::memcpy(&checksum, &file[NAME.size()], sizeof checksum);
  std::span<const uint8_t> packed = file.subspan(HEAD);
  std::optional<std::vector<uint8_t>> data;
  // Damaged bytes fail here before they reach gunzip(); an empty `data` then stands for both kinds
  // of failure.
  if (checksumOf(packed) == checksum) data = gunzip(packed, LARGEST_REPLAY);
  if (!data) return fail("The replay is damaged.");
  Replay replay;
  // valid() bounds playerCount, by which ReplayReader sizes its inputs.
  if (!readFrom(*data, [&](FrameSerializer& s) { serialize(replay, s); }).empty() || !replay.session.valid())
    return fail("The replay has a form that this version of the game doesn't know.");
  return replay;
}

void ReplayRecorder::add(const TickInputs& inputs) {
  TickInputs copy = inputs;
  serializeTick(copy, m_Last, m_Ticks);
  m_Last = std::move(copy);
  m_Replay.tickCount++;
}

Replay ReplayRecorder::finish() {
  m_Replay.ticks = m_Ticks.take();
  return std::move(m_Replay);
}

ReplayReader::ReplayReader(const Replay& replay)
    : m_Replay(replay),
      m_Ticks(FrameSerializer::reader(replay.ticks)),
      m_Left(replay.tickCount),
      m_Last(size_t(replay.session.playerCount)),
      m_Next(m_Last) {}

const TickInputs* ReplayReader::next() {
  if (m_Left == 0 || m_Ticks.failed()) return nullptr;
  m_Left--;
  serializeTick(m_Next, m_Last, m_Ticks);
  if (m_Ticks.failed()) return nullptr;
  // The caller's pointer stays good until the next call, which overwrites m_Next.
  m_Last = m_Next;
  return &m_Next;
}

bool ReplayReader::compare(uint64_t checksum) {
  // Frames beyond the last recorded checksum count as equal.
  return m_Compared >= m_Replay.checksums.size() || m_Replay.checksums[m_Compared++] == checksum;
}
