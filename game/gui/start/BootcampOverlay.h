#pragma once
// What lies over the HUD of a tutorial battle: the guide's words, frames around controls, and hands that show what to
// do. It decides nothing, and goes on moving while the match stands still.

#include "framework/gui/WindowKit.h"
#include "game/gui/widgets/BootcampInputHelperGui.h"
#include "game/gui/widgets/HighligterGui.h"
#include "game/gui/widgets/PanelMessageGui.h"
#include "game/gui/widgets/SpecialElementsOverlay.h"

namespace QV::FTUE {
using namespace Gui;

// A hand that draws a figure of eight over the stick.
class MovingHandPartGui : public Component {
 public:
  static Vector2 GetInfinityPoint(float t);  // the figure is 2 wide and 1 high; t goes from 0 to 1
  void SetState(bool show);
  void onEnabled() override;
  void onDisabled() override;
  FIELDS(m_CanvasGroup, m_Hand)

 private:
  Ref<Group> m_CanvasGroup;
  Ref<Rect> m_Hand;
  bool m_IsShown = false;
  Tween m_FadeTween, m_MoveTween;
};

enum class BootcampVariant {
  Nothing,
  Introduction,  // a picture of how to hold the phone
  Main           // a panel in which the tutorial's guide tells what to do
};

class BootcampOverlay : public GUIOverlay {
 public:
  NEEDS(m_SpecialElementsOverlay)
  void Initialize() override;
  void ConnectEvents() override;
  void onDisabled() override;

  void AnimateShow(BootcampVariant variant);

  // ---- The guide
  void AnimateShow(const std::string& text, int checkMarks, bool showTapToContinue = false);
  void AnimateCompleteSequence(const std::string& text, int checkMarks,
                               bool showTapToContinue = false);  // first ticks off what was said before
  void AnimateHide();
  void CompleteCheckmarks(int completed);
  void SetMainCompleted(bool hideAfter);
  bool haveHintShown() const;
  void SetMiddleText(const std::string& text);  // empty: none

  // ---- Frames and hands
  void HighlightUI(const std::vector<Object*>& targets, HighligterGui::Type type = HighligterGui::Type::Square);
  void HideUIHighlighters();
  void SetShade(bool isShown);  // dims all but what is framed
  void SetMovementHand(bool show, Vector3 position = {});
  void ShowSwipeReminder(bool show);
  void SetLeftHand(bool show) { m_HandLeft->setActive(show); }  // a second hand in the picture of how to hold the phone
  void SetMirrored(bool isMirrored) { m_Picture->setLocalScale({isMirrored ? -1.f : 1.f, 1, 1}); }
  static constexpr float RAID_INFO_LENGTH = 5;  // seconds
  void ShowRaidInfoTooltip(Vector3 position);   // says that the list at `position` shows who has the most coins
  void HideRaidInfoTooltip();
  BootcampInputHelperGui& handHelper() { return *m_InputHelper; }

  bool isIncludedInBackButtonSystem() const override { return false; }
  FIELDS(m_CoreCanvasGroup, m_IntroductionVariant, m_Picture, m_HandLeft, m_PanelMessageGui, m_MiddleText,
         m_Highlighters, m_Shade, m_MovingHandPart, m_InputHelper, m_SwipePoint)

 private:
  void ShowOverlayVariant(BootcampVariant variant);
  void slideAway(float after, std::function<void()> then = nullptr);
  void lift();
  void settle();

  Ref<Group> m_CoreCanvasGroup, m_IntroductionVariant;
  Ref<Object> m_Picture, m_HandLeft;  // how the phone is held
  Ref<PanelMessageGui> m_PanelMessageGui;
  Ref<Label> m_MiddleText;
  Ref<Tiles> m_Highlighters;
  Ref<Group> m_Shade;
  Ref<MovingHandPartGui> m_MovingHandPart;
  Ref<BootcampInputHelperGui> m_InputHelper;
  Ref<Object> m_SwipePoint;
  std::vector<Ref<Object>> m_Framed;
  std::vector<Ref<Canvas>> m_Lifted;  // canvases that bring framed controls above the shade
  bool m_IsShaded = false;
  BootcampVariant m_CurrentVariant = BootcampVariant::Nothing;
  GUIReference<SpecialElementsOverlay> m_SpecialElementsOverlay;
  std::optional<Vector3> m_RaidInfo;  // where the raid's tooltip is shown; empty: there is no tooltip
  Tween m_DelayedAnimate, m_MiddleDelay, m_Fade, m_VariantFade, m_FrameFade, m_ShadeFade, m_RaidInfoEnd;
};

}  // namespace QV::FTUE
