#pragma once
// Shows the world as seen from its object, along its z axis: in the window, or in a texture that an image shows.
// Several cameras may draw over each other, in their order; the interface is drawn over all of them.
//
//   Eye  Camera fieldOfView=30 hasShadows=yes at=0,14,-10 turn=54,0,0

#include "engine/pictures/Drawing.h"
#include "engine/world/Sight.h"
#include "engine/world/Visible.h"

namespace engine {

struct Ray {
  Vector3 from, direction;  // the direction has length 1
  // Where the ray meets the horizontal plane at this height; none, if it leads away from the plane.
  std::optional<Vector3> atHeight(float height) const;

  struct Hit {
    Visible* what = nullptr;  // none: it meets nothing
    float distance = 0;
  };
  // The first thing on these layers that the ray meets: `eye.rayAt(finger).first(1 << 18).what`.
  Hit first(uint32_t layers = ~0u) const;
};

class Camera : public Component {
 public:
  float fieldOfView() const { return m_FieldOfView; }  // from the lower to the upper edge, in degrees
  void setFieldOfView(float degrees) { m_FieldOfView = degrees; }
  // Moves the whole picture up by this part of its height: what the eye looks at then stands above the middle.
  void setLift(float lift) { m_Lift = lift; }
  float lift() const { return m_Lift; }
  // Above 0: no perspective, and so many units are seen from the middle to the upper edge.
  void setHalfHeight(float half) { m_HalfHeight = half; }
  void setDepths(float nearest, float farthest) {
    m_Nearest = nearest;
    m_Farthest = farthest;
  }
  uint32_t layers() const { return m_Layers; }  // a bit for each layer of objects
  void setLayers(uint32_t mask) { m_Layers = mask; }
  void setShadows(bool hasShadows) { m_HasShadows = hasShadows; }
  // Draws only bodies that have an outline, and uses this shader in place of their own: with "Toon Shadow", they are
  // seen as plain white shapes. With "", everything is drawn as usual.
  void setShader(std::string_view name);
  // Everything on the ground beyond a circle is seen in red; a radius of 0 ends it.
  void setSafeCircle(Vector3 middle, float radius) { m_SafeCircle = {middle.x, middle.z, radius, 0}; }
  // The texture that the camera draws into; none: the window. A camera with a texture counts as a menu's: it leaves out
  // those parts of meshes that are marked notInMenus (Mesh.h).
  void setTarget(std::shared_ptr<RenderTexture> target) { m_Target = std::move(target); }

  void render();        // draws at once, even if the camera isn't active
  const Sight& look();  // finds out what it sees, without drawing

  Projection projection() const;
  Vector3 toView(Vector3 world) const;  // x and y 0..1 from the lower left, z: depth from -1 to 1
  Vector3 fromView(Vector3 view) const;
  Vector3 toPixel(Vector3 world) const;  // x, y: from the window's lower left corner; z: distance ahead of the camera
  Ray rayAt(Vector2 pixel) const;
  bool sees(Vector3 middle, float radius = 0) const;
  // Whether something of this size, or its shadow, may be seen.
  bool concerns(Vector3 middle, float radius) const { return sees(middle, radius + (m_HasShadows ? 4 : 0)); }

  void onCreated() override;
  void onFilled() override { setShader(m_Shader); }
  FIELDS(m_FieldOfView, m_Lift, m_HalfHeight, m_Nearest, m_Farthest, m_Layers, m_Order, m_AreaMin, m_AreaMax,
         m_Background, m_HasShadows, m_Shader)

 private:
  struct Plane {
    Vector3 normal;
    float distance;
  };
  Vector2 size() const;     // in pixels
  Projection lens() const;  // from the eye's own space to the picture
  Projection shadowProjection() const;
  void update();
  bool throwsShadows() const;
  void prepare();  // finds what it sees, and draws the shadow map
  void drawShadows();
  void draw();

  float m_FieldOfView = 30, m_Lift = 0, m_HalfHeight = 0, m_Nearest = 0.3f, m_Farthest = 200;
  uint32_t m_Layers = ~0u;
  int m_Order = 0;
  Vector2 m_AreaMin{0, 0}, m_AreaMax{1, 1};  // the part of the window that it fills, from the lower left corner
  Color m_Background{0, 0, 0, 0};            // if it is transparent, what was drawn before stays
  bool m_HasShadows = false;
  std::string m_Shader;
  Color m_SafeCircle{0, 0, 0, 0};
  std::optional<Material> m_Instead;  // in place of the materials of all bodies; has the shader m_Shader
  std::shared_ptr<RenderTexture> m_Target;
  Sight m_Sight;
  Projection m_ShadowProjection;
  std::array<Plane, 5> m_Planes;  // the four sides and the near end of what the camera sees; normals point inside
};

}  // namespace engine
