/*
 * Shows crates and treasures as the simulation's frames describe them, and breaks them with a
 * burst, a wreck and a sound. Spawn() sets a pooled view to the current state, so that one which
 * comes late doesn't show what is already open, and UpdateItem() then follows the frames.
 * Predicted values drive rings, health bars and shaking, while the verified frame decides whether
 * a treasure is still whole. A treasure's lid and shaking run on their own between updates.
 */
#include "game/match/entities/CrateViews.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "framework/events/EventAggregator.h"
#include "framework/presets/ColorPreset.h"
#include "game/flow/events/Announcements.h"
#include "game/match/hub/Units.h"
#include "game/match/view/GamePool.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PlayerCamera.h"
#include "game/match/view/Wreck.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

using namespace engine;

namespace QV::Game {

COMPONENT(CrateView)
COMPONENT(SmallCrate)
COMPONENT(BonusCrate)
COMPONENT(TreasureBase)
COMPONENT(TreasureGift)
COMPONENT(TreasureSpider)

void CrateView::showOpening(const Moment& moment, bool isOpening, int startFrame, Fixed seconds) {
  const auto& colors = Graphic::ColorPreset::get();
  // At least one frame, so that a duration of 0 can't divide by zero. With 3 seconds at 30 frames
  // a second, the ring is half full 45 frames after the start. While nobody opens the crate, it is
  // full in the other colour.
  const float whole = std::max(real(seconds) * float(moment.now.updateRate()), 1.f);
  m_OpenIndicator->setAmount(isOpening ? clamp01(float(moment.now.Number - startFrame) / whole) : 1);
  m_OpenIndicator->setColor(isOpening ? colors.crateTakingProgress : colors.notTaking.withAlpha(0.6f));
}

void CrateView::KillNow(Vec2, Vec2) {
  // The pool may have no burst to give; the crate then breaks without one.
  if (auto* burst = m_GamePool->Rent<PooledParticle>("crateExplosion")) burst->PlayOnPosition(GetPosition());
  Wreck::Leave(*m_GamePool, *m_Item);
  m_Gameresources->PlaySound(GetPosition(), breakSound());
  object().setActive(false);
}

// --- Small crates

void SmallCrate::Spawn(const Moment& moment) {
  SimObjectPooled::Spawn(moment);
  UpdateItem(moment);
  const auto* certain = moment.verified.get<LiveData>(entityRef);
  // Only the verified frame may hide the crate here, since a predicted opening could still be
  // taken back.
  if (certain && certain->hp == 0) object().setActive(false);  // somebody has opened it
}

void SmallCrate::UpdateItem(const Moment& moment) {
  const auto* crate = its<::SmallCrate>(moment);
  if (crate)
    showOpening(moment, bool(crate->takeingPlayer), crate->startTakeFrame, moment.now.Config().smallCrateOpenDuration);
}

// --- Crates that fall

void BonusCrate::Spawn(const Moment& moment) {
  const auto* crate = its<::BonusCrate>(moment);
  // Set before SetCrate(), which reads it. A view that spawns when the timer is already below 0
  // stays silent, so nobody hears a late announcement.
  m_NeedPlaySound = crate && crate->toFallTimer >= 0;
  SimObjectPooled::Spawn(moment);
  SetCrate(moment);
  const auto* live = its<LiveData>(moment);
  if (crate && live && live->hp == 0 && crate->toFallTimer < -moment.now.Config().cratePrepareTimer)
    object().setActive(false);
}

void BonusCrate::UpdateItem(const Moment& moment) {
  SetCrate(moment);
  SimObjectPooled::UpdateItem(moment);
}

void BonusCrate::SetCrate(const Moment& moment) {
  const auto* crate = its<::BonusCrate>(moment);
  if (!crate) return;
  const float timer = real(crate->toFallTimer);
  // The timer runs down past zero, and its negative values measure the time since then. The
  // collider's presence tells that the crate has landed.
  const bool isComing = timer < -1, hasLanded = its<Collider2D>(moment) != nullptr;
  m_Item->setEnabled(isComing && crate->toFallTimer < -moment.now.Config().cratePrepareTimer);
  m_OpenIndicator->setEnabled(isComing && hasLanded);
  showOpening(moment, moment.now.exists(crate->takeingPlayer), crate->startTakeFrame,
              moment.now.Config().crateOpenDuration);
  // The marker shrinks to its final size within a second, and stays on the ground while the crate falls.
  m_Indicator->setEnabled(isComing && !hasLanded);
  // 40 units at a timer of -1, 22 at -1.5, and 4 from -2 on.
  const float size = mix(40.f, 4.f, clamp01(-timer - 1));
  m_Indicator->setSize({size, size});
  m_Flare->setActive(isComing);
  // Both signs move with the view, so its height is subtracted to keep them at height 0.
  for (Object* sign : {&m_Indicator->object(), m_Flare.get()}) sign->setLocalPosition({0, -GetPosition().y, 0});
  // The flag is cleared below, so sound and event come once per Spawn(). The sound is played at
  // the camera, so the distance to the crate doesn't matter.
  if (!m_NeedPlaySound || timer >= -0.25f) return;
  m_NeedPlaySound = false;
  m_Gameresources->PlaySound(m_PlayerCamera->position(), "CrateIncomming");
  m_EventAggregator->Publish(Events::CrateCommingSoonEvent{});
}

// --- Treasures

void TreasureBase::Spawn(const Moment& moment) {
  // The base class goes first, because m_LastHp is read below.
  DamageableEntity::Spawn(moment);
  if (m_Lid) {
    resetLid();
    m_Lid->object().setActive(m_LastHp != 0);
  }
  m_Model->setEnabled(m_LastHp != 0);
  m_CanShowHealthBar = false;
}

void TreasureBase::UpdateItem(const Moment& moment) {
  if (const auto* live = its<LiveData>(moment)) {
    const auto* certain = moment.verified.get<LiveData>(entityRef);
    m_Model->setEnabled(certain && certain->hp != 0 && !m_IsDead);  // it bursts only when a verified frame says so
    m_AttentionParticles->setActive(m_Model->enabled());
    m_CanShowHealthBar = live->hp != 0 && (live->hp < live->maxHP || live->kevlar < live->maxKevlar);
    // This and the next test need m_LastHp to hold an earlier hp, so they come before the base
    // class's update.
    if (live->hp < m_LastHp) HitShake();
    if (live->hp != 0 && m_LastHp == 0) {  // the treasure is whole again
      // The model was switched above while m_IsDead was still set, so it reappears with the next
      // update.
      m_IsDead = false;
      if (m_Lid) resetLid();
    }
  }
  DamageableEntity::UpdateItem(moment);
  m_Model->setCover(flashOr());
}

void TreasureBase::HitShake() {
  // A shake that is running goes on: restarting it at each quick hit would hold the model near its
  // first pose.
  if (m_Shake.isActive()) return;
  auto show = [this](float t) {
    // The factor 1 - t lets the swing die away, so the model ends upright. At t = 0.5 it leans by
    // about 1.4 degrees.
    const float lean = std::sin(t * 18) * 7 * (1 - t);
    m_Model->object().setLocalRotation(Quaternion::degrees({lean, 0, lean * 0.6f}));
  };
  m_Shake = Tween::make(this, 0.5f, nullptr, show).ease(Ease::Linear);
}

void TreasureBase::KillNow(Vec2 hitPosition, Vec2 direction) {
  DamageableEntity::KillNow(hitPosition, direction);
  Wreck::Leave(*m_GamePool, *m_Model);
  m_Model->setEnabled(false);
  if (auto* burst = m_GamePool->Rent<PooledParticle>("crateExplosion")) burst->PlayOnPosition(GetPosition());
  if (m_Lid) throwLid();
  m_Resources->PlaySound(GetPosition(), "TreasureGiftDestroyed");
}

// The lid flies up in one piece, comes down beside the treasure, and is gone after a while.
void TreasureBase::throwLid() {
  m_LidTime = 3;
  m_Lid->setGround(GetPosition().y);
  m_Lid->pushAt({Random::between(-2.5f, 2.5f), 11, Random::between(-2.5f, 2.5f)},
                m_Lid->object().position() + Vector3{0.2f, 0, Random::between(-0.2f, 0.2f)});
}

void TreasureBase::resetLid() {
  // Stops the countdown in onFrame(), which would otherwise hide the restored lid when an earlier
  // throw runs out.
  m_LidTime = 0;
  m_Lid->reset();
  m_Lid->object().setActive(true);
}

void TreasureBase::onFrame() {
  // This also covers treasures without a lid, since only throwLid() makes the time positive.
  if (m_LidTime <= 0) return;
  m_LidTime -= Time::delta();
  if (m_LidTime <= 0) m_Lid->object().setActive(false);
}

void TreasureSpider::UpdateItem(const Moment& moment) {
  TreasureBase::UpdateItem(moment);
  const auto* body = its<Body2D>(moment);
  // Without a body the spider counts as standing: no walking and no sound. The speed stays
  // squared, so the sound starts at about 0.32 units a second.
  const float x = body ? real(body->velocity.x) : 0, y = body ? real(body->velocity.y) : 0;
  m_Animator->set("speedSqr", x * x + y * y);
  m_MoveSound->setOn(x * x + y * y > 0.1f);
}

// Otherwise the animator would keep the last speed it was given.
void TreasureSpider::AfterGameEndUpdate() { m_Animator->set("speedSqr", 0); }

}  // namespace QV::Game
