/*
 * Keeps assets in a vector sorted by number, with two indexes of plain pointers beside it: a map
 * by path and a cache by number. add() updates all three together, and a number that misses the
 * cache is looked up by binary search.
 */
#include "lockstep/state/Assets.h"

#include "lockstep/state/AssetForms.h"
#include "lockstep/streams/FrameSerializer.h"

Asset::~Asset() = default;

// FNV-1a, kept positive and clear of the small numbers that are given out by hand.
AssetRef Assets::refOf(std::string_view path) {
  uint64_t hash = 14695981039346656037u;
  for (char c : path) hash = (hash ^ uint8_t(c)) * 1099511628211u;
  // The shift clears the sign bit, and setting bit 32 keeps the number at 4294967296 or above.
  return {int64_t(hash >> 1 | uint64_t(1) << 32)};
}

Asset& Assets::add(std::shared_ptr<Asset> asset) {
  if (!asset->Id) asset->Id = refOf(asset->path);
  int64_t id = asset->Id.Id;
  auto at = m_ById.begin() + (place(id) - m_ById.begin());
  if (at == m_ById.end() || at->first != id) at = m_ById.insert(at, {id, nullptr});
  // This has to come before the new path is entered: if both assets have the same path, the
  // reverse order would erase the new entry.
  if (at->second) m_ByPath.erase(at->second->path);
  if (!asset->path.empty()) m_ByPath[asset->path] = asset.get();
  at->second = std::move(asset);
  // A replaced asset had the same number and thus the same slot, so the cache keeps no pointer to
  // it.
  m_Latest[ending(id)] = at->second.get();
  return *at->second;
}

Assets::ById::const_iterator Assets::place(int64_t id) const {
  return std::partition_point(m_ById.begin(), m_ById.end(), [id](const auto& entry) { return entry.first < id; });
}

const Asset* Assets::search(AssetRef id) const {
  if (!id) return nullptr;
  auto at = place(id.Id);
  return at != m_ById.end() && at->first == id.Id ? at->second.get() : nullptr;
}

const Asset* Assets::asset(std::string_view path) const {
  auto found = m_ByPath.find(path);
  return found == m_ByPath.end() ? nullptr : found->second;
}

void Assets::Serialize(FrameSerializer& s) {
  auto count = int32_t(m_ById.size());
  s.value(count);
  auto present = m_ById.begin();
  for (int32_t i = 0; i < count && !s.failed(); i++) {
    std::shared_ptr<Asset> asset = s.reading() ? nullptr : (present++)->second;
    serialize(asset, s);
    if (s.reading() && !s.failed()) add(std::move(asset));
  }
}
