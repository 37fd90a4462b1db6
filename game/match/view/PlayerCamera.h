#pragma once
// The camera of a match: a rig that hangs on the view of the hero whom it shows, and the eye on its arm. It kicks when
// he fires, shakes, and turns around the place where he has fallen. Other classes ask it who is friend or foe.

#include <set>

#include "engine/world/Camera.h"
#include "game/match/hub/IPlayerCamera.h"
#include "game/match/hub/MatchRunner.h"
#include "simulation/model/Events.h"

namespace engine {
class Ragdoll;
}
namespace QV {
class IGameFlow;
}

namespace QV::Game {

class ViewUpdater;

class PlayerCamera : public engine::Component, public IPlayerCamera {
 public:
  NEEDS(m_View, m_Runner, m_GameFlow)
  void Constructor();

  // The hero whom it shows. Without an entity he is dead or not there yet, and ViewUpdater looks for somebody else.
  EntityRef showedFor;
  PlayerRef showedForPlayer;
  PlayerRef playerToSpectate;  // whom to show next; each ShowForPlayer forgets it
  uint8_t showedForTeam = NO_TEAM;
  bool showedForLocal = true;
  bool canShowEnemyInfo = false;  // bars over enemies

  void ShowForPlayer(EntityRef entity, PlayerRef player, bool local, uint8_t team, bool canEnemyIndicators);
  void Reset();  // shows nobody any more, and stays where it is
  void SetPlayerAndActivate(PlayerRef player, bool rotated);
  void SetParent(engine::Object* parent);  // none: it stays where it is

  PlayerRef GetLookingSafe(const Moment& moment) const;  // the shown player; if there is none, this device's own player
  int GetShowedForTeam(const Moment& moment) const;
  bool IsFriendly(const Moment& moment, PlayerRef toCheck) const;
  // Whether a hero looks like a thing, or stands among his clones or in a cloud: a sign over his head would give him
  // away.
  bool isDisguised(const Moment& moment, EntityRef who) const;
  bool isHidden(const Moment& moment, EntityRef who) const;  // disguised, invisible or covered

  // Each house tells whether the shown player can see into it.
  void SetHideArea(int building, bool isOpen);
  // Enemies and things in a house that the shown player can't see into are covered: they aren't shown.
  bool isCovered(const Moment& moment, EntityRef who) const;

  // Whether the map is seen from its far end. Only battles of two teams in rounds are seen like that.
  bool isRotated() const override { return m_IsRotated; }
  void SetRotated(bool rotated);
  void ForceSetRotated(bool rotated);
  engine::Event<> RotatedChanged;

  void StartKillCam(engine::Vector3 position, bool isShorter, bool timescale);
  void ResetKillCam();
  bool isInKillAnim() const { return m_IsInKillAnim; }
  void setFilming(bool isFilming);  // hides what only a player needs, such as rings on the ground
  void ShakeCamera() { shake(1); }
  void SmallCameraShake(float duration) { shake(duration); }
  // Whether a blast that begins at this place may be white for a moment. Of several in quick succession, few may.
  bool mayGlare(engine::Vector3 place);

  engine::Camera& gameCamera() const { return *m_GameCamera; }
  engine::Vector3 position() const { return object().position(); }

  void onEnabled() override;
  void onDisabled() override;
  void onFrame() override;
  float baseCameraDistance = 66.8f;  // units from the hero whom it shows
  FIELDS(m_GameCamera, baseCameraDistance)

 private:
  static constexpr float START_KILL_CAM = 20, END_KILL_CAM = 340;  // degrees
  static constexpr float NEAREST_IN_FILMS = 0.3f;                  // units: what is nearer to the eye isn't drawn

  void OnShoot(const EventShoot& shot);
  void AdjustCameraFOV();
  void shake(float duration);
  void chooseLayers();
  void turnRig(float yaw);
  void glideAfterLeap();
  void updateShake();
  void updateKillCam();
  void followFallen(float seconds);
  void updateKick();
  float wantedDistance() const;
  void moveEye(float distance, engine::Vector2 aside = {});

  engine::Ref<engine::Camera> m_GameCamera;  // hangs at the end of the rig's arm, and looks along it
  engine::Ref<ViewUpdater> m_View;
  engine::Ref<MatchRunner> m_Runner;
  engine::OptionalRef<IGameFlow> m_GameFlow;
  EventSubscription m_SimShootEvent;
  engine::Quaternion m_BaseRotation;
  float m_BaseFOV = 30, m_BaseLift = 0, m_NearestDepth = 10, m_FarthestDepth = 160;
  float m_Distance = baseCameraDistance;
  // m_Followed: the shown hero's place in the last frame. m_Behind: how far this object lags behind him after a leap.
  engine::Vector3 m_Followed, m_Behind;
  bool m_HasJumped = false;       // after him, in a leap that still goes on
  std::set<int> m_OpenBuildings;  // their numbers on the map
  bool m_IsRotated = false, m_IsInKillAnim = false, m_IsFilming = false;
  float m_KillCamSpeed = 1;
  engine::Ref<engine::Ragdoll> m_Fallen;  // the body that the kill camera follows
  bool m_IsFallenSought = false;          // from the kill camera's start until its first frame
  engine::Vector3 m_ShootFeedbackOffset, m_ShootForce;
  double m_LastKick = 0, m_LastGlare = -1;
  engine::Vector3 m_ShakeTargetAngles;
  float m_ShakeDuration = 0;
};

}  // namespace QV::Game
