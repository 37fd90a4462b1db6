/*
 * Shows a hero's state on his body: a tint, glowing hands, an effect that follows him, and the
 * material that makes him see-through. show() works these out from the current frame, apart from
 * the material, which dress() sets from an opacity it is given. Effects are rented from the pool
 * and kept while they are needed, so repeated calls don't start them again. end() has to stop them
 * when the hero's view is done, because they are looped.
 */
#include "game/match/entities/HeroGlow.h"

#include "framework/presets/ColorPreset.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GamePool.h"
#include "simulation/model/AbilityComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/RuntimePlayer.h"
#include "simulation/model/StatusComponents.h"
#include "simulation/model/WeaponComponents.h"

using namespace engine;

namespace QV::Game {

namespace {
bool isRunning(const PlayerAbilityManager* ability, PlayerAbility kind) { return ability && ability->HaveActive(kind); }

// The tint of the hero's body. Null: he has none.
const Color* tintOf(const Moment& moment, EntityRef hero, bool isFriend) {
  const auto& colors = Graphic::ColorPreset::get();
  const auto* undying = moment.now.get<Undying>(hero);
  // Being undying comes before any ability's tint, and is the same colour for friend and enemy. In
  // the end frame itself it is already over.
  if (undying && undying->endFrame > moment.now.Number) return &colors.undyingEffectColor;
  const auto* ability = moment.now.get<PlayerAbilityManager>(hero);
  for (PlayerAbility kind : {PlayerAbility::Wunderwaffe, PlayerAbility::WraithDrone, PlayerAbility::Charge})
    if (isRunning(ability, kind)) return isFriend ? &colors.rikoAbilityFriendlyColor : &colors.rikoAbilityEnemyColor;
  return nullptr;
}

// The effect that goes along with a hero while he uses his ability.
std::string_view effectOf(const PlayerAbilityManager* ability, bool isFriend) {
  // An empty name means no effect, and makes follow() stop the one that plays.
  if (!ability || ability->playerAbilityRemainingDuration <= 0) return "";
  switch (ability->playerAbility) {
    case PlayerAbility::Wunderwaffe: return isFriend ? "Riko-Ability" : "Riko-Ability-enemy";
    case PlayerAbility::Charge: return isFriend ? "Leon-Ability" : "Leon-Ability-enemy";
    case PlayerAbility::SpeedUp: return "Lockheart-Ability";
    case PlayerAbility::MakeItRain: return "Jenn-Ability";
    case PlayerAbility::Minigun: return "Dutch-Ability";
    default: return "";
  }
}

bool isBerserk(const Moment& moment, const LiveData& live) {
  const RuntimePlayer* player = moment.now.GetPlayerOrBotDataWithCheck(live.myOwner);
  // Full health ends the rage, whatever boosters the player has. Below it, one of the three
  // boosters is enough.
  if (!player || live.hp >= live.maxHP) return false;
  for (BoosterType type :
       {BoosterType::BerserkerDamage, BoosterType::BerserkerRateOfFire, BoosterType::BerserkerReloading})
    if (player->boosters.GetBoosterTier(type) > 0) return true;
  return false;
}

// The colour in which the hero's hands glow. Null: they don't glow.
const Color* orbOf(const Moment& moment, EntityRef hero) {
  const auto& colors = Graphic::ColorPreset::get();
  const auto* live = moment.now.get<LiveData>(hero);
  if (!live || live->hp == 0) return nullptr;  // a clone may outlive its hero
  const auto* boost = moment.now.get<DamageBoost>(hero);
  const int now = moment.now.Number;
  // The boost has three separate end frames, and one that lies ahead is enough for the glow.
  const bool isBoosted =
      boost && (boost->playerEndFrame > now || boost->zombieEndFrame > now || boost->bothEndFrame > now);
  const bool isAngry = isBerserk(moment, *live);
  if (isBoosted) return isAngry ? &colors.CombinedOrb : &colors.bloodthirstsOrb;
  return isAngry ? &colors.berserkerOrb : nullptr;
}
}  // namespace

float alphaOfHidden(const Frame& frame, const ::AimHelper& aim, float least) {
  // Opacity is 0.7 after a shot and falls to `least` in a quarter of a second once the configured
  // time is over. If that were 1 second, the fall would last from 1 to 1.25 seconds after the
  // shot, with the middle value at 1.125.
  const float sinceShot = float(frame.Number - aim.lastShootFrame) / float(frame.updateRate());
  return mix(0.7f, least, clamp01(4 * (sinceShot - real(frame.Config().invisibleDenyAfterShootTime))));
}

static constexpr float GHOST = 0.44f;  // opacity of the material "Ghost" itself

void HeroGlow::dress(Figure& body, Model& disguise, float alpha, bool isTransformed, bool isOwn) {
  // The disguise and the body are never seen together, and with an alpha of 0 neither is.
  disguise.setEnabled(alpha > 0 && isTransformed);
  const std::string_view material = alpha < 1 ? "Ghost" : isOwn ? "Own" : "Fighter";
  // The stored name is replaced while it is compared, so the material is set only when it changes.
  const bool isOther = std::exchange(m_Material, material) != material;
  // The ghost material is see-through by itself, so alpha is divided by its opacity: 0.22 becomes
  // 0.5, and from 0.44 on the colour is fully opaque.
  const Color color = Color().withAlpha(alpha < 1 ? std::min(alpha / GHOST, 1.f) : 1);
  // Guns vanish with the body: one in the air would give a hidden hero away.
  for (Model* part : {static_cast<Model*>(&body), body.held("HandR"), body.held("HandL"), body.held("Back")}) {
    // A joint may hold nothing.
    if (!part) continue;
    part->setEnabled(alpha > 0 && !isTransformed);
    part->setColor(color);
    if (isOther) part->setMaterial(material);
  }
}

void HeroGlow::show(const Moment& moment, EntityRef hero, Figure& body, GamePool& pool, bool isFriend, bool isSeen) {
  const Color* own = tintOf(moment, hero, isFriend);
  // Without a tint the alpha is 0. Orbs and effects of a hero who isn't seen are stopped, as they
  // would show where he is.
  tint = own ? own->withAlpha(0.35f) : Color{1, 1, 1, 0};
  shine(body, pool, isSeen ? orbOf(moment, hero) : nullptr);
  follow(body, pool, isSeen ? effectOf(moment.now.get<PlayerAbilityManager>(hero), isFriend) : "");
}

void HeroGlow::shine(Figure& body, GamePool& pool, const Color* color) {
  static constexpr std::string_view HANDS[] = {"HandL", "HandR"};
  for (size_t i = 0; i < m_Orbs.size(); i++) {
    if (!color) {
      if (m_Orbs[i]) m_Orbs[i]->StopPlay();
      m_Orbs[i] = nullptr;
      continue;
    }
    Object* hand = body.joint(HANDS[i]);
    // An orb is rented once and then kept. If the joint or the pool gave nothing, the next call
    // tries again.
    if (!m_Orbs[i] && hand) {
      m_Orbs[i] = pool.Rent<PooledParticle>("HandOrbEffect");
      if (m_Orbs[i]) m_Orbs[i]->PlayLooped(hand->position(), {}, hand, false);
    }
    // Set in each call, since the colour can change while the orb plays, as when a boosted hero
    // becomes angry too.
    if (m_Orbs[i]) m_Orbs[i]->setColor(*color);
  }
}

void HeroGlow::follow(Figure& body, GamePool& pool, std::string_view effect) {
  // The same effect plays on; starting it anew in each update would never let it get past its
  // beginning.
  if (m_Effect == effect) return;
  if (m_CharacterParticles) m_CharacterParticles->StopPlay();
  m_CharacterParticles = effect.empty() ? nullptr : pool.Rent<PooledParticle>(effect);
  if (m_CharacterParticles) m_CharacterParticles->PlayLooped(body.object().position(), {}, &body.object(), false);
  // Remembered even if the pool gave nothing, so there is no new try until the effect changes.
  m_Effect = effect;
}

void HeroGlow::end() {
  for (auto& orb : m_Orbs) {
    if (orb) orb->StopPlay();
    orb = nullptr;
  }
  if (m_CharacterParticles) m_CharacterParticles->StopPlay();
  m_CharacterParticles = nullptr;
  // If the name stayed, follow() would take the same effect for one that still plays, and wouldn't
  // start it when the view is used again.
  m_Effect.clear();
}

}  // namespace QV::Game
