#include "game/gui/hud/screens/SpectateScreen.h"

#include "simulation/field/CompareHelpers.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"

namespace QV::Gui {

COMPONENT(SpectateScreen)
OPERATION(SpectateScreen, changePlayer)

void SpectateScreen::Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &SpectateScreen::OnUpdateGame); }

void SpectateScreen::Initialize() {
  m_ChangePlayer = false;
  m_ShownFor.reset();
  m_Respawn->setActive(false);
  m_WaitForRevive->setActive(false);
  m_Forgotten.kill();
  m_BeatenBy->object().setActive(false);
}

void SpectateScreen::ShowAfter(const EndGameScreenData& death) {
  constexpr float LENGTH = 4;  // seconds
  ShowScreen();
  m_KilledBy->show(death);
  m_BeatenBy->object().setActive(death.killedByData != nullptr);
  m_BeatenBy->setAlpha(1);
  m_Forgotten = fadeTo(*m_BeatenBy, 0, 0.3f).delay(LENGTH);
}

// While the player's team fights on, there is no exit: if he left, he would lose the rewards of the match.
void SpectateScreen::OnBack() {
  if (m_Exit->isSwitchedOn() && m_Control) m_Control->EndGame(false);
}

void SpectateScreen::OnUpdateGame(const Game::MatchView& match) {
  const bool isTeamGame = match.frame.Config().IsTeamGame();
  if (std::exchange(m_ChangePlayer, false) && !ShowNextSpectate(match, isTeamGame) && isTeamGame)
    ShowNextSpectate(match, false);
  leaveFallen(match);
  m_Others->setActive(match.frame.Config().GetPlayersInTeam() > 2);
  if (m_GuiModule->newScreen.get() == this) showExit(match);  // no button comes up while the screen closes
  if (m_ShownFor != match.shown) showPlayer(match);
  m_ShownFor = match.shown;
  showRespawn(match);
}

// In modes in which heroes come back, a fallen hero lies on the ground until then, and the camera would wait beside
// him. So after some seconds it goes over to a teammate.
void SpectateScreen::leaveFallen(const Game::MatchView& match) {
  constexpr int STAYS = 3;  // seconds
  const auto* live = match.get<LiveData>();
  if (m_ShownFor != match.shown || !live || live->hp > 0) m_LastAlive = match.frame.Number;
  const bool isLong = match.frame.Number >= m_LastAlive + STAYS * match.frame.updateRate();
  // The camera goes over to a teammate only, never to an enemy.
  if (isLong && match.frame.Config().AllowRespawn()) ShowNextSpectate(match, true);
}

// Shows the next living hero after the one on the screen; after the last comes the first.
bool SpectateScreen::ShowNextSpectate(const Game::MatchView& match, bool onlyTeamMates) {
  std::vector<std::pair<EntityRef, PlayerRef>> heroes;
  for (auto [entity, character, live] : match.frame.each<PlayerCharacter, LiveData>())
    if (live.hp > 0 && live.myOwner.valid() &&
        (!onlyTeamMates || CompareHelpers::IsInSameTeam(match.frame, match.local, live.myOwner)))
      heroes.push_back({entity, live.myOwner});
  if (heroes.empty()) return false;
  auto now = std::ranges::find(heroes, match.shown, &std::pair<EntityRef, PlayerRef>::first);
  auto next = now == heroes.end() || now + 1 == heroes.end() ? heroes.begin() : now + 1;
  const auto [entity, player] = *next;
  m_PlayerCamera->ShowForPlayer(entity, player, player == match.local, match.frame.Global().playerHolders[player].team,
                                !onlyTeamMates);
  return true;
}

// Whether the player, or his whole team, is out for good. Only a verified place counts: a predicted one may be taken
// back, and he would get no result if he left before.
static bool hasPlace(const Game::MatchView& match) {
  if (!match.local.valid()) return false;
  const auto& data = match.verified.Global().playerHolders[match.local].modeData;
  const auto* solo = data.get<DeathmatchSpecific>();
  const auto* team = data.get<TeamDeathmatchSpecific>();
  return (solo && solo->endPlace) || (team && team->endPlace);
}

void SpectateScreen::showExit(const Game::MatchView& match) {
  const auto* live = match.get<LiveData>();
  // Without `live`, the camera shows no hero. In modes with respawns, the player is about to return, and needs no exit.
  const bool mayReturn = live ? CompareHelpers::IsInSameTeam(match.frame, match.local, live->myOwner)
                              : match.frame.Config().AllowRespawn();
  m_Exit->setActive(!mayReturn || hasPlace(match));
}

void SpectateScreen::showPlayer(const Game::MatchView& match) {
  const auto* live = match.get<LiveData>();
  if (live && live->myOwner == match.local) live = nullptr;  // the player has just fallen, and still sees himself
  const auto canHelp = [&](const PlayerHolder& holder) {
    return holder.state == PlayerState::Live && CompareHelpers::IsInSameTeam(match.frame, match.local, holder.player);
  };
  m_WaitForRevive->setActive(live && !m_Exit->isSwitchedOn() && match.frame.Config().CanRevive() &&
                             std::ranges::any_of(match.frame.players(), canHelp));
  m_Plate->setEnabled(live);
  m_Face->object().setActive(live);
  if (live) m_Face->setMesh(m_Resources->GetPlayerSkinName(match, live->myOwner));
  const std::string name = live ? m_Resources->GetPlayerName(match, live->myOwner) : "";
  m_PlayerName->setText(name);
  m_LegendName->setText(live ? playedAs(*m_Localization, name, m_Resources->GetHeroName(match, live->myOwner)) : "");
}

void SpectateScreen::showRespawn(const Game::MatchView& match) {
  const Frame& f = match.frame;
  m_Respawn->setActive(f.Config().AllowRespawn() && match.local.valid());
  if (!m_Respawn->isSwitchedOn()) return;
  const int left = f.Config().GetRespawnFrame(f.Global().playerHolders[match.local]) - f.Number;
  m_Counter->setText(std::to_string(std::max(0, (left - 1 + f.updateRate()) / f.updateRate())));
}

}  // namespace QV::Gui
