#include "game/gui/lessons/MenuTutorialsManager.h"

#include "engine/core/Log.h"
#include "game/crates/CratesManager.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/TutorialEvents.h"
#include "game/gui/lessons/MenuTutorialBase.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Meta {

COMPONENT(MenuTutorialsManager)

void MenuTutorialsManager::Construct(Corvane::Core::GUIModule& gui, PlayerManager& playerManager, CratesManager& crates,
                                     LegendsManager& legends) {
  m_GuiModule = gui;
  m_PlayerManager = playerManager;
  m_CratesManager = crates;
  m_LegendsManager = legends;
}

engine::Task<> MenuTutorialsManager::InitAsync() {
  Hear<Events::StartLoading>([this](auto&) { m_IsLoading = true; });
  Hear<Events::LoadingFinished>([this](auto&) { m_IsLoading = false; });
  co_return;
}

// ---- Which one

bool MenuTutorialsManager::isNew(TutorialId id) const { return !m_PlayerManager->data.IsTutorialCompleted(id); }

bool MenuTutorialsManager::canShowCrateTutorial() const {
  return isNew(TutorialId::FirstCrateStartUnlocking) && m_CratesManager->isFirstUnlockableCrateFree() &&
         m_CratesManager->hadCrates();
}

// The first that is due.
std::string_view MenuTutorialsManager::dueAtHome() const {
  const PlayerData& player = m_PlayerManager->data;
  if (player.forceIntoBattle()) return "ForceToBattleTutorial";
  return "";
}

std::string_view MenuTutorialsManager::dueElsewhere() const {
  const Corvane::Core::GUIScreen* screen = m_GuiModule->currentScreen;
  if (!screen) return "";
  const engine::Object& at = screen->object();
  if (at.name() == "EndMenuScreen" && !at.find("Skip", engine::Search::ActiveOnly) &&
      isNew(TutorialId::EndScreenExplainTokens) && canShowCrateTutorial())
    return "MenuEndScreenTokensIntroTutorial";
  return "";
}

void MenuTutorialsManager::DoUpdate() {
  if (!isActive() || m_IsLoading || m_CurrentTutorial || !m_GuiModule->visibleDialogs.empty() ||
      !m_GuiModule->isDialogInIdleState() || !m_GuiModule->isScreenStateMachineInIdleState())
    return;
  if (const std::string_view lesson = dueElsewhere(); !lesson.empty()) LaunchTutorial(lesson);
}

// ---- Its course

bool MenuTutorialsManager::tutorialInProgress() const { return bool(m_CurrentTutorial); }
PlayerLegend* MenuTutorialsManager::hero() const { return m_CurrentTutorial ? m_CurrentTutorial->hero() : nullptr; }

engine::Task<bool> MenuTutorialsManager::Show() {
  LaunchTutorial(dueAtHome());
  const TutorialId id = m_CurrentTutorial->tutorialId();
  co_await engine::until([this] { return !m_CurrentTutorial; });
  co_return !isNew(id);
}

void MenuTutorialsManager::LaunchTutorial(std::string_view lesson) {
  engine::logInfo("#MenuTutorialsManager# LaunchTutorial " + std::string(lesson));
  Corvane::Core::GUIMenu& menu = *m_GuiModule->menu();
  engine::Object& place = engine::Object::create("Lesson", &menu.object());
  place.setActive(false);
  m_CurrentTutorial = dynamic_cast<Gui::MenuTutorialBase*>(&place.add(*engine::ComponentClass::named(lesson)));
  menu.container().inject(place);
  place.setActive(true);
  m_EventAggregator->Publish(Events::MenuTutorialStartedEvent{});
}

}  // namespace QV::Meta
