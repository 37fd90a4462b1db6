#pragma once
// The boosters of the hero whom the camera shows: a number that opens their list, and a card that flies in when a
// booster takes effect.

#include <deque>
#include <map>

#include "framework/basics/TweenManager.h"
#include "framework/device/SoundsManager.h"
#include "framework/gui/WindowKit.h"
#include "framework/tables/TablesModule.h"
#include "game/heroes/HeroTexts.h"
#include "game/heroes/roster/BoosterCatalogue.h"
#include "game/match/hub/SimGuiUpdater.h"

namespace QV::Meta {
class BoostersManager;
}

namespace QV::Gui {

class IngameInfoWidget;

struct IngameBooster {
  BoosterType type;
  Meta::HeroText text;
  Color color;  // of its rarity
};

class BoostersListInfo : public Component {
 public:
  void Construct(LocalizationModule& localization) { m_Localization = &localization; }
  void onCreated() override;
  void onDisabled() override { ToggleOpen(false); }
  void ForceUpdate(const std::vector<IngameBooster>& boosters);
  FIELDS(m_Count, m_Arrow, m_Rows)

 private:
  void ToggleOpen(bool isOpen);
  Ref<Label> m_Count;
  Ref<Image> m_Arrow;  // up while the list is open, else down
  Ref<Tiles> m_Rows;
  Ref<LocalizationModule> m_Localization;
  std::vector<IngameBooster> m_Boosters;
  bool m_IsOpen = false;
};

// Shows the boosters' cards one after the other: at the start those of which the match won't tell, the others each time
// that they take effect.
class BoosterCardAnimationController : public Component {
 public:
  NEEDS(m_SoundsManager)
  void Initialize(const std::vector<IngameBooster>& boosters);
  void OnTriggeredBoosterEffect(BoosterType type);
  void onDisabled() override;
  FIELDS(m_Plate, m_Icon, m_Name, m_White, m_ShownLater)

 private:
  void CheckQueue();
  void animate();
  void end();  // called when a card has left: the next one comes

  Ref<Image> m_Plate, m_Icon, m_White;
  Ref<Label> m_Name;
  std::vector<BoosterType> m_ShownLater;  // those for which there is EventTriggerBoosterEffect
  OptionalRef<SoundsManager> m_SoundsManager;
  std::map<BoosterType, IngameBooster> m_LookupTable;
  std::map<BoosterType, double> m_LastFired;
  std::deque<IngameBooster> m_ProcessingQueue;
  bool m_AlreadyShown = false;  // whether the cards of the start had their turn
  bool m_IsBusy = false;
  Sequence m_Shown;
};

class BoosterIngameWidget : public GUIWidget {
 public:
  NEEDS(m_Tables, m_BoostersManager)
  void Construct(Game::SimGuiUpdater& updater);
  void Initialize() override;
  void onDisabled() override;
  void OnUpdateGame(const Game::MatchView& match);

  bool forceHidden = false;  // for tutorials, and until the player has unlocked boosters
  FIELDS(m_WidgetContent, m_BoostersInfoPanel, m_BoosterCard)

 private:
  std::vector<IngameBooster> boostersOf(const RuntimePlayer& player) const;

  Ref<Group> m_WidgetContent;
  Ref<BoostersListInfo> m_BoostersInfoPanel;
  Ref<BoosterCardAnimationController> m_BoosterCard;
  Ref<TablesModule> m_Tables;
  OptionalRef<Meta::BoostersManager> m_BoostersManager;
  std::optional<BoosterCatalogue> m_Catalogue;
  EntityRef m_ShowedFor;
  PlayerRef m_ShowedPlayer;
  EventSubscription m_OnTriggerBoosterEvent;
};

}  // namespace QV::Gui
