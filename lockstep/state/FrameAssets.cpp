/*
 * Gives assets made during a match the numbers -1, -2 and so on, and replaces the shared
 * collection with an extended copy for each.
 */
#include "lockstep/state/FrameAssets.h"

#include "lockstep/streams/FrameSerializer.h"

FrameAssets::FrameAssets(const Assets& match) : m_Match(match), m_Made(std::make_shared<Assets>()) {}

AssetRef FrameAssets::add(std::unique_ptr<Asset> asset) {
  AssetRef id = asset->Id = {m_Next--};
  auto more = std::make_shared<Assets>(*m_Made);
  more->add(std::move(asset));
  m_Made = std::move(more);
  return id;
}

void FrameAssets::copyFrom(const FrameAssets& other) {
  m_Made = other.m_Made;
  m_Next = other.m_Next;
}

void FrameAssets::Serialize(FrameSerializer& s) {
  s.value(m_Next);
  auto made = std::make_shared<Assets>();
  // Reading starts from an empty collection, as Assets::Serialize() only adds to what is there.
  if (!s.reading()) *made = *m_Made;
  made->Serialize(s);
  m_Made = std::move(made);
}
