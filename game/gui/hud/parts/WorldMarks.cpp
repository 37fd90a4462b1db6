// Signs that lie on the ground of a match: whom the weapon aims at, whom the next grenade would hit, and when the hero
// may dash again.
#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/effects/GroundSprite.h"
#include "framework/presets/ColorPreset.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/hub/Units.h"
#include "game/match/view/ViewUpdater.h"
#include "simulation/model/GrenadeComponents.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/WeaponComponents.h"
#include "simulation/model/WorldComponents.h"

namespace QV::Gui {

using namespace engine;
using Graphic::ColorPreset;

// A mark hears of the match even while it is switched off, and switches itself on.
class WorldMark : public Component {
 public:
  NEEDS(m_View)
  void Construct(Game::SimGuiUpdater& updater) {
    updater.Register(*this, &WorldMark::OnUpdateGame, 0, Game::Hears::Always);
  }
  FIELDS()

 protected:
  virtual void OnUpdateGame(const Game::MatchView& match) = 0;

  // Where the entity's view stands or, without a view, where the match has the entity.
  std::optional<Vector3> placeOf(const Game::MatchView& match, EntityRef entity) const {
    if (const auto* view = m_View->GetByEntityRef(entity)) return view->object().position();
    const auto* place = match.frame.get<Transform2D>(entity);
    const auto* vertical = match.frame.get<TransformVertical>(entity);
    if (!place) return {};
    return Game::toWorld(place->Position, vertical ? vertical->Position : Fixed());
  }
  bool lieUnder(const std::optional<Vector3>& place) {
    object().setActive(place.has_value());
    if (place) object().setPosition(*place + Vector3{0, 0.01f, 0});  // above the hero's own ring
    return place.has_value();
  }

 private:
  Ref<Game::ViewUpdater> m_View;
};
COMPONENT(WorldMark)

// The mark below the target of the hero's weapon. It closes around a new target, and turns half round.
class WeaponAimIndicator : public WorldMark {
 protected:
  void OnUpdateGame(const Game::MatchView& match) override {
    const auto* aim = match.get<AimData>();
    const auto* live = match.get<LiveData>();
    // A dead hero still has his last target.
    const bool hasTarget = aim && live && live->hp > 0 && match.frame.exists(aim->aimed);
    if (!lieUnder(hasTarget ? placeOf(match, aim->aimed) : std::nullopt)) return;
    const float frames = float(match.frame.Number - aim->aimedOnFrame);
    object().setLocalScale(Vector3::one() * sizeOf(match.frame, aim->aimed) * (2 - clamp01(std::abs(frames - 8) / 8)));
    object().setLocalRotation(Quaternion::about(Vector3::up(), 180 * clamp01(frames / 16)));
  }

 private:
  static float sizeOf(const Frame& f, EntityRef aimed) {  // 1: as large as for a hero
    return f.has<BonusCrate>(aimed) ? 1.87f : f.has<Barrel>(aimed) ? 1.33f : 1;
  }
};
COMPONENT(WeaponAimIndicator)

class AbilityAimer : public WorldMark {
 protected:
  void OnUpdateGame(const Game::MatchView& match) override {
    const auto* aimer = match.get<GrenadeAimer>();
    const EntityRef aimed = aimer ? aimer->grenadeAimed : EntityRef();
    if (std::exchange(m_LastAimed, aimed) != aimed) m_AimedAt = Time::unscaledNow();
    if (!lieUnder(match.frame.exists(aimed) ? placeOf(match, aimed) : std::nullopt)) return;
    const float t = float(Time::unscaledNow() - m_AimedAt) / 0.1f;
    const auto& colors = ColorPreset::get();
    get<GroundSprite>()->setColor(t < 1 ? colors.white : colors.hurt);
    object().setLocalScale(Vector3::one() * (2.5f - 1.5f * clamp01(t)));
    object().setLocalRotation(Quaternion::about(Vector3::up(), 12 * t));
  }

 private:
  EntityRef m_LastAimed;
  double m_AimedAt = 0;
};
COMPONENT(AbilityAimer)

// A ring around the hero that empties until he may dash again. It blinks when he tries too early.
class DashCooldownIndicator : public WorldMark {
 protected:
  void OnUpdateGame(const Game::MatchView& match) override {
    const Frame& f = match.frame;
    const auto* hero = match.get<PlayerCharacter>();
    const auto* live = match.get<LiveData>();
    if (!hero || !live || live->hp == 0 || f.Global().gameEnded) return object().setActive(false);
    const uint8_t team = live->myOwner.valid() ? f.Global().playerHolders[live->myOwner].team : NO_TEAM;
    const Fixed elapsed = f.DeltaTime() * (f.Number - hero->dashEndFrame), cooldown = f.GetDashCooldown(team);
    const bool isWaiting = hero->dashNum > 0 && elapsed >= 0 && elapsed <= cooldown;
    if (!lieUnder(isWaiting ? placeOf(match, match.shown) : std::nullopt)) return;
    const int denied = f.Number - hero->denyDashFrame;
    const bool isRefused = hero->denyDashFrame > 0 && (denied < 8 || (denied >= 17 && denied <= 23));
    const auto& colors = ColorPreset::get();
    get<GroundSprite>()->setColor(isRefused ? colors.enemy : colors.dashProgressColor);
    get<GroundSprite>()->setAmount(1 - Game::partOf(elapsed, cooldown));
    object().setLocalScale(Vector3::one() * (2 - clamp01(Game::real(elapsed) / 0.3f)));
  }
};
COMPONENT(DashCooldownIndicator)

}  // namespace QV::Gui
