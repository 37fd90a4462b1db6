#pragma once
// What a thing in the world looks like: triangles with colours, some of which follow joints. Meshes are described in
// *.meshes files, where each shape has a line with its size, its place and its colour:
//
//   lamp paint=#555f7a                               a mesh called lamp, with a colour called paint
//     tube 0.2x3 at=0,1.5,0 color=paint              a tube around its place, 0.2 wide and 3 high
//     ball 0.5 at=0,3.1,0 color=#fea-#fb4 glow=1     lower parts have the second colour
//   Figure coat=#3a6ea5                              a mesh; below its name, a capital letter means a joint
//     Arm at=0.4,1.2,0 mirrored                      a joint that shapes turn around: ArmR, and ArmL on the other side
//       tube 0.1x0.6 at=0,-0.3,0 color=coat
//   Captain Figure coat=#ffffff                      like the mesh Figure, with another coat and these changes
//     Arm size=1.5                                   larger shapes, and joints below it farther apart
//       ball 0.2 material=Glass                      has a material of its own, whatever the rest is drawn with
//       tube 0.3x2 material=Light notInMenus         is seen in matches only
//
// Shapes are box, tube, ball, lathe (points=[radius,height ...]), slab (points=[x,y ...], as thick as its size along
// z), or another mesh. MeshReader.cpp lists what their lines may say. x is right, y up, z forward; figures look along
// z.

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Vector.h"
#include "engine/pictures/GpuThing.h"

namespace engine {

class Material;

class Mesh {
 public:
  struct Vertex {
    Vector3 position;  // in its joint's space
    // Directions, with x, y and z as signed bytes. The outline is drawn by moving each vertex along `away`.
    uint32_t normal = 0, away = 0;
    uint32_t color = 0xffffffff;
    uint8_t joint = 0, glow = 0, shine = 0, notInMenus = 0;
  };
  struct Joint {
    std::string name;
    int parent = -1;  // index of a joint before this one
    Vector3 at;       // in its parent's space
  };
  struct Part {                          // what is drawn in one go
    std::shared_ptr<Material> material;  // none: the one that the model has
    bool notInMenus = false;
    size_t first = 0, count = 0;  // indices in order()
  };
  // Never none: where a mesh is missing, a striking stand-in is seen, and the log names it once.
  static std::shared_ptr<Mesh> get(std::string_view name) { return get(name, 1.f); }
  // With less detail, round shapes have fewer sides: at 0.55 a figure in a crowd looks the same, with a quarter of the
  // triangles.
  static std::shared_ptr<Mesh> get(std::string_view name, float detail);
  // The same mesh in another size: its edges keep their shape, what lies between them is stretched.
  static std::shared_ptr<Mesh> get(std::string_view name, Vector3 size);

  // Without `parts`, the whole mesh is a single part.
  Mesh(std::vector<Vertex> vertices, std::vector<uint32_t> order, std::vector<Joint> joints,
       std::vector<Part> parts = {});

  const std::vector<Vertex>& vertices() const { return m_Vertices; }
  const std::vector<uint32_t>& order() const { return m_Order; }  // three for each triangle
  const std::vector<Part>& parts() const { return m_Parts; }
  const std::vector<Joint>& joints() const { return m_Joints; }
  const std::vector<Matrix>& restPlaces() const { return m_RestPlaces; }  // of the joints, in the mesh's space
  // The lowest and the highest corner of the box around the mesh at rest. Parts that are notInMenus don't count.
  Vector3 low() const { return m_Low; }
  Vector3 high() const { return m_High; }

  void bind();  // for drawing; fields that differ between instances begin at location 5 of the shader

 private:
  void measure();
  std::vector<Vertex> m_Vertices;
  std::vector<uint32_t> m_Order;
  std::vector<Part> m_Parts;
  std::vector<Joint> m_Joints;
  std::vector<Matrix> m_RestPlaces;
  Vector3 m_Low, m_High;
  bool m_IsUploaded = false;
  GpuThing m_Format{GpuThing::VertexArray}, m_Buffer{GpuThing::Buffer}, m_OrderBuffer{GpuThing::Buffer};
};

}  // namespace engine
