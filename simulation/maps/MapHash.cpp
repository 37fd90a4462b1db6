/*
 * Folds a map, its colliders, its height areas and a ground mesh into one 64-bit number. The
 * overloads of add break their argument down to whole numbers and mix each into the running value,
 * so the order of calls changes the result. Records unfold through withFields.
 */
#include "simulation/maps/MapHash.h"

#include "lockstep/state/Record.h"

namespace {
struct Hash {
  uint64_t value = 14695981039346656037u;

  void add(int64_t number) {
    value = (value ^ uint64_t(number)) * 1099511628211u;
    value ^= value >> 29;
  }
  void add(Fixed number) { add(number.raw); }
  void add(Vec2 v) {
    add(v.x);
    add(v.y);
  }
  void add(AssetRef asset) { add(asset.Id); }
  void add(const std::string& text) {
    // The length goes first so that neighbouring texts can't run together: "ab", "c" and "a", "bc"
    // give different numbers.
    add(int64_t(text.size()));
    for (char c : text) add(int64_t(c));
  }
  template <class T>
  requires std::is_integral_v<T> || std::is_enum_v<T>
  void add(T number) { add(int64_t(number)); }
  template <class T, size_t N> void add(const std::array<T, N>& elements) {
    for (const T& element : elements) add(element);
  }
  template <class T> void add(const std::vector<T>& elements) {
    add(int64_t(elements.size()));
    for (const T& element : elements) add(element);
  }
  template <Record T> void add(const T& record) {
    record.withFields([&](const auto&... fields) { (add(fields), ...); });
  }
};
}  // namespace

uint64_t hashOf(const GameMapData& map, const NavMesh& ground) {
  Hash hash;
  hash.add(map);
  hash.add(map.colliders());
  hash.add(map.heightAreas());
  for (int polygon = 0; polygon < ground.size(); polygon++) {
    hash.add(ground.region(polygon));
    for (Vec2 corner : ground.corners(polygon)) hash.add(corner);
  }
  return hash.value;
}
