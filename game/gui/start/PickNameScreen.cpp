/*
 * Shows the selected hero beside the name entry. Once a name is confirmed, it announces this and
 * calls the caller's continuation a single time.
 */
#include "game/gui/start/PickNameScreen.h"

#include "framework/gui/WindowKit.h"
#include "game/flow/events/AnalyticsEvent.h"
#include "game/gui/models/HeroImage.h"
#include "game/gui/widgets/NameChangeCoreGui.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {

COMPONENT(PickNameScreen)

void PickNameScreen::ShowScreen(std::function<void()> continueAction) {
  m_OnContinue = std::move(continueAction);
  GUIScreen::ShowScreen();
}

void PickNameScreen::FirstInitialize() {
  m_NameChangeCoreGui->Continue.add(this, [this] {
    m_EventAggregator->Publish(Events::FirstNameSelected{});
    // Emptied before the call, so a continuation that goOn() sets by showing this screen again
    // isn't lost.
    if (const auto goOn = std::exchange(m_OnContinue, nullptr)) goOn();
  });
}

void PickNameScreen::Initialize() {
  if (const auto* hero = m_LegendsManager->selected) m_Hero->show(HeroLook::of(*hero));
}

void PickNameScreen::onDisabled() {
  GUIScreen::onDisabled();
  m_OnContinue = nullptr;
}

}  // namespace QV::Gui
