/*
 * Ties entities, heap, assets and listeners together into one frame. Destroying an entity sends
 * each component through remove(), so that listeners run while it can still be read. A checksum is
 * made by the same serializing code that writes snapshots.
 */
#include "lockstep/state/FrameBase.h"

#include <stdexcept>

// The listener lists get their size here, so component types have to be registered before a frame
// is made.
FrameBase::FrameBase(const Assets& assets)
    : onAdded(size_t(Components::count())), onRemoved(size_t(Components::count())), assets(assets) {}

void FrameBase::destroy(EntityRef entity) {
  if (!exists(entity)) return;
  entities.eachType(entity.index, [&](int type) { remove(type, entity); });
  // A listener may have destroyed it already.
  if (exists(entity)) entities.destroy(entity.index);
}

void FrameBase::added(int type, EntityRef entity, void* component) {
  if (onAdded[size_t(type)]) onAdded[size_t(type)](*this, entity, component);
}

// Listeners see the component as it was; only then the type's own onRemoved frees what it held.
void FrameBase::remove(int type, EntityRef entity) {
  void* component = entities.find(type, entity);
  if (!component) return;
  if (onRemoved[size_t(type)]) onRemoved[size_t(type)](*this, entity, component);
  if (Components::type(type).onRemoved) Components::type(type).onRemoved(*this, entity, component);
  // A callback may have removed the component, or even added a new one. Memory isn't reused before
  // commit(), so a new one has another address and is kept.
  if (entities.find(type, entity) == component) entities.remove(type, entity.index);
}

void* FrameBase::single(int type) const {
  for (int word = 0; word < entities.words(); word++)
    if (uint64_t owners = entities.with(type, word)) return entities.find(type, word * 64 + std::countr_zero(owners));
  return nullptr;
}

void FrameBase::throwMissing(int type, EntityRef entity) {
  throw std::logic_error("entity " + std::to_string(entity.index) + " has no " +
                         std::string(Components::type(type).name));
}

void FrameBase::Copy(const FrameBase& other) {
  Number = other.Number;
  IsVerified = other.IsVerified;
  // The heap goes first, as the entities' places are offsets into it.
  heap.copyFrom(other.heap);
  entities.copyFrom(other.entities);
  assets.copyFrom(other.assets);
}

void FrameBase::Serialize(FrameSerializer& s) {
  s.heap = &heap;
  // Reading allocates every component anew, so nothing of the old layout may remain.
  if (s.reading()) heap.clear();
  entities.serialize(s);
  serializeGame(s);
}

uint64_t FrameBase::CalculateChecksum(std::vector<RecordSum>* records) {
  FrameSerializer s = FrameSerializer::checksum(uint64_t(int64_t(Number)));
  s.records = records;
  s.heap = &heap;
  serializeGame(s);
  s.startRecord("the list of entities");
  entities.serialize(s);
  // The sum is noted before each record, so this closing one captures it after the last entity.
  s.startRecord("the frame's end");
  return s.sum();
}
