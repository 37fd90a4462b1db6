#pragma once
// The assets that a frame knows: those of the match, and those that its rules have made since. These belong to the
// frame: a rollback takes them back, and a snapshot brings them along. Such an asset never changes, so frames share it.

#include "lockstep/state/Assets.h"

class FrameAssets {
 public:
  explicit FrameAssets(const Assets& match);

  template <class T> const T* find(AssetRef id) const { return (id.Id < 0 ? *m_Made : m_Match).find<T>(id); }
  template <class T> const T* find(std::string_view path) const {
    const T* found = m_Match.find<T>(path);
    return found ? found : m_Made->find<T>(path);
  }

  // Adds an asset under a new number, below 0. Snapshots contain the asset, so its class needs an AssetForm.
  AssetRef add(std::unique_ptr<Asset> asset);
  const Assets& made() const { return *m_Made; }

  void copyFrom(const FrameAssets& other);
  void Serialize(FrameSerializer& s);  // only the assets that rules have made

 private:
  const Assets& m_Match;
  std::shared_ptr<const Assets> m_Made;  // never changed, only replaced, as frames share it
  int64_t m_Next = -1;
};
