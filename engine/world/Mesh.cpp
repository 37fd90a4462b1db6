/*
 * Keeps the meshes that were asked for, makes resized ones from them, and holds the vertices that
 * bind() sends to the graphics card. A mesh is built again once its recipe is another object than
 * before, and a resized one once its original is. The constructor works out the joints' rest
 * places before measure(), which needs them to put vertices from joint space into the mesh's
 * space. Buffers are made and filled only at the first bind(), so building a mesh makes no
 * graphics calls.
 */
#include "engine/world/Mesh.h"

#include "engine/pictures/VertexFields.h"
#include "engine/world/MeshReader.h"

namespace engine {

std::shared_ptr<Mesh> Mesh::get(std::string_view name, float detail) {
  struct Known {
    // Kept while nobody uses it, or battles would build it again and again. All meshes together take some 10 MB.
    std::shared_ptr<Mesh> mesh;
    // Holding the recipe also keeps its address from being used for a newer one, which the
    // comparison below would take for the same.
    std::shared_ptr<const Recipe> recipe;
  };
  static std::map<std::pair<std::string, float>, Known> all;
  auto recipe = Recipes::need(".meshes", name);
  // Each detail has an entry of its own, and all missing names share one for each detail.
  Known& known = all[{std::string(recipe ? name : "missing"), detail}];
  if (!recipe) recipe = Recipes::find(".meshes", "missing");
  if (known.mesh && known.recipe == recipe) return known.mesh;
  auto mesh =
      recipe ? readMesh(*recipe, detail)
             : std::make_shared<Mesh>(std::vector<Vertex>(), std::vector<uint32_t>(), std::vector<Joint>{{"Root"}});
  known = {mesh, recipe};
  return mesh;
}

std::shared_ptr<Mesh> Mesh::get(std::string_view name, Vector3 size) {
  static std::map<std::string, std::pair<std::weak_ptr<Mesh>, std::weak_ptr<Mesh>>, std::less<>> all;
  auto original = get(name);
  // Sizes are told apart by hundredths: 1.23 and 1.234 both give "123 " and share the mesh that
  // was built first.
  auto whole = [](float v) { return std::to_string(std::lround(v * 100)) + " "; };
  auto& [resized, source] = all[std::string(name) + " " + whole(size.x) + whole(size.y) + whole(size.z)];
  if (auto known = resized.lock(); known && source.lock() == original) return known;
  Vector3 extent = original->m_High - original->m_Low, middle = (original->m_High + original->m_Low) / 2;
  // The outer `edge` on each side is only moved, and the inside is scaled to fill the rest. From 2
  // to 6 the edge is 0.5: a place at 0.9 moves to 2.9, one at 0.25 to 1.25, and 0.5 comes to 2.5
  // by either way, so no gap opens.
  auto stretch = [](float place, float from, float to) {  // `place` counts from the middle
    float edge = std::min({0.5f, from / 4, to / 4}), inner = from / 2 - edge;
    if (std::abs(place) > inner) return std::copysign(std::abs(place) + (to - from) / 2, place);
    return place * (to / 2 - edge) / inner;
  };
  auto vertices = original->m_Vertices;
  for (Vertex& v : vertices) {
    Vector3 p = original->m_RestPlaces[v.joint].point(v.position) - middle;
    // The result is centred on x and z and stands on y = 0, wherever the original was. All
    // vertices now belong to the single joint Root.
    v.position = {stretch(p.x, extent.x, size.x), stretch(p.y, extent.y, size.y) + size.y / 2,
                  stretch(p.z, extent.z, size.z)};
    v.joint = 0;
  }
  // The vertices kept their number and order, so the original's indices and parts still fit.
  auto mesh =
      std::make_shared<Mesh>(std::move(vertices), original->m_Order, std::vector<Joint>{{"Root"}}, original->m_Parts);
  resized = mesh;
  source = original;
  return mesh;
}

Mesh::Mesh(std::vector<Vertex> vertices, std::vector<uint32_t> order, std::vector<Joint> joints,
           std::vector<Part> parts)
    : m_Vertices(std::move(vertices)),
      m_Order(std::move(order)),
      m_Parts(std::move(parts)),
      m_Joints(std::move(joints)) {
  if (m_Parts.empty()) m_Parts.push_back({.count = m_Order.size()});
  // A parent must come before its children, as its rest place is read here while the list is still
  // growing.
  for (const Joint& joint : m_Joints) {
    Matrix place;
    place.origin = joint.at;
    m_RestPlaces.push_back(joint.parent < 0 ? place : m_RestPlaces[size_t(joint.parent)] * place);
  }
  measure();
}

// Without any vertex that counts, both corners stay at zero.
void Mesh::measure() {
  m_Low = m_High = {};
  bool isFirst = true;
  for (const Vertex& vertex : m_Vertices) {
    if (vertex.notInMenus) continue;
    Vector3 p = m_RestPlaces[vertex.joint].point(vertex.position);
    // The first vertex starts the box; starting from zero would stretch it to the origin, even for
    // a mesh far away from it.
    if (std::exchange(isFirst, false)) m_Low = m_High = p;
    m_Low = {std::min(m_Low.x, p.x), std::min(m_Low.y, p.y), std::min(m_Low.z, p.z)};
    m_High = {std::max(m_High.x, p.x), std::max(m_High.y, p.y), std::max(m_High.z, p.z)};
  }
}

void Mesh::bind() {
  if (!m_Format) {
    m_Format.make();
    m_Buffer.make();
    m_OrderBuffer.make();
    // New buffers are empty, so the data has to be sent again even if it was sent before.
    m_IsUploaded = false;
    glBindVertexArray(m_Format);
    glBindBuffer(GL_ARRAY_BUFFER, m_Buffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_OrderBuffer);
    // These five fields take the locations 0 to 4, just below those of the instances. The vertex
    // array remembers them and the index buffer, so later calls only bind it.
    describeVertices(sizeof(Vertex), {{3, GL_FLOAT, offsetof(Vertex, position)},
                                      {4, GL_BYTE, offsetof(Vertex, normal)},
                                      {4, GL_BYTE, offsetof(Vertex, away)},
                                      {4, GL_UNSIGNED_BYTE, offsetof(Vertex, color)},
                                      {4, GL_UNSIGNED_BYTE, offsetof(Vertex, joint), true}});
  }
  glBindVertexArray(m_Format);
  // Only the first call after the buffers were made goes on to fill them.
  if (std::exchange(m_IsUploaded, true)) return;
  glBindBuffer(GL_ARRAY_BUFFER, m_Buffer);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(m_Vertices.size() * sizeof(Vertex)), m_Vertices.data(), GL_STATIC_DRAW);
  glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_OrderBuffer);
  glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(m_Order.size() * 4), m_Order.data(), GL_STATIC_DRAW);
}

}  // namespace engine
