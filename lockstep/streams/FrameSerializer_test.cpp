/*
 * Checks the serializer's three modes against known numbers and against each other: a checksum fed
 * byte by byte must equal crc64() over the whole text, and a record written at shifted bit
 * positions must come back unchanged. Sample uses one serialize() for both directions, as records
 * do.
 */
#include "lockstep/streams/FrameSerializer.h"

#include <doctest/doctest.h>

#include "lockstep/streams/Crc64.h"

namespace {
struct Sample {
  bool flag = false;
  uint8_t small = 0;
  int16_t medium = 0;
  int32_t large = 0;
  uint64_t huge = 0;
  Vec2 place;

  void serialize(FrameSerializer& s) {
    s.value(flag);
    s.value(small);
    s.value(medium);
    s.value(large);
    s.value(huge);
    s.value(place);
  }
};
}  // namespace

TEST_CASE("the checksum is the documented one") {
  CHECK(crc64(0, "123456789", 9) == 0xe9c6d914c4b8d9ca);
  // A sum can go on from an earlier one, which folding in batches relies on.
  CHECK(crc64(crc64(0, "12345", 5), "6789", 4) == 0xe9c6d914c4b8d9ca);
  FrameSerializer s = FrameSerializer::checksum(0);
  for (char c : std::string_view("123456789")) {
    auto byte = uint8_t(c);
    s.value(byte);
  }
  CHECK(s.sum() == 0xe9c6d914c4b8d9ca);
}

TEST_CASE("bits follow each other without gaps, low ones first") {
  FrameSerializer s;
  bool yes = true, no = false;
  uint8_t five = 5;
  s.value(yes);
  s.value(no);
  s.value(five);
  // The 1 is bit 0, the 0 is bit 1, and five (101) fills bits 2 to 4. Ten bits need a second byte.
  CHECK(s.take() == std::vector<uint8_t>{0b00010101, 0});
}

TEST_CASE("what was written is read, at every offset and as far as it goes") {
  for (int offset = 0; offset < 9; offset++) {
    Sample sample{true, 200, -5, -123456, 0xfedcba9876543210, {Fixed::fromRaw(-1), 7}};
    FrameSerializer writer;
    bool filler = true;
    for (int i = 0; i < offset; i++) writer.value(filler);
    for (int i = 0; i < 3; i++) sample.serialize(writer);
    std::vector<uint8_t> data = writer.take();

    FrameSerializer reader = FrameSerializer::reader(data);
    for (int i = 0; i < offset; i++) reader.value(filler);
    for (int i = 0; i < 3; i++) {
      Sample read;
      read.serialize(reader);
      CHECK((read.flag && read.small == 200 && read.medium == -5 && read.large == -123456 && read.huge == sample.huge &&
             read.place == sample.place));
    }
    CHECK_FALSE(reader.failed());
    // Filling up the last byte leaves at most seven bits.
    CHECK_FALSE(reader.hasLeft(9));
    // The copy starts with values other than zero, so a zero afterwards must come from the failed
    // reader.
    Sample nothing = sample;
    nothing.serialize(reader);
    CHECK(reader.failed());
    CHECK(nothing.huge == 0);
  }
}
