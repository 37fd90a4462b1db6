/*
 * Puts an entity's collider on another layer, and does nothing if it has none.
 */
#include "simulation/field/MoveToLayer.h"

#include "simulation/model/Frame.h"

void moveToLayer(Frame& f, EntityRef entity, Layers::Layer layer) {
  const Collider2D* old = f.get<Collider2D>(entity);
  if (!old) return;
  // The copy has to be made before remove() takes away the component that `old` points to.
  Collider2D moved = *old;
  moved.layer = layer;
  f.remove<Collider2D>(entity);
  f.add<Collider2D>(entity, moved);
}
