#pragma once
// What one camera sees in one frame. Everything visible adds itself; then the whole is drawn in few calls: equal meshes
// with equal materials together, however many there are.

#include <span>

#include "engine/pictures/Shader.h"
#include "engine/world/Flats.h"
#include "engine/world/Material.h"
#include "engine/world/Mesh.h"

namespace engine {

struct Ink {  // what may differ between bodies of one material
  Color color, outline{0.1f, 0.08f, 0.14f};
  Color cover{1, 1, 1, 0};  // a colour that covers the whole body, as in a flash
  bool operator==(const Ink&) const = default;
};

class Sight {
 public:
  void begin(Vector3 eye, bool isMenu = false);  // a new frame; menus leave out some parts of meshes

  // Adds a body. `places` are those of the mesh's joints in the world, `own` are values that this body has in place of
  // its material's. Mesh, material and own values must live until the body is drawn.
  void add(Mesh& mesh, const Material& material, const Ink& ink, std::span<const Matrix> places,
           const Material::Values* own = nullptr);
  Flats flats;

  void arrange();  // call it when all bodies have been added

  // What show() needs to know of the camera. `pixel` is the size of a pixel at depth 1.
  struct Eye {
    Projection projection, shadowProjection;
    Vector3 position;
    float pixel = 0;
    unsigned shadows = 0;               // their texture; 0: no shadows
    const Material* instead = nullptr;  // its shader draws all bodies that have an outline, and nothing else is drawn
    Color safeCircle{0, 0, 0, 0};  // x and z of its middle, and its radius: all bodies outside are red; 0: no circle
  };
  void show(const Eye& eye);
  void showDepths(const Projection& projection);  // the depths of all bodies that cast shadows
  int callCount() const { return int(m_Calls.size()); }
  int triangleCount(bool ofFigures = false) const;  // of all bodies, or of those with joints; outlines don't count

  static Vector3 toSun();

 private:
  struct Instance {
    uint32_t firstPlace, color, outline, cover;
  };
  struct Entry {
    int order;
    bool isClear;
    float depth;  // of see-through bodies: the farthest are drawn first
    const Material* material;
    const Material::Values* own;
    Mesh* mesh;
    const Mesh::Part* part;
    Instance instance;
  };
  struct Call {
    const Material* material;
    const Material::Values* own;
    Mesh* mesh;
    const Mesh::Part* part;
    size_t first, count;
  };
  enum class Part { Bodies, Surfaces, Outlines, Depths };  // Surfaces: all bodies but those that only add light
  void upload();
  void showSolid(const Eye& eye, std::span<const Call> calls);  // with their outlines
  void showClear(const Eye& eye);
  void draw(const Eye& eye, Part part, bool isClear, std::span<const Call> calls);
  std::span<const Call> callsFrom(int order) const;  // of materials with this order or a higher one
  void use(const Call& call, const Eye& eye, Part part);

  Vector3 m_Eye;
  bool m_IsMenu = false;
  std::vector<float> m_Rows;  // of the joints' matrices, four numbers each
  std::vector<Entry> m_Entries;
  std::vector<Instance> m_Instances;
  std::vector<Call> m_Calls;
  bool m_IsUploaded = false;
};

}  // namespace engine
