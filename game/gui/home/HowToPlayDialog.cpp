#include "game/gui/home/HowToPlayDialog.h"

#include "framework/presets/ColorPreset.h"

namespace QV::Gui {

// One step. It appears a little later than the one before it.
class HowToPlayPanelGui : public GUIElement {
 public:
  void show(const HowToPlayData::StepData& step) {
    m_Picture->setSprite(step.texture);
    m_Text->setText(translated(step.loc));
    m_Glow->setColor(step.color);
  }
  void ConnectEvents() override {
    auto& group = *get<Group>();
    group.setAlpha(0);
    m_Fade = fadeTo(group, 1, 0.3f).delay(0.25f * float(object().siblingIndex() + 1)).unscaled();
  }
  void DisconnectEvents() override { m_Fade.kill(); }
  FIELDS(m_Picture, m_Text, m_Glow)

 private:
  Ref<Image> m_Picture, m_Glow;
  Ref<Label> m_Text;
  Tween m_Fade;
};
COMPONENT(HowToPlayPanelGui)

void HowToPlayDialog::ShowDialog(Mode mode, std::function<void()> continueAction, Reading reading) {
  m_ShowForMode = std::move(mode);
  m_ContinueAction = std::move(continueAction);
  m_Reading = reading;
  GUIDialog::ShowDialog();
}

void HowToPlayDialog::onCreated() { m_ContinueAt = m_Continue->anchoredPosition(); }

void HowToPlayDialog::Initialize() {
  const std::string name = m_ShowForMode ? translated(m_ShowForMode->config.NameLoc) : "";
  m_Mode->setText(
      translated("ID_HowToPlayNlX", "<color=" + Graphic::ColorPreset::get().azureString() + ">" + name + "</color>"));
  const HowToPlayData data = m_ShowForMode ? HowToPlayData::of(*m_ShowForMode) : HowToPlayData();
  m_Panels->show<HowToPlayPanelGui>(data.steps);
}

void HowToPlayDialog::ConnectEvents() {
  constexpr float BELOW_SCREEN = 900;  // units; hides the button even on the tallest phones
  m_Continue->setAnchoredPosition(m_ContinueAt - Vector2{0, BELOW_SCREEN});
  m_Slide = anchorTo(*m_Continue, m_ContinueAt, 0.4f)
                .ease(Ease::OutBack, 1.2f)
                .delay(m_Reading == Reading::Whole ? 2.2f : 0.55f)
                .unscaled();
}

void HowToPlayDialog::DisconnectEvents() {
  m_Slide.kill();
  m_ContinueAction = nullptr;
  m_Reading = Reading::Quick;
}

void HowToPlayDialog::goOn() {
  if (auto action = std::exchange(m_ContinueAction, nullptr)) action();
  HideDialog();
}
COMPONENT(HowToPlayDialog)
OPERATION(HowToPlayDialog, goOn)

}  // namespace QV::Gui
