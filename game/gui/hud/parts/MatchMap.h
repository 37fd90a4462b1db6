#pragma once
#include "engine/core/Rect.h"
#include "framework/gui/Tiles.h"
#include "game/gui/hud/parts/MapImage.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PlayerCamera.h"

namespace QV::Gui {

// A match's map with marks for the player, his friends and other important things, and the area that will stay safe.
class MatchMap : public engine::Component {
 public:
  NEEDS(m_PlayerCamera, m_Resources)
  void Construct(Game::SimGuiUpdater& updater);
  void OnUpdateGame(const Game::MatchView& match);
  FIELDS(m_Map, m_Marks, m_You, m_Zone, m_NextZone, m_MarkScale, m_Across)

 private:
  struct Mark {
    engine::Vector2 at;
    engine::Color color;
    float size;
    std::string_view sprite = "";  // the icon on the mark
  };
  std::vector<Mark> marks(const Game::MatchView& match) const;
  void markThings(const Game::MatchView& match, std::vector<Mark>& all) const;
  void markFighters(const Game::MatchView& match, std::vector<Mark>& all) const;
  void markFallen(const Game::MatchView& match, std::vector<Mark>& all) const;
  bool isKiller(const Game::MatchView& match, PlayerRef other) const;
  bool isInReach(const Game::MatchView& match, EntityRef enemy) const;  // whether a friend's gun reaches the enemy
  engine::Vector2 pointOfFriend(Vec2 place, float size) const;          // at the map's edge, if the friend is beyond it
  void showZone(const Game::MatchView& match);

  engine::Ref<MapImage> m_Map;
  engine::Ref<Corvane::Core::Tiles> m_Marks;
  engine::Ref<engine::Object> m_You;
  engine::Ref<engine::Rect> m_Zone, m_NextZone;
  float m_MarkScale = 1;
  float m_Across = 0;  // width of the seen part around the player, in units; 0: the whole field
  engine::Ref<Game::PlayerCamera> m_PlayerCamera;
  engine::Ref<Game::GameResourceManager> m_Resources;
};

}  // namespace QV::Gui
