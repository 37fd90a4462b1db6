#pragma once
// Lies over the menu while a lesson leads the player. The button to press is lifted above a shade, and the guide says
// why.

#include "framework/gui/WindowKit.h"
#include "game/gui/widgets/BootcampInputHelperGui.h"
#include "game/gui/widgets/HighligterGui.h"
#include "game/gui/widgets/PanelMessageGui.h"

namespace QV::Gui {

enum class Leading {
  Frame,    // only the elements can be pressed; a frame shines around them
  Hand,     // the same, but a hand shows what to do
  Suggest,  // the player may just as well press something else
  Watch,    // the elements still move: nothing can be pressed yet
  Tell      // a tap anywhere goes on
};

class HighlightElementsOverlay : public GUIOverlay {
 public:
  using Elements = std::vector<Object*>;
  using GUIOverlay::Show;
  // Has no effect if this is already shown. What is `lit` is as bright as the elements, but not framed.
  void Show(const Elements& elements, const std::string& text, Leading how, const Elements& lit = {});
  void hold() { rest(true); }        // between two steps: nothing can be pressed
  void stepAside() { rest(false); }  // everything can be pressed, as if the overlay weren't there
  bool isHolding() const { return m_Elements.empty() && m_Stop->isSwitchedOn(); }
  const std::vector<Ref<Object>>& elements() const { return m_Elements; }  // the elements that are shown now
  Event<> tapped;                                                          // with Leading::Tell only: a tap anywhere

  void Initialize() override;
  void onDisabled() override;
  void onResized() override;
  bool isIncludedInBackButtonSystem() const override { return m_Stop->isSwitchedOn(); }
  void OnBack() override { tap(); }
  void tap();
  FIELDS(m_Shade, m_Stop, m_Highlighters, m_HandGui, m_PanelMessageGui, m_Anywhere, m_TapToClosePart)

 private:
  void rest(bool stopsFingers);
  void lift(Object& element);
  void InstaForceReturnElements();
  void frame(Leading how);
  void say(const std::string& text);
  void followIn(float seconds);
  void hush();
  Vector2 placeForPanel() const;
  std::optional<Vector2> placeBeside(const std::vector<Ref<Object>>& obstacles,
                                     bool keepsToEdge = false) const;  // none: there is no room
  void shade(float alpha);

  Ref<Group> m_Shade;
  Ref<Object> m_Stop;  // keeps fingers from what lies below
  Ref<Tiles> m_Highlighters;
  Ref<BootcampInputHelperGui> m_HandGui;
  Ref<PanelMessageGui> m_PanelMessageGui;
  Ref<Button> m_Anywhere;  // disabled until what the guide says has been seen
  Ref<Object> m_TapToClosePart;
  std::vector<Ref<Object>> m_Elements;
  std::vector<Ref<Canvas>> m_Lifted;  // a canvas of its own brings an element above the shade
  // Lists that can't scroll now, so that the elements in them stay where they are.
  std::vector<Ref<ScrollView>> m_Stopped;
  std::string m_Text;  // what the guide says now
  Leading m_How = Leading::Suggest;
  Tween m_Fade, m_Seen;
};

}  // namespace QV::Gui
