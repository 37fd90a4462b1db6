#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/interface/Image.h"
#include "engine/pictures/Texture.h"

namespace QV::Gui {
using namespace engine;

// Fills an image with tiles of its picture, which move upwards without end. Tiles are as large as the picture. Only in
// an image as wide as the screen, their width changes so that two fit side by side.
class EndlessScrollingBgGui : public Component {
 public:
  void onFrame() override {
    constexpr float TILES_A_SECOND = 0.1f, SCREEN = 1080;
    auto& image = *get<Image>();
    if (!image.texture()) return;  // not loaded yet
    const Vector2 size = image.area().size();
    const float across = std::abs(size.x - SCREEN) < 0.001f ? 2 : size.x / float(image.texture()->width());
    m_Passed = std::fmod(m_Passed + TILES_A_SECOND * Time::unscaledDelta(), 1.f);
    const Vector2 from{0, -m_Passed};
    image.setPart({from, from + Vector2{across, size.y / float(image.texture()->height())}});
  }

 private:
  float m_Passed = 0;
};
COMPONENT(EndlessScrollingBgGui)

}  // namespace QV::Gui
