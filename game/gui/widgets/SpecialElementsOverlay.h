#pragma once
// Small things that come and go over the menu's windows: hints that point at something, and icons that fly to where
// they are counted. What a window asked for ends with it.
//
//   void Construct(GUIReference<SpecialElementsOverlay> elements) { m_Elements = elements; }
//   m_Elements->ShowFlyingIcon(*this, m_Chest->position(), m_Purse->position(), 120, FlyingIcon::Xp);

#include "framework/gui/Window.h"

namespace QV::Gui {

ENUM(FlyingIcon, uint8_t, Xp, Token, PlayerXp, Trophies)

struct TooltipSettings {
  bool isImportant = false;  // yellow, with an arrow, and stays until it is pressed
  bool isBelow = false;      // of what it points at
  Vector2 offset;
};

class SpecialElementsOverlay : public GUIOverlay {
 public:
  // Positions are those of objects.
  void ShowFlyingIcon(GUIWindow& invoker, Vector3 start, Vector3 end, int amount, FlyingIcon type);
  void ShowTooltip(GUIWindow& invoker, Vector3 position, const std::string& text, const TooltipSettings& settings = {},
                   const std::string& tipId = "");  // not twice under the same id
  void TryHideTooltip(std::string_view tipId);

  bool isIncludedInBackButtonSystem() const override { return false; }
  void onFrame() override;
  void onDisabled() override;
  FIELDS(m_Icon, m_Tooltip)

 private:
  struct Element {
    Ref<GUIWindow> invoker;
    Ref<Object> object;
    std::string id;
    bool endsAtTouch = false;
  };
  Object& add(GUIWindow& invoker, Object& example, const std::string& id = "");

  Ref<Object> m_Icon, m_Tooltip;  // examples
  std::vector<Element> m_Elements;
};

}  // namespace QV::Gui
