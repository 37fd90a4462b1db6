#include "game/progression/DueAtHome.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/interface/Pointer.h"
#include "framework/gui/GUIMenu.h"
#include "framework/gui/GUIModule.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/IBlockOfferDialog.h"
#include "game/flow/events/IMenuTutorials.h"
#include "game/flow/player/PlayerManager.h"

namespace QV {

COMPONENT(DueAtHome)

engine::Task<> DueAtHome::InitAsync() {
  hear<Events::GameFlowEnterMenu>([this](auto&) {
    m_IsAtHome = true;
    m_Failed.clear();
  });
  hear<Events::GameFlowLeaveMenu>([this](auto&) {
    m_IsAtHome = false;
    m_Showing.stop();
    m_Seeing.stop();
  });
  co_return;
}

void DueAtHome::DoUpdate() {
  constexpr double OFTEN = 0.1;  // seconds between two checks
  if (!m_IsAtHome || m_Showing.isRunning() || engine::Time::unscaledNow() < m_LooksAgainAt) return;
  m_LooksAgainAt = engine::Time::unscaledNow() + OFTEN;
  if (next()) m_Showing = start(showNext());
}

// Without the pause, a window would open while the player still looks at where the last one was.
engine::Routine DueAtHome::showNext() {
  co_await engine::seconds(0.2);
  IDueAtHome* due = next();
  const Corvane::Core::GUIMenu* menu = m_GuiModule->menu();
  if (!due || (menu && menu->object().below<IBlockOfferDialog>(engine::Search::ActiveOnly))) co_return;
  m_Failed.insert(due);
  const engine::Task<bool> showing = due->Show();
  // A lesson opens no dialog: its button works at once.
  const auto& dialogs = m_GuiModule->visibleDialogs;
  if (!m_GuiModule->isDialogInIdleState() && !dialogs.empty()) {
    auto& opened = dialogs.back()->menu();
    // The price of an offer lies where PLAY was, and one tap buys it.
    const bool isOffer = due->order() == DueOrder::Offers;
    m_Seeing = dialogs.back()->start(isOffer ? opened.untilSeen(3, 0.8) : opened.untilSeen());
    start(shieldHome(dialogs.back()));
  }
  const bool isShown = co_await showing;
  if (isShown) m_Failed.erase(due);
}

// PLAY lies below "Claim". So quick taps that began on a window press nothing that lay behind it, however long the
// window took to close.
engine::Routine DueAtHome::shieldHome(engine::Ref<Corvane::Core::GUIDialog> window) {
  constexpr double SECONDS = 0.5;
  while (window && window->isActive()) co_await engine::endOfFrame();
  const double closed = engine::Time::unscaledNow();
  while (engine::Time::unscaledNow() < closed + SECONDS) {
    engine::Pointer::ignoreTapsSince(closed);
    co_await engine::endOfFrame();
  }
}

bool DueAtHome::isQuiet() const {
  return m_GuiModule && m_GuiModule->isScreenStateMachineInIdleState() && m_GuiModule->isDialogInIdleState() &&
         m_GuiModule->visibleDialogs.empty() && !(m_Lessons && m_Lessons->tutorialInProgress()) &&
         !(m_PlayerManager && m_PlayerManager->isRefreshPlanned());  // new data would close what opens
}

IDueAtHome* DueAtHome::next() const {
  if (!isQuiet()) return nullptr;
  const Corvane::Core::GUIScreen* screen = m_GuiModule->currentScreen;
  const bool isOnMainScreen = screen && screen->object().name() == "MainScreen";
  const bool isTeaching = m_Lessons && m_Lessons->isTeaching();
  IDueAtHome* first = nullptr;
  for (IDueAtHome* feature : m_Features) {
    if (!feature || m_Failed.contains(feature) || !feature->isDue()) continue;
    const DueOrder order = feature->order();
    // A letter would open under the finger of a player whom the guide has just sent to PLAY, and count as read.
    if (order == DueOrder::Letter && isTeaching) continue;
    const bool needsMainScreen = order == DueOrder::Lesson || order == DueOrder::Letter;
    if ((isOnMainScreen || !needsMainScreen) && (!first || order < first->order())) first = feature;
  }
  return first;
}

}  // namespace QV
