/*
 * Keeps the signs over a living thing in step with its health. On each update it compares health
 * and kevlar with the values stored last time, then notes changes, starts flashes, and shows or
 * removes bars, a low-health sign and fire. The signs are rented from the game pool and registered
 * with m_HudAligner, so whatever takes one away must unregister it too. KillNow sets m_IsDead,
 * which keeps bars, indicators and fire from coming back until RespawnedNow, Free or the next
 * Spawn resets it.
 */
#include "game/match/view/DamageableEntity.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/model/StatusComponents.h"

using Line = QV::Graphic::HudElementAligner::Line;

namespace QV::Game {

COMPONENT(DamageableEntity)

// Seconds at least from one flash to the next: in between, a body under steady fire can be recognised. If a large
// one flashed more than three times a second, it could bring on a fit in people with photosensitive epilepsy.
static constexpr double EACH_FLASH = 0.35;

void DamageableEntity::Spawn(const Moment& moment) {
  if (const auto* live = its<LiveData>(moment)) {
    m_IsFriendlyToCamera = m_PlayerCamera->IsFriendly(moment, live->myOwner);
    // Starting from the current values keeps the first update from taking the health it spawns
    // with for a change or a wound.
    m_LastHp = live->hp;
    m_LastKevlar = live->kevlar;
    m_LastChangeFrame = 0;
    m_CanShowHealthBar = true;
    const auto* certain = moment.verified.get<LiveData>(entityRef);
    m_IsDead = certain && certain->hp == 0 && certain->DestroyTimer > 0;  // it died before this view was made
    BeforeFullySpawn(moment, *live);
  }
  SimObjectPooled::Spawn(moment);
}

void DamageableEntity::UpdateItem(const Moment& moment) {
  SimObjectPooled::UpdateItem(moment);
  if (const auto* live = its<LiveData>(moment)) {
    const bool isFriend = m_PlayerCamera->IsFriendly(moment, live->myOwner);
    // The new side is stored before the call, because nameColor reads m_IsFriendlyToCamera.
    if (std::exchange(m_IsFriendlyToCamera, isFriend) != isFriend) FriendlyToCameraChanged(moment, live->myOwner);
    if (live->hp != m_LastHp || live->kevlar != m_LastKevlar) m_LastChangeFrame = moment.now.Number;
    // The sum counts, so a shift between the two is no wound: from 80 health and 20 kevlar to 90
    // and 10 gives no flash, to 80 and 10 gives one. This has to be worked out before the last
    // values are overwritten below.
    const bool isHurt = live->hp + live->kevlar < m_LastHp + m_LastKevlar;
    // After a flash at 10.0 s, a hit at 10.2 s starts no new one, but a hit at 10.4 s does.
    if (isHurt && engine::Time::now() > m_HurtTime + EACH_FLASH) m_HurtTime = engine::Time::now();
    m_LastHp = live->hp;
    m_LastKevlar = live->kevlar;
    UpdateBars(moment, *live);
  }
  burn(moment);
}

engine::Color DamageableEntity::flashOr(engine::Color tint) const {
  // Seconds. The flash of the hero whom the camera shows is shorter: he mustn't be red all the time that he is under
  // fire.
  const bool isShown = entityRef == m_PlayerCamera->showedFor;
  // left runs from 1 down to 0 over the flash. For an entity that isn't shown, 0.07 s is halfway:
  // left is 0.5 and the cover's alpha 0.375.
  const float length = isShown ? 0.07f : 0.14f, left = 1 - float(engine::Time::now() - m_HurtTime) / length;
  // Above 1, m_HurtTime lies ahead of the clock; that counts as no flash, so alpha can't exceed
  // 0.75.
  if (left <= 0 || left > 1) return tint;
  return (isShown ? Graphic::ColorPreset::get().enemy : engine::Color()).withAlpha(0.75f * left);
}

void DamageableEntity::FriendlyToCameraChanged(const Moment& moment, PlayerRef owner) {
  if (m_NameLabel) m_NameLabel->UpdateColor(nameColor(moment, owner));
}

engine::Color DamageableEntity::nameColor(const Moment& moment, PlayerRef player) const {
  return m_Resources->GetTeamPlayerColor(m_IsFriendlyToCamera, moment, player, its<::PlayerCharacter>(moment));
}

engine::Color DamageableEntity::barColor(const Moment& moment, const LiveData& live) const {
  const auto& colors = Graphic::ColorPreset::get();
  // Tested before friendship, so that the watched player's bar keeps its own colour even where he
  // counts as friendly.
  if (live.myOwner == m_PlayerCamera->GetLookingSafe(moment)) return colors.localHealthBarColor;
  return m_IsFriendlyToCamera ? colors.friendly : colors.otherHealthBarColor;
}

void DamageableEntity::UpdateBars(const Moment& moment, const LiveData& live) {
  const bool isSeen = m_CanShowHealthBar && !m_IsDead && live.hp > 0 &&
                      (m_PlayerCamera->canShowEnemyInfo ||
                       CompareHelpers::IsAllyOrEnviroment(moment.now, m_PlayerCamera->showedForPlayer, live.myOwner));
  // Bars and the low-health sign exclude each other: without bars the sign may appear, with them
  // it is given back.
  if (!isSeen) {
    CleanUp();
    return updateHpIndicator(live);
  }
  giveBack(m_HpIndicator);
  if (!m_HealthBar) {
    m_HealthBar = m_GamePool->Rent<Graphic::HealthBarSimple>();
    // If nothing could be rented, m_HealthBar stays null and the next update tries again.
    if (!m_HealthBar) return;
    m_HealthBar->Preset(*m_HealthBarPosition, m_HealthBarScale);
    m_HudAligner.AddItem(*m_HealthBar, 0, Line::FILL_BARS);
  }
  m_HealthBar->setColor(barColor(moment, live));
  m_HealthBar->setPoints(live.hp, live.maxHP);
  if (live.kevlar > 0 && !m_KevlarBar) {
    m_KevlarBar = m_GamePool->Rent<Graphic::KevlarBarSimple>();
    if (!m_KevlarBar) return;
    m_KevlarBar->Preset(*m_HealthBarPosition, m_HealthBarScale);
    m_HudAligner.AddItem(*m_KevlarBar, 1, Line::FILL_BARS);
    if (m_IsFriendlyToCamera) m_KevlarBar->popIn();
  }
  if (!m_KevlarBar) return;
  // Kevlar above its maximum becomes the whole itself: 60 with a maxKevlar of 50 is passed on as
  // 60 of 60.
  m_KevlarBar->setPoints(live.kevlar, std::max(live.maxKevlar, live.kevlar));
  if (live.kevlar == 0) giveBack(m_KevlarBar);
}

void DamageableEntity::CleanUp() {
  giveBack(m_HealthBar);
  giveBack(m_KevlarBar);
}

void DamageableEntity::SetName(bool show, const Moment& moment, PlayerRef player) {
  if (show && !m_NameLabel) {
    if (!raise(m_NameLabel, 0.85f, 0, Line::NAME)) return;
    m_NameLabel->UpdateText(m_Resources->GetPlayerName(moment, player), nameColor(moment, player));
    // raise() placed the label before it had its text, so its width has changed since.
    m_HudAligner.arrange();
  } else if (!show) {
    giveBack(m_NameLabel);
  }
}

void DamageableEntity::SetLevel(int level) {
  // A badge that is already up keeps the level it was raised with.
  if (level > 0 && !m_NpcLevel) {
    if (raise(m_NpcLevel, 0.9f, 1, Line::NAME)) m_NpcLevel->UpdateLevel(level);
  } else if (level < 1) {
    giveBack(m_NpcLevel);
  }
}

void DamageableEntity::updateHpIndicator(const LiveData& live) {
  if (!m_ShowEnemyIndicators || m_IsDead) return;
  // Doubling health avoids the rounding of a halved maximum: of 100, 49 is low and 50 isn't; of
  // 101, 50 is low.
  const bool isLow = 2 * live.hp < live.maxHP && live.hp > 0 && m_CanShowHealthBar;
  if (isLow && !m_HpIndicator) {
    m_HpIndicator = m_GamePool->Rent<Graphic::HudCameraFadeElement>("hp-indicator");
    if (!m_HpIndicator) return;
    m_HpIndicator->appear(*m_HealthBarPosition, m_HealthBarScale);
    m_HudAligner.AddItem(*m_HpIndicator, 5, Line::INLINE_INDICATORS);
  } else if (!isLow) {
    // A sign that is no longer due fades out, but goes at once if the entity may not show its
    // health.
    m_CanShowHealthBar ? fadeHpIndicator() : giveBack(m_HpIndicator);
  }
}

void DamageableEntity::fadeHpIndicator() {
  if (!m_HpIndicator) return;
  // The aligner has to let go of the sign before the pointer is cleared. After that a new sign can
  // be rented, even if this one is still fading.
  m_HudAligner.RemoveItem(m_HpIndicator.get());
  m_HpIndicator->fadeAway();
  m_HpIndicator = nullptr;
}

void DamageableEntity::ShowBrokenKevlar() {
  // The sign stands in for bars that aren't seen, so an existing health bar rules it out, as does
  // a sign that is still up.
  if (!m_ShowEnemyIndicators || !m_CanShowHealthBar || m_IsDead || m_HealthBar || m_BrokenKevlar) return;
  m_BrokenKevlar = m_GamePool->Rent<Graphic::HudCameraFadeElement>("broken-kevlar");
  if (!m_BrokenKevlar) return;
  // Clearing the pointer lets the next sign appear. The callback uses this view, so Free() ends
  // the sign before the view itself is freed.
  m_BrokenKevlar->popUp(*m_HealthBarPosition, [this] {
    m_HudAligner.RemoveItem(m_BrokenKevlar.get());
    m_BrokenKevlar = nullptr;
  });
  m_HudAligner.AddItem(*m_BrokenKevlar, 3, Line::INLINE_INDICATORS);
}

void DamageableEntity::burn(const Moment& moment) {
  const bool isBurning = !m_IsDead && ContinuousDamage::HaveContinuousDamage(moment.now, entityRef);
  // Nothing to do while fire and state agree. Past this line, not burning means that m_Fire is
  // set, so it is stopped without a check. A failed Rent leaves the two at odds and is tried
  // again.
  if (isBurning == bool(m_Fire)) return;
  if (isBurning) {
    m_Fire = m_GamePool->Rent<PooledParticle>("Fire");
    if (m_Fire) m_Fire->PlayLooped(GetPosition(), {}, &object(), false);
  } else {
    m_Fire->StopPlay();
    m_Fire = nullptr;
  }
}

void DamageableEntity::KillNow(Vec2, Vec2) {
  m_IsDead = true;
  CleanUp();
  // updateHpIndicator returns early for the dead, so the sign must be faded here. The fire is left
  // to the next burn().
  fadeHpIndicator();
  SetLevel(0);
}

void DamageableEntity::Free() {
  m_IsDead = false;
  CleanUp();
  giveBack(m_HpIndicator);
  SetLevel(0);
  if (m_BrokenKevlar) m_BrokenKevlar->Free();
  giveBack(m_NameLabel);
  if (m_Fire) m_Fire->StopPlay();
  m_Fire = nullptr;
  SimObjectPooled::Free();
}

}  // namespace QV::Game
