/*
 * Goes through fixed conditions in order to find the lesson that is due, and starts it by the name
 * of its class on a new object below the menu. Lessons for the main screen are offered through
 * isDue() and run by Show(), which waits until the lesson is over or sets the player free. Those
 * for other screens are started by DoUpdate() as soon as nothing is loading, open or moving. Both
 * ways share m_CurrentTutorial: a lesson that has set the player free no longer holds up
 * DoUpdate(), but still holds up isDue().
 */
#include "game/gui/lessons/MenuTutorialsManager.h"

#include "engine/core/Log.h"
#include "framework/content/Constants.h"
#include "framework/tables/TablesModule.h"
#include "game/crates/CratesManager.h"
#include "game/flow/events/FlowEvents.h"
#include "game/flow/events/TutorialEvents.h"
#include "game/flow/player/BattleAnalyticsData.h"
#include "game/gear/WeaponAttachmentsManager.h"
#include "game/gui/lessons/MenuTutorialBase.h"
#include "game/heroes/BoostersManager.h"
#include "game/heroes/HeroEvents.h"
#include "game/heroes/OpenHeroWindows.h"
#include "game/match/modes/ModeSlotsManager.h"

namespace QV::Meta {

COMPONENT(MenuTutorialsManager)

engine::Task<> MenuTutorialsManager::InitAsync() {
  hear<Events::StartLoading>([this](auto&) { m_IsLoading = true; });
  hear<Events::LoadingFinished>([this](auto&) { m_IsLoading = false; });
  hear<Events::OpenHeroPath>([this](auto& path) { m_PathOf = path.hero; });
  // A player who has activated a second hero by himself needs no lesson about it.
  hear<Events::HeroLevelUp>([this](auto&) {
    if (m_LegendsManager->ownedLegendsCount() > 1)
      m_PlayerManager->data.completeTutorial(TutorialId::HeroActivateFirstTime);
  });
  co_return;
}

// ---- Which lesson is due

bool MenuTutorialsManager::isNew(TutorialId id) const { return !m_PlayerManager->data.IsTutorialCompleted(id); }

bool MenuTutorialsManager::isBattle(const char* row) const {
  // Equal, not at least: if the row says 3, the lesson is due after the third battle and no longer
  // after the fourth, even if the player hasn't learned it.
  return m_PlayerManager->data.totalPlayedBattles() == generalNumber(m_Configs->tables(), row);
}

bool MenuTutorialsManager::canShowCrateTutorial() const {
  return isNew(TutorialId::FirstCrateStartUnlocking) && m_CratesManager->isFirstUnlockableCrateFree() &&
         m_CratesManager->hadCrates();
}

bool MenuTutorialsManager::hasBoosterToPutIn(PlayerLegend& hero) const {
  const std::vector<BoosterSlot> slots = m_BoostersManager->GetSlots(hero);
  // The position in this list is also the number by which the manager knows the slot.
  for (int i = 0; i < int(slots.size()); i++)
    if (slots[size_t(i)].isUnlocked && m_BoostersManager->HasAnyFreeBoosterForSlot(hero, i)) return true;
  return false;
}

// The first lesson that is due.
std::string_view MenuTutorialsManager::dueAtHome() const {
  using enum TutorialId;
  // The order below is the order of importance, as the first match wins. A lesson that is learned,
  // or can't be carried out now, lets the later ones through.
  const PlayerData& player = m_PlayerManager->data;
  const PlayerLegend& hero = *m_LegendsManager->selected;
  if (isNew(HeroActivateFirstTime) && m_LegendsManager->ownedLegendsCount() == 1 &&
      m_LegendsManager->canActivateAnyHero())
    return "MenuHeroActivateFirstTimeTutorial";
  if (canShowCrateTutorial()) return "MenuFirstCrateTutorial";
  if (isNew(HeroUpgradeFirstTime) && isBattle("HeroPathUpgradeBattles") && hero.CanUnlockHeroPathNode({1, 0, 0}))
    return "MenuHeroUpgradeFirstTimeTutorial";
  if (isNew(NewGameMode) && isBattle("BattlesToStartNewGameModeTutorial") &&
      m_ModeSlotsManager->IsAnySlotUnrevealed(false))
    return "NewGameModeTutorial";
  if (isNew(GearEquipAndLevel) && m_WeaponAttachmentsManager->ftueHasAnyGear()) return "MenuGearEquipAndLevelTutorial";
  if (isNew(GearMerging) && m_WeaponAttachmentsManager->CanMergeAnything()) return "MenuGearMergingTutorial";
  const bool isNewcomer = player.battleAnalytics().firstBattleMissing() && player.leadToFirstBattle();
  // This one doesn't ask isNew(), so it is due again for as long as the player's data say so.
  if (isNewcomer || player.forceIntoBattle()) return "ForceToBattleTutorial";
  return "";
}

std::string_view MenuTutorialsManager::dueElsewhere() const {
  const Corvane::Core::GUIScreen* screen = m_GuiModule->currentScreen;
  if (!screen) return "";
  const engine::Object& at = screen->object();
  // canShowCrateTutorial() also demands that the crate lesson is still new, so the tokens are
  // explained only to a player who has that lesson before him.
  if (at.name() == "EndMenuScreen" && isNew(TutorialId::EndScreenExplainTokens) && canShowCrateTutorial())
    return "MenuEndScreenTokensIntroTutorial";
  // m_PathOf is null until a hero's path has been opened, and must be tested before it is used.
  if (at.name() == "HeroPathScreen" && isNew(TutorialId::BoosterSlotUnlocked) && m_PathOf &&
      hasBoosterToPutIn(*m_PathOf))
    return "MenuBoostersFirstPickTutorial";
  return "";
}

void MenuTutorialsManager::DoUpdate() {
  if (!isActive() || m_IsLoading || tutorialInProgress() || !m_GuiModule->visibleDialogs.empty() ||
      !m_GuiModule->isDialogInIdleState() || !m_GuiModule->isScreenStateMachineInIdleState())
    return;
  if (const std::string_view lesson = dueElsewhere(); !lesson.empty()) LaunchTutorial(lesson);
}

// ---- The course of a lesson

bool MenuTutorialsManager::tutorialInProgress() const { return m_CurrentTutorial && !m_CurrentTutorial->isFree(); }
PlayerLegend* MenuTutorialsManager::hero() const { return m_CurrentTutorial ? m_CurrentTutorial->hero() : nullptr; }

// No lesson is due while the last one still suggests something, such as to return to the main screen.
bool MenuTutorialsManager::isDue() const {
  // dueAtHome() is asked last, because it reads the selected hero and the player's progress, which
  // it should do only after loading.
  return isActive() && !m_IsLoading && !m_CurrentTutorial && !dueAtHome().empty();
}

engine::Task<bool> MenuTutorialsManager::Show() {
  // Call this only after isDue() has said yes, since the name is used as it comes and must be that
  // of a lesson.
  LaunchTutorial(dueAtHome());
  // The id is taken before the wait, as the lesson may have destroyed itself by the end of it. The
  // result is true if the lesson was completed meanwhile, and false if it was given up or merely
  // let the player go.
  const TutorialId id = m_CurrentTutorial->tutorialId();
  co_await engine::until([this] { return !tutorialInProgress(); });
  co_return !isNew(id);
}

void MenuTutorialsManager::LaunchTutorial(std::string_view lesson) {
  engine::logInfo("#MenuTutorialsManager# LaunchTutorial " + std::string(lesson));
  // A lesson that the player needn't finish (isFree) may still be shown. The new lesson replaces it.
  if (m_CurrentTutorial) m_CurrentTutorial->object().destroy();
  Corvane::Core::GUIMenu& menu = *m_GuiModule->menu();
  // It must hang below the menu: the lesson looks upwards for the GUIMenu to get its overlay and
  // to find the elements of its signposts.
  engine::Object& place = engine::Object::create("Lesson", &menu.object());
  // The place stays switched off until inject() has filled the references of the lesson, so that
  // it doesn't start without them.
  place.setActive(false);
  // The name must belong to a class registered with COMPONENT. One that isn't a MenuTutorialBase
  // would leave null here.
  m_CurrentTutorial = dynamic_cast<Gui::MenuTutorialBase*>(&place.add(*engine::ComponentClass::named(lesson)));
  menu.container().inject(place);
  place.setActive(true);
  m_EventAggregator->Publish(Events::MenuTutorialStartedEvent{});
}

}  // namespace QV::Meta
