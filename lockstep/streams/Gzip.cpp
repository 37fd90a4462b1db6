/*
 * Packs and unpacks gzip data in memory with zlib. Packing reserves the largest possible result
 * and finishes in one call, while unpacking can't know its size and lets the buffer grow up to the
 * limit.
 */
#include "lockstep/streams/Gzip.h"

#include <zlib.h>

static constexpr int GZIP_FORMAT = 15 + 16;  // the largest window, with gzip's own header

std::vector<uint8_t> gzip(std::span<const uint8_t> data) {
  z_stream stream{};
  if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GZIP_FORMAT, 8, Z_DEFAULT_STRATEGY) != Z_OK)
    throw std::bad_alloc();
  std::vector<uint8_t> packed(deflateBound(&stream, data.size()));
  stream.next_in = const_cast<uint8_t*>(data.data());
  stream.avail_in = uInt(data.size());
  stream.next_out = packed.data();
  stream.avail_out = uInt(packed.size());
  // One call is enough, because deflateBound() left room for the worst case.
  deflate(&stream, Z_FINISH);
  packed.resize(stream.total_out);
  deflateEnd(&stream);
  return packed;
}

std::optional<std::vector<uint8_t>> gunzip(std::span<const uint8_t> packed, size_t limit) {
  z_stream stream{};
  if (inflateInit2(&stream, GZIP_FORMAT) != Z_OK) throw std::bad_alloc();
  stream.next_in = const_cast<uint8_t*>(packed.data());
  stream.avail_in = uInt(packed.size());
  std::vector<uint8_t> data;
  int state = Z_OK;
  while (state == Z_OK && data.size() < limit) {
    size_t had = data.size();
    // The buffer grows to 4096, 8192, 16384 bytes and so on, but not beyond the limit.
    data.resize(std::min(limit, std::max<size_t>(had * 2, 4096)));
    stream.next_out = &data[had];
    stream.avail_out = uInt(data.size() - had);
    state = inflate(&stream, Z_NO_FLUSH);
  }
  data.resize(stream.total_out);
  inflateEnd(&stream);
  // Data cut short never reaches Z_STREAM_END, and bytes after the end of the stream are refused
  // too.
  if (state != Z_STREAM_END || stream.avail_in != 0) return std::nullopt;
  return data;
}
