#include "playtests/windows/check/PressCheck.h"

#include <algorithm>
#include <chrono>

#include "engine/core/Device.h"
#include "engine/core/Operation.h"
#include "engine/interface/Button.h"
#include "engine/interface/Group.h"
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"
#include "framework/server/ServerError.h"
#include "framework/server/ServerModule.h"
#include "game/flow/player/PlayerManager.h"
#include "game/requests/PlayerDataRequest.h"
#include "playtests/windows/check/Openings.h"
#include "playtests/windows/check/RunningGame.h"

using namespace Corvane::Core;
using Clock = std::chrono::steady_clock;

// Deeds that do nothing when they are tried here, mostly because there is no battle, party or shop for them.
static const std::set<std::string> NEEDS_OTHERS{
    "QV::Gui::Calendars::CalendarDialog.showPrize",  // all days are in sight, and so is the prize
    "QV::Gui::CratePurchaseDialog.buyMany",
    "QV::Gui::CratePurchaseDialog.buyOne",
    "QV::Gui::DownloadDialog.agree",
    "QV::Gui::DownloadDialog.refuse",
    "QV::Gui::EndMenuScreen.OnContinueClick",
    "QV::Gui::HeroActivationDialog.goOn",  // does nothing until its animation has ended
    "QV::Gui::MainScreenPlayButtonGui.press",
    "QV::Gui::PartyGui.leave",
    "QV::Gui::ReadyOverlay.back",
    "GuiGalleryDialog/Motions"};

PressCheck::PressCheck(const engine::ProgramOptions& options, double daysAhead) : WindowCheck(options, daysAhead) {
  project().get<ServerEnviroment>().timeOuts = {1};
  auto& events = project().get<EventAggregator>();
  events.GetEvent<ServerError>().Subscribe(&gui(), [this](const ServerError& error) { answer(error); });
  events.GetEvent<QV::Server::RelogEvent>().Subscribe(
      &gui(), [this](const QV::Server::RelogEvent& relog) { m_IsLoggingIn = relog.isStart; });
  engine::Device::get().openBrowser = [this](const std::string&) { return ++m_Calls; };
  engine::Device::get().share = [this](const std::string&, const std::string&) { return ++m_Calls; };
  engine::Screen::get().showKeyboard = [this](bool) { m_Calls++; };
}

int PressCheck::run() {
  const std::pair<const char*, Fault> faults[] = {
      {"refuses", {Fault::ResultCode, 4001}}, {"is slow", {.delay = 600}}, {"is silent", {.delay = 1500}}};
  for (const std::string& name : windowNames())
    for (const auto& [how, fault] : faults) pressAll(name, how, fault);
  // A button may do nothing, such as one for a choice that is already made, if another button with the same deed did
  // something.
  for (const auto& [deed, what] : m_Useless)
    if (!m_Useful.contains(deed) && !NEEDS_OTHERS.contains(deed)) {
      m_Mistakes++;
      std::printf("%s (%s)\n", what.c_str(), deed.c_str());
    }
  std::printf("%d presses, %d calls to the server or the device\n", m_Presses, int(m_Calls));
  return end();
}

void PressCheck::pressAll(const std::string& name, const std::string& how, const Fault& fault) {
  std::set<std::string> pressed;  // by their paths, which all rows of a list share
  while (true) {
    GUIWindow* window = openAlone(name);
    if (!window) return;
    engine::Ref<engine::Button> next;
    auto buttons = window->object().all<engine::Button>(engine::Search::ActiveOnly);
    // Only one row of each list is pressed: the last one in runs with a delay, the first one in others. The row that is
    // already chosen does nothing, so one of these runs presses a row that does something.
    if (fault.delay > 0) std::ranges::reverse(buttons);
    for (auto* button : buttons)
      if (button->isUsable() && pressed.insert(pathOf(*button)).second) {
        next = button;
        break;
      }
    if (!next) return;
    pressWhile(*window, *next, how, fault);
  }
}

// The texts beside a button. They tell whether it is still the same: after a download, its row of a list may stand for
// something else.
static std::string wordsAround(const engine::Button& button) {
  std::string words;
  for (auto* label : button.object().parent()->all<engine::Label>()) words += label->text() + "\n";
  return words;
}

void PressCheck::pressWhile(GUIWindow& window, engine::Button& button, const std::string& how, const Fault& fault) {
  const std::string path = pathOf(button), deed = deedOf(button), words = wordsAround(button);
  const std::string what = path + ", while the server " + how + ": ";
  const engine::Ref<engine::Button> pressed = button;
  const engine::Ref<GUIWindow> opened = window;
  if (press(button, fault)) m_Useful.insert(deed);
  else m_Useless.emplace(deed, m_Name + ": nothing happens after a press on " + path);

  if (gui().menu()->isWaiting() || gui().menu(true)->isWaiting()) complain(what + "nothing can be pressed any more");
  const auto isIdle = [] { return gui().isDialogInIdleState() && gui().isScreenStateMachineInIdleState(); };
  for (int i = 0; i < 10 && !isIdle(); i++) wait(0.2);  // a window may be just opening or closing
  if (!isIdle()) complain(what + "windows don't change");
  if (!opened || !opened->isActive()) return;
  if (!engine::Group::isUsable(opened->object())) complain(what + "the window can't be used any more");
  else if (m_WasRefused && pressed && pressed->isActive() && !pressed->isUsable() && wordsAround(*pressed) == words)
    complain(what + "the button can't be pressed again");
}

// Names what a press does: by the operation that the button calls or, if it calls none, by the window and the button's
// parent.
std::string PressCheck::deedOf(const engine::Button& button) const {
  const auto wires = button.clicked.wires();
  if (wires.empty()) return m_Name + "/" + button.object().parent()->name();
  const engine::Component& target = *wires[0].target;
  return engine::className(typeid(target)) + "." + std::string(wires[0].operation->name);
}

// ---- One press

static void answerDialog(const char* button, const char* name = "GenericDialog") {
  if (GUIWindow* dialog = activeWindow(name))
    if (auto* answer = dialog->object().find(button, engine::Search::ActiveOnly))
      answer->get<engine::Button>()->click();
}

// All that a press may change on the screen. Numbers don't count: times run down by themselves.
static std::set<std::string> whatIsSeen() {
  std::set<std::string> seen;
  for (GUIWindow* window : activeWindows())
    for (auto* graphic : window->object().all<engine::Graphic>(engine::Search::ActiveOnly)) {
      std::string words;
      if (auto* label = dynamic_cast<engine::Label*>(graphic)) words = label->text();
      if (auto* image = dynamic_cast<engine::Image*>(graphic)) words = image->sprite();
      std::erase_if(words, [](char c) { return c >= '0' && c <= '9'; });
      seen.insert(std::to_string(graphic->id()) + " " + words);
    }
  return seen;
}

// Returns whether the press has done anything.
bool PressCheck::press(engine::Button& button, const Fault& fault) {
  m_Server->setFaults([this, fault](const std::string&) {
    m_Calls++;
    return fault;
  });
  m_IsFailing = true;
  m_WasRefused = false;
  m_Presses++;
  const std::set<std::string> former = whatIsSeen();
  const int calls = m_Calls;
  button.click();
  wait(0.4);
  const bool isSeen = former != whatIsSeen();
  answerDialog("Confirm");
  wait(0.4);
  answerDialog("Pay", "StoreDialog");
  waitForServer();
  m_Server->setFaults(nullptr);
  waitForSession();
  wait(1);
  waitForServer();
  waitForStore();
  m_IsFailing = false;
  return isSeen || calls != m_Calls;
}

// Answers a failed request as a player does once the server works again: he tries it again, if he can.
void PressCheck::answer(const ServerError& error) {
  if (error.isInfoError()) return;
  m_Server->setFaults(nullptr);
  m_WasRefused = !error.canRetry;
  error.canRetry ? error.Retry() : error.Cancel();
}

// A refusal is followed by a new login. If that fails, too, the player is asked to try it again.
void PressCheck::waitForSession() {
  const auto patience = Clock::now() + std::chrono::seconds(20);
  const auto data = service<QV::Meta::PlayerManager>().untilPlayerData();
  while (m_IsLoggingIn || !data.isDone()) {
    if (Clock::now() > patience) return complain("the session doesn't come back");
    if (m_IsLoggingIn) answerDialog("Main");
    engine::Engine::waitForPosted(0.02);
    wait(0.02);
  }
}

// Waits while a purchase or a change of the language blocks the menu. The dialog that offers to download the new
// language is answered with No.
void PressCheck::waitForStore() {
  const auto patience = Clock::now() + std::chrono::seconds(10);
  while (gui().menu()->isWaiting() && Clock::now() < patience) {
    answerDialog("No", "DownloadDialog");
    engine::Engine::waitForPosted(0.02);
    wait(0.02);
  }
  wait(0.5);
}
