#include "game/gui/widgets/PanelMessageGui.h"

namespace QV::Gui {

COMPONENT(PanelMsgCheckmarkGui)
COMPONENT(PanelMessageGui)

// ---- A mark

static constexpr float OPEN_ALPHA = 0.4f, OPEN_SCALE = 0.58f;

void PanelMsgCheckmarkGui::Set(bool complete, bool isSuperWide) {
  m_Tweens.KillTweens(false);
  m_State = complete;
  m_IsSuperWide = isSuperWide;
  object().rect()->setSize({isSuperWide ? 560.f : 172.f, object().rect()->size().y});
  m_Bg->setAlpha(complete ? 1 : OPEN_ALPHA);
  m_Bg->object().setLocalScale(Vector3::one());
  m_Mark->setColor(complete ? *paletteColor("white") : paletteColor("dim")->withAlpha(OPEN_ALPHA));
  m_Mark->object().setLocalScale(Vector3::one() * (complete ? 1 : OPEN_SCALE));
}

void PanelMsgCheckmarkGui::AnimateComplete() {
  Set(false, m_IsSuperWide);
  m_State = true;
  m_Tweens.Add(fadeTo(*m_Bg, 1, 0.2f));
  m_Tweens.Add(colorTo(*m_Mark, *paletteColor("white"), 0.2f));
  m_Tweens.Add(scaleTo(m_Mark->object(), 1, 0.35f).ease(Ease::OutBack, 7));
  m_Tweens.Add(scaleTo(m_Bg->object(), 0.82f, 0.15f).loops(2, Tween::Loop::BackAndForth));
}

// ---- The panel

void PanelMessageGui::Initialize(const std::string& text, int checkMarks, bool showTapToContinue) {
  m_Text->setText(text);
  m_TapToContinueText->setActive(showTapToContinue);
  m_Pose = (m_Pose + 1) % m_Characters.size();
  for (size_t i = 0; i < m_Characters.size(); i++) m_Characters[i]->setActive(i == m_Pose);
  m_CheckMarkCount = checkMarks;
  m_Checkmarks->show(checkMarks,
                     [&](int, Object& mark) { mark.get<PanelMsgCheckmarkGui>()->Set(false, checkMarks == 1); });
}

void PanelMessageGui::InitializeCheckMark(int completed) {
  bool isAnyNew = false;
  for (int i = 0; i < std::min(completed, m_CheckMarkCount); i++) {
    auto* mark = m_Checkmarks->tile(i).get<PanelMsgCheckmarkGui>();
    if (mark->state()) continue;
    mark->AnimateComplete();
    isAnyNew = true;
  }
  if (isAnyNew && m_SoundsManager)
    m_SoundsManager->PlayMenuSound(m_CheckmarkSound, false, SoundLayers::GUI_DIALOG_LAYER);
  if (completed >= m_CheckMarkCount) m_TapToContinueText->setActive(false);  // the lesson goes on, and needs no tap now
}

void PanelMessageGui::AnimateMove(Vector2 position, float animationTime, Ease ease, std::function<void()> onComplete) {
  m_Move.kill();
  m_Move = anchorTo(*object().rect(), position, animationTime).ease(ease).unscaled().onComplete(std::move(onComplete));
}

}  // namespace QV::Gui
