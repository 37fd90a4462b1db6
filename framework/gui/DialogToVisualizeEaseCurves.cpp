// Shows all eases side by side, to help choose one: ./run window DialogToVisualizeEaseCurves
#include "engine/interface/Image.h"
#include "framework/gui/WindowKit.h"

namespace Corvane::Core {

// Draws an ease as a curve over time, with a ball that moves by it.
class VisualizeTweenEaseCurve : public engine::Graphic {
 public:
  // The ease must be set before redraw(), since draw() reads it; the ball needs no redraw, as
  // onFrame() moves it anew in each frame.
  void Simulate(engine::Ease ease, engine::Color color) {
    m_Easing = ease;
    setColor(color);
    m_Ball->setColor(color);
    redraw();
  }
  void onFrame() override {
    constexpr float DURATION = 2, REST = 0.5f;
    // One round takes 2.5 seconds, so this runs from 0 to 1.25. The part above 1 is the rest: 2.2
    // seconds into a round give 1.1, which is cut to 1 below, and the ball waits at the end of its
    // way.
    const float time = float(std::fmod(engine::Time::unscaledNow(), DURATION + REST)) / DURATION;
    const float at = engine::eased(m_Easing, std::min(1.f, time));
    m_Ball->object().rect()->setAnchoredPosition({0, at * area().size().y});
  }
  FIELDS(m_Ball)

 private:
  void draw(engine::Drawing& drawing, const engine::Plane& plane) override {
    constexpr int DOTS = 60;
    constexpr float HALF = 2;
    const engine::Area whole = area();
    // Both ends are included, which makes 61 dots for 60 steps.
    for (int i = 0; i <= DOTS; i++) {
      const float time = float(i) / DOTS;
      // Time goes across and the eased value up, each as a share of the area. An ease that leaves
      // the range from 0 to 1 is drawn beyond the area's edge, and the ball follows it there.
      const engine::Vector2 at = whole.min + whole.size() * engine::Vector2{time, engine::eased(m_Easing, time)};
      const engine::Vector2 half{HALF, HALF};
      drawing.shape(plane, {at - half, at + half}, {.top = m_Color, .bottom = m_Color, .radius = HALF});
    }
  }
  engine::Ease m_Easing = engine::Ease::Linear;
  engine::Ref<engine::Image> m_Ball;
};
COMPONENT(VisualizeTweenEaseCurve)

class DialogToVisualizeEaseCurves : public GUIDialog {
 public:
  void Initialize() override {
    const engine::Gradient rainbow({{0, {1, 0.3f, 0.3f}},
                                    {0.25f, {1, 0.8f, 0.2f}},
                                    {0.5f, {0.3f, 1, 0.4f}},
                                    {0.75f, {0.2f, 0.8f, 1}},
                                    {1, {1, 0.4f, 1}}});
    m_Curves->show(memberCount<engine::Ease>(), [&](int i, engine::Object& tile) {
      // Dividing by the count spreads the tiles evenly from the first colour; the last tile stays
      // just short of the final one, as i never reaches the count.
      const engine::Color color = rainbow.at(float(i) / memberCount<engine::Ease>());
      tile.below<engine::Label>()->setText(nameOf(engine::Ease(i)));
      tile.below<engine::Label>()->setColor(color);
      tile.below<VisualizeTweenEaseCurve>()->Simulate(engine::Ease(i), color);
    });
  }
  FIELDS(m_Curves)

 private:
  engine::Ref<Tiles> m_Curves;
};
COMPONENT(DialogToVisualizeEaseCurves)

}  // namespace Corvane::Core
