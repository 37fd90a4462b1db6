#include "game/gui/lessons/HighlightElementsOverlay.h"

namespace QV::Gui {

COMPONENT(HighlightElementsOverlay)
OPERATION(HighlightElementsOverlay, tap)

static constexpr Vector2 OUT_OF_SIGHT{0, 1600};  // where the panel waits: above the screen

void HighlightElementsOverlay::Initialize() {
  m_Highlighters->show(0, {});  // hidden until Show() highlights elements
  m_TapToClosePart->below<Label>()->setText(translated("ID_TapAnywhereToContinue"));
}

void HighlightElementsOverlay::onDisabled() {
  stepAside();
  m_PanelMessageGui->SetPosition(OUT_OF_SIGHT);
  GUIOverlay::onDisabled();
}

void HighlightElementsOverlay::onResized() {
  constexpr float A_PICTURE = 0.02f;
  followIn(A_PICTURE);
}

void HighlightElementsOverlay::tap() {
  if (m_How == Leading::Tell) tapped();
}

// ---- What is shown, and what can be pressed

void HighlightElementsOverlay::Show(const Elements& elements, const std::string& text, Leading how,
                                    const Elements& lit) {
  if (how == m_How && text == m_Text && std::ranges::equal(m_Elements, elements, {}, &Ref<Object>::get)) return;
  InstaForceReturnElements();
  m_Elements.assign(elements.begin(), elements.end());
  m_How = how;
  const bool isForced = how != Leading::Suggest;
  if (isForced)
    for (const Elements& bright : {elements, lit})
      for (Object* element : bright) lift(*element);
  m_Stop->setActive(isForced);
  const bool isInDialog = !elements.empty() && elements.front()->above<GUIDialog>();  // a dialog has a shade of its own
  shade(!isForced ? 0 : isInDialog ? 0.55f : 1);
  frame(how);
  m_Anywhere->object().setActive(how == Leading::Tell || how == Leading::Watch);
  m_TapToClosePart->setActive(how == Leading::Tell);
  if (text.empty()) hush();
  else if (text != m_Text) say(text);
}

void HighlightElementsOverlay::rest(bool stopsFingers) {
  m_Stop->setActive(stopsFingers);
  if (m_Elements.empty()) return;
  InstaForceReturnElements();
  m_Anywhere->object().setActive(false);
  shade(0);
  hush();
}

// ---- What is lifted

void HighlightElementsOverlay::lift(Object& element) {
  constexpr int ABOVE_SHADE = 20;
  if (auto* list = element.above<ScrollView>(); list && list->isVertical()) {
    list->setVertical(false);
    m_Stopped.push_back(list);
  }
  if (element.get<Canvas>()) return;
  Canvas& canvas = element.add<Canvas>();
  canvas.setOrder(ABOVE_SHADE);
  m_Lifted.push_back(&canvas);
}

void HighlightElementsOverlay::InstaForceReturnElements() {
  for (const auto& canvas : m_Lifted)
    if (canvas) canvas->remove();
  for (const auto& list : m_Stopped)
    if (list) list->setVertical(true);
  m_Lifted.clear();
  m_Stopped.clear();
  m_Elements.clear();
  m_Highlighters->show(0, {});
  m_HandGui->Hide(0.1f);
}

void HighlightElementsOverlay::frame(Leading how) {
  if (how == Leading::Hand) return m_HandGui->PrepareTapAndShowAndShow(*m_Elements.front());
  m_Highlighters->get<Group>()->setAlpha(how == Leading::Tell ? 0.55f : 1);  // faint: there is nothing to press
  m_Highlighters->show(how == Leading::Watch ? 0 : int(m_Elements.size()), [&](int i, Object& frame) {
    frame.get<HighligterGui>()->Initialize(*m_Elements[size_t(i)]->rect(), HighligterGui::Type::Rounded);
  });
}

void HighlightElementsOverlay::shade(float alpha) {
  m_Fade.kill();
  m_Fade = fadeTo(*m_Shade, alpha, 0.15f).unscaled();
}

// ---- What the guide says

void HighlightElementsOverlay::say(const std::string& text) {
  constexpr float SECONDS = 22 / 60.f, TO_SEE = 0.8f;
  m_Text = text;
  m_PanelMessageGui->Initialize(text, 0, false);
  m_PanelMessageGui->SetPosition(OUT_OF_SIGHT);
  m_PanelMessageGui->AnimateMove(placeForPanel(), SECONDS, Ease::OutQuad);
  followIn(SECONDS);
  // Some texts come only once: a tap that was meant for something else mustn't close them.
  m_Anywhere->setEnabled(false);
  m_Seen.kill();
  m_Seen = delayedCall(this, 0,
                       [this] {  // the first picture with the text may take long, and doesn't count
                         m_Seen = delayedCall(this, TO_SEE, [this] { m_Anywhere->setEnabled(true); }).unscaled();
                       })
               .unscaled();
}

// Moves the panel again after a while. The elements that the guide speaks of may still be moving, and the panel must
// not cover the place where they stop.
void HighlightElementsOverlay::followIn(float seconds) {
  constexpr float SECONDS = 0.2f;
  delayedCall(this, seconds, [this] {
    if (!m_Text.empty()) m_PanelMessageGui->AnimateMove(placeForPanel(), SECONDS, Ease::OutQuad);
  }).unscaled();
}

void HighlightElementsOverlay::hush() {
  if (m_Text.empty()) return;
  m_Text = "";
  m_PanelMessageGui->AnimateMove(OUT_OF_SIGHT, 0.3f, Ease::InCirc);
}

// The panel lies above or below the dialog that holds the highlighted elements. Without room there, it lies above or
// below the elements themselves.
Vector2 HighlightElementsOverlay::placeForPanel() const {
  if (m_Elements.empty()) return {};
  const auto* dialog = m_Elements.front()->above<GUIDialog>();
  Object* window = dialog ? dialog->object().find("Window") : nullptr;
  const auto besideWindow = window ? placeBeside({window}) : std::nullopt;
  // keepsToEdge: a suggestion lies at the screen's lower edge, so that it covers as little of the dialog as possible.
  const bool keepsToEdge = window && m_How == Leading::Suggest;
  return besideWindow ? *besideWindow : placeBeside(m_Elements, keepsToEdge).value_or(Vector2());
}

std::optional<Vector2> HighlightElementsOverlay::placeBeside(const std::vector<Ref<Object>>& obstacles,
                                                             bool keepsToEdge) const {
  // GAP leaves room for the pulsing frames around the elements, HEAD for the guide's head, which rises above the panel.
  constexpr float GAP = 70, HEAD = 80;
  // The panel's lowest SUNK units lie below the screen's edge. If it lay higher, it would cover the text of locked
  // modes in ModeSelectDialog.
  constexpr float SUNK = 20;
  const Rect& page = *m_PanelMessageGui->object().parent()->rect();
  const float half = m_PanelMessageGui->object().rect()->size().y / 2, middle = (page.min().y + page.max().y) / 2;
  float low = page.max().y, high = page.min().y;
  for (const auto& obstacle : obstacles)
    for (const Vector3& corner : obstacle->rect()->worldCorners()) {
      const float y = page.object().world().inverse().point(corner).y;
      low = std::min(low, y);
      high = std::max(high, y);
    }
  const float needed = 2 * half + GAP + HEAD;
  if (keepsToEdge && low - page.min().y > needed) return Vector2{0, page.min().y - SUNK + half - middle};
  if (page.max().y - high > needed) return Vector2{0, high + GAP + half - middle};
  if (low - page.min().y > needed) return Vector2{0, low - GAP - HEAD - half - middle};
  return std::nullopt;
}

}  // namespace QV::Gui
