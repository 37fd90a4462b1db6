#pragma once
// A long track of rewards, such as the trophy road: a row for each level, the first one at the bottom, and a bar along
// all of them that is filled as far as the player has come. A mark can show his place on it.
//
//   View     list fill=0,60,0,316 content=Track
//     Track  fill-top=0,0 0x100 RowList row=Step spacing=0 before=40 after=60 + ProgressScrollCore
//       Way    way fill-left=196,0
//       Step   trophy-road-step
//       Marker way-marker left=156,0
//
//   m_Track->show(levels, [this](int level, Object& row) { ... });     they count from 1
//   m_Track->InitializeBigBar(levelReached, partOfTheWayToTheNext);
//
// When the track comes into view, the player's place is in the middle. Later the track stays where a finger has left
// it, so that Initialize may fill it anew after a claim.

#include "engine/interface/RowList.h"
#include "framework/gui/GUIWindow.h"

namespace engine {
class Bar;
class Image;
class Label;
class ScrollView;
}  // namespace engine

namespace QV::Gui {

class ProgressScrollCore : public engine::Component {
 public:
  static constexpr float ENDLESS_SIDES_OFFSET = 1000;  // how far the bar goes on beyond both ends
  // `fill` and `kindOf` are called with a row's level. `kindOf` is only needed if rows differ in kind or height.
  void show(int levels, const engine::RowList::Fill& fill, const engine::RowList::KindOf& kindOf = nullptr);
  void refresh() { m_Rows->refresh(); }                                               // all rows that are seen
  engine::Object* rowOf(int level) const { return m_Rows->rowAt(m_Levels - level); }  // none, if it isn't seen
  float heightOf(int level) const;  // height of the row's middle above the track's lower end

  // `currentLevel` is 0 below the first level. `points` is the text beside the player's marker, m_Marker.
  void InitializeBigBar(int currentLevel, float progressToNextLevel, const std::string& points = "");
  void InitializeCameraView(int level);  // puts this level into the middle
  void rollTo(int level);                // the same, smoothly
  // Puts another part on the track, such as a button on the bar. It lies over the rows.
  void put(engine::Rect& part, float height);

  void onLateFrame() override;
  void onDisabled() override { m_IsNew = true; }
  FIELDS(m_Rows, m_Way, m_Marker, m_MarkerPoints, m_IsAnimated)

 private:
  float length() const;
  void scrollToHeight(float height);

  engine::Ref<engine::RowList> m_Rows;
  engine::Ref<engine::Bar> m_Way;
  engine::OptionalRef<engine::Object> m_Marker;  // gone once the last level is reached
  engine::OptionalRef<engine::Label> m_MarkerPoints;
  bool m_IsAnimated = false;  // the view rolls up from the first level, instead of starting at the player's place
  bool m_IsNew = true;
  int m_Levels = 0;
  std::vector<engine::Ref<engine::Rect>> m_OverRows;
};

// A whole screen with such a track. Back leads to where it was opened from.
class BigProgressBarScreen : public Corvane::Core::GUIScreen {
 public:
  void OnBack() override;
  FIELDS(m_Track)

 protected:
  void showAt(int level);  // 0: at the player's own place
  // Call this after m_Track->show(). If the screen has just been opened, the track scrolls to the player's place, or to
  // the level that showAt() got.
  void InitializeBigBar(int currentLevel, float progressToNextLevel, const std::string& points = "");
  engine::Ref<ProgressScrollCore> m_Track;

 private:
  engine::Ref<Corvane::Core::GUIScreen> m_ReturnScreen;
  int m_ScrollToReward = 0;
};

// A row of a ProgressScrollCore. m_Level shows which level the row is for.
class ProgressLineRecordBase : public Corvane::Core::GUIElement {
 public:
  void InitializeLevel(int level, bool achieved, bool isCurrentLevel);
  FIELDS(m_Level)

 private:
  engine::Ref<engine::Label> m_Level;
};

// Places a copy of a list's row so that it is always in sight: over the row itself or, while the row is scrolled out of
// view, at the nearer edge of the view. In this template, Own is the copy:
//
//   View   list content=Rows
//     Rows fill-top=0,0 0x100 RowList
//     Own  board-player PositionFollowerInBounds
class PositionFollowerInBounds : public engine::Component {
 public:
  static constexpr bool NEEDS_RECT = true;
  void ShowFor(const engine::RowList& list, int index);
  void Hide();
  void onLateFrame() override;

 private:
  engine::Ref<const engine::RowList> m_List;
  int m_Index = 0;
};

}  // namespace QV::Gui
