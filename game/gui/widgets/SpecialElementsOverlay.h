#pragma once
// Small things that come and go over the menu's windows: hints that point at something, and icons that fly to where
// they are counted. What a window asked for ends with it.
//
//   NEEDS(m_Elements)  // a GUIReference<SpecialElementsOverlay>
//   m_Elements->ShowFlyingIcon(*this, m_Chest->position(), *m_Purse, 120, FlyingIcon::Xp);
//   m_Elements->ShowTooltip(*m_Purse, translated("ID_PurseTooltip"));

#include "framework/gui/GuiPool.h"
#include "framework/gui/WindowKit.h"

namespace QV::Gui {

ENUM(FlyingIcon, uint8_t, Xp, Token, PlayerXp, Trophies)

struct TooltipSettings {
  bool isImportant = false;  // light, with an arrow, and stays until it is pressed
  bool isAnswer = false;     // the player asked for it: it stays until the next touch, however long he reads
  bool isBelow = false;      // below its target in any case
  bool isAside = false;      // narrow, and doesn't cover what lies left of its target
  std::string title;
  std::string id;  // only one tooltip with this id is shown; empty: its text is the id
  std::function<void()> pressed;
};

struct SpecialGuiElement : Component, IPooledObject {
  virtual void wait(bool) {}  // true: a dialog lies over the window that asked for the element
  bool isComplete = false;    // it can go back to the pool
  bool endsAtTouch = false;   // a touch anywhere ends it
};

class SpecialElementsOverlay : public GUIOverlay {
 public:
  void Construct(GuiPool& pool) { m_Pool = pool; }
  void ShowFlyingIcon(GUIWindow& invoker, Vector3 start, const Object& goal, int amount, FlyingIcon type);
  // Shows the tooltip over or below the target, wherever there is more room.
  void ShowTooltip(const Object& target, const std::string& text, const TooltipSettings& settings = {});
  void ShowTooltip(GUIWindow& invoker, const Area& target, const std::string& text, const TooltipSettings& settings);
  void TryHideTooltip(std::string_view tipId);

  bool isIncludedInBackButtonSystem() const override { return false; }
  void onFrame() override;
  void onDisabled() override;

 private:
  struct Element {
    Ref<GUIWindow> invoker;
    Ref<SpecialGuiElement> shown;
    std::string id;
    double cameAt = Time::unscaledNow();
  };
  struct Closed {
    std::string id;
    double at = 0;
  };
  bool isCovered(const GUIWindow& window) const;
  template <class T> T& add(GUIWindow& invoker, const std::string& id = "");

  Ref<GuiPool> m_Pool;
  std::vector<Element> m_Elements;
  Closed m_Closed;  // the last element that a touch has closed
};

}  // namespace QV::Gui
