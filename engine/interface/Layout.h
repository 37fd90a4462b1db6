#pragma once
// Places children by their sizes. Rows and columns also share out the space that is left among children that may grow.
// A layout that hugs takes the size of what it holds, so that layouts nest. All layouts are brought up to date before
// each frame is drawn, or at once by rebuild().

#include "engine/core/Rect.h"
#include "tools/names/Enum.h"

namespace engine {

ENUM(Place, uint8_t, Start, Middle, End, Stretch)  // Start: left or top

class Layout : public Component {
 public:
  static constexpr bool NEEDS_RECT = true;
  struct Margin {
    float left = 0, bottom = 0, right = 0, top = 0;
    FIELDS(left, bottom, right, top)
  };
  void rebuild();  // also rebuilds all layouts below it
  static void rebuildAll();

  void onCreated() override;
  void onEnabled() override;
  FIELDS(m_Margin)

 protected:
  virtual void arrange() = 0;

  std::vector<Rect*> items() const;  // the active children that take part
  // Places a child. `upperLeft` is the child's upper left corner, as seen from the upper left corner of the area inside
  // the margins; y points down. If the child already has this place and size, nothing is done.
  void put(Rect& child, Vector2 upperLeft, Vector2 size) const;
  void resize(Vector2 size);
  Vector2 inner() const;  // the own size without the margins

  Margin m_Margin;

 private:
  static bool rebuild(std::vector<Layout*>& layouts);
};

// Settings for one child of a layout.
class LayoutItem : public Component {
 public:
  float grow() const { return m_Grow; }
  bool isIgnored() const { return m_IsIgnored; }
  FIELDS(m_Grow, m_IsIgnored)

 private:
  float m_Grow = 0;  // its share of the space that is left
  bool m_IsIgnored = false;
};

class Line : public Layout {
 public:
  FIELDS(m_Spacing, m_Along, m_Across, m_Hugs, m_IsReversed)

 protected:
  void arrangeAlong(int axis);  // 0: to the right, 1: down

 private:
  float m_Spacing = 0;
  Place m_Along = Place::Start, m_Across = Place::Middle;
  bool m_Hugs = false;  // its length follows from its children
  bool m_IsReversed = false;
};

class Row : public Line {
 public:
  FIELDS()

 protected:
  void arrange() override { arrangeAlong(0); }
};

class Column : public Line {
 public:
  FIELDS()

 protected:
  void arrange() override { arrangeAlong(1); }
};

// Cells of one size, row by row.
class Grid : public Layout {
 public:
  FIELDS(m_Columns, m_Cell, m_Spacing, m_Hugs)

 protected:
  void arrange() override;

 private:
  int m_Columns = 0;     // 0: as many as fit
  Vector2 m_Cell{0, 0};  // a width of 0: the columns fill the width; a height of 0: cells are square
  Vector2 m_Spacing;
  bool m_Hugs = false;  // its height follows from its rows
};

}  // namespace engine
