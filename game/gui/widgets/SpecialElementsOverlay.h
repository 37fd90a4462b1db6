#pragma once
// Small things that come and go over the menu's windows: hints that point at something, and icons that fly to where
// they are counted. What a window asked for ends with it.
//
//   void Construct(GUIReference<SpecialElementsOverlay> elements) { m_Elements = elements; }
//   m_Elements->ShowFlyingIcon(*this, m_Chest->position(), m_Purse->position(), 120, FlyingIcon::Xp);

#include "framework/gui/GuiPool.h"
#include "framework/gui/Window.h"

namespace QV::Gui {

ENUM(FlyingIcon, uint8_t, Xp, Token, PlayerXp, Trophies)

struct TooltipSettings {
  bool isImportant = false;  // light, with an arrow, and stays until it is pressed
  bool isBelow = false;      // of what it points at
  Vector2 offset;
  std::string title;
};

struct SpecialGuiElement : Component, IPooledObject {
  bool isComplete = false;   // it can go back to the pool
  bool endsAtTouch = false;  // wherever it is
};

class SpecialElementsOverlay : public GUIOverlay {
 public:
  void Construct(GuiPool& pool) { m_Pool = pool; }
  // Positions are those of objects.
  void ShowFlyingIcon(GUIWindow& invoker, Vector3 start, Vector3 end, int amount, FlyingIcon type);
  void ShowTooltip(GUIWindow& invoker, Vector3 position, const std::string& text, const TooltipSettings& settings = {},
                   const std::string& tipId = "");  // not twice under the same id
  void TryHideTooltip(std::string_view tipId);

  bool isIncludedInBackButtonSystem() const override { return false; }
  void onFrame() override;
  void onDisabled() override;

 private:
  struct Element {
    Ref<GUIWindow> invoker;
    Ref<SpecialGuiElement> shown;
    std::string id;
  };
  template <class T> T& add(GUIWindow& invoker, const std::string& id = "");

  Ref<GuiPool> m_Pool;
  std::vector<Element> m_Elements;
};

}  // namespace QV::Gui
