#pragma once
// What a match reads and never changes: maps, weapons, behaviour graphs, found by number or by path. These assets are
// in place before the match starts; those that rules make during the match are in FrameAssets.

#include <array>
#include <map>
#include <memory>
#include <string>
#include <typeinfo>
#include <vector>

#include "lockstep/state/Refs.h"

class FrameSerializer;

class Asset {
 public:
  virtual ~Asset();

  AssetRef Id;
  std::string path;
};

class Assets {
 public:
  using ById = std::vector<std::pair<int64_t, std::shared_ptr<Asset>>>;  // ascending

  // The number of an asset that has a path, but was given no number.
  static AssetRef refOf(std::string_view path);

  // Replaces an asset of the same number. A number of 0 is replaced by one made from the path.
  Asset& add(std::shared_ptr<Asset> asset);

  // None when there is no such asset, or when it is of another class.
  template <class T> const T* find(AssetRef id) const { return as<T>(asset(id)); }
  template <class T> const T* find(std::string_view path) const { return as<T>(asset(path)); }

  const ById& all() const { return m_ById; }

  // Writes or reads all assets with their content (AssetForms.h). Reading adds to the assets that are there already.
  void Serialize(FrameSerializer& s);

 private:
  // Rules ask for assets thousands of times a frame, nearly always by the exact class. That is checked first, as a
  // dynamic_cast is slower.
  template <class T> static const T* as(const Asset* asset) {
    return asset && typeid(*asset) == typeid(T) ? static_cast<const T*>(asset) : dynamic_cast<const T*>(asset);
  }

  ById::const_iterator place(int64_t id) const;  // the asset's entry, or where it would be inserted
  static size_t ending(int64_t id) { return uint64_t(id) % std::tuple_size_v<decltype(m_Latest)>; }
  const Asset* asset(AssetRef id) const {
    const Asset* latest = m_Latest[ending(id.Id)];
    return latest && latest->Id == id ? latest : search(id);
  }
  const Asset* search(AssetRef id) const;
  const Asset* asset(std::string_view path) const;

  ById m_ById;
  // A cache for asset(id): for each value of ending(id), the asset that was added last.
  std::array<const Asset*, 4096> m_Latest{};
  std::map<std::string, Asset*, std::less<>> m_ByPath;
};
