// A part of the screen that mustn't hide anybody: it turns see-through while an enemy stands beneath it.
#include "game/gui/hud/parts/GivesWay.h"

#include "framework/gui/WindowKit.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/hub/Units.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/field/CompareHelpers.h"
#include "simulation/model/LiveComponents.h"

namespace QV::Gui {

class GivesWay : public Component, public Veil {
 public:
  static constexpr bool NEEDS_RECT = true;
  float clear = 0.25f;  // its lowest opacity
  FIELDS(clear)
  NEEDS(m_Camera)
  void Construct(Game::SimGuiUpdater& updater) {
    // Ticks between two checks. With a check in each frame, all such parts would take half as much time as the match
    // itself.
    constexpr int EVERY = 6;
    updater.Register(*this, &GivesWay::OnUpdateGame, EVERY);
  }
  float opacity() const override { return m_Opacity; }
  void OnUpdateGame(const Game::MatchView& match) {
    constexpr double STAYS = 0.4;  // seconds that it stays clear: an enemy at its edge must not make it flicker
    if (Time::now() > m_WholeUntil && hidesEnemy(match)) m_ClearUntil = Time::now() + STAYS;
  }
  void onFrame() override {
    constexpr float FADE = 0.15f;  // seconds from 1 to 0
    const float step = Time::delta() / FADE;
    m_Opacity = std::clamp(m_Opacity + (Time::now() < m_ClearUntil ? -step : step), clear, 1.f);
  }

  void keepWhole(float seconds) {
    m_ClearUntil = 0;
    m_WholeUntil = Time::now() + double(seconds);
  }

 private:
  bool hidesEnemy(const Game::MatchView& match) const {
    for (auto [entity, live, place, height] : match.now.each<LiveData, Transform2D, TransformVertical>())
      if (live.hp > 0 && live.myOwner != owner::NONE && live.myOwner != owner::WORLD &&
          CompareHelpers::IsShootableEnemy(match.now, m_Camera->showedForPlayer, live.myOwner) &&
          covers(Game::toWorld(place.Position, height.Position)) && !m_Camera->isHidden(match, entity))
        return true;
    return false;
  }
  bool covers(Vector3 feet) const {
    // BREAST is a height above the feet, AROUND a margin around this part of the screen, in units of the canvas.
    constexpr float BREAST = 0.9f, AROUND = 40;
    const Vector3 middle = m_Camera->gameCamera().toPixel(feet + Vector3{0, BREAST, 0});
    const Vector3 here = object().world().inverse().point({middle.x, middle.y, 0});
    const Rect& rect = *object().rect();
    return here.x > rect.min().x - AROUND && here.x < rect.max().x + AROUND && here.y > rect.min().y - AROUND &&
           here.y < rect.max().y + AROUND;
  }

  Ref<Game::PlayerCamera> m_Camera;
  double m_ClearUntil = 0, m_WholeUntil = 0;
  float m_Opacity = 1;
};
COMPONENT(GivesWay)

void keepWhole(Object& part, float seconds) { part.get<GivesWay>()->keepWhole(seconds); }

}  // namespace QV::Gui
