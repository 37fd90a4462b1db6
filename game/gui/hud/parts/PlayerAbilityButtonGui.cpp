/*
 * Turns the state of a hero's ability into the look of one button and animates the moments when it
 * becomes ready or starts to charge. In each update OnUpdateGame has read() sum up the match in a
 * State, stores the index and whether a press is allowed, and hands the State to SetCharge.
 * SetCharge compares it with the readiness seen last: a change for the same player is animated,
 * while a change of player sets the final look at once. The tweens share m_Tweens, so older ones
 * are ended before new ones touch the same parts; only the arrows have a tween of their own.
 */
#include "game/gui/hud/parts/PlayerAbilityButtonGui.h"

#include "engine/core/ComponentClass.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Units.h"
#include "simulation/combat/HeroConfigs.h"
#include "simulation/combat/heroes/Apex.h"
#include "simulation/combat/heroes/Zoe.h"
#include "simulation/model/FixedAsset.h"

namespace QV::Gui {

using namespace engine;
using Game::partOf;
using Game::real;
using Graphic::ColorPreset;

COMPONENT(PlayerAbilityButtonGui)

// ---- What the button shows

PlayerAbilityButtonGui::State PlayerAbilityButtonGui::read(const Game::MatchView& match,
                                                           const PlayerAbilityManager& hero) {
  const Frame& f = match.frame;
  const ColorPreset& colors = ColorPreset::get();
  // The icon isn't named here, so the car and the drone both get State's default one. readHero
  // builds a State of its own.
  State state{.charging = colors.azure, .ready = colors.gold};
  // While a car or a drone counts down to its explosion, the button shows the time left and can't be pressed.
  auto countDown = [&](int frames, Fixed seconds) {
    // Zero frames mean that no countdown runs, and the button is ready. With 90 frames left at 30
    // updates a second, the button is blocked, its charging ring is empty and 3 seconds remain.
    state.isActive = frames == 0;
    state.charge = frames ? 1 : 0;
    state.remaining = float(frames) / float(f.updateRate());
    state.duration = real(seconds);
  };
  // The car comes before the drone, and both before the hero's own ability: the first that applies
  // decides what a press does.
  const auto* character = match.get<PlayerCharacter>();
  if (character && character->mount) {
    state.index = PlayerAbilityManager::VEHICLE_SELF_DESTRUCT;
    // A mount without a Vehicle component has no countdown here, and the button keeps State's
    // defaults: active and fully charged.
    if (const auto* car = f.get<Vehicle>(character->mount))
      countDown(car->framesToDetonate, f.Config().vehicleAutodestructionTimer);
    return state;
  }
  if (hero.controlledEntity) {
    if (const auto* drone = f.get<WraithDrone>(hero.controlledEntity))
      countDown(drone->framesToExplode, assetOf<HeroConfigs>(f).of<ZoeConfig>().explosionTimer);
    return state;
  }
  return readHero(match, hero);
}

PlayerAbilityButtonGui::State PlayerAbilityButtonGui::readHero(const Game::MatchView& match,
                                                               const PlayerAbilityManager& hero) {
  const ColorPreset& colors = ColorPreset::get();
  // The timer runs down to 0, so `charge` shrinks while the ability recovers. With a quarter of
  // the cooldown left, SetCharge fills the ring to 0.75.
  const bool isReady = hero.playerAbilityTimer <= 0;
  State state{.icon = "ability-" + std::string(nameOf(hero.playerAbility)),
              .charge = partOf(hero.playerAbilityTimer, hero.playerAbilityCooldown),
              .charging = hero.HasAbility(PlayerAbility::HammerTime) ? colors.rageRed : colors.azure,
              .ready = colors.gold};
  if (!hero.HasAbility(PlayerAbility::BioticField)) {
    // An ability that can be cancelled keeps the button active while it runs, though its timer may
    // not have run out.
    state.canCancel =
        hero.playerAbilityRemainingDuration > 0 && PlayerAbilityManager::CanCancelAbility(hero.playerAbility);
    state.isActive = isReady || state.canCancel;
    state.remaining = real(hero.playerAbilityRemainingDuration);
    state.duration = real(hero.playerAbilityDuration);
    return state;
  }
  // This ability is a field that always runs. The button switches it between healing and damage.
  state.isActive = hero.playerAbilityCustomCounter <= 0;
  const bool heals = hero.playerAbilitySpecialValue == int(BioticField::HEAL);  // the field's mode
  // The mode is part of the icon's name, so OnUpdateGame notices the switch and loads the other
  // sprite.
  state.icon += heals ? "Heal" : "Damage";
  state.charging = state.ready = heals ? colors.apexAbilityGreen : colors.apexAbilityBlue;
  const auto* live = match.get<LiveData>();
  const RuntimePlayer* player = live ? match.frame.GetPlayerOrBotDataWithCheck(live->myOwner) : nullptr;
  // The wait here is the one between two switches, and the owner's perks go into its length.
  // Without player data, default perks are used. The duration stays 0, so the second ring is
  // hidden.
  state.charge = partOf(
      hero.playerAbilityCustomCounter,
      assetOf<HeroConfigs>(match.frame).of<ApexConfig>().GetSwitchCooldown(player ? player->perks : HeroPerks()));
  return state;
}

// ---- How the button's parts change

void PlayerAbilityButtonGui::OnUpdateGame(const Game::MatchView& match) {
  // A button that was switched off under forceDeny has to stay off; the setActive below would
  // bring it back.
  if (forceDeny && !object().isSwitchedOn()) return;
  const auto* hero = match.get<PlayerAbilityManager>();
  object().setActive(hero);
  if (!hero) return;
  const State state = read(match, *hero);
  m_Index = state.index;
  m_Active = match.isLocal && state.isActive;  // a player who only watches can't use the button
  // m_ForPlayer is empty after onDisabled, so the first update of a shown player counts as a
  // change of player too.
  const bool isOther = std::exchange(m_ForPlayer, match.shown) != match.shown;
  if (std::exchange(m_LoadedFor, state.icon) != state.icon) m_Icon->setSprite(state.icon);
  SetCharge(state, isOther);
  m_DurationProgress->object().setActive(state.duration > 0);
  if (state.duration > 0) m_DurationProgress->setAmount(state.remaining / state.duration);
  m_TapToCancel->setActive(state.canCancel && m_Active);
  // The arrows belong to the hero's own field, so they disappear while the button serves a car or
  // a drone.
  m_ApexArrows->setActive(state.index == PlayerAbilityManager::HERO_ABILITY &&
                          hero->HasAbility(PlayerAbility::BioticField) && !hero->controlledEntity);
}

void PlayerAbilityButtonGui::SetCharge(const State& state, bool isOther) {
  const bool isReady = state.charge <= 0;
  m_ChargingProgress->setAmount(1 - clamp01(state.charge));
  m_ChargingProgress->setColor((isReady ? state.ready : state.charging).withAlpha(isReady ? 1 : 0.75f));
  // The flag is stored before the branches, so after a change of player the next update compares
  // with the new player's state.
  const bool wasReady = std::exchange(m_WasReady, isReady);
  if (isOther) {  // only the camera has changed: nothing is animated
    // Tweens begun for the former player would go on changing the icon and the glow, so they are
    // stopped before the final values are set.
    m_Tweens.KillTweens(false);
    m_Icon->setAlpha(isReady ? 1 : 0.55f);
    m_Icon->object().rect()->setSize(isReady ? m_IconReadySize : m_IconChargingSize);
    m_BackgroundGlow->setColor(state.ready.withAlpha(isReady ? 0.5f : 0));
    m_AnimationCircle->setAlpha(0);
  } else if (wasReady != isReady) {
    // The old tweens jump to their ends first. Otherwise a quick change back would leave two
    // tweens pulling at the same icon.
    m_Tweens.CompleteTweens(true);
    isReady ? finishCharging(state) : startCharging(state);
  }
}

void PlayerAbilityButtonGui::finishCharging(const State& state) {
  play(m_RechargedSound);
  Rect& icon = *m_Icon->object().rect();
  m_Tweens.Add(fadeTo(*m_Icon, 1, 1 / 6.f));
  // The icon overshoots and settles: from 131 to 170 * 1.4 = 238 and back to 170 with the default
  // sizes, in 0.4 seconds.
  m_Tweens.Add(Sequence(this)
                   .append(sizeTo(icon, m_IconReadySize * 1.4f, 4 / 15.f))
                   .append(sizeTo(icon, m_IconReadySize, 2 / 15.f)));
  m_Tweens.Add(colorTo(*m_BackgroundGlow, state.ready.withAlpha(0.5f), 0.2f));
  // The last run left the circle large and transparent, so its colour and scale are set anew
  // before it grows and fades again.
  m_AnimationCircle->setColor(state.ready);
  m_AnimationCircle->object().setLocalScale(Vector3::one());
  m_Tweens.Add(fadeTo(*m_AnimationCircle, 0, 0.75f));
  m_Tweens.Add(scaleTo(m_AnimationCircle->object(), 3.75f, 0.75f).ease(Ease::OutCubic));
}

void PlayerAbilityButtonGui::startCharging(const State& state) {
  // The end values match those that SetCharge sets without animation for a charging ability; the
  // two places have to change together.
  m_Tweens.Add(fadeTo(*m_Icon, 0.55f, 1 / 6.f));
  m_Tweens.Add(sizeTo(*m_Icon->object().rect(), m_IconChargingSize, 4 / 15.f));
  m_Tweens.Add(colorTo(*m_BackgroundGlow, state.ready.withAlpha(0), 0.2f));
}

// The arrows turn half round each time the player switches the field between healing and damage.
void PlayerAbilityButtonGui::OnDoAbility() {
  if (!m_ApexArrows->isActive()) return;
  // The half turn is relative, so an unfinished one is completed first. If it were cut short,
  // quick presses would leave the arrows askew.
  m_ApexArrowsTween.complete();
  m_ApexArrowsTween = turnBy(*m_ApexArrows, {0, 0, -180}, 0.2f).ease(Ease::InOutSine);
}

void PlayerAbilityButtonGui::onDisabled() {
  AbilityButtonGui::onDisabled();
  // Forgetting the player makes the next update set the look at once, without the sound and the
  // animation of a fresh recharge.
  m_ForPlayer = {};
  m_Tweens.CompleteTweens(true);
  m_ApexArrowsTween.complete();
}

}  // namespace QV::Gui
