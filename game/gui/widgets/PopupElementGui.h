#pragma once
#include "framework/gui/WindowKit.h"

namespace QV::Gui {

// A note that slides in from the side, shines up, stays for a moment and disappears by itself, or with the screen that
// it belongs to. A feature brings a class and a template of its own, opened by its event (SocialPopup.cpp).
class PopupElementGui : public GUIOverlay {
 public:
  void ShowPopup(float seconds = 2.2f);  // begins anew if the note is already shown
  void onFrame() override;
  void onDisabled() override;
  bool isIncludedInBackButtonSystem() const override { return false; }
  FIELDS(m_Plate, m_Highlight)

 protected:
  virtual bool isOfScreen() const { return true; }    // false: the note stays when the screen changes
  virtual bool isFromRight() const { return false; }  // the side from which the note slides in, and where it goes
  virtual void end() { HideOverlay(); }               // called when the note was seen long enough

 private:
  float wayOut() const;

  Ref<Rect> m_Plate;  // its position in the template is where the note stops after sliding in
  Ref<Image> m_Highlight;
  Ref<GUIScreen> m_Screen;
  std::optional<Vector2> m_Rest;
  Sequence m_Showing;
};

}  // namespace QV::Gui
