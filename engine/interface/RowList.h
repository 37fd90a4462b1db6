#pragma once
// Thousands of rows in a scroll view: only those that are seen exist. The scroll view's content has this component. The
// first object below the content is the example of all rows, unless `row` names another one or a template.
//
//   m_Friends->show<FriendRow>(friends);      each row's FriendRow gets its friend: void show(const Friend& friend)
//
// Rows may differ in kind and length, such as the lines of a chat and the days between them:
//
//   m_Chat->show(count, fill, [this](int i) { return RowList::Kind{isDay(i) ? m_Day : m_Line, lengthOf(i)}; });
//
// Rows stand in the middle of a content that is wider than they are. Rows that are no longer seen are switched off, and
// give back in onDisabled() what they hold.

#include "engine/core/Container.h"
#include "engine/interface/Graphic.h"

namespace engine {

class ScrollView;

class RowList : public Component {
 public:
  static constexpr bool NEEDS_RECT = true;
  struct Kind {
    Ref<Object> row;
    float length;
  };
  using Fill = std::function<void(int index, Object& row)>;
  using KindOf = std::function<Kind(int index)>;
  NEEDS(m_Container)  // a container that injects this list also injects the rows that the list makes

  void show(int count, Fill fill, const KindOf& kindOf = nullptr);
  template <class Row, class Items> void show(Items items) {
    int count = int(items.size());
    show(count, [items = std::move(items)](int i, Object& row) { row.get<Row>()->show(items[size_t(i)]); });
  }
  void refresh();                  // fills all visible rows again
  Object* rowAt(int index) const;  // none, if it isn't seen
  Area placeOf(int index) const;   // 0,0 is the middle of the content's upper edge (if m_IsSideways: left edge)
  void scrollTo(int index);
  void rollTo(int index, float delay = 0);  // scrolls there smoothly
  float before() const { return m_Before; }
  float after() const { return m_After; }
  void setEnds(float before, float after);
  int count() const { return m_Count; }

  void onFilled() override;
  void onLateFrame() override { follow(); }
  FIELDS(m_Row, m_Spacing, m_Columns, m_IsSideways, m_Before, m_After)

 private:
  struct Span {
    float from, to;
  };
  struct Seen {
    Ref<Object> row, example;
  };
  Span spanOf(int index) const;  // where this row begins and ends along the list
  Span seenSpan() const;
  int firstEndingAfter(float at) const;
  // The position of the scroll view at which this row is in the middle, if it can be.
  Vector2 positionOf(int index, const ScrollView& view) const;
  void resize();
  void follow();
  void place(Object& row, int index) const;
  void release(const Seen& seen);
  Object& take(Object& example);

  OptionalRef<Object> m_Row;
  float m_Spacing = 12;
  int m_Columns = 1;                // rows side by side, if all are of one kind
  bool m_IsSideways = false;        // the list runs to the right, in m_Columns lines
  float m_Before = 0, m_After = 0;  // free space at both ends

  int m_Count = 0;
  Ref<Container> m_Container;
  Fill m_Fill;
  std::vector<Kind> m_Kinds;  // empty: all rows are like the example
  std::vector<float> m_Starts;
  std::map<int, Seen> m_Seen;
  std::map<uint64_t, std::vector<Ref<Object>>> m_Idle;  // rows that aren't seen, by the id of their example
};

}  // namespace engine
