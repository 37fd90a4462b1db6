// The members of the player's party, who stand beside his hero on the main screen.
#include "engine/interface/Group.h"
#include "engine/world/MeshImage.h"
#include "framework/presets/ColorPreset.h"
#include "game/flow/events/IGameFlow.h"
#include "game/flow/events/IParty.h"
#include "game/flow/events/OpenProfile.h"
#include "game/flow/player/DatabasePlayerData.h"
#include "game/gui/widgets/MainScreenButtonBase.h"
#include "game/heroes/LegendsManager.h"

namespace QV::Gui {
using Meta::DatabasePlayerInfo;

// A member of the party, with his hero, and whether he is ready. A member who isn't back from a battle yet is pale. The
// leader can send members away.
class PlayerDetailsGui : public GUIElement {
 public:
  NEEDS(m_LegendsManager, m_Party, m_GameFlowManager)
  void show(int index) {
    constexpr float AWAY_ALPHA = 0.6f;
    m_ScreenIndex = index;
    const DatabasePlayerInfo* mate = m_Party ? m_Party->GetTeamMate(index) : nullptr;
    const auto* hero = mate ? m_LegendsManager->GetPlayerLegend(mate->selectedHero) : nullptr;
    object().setActive(hero);  // a member with a hero whom this program doesn't know isn't shown
    if (!hero) return;
    const auto look = m_LegendsManager->GetLegend({hero->ability(), uint8_t(mate->selectedSkin)});
    m_PlayerId = mate->playerId;
    get<Group>()->setAlpha(mate->isOnline ? 1 : AWAY_ALPHA);
    const Color color = Graphic::ColorPreset::get().GetInPartyColor(mate->inTeamIndex);
    m_Face->setMesh(look.skinName());
    m_PlayerName->setText(mate->name);
    m_PlayerName->setColor(color);
    m_Frame->setColor(color);
    m_LegendName->setText(hero->name());
    m_HeroLevel->setText(NumberFormatting::Format(mate->selectedHeroLevel));
    m_LeaderIcon->setActive(mate->isLeader());
    m_ReadyCheck->object().setActive(!mate->isLeader());
    m_KickButton->setActive(m_GameFlowManager->inTeamIndex() == 0);
    if (std::exchange(m_IsReady, mate->isReady) != mate->isReady) fadeTo(*m_ReadyCheck, readiness(), 0.35f).unscaled();
    else m_ReadyCheck->setAlpha(readiness());
  }
  void openProfile() { m_EventAggregator->Publish(Events::OpenProfile{m_PlayerId}); }
  void kick() { m_Party->KickPlayer(m_ScreenIndex); }
  FIELDS(m_Face, m_Frame, m_PlayerName, m_LegendName, m_HeroLevel, m_LeaderIcon, m_ReadyCheck, m_KickButton)

 private:
  float readiness() const { return m_IsReady ? 1 : 0.2f; }

  Ref<Meta::LegendsManager> m_LegendsManager;
  OptionalRef<IParty> m_Party;
  OptionalRef<IGameFlow> m_GameFlowManager;
  int m_ScreenIndex = 0;
  std::string m_PlayerId;
  bool m_IsReady = false;
  Ref<MeshImage> m_Face;
  Ref<Image> m_Frame, m_ReadyCheck;
  Ref<Label> m_PlayerName, m_LegendName, m_HeroLevel;
  Ref<Object> m_LeaderIcon, m_KickButton;
};
COMPONENT(PlayerDetailsGui)
OPERATION(PlayerDetailsGui, openProfile)
OPERATION(PlayerDetailsGui, kick)

// The other members of the player's party, and a button to leave it.
class PartyGui : public MainScreenButtonBase {
 public:
  NEEDS(m_Party, m_GameFlowManager)
  bool isUnlocked() const override { return m_Party && m_GameFlowManager && m_GameFlowManager->isInParty(); }
  void Initialize() override {
    m_Members->show(m_GameFlowManager ? m_GameFlowManager->othersInParty() : 0,
                    [](int i, Object& card) { card.get<PlayerDetailsGui>()->show(i); });
  }
  void ConnectEvents() override { refreshOn<Events::GameStatusChangedEvent>(); }
  void leave() { m_Party->LeaveTeam(); }
  FIELDS(m_Members)

 private:
  OptionalRef<IParty> m_Party;
  OptionalRef<IGameFlow> m_GameFlowManager;
  Ref<Tiles> m_Members;
};
COMPONENT(PartyGui)
OPERATION(PartyGui, leave)

}  // namespace QV::Gui
