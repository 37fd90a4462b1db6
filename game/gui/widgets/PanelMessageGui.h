#pragma once
// A panel in which the tutorial's guide tells the player what to do, with a check mark for each part of the task. It
// slides in and out from above.

#include "framework/basics/TweenManager.h"
#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"

namespace QV::Gui {

class PanelMsgCheckmarkGui : public Component {
 public:
  void Set(bool complete, bool isSuperWide);  // without animation
  void AnimateComplete();
  bool state() const { return m_State; }  // whether this part of the task is done
  void onDisabled() override { m_Tweens.KillTweens(false); }
  FIELDS(m_Bg, m_Mark)

 private:
  Ref<Image> m_Bg, m_Mark;
  bool m_State = false, m_IsSuperWide = false;
  TweenManager m_Tweens;
};

class PanelMessageGui : public Component {
 public:
  NEEDS(m_SoundsManager)
  void Initialize(const std::string& text, int checkMarks, bool showTapToContinue);
  void InitializeCheckMark(int completed);  // marks the first `completed` parts as done; the others stay as they are

  void SetPosition(Vector2 position) { object().rect()->setAnchoredPosition(position); }
  void AnimateMove(Vector2 position, float animationTime, Ease ease, std::function<void()> onComplete = nullptr);
  void ForgetNext() { m_Move.onComplete(nullptr); }  // a move under way goes on, but nothing follows it
  bool IsOnPos(Vector2 position) const { return (object().rect()->anchoredPosition() - position).length() < 1; }
  void onDisabled() override { m_Move.complete(); }
  FIELDS(m_Text, m_TapToContinueText, m_Characters, m_Checkmarks, m_CheckmarkSound)

 private:
  Ref<Label> m_Text;
  Ref<Object> m_TapToContinueText;
  std::vector<Ref<Object>> m_Characters;  // the guide's poses, in turn
  Ref<Tiles> m_Checkmarks;
  OptionalRef<SoundEntryBase> m_CheckmarkSound;
  OptionalRef<SoundsManager> m_SoundsManager;
  size_t m_Pose = 0;
  int m_CheckMarkCount = 0;
  Tween m_Move;
};

}  // namespace QV::Gui
