#pragma once
// The screens on which a hero comes into the match: first a map, on which the player taps a place, then the place
// itself, as he lands.

#include "framework/device/SoundsManager.h"
#include "framework/gui/Tiles.h"
#include "framework/gui/WindowKit.h"
#include "game/flow/events/IGameFlow.h"
#include "game/gui/hud/parts/MapImage.h"
#include "game/match/field/Map.h"
#include "game/match/hub/SimGuiUpdater.h"
#include "game/match/view/GameResourceManager.h"
#include "game/match/view/PickSpawn.h"

namespace QV::Gui {

class PickSpawnScreen : public GUIScreen {
 public:
  NEEDS(m_Resources)
  void Construct(Game::SimGuiUpdater& updater, Game::PickSpawn& pickSpawn);
  void Initialize() override;
  void OnUpdateGame(const Game::MatchView& match);
  FIELDS(m_Frame, m_Map, m_Places, m_Markers, m_SpawnArea, m_Mates, m_Counter, m_CountDownSound)

 private:
  // The player himself, then the members of his team who are in the match.
  std::vector<const PlayerHolder*> team(const Game::MatchView& match) const;
  void showPlaces();
  void showArea(const Game::MatchView& match, const PlayerHolder& local);
  void showCounter(int seconds);

  Ref<MapImage> m_Map;
  Ref<Tiles> m_Places, m_Markers, m_Mates;
  Ref<Rect> m_Frame, m_SpawnArea;
  Ref<Label> m_Counter;
  OptionalRef<SoundEntryBase> m_CountDownSound;
  Ref<Game::GameResourceManager> m_Resources;
  std::vector<Ref<Game::MapPlace>> m_NamedPlaces;
  std::map<int, Vec2> m_Chosen;  // by player: where he would land
  int m_LastCounter = 0;
  Tween m_Fade;
};

class TapToLandScreen : public GUIScreen {
 public:
  NEEDS(m_GameFlow)
  void Construct(Game::SimGuiUpdater& updater);
  void Initialize() override;
  void OnUpdateGame(const Game::MatchView& match);
  FIELDS(m_MapName, m_CounterPart, m_CounterFill)

 private:
  OptionalRef<IGameFlow> m_GameFlow;
  Ref<Label> m_MapName;
  Ref<Object> m_CounterPart;
  Ref<Image> m_CounterFill;
};

}  // namespace QV::Gui
