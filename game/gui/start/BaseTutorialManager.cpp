/*
 * Gives a tutorial its tools: to pause the match, point at a control, teach the dash and ask about
 * the player's state. Construct() hooks into the runner, and gameStarted sets the game, the HUD
 * and the overlay, which the other methods need. pause() stops time and notes what it switched off
 * in m_Denied and m_Hidden. pointAt() can allow a single control meanwhile, and goOn() restores
 * everything from those notes.
 */
#include "game/gui/start/BaseTutorialManager.h"

#include "game/gui/hud/parts/DashButton.h"
#include "game/gui/hud/parts/HudControlsGui.h"
#include "simulation/model/RuntimePlayer.h"

namespace QV::FTUE {

COMPONENT(BaseTutorialManager)

void BaseTutorialManager::Construct(Game::MatchRunner& runner) {
  m_Mover = m_Input->get<Game::PlayerMover>();
  m_SwipeDash = m_Input->get<Game::PlayerDashStarter>();
  runner.gameStarted.add(this, [this](Session& game) {
    m_Game = &game;
    // Has to come before control(), which searches the HUD.
    m_Hud = m_Menu->Get<Hud>();
    m_Stick = control("DummyControls").object();
    const auto gadgets = m_Hud->object().all<GadgetButtonGui>();
    m_GadgetButtons.assign(gadgets.begin(), gadgets.end());
    m_Overlay = m_Menu->Get<BootcampOverlay>();
    m_Overlay->ShowOverlay();
    CheckAndActivate();
  });
  runner.gameDestroyed.add(this, [this](Session&) {
    m_SimEvents.clear();
    m_Game = nullptr;
    // A match can end during a pause, and the time scale would then stay at 0. Without a pause
    // this returns at once.
    goOn();
    if (m_Overlay) m_Overlay->HideOverlay();
  });
}

HeldControl BaseTutorialManager::control(std::string_view name) const {
  Object* control = m_Hud->object().find(name);
  assert(control && "Hud.template has a control of this name");
  return HeldControl(*control);
}

void BaseTutorialManager::pointAt(std::string_view name) { pointAt(control(name).object()); }

void BaseTutorialManager::pointAt(Object& control) {
  // pause() has denied the buttons, so the one that the hand points at must be allowed again.
  if (m_IsPaused) HeldControl(control).allow(true);
  m_Overlay->HighlightUI({&control});
  m_Overlay->handHelper().PrepareTapAndShowAndShow(control);
}

void BaseTutorialManager::endPointing() {
  // Otherwise the highlight that teachDash() has put off could still appear after the pointing has
  // ended.
  m_DashDelayedHighlight.kill();
  m_Overlay->HideUIHighlighters();
  m_Overlay->handHelper().Hide(0.1f);
}

void BaseTutorialManager::showStickHand(bool mayShow, double patience) {
  mayShow = mayShow && m_Hud->isActive();  // the player may be looking at the map
  // Each use of the stick starts the wait anew, so the method has to be called again and again.
  // With a patience of 3 seconds, a touch that ends at second 2 puts the hand off until after
  // second 5.
  if (!mayShow || m_Mover->isInTap) m_StickRestsSince = Time::now();
  const bool isShown = mayShow && !m_Mover->isInTap && Time::now() - m_StickRestsSince > patience;
  m_Overlay->SetMovementHand(isShown, middleOf(*m_Stick));
}

GadgetButtonGui* BaseTutorialManager::grenadeButton() const {
  const auto loaded = std::ranges::find(m_GadgetButtons, GadgetType::Grenade, &GadgetButtonGui::loadedGadget);
  return loaded == m_GadgetButtons.end() ? nullptr : loaded->get();
}

void BaseTutorialManager::onDash(std::function<void()> call) {
  // A swipe and the dash button report to the same call, so the caller needn't know which was
  // used.
  m_SwipeDash->DashDone.add(this, call);
  m_Hud->object().below<DashButton>()->DashDone.add(this, call);
}

bool BaseTutorialManager::dashesByButton() const {
  const RuntimePlayer* player = Game::Moment(*m_Game).now.GetPlayerData(0);
  return player && player->buttonDash && m_SettingsManager->dashButtonOn();
}

// A player who doesn't manage the swipe is shown that a button does the same.
void BaseTutorialManager::teachDash() {
  constexpr float PATIENCE = 2;  // seconds, also while the match stands still
  const bool hasKey = Device::get().hasKeyboard && m_SettingsManager->dashButtonOn();  // a key presses the dash button
  if (hasKey) m_Overlay->SetMiddleText(translated("ID_BOOTCAMP_KEYS_Dash"));
  // pause() has switched the swipe off, and the lesson needs it.
  m_SwipeDash->setEnabled(true);
  if (dashesByButton()) return pointAt("Dash");
  m_Overlay->ShowSwipeReminder(true);
  m_SwipeDash->mayTakeTime = true;  // the player's finger follows the hand that shows the swipe
  if (!m_SettingsManager->dashButtonOn()) return;
  HeldControl button = control("Dash");
  // The button works at once, but is highlighted only after the delay. endPointing() cancels a
  // highlight that is still to come.
  button.allow(true);
  m_DashDelayedHighlight =
      delayedCall(this, PATIENCE, [this, button] { m_Overlay->HighlightUI({&button.object()}); }).unscaled();
}

bool BaseTutorialManager::isAlive() const {
  const Frame& f = Game::Moment(*m_Game).now;
  return f.Global().playerHolders[m_Game->localSlot(0)].state == PlayerState::Live;
}

void BaseTutorialManager::pause() {
  // A second pause would note the hidden widgets twice.
  if (m_IsPaused) return;
  m_IsPaused = true;
  Time::setScale(0);
  m_Overlay->SetShade(true);
  if (!m_Hud->isActive()) m_Hud->ShowScreen();  // the player was looking at the map
  m_SwipeDash->setEnabled(false);
  for (const char* widget : {"IngameInfoWidget", "KillInfoWidget"})
    m_Hidden.emplace_back(m_Menu->Get(widget)->object()).show(false);
  for (auto* button : m_Menu->object().all<PlayerInput::ButtonInGame>()) {
    HeldControl held(button->object());
    // A button that was already denied isn't noted, so goOn() won't allow it by mistake.
    if (!held.isAllowed()) continue;
    held.allow(false);
    m_Denied.push_back(held);
  }
}

void BaseTutorialManager::goOn() {
  // Reads and clears the flag in one step. Without a pause nothing below runs, so whoever points
  // at a control in a running match has to call endPointing() himself.
  if (!std::exchange(m_IsPaused, false)) return;
  Time::setScale(1);
  m_SwipeDash->setEnabled(true);
  m_SwipeDash->mayTakeTime = false;
  for (HeldControl& held : m_Denied) held.allow(true);
  for (HeldControl& held : m_Hidden) held.show(true);
  m_Denied.clear();
  m_Hidden.clear();
  m_Overlay->SetShade(false);
  endPointing();
}

}  // namespace QV::FTUE
