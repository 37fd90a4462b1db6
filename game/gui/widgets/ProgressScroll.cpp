/*
 * Turns levels, which count from the bottom, into list rows, which count from the top, and lays a
 * bar, a marker and other parts over them at heights above the track's lower end. show() has to
 * come first, since heightOf() needs m_Levels and the places of the rows. InitializeBigBar() then
 * fills the bar and, if the track is new or was disabled since the last call, scrolls to the
 * player. The screen can replace that place by a level of its own.
 */
#include "game/gui/widgets/ProgressScroll.h"

#include "framework/gui/WindowKit.h"
#include "game/gui/widgets/PlayerIdentity.h"

namespace QV::Gui {

COMPONENT(ProgressScrollCore)
COMPONENT(BigProgressBarScreen)
COMPONENT(ProgressLineRecordBase)
COMPONENT(PositionFollowerInBounds)

// ---- The track. Its list counts rows from the top.

void ProgressScrollCore::show(int levels, const RowList::Fill& fill, const RowList::KindOf& kindOf) {
  m_Levels = levels;
  // The callbacks keep copies of this and of the caller's functions, so they can be called after
  // show() has returned. With 10 levels, row 0 is level 10 and row 9 is level 1.
  const auto levelOf = [levels](int index) { return levels - index; };
  m_Rows->show(
      levels, [=](int index, Object& row) { fill(levelOf(index), row); },
      kindOf ? [=](int index) { return kindOf(levelOf(index)); } : RowList::KindOf());
}

float ProgressScrollCore::length() const { return object().rect()->size().y; }
// Places in the list go down from its top as negative numbers: a middle at -100 on a track 1000
// long has the height 900.
float ProgressScrollCore::heightOf(int level) const { return length() + m_Rows->placeOf(m_Levels - level).middle().y; }

void ProgressScrollCore::InitializeBigBar(int currentLevel, float progressToNextLevel, const std::string& points) {
  constexpr float BEGINNING = 60;  // how far up the bar is filled at level 0, without any progress
  const bool isAtEnd = currentLevel >= m_Levels;
  const float from = currentLevel < 1 ? BEGINNING : heightOf(std::min(currentLevel, m_Levels));
  // Above the last level there is no row to aim at, so the whole length is taken. Otherwise, with
  // level 2 at 300, level 3 at 400 and progress 0.25, the height is 325.
  const float height = isAtEnd ? length() : mix(from, heightOf(currentLevel + 1), clamp01(progressToNextLevel));

  Rect& way = *m_Way->object().rect();
  way.object().setActive(true);  // m_Way is a child of m_Rows, which switches off all its children at first
  way.setSizeDelta({way.sizeDelta().x, 2 * ENDLESS_SIDES_OFFSET});
  // The bar begins 1000 below the track, and that stretch counts as filled: height 500 on a track
  // 3000 long gives 1500 / 5000 = 0.3.
  m_Way->setAmount(isAtEnd ? 1 : (ENDLESS_SIDES_OFFSET + height) / (length() + 2 * ENDLESS_SIDES_OFFSET));
  if (m_Marker) {
    put(*m_Marker->rect(), height);
    // Has to follow put(), which switches the part on.
    m_Marker->setActive(!isAtEnd);
  }
  if (m_MarkerPoints) m_MarkerPoints->setText(points);
  if (std::exchange(m_IsNew, false)) scrollToHeight(height);
}

void ProgressScrollCore::InitializeCameraView(int level) {
  if (level > 0 && level <= m_Levels) m_Rows->scrollTo(m_Levels - level);
}

void ProgressScrollCore::rollTo(int level) {
  if (level > 0 && level <= m_Levels) m_Rows->rollTo(m_Levels - level);
}

void ProgressScrollCore::scrollToHeight(float height) {
  constexpr float DELAY = 0.2f;  // seconds
  ScrollView& view = *Ref<ScrollView>(object().above<ScrollView>());
  const float seen = view.area().size().y, hidden = length() - seen;
  // Brings the height to the middle of the view, as far as the ends allow: length 1000, 400 of it
  // seen and height 500 give (500 - 200) / 600 = 0.5.
  const Vector2 place{0, hidden > 0 ? clamp01((height - seen / 2) / hidden) : 1};
  view.setPosition(m_IsAnimated ? Vector2() : place);
  if (m_IsAnimated) view.rollTo(place, DELAY);
}

void ProgressScrollCore::put(Rect& part, float height) {
  part.object().setActive(true);
  part.setAnchors({part.anchorMin().x, 0}, {part.anchorMax().x, 0});
  part.setAnchoredPosition({part.anchoredPosition().x, height});
  if (std::ranges::find(m_OverRows, &part, &Ref<Rect>::get) == m_OverRows.end()) m_OverRows.push_back(part);
}

// New rows come last, and would cover the parts that put() has laid over them.
void ProgressScrollCore::onLateFrame() {
  const Object& last = *object().children().back();
  // While one of the parts is still the last child, no row has come after them.
  if (std::ranges::any_of(m_OverRows, [&](auto& part) { return &part->object() == &last; })) return;
  for (auto& part : m_OverRows) part->object().setSiblingIndex(-1);
}

// The mark on the track: the player's own face.
class WayMarker : public GUIElement {
 public:
  void Initialize() override { m_Face->showOwn(); }
  FIELDS(m_Face)

 private:
  Ref<PlayerIconGui> m_Face;
};
COMPONENT(WayMarker)

// ---- The track's screens

void BigProgressBarScreen::showAt(int level) {
  m_ScrollToReward = level;
  // If the screen is already open, it keeps its old way back; otherwise Back would lead to itself.
  if (m_GuiModule->currentScreen != this) m_ReturnScreen = m_GuiModule->currentScreen;
  ShowScreen();
}
void BigProgressBarScreen::InitializeBigBar(int currentLevel, float progressToNextLevel, const std::string& points) {
  m_Track->InitializeBigBar(currentLevel, progressToNextLevel, points);
  // Comes second, to override the scrolling to the player's place. The level is used up here, so a
  // later refill passes 0 and leaves the track where it is.
  m_Track->InitializeCameraView(std::exchange(m_ScrollToReward, 0));
}
void BigProgressBarScreen::OnBack() {
  if (m_ReturnScreen) m_GuiModule->ShowScreen(m_ReturnScreen);
  else menu().open("MainScreen");
}

// ---- The track's rows

void ProgressLineRecordBase::InitializeLevel(int level, bool achieved, bool isCurrentLevel) {
  m_Level->setText(NumberFormatting::Format(level));
  m_Level->setColor(*paletteColor(achieved ? "ink" : "dim"));
  Image& plate = *Ref<Image>(m_Level->get<Image>());
  plate.setColor(*paletteColor(achieved ? "friend" : "raised"));
  plate.setEdgeColor(achieved ? *paletteColor("white") : paletteColor("dim")->withAlpha(0.5f));
  m_Level->object().setLocalScale(Vector3::one() * (isCurrentLevel ? 1 : 0.85f));
}

// ---- The row that stays in sight

void PositionFollowerInBounds::ShowFor(const RowList& list, int index) {
  m_List = list;
  m_Index = index;
  object().setActive(true);
  onLateFrame();
}
void PositionFollowerInBounds::Hide() {
  m_List = nullptr;
  object().setActive(false);
}

void PositionFollowerInBounds::onLateFrame() {
  if (!m_List || m_Index >= m_List->count()) return;
  const Rect &own = *object().rect(), &view = *object().parent()->rect(), &content = *m_List->object().rect();
  const float row = content.object().localPosition().y + content.max().y + m_List->placeOf(m_Index).middle().y;
  const float lowest = view.min().y + own.size().y / 2, highest = view.max().y - own.size().y / 2;
  const float middle = (own.min().y + own.max().y) / 2;  // measured from its pivot
  const Vector3 at = object().localPosition();
  // std::clamp needs its bounds in order, hence max() for a view lower than the copy. In a view
  // from -200 to 200, the middle of a copy 80 high stays between -160 and 160.
  object().setLocalPosition({at.x, std::clamp(row, lowest, std::max(lowest, highest)) - middle, at.z});
}

}  // namespace QV::Gui
