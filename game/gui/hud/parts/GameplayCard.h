#pragma once
#include "engine/core/Event.h"
#include "engine/core/Tween.h"
#include "engine/interface/Group.h"
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"

namespace QV::Gui {

// A picture with a few words that slam in over the middle of a match, and are gone again after 3.7 seconds.
class GameplayCard : public engine::Component {
 public:
  static constexpr float LENGTH = 3.7f;  // seconds
  void Show(std::string_view sprite, const std::string& text, float scale = 1);
  // Changes the words of the card that is shown.
  void setText(const std::string& text) { m_LocalizedText->setText(text); }
  void CleanUp();
  bool isShown() const { return m_Sequence.isActive(); }
  engine::Event<> OnAnimationComplete;
  void onDisabled() override { CleanUp(); }
  FIELDS(m_Texture, m_Glow, m_TextGlow, m_TextGroup, m_LocalizedText)

 private:
  engine::Ref<engine::Image> m_Texture, m_Glow, m_TextGlow;
  engine::Ref<engine::Group> m_TextGroup;
  engine::Ref<engine::Label> m_LocalizedText;
  engine::Sequence m_Sequence;
};

}  // namespace QV::Gui
