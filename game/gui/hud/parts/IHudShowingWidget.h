#pragma once

namespace QV::Gui {

// Widgets around the HUD, which its opening holds back until the match has been introduced.
struct IHudShowingWidget {
  virtual ~IHudShowingWidget() = default;
  virtual void InstantHide() = 0;
  virtual void FadeShow() = 0;
};

}  // namespace QV::Gui
