#pragma once
// The view of one entity of the match. ViewUpdater rents it, calls Spawn once, UpdateItem in each frame while the
// entity is near enough, and Free.
//
// A view's template has the name of the kind of entity (PooledItem) that it shows. If the camera may hang on the view,
// the template names a part of it as `rotationTransform`: only this part turns, so the camera doesn't turn with it.

#include "framework/basics/ObjectPools.h"
#include "game/match/hub/Moment.h"
#include "game/match/view/Glide.h"
#include "simulation/enums/EntityTypes.h"

namespace QV::Game {

class GamePool;
class PlayerCamera;

class SimObjectPooled : public engine::Component, public Corvane::Core::IPooledObject, public Glide {
 public:
  NEEDS(m_PlayerCamera, m_GamePool)

  // Both are set before Spawn.
  PooledItem myId{};
  EntityRef entityRef;

  virtual void Spawn(const Moment& moment);
  virtual void UpdateItem(const Moment& moment);
  virtual void UpdateRays(const Moment&) {}  // after UpdateItem of all views, as rays lead from one to another
  virtual void Free();
  virtual void AfterGameEndUpdate() {}  // the match is over, but is still on the screen

  // Called when an event tells that the entity died or is back. KillNow gets the direction of the killing blow.
  virtual void KillNow(Vec2 /*hitPosition*/, Vec2 /*direction*/) {}
  virtual void RespawnedNow() {}
  virtual void gesture(const char* /*trigger*/) {}  // of its animator: "jump", "throwGrenade"

  // How far the entity was, in the tick that was shown last, from what this view showed then. None: it wasn't there
  // yet.
  std::optional<float> strayFrom(const Moment& moment, EntityRef entity);
  void SetPosition(const Moment& moment);  // exactly where the entity is, at once
  virtual void SetPosition(engine::Vector3 position) { object().setPosition(position); }
  virtual void SetRotation(float turn);  // degrees about the axis that points up
  engine::Vector3 GetPosition() const { return object().position(); }
  virtual float cameraDistance() const { return 0; }  // from which it wants to be seen; 0: as usual

  FIELDS(ErrorCorrectionRateMin, ErrorCorrectionRateMax, ErrorPositionBlendStart, ErrorPositionBlendEnd,
         ErrorRotationBlendStart, ErrorRotationBlendEnd, ErrorPositionMinCorrection, ErrorPositionTeleportDistance,
         ErrorRotationTeleportDistance, m_RotationTransform, m_FastestTurn)

 protected:
  template <class T> const T* its(const Moment& moment) const { return moment.now.get<T>(entityRef); }
  virtual std::optional<Pose> poseIn(const Frame& frame) const;  // none: it isn't there
  void show(const Pose& pose);

  engine::Ref<PlayerCamera> m_PlayerCamera;
  engine::Ref<GamePool> m_GamePool;
  engine::OptionalRef<engine::Object> m_RotationTransform;  // none: the whole view turns
  float m_FastestTurn = 0;                                  // degrees a second; 0: at once, as the simulation turns it
};

}  // namespace QV::Game
