/*
 * Drives the life of a window's parts. Each time an element is switched on, it is initialized and
 * then connected to its events; switching it off or destroying it disconnects it again. Flags keep
 * these calls in pairs. Elements can also block the menu above them through a GUIWait, or ask the
 * player a question and wait for the answer.
 */
#include "framework/gui/GUIElement.h"

#include "engine/core/ComponentClass.h"
#include "engine/interface/Label.h"
#include "framework/device/SoundsManager.h"
#include "framework/gui/GUIMenu.h"
#include "framework/gui/GenericDialog.h"
#include "framework/texts/Localize.h"

namespace Corvane::Core {

COMPONENT(GUIElement)

GUIWait::GUIWait(GUIMenu& menu) : m_Menu(menu) { menu.addWait(1); }
// A moved-from GUIWait holds no menu, so each addWait(1) is taken back just once.
GUIWait::~GUIWait() {
  if (m_Menu) m_Menu->addWait(-1);
}

void GUIElement::PlaySound(const SoundEntryBase* sound) const {
  if (m_SoundsManager) m_SoundsManager->PlayMenuSound(sound, false, QV::SoundLayers::GUI_INFO_LAYER);
}

// A label whose template gives it the id of a text, as in `Title "ID_Trails"`, shows that text in each language.
void GUIElement::onFilled() {
  for (auto* label : object().all<engine::Label>())
    if (label->text().starts_with("ID_") && !label->get<Localize>())
      label->object().add<Localize>().SetId(label->text());
}

void GUIElement::onEnabled() {
  if (!std::exchange(m_FirstInitialized, true)) FirstInitialize();
  Initialize();
  // The flag is touched only if the element is still active; otherwise a hidden element would
  // listen to events.
  if (isActive() && !std::exchange(m_ConnectedEvents, true)) ConnectEvents();  // Initialize may have hidden the element
}

void GUIElement::onDisabled() { disconnect(); }

void GUIElement::onDestroyed() {
  disconnect();
  lifeTimeDisposables.Dispose();
}

void GUIElement::disconnect() {
  // Destruction may follow switching off, so the flag lets DisconnectEvents run only once for each
  // ConnectEvents.
  if (std::exchange(m_ConnectedEvents, false)) DisconnectEvents();
  disposables.Clear();
}

GUIWait GUIElement::Wait() const {
  auto* menu = object().above<GUIMenu>();
  return menu ? GUIWait(*menu) : GUIWait();
}

engine::Task<bool> GUIElement::ask(std::string title, std::string question, std::string button) {
  // Shared, because both the dialog's callback and this waiting task hold it, and either may be
  // done first.
  auto answer = std::make_shared<engine::Completion<bool>>();
  QV::Gui::GenericDialogData data;
  data.titleText = std::move(title);
  data.descriptionText = std::move(question);
  data.buttonTitle = std::move(button);
  data.twoButtonVariant = true;
  data.answered = [answer](bool isConfirmed) { answer->complete(isConfirmed); };
  GUIMenu* menu = m_GuiModule->menu(true);
  auto* dialog = menu ? menu->Get<QV::Gui::GenericDialog>() : nullptr;
  // With no dialog to ask in, the answer counts as no.
  if (!dialog) co_return false;
  dialog->ShowFor(data);
  co_return co_await answer->task();
}

}  // namespace Corvane::Core
