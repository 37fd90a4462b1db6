#include "lockstep/state/Assets.h"

// FNV-1a, kept positive and clear of the small numbers that are given out by hand.
AssetRef Assets::refOf(std::string_view path) {
  uint64_t hash = 14695981039346656037u;
  for (char c : path) hash = (hash ^ uint8_t(c)) * 1099511628211u;
  return {int64_t(hash >> 1 | uint64_t(1) << 32)};
}

Asset& Assets::add(std::unique_ptr<Asset> asset) {
  if (!asset->Id) asset->Id = refOf(asset->Path);
  auto& place = m_ById[asset->Id.Id];
  if (place) m_ByPath.erase(place->Path);
  place = std::move(asset);
  if (!place->Path.empty()) m_ByPath[place->Path] = place.get();
  return *place;
}

const Asset* Assets::asset(AssetRef id) const {
  auto found = m_ById.find(id.Id);
  return found == m_ById.end() ? nullptr : found->second.get();
}

const Asset* Assets::asset(std::string_view path) const {
  auto found = m_ByPath.find(path);
  return found == m_ByPath.end() ? nullptr : found->second;
}
