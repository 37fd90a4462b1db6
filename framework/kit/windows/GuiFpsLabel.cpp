/*
 * Shows counters as labels in the corners of the screen. Enabling the display creates one label
 * for each active counter, each frame refreshes the texts that are due, and disabling destroys the
 * labels. A counter's corner is read when its label is created, so a later change of it shows
 * after the display is enabled again.
 */
#include "framework/kit/windows/GuiFpsLabel.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Rect.h"
#include "engine/interface/Label.h"

namespace Corvane::Core {

COMPONENT(GuiFpsDisplay)

GuiFpsLabel::GuiFpsLabel(std::string name, engine::Object* parent, FPSAnchor anchor, engine::Vector2 labelPixelOffset,
                         float labelFontSize)
    : m_GuiText(engine::Object::create(std::move(name), parent).add<engine::Label>()),
      m_PixelOffset(labelPixelOffset),
      m_FontSize(labelFontSize),
      m_AnchorSetting(anchor) {
  place();
}

void GuiFpsLabel::UpdateText(const std::string& text) { m_GuiText->setText(text); }
void GuiFpsLabel::DestroyGameObject() { m_GuiText->object().destroy(); }

void GuiFpsLabel::place() {
  bool isRight = m_AnchorSetting == FPSAnchor::TopRight || m_AnchorSetting == FPSAnchor::BottomRight;
  bool isTop = m_AnchorSetting == FPSAnchor::TopLeft || m_AnchorSetting == FPSAnchor::TopRight;
  // Anchor and pivot share this corner, with 0 for left or bottom and 1 for right or top, so the
  // offset is measured from corner to corner.
  engine::Vector2 corner{isRight ? 1.0f : 0.0f, isTop ? 1.0f : 0.0f};
  engine::Rect& rect = *m_GuiText->object().rect();
  rect.setAnchors(corner, corner);
  rect.setPivot(corner);
  rect.setSize({10, 10});  // the text starts in the corner and may be longer than this
  // The factor turns the offset inwards: at the bottom right, the corner {1, 0} gives {-1, 1}, and
  // an offset of {20, 20} becomes {-20, 20}.
  rect.setAnchoredPosition(m_PixelOffset * (engine::Vector2{1, 1} - corner * 2));
  m_GuiText->setSize(m_FontSize);
  m_GuiText->setSmallest(m_FontSize);
  m_GuiText->setSide(isRight ? engine::TextSide::Right : engine::TextSide::Left);
  m_GuiText->setHeight(isTop ? engine::TextHeight::Top : engine::TextHeight::Bottom);
}

void GuiFpsDisplay::onEnabled() {
  for (BaseCounter* counter : m_Module->activeCounters()) {
    GuiFpsLabel label(counter->object().name(), &object(), counter->alignment, m_PixelOffset, m_FontSize);
    label.UpdateText(counter->getUpdatedText());
    // The copy refers to the same label on the screen, so the local one may go.
    m_Labels.emplace_back(counter, label);
  }
}

void GuiFpsDisplay::onFrame() {
  // Done in each frame, as siblings may have been added or moved since.
  if (m_AlwaysOnTop) object().setSiblingIndex(-1);
  for (auto& [counter, label] : m_Labels)
    if (counter && counter->shouldUpdate()) label.UpdateText(counter->getUpdatedText());
}

void GuiFpsDisplay::onDisabled() {
  // The list holds mere references, so clearing it alone would leave the labels on the screen.
  for (auto& [counter, label] : m_Labels) label.DestroyGameObject();
  m_Labels.clear();
}

}  // namespace Corvane::Core
