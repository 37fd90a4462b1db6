#pragma once
// The sheet that an interface is drawn on. A canvas that lies in no other one fills the window. At least 1080 x 1920
// units of it are always seen; if the window has another shape, the canvas becomes wider or higher. World positions in
// it are pixels from the lower left corner of the window.
//
// A canvas below another one can be disabled, so that nothing below it is seen or touched while its objects stay
// active. If it has an order of its own, it is drawn over canvases of a lower order; else it is drawn at its place in
// the tree.

#include "engine/interface/Graphic.h"
#include "engine/pictures/Painting.h"

namespace engine {

class Group;
class Mask;

class Canvas : public Component {
 public:
  static constexpr bool NEEDS_RECT = true;
  int order() const { return m_Order; }
  void setOrder(int order) {
    m_Order = order;
    Graphic::s_Changes++;
  }

  float unit() const { return object().scale().x; }  // the size of one unit in pixels

  // The topmost graphic that stops fingers at this place of the window, or none.
  static Graphic* at(Vector2 pixel);

  // Brings everything up to date; true if something has changed. Drawing calls it by itself.
  bool refresh();
  int callCount() const { return m_Painting.callCount(); }
  void show(const Projection& projection);           // draws the canvas; `projection` takes points in canvas units
  static const std::vector<Ref<Canvas>>& inWorld();  // the canvases that cameras show

  void onCreated() override;
  void onEnabled() override;
  void onDisabled() override { Graphic::s_Changes++; }
  FIELDS(m_Order, m_LeastSize, m_IsInWorld)

 private:
  // What a veil or group does to its own object and to all objects below it. A mask only affects those below it.
  struct Shade {
    int above;  // index in m_Shades of the next one up the tree; -1: none
    const Veil* veil = nullptr;
    const Group* group = nullptr;
    const Mask* mask = nullptr;
    float alpha = 1;
    bool isDull = false;
    Opening clip;
  };
  struct Entry {
    Graphic* graphic;
    uint64_t id;  // of the graphic: a later one may lie at the same address
    int shade, order;
  };
  bool isOutermost() const;
  void fillWindow();
  bool collect();
  void collect(const Object& object, int shade, int order);
  void followShades(const Matrix& sheet);
  Graphic* touchedAt(Vector2 pixel);
  bool stopsTouches(int shade) const;

  int m_Order = 0;
  Vector2 m_LeastSize{1080, 1920};
  bool m_IsInWorld = false;  // a camera shows it as a thing of the world
  std::vector<Shade> m_Shades;
  std::vector<Entry> m_Entries;  // from back to front
  uint32_t m_TreeChanges = 0, m_Changes = 0;
  Painting m_Painting;
};

}  // namespace engine
