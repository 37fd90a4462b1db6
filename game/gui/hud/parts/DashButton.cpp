#include "game/gui/hud/parts/DashButton.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Units.h"
#include "simulation/enums/BattleEffect.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/FixedAsset.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/SimulationConfig.h"
#include "simulation/model/WorldComponents.h"

namespace QV::Gui {

using Game::real;

COMPONENT(DashButton)

static constexpr float DENY_ALPHA = 0.7f, ALLOW_ALPHA = 1;

void DashButton::Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &DashButton::OnUpdateGame); }

void DashButton::onCreated() {
  m_Button->Clicked.add(this, [this](float) {
    DashDone();
    m_LocalInput->SetDash(false);
  });
}

void DashButton::onEnabled() {
  m_Look->setAlpha(DENY_ALPHA);
  m_Cooldown->setAmount(0);
}

DashButton::State DashButton::read(const Game::MatchView& match) {
  const Frame& f = match.frame;
  const RuntimeConfig& config = f.Config();
  const auto* hero = match.get<PlayerCharacter>();
  const auto* live = match.get<LiveData>();
  if (!hero || !live) return {};
  auto secondsSince = [&](int32_t frame) { return f.DeltaTime() * (f.Number - frame); };

  if (const auto* car = f.get<Vehicle>(hero->mount)) {
    if (car->nitroStartFrame < 1) return {.ready = true, .inCar = true};
    const Fixed left = config.vehicleNitroColldown + config.vehicleNitroDuration - secondsSince(car->nitroStartFrame);
    return {.ready = left <= 0, .cooldown = Game::partOf(left, config.vehicleNitroColldown), .inCar = true};
  }
  const Fixed dashes = config.IsBattleEffectActive(BattleEffect::DoubleDash)
                           ? assetOf<BattleEffectsConfig>(f).value(BattleEffect::DoubleDash)
                           : Fixed(1);
  State state{.ready = hero->dashNum < dashes};
  if (!state.ready) {
    const uint8_t team = live->myOwner.valid() ? f.Global().playerHolders[live->myOwner].team : NO_TEAM;
    state.cooldown = 1 - Game::partOf(secondsSince(hero->dashEndFrame), f.GetDashCooldown(team));
  }
  const auto* ability = match.get<PlayerAbilityManager>();
  if (ability && ability->HaveActive(PlayerAbility::Minigun)) state.ready = false;  // too heavy to dash with
  return state;
}

void DashButton::OnUpdateGame(const Game::MatchView& match) {
  const State state = read(match);
  const auto& colors = Graphic::ColorPreset::get();
  const bool isCharged = state.cooldown <= 0;
  const float goal = state.ready ? ALLOW_ALPHA : DENY_ALPHA, step = engine::Time::delta();
  m_Look->setAlpha(m_Look->alpha() + std::clamp(goal - m_Look->alpha(), -step, step));
  m_Cooldown->setAmount(engine::clamp01(state.cooldown));
  m_Icon->setSprite(state.inCar ? "hud-nitro" : "hud-dash");
  m_Icon->setColor(isCharged ? colors.azure : colors.white.withAlpha(0.65f));
  m_Icon->object().setLocalScale(engine::Vector3::one() * (isCharged ? 1 : 0.75f));
  m_BlackRdyHighlight->setActive(isCharged);
  m_Button->setEnabled(match.isLocal && state.ready);
}

}  // namespace QV::Gui
