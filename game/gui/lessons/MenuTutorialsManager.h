#pragma once
// Decides which lesson the player gets, one at a time: on the main screen in turn with the other windows that open
// there by themselves (IDueAtHome), on other screens at once. The player's record knows what he has learned. If this
// object is switched off, there are no lessons.

#include "framework/modules/Scene.h"
#include "game/flow/events/IDueAtHome.h"
#include "game/flow/events/IMenuTutorials.h"

namespace Corvane::Core {
class GUIModule;
class TablesModule;
}  // namespace Corvane::Core

namespace QV::Gui {
class MenuTutorialBase;
}

namespace QV::Meta {
class BoostersManager;
class CratesManager;
class LegendsManager;
class ModeSlotsManager;
class PlayerManager;
class WeaponAttachmentsManager;
enum class TutorialId : int32_t;

class MenuTutorialsManager : public Corvane::Core::GameManager, public IMenuTutorials, public IDueAtHome {
 public:
  NEEDS(m_GuiModule, m_Configs, m_PlayerManager, m_LegendsManager, m_CratesManager, m_ModeSlotsManager,
        m_WeaponAttachmentsManager, m_BoostersManager)
  engine::Task<> InitAsync() override;
  void DoUpdate() override;

  bool tutorialInProgress() const override;
  bool isTeaching() const override { return bool(m_CurrentTutorial); }
  PlayerLegend* hero() const override;

  DueOrder order() const override { return DueOrder::Lesson; }
  bool isDue() const override;
  engine::Task<bool> Show() override;

 private:
  std::string_view dueAtHome() const;  // class of the lesson that is due on the main screen; empty: none
  std::string_view dueElsewhere() const;
  bool isNew(TutorialId id) const;
  // Whether the player has played exactly as many battles as this row of the tables says.
  bool isBattle(const char* row) const;
  bool canShowCrateTutorial() const;
  bool hasBoosterToPutIn(PlayerLegend& hero) const;
  void LaunchTutorial(std::string_view lesson);

  engine::Ref<Corvane::Core::GUIModule> m_GuiModule;
  engine::Ref<Corvane::Core::TablesModule> m_Configs;
  engine::Ref<PlayerManager> m_PlayerManager;
  engine::Ref<LegendsManager> m_LegendsManager;
  engine::Ref<CratesManager> m_CratesManager;
  engine::Ref<ModeSlotsManager> m_ModeSlotsManager;
  engine::Ref<WeaponAttachmentsManager> m_WeaponAttachmentsManager;
  engine::Ref<BoostersManager> m_BoostersManager;
  engine::Ref<PlayerLegend> m_PathOf;                    // the hero whose path the player opened last
  engine::Ref<Gui::MenuTutorialBase> m_CurrentTutorial;  // part of the menu, and destroyed with it
  bool m_IsLoading = false;
};

}  // namespace QV::Meta
