#include "game/gui/hud/screens/Hud.h"

#include "framework/gui/Window.h"
#include "game/gui/hud/parts/HudControlsGui.h"
#include "game/gui/hud/parts/TapIndicator.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WeaponComponents.h"
#include "simulation/rules/GameMapData.h"
#include "simulation/rules/PlayZone.h"

namespace QV::Gui {

COMPONENT(ShownIn)
COMPONENT(Hud)

static constexpr int UPDATE_EVERY = 20;  // frames of the match

void Hud::Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &Hud::OnUpdateGame, UPDATE_EVERY); }

void Hud::Initialize() {
  m_IsLaid = false;
  m_Controls->Hide();
  m_RunAwayFromZone->setActive(false);
}

void Hud::OnUpdateGame(const Game::MatchView& match) {
  if (!std::exchange(m_IsLaid, true)) lay(match);
  const auto* place = match.get<Transform2D>();
  m_RunAwayFromZone->setActive(match.isLocal && place &&
                               (!PlayZone(match.frame).IsInMapCircle(place->Position, 0) ||
                                mapData(match.frame).IsInsideOffmapPart(place->Position)));
  const auto* hero = match.get<PlayerAbilityManager>();
  const bool isSteering = hero && hero->controlledEntity;
  if (std::exchange(m_OpacityElementsFaded, isSteering) != isSteering) dim(isSteering);
}

// Each game type has its own parts, and each way to shoot its own buttons.
void Hud::lay(const Game::MatchView& match) {
  const GameType type = match.frame.Config().gameType;
  for (auto* part : object().all<ShownIn>()) part->object().setActive(part->allows(type));
  const auto* aim = match.get<AimData>();
  if (aim) m_Controls->Show(aim->shootingMethod == ShootingVariant::Manual);
  m_IsLaid = aim;  // he may not have landed yet
}

void Hud::dim(bool isDimmed) {
  m_Dimming.kill();
  m_Dimming = fadeTo(*m_OpacityElements, isDimmed ? 0.33f : 1, 0.25f);
}

// The place for a thumb is seen until one lies there.
void Hud::onFrame() {
  const bool isInUse = m_DummyForceHidden || m_MoveIndicator->inactiveTime() < 0.01f;
  m_DummyControls->setAlpha(isInUse ? 0 : std::min(1.f, m_DummyControls->alpha() + Time::delta() * 4));
}

}  // namespace QV::Gui
