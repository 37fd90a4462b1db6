// Components that fit parts of a window to the screen, or to the length of a text beside them.
#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"
#include "engine/interface/RowList.h"

namespace Corvane::Core {
using namespace engine;

// Keeps the first and the last row of a list off the device's rounded corners, while the list itself goes on behind
// them.
class GuiSafeOffsetForGrid : public Component {
 public:
  void onCreated() override {
    auto& list = *get<RowList>();
    m_Before = list.before();
    m_After = list.after();
    follow();
    Screen::get().resized.add(this, [this] { follow(); });
  }
  FIELDS(m_MoveTop, m_MoveBottom)

 private:
  void follow() {
    const Screen::Insets& unsafe = Screen::get().unsafe;
    const float unit = object().scale().y;  // pixels in a unit
    get<RowList>()->setEnds(m_Before + (m_MoveTop ? unsafe.top / unit : 0),
                            m_After + (m_MoveBottom ? unsafe.bottom / unit : 0));
  }
  bool m_MoveTop = true, m_MoveBottom = true;
  float m_Before = 0, m_After = 0;
};
COMPONENT(GuiSafeOffsetForGrid)

}  // namespace Corvane::Core

namespace QV::Gui {
using namespace engine;

static Rect& canvasOf(const Object& object) {  // the outermost one
  Rect* found = nullptr;
  for (const Object* above = &object; above; above = above->parent())
    if (above->get<Canvas>()) found = above->rect();
  return *Ref<Rect>(found);
}

// Places its object right after a text, or right before it, however long the text is.
class RectTransformPastText : public Component {
 public:
  void onLateFrame() override {
    const float width = std::min(m_Text->preferredSize().x, m_Text->object().rect()->size().x);
    const float way = m_Offset + width * (m_IsCentered ? 0.5f : 1);
    Rect& rect = *object().rect();
    rect.setAnchoredPosition({m_FlipToLeftSide ? -way : way, rect.anchoredPosition().y});
  }
  FIELDS(m_Text, m_Offset, m_FlipToLeftSide, m_IsCentered)

 private:
  Ref<Label> m_Text;
  float m_Offset = 20;
  bool m_FlipToLeftSide = false;
  bool m_IsCentered = false;  // true: the text is centred in its own rectangle
};
COMPONENT(RectTransformPastText)

// Places two objects on either side of a centred text, however long the text is.
class TextBetweenRectTransforms : public Component {
 public:
  void onLateFrame() override {
    const float way = m_Offset + std::min(m_Text->preferredSize().x, m_Text->object().rect()->size().x) / 2;
    m_Left->setAnchoredPosition({-way, m_Left->anchoredPosition().y});
    m_Right->setAnchoredPosition({way, m_Right->anchoredPosition().y});
  }
  FIELDS(m_Text, m_Left, m_Right, m_Offset)

 private:
  Ref<Label> m_Text;
  Ref<Rect> m_Left, m_Right;
  float m_Offset = 60;
};
COMPONENT(TextBetweenRectTransforms)

// The image is like a window onto a picture as large as the screen: it shows the part of the picture that lies behind
// it.
class GuiEffectSlicedHelper : public Component {
 public:
  void onLateFrame() override {
    const auto whole = canvasOf(object()).worldCorners(), own = object().rect()->worldCorners();
    const Vector2 size = (whole[2] - whole[0]).xy();
    auto part = [&](Vector3 corner) {
      const Vector2 way = (corner - whole[0]).xy();
      return Vector2{way.x / size.x, way.y / size.y};
    };
    get<Image>()->setPart({part(own[0]), part(own[2])});
  }
};
COMPONENT(GuiEffectSlicedHelper)

// Switches objects on only on wide screens, such as those of tablets, or only on narrow ones.
class AspectRatioActivator : public Component {
 public:
  void onCreated() override {
    follow();
    Screen::get().resized.add(this, [this] { follow(); });
  }
  FIELDS(m_ToActivate, m_WideFract, m_Greater)

 private:
  void follow() {
    const bool isWide = float(Screen::get().width) / float(Screen::get().height) > m_WideFract;
    for (auto& object : m_ToActivate) object->setActive(isWide == m_Greater);
  }
  std::vector<Ref<Object>> m_ToActivate;
  float m_WideFract = 0.7f;  // a screen is wide if its width divided by its height is above this
  bool m_Greater = true;     // true: for wide screens; false: for narrow ones
};
COMPONENT(AspectRatioActivator)

}  // namespace QV::Gui
