#pragma once
#include "engine/core/Event.h"
#include "engine/core/Input.h"
#include "engine/interface/Group.h"
#include "engine/interface/Label.h"
#include "engine/interface/Pointer.h"

namespace engine {

// One line of text that a player writes. The field takes the keys while it is selected: from a touch on it until
// something else is pressed, or until the enter key submits the text.
class TextField : public Usable, public PressTarget {
 public:
  Event<> changed, selected, deselected;
  Event<> submitted, canceled;  // by the enter key, by the back key

  const std::string& text() const { return m_Typed; }
  void setText(std::string_view text);
  int characterCount() const;
  void setMostCharacters(int count) { m_MostCharacters = count; }
  bool isSelected() const { return m_IsSelected; }
  void select();

  void onClick(const Finger& finger) override;
  void onFilled() override { show(); }
  void onCreated() override;
  void onFrame() override;
  void onDisabled() override { leave(); }
  FIELDS(m_Typed, m_MostCharacters, m_Written, m_Hint, m_Caret, changed, selected, deselected, submitted, canceled)

 private:
  void listen();
  void obey(Key key);
  void submit();
  void insert(std::u32string typed);
  void leave();
  void write(std::u32string text, int caret);
  void show();
  void keepCaretInView();

  std::string m_Typed;
  int m_MostCharacters = 0;  // 0: any number
  int m_At = 0;              // the caret stands before this character
  bool m_IsSelected = false;
  double m_ShownAt = 0;  // from this time on the caret blinks, visible at first
  Ref<Label> m_Written;
  OptionalRef<Object> m_Hint;  // seen while nothing is written
  OptionalRef<Rect> m_Caret;
};

}  // namespace engine
