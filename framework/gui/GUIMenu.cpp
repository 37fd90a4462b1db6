/*
 * Finds the windows of a scene by name and makes each from its template when it is first asked
 * for. Construct() collects those already in the scene and Get() adds later ones, so both are
 * found in one list. The menu also counts the GUIWaits and shows one sign while they block
 * touches. Openers are stored by add() and take effect when connectAll() subscribes them for a
 * module.
 */
#include "framework/gui/GUIMenu.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Log.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/interface/Pointer.h"
#include "framework/gui/GuiPool.h"

namespace Corvane::Core {

COMPONENT(GUIMenu)

void GUIMenu::Construct() {
  for (auto& child : object().children())
    if (auto* window = child->get<GUIWindow>()) m_Windows.push_back(window);
  m_GuiModule->addMenu(*this);
  m_Container->bindNew<GuiPool>(object());
}

void GUIMenu::onStarted() {
  // These dialogs are already open, so they only join the module's stack and go through no change.
  for (auto& window : m_Windows)
    if (auto* dialog = dynamic_cast<GUIDialog*>(window.get()); dialog && dialog->isActive())
      m_GuiModule->AddShownDialog(*dialog);
}

GUIWindow* GUIMenu::Get(std::string_view name) {
  for (auto& window : m_Windows)
    if (window && window->object().name() == name) return window;
  // Made inside a hidden object, the window is complete before it is first seen.
  engine::Object& hidden = engine::Object::create("New", &object());
  hidden.setActive(false);
  engine::Object* made = engine::Template::create(name, &hidden, m_Container);
  auto* window = made ? made->get<GUIWindow>() : nullptr;
  if (window) {
    // Switched off by itself before it moves, or it could appear as soon as it leaves the hidden
    // object.
    made->setActive(false);
    made->setParent(&object(), engine::Keep::Local);
    m_Windows.push_back(window);
  } else {
    engine::logError("Window " + std::string(name) +
                     (made ? " can't open: its template has no part such as dialog or screen" : " was not found"));
  }
  hidden.destroy();
  return window;
}

void GUIMenu::open(std::string_view name) {
  // An unknown name gives null, on which the three casts do nothing.
  GUIWindow* window = Get(name);
  if (auto* screen = dynamic_cast<GUIScreen*>(window)) screen->ShowScreen();
  if (auto* dialog = dynamic_cast<GUIDialog*>(window)) dialog->ShowDialog();
  if (auto* overlay = dynamic_cast<GUIOverlay*>(window)) overlay->ShowOverlay();
}

void GUIMenu::addWait(int count) {
  m_Waits += count;
  // The sign is made once, then switched on and off. With two waits, addWait(-1) leaves m_Waits at
  // 1 and the sign on.
  if (m_Waits > 0 && !m_Waiting) m_Waiting = engine::Template::create("Waiting", &object(), m_Container);
  if (m_Waiting) m_Waiting->setActive(isWaiting());
}

void GUIMenu::liftWaits(bool areLifted) {
  m_AreWaitsLifted = areLifted;
  if (m_Waiting) m_Waiting->setActive(isWaiting());
}

GUIWait GUIMenu::waitUnlessWaiting() { return isWaiting() ? GUIWait() : GUIWait(*this); }

engine::Routine GUIMenu::untilSeen(double most, double toSee) {
  {
    const GUIWait wait = waitUnlessWaiting();
    co_await engine::endOfFrame();  // the first picture may take long, and nextFrame() alone may end before it
    co_await engine::nextFrame();
  }
  // With the defaults, touches are blocked until 0.4 s after this moment, and the loop ends at 3
  // s.
  const auto now = &engine::Time::unscaledNow;
  const double shown = now();
  while (now() < shown + most) {
    // A new one in each frame: a long one would lay its sign over the window.
    const GUIWait wait = now() < shown + toSee ? waitUnlessWaiting() : GUIWait();
    engine::Pointer::ignoreTapsSince(shown + TO_NOTICE);
    co_await engine::nextFrame();
  }
}

// ---- Windows that events open

static std::vector<WindowOpener>& openers() {
  // Built at the first call, since add() can run while static variables of other files are being
  // initialized.
  static std::vector<WindowOpener> all;
  return all;
}

bool WindowOpener::add(WindowOpener opener) {
  openers().push_back(std::move(opener));
  return true;
}

void WindowOpener::connectAll(GUIModule& module, EventAggregator& events) {
  for (const WindowOpener& opener : openers()) opener.connect(module, events).addTo(module.disposables);
}

}  // namespace Corvane::Core
