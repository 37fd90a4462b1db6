#pragma once
#include "engine/core/Container.h"
#include "engine/core/Event.h"
#include "engine/core/Tween.h"
#include "engine/interface/Graphic.h"
#include "engine/interface/Pointer.h"

namespace engine {

// A window on a larger content, which follows the finger, glides on, and springs back at its ends. With a Mask beside
// it nothing is seen outside.
class ScrollView : public Graphic, public DragTarget, public PressTarget {
 public:
  Event<> changed;  // the content has moved

  Rect& content() const { return *m_Content; }
  Vector2 position()
      const;  // 0..1 of the way; 0 is the lower or left end, and all is 1 where there is nothing to scroll
  void setPosition(Vector2 position);
  void stop();
  void scrollTo(const Rect& target, float seconds = 0.3f);  // so that it is seen, in the middle if possible
  bool isVertical() const { return m_IsVertical; }
  void setVertical(bool isVertical) { m_IsVertical = isVertical; }

  void onFrame() override;
  bool isStoppedByPress() override;
  bool wantsDrag(const Finger& finger) const override;
  bool onWheel(Vector2 way) override;
  void onBeginDrag(const Finger& finger) override;
  void onDrag(const Finger& finger) override;
  void onEndDrag(const Finger& finger) override;
  FIELDS(m_Content, m_IsVertical, m_IsHorizontal, changed)

 protected:
  void draw(Drawing&, const Plane&) override {}

 private:
  Area reach() const;  // how far the content may move from where it is
  void move(Vector2 way);

  Ref<Rect> m_Content;
  bool m_IsVertical = true, m_IsHorizontal = false, m_IsHeld = false;
  Vector2 m_Speed;  // units in a second
  Vector2 m_Told;   // the position that was last reported
  Tween m_Tween;
};

// Thousands of rows in a scroll view: only those that are seen exist. Stands on the scroll view's content; the object
// below it is the example of all rows, unless `row` names another one or a template.
//
//   list->show(int(friends.size()), [&](int index, Object& row) { row.get<FriendRow>()->show(friends[index]); });
class RowList : public Component {
 public:
  static constexpr bool NEEDS_RECT = true;
  using Fill = std::function<void(int index, Object& row)>;
  void Construct(Container& container) { m_Container = container; }  // which then injects the rows, too
  void show(int count, Fill fill);
  // A row for each of them, whose component Row has a show(item).
  template <class Row, class Items> void show(Items items) {
    int count = int(items.size());
    show(count, [items = std::move(items)](int i, Object& row) { row.get<Row>()->show(items[size_t(i)]); });
  }
  void refresh();                  // fills all that are seen again
  Object* rowAt(int index) const;  // none, if it isn't seen
  Area placeOf(int index) const;   // in the content, whose upper left corner is 0,0
  void scrollTo(int index);
  int count() const { return m_Count; }

  void onFilled() override;
  void onLateFrame() override { follow(); }
  FIELDS(m_Row, m_Spacing, m_Columns)

 private:
  void follow();
  OptionalRef<Object> m_Row;
  float m_Spacing = 12;
  int m_Columns = 1;
  int m_Count = 0;
  Ref<Container> m_Container;
  Fill m_Fill;
  std::map<int, Ref<Object>> m_Seen;
  std::vector<Ref<Object>> m_Idle;
};

}  // namespace engine
