// The map in the corner: where one is, where friends are, and where it will stay safe.
#include "engine/core/ComponentClass.h"
#include "framework/core/PlayerInput.h"
#include "framework/gui/Tiles.h"
#include "framework/gui/Window.h"
#include "framework/presets/ColorPreset.h"
#include "game/gui/hud/parts/MapImage.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/hub/Units.h"
#include "game/match/view/PlayerCamera.h"
#include "simulation/field/GameMapData.h"
#include "simulation/model/LiveComponents.h"
#include "simulation/model/RuntimeConfig.h"
#include "simulation/model/WorldComponents.h"

namespace QV::Gui {

// Moves up where nothing stands at the top of the screen.
class BelowPanel : public Component {
 public:
  void Construct(Game::SimGuiUpdater& updater) { updater.Register(*this, &BelowPanel::OnUpdateGame, 60); }
  void OnUpdateGame(const Game::MatchView& match) {
    constexpr float PANEL = 160;
    using enum GameType;
    const GameType type = match.frame.Config().gameType;
    const bool isFree =
        type == Deathmatch || type == TeamDeathmatch || type == Tutorial || type == TeamDominance || type == Survival;
    Rect& rect = *object().rect();
    if (!m_Place) m_Place = rect.anchoredPosition();
    rect.setAnchoredPosition(*m_Place + Vector2{0, isFree ? PANEL : 0});
  }

 private:
  std::optional<Vector2> m_Place;
};
COMPONENT(BelowPanel)

class MinimapWidget : public GUIWidget {
 public:
  void Construct(Game::SimGuiUpdater& updater, Game::PlayerCamera& camera) {
    m_PlayerCamera = &camera;
    updater.Register(*this, &MinimapWidget::OnUpdateGame, 2);
  }
  void FirstInitialize() override {
    m_Frame->get<PlayerInput::ButtonInGame>()->Clicked.add(this, [this](float) { toggle(); });
  }
  void OnUpdateGame(const Game::MatchView& match);
  bool forceNoTap = false;  // for tutorials
  FIELDS(m_Frame, m_Map, m_Marks, m_You, m_Zone, m_NextZone)

 private:
  void toggle();
  struct Mark {
    Vector2 at;
    Color color;
    float size;
  };
  std::vector<Mark> marks(const Game::MatchView& match) const;
  void showZone(const Game::MatchView& match);

  Ref<Rect> m_Frame;
  Ref<MapImage> m_Map;
  Ref<Tiles> m_Marks;
  Ref<Object> m_You;
  Ref<Rect> m_Zone, m_NextZone;
  Ref<Game::PlayerCamera> m_PlayerCamera;
};
COMPONENT(MinimapWidget)

void MinimapWidget::OnUpdateGame(const Game::MatchView& match) {
  m_Map->show(mapData(match.frame), m_PlayerCamera->isRotated());
  const auto* me = match.get<Transform2D>();
  m_You->setActive(me);
  if (me) {
    m_You->rect()->setAnchoredPosition(m_Map->pointOf(me->Position));
    const float turn = Game::real(me->Rotation) * 57.29578f + (m_PlayerCamera->isRotated() ? 180 : 0);
    m_You->setLocalRotation(Quaternion::degrees({0, 0, turn}));
  }
  const auto all = marks(match);
  m_Marks->show(int(all.size()), [&](int i, Object& mark) {
    const Mark& what = all[size_t(i)];
    mark.rect()->setAnchoredPosition(what.at);
    mark.rect()->setSize(Vector2{1, 1} * what.size);
    mark.get<Image>()->setColor(what.color);
  });
  showZone(match);
}

// Friends, the machine that is fought for, and the boss. Enemies are to be found.
std::vector<MinimapWidget::Mark> MinimapWidget::marks(const Game::MatchView& match) const {
  const auto& colors = Graphic::ColorPreset::get();
  std::vector<Mark> all;
  for (auto [entity, character, live, place] : match.frame.each<PlayerCharacter, LiveData, Transform2D>())
    if (entity != match.shown && live.hp > 0 && m_PlayerCamera->IsFriendly(match, live.myOwner))
      all.push_back({m_Map->pointOf(place.Position), colors.friendly, 15});
  for (auto [entity, mech, place] : match.frame.each<Payload, Transform2D>())
    all.push_back({m_Map->pointOf(place.Position), colors.yellow, 24});
  return all;
}

void MinimapWidget::showZone(const Game::MatchView& match) {
  const auto* circle = match.frame.Global().mapData.data.get<ReducingData>();
  m_Zone->object().setActive(circle);
  m_NextZone->object().setActive(circle);
  if (!circle) return;
  auto lay = [&](Rect& ring, Vec2 center, Fixed radius) {
    ring.setAnchoredPosition(m_Map->pointOf(center));
    ring.setSize(Vector2{2, 2} * Game::real(radius) * m_Map->unit());
  };
  lay(*m_Zone, circle->usedCenter, circle->radius);
  lay(*m_NextZone, circle->nextCenter, fixed::max(circle->nextSafeRadius, 0));
}

// A tap shows it large, another one small again.
void MinimapWidget::toggle() {
  if (forceNoTap) return;
  constexpr float LARGE = 3.6f;
  const bool isLarge = m_Frame->object().scale().x / object().scale().x > 1.5f;
  scaleTo(m_Frame->object(), isLarge ? 1 : LARGE, 0.2f).ease(Ease::OutCubic);
}

}  // namespace QV::Gui
