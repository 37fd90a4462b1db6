// A map as seen from the air, for pictures in the menu. It is drawn only once. To add it, write in a .template file:
// `Map fill MapPicture map=FFA_Map_1`
#include "engine/core/ComponentClass.h"
#include "engine/core/Content.h"
#include "engine/interface/Image.h"
#include "engine/pictures/Painting.h"
#include "engine/world/Camera.h"
#include "game/match/view/Scenery.h"
#include "simulation/maps/MapCompiler.h"

namespace QV::Gui {
using namespace engine;

class MapPicture : public Image {
 public:
  void onEnabled() override {
    Image::onEnabled();
    if (!Painting::isPossible() || texture()) return;
    Assets assets;
    loadMap(assets, Content::folder("maps"), m_Map);
    const auto* map = assets.find<GameMapData>("Maps/" + m_Map);
    if (map) setTexture(photographed(*map));
  }
  FIELDS(m_Map, m_Height, m_Tilt)

 private:
  std::shared_ptr<Texture> photographed(const GameMapData& map) const {
    const Vector2 size = object().rect()->size();
    auto picture = std::make_shared<RenderTexture>(int(size.x), int(size.y), RenderTexture::Edges::Smooth);
    Object& world = Object::create("Map");
    buildScenery(map, world);
    for (const Building& house : map.buildings) buildHouse(map, house, world);
    Object& eye = Object::create("Eye", &world);
    const Quaternion down = Quaternion::degrees({m_Tilt, 0, 0});
    eye.setLocalRotation(down);
    eye.setLocalPosition(down * Vector3{0, 0, -m_Height});
    auto& camera = eye.add<Camera>();
    camera.setFieldOfView(30);
    camera.setDepths(5, 3 * m_Height);
    camera.setShadows(true);
    camera.setTarget(picture);
    camera.render();
    picture->finish();
    world.destroy();
    return picture;
  }

  std::string m_Map;
  // m_Height: the camera's distance, in meters. m_Tilt: how steeply it looks down, in degrees.
  float m_Height = 60, m_Tilt = 50;
};
COMPONENT(MapPicture)

}  // namespace QV::Gui
