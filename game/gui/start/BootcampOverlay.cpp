/*
 * Drives the tutorial's words, frames and hands with tweens. Fades and delays here are unscaled,
 * so they run on while the match is paused at time scale 0. Each fade is kept in a field and
 * killed before the next one on the same part starts, so the latest call wins. A new text from the
 * guide passes through slideAway() to AnimateShow(): the old panel leaves before the next one
 * comes. Frames and shade share m_Framed: lift() raises the framed controls while the shade is up,
 * and settle() puts them back.
 */
#include "game/gui/start/BootcampOverlay.h"

#include <numbers>

#include "game/gui/hud/parts/IngameInfoWidget.h"

namespace QV::FTUE {

COMPONENT(MovingHandPartGui)
COMPONENT(BootcampOverlay)

// ---- The hand over the stick. It stands still while the game is paused: only its fade goes on.

Vector2 MovingHandPartGui::GetInfinityPoint(float t) {
  // At t = 0.125 this gives (0.71, 0.5), a highest point, and at 0.25 it gives (1, 0), the far
  // right. Both 0 and 1 give (0, 0), so the endless loop has no jump.
  const float angle = 2 * std::numbers::pi_v<float> * clamp01(t);
  return {std::sin(angle), std::sin(angle) * std::cos(angle)};
}

void MovingHandPartGui::onEnabled() {
  constexpr float ANIM_LOOP_DUR = 3, ANIM_VECTOR_SCALE = 110;  // seconds, units
  auto move = [this](float t) { m_Hand->setAnchoredPosition(GetInfinityPoint(t) * ANIM_VECTOR_SCALE); };
  m_MoveTween = Tween::make(
                    this, ANIM_LOOP_DUR, [] {}, move)
                    .ease(Ease::Linear)
                    .loops(-1);
}

void MovingHandPartGui::onDisabled() {
  m_MoveTween.kill();
  m_FadeTween.kill();
}

void MovingHandPartGui::SetState(bool show) {
  // A repeated call with the same state must not restart the fade.
  if (std::exchange(m_IsShown, show) == show) return;
  m_FadeTween.kill();
  m_FadeTween = fadeTo(*m_CanvasGroup, show ? 1 : 0, 0.25f).unscaled();
}

// ---- The guide

static constexpr float SHOW_HIDE_ANIMATION_TIME = 1 / 3.f, MAIN_COMPLETED_ANIMATION_TIME = 0.5f;
static constexpr const char* RAID_PLAYERS_TOOLTIP_ID = "FtueRaidPlayersTip";
// The second position also means "no hint": haveHintShown() compares the panel's place with it.
static constexpr Vector2 DEFAULT_INFO_PANEL_POSITION{0, -20}, INFO_PANEL_DISAPPEAR_POSITION{0, 580};

void BootcampOverlay::Initialize() {
  m_CoreCanvasGroup->setAlpha(0);
  m_IntroductionVariant->setAlpha(0);
  // Reset along with the alphas, or ShowOverlayVariant() would take the next request for a repeat
  // and show nothing.
  m_CurrentVariant = BootcampVariant::Nothing;
  m_PanelMessageGui->SetPosition(INFO_PANEL_DISAPPEAR_POSITION);
  SetMiddleText("");
  m_Highlighters->show(0, {});
}

// The tooltip is hidden while an announcement of the match is on the screen.
void BootcampOverlay::ConnectEvents() {
  hear<InGameInfoAnimChangedEvent>([this](const InGameInfoAnimChangedEvent& info) {
    if (!m_RaidInfo) return;
    // m_RaidInfo stays set while the tooltip is hidden, so the tooltip can return to the same
    // place.
    if (info.shown) m_SpecialElementsOverlay->TryHideTooltip(RAID_PLAYERS_TOOLTIP_ID);
    else ShowRaidInfoTooltip(*m_RaidInfo);
  });
}

// The canvases that settle() removes sit on controls of others, which would otherwise stay raised.
void BootcampOverlay::onDisabled() {
  GUIOverlay::onDisabled();
  m_DelayedAnimate.kill();
  m_MiddleDelay.kill();
  HideRaidInfoTooltip();
  settle();
}

void BootcampOverlay::ShowOverlayVariant(BootcampVariant variant) {
  if (std::exchange(m_CurrentVariant, variant) == variant) return;
  const float alpha = variant == BootcampVariant::Introduction ? 1 : 0;
  m_VariantFade.kill();
  m_VariantFade = fadeTo(*m_IntroductionVariant, alpha, SHOW_HIDE_ANIMATION_TIME).unscaled();
}

void BootcampOverlay::AnimateShow(BootcampVariant variant) {
  m_Fade.kill();
  m_Fade = fadeTo(*m_CoreCanvasGroup, 1, SHOW_HIDE_ANIMATION_TIME).unscaled();
  ShowOverlayVariant(variant);
}

void BootcampOverlay::AnimateShow(const std::string& text, int checkMarks, bool showTapToContinue) {
  ShowOverlayVariant(BootcampVariant::Main);
  // A slide that is still waiting would carry the new text away.
  m_DelayedAnimate.kill();
  m_Fade.kill();
  // The fade takes only its remaining share of the time: from alpha 0.25 it lasts 0.75 / 3 = 0.25
  // s.
  m_Fade = fadeTo(*m_CoreCanvasGroup, 1, (1 - m_CoreCanvasGroup->alpha()) * SHOW_HIDE_ANIMATION_TIME).unscaled();
  m_PanelMessageGui->Initialize(text, checkMarks, showTapToContinue);
  m_PanelMessageGui->AnimateMove(DEFAULT_INFO_PANEL_POSITION, SHOW_HIDE_ANIMATION_TIME, Ease::OutQuad);
}

void BootcampOverlay::AnimateCompleteSequence(const std::string& text, int checkMarks, bool showTapToContinue) {
  if (!haveHintShown()) return AnimateShow(text, checkMarks, showTapToContinue);
  SetMainCompleted(false);
  // The old text stays ticked off for 0.5 s and slides for 1/6 s, so the new one comes after about
  // 0.67 s. The lambda copies the text, as the caller's string may be gone by then.
  slideAway(MAIN_COMPLETED_ANIMATION_TIME, [=, this] { AnimateShow(text, checkMarks, showTapToContinue); });
}

void BootcampOverlay::SetMainCompleted(bool hideAfter) {
  CompleteCheckmarks(INT_MAX);
  if (hideAfter) slideAway(MAIN_COMPLETED_ANIMATION_TIME);
}

void BootcampOverlay::CompleteCheckmarks(int completed) { m_PanelMessageGui->InitializeCheckMark(completed); }

// Slides the guide's panel away. Texts that were to follow are dropped.
void BootcampOverlay::slideAway(float after, std::function<void()> then) {
  // A text that is to follow waits in the delay at first, and in the panel once the slide has
  // begun. Both are emptied, or it would replace a newer one.
  m_DelayedAnimate.kill();
  m_PanelMessageGui->ForgetNext();
  m_DelayedAnimate = delayedCall(this, after, [this, then = std::move(then)] {
                       m_PanelMessageGui->AnimateMove(INFO_PANEL_DISAPPEAR_POSITION, 1 / 6.f, Ease::Linear, then);
                     }).unscaled();
}

void BootcampOverlay::AnimateHide() {
  slideAway(0);
  m_Fade.kill();
  m_Fade = fadeTo(*m_CoreCanvasGroup, 0, SHOW_HIDE_ANIMATION_TIME).delay(SHOW_HIDE_ANIMATION_TIME).unscaled();
}

bool BootcampOverlay::haveHintShown() const {
  return m_CoreCanvasGroup->alpha() > 0 && !m_PanelMessageGui->IsOnPos(INFO_PANEL_DISAPPEAR_POSITION);
}

void BootcampOverlay::SetMiddleText(const std::string& text) {
  m_MiddleText->setText(text);
  // Otherwise the plate of an earlier text could still turn up after the text was cleared.
  m_MiddleDelay.kill();
  Object& plate = *m_MiddleText->object().parent();
  const bool mustWait = !text.empty() && m_IntroductionVariant->alpha() > 0;  // the introduction still lies in its way
  plate.setActive(!text.empty() && !mustWait);
  if (mustWait)
    m_MiddleDelay = delayedCall(this, SHOW_HIDE_ANIMATION_TIME, [&plate] { plate.setActive(true); }).unscaled();
}

// ---- Frames and hands

void BootcampOverlay::HighlightUI(const std::vector<Object*>& targets, HighligterGui::Type type) {
  settle();
  m_Framed.assign(targets.begin(), targets.end());
  m_Highlighters->show(int(targets.size()), [&](int i, Object& frame) {
    frame.get<HighligterGui>()->Initialize(*targets[size_t(i)]->rect(), type);
  });
  m_FrameFade.kill();
  m_FrameFade = fadeTo(*m_Highlighters->get<Group>(), 1, SHOW_HIDE_ANIMATION_TIME).unscaled();
  // With the shade already up, SetShade() won't be called for the new targets, so they are lifted
  // here.
  if (m_IsShaded) lift();
}

void BootcampOverlay::HideUIHighlighters() {
  m_FrameFade.kill();
  m_FrameFade = fadeTo(*m_Highlighters->get<Group>(), 0, SHOW_HIDE_ANIMATION_TIME).unscaled();
  settle();
  m_Framed.clear();
}

void BootcampOverlay::SetShade(bool isShown) {
  if (std::exchange(m_IsShaded, isShown) == isShown) return;
  m_ShadeFade.kill();
  m_ShadeFade = fadeTo(*m_Shade, isShown ? 1 : 0, 0.25f).unscaled();
  isShown ? lift() : settle();
}

// A canvas of its own brings a control above the shade.
void BootcampOverlay::lift() {
  constexpr int ABOVE_SHADE = 20;
  for (auto& framed : m_Framed) {
    // Skips controls that are gone, and those that already have a canvas, which settle() must not
    // remove.
    if (!framed || framed->get<Canvas>()) continue;
    Canvas& canvas = framed->add<Canvas>();
    canvas.setOrder(ABOVE_SHADE);
    m_Lifted.push_back(&canvas);
  }
}

void BootcampOverlay::settle() {
  for (auto& canvas : m_Lifted)
    if (canvas) canvas->remove();
  m_Lifted.clear();
}

void BootcampOverlay::SetMovementHand(bool show, Vector3 position) {
  // On hiding, the position is left alone, so the hand fades out where it was.
  if (show) m_MovingHandPart->object().setPosition(position);
  m_MovingHandPart->SetState(show);
}

void BootcampOverlay::ShowSwipeReminder(bool show) {
  constexpr float LENGTH = 430;
  if (show) m_InputHelper->PrepareForSwipeAndShow(*m_SwipePoint, {1, 1}, LENGTH);
  else m_InputHelper->Hide(0.1f);
}

void BootcampOverlay::ShowRaidInfoTooltip(Vector3 position) {
  // The timer starts with the first call only. Showing the tooltip again after an announcement
  // doesn't prolong its 5 seconds.
  if (!m_RaidInfo) m_RaidInfoEnd = delayedCall(this, RAID_INFO_LENGTH, [this] { HideRaidInfoTooltip(); });
  m_RaidInfo = position;
  const std::string title = translated("ID_XMode", translated("ID_PlunderSmp"));
  m_SpecialElementsOverlay->ShowTooltip(*this, {position.xy(), position.xy()},
                                        translated("ID_TUTORIAL2_RAID_BEATPLAYERS_HINT"),
                                        {.isImportant = true, .title = title, .id = RAID_PLAYERS_TOOLTIP_ID});
}

void BootcampOverlay::HideRaidInfoTooltip() {
  m_RaidInfoEnd.kill();
  if (std::exchange(m_RaidInfo, std::nullopt)) m_SpecialElementsOverlay->TryHideTooltip(RAID_PLAYERS_TOOLTIP_ID);
}

}  // namespace QV::FTUE
