#pragma once
#include "engine/world/MeshImage.h"
#include "framework/gui/WindowKit.h"
#include "game/flow/events/RewardEvents.h"
#include "game/gui/widgets/CrateParticlesGui.h"
#include "game/gui/widgets/RewardGui.h"

namespace QV::Meta {
class CratesManager;
class PlayerManager;
}  // namespace QV::Meta

namespace QV::Gui {
struct CrateOdds;

// Shows a crate, and what it may hold with which chance. The template of a window includes it by this line:
//
//   Content crate-content
class CrateContentGui : public GUIElement {
 public:
  NEEDS(m_LegendsManager, m_CratesManager, m_PlayerManager)
  void show(const std::string& crateId) { show(Events::OpenCrateContent{crateId}); }
  void show(const Events::OpenCrateContent& wanted);
  void Initialize() override;
  // Fits the window's height to the list of odds, of which up to three rows are seen at once. `around` is the height of
  // everything else in the window.
  void fit(Rect& window, float around) const;
  FIELDS(m_Crate, m_Ground, m_Sparkle, m_Description, m_Way, m_Reached, m_Next, m_Note, m_Restart, m_Claimed, m_View,
         m_Odds)

 private:
  std::vector<CrateOdds> oddsOfCapsule(const std::string& capsule) const;
  std::string raritiesOf(const std::string& capsule) const;
  void showWay();

  Ref<Meta::LegendsManager> m_LegendsManager;
  Ref<Meta::CratesManager> m_CratesManager;
  Ref<Meta::PlayerManager> m_PlayerManager;
  Events::OpenCrateContent m_Wanted;
  Ref<MeshImage> m_Crate;
  Ref<Image> m_Ground;
  Ref<CrateParticlesGui> m_Sparkle;
  Ref<Label> m_Description, m_Reached, m_Next, m_Note;
  Ref<Bar> m_Way;
  Ref<TimeUpdater> m_Restart;
  Ref<Object> m_Claimed, m_View;
  Ref<RowList> m_Odds;
};

}  // namespace QV::Gui
